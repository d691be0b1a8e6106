// The three streams of a DOC file, deciphered where it is protected ([MS-DOC] 2.1, 2.2.6).
#pragma once

#include <memory>
#include <string>

#include "engine/office/doc/records/fib.h"
#include "engine/office/storage/compound_file.h"

namespace kx::doc {

// The storage of embedded objects, each of which has one of its own in it ([MS-DOC] 2.1.10).
constexpr std::u16string_view kObjectPool = u"ObjectPool";
std::u16string ObjectStorageName(uint32_t number);

// What the text can do without has its defaults where it is damaged.
template <typename Read>
auto ReadDispensable(Read read) -> decltype(read()) {
    try {
        return read();
    } catch (const DamagedData&) {
        NoteCaughtError("DOC structure");
        return decltype(read())();
    }
}

struct DocReader {
    // Throws EngineError: kErrorUnknownFileKind for what is no DOC file, and those of
    // DecryptionContext::unlock. Protection other than RC4 is UnknownProtection.
    explicit DocReader(std::shared_ptr<CStream> file);

    // Empty where the file has none. Throws DamagedData for one that leaves the table stream.
    ByteReader bytesOf(Structure structure) const;
    // Of what the text can do without: empty for such a one too.
    ByteReader bytesWithin(Structure structure) const;
    // The same with all that follows it.
    ByteReader bytesFrom(Structure structure) const;

    CompoundFile storage;
    Fib fib;
    std::shared_ptr<CStream> wordDocument;
    std::shared_ptr<CStream> data;  // empty where the file has none
    std::shared_ptr<CMemStream> table;
    std::u16string password;  // that protects the file; empty for none

private:
    std::unique_ptr<CStream> decryptDocument(std::unique_ptr<CStream> tableStream);
};

}  // namespace kx::doc

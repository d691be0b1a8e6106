// The three streams of a DOC file, decrypted if it is protected ([MS-DOC] 2.1, 2.2.6).
#pragma once

#include <memory>
#include <string>

#include "engine/office/doc/records/fib.h"
#include "engine/office/storage/compound_file.h"

namespace kx::doc {

// The storage of the embedded objects, with one storage for each of them ([MS-DOC] 2.1.10).
constexpr std::u16string_view kObjectPool = u"ObjectPool";
std::u16string ObjectStorageName(uint32_t number);

struct DocReader {
    // Throws EngineError: kErrorUnknownFileKind if it is not a DOC file, and those of
    // DecryptionContext::unlock. Throws UnknownProtection for encryption other than RC4.
    explicit DocReader(std::shared_ptr<CStream> file);

    // Empty if the file does not have it. Throws DamagedData if it exceeds the table stream.
    ByteReader bytesOf(Structure structure) const;
    // The same for structures that are not essential: also empty if it exceeds the stream.
    ByteReader bytesWithin(Structure structure) const;
    // The same, up to the end of the table stream.
    ByteReader bytesFrom(Structure structure) const;

    // What the text can do without has its defaults where it is damaged.
    template <typename Read>
    auto readDispensable(Read read) const -> decltype(read()) {
        try {
            return read();
        } catch (const DamagedData&) {
            NoteCaughtError("DOC structure");
            isReadInPart = true;
            return decltype(read())();
        }
    }

    CompoundFile storage;
    Fib fib;
    std::shared_ptr<CStream> wordDocument;
    std::shared_ptr<CStream> data;  // empty where the file has none
    std::shared_ptr<CMemStream> table;
    std::u16string password;  // of the encryption; empty for none
    mutable bool isReadInPart = false;

private:
    std::unique_ptr<CStream> decryptDocument(std::unique_ptr<CStream> tableStream);
};

}  // namespace kx::doc

/*
 * The constructor opens the streams, reads the FIB, picks the table stream by a flag in it,
 * decrypts where needed and copies the table stream into memory. The three lookups then only cut
 * ranges out of that buffer, so their readers depend on `table` staying alive.
 */
#include "engine/office/doc/reader/doc_reader.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/office/crypto/office_codecs.h"

namespace kx::doc {

namespace {

constexpr std::u16string_view kMainStream = u"WordDocument", kDataStream = u"Data";

std::shared_ptr<CStream> RequireCompound(std::shared_ptr<CStream> file) {
    uint8_t start[8];
    file->seek(0);
    // Runs in the initialiser list ahead of CompoundFile, so a file of another kind is reported as
    // such before its directory is parsed.
    if (file->read(start, sizeof start) != sizeof start || !IsCompoundSignature(start))
        throw EngineError(kErrorUnknownFileKind, "no compound file");
    return file;
}

HeapBlock ReadHead(CStream& stream, size_t size) {
    stream.seek(0);
    return stream.readBlock(std::min(size, stream.getSize()));
}

}  // namespace

std::u16string ObjectStorageName(uint32_t number) { return u'_' + Utf8ToUtf16(std::to_string(number)); }

DocReader::DocReader(std::shared_ptr<CStream> file)
    : storage(RequireCompound(std::move(file))),
      wordDocument(storage.openStream(kMainStream)),
      data(storage.openStream(kDataStream)) {
    // Must come before the next check, which would report a protected package as damage.
    if (storage.openStream(u"EncryptedPackage") && !wordDocument)
        throw EngineError(kErrorUnknownFileKind, "a protected package");
    if (!wordDocument) throw DamagedData("the file has no text document");
    fib = Fib::read(ByteReader(ReadHead(*wordDocument, Fib::kSize).span()));

    std::unique_ptr<CStream> tableStream =
        storage.openStream(fib.has(Fib::fWhichTblStm) ? u"1Table" : u"0Table");
    if (!tableStream) throw DamagedData("the table stream is missing");
    if (fib.has(Fib::fEncrypted)) tableStream = decryptDocument(std::move(tableStream));
    table = std::make_shared<CMemStream>(ReadHead(*tableStream, SIZE_MAX));
    // Stays null until here because decryptDocument tests it to see whether there is a stream to
    // decrypt.
    if (!data) data = std::make_shared<CMemStream>();
}

std::unique_ptr<CStream> DocReader::decryptDocument(std::unique_ptr<CStream> tableStream) {
    constexpr size_t kLongestHeader = 4096;
    if (fib.has(Fib::fObfuscated)) throw UnknownProtection();
    const HeapBlock header = ReadHead(*tableStream, kLongestHeader);
    Rc4Codec codec(EncryptionHeader::kBlockSize, ByteReader(header.span()));
    password = GetDecryptionContext().unlock(codec);

    wordDocument = codec.decryptStream(storage.openStream(kMainStream), Fib::kPlainSize);
    if (data) data = codec.decryptStream(storage.openStream(kDataStream));
    // The first reading saw the FIB before decryption, so it is read again from the decrypted
    // stream.
    fib = Fib::read(ByteReader(ReadHead(*wordDocument, Fib::kSize).span()));
    return codec.decryptStream(std::move(tableStream));
}

ByteReader DocReader::bytesOf(Structure structure) const {
    const auto [fc, lcb] = fib[structure];
    return lcb == 0 ? ByteReader() : ByteReader(table->getBuffer()).partAt(fc, lcb);
}

ByteReader DocReader::bytesWithin(Structure structure) const {
    const auto [fc, lcb] = fib[structure];
    const size_t size = table->getSize();
    // Testing fc first keeps the subtraction from wrapping. With size 100, fc 90 and lcb 20, only
    // 10 bytes remain, so the result is empty and isReadInPart is set.
    const bool isThere = fc <= size && lcb <= size - fc;
    isReadInPart |= !isThere && lcb > 0;
    return isThere ? bytesOf(structure) : ByteReader();
}

ByteReader DocReader::bytesFrom(Structure structure) const {
    return bytesOf(structure).atEnd() ? ByteReader()
                                      : ByteReader(table->getBuffer().subspan(fib[structure].fc));
}

}  // namespace kx::doc

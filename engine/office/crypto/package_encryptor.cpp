/*
 * Saves an OOXML archive as a compound file enciphered with AES-128. SaveEncryptedPackage draws a
 * random salt and verifier, derives one cipher from the password and salt, and uses it for the
 * verifier, the verifier's hash and then the archive. The helpers build the records around these,
 * and their layout has to stay in step with what PackageDecryptor reads field by field. The target
 * is named only in the final commit, after everything has been enciphered.
 */
#include "engine/office/crypto/package_encryptor.h"

#include <algorithm>

#include "engine/common/random_bytes.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/common/stream/file.h"
#include "engine/office/crypto/hashes.h"
#include "engine/office/crypto/standard_encryption.h"
#include "engine/office/crypto/wipe.h"
#include "engine/office/storage/compound_writer.h"
#include "platform/aes.h"

namespace kx {

using namespace standard_encryption;

namespace {

// Keeps the derived key no longer than it takes to build the cipher. The cipher is returned after
// the key is wiped, so it must not refer to the key.
AesCipher MakeCipher(std::u16string_view password, std::span<const uint8_t> salt) {
    Key key;
    DeriveKey(password, salt, key);
    AesCipher cipher(key, AesCipher::Direction::encrypt);
    Wipe(key.data(), key.size());
    return cipher;
}

std::shared_ptr<CStream> StreamOf(const ByteWriter& record) {
    auto stream = std::make_shared<CMemStream>();
    stream->write(record.data().data(), record.size());
    return stream;
}

// [MS-OFFCRYPTO] 2.3.4.5
ByteWriter EncryptionInfo(const EncryptionVerifier& check) {
    // The flags are written twice, before the header and as its first field, since the reader
    // refuses a file in which they differ. The header's size goes ahead of it, so the header is
    // built as a record of its own first.
    constexpr uint16_t kMajorVersion = 3, kMinorVersion = 2;
    constexpr uint32_t kFlags = kCryptoApi | kAes, kAesProvider = 0x18;
    ByteWriter header, info;
    header.u32(kFlags).u32(0).u32(kAes128).u32(kSha1).u32(8 * sizeof(Key)).u32(kAesProvider).u32(0).u32(0);
    header.utf16(u"Microsoft Enhanced RSA and AES Cryptographic Provider").u16(0);
    info.u16(kMajorVersion).u16(kMinorVersion).u32(kFlags).u32(header.size()).bytes(header.data());
    info.u32(check.salt.size()).bytes(check.salt).bytes(check.verifier);
    // The size says 20, the length of the digest, though 32 enciphered bytes follow.
    return info.u32(sizeof(Sha1::Digest)).bytes(check.verifierHash);
}

// [MS-OFFCRYPTO] 2.3.4.4
std::shared_ptr<CStream> EncryptedPackage(CStream& archive, AesCipher& cipher) {
    // The size of the archive goes first and in plain form; only this tells the reader where the
    // padding of the last block begins.
    auto enciphered = std::make_shared<CFile>(CFile::temporary());
    *enciphered << uint64_t{archive.getSize()};
    archive.seek(0);
    while (archive.left() > 0) {
        // Cleared in each round, so that the bytes after a short last piece are zeros and not the
        // rest of the piece before.
        std::array<uint8_t, 4096> piece{};
        const size_t size = std::min(archive.left(), piece.size());
        archive.readExactly(piece.data(), size);
        // Rounds up to whole blocks. As 4096 is a multiple of 16, only the last piece can grow: an
        // archive of 5000 bytes gives pieces of 4096 and 904, the latter padded to 912, and with
        // the size in front a stream of 5016.
        const size_t blocks = (size + AesCipher::kBlockSize - 1) / AesCipher::kBlockSize;
        const std::span<uint8_t> padded = std::span(piece).first(blocks * AesCipher::kBlockSize);
        cipher.apply(padded);
        enciphered->write(padded.data(), padded.size());
    }
    return enciphered;
}

// UNICODE-LP-P4 ([MS-OFFCRYPTO] 2.1.2)
ByteWriter& AddText(ByteWriter& record, std::u16string_view text) {
    // The length is in bytes and leaves out the padding, which brings the text to a multiple of 4.
    // The 25 characters of "StrongEncryptionDataSpace" give the length 50, then 50 bytes and 2
    // zeros.
    return record.u32(2 * text.size()).utf16(text).zeros(text.size() % 2 * 2);
}

// The versions of reader, updater and writer: 1.0 each.
ByteWriter& AddVersions(ByteWriter& record) { return record.u32(1).u32(1).u32(1); }

// These streams tell other programs that the package is enciphered, and nothing else was done to it
// ([MS-OFFCRYPTO] 2.3.4.1 to 2.3.4.3).
void AddDataSpaces(CompoundFileWriter& file) {
    // These names are links between the streams: the map leads to the definition named kSpace, and
    // this to the storage named kTransform. Each must be the same in the records and in the
    // entries below.
    constexpr std::u16string_view kSpace = u"StrongEncryptionDataSpace";
    constexpr std::u16string_view kTransform = u"StrongEncryptionTransform";
    constexpr uint32_t kListHeaderSize = 8, kStreamComponent = 0, kTransformType = 1, kReserved = 4;

    ByteWriter version, entry, map, definition, identity, transform;
    AddVersions(AddText(version, u"Microsoft.Container.DataSpaces"));
    AddText(AddText(entry.u32(1).u32(kStreamComponent), u"EncryptedPackage"), kSpace);
    // The length of an entry includes its own 4 bytes: the entry here has 100, so 104 is written.
    // The transform's identity below is counted in the same way, 84 and 4 making 88.
    map.u32(kListHeaderSize).u32(1).u32(sizeof(uint32_t) + entry.size()).bytes(entry.data());
    AddText(definition.u32(kListHeaderSize).u32(1), kTransform);
    AddText(identity.u32(kTransformType), u"{FF9A3F03-56EF-4613-BDD5-5A41C1D07246}");
    transform.u32(sizeof(uint32_t) + identity.size()).bytes(identity.data());
    AddVersions(AddText(transform, u"Microsoft.Container.EncryptionTransform"));
    transform.u32(0).u32(0).u32(0).u32(kReserved);  // no name, block size or mode

    auto addStorage = [&](size_t parent, std::u16string_view name) {
        return file.addEntry({std::u16string(name), CompoundDirEntry::Kind::storage, parent});
    };
    auto addStream = [&](size_t parent, std::u16string_view name, const ByteWriter& record) {
        file.addEntry({std::u16string(name), CompoundDirEntry::Kind::stream, parent}, StreamOf(record));
    };
    // The octal escape ends after three digits; a hexadecimal one would take the "Da" of the name
    // as digits too.
    const size_t spaces = addStorage(CompoundDirEntry::kRoot, u"\006DataSpaces");
    addStream(spaces, u"Version", version);
    addStream(spaces, u"DataSpaceMap", map);
    addStream(addStorage(spaces, u"DataSpaceInfo"), kSpace, definition);
    addStream(addStorage(addStorage(spaces, u"TransformInfo"), kTransform), u"\006Primary", transform);
}

}  // namespace

void SaveEncryptedPackage(CStream& archive, std::u16string_view password, const Utf8Text& target) {
    EncryptionVerifier check;
    FillAtRandom(check.salt);
    FillAtRandom(check.verifier);
    // The hash is taken of the plain verifier, so this comes before the verifier is enciphered.
    // The 12 bytes after the digest stay zero.
    std::ranges::copy(Sha1::of(check.verifier), check.verifierHash.begin());
    AesCipher cipher = MakeCipher(password, check.salt);
    // The same cipher goes on to the archive, while the reader begins the package with a new one.
    // This works only as long as apply carries nothing over from one call to the next.
    cipher.apply(check.verifier);
    cipher.apply(check.verifierHash);

    CompoundFileWriter file;
    AddDataSpaces(file);
    file.addStream(u"EncryptionInfo", StreamOf(EncryptionInfo(check)));
    file.addStream(u"EncryptedPackage", EncryptedPackage(archive, cipher));
    file.commit(target);
}

}  // namespace kx

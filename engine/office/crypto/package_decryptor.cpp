/*
 * Opens OOXML documents, plain or wrapped in a compound file with AES encryption.
 * OpenOfficePackage chooses by the first bytes of the file; DecryptPackage reads the parameters,
 * has the decryption context find the password and then lays a deciphering stream under the
 * OpcPackage. The key is the state that ties the steps together: setPassword derives it and
 * decryptPackage makes its cipher of it, so a password must have been accepted before the package
 * is read.
 */
#include "engine/office/crypto/package_decryptor.h"

#include <algorithm>

#include "engine/common/stream/file.h"
#include "engine/common/task/progress.h"
#include "engine/office/crypto/decrypted_stream.h"
#include "engine/office/crypto/hashes.h"
#include "engine/office/storage/compound_file.h"
#include "platform/aes.h"

namespace kx {

using namespace standard_encryption;

PackageDecryptor::PackageDecryptor(ByteReader info) {
    constexpr uint32_t kDefault = 0;

    info.skip(sizeof(uint32_t));  // the version, of which many were written
    const uint32_t flags = info.u32();
    if ((flags & (kCryptoApi | kExternal | kAes)) != (kCryptoApi | kAes)) throw UnknownProtection();
    ByteReader header = info.part(info.u32());
    // The flags stand both before the header and in it, and the two must agree.
    const bool sameFlags = header.u32() == flags;
    header.skip(sizeof(uint32_t));
    const uint32_t cipher = header.u32(), hash = header.u32(), keyBits = header.u32();
    // An id of 0 names no algorithm and is taken as AES-128 or SHA-1. The key size has no such
    // default: it must be given as 128 bits.
    const bool isKnown = (cipher == kAes128 || cipher == kDefault) && (hash == kSha1 || hash == kDefault) &&
                         keyBits == 8 * sizeof(Key);
    if (!sameFlags || !isKnown) throw UnknownProtection();

    const uint32_t saltSize = info.u32();
    if (saltSize != m_check.salt.size()) throw UnknownProtection();
    std::ranges::copy(info.bytes(m_check.salt.size()), m_check.salt.begin());
    std::ranges::copy(info.bytes(m_check.verifier.size()), m_check.verifier.begin());
    // The size counts the 20 bytes of the SHA-1 digest, but 32 are stored, because AES enciphers
    // whole blocks of 16.
    if (info.u32() != Sha1::Digest().size()) throw UnknownProtection();
    std::ranges::copy(info.bytes(m_check.verifierHash.size()), m_check.verifierHash.begin());
}

PackageDecryptor::~PackageDecryptor() { Wipe(m_key.data(), m_key.size()); }

bool PackageDecryptor::setPassword(std::u16string_view password) {
    DeriveKey(password, m_check.salt, m_key);
    AesCipher cipher(m_key, AesCipher::Direction::decrypt);
    // Works on a copy, so that m_check stays enciphered for the next attempt with another
    // password.
    EncryptionVerifier plain = m_check;
    cipher.apply(plain.verifier);
    cipher.apply(plain.verifierHash);
    const Sha1::Digest digest = Sha1::of(plain.verifier);
    // Compares only the 20 bytes of the digest; the other 12 of verifierHash are padding.
    return std::equal(digest.begin(), digest.end(), plain.verifierHash.begin());
}

std::unique_ptr<CStream> PackageDecryptor::decryptPackage(std::unique_ptr<CStream> encrypted) const {
    uint64_t size;
    encrypted->seek(0);
    *encrypted >> size;
    const size_t start = encrypted->tell();
    // A rest that fills no block cannot be deciphered and is left out: of 1000 bytes, 992 are
    // used.
    const size_t wholeBlocks = encrypted->left() / AesCipher::kBlockSize * AesCipher::kBlockSize;
    auto blocks = std::make_unique<StreamRange>(std::move(encrypted), start, wholeBlocks);
    // The stream shares ownership of the cipher and does not refer to the decryptor, which
    // DecryptPackage destroys while the package is still to be read.
    auto cipher = std::make_shared<AesCipher>(m_key, AesCipher::Direction::decrypt);
    // The stored size cuts off the padding: with size 5000 and 5008 bytes of blocks, the stream
    // ends at 5000. A size beyond the blocks is limited to them.
    return std::make_unique<DecryptedStream>(std::move(blocks), std::min<uint64_t>(size, wholeBlocks),
                                             [cipher](size_t, std::span<uint8_t> piece) {
                                                 cipher->apply(piece);
                                                 ProgressTick();
                                             });
}

std::unique_ptr<OpcPackage> DecryptPackage(const CompoundFile& file) {
    auto info = file.openStream(u"EncryptionInfo"), package = file.openStream(u"EncryptedPackage");
    // With neither stream this is some other compound file, such as a binary document; with just
    // one of them it is a damaged package.
    if (!info && !package) throw EngineError(kErrorUnknownFileKind, "a compound file of another format");
    if (!info || !package) throw DamagedData("no package in the compound file");
    const HeapBlock bytes = info->readRest();
    PackageDecryptor decryptor(ByteReader(bytes.span()));
    const std::u16string password = GetDecryptionContext().unlock(decryptor);
    auto opened = std::make_unique<OpcPackage>(decryptor.decryptPackage(std::move(package)));
    opened->setProtection(password);
    return opened;
}

std::unique_ptr<OpcPackage> OpenOfficePackage(const Utf8Text& path) {
    auto file = std::make_shared<CFile>(path, FileMode::read);
    uint8_t start[8];
    const size_t size = file->read(start, sizeof start);
    // A file of fewer than 8 bytes cannot have the signature and goes to OpcPackage like an
    // unprotected one.
    if (size == sizeof start && IsCompoundSignature(start)) return DecryptPackage(CompoundFile(file));
    return std::make_unique<OpcPackage>(path);
}

}  // namespace kx

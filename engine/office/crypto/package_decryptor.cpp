#include "engine/office/crypto/package_decryptor.h"

#include <algorithm>

#include "engine/common/file.h"
#include "engine/common/progress.h"
#include "engine/office/crypto/decrypted_stream.h"
#include "engine/office/crypto/hashes.h"
#include "engine/office/storage/compound_file.h"
#include "platform/aes.h"

namespace kx {

PackageDecryptor::PackageDecryptor(ByteReader info) {
    constexpr uint32_t kCryptoApi = 0x04, kExternal = 0x10, kAes = 0x20;
    constexpr uint32_t kAes128 = 0x660E, kSha1 = 0x8004, kDefault = 0;

    info.skip(sizeof(uint32_t));  // the version, of which many were written
    const uint32_t flags = info.u32();
    if ((flags & (kCryptoApi | kExternal | kAes)) != (kCryptoApi | kAes)) throw UnknownProtection();
    ByteReader header = info.part(info.u32());
    const bool sameFlags = header.u32() == flags;
    header.skip(sizeof(uint32_t));
    const uint32_t cipher = header.u32(), hash = header.u32(), keyBits = header.u32();
    const bool isKnown = (cipher == kAes128 || cipher == kDefault) && (hash == kSha1 || hash == kDefault) &&
                         keyBits == 8 * kKeySize;
    if (!sameFlags || !isKnown) throw UnknownProtection();

    const uint32_t saltSize = info.u32();
    if (saltSize != m_salt.size()) throw UnknownProtection();
    std::ranges::copy(info.bytes(m_salt.size()), m_salt.begin());
    std::ranges::copy(info.bytes(m_verifier.size()), m_verifier.begin());
    if (info.u32() != Sha1::Digest().size()) throw UnknownProtection();
    std::ranges::copy(info.bytes(m_verifierHash.size()), m_verifierHash.begin());
}

PackageDecryptor::~PackageDecryptor() { Wipe(m_key.data(), m_key.size()); }

bool PackageDecryptor::setPassword(std::u16string_view password) {
    constexpr uint32_t kRounds = 50000, kBlock = 0;

    Sha1 hash;
    hash.update(m_salt);
    hash.updateText(password);
    Sha1::Digest digest = hash.get();
    for (uint32_t round = 0; round < kRounds; ++round) {
        hash.updateNumber(round);
        hash.update(digest);
        digest = hash.get();
    }
    hash.update(digest);
    hash.updateNumber(kBlock);
    digest = hash.get();

    std::array<uint8_t, Sha1::kBlockSize> mixed;
    mixed.fill(0x36);
    for (size_t i = 0; i < digest.size(); ++i) mixed[i] ^= digest[i];
    digest = Sha1::of(mixed);
    std::copy_n(digest.begin(), m_key.size(), m_key.begin());
    Wipe(mixed.data(), mixed.size());

    AesDecryptor cipher(m_key);
    auto verifier = m_verifier;
    auto verifierHash = m_verifierHash;
    cipher.decrypt(verifier);
    cipher.decrypt(verifierHash);
    digest = Sha1::of(verifier);
    return std::equal(digest.begin(), digest.end(), verifierHash.begin());
}

std::unique_ptr<CStream> PackageDecryptor::decryptPackage(std::unique_ptr<CStream> encrypted) const {
    uint64_t size;
    encrypted->seek(0);
    *encrypted >> size;
    const size_t start = encrypted->tell();
    const size_t wholeBlocks = encrypted->left() / AesDecryptor::kBlockSize * AesDecryptor::kBlockSize;
    auto blocks = std::make_unique<StreamRange>(std::move(encrypted), start, wholeBlocks);
    auto cipher = std::make_shared<AesDecryptor>(m_key);
    return std::make_unique<DecryptedStream>(std::move(blocks), std::min<uint64_t>(size, wholeBlocks),
                                             [cipher](size_t, std::span<uint8_t> piece) {
                                                 cipher->decrypt(piece);
                                                 ProgressTick();
                                             });
}

std::unique_ptr<OpcPackage> DecryptPackage(const CompoundFile& file) {
    auto info = file.openStream(u"EncryptionInfo"), package = file.openStream(u"EncryptedPackage");
    if (!info && !package) throw EngineError(kErrorUnknownFileKind, "a compound file of another format");
    if (!info || !package) throw DamagedData("no package in the compound file");
    const HeapBlock bytes = info->readRest();
    PackageDecryptor decryptor(ByteReader(bytes.span()));
    GetDecryptionContext().unlock(decryptor);
    return std::make_unique<OpcPackage>(decryptor.decryptPackage(std::move(package)));
}

std::unique_ptr<OpcPackage> OpenOfficePackage(const Utf8Text& path) {
    auto file = std::make_shared<CFile>(path, FileMode::read);
    uint8_t start[8];
    const size_t size = file->read(start, sizeof start);
    if (size == sizeof start && IsCompoundSignature(start)) return DecryptPackage(CompoundFile(file));
    return std::make_unique<OpcPackage>(path);
}

}  // namespace kx

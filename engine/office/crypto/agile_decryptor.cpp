/*
 * Checks a password against a package described in XML and hands out the function that deciphers
 * it. MakeAgileDecryptor picks the key entry meant for passwords; the constructor copies out and
 * checks the parameters. setPassword hashes the password repeatedly into a secret, derives a key
 * from it for each purpose, and compares the deciphered verifier with its hash. Only when they
 * match is the package key deciphered and the cipher set, so decoder must come after a successful
 * setPassword.
 */
#include "engine/office/crypto/agile_decryptor.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "engine/common/stream/base64.h"
#include "engine/office/crypto/wipe.h"
#include "engine/ooxml/writer/xml_source.h"
#include "platform/aes.h"
#include "platform/digest.h"

namespace kx {

namespace {

using Bytes = std::vector<uint8_t>;

// What a key is for; hashed with it.
using Purpose = std::array<uint8_t, 8>;
constexpr Purpose kVerifier{0xFE, 0xA7, 0xD2, 0x76, 0x3B, 0x4B, 0x9E, 0x79};
constexpr Purpose kVerifierHash{0xD7, 0xAA, 0x0F, 0x6D, 0x30, 0x61, 0x34, 0x4E};
constexpr Purpose kPackageKey{0x14, 0x6E, 0x0B, 0xE7, 0xAB, 0xAC, 0xD0, 0xD6};

// How one thing is enciphered.
struct Method {
    std::string hash;
    Bytes salt;
    size_t keySize = 0;

    explicit Method(const XmlSource& element)
        : hash(element.attribute("hashAlgorithm").value_or("")),
          salt(Base64Decode(element.attribute("saltValue").value_or(""))),
          keySize(element.number("keyBits") / 8) {
        const bool isKnown = element.attribute("cipherAlgorithm") == "AES" &&
                             element.attribute("cipherChaining") == "ChainingModeCBC" &&
                             SystemHash::isKnown(hash) && AesCipher::isKeySize(keySize);
        if (!isKnown) throw UnknownProtection();
    }
};

std::array<uint8_t, 4> BytesOf(uint32_t number) {
    // The low byte comes first whatever the machine: 1 is 01 00 00 00.
    return {static_cast<uint8_t>(number), static_cast<uint8_t>(number >> 8),
            static_cast<uint8_t>(number >> 16), static_cast<uint8_t>(number >> 24)};
}

Bytes Resized(std::span<const uint8_t> bytes, size_t size) {
    constexpr uint8_t kFiller = 0x36;
    // A digest of 20 bytes for a key of 32 gets 12 fillers; for a key of 16 its last 4 bytes are
    // dropped.
    Bytes resized(bytes.begin(), bytes.begin() + std::min(size, bytes.size()));
    resized.resize(size, kFiller);
    return resized;
}

// Deciphers whole blocks in place.
void Decipher(std::span<uint8_t> blocks, const Bytes& key, std::span<const uint8_t> start) {
    AesCipher(key, AesCipher::Direction::decrypt, Resized(start, AesCipher::kBlockSize)).apply(blocks);
}

Bytes BlocksOf(const XmlSource& element, std::string_view attribute) {
    Bytes blocks = Base64Decode(element.attribute(attribute).value_or(""));
    // The cipher works on blocks of 16 bytes, so 20 bytes are damaged data, and so is a missing
    // attribute, which decodes to nothing.
    if (blocks.empty() || blocks.size() % AesCipher::kBlockSize != 0) throw DamagedData("no whole blocks");
    return blocks;
}

// Of the package. Its parts are deciphered one by one.
class PackageCipher {
public:
    PackageCipher(Method method, Bytes key) : m_method(std::move(method)), m_key(std::move(key)) {}
    ~PackageCipher() { Wipe(m_key.data(), m_key.size()); }

    void apply(size_t position, std::span<uint8_t> piece) const {
        // Each piece has its own start block, from the salt and the piece's number, so pieces can
        // be read in any order. `position` has to be the start of a piece.
        const auto number = static_cast<uint32_t>(position / DecryptedStream::kPieceSize);
        Decipher(piece, m_key, SystemHash(m_method.hash).of({m_method.salt, BytesOf(number)}));
    }

private:
    Method m_method;
    Bytes m_key;
};

class AgileDecryptor : public PackageDecryptor {
public:
    AgileDecryptor(const XmlSource& package, const XmlSource& key)
        : m_package(package),
          m_method(key),
          m_rounds(static_cast<uint32_t>(std::clamp<int64_t>(key.number("spinCount"), 0, kMostRounds))),
          m_verifier(BlocksOf(key, "encryptedVerifierHashInput")),
          m_verifierHash(BlocksOf(key, "encryptedVerifierHashValue")),
          m_packageKey(BlocksOf(key, "encryptedKeyValue")) {}

    bool setPassword(std::u16string_view password) override {
        SystemHash hash(m_method.hash);
        Bytes secret;
        for (const char16_t unit : password)
            secret.insert(secret.end(), {static_cast<uint8_t>(unit), static_cast<uint8_t>(unit >> 8)});
        std::span<const uint8_t> digest = hash.of({m_method.salt, secret});
        Wipe(secret.data(), secret.size());
        // The round number goes before the digest, and each round needs the one before it.
        for (uint32_t round = 0; round < m_rounds; ++round) digest = hash.of({BytesOf(round), digest});
        // `digest` is only a view, so its bytes are copied before `hash` is used again.
        secret.assign(digest.begin(), digest.end());

        // Takes the blocks by value: the members stay enciphered, and another password can be
        // tried.
        const auto decipher = [&](Bytes blocks, const Purpose& purpose) {
            Bytes key = Resized(hash.of({secret, purpose}), m_method.keySize);
            Decipher(blocks, key, m_method.salt);
            Wipe(key.data(), key.size());
            return blocks;
        };
        // Both are filled up to whole blocks.
        const Bytes verifier = decipher(m_verifier, kVerifier),
                    expected = decipher(m_verifierHash, kVerifierHash);
        // Only as many bytes as the salt has are hashed; the rest of the last block is filling.
        digest = hash.of({std::span(verifier).first(std::min(m_method.salt.size(), verifier.size()))});
        // A digest of 20 bytes comes in 32, so the surplus is not compared.
        const bool fits =
            expected.size() >= digest.size() && std::equal(digest.begin(), digest.end(), expected.begin());
        // After a wrong password m_cipher stays as it was.
        if (fits)
            m_cipher = std::make_shared<PackageCipher>(
                m_package, Resized(decipher(m_packageKey, kPackageKey), m_package.keySize));
        Wipe(secret.data(), secret.size());
        return fits;
    }

    DecryptedStream::Decode decoder() const override {
        // The shared pointer keeps the key alive in the function, even once the decryptor is gone.
        return [cipher = m_cipher](size_t position, std::span<uint8_t> piece) {
            cipher->apply(position, piece);
        };
    }

private:
    static constexpr int64_t kMostRounds = 10000000;  // of the specification

    Method m_package, m_method;
    uint32_t m_rounds;
    Bytes m_verifier, m_verifierHash, m_packageKey;
    std::shared_ptr<PackageCipher> m_cipher;
};

}  // namespace

std::unique_ptr<PackageDecryptor> MakeAgileDecryptor(std::string_view description) {
    const XmlSource root = XmlSource::RootOf(description);
    for (const XmlSource& encryptor : root.child("keyEncryptors").children()) {
        const XmlSource key = encryptor.child("encryptedKey");
        // Others are for the owners of certificates.
        if (key.attribute("spinCount")) return std::make_unique<AgileDecryptor>(root.child("keyData"), key);
    }
    // Reached when no entry has a spinCount, so that a password cannot help.
    throw UnknownProtection();
}

}  // namespace kx

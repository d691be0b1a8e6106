#include "platform/aes.h"

#include <openssl/evp.h>

#include "engine/common/errors.h"

namespace kx {

namespace {

const evp_cipher_st* KindOf(size_t keySize, bool dependent) {
    switch (keySize) {
        case 16:
            return dependent ? EVP_aes_128_cbc() : EVP_aes_128_ecb();
        case 24:
            return dependent ? EVP_aes_192_cbc() : EVP_aes_192_ecb();
        case 32:
            return dependent ? EVP_aes_256_cbc() : EVP_aes_256_ecb();
        default:
            return nullptr;
    }
}

}  // namespace

void AesCipher::Free::operator()(evp_cipher_ctx_st* context) const { EVP_CIPHER_CTX_free(context); }

AesCipher::AesCipher(std::span<const uint8_t> key, Direction direction, std::span<const uint8_t> start)
    : m_context(EVP_CIPHER_CTX_new()) {
    const evp_cipher_st* kind = KindOf(key.size(), !start.empty());
    const bool isComplete = m_context && kind && (start.empty() || start.size() == kBlockSize);
    if (!isComplete ||
        !EVP_CipherInit_ex(m_context.get(), kind, nullptr, key.data(), start.empty() ? nullptr : start.data(),
                           direction == Direction::encrypt))
        throw EngineError(kErrorCannotOpen, "no AES");
    EVP_CIPHER_CTX_set_padding(m_context.get(), 0);
}

void AesCipher::apply(std::span<uint8_t> blocks) {
    int written = 0;
    if (!EVP_CipherUpdate(m_context.get(), blocks.data(), &written, blocks.data(),
                          static_cast<int>(blocks.size())))
        throw EngineError(kErrorCannotOpen, "AES failed");
}

}  // namespace kx

/*
 * Wraps one OpenSSL EVP context: the constructor fixes key and direction, apply runs blocks
 * through it in place, and the unique_ptr frees it.
 */
#include "platform/aes.h"

#include <openssl/evp.h>

#include "engine/common/errors.h"

namespace kx {

void AesCipher::Free::operator()(evp_cipher_ctx_st* context) const { EVP_CIPHER_CTX_free(context); }

AesCipher::AesCipher(std::span<const uint8_t, 16> key, Direction direction)
    : m_context(EVP_CIPHER_CTX_new()) {
    if (!m_context || !EVP_CipherInit_ex(m_context.get(), EVP_aes_128_ecb(), nullptr, key.data(), nullptr,
                                         direction == Direction::encrypt))
        throw EngineError(kErrorCannotOpen, "no AES");
    // With padding on, decryption would hold back the last block for a final call, which apply
    // doesn't make.
    EVP_CIPHER_CTX_set_padding(m_context.get(), 0);
}

void AesCipher::apply(std::span<uint8_t> blocks) {
    int written = 0;
    if (!EVP_CipherUpdate(m_context.get(), blocks.data(), &written, blocks.data(),
                          static_cast<int>(blocks.size())))
        throw EngineError(kErrorCannotOpen, "AES failed");
}

}  // namespace kx

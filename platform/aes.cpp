#include "platform/aes.h"

#include <openssl/evp.h>

#include "engine/common/errors.h"

namespace kx {

void AesDecryptor::Free::operator()(evp_cipher_ctx_st* context) const { EVP_CIPHER_CTX_free(context); }

AesDecryptor::AesDecryptor(std::span<const uint8_t, 16> key) : m_context(EVP_CIPHER_CTX_new()) {
    if (!m_context || !EVP_DecryptInit_ex(m_context.get(), EVP_aes_128_ecb(), nullptr, key.data(), nullptr))
        throw EngineError(kErrorCannotOpen, "no AES");
    EVP_CIPHER_CTX_set_padding(m_context.get(), 0);
}

void AesDecryptor::decrypt(std::span<uint8_t> blocks) {
    int written = 0;
    if (!EVP_DecryptUpdate(m_context.get(), blocks.data(), &written, blocks.data(),
                           static_cast<int>(blocks.size())))
        throw EngineError(kErrorCannotOpen, "AES failed");
}

}  // namespace kx

// AES encryption, using the crypto library of the system.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

struct evp_cipher_ctx_st;

namespace kx {

// AES-128 in ECB mode: blocks of 16 bytes are processed independently.
class AesCipher {
public:
    enum class Direction : uint8_t { decrypt, encrypt };
    static constexpr size_t kBlockSize = 16;

    // Throws EngineError if the library does not support the cipher.
    AesCipher(std::span<const uint8_t, 16> key, Direction direction);

    // Processes complete blocks in place.
    void apply(std::span<uint8_t> blocks);

private:
    struct Free {
        void operator()(evp_cipher_ctx_st* context) const;
    };
    std::unique_ptr<evp_cipher_ctx_st, Free> m_context;
};

}  // namespace kx

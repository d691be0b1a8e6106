// AES encryption, using the crypto library of the system.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

struct evp_cipher_ctx_st;

namespace kx {

class AesCipher {
public:
    enum class Direction : uint8_t { decrypt, encrypt };
    static constexpr size_t kBlockSize = 16;
    static constexpr bool isKeySize(size_t bytes) { return bytes == 16 || bytes == 24 || bytes == 32; }

    // Blocks are processed independently (ECB); or with a `start` of one block, each depends on the one
    // before it (CBC). Throws EngineError if the library does not support the cipher.
    AesCipher(std::span<const uint8_t> key, Direction direction, std::span<const uint8_t> start = {});

    // Processes complete blocks in place.
    void apply(std::span<uint8_t> blocks);

private:
    struct Free {
        void operator()(evp_cipher_ctx_st* context) const;
    };
    std::unique_ptr<evp_cipher_ctx_st, Free> m_context;
};

}  // namespace kx

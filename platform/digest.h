// SHA-1 and its successors, by the crypto library of the system. hashes.h has the older ones.
#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <string_view>

struct evp_md_ctx_st;
struct evp_md_st;

namespace kx {

class SystemHash {
public:
    static bool isKnown(std::string_view name);
    // "SHA1", "SHA256", "SHA384" or "SHA512". Throws EngineError if the library does not support it.
    explicit SystemHash(std::string_view name);

    size_t size() const { return m_size; }
    // The digest of these parts as one message, valid until the next call. They may be in the last digest.
    std::span<const uint8_t> of(std::initializer_list<std::span<const uint8_t>> parts);

private:
    struct Free {
        void operator()(evp_md_ctx_st* context) const;
    };
    std::unique_ptr<evp_md_ctx_st, Free> m_context;
    const evp_md_st* m_kind = nullptr;
    size_t m_size = 0;
    std::array<uint8_t, 64> m_digest{};
};

}  // namespace kx

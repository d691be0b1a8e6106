/*
 * Computes SHA digests through OpenSSL's EVP functions, with one context that serves message after
 * message.
 */
#include "platform/digest.h"

#include <openssl/evp.h>

#include "engine/common/errors.h"

namespace kx {

namespace {

// The spelling must match exactly; other names give null, which isKnown and the constructor test
// for.
const evp_md_st* KindOf(std::string_view name) {
    if (name == "SHA1") return EVP_sha1();
    if (name == "SHA256") return EVP_sha256();
    if (name == "SHA384") return EVP_sha384();
    if (name == "SHA512") return EVP_sha512();
    return nullptr;
}

}  // namespace

void SystemHash::Free::operator()(evp_md_ctx_st* context) const { EVP_MD_CTX_free(context); }

bool SystemHash::isKnown(std::string_view name) { return KindOf(name) != nullptr; }

SystemHash::SystemHash(std::string_view name) : m_context(EVP_MD_CTX_new()), m_kind(KindOf(name)) {
    if (!m_context || !m_kind) throw EngineError(kErrorCannotOpen, "no such hash");
    m_size = EVP_MD_size(m_kind);
}

std::span<const uint8_t> SystemHash::of(std::initializer_list<std::span<const uint8_t>> parts) {
    // Starts a new message, whatever the previous call left in the context.
    bool works = EVP_DigestInit_ex(m_context.get(), m_kind, nullptr);
    for (const auto& part : parts)
        works = works && EVP_DigestUpdate(m_context.get(), part.data(), part.size());
    // m_digest is written only here, after the parts have been read, so they may lie in it. Its 64
    // bytes are enough for SHA-512.
    if (!works || !EVP_DigestFinal_ex(m_context.get(), m_digest.data(), nullptr))
        throw EngineError(kErrorCannotOpen, "the hash failed");
    return {m_digest.data(), m_size};
}

}  // namespace kx

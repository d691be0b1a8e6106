/*
 * Generates the RC4 key stream from a permutation of the 256 byte values and XORs it onto data;
 * each byte applied or skipped moves the state on by one.
 */
#include "engine/office/crypto/rc4.h"

#include <numeric>
#include <utility>

namespace kx {

Rc4::Rc4(std::span<const uint8_t> key) {
    std::iota(m_state.begin(), m_state.end(), uint8_t{0});
    uint8_t j = 0;
    for (size_t i = 0; i < m_state.size(); ++i) {
        // The sum wraps at 256 by its type.
        j += m_state[i] + key[i % key.size()];
        std::swap(m_state[i], m_state[j]);
    }
}

uint8_t Rc4::next() {
    m_j += m_state[++m_i];
    std::swap(m_state[m_i], m_state[m_j]);
    return m_state[static_cast<uint8_t>(m_state[m_i] + m_state[m_j])];
}

void Rc4::apply(std::span<uint8_t> bytes) {
    for (uint8_t& byte : bytes) byte ^= next();
}

void Rc4::skip(size_t count) {
    while (count-- > 0) next();
}

}  // namespace kx

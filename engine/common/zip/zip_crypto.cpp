/*
 * XORs bytes with a key stream from three keys, which the password sets and each plain byte then
 * changes. Data must therefore pass through one object in order, without gaps.
 */
#include "engine/common/zip/zip_crypto.h"

#include <zlib.h>

namespace kx {

ZipCrypto::ZipCrypto(std::string_view password) : m_keys{0x12345678, 0x23456789, 0x34567890} {
    for (char c : password) update(static_cast<uint8_t>(c));
}

uint8_t ZipCrypto::nextByte() const {
    uint32_t mixed = (m_keys[2] & 0xFFFF) | 2;
    return static_cast<uint8_t>(mixed * (mixed ^ 1) >> 8);
}

void ZipCrypto::update(uint8_t plain) {
    static const z_crc_t* const crcTable = get_crc_table();
    auto step = [](uint32_t key, uint8_t byte) {
        return static_cast<uint32_t>(crcTable[(key ^ byte) & 0xFF]) ^ key >> 8;
    };
    // Each key uses the new value of the one before.
    m_keys[0] = step(m_keys[0], plain);
    m_keys[1] = (m_keys[1] + (m_keys[0] & 0xFF)) * 134775813 + 1;
    m_keys[2] = step(m_keys[2], static_cast<uint8_t>(m_keys[1] >> 24));
}

void ZipCrypto::encrypt(std::span<uint8_t> bytes) {
    for (uint8_t& byte : bytes) {
        // The keys advance by the plain byte, which the next line overwrites.
        uint8_t plain = byte;
        byte ^= nextByte();
        update(plain);
    }
}

void ZipCrypto::decrypt(std::span<uint8_t> bytes) {
    for (uint8_t& byte : bytes) {
        byte ^= nextByte();
        update(byte);
    }
}

}  // namespace kx

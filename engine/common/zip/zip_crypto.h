// The traditional encryption of zip archives, which is weak.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace kx {

class ZipCrypto {
public:
    static constexpr size_t kHeaderSize = 12;  // encrypted bytes before the data of the item

    explicit ZipCrypto(std::string_view password);
    // Encrypts in place.
    void encrypt(std::span<uint8_t> bytes);
    void decrypt(std::span<uint8_t> bytes);

private:
    uint8_t nextByte() const;
    void update(uint8_t plain);

    uint32_t m_keys[3];
};

}  // namespace kx

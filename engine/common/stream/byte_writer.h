// Builds a record in memory, field by field; the counterpart of ByteReader. Numbers are little-endian and
// truncated to the width of their field.
#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace kx {

class ByteWriter {
public:
    size_t size() const { return m_bytes.size(); }
    std::span<const uint8_t> data() const { return m_bytes; }
    void clear() { m_bytes.clear(); }

    ByteWriter& u8(uint64_t value) { return little(value, 1); }
    ByteWriter& u16(uint64_t value) { return little(value, 2); }
    ByteWriter& u32(uint64_t value) { return little(value, 4); }
    ByteWriter& f64(double value) { return little(std::bit_cast<uint64_t>(value), 8); }
    ByteWriter& zeros(size_t count) {
        m_bytes.resize(size() + count);
        return *this;
    }
    ByteWriter& bytes(std::span<const uint8_t> more) {
        for (uint8_t byte : more) m_bytes.push_back(byte);
        return *this;
    }
    // Without a count or a terminator.
    ByteWriter& utf16(std::u16string_view text) {
        for (char16_t unit : text) u16(unit);
        return *this;
    }

private:
    ByteWriter& little(uint64_t value, size_t width) {
        for (size_t i = 0; i < width; ++i) m_bytes.push_back(static_cast<uint8_t>(value >> 8 * i));
        return *this;
    }

    std::vector<uint8_t> m_bytes;
};

}  // namespace kx

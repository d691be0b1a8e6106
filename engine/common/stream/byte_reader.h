// Reads untrusted data from memory with bounds checks: reading beyond the end throws DamagedData, whatever
// counts, sizes or offsets the file contains. Does not own the bytes.
#pragma once

#include <cstdint>
#include <cstring>
#include <span>

#include "engine/common/errors.h"

namespace kx {

class ByteReader {
public:
    ByteReader() = default;
    explicit ByteReader(std::span<const uint8_t> bytes) : m_bytes(bytes) {}
    ByteReader(const void* data, size_t size) : m_bytes(static_cast<const uint8_t*>(data), size) {}

    size_t size() const { return m_bytes.size(); }
    size_t position() const { return m_position; }
    size_t left() const { return m_bytes.size() - m_position; }
    bool atEnd() const { return left() == 0; }

    void seek(size_t position) {
        if (position > m_bytes.size()) throw DamagedData("offset beyond the data");
        m_position = position;
    }
    void skip(size_t count) { bytes(count); }

    uint8_t u8() { return bytes(1)[0]; }
    int8_t i8() { return static_cast<int8_t>(u8()); }
    uint16_t u16() { return little<uint16_t>(); }
    int16_t i16() { return static_cast<int16_t>(u16()); }
    uint32_t u32() { return little<uint32_t>(); }
    int32_t i32() { return static_cast<int32_t>(u32()); }
    uint64_t u64() { return little<uint64_t>(); }
    double f64() {
        uint64_t bits = u64();
        double value;
        std::memcpy(&value, &bits, sizeof value);
        return value;
    }
    uint16_t u16be() { return big<uint16_t>(); }
    uint32_t u32be() { return big<uint32_t>(); }

    // The next `count` bytes, not copied.
    std::span<const uint8_t> bytes(size_t count) {
        if (count > left()) throw DamagedData("data ends early");
        auto part = m_bytes.subspan(m_position, count);
        m_position += count;
        return part;
    }
    // Returns a reader limited to the next `count` bytes, for example for a record.
    ByteReader part(size_t count) { return ByteReader(bytes(count)); }
    // Returns a reader for `count` bytes at `offset`, independent of the current position.
    ByteReader partAt(size_t offset, size_t count) const {
        ByteReader other(m_bytes);
        other.seek(offset);
        return other.part(count);
    }
    // Throws unless there are enough bytes for `count` records of `recordSize` bytes: must be called before
    // allocating memory for them.
    void require(uint64_t count, size_t recordSize = 1) const {
        if (recordSize != 0 && count > left() / recordSize) throw DamagedData("more records than data");
    }

private:
    template <typename T>
    T little() {
        auto source = bytes(sizeof(T));
        T value = 0;
        for (size_t i = sizeof(T); i-- > 0;) value = static_cast<T>(value << 8 | source[i]);
        return value;
    }
    template <typename T>
    T big() {
        T value = 0;
        for (uint8_t byte : bytes(sizeof(T))) value = static_cast<T>(value << 8 | byte);
        return value;
    }

    std::span<const uint8_t> m_bytes;
    size_t m_position = 0;
};

}  // namespace kx

// Byte streams. Readers and writers use the CStream interface, for files (file.h), memory (CMemStream), and
// compressed items of archives (zip_reader.h, inflate_stream.h).
//
// `read` returns fewer bytes than requested only at the end. Functions that need a fixed number of bytes
// throw DamagedData if they are missing, and so does a seek beyond the end. `write` writes all bytes or
// throws. Numbers are little-endian unless noted otherwise, and have the width of their type; text is UTF-16.
//
// For data in memory, ByteReader (byte_reader.h) is faster.
#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/common/memory/heap.h"

namespace kx {

class RefString;

class CStream {
public:
    virtual ~CStream();

    virtual size_t read(void* buffer, size_t count);
    virtual void write(const void* data, size_t count);
    virtual void seek(size_t position) = 0;
    virtual size_t tell() const = 0;
    virtual size_t getSize() = 0;

    size_t left() { return getSize() - tell(); }
    // Forward, or back when negative.
    void skip(ptrdiff_t count);
    void readExactly(void* buffer, size_t count);
    // The next `count` bytes, or all that are left, in a block of the engine heap.
    HeapBlock readBlock(size_t count);
    HeapBlock readRest() { return readBlock(left()); }
    // Moves exactly `count` bytes from `source` to here.
    void copyFrom(CStream& source, size_t count);

    template <std::integral T>
    CStream& operator>>(T& value) {
        uint8_t bytes[sizeof(T)];
        readExactly(bytes, sizeof bytes);
        uint64_t bits = 0;
        for (size_t i = sizeof(T); i-- > 0;) bits = bits << 8 | bytes[i];
        value = static_cast<T>(bits);
        return *this;
    }
    template <std::integral T>
    CStream& operator<<(T value) {
        uint8_t bytes[sizeof(T)];
        uint64_t bits = static_cast<uint64_t>(value);
        for (uint8_t& byte : bytes) {
            byte = static_cast<uint8_t>(bits);
            bits >>= 8;
        }
        write(bytes, sizeof bytes);
        return *this;
    }
    template <std::integral T>
    CStream& writeBigEndian(T value) {
        for (size_t i = sizeof(T); i-- > 0;) *this << static_cast<uint8_t>(value >> 8 * i);
        return *this;
    }

    // A 32-bit word with a tag in the top 8 bits and a number, usually a length, in the other 24.
    struct Tagged {
        uint8_t tag;
        uint32_t value;
    };
    Tagged readTagged();
    void writeTagged(uint8_t tag, uint32_t value);

    RefString readUnitsToString(size_t count);
    // A 32-bit count of units, then the units.
    RefString readString();
    // Exactly `count` units: zeros follow a shorter text.
    void writeUnits(const RefString& text, size_t count);
    std::vector<uint16_t> readArrayUnits(size_t count);
    void writeArrayUnits(std::span<const uint16_t> values);

protected:
    // Implements seeking in forward-only streams: reads and discards the bytes before the position.
    void readUpTo(size_t position);
};

// A shared_ptr that does not own the stream: the caller keeps it alive.
inline std::shared_ptr<CStream> Borrowed(CStream& stream) { return {std::shared_ptr<void>(), &stream}; }

// A stream in memory.
class CMemStream : public CStream {
public:
    // An empty stream that grows when it is written to; memory for `expected` bytes is reserved.
    explicit CMemStream(size_t expected = 0);
    // A read-only stream over the caller's bytes, which must outlive it.
    explicit CMemStream(std::span<const uint8_t> bytes);
    // Takes ownership of the bytes.
    explicit CMemStream(HeapBlock bytes);

    size_t read(void* buffer, size_t count) override;
    void write(const void* data, size_t count) override;
    void seek(size_t position) override;
    size_t tell() const override { return m_position; }
    size_t getSize() override { return m_size; }

    // Everything in the stream. Valid until the next write.
    std::span<const uint8_t> getBuffer() const { return {m_data, m_size}; }
    // Moves the contents out, and leaves the stream empty.
    HeapBlock takeBytes();

private:
    void grow(size_t needed);

    HeapBlock m_block;
    const uint8_t* m_data = nullptr;  // m_block's, or the caller's
    size_t m_size = 0;
    size_t m_position = 0;
};

// A read-only view of a part of another stream. Several parts of one stream can be read alternately.
class StreamRange : public CStream {
public:
    // Throws DamagedData if the source is too short.
    StreamRange(std::shared_ptr<CStream> source, size_t start, size_t size);

    size_t read(void* buffer, size_t count) override;
    void seek(size_t position) override;
    size_t tell() const override { return m_position; }
    size_t getSize() override { return m_size; }

private:
    std::shared_ptr<CStream> m_source;
    size_t m_start;
    size_t m_size;
    size_t m_position = 0;
};

}  // namespace kx

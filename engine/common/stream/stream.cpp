/*
 * Builds the common reading and writing functions on the few that a stream implements itself:
 * read, write, seek, tell and getSize. A read may return less than was asked for, so what needs a
 * fixed amount goes through readExactly, which throws DamagedData at an early end. CMemStream
 * keeps its data in a block that grows, or reads memory it does not own. StreamRange shows a part
 * of another stream as a stream of its own.
 */
#include "engine/common/stream/stream.h"

#include <algorithm>
#include <cstring>

#include "engine/common/errors.h"
#include "engine/common/text/ref_string.h"

namespace kx {

CStream::~CStream() = default;

// A stream overrides the direction it supports; the other one ends here or in write().
size_t CStream::read(void*, size_t) { throw EngineError(kErrorCannotOpen, "this stream is only written"); }

void CStream::write(const void*, size_t) {
    throw EngineError(kErrorCannotWriteFile, "this stream is only read");
}

void CStream::skip(ptrdiff_t count) {
    if (count < 0 && tell() < static_cast<size_t>(-count)) throw DamagedData("offset before the data");
    // A negative count works through unsigned wrap-around: from 10, a skip of -3 reaches 7. The
    // check above keeps it from passing the start.
    seek(tell() + static_cast<size_t>(count));
}

void CStream::readExactly(void* buffer, size_t count) {
    auto* target = static_cast<uint8_t*>(buffer);
    while (count > 0) {
        size_t got = read(target, count);
        if (got == 0) throw DamagedData("data ends early");
        target += got;
        count -= got;
    }
}

void CStream::readUpTo(size_t position) {
    // Reads and drops the bytes, for streams that cannot jump. Does nothing if the position is
    // already reached or passed.
    uint8_t dropped[4096];
    while (tell() < position) readExactly(dropped, std::min(position - tell(), sizeof dropped));
}

HeapBlock CStream::readBlock(size_t count) {
    // A count from damaged data cannot ask for more memory than the stream has data. The block may
    // thus be shorter than `count`, and callers must look at its size.
    HeapBlock block = HeapBlock::uninitialised(std::min(count, left()));
    if (!block && std::min(count, left()) > 0)
        throw EngineError(kErrorOutOfMemory, "no room for a data block");
    readExactly(block.data(), block.size());
    return block;
}

void CStream::copyFrom(CStream& source, size_t count) {
    uint8_t buffer[16384];
    while (count > 0) {
        size_t part = std::min(count, sizeof buffer);
        // If the source ends early this throws, and the parts before it are already written.
        source.readExactly(buffer, part);
        write(buffer, part);
        count -= part;
    }
}

CStream::Tagged CStream::readTagged() {
    uint32_t word;
    *this >> word;
    // The tag is the top byte: 0x12000345 gives tag 0x12 and value 0x345.
    return {static_cast<uint8_t>(word >> 24), word & 0xFFFFFF};
}

void CStream::writeTagged(uint8_t tag, uint32_t value) {
    *this << (static_cast<uint32_t>(tag) << 24 | (value & 0xFFFFFF));
}

RefString CStream::readUnitsToString(size_t count) {
    // The count is in units of two bytes. Dividing what is left avoids an overflow of count * 2.
    if (count > left() / 2) throw DamagedData("text longer than the data");
    std::vector<uint16_t> units = readArrayUnits(count);
    return RefString(std::u16string_view(reinterpret_cast<const char16_t*>(units.data()), units.size()));
}

RefString CStream::readString() {
    uint32_t count;
    *this >> count;
    return readUnitsToString(count);
}

void CStream::writeUnits(const RefString& text, size_t count) {
    std::u16string_view units = text.view().substr(0, count);
    std::vector<uint16_t> values(units.begin(), units.end());
    // Writes exactly `count` units: a longer text is cut, a shorter one filled up with zeros.
    values.resize(count);
    writeArrayUnits(values);
}

std::vector<uint16_t> CStream::readArrayUnits(size_t count) {
    if (count > left() / 2) throw DamagedData("more values than data");
    std::vector<uint8_t> bytes(count * 2);
    readExactly(bytes.data(), bytes.size());
    std::vector<uint16_t> values(count);
    // The low byte comes first on every platform: 0x34 0x12 is read as 0x1234.
    for (size_t i = 0; i < count; ++i)
        values[i] = static_cast<uint16_t>(bytes[2 * i] | bytes[2 * i + 1] << 8);
    return values;
}

void CStream::writeArrayUnits(std::span<const uint16_t> values) {
    std::vector<uint8_t> bytes(values.size() * 2);
    for (size_t i = 0; i < values.size(); ++i) {
        bytes[2 * i] = static_cast<uint8_t>(values[i]);
        bytes[2 * i + 1] = static_cast<uint8_t>(values[i] >> 8);
    }
    write(bytes.data(), bytes.size());
}

CMemStream::CMemStream(size_t expected) {
    if (expected > 0) grow(expected);
}

// Does not copy, so the bytes must outlive the stream. m_block stays empty, by which write()
// recognises memory that is not its own.
CMemStream::CMemStream(std::span<const uint8_t> bytes) : m_data(bytes.data()), m_size(bytes.size()) {}

CMemStream::CMemStream(HeapBlock bytes)
    : m_block(std::move(bytes)), m_data(m_block.data()), m_size(m_block.size()) {}

size_t CMemStream::read(void* buffer, size_t count) {
    // The position never exceeds m_size, so the difference cannot wrap around.
    count = std::min(count, m_size - m_position);
    if (count > 0) std::memcpy(buffer, m_data + m_position, count);
    m_position += count;
    return count;
}

void CMemStream::write(const void* data, size_t count) {
    if (count == 0) return;
    if (m_data != m_block.data()) CStream::write(data, count);
    // The size of the block is the capacity; m_size tells how much of it is content.
    if (count > m_block.size() - m_position) grow(m_position + count);
    std::memcpy(m_block.data() + m_position, data, count);
    m_position += count;
    // Overwriting in the middle does not shorten the content.
    m_size = std::max(m_size, m_position);
}

void CMemStream::seek(size_t position) {
    if (position > m_size) throw DamagedData("offset beyond the data");
    m_position = position;
}

HeapBlock CMemStream::takeBytes() {
    // Cuts the block from its capacity to the content. The stream is empty afterwards.
    void* bytes = m_size > 0 ? EngineRealloc(m_block.data(), m_size) : nullptr;
    if (bytes) m_block.release();
    HeapBlock taken = HeapBlock::adopt(bytes, m_size);
    *this = CMemStream();
    return taken;
}

void CMemStream::grow(size_t needed) {
    // At least doubles, so that many small writes seldom move the data: a full block of 1024 bytes
    // that needs 1030 gets 2048.
    size_t capacity = std::max({needed, m_block.size() * 2, size_t{1024}});
    void* moved = EngineRealloc(m_block.data(), capacity);
    if (!moved) throw EngineError(kErrorOutOfMemory, "no room for a memory stream");
    // The old pointer is no longer valid, so m_block must let go of it without freeing it.
    m_block.release();
    m_block = HeapBlock::adopt(moved, capacity);
    m_data = m_block.data();
}

StreamRange::StreamRange(std::shared_ptr<CStream> source, size_t start, size_t size)
    : m_source(std::move(source)), m_start(start), m_size(size) {
    size_t whole = m_source->getSize();
    // Compares without adding start and size, whose sum could overflow. With 100 bytes, a part of
    // 20 at 90 is refused.
    if (start > whole || size > whole - start) throw DamagedData("part beyond the data");
}

size_t StreamRange::read(void* buffer, size_t count) {
    count = std::min(count, m_size - m_position);
    if (count == 0) return 0;
    // The source may be shared, and others may have moved it since the last read, so each read
    // sets its position.
    m_source->seek(m_start + m_position);
    count = m_source->read(buffer, count);
    m_position += count;
    return count;
}

void StreamRange::seek(size_t position) {
    if (position > m_size) throw DamagedData("offset beyond the data");
    m_position = position;
}

}  // namespace kx

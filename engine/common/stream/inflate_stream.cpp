/*
 * Unpacks data in steps of at most 16 KB of input, as far as a caller reads. read() goes to
 * unpack(), or to readPlain() if gzip was expected but the first two bytes are not its signature.
 * Both take their input from m_input, where next_in and avail_in of the zlib state mark what is
 * unread, and refill() adds to it from the source. Seeking back has to unpack again from m_start.
 */
#include "engine/common/stream/inflate_stream.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>

#include "engine/common/errors.h"

namespace kx {

namespace {

constexpr size_t kInputSize = 16384;

int WindowBits(Packing packing) {
    switch (packing) {
        case Packing::deflate:
            return -MAX_WBITS;
        case Packing::zlib:
            return MAX_WBITS;
        case Packing::gzip:
            return MAX_WBITS + 16;
    }
    return 0;
}

void EndInflater(z_stream* inflater) {
    inflateEnd(inflater);
    delete inflater;
}

}  // namespace

InflateStream::InflateStream(std::shared_ptr<CStream> source, Packing packing, std::optional<size_t> size)
    : m_source(std::move(source)),
      m_start(m_source->tell()),
      m_packing(packing),
      m_size(size),
      m_inflater(new z_stream{}, EndInflater),
      m_input(std::make_unique_for_overwrite<uint8_t[]>(kInputSize)) {
    // The zeroed z_stream makes zlib use its own allocator. If this fails, EndInflater still runs,
    // and inflateEnd only returns an error for a stream without state.
    if (inflateInit2(m_inflater.get(), WindowBits(packing)) != Z_OK) {
        throw EngineError(kErrorOutOfMemory, "no room to unpack");
    }
    m_isPlain = packing == Packing::gzip && !beginsMember();
}

void InflateStream::restart() {
    // The window bits and the memory are kept. The buffered input must go, because the source is
    // set back to the start.
    inflateReset(m_inflater.get());
    m_inflater->avail_in = 0;
    m_source->seek(m_start);
    m_position = 0;
    m_atEnd = false;
}

// Keeps what is still unread. False at the end of the source.
bool InflateStream::refill() {
    uInt kept = m_inflater->avail_in;
    if (kept > 0) std::memmove(m_input.get(), m_inflater->next_in, kept);
    size_t got = m_source->read(m_input.get() + kept, kInputSize - kept);
    m_inflater->next_in = m_input.get();
    m_inflater->avail_in = kept + static_cast<uInt>(got);
    return got > 0;
}

bool InflateStream::beginsMember() {
    // A source may deliver a single byte at a time, hence the loop. The two bytes stay unread, for
    // inflate or readPlain.
    while (m_inflater->avail_in < 2 && refill()) {
    }
    return m_inflater->avail_in >= 2 && m_inflater->next_in[0] == 0x1F && m_inflater->next_in[1] == 0x8B;
}

size_t InflateStream::read(void* buffer, size_t count) {
    // avail_out has only 32 bits, so a larger request gets a shorter result.
    count = std::min<size_t>(count, 1 << 30);
    count = m_isPlain ? readPlain(buffer, count) : unpack(buffer, count);
    m_position += count;
    return count;
}

size_t InflateStream::readPlain(void* buffer, size_t count) {
    if (m_inflater->avail_in == 0 && !refill()) return 0;
    count = std::min<size_t>(count, m_inflater->avail_in);
    std::memcpy(buffer, m_inflater->next_in, count);
    m_inflater->next_in += count;
    m_inflater->avail_in -= static_cast<uInt>(count);
    return count;
}

size_t InflateStream::unpack(void* buffer, size_t count) {
    z_stream& inflater = *m_inflater;
    inflater.next_out = static_cast<Bytef*>(buffer);
    inflater.avail_out = static_cast<uInt>(count);
    const char* damage = nullptr;
    while (inflater.avail_out > 0 && !m_atEnd && !damage) {
        // Without more input it may still have output: the end of what did not fit into the last buffer.
        const bool hasInput = inflater.avail_in > 0 || refill();
        const int result = inflate(&inflater, Z_NO_FLUSH);
        if (result == Z_STREAM_END) {
            // Another gzip member may follow directly, and its data continues the output. Other
            // bytes after a member are ignored.
            m_atEnd = m_packing != Packing::gzip || !beginsMember();
            if (!m_atEnd) inflateReset(&inflater);
        } else if (result == Z_BUF_ERROR && !hasInput) {
            damage = "unexpected end of file";
        } else if (result != Z_OK && result != Z_BUF_ERROR) {
            damage = inflater.msg ? inflater.msg : "compressed data error";
        }
    }
    count -= inflater.avail_out;
    // What was unpacked before the damage is returned first. The next call meets the same error
    // with nothing unpacked, and throws.
    if (damage && count == 0) throw DamagedData(damage);
    return count;
}

void InflateStream::seek(size_t position) {
    if (position < m_position) restart();
    readUpTo(position);
}

size_t InflateStream::getSize() {
    if (!m_size) {
        size_t position = m_position;
        uint8_t skipped[4096];
        while (read(skipped, sizeof skipped) > 0) {
        }
        // Now the position is the size. Going back to the old one unpacks everything before it a
        // second time.
        m_size = m_position;
        seek(position);
    }
    return *m_size;
}

HeapBlock InflateToBuffer(std::span<const uint8_t> data, Packing packing) {
    InflateStream packed(std::make_shared<CMemStream>(data), packing);
    // Twice the packed size is only a first guess; the stream grows when needed.
    CMemStream unpacked(data.size() * 2);
    uint8_t buffer[16384];
    while (size_t count = packed.read(buffer, sizeof buffer)) unpacked.write(buffer, count);
    return unpacked.takeBytes();
}

}  // namespace kx

/*
 * Reads a source through a 4096 byte buffer, so that single bytes are cheap, while large reads go
 * directly to the target. The source always stands at the end of the buffered part, and positions
 * are computed from that.
 */
#include "engine/image/codec/image_stream.h"

#include <algorithm>
#include <cstring>

namespace kx {

size_t ImageStream::read(void* buffer, size_t count) {
    auto* target = static_cast<uint8_t*>(buffer);
    size_t got = 0;
    while (got < count && (m_next < m_end || count - got >= m_buffer.size() || refill())) {
        if (m_next == m_end) {
            m_next = m_end = 0;
            const size_t direct = m_source.read(target + got, count - got);
            if (direct == 0) break;
            got += direct;
            continue;
        }
        const size_t part = std::min(count - got, m_end - m_next);
        std::memcpy(target + got, m_buffer.data() + m_next, part);
        m_next += part;
        got += part;
    }
    return got;
}

void ImageStream::seek(size_t position) {
    // With the source at 8192 and a full buffer, the buffer starts at 4096, and seeking to 5000
    // only sets m_next to 904.
    const size_t bufferStart = m_source.tell() - m_end;
    if (position >= bufferStart && position <= bufferStart + m_end) {
        m_next = position - bufferStart;
        return;
    }
    m_next = m_end = 0;
    m_source.seek(position);
}

bool ImageStream::refill() {
    m_next = 0;
    m_end = m_source.read(m_buffer.data(), m_buffer.size());
    return m_end > 0;
}

}  // namespace kx

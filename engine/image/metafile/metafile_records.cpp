/*
 * Walks through the records of a metafile one at a time, holds the current one in a buffer that is
 * reused, and gives out larger parts as ranges of the stream. The position of the next record is
 * kept here and sought again on each step, so other readers may move the stream in between.
 */
#include "engine/image/metafile/metafile_records.h"

#include <algorithm>
#include <array>

#include "engine/common/errors.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/task/work_budget.h"

namespace kx {

namespace {

// Enough for what is before the bitmap in any record.
constexpr size_t kFixedPart = 256;

}  // namespace

MetafileRecords::MetafileRecords(std::shared_ptr<CStream> stream, Format format)
    : m_stream(std::move(stream)),
      m_format(format),
      m_streamSize(m_stream->getSize()),
      m_next(m_stream->tell()) {}

bool MetafileRecords::next() {
    constexpr int64_t kOperations = 8;
    countProgress();
    if (!WorkBudget::spend(kOperations)) return false;
    std::array<uint8_t, 8> header;
    const size_t headerSize = m_format == Format::emf ? 8 : 6;
    if (m_streamSize - m_next < headerSize) return false;
    m_start = m_next;
    m_stream->seek(m_start);
    m_stream->readExactly(header.data(), headerSize);

    ByteReader fields(header);
    if (m_format == Format::emf) {
        m_type = fields.u32();
        m_size = fields.u32();
    } else {
        // The size of a WMF record is in 16-bit words, and comes before the type.
        m_size = size_t{2} * fields.u32();
        m_type = fields.u16();
    }
    // A size below that of the header, such as 0, would keep the caller's loop at the same record.
    if (m_size < headerSize || m_size > m_streamSize - m_start) return false;
    m_next = m_start + m_size;

    m_held = m_size;
    if (m_buffer.size() < m_held) {
        m_buffer = HeapBlock::uninitialised(m_held);
        // Without memory for the whole record its beginning must do; part() still reaches the rest
        // in the stream.
        if (!m_buffer) m_buffer = HeapBlock::uninitialised(m_held = std::min(m_size, kFixedPart));
    }
    std::copy_n(header.data(), headerSize, m_buffer.data());
    m_stream->readExactly(m_buffer.data() + headerSize, m_held - headerSize);
    return true;
}

void MetafileRecords::countProgress() {
    constexpr size_t kSteps = 10, kRecordsPerYield = 256;
    // The 1 keeps the divisor above 0 for tiny streams.
    const size_t step = m_streamSize / kSteps + 1;
    if (m_next / step != m_start / step) ProgressTick();
    if (++m_count % kRecordsPerYield == 0) YieldToNextTask();
}

StreamRange MetafileRecords::part(size_t offset, size_t size) const {
    if (offset > m_size) throw DamagedData("bitmap outside of its record");
    return StreamRange(m_stream, m_start + offset, std::min(size, m_size - offset));
}

}  // namespace kx

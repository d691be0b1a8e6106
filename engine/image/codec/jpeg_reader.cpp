/*
 * Runs libjpeg over a CStream and hands out decoded rows. The constructor reads the header,
 * start() sets the scale and colours, and nextRow() then returns one row per call. Files with
 * several scans are read completely in start(), others while their rows are requested. Calls into
 * the library go through run(), and JpegSource supplies the input.
 */
#include "engine/image/codec/jpeg_reader.h"

#include <algorithm>
#include <climits>

#include "engine/common/memory/heap.h"
#include "engine/common/stream/stream.h"
#include "engine/common/task/task.h"

namespace kx {

namespace {

// How many more rows the library may have in hand when its input ends.
constexpr int32_t kRowsInHand = 32;
// A damaged file can ask for any number of passes over the whole picture.
constexpr int kMostScans = 100;

}  // namespace

// Feeds the library from a stream in blocks of up to 16384 bytes. It never suspends: when the
// stream is empty it supplies an end marker, so that a file cut short still yields a picture.
class JpegSource : public jpeg_source_mgr {
public:
    explicit JpegSource(CStream& stream) : m_stream(stream) {
        next_input_byte = nullptr;
        bytes_in_buffer = 0;
        init_source = [](j_decompress_ptr) {};
        fill_input_buffer = [](j_decompress_ptr record) -> boolean {
            static_cast<JpegSource*>(record->src)->fill(JpegErrors::of(record).library);
            return TRUE;
        };
        skip_input_data = [](j_decompress_ptr record, long count) {
            if (count <= 0) return;
            // A skip can reach beyond the buffer. After the end of the stream each refill supplies
            // the two marker bytes, so the count still falls and the loop ends.
            while (count > static_cast<long>(record->src->bytes_in_buffer)) {
                count -= static_cast<long>(record->src->bytes_in_buffer);
                record->src->fill_input_buffer(record);
            }
            record->src->next_input_byte += count;
            record->src->bytes_in_buffer -= count;
        };
        resync_to_restart = jpeg_resync_to_restart;
        term_source = [](j_decompress_ptr) {};
    }

    // The data ended before the picture did.
    bool isUsedUp() const { return m_isUsedUp; }

private:
    void fill(LibraryCall& library) {
        static constexpr JOCTET kEndOfImage[] = {0xFF, JPEG_EOI};
        size_t count = 0;
        // The stream may throw, but this runs inside a callback of a C library, so the read goes
        // through guard().
        library.guard([&] { count = m_stream.read(m_buffer, sizeof m_buffer); });
        // Data that is missing from the start is an error; only a later end is covered by the
        // marker.
        if (count == 0 && !m_hasData) library.fail("no data");
        m_hasData = true;
        m_isUsedUp = count == 0;
        next_input_byte = m_isUsedUp ? kEndOfImage : m_buffer;
        bytes_in_buffer = m_isUsedUp ? sizeof kEndOfImage : count;
    }

    CStream& m_stream;
    bool m_hasData = false;
    bool m_isUsedUp = false;
    JOCTET m_buffer[16384];
};

// The order matters: the error manager must be set before the record is created, because creation
// can already fail. Creation clears the other fields, so the source and the memory limit follow
// it. Markers must be requested before the header is read, or the EXIF data is lost.
JpegReader::JpegReader(CStream& stream)
    : m_source(std::make_unique<JpegSource>(stream)), m_callsLeft(kRowsInHand) {
    stream.seek(0);
    m_record.err = &m_errors;
    run([this] { jpeg_create_decompress(&m_record); });
    m_record.src = m_source.get();
    m_record.mem->max_memory_to_use = static_cast<long>(std::min<size_t>(EngineHeapFreeBytes(), LONG_MAX));
    run([this] {
        jpeg_save_markers(&m_record, kExifMarker, 0xFFFF);
        jpeg_read_header(&m_record, TRUE);
    });
}

// Defined here, where JpegSource is a complete type that can be deleted.
JpegReader::~JpegReader() = default;

void JpegReader::start(int scale, Colors colors) {
    // Leaves 1, 3 and 4 components. These settings are made after the header is read, which sets
    // defaults, and before decompression starts.
    if (m_record.num_components == 2 || m_record.num_components > 4)
        throw DamagedData("JPEG of unknown colours");
    m_record.scale_num = scale;
    m_record.scale_denom = kEighths;
    const bool isExact = colors == Colors::exact;
    m_record.dct_method = isExact ? JDCT_ISLOW : JDCT_IFAST;
    m_record.do_fancy_upsampling = isExact;
    m_record.do_block_smoothing = FALSE;
    // Files with four components keep their inks, which the caller converts.
    if (m_record.num_components == 3 && !isExact) m_record.out_color_space = JCS_EXT_BGRA;
    m_record.buffered_image = jpeg_has_multiple_scans(&m_record);
    run([this] { jpeg_start_decompress(&m_record); });
    if (m_record.buffered_image) readAllScans();
}

// The library could do this itself, but without yielding to other tasks.
void JpegReader::readAllScans() {
    int status = JPEG_SUSPENDED;
    while (status != JPEG_REACHED_EOI) {
        run([&] { status = jpeg_consume_input(&m_record); });
        // Checked after each step, so a file with endless scans stops at number 101.
        if (m_record.input_scan_number > kMostScans) throw DamagedData("too many scans");
        if (status == JPEG_SCAN_COMPLETED) YieldToNextTask();
    }
    // All scans have been read, so output uses the last one with full detail.
    run([this] { jpeg_start_output(&m_record, m_record.input_scan_number); });
}

uint8_t* JpegReader::nextRow() {
    const size_t rowSize = size_t{m_record.output_width} * m_record.output_components;
    if (m_nextRow == m_rowCount) {
        // Counts only calls made after the input ended, while the library may still hold real
        // rows. After 32 of them the result is null, and the caller repeats its last row. Files
        // with several scans are exempt because their data was read in advance.
        if (m_source->isUsedUp() && !m_record.buffered_image && m_callsLeft-- <= 0) return nullptr;
        constexpr int kMostAtOnce = 4;
        const int atOnce = std::min(m_record.rec_outbuf_height, kMostAtOnce);
        m_rows.resize(rowSize * atOnce);
        JSAMPROW rows[kMostAtOnce];
        for (int i = 0; i < atOnce; ++i) rows[i] = m_rows.data() + i * rowSize;
        // The library may deliver fewer rows than requested, so its count decides when to read
        // again.
        run([&] { m_rowCount = jpeg_read_scanlines(&m_record, rows, atOnce); });
        m_nextRow = 0;
    }
    // The row may be changed in place, but is valid only until the next call.
    return m_rows.data() + rowSize * m_nextRow++;
}

}  // namespace kx

#include "engine/image/codec/jpeg.h"

// jpeglib.h needs the types of stdio.h.
#include <cstdio>

#include <jpeglib.h>

#include <jerror.h>

#include <algorithm>
#include <climits>
#include <string_view>

#include "engine/common/memory/heap.h"
#include "engine/common/numbers.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/common/task/task.h"
#include "engine/image/codec/library_call.h"

namespace kx {

namespace {

constexpr int kQuality = 80;
constexpr int kEighths = 8;
// How many more rows the library may have in hand when its input ends.
constexpr int32_t kRowsInHand = 32;
// A damaged file can ask for any number of passes over the whole picture.
constexpr int kMostScans = 100;
constexpr int kExifMarker = JPEG_APP0 + 1;

// libjpeg's error manager for records of both kinds.
struct JpegErrors : jpeg_error_mgr {
    LibraryCall library;

    JpegErrors() {
        jpeg_std_error(this);
        error_exit = [](j_common_ptr record) {
            char reason[JMSG_LENGTH_MAX];
            record->err->format_message(record, reason);
            const int kind = record->err->msg_code;
            const bool isMemory = kind == JERR_OUT_OF_MEMORY || kind == JERR_NO_BACKING_STORE;
            of(record).library.fail(reason, isMemory ? kErrorOutOfMemory : kErrorCannotOpen);
        };
        output_message = [](j_common_ptr) {};
    }
    static JpegErrors& of(j_common_ptr record) { return static_cast<JpegErrors&>(*record->err); }
    template <typename Record>
    static JpegErrors& of(Record* record) {
        return of(reinterpret_cast<j_common_ptr>(record));
    }
};

// ---- Reading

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
        library.guard([&] { count = m_stream.read(m_buffer, sizeof m_buffer); });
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

class JpegReader {
public:
    explicit JpegReader(CStream& stream) : m_source(stream) {
        stream.seek(0);
        m_record.err = &m_errors;
        run([this] { jpeg_create_decompress(&m_record); });
        m_record.src = &m_source;
        m_record.mem->max_memory_to_use =
            static_cast<long>(std::min<size_t>(EngineHeapFreeBytes(), LONG_MAX));
        run([this] {
            jpeg_save_markers(&m_record, kExifMarker, 0xFFFF);
            jpeg_read_header(&m_record, TRUE);
        });
    }

    const jpeg_decompress_struct& record() const { return m_record; }

    // With the scale in eighths. The rows are indexes, colours or CMYK, as the picture has 1, 3 or 4
    // components.
    void start(int scale);
    // Valid until the next one is read. Null when the data has ended before.
    uint8_t* nextRow();

private:
    struct Record : jpeg_decompress_struct {
        Record() : jpeg_decompress_struct{} {}
        ~Record() { jpeg_destroy_decompress(this); }
    };

    template <typename Call>
    void run(Call call) {
        m_errors.library.run(call);
    }
    void readAllScans();

    JpegErrors m_errors;
    JpegSource m_source;
    Record m_record;
    // The library decodes several rows at a time, and is fastest if it can return them together.
    std::vector<uint8_t> m_rows;
    size_t m_nextRow = 0;
    size_t m_rowCount = 0;
    int32_t m_callsLeft = kRowsInHand;  // once the data is used up
};

void JpegReader::start(int scale) {
    if (m_record.num_components == 2 || m_record.num_components > 4)
        throw DamagedData("JPEG of unknown colours");
    m_record.scale_num = scale;
    m_record.scale_denom = kEighths;
    m_record.dct_method = JDCT_IFAST;
    m_record.do_fancy_upsampling = FALSE;
    m_record.do_block_smoothing = FALSE;
    if (m_record.num_components == 3) m_record.out_color_space = JCS_EXT_BGRA;
    m_record.buffered_image = jpeg_has_multiple_scans(&m_record);
    run([this] { jpeg_start_decompress(&m_record); });
    if (m_record.buffered_image) readAllScans();
}

// The library could do this itself, but without yielding to other tasks.
void JpegReader::readAllScans() {
    int status = JPEG_SUSPENDED;
    while (status != JPEG_REACHED_EOI) {
        run([&] { status = jpeg_consume_input(&m_record); });
        if (m_record.input_scan_number > kMostScans) throw DamagedData("too many scans");
        if (status == JPEG_SCAN_COMPLETED) YieldToNextTask();
    }
    run([this] { jpeg_start_output(&m_record, m_record.input_scan_number); });
}

uint8_t* JpegReader::nextRow() {
    const size_t rowSize = size_t{m_record.output_width} * m_record.output_components;
    if (m_nextRow == m_rowCount) {
        if (m_source.isUsedUp() && !m_record.buffered_image && m_callsLeft-- == 0) return nullptr;
        constexpr int kMostAtOnce = 4;
        const int atOnce = std::min(m_record.rec_outbuf_height, kMostAtOnce);
        m_rows.resize(rowSize * atOnce);
        JSAMPROW rows[kMostAtOnce];
        for (int i = 0; i < atOnce; ++i) rows[i] = m_rows.data() + i * rowSize;
        run([&] { m_rowCount = jpeg_read_scanlines(&m_record, rows, atOnce); });
        m_nextRow = 0;
    }
    return m_rows.data() + rowSize * m_nextRow++;
}

int32_t ToDpi(const jpeg_decompress_struct& record, int32_t density) {
    constexpr int kPerInch = 1, kPerCentimetre = 2;
    switch (density > 0 ? record.density_unit : 0) {
        case kPerInch:
            return density;
        case kPerCentimetre:
            return density * 254 / 100;
        default:
            return 96;
    }
}

// The notes of a camera are a small TIFF file without a picture.
int32_t ReadOrientation(ByteReader notes) {
    constexpr uint16_t kOrientation = 0x112;
    const bool isBigEndian = notes.u16() == 0x4D4D;
    const auto u16 = [&] { return isBigEndian ? notes.u16be() : notes.u16(); };
    const auto u32 = [&] { return isBigEndian ? notes.u32be() : notes.u32(); };
    notes.skip(2);
    notes.seek(u32());
    for (int32_t entries = u16(); entries > 0; --entries) {
        const uint16_t tag = u16();
        notes.skip(6);  // type and count
        if (tag == kOrientation) return u16();
        notes.skip(4);
    }
    return 0;
}

PictureTurn ReadTurn(const jpeg_decompress_struct& record) {
    constexpr std::string_view kExif("Exif\0", 6);
    for (const jpeg_marker_struct* marker = record.marker_list; marker; marker = marker->next) {
        ByteReader data(marker->data, marker->data_length);
        if (marker->marker != kExifMarker || data.left() < kExif.size() ||
            !std::ranges::equal(data.bytes(kExif.size()), kExif))
            continue;
        try {
            return PictureTurn::fromOrientation(ReadOrientation(ByteReader(data.bytes(data.left()))));
        } catch (const DamagedData&) {
            return {};  // the picture itself can be seen all the same
        }
    }
    return {};
}

// The smallest scale that leaves no less than is wanted, and a little more where it would be met exactly.
int ScaleFor(PixelSize size, PixelSize wanted) {
    const float share =
        std::max(float(wanted.width) / float(size.width), float(wanted.height) / float(size.height));
    return std::min(static_cast<int>(share * kEighths) + 1, kEighths);
}

// CMYK files store the inks inverted: 255 is no ink.
void CmykToColors(uint8_t* row, uint32_t count) {
    for (uint8_t* pixel = row; pixel < row + 4 * count; pixel += 4) {
        const int cyan = pixel[0], magenta = pixel[1], yellow = pixel[2], black = pixel[3];
        pixel[0] = static_cast<uint8_t>(yellow * black / 255);
        pixel[1] = static_cast<uint8_t>(magenta * black / 255);
        pixel[2] = static_cast<uint8_t>(cyan * black / 255);
        pixel[3] = 255;
    }
}

// ---- Writing

class JpegTarget : public jpeg_destination_mgr {
public:
    explicit JpegTarget(CStream& stream) : m_stream(stream) {
        init_destination = [](j_compress_ptr record) { of(record).startBuffer(); };
        empty_output_buffer = [](j_compress_ptr record) -> boolean {
            of(record).write(JpegErrors::of(record).library, sizeof m_buffer);
            return TRUE;
        };
        term_destination = [](j_compress_ptr record) {
            JpegTarget& target = of(record);
            target.write(JpegErrors::of(record).library, sizeof m_buffer - target.free_in_buffer);
        };
    }

private:
    static JpegTarget& of(j_compress_ptr record) { return static_cast<JpegTarget&>(*record->dest); }
    void startBuffer() {
        next_output_byte = m_buffer;
        free_in_buffer = sizeof m_buffer;
    }
    void write(LibraryCall& library, size_t count) {
        library.guard([&] { m_stream.write(m_buffer, count); });
        startBuffer();
    }

    CStream& m_stream;
    JOCTET m_buffer[16384];
};

struct CompressRecord : jpeg_compress_struct {
    CompressRecord() : jpeg_compress_struct{} {}
    ~CompressRecord() { jpeg_destroy_compress(this); }
};

}  // namespace

ImageInfo GetJpegInfo(CStream& stream) {
    JpegReader jpeg(stream);
    const jpeg_decompress_struct& record = jpeg.record();
    ImageInfo info;
    info.type = kFormatJpeg;
    info.width = static_cast<int32_t>(record.image_width);
    info.height = static_cast<int32_t>(record.image_height);
    info.xDpi = ToDpi(record, record.X_density);
    info.yDpi = ToDpi(record, record.Y_density);
    info.bitCount = record.num_components == 1 ? 8 : 24;
    info.turn = ReadTurn(record);
    return info;
}

void DecodeJpeg(CStream& stream, PictureBuilder& picture) {
    JpegReader jpeg(stream);
    const jpeg_decompress_struct& record = jpeg.record();
    const PixelSize size{static_cast<int32_t>(record.image_width), static_cast<int32_t>(record.image_height)};
    jpeg.start(ScaleFor(size, picture.reduction(size).of(size)));

    const int components = record.output_components;
    PictureRows rows(static_cast<int32_t>(record.output_width), static_cast<int32_t>(record.output_height),
                     components == 1 ? 8 : 32);
    rows.keepsSize = true;
    for (size_t i = 0; i < rows.palette.size(); ++i) {
        const auto level = static_cast<uint8_t>(i);
        rows.palette[i] = {level, level, level, 255};
    }
    picture.begin(rows);

    for (int32_t y = 0; y < rows.height; ++y) {
        uint8_t* row = jpeg.nextRow();
        if (!row) return;
        if (components == 1) {
            picture.addRow(y, row);
            continue;
        }
        if (record.out_color_space == JCS_CMYK) CmykToColors(row, record.output_width);
        picture.addRow(y, reinterpret_cast<const PaletteColor*>(row));
    }
}

void EncodeJpeg(CStream& target, const PictureToSave& picture) {
    const PixelBlock& pixels = picture.pixels;
    SavedRows rows(picture);
    JpegErrors errors;
    JpegTarget destination(target);
    CompressRecord record;
    record.err = &errors;
    errors.library.run([&] {
        jpeg_create_compress(&record);
        record.dest = &destination;
        record.image_width = static_cast<JDIMENSION>(pixels.width);
        record.image_height = static_cast<JDIMENSION>(pixels.height);
        record.input_components = sizeof(PaletteColor);
        record.in_color_space = JCS_EXT_BGRX;
        jpeg_set_defaults(&record);
        jpeg_set_quality(&record, kQuality, TRUE);
        if (pixels.xPelsPerMeter > 0 && pixels.yPelsPerMeter > 0) {
            record.density_unit = 1;
            record.X_density = static_cast<UINT16>(MulDivRound(pixels.xPelsPerMeter, 254, 10000));
            record.Y_density = static_cast<UINT16>(MulDivRound(pixels.yPelsPerMeter, 254, 10000));
        }
        jpeg_start_compress(&record, TRUE);
    });
    for (int32_t y = 0; y < pixels.height; ++y) {
        const PaletteColor* colors = rows.row(y);
        errors.library.run([&] {
            auto* row = reinterpret_cast<JSAMPROW>(const_cast<PaletteColor*>(colors));
            jpeg_write_scanlines(&record, &row, 1);
        });
    }
    errors.library.run([&] { jpeg_finish_compress(&record); });
}

}  // namespace kx

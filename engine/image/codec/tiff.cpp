/*
 * Reads the size, density and pixels of a TIFF through libtiff. GetTiffInfo and DecodeTiff both
 * open a TiffCodec on the stream and take a TiffLayout from its tags, and DecodeTiff then chooses
 * one of three readers: plain scanlines, raw numbers, or the library's own conversion. Each reader
 * calls begin on the builder before it adds rows from top to bottom. Exceptions of the stream
 * can't cross the library, so the codec stores them, and check or isSound throws them after the
 * call. Damage leaves blank rows in two of the readers, but ends the one for numbers.
 */
#include "engine/image/codec/tiff.h"

#include <tiffio.h>

#include <algorithm>
#include <cmath>
#include <cstdarg>
#include <cstdint>
#include <cstring>
#include <exception>
#include <limits>
#include <numeric>
#include <span>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/numbers.h"
#include "engine/common/stream/stream.h"
#include "engine/common/task/task.h"
#include "engine/image/codec/row_convert.h"

namespace kx {

namespace {

// libtiff's handle of a file, on its first page.
class TiffCodec {
public:
    explicit TiffCodec(CStream& stream);
    // If the constructor throws, this doesn't run, so the handle is not null here.
    ~TiffCodec() { TIFFClose(m_tiff); }
    // The library keeps the address of this object for its callbacks, so it must not be copied or
    // moved.
    TiffCodec(const TiffCodec&) = delete;
    TiffCodec& operator=(const TiffCodec&) = delete;

    TIFF* handle() const { return m_tiff; }
    // T must be the exact type that the library stores for the tag, such as uint16_t for
    // BITSPERSAMPLE and uint32_t for IMAGEWIDTH. The call has variable arguments, so the compiler
    // can't notice a wrong one, which would write beyond the value or leave part of it unset.
    template <typename T>
    T field(uint32_t tag, T valueWithout = {}) const {
        T value;
        return TIFFGetFieldDefaulted(m_tiff, tag, &value) ? value : valueWithout;
    }
    // The number of rows in a strip or a tile.
    int32_t rowsOfStrip(int32_t height) const {
        // A file without strips of a stated height is one strip, which the library reports as
        // UINT32_MAX rows. The clamp turns that into the height, which must be at least 1.
        const uint32_t rows =
            field<uint32_t>(TIFFIsTiled(m_tiff) ? TIFFTAG_TILELENGTH : TIFFTAG_ROWSPERSTRIP, UINT32_MAX);
        return static_cast<int32_t>(std::clamp<uint32_t>(rows, 1, height));
    }
    // Throws what went wrong in a call that failed.
    void check(bool isDone) {
        if (!isSound(isDone)) throw DamagedData(m_reason);
    }
    // The same for a call that may fail in a damaged file.
    bool isSound(bool isDone) {
        // Comes before the result, so that a failure of the stream is not taken for damage in the
        // file. The exchange clears it, so it is thrown once.
        if (m_thrown) std::rethrow_exception(std::exchange(m_thrown, nullptr));
        return isDone;
    }

private:
    // The library gets -1 for what the stream throws.
    template <typename Use>
    static auto onStream(thandle_t handle, Use use) -> decltype(use(std::declval<CStream&>())) {
        // An exception must not unwind through the C code of the library. DamagedData needs no
        // storing, since the -1 makes the library's call fail and the caller treats that as
        // damage.
        auto& file = *static_cast<TiffCodec*>(handle);
        try {
            return use(file.m_stream);
        } catch (const DamagedData&) {
        } catch (...) {
            file.m_thrown = std::current_exception();
        }
        return static_cast<decltype(use(file.m_stream))>(-1);
    }
    static toff_t seek(thandle_t handle, toff_t offset, int origin);
    static int note(TIFF*, void* file, const char*, const char* format, va_list values);

    CStream& m_stream;
    TIFF* m_tiff = nullptr;
    std::exception_ptr m_thrown;
    // The latest message of the library. The first text stays if it fails without one.
    char m_reason[200] = "no TIFF";
};

TiffCodec::TiffCodec(CStream& stream) : m_stream(stream) {
    stream.seek(0);
    const std::unique_ptr<TIFFOpenOptions, void (*)(TIFFOpenOptions*)> options(TIFFOpenOptionsAlloc(),
                                                                               TIFFOpenOptionsFree);
    // Handlers of this handle alone, so that messages of other open files don't get into m_reason.
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), note, this);
    // Returning 1 means that the warning is dealt with, so it doesn't reach the global handler.
    TIFFOpenOptionsSetWarningHandlerExtR(
        options.get(), [](TIFF*, void*, const char*, const char*, va_list) { return 1; }, nullptr);
    // A damaged size in the file makes the library's call fail instead of asking for more than the
    // heap has. The limit is a signed type, hence the second bound.
    TIFFOpenOptionsSetMaxSingleMemAlloc(
        options.get(), static_cast<tmsize_t>(std::min<size_t>(EngineHeapFreeBytes(), PTRDIFF_MAX)));
    // The m in the mode turns off memory mapping, so the two mapping callbacks can be null. The
    // callback for writing reports 0 bytes, and the one for closing leaves the stream open, as it
    // belongs to the caller.
    m_tiff = TIFFClientOpenExt(
        "", "rm", this,
        [](thandle_t handle, void* buffer, tmsize_t count) {
            return onStream(handle, [=](CStream& source) {
                return static_cast<tmsize_t>(source.read(buffer, static_cast<size_t>(count)));
            });
        },
        [](thandle_t, void*, tmsize_t) -> tmsize_t { return 0; }, seek, [](thandle_t) { return 0; },
        [](thandle_t handle) {
            return onStream(handle, [](CStream& source) { return static_cast<toff_t>(source.getSize()); });
        },
        nullptr, nullptr, options.get());
    check(m_tiff != nullptr);
}

toff_t TiffCodec::seek(thandle_t handle, toff_t offset, int origin) {
    return onStream(handle, [=](CStream& source) {
        // The offset is unsigned, so a step backwards arrives as a huge number, and the sum wraps
        // round to the right position.
        const size_t start = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? source.tell() : source.getSize();
        source.seek(start + offset);
        return static_cast<toff_t>(source.tell());
    });
}

int TiffCodec::note(TIFF*, void* file, const char*, const char* format, va_list values) {
    auto& reason = static_cast<TiffCodec*>(file)->m_reason;
    // Cuts the message to 199 characters and a final zero, and replaces the one before.
    std::vsnprintf(reason, sizeof reason, format, values);
    return 1;
}

// ---- The three ways to read pixels

struct TiffLayout {
    int32_t width = 0;
    int32_t height = 0;
    int32_t sampleBits = 0;
    int32_t sampleCount = 0;
    uint16_t sampleFormat = SAMPLEFORMAT_UINT;
    uint16_t meaning = 0;  // of the samples

    explicit TiffLayout(const TiffCodec& file);
    bool isGrey() const { return meaning == PHOTOMETRIC_MINISWHITE || meaning == PHOTOMETRIC_MINISBLACK; }
    bool isInk() const { return meaning == PHOTOMETRIC_SEPARATED; }  // cyan, magenta, yellow and black
    bool isLab() const { return meaning == PHOTOMETRIC_CIELAB; }
    // Whether the rows come as the builder takes them, or nearly so.
    bool isIndexed = false;
    bool isPlainColor = false;
};

TiffLayout::TiffLayout(const TiffCodec& file) {
    const uint32_t pixelsAcross = file.field<uint32_t>(TIFFTAG_IMAGEWIDTH),
                   pixelsDown = file.field<uint32_t>(TIFFTAG_IMAGELENGTH);
    // The subtraction is unsigned, so a size of 0, also that of a missing tag, becomes UINT32_MAX
    // and is refused together with sizes that don't fit an int32_t.
    if (pixelsAcross - 1 >= INT32_MAX || pixelsDown - 1 >= INT32_MAX)
        throw DamagedData("TIFF without a size");
    width = static_cast<int32_t>(pixelsAcross);
    height = static_cast<int32_t>(pixelsDown);
    sampleBits = file.field<uint16_t>(TIFFTAG_BITSPERSAMPLE, 1);
    sampleCount = file.field<uint16_t>(TIFFTAG_SAMPLESPERPIXEL, 1);
    sampleFormat = file.field<uint16_t>(TIFFTAG_SAMPLEFORMAT, SAMPLEFORMAT_UINT);
    meaning = file.field<uint16_t>(TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
    // Tiles and separate planes have no scanlines with whole pixels, so both flags stay false and
    // another reader takes them.
    if (TIFFIsTiled(file.handle()) || file.field<uint16_t>(TIFFTAG_PLANARCONFIG) != PLANARCONFIG_CONTIG)
        return;
    const bool isPaletteDepth = sampleBits == 1 || sampleBits == 2 || sampleBits == 4 || sampleBits == 8;
    isIndexed = sampleCount == 1 && isPaletteDepth && (isGrey() || meaning == PHOTOMETRIC_PALETTE);
    isPlainColor = sampleCount == 3 && sampleBits == 8 && meaning == PHOTOMETRIC_RGB;
}

// The palette must have its final size, at least 2, before the call: it decides how many entries
// are read from the colour map and how far apart the greys are.
void FillPalette(const TiffCodec& file, uint16_t meaning, std::vector<PaletteColor>& palette) {
    const size_t count = palette.size();
    uint16_t *red = nullptr, *green = nullptr, *blue = nullptr;
    if (meaning == PHOTOMETRIC_PALETTE &&
        TIFFGetField(file.handle(), TIFFTAG_COLORMAP, &red, &green, &blue)) {
        // Some programs write bytes where 16 bits belong.
        auto isWide = [count](const uint16_t* values) {
            return *std::max_element(values, values + count) > 255;
        };
        // 257 maps 65535 to 255 and 257 to 1. One value above 255 in any of the three lists is
        // enough to treat them all as 16 bits.
        const int32_t divisor = isWide(red) || isWide(green) || isWide(blue) ? 257 : 1;
        auto level = [=](uint16_t value) { return static_cast<uint8_t>(value / divisor); };
        for (size_t i = 0; i < count; ++i) palette[i] = {level(blue[i]), level(green[i]), level(red[i]), 255};
        return;
    }
    // Also reached by a palette picture without a colour map. Four entries become 0, 85, 170 and
    // 255, or the reverse if 0 is white.
    for (size_t i = 0; i < count; ++i) {
        const size_t step = meaning == PHOTOMETRIC_MINISWHITE ? count - 1 - i : i;
        palette[i] = Grey(static_cast<uint8_t>(255 * step / (count - 1)));
        palette[i].reserved = 255;
    }
}

// Damage costs only the strip or the row of tiles that it is in: its rows are left blank.
template <typename Pixel>
class SoundRows {
public:
    SoundRows(TiffCodec& file, PictureBuilder& picture, size_t width)
        : m_file(file), m_picture(picture), m_blank(width) {}

    // Blank rows are sent late, just before the next sound row. So m_next stays 0 if no row was
    // sound, and finish can throw instead of showing an empty picture.
    void add(const Pixel* row) {
        for (; m_missing > 0; --m_missing) m_picture.addRow(m_next++, m_blank.data());
        m_picture.addRow(m_next++, row);
    }
    // Rows skipped after the last sound one are not sent to the builder, so a count that goes past
    // the end of the picture does no harm.
    void skip(int32_t rows) { m_missing += rows; }
    // Throws if there was none.
    void finish() { m_file.check(m_next > 0); }

private:
    TiffCodec& m_file;
    PictureBuilder& m_picture;
    std::vector<Pixel> m_blank;
    int32_t m_next = 0;
    int32_t m_missing = 0;
};

template <typename Pixel, typename Convert>
void ReadPlainRows(TiffCodec& file, const TiffLayout& layout, PictureBuilder& picture, Convert convert) {
    // Takes the larger of two sizes, so that the conversion can read a whole row even if the
    // library reports a shorter scanline.
    std::vector<uint8_t> bytes(
        std::max<size_t>(TIFFScanlineSize(file.handle()),
                         GetDibRowStride(layout.width, layout.sampleBits * layout.sampleCount)));
    std::vector<Pixel> row(layout.width);
    SoundRows<Pixel> rows(file, picture, row.size());
    const int32_t rowsOfStrip = file.rowsOfStrip(layout.height);
    for (int32_t y = 0; y < layout.height;) {
        // Rows of a compressed strip can only be decoded one after the other, so y must rise. A
        // failure of the stream is thrown here, and only damage goes on to the other branch.
        if (file.isSound(TIFFReadScanline(file.handle(), bytes.data(), static_cast<uint32_t>(y), 0) == 1)) {
            convert(bytes.data(), row);
            rows.add(row.data());
            ++y;
        } else {
            // Goes on at the start of the next strip: with strips of 8 rows, damage in row 10
            // skips 8 - 2 = 6 rows and continues at 16. Rows 8 and 9 were already added.
            const int32_t rest = rowsOfStrip - y % rowsOfStrip;
            rows.skip(rest);
            y += rest;
        }
    }
    rows.finish();
}

void ReadPlainRows(TiffCodec& file, const TiffLayout& layout, PictureBuilder& picture) {
    PictureRows rows(layout.width, layout.height, layout.isIndexed ? layout.sampleBits : 32);
    rows.keepsSize = layout.isIndexed;
    // The palette has to be complete before begin gets the format.
    if (layout.isIndexed) FillPalette(file, layout.meaning, rows.palette);
    picture.begin(rows);
    if (layout.isIndexed) {
        ReadPlainRows<uint8_t>(file, layout, picture, [&](const uint8_t* bytes, std::span<uint8_t> indexes) {
            UnpackIndexes(bytes, layout.sampleBits, layout.width, indexes.data());
        });
    } else {
        ReadPlainRows<PaletteColor>(file, layout, picture,
                                    [](const uint8_t* pixel, std::span<PaletteColor> colors) {
                                        for (PaletteColor& color : colors) {
                                            color = {pixel[2], pixel[1], pixel[0], 255};
                                            pixel += 3;
                                        }
                                    });
    }
}

// Pairs the library's begin and end, so that its tables are also freed if a row throws.
struct ColorImage : TIFFRGBAImage {
    explicit ColorImage(TiffCodec& file) {
        char reason[1024] = "";
        // The 1 makes the library stop at the first error and report it. With 0 it would go on,
        // and damaged bands would pass as sound.
        if (!TIFFRGBAImageBegin(this, file.handle(), 1, reason)) throw DamagedData(reason);
        // Asks for the orientation that the file has, so that the library doesn't flip the rows.
        // GetTiffInfo reports the turn separately.
        req_orientation = orientation;
    }
    ~ColorImage() { TIFFRGBAImageEnd(this); }
    ColorImage(const ColorImage&) = delete;
    ColorImage& operator=(const ColorImage&) = delete;
};

// The library refuses tiles without compression if its buffer is larger than they are, as its own mostly is.
HeapBlock BufferOfPlainTile(TiffCodec& file) {
    const bool isPlainTile =
        TIFFIsTiled(file.handle()) && file.field<uint16_t>(TIFFTAG_COMPRESSION) == COMPRESSION_NONE;
    const tmsize_t size = isPlainTile ? TIFFTileSize(file.handle()) : 0;
    if (size <= 0) return {};
    HeapBlock buffer = AllocateRows(size);
    // The library keeps this pointer without owning it, so the caller must hold the returned block
    // for as long as it reads tiles. An empty block means that the library uses its own buffer.
    file.check(TIFFReadBufferSetup(file.handle(), buffer.data(), size) == 1);
    return buffer;
}

// The library makes colours of everything else, a strip or a row of tiles at a time.
void ReadConvertedRows(TiffCodec& file, const TiffLayout& layout, PictureBuilder& picture) {
    ColorImage image(file);
    PictureRows rows(layout.width, layout.height, 32);
    rows.hasOpacity = image.alpha != 0;
    // Colours come multiplied with their opacity, greys as they are in the file.
    const bool isMultiplied = !layout.isGrey() || image.alpha != EXTRASAMPLE_UNASSALPHA;
    picture.begin(rows);

    // A band is exactly one strip or row of tiles, so each is decoded once and damage doesn't
    // spread to its neighbours.
    const int32_t bandHeight = file.rowsOfStrip(layout.height);
    const size_t width = layout.width;
    const HeapBlock band = AllocateRows(width * bandHeight * sizeof(uint32_t));
    const HeapBlock tile = BufferOfPlainTile(file);
    std::vector<PaletteColor> colors(width);
    SoundRows<PaletteColor> soundRows(file, picture, width);
    for (int32_t top = 0; top < layout.height; top += bandHeight) {
        const int32_t height = std::min(bandHeight, layout.height - top);
        // The library starts at this row of the picture, while the band is always filled from its
        // beginning.
        image.row_offset = top;
        const int isRead =
            TIFFRGBAImageGet(&image, reinterpret_cast<uint32_t*>(band.data()), layout.width, height);
        if (!file.isSound(isRead == 1)) {
            soundRows.skip(height);
            continue;
        }
        for (int32_t y = 0; y < height; ++y) {
            const uint8_t* row = band.data() + y * width * sizeof(uint32_t);
            for (size_t x = 0; x < width; ++x) {
                // The library packs red into the lowest byte and opacity into the highest, which
                // on a little-endian processor is the byte order that Unmultiplied takes.
                const uint8_t* pixel = row + 4 * x;
                colors[x] =
                    isMultiplied ? Unmultiplied(pixel) : PaletteColor{pixel[2], pixel[1], pixel[0], pixel[3]};
            }
            soundRows.add(colors.data());
        }
    }
    soundRows.finish();
}

// ---- Samples that the library does not convert, or not well: floating-point numbers, those of 32 and 64
// bits, inks and transparent greys of 16 bits, and Lab colours

using NumberReader = float (*)(const uint8_t*);

template <typename Sample>
float ReadNumber(const uint8_t* bytes) {
    Sample sample;
    // The bytes may not be aligned for the type, so they are copied. The library has already put
    // them into the processor's order.
    std::memcpy(&sample, bytes, sizeof sample);
    return static_cast<float>(sample);
}

// Half the usual size: 5 bits of exponent and 10 of fraction.
float ReadHalf(const uint8_t* bytes) {
    // 0x3C00 has exponent 15 and fraction 0, which gives 1024 * 2^(15 - 25) = 1. With exponent 0
    // the leading 1024 is missing and the scale stays at 2^-24, so small numbers go evenly down to
    // 0.
    const auto half = static_cast<uint32_t>(bytes[0] | bytes[1] << 8);
    const int32_t exponent = half >> 10 & 31, fraction = half & 1023;
    const float size = std::ldexp(static_cast<float>(exponent == 0 ? fraction : 1024 + fraction),
                                  std::max(exponent, 1) - 25);
    return half >> 15 ? -size : size;
}

// Null for what the library converts, and for formats that nothing writes.
NumberReader FindNumberReader(const TiffLayout& layout) {
    struct Entry {
        uint16_t format;
        int32_t bits;
        NumberReader read;
    };
    // Signed for the two coordinates. The lightness is unsigned in the file, and ConvertLab
    // restores it.
    if (layout.isLab() && layout.sampleBits == 8) return ReadNumber<int8_t>;
    const bool isGreyWithMore = layout.isGrey() && layout.sampleCount > 1;
    if ((layout.isInk() || isGreyWithMore) && layout.sampleFormat == SAMPLEFORMAT_UINT &&
        layout.sampleBits == 16)
        return ReadNumber<uint16_t>;
    static constexpr Entry kReaders[] = {
        {SAMPLEFORMAT_IEEEFP, 16, ReadHalf},           {SAMPLEFORMAT_IEEEFP, 32, ReadNumber<float>},
        {SAMPLEFORMAT_IEEEFP, 64, ReadNumber<double>}, {SAMPLEFORMAT_UINT, 32, ReadNumber<uint32_t>},
        {SAMPLEFORMAT_UINT, 64, ReadNumber<uint64_t>}, {SAMPLEFORMAT_INT, 32, ReadNumber<int32_t>},
        {SAMPLEFORMAT_INT, 64, ReadNumber<int64_t>},
    };
    for (const Entry& entry : kReaders)
        if (entry.format == layout.sampleFormat && entry.bits == layout.sampleBits) return entry.read;
    return nullptr;
}

// Gives rows of floats, whatever the file's number type and its division into strips, tiles or
// planes. It holds one band of converted rows, as high as a block, and fills it again when a row
// outside it is requested.
class NumberRows {
public:
    NumberRows(TiffCodec& file, const TiffLayout& layout, NumberReader read);

    // The samples of all pixels. Fastest if the rows are requested in order.
    std::span<const float> row(int32_t y);

private:
    // Reads a strip or tile, which has all samples of its pixels, or those of one plane.
    void readBlock(int32_t left, int32_t top, int32_t plane);

    TiffCodec& m_file;
    const TiffLayout& m_layout;
    const NumberReader m_read;
    const bool m_hasTiles;
    const int32_t m_planes;  // that are stored apart
    int32_t m_blockWidth, m_blockHeight;
    HeapBlock m_block;
    HeapBlock m_band;    // as many rows as a block has
    int32_t m_top = -1;  // the first of them; -1 for none
};

NumberRows::NumberRows(TiffCodec& file, const TiffLayout& layout, NumberReader read)
    : m_file(file),
      m_layout(layout),
      m_read(read),
      m_hasTiles(TIFFIsTiled(file.handle())),
      m_planes(file.field<uint16_t>(TIFFTAG_PLANARCONFIG) == PLANARCONFIG_SEPARATE ? layout.sampleCount : 1) {
    const auto side = [&](uint32_t tag, int32_t whole) {
        return static_cast<int32_t>(std::clamp<uint32_t>(file.field<uint32_t>(tag, UINT32_MAX), 1, whole));
    };
    constexpr int32_t kLongestTile = 1 << 16;
    // A tile keeps its width even if it is wider than the picture, because readBlock uses it as
    // the distance between rows. A strip is as wide as the picture.
    m_blockWidth = m_hasTiles ? side(TIFFTAG_TILEWIDTH, kLongestTile) : layout.width;
    m_blockHeight =
        m_hasTiles ? side(TIFFTAG_TILELENGTH, kLongestTile) : side(TIFFTAG_ROWSPERSTRIP, layout.height);
    const tmsize_t size = m_hasTiles ? TIFFTileSize(file.handle()) : TIFFStripSize(file.handle());
    // The library reports 0 if the size overflows.
    file.check(size > 0);
    m_block = AllocateRows(size);
    m_band = AllocateRows(sizeof(float) * layout.width * layout.sampleCount * m_blockHeight);
}

void NumberRows::readBlock(int32_t left, int32_t top, int32_t plane) {
    TIFF* const tiff = m_file.handle();
    const tmsize_t size = static_cast<tmsize_t>(m_block.size());
    const tmsize_t read =
        m_hasTiles
            ? TIFFReadEncodedTile(tiff, TIFFComputeTile(tiff, left, top, 0, plane), m_block.data(), size)
            : TIFFReadEncodedStrip(tiff, TIFFComputeStrip(tiff, top, plane), m_block.data(), size);
    m_file.check(read >= 0);
    // The last tile of a row may reach beyond the picture: with 100 columns and tiles of 64, the
    // second one gives 36. If the planes are apart, a block has one sample per pixel.
    const int32_t width = std::min(m_blockWidth, m_layout.width - left),
                  samples = m_layout.sampleCount / m_planes;
    const size_t sampleSize = m_layout.sampleBits / 8, pixelSize = samples * sampleSize;
    for (int32_t y = 0; y < m_blockHeight; ++y) {
        const uint8_t* bytes = m_block.data() + pixelSize * m_blockWidth * y;
        // The last strip often has fewer rows than the others, so this stops at the end of what
        // was read.
        if (bytes + pixelSize * width > m_block.data() + read) break;
        // Starting at the plane and stepping by the sample count puts planes that are stored apart
        // together again, pixel by pixel.
        float* pixel = reinterpret_cast<float*>(m_band.data()) +
                       (size_t(y) * m_layout.width + left) * m_layout.sampleCount + plane;
        for (int32_t x = 0; x < width; ++x, pixel += m_layout.sampleCount)
            for (int32_t i = 0; i < samples; ++i, bytes += sampleSize) pixel[i] = m_read(bytes);
    }
}

std::span<const float> NumberRows::row(int32_t y) {
    const size_t count = size_t(m_layout.width) * m_layout.sampleCount;
    if (const int32_t top = y / m_blockHeight * m_blockHeight; m_top != top) {
        // If a block throws, the half-filled band is marked as absent, and a later request reads
        // it again instead of returning a mixture. With blocks of 16 rows, row 37 belongs to the
        // band at 32.
        m_top = -1;
        for (int32_t plane = 0; plane < m_planes; ++plane)
            for (int32_t left = 0; left < m_layout.width; left += m_blockWidth) readBlock(left, top, plane);
        m_top = top;
        // A large picture takes long, so other tasks get a turn after each band.
        YieldToNextTask();
    }
    // The span is valid until a row of another band is requested.
    return {reinterpret_cast<const float*>(m_band.data()) + count * (y - m_top), count};
}

// What is black, and what is white.
struct NumberRange {
    float low = 0;
    float high = 1;

    uint8_t levelOf(float number) const {
        const float level = (number - low) / (high - low) * 255 + 0.5f;
        // The comparison is false for a number that is NaN, which becomes 0 and never reaches the
        // cast. Numbers beyond the range end at 0 or 255.
        return level >= 0 ? static_cast<uint8_t>(std::min(level, 255.0f)) : 0;
    }
};

// Floating-point colours are from 0 to 1. Everything else is a measurement, and shown in the range that it
// has.
NumberRange RangeOf(NumberRows& rows, const TiffLayout& layout, int32_t colors) {
    // Starts with the limits exchanged, so that the first finite number sets both. If there is
    // none, low stays above high and the default range is returned.
    NumberRange range{std::numeric_limits<float>::max(), std::numeric_limits<float>::lowest()};
    try {
        for (int32_t y = 0; y < layout.height; ++y) {
            const std::span<const float> row = rows.row(y);
            // Takes the colours of a pixel and leaves out its other samples, as opacity would
            // distort the range.
            for (size_t pixel = 0; pixel < row.size(); pixel += layout.sampleCount)
                for (const float number : row.subspan(pixel, colors))
                    if (std::isfinite(number))
                        range = {std::min(range.low, number), std::max(range.high, number)};
        }
    } catch (const DamagedData&) {
        // The rows before the damage will be shown.
    }
    const bool isColor = layout.sampleFormat == SAMPLEFORMAT_IEEEFP && range.low >= 0 && range.high <= 1;
    // Equal limits would divide by zero in levelOf, so a picture of a single value also gets the
    // range from 0 to 1.
    return isColor || range.low >= range.high ? NumberRange() : range;
}

// Converts four inks, each from 0 to 255, to a colour of the screen.
void MixInks(uint8_t (&pixel)[4]) {
    const int32_t light = 255 - pixel[3];
    // Black dims what the ink lets through: ink 100 with black 55 gives 155 * 200 / 255 = 121.
    for (uint8_t& ink : std::span(pixel, 3)) ink = static_cast<uint8_t>((255 - ink) * light / 255);
}

// Converts a lightness from 0 to 255, read as a signed number, and two signed coordinates.
void ConvertLab(const float* lab, uint8_t (&pixel)[4]) {
    // A lightness byte of 200 was read as -56, and adding 256 restores it. It becomes 78.4 on the
    // scale to 100.
    const float lightness = (lab[0] < 0 ? lab[0] + 256 : lab[0]) * 100 / 255, y = (lightness + 16) / 116;
    const auto light = [](float root) {
        // The cube root is undone above 6/29. Below that the scale is a straight line, with the
        // slope 3 * (6/29)^2 = 108/841.
        return root > 6.0f / 29 ? root * root * root : (root - 4.0f / 29) * 108 / 841;
    };
    const float xyz[] = {0.9642f * light(y + lab[1] / 500), light(y), 0.8249f * light(y - lab[2] / 200)};
    // From the white of paper in daylight (D50) to that of a screen.
    constexpr float kToScreen[3][3] = {
        {3.1339f, -1.6169f, -0.4906f}, {-0.9788f, 1.9161f, 0.0335f}, {0.0719f, -0.2290f, 1.4052f}};
    for (int i = 0; i < 3; ++i) {
        const float linear = std::inner_product(xyz, xyz + 3, kToScreen[i], 0.0f);
        // The curve of sRGB, with a straight piece near black. Colours that the screen can't show
        // are cut off by levelOf.
        pixel[i] = NumberRange().levelOf(linear > 0.0031308f ? 1.055f * std::pow(linear, 1 / 2.4f) - 0.055f
                                                             : linear * 12.92f);
    }
}

void ReadNumberRows(TiffCodec& file, const TiffLayout& layout, NumberReader read, PictureBuilder& picture) {
    const int32_t colors = layout.isGrey() ? 1 : layout.isInk() ? 4 : 3;
    const bool isKnown =
        layout.isGrey() || layout.isInk() || layout.isLab() || layout.meaning == PHOTOMETRIC_RGB;
    // Also guarantees that the loop below finds all its colours within the pixel.
    if (!isKnown || layout.sampleCount < colors) throw DamagedData("TIFF with numbers of an unknown meaning");
    uint16_t extraCount = 0, *extras = nullptr;
    // The extra sample is read at number[colors], so the pixel must really have more samples than
    // colours, whatever the tag says.
    const bool hasExtras = TIFFGetField(file.handle(), TIFFTAG_EXTRASAMPLES, &extraCount, &extras) == 1 &&
                           extraCount > 0 && layout.sampleCount > colors;
    const uint16_t opacity = hasExtras && !layout.isLab() ? extras[0] : EXTRASAMPLE_UNSPECIFIED;

    PictureRows format(layout.width, layout.height, 32);
    format.hasOpacity = opacity != EXTRASAMPLE_UNSPECIFIED;
    picture.begin(format);
    NumberRows rows(file, layout, read);
    // The full range of the type, 0 to 65536 for 16 bits, where 65535 still gives 255. Opacity
    // uses it even if the colours are stretched to a measured range.
    const NumberRange whole{
        0, layout.sampleFormat == SAMPLEFORMAT_IEEEFP ? 1 : std::ldexp(1.0f, layout.sampleBits)};
    const bool isMeasured = !layout.isInk() && !layout.isLab() &&
                            (layout.sampleBits > 16 || layout.sampleFormat == SAMPLEFORMAT_IEEEFP);
    // Measuring goes through the whole picture before the first row is added, so a picture of
    // several bands is decoded twice.
    const NumberRange range = isMeasured ? RangeOf(rows, layout, colors) : whole;
    // Exclusive or with 255 is the same as 255 minus the level, for greys where 0 is white.
    const uint8_t inverted = layout.meaning == PHOTOMETRIC_MINISWHITE ? 255 : 0;
    std::vector<PaletteColor> line(layout.width);
    for (int32_t y = 0; y < layout.height; ++y) {
        const float* number = rows.row(y).data();
        for (PaletteColor& color : line) {
            uint8_t pixel[4];
            // A grey repeats its single sample in red, green and blue, and inks fill all four
            // places.
            for (int32_t i = 0; i < 4; ++i)
                pixel[i] = range.levelOf(number[std::min(i, colors - 1)]) ^ inverted;
            if (layout.isInk()) MixInks(pixel);
            if (layout.isLab()) ConvertLab(number, pixel);
            // Must come after MixInks, which still needs the black ink in this place.
            pixel[3] = format.hasOpacity ? whole.levelOf(number[colors]) : 255;
            color = opacity == EXTRASAMPLE_ASSOCALPHA ? Unmultiplied(pixel)
                                                      : PaletteColor{pixel[2], pixel[1], pixel[0], pixel[3]};
            number += layout.sampleCount;
        }
        picture.addRow(y, line.data());
    }
}

int32_t ToDpi(float value, uint16_t unit) {
    // 118 dots per centimetre give 118 * 254 / 100 = 299 per inch. The product has 64 bits, so a
    // huge density doesn't overflow it.
    const int32_t density = ToInt(value);
    return unit == RESUNIT_CENTIMETER ? static_cast<int32_t>(int64_t{density} * 254 / 100) : density;
}

}  // namespace

// Takes everything from the tags and decodes no pixels. A missing density counts as 300.
ImageInfo GetTiffInfo(CStream& stream) {
    TiffCodec file(stream);
    const TiffLayout layout(file);
    constexpr float kUsualDpi = 300;
    const uint16_t unit = file.field<uint16_t>(TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
    ImageInfo info;
    info.type = kFormatTiff;
    info.width = layout.width;
    info.height = layout.height;
    info.bitCount = layout.sampleBits * layout.sampleCount;
    info.xDpi = ToDpi(file.field<float>(TIFFTAG_XRESOLUTION, kUsualDpi), unit);
    info.yDpi = ToDpi(file.field<float>(TIFFTAG_YRESOLUTION, kUsualDpi), unit);
    info.turn = PictureTurn::fromOrientation(file.field<uint16_t>(TIFFTAG_ORIENTATION));
    info.count = static_cast<int32_t>(TIFFNumberOfDirectories(file.handle()));
    return info;
}

void DecodeTiff(CStream& stream, PictureBuilder& picture) {
    TiffCodec file(stream);
    const TiffLayout layout(file);
    if (layout.isIndexed || layout.isPlainColor) {
        ReadPlainRows(file, layout, picture);
    } else if (const NumberReader read = FindNumberReader(layout)) {
        ReadNumberRows(file, layout, read, picture);
    } else {
        ReadConvertedRows(file, layout, picture);
    }
}

}  // namespace kx

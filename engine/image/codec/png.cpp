/*
 * Reads and writes PNG pictures with libpng, a row at a time where the format allows it. A codec
 * object owns libpng's records and connects them to a stream, and errors from both sides pass
 * through one LibraryCall. For reading, the header is examined first, then the conversions are set
 * up, and then the rows go to the PictureBuilder. The order matters: once conversions have
 * started, libpng describes the converted rows and no longer the file. For writing, the header and
 * palette are set before the rows, and a text follows them.
 */
#include "engine/image/codec/png.h"

#include <png.h>

#include <algorithm>

#include "engine/common/memory/heap.h"
#include "engine/common/stream/stream.h"
#include "engine/common/task/task.h"
#include "engine/image/codec/library_call.h"

namespace kx {

namespace {

// How much of each channel counts in a saved picture of 16 bits. Other programs may ignore it; the engine
// gets back the very pixels, however often a picture is saved.
constexpr png_color_8 kRgb565Bits{.red = 5, .green = 6, .blue = 5, .gray = 0, .alpha = 8};

// libpng's records for one file, which is read or written through the stream.
class PngCodec {
public:
    enum class Use { read, write };

    // libpng keeps the address of the stream, which must therefore outlive this object.
    PngCodec(Use use, CStream& stream);
    ~PngCodec();
    PngCodec(const PngCodec&) = delete;
    PngCodec& operator=(const PngCodec&) = delete;

    png_structp png() const { return m_png; }
    png_infop info() const { return m_info; }
    template <typename Call>
    void run(Call call) {
        // libpng calls that can fail belong in here, since fail() reports to the same LibraryCall.
        m_library.run(call);
    }

private:
    explicit PngCodec(Use use);

    // libpng requires that its error handler does not return.
    [[noreturn]] static void fail(png_structp png, png_const_charp reason) {
        static_cast<LibraryCall*>(png_get_error_ptr(png))->fail(reason);
    }
    // Warnings are dropped, so that a picture with harmless defects is still read.
    static void ignore(png_structp, png_const_charp) {}
    static void read(png_structp png, png_bytep bytes, size_t count) {
        auto& stream = *static_cast<CStream*>(png_get_io_ptr(png));
        // The stream may throw, but libpng is C code, through which no exception may pass; hence
        // the guard.
        static_cast<LibraryCall*>(png_get_error_ptr(png))->guard([&] { stream.readExactly(bytes, count); });
    }
    static void write(png_structp png, png_bytep bytes, size_t count) {
        auto& stream = *static_cast<CStream*>(png_get_io_ptr(png));
        static_cast<LibraryCall*>(png_get_error_ptr(png))->guard([&] { stream.write(bytes, count); });
    }

    // Reading and writing need different functions to destroy the records.
    Use m_use;
    LibraryCall m_library;
    png_structp m_png;
    png_infop m_info;
};

PngCodec::PngCodec(Use use) : m_use(use) {
    const auto create = use == Use::read ? png_create_read_struct : png_create_write_struct;
    m_png = create(PNG_LIBPNG_VER_STRING, &m_library, fail, ignore);
    // Stays null if either record could not be created, so that one test of m_info covers both.
    m_info = m_png ? png_create_info_struct(m_png) : nullptr;
}

PngCodec::PngCodec(Use use, CStream& stream) : PngCodec(use) {
    // The delegated constructor has finished by now, so this exception still runs the destructor,
    // which frees whatever was created. libpng accepts null pointers there.
    if (!m_info) throw EngineError(kErrorOutOfMemory, "no room for libpng");
    if (use == Use::read) {
        png_set_read_fn(m_png, &stream, read);
    } else {
        // The empty function is needed: with a null pointer libpng would use its own flush, which
        // takes the stream for a FILE.
        png_set_write_fn(m_png, &stream, write, [](png_structp) {});
    }
}

PngCodec::~PngCodec() {
    if (m_use == Use::read) {
        png_destroy_read_struct(&m_png, &m_info, nullptr);
    } else {
        png_destroy_write_struct(&m_png, &m_info);
    }
}

// ---- Reading

class PngReader : PngCodec {
public:
    // What the rows hold once reading has started.
    enum class Rows { indexes, greyAndOpacity, colors };

    // Reads everything that is before the pixels.
    explicit PngReader(CStream& stream);

    int32_t width() const { return static_cast<int32_t>(png_get_image_width(png(), info())); }
    int32_t height() const { return static_cast<int32_t>(png_get_image_height(png(), info())); }
    int32_t bitDepth() const { return png_get_bit_depth(png(), info()); }
    int32_t bitCount() const { return bitDepth() * png_get_channels(png(), info()); }
    Rows rows() const;
    // Whether pixels have an opacity of their own, apart from the palette's.
    bool hasOpacity() const;
    // Whether the colours were RGB 565 before, as in the engine's own files.
    bool isExact() const;
    // The colours that the indexes refer to.
    std::vector<PaletteColor> palette() const;

    void start();
    // Interlaced pictures come in several passes, each of which adds to the rows of the last.
    int passes() const { return m_passes; }
    size_t rowSize() const { return png_get_rowbytes(png(), info()); }
    // The pixels of an early pass fill the blocks that they represent, so that each pass gives a complete
    // picture.
    void readRow(uint8_t* row) {
        run([&] { png_read_row(png(), nullptr, row); });
    }

private:
    int colorType() const { return png_get_color_type(png(), info()); }
    bool hasTransparentColor() const { return png_get_valid(png(), info(), PNG_INFO_tRNS) != 0; }

    // Remains 1 until start() has asked libpng.
    int m_passes = 1;
};

PngReader::PngReader(CStream& stream) : PngCodec(Use::read, stream) {
    // libpng drops the last, partly filled buffer of a truncated picture: a small one loses little.
    constexpr size_t kBufferSize = 128;
    // Reading starts at the signature, wherever the stream was left before.
    stream.seek(0);
    run([this] {
        png_set_compression_buffer_size(png(), kBufferSize);
        // Ignores texts and colour profiles, which may be large and are not used.
        png_set_keep_unknown_chunks(png(), PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
        // Must follow the general rule, which also covers sBIT. isExact() depends on this chunk.
        png_set_keep_unknown_chunks(png(), PNG_HANDLE_CHUNK_AS_DEFAULT,
                                    reinterpret_cast<png_const_bytep>("sBIT"), 1);
        png_read_info(png(), info());
    });
}

PngReader::Rows PngReader::rows() const {
    switch (colorType()) {
        case PNG_COLOR_TYPE_PALETTE:
            return Rows::indexes;
        case PNG_COLOR_TYPE_GRAY:
            // Grey values serve as indexes into the grey palette from palette(). With 16 bits and
            // a transparent grey this would go wrong: 0x1234 and 0x12FF both become 0x12, so only
            // the full value tells which one is transparent. Such rows get a separate opacity.
            return bitDepth() == 16 && hasTransparentColor() ? Rows::greyAndOpacity : Rows::indexes;
        case PNG_COLOR_TYPE_GRAY_ALPHA:
            return Rows::greyAndOpacity;
        default:
            return Rows::colors;
    }
}

bool PngReader::hasOpacity() const {
    // Rows of indexes return false even with a transparent colour, because their palette holds the
    // opacity.
    return rows() != Rows::indexes && (hasTransparentColor() || (colorType() & PNG_COLOR_MASK_ALPHA));
}

bool PngReader::isExact() const {
    png_color_8p bits = nullptr;
    png_get_sBIT(png(), info(), &bits);
    // EncodePng writes 5, 6 and 5 for pictures of 16 bits. Without the chunk the colours count as
    // not exact.
    return bits && bits->red <= kRgb565Bits.red && bits->green <= kRgb565Bits.green &&
           bits->blue <= kRgb565Bits.blue;
}

std::vector<PaletteColor> PngReader::palette() const {
    // Must be called before start(), while the depth is still that of the file. 2 bits give 4
    // colours; 16 bits give 256, since only the upper byte of a grey is kept.
    std::vector<PaletteColor> palette(size_t{1} << std::min(bitDepth(), 8));
    png_bytep opacities = nullptr;
    int opacityCount = 0;
    png_color_16p transparent = nullptr;
    png_get_tRNS(png(), info(), &opacities, &opacityCount, &transparent);
    png_colorp colors = nullptr;
    int colorCount = 0;
    if (colorType() == PNG_COLOR_TYPE_PALETTE) png_get_PLTE(png(), info(), &colors, &colorCount);

    for (int i = 0; i < static_cast<int>(palette.size()); ++i) {
        if (colors) {
            // The file may have fewer colours than the depth allows; the remaining indexes become
            // opaque black. Colours without an opacity are opaque, as PNG prescribes.
            const png_color color = i < colorCount ? colors[i] : png_color{};
            palette[i] = {color.blue, color.green, color.red, i < opacityCount ? opacities[i] : uint8_t{255}};
        } else {
            const bool isHidden = rows() == Rows::indexes && transparent && transparent->gray == i;
            // Spreads the levels evenly from black to white: with 4 bits, index 5 becomes 255 * 5
            // / 15 = 85.
            palette[i] = Grey(static_cast<uint8_t>(255 * i / (palette.size() - 1)));
            palette[i].reserved = isHidden ? 0 : 255;
        }
    }
    return palette;
}

void PngReader::start() {
    const Rows kind = rows();
    run([&] {
        if (kind != Rows::indexes && hasTransparentColor()) {
            // Compares the full values before 16 bits are cut to 8, and appends an opacity to each
            // pixel.
            png_set_tRNS_to_alpha(png());
        } else if (kind == Rows::colors) {
            // Gives colours without opacity a fourth byte of 255. libpng leaves pixels alone that
            // already have an alpha channel, so colours take four bytes in every case.
            png_set_add_alpha(png(), 255, PNG_FILLER_AFTER);
        }
        // Gives each index of 1, 2 or 4 bits a byte of its own, without scaling its value.
        png_set_packing(png());
        png_set_strip_16(png());
        // Together with the fourth byte this gives the order of PaletteColor: blue, green, red,
        // opacity.
        png_set_bgr(png());
        m_passes = png_set_interlace_handling(png());
        // Must come last: it applies the settings above to the info record, from which rowSize()
        // is then read.
        png_read_update_info(png(), info());
    });
}

void AddGreyRow(PictureBuilder& picture, int32_t y, const uint8_t* greyAndOpacity, int32_t width) {
    std::vector<uint8_t> greys(width), opacities(width);
    for (int32_t x = 0; x < width; ++x) {
        // The grey is also its index, because the palette for 8 bits or more has 256 levels.
        greys[x] = greyAndOpacity[2 * x];
        opacities[x] = greyAndOpacity[2 * x + 1];
    }
    picture.addRow(y, greys.data(), opacities.data());
}

// ---- Writing

// The palette with the opacity of its colours.
std::vector<PaletteColor> PaletteOf(const PictureToSave& picture) {
    std::vector<PaletteColor> palette = picture.pixels.palette;
    for (PaletteColor& color : palette) color.reserved = 255;
    const auto key = static_cast<uint32_t>(picture.transparentColor);
    if (key == kNoColor) return palette;
    // A negative value contains an index in its low bits, which the mask extracts as long as the
    // palette size is a power of two: -3 with 16 colours gives 13. Other values are colours to be
    // looked up; if none matches, all stay opaque.
    const auto hidden = picture.transparentColor < 0 ? palette.begin() + (key & (palette.size() - 1))
                                                     : std::ranges::find_if(palette, [&](PaletteColor color) {
                                                           return color.sameColor(ToPaletteColor(key));
                                                       });
    if (hidden != palette.end()) hidden->reserved = 0;
    return palette;
}

void WritePalette(PngCodec& file, const std::vector<PaletteColor>& palette) {
    // There is room for 256 colours, the most that a PNG palette can have; the caller must not
    // pass more.
    png_color colors[256];
    png_byte opacities[256];
    for (size_t i = 0; i < palette.size(); ++i) {
        colors[i] = {palette[i].red, palette[i].green, palette[i].blue};
        opacities[i] = palette[i].reserved;
    }
    const bool isOpaque = TransparentIndex(palette) == -1;
    const int count = static_cast<int>(palette.size());
    file.run([&] {
        png_set_PLTE(file.png(), file.info(), colors, count);
        if (!isOpaque) png_set_tRNS(file.png(), file.info(), opacities, count, nullptr);
    });
}

}  // namespace

ImageInfo GetPngInfo(CStream& stream) {
    PngReader png(stream);
    ImageInfo info;
    info.type = kFormatPng;
    info.width = png.width();
    info.height = png.height();
    info.bitCount = png.bitCount();
    // start() is not called here, so these answers describe the file and no pixels are read.
    if (png.hasOpacity()) {
        info.transparentColor = kPixelsHaveOpacity;
    } else if (png.rows() == PngReader::Rows::indexes) {
        info.transparentColor = TransparentIndex(png.palette());
    }
    return info;
}

void DecodePng(CStream& stream, PictureBuilder& picture) {
    PngReader png(stream);
    const PngReader::Rows kind = png.rows();
    // Greys of 16 bits are declared as 8, the depth that start() reduces them to.
    PictureRows rows(png.width(), png.height(),
                     kind == PngReader::Rows::colors ? 32 : std::min(png.bitDepth(), 8));
    rows.hasOpacity = png.hasOpacity();
    rows.isExact = kind == PngReader::Rows::colors && png.isExact();
    // Needed for greys with opacity too, since their rows are passed on as indexes.
    if (kind != PngReader::Rows::colors) rows.palette = png.palette();
    png.start();
    picture.begin(rows);

    auto addRow = [&](int32_t y, const uint8_t* row) {
        if (kind == PngReader::Rows::indexes) {
            picture.addRow(y, row);
        } else if (kind == PngReader::Rows::colors) {
            picture.addRow(y, reinterpret_cast<const PaletteColor*>(row));
        } else {
            AddGreyRow(picture, y, row, rows.width);
        }
    };
    const size_t rowSize = png.rowSize();
    if (png.passes() == 1) {
        // Each row is passed on as soon as it is read. If the stream ends early, the exception
        // leaves the earlier rows in `picture`.
        std::vector<uint8_t> row(rowSize);
        for (int32_t y = 0; y < rows.height; ++y) {
            png.readRow(row.data());
            addRow(y, row.data());
        }
        return;
    }
    // Each pass adds to the rows of the previous one, so all of them must be kept: 1000 x 800
    // colours take 3,200,000 bytes.
    const HeapBlock whole = AllocateRows(rowSize * rows.height);
    int32_t rowsRead = 0;
    try {
        for (int pass = 0; pass < png.passes(); ++pass) {
            // Counts the rows that have been filled at least once. If the first pass fails after
            // 100 rows, 100 remain; after a complete first pass it stays at the full height,
            // however early a later one fails.
            for (int32_t y = 0; y < rows.height; rowsRead = std::max(rowsRead, ++y))
                png.readRow(whole.data() + y * rowSize);
            YieldToNextTask();
        }
    } catch (const EngineError& error) {
        // Only this error is tolerated, and only if there are rows to show.
        if (error.code() != kErrorCannotOpen || rowsRead == 0) throw;
        NoteCaughtError("end of a picture");
    }
    for (int32_t y = 0; y < rowsRead; ++y) addRow(y, whole.data() + y * rowSize);
}

void EncodePng(CStream& target, const PictureToSave& picture) {
    const PixelBlock& pixels = picture.pixels;
    // A mask needs an opacity for each pixel, which indexes cannot hold, so such a picture is
    // saved in colours.
    const bool hasPalette = pixels.bitCount <= 8 && !picture.mask;
    const bool hasOpacity = picture.mask || pixels.bitCount == 32;
    const int kind = hasPalette   ? PNG_COLOR_TYPE_PALETTE
                     : hasOpacity ? PNG_COLOR_TYPE_RGB_ALPHA
                                  : PNG_COLOR_TYPE_RGB;
    PngCodec file(PngCodec::Use::write, target);
    const png_structp png = file.png();
    const png_infop info = file.info();
    file.run([&] {
        png_set_IHDR(png, info, pixels.width, pixels.height, hasPalette ? pixels.bitCount : 8, kind,
                     PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        if (pixels.xPelsPerMeter > 0 && pixels.yPelsPerMeter > 0) {
            png_set_pHYs(png, info, pixels.xPelsPerMeter, pixels.yPelsPerMeter, PNG_RESOLUTION_METER);
        }
        // Lets isExact() recognise the colours when the picture is read again.
        if (pixels.bitCount == 16) png_set_sBIT(png, info, &kRgb565Bits);
    });
    if (hasPalette) WritePalette(file, PaletteOf(picture));
    file.run([&] {
        // Writes what has been set so far, so the header, resolution, sBIT and palette must all
        // come before it.
        png_write_info(png, info);
        png_set_bgr(png);
        // The rows have four bytes per pixel even without opacity; this makes libpng skip the
        // fourth.
        if (kind == PNG_COLOR_TYPE_RGB) png_set_filler(png, 0, PNG_FILLER_AFTER);
    });

    SavedRows rows(picture);
    for (int32_t y = 0; y < pixels.height; ++y) {
        // Palette rows are written as they are stored, without unpacking their indexes.
        const auto* row = hasPalette ? pixels.row(y) : reinterpret_cast<const uint8_t*>(rows.row(y));
        file.run([&] { png_write_row(png, row); });
    }
    file.run([&] {
        char key[] = "Software", text[] = "Kestrin Office";
        png_text software{};
        software.compression = PNG_TEXT_COMPRESSION_NONE;
        software.key = key;
        software.text = text;
        // Set after png_write_info, so png_write_end puts the text behind the pixels. libpng
        // copies it, so local arrays suffice.
        png_set_text(png, info, &software, 1);
        png_write_end(png, info);
    });
}

}  // namespace kx

#include "engine/image/codec/tiff.h"

#include <tiffio.h>

#include <algorithm>
#include <cstdarg>
#include <cstdint>
#include <exception>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/numbers.h"
#include "engine/common/stream/stream.h"
#include "engine/image/codec/row_convert.h"

namespace kx {

namespace {

// libtiff's handle of a file, on its first page.
class TiffCodec {
public:
    explicit TiffCodec(CStream& stream);
    ~TiffCodec() { TIFFClose(m_tiff); }
    TiffCodec(const TiffCodec&) = delete;
    TiffCodec& operator=(const TiffCodec&) = delete;

    TIFF* handle() const { return m_tiff; }
    template <typename T>
    T field(uint32_t tag, T valueWithout = {}) const {
        T value;
        return TIFFGetFieldDefaulted(m_tiff, tag, &value) ? value : valueWithout;
    }
    // Throws what went wrong in a call that failed.
    void check(bool isDone) {
        if (m_thrown) std::rethrow_exception(std::exchange(m_thrown, nullptr));
        if (!isDone) throw DamagedData(m_reason);
    }

private:
    // The library gets -1 for what the stream throws.
    template <typename Use>
    static auto onStream(thandle_t handle, Use use) -> decltype(use(std::declval<CStream&>())) {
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
    char m_reason[200] = "no TIFF";
};

TiffCodec::TiffCodec(CStream& stream) : m_stream(stream) {
    stream.seek(0);
    const std::unique_ptr<TIFFOpenOptions, void (*)(TIFFOpenOptions*)> options(TIFFOpenOptionsAlloc(),
                                                                               TIFFOpenOptionsFree);
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), note, this);
    TIFFOpenOptionsSetWarningHandlerExtR(
        options.get(), [](TIFF*, void*, const char*, const char*, va_list) { return 1; }, nullptr);
    TIFFOpenOptionsSetMaxSingleMemAlloc(
        options.get(), static_cast<tmsize_t>(std::min<size_t>(EngineHeapFreeBytes(), PTRDIFF_MAX)));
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
        const size_t start = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? source.tell() : source.getSize();
        source.seek(start + offset);
        return static_cast<toff_t>(source.tell());
    });
}

int TiffCodec::note(TIFF*, void* file, const char*, const char* format, va_list values) {
    auto& reason = static_cast<TiffCodec*>(file)->m_reason;
    std::vsnprintf(reason, sizeof reason, format, values);
    return 1;
}

// ---- The two ways to read pixels

struct TiffLayout {
    int32_t width = 0;
    int32_t height = 0;
    int32_t sampleBits = 0;
    int32_t sampleCount = 0;
    uint16_t meaning = 0;  // of the samples

    explicit TiffLayout(const TiffCodec& file);
    // Whether the rows come as the builder takes them, or nearly so.
    bool isIndexed = false;
    bool isPlainColor = false;
};

TiffLayout::TiffLayout(const TiffCodec& file) {
    const uint32_t pixelsAcross = file.field<uint32_t>(TIFFTAG_IMAGEWIDTH),
                   pixelsDown = file.field<uint32_t>(TIFFTAG_IMAGELENGTH);
    if (pixelsAcross - 1 >= INT32_MAX || pixelsDown - 1 >= INT32_MAX)
        throw DamagedData("TIFF without a size");
    width = static_cast<int32_t>(pixelsAcross);
    height = static_cast<int32_t>(pixelsDown);
    sampleBits = file.field<uint16_t>(TIFFTAG_BITSPERSAMPLE, 1);
    sampleCount = file.field<uint16_t>(TIFFTAG_SAMPLESPERPIXEL, 1);
    meaning = file.field<uint16_t>(TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
    if (TIFFIsTiled(file.handle()) || file.field<uint16_t>(TIFFTAG_PLANARCONFIG) != PLANARCONFIG_CONTIG)
        return;
    const bool isPaletteDepth = sampleBits == 1 || sampleBits == 2 || sampleBits == 4 || sampleBits == 8;
    const bool isLevel = meaning == PHOTOMETRIC_MINISWHITE || meaning == PHOTOMETRIC_MINISBLACK;
    isIndexed = sampleCount == 1 && isPaletteDepth && (isLevel || meaning == PHOTOMETRIC_PALETTE);
    isPlainColor = sampleCount == 3 && sampleBits == 8 && meaning == PHOTOMETRIC_RGB;
}

void FillPalette(const TiffCodec& file, uint16_t meaning, std::vector<PaletteColor>& palette) {
    const size_t count = palette.size();
    uint16_t *red = nullptr, *green = nullptr, *blue = nullptr;
    if (meaning == PHOTOMETRIC_PALETTE &&
        TIFFGetField(file.handle(), TIFFTAG_COLORMAP, &red, &green, &blue)) {
        // Some programs write bytes where 16 bits belong.
        auto isWide = [count](const uint16_t* values) {
            return *std::max_element(values, values + count) > 255;
        };
        const int32_t divisor = isWide(red) || isWide(green) || isWide(blue) ? 257 : 1;
        auto level = [=](uint16_t value) { return static_cast<uint8_t>(value / divisor); };
        for (size_t i = 0; i < count; ++i) palette[i] = {level(blue[i]), level(green[i]), level(red[i]), 255};
        return;
    }
    for (size_t i = 0; i < count; ++i) {
        const size_t step = meaning == PHOTOMETRIC_MINISWHITE ? count - 1 - i : i;
        palette[i] = Grey(static_cast<uint8_t>(255 * step / (count - 1)));
        palette[i].reserved = 255;
    }
}

void ReadPlainRows(TiffCodec& file, const TiffLayout& layout, PictureBuilder& picture) {
    PictureRows rows(layout.width, layout.height, layout.isIndexed ? layout.sampleBits : 32);
    rows.keepsSize = layout.isIndexed;
    if (layout.isIndexed) FillPalette(file, layout.meaning, rows.palette);
    picture.begin(rows);

    std::vector<uint8_t> bytes(
        std::max<size_t>(TIFFScanlineSize(file.handle()),
                         GetDibRowStride(layout.width, layout.sampleBits * layout.sampleCount)));
    std::vector<uint8_t> indexes(layout.isIndexed ? layout.width : 0);
    std::vector<PaletteColor> colors(layout.isIndexed ? 0 : layout.width);
    for (int32_t y = 0; y < layout.height; ++y) {
        file.check(TIFFReadScanline(file.handle(), bytes.data(), static_cast<uint32_t>(y), 0) == 1);
        if (layout.isIndexed) {
            UnpackIndexes(bytes.data(), layout.sampleBits, layout.width, indexes.data());
            picture.addRow(y, indexes.data());
            continue;
        }
        const uint8_t* pixel = bytes.data();
        for (PaletteColor& color : colors) {
            color = {pixel[2], pixel[1], pixel[0], 255};
            pixel += 3;
        }
        picture.addRow(y, colors.data());
    }
}

struct ColorImage : TIFFRGBAImage {
    explicit ColorImage(TiffCodec& file) {
        char reason[1024] = "";
        if (!TIFFRGBAImageBegin(this, file.handle(), 1, reason)) throw DamagedData(reason);
        req_orientation = orientation;
    }
    ~ColorImage() { TIFFRGBAImageEnd(this); }
    ColorImage(const ColorImage&) = delete;
    ColorImage& operator=(const ColorImage&) = delete;
};

// The library makes colours of everything else, a strip or a row of tiles at a time.
void ReadConvertedRows(TiffCodec& file, const TiffLayout& layout, PictureBuilder& picture) {
    ColorImage image(file);
    PictureRows rows(layout.width, layout.height, 32);
    rows.hasOpacity = image.alpha != 0;
    // Colours come multiplied with their opacity, greys as they are in the file.
    const bool isGrey = layout.meaning == PHOTOMETRIC_MINISWHITE || layout.meaning == PHOTOMETRIC_MINISBLACK;
    const bool isMultiplied = !isGrey || image.alpha != EXTRASAMPLE_UNASSALPHA;
    picture.begin(rows);

    const uint32_t step = file.field<uint32_t>(
        TIFFIsTiled(file.handle()) ? TIFFTAG_TILELENGTH : TIFFTAG_ROWSPERSTRIP, UINT32_MAX);
    const int32_t bandHeight = static_cast<int32_t>(std::clamp<uint32_t>(step, 1, layout.height));
    const size_t width = layout.width;
    const HeapBlock band = AllocateRows(width * bandHeight * sizeof(uint32_t));
    std::vector<PaletteColor> colors(width);
    for (int32_t top = 0; top < layout.height; top += bandHeight) {
        const int32_t height = std::min(bandHeight, layout.height - top);
        image.row_offset = top;
        file.check(TIFFRGBAImageGet(&image, reinterpret_cast<uint32_t*>(band.data()), layout.width, height) ==
                   1);
        for (int32_t y = 0; y < height; ++y) {
            const uint8_t* row = band.data() + y * width * sizeof(uint32_t);
            for (size_t x = 0; x < width; ++x) {
                const uint8_t* pixel = row + 4 * x;
                colors[x] =
                    isMultiplied ? Unmultiplied(pixel) : PaletteColor{pixel[2], pixel[1], pixel[0], pixel[3]};
            }
            picture.addRow(top + y, colors.data());
        }
    }
}

int32_t ToDpi(float value, uint16_t unit) {
    const int32_t density = ToInt(value);
    return unit == RESUNIT_CENTIMETER ? static_cast<int32_t>(int64_t{density} * 254 / 100) : density;
}

}  // namespace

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
    } else {
        ReadConvertedRows(file, layout, picture);
    }
}

}  // namespace kx

/*
 * Picture files are decoded and compared, pixel by pixel, with the colours in an .rgba file of the
 * same name. DecodedPicture runs once for each name from PictureNames. ShownAt turns an engine
 * pixel into 8-bit channels, and Expected averages the box of source pixels it stands for, so
 * full-size and shrunk results pass through the same check. The DamagedPicture tests cut or
 * overwrite data instead and check what survives, in several cases against the whole.
 */
#include <png.h>

#include <algorithm>
#include <filesystem>
#include <random>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/codec/image_load.h"
#include "engine/image/codec/image_save.h"
#include "tests/image/test_picture.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

const std::string kFolder = KX_TEST_DATA "/image/";

struct Pixel {
    double red = 0;
    double green = 0;
    double blue = 0;
    double opacity = 0;
};

// Up to 8 bits, a pixel is an index into the palette; above that it is an RGB 565 word, widened
// here. A bitmap without a mask counts as opaque.
Pixel ShownAt(const EngineBitmap& bitmap, int32_t x, int32_t y) {
    const PixelBlock& pixels = *bitmap.pixels();
    const int32_t value = PixelAt(pixels, x, y);
    const PaletteColor color =
        pixels.bitCount <= 8 ? pixels.palette[value] : FullRgb565ToBgr(static_cast<uint16_t>(value));
    return {double(color.red), double(color.green), double(color.blue),
            bitmap.mask() ? double(PixelAt(*bitmap.mask(), x, y)) : 255};
}

constexpr int32_t kWidth = 27, kHeight = 19;

// What another program sees in a picture: see make_pictures.py.
class Expected {
public:
    explicit Expected(const std::string& name) : m_bytes(ReadTestFile(kFolder + name + ".rgba")) {}

    // The average of a box. What is transparent has no colour.
    Pixel average(double x, double y, double width, double height) const {
        Pixel sum;
        double shares = 0;
        for (int32_t top = 0; top < kHeight; ++top) {
            for (int32_t left = 0; left < kWidth; ++left) {
                const double share = overlap(left, x, width) * overlap(top, y, height);
                const auto* pixel =
                    reinterpret_cast<const uint8_t*>(m_bytes.data()) + 4 * (top * kWidth + left);
                // Colour is weighted by opacity as well as by area, and the division at the end
                // takes the opacity out again. With an opaque pixel of red 200 and a transparent
                // one in equal shares, red is 200, not 100, and opacity is 127.5.
                sum.red += share * pixel[0] * pixel[3];
                sum.green += share * pixel[1] * pixel[3];
                sum.blue += share * pixel[2] * pixel[3];
                sum.opacity += share * pixel[3];
                shares += share;
            }
        }
        if (sum.opacity == 0) return {};
        return {sum.red / sum.opacity, sum.green / sum.opacity, sum.blue / sum.opacity, sum.opacity / shares};
    }

private:
    static double overlap(int32_t pixel, double start, double length) {
        // The length that the pixel shares with the box, or 0 if they are apart. Pixel 2 and a box
        // from 8/3 to 16/3 share a third.
        return std::max(0.0, std::min(pixel + 1.0, start + length) - std::max<double>(pixel, start));
    }

    std::string m_bytes;
};

class DecodedPicture : public testing::TestWithParam<std::string> {
protected:
    bool isJpeg() const { return GetParam().ends_with("jpg") || GetParam() == "inner_jpg.bmp"; }

    // `box` is the side of the square that becomes one pixel.
    void decode(const DecodeOptions& options, double box) {
        const std::string file = ReadTestFile(kFolder + GetParam());
        EngineBitmap bitmap;
        ASSERT_TRUE(bitmap.decodeMemory(BytesOf(file), options)) << bitmap.status();
        const PixelSize size = bitmap.getSize();
        // Another size than the full one is accepted only when shrinking was asked for. It may
        // fall short of the quotient by up to one pixel: with a box of 3, at least 8 columns.
        if (size != PixelSize{kWidth, kHeight}) {
            ASSERT_GT(box, 1);
            ASSERT_GE(size.width, kWidth / box - 1);
            ASSERT_GE(size.height, kHeight / box - 1);
        } else {
            box = 1;  // palettes may be kept
        }

        // JPEG has boxes of one size. Others get larger where the sides are no multiples of them.
        const auto start = [&](int32_t pixel, int32_t count, int32_t side) {
            // Whole-number division spreads the remainder: 19 rows shown as 6 start at 0, 3, 6, 9,
            // 12 and 15, and the last box is four rows high. In a JPEG with boxes of 8/3, pixel 3
            // starts at 8.
            return isJpeg() ? pixel * box : pixel * side / count;
        };
        const Expected expected(GetParam());
        double worst = 0, sum = 0;
        for (int32_t y = 0; y < size.height; ++y) {
            for (int32_t x = 0; x < size.width; ++x) {
                const double left = start(x, size.width, kWidth), top = start(y, size.height, kHeight);
                const Pixel shown = ShownAt(bitmap, x, y),
                            wanted = expected.average(left, top, start(x + 1, size.width, kWidth) - left,
                                                      start(y + 1, size.height, kHeight) - top);
                ASSERT_NEAR(shown.opacity, wanted.opacity, 1) << "at " << x << ", " << y;
                if (wanted.opacity == 0) continue;
                for (double error :
                     {shown.red - wanted.red, shown.green - wanted.green, shown.blue - wanted.blue}) {
                    worst = std::max(worst, std::abs(error));
                    sum += std::abs(error) / 3;
                }
            }
        }
        EXPECT_LE(sum / (size.width * size.height), isJpeg() ? 8 : 5);
        EXPECT_LE(worst, isJpeg() ? 40 : 20);
    }
};

TEST_P(DecodedPicture, LooksAsInOtherPrograms) { decode({}, 1); }

// JPEG goes by eighths.
TEST_P(DecodedPicture, LooksTheSameWhenShrunk) {
    // Asks for 9 by 6 pixels. Three eighths is the smallest such scale that is not below a third,
    // hence the 8/3.
    decode({.width = kWidth / 3, .height = kHeight / 3}, isJpeg() ? 8.0 / 3 : 3);
}

std::vector<std::string> PictureNames() {
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(kFolder)) {
        if (!file.is_regular_file()) continue;
        const std::string extension = file.path().extension();
        // A picture put in the folder becomes a test by itself, and needs its .rgba file beside
        // it. Directory order is unspecified, so the names are sorted afterwards.
        if (extension != ".rgba" && extension != ".py") names.push_back(file.path().filename());
    }
    std::ranges::sort(names);
    return names;
}

INSTANTIATE_TEST_SUITE_P(Files, DecodedPicture, testing::ValuesIn(PictureNames()), [](const auto& info) {
    std::string name = info.param;
    // Test names may hold only letters, digits and underscores, and must differ: a.b.png and
    // a_b.png would clash.
    std::ranges::replace(name, '.', '_');
    return name;
});

// Each of these once broke a decoder.
TEST(DamagedPicture, CostsOnlyItself) {
    for (const auto& file : std::filesystem::directory_iterator(kFolder + "damaged")) {
        for (int32_t width : {0, 5}) {
            EngineBitmap bitmap;
            const bool isDecoded = bitmap.loadFile(file.path(), {.width = width, .height = width});
            EXPECT_EQ(isDecoded, bitmap.hasPixels()) << file.path();
        }
    }
}

TEST(DamagedPicture, ShowsWhatIsThere) {
    for (const char* name : {"subsampled.jpg", "rgb8.png"}) {
        const std::string file = ReadTestFile(kFolder + name);
        EngineBitmap whole, part;
        ASSERT_TRUE(whole.decodeMemory(BytesOf(file), {}));
        ASSERT_TRUE(part.decodeMemory(BytesOf(file).first(file.size() - 60), {}));
        EXPECT_EQ(part.getSize(), whole.getSize());
        // Row 8 is the end of the range, so rows 0 to 7 are compared; the 60 lost bytes may only
        // cost later rows.
        EXPECT_TRUE(std::equal(part.pixels()->row16(0), part.pixels()->row16(8), whole.pixels()->row16(0)));
    }
}

TEST(DamagedPicture, OfAJpegHasNoBlackRowsAfterTheCut) {
    constexpr int32_t kRows = 1000;
    const PixelBlockPtr pixels = DibCreateEngine(16, kRows, 16);
    // Both stripes are light, so red stays above 100 in either of them, while rows left black
    // after the cut would fail.
    for (int32_t y = 0; y < kRows; ++y) std::fill_n(pixels->row16(y), 16, y % 2 ? 0xFFFF : 0xC618);
    const HeapBlock file = EncodeDibToBuffer({*pixels}, kFormatJpeg);
    EngineBitmap part;
    ASSERT_TRUE(part.decodeMemory(file.span().first(file.size() / 2), {}));
    for (const int32_t y : {0, kRows / 2, kRows - 1}) EXPECT_GT(ShownAt(part, 8, y).red, 100) << y;
}

TEST(DamagedPicture, OfATiffLosesOnlyTheDamagedStripOrTiles) {
    for (const auto& [name, firstSoundRow] : {std::pair("strips.tif", 4), {"tiles.tif", 16}}) {
        std::string file = ReadTestFile(kFolder + std::string(name));
        EngineBitmap whole, part;
        ASSERT_TRUE(whole.decodeMemory(BytesOf(file), {}));
        constexpr size_t kFirstStrip = 8, kSomeBytes = 80;
        // As many bytes go in as come out, so the offsets in the file still hold. The damage
        // starts right behind the 8 bytes of the TIFF header.
        file.replace(kFirstStrip, kSomeBytes, kSomeBytes, '\xFF');
        ASSERT_TRUE(part.decodeMemory(BytesOf(file), {}));
        for (int32_t y = firstSoundRow; y < kHeight; ++y)
            EXPECT_EQ(PixelAt(*part.pixels(), 5, y), PixelAt(*whole.pixels(), 5, y)) << name << y;
    }
}

// In animations, and behind what some programs add, more data follows.
TEST(DamagedPicture, OfAGifEndsWithItsData) {
    // The length is given because the data holds zero bytes, and a string_view made from the bare
    // literal would end at the first.
    constexpr std::string_view kOnePixel(
        "GIF89a\4\0\4\0\x80\0\0"
        "\0\0\0\xFF\xFF\xFF"
        ",\0\0\0\0\4\0\4\0\0"
        "\2\2\x4C\1\0",
        34),
        kMoreData = "\6\2\2\2\2\2\2;";
    EngineBitmap bitmap;
    ASSERT_TRUE(bitmap.decodeMemory(BytesOf(std::string(kOnePixel) += kMoreData), {}));
    EXPECT_EQ(ShownAt(bitmap, 0, 0).red, 255);
    for (int32_t i = 1; i < 16; ++i) EXPECT_EQ(ShownAt(bitmap, i % 4, i / 4).red, 0) << i;
}

TEST(DamagedPicture, OfAnInterlacedGifShowsTheRowsBeforeTheDamage) {
    std::string file = ReadTestFile(kFolder + "hole_interlaced.gif");
    EngineBitmap whole, part;
    ASSERT_TRUE(whole.decodeMemory(BytesOf(file), {}));
    file.replace(file.size() - 40, 30, 30, '\xFF');
    ASSERT_TRUE(part.decodeMemory(BytesOf(file), {}));
    EXPECT_EQ(ShownAt(part, 3, 8).red, ShownAt(whole, 3, 8).red);

    constexpr size_t kFirstPass = 900;  // it has every eighth row
    ASSERT_TRUE(part.decodeMemory(BytesOf(file).first(kFirstPass), {}));
    // Row 15 belongs to a later pass, so until that is read it repeats row 8, the nearest
    // first-pass row above.
    EXPECT_EQ(ShownAt(part, 3, 15).green, ShownAt(whole, 3, 8).green);
}

// Grey noise, 256 pixels square: large enough for several chunks of data.
std::string NoisePng(bool isInterlaced) {
    constexpr uint32_t kSide = 256;
    std::string file;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    const auto append = [](png_structp writer, png_bytep bytes, size_t count) {
        static_cast<std::string*>(png_get_io_ptr(writer))->append(bytes, bytes + count);
    };
    png_set_write_fn(png, &file, append, [](png_structp) {});
    png_set_IHDR(png, info, kSide, kSide, 8, PNG_COLOR_TYPE_GRAY, isInterlaced, 0, 0);
    std::vector<uint8_t> pixels(kSide * kSide);
    // The fixed seed gives the same picture in every run. Noise hardly compresses, which keeps the
    // place of a cut predictable, and values from 64 to 255 cannot be mistaken for pixels left
    // black.
    std::ranges::generate(pixels, [random = std::mt19937(1)]() mutable { return 64 + random() % 192; });
    std::vector<png_bytep> rows;
    for (uint32_t y = 0; y < kSide; ++y) rows.push_back(&pixels[y * kSide]);
    // libpng keeps the row pointers and copies no pixels here, so both vectors must live until
    // png_write_png is done.
    png_set_rows(png, info, rows.data());
    png_write_png(png, info, PNG_TRANSFORM_IDENTITY, nullptr);
    png_destroy_write_struct(&png, &info);
    return file;
}

// The early passes of an interlaced picture cover all of it.
TEST(DamagedPicture, OfAPngShowsTheRowsOrPassesBeforeTheCut) {
    for (const bool isInterlaced : {false, true}) {
        const std::string file = NoisePng(isInterlaced);
        EngineBitmap whole, part;
        ASSERT_TRUE(whole.decodeMemory(BytesOf(file), {}));
        ASSERT_TRUE(part.decodeMemory(BytesOf(file).first(file.size() * 6 / 10), {}));
        // Six tenths of the plain picture's data reach to about row 153, well past row 100.
        // Interlaced, the first six passes are half of the pixels, so row 248 is there, while row
        // 255 belongs to the last pass and has to repeat row 254.
        const int32_t y = isInterlaced ? 248 : 100;
        EXPECT_EQ(ShownAt(part, 0, y).red, ShownAt(whole, 0, y).red);
        if (isInterlaced) {
            EXPECT_EQ(ShownAt(part, 0, 255).red, ShownAt(part, 0, 254).red);
        }
        // So short a piece holds no whole row of pixels, and decoding has to report failure.
        EXPECT_FALSE(part.decodeMemory(BytesOf(file).first(60), {}));
    }
}

}  // namespace
}  // namespace kx

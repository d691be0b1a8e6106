#include <algorithm>
#include <filesystem>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/codec/image_load.h"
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
        if (size != PixelSize{kWidth, kHeight}) {
            ASSERT_GT(box, 1);
            ASSERT_GE(size.width, kWidth / box - 1);
            ASSERT_GE(size.height, kHeight / box - 1);
        } else {
            box = 1;  // palettes may be kept
        }

        const Expected expected(GetParam());
        double worst = 0, sum = 0;
        for (int32_t y = 0; y < size.height; ++y) {
            for (int32_t x = 0; x < size.width; ++x) {
                const Pixel shown = ShownAt(bitmap, x, y),
                            wanted = expected.average(x * box, y * box, box, box);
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
    decode({.width = kWidth / 3, .height = kHeight / 3}, isJpeg() ? 8.0 / 3 : 3);
}

std::vector<std::string> PictureNames() {
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(kFolder)) {
        if (!file.is_regular_file()) continue;
        const std::string extension = file.path().extension();
        if (extension != ".rgba" && extension != ".py") names.push_back(file.path().filename());
    }
    std::ranges::sort(names);
    return names;
}

INSTANTIATE_TEST_SUITE_P(Files, DecodedPicture, testing::ValuesIn(PictureNames()), [](const auto& info) {
    std::string name = info.param;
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
    const std::string file = ReadTestFile(kFolder + "subsampled.jpg");
    EngineBitmap whole, part;
    ASSERT_TRUE(whole.decodeMemory(BytesOf(file), {}));
    ASSERT_TRUE(part.decodeMemory(BytesOf(file).first(file.size() - 60), {}));
    EXPECT_EQ(part.getSize(), whole.getSize());
    EXPECT_TRUE(std::equal(part.pixels()->row16(0), part.pixels()->row16(8), whole.pixels()->row16(0)));
}

}  // namespace
}  // namespace kx

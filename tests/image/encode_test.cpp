/*
 * Pictures made in memory are encoded, and the result is read back through the engine's own
 * decoder or looked at as raw bytes and header data. Pixels, palettes, masks, the transparent
 * colour and the resolution have to survive where the format can hold them. The SavedFile tests go
 * through a folder on disk, and also check what a failed save leaves there.
 */
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_load.h"
#include "engine/image/codec/image_save.h"
#include "tests/image/test_picture.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// An ASSERT needs a function that returns void, so a failure is only noted here and the bitmap is
// returned all the same.
EngineBitmap Decoded(const HeapBlock& file) {
    EngineBitmap bitmap;
    EXPECT_TRUE(bitmap.decodeMemory(file.span(), {}));
    return bitmap;
}

class SavedPicture : public testing::TestWithParam<int32_t> {};

TEST_P(SavedPicture, ComesBackFromPngAndBmp) {
    // With 13 columns, rows of 1 or 4 bits end in the middle of a byte, which tests their packing.
    const PixelBlockPtr picture = RandomPicture(13, 7, GetParam());
    for (int32_t format : {kFormatPng, kFormatBmp, kFormatDib}) {
        const EngineBitmap bitmap = Decoded(EncodeDibToBuffer({*picture}, format));
        EXPECT_TRUE(
            HasPixels(*bitmap.pixels(), [&](int32_t x, int32_t y) { return PixelAt(*picture, x, y); }));
        EXPECT_EQ(bitmap.pixels()->palette, picture->palette);
    }
}
INSTANTIATE_TEST_SUITE_P(Depths, SavedPicture, testing::Values(1, 4, 8));

// Colours of 16 bits become 24 in the file: red, green and blue are seen there whole.
TEST(EncodedPicture, HasFullColours) {
    const PixelBlockPtr picture = DibCreateEngine(5, 2);
    const uint16_t colors[] = {0xF800, 0x07E0, 0x001F, 0xFFFF, 0x0000};
    for (int32_t y = 0; y < 2; ++y) std::copy_n(colors, 5, picture->row16(y));
    // A BMP stores blue first and pads rows to four bytes: 5 * 3 = 15 becomes 16. The size in the
    // header is thus 54 + 2 * 16 = 86, or 0x56.
    const std::string row("\x00\x00\xFF\x00\xFF\x00\xFF\x00\x00\xFF\xFF\xFF\x00\x00\x00\x00", 16);
    const std::string bmp = TextOf(EncodeDibToBuffer({*picture}, kFormatBmp));
    EXPECT_EQ(bmp.substr(54), row + row);
    EXPECT_EQ(bmp.substr(0, 14), std::string("BM\x56\0\0\0\0\0\0\0\x36\0\0\0", 14));
}

TEST(EncodedPicture, KeepsItsPixelsInPng) {
    const PixelBlockPtr picture = RandomPicture(40, 30, 16), mask = DibCreateMask(40, 30, MaskFill::opaque);
    for (const PixelBlock* opacities : {static_cast<PixelBlock*>(nullptr), mask.get()}) {
        const EngineBitmap bitmap = Decoded(EncodeDibToBuffer({*picture, opacities}, kFormatPng));
        EXPECT_TRUE(
            HasPixels(*bitmap.pixels(), [&](int32_t x, int32_t y) { return PixelAt(*picture, x, y); }));
    }
}

TEST(EncodedPicture, KeepsItsMaskInPng) {
    const PixelBlockPtr picture = DibCreateEngine(16, 16), mask = DibCreateMask(16, 16, MaskFill::opaque);
    // Each opacity from 0 to 255 occurs once; the one at (3, 2) is 2 * 16 + 3 = 35.
    for (int32_t i = 0; i < 256; ++i) mask->pixels[i] = static_cast<uint8_t>(i);
    const HeapBlock file = EncodeDibToBuffer({*picture, mask.get()}, kFormatPng);
    const EngineBitmap bitmap = Decoded(file);
    ASSERT_TRUE(bitmap.mask());
    EXPECT_TRUE(HasPixels(*bitmap.mask(), [](int32_t x, int32_t y) { return 16 * y + x; }));

    const std::string text = TextOf(file);
    EXPECT_LT(text.find("IDAT"), text.find("tEXtSoftware"));
    EXPECT_LT(text.find("Kestrin Office"), text.find("IEND"));
}

TEST(EncodedPicture, NamesItsTransparentColour) {
    const PixelBlockPtr picture = RandomPicture(16, 16, 8);
    const PaletteColor color = picture->palette[77];
    const int32_t word = color.blue << 16 | color.green << 8 | color.red;
    // The key may be a colour, with red in the low byte, or a palette index marked by the top bit.
    // Either way the index is what comes back from the file.
    for (int32_t key : {word, static_cast<int32_t>(0x80000000 | 77)}) {
        const HeapBlock file = EncodeDibToBuffer({*picture, nullptr, key}, kFormatPng);
        ImageInfo info;
        ASSERT_TRUE(GetImageInfo(file.span(), info));
        EXPECT_EQ(info.transparentColor, static_cast<int32_t>(0x80000000 | 77));
    }
}

TEST(EncodedPicture, IsAJpegWhereRowsHaveColours) {
    const std::vector<uint8_t> white(3 * 20 * 20, 255);
    ImageInfo info;
    // The buffer is sized for 24 bits, 1200 bytes, so it is also long enough for the two smaller
    // depths.
    for (auto [bitCount, format] : {std::pair(16, kFormatJpeg), {24, kFormatJpeg}, {8, kFormatPng}}) {
        const HeapBlock file = EncodeRowsToBuffer(20, 20, bitCount, white.data());
        ASSERT_TRUE(GetImageInfo(file.span(), info));
        EXPECT_EQ(info.type, format);
    }
    const EngineBitmap bitmap = Decoded(EncodeRowsToBuffer(20, 20, 24, white.data()));
    EXPECT_TRUE(HasPixels(*bitmap.pixels(), [](int32_t, int32_t) { return 0xFFFF; }));
    EXPECT_FALSE(EncodeRowsToBuffer(20, 20, 24, nullptr));
}

TEST(EncodedPicture, CarriesItsResolution) {
    EngineBitmap bitmap;
    bitmap.create(8, 8);
    // These are pixels per metre: 11811 * 0.0254 is just under 300, so the result has to be
    // rounded, not cut off.
    bitmap.setResolution(11811, 5906);
    ImageInfo info;
    ASSERT_TRUE(GetImageInfo(bitmap.encodeToBuffer(kFormatJpeg).span(), info));
    EXPECT_EQ(info.xDpi, 300);
    EXPECT_EQ(info.yDpi, 150);
}

TEST(SavedFile, HoldsAPartOfThePicture) {
    TestFolder folder;
    EngineBitmap bitmap, part;
    bitmap.setPixels(RandomPicture(30, 20, 8));
    bitmap.setMask(DibCreateMask(30, 20, MaskFill::opaque));
    bitmap.mask()->row(6)[5] = 0;
    // The right and bottom edges are not included, so 5 to 15 and 6 to 16 give 10 by 10 pixels.
    // The transparent pixel at (5, 6) becomes the first one of the part.
    ASSERT_TRUE(bitmap.saveRegion(folder / "part.png", kFormatPng, {5, 6, 15, 16}));
    ASSERT_TRUE(part.loadFile(folder / "part.png", {}));
    EXPECT_EQ(part.getSize(), (PixelSize{10, 10}));
    EXPECT_EQ(part.mask()->pixels[0], 0);
    EXPECT_EQ(part.mask()->pixels[1], 255);
}

TEST(SavedFile, StaysAsItWasWhenSavingFails) {
    TestFolder folder;
    WriteTestFile(folder / "old.jpg", "old");
    EngineBitmap bitmap;
    bitmap.setPixels(DibCreateEngine(70000, 1));  // too wide for a JPEG
    EXPECT_FALSE(bitmap.saveToFile(folder / "old.jpg", kFormatJpeg));
    EXPECT_FALSE(bitmap.saveToFile(folder / "old.jpg", kFormatGif));
    EXPECT_FALSE(bitmap.saveToFile(folder / "missing/new.jpg", kFormatPng));
    EXPECT_EQ(ReadTestFile(folder / "old.jpg"), "old");
    // One entry means that the failed saves left no partial file behind and did not create the
    // missing folder.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 1);
}

}  // namespace
}  // namespace kx

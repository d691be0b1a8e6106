/*
 * Checks how pictures are recognised, how their headers are read and how they are decoded into
 * engine bitmaps. Input comes from fixture files, from encoders called on the spot, and from
 * Packed(), which wraps data in a zlib or gzip stream. The format tests pass the first bytes to
 * the detectors; the decoding tests go on through EngineBitmap and compare its pixels, mask or
 * size with a second decode or with known colours. Screen size and heap limit are set through
 * global functions, so the tests that change them set them again before they end.
 */
#include <zlib.h>

#include <functional>

#include "engine/common/screen.h"
#include "engine/common/stream/stream.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/codec/image_load.h"
#include "engine/image/codec/image_save.h"
#include "engine/image/codec/photo_turn.h"
#include "engine/image/codec/row_convert.h"
#include "tests/image/test_picture.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// KX_TEST_DATA has to be a string literal, since the compiler joins it to the text after it; only
// the name is added at run time.
std::string Fixture(const std::string& name) { return ReadTestFile(KX_TEST_DATA "/image/" + name); }

// ---- Formats

TEST(ImageFormat, IsFoundByTheFirstBytes) {
    const std::pair<std::string, ImageFormat> pictures[] = {
        {"color.jpg", kFormatJpeg}, {"hole.gif", kFormatGif},   {"rgb8.png", kFormatPng},
        {"info8.bmp", kFormatBmp},  {"planes.pcx", kFormatPcx}, {"mono.wbmp", kFormatWbmp},
        {"grey.tif", kFormatTiff},  {"packed.dib", kFormatDib}, {"big_endian.tif", kFormatTiff},
    };
    for (const auto& [name, format] : pictures) {
        const std::string file = Fixture(name);
        // Detection gets at most 256 bytes, together with the size of the whole file, so it must
        // work from a beginning alone. The min is needed for files shorter than that: first() must
        // not be asked for more than the span holds.
        EXPECT_EQ(DetectImageFormat(BytesOf(file).first(std::min<size_t>(file.size(), 256)), file.size()),
                  format)
            << name;
    }
    // The start of a JPEG file, but with nothing after it, which is too little to be called one.
    EXPECT_EQ(DetectImageFormat(BytesOf("\xFF\xD8\xFF"), 3), kFormatUnknown);
    // The length is given because the text holds zeros, where a plain C string would end after one
    // character. It is a bitmap header of 12 bytes for 16 by 16 pixels, one plane and 16 bits a
    // pixel, a depth that this old kind of header doesn't have.
    const std::string core("\x0C\0\0\0\x10\0\x10\0\x01\0\x10\0", 12);
    EXPECT_EQ(DetectImageFormat(BytesOf(core), 12), kFormatUnknown) << "no depth of such pictures";
}

TEST(ImageFormat, IsFoundByTheName) {
    // Upper case counts like lower case, a dot in a directory's name is passed over, and a name
    // without any dot has no extension, even if it reads "jpg". The first entry spells out
    // std::pair because the type of the list is deduced from it.
    for (auto [name, format] : {std::pair("photo.JPEG", kFormatJpeg),
                                {"a.b/c.tiff", kFormatTiff},
                                {"archive.wbmp", kFormatWbmp},
                                {"jpg", kFormatUnknown},
                                {"", kFormatUnknown}}) {
        EXPECT_EQ(ImageFormatFromExtension(name), format) << name;
    }
}

// Sixteen added to the window bits asks zlib for a gzip header instead of its own: 15 gives a zlib
// stream and 31 a gzip one.
constexpr int kZlib = MAX_WBITS, kGzip = MAX_WBITS + 16;

// Compresses all of the data in one call of deflate. The 1000 spare bytes hold the header and
// whatever doesn't shrink; with too little room Z_FINISH would not reach Z_STREAM_END, and the
// result would be cut short.
std::string Packed(const std::string& data, int windowBits) {
    std::string packed(data.size() + 1000, 0);
    z_stream stream{};
    deflateInit2(&stream, 9, Z_DEFLATED, windowBits, 8, Z_DEFAULT_STRATEGY);
    // The cast is there because next_in is not const by default, though deflate doesn't write to
    // it.
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    stream.avail_in = static_cast<uInt>(data.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    EXPECT_EQ(deflate(&stream, Z_FINISH), Z_STREAM_END);
    // Cuts off the unused room, so that no zeros follow the stream. The count is taken before
    // deflateEnd gives up the state.
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

TEST(ImageFormat, IsFoundInsidePackedPictures) {
    // As far as their headers go.
    std::string wmf(200, 'x'), emf(200, 'x');
    // The key of a placeable metafile, lowest byte first. What follows is no valid metafile, so
    // the key alone has to be enough.
    wmf.replace(0, 4, "\xD7\xCD\xC6\x9A");
    // An enhanced metafile has its signature at byte 40, so detection must unpack at least 44
    // bytes to see it.
    emf.replace(40, 4, " EMF");
    // A metafile without the placeable key: 18 bytes of header and a closing record of 6. The
    // header gives its size as 12 words, which are these 24 bytes.
    const std::string empty("\1\0\x9\0\0\3\xC\0\0\0\0\0\3\0\0\0\0\0\3\0\0\0\0\0", 24);
    // Each case names the format with its packing and then the format of what is inside. The last
    // one is a valid zlib stream around something that isn't a picture, so being packed is not
    // enough.
    const std::tuple<int, std::string, ImageFormat, ImageFormat> cases[] = {
        {kZlib, wmf, kFormatPackedWmf, kFormatWmf},
        {kZlib, empty, kFormatPackedWmf, kFormatWmf},
        {kZlib, emf, kFormatPackedEmf, kFormatEmf},
        {kGzip, wmf, kFormatWmz, kFormatWmf},
        {kGzip, emf, kFormatEmz, kFormatEmf},
        {kZlib, Fixture("info24.bmp"), kFormatPackedBmp, kFormatBmp},
        {kZlib, std::string(100, 'x'), kFormatUnknown, kFormatUnknown},
    };
    for (const auto& [packing, data, format, plain] : cases) {
        const std::string file = Packed(data, packing);
        EXPECT_EQ(DetectImageFormat(BytesOf(file), file.size()), format);
        EXPECT_EQ(DetectPlainImageFormat(BytesOf(file), file.size()), plain);
    }
}

TEST(LoadedPicture, MayBePacked) {
    for (const char* name : {"info24.bmp", "packed.dib"}) {
        EngineBitmap bitmap, plain;
        ASSERT_TRUE(plain.decodeMemory(BytesOf(Fixture(name)), {}));
        ASSERT_TRUE(bitmap.decodeMemory(BytesOf(Packed(Fixture(name), kZlib)), {}));
        // The engine's own packed pictures have the top row first.
        const bool isTurned = std::string_view(name) == "packed.dib";
        // For packed.dib, row y of the packed picture is compared with row height - 1 - y of the
        // plain one: of ten rows, row 0 would match row 9. The other file keeps its order.
        EXPECT_TRUE(HasPixels(*bitmap.pixels(), [&](int32_t x, int32_t y) {
            return PixelAt(*plain.pixels(), x, isTurned ? plain.height() - 1 - y : y);
        }));
    }
}

TEST(LoadedPicture, StandsUprightAsTheCameraWasHeld) {
    for (const std::string name : {"color.jpg", "grey.jpg"}) {
        EngineBitmap stored;
        // The reference carries orientation 6 but is decoded without standsUpright, so its pixels
        // stay as they are stored. The tag alone must not turn anything.
        ASSERT_TRUE(stored.decodeMemory(BytesOf(AsPhoto(Fixture(name), 6)), {}));
        const int32_t right = stored.width() - 1, bottom = stored.height() - 1;
        // Where the pixel that is seen at (x, y) is stored.
        const std::function<VxPoint(int32_t, int32_t)> places[] = {
            [=](int32_t x, int32_t y) { return VxPoint(x, y); },
            [=](int32_t x, int32_t y) { return VxPoint(right - x, y); },
            [=](int32_t x, int32_t y) { return VxPoint(right - x, bottom - y); },
            [=](int32_t x, int32_t y) { return VxPoint(x, bottom - y); },
            [=](int32_t x, int32_t y) { return VxPoint(y, x); },
            [=](int32_t x, int32_t y) { return VxPoint(y, bottom - x); },
            [=](int32_t x, int32_t y) { return VxPoint(right - y, bottom - x); },
            [=](int32_t x, int32_t y) { return VxPoint(right - y, x); },
        };
        for (char orientation = 1; orientation <= 8; ++orientation) {
            SCOPED_TRACE(name + " " + std::to_string(orientation));
            // The last argument alternates, so both of its values are covered within the eight
            // rounds. The bytes are lent to the bitmap below; file is declared before it and so
            // outlives it.
            const std::string file = AsPhoto(Fixture(name), orientation, orientation % 2 == 0);
            EngineBitmap upright;
            upright.setSourceRecord({.data = SharedBytes::borrowed(BytesOf(file)), .standsUpright = true});
            ImageInfo info;
            ASSERT_TRUE(upright.getSourceInfo(info) && upright.decodeSource({}));
            EXPECT_EQ(upright.getSize(), PixelSize(info.width, info.height));
            // Orientations 5 to 8 exchange width and height, which shows only in a fixture that
            // isn't square. grey.jpg, for one, is 27 by 19.
            EXPECT_EQ(info.width == stored.width(), orientation <= 4);
            EXPECT_TRUE(HasPixels(*upright.pixels(), [&](int32_t x, int32_t y) {
                const VxPoint place = places[orientation - 1](x, y);
                return PixelAt(*stored.pixels(), place.x, place.y);
            }));
        }
    }
}

// Also a file that is cut short.
TEST(LoadedPicture, IsTheSameWhenItIsTurnedInParts) {
    // Three quarters get greys of their own, so a wrong turn or mirroring puts a different grey at
    // the points checked below. Both sides are one more than a multiple of eight, which leaves
    // incomplete blocks at two edges of the JPEG.
    const PixelBlockPtr pixels = DibCreateEngine(601, 401, 24);
    DibFillRect(*pixels, 0, 0, 300, 200, 0xFFFFFF, 255);
    DibFillRect(*pixels, 300, 0, 301, 200, 0xA0A0A0, 255);
    DibFillRect(*pixels, 0, 200, 300, 201, 0x505050, 255);
    const std::string whole = TextOf(EncodeDibToBuffer({.pixels = *pixels}, kFormatJpeg));
    // The use of the heap is measured before the loops, so that the tight limit further down
    // counts from what other tests may have left there.
    const size_t limit = EngineHeapLimit(), used = limit - EngineHeapFreeBytes();
    for (const std::string& photo : {whole, whole.substr(0, whole.size() / 2)}) {
        for (char orientation = 2; orientation <= 8; ++orientation) {
            SCOPED_TRACE(int{orientation});
            const std::string bytes = AsPhoto(photo, orientation);
            const SharedBytes file = SharedBytes::borrowed(BytesOf(bytes));
            ImageInfo info;
            ASSERT_TRUE(GetImageInfo(file.span(), info));
            const SharedBytes turned = TurnJpeg(file, info);
            EngineBitmap expected, shown;
            ASSERT_TRUE(expected.decodeMemory(file.span(), {.standsUpright = true}));
            ASSERT_TRUE(shown.decodeMemory(turned.span(), {}));
            ASSERT_EQ(shown.getSize(), expected.getSize());
            // One point in each quarter. 50 and 350 lie on either side of both 200 and 300, the
            // middles of the sides, and stay inside whether the picture is 601 by 401 or 401 by
            // 601. The shift leaves the five red bits, which are enough for greys; one step of
            // difference is allowed.
            for (const VxPoint place :
                 {VxPoint(50, 50), VxPoint(350, 50), VxPoint(50, 350), VxPoint(350, 350)})
                EXPECT_NEAR(PixelAt(*shown.pixels(), place.x, place.y) >> 11,
                            PixelAt(*expected.pixels(), place.x, place.y) >> 11, 1);

            // Turns the same file again with no more than 2 MiB above the use at the start, from
            // which this round's bitmaps take their share too. The bytes must be the same as
            // without the bound.
            SetEngineHeapLimit(used + (2 << 20));
            EXPECT_TRUE(std::ranges::equal(TurnJpeg(file, info).span(), turned.span()));
            // The next round decodes two whole bitmaps again and needs the full limit for them.
            SetEngineHeapLimit(limit);
        }
    }
}

TEST(ImageInfo, TellsWhatTheHeaderSays) {
    struct Case {
        std::string name;
        int32_t bitCount;
        int32_t dpi;
        int32_t transparentColor;
    };
    // The top bit marks an index into the palette instead of a colour: index(15) is 0x8000000F, a
    // negative number.
    const auto index = [](uint32_t value) { return static_cast<int32_t>(0x80000000 | value); };
    const Case cases[] = {
        {"subsampled.jpg", 24, 118, -1},
        {"grey.jpg", 8, 96, -1},
        {"rgba8.png", 32, 96, kPixelsHaveOpacity},
        {"rgb16.png", 48, 96, -1},
        {"grey4_key.png", 4, 96, index(15)},
        {"info4.bmp", 4, 96, -1},
        {"planes.pcx", 4, 96, -1},
        {"mono.wbmp", 1, 96, -1},
        {"color.tif", 24, 300, -1},
        {"fax4.tif", 1, 300, -1},
    };
    for (const Case& one : cases) {
        ImageInfo info;
        ASSERT_TRUE(GetImageInfo(BytesOf(Fixture(one.name)), info)) << one.name;
        EXPECT_EQ(info.width, 27) << one.name;
        EXPECT_EQ(info.height, 19) << one.name;
        EXPECT_EQ(info.bitCount, one.bitCount) << one.name;
        EXPECT_EQ(info.xDpi, one.dpi) << one.name;
        EXPECT_EQ(info.transparentColor, one.transparentColor) << one.name;
    }
    ImageInfo info;
    EXPECT_FALSE(GetImageInfo(BytesOf("no picture at all"), info));
    EXPECT_FALSE(GetImageInfoFromFile("/missing.png", info));
}

// ---- What display attributes ask of the decoders

TEST(LoadedPicture, LosesItsTransparentColour) {
    ImageAttributes attributes;
    // Red is the lowest byte of such a colour, so this is pure red. In the masks below 0 means
    // transparent and 255 opaque.
    attributes.transparentColor = 0x0000FF;
    for (const char* name : {"rgb8.png", "info24.bmp", "colors256.gif"}) {
        EngineBitmap bitmap;
        ASSERT_TRUE(bitmap.decodeMemory(BytesOf(Fixture(name)), {.attributes = &attributes}));
        ASSERT_TRUE(bitmap.mask()) << name;
        EXPECT_EQ(PixelAt(*bitmap.mask(), 4, 4), 0) << name << ": red";
        EXPECT_EQ(PixelAt(*bitmap.mask(), 12, 4), 255) << name << ": black";
    }
}

TEST(LoadedPicture, IsBlendedWithItsBackground) {
    ImageAttributes attributes;
    attributes.backgroundColor = 0x00FF00;
    for (const char* name : {"rgba8.png", "palette8.png", "grey_opacity8.png", "hole.gif"}) {
        EngineBitmap bitmap;
        ASSERT_TRUE(bitmap.decodeMemory(BytesOf(Fixture(name)), {.attributes = &attributes}));
        EXPECT_FALSE(bitmap.mask());
        // Full green in RGB565. The background is already mixed into the pixels, which is why no
        // mask is left to carry the hole.
        EXPECT_EQ(Rgb565At(*bitmap.pixels(), 20, 13), 0x07E0) << name << ": the hole";
        EXPECT_EQ(Rgb565At(*bitmap.pixels(), 20, 4), 0xFFFF) << name << ": white";
    }
}

// A light grey is no hole, though pictures with opacities name it as their transparent colour.
TEST(LoadedPicture, KeepsItsLightGrey) {
    const PixelBlockPtr grey = DibCreateEngine(4, 4), mask = DibCreateMask(4, 4, MaskFill::opaque);
    DibFill(*grey, 0xF7F7F7);
    // The mask makes this a picture with opacities although each of its pixels is opaque.
    const HeapBlock file = EncodeDibToBuffer({*grey, mask.get()}, kFormatPng);
    ImageInfo info;
    ASSERT_TRUE(GetImageInfo(file.span(), info));
    ImageAttributes attributes;
    // What the header reported is handed back as the colour to remove. For such pictures it is a
    // marker and must not be compared with pixels, or the grey would vanish from the mask.
    attributes.transparentColor = info.transparentColor;
    EngineBitmap bitmap;
    ASSERT_TRUE(bitmap.decodeMemory(file.span(), {.attributes = &attributes}));
    EXPECT_TRUE(HasPixels(*bitmap.mask(), [](int32_t, int32_t) { return 255; }));
}

// ---- Sizes

TEST(DecodeSize, ComesFromWholeBoxes) {
    ImageAttributes attributes;
    // 4000 / 1000 and 3000 / 750 both give 4. No wanted size gives 1, and so does a wanted width
    // beyond the picture's, even though the height alone would allow 3000 / 100 = 30.
    EXPECT_EQ(computeReduction({4000, 3000}, {1000, 750}, 100, nullptr), (Reduction{4, 4}));
    EXPECT_EQ(computeReduction({4000, 3000}, {0, 0}, 100, nullptr), (Reduction{1, 1}));
    EXPECT_EQ(computeReduction({4000, 3000}, {5000, 100}, 100, nullptr), (Reduction{1, 1}));
    // A quarter off each side leaves 2000 columns to fill the wanted 1000, so the width is halved
    // only, while the rows still go by 3000 / 750 = 4.
    attributes.crop = {.left = 0.25, .right = 0.25};
    EXPECT_EQ(computeReduction({4000, 3000}, {1000, 750}, 100, &attributes), (Reduction{2, 4}));
    // Two halves leave nothing to see. The result is then the same as without a crop.
    attributes.crop = {.left = 0.5, .right = 0.5};
    EXPECT_EQ(computeReduction({4000, 3000}, {1000, 750}, 100, &attributes), (Reduction{4, 4}));
}

TEST(DecodeSize, TakesNothingFromTheEdges) {
    const PixelBlockPtr framed = DibCreateEngine(17, 11);
    DibFill(*framed, 0);
    // Leaves a black frame one pixel wide. In the 3 by 3 result only the middle pixel, i = 4, may
    // be pure white; if columns or rows left over at an edge were dropped, some of its neighbours
    // would be white too.
    DibFillRect(*framed, 1, 1, 15, 9, 0xFFFFFF, 255);
    for (const auto format : {kFormatPng, kFormatBmp}) {  // the rows of the latter begin at the bottom
        const HeapBlock file = EncodeDibToBuffer({*framed}, format);
        EngineBitmap bitmap;
        ASSERT_TRUE(bitmap.decodeMemory(file.span(), {.width = 3, .height = 3}));
        ASSERT_EQ(bitmap.getSize(), (PixelSize{3, 3}));
        for (int32_t i = 0; i < 9; ++i)
            EXPECT_EQ(PixelAt(*bitmap.pixels(), i % 3, i / 3) == 0xFFFF, i == 4) << i << " of " << format;
    }
}

TEST(DecodeSize, LeavesJpegAtTheNextEighth) {
    const PixelBlockPtr photo = DibCreateEngine(400, 300);
    const HeapBlock file = EncodeDibToBuffer({*photo}, kFormatJpeg);
    EngineBitmap bitmap;
    // Asks for about an eighth and gets a quarter, 100 by 75. Callers have to read the size of the
    // bitmap and can't count on the one they wanted.
    ASSERT_TRUE(bitmap.decodeMemory(file.span(), {.width = 50, .height = 37}));
    EXPECT_EQ(bitmap.getSize(), (PixelSize{100, 75}));
}

TEST(DecodeSize, FitsScreenAndMemory) {
    SetScreenSize(400, 200);
    const ImageInfo photo{.width = 4000, .height = 3000, .bitCount = 24};
    // Both results keep the shape of 4 to 3: 600 is one and a half times the width of the screen
    // and 800 twice that width. The small picture of one bit is below the bound and stays as it
    // is.
    EXPECT_EQ(ComputeDecodeSize(photo, 1000), (PixelSize{600, 450}));
    EXPECT_EQ(ComputeDecodeSize(photo, 1000, true), (PixelSize{800, 600}));
    EXPECT_EQ(ComputeDecodeSize({.width = 300, .height = 200, .bitCount = 1}, 1000), (PixelSize{300, 200}));

    // The screen is as large as the photo now, so memory alone decides. The photo comes down to a
    // third, 4000 / 3 = 1333 by 1000.
    SetScreenSize(4000, 3000);
    SetEngineHeapLimit(8 << 20);
    const PixelSize size = ComputeDecodeSize(photo, 1000);
    EXPECT_EQ(size, (PixelSize{4000 / 3, 1000}));
    EXPECT_DOUBLE_EQ(GetDownscaleFactor(2000, 1000, 16, 0), 0.4);
    EXPECT_DOUBLE_EQ(GetDownscaleFactor(2000, 1000, 16, 13), 1.0);
    SetEngineHeapLimit(SIZE_MAX);
    SetScreenSize(0, 0);
}

// The engine needs memory for its own small things after a picture has come.
TEST(LoadedPicture, LeavesMemoryToTheEngine) {
    const PixelBlockPtr large = DibCreateEngine(1000, 500, 8);
    const HeapBlock file = EncodeDibToBuffer({*large}, kFormatPng);
    EngineBitmap bitmap;
    SetEngineHeapLimit(0);  // which means the smallest
    const size_t used = EngineHeapLimit() - EngineHeapFreeBytes();
    // Counts from what is in use, so that the outcome doesn't hang on what other tests left in the
    // heap.
    SetEngineHeapLimit(used + 492580 + 501000);
    EXPECT_FALSE(bitmap.decodeMemory(file.span(), {}));
    EXPECT_EQ(bitmap.status(), kBitmapNoMemory);
    // The same bytes under the same limit: decodeMemory gives up with kBitmapNoMemory, while this
    // way in settles for fewer pixels.
    CMemStream stream(file.span());
    EXPECT_TRUE(bitmap.decodeCompoundStream(stream, {})) << "takes a smaller one";
    EXPECT_LT(bitmap.width(), 1000);
    SetEngineHeapLimit(SIZE_MAX);
}

// ---- Sources

TEST(BitmapSource, IsDecodedAgain) {
    EngineBitmap bitmap, target;
    const std::string png = Fixture("rgba8.png");
    bitmap.setSourceBuffer(SharedBytes::borrowed(BytesOf(png)));
    EXPECT_EQ(bitmap.getSourceType(), kFormatPng);
    // With a target the pixels go there, and the bitmap itself keeps only its source.
    ASSERT_TRUE(bitmap.decodeSource({}, &target));
    EXPECT_FALSE(bitmap.hasPixels());
    EXPECT_EQ(target.width(), 27);
    EXPECT_TRUE(target.mask());

    // Pixels that were put away come back as they were, or smaller.
    const PixelBlockPtr picture = RandomPicture(20, 10, 8);
    bitmap.setPixels(picture);
    // The pixels replace the PNG as the source, hence the change of type to kFormatDib. Decoding
    // must then return them unchanged at full size.
    ASSERT_TRUE(bitmap.keepPixelsAsSource(true));
    EXPECT_EQ(bitmap.getSourceType(), kFormatDib);
    ASSERT_TRUE(bitmap.decodeSource({}));
    EXPECT_TRUE(HasPixels(*bitmap.pixels(), [&](int32_t x, int32_t y) { return PixelAt(*picture, x, y); }));
    ASSERT_TRUE(bitmap.decodeSource({.width = 10, .height = 5}, &target));
    EXPECT_EQ(target.getSize(), (PixelSize{10, 5}));
    // Hands the bitmap its own source data, so setSourceBuffer must cope with bytes that the
    // bitmap already holds.
    ASSERT_TRUE(bitmap.setSourceBuffer(bitmap.getSourceData(), -1, false, true) && bitmap.decodeSource({}));
    EXPECT_TRUE(bitmap.isLocked());
    EXPECT_FALSE(EngineBitmap().decodeSource({}));

    // Documents hold pictures without a file header too. Theirs have the bottom row first.
    EngineBitmap plain;
    const HeapBlock dib = EncodeDibToBuffer({*RandomPicture(16, 10, 8)}, kFormatDib);
    // The same bytes go in as a source and straight from memory, and both ways must agree on the
    // order of the rows. Random pixels would show it if only one of them turned the picture over.
    bitmap.setSourceBuffer(SharedBytes::borrowed(dib.span()));
    ASSERT_TRUE(bitmap.decodeSource({}) && plain.decodeMemory(dib.span(), {}));
    EXPECT_TRUE(
        HasPixels(*bitmap.pixels(), [&](int32_t x, int32_t y) { return PixelAt(*plain.pixels(), x, y); }));
}

}  // namespace
}  // namespace kx

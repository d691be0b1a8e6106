/*
 * Builds small WMF and EMF pictures in memory, decodes them and checks single pixels, sizes or the
 * bounds of ink. Bytes writes the values, and Wmf and Emf put a header before them and append
 * records; their calls return the builder, so that a chain reads in the order of drawing. Picture
 * takes the finished bytes through DecodeMetafile to rows of RGB565. Checks are in pixels of that
 * picture: with kSize units across they equal the units of the records, while an Emf of 100 units
 * is enlarged five times. Some tests draw onto a TestCanvas instead.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/common/errors.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/image/metafile/metafile_decoder.h"
#include "tests/paint/canvas.h"

namespace kx {
namespace {

constexpr uint32_t kGreen = 0x00FF00;

// ---- Metafiles, record by record

class Bytes {
public:
    template <std::integral T>
    Bytes& operator<<(T value) {
        // Lowest byte first, so the word 0x300 becomes 00 03. Widening to 64 bits before the shift
        // lets one loop serve each width, and negative numbers keep their two's complement bytes.
        for (size_t i = 0; i < sizeof(T); ++i) data.push_back(static_cast<uint8_t>(uint64_t(value) >> 8 * i));
        return *this;
    }
    Bytes& operator<<(const Bytes& other) {
        data.insert(data.end(), other.data.begin(), other.data.end());
        return *this;
    }
    std::vector<uint8_t> data;
};

// Parameters are in the order of the format: the last one of the function first.
struct Wmf {
    Wmf() {
        // The header of nine words. The file size and the largest record are left at 0, and add()
        // doesn't bring them up to date, so the decoder must do without them.
        for (int16_t word : {1, 9, 0x300, 0, 0, 9, 0, 0, 0}) bytes << word;
    }
    Wmf& add(uint16_t function, std::initializer_list<int32_t> words, const Bytes& rest = {}) {
        // The size counts words and includes the three of size and function. An odd byte at the
        // end is rounded up here and filled with a zero below. A brush has one word and six bytes:
        // 3 + 1 + 3 = 7.
        const size_t size = 3 + words.size() + (rest.data.size() + 1) / 2;
        bytes << static_cast<uint32_t>(size) << function;
        for (int32_t word : words) bytes << static_cast<int16_t>(word);
        bytes << rest;
        if (rest.data.size() % 2) bytes << uint8_t{0};
        return *this;
    }
    // The picture is as large as the bitmap, so that its units are pixels.
    Wmf& window(int16_t width, int16_t height) { return add(0x20B, {0, 0}).add(0x20C, {height, width}); }
    // Only creates the brush, as pen() does for pens. The new object takes the lowest free number,
    // counted from 0, and has no effect until select() names it.
    Wmf& brush(uint32_t color, int16_t style = 0, int16_t hatch = 0) {
        return add(0x2FC, {style}, Bytes() << color << hatch);
    }
    // Style 5 means no outline, which many tests use so that only the brush leaves colour behind.
    Wmf& pen(int16_t style, int16_t width = 0, uint32_t color = 0) {
        return add(0x2FA, {style, width, 0}, Bytes() << color);
    }
    Wmf& select(int16_t object) { return add(0x12D, {object}); }
    // Turns the order of the format around, so that calls can name left, top, right and bottom as
    // usual.
    Wmf& rect(int16_t left, int16_t top, int16_t right, int16_t bottom) {
        return add(0x41B, {bottom, right, top, left});
    }
    Bytes bytes;
};

struct Emf {
    // One pixel of its device is a tenth of a millimetre.
    explicit Emf(int32_t width = 100, int32_t height = 100) {
        Bytes header;
        // First the bounds in pixels, then the frame in hundredths of a millimetre. The device
        // below has 1000 pixels over 100 millimetres, so a pixel is 0.1 millimetres or ten units
        // of the frame.
        for (int32_t value : {0, 0, width, height, 0, 0, width * 10, height * 10}) header << value;
        // The signature and version are followed by the size in bytes and the number of records.
        // Both stay 0, as add() doesn't keep count.
        header << uint32_t{0x464D4520} << uint32_t{0x10000} << 0 << 0 << int16_t{9} << int16_t{0} << 0 << 0
               << 0 << 1000 << 1000 << 100 << 100;
        add(1, header);
    }
    Emf& add(uint32_t type, const Bytes& rest) {
        // The size counts bytes, takes in the eight of type and size, and is rounded up to a
        // multiple of four, to which the loop then fills the data. Ten bytes of parameters make 8
        // + 12 = 20.
        bytes << type << static_cast<uint32_t>(8 + (rest.data.size() + 3) / 4 * 4) << rest;
        while (bytes.data.size() % 4) bytes << uint8_t{0};
        return *this;
    }
    Emf& add(uint32_t type, std::initializer_list<int32_t> values = {}) {
        Bytes rest;
        for (int32_t value : values) rest << value;
        return add(type, rest);
    }
    // A bitmap of one byte for each pixel, stretched over a rectangle.
    Emf& stretch(VxRect place, PixelSize size, int32_t sizeOfPixels, const Bytes& pixels) {
        // Offsets count from the start of the record: 8 bytes of type and size and 18 values of 4
        // make 80. The bitmap's header and its one colour take 44 bytes, and four zero bytes
        // follow before the pixels, which therefore begin at 80 + 44 + 4 = 128.
        constexpr int32_t kHeader = 80, kHeaderSize = 44;
        Bytes record;
        for (int32_t value : {0, 0, 0, 0, place.left, place.top, 0, 0, size.width, size.height, kHeader,
                              kHeaderSize, kHeader + kHeaderSize + 4, sizeOfPixels, 0, 0xCC0020,
                              place.right - place.left, place.bottom - place.top})
            record << value;
        record << 40 << size.width << size.height << int16_t{1} << int16_t{8} << 0 << 0 << 0 << 0 << 1 << 0;
        return add(81, record << 0xFF0000 << 0 << pixels);
    }
    Emf& brush(uint32_t color) {
        // Object 1 is deleted first, so that a test can change its brush as often as it likes
        // under the same number. Whatever else a test has put there goes as well. The last record
        // selects the stock object for no pen, so shapes get no outline.
        return add(40, {1}).add(39, {1, 0, int32_t(color), 0}).add(37, {1}).add(37, {int32_t(0x80000008)});
    }
    Bytes bytes;
};

// Two by two pixels: red and green above blue and black.
Bytes SmallBitmap() {
    Bytes dib;
    dib << 40 << 2 << 2 << int16_t{1} << int16_t{8} << 0 << 0 << 0 << 0 << 4 << 0;
    dib << 0xFF0000 << 0x00FF00 << 0x0000FF << 0x000000;  // here blue is the lowest byte
    // The bottom row comes first, and rows are filled up to four bytes: 2 and 3 are blue and black
    // below, 0 and 1 are red and green above.
    for (uint8_t index : {2, 3, 0, 0, 0, 1, 0, 0}) dib << index;
    return dib;
}

// As large as asked from 500 pixels on: with a picture of that size one unit is one pixel.
constexpr int32_t kSize = 500;

struct Picture {
    template <typename Metafile>
    explicit Picture(const Metafile& metafile, PixelSize wanted = {kSize, kSize}) {
        CMemStream stream(metafile.bytes.data);
        pixels = DecodeMetafile(stream, wanted);
    }
    // Nothing checks the range, so x and y must lie inside the picture that was decoded.
    uint16_t at(int32_t x, int32_t y) const { return pixels->row16(y)[x]; }
    PixelBlockPtr pixels;
};
uint16_t Pixel(uint32_t color) { return ColorToRgb565(color); }
const uint16_t kNothing = Pixel(kMetafileBackground);

TEST(Metafiles, TellTheirSize) {
    auto placeable = [](int16_t width, int16_t height, int16_t unitsPerInch) {
        Wmf wmf;
        Bytes bytes;
        // The checksum at the end is left at 0 and is wrong for these values. The size has to be
        // told all the same.
        bytes << uint32_t{0x9AC6CDD7} << int16_t{0} << int16_t{0} << int16_t{0} << width << height
              << unitsPerInch << 0 << int16_t{0} << wmf.bytes;
        return bytes;
    };
    struct Case {
        Bytes bytes;
        PixelSize size;
    };
    // A plain WMF is 400 pixels square, or has 400 along the longer side of its last window. A
    // placeable square inch comes out at 384, and one of 2000 by 1000 at 96 to the inch is halved.
    // The Emf is 25.4 millimetres wide, one inch, and gives 96.
    for (const auto& [bytes, size] :
         std::initializer_list<Case>{{Wmf().bytes, {400, 400}},
                                     {Wmf().window(2000, 1000).bytes, {400, 200}},
                                     {Wmf().window(1, 1).window(2000, 1000).bytes, {400, 200}},
                                     {placeable(1000, 1000, 1000), {384, 384}},
                                     {placeable(2000, 1000, 96), {1000, 500}},
                                     {Emf(254, 127).bytes, {96, 48}}}) {
        CMemStream stream(bytes.data);
        const ImageInfo info = GetMetafileInfo(stream);
        EXPECT_EQ(PixelSize(info.width, info.height), size);
    }
    CMemStream nothing(std::span<const uint8_t>(reinterpret_cast<const uint8_t*>("no metafile"), 11));
    EXPECT_THROW(GetMetafileInfo(nothing), EngineError);
}

TEST(Wmf, GetsAPlaceableHeaderAsAFile) {
    Wmf wmf;
    // Parameters are y before x: the window starts at (20, -30) and is 1200 wide and -600 high, so
    // y grows upwards and ends at -630.
    wmf.add(0x20C, {}).add(0x20B, {-30, 20}).add(0x20C, {-600, 1200});  // the first is damaged
    wmf.pen(5).brush(kRed).select(0).select(1).rect(20, -330, 620, -30);
    CMemStream plain;
    plain.write(wmf.bytes.data.data(), wmf.bytes.data.size());
    const MetafileBounds bounds = GetMetafileBounds(plain);
    const HeapBlock file = WithPlaceableHeader(plain.takeBytes());
    // The placeable header takes 22 bytes and goes in front; nothing is added to the records.
    EXPECT_EQ(file.size(), wmf.bytes.data.size() + 22);

    // The header is eleven words, and the last is the exclusive or of the ten before. Taken over
    // all eleven the result is therefore 0.
    ByteReader words(file.span().first(22));
    uint16_t sum = 0;
    while (words.left() > 0) sum ^= words.u16();
    EXPECT_EQ(sum, 0) << "the last word is the sum of the others";
    CMemStream placeable(file.span());
    // In the header top is the smaller number, while the bounds from the records keep the
    // direction of their window, from -30 to -630.
    EXPECT_EQ(GetMetafileBounds(placeable).bounds, VxRect(20, -630, 1220, -30));
    EXPECT_EQ(bounds.bounds, VxRect(20, -30, 1220, -630));
    // Row 50 is near the upper end, where y is close to -30 and inside the rectangle. If the
    // direction were lost, it would show y near -630, where nothing was drawn.
    EXPECT_EQ(DecodeMetafile(placeable, {kSize, kSize})->row16(50)[50], Pixel(kRed));
}

TEST(Wmf, DrawsWithWhatIsSelected) {
    Wmf wmf;
    // The pen becomes object 0, the red brush 1 and the green one 2. Eight squares follow, 30
    // units apart, and each shows which brush was in force when it was drawn.
    wmf.window(kSize, kSize).pen(5).brush(kRed).brush(kGreen).select(0).select(1);
    wmf.rect(10, 10, 30, 30);
    // The state is saved while red is selected, and green comes after it, so restoring must bring
    // red back.
    wmf.add(0x1E, {}).select(2).rect(40, 10, 60, 30);
    wmf.add(0x127, {-1}).rect(70, 10, 90, 30);    // the state from before has the first brush
    wmf.add(0x127, {-1}).rect(100, 10, 120, 30);  // nothing is saved any more
    wmf.add(0x1F0, {1}).brush(kBlue);             // takes the place of the red one
    wmf.select(7).rect(130, 10, 150, 30);         // there is no such object
    wmf.select(1).rect(160, 10, 180, 30);
    wmf.brush(0, 1).select(3).rect(190, 10, 210, 30);  // hollow
    // Record 0 ends the picture. The blue brush is valid, but the square after it must not appear.
    wmf.add(0x0, {}).select(1).rect(220, 10, 240, 30);

    const Picture picture(wmf);
    const uint32_t colors[] = {
        kRed, kGreen, kRed, kRed, kRed, kBlue, kMetafileBackground, kMetafileBackground};
    for (int32_t i = 0; i < std::ssize(colors); ++i)
        EXPECT_EQ(picture.at(20 + 30 * i, 20), Pixel(colors[i])) << i;
}

TEST(Wmf, EndsAfterMoreRecordsThanAnyPictureNeeds) {
    constexpr int32_t kFew = 10, kTooMany = 1'000'000;
    for (const int32_t records : {kFew, kTooMany}) {
        Wmf wmf;
        wmf.window(kSize, kSize).brush(kGreen).select(0);
        // These records don't touch the brush, so the square below is missing only if the decoder
        // stops counting before it. The test leaves open where between ten and a million records
        // that happens.
        for (int32_t i = 0; i < records; ++i) wmf.add(0x209, {0, 0});  // the colour of texts
        wmf.rect(10, 10, 30, 30);
        EXPECT_EQ(Picture(wmf).at(20, 20), records == kFew ? Pixel(kGreen) : kNothing);
    }
}

TEST(Wmf, FillsPolygonsByTheirMode) {
    for (int16_t mode : {1, 2}) {
        Wmf wmf;
        wmf.window(kSize, kSize).pen(5).brush(kRed).select(0).select(1).add(0x106, {mode});
        // Two polygons of four points each: a square from 0 to 90 and inside it one from 30 to 60
        // in the same direction. The point (45, 45) lies in both, so it is a hole when crossings
        // alternate, mode 1, and filled when windings are counted, mode 2.
        wmf.add(0x538, {2, 4, 4, 0, 0, 90, 0, 90, 90, 0, 90, 30, 30, 60, 30, 60, 60, 30, 60});
        const Picture picture(wmf);
        EXPECT_EQ(picture.at(10, 10), Pixel(kRed));
        EXPECT_EQ(picture.at(45, 45), mode == 1 ? kNothing : Pixel(kRed));
    }
}

TEST(Wmf, ShowsThinPolygonsAsLines) {
    // Less than a pixel high, and a little more, with points in the middle of its ends.
    for (const int16_t height : {8, 28}) {
        Wmf wmf;
        // Twenty units make a pixel. The heights of 8 and 28 are 0.4 and 1.4 pixels, the top is at
        // row 50, and the shape runs from column 10 to 200. Either must give exactly one red row
        // in column 100: not none, and not two.
        wmf.window(kSize * 20, kSize * 20).pen(5).brush(kRed).select(0).select(1);
        const int16_t top = 1000, middle = top + height / 2, bottom = top + height;
        wmf.add(0x324,
                {7, 4000, top, 4000, middle, 4000, bottom, 200, bottom, 200, middle, 200, top, 4000, top});
        const Picture picture(wmf);
        size_t red = 0;
        for (int32_t y = 45; y < 55; ++y) red += picture.at(100, y) == Pixel(kRed);
        EXPECT_EQ(red, 1u) << height;
    }
}

TEST(Wmf, CutsOut) {
    Wmf wmf;
    wmf.window(kSize, kSize).pen(5).brush(kRed).select(0).select(1).add(0x1E, {});
    // The first record limits drawing to the square from 0 to 100, the second takes the part from
    // 40 to 60 out of it. The state was saved before both, so going back frees the whole picture
    // for the second rectangle.
    wmf.add(0x416, {100, 100, 0, 0}).add(0x415, {60, 60, 40, 40}).rect(0, 0, 200, 200);
    wmf.add(0x127, {-1}).rect(300, 300, 400, 400);
    const Picture picture(wmf);
    EXPECT_EQ(picture.at(20, 20), Pixel(kRed));
    EXPECT_EQ(picture.at(50, 50), kNothing);
    EXPECT_EQ(picture.at(150, 50), kNothing);
    EXPECT_EQ(picture.at(350, 350), Pixel(kRed));
}

TEST(Wmf, ReturnsToAnySavedState) {
    struct Case {
        int16_t number;
        uint32_t color;
    };
    // Red is saved first and blue second, and green is selected when the way back is taken.
    // Negative numbers count from the latest state: -1 is blue and -2 red. Positive ones count
    // from the first. -7 goes beyond what was saved and ends at the first state.
    for (const auto& [number, color] : {Case{-1, kBlue}, {-2, kRed}, {1, kRed}, {2, kBlue}, {-7, kRed}}) {
        Wmf wmf;
        wmf.window(kSize, kSize).brush(kRed).brush(kBlue).brush(kGreen);
        wmf.select(0).add(0x1E, {}).select(1).add(0x1E, {}).select(2).add(0x127, {number});
        wmf.rect(10, 10, 30, 30);
        EXPECT_EQ(Picture(wmf).at(20, 20), Pixel(color)) << number;
    }
}

TEST(Wmf, StretchesBitmaps) {
    Wmf wmf;
    wmf.window(kSize, kSize);
    // All of it, and its right half.
    wmf.add(0xB41, {0x20, 0xCC, 2, 2, 0, 0, 100, 100, 0, 0}, SmallBitmap());
    // The raster operation 0xCC0020, plain copying, has its low word first. Then come height,
    // width, y and x in the bitmap, and the same for the place. One column from x = 1 is drawn 100
    // by 100 at (200, 0): green above black.
    wmf.add(0xB41, {0x20, 0xCC, 2, 1, 0, 1, 100, 100, 0, 200}, SmallBitmap());
    // Rows count from the bottom here.
    wmf.add(0xF43, {0x20, 0xCC, 0, 1, 2, 0, 0, 100, 100, 200, 0}, SmallBitmap());
    const Picture picture(wmf);
    EXPECT_EQ(picture.at(20, 20), Pixel(kRed));
    EXPECT_EQ(picture.at(80, 20), Pixel(kGreen));
    EXPECT_EQ(picture.at(20, 80), Pixel(kBlue));
    EXPECT_EQ(picture.at(220, 20), Pixel(kGreen));
    EXPECT_EQ(picture.at(220, 80), Pixel(kBlack));
    // Only one row was copied, the one with number 0. Counted from the bottom it is blue and
    // black; from the top it would be red here.
    EXPECT_EQ(picture.at(20, 220), Pixel(kBlue));
}

// Where there is ink, from the corner of a part of the picture.
VxRect InkIn(const Picture& picture, const VxRect& part) {
    // Starts inside out, so that the first pixel found sets all four sides. Right and bottom are
    // the last pixels with ink, not one beyond. Without any ink they stay 0, which callers use as
    // the sign for an empty part; ink in column 0 alone gives the same right side.
    VxRect ink(part.right, part.bottom, 0, 0);
    for (int32_t y = part.top; y < part.bottom; ++y)
        for (int32_t x = part.left; x < part.right; ++x)
            if (picture.at(x, y) != kNothing)
                ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x),
                       std::max(ink.bottom, y)};
    return ink;
}

TEST(Wmf, PlacesText) {
    // A negative height measures the letters themselves, and the angle is in tenths of a degree,
    // so 900 stands upright. Six characters are taken from the name so that its closing zero is
    // written too.
    auto font = [](int16_t angle) {
        Bytes name;
        for (char c : std::string_view("Arial\0", 6)) name << c;
        return Bytes() << int16_t{-40} << int16_t{0} << angle << int16_t{0} << int16_t{400} << 0 << 0 << name;
    };
    auto text = [](std::string_view letters) {
        Bytes bytes;
        for (char c : letters) bytes << c;
        return bytes;
    };
    Wmf wmf;
    wmf.window(kSize, kSize).add(0x2FB, {}, font(0)).select(0);
    // Alignment 24 puts the given y on the baseline. The text record has y, x, the number of
    // letters and its options, and then the letters.
    wmf.add(0x12E, {24}).add(0xA32, {100, 50, 2, 0}, text("HH"));  // on its baseline
    // Adding 6 centres the text on x. Two advances of 60 make it 120 wide, so around 250 it starts
    // at 190 and its second letter at 250. That gives the ink near 193 and 276 that is checked
    // below.
    wmf.add(0x12E, {24 + 6})
        .add(0xA32, {200, 250, 2, 0}, text("HH") << int16_t{60} << int16_t{60});       // centred
    wmf.add(0x12E, {24}).add(0x214, {300, 50}).add(0xA32, {0, 0, 1, 0}, text("H"));    // goes on from there
    wmf.add(0x2FB, {}, font(900)).select(1).add(0xA32, {300, 300, 2, 0}, text("HH"));  // upwards
    const Picture picture(wmf);

    VxRect ink = InkIn(picture, {0, 0, kSize, 130});
    EXPECT_NEAR(ink.left, 53, 3);
    EXPECT_NEAR(ink.bottom, 99, 1);
    EXPECT_NEAR(ink.top, 100 - 29, 2);
    ink = InkIn(picture, {0, 150, kSize, 230});
    EXPECT_NEAR(ink.left, 250 - 60 + 3, 3);
    EXPECT_NEAR(ink.right, 250 + 26, 3);
    ink = InkIn(picture, {0, 240, 200, 400});
    EXPECT_NEAR(ink.left, 53, 3);
    EXPECT_NEAR(ink.bottom, 299, 1);
    ink = InkIn(picture, {200, 230, kSize, kSize});
    EXPECT_NEAR(ink.right, 299, 2);
    EXPECT_NEAR(ink.bottom, 297, 3);
    EXPECT_GT(ink.bottom - ink.top, ink.right - ink.left);
}

TEST(Wmf, PlacesTextAtItsOwnOriginUnlessThePenWasMovedForIt) {
    const auto leftOf = [](bool drawsLine) {
        Wmf wmf;
        // Here the font is written as words. After the weight of 400 come flags and an empty name.
        wmf.window(kSize, kSize).add(0x2FB, {-40, 0, 0, 0, 400, 0, 0, 0, 0, 0}).select(0);
        // Alignment 0 doesn't ask for the current position, yet a text at (0, 0) right after a
        // move to x = 200 starts there. A line drawn in between has used up the move, and the text
        // goes to its own origin.
        wmf.add(0x12E, {0}).add(0x214, {300, 200});
        if (drawsLine) wmf.add(0x213, {300, 400});
        return InkIn(Picture(wmf.add(0xA32, {0, 0, 1, 0, 'H'})), {0, 0, kSize, kSize}).left;
    };
    EXPECT_NEAR(leftOf(true), 3, 3);
    EXPECT_NEAR(leftOf(false), 203, 3);
}

// Widths that are rounded one by one add up to much less.
TEST(Wmf, KeepsTheWidthOfSmallText) {
    const auto widthOfInk = [](int32_t height, int32_t size) {
        Wmf wmf;
        wmf.window(kSize, kSize).add(0x2FB, {-height, 0, 0, 0, 400, 0, 0, 0, 0, 0}).select(0);
        // A word holds two characters, the first in its low byte, so the four words make eight
        // letters. 0xA0 is a space that doesn't break.
        const int32_t letters = 'a' | 'e' << 8, spaced = 'n' | 0xA0 << 8;
        wmf.add(0x521, {8, letters, letters, spaced, letters, 10, 10});
        return double(InkIn(Picture(wmf, {size, size}), {0, 0, size, size}).width());
    };
    // Width per unit of height should hardly depend on the size. If an advance of, say, 5.4 pixels
    // were rounded to 5, seven of them would lose 2.8 pixels, or 0.25 at a height of 11, which is
    // more than is allowed.
    EXPECT_NEAR(widthOfInk(11, kSize) / 11, widthOfInk(90, kSize) / 90, 0.15);
}

TEST(Wmf, PartsLettersThatShareAnAdvance) {
    Wmf wmf;
    wmf.window(kSize, kSize).add(0x2FB, {-40, 0, 0, 0, 400, 0, 0, 0, 0, 0}).select(0);
    // Three letters with the advances 100, 0 and 30. Taken literally, the second and third would
    // stand on top of each other, 100 from the first. Instead the first two share the 100, and the
    // second stands at 50.
    wmf.add(0xA32, {0, 10, 3, 0, 'I' | 'I' << 8, 'I', 100, 0, 30});
    const Picture picture(wmf);
    std::vector<int32_t> letters;  // where they begin
    // A letter begins where a column has ink and the one left of it has none. The loop starts at 1
    // so that there is such a column.
    for (int32_t x = 1; x < 200; ++x)
        if (InkIn(picture, {x, 0, x + 1, 60}).right > 0 && InkIn(picture, {x - 1, 0, x, 60}).right == 0)
            letters.push_back(x);
    ASSERT_EQ(letters.size(), 3u);
    EXPECT_EQ(letters[1] - letters[0], 50);
    EXPECT_EQ(letters[2] - letters[0], 100);
}

TEST(Wmf, ReadsTextOfWesternFontsInTheUsersLanguageOnlyWhereItCanBe) {
    auto draw = [](int32_t charset, std::string_view text) {
        Bytes letters;
        for (const char letter : text) letters << letter;
        Wmf wmf;
        // The character set is the high byte of the seventh word of the font, hence the shift.
        wmf.window(kSize, kSize).add(0x2FB, {-40, 0, 0, 0, 400, 0, charset << 8, 0, 0, 0}).select(0);
        const Picture picture(wmf.add(0xA32, {100, 50, static_cast<int32_t>(text.size()), 0}, letters));
        const auto* pixels = reinterpret_cast<const char*>(picture.pixels->pixels);
        // All bytes of the picture are compared, so a single pixel counts. The comparisons below
        // use EXPECT_TRUE to keep these bytes out of the message.
        return std::string(pixels, GetDibImageSize(*picture.pixels));
    };
    constexpr int32_t kWestern = 0, kKorean = 129, kCentralEuropean = 238;
    // Read in pairs, the four bytes are two Korean letters, so the font marked as western must
    // draw the same as the Korean one. The German words don't form such pairs; their two accented
    // letters have the same codes in both western and central European sets.
    EXPECT_TRUE(draw(kWestern, "\xC7\xD1\xB1\xDB") == draw(kKorean, "\xC7\xD1\xB1\xDB"));
    EXPECT_TRUE(draw(kWestern, "sch\xF6n f\xFCr") == draw(kCentralEuropean, "sch\xF6n f\xFCr"));
}

TEST(Wmf, StretchesLettersToTheirWidth) {
    auto widthOfInk = [](int16_t width) {
        Wmf wmf;
        wmf.window(kSize, kSize).add(0x2FB, {-100, width, 0, 0, 400, 0, 0, 0, 0, 0}).select(0);
        return InkIn(Picture(wmf.add(0x521, {1, 'H', 50, 50})), {0, 0, kSize, kSize}).width();
    };
    const int32_t natural = widthOfInk(0);
    // 80 units are far more than the usual average width at a height of 100, so the letter has to
    // become clearly wider.
    EXPECT_GT(widthOfInk(80), natural * 3 / 2);
    EXPECT_EQ(widthOfInk(100), natural) << "the height, which isn't meant";
}

TEST(Wmf, StretchesLettersWithThePicture) {
    auto widthOfInk = [](int16_t windowWidth) {
        Wmf wmf;
        wmf.window(windowWidth, kSize).add(0x2FB, {-100, 0, 0, 0, 400, 0, 0, 0, 0, 0}).select(0);
        // With half the units across the same picture, a unit becomes twice as wide but no taller,
        // and the letter with it. Only 100 by 100 pixels are asked for, while kSize are searched
        // below, so the test relies on the decoder making none smaller than that.
        const Picture picture(wmf.add(0x521, {1, 'H', 50, 50}), {kSize / 5, kSize / 5});
        return InkIn(picture, {0, 0, kSize, kSize}).width();
    };
    EXPECT_NEAR(widthOfInk(kSize / 2), 2 * widthOfInk(kSize), 3);
}

TEST(Wmf, FillsAndCutsTheRectanglesOfTexts) {
    constexpr int32_t kFilled = 2, kClipped = 4;
    Wmf wmf;
    wmf.window(kSize, kSize).add(0x2FB, {-40, 0, 0, 0, 400, 0, 0, 0, 0, 0}).select(0);
    wmf.add(0x201, {}, Bytes() << kRed);
    // The rectangle follows the options as left, top, right and bottom, unlike the reversed
    // parameters before it, and stands there only when an option needs it.
    wmf.add(0xA32, {0, 0, 0, kFilled, 10, 10, 50, 50});  // without any text
    const int32_t letters = 'H' | 'H' << 8;
    // Cuts the text at x = 30. The first letter starts at 10 and the second would go beyond, so
    // the ink must end between 20 and 30.
    wmf.add(0xA32, {100, 10, 2, kClipped, 0, 100, 30, 150, letters});
    wmf.add(0x102, {2}).add(0x521, {2, letters, 200, 10});  // the background belongs to each text now
    wmf.add(0x102, {1}).add(0x521, {2, letters, 300, 10});
    const Picture picture(wmf);
    EXPECT_EQ(picture.at(30, 30), Pixel(kRed));
    EXPECT_EQ(picture.at(55, 30), kNothing);
    EXPECT_GT(InkIn(picture, {0, 100, kSize, 150}).right, 20);
    EXPECT_LT(InkIn(picture, {0, 100, kSize, 150}).right, 30);
    EXPECT_EQ(picture.at(12, 203), Pixel(kRed));
    EXPECT_EQ(picture.at(12, 303), kNothing);
}

TEST(Wmf, FillsByRasterOperations) {
    Wmf wmf;
    wmf.window(kSize, kSize).brush(kRed).select(0);
    // The three operations are 0xF00021, 0x000042 and 0xFF0062 with the low word first: the brush,
    // black and white. The last two must not show the red brush.
    wmf.add(0x61D, {0x21, 0xF0, 50, 50, 0, 0});  // with the brush
    wmf.add(0x61D, {0x42, 0, 50, 50, 0, 50});
    wmf.add(0x61D, {0x62, 0xFF, 50, 50, 0, 100});
    const Picture picture(wmf);
    EXPECT_EQ(picture.at(25, 25), Pixel(kRed));
    EXPECT_EQ(picture.at(75, 25), Pixel(kBlack));
    EXPECT_EQ(picture.at(125, 25), Pixel(kWhite));
}

TEST(Emf, PensMayHaveTheirOwnDashes) {
    for (const bool hasDashes : {false, true}) {
        Emf emf(kSize, kSize);
        // 7 is the style for dashes of one's own. Both records carry the lengths 20 and 10, so
        // only the style may decide whether they are used.
        const int32_t style = 0x10200 | (hasDashes ? 7 : 0);
        emf.add(95, {1, 0, 0, 0, 0, style, 5, 0, int32_t(kRed), 0, 2, 20, 10}).add(37, {1});
        emf.add(27, {0, 250}).add(54, {kSize, 250});
        const Picture picture(emf);
        int32_t dashes = 0;
        // Counts the places where red ends. Dashes repeat after 20 + 10 pixels, which makes about
        // 15 in these 460 columns; an unbroken line has none.
        for (int32_t x = 20; x < kSize - 20; ++x)
            dashes += picture.at(x, 250) == Pixel(kRed) && picture.at(x + 1, 250) != Pixel(kRed);
        EXPECT_EQ(dashes > 10, hasDashes) << dashes;
    }
}

TEST(Emf, DrawsHebrewAndArabicFromRightToLeft) {
    auto draw = [](std::u16string_view letters, std::initializer_list<int32_t> advances) {
        Bytes font, text;
        font << 1 << -20 << 0 << 0 << 0 << 400;
        for (int i = 0; i < 80; ++i) font << uint8_t{0};
        // Offsets count from the start of the record: 8 + 17 * 4 = 76 for the letters and 84 for
        // the advances. Between them is room for four letters at most, and the loop below fills
        // what they leave.
        for (int32_t value : {0, 0, 0, 0, 2, 0, 0, 10, 10, int32_t(letters.size()), 76, 0, 0, 0, 0, 0, 84})
            text << value;
        for (char16_t letter : letters) text << letter;
        while (text.data.size() < 76) text << uint8_t{0};
        for (int32_t advance : advances) text << advance;
        return Picture(Emf().add(82, font).add(37, {1}).add(84, text));
    };
    // A wide letter is read first, and is at the right.
    const Picture hebrew = draw(u"שי", {30, 50});
    // Five pixels make a unit, and the text covers 10 to 90. The first letter has an advance of 30
    // and belongs at the right, from 60 or pixel 300 on; the narrow one stands alone in the 50
    // units before it.
    EXPECT_LT(InkIn(hebrew, {0, 0, 250, 250}).width(), 50);
    EXPECT_GT(InkIn(hebrew, {290, 0, kSize, 250}).width(), 50);
    // A lam and its alef are one sign, as wide as both, whether or not a vowel is between them.
    const VxRect below{0, 60, kSize, kSize};
    EXPECT_EQ(InkIn(draw(u"بل\u064Eا", {20, 50, 0, 0}), below).width(),
              InkIn(draw(u"بلا", {20, 50, 0}), below).width());
}

TEST(Emf, LeadsFromItsDeviceToThePicture) {
    Emf emf(100, 100);  // a pixel of the device is five of the picture
    // Still without any mapping: 10 to 20 on the device are pixels 50 to 100 of the picture.
    emf.brush(kRed).add(43, {10, 10, 20, 20});
    // A window of 10 units over 50 pixels of the device, from 50, 0 on.
    emf.brush(kGreen).add(17, {8}).add(9, {10, 10}).add(11, {50, 50}).add(12, {50, 0}).add(43, {2, 2, 4, 4});
    // Hundredths of a millimetre; y grows upwards.
    emf.brush(kBlue).add(17, {3}).add(12, {0, 100}).add(43, {100, 100, 200, 200});
    // Record 14 ends the picture, so the black rectangle over everything must not be drawn.
    emf.add(14).brush(kBlack).add(43, {0, 0, 100, 100});
    const Picture picture(emf);
    EXPECT_EQ(picture.at(52, 52), Pixel(kRed));
    EXPECT_EQ(picture.at(98, 98), Pixel(kRed));
    EXPECT_EQ(picture.at(105, 75), kNothing);
    // A unit of the window is 50 / 10 = 5 pixels of the device, so 2 to 4 are 10 to 20 beyond the
    // origin at 50. That is 60 to 70 on the device and 300 to 350 here.
    EXPECT_EQ(picture.at(302, 52), Pixel(kGreen));
    EXPECT_EQ(picture.at(348, 98), Pixel(kGreen));
    // 100 hundredths are a millimetre or ten pixels of the device. Upwards from the origin at y =
    // 100, the square from 100 to 200 covers 80 to 90, which are rows 400 to 450.
    EXPECT_EQ(picture.at(75, 425), Pixel(kBlue));
}

TEST(Emf, ShowsAPictureWhoseMeasuresAreIncomplete) {
    // Positions from the start of the file. Four zeros at 72 wipe out both the pixels and the
    // millimetres of the device, two at 80 only the millimetres.
    constexpr size_t kFrame = 24, kDevicePixels = 72, kDeviceMillimetres = 80;
    struct Change {
        size_t position;
        std::vector<int32_t> values;
    };
    for (const auto& [position, values] : {Change{kFrame, {0, 0, 0, 0}},
                                           {kFrame, {2540, 2540, 0, 0}},
                                           {kDevicePixels, {0, 0, 0, 0}},
                                           {kDeviceMillimetres, {0, 0}}}) {
        Emf emf(254, 254);
        emf.brush(kRed).add(43, {127, 127, 254, 254});
        // Damages the finished header in place. Whatever is missing or the wrong way round, the
        // picture must still be an inch wide, 96 pixels, and its rectangle must fill the lower
        // right quarter.
        std::memcpy(emf.bytes.data.data() + position, values.data(), values.size() * sizeof values[0]);
        CMemStream stream(emf.bytes.data);
        EXPECT_EQ(GetMetafileInfo(stream).width, 96) << position;
        const Picture picture(emf);
        EXPECT_EQ(picture.at(240, 240), kNothing) << position;
        EXPECT_EQ(picture.at(260, 260), Pixel(kRed)) << position;
        EXPECT_EQ(picture.at(490, 490), Pixel(kRed)) << position;
    }
}

TEST(Emf, AChordLeavesThePositionAlone) {
    constexpr int32_t kMoveTo = 27, kLineTo = 54, kChord = 46, kPen = 38, kSelect = 37;
    const Picture picture(Emf(kSize, kSize)
                              .add(kPen, {1, 0, 9, 0, 0})
                              .add(kSelect, {1})
                              .add(kMoveTo, {100, 400})
                              .add(kChord, {200, 100, 300, 200, 300, 150, 250, 100})
                              .add(kLineTo, {400, 400}));
    // Halfway between (100, 400) and (400, 400). Had the chord moved the position to one of its
    // own points, the line would come from further up and miss this pixel.
    EXPECT_EQ(picture.at(250, 400), Pixel(0));
}

TEST(Emf, ChordsHaveCorners) {
    constexpr int32_t kChord = 46, kExtPen = 95, kFlatEnds = 0x200, kMiters = 0x2000, kGeometric = 0x10000;
    Emf emf;
    emf.add(kExtPen, {1, 0, 0, 0, 0, kGeometric | kFlatEnds | kMiters, 10, 0, int32_t(kBlue), 0, 0});
    emf.add(37, {1}).add(kChord, {20, 20, 80, 80, 80, 50, 20, 50});
    const Picture picture(emf);
    // The straight side meets the arc at (80, 50), which is pixel (400, 250). The pen reaches 25
    // pixels to each side, so a mitred corner covers this point, while two flat ends that aren't
    // joined would leave it bare.
    EXPECT_EQ(picture.at(415, 265), Pixel(kBlue));
    EXPECT_EQ(picture.at(250, 350), kNothing);
}

TEST(Emf, CombinesColoursOnce) {
    Emf emf;
    // Mode 7 combines by exclusive or. What is painted twice changes back, so an overlap between
    // two parts shows as a different colour.
    emf.brush(0x404040).add(20, {7});
    // A square in parts with slanted edges; the middle one is thinner than a pixel.
    emf.add(17, {8}).add(9, {10000, 10000}).add(11, {100, 100});
    // Twenty units make a pixel, so the middle part is a fifth of a pixel wide. Neighbours have
    // the same slanted edge, from 2000 at the top to 4020 at the bottom for the first two. Each
    // pixel along it must be combined exactly once.
    for (const auto& [left, right] : {std::pair{0, 2000}, {2000, 2004}, {2004, 9000}}) {
        const int32_t slope = 2020;
        emf.add(3, {0, 0, 0, 0, 4, left, 0, right, 0, right < 9000 ? right + slope : right, 9000,
                    left > 0 ? left + slope : left, 9000});
    }
    const Picture picture(emf);
    for (int32_t y = 5; y < 445; ++y)
        for (int32_t x = 5; x < 445; ++x) ASSERT_EQ(picture.at(x, y), picture.at(5, 5)) << x << ", " << y;
}

TEST(Emf, ScalesByTheWorldTransform) {
    auto number = [](float value) { return std::bit_cast<int32_t>(value); };
    Emf emf;
    emf.brush(kRed).add(35, {number(2), 0, 0, number(1), number(10), 0});
    // Mode 2 applies the new transform first: 0 becomes (0 + 5) * 2 + 10 = 20 and 5 becomes 30,
    // which are pixels 100 and 150. In the other order the left edge would be at 15, or pixel 75.
    emf.add(36, {number(1), 0, 0, number(1), number(5), 0, 2});  // before the other one
    emf.add(43, {0, 0, 5, 5});
    // Here y is added to x. At pixel (250, 210), or (50, 42) on the device, x was 50 - 42 = 8 and
    // inside the rectangle; at (250, 390) it was 50 - 78 = -28 and outside.
    emf.add(35, {number(1), 0, number(1), number(1), 0, 0}).add(43, {0, 40, 20, 80});  // slanted
    const Picture picture(emf);
    EXPECT_EQ(picture.at(95, 10), kNothing);
    EXPECT_EQ(picture.at(102, 10), Pixel(kRed));
    EXPECT_EQ(picture.at(148, 10), Pixel(kRed));
    EXPECT_EQ(picture.at(155, 10), kNothing);
    EXPECT_EQ(picture.at(250, 210), Pixel(kRed));
    EXPECT_EQ(picture.at(250, 390), kNothing);
}

TEST(Emf, TurnsByTheWorldTransform) {
    auto number = [](double value) { return std::bit_cast<int32_t>(static_cast<float>(value)); };
    Bytes text;  // from 0, 60 on
    // The last value, 0, says that the record has no advances, so the letters take those of their
    // font.
    for (int32_t value : {0, 0, 0, 0, 2, 0, 0, 0, 60, 4, 76, 0, 0, 0, 0, 0, 0}) text << value;
    text << u'H' << u'H' << u'H' << u'H';
    Emf emf;
    emf.add(82, Bytes() << 1 << -20 << 0 << 0 << 0 << 400 << 0 << 0 << u'A' << u'\0').add(37, {1});
    // A quarter turn clockwise: x runs down, y to the left, from the right edge.
    emf.add(35, {0, number(1), number(-1), 0, number(100), 0});
    // A point goes to (100 - y, x). This rectangle therefore covers 80 to 100 across and 50 to 90
    // down, which are pixels 400 to 500 and 250 to 450.
    emf.brush(kRed).add(43, {50, 0, 90, 20});
    emf.stretch({0, 0, 40, 40}, {2, 1}, 4, Bytes() << uint8_t{0} << uint8_t{1} << int16_t{0});
    emf.add(18, {1}).add(84, text);
    // An eighth, about the middle of the picture.
    const double sine = std::sqrt(0.5);
    emf.add(35, {number(sine), number(sine), number(-sine), number(sine), number(50), number(50)});
    // The long axis points down to the right. 120 pixels each way from the middle are about 34
    // units along it, less than its 40. On the other diagonal 60 each way are 17 units, beyond the
    // 5 that the ellipse has there.
    emf.brush(kBlue).add(42, {-40, -5, 40, 5});
    const Picture picture(emf);
    EXPECT_EQ(picture.at(450, 300), Pixel(kRed));
    EXPECT_EQ(picture.at(350, 300), kNothing);
    EXPECT_EQ(picture.at(400, 50), Pixel(kRed)) << "what was left is above now";
    EXPECT_EQ(picture.at(400, 150), Pixel(kBlack));
    const VxRect letters = InkIn(picture, {0, 0, 200, 200});
    EXPECT_GT(letters.bottom - letters.top, letters.right - letters.left);
    EXPECT_EQ(picture.at(250 - 120, 250 - 120), Pixel(kBlue));
    EXPECT_EQ(picture.at(250 + 120, 250 + 120), Pixel(kBlue));
    EXPECT_EQ(picture.at(250 - 60, 250 + 60), kNothing);
}

TEST(Emf, TurnsArcsAboutTheirEllipse) {
    constexpr int32_t kTransform = 35, kPie = 47, kArcTo = 55, kMoveTo = 27, kLineTo = 54, kPen = 38;
    auto number = [](float value) { return std::bit_cast<int32_t>(value); };
    Emf emf;
    emf.add(kTransform, {0, number(1), number(-1), 0, number(100), 0});  // a quarter turn clockwise
    emf.brush(kRed).add(kPie, {0, 0, 100, 100, 100, 50, 50, 0});         // the top right quarter
    // The pen takes number 1, which is free for reuse as the pie has been drawn.
    emf.add(kPen, {1, 0, 2, 0, int32_t(kBlue)}).add(37, {1}).add(kMoveTo, {20, 50});
    emf.add(kArcTo, {20, 40, 40, 60, 20, 50, 40, 50}).add(kLineTo, {40, 90});
    const Picture picture(emf);
    EXPECT_EQ(picture.at(350, 350), Pixel(kRed));
    EXPECT_EQ(picture.at(350, 150), kNothing);
    EXPECT_EQ(picture.at(150, 350), kNothing);
    // The arc runs from (20, 50) by way of (30, 60) to (40, 50). Turned, its lowest point is at
    // (40, 30) on the device or pixel (200, 150). The line from its end follows y = 40, which is
    // row 200.
    EXPECT_EQ(picture.at(200, 150), Pixel(kBlue)) << "the bottom of the arc";
    EXPECT_EQ(picture.at(150, 200), Pixel(kBlue)) << "goes on from its end";
}

TEST(Emf, FillsAndCutsToRegions) {
    Bytes region;
    // A header of 32 bytes, with the kind, the number of rectangles, their size in bytes and their
    // bounds. The two squares come after it.
    for (int32_t value : {32, 1, 2, 32, 0, 0, 100, 100, 0, 0, 20, 20, 40, 40, 60, 60}) region << value;
    const int32_t size = static_cast<int32_t>(region.data.size());
    Emf emf;
    emf.brush(kRed).add(74, Bytes() << 0 << 0 << 0 << 0 << size << region);
    // The region is in pixels of the device, whatever the units are.
    emf.add(17, {8}).add(9, {100, 100}).add(11, {100, 100}).add(10, {-30, 0});
    // The moved window puts the units 30 pixels further right, so the blue rectangle begins at 30
    // on the device. The region stays put and leaves only its second square, 40 to 60, to be
    // painted; the red one at 0 to 20 isn't touched.
    emf.add(75, Bytes() << size << 5 << region).brush(kBlue).add(43, {0, 0, 100, 100});
    emf.add(75, {0, 5}).add(43, {50, 80, 70, 100});  // everything is visible again
    const Picture picture(emf);
    EXPECT_EQ(picture.at(50, 50), Pixel(kRed));
    EXPECT_EQ(picture.at(150, 150), kNothing);
    EXPECT_EQ(picture.at(250, 250), Pixel(kBlue));
    EXPECT_EQ(picture.at(350, 250), kNothing);
    EXPECT_EQ(picture.at(450, 450), Pixel(kBlue));
}

TEST(Emf, FillsGradients) {
    Bytes across;
    for (int32_t value : {0, 0, 0, 0, 2, 1, 0}) across << value;
    // The two corners are the upper right and the lower left, not the usual upper left and lower
    // right. Colours must follow their corner and not the order in which the corners come.
    across << 100 << 0 << uint16_t{0xFF00} << uint16_t{0} << 0;  // red at the right
    across << 0 << 100 << uint16_t{0} << uint16_t{0} << uint16_t{0xFF00} << uint16_t{0};
    across << 0 << 1;
    const Picture picture(Emf().add(118, across));
    // The shift leaves the red bits and & 31 the blue ones, at most 31 each. More than 28 is
    // nearly full, and halfway across about 15 is right.
    EXPECT_GT(picture.at(490, 20) >> 11, 28);
    EXPECT_GT(picture.at(10, 480) & 31, 28);
    EXPECT_NEAR(picture.at(250, 250) >> 11, 15, 2);

    auto number = [](float value) { return std::bit_cast<int32_t>(value); };
    const Picture turned(Emf().add(35, {0, number(1), number(-1), 0, number(100), 0}).add(118, across));
    EXPECT_GT(turned.at(20, 490) >> 11, 28) << "red below";
    EXPECT_GT(turned.at(480, 10) & 31, 28);
}

TEST(Emf, ClipsToPaths) {
    Emf emf;
    // Begins a path, draws two sides of a triangle, closes it and takes it as the clip. Its
    // corners are at pixels (50, 50), (250, 50) and (250, 250), so of (230, 100) and (100, 230)
    // only the first is inside.
    emf.add(59).add(27, {10, 10}).add(54, {50, 10}).add(54, {50, 50}).add(61).add(60).add(67, {5});
    emf.brush(kRed).add(43, {0, 0, 100, 100});
    const Picture picture(emf);
    EXPECT_EQ(picture.at(230, 100), Pixel(kRed));
    EXPECT_EQ(picture.at(100, 230), kNothing);
    EXPECT_EQ(picture.at(300, 100), kNothing);
}

TEST(Emf, CombinesClipShapes) {
    constexpr int32_t kIntersectRect = 30, kExcludeRect = 29, kSelectPath = 67, kUnite = 2;
    Emf emf;
    emf.add(59).add(43, {60, 0, 80, 100}).add(60);  // the path
    // The clip is narrowed to 0 to 20 first, and then the path from 60 to 80 is added to it. Two
    // separate strips remain, so the red at 200, between them, must be missing.
    emf.add(kIntersectRect, {0, 0, 20, 100}).add(kSelectPath, {kUnite});
    emf.brush(kRed).add(43, {0, 0, 100, 50});
    // Takes away everything below 50, where the text is going to stand. The clip must hold for
    // letters as well as for shapes.
    emf.add(kExcludeRect, {0, 50, 100, 100});
    Bytes text;  // below the red
    for (int32_t value : {0, 0, 0, 0, 2, 0, 0, 0, 60, 4, 76, 0, 0, 0, 0, 0, 0}) text << value;
    emf.add(84, text << u'H' << u'H' << u'H' << u'H');
    const Picture picture(emf);
    EXPECT_EQ(picture.at(50, 100), Pixel(kRed));
    EXPECT_EQ(picture.at(200, 100), kNothing);
    EXPECT_EQ(picture.at(350, 100), Pixel(kRed));
    EXPECT_EQ(InkIn(picture, {0, 260, kSize, kSize}).right, 0) << "no text";
}

TEST(Emf, FillsPatternsInTheColoursOfTheMoment) {
    struct Pattern {
        int32_t size;
        std::vector<int32_t> colors;
    };
    // Some programs add colours, which have no meaning here.
    for (const auto& [size, colors] : {Pattern{8, {}}, Pattern{4, {0x0000FF, 0x00FF00}}}) {
        SCOPED_TRACE(size);
        const int32_t headerSize = 40 + 4 * static_cast<int32_t>(colors.size());
        Bytes brush;
        // The bitmap begins 32 bytes into the record, after type, size and six values. Its pixels
        // follow the header and the colours, so their offset grows with the colours that are
        // added.
        brush << 1 << 2 << 32 << headerSize << 32 + headerSize << 4 * size;
        brush << 40 << size << size << int16_t{1} << int16_t{1} << 0 << 0 << 0 << 0 << 0 << 0;
        for (int32_t color : colors) brush << color;
        // The first half of the rows is set, the other half is 0. A row takes four bytes with its
        // pixels in the first: for 8 pixels that is 0xFF, for 4 it is 0xF0, the upper half of the
        // byte.
        for (int i = 0; i < size; ++i) brush << (i < size / 2 ? 0xFF00 >> size & 0xFF : 0);
        Emf emf;
        // The two colours are set after the brush has been created and selected, so it must look
        // them up when it paints and not keep those from its creation.
        emf.add(93, brush).add(37, {1}).add(24, {int32_t(kRed)}).add(25, {int32_t(kBlue)});
        emf.add(37, {int32_t(0x80000008)}).add(43, {0, 0, 100, 100});
        const Picture picture(emf);
        size_t red = 0, blue = 0;
        // Eighty rows are a multiple of both 8 and 4, so each colour gets 40 of them wherever the
        // pattern starts.
        for (int32_t y = 100; y < 180; ++y) {
            red += picture.at(103, y) == Pixel(kRed);
            blue += picture.at(103, y) == Pixel(kBlue);
        }
        EXPECT_EQ(red, 40u);
        EXPECT_EQ(blue, 40u);
    }
}

TEST(Emf, PatternsStandUprightWhicheverRowComesFirst) {
    const auto drawn = [](int32_t height, std::array<int32_t, 8> rows) {
        Bytes brush;
        brush << 1 << 2 << 32 << 40 << 72 << 32;
        brush << 40 << 8 << height << int16_t{1} << int16_t{1} << 0 << 0 << 0 << 0 << 0 << 0;
        for (const int32_t row : rows) brush << row;
        Emf emf;
        emf.add(93, brush).add(37, {1}).add(25, {int32_t(kBlue)}).add(43, {0, 0, 100, 100});
        const PixelBlockPtr pixels = Picture(emf).pixels;
        // Takes the rows as one run of pixels. The row with number kSize is never read; it only
        // marks the end.
        return std::vector(pixels->row16(0), pixels->row16(kSize));
    };
    // A negative height says that the top row comes first. The rows are therefore given in reverse
    // for it, and both must look alike. Their staircase would look different upside down.
    EXPECT_EQ(drawn(8, {1, 3, 7, 15, 31, 63, 127, 255}), drawn(-8, {255, 127, 63, 31, 15, 7, 3, 1}));
}

TEST(Emf, BlendsBitmaps) {
    Bytes dib;  // one pixel, half transparent red, multiplied by its opacity
    dib << 40 << 1 << 1 << int16_t{1} << int16_t{32} << 0 << 0 << 0 << 0 << 0 << 0 << uint32_t{0x80800000};
    // The highest byte of function says whether the pixels have opacities of their own, the one
    // below it is an opacity for the whole bitmap. The three squares use the first alone, the
    // second alone at one half, and both together.
    auto blend = [&](uint32_t function, int32_t x) {
        Bytes record;
        for (int32_t value : {0, 0, 0,   0,  x,   0, 20, 20, int32_t(function), 0, 0, 0, 0, 0, 0, 0, 0,
                              0, 0, 108, 40, 148, 4, 1,  1})
            record << value;
        return record << dib;
    };
    Emf emf;
    emf.brush(kWhite).add(43, {0, 0, 100, 100});
    emf.add(114, blend(0x01FF0000, 0)).add(114, blend(0x00800000, 40)).add(114, blend(0x01800000, 80));
    const Picture picture(emf);
    // Half red on white, and half of the dark red that it looks like without its opacity.
    EXPECT_NEAR(picture.at(50, 50) >> 11, 31, 1);
    EXPECT_NEAR(picture.at(50, 50) & 31, 15, 2);
    EXPECT_NEAR(picture.at(250, 50) >> 11, 23, 2);
    EXPECT_NEAR(picture.at(250, 50) & 31, 15, 2);
    EXPECT_NEAR(picture.at(450, 50) & 31, 23, 2) << "half of a half";
}

TEST(Metafiles, AreDrawnOntoPages) {
    Emf emf;
    emf.brush(kRed).add(43, {0, 0, 50, 100}).brush(kBlue).add(43, {50, 0, 100, 100});
    auto draw = [&](TestCanvas& page, const VxRect& rect, const ImageAttributes& attributes,
                    EngineBitmap& bitmap) {
        // A new stream for each drawing, so that it starts at the first record again.
        CMemStream stream(emf.bytes.data);
        DrawMetafileFromStream(stream, {.painter = &page.painter, .rect = rect}, attributes, bitmap);
    };
    TestCanvas page(100, 100);
    // Selected before the drawing to show that the metafile leaves the page's own pen in force.
    // selectPen returns the pen from before, which is checked after the first drawing.
    RasterPen pen(kPenDot, 3, kGreen);
    page.painter.selectPen(&pen);
    EngineBitmap bitmap;
    // The rectangle begins 40 pixels left of the page and is 100 wide, so the border between red
    // and blue falls on x = 10.
    draw(page, {-40, 20, 60, 80}, {}, bitmap);
    EXPECT_EQ(page.at(5, 50), Pixel(kRed));
    EXPECT_EQ(page.at(15, 50), Pixel(kBlue));
    EXPECT_EQ(page.at(5, 10), Pixel(kWhite));
    EXPECT_EQ(page.painter.selectPen(&pen), &pen);

    // Only its right half is to be seen, and only in the clip rectangle.
    TestCanvas cropped(100, 100);
    cropped.painter.setClipRect({0, 0, 50, 100});
    // Cropped to its right half, the picture is blue across the whole rectangle, from 20 on. At 60
    // the page stays white because the clip ends at 50.
    draw(cropped, {20, 20, 80, 80}, {.crop = {.left = 0.5}}, bitmap);
    EXPECT_EQ(cropped.at(22, 50), Pixel(kBlue));
    EXPECT_EQ(cropped.at(60, 50), Pixel(kWhite));

    TestCanvas untouched(100, 100);
    // renderAlone must keep the drawing off the page, and the second rectangle lies wholly beside
    // it. Either way the page has to equal one that was never drawn on.
    draw(untouched, {20, 20, 80, 80}, {.renderAlone = true}, bitmap);
    draw(untouched, {200, 20, 280, 80}, {}, bitmap);
    EXPECT_EQ(untouched.pixels(), TestCanvas(100, 100).pixels());
}

TEST(Metafiles, StaySharpWhenTheyAreEnlarged) {
    // 1588 units of 0.1 millimetres are 158.8 millimetres, or 600 pixels at 96 to the inch. It is
    // then shown four times as wide.
    constexpr int32_t kUnits = 1588, kOwnSide = 600, kSide = 4 * kOwnSide;
    Emf emf(kUnits, kUnits);
    emf.brush(kRed).add(43, {0, 0, kUnits, kUnits}).brush(kBlue).add(43, {1000, 0, kUnits, kUnits});
    EngineBitmap picture;
    picture.setSourceRecord({.data = SharedBytes::borrowed(emf.bytes.data)});
    const auto blurredPixels = [&](const DrawingState& state, const ImageAttributes& look) {
        TestCanvas page(kSide, 10);
        page.painter.state = state;
        EXPECT_TRUE(DrawPagePicture(page.painter, picture, {0, -kOwnSide, kSide, kOwnSide}, look));
        int32_t red = 0, blue = 0;
        for (int32_t x = 0; x < kSide; ++x) {
            red += page.at(x, 5) == Pixel(kRed);
            blue += page.at(x, 5) == Pixel(kBlue);
        }
        // Both colours have to be there. A page in only one of them would have no blurred pixels
        // either and would pass.
        EXPECT_GT(std::min(red, blue), 100);
        // What is neither pure red nor pure blue is a mixture at the border between them. A
        // picture decoded at 600 pixels and enlarged afterwards would have more such pixels than
        // are allowed below.
        return kSide - red - blue;
    };
    EXPECT_LE(blurredPixels({}, {}), 1);
    EXPECT_LE(blurredPixels({}, {.crop = {.left = 0.5}}), 1);
    EXPECT_LE(blurredPixels({.flip = FlipMode::horizontal}, {}), 2);
}

TEST(Metafiles, LookAlikeWhereverTheRepaintedPartOfThePageBegins) {
    constexpr int32_t kNoBrush = static_cast<int32_t>(0x80000005);
    Emf emf;
    // Without a brush only the outlines are left. 100 units go onto 80 pixels, so lines may fall
    // between two pixels, and rounding them must not depend on where the painting begins.
    emf.add(37, {kNoBrush}).add(43, {0, 0, 90, 90}).add(43, {20, 20, 70, 50});
    auto draw = [&](TestCanvas& page, VxPoint corner) {
        CMemStream stream(emf.bytes.data);
        EngineBitmap bitmap;
        // Moves the picture against the corner, so that a small canvas shows the part of the page
        // that begins there. For the corner (0, 30) the top is at 10 - 30 = -20.
        const VxRect place(10 - corner.x, 10 - corner.y, 90 - corner.x, 90 - corner.y);
        DrawMetafileFromStream(stream, {.painter = &page.painter, .rect = place}, {}, bitmap);
    };
    TestCanvas whole(100, 100);
    draw(whole, {0, 0});
    // Strips of two rows or two columns start at each edge from 0 to 89, and their first row or
    // column must match the same one of the whole page.
    for (int32_t edge = 0; edge < 90; ++edge) {
        TestCanvas below(100, 2), beside(2, 100);
        draw(below, {0, edge});
        draw(beside, {edge, 0});
        for (int32_t i = 0; i < 100; ++i) {
            ASSERT_EQ(below.at(i, 0), whole.at(i, edge)) << i << " " << edge;
            ASSERT_EQ(beside.at(0, i), whole.at(edge, i)) << edge << " " << i;
        }
    }
}

TEST(Metafiles, ShowWhatComesBeforeTheDamage) {
    Wmf wmf;
    wmf.window(kSize, kSize).pen(5).brush(kRed).select(0).select(1).rect(10, 10, 30, 30);
    const size_t wholeRect = wmf.bytes.data.size();
    // These records claim more than they hold: -1 points, five polygons with two counts, 900
    // letters that aren't there, and a bitmap that ends after three words. Their own sizes are
    // right, so the next record can still be found.
    wmf.add(0x324, {-1, 3, 4}).add(0x538, {5, 9, 9}).add(0xA32, {1, 1, 900, 6}).add(0xB41, {0x20, 0xCC, 1});
    wmf.rect(40, 10, 60, 30);
    EXPECT_EQ(Picture(wmf).at(50, 20), Pixel(kRed)) << "records that lie are left out";

    const std::vector<uint8_t> whole = wmf.bytes.data;
    // Cuts the file at growing lengths, from the bare header on. The odd step also cuts in the
    // middle of words. The square shows as soon as its record is complete, at wholeRect, however
    // the rest is damaged.
    for (size_t size = 18; size < whole.size(); size += 3) {
        wmf.bytes.data.assign(whole.begin(), whole.begin() + ptrdiff_t(size));
        EXPECT_EQ(Picture(wmf).at(20, 20), size < wholeRect ? kNothing : Pixel(kRed)) << size;
    }
}

TEST(Emf, IsNotMisledByItsNumbers) {
    constexpr int32_t kHuge = INT32_MAX;
    Bytes font, text;
    font << 1 << kHuge << 0 << 0 << 0 << 400;
    for (int i = 0; i < 80; ++i) font << uint8_t{0};
    for (int32_t value : {0, 0, 0, 0, 2, 0, 0, 10, 10, 4, 76, 0, 0, 0, 0, 0, 0}) text << value;
    text << u'W' << u'W' << u'W' << u'W';

    Emf emf;
    emf.add(82, font).add(37, {1}).add(84, text);
    // The right edge is 0 so that the width, right minus left, is exactly INT32_MAX. With a right
    // edge of 1 the subtraction in stretch() would overflow.
    emf.stretch({-kHuge, 0, 0, 10}, {1, 1}, 4, Bytes() << 0);
    // Each of these would take a second.
    for (int i = 0; i < 300; ++i) emf.stretch({0, 0, 100, 100}, {1 << 28, 1}, 4, Bytes() << 0);
    // The size of the pixels is given as -1. It covers pixels 250 to 500, where red is expected
    // after all the records before it.
    emf.stretch({50, 50, 100, 100}, {1, 1}, -1, Bytes() << 0);
    EXPECT_EQ(Picture(emf).at(400, 400), Pixel(kRed));
}

}  // namespace
}  // namespace kx

/*
 * Draws shapes, their shadows and text effects onto small canvases and compares chosen pixels with
 * the colors expected there. Most drawing tests take a shape from Shape(), whose box is 1500 twips
 * wide and high, and draw it at kPlace, where 15 twips make a pixel and the box covers pixels 20
 * to 120. Expected colors go through Pixel(), as the canvas holds 16 bits per pixel. Shadows are
 * drawn by DrawShapeShadow or drawShadowStyle, apart from the shape itself, and several tests hold
 * both to the same result. The last tests turn to shape types, memo shapes that are written and
 * read again, and the points of outlines.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <string_view>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/image/bitmap/picture_source.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"
#include "engine/shape/geometry/shade.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/geometry/shape_path.h"
#include "engine/shape/geometry/shape_shadow.h"
#include "engine/shape/text_effect/text_outline.h"
#include "engine/viewer/memo/memo_shape.h"
#include "tests/paint/canvas.h"

namespace kx {
namespace {

// Twips for a box of 100 x 100 pixels.
constexpr VxRect kBox(0, 0, 1500, 1500);
// Leaves a margin of 20 pixels on a page of 140, so that lines and shadows beyond the box can be
// seen.
constexpr VxRect kPixels(20, 20, 120, 120);
// At 96 dpi and a zoom of 100, 1500 twips are 1500 * 96 / 1440 = 100 pixels, which is the width of
// kPixels.
constexpr ShapePlace kPlace{kPixels, 96, 100};
// The lowest byte is red, so 0x0080FF has red 255, green 128 and blue 0.
constexpr uint32_t kOrange = 0x0080FF, kGrey = 0x808080;

// A color of kNoColor leaves out the fill or the line. The line is 30 twips wide, which is 2
// pixels at kPlace; tests that need another width set it afterwards.
ShapeItem Shape(int32_t type, uint32_t fill = kNoColor, uint32_t line = kNoColor) {
    ShapeItem shape(type);
    shape.setBox(kBox);
    shape.fill = {.type = fill == kNoColor ? ShapeFill::Type::none : ShapeFill::Type::solid, .color = fill};
    if (line != kNoColor) shape.line = {.style = kPenSolid, .kind = 1, .color = line, .width = 30};
    return shape;
}

// Rounds an expected color as the canvas does. Without this, a color whose low bits are lost in 16
// bits would not compare equal.
uint16_t Pixel(uint32_t color) { return ColorToRgb565(color); }

TEST(ShapeDraw, ShadesTheFacesOfSolids) {
    const ShapeItem cube = Shape(16, kOrange);
    TestCanvas page(140, 140);
    DrawShape(page.painter, cube, kPlace);
    // The three points lie on the front, the top and the side of the cube. The front keeps its
    // color, the top is scaled to 107 percent and the side to 80.
    EXPECT_EQ(page.at(60, 90), Pixel(kOrange));
    EXPECT_EQ(page.at(80, 30), Pixel(scaleValueUp(kOrange, 107)));
    EXPECT_EQ(page.at(110, 70), Pixel(scaleValueUp(kOrange, 80)));

    ShapeItem fading = cube;
    fading.fill.type = ShapeFill::Type::gradient;
    fading.fill.backColor = kBlack;
    fading.fill.gradientType = fading.fill.gradientVariant = 1;
    DrawShape(page.painter, fading, kPlace);
    // Red has the highest bits of a pixel, so for orange fading to black a greater number is a
    // brighter one. Front and side must both get darker downwards.
    for (const int32_t x : {60, 110}) EXPECT_GT(page.at(x, 60), page.at(x, 90)) << x;

    ShapeItem striped = cube;
    striped.fill.type = ShapeFill::Type::pattern;
    striped.fill.pattern = 16;  // horizontal lines
    striped.fill.backColor = kGrey;
    DrawShape(page.painter, striped, kPlace);
    // The set must hold exactly two colors, the shaded line color and the shaded back color. An
    // unshaded stripe on the side would add a third.
    std::set<uint16_t> colorsOfSide;
    for (int32_t y = 60; y < 76; ++y) colorsOfSide.insert(page.at(110, y));
    EXPECT_EQ(colorsOfSide, (std::set{Pixel(scaleValueUp(kOrange, 80)), Pixel(scaleValueUp(kGrey, 80))}));

    const ShapeItem black = Shape(16, kBlack);
    DrawShape(page.painter, black, kPlace);
    // Scaling black would leave it black, so the top has to be lightened in another way to stand
    // out: 0x33 is a fifth of 255. The side stays black.
    EXPECT_EQ(page.at(80, 30), Pixel(0x333333));
    EXPECT_EQ(page.at(110, 70), Pixel(kBlack));
}

// A box without height or width, or a bar thinner than a pixel, must still leave a mark.
TEST(ShapeDraw, ThinBarsAreSeen) {
    TestCanvas page(140, 140);
    // Top equals bottom in this box, and left equals right in the next one.
    DrawShape(page.painter, Shape(1, kOrange), {{20, 50, 120, 50}, 96, 100});
    DrawShape(page.painter, Shape(1, kOrange), {{70, 60, 70, 120}, 96, 100});
    EXPECT_EQ(page.at(60, 50), Pixel(kOrange));
    EXPECT_EQ(page.at(70, 90), Pixel(kOrange));

    auto bars = std::make_shared<ShapeDefinition>();
    ShapeDefinition::Path& path = bars->paths.emplace_back();
    // Gives 13 bars, at 100, 203 and so on up to 1336. Each is 5 units high, a third of a pixel,
    // and they lie almost 7 pixels apart, so they fall on pixel rows at varying fractions.
    for (int32_t y = 100; y < 1400; y += 103) {
        // One move and three lines take four points, hence the eight operands below.
        path.commands.insert(path.commands.end(), {'M', 'L', 'L', 'L', 'Z'});
        path.operands.insert(path.operands.end(), {0, y, 1500, y, 1500, y + 5, 0, y + 5});
    }
    ShapeItem grid = Shape(100, kBlack);
    grid.geometry.setCustom(bars);
    TestCanvas sheet(140, 140);
    DrawShape(sheet.painter, grid, kPlace);
    // Counts the steps from white to another color down one column. A bar that vanished, or two
    // that ran together, would lower the count.
    int32_t seen = 0;
    for (int32_t y = 20; y < 120; ++y)
        seen += sheet.at(60, y) != Pixel(kWhite) && sheet.at(60, y - 1) == Pixel(kWhite);
    EXPECT_EQ(seen, 13);
}

// Where a shape has arcs, its straight edges must still fall on whole pixels. Three heights are
// tried because an edge may come to lie between pixels at one of them and not at another.
TEST(ShapeDraw, StraightEdgesBesideArcsAreSharp) {
    constexpr int32_t kRoundRectangle = 2, kTerminator = 116;
    for (const int32_t type : {kRoundRectangle, kTerminator}) {
        ShapeItem shape = Shape(type, kNoColor, kBlack);
        shape.line.width = 15;
        for (const int32_t bottom : {61, 62, 63}) {
            TestCanvas page(140, 140);
            DrawShape(page.painter, shape, {{20, 20, 113, bottom}, 96, 100});
            // Column 70 crosses the straight top and bottom edges. A line of 15 twips is one
            // pixel, so two black pixels are expected; an edge smeared over two rows would show up
            // as grey.
            int32_t black = 0, grey = 0;
            for (int32_t y = 0; y < 140; ++y) {
                black += page.at(70, y) == Pixel(kBlack);
                grey += page.at(70, y) != Pixel(kBlack) && page.at(70, y) != Pixel(kWhite);
            }
            EXPECT_EQ(std::pair(black, grey), std::pair(2, 0)) << type << " down to " << bottom;
        }
    }
}

// A line of 180 twips is 12 pixels wide, from 6 before the edge to 6 after it. Drawn as two lines,
// it is white in the middle and black 5 pixels to either side.
TEST(ShapeDraw, OutlinesSomeShapesWithParallelLines) {
    for (const int32_t type : {1, 3, 20, 32}) {
        ShapeItem shape = Shape(type, kNoColor, kBlack);
        shape.line.width = 180;
        shape.line.kind = static_cast<uint8_t>(LineKind::twice);
        TestCanvas page(140, 140);
        DrawShape(page.painter, shape, kPlace);
        // Types 1 and 3 are probed on their left edge at 20, 70. Types 20 and 32 run through the
        // middle of the box instead, so they are probed at 70, 70.
        const int32_t x = type >= 20 ? 70 : 20, y = 70;
        EXPECT_EQ(page.at(x, y), Pixel(kWhite)) << type;
        EXPECT_EQ(page.at(x - 5, y), Pixel(kBlack)) << type;
        EXPECT_EQ(page.at(x + 5, y), Pixel(kBlack)) << type;
    }
}

// Going to hue, saturation and value and back must not change a color, even for grey and black,
// which have no hue of their own.
TEST(ShapeDraw, ScalesColors) {
    for (uint32_t color : {0x0080FFu, 0x123456u, 0xFF00FFu, 0x40FF40u, 0x777777u, 0u})
        EXPECT_EQ(hsvToRgb(rgbToHsv(color)), color) << std::hex << color;
    EXPECT_EQ(rgbToHsv(0x0000FF), (Hsv{0, 255, 255}));
    EXPECT_EQ(rgbToHsv(0xFF0000), (Hsv{240, 255, 255}));
    // What is as bright as it can be gets paler.
    const Hsv before = rgbToHsv(0xFF8040), after = rgbToHsv(scaleValueUp(0xFF8040, 113));
    EXPECT_EQ(after.value, 255);
    EXPECT_NEAR(after.saturation, before.saturation - 33, 1);
}

// Draws the types from 136 to 175 in a grid of 8 by 5 cells and measures the ink of each. Form 9,
// for example, is in the second column and row, with its box from 230, 130 to 430, 230.
TEST(ShapeDraw, EachTextEffectFillsItsBoxAndNoMore) {
    TestCanvas sheet(8 * 220, 5 * 120);
    for (int32_t form = 0; form < 40; ++form) {
        ShapeItem shape = Shape(136 + form, kOrange);
        // The last form in each row of the grid gets two lines of text, the others one.
        shape.textEffect = {
            .text = form % 8 == 7 ? u"HELLO\r\nTEXT" : u"HELLO TEXT", .faceName = u"Arial", .alignment = 2};
        const VxRect box(form % 8 * 220 + 10, form / 8 * 120 + 10, form % 8 * 220 + 210,
                         form / 8 * 120 + 110);
        DrawShape(sheet.painter, shape, {box, 96, 100}, {});
        // If nothing is drawn, least stays at 9999 and the checks below fail, so an empty cell
        // can't pass.
        VxPoint least(9999, 9999), most;
        // The scan goes 10 pixels beyond the box, up to where the next cell begins, so ink outside
        // the box is found too.
        for (int32_t y = box.top - 10; y < box.bottom + 10; ++y) {
            for (int32_t x = box.left - 10; x < box.right + 10; ++x) {
                if (sheet.at(x, y) == 0xFFFF) continue;
                least = {std::min(least.x, x), std::min(least.y, y)};
                most = {std::max(most.x, x), std::max(most.y, y)};
            }
        }
        // Right and bottom are exclusive, so a text that fills its box exactly is off by -1 there,
        // which the tolerance of 2 allows.
        for (int32_t off : {least.x - box.left, least.y - box.top, most.x - box.right, most.y - box.bottom}) {
            EXPECT_LE(std::abs(off), 2) << form;
        }
    }
}

// A combining mark must make the outline taller but leave its width within a fiftieth. A mark set
// after its letter, as if it were a letter itself, would widen it.
TEST(ShapeDraw, VowelSignsOfTextEffectsStandOnTheirLetters) {
    const auto sizeOf = [](const char16_t* text) { return buildOutline({.text = text}).size; };
    for (const auto& [letter, marked] :
         {std::pair(u"ב", u"ב\u05B8"), {u"س", u"س\u064E"}, {u"ก", u"ก\u0E34"}, {u"m", u"m\u0302"}}) {
        EXPECT_NEAR(sizeOf(marked).x, sizeOf(letter).x, sizeOf(letter).x / 50);
        EXPECT_GT(sizeOf(marked).y, sizeOf(letter).y);
    }
}

// Whatever is drawn, and even if its picture can't be read, the painter must come back with the
// pen, brush, bounds and state that the caller gave it.
TEST(ShapeDraw, LeavesThePainterAsItWas) {
    // Begins with the signature of a PNG but has no chunks, so it passes for a picture until it is
    // decoded. The bytes are borrowed, which is fine for a literal, as it lives as long as the
    // program.
    constexpr std::string_view kNoPicture = "\x89PNG\r\n\x1a\nand then nothing";
    EngineBitmap broken;
    broken.setSourceBuffer(SharedBytes::borrowed(AsBytes(kNoPicture)));

    TestCanvas page(140, 140);
    RasterPen pen(kPenDot, 7, kRed);
    RasterBrush brush(kBlue);
    page.painter.selectPen(&pen);
    page.painter.selectBrush(&brush);
    page.painter.setFillBounds(1, 2, 3, 4);
    // Unusual values, so that a reset to defaults is noticed as well as a value left over from
    // drawing. The fill rule is left alone, and its default is expected back.
    page.painter.state = {.opacity = 77, .rotation = 12, .flip = FlipMode::vertical};

    // Tries 6 types with 6 fills and 5 shadows, 180 shapes in all, on one painter. A change that
    // one of them leaves behind would also reach those after it.
    for (const int32_t type : {1, 20, 75, 96, 140, 202})
        for (uint16_t fill = 0; fill <= 5; ++fill)
            for (const uint8_t shadow : {0, 1, 2, 3, 6}) {
                ShapeItem shape = Shape(type, kOrange, kBlack);
                shape.fill.type = ShapeFill::Type{fill};
                shape.rotation = 30;
                shape.textEffect.text = u"Wave";
                shape.shadow = {.type = ShapeShadowFormat::Type{shadow}, .style = 11};
                const ShapePictures pictures{&broken, &broken};
                DrawShapeShadow(page.painter, shape, kPlace, pictures);
                drawShadowStyle(page.painter, shape, kPlace);
                DrawShape(page.painter, shape, kPlace, pictures);

                const DrawingState& state = page.painter.state;
                EXPECT_EQ(state.opacity, 77);
                EXPECT_EQ(state.rotation, 12);
                EXPECT_EQ(state.flip, FlipMode::vertical);
                EXPECT_EQ(state.fillRule, FillRule::evenOdd);
                EXPECT_EQ(page.painter.fillBounds(), VxRect(1, 2, 3, 4));
                // Selecting returns what was selected before, so this checks the pen and the brush
                // and at the same time leaves them in place for the next round.
                EXPECT_EQ(page.painter.selectPen(&pen), &pen);
                EXPECT_EQ(page.painter.selectBrush(&brush), &brush);
                EXPECT_FALSE(page.painter.isPathOpen());
            }
}

// It is read when it is first drawn.
class StoredPicture : public PictureSource {
public:
    // Encodes the picture at once, so later changes to its pixels don't reach the stored bytes.
    explicit StoredPicture(const EngineBitmap& picture) : m_bytes(picture.encodeToBuffer(kFormatBmp)) {}
    bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool) override {
        return target.decodeMemory(m_bytes.span(), options);
    }
    SharedBytes getData() override { return m_bytes; }

private:
    SharedBytes m_bytes;
};

TEST(ShapeDraw, TilesTexturesAtTheirOwnSizeUnlessToldOtherwise) {
    EngineBitmap tile;
    // The left half of the tile becomes blue and the right half red, so a pixel tells which part
    // of a tile lies there and whether it is mirrored.
    tile.create(10, 10);
    tile.fill(kRed);
    for (int32_t x = 0; x < 5; ++x)
        for (int32_t y = 0; y < 10; ++y) tile.pixels()->row16(y)[x] = Pixel(kBlue);

    ShapeItem shape = Shape(1);
    shape.fill.type = ShapeFill::Type::texture;
    shape.fill.picture.tiles.emplace();
    // Declared before the bitmap that points to it, so it is destroyed after it.
    StoredPicture source(tile);
    EngineBitmap unread;
    unread.setSourceStream(&source);
    TestCanvas page(140, 140);
    // The unread picture comes first and must be tiled as the one in memory is, although its size
    // isn't known until it is decoded.
    for (EngineBitmap* picture : {&unread, &tile}) {
        // The box stays as it is while the zoom is 200, so a tile covers 20 pixels: blue from 20
        // to 30, red from 30 to 40.
        DrawShape(page.painter, shape, {kPixels, 96, 200}, {.fill = picture});
        // Samples the middle of each half, where smoothing between the colors matters least. The
        // lowest 5 bits are blue, and more than 15 of 31 counts as blue.
        for (int32_t x = 20; x < 120; x += 10)
            EXPECT_EQ((page.at(x + 5, 60) & 0x1F) > 15, (x - 20) % 20 == 0) << x;
    }

    // Twice as wide, and one of them 5 pixels to the right of the middle.
    shape.fill.picture.tiles = {.scaleX = 2, .alignX = 0.5, .offset = {75, 0}};
    // A tile is now 20 pixels wide. Centered on 70 it would begin at 60, and 75 twips move it to
    // 65, so 70 is blue while 60 and 80 are red.
    DrawShape(page.painter, shape, kPlace, {.fill = &tile});
    for (int32_t x = 20; x < 120; x += 10) EXPECT_EQ(page.at(x, 60), Pixel(x % 20 == 10 ? kBlue : kRed)) << x;

    shape.fill.picture.tiles = {.mirrorsColumns = true};
    DrawShape(page.painter, shape, kPlace, {.fill = &tile});
    // The second tile is turned round: its left half is red, so 32 is red where a plain repeat
    // would be blue. The third, at 42, is blue again.
    for (int32_t x = 22; x < 120; x += 10) EXPECT_EQ(page.at(x, 60), Pixel(x % 20 == 2 ? kBlue : kRed)) << x;

    // Without tiles the picture is stretched over the box, so blue ends and red begins at 70.
    shape.fill.picture.tiles.reset();
    DrawShape(page.painter, shape, kPlace, {.fill = &tile});
    EXPECT_EQ(page.at(60, 60), Pixel(kBlue));
    EXPECT_EQ(page.at(80, 60), Pixel(kRed));
}

// The faces of a cube overlap or meet within its shadow. At half opacity, faces shaded one by one
// would show darker or lighter strips, so a whole row must have one shade.
TEST(ShapeShadow, IsOneSilhouette) {
    ShapeItem cube = Shape(16, kOrange);
    cube.shadow = {
        .type = ShapeShadowFormat::Type::offset, .color = kGrey, .opacity = 128, .offset = {150, 150}};
    // The plus turns each lambda into a plain function pointer. Two lambdas have different types,
    // and the list needs a single one.
    for (auto* draw :
         {+[](RasterPainter&painter, const ShapeItem&shape) { DrawShapeShadow(painter, shape, kPlace); },
          +[](RasterPainter&painter, const ShapeItem&shape) { drawShadowStyle(painter, shape, kPlace); }}) {
        TestCanvas page(140, 140);
        draw(page.painter, cube);
        EXPECT_EQ(page.at(25, 80), Pixel(kWhite));  // it begins 10 pixels further
        const uint16_t shade = page.at(60, 100);
        EXPECT_NE(shade, Pixel(kWhite));
        for (int32_t x = 60; x < 128; ++x) EXPECT_EQ(page.at(x, 70), shade) << x;
    }
}

TEST(ShapeShadow, IsThatOfTheWholeLineAndOfWhatIsSeenOfAPicture) {
    ShapeItem framed = Shape(1, kOrange, kBlack);
    framed.line.width = 300;
    framed.shadow = {.type = ShapeShadowFormat::Type::offset, .color = kGrey, .offset = {75, 75}};
    TestCanvas page(140, 140);
    DrawShapeShadow(page.painter, framed, kPlace);
    // The line is 20 pixels wide, so it reaches 10 beyond the box, to 130. With an offset of 75
    // twips, or 5 pixels, the shadow ends at 135, between the two probes.
    EXPECT_EQ(page.at(133, 60), Pixel(kGrey));  // 5 pixels beyond the line
    EXPECT_EQ(page.at(137, 60), Pixel(kWhite));

    // A picture whose left half is seen, and turned so that this is the upper one.
    EngineBitmap picture;
    picture.create(10, 10);
    const PixelBlockPtr mask = DibCreateMask(10, 10, MaskFill::transparent);
    // A mask value of 255 makes a pixel seen, so this opens the left 5 columns of each row.
    for (int32_t y = 0; y < 10; ++y) std::fill_n(mask->row(y), 5, 255);
    picture.setMask(mask);
    for (const int32_t blur : {0, 90}) {
        ShapeItem frame = Shape(kPictureFrameType);
        frame.rotation = 90;
        frame.shadow = {.type = ShapeShadowFormat::Type::offset, .color = kGrey, .blur = blur};
        TestCanvas turned(140, 140);
        DrawShapeShadow(turned.painter, frame, kPlace, {.frame = &picture});
        // After a quarter turn clockwise the left half is on top, so the shadow is expected above
        // the middle and not below it.
        EXPECT_EQ(turned.at(100, 40), Pixel(kGrey)) << blur;
        EXPECT_EQ(turned.at(40, 100), Pixel(kWhite)) << blur;
        // This row is 2 pixels above the frame. It is touched if the edge is blurred by 90 twips,
        // which is 6 pixels, and stays white if it is sharp.
        EXPECT_EQ(turned.at(60, 18) == Pixel(kWhite), blur == 0);
    }
}

// The origin is the middle of the bottom edge, at 70, 120, and stays put under each scale. With
// 1.2 and 1.1 the shadow covers 10 to 130 across and 10 to 120 down, so 12, 60 is shaded and 8, 60
// is free.
TEST(ShapeShadow, MayBeLargerThanItsShapeOrLean) {
    struct Case {
        std::array<double, 4> scale;
        std::vector<VxPoint> shaded, free;
    };
    // The third number moves a point sideways by its height. In the second case, y = 40 is 80
    // above the ground, and -0.2 * -80 moves it 16 to the right, to 36 through 136. In the third
    // case -0.1 also turns the shadow over, so it lies below the ground, from 120 to 130.
    const Case cases[] = {
        {{1.2, 0, 0, 1.1}, {{12, 60}, {127, 60}, {60, 12}}, {{8, 60}, {60, 8}, {60, 122}}},
        {{1, 0, -0.2, 1}, {{130, 40}, {22, 117}}, {{130, 110}, {22, 40}}},
        {{1, 0, -0.2, -0.1}, {{60, 125}, {130, 128}}, {{60, 60}, {60, 135}}},
    };
    ShapeItem shape = Shape(1, kOrange);
    for (const auto& [scale, shaded, free] : cases) {
        shape.shadow = {.type = ShapeShadowFormat::Type::offset,
                        .color = kGrey,
                        .origin = {0, ToShadowFactor(0.5)}};  // they stand on the same ground
        // The factors are stored as whole numbers, so the plain ones of the table are converted
        // first.
        std::ranges::transform(scale, shape.shadow.scale.begin(), ToShadowFactor);
        for (auto* draw :
             {+[](RasterPainter&painter, const ShapeItem&shape) { DrawShapeShadow(painter, shape, kPlace); },
              +[](RasterPainter&painter, const ShapeItem&shape) { drawShadowStyle(painter, shape, kPlace); }}) {
            TestCanvas page(140, 140);
            draw(page.painter, shape);
            for (const VxPoint point : shaded) EXPECT_EQ(page.at(point.x, point.y), Pixel(kGrey)) << point.x;
            for (const VxPoint point : free) EXPECT_EQ(page.at(point.x, point.y), Pixel(kWhite)) << point.x;
        }
    }
}

TEST(ShapeShadow, SoftEdgesFollowTheWholeOutline) {
    constexpr int32_t kCross = 11;
    ShapeItem cross = Shape(kCross, kOrange);
    cross.shadow = {.type = ShapeShadowFormat::Type::offset, .color = kGrey, .blur = 300};
    for (auto* draw :
         {+[](RasterPainter&painter, const ShapeItem&shape) { DrawShapeShadow(painter, shape, kPlace); },
          +[](RasterPainter&painter, const ShapeItem&shape) { drawShadowStyle(painter, shape, kPlace); }}) {
        TestCanvas page(140, 140), part(140, 140);
        draw(page.painter, cross);
        // The first point is 4 pixels above the box, beyond the end of an arm, and the second is
        // beside that arm. Both must be equally soft, to within one step of the 5 red bits, so the
        // blur has to follow the outline and not the box.
        const uint16_t beyondArm = page.at(70, 16), besideArm = page.at(41, 28);
        EXPECT_NE(beyondArm, Pixel(kWhite));
        EXPECT_LE(std::abs((beyondArm >> 11) - (besideArm >> 11)), 1);
        EXPECT_EQ(page.at(70, 70), Pixel(kGrey));
        // A notch of the cross stays clear even though it is inside the box.
        EXPECT_EQ(page.at(30, 30), Pixel(kWhite));

        // A clip may limit what is painted but not what is blurred. Inside it the shade must equal
        // that of the full drawing, and the point at 41 lies outside it.
        part.painter.setClipRect({50, 10, 90, 60});
        draw(part.painter, cross);
        EXPECT_EQ(part.at(70, 16), beyondArm);
        EXPECT_EQ(part.at(41, 28), Pixel(kWhite));
    }
}

TEST(ShapeShadow, SoftOnesOfArrowsAreWhole) {
    constexpr int32_t kLine = 20;
    ShapeItem arrow = Shape(kLine, kNoColor, kBlack);
    // The box has no height, so the room for the blurred shadow must come from the line and its
    // arrowhead.
    arrow.setBox({0, 0, 1500, 0});
    arrow.line.width = 150;
    arrow.line.end = {ArrowheadType::triangle, 9};
    arrow.shadow = {.type = ShapeShadowFormat::Type::offset, .color = kGrey, .blur = 60};
    TestCanvas page(140, 140);
    DrawShapeShadow(page.painter, arrow, {{20, 60, 120, 60}, kPlace.dpi, kPlace.zoom});
    // The line is 10 pixels thick and reaches 5 above y = 60. This point is 16 above, so it
    // belongs to the arrowhead, which would be cut off if room were made for the line alone.
    EXPECT_EQ(page.at(78, 44), Pixel(kGrey));
}

// Each case names one pixel and its color after the shadow and then the red shape are drawn. A
// double shadow of 5 and 15 pixels is grey up to 125 and pale up to 135. An embossed one is light
// at the upper left and dark at the lower right.
TEST(ShapeShadow, FallsAsItsStyleSays) {
    struct Case {
        ShapeShadowFormat shadow;
        VxPoint place;
        uint32_t color;
    };
    using Type = ShapeShadowFormat::Type;
    constexpr int32_t kWhole = 163840;  // a factor of 1
    // With style 14 an offset of 25400 isn't in twips, which would put the shadow far off the
    // page; it must still touch 121, 121. The last case has an offset and a color, yet its type
    // draws nothing.
    for (const auto& [shadow, place, color] : std::initializer_list<Case>{
             {{.type = Type::offset, .color = kGrey, .offset = {150, 0}}, {125, 60}, kGrey},
             {{.type = Type::offset, .style = 14, .color = kGrey, .offset = {25400, 25400}},
              {121, 121},
              kGrey},
             {{.type = Type::twice, .color = kGrey, .offset = {75, 0}, .offset2 = {225, 0}},
              {123, 60},
              kGrey},
             {{.type = Type::twice, .color = kGrey, .offset = {75, 0}, .offset2 = {225, 0}},
              {130, 60},
              0xF2F2F2},
             {{.type = Type::embossed, .offset = {75, 75}}, {17, 60}, 0x6666FF},
             {{.type = Type::embossed, .offset = {75, 75}}, {122, 60}, 0x000099},
             // Half as high, on the same ground, and leaning to the right.
             {{.type = Type::distorted,
             .style = 3,
             .color = kGrey,
             .scale = {kWhole, 0, -kWhole, kWhole / 2},
             .origin = {0, kWhole / 2}},
              {135, 80},
              kGrey},
             {{.type = Type{4}, .color = kGrey, .offset = {150, 0}}, {125, 60}, kWhite},
         }) {
        ShapeItem shape = Shape(1, kRed);
        shape.shadow = shadow;
        // The page is wider than usual because the leaning shadow reaches beyond 140: at y = 80 it
        // covers 100 to 200.
        TestCanvas page(180, 140);
        drawShadowStyle(page.painter, shape, kPlace);
        DrawShape(page.painter, shape, kPlace);
        EXPECT_EQ(page.at(place.x, place.y), Pixel(color)) << place.x << ", " << place.y;
        EXPECT_EQ(page.at(60, 60), Pixel(kRed));
    }
}

// Covers both ends of the text effects, 136 and 175, and their neighbor 176. Types such as 0 and
// 100 are shapes without a preset, while -1, 203 and 329 are no shapes at all, and for those
// getGeometry must return null.
TEST(ShapeItem, KnowsItsTypes) {
    struct Case {
        int32_t type;
        bool isShape, hasPreset, isText, isLine;
    };
    for (const Case& c : std::initializer_list<Case>{{0, true, false, false, false},
                                                     {1, true, true, false, false},
                                                     {20, true, true, false, true},
                                                     {40, true, true, false, true},
                                                     {100, true, false, false, false},
                                                     {136, true, false, true, false},
                                                     {175, true, false, true, false},
                                                     {176, true, true, false, false},
                                                     {203, false, false, false, false},
                                                     {206, true, false, false, false},
                                                     {212, true, false, false, false},
                                                     {329, false, false, false, false},
                                                     {401, true, true, false, false},
                                                     {-1, false, false, false, false}}) {
        EXPECT_EQ(IsShapeType(c.type), c.isShape) << c.type;
        EXPECT_EQ(hasPresetGeometry(c.type), c.hasPreset) << c.type;
        EXPECT_EQ(IsTextEffectShapeType(c.type), c.isText) << c.type;
        EXPECT_EQ(IsLineType(c.type), c.isLine) << c.type;
        MemoShape shape;
        shape.m_nShapeType = static_cast<int16_t>(c.type);
        EXPECT_EQ(shape.getGeometry(false) != nullptr, c.isShape) << c.type;
    }
}

// A shape with many kinds of attributes at once, so that a record that drops or mixes up one of
// them is noticed. The last two numbers of m_Rect are a width and a height: the box becomes 100,
// 200, 1600, 1700.
MemoShape SomeShape() {
    MemoShape shape;
    shape.m_nShapeType = 5;
    shape.m_Rect = {100, 200, 1500, 1500};
    shape.m_bOoxmlAdjust = true;
    shape.addAttribute<MemoRotation>({45});
    shape.addAttribute<MemoFlip>({.vertical = true});
    shape.addAttribute<MemoFill>({.type = MemoFill::kPattern});
    shape.addAttribute<MemoFillColor>({kRed});
    shape.addAttribute<MemoFillBackColor>({kBlue});
    shape.addAttribute<MemoFillPattern>({34});
    // The two adjustments have a gap between their indexes, so the index has to be kept along with
    // each value.
    shape.addAttribute<MemoAdjust>({.index = 0, .value = 100000});
    shape.addAttribute<MemoAdjust>({.index = 10, .value = 7});
    shape.addAttribute<MemoLineDash>({4});
    shape.addAttribute<MemoLineCompound>({1});
    shape.addAttribute<MemoLineColor>({.color = kBlack});
    shape.addAttribute<MemoLineWidth>({60});
    shape.addAttribute<MemoShadow>({.type = 1, .color = kGrey, .offset = {90, 90}});
    return shape;
}

// Writes a shape, reads it into a copy and writes that again. Equal bytes show that the copy
// writes the same record, and equal pictures that it also draws alike.
TEST(MemoShapes, LookTheSameAfterTheirRecordWasRead) {
    MemoShape shape = SomeShape(), copy;
    CMemStream record, again;
    shape.write(record);
    copy.read(ByteReader(record.getBuffer()));
    copy.write(again);
    EXPECT_TRUE(std::ranges::equal(record.getBuffer(), again.getBuffer()));

    TestCanvas pages[] = {{140, 140}, {140, 140}};
    for (size_t i = 0; i < 2; ++i) {
        const ShapeItem& item = *(i == 0 ? shape : copy).getGeometry(false);
        EXPECT_EQ(item.box, VxRect(100, 200, 1600, 1700));
        DrawShapeShadow(pages[i].painter, item, kPlace);
        DrawShape(pages[i].painter, item, kPlace);
    }
    EXPECT_EQ(pages[0].pixels(), pages[1].pixels());
    // Two empty pages would be equal too, so one of them must differ from a blank page.
    EXPECT_NE(pages[0].pixels(), TestCanvas(140, 140).pixels());
}

TEST(MemoShapes, FollowTheirSecondPlace) {
    MemoShape shape = SomeShape();
    // Without this, the rotation and flip of SomeShape would affect the points compared below.
    shape.m_Attributes.clear();
    shape.addAttribute<MemoPoints>().points = {{100, 200}, {1600, 200}, {100, 1700}};
    shape.setOverrideRect({500, 0, 3000, 1500});
    // Returns the left side of the box and the second point of the outline, measured from the
    // corner of the box.
    auto cornerOf = [&](bool laidOutAnew) {
        const ShapeItem& item = *shape.getGeometry(laidOutAnew);
        return std::pair(item.box.left, getOutlinePoints(item).at(0).at(1));
    };
    // In its first place the second point is 1600 - 100 = 1500 from the left. The second place is
    // 3000 wide, twice as much, so the same point moves to 3000.
    EXPECT_EQ(cornerOf(false), std::pair(100, VxPoint(1500, 0)));
    EXPECT_EQ(cornerOf(true), std::pair(500, VxPoint(3000, 0)));
}

TEST(ShapeOutlines, AreTurnedAndWithoutWhatIsDrawnOntoThem) {
    ShapeItem square = Shape(1);
    square.rotation = 90;
    // A quarter turn clockwise about the middle, 750, 750, takes the first corner from 0, 0 to
    // 1500, 0.
    EXPECT_EQ(getOutlinePoints(square).at(0).at(0), VxPoint(1500, 0));

    EXPECT_EQ(getOutlinePoints(Shape(23, kRed)).size(), 2u);  // a ring
    EXPECT_EQ(getOutlinePoints(Shape(96, kRed)).size(), 1u);  // a face, whose eyes are no holes

    // A damaged file may have one of any size, which must not take minutes.
    ShapeItem thought = Shape(106, kRed);
    // With a box this large, a curve split into pieces of fixed length would give an enormous
    // number of points, so the count must not grow with the size.
    thought.setBox({0, 0, INT32_MAX, INT32_MAX});
    EXPECT_EQ(getOutlinePoints(thought).size(), 4u);  // a cloud and three bubbles
}

}  // namespace
}  // namespace kx

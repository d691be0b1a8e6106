/*
 * Sends drawing shapes out to office art records and back, and checks that what returns looks like
 * what went in. Most tests set up a frame, pass it through the fixture's helper, which builds
 * properties, writes them, reads them and applies them to a new frame, and then compare the two.
 * Others fill a property table or shape by hand, to test how input is read that the writer need
 * not produce. The document and the picture store belong to the fixture, so repeated round trips
 * within one test share them.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"
#include "engine/office/art/apply_geometry.h"
#include "engine/office/art/apply_looks.h"
#include "engine/office/art/apply_shape.h"
#include "engine/office/art/build_shape.h"
#include "engine/office/art/shape_codes.h"
#include "engine/office/storage/compound_stream_picture.h"
#include "engine/paint/brush_pen.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_list.h"

namespace kx::art {
namespace {

// The same box is used to create the source frame, to create the frame read back and to compute
// outlines, so coordinates can be compared without scaling.
const VxRect kBox(0, 0, 2000, 1000);

class ArtFrames : public testing::Test {
protected:
    // The bare frame is a text box with no preset of its own; assigning m_pShapeAttr is what gives
    // it the form of the given kind.
    std::unique_ptr<CFrame> shapeOf(int32_t kind) {
        std::unique_ptr<CFrame> frame = createBareFrame(document, FrameType::textBox, kBox);
        frame->m_pShapeAttr = CPresetShape::create(kind, kBox);
        return frame;
    }

    // Built, written, read and applied.
    std::unique_ptr<CFrame> through(CFrame& frame) {
        CMemStream records;
        WriteShapeRecords(records, BuildShapeProperties(document, frame, blips));
        const COfficeArtShape shape = COfficeArtReader::readShape(ByteReader(records.getBuffer())).value();
        std::unique_ptr<CFrame> read = CreateFrameForShape(document, shape, kBox);
        // Picture references count from 1 and 0 means no picture, so reference 1 is entry 0 of the
        // blip store. The entry's foDelay tells where in the delay stream the picture is found. A
        // reference past the last entry makes at() throw instead of reading something else.
        ApplyShapeProperties(document, *read, shape, [&](uint32_t index) {
            return index == 0 ? nullptr : &pictures.obtain(delay, blips.entries().at(index - 1).foDelay, {});
        });
        return read;
    }

    // Must stay declared before the writer below: members are initialised in this order, and the
    // writer is constructed from this stream. The helper reads pictures from the same stream.
    std::shared_ptr<CStream> delay = std::make_shared<CMemStream>();
    BlipStoreWriter blips{*delay};
    CompoundStreamPictures pictures;
    CWpDocument document;
};

TEST_F(ArtFrames, EveryFillAndLineComesBack) {
    std::vector<CFillAttr> fills{{}, {.kind = FillKind::solid, .color = 0x102030, .opacity = 77}};
    // The styles 20 to 23 look like the four before them.
    for (int32_t style = 0; style < 26; style += style == 19 ? 5 : 1)
        fills.push_back({FillKind::gradient, -1, style, 1, 2});
    // The end stops repeat the fill's own colours 1 and 2, with a further colour between them. The
    // first list also gives two stops a third number; the second leaves those out and has 128
    // instead of 255 for the whole fill.
    fills.push_back({FillKind::gradient, -1, 3, 1, 2, 255, {{0, 1}, {0.25, 7, 204}, {1, 2, 51}}});
    fills.push_back({FillKind::gradient, -1, 3, 1, 2, 128, {{0, 1}, {0.5, 7}, {1, 2}}});
    for (int32_t pattern : {1, 14, 48}) fills.push_back({FillKind::pattern, pattern, -1, 3, 4});

    const auto frame = shapeOf(CPresetShape::kEllipse);
    CPresetShape& shape = *frame->m_pShapeAttr;
    // The counter varies the line along with the fill, so one loop covers both. Cycles of 9 and 5
    // share no factor, so none of the 29 rounds repeats a pair of style and kind. Round 10, for
    // example, has style 2, kind 1, width 30 and arrowhead 1 of size 2. Round 0 has width 0, which
    // must survive too.
    for (uint8_t turn = 0; const CFillAttr& fill : fills) {
        shape.m_Fill = fill;
        shape.m_Stroke.style = 1 + turn % 9;
        shape.m_Stroke.kind = 1 + turn % 5;
        shape.m_Stroke.width = 3 * turn;
        shape.m_Stroke.end = {static_cast<ArrowheadType>(1 + turn % 5), static_cast<uint8_t>(1 + turn % 9)};
        const auto read = through(*frame);
        // The counter is widened to int for the message because a uint8_t would be printed as a
        // character.
        EXPECT_TRUE(read->m_pShapeAttr->m_Fill.equals(fill)) << int{turn};
        // Compared separately, so that the check does not depend on whether equals looks at
        // opacity.
        EXPECT_EQ(read->m_pShapeAttr->m_Fill.opacity, fill.opacity);
        EXPECT_TRUE(read->m_pShapeAttr->m_Stroke.equals(shape.m_Stroke)) << int{turn};
        ++turn;
    }
}

TEST_F(ArtFrames, AGradientStartsOnTheSideThatItsAngleAndFocusTell) {
    constexpr uint8_t kFromStart = 1, kFromEnd = 2;
    // Columns are angle in degrees, focus, expected type and expected variant. At 0, -90 and -135
    // degrees a focus of 100 gives the first variant and 0 the second; at -45 the two are swapped.
    const std::tuple<int32_t, uint32_t, GradientType, uint8_t> cases[] = {
        {0, 100, GradientType::down, kFromStart},
        {0, 0, GradientType::down, kFromEnd},
        {-90, 100, GradientType::across, kFromStart},
        {-90, 0, GradientType::across, kFromEnd},
        {-135, 100, GradientType::diagonalDown, kFromStart},
        {-135, 0, GradientType::diagonalDown, kFromEnd},
        // From the top right corner.
        {-45, 0, GradientType::diagonalUp, kFromStart},
        {-45, 100, GradientType::diagonalUp, kFromEnd}};
    for (const auto& [angle, focus, type, variant] : cases) {
        CShapePropTable table;
        table.addProperty(Property::fillType, msofillShadeScale);
        // Table values are unsigned, so a negative angle is stored as its wrapped bit pattern. The
        // reader has to take it as signed again to arrive at -90 instead of a huge positive angle.
        table.addProperty(Property::fillAngle, static_cast<uint32_t>(angle * kFixedUnit));
        table.addProperty(Property::fillFocus, focus);
        CFillAttr fill;
        ApplyFillProperties(table, CPresetShape::kEllipse, fill);
        // The check is made on the fill as drawn, because type and variant together show where the
        // gradient begins.
        const ShapeFill drawn = fill.toShapeFill();
        EXPECT_EQ(GradientType{drawn.gradientType}, type) << angle;
        EXPECT_EQ(drawn.gradientVariant, variant) << angle << ' ' << focus;
    }
}

TEST_F(ArtFrames, EffectsTurnsAndLinksComeBack) {
    const auto frame = shapeOf(136);
    CPresetShape& shape = *frame->m_pShapeAttr;
    shape.m_nRotation = 200;
    shape.m_bFlipV = true;
    // Only the second value is changed, and the whole array is compared below, so the value must
    // return to its own place and not slide to the first.
    shape.m_AdjustValues[1] = -5;
    shape.getShapeAttr().offset = {-60, 80};
    // Negative and fractional values show whether sign and fraction survive. Both -2.5 and -0.25
    // are exact in binary, which lets the comparison below be exact.
    shape.m_Perspective = {.offsetX = -2.5, .projection = {.scaleYToX = -0.25}, .isOn = true};
    shape.m_Scene3D = {.rotationY = -30, .skewAmount = 0};
    // The text has the colour of the shape's fill, so this test says nothing about text coloured
    // differently from its shape.
    shape.m_TextPath = {
        .text = "Art", .fontName = "Arial", .alignment = 1, .isBold = true, .color = shape.m_Fill.color};
    // Four different distances, so that two swapped sides would be noticed.
    frame->m_rcWrapDist = {0, 10, 20, 30};
    document.m_FieldList->addFrameHyperlink(
        std::make_unique<CHyperlink>(LinkType::web, RefString(), "http://a/"), *frame);

    const auto read = through(*frame);
    const CPresetShape& other = *read->m_pShapeAttr;
    EXPECT_EQ(std::tie(other.m_nKind, other.m_nRotation, other.m_bFlipV, other.m_AdjustValues),
              std::tie(shape.m_nKind, shape.m_nRotation, shape.m_bFlipV, shape.m_AdjustValues));
    // The offset set on the source has to arrive in the shadow of the shape read back, so a shadow
    // must exist there.
    EXPECT_EQ(other.m_Shadow.value().toShapeShadow().offset, VxPoint(-60, 80));
    EXPECT_EQ(other.m_Perspective, shape.m_Perspective);
    EXPECT_EQ(other.m_Scene3D, shape.m_Scene3D);
    EXPECT_EQ(other.m_TextPath, shape.m_TextPath);
    EXPECT_EQ(read->m_rcWrapDist, frame->m_rcWrapDist);
    // Links are held by the document's field list and not by the frame. Looking one up by the new
    // frame's id proves that reading attached a link to that frame, not just that the original
    // still has its own.
    EXPECT_EQ(static_cast<CHyperlink*>(document.m_FieldList->findFrameHyperlink(read->getId()))->m_strTarget,
              "http://a/");
}

TEST_F(ArtFrames, AnArcIsWrittenWithItsOutline) {
    // Only the build step is tested. The temporary frame lives until the end of this statement,
    // and the result is kept by value.
    const COfficeArtShape arc = BuildShapeProperties(document, *shapeOf(msosptArc), blips);
    EXPECT_EQ(arc.shapeType, msosptNotPrimitive);
    EXPECT_TRUE(arc.properties.has(Property::pVertices));
}

TEST_F(ArtFrames, APictureKeepsHowItIsShown) {
    const auto frame =
        XwpCreatePictureFrame(document, document.m_ImagePool->addImage(CFillAttr::makePatternPicture(3)));
    // The crop parts are exact binary fractions, so they can be compared for equality, and the
    // negative one must keep its sign.
    const ImageAttributes look{.crop = {0.25, -0.5, 0, 0.125},
                               .transparentColor = 0xFF,
                               .contrast = 40,
                               .brightness = -30,
                               .greyscale = true};
    frame->setPictureAttr(look);
    const auto read = through(*frame);
    EXPECT_EQ(read->getPictureAttr(), look);
    // No line was set on the picture, and reading must not add a visible one.
    EXPECT_FALSE(read->getDrawObject()->m_Stroke.isVisible());
    EXPECT_EQ(AsPictureFrame(read.get())->getPictureData()->getFormat(), kFormatPng);
}

TEST_F(ArtFrames, WhatNoPropertyTellsIsDrawnIntoThePicture) {
    constexpr int32_t kHalf = 50;
    // Transparency can sit in the picture's attributes or on the frame; both ways must end in the
    // pixels.
    for (const bool isPictureItself : {true, false}) {
        const auto frame =
            XwpCreatePictureFrame(document, document.m_ImagePool->addImage(CFillAttr::makePatternPicture(3)));
        ImageAttributes look{.crop = {0.25, 0, 0, 0}};
        if (isPictureItself)
            look.transparency = kHalf;
        else
            frame->setTransparency(kHalf);
        frame->setPictureAttr(look);

        const auto read = through(*frame);
        // Only the crop is left as an attribute. Were transparency left there as well, it would
        // count a second time on top of the mask.
        EXPECT_EQ(read->getPictureAttr(), (ImageAttributes{.crop = look.crop}));
        EngineBitmap pixels;
        ASSERT_TRUE(pixels.decodeMemory(AsPictureFrame(read.get())->getEncodedData().span(), {}));
        ASSERT_TRUE(pixels.mask());
        // Half of 255 is 127.5, and the tolerance of 2 leaves room for rounding.
        EXPECT_NEAR(pixels.mask()->pixels[0], 127, 2) << isPictureItself;
    }
}

TEST_F(ArtFrames, AFillHasTheLooksOfItsPictureInIt) {
    CPictureFrame frame(*shapeOf(CPresetShape::kEllipse));
    frame.setImage(document.m_ImagePool->addImage(CFillAttr::makePatternPicture(3)));
    frame.getDrawObject()->m_Fill.kind = FillKind::picture;
    // Unlike a picture shown as itself, a picture used as a fill has its crop and brightness
    // worked into the pixels, so the attributes read back must be the defaults.
    frame.setPictureAttr({.crop = {0.5, 0, 0, 0}, .brightness = 40});
    const auto read = through(frame);
    EXPECT_EQ(read->getPictureAttr(), ImageAttributes());
    ImageInfo before, after;
    ASSERT_TRUE(GetImageInfo(frame.getEncodedData().span(), before) &&
                GetImageInfo(AsPictureFrame(read.get())->getEncodedData().span(), after));
    // Cropping 0.5 from one side halves the width in the encoded picture, while the height stays.
    EXPECT_EQ(std::pair(after.width, after.height), std::pair(before.width / 2, before.height));
}

TEST_F(ArtFrames, TheFillBehindAPictureThatIsCutToAFormIsDrawnIntoIt) {
    constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0x0000FF, kBlue = 0xFF0000;
    const auto frame =
        XwpCreatePictureFrame(document, document.m_ImagePool->addImage(CFillAttr::makePatternPicture(3)));
    frame->m_pShapeAttr = std::make_unique<CPresetShape>(CPresetShape::kEllipse);
    frame->setPictureAttr({.transparentColor = kWhite});
    // Gives the number of distinct colours in the picture that comes back when the given fill lies
    // behind the ellipse. White is transparent, so the fill shows through wherever the pattern is
    // white.
    const auto coloursOn = [&](const CFillAttr& behind) {
        frame->getDrawObject()->m_Fill = behind;
        const auto read = through(*frame);
        EngineBitmap pixels;
        EXPECT_TRUE(pixels.decodeMemory(AsPictureFrame(read.get())->getEncodedData().span(), {}));
        EXPECT_EQ(pixels.getBitCount(), 16);
        // The rows are read as 16-bit values below, so another depth has to stop here. An ASSERT
        // macro cannot be used in a lambda that returns a value; the 0 returned instead fails both
        // expectations further down.
        if (pixels.getBitCount() != 16) return size_t{0};
        std::set<uint16_t> colours;
        for (int32_t y = 0; y < pixels.height(); ++y)
            colours.insert(pixels.pixels()->row16(y), pixels.pixels()->row16(y) + pixels.width());
        return colours.size();
    };
    // One flat colour behind leaves two: the pattern's other colour and red. A gradient has to
    // bring in more shades, hence the looser bound that follows.
    EXPECT_EQ(coloursOn({.kind = FillKind::solid, .color = kRed}), 2u);
    EXPECT_GT(coloursOn({.kind = FillKind::gradient, .gradientStyle = 0, .color = kRed, .backColor = kBlue}),
              3u);
}

TEST_F(ArtFrames, APictureIsSeenWhateverLiesBehindIt) {
    COfficeArtShape shape{.shapeType = CPresetShape::kPictureFrame};
    // This opacity belongs to the fill behind the picture. Carried over to the frame, it would
    // make the picture itself invisible.
    shape.properties.addProperty(Property::fillOpacity, 0);
    const std::unique_ptr<CFrame> frame = CreateFrameForShape(document, shape, kBox);
    ApplyShapeProperties(document, *frame, shape, [](uint32_t) -> PictureSource* { return nullptr; });
    EXPECT_EQ(frame->getTransparency(), 0);
}

TEST_F(ArtFrames, TheAreaOfADrawingCanvasIsNoMissingPicture) {
    const auto isPicture = [&](uint32_t flags) {
        COfficeArtShape shape{.flags = flags, .shapeType = CPresetShape::kPictureFrame};
        const std::unique_ptr<CFrame> frame = CreateFrameForShape(document, shape, kBox);
        ApplyShapeProperties(document, *frame, shape, [](uint32_t) -> PictureSource* { return nullptr; });
        const CDrawObject& look = *frame->getDrawObject();
        // True if the frame is a picture or draws a fill or a line, so the false result expected
        // for the child flag rules out all three.
        return AsPictureFrame(frame.get()) || look.m_Fill.isVisible() || look.m_Stroke.isVisible();
    };
    EXPECT_TRUE(isPicture(0));
    EXPECT_FALSE(isPicture(COfficeArtShape::kChild));
}

TEST_F(ArtFrames, TheNameOfAMissingPictureLeadsToNoFile) {
    constexpr uint32_t kPictureFill = 3;
    COfficeArtShape shape{.shapeType = CPresetShape::kEllipse};
    shape.properties.addProperty(Property::fillType, kPictureFill);
    shape.properties.addText(Property::pibName, u"/home/photos/private.jpg");
    const std::unique_ptr<CFrame> frame = CreateFrameForShape(document, shape, kBox);
    ApplyShapeProperties(document, *frame, shape, [](uint32_t) -> PictureSource* { return nullptr; });
    // The name in the file must not become a path to load from. The shape is an ellipse, yet its
    // picture fill has to make it a picture frame even though the source supplies no picture.
    EXPECT_TRUE(AsPictureFrame(frame.get())->m_strPicturePath.isEmpty());
}

TEST_F(ArtFrames, WhatHasNoTypeComesBackAsItsOutline) {
    // Collects the points of all paths in one list, so order and position are compared but not
    // where a path ends. Adding 0.3 before conversion absorbs small errors: 499.9 and 500.1 both
    // become 500.
    const auto outlineOf = [](const CFrame& frame) {
        std::vector<VxPoint> points;
        const ShapeItem item = frame.m_pShapeAttr->toShapeItem(kBox);
        for (const OutlinePath& path : item.geometry.outline().paths)
            for (ShapePoint point : path.points)
                points.emplace_back(ToInt(point.x + 0.3), ToInt(point.y + 0.3));
        return points;
    };
    const auto drawn = createBareFrame(document, FrameType::polygon, kBox);
    auto& curve = static_cast<CPolygonObject&>(*drawn->getDrawObject());
    curve.m_Points = {{0, 0}, {500, 1000}, {1500, 0}, {2000, 1000}};
    curve.m_bCurve = true;
    // The polygon object has to come back as a shape whose outline holds the same four curve
    // points in the same order.
    EXPECT_EQ(outlineOf(*through(*drawn)), curve.m_Points);

    constexpr int32_t kRoundRectangle = 2, kTrapezoid = 8, kArrow = 13, kChevron = 55, kCallout = 61;
    // Columns are the type, its first adjust value, or none, and whether the type number survives.
    // The trapezoid may return under another kind, but its outline must still match.
    const std::tuple<int32_t, std::optional<int32_t>, bool> shapes[] = {{kRoundRectangle, 30000, true},
                                                                        {kTrapezoid, std::nullopt, false},
                                                                        {kArrow, 20000, true},
                                                                        {kChevron, std::nullopt, true},
                                                                        {kCallout, std::nullopt, true}};
    for (const auto& [type, adjust, keepsType] : shapes) {
        const auto drawn = shapeOf(type);
        drawn->m_pShapeAttr->m_bOoxmlAdjusts = true;
        drawn->m_pShapeAttr->m_AdjustValues[0] = adjust;
        const auto again = through(*drawn);
        EXPECT_EQ(outlineOf(*again), outlineOf(*drawn)) << type;
        EXPECT_EQ(again->m_pShapeAttr->m_nKind == type, keepsType) << type;
    }
}

TEST(ArtProperties, ALineOfATextEffectEndsWithOneCharacterOrTwo) {
    // A carriage return with a line feed counts as one break, and a break at the end is dropped,
    // so both inputs give the same two lines.
    for (const std::u16string text : {u"a\rb", u"a\r\nb\r\n"}) {
        CShapePropTable table;
        table.addText(Property::gtextUNICODE, text);
        EXPECT_EQ(ReadEffectText(table), u"a\vb");
    }
}

TEST(ArtProperties, SegmentsAndColoursOfOtherPrograms) {
    // Columns are the stored word, its command and its count. The count is not simply the low
    // bits: 0x0000 still means one line, 0x6001 closes with no points, and 0xA308, with 8 in its
    // low byte, gives 2.
    const std::tuple<uint16_t, int, int> segments[] = {{0x0000, PathSegment::lineTo, 1},
                                                       {0x2002, PathSegment::curveTo, 2},
                                                       {0x6001, PathSegment::close, 0},
                                                       {0xA308, PathSegment::arcByPointsToo, 2},
                                                       {0xAA00, PathSegment::noFill, 0},
                                                       {0xAC00, 0, 0},
                                                       {0xB300, 0, 0}};
    for (const auto& [word, command, count] : segments)
        EXPECT_EQ(std::pair(int{DecodeSegment(word).command}, int{DecodeSegment(word).count}),
                  std::pair(command, count));

    CShapePropTable table;
    table.addProperty(Property::fillColor, 0x00FF8040);
    table.addProperty(Property::fillBackColor, 0x108001F0);  // the fill, half as bright
    // Each channel is scaled by 0x80 out of 255: FF becomes 80, 80 becomes 40 and 40 becomes 20.
    // The fill colour must be in the same table, since the back colour is derived from it.
    EXPECT_EQ(ResolveColor(table, Property::fillBackColor), 0x804020u);
}

}  // namespace
}  // namespace kx::art

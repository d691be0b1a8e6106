// Drawing objects on their sheet: how they are drawn, hit, dragged, copied, and moved by their cells.
#include <chrono>
#include <cmath>
#include <random>

#include "engine/image/codec/image_detect.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/cells/shift_cells.h"
#include "engine/sheet/shapes/freeform.h"
#include "engine/sheet/shapes/outlines/outline.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_placement.h"
#include "engine/sheet/shapes/wordart.h"
#include "tests/function_task.h"
#include "tests/sheet_shapes/shape_sheet.h"

namespace kx::sheet {
namespace {

class Shapes : public testing::Test {
protected:
    xlsShapeBase& add(int32_t type, std::u16string_view cells = u"B3:D10") {
        return AddShape(sheet, type, cells);
    }
    void removeAll() { sheet.drawings.reset(); }
    SheetRect frameOf(const xlsShapeBase& shape) { return frameInView(window.view.getLayout(), shape); }

    TestBook book;
    xlsSheet& sheet = book.sheet();
    ShapeWindow window{sheet};
};

TEST(ShapeOutlines, HaveTheirTextWhereTheirAdjustValuesPutIt) {
    struct Case {
        int32_t type;
        std::optional<int32_t> adjust;
        ShapeRect text;
    };
    // The frame is twice as wide as high, and corners stay as wide as high in it.
    constexpr Case kCases[] = {
        {2, {}, {83, 83, 1917, 917}},    {3, {}, {293, 146, 1707, 854}},   {5, 0, {0, 500, 2000, 1000}},
        {13, {}, {0, 250, 1750, 750}},   {16, {}, {0, 250, 1750, 1000}},   {78, 12960, {0, 0, 1200, 1000}},
        {86, {}, {0, 42, 1400, 958}},    {107, {}, {480, 250, 1520, 969}}, {184, {}, {68, 371, 1000, 629}},
        {59, {}, {462, 231, 1538, 769}}, {84, {}, {125, 125, 1875, 875}},  {98, {}, {120, 120, 1940, 880}}};
    for (const auto& [type, adjust, text] : kCases) {
        const ShapeRect built = outlineOfType(type, {{adjust}}, 2000, 1000).text;
        for (const auto side : {&ShapeRect::left, &ShapeRect::top, &ShapeRect::right, &ShapeRect::bottom})
            EXPECT_NEAR(built.*side, text.*side, 1) << type;
    }
}

TEST_F(Shapes, EveryTypeIsSeenWithinItsOuterBounds) {
    const std::vector<uint16_t> empty = window.paint();
    const SheetRect cells = window.view.getLayout().cellArea();
    for (const int32_t type : PresetTypes(sheet)) {
        xlsShapeBase& shape = add(type, u"C5:D9");
        shape.rotation = 30;
        const SheetRect twips = shape.getOuterBounds();
        SheetRect bounds{cells.x + twips.x / 15, cells.y + twips.y / 15, twips.width / 15, twips.height / 15};
        bounds.inflate(3, 3);
        const std::vector<uint16_t> pixels = window.paint();
        int32_t inside = 0, outside = 0;
        for (int32_t at = 0; at < std::ssize(pixels); ++at) {
            if (pixels[at] != empty[at])
                ++(bounds.containsPoint(at % window.kSize.x, at / window.kSize.x) ? inside : outside);
        }
        EXPECT_GT(inside, 50) << type;
        EXPECT_EQ(outside, 0) << type;
        removeAll();
    }
}

TEST_F(Shapes, NoAdjustValueOrSizeMakesDrawingSlowOrItsPointsInfinite) {
    for (const int32_t type : PresetTypes(sheet)) {
        const auto start = std::chrono::steady_clock::now();
        for (const int32_t value : {0, 10800, 21600, -40000, 3000000, INT32_MAX, INT32_MIN}) {
            xlsShapeBase& shape = add(type, value == 0 ? u"A1:IV60000" : u"B3:D10");
            shape.line.setStyle(kPenDot);
            shape.adjusts.values.fill(value);
            window.paint();
            for (const double side : {0, 1, 30000}) {
                for (const OutlinePath& path : outlineOfType(type, shape.adjusts, side, 1).paths) {
                    for (const auto [x, y] : path.points)
                        ASSERT_TRUE(std::isfinite(x + y)) << type << ' ' << value;
                }
            }
            removeAll();
        }
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5)) << type;
    }
}

TEST_F(Shapes, GuidesThatFormCyclesOrDivideByZeroCostNoTime) {
    std::mt19937 random(1);
    const auto below = [&](uint32_t limit) { return static_cast<int16_t>(random() % limit); };
    constexpr int16_t kGuide = 0x400, kGuideCount = 255;
    const auto start = std::chrono::steady_clock::now();
    for (int32_t round = 0; round < 50; ++round) {
        auto geometry = std::make_shared<CustomGeometry>();
        for (int32_t index = 0; index < kGuideCount; ++index) {
            const auto operation =
                static_cast<uint16_t>(below(8) << 13 | (index % 9 ? below(26) : 128 + below(3)));
            geometry->formulas.push_back(ShapeFormula::fromRecord(operation, kGuide | below(kGuideCount),
                                                                  kGuide | below(kGuideCount),
                                                                  below(2) * (kGuide | below(9))));
            geometry->segments.push_back({static_cast<int16_t>(1 + below(19)), below(3)});
        }
        for (int32_t index = 0; index < 20; ++index)
            geometry->vertices.push_back(
                {unpackCoordinate(0x80000000 | below(300)), unpackCoordinate(0x80000000 | below(300))});
        auto& freeform = static_cast<xlsShapeScribble&>(add(kFreeformShape));
        freeform.geometry = geometry;
        freeform.line.set(kPenDot, kRed, round % 2 * INT32_MAX);
        window.paint();
        objectAt(window.view.getLayout(), {150, 100});
        removeAll();
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
}

TEST_F(Shapes, ArcsAndBracketsStayOpenAndLevelConnectorsHaveTheirHeads) {
    for (const int32_t type : {19, 86, 88}) {
        xlsShapeBase& shape = add(type);
        shape.fill.setFillKind(xlsFillAttr::kNone);
        window.paint();
        EXPECT_EQ(window.at({frameOf(shape).x, frameOf(shape).centerY()}), kWhitePixel) << type;
        removeAll();
    }
    xlsShapeBase& connector = add(34);
    connector.anchor = {{{4, 1, 4, 4}}};
    connector.line.set(kPenSolid, kRed, 45);
    EXPECT_GT(window.redPixels(), 300);
    const std::vector<uint16_t> bare = window.paint();
    connector.line.endArrow = {ArrowheadType::triangle, 1};
    EXPECT_TRUE(window.paint() != bare);
}

TEST_F(Shapes, TheShortLineOfATextEffectStandsWhereItsAlignmentSays) {
    auto& wordArt = static_cast<xlsShapeWordArt&>(add(136, u"B3:F12"));
    wordArt.line.setStyle(kPenNone);
    const SheetRect frame = frameOf(wordArt);
    for (const TextAlignX alignment : {TextAlignX::left, TextAlignX::centre, TextAlignX::right}) {
        wordArt.setText(u"HHHHH\nH", {.name = "Sans", .height = 720}, alignment);
        window.paint();
        int32_t x = frame.x;
        while (x < frame.right() && window.at({x, frame.bottom() - 5}) != kRedPixel) ++x;
        EXPECT_NEAR(x, frame.x + frame.width * 0.42 * static_cast<int>(alignment), 12);
    }
}

TEST_F(Shapes, OneAcrossFrozenPanesShowsEachPartOnce) {
    xlsShapeBase& shape = add(kRectangleShape);
    shape.line.setStyle(kPenNone);
    const SheetRect frame = frameOf(shape);
    sheet.window.setFrozen({}, 4, 2);
    EXPECT_NEAR(window.redPixels(), frame.width * frame.height, 2 * (frame.width + frame.height));
    window.view.setScrollPosition({7, 3});
    const int32_t width = frame.width - 72, height = frame.height - 3 * 20;
    EXPECT_NEAR(window.redPixels(), width * height, 2 * (width + height));
    // Its handles are where its ends are seen.
    EXPECT_EQ(frameOf(shape), (SheetRect{frame.x, frame.y, width, height}));
}

TEST_F(Shapes, AreHitWhereTheyArePainted) {
    auto triangle = std::make_unique<xlsShapeScribble>(sheet);
    ASSERT_TRUE(triangle->setPolygonPoints(std::vector<VxPoint>{{0, 0}, {16384, 4000}, {3000, 16384}}, true));
    std::unique_ptr<xlsShapeBase> shapes[] = {ShapeFactory(kRectangleShape, sheet),
                                              ShapeFactory(kEllipseShape, sheet), ShapeFactory(38, sheet),
                                              std::move(triangle)};
    for (auto& made : shapes) {
        xlsShapeBase& shape = AddShape(sheet, std::move(made), u"C5:E10");
        shape.rotation = 70;
        shape.flipHorizontal = true;
        shape.line.set(kPenSolid, kRed, 45);
        window.paint();
        int32_t hits = 0;
        for (int32_t y = 30; y < 310; y += 3) {
            for (int32_t x = 60; x < 470; x += 3) {
                const bool isHit = objectAt(window.view.getLayout(), {x, y}) == &shape;
                bool isNear = false;
                for (int32_t at = 0; at < 121; ++at)
                    isNear |= window.at({x - 5 + at % 11, y - 5 + at / 11}) == kRedPixel;
                ASSERT_TRUE(isHit ? isNear : window.at({x, y}) != kRedPixel)
                    << shape.kind << ' ' << x << ',' << y;
                hits += isHit;
            }
        }
        EXPECT_GT(hits, 50);
        removeAll();
    }
    xlsShapeBase& hollow = add(kRectangleShape);
    hollow.fill.setFillKind(xlsFillAttr::kNone);
    const SheetRect frame = frameOf(hollow);
    EXPECT_FALSE(hollow.hitTest(frame, {frame.centerX(), frame.centerY()}));
    EXPECT_TRUE(hollow.hitTest(frame, {frame.x + 2, frame.centerY()}));
}

TEST_F(Shapes, ADraggedHandleFollowsThePointAndTheOppositeOneStays) {
    const auto isNear = [](VxPoint a, VxPoint b) {
        return std::abs(a.x - b.x) <= 2 && std::abs(a.y - b.y) <= 2;
    };
    for (const bool rightToLeft : {false, true}) {
        sheet.window.rightToLeft = rightToLeft;
        for (const int32_t rotation : {0, 30, 90}) {
            xlsShapeBase& line = add(kLineShape, u"C7:D9");
            line.rotation = rotation;
            const VxPoint start = line.getHandlePoint(frameOf(line), FrameHandle::topLeft);
            for (const VxPoint way :
                 {VxPoint(-50, 40), VxPoint(-50, -40), VxPoint(50, -40), VxPoint(50, 40)}) {
                const VxPoint end(start.x + way.x, start.y + way.y);
                setFrameRect(window.view.getLayout(), line,
                             line.applyHandleDrag(frameOf(line), FrameHandle::bottomRight, end));
                EXPECT_TRUE(isNear(line.getHandlePoint(frameOf(line), FrameHandle::topLeft), start))
                    << rotation;
                EXPECT_EQ(line.hitTestHandles(frameOf(line), end, 2), FrameHandle::bottomRight) << rotation;
            }
        }
    }
}

TEST_F(Shapes, ALineKeepsItsDirectionInItsAnchorPosition) {
    xlsShapeBase& line = add(kLineShape);
    ASSERT_TRUE(line.setAnchorPosition({3.5, 2.25, 1, 4}));
    EXPECT_FALSE(line.setAnchorPosition({1, 9, 2, -1}));
    const auto [x1, y1, x2, y2] = line.getAnchorPosition();
    EXPECT_EQ(std::tuple(x1, y1, x2, y2), std::tuple(3.5, 2.25, 1, 4));
}

TEST_F(Shapes, FollowTheirCellsAsTheirPlacementSays) {
    xlsShapeBase &sized = add(1), &moved = add(1), &fixed = add(1);
    moved.anchor.placement = Placement::move;
    fixed.anchor.placement = Placement::free;
    const auto rows = [](const xlsShapeBase& shape) {
        return std::pair(shape.anchor.firstRow, shape.anchor.lastRow);
    };
    insertCells(sheet, xlsCellRange::wholeRows(0, 1), ShiftAxis::Vertical);
    insertCells(sheet, xlsCellRange::wholeRows(6, 6), ShiftAxis::Vertical);
    EXPECT_EQ(rows(sized), std::pair(4, 12));
    EXPECT_EQ(rows(moved), std::pair(4, 11));
    EXPECT_EQ(rows(fixed), std::pair(2, 9));
    deleteCells(sheet, xlsCellRange::wholeRows(3, 20), ShiftAxis::Vertical);
    EXPECT_EQ(sized.frameInTwips().height, 0);
    EXPECT_EQ(rows(moved), std::pair(3, 10));
}

TEST_F(Shapes, AreNotPushedBehindTheLastColumnOfTheFile) {
    constexpr int32_t kLastOfXls = 255;
    xlsShapeBase& shape = add(1);
    shape.anchor.firstCol = shape.anchor.lastCol = kLastOfXls;
    insertCells(sheet, xlsCellRange::wholeColumns(0, 3), ShiftAxis::Horizontal);
    EXPECT_EQ(std::pair(shape.anchor.firstCol, shape.anchor.lastCol), std::pair(kLastOfXls, kLastOfXls));
}

TEST_F(Shapes, ACopyOfTheSheetInAnotherWorkbookLooksTheSame) {
    xlsShapeBase& arrow = add(13);
    arrow.flipHorizontal = true;
    arrow.adjusts.values[0] = 4000;
    arrow.text = {"Text", {{0, book.workbook.addFont({.name = "Serif", .height = 400, .color = kBlue})}}};
    constexpr uint32_t kHighlight = 0x123456;
    arrow.shadow = {.highlightColor = book.workbook.palette.findOrAppend(kHighlight)};
    static_cast<xlsShapeWordArt&>(add(144, u"E2:G8")).effect.text = u"Word";
    TestBook other;
    other.sheet().copyFrom(sheet);
    const std::vector<uint16_t> original = window.paint();
    removeAll();
    EXPECT_NE(window.paint(), original);
    EXPECT_TRUE(ShapeWindow(other.sheet()).paint() == original);
    const xlsShapeBase& twin = *xlsDrawingList::objectsOf(other.sheet())[0];
    EXPECT_EQ(other.workbook.palette.rgbOf(*twin.shadow->highlightColor), kHighlight);
}

// Painting cannot pause, and each photo takes longer than a picture of a scrolling sheet may.
TEST_F(Shapes, PhotosAreDecodedByATaskAndStayForAllPaintingsHoweverTheyAreCropped) {
    constexpr int32_t kWidth = 1200, kHeight = 900;
    EngineBitmap photo;  // its left half is red
    photo.create(kWidth, kHeight);
    photo.fill(0xFFFFFF);
    for (int32_t y = 0; y < kHeight; ++y) std::fill_n(photo.pixels()->row16(y), kWidth / 2, kRedPixel);
    const SharedBytes file(photo.encodeToBuffer(kFormatPng));
    for (const double cut : {0.0, 0.25, 0.5}) {
        removeAll();
        auto& picture = static_cast<xlsShapeImage&>(add(kPictureShape, u"B3:F14"));
        picture.pictureIndex = book.workbook.addBlip({.data = file});
        picture.look.crop.left = cut;
        EXPECT_TRUE(isPictureUnprepared(window.view.getLayout()));
        int pauses = 0;
        StartFunction(TaskSlot::job, [&] { preparePictures(window.view.getLayout()); });
        for (; IsTaskSlotActive(TaskSlot::job); ++pauses) RunTasksFor(0);
        EXPECT_GT(pauses, 3);
        EXPECT_FALSE(isPictureUnprepared(window.view.getLayout()));

        const EngineBitmap& decoded = *book.workbook.getBlip(picture.pictureIndex)->bitmap;
        const PixelBlockPtr pixels = decoded.pixels();
        const SheetRect frame = frameOf(picture);
        const double redPart = (0.5 - cut) / (1 - cut);
        EXPECT_NEAR(static_cast<double>(window.redPixels()), redPart * frame.width * frame.height,
                    2 * frame.height);
        EXPECT_EQ(decoded.pixels(), pixels);
        EXPECT_FALSE(decoded.hasSource());
    }
}

}  // namespace
}  // namespace kx::sheet

// Drawing objects from and into both file formats.
#include <set>

#include "engine/common/memory/heap_account.h"
#include "engine/common/scoped_value.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"
#include "engine/office/workbook_file.h"
#include "engine/office/workbook_save.h"
#include "engine/ooxml/package/package.h"
#include "engine/shape/preset/preset_names.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/shapes/freeform.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_image.h"
#include "engine/sheet/shapes/wordart.h"
#include "tests/sheet_shapes/shape_sheet.h"
#include "tests/support/independent.h"
#include "tests/workbook/package_text.h"
#include "tools/inspect/inspect.h"

namespace kx::sheet {
namespace {

// Cuts the dump at the first shape. Without a shape find gives npos, which min turns into the
// length, so the result is empty instead of substr throwing.
std::string ShapesOf(xlsWorkbook& workbook) {
    const std::string dump = DumpOf(workbook);
    return dump.substr(std::min(dump.find("  shape "), dump.size()));
}

// The sheets are loaded first, as skipped content can only be known once they have been read. The
// cast to a reference throws if the workbook's source is not a partial one, so this is for
// workbooks opened from a file.
bool HasSkippedContent(xlsWorkbook& workbook) {
    workbook.loadAllSheets();
    return dynamic_cast<PartialWorkbookSource&>(*workbook.source()).hasSkippedContent;
}

// Edges may move by a pixel, as columns and anchors are rounded.
int64_t DifferingPixels(xlsWorkbook& a, xlsWorkbook& b) {
    // Compares only whether a pixel is white, so a change from one colour to another goes unseen.
    // Both windows must paint the same number of pixels, because the second is read with the index
    // of the first.
    const std::vector<uint16_t> first = ShapeWindow(*a.getSheet(0)).paint(),
                                second = ShapeWindow(*b.getSheet(0)).paint();
    int64_t count = 0;
    for (size_t at = 0; at < first.size(); ++at)
        count += (first[at] == kWhitePixel) != (second[at] == kWhitePixel);
    return count;
}

// A package written as text, which PackageOfText turns into something that can be opened. Tests
// that alter it work on a copy.
const std::string kDrawings = ReadTestFile(KX_TEST_DATA "/workbook/drawings.xlsx_parts");

TEST(XlsxDrawings, ComeWithTheirStylesAndOutOfTheirGroups) {
    const auto workbook = WorkbookOpen(PackageOfText(kDrawings));
    // The dump has no groups: their members are listed as shapes of the sheet, with cells and
    // rotation of their own.
    EXPECT_EQ(
        ShapesOf(*workbook),
        R"(  shape 13 "Styled" B2:D5 moves flip-x unprinted rotation 30 fill 1#336699 line 1#000080 40 "One
two" align 1/1 [0 "Sans" 11 #FFFFFF] [4 "Sans" 14 bold #FFFFFF]
  shape 34 "Level" F2:G2 moves line 1#FF0000 15 end 1/1
  shape 3 "First" C11:C14 free rotation 90 fill 1#00FF00
  shape 206 "Inner" C22:C25 free flip-x rotation 80 fill 62#FFFF00#0000FF 1/2
  shape 144 "Bent" F11:I15 fill 1#FF00FF "Word" "Sans" 36 #FF00FF
)");
    EXPECT_FALSE(HasSkippedContent(*workbook));
}

TEST(XlsxDrawings, LinesOfACentredBlockAreCentred) {
    // Centring each line and centring the whole block are written differently but must be read as
    // the same text. If the fixture no longer held this string, find would give npos and replace
    // would throw.
    const std::string centredLines = "<bodyPr anchor='ctr'/><p><pPr algn='ctr'/>";
    std::string parts = kDrawings;
    parts.replace(parts.find(centredLines), centredLines.size(), "<bodyPr anchor='ctr' anchorCtr='1'/><p>");
    EXPECT_EQ(ShapesOf(*WorkbookOpen(PackageOfText(parts))),
              ShapesOf(*WorkbookOpen(PackageOfText(kDrawings))));
}

TEST(XlsxDrawings, WhatTheWorkbookCannotHoldStaysInItsFile) {
    const TestFolder folder;
    // Each pair replaces the first place where the text occurs in the drawing: a macro, a link on
    // a shape, a picture without content, and alternate content without a choice. None of these
    // counts as skipped, since saving has to write them again.
    for (const auto& [before, after] :
         {std::pair<std::string, std::string>{"macro=''", "macro='Run'"},
          {"name='Level'/>", "name='Level'><hlinkClick/></cNvPr>"},
          {"</wsDr>", "<twoCellAnchor><pic/></twoCellAnchor></wsDr>"},
          {"</wsDr>", "<AlternateContent><Choice/></AlternateContent></wsDr>"}}) {
        std::string parts = kDrawings;
        parts.replace(parts.find(before), before.size(), after);
        const auto workbook = WorkbookOpen(PackageOfText(parts));
        EXPECT_FALSE(HasSkippedContent(*workbook));
        ASSERT_TRUE(WorkbookSave(*workbook, folder / "saved", WorkbookFormat::xlsx));
        OpcPackage saved{Utf8Text(folder / "saved")};
        // Follows the relations from the workbook to a worksheet and on to its drawing.
        const std::string drawing = saved.findPart({{"worksheet"}, {"drawing"}});
        // Where something was added before the closing tag, the tag is cut off again. In the other
        // cases find gives npos and the whole text is kept.
        const std::string content = after.substr(0, after.find("</wsDr>"));
        EXPECT_NE(TextOf(saved.openItem(drawing)->readRest()).find(content), std::string::npos) << after;
    }
    std::string damaged = kDrawings;
    // The closing tag, seven characters long, gives way to a lone bracket. Such a broken drawing
    // cannot be kept and must be reported as skipped.
    damaged.replace(damaged.find("</wsDr>"), 7, "<");
    EXPECT_TRUE(HasSkippedContent(*WorkbookOpen(PackageOfText(damaged))));
}

TEST(XlsDrawings, ShowTheTextOfAShapeWithoutAnyOutline) {
    TestBook book;
    TestFolder folder;
    AddShape(book.sheet(), kRectangleShape, u"B3:D10").text.text = "what people wrote";
    ASSERT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xls));
    std::string bytes = ReadTestFile(folder / "saved");
    // The lengths are given because the first string contains a zero byte, at which a plain
    // literal would end. Both have five bytes, so the exchange moves nothing behind them in the
    // file.
    const std::string rectangle{"\x12\x00\x0A\xF0\x08", 5}, unknown{"\xF2\xFF\x0A\xF0\x08", 5};
    bytes.replace(bytes.find(rectangle), rectangle.size(), unknown);
    WriteTestFile(folder / "other", bytes);
    const std::string shapes = ShapesOf(*WorkbookOpen(folder / "other"));
    // The shape's type is unknown after the exchange, but its text must still be shown.
    EXPECT_NE(shapes.find("\"what people wrote\""), shapes.npos) << shapes;
}

// Holds a book and a folder for tests that save shapes, open the file and compare. Each test runs
// once per format, which GetParam() gives.
class SavedShapes : public testing::TestWithParam<WorkbookFormat> {
protected:
    // Saves, opens and at the same time checks that nothing was skipped, which also loads the
    // sheets of the copy. Each call writes to the same path, even for a workbook that was itself
    // opened from there, so saving must be able to replace the file its own workbook came from.
    std::unique_ptr<xlsWorkbook> reopened(xlsWorkbook& workbook) {
        EXPECT_TRUE(WorkbookSave(workbook, folder / "saved", GetParam()));
        auto copy = WorkbookOpen(folder / "saved");
        EXPECT_FALSE(HasSkippedContent(*copy));
        return copy;
    }
    xlsShapeBase& add(int32_t type) {
        xlsShapeBase& shape = AddShape(sheet, type, u"B3:D10");
        shape.name = "Named";
        return shape;
    }

    TestBook book;
    // Refers into book, which therefore has to be declared first.
    xlsSheet& sheet = book.sheet();
    TestFolder folder;
};

TEST_P(SavedShapes, KeepFillsLinesShadowsAndText) {
    for (int32_t type = 1; type <= static_cast<int32_t>(GradientType::centre); ++type) {
        // The centre gradient has one variant, the other types have four.
        for (int32_t variant = 1; variant <= (type == static_cast<int32_t>(GradientType::centre) ? 1 : 4);
             ++variant) {
            // From the second colour and back is the same as from the first, with both exchanged.
            if (GetParam() == WorkbookFormat::xlsx && variant % 2 == 0 &&
                type != static_cast<int32_t>(GradientType::corner))
                continue;
            xlsFillAttr& fill = add(kEllipseShape).fill;
            fill.setBackColor(kBlue);
            fill.setGradient(static_cast<GradientType>(type), variant);
        }
    }
    add(kRectangleShape).fill.set(xlsFillAttr::kFirstPattern + 15, kRed, kBlue);
    // The other settings are derived from the number of the style, so the lines differ in width,
    // arrow and rotation, and a value that lands on the wrong line shows in the dump.
    for (const int32_t style :
         {kPenDot, kPenDash, kPenDashDot, kPenLongDash, kPenLongDashDot, kPenLongDashDotDot}) {
        xlsShapeBase& line = add(kStraightConnectorShape);
        line.line.set(style, kBlue, 10 * style);
        line.line.strokeStyle = style % 2 ? LineJoin::miter : LineJoin::bevel;
        line.line.startArrow = {static_cast<ArrowheadType>(1 + style % 5), static_cast<uint8_t>(style - 1)};
        line.rotation = 40 * style;
        line.flipHorizontal = style % 2;
        line.flipVertical = style > kPenDashDot;
    }
    xlsShapeBase& box = add(kTextBoxShape);
    box.opacity = 51;
    box.shadow = {.color = kBlue, .blur = 80, .offset = {-60, 60}};
    box.visible = box.printable = false;
    box.anchor.placement = Placement::move;
    const auto font = [&](int32_t height) {
        return book.workbook.addFont({.name = "Serif", .height = height, .bold = true});
    };
    // Has a letter outside Latin script, characters that XML must escape, and an empty line
    // between two others. The second run starts at character 2, right at the bracket.
    box.text = {RefString(u"가 <b>\n\nend"),
                {{0, font(200)}, {2, font(300)}},
                {TextAlignX::right},
                TextAlignY::bottom,
                {},
                270,
                false};
    // The cast is unchecked and relies on type 158 being built as an xlsShapeWordArt.
    static_cast<xlsShapeWordArt&>(add(158)).setText(
        u"Two\nlines", {.name = "Serif", .height = 560, .italic = true}, TextAlignX::left);
    // A comment is saved next to the shapes, but has to come back as a comment with its box and
    // its flag, without adding a shape to the dump.
    sheet.comments.addOrReplace({1, 1}, "A comment among them");
    sheet.comments.comments[0].placeBox({{0, 4, 12, 9}});
    sheet.comments.comments[0].alwaysShown = true;

    const auto copy = reopened(book.workbook);
    EXPECT_EQ(ShapesOf(*copy), ShapesOf(book.workbook));
    EXPECT_EQ(copy->getSheet(0)->comments.textAt({1, 1}), "A comment among them");
    EXPECT_EQ(copy->getSheet(0)->comments.comments[0].boxAnchor(), (xlsClientAnchor{{0, 4, 12, 9}}));
    EXPECT_TRUE(copy->getSheet(0)->comments.comments[0].alwaysShown);
}

TEST_P(SavedShapes, OfEveryTypeKeepTheirKind) {
    constexpr int32_t kLastType = 340;
    for (int32_t type = 1; type <= kLastType; ++type) {
        // Leaves out pictures, freeforms and text effects, as well as numbers for which the
        // factory builds nothing.
        if (type == kPictureShape || type == kFreeformShape || IsTextEffectShapeType(type) ||
            !ShapeFactory(type, sheet))
            continue;
        // No adjustments, one value, drawing units without a value, and drawing units with one.
        // Drawing units go only to types with a preset name, the others only to types up to
        // kTextBoxShape.
        for (const ShapeAdjusts& adjusts : {ShapeAdjusts(), {{7000}}, {{}, true}, {{30000}, true}}) {
            if (adjusts.inDrawingUnits ? !presetNameFromType(type).empty() : type <= kTextBoxShape)
                AddShape(sheet, type, u"C5:E11").adjusts = adjusts;
        }
    }
    const auto copy = reopened(book.workbook);
    const auto before = xlsDrawingList::objectsOf(sheet),
               after = xlsDrawingList::objectsOf(*copy->getSheet(0));
    // Stops here if a shape was lost, since the loop compares the lists by position.
    ASSERT_EQ(after.size(), before.size());
    for (size_t index = 0; index < before.size(); ++index) {
        // In xls a type above kTextBoxShape comes back as a freeform, while xlsx keeps the type.
        const bool isKnown = GetParam() == WorkbookFormat::xlsx || before[index]->kind <= kTextBoxShape;
        EXPECT_EQ(after[index]->kind, isKnown ? before[index]->kind : kFreeformShape);
    }
}

TEST_P(SavedShapes, InHiddenRowsAreWholeWhenTheseAreShownAgain) {
    // Goes through the file once while still empty, so that its columns have the widths the format
    // gives them before shapes are placed.
    const auto original = reopened(book.workbook);
    xlsSheet& shapes = *original->getSheet(0);
    for (const std::u16string_view cells : {u"B3:C6", u"D5:F9"}) {
        auto triangle = std::make_unique<xlsShapeScribble>(shapes);
        triangle->setPolygonPoints(std::vector<VxPoint>{{0, 0}, {16384, 4000}, {3000, 16384}}, true);
        // Both triangles belong to one group, so the group has to survive without height as well.
        AddShape(shapes, std::move(triangle), cells).groupId = 1;
    }
    // Hides the rows of both triangles, so they have no height on the sheet while being saved.
    // Their real size must be in the file nevertheless.
    shapes.rowRuns.setHidden(1, 10, true);
    const auto copy = reopened(*original);
    copy->loadAllSheets();
    for (xlsSheet* each : {&shapes, copy->getSheet(0)}) each->rowRuns.setHidden(1, 10, false);
    // Compared with an empty book there must be a large difference, or the next check would also
    // pass if neither workbook painted anything.
    EXPECT_GT(DifferingPixels(*original, book.workbook), 5000);
    EXPECT_LT(DifferingPixels(*original, *copy), 100);
}

TEST_P(SavedShapes, ThatTheOtherFormatMeasuresOtherwiseLookTheSame) {
    struct Case {
        int32_t type;
        ShapeAdjusts adjusts;
        std::u16string_view cells = u"C5:F9";
    };
    // Angles are whole degrees times 0x10000 or, with the flag for drawing units, times 60000. The
    // format that uses the other measure has to convert them.
    const Case kCases[] = {{8, {{8000}}},
                           {13, {{8000}}},
                           {kArcShape, {{-120 * 0x10000, 30 * 0x10000}}},
                           {kArcShape, {{-100 * 0x10000}}, u"A1:B5"},  // its ellipse leaves the sheet
                           {kArcShape, {{200 * 60000, 45 * 60000}, true}},
                           {12, {{30000}, true}},
                           {99, {{150 * 0x10000}}},
                           {179, {{25000, 30000, 23000, 4000}}}};
    const auto original = reopened(book.workbook);  // whose columns are measured as the format does
    for (const auto& [type, adjusts, cells] : kCases) {
        // Drops the shape of the previous round, so that a difference belongs to the type in the
        // message.
        original->getSheet(0)->drawings.reset();
        AddShape(*original->getSheet(0), type, cells).adjusts = adjusts;
        EXPECT_LT(DifferingPixels(*original, *reopened(*original)), 400) << type;
    }
}

TEST_P(SavedShapes, KeepTheirDarkerFaces) {
    constexpr int32_t kCurvedRightArrow = 102;
    add(kCurvedRightArrow).adjusts.inDrawingUnits = true;
    // The darker face is not looked at itself: the number of red pixels has to stay about the
    // same. The lower bound makes sure that there is something to count.
    const int64_t bright = ShapeWindow(sheet).redPixels();
    EXPECT_GT(bright, 2000);
    EXPECT_NEAR(ShapeWindow(*reopened(book.workbook)->getSheet(0)).redPixels(), bright, 200);
}

TEST_P(SavedShapes, FromDrawingMlLookTheSame) {
    const auto original = WorkbookOpen(PackageOfText(kDrawings));
    original->loadAllSheets();
    const auto copy = reopened(*original);
    EXPECT_EQ(xlsDrawingList::objectsOf(*copy->getSheet(0)).size(), 5u);
    // The formats store column widths differently, and a shape tied to cells would be stretched
    // along with them. With the same columns only the shapes themselves can differ.
    copy->getSheet(0)->colRuns = original->getSheet(0)->colRuns;
    EXPECT_GT(DifferingPixels(*original, book.workbook), 5000);
    EXPECT_LT(DifferingPixels(*original, *copy), 400);
}

TEST_P(SavedShapes, PicturesKeepTheirBytesAndAreStoredOnce) {
    EngineBitmap bitmap;
    bitmap.create(250, 200);
    // Fills the bitmap with a varied pattern. The product is taken in 64 bits, as 49999 squared
    // does not fit into 32 signed ones.
    for (int32_t at = 0; at < 250 * 200; ++at)
        bitmap.pixels()->row16(at / 250)[at % 250] = static_cast<uint16_t>(int64_t{at} * at / 7);
    for (const ImageFormat format : {kFormatJpeg, kFormatPng}) {
        auto picture = xlsShapeImage::fromBytes(sheet, SharedBytes(bitmap.encodeToBuffer(format)), {1, 1});
        picture->name = "Named";
        picture->look.crop.left = 0.25;
        // Each picture is used three times, by its own shape, a stretched fill and a tiled fill,
        // yet the file may hold it only once. That gives two blips for six shapes.
        add(kEllipseShape).fill = {.kind = xlsFillAttr::kStretchedPicture,
                                   .pictureIndex = picture->pictureIndex};
        add(kEllipseShape).fill = {.kind = xlsFillAttr::kTiledPicture,
                                   .pictureIndex = picture->pictureIndex,
                                   .tiles = {.scaleX = 2, .scaleY = 0.5}};
        // Comes last in the round, because the fills above still read the index from the picture
        // that is moved away here.
        xlsDrawingList::of(sheet).append(std::move(picture));
    }
    const auto copy = reopened(book.workbook);
    EXPECT_EQ(ShapesOf(*copy), ShapesOf(book.workbook));
    // The bytes must be identical to the originals, so pictures may not be encoded again on the
    // way.
    ASSERT_EQ(copy->getBlipCount(), 2);
    for (int32_t index = 0; index < 2; ++index)
        EXPECT_TRUE(std::ranges::equal(copy->getBlip(index)->loadData().span(),
                                       book.workbook.getBlip(index)->loadData().span()));
}

TEST(SavedPictures, OfAnUnknownFormatKeepTheirBytesInXlsx) {
    TestBook book;
    TestFolder folder;
    const auto bytes = BytesOf("no picture that is known here");
    static_cast<xlsShapeImage&>(AddShape(book.sheet(), kPictureShape, u"B3:D10")).pictureIndex =
        book.workbook.addBlip({.data = SharedBytes(CMemStream(bytes).readRest())});
    // An unknown format cannot be written to xls, and saving says so instead of dropping the
    // picture. The xlsx file takes the bytes as they are.
    EXPECT_FALSE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xls));
    EXPECT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xlsx));
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    ASSERT_EQ(copy->getBlipCount(), 1);
    EXPECT_TRUE(std::ranges::equal(copy->getBlip(0)->loadData().span(), bytes));
}

// A phone's photos together are larger than the memory of an app.
TEST(SavedPictures, TakeNoMemoryWhileNobodySeesThem) {
    constexpr size_t kPhoto = 6 << 20;
    std::string photo = ReadTestFile(KX_TEST_DATA "/image/color.jpg");
    // Pads the small picture with blanks behind its end to 6 MiB, so that it weighs as much as a
    // photo but is still recognised by its beginning.
    photo.resize(kPhoto, ' ');
    TestFolder folder;
    for (const WorkbookFormat format : {WorkbookFormat::xls, WorkbookFormat::xlsx}) {
        TestBook book;
        const size_t before = g_HeapAccount.used();
        // Leaves room for three photos, while six are added, so they cannot all stay in memory.
        // The old limit returns at the end of each round.
        const ScopedValue limit(g_HeapAccount.limit, before + 3 * kPhoto);
        for (int count = 0; count < 6; ++count) {
            // Another last byte makes each photo different; equal ones would be stored once, and
            // six blips could not be expected.
            photo.back() = static_cast<char>(count);
            auto picture = xlsShapeImage::fromBytes(
                book.sheet(), SharedBytes(CMemStream(BytesOf(photo)).readRest()), {1, count});
            ASSERT_TRUE(picture);
            xlsDrawingList::of(book.sheet()).append(std::move(picture));
        }
        // After six photos less than one may still take up heap, so their bytes must be held
        // elsewhere.
        EXPECT_LT(g_HeapAccount.used(), before + kPhoto);
        ASSERT_TRUE(WorkbookSave(book.workbook, folder / "saved", format));
        const auto copy = WorkbookOpen(folder / "saved");
        copy->loadAllSheets();
        ASSERT_EQ(copy->getBlipCount(), 6);
        // The string still ends in 5 from the last round of the loop, which makes it the photo at
        // index 5.
        EXPECT_TRUE(std::ranges::equal(copy->getBlip(5)->loadData().span(), BytesOf(photo)));
        // Saving what was just opened has to pass its photos on under the same limit. It goes to a
        // new path.
        EXPECT_TRUE(WorkbookSave(*copy, folder / "again", format));
    }
}

TEST(SavedPictures, KeepTheirFormAndTransparencyInXlsx) {
    TestBook book;
    TestFolder folder;
    auto& picture = static_cast<xlsShapeImage&>(AddShape(book.sheet(), kPictureShape, u"B3:D10"));
    // The bytes need not be a real picture, since only the settings of the shape are compared.
    picture.pictureIndex =
        book.workbook.addBlip({.data = SharedBytes(CMemStream(BytesOf("any picture")).readRest())});
    picture.look.transparency = 40;
    picture.form = kEllipseShape;
    ASSERT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xlsx));
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    const auto* read =
        dynamic_cast<const xlsShapeImage*>(xlsDrawingList::objectsOf(*copy->getSheet(0)).front().get());
    // The cast gives null if the shape came back as something else, for instance as an ellipse
    // with a picture in it.
    ASSERT_TRUE(read);
    EXPECT_EQ(read->look.transparency, 40);
    EXPECT_EQ(read->form, kEllipseShape);
}

// The format has neither.
TEST(SavedPictures, LookTheSameInXlsWhenTheyAreCutToAShapeOrTranslucent) {
    TestBook book;
    TestFolder folder;
    EngineBitmap red;
    red.create(40, 30);
    red.fill(0x0000FF);
    const int32_t blip = book.workbook.addBlip({.data = SharedBytes(red.encodeToBuffer(kFormatPng))});
    const auto add = [&](std::u16string_view cells) -> xlsShapeImage& {
        auto& picture = static_cast<xlsShapeImage&>(AddShape(book.sheet(), kPictureShape, cells));
        picture.pictureIndex = blip;
        return picture;
    };
    add(u"B2:D6").form = kEllipseShape;
    add(u"B8:D12").look.transparency = 60;
    const auto pixels = [](xlsWorkbook& workbook) { return ShapeWindow(*workbook.getSheet(0)).paint(); };
    ASSERT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xls));
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    // Gives both sheets the same column widths, as the pixels are compared one by one.
    copy->getSheet(0)->colRuns = book.sheet().colRuns;
    const std::vector<uint16_t> before = pixels(book.workbook), after = pixels(*copy);
    const std::set<uint16_t> colors(before.begin(), before.end());
    // At least the ground, the full red and the translucent tone must appear, which shows that
    // both pictures were painted.
    EXPECT_GE(colors.size(), 3u);
    int64_t differing = 0;
    // Compares the full colour values and not just white against the rest, since a lost
    // transparency would otherwise go unseen.
    for (size_t at = 0; at < before.size(); ++at) differing += before[at] != after[at];
    EXPECT_LT(differing, 1000);  // the edges, by a pixel
}

TEST(ClipImages, ShowAllOfTheShapeOnAClearGround) {
    TestBook book;
    xlsShapeBase& shape = AddShape(book.sheet(), kRectangleShape, u"B2:C3");
    shape.anchor.size = {1500, 750};
    // Without an outline the picture is exactly as large as the shape itself.
    shape.line.style = kPenNone;
    // The size 1500 by 750 becomes 200 by 100 pixels. Turned by 30 degrees, the box around it is
    // 200*0.866+100*0.5, about 223, wide and 200*0.5+100*0.866, about 187, high.
    for (const auto& [degrees, size] :
         {std::pair(0, PixelSize{200, 100}), std::pair(30, PixelSize{224, 186})}) {
        shape.rotation = degrees;
        EngineBitmap shown;
        ASSERT_TRUE(shown.decodeMemory(drawShapeAsPng(shape, shape.getOuterBounds()).span(), {}));
        EXPECT_NEAR(shown.width(), size.width, 2);
        EXPECT_NEAR(shown.height(), size.height, 2);
        // The upright rectangle fills its picture and may do without a mask; the turned one leaves
        // corners that have to be clear.
        ASSERT_TRUE(shown.mask() || degrees == 0);
        if (degrees == 0) continue;
        EXPECT_EQ(shown.mask()->row(2)[2], 0);
        EXPECT_EQ(shown.mask()->row(shown.height() / 2)[shown.width() / 2], UINT8_MAX);
    }
}

// Runs each SavedShapes test for both formats. The first argument is empty, so the test names have
// no prefix; those ending in 0 are for xls, those ending in 1 for xlsx.
INSTANTIATE_TEST_SUITE_P(, SavedShapes, testing::Values(WorkbookFormat::xls, WorkbookFormat::xlsx));

}  // namespace
}  // namespace kx::sheet

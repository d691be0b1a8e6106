/*
 * Paints pages made up in memory and looks at the result: against stored pictures, against another
 * painting, or at single pixels. The fixture adds boxes, polygons, pictures and shapes to the page
 * it takes from PaintedPage, and a test then calls paintAll() or paint(). Tests of text also read
 * the character rectangles that painting or MeasureTextBlock() leaves in the paragraphs. Page
 * coordinates are finer than pixels, and y grows downwards.
 */
#include "engine/viewer/draw/page_paint.h"

#include "engine/api/state/globals.h"
#include "engine/image/codec/image_detect.h"
#include "engine/viewer/draw/text_paint.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/reflow/sheet_rows.h"
#include "tests/viewer/painted_page.h"

namespace kx {

namespace {

class PagePaintTest : public PaintedPage {
protected:
    PagePaintTest() {
        // Boxes and polygons name their style by its number in the document, so it is entered once
        // here and shared by all that the helpers add.
        m_style = view.document->internLineStyle({.m_nWidth = 60,
                                                  .m_nCompound = 1,
                                                  .m_nLineColor = 0x0000FF,
                                                  .m_nFillColor = 0x80FFFF,
                                                  .m_nPenStyle = 1});
    }

    // The page holds its items by pointer, so the returned reference stays good when more items
    // are added, but not after m_Items is cleared.
    MemoStyledBox& addBox(uint8_t shape, const MemoRect& rect) {
        auto& box = page.addItem<MemoStyledBox>();
        box.m_nStyle = m_style;
        box.m_nShape = shape;
        box.m_Rect = rect;
        return box;
    }
    void addTriangle(MemoPolyline::Operation operation, int32_t x = 0) {
        auto& polygon = page.addItem<MemoPolyline>();
        polygon.m_nStyle = m_style;
        polygon.m_nOperation = operation;
        polygon.m_Points = {{x, 800}, {x + 700, 800}, {x + 350, 1400}};
        // One polygon of three points; the counts say how the list of points is divided.
        polygon.m_Counts = {3};
    }
    // A picture of four fields: red and green above blue and white.
    MemoShape& addPicture(const MemoRect& rect) {
        EngineBitmap picture;
        picture.create(40, 40);
        picture.fill(0xFFFFFF);
        for (int32_t y = 0; y < 40; ++y) {
            for (int32_t x = 0; x < 40; ++x) {
                // The lower right field keeps the white of the fill. Elsewhere y is asked first:
                // (5, 30) is blue, (5, 5) red and (30, 5) green.
                if (x < 20 || y < 20)
                    picture.pixels()->row16(y)[x] = y >= 20 ? kBlue : x < 20 ? kRed : kGreen;
            }
        }
        auto& frame = page.addItem<MemoShape>();
        frame.m_nShapeType = MemoShape::kPictureFrame;
        frame.m_Rect = rect;
        // The index is the number of pictures so far, which the new one gets when it is added
        // below. Adding the picture first would make the frame point one too far.
        frame.addAttribute(
            MemoShapePicture{.picture = static_cast<uint16_t>(page.m_Pictures.size()), .isFill = false});
        page.addPicture().setSourceBuffer(SharedBytes(picture.encodeToBuffer(kFormatPng)));
        return frame;
    }
    void addOneOfEach() {
        addBox(MemoStyledBox::kRectangle, {100, 100, 700, 500});
        addBox(MemoStyledBox::kEllipse, {1000, 100, 700, 500});
        addBox(MemoStyledBox::kLine, {1900, 100, 2600, 600}).m_nOpacity = 128;
        addTriangle(MemoPolyline::kDraw, 100);
        // Two triangles, from 0 to 700 and from 1000 to 1700, make up the clip. The next box, from
        // 1100 to 1900, shows just where it meets them; after the clip is popped, the box behind
        // it is drawn whole.
        addTriangle(MemoPolyline::kPushClip);
        addTriangle(MemoPolyline::kAddToClip, 1000);
        addBox(MemoStyledBox::kRectangle, {1100, 700, 800, 400});
        addTriangle(MemoPolyline::kPopClip);
        addBox(MemoStyledBox::kRectangle, {1900, 1000, 500, 300});
        addPicture({2100, 700, 600, 600}).addAttribute(MemoRotation{30});
        addText(300, 480, 240, u"Over it all");
    }
    void addShapes() {
        enum Type : int16_t { kRectangle = 1, kEllipse = 3, kRightArrow = 13, kLine = 20 };
        // Kept apart from adding to the page, because the children of a group are dressed the same
        // way but belong to the group.
        const auto dress = [](MemoShape& shape, int16_t type, const MemoRect& rect) -> MemoShape& {
            shape.m_nShapeType = type;
            shape.m_Rect = rect;
            shape.addAttribute(MemoFill{MemoFill::kSolid});
            shape.addAttribute(MemoFillColor{0x80FFFF});
            shape.addAttribute(MemoLineDash{1});
            shape.addAttribute(MemoLineCompound{1});
            shape.addAttribute(MemoLineColor{0x0000FF});
            shape.addAttribute(MemoLineWidth{30});
            return shape;
        };
        const auto add = [&](int16_t type, const MemoRect& rect) -> MemoShape& {
            return dress(page.addItem<MemoShape>(), type, rect);
        };

        add(MemoShape::kBackground, {0, 0, 10, 10}).addAttribute(MemoFillColor{0xF0E0E0});
        add(kRightArrow, {100, 100, 700, 500}).addAttribute(MemoRotation{45});
        add(kEllipse, {1000, 100, 600, 400})
            .addAttribute(MemoShadow{.type = 1, .color = 0x808080, .offset = {90, 90}});
        add(kLine, {1800, 100, 900, 400}).addAttribute(MemoEndArrow{1, 8});

        auto& group = page.addItem<MemoShapeGroup>();
        // The x also moves the child down, so the two rectangles are stepped: one at (100, 900),
        // the other at (300, 1100).
        for (const int32_t x : {100, 300})
            dress(*group.m_Children.emplace_back(std::make_unique<MemoShape>()), kRectangle,
                  {x, 800 + x, 400, 200});

        MemoShape& picture = addPicture({1000, 800, 600, 500});
        picture.m_nShapeType = kEllipse;
        // Replaces the frame's attributes, so that the picture fills an ellipse. The index 0 is
        // right only if this is the first picture on the page, so addShapes() must come before
        // other helpers that add pictures.
        picture.m_Attributes = {MemoFill{MemoFill::kPicture}, MemoShapePicture{.picture = 0}};

        auto& symbol = page.addItem<MemoShape>();
        symbol.m_nShapeType = MemoShape::kSymbol;
        symbol.m_Rect = {1900, 800, 400, 400};
        symbol.addAttribute(MemoSymbol{7, 0xFF0000});
    }

    // Pixels of 16 bits with five for red, six for green and five for blue, as row16() gives them,
    // unlike the 24-bit colours of styles and attributes.
    static constexpr uint16_t kRed = 0xF800, kGreen = 0x07E0, kBlue = 0x001F, kWhite = 0xFFFF;
    uint16_t m_style;
};

TEST_F(PagePaintTest, ItemsOfEachKind) {
    addOneOfEach();
    ExpectLooksLike(paintAll(), "page_items", 2);
}

TEST_F(PagePaintTest, Shapes) {
    addShapes();
    ExpectLooksLike(paintAll(), "page_shapes", 2);
}

// The view is composed of parts that are painted at different times.
TEST_F(PagePaintTest, PartsFitTogether) {
    constexpr VxPoint kSize{50, 37};
    // How far a pixel may differ between a part and the whole.
    constexpr int32_t kRounding = 8;

    // This order is needed: the ellipse in addShapes() names picture 0, while addPicture() takes
    // the next free index.
    addShapes();
    addOneOfEach();
    for (const int32_t zoom : {63, 100, 250}) {
        view.zoom = zoom;
        // The loops below leave the scroll at the last part, and the whole view has to be painted
        // from the origin.
        view.scroll = {};
        const EngineBitmap whole = paintAll();
        // Only parts that fit in full are compared; narrower strips at the right and lower edges
        // are left out.
        for (int32_t y = 0; y + kSize.y < whole.height(); y += kSize.y) {
            for (int32_t x = 0; x + kSize.x < whole.width(); x += kSize.x) {
                view.scroll = {x, y};
                EXPECT_LE(LargestDifference(paint(kSize.x, kSize.y), whole, {x, y}), kRounding)
                    << "at " << zoom << " percent, from " << x << ", " << y;
            }
        }
    }
}

TEST_F(PagePaintTest, PicturesAreTurnedAndMirrored) {
    // The fields are listed as upper left, upper right, lower left, lower right. A turn by 90 is
    // clockwise: blue moves from the lower left to the upper left, and red from there to the upper
    // right.
    struct Case {
        MemoFlip flip;
        int16_t rotation;
        std::array<uint16_t, 4> fields;
    };
    for (const auto& [flip, rotation, fields] : std::initializer_list<Case>{
             {{}, 0, {kRed, kGreen, kBlue, kWhite}},
             {{.horizontal = true}, 0, {kGreen, kRed, kWhite, kBlue}},
             {{.vertical = true}, 0, {kBlue, kWhite, kRed, kGreen}},
             {{}, 90, {kBlue, kRed, kWhite, kGreen}},
         }) {
        // Items and pictures are cleared together, since the frame finds its picture by index.
        page.m_Items.clear();
        page.m_Pictures.clear();
        MemoShape& frame = addPicture({0, 0, 1440, 1440});
        frame.addAttribute(flip);
        frame.addAttribute(MemoRotation{rotation});
        const EngineBitmap painted = paintAll();
        // The frame of 1440 units is 96 pixels wide, 15 units to a pixel, so the middles of its
        // halves are at 24 and 72. That keeps clear of the edges, where colours may blend.
        constexpr VxPoint kMiddles[] = {{24, 24}, {72, 24}, {24, 72}, {72, 72}};
        for (size_t i = 0; i < fields.size(); ++i) {
            EXPECT_LE(Difference(painted.pixels()->row16(kMiddles[i].y)[kMiddles[i].x], fields[i]), 8)
                << "field " << i << " of " << flip.horizontal << flip.vertical << ' ' << rotation;
        }
    }
}

TEST_F(PagePaintTest, ShapesNeedRoomForTheirLine) {
    // The shape is given a line but no fill, and it is alone on the page. Any pixel that differs
    // from an all-white bitmap of the same size therefore comes from the line.
    const auto isDrawn = [&](const MemoRect& rect) {
        page.m_Items.clear();
        auto& shape = page.addItem<MemoShape>();
        shape.m_nShapeType = 1;
        shape.m_Rect = rect;
        shape.addAttribute(MemoLineDash{1});
        shape.addAttribute(MemoLineCompound{1});
        shape.addAttribute(MemoLineColor{0x0000FF});
        shape.addAttribute(MemoLineWidth{30});
        const EngineBitmap painted = paintAll();
        EngineBitmap empty;
        empty.create(painted.width(), painted.height());
        empty.fill(0xFFFFFF);
        return LargestDifference(painted, empty, {}) > 0;
    };
    EXPECT_TRUE(isDrawn({700, 300, 400, 400}));
    // A width of 0 still leaves a line to be seen, but a negative width or height leaves nothing.
    EXPECT_TRUE(isDrawn({700, 300, 0, 400}));
    EXPECT_FALSE(isDrawn({700, 300, -400, 400}));
    EXPECT_FALSE(isDrawn({700, 800, 400, -400}));
}

TEST_F(PagePaintTest, TemplatesAreSeenOnThePagesThatFollowThem) {
    const auto makeTemplate = [&] {
        auto sheet = std::make_unique<MemoPage>();
        sheet->m_Header.m_nMasterKey = 7;
        auto& box = sheet->addItem<MemoStyledBox>();
        box.m_nStyle = m_style;
        box.m_Rect = {0, 0, 1440, 1440};
        return sheet;
    };
    view.document->addMasterPage(makeTemplate());
    // Pixel 48 is 720 units in, the middle of the template's box. Each call paints anew, so it
    // sees the change made to the header just before.
    const auto isPainted = [&] { return paintAll().pixels()->row16(48)[48] != kWhite; };
    EXPECT_FALSE(isPainted());
    // A page follows a template by naming its key; that the template is in the document is not
    // enough.
    page.m_Header.m_nLinkId = 7;
    EXPECT_TRUE(isPainted());
    page.m_Header.m_nLayout = 6;  // the page that doesn't follow
    EXPECT_FALSE(isPainted());
}

// Nothing is compared: the test passes if painting comes to an end. Positions and sizes are the
// extremes of 32 bits, where a right edge reckoned as x plus width no longer fits, as with the
// largest value for both.
TEST_F(PagePaintTest, ItemsMayClaimAnyPlace) {
    constexpr int32_t kFar = std::numeric_limits<int32_t>::max(), kNear = std::numeric_limits<int32_t>::min();
    for (const int32_t x : {kNear, 0, kFar}) {
        for (const int32_t size : {kNear, 0, kFar}) {
            addBox(MemoStyledBox::kRectangle, {x, x, size, size});
            addBox(MemoStyledBox::kLine, {x, 0, size, kFar});
            addPicture({x, x, size, size});
            addText(x, x, 240, u"far away", size).m_Layout.angle = 77;
        }
    }
    addText(0, 500, 0, u"no size");
    // The numbers 999 here and below name a font and a style far beyond those entered, so painting
    // must cope with a lookup that finds nothing.
    addText(0, 500, -30, u"none at all").m_Paragraphs[0].m_nFontIndex = 999;
    addBox(MemoStyledBox::kEllipse, {0, 0, 9, 9}).m_nStyle = 999;
    view.zoom = 400;
    paint(50, 50);
}

TEST_F(PagePaintTest, ChartsOfASheetComeInReadingOrder) {
    // A plain item in front, which has to stay there; the order is read from the second item on.
    page.addItem<MemoItem>();
    for (const auto& [type, x, y] : {std::array{211, 50, 100}, {1, 0, 0}, {75, 300, 20}, {211, 10, 100}}) {
        auto& shape = page.addItem<MemoShape>();
        shape.m_nShapeType = static_cast<int16_t>(type);
        shape.m_Rect = {x, y, 9, 9};
    }
    SortCanvasShapes(page);
    std::vector<int32_t> order;
    for (size_t i = 1; i < page.m_Items.size(); ++i) order.push_back(page.m_Items[i]->m_Rect.x);
    // Each x is different and tells which shape it is. The shape of type 1 keeps its second place.
    // The other three share the remaining places from top to bottom, 20 before 100, and from left
    // to right where the tops are equal, 10 before 50.
    EXPECT_EQ(order, (std::vector{300, 0, 10, 50}));
}

// ---- Text

TEST_F(PagePaintTest, Text) {
    addText(100, 300, 300, u"Typography");
    addText(1700, 300, 200, u"a bit wider", 1020);
    // A width gives alignment something to work with: the text is placed or spread within the 1200
    // units, not just set at x.
    addText(100, 600, 200, u"right", 1200).m_Layout.alignment = MemoAlignment::right;
    addText(1400, 600, 200, u"in the very middle", 1440).m_Layout.alignment = MemoAlignment::justified;
    addText(2600, 1300, 200, u"turned").m_Layout.angle = 270;
    MemoTextBlock& runs = addText(100, 900, 240, u"E = mc");
    addRun(runs, {.m_nSize = 120, .m_nColor = 0x0000FF, .m_nScript = 1}, u"2");
    addRun(runs, {.m_nSize = 240, .m_bUnderline = true}, u" under");
    addRun(runs, {.m_nSize = 240, .m_bItalic = true, .m_bUnderline = true, .m_bStrikeout = true}, u"neath");
    addText(100, 1350, 160, u"two\nlines");
    MemoTextBlock& marked = addText(800, 1350, 240, u"found and found");
    marked.m_Paragraphs[0].setMarks(0, 5, kMemoFound);
    // The second "found" begins at character 10, after "found and ".
    marked.m_Paragraphs[0].setMarks(10, 5, kMemoCurrent);
    // Marks are painted only in this mode. It is a global property, so it is put back below,
    // before other tests paint text.
    Globals().properties.searchMarkingMode = true;
    view.zoom = 200;
    ExpectLooksLike(paintAll(), "page_text", 2);
    Globals().properties = {};
}

// Else a found word would be black on black where the user reads white text.
TEST_F(PagePaintTest, TextKeepsItsColourWhereMarksAreNotShown) {
    MemoTextBlock& block = addText(100, 600, 400, u"");
    // The run becomes a second paragraph behind the empty one, so the marks below go to paragraph
    // 1.
    addRun(block, {.m_nSize = 400, .m_nColor = 0x0000FF}, u"found");
    const EngineBitmap plain = paintAll();
    // The marking mode is off here, so both paintings must agree in each pixel.
    block.m_Paragraphs[1].setMarks(0, 5, kMemoFound);
    EXPECT_EQ(LargestDifference(paintAll(), plain, {}), 0);
}

TEST_F(PagePaintTest, NotesWhereCharactersStand) {
    MemoTextBlock& block = addText(200, 800, 240, u"ab");
    addRun(block, {.m_nSize = 240}, u"cd");
    block.m_Paragraphs[1].setMarks(0, 2, kMemoCurrent);
    view.zoom = 300;
    view.scroll = {77, 33};  // which makes no difference
    // A small part is enough: the places of all characters are noted, in units of the page,
    // whatever the zoom, the scroll and the size painted.
    paint(100, 100);

    int32_t x = 200;
    for (const MemoParagraph& paragraph : block.m_Paragraphs) {
        for (const VxRect& character : paragraph.m_CharRects) {
            // Each character begins where the one before it ended, also from one run to the next.
            // The rectangles reach from above 650 to a little below 800, the baseline given to
            // addText().
            EXPECT_NEAR(character.left, x, 5);
            EXPECT_GT(character.right, character.left + 100);
            EXPECT_TRUE(character.top < 650 && character.bottom > 800 && character.bottom < 900);
            x = character.right;
        }
    }
    const MemoParagraph& match = block.m_Paragraphs[1];
    // The second run is marked as the current match, so the hits noted for the document are its
    // first and last characters, c and d.
    EXPECT_EQ(view.document->m_Search.firstHit, match.m_CharRects[0]);
    EXPECT_EQ(view.document->m_Search.lastHit, match.m_CharRects[1]);
    EXPECT_EQ(match.m_Bounds.left, match.m_CharRects[0].left);
    EXPECT_EQ(match.m_Bounds.right, match.m_CharRects[1].right);
}

// What is drawn first is last in the text.
TEST_F(PagePaintTest, CharactersKeepTheirPlacesFromRightToLeft) {
    MemoTextBlock& block = addText(200, 800, 240, u"ab שלום");
    block.m_bRightToLeft = true;
    MeasureTextBlock(view, block);
    const std::vector<VxRect>& places = block.m_Paragraphs[0].m_CharRects;
    // Pairs of characters as they stand from left to right. The Hebrew letters, 3 to 6, run
    // backwards and come first, while "ab" keeps its own direction and stands to the right of
    // them.
    for (const auto& [left, right] : {std::pair{6, 5}, {5, 4}, {4, 3}, {3, 0}, {0, 1}}) {
        EXPECT_LT(places[left].left, places[right].left) << left << ' ' << right;
    }
}

TEST_F(PagePaintTest, ALineFillsItsWidthInAnyFontsAndDirection) {
    // Each line is split in the middle of a word, with the second part in a larger font, so the
    // width has to be shared out over both runs together.
    const std::pair<std::u16string_view, std::u16string_view> cases[] = {{u"one", u"a two"},
                                                                         {u"שלום", u"ם לכל"}};
    for (const auto& [first, rest] : cases) {
        MemoTextBlock& block = addText(200, 800, 240, std::u16string(first));
        addRun(block, {.m_nSize = 300}, std::u16string(rest));
        block.m_Rect.width = 2000;
        block.m_bRightToLeft = first != u"one";
        block.m_Layout.alignment = MemoAlignment::justified;
        MeasureTextBlock(view, block);
        // Grows to take in all characters of both runs. It should reach from x, 200, to x plus the
        // width, 2200.
        VxRect place = block.m_Paragraphs[0].m_CharRects[0];
        for (const MemoParagraph& paragraph : block.m_Paragraphs) {
            for (const VxRect& character : paragraph.m_CharRects) place.unite(character);
        }
        EXPECT_NEAR(place.left, 200, 30);
        EXPECT_NEAR(place.right, 2200, 30);
    }
}

TEST_F(PagePaintTest, TextForTheScreenStandsInItsLines) {
    MemoTextBlock& block = addText(0, 0, 240, u"one two");
    block.setOverrideRect({100, 1000, 900, 640});
    // A line ends before the character it names, so the first one holds "one". The space,
    // character 3, falls to the second line, whose t is to stand at 300 all the same.
    block.m_ReflowLines = {{.x = 100, .endX = 500, .height = 320, .paragraph = 0, .character = 3},
                           {.x = 300, .endX = 700, .height = 320, .paragraph = 1, .character = 7}};
    view.viewFlags = PageView::kSingleBitmap;
    MeasureTextBlock(view, block);
    // Measuring again below fills this same vector, so the reference also shows the later result.
    const std::vector<VxRect>& places = block.m_Paragraphs[0].m_CharRects;
    EXPECT_NEAR(places[0].left, 100, 15);
    EXPECT_NEAR(places[4].left, 300, 15);  // the space before it takes no room
    EXPECT_NEAR(places[4].top - places[0].top, 320, 15);

    // Roundings do not add up over the lines of a long text.
    constexpr int32_t kLines = 1000, kHeight = 322;
    block.m_ReflowLines.clear();
    block.m_Paragraphs[0].m_Text.assign(kLines, u'x');
    // Line i ends at character i, so each line holds a single x.
    for (int32_t i = 1; i <= kLines; ++i) block.m_ReflowLines.push_back({100, 200, kHeight, 0, i});
    // The y is the lower edge: it equals the height of all lines, 322000, which puts the top at 0
    // and the end of the first line near 322.
    block.setOverrideRect({100, kLines * kHeight, 900, kLines * kHeight});
    MeasureTextBlock(view, block);
    // Rounding each line down to whole pixels of 15 units would turn 322 into 315. Over 1000 lines
    // that is 7000 units, far more than the 100 allowed here.
    EXPECT_NEAR(places[0].bottom, kHeight, 100);
}

}  // namespace

}  // namespace kx

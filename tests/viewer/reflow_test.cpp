/*
 * Lays pages out anew for a narrow screen and checks where text, pictures, tables and groups end
 * up. Each test fills a page with items, calls the reflow and then reads the new places with
 * getRect(true), while getRect(false) still gives the original ones. The y of a text block's new
 * place is its bottom edge, whereas for pictures and tables it is the top, and many sums below
 * depend on this. Start and end markers among the items enclose groups that are moved or set
 * together.
 */
#include "engine/viewer/reflow/reflow_page.h"

#include <gtest/gtest.h>

#include "engine/api/state/globals.h"
#include "engine/common/screen.h"
#include "engine/viewer/draw/text_layout.h"
#include "engine/viewer/draw/text_paint.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/reflow/reflow_text.h"
#include "engine/viewer/reflow/top_text.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/zoom.h"

namespace kx {
namespace {

// A pixel is 15 twips: the screen is 6000 by 9000 twips, with margins of 45.
constexpr int32_t kMargin = 45, kWidth = 5910, kHeight = 8910;

class Reflow : public testing::Test {
protected:
    // At zoom 100 a screen of 400 by 600 pixels is 6000 by 9000 twips, the base of the constants
    // above.
    void SetUp() override {
        SetScreenSize(400, 600);
        context.zoom = 100;
        context.document = std::make_shared<MemoObject>();
        context.document->m_Fonts = {{.m_FaceName = u"Roboto", .m_nSize = 240},
                                     {.m_FaceName = u"Roboto", .m_nSize = 480}};
        context.page = std::make_shared<MemoPage>();
    }
    // The document type is global, and the sheet test changes it; left as it is, it would reach
    // the tests that follow.
    void TearDown() override { Globals().document.type = DocumentType::none; }

    MemoPage& page() { return *context.page; }
    // The page holds its items by pointer, so the returned reference stays valid while more items
    // are added.
    MemoTextBlock& addText(std::u16string text, uint16_t font = 0) {
        auto& block = page().addItem<MemoTextBlock>();
        block.addParagraph(std::move(text), font);
        return block;
    }
    template <typename Item>
    Item& addItem(MemoRect rect) {
        auto& item = page().addItem<Item>();
        item.m_Rect = rect;
        return item;
    }
    MemoTypedBox& addMarker(int32_t type, MemoRect rect = {}) {
        auto& marker = addItem<MemoTypedBox>(rect);
        marker.m_nType = type;
        return marker;
    }

    EngineContext context;
};

// The texts of the block's lines.
std::vector<std::u16string> Lines(const MemoTextBlock& block) {
    std::vector<std::u16string> lines;
    size_t start = 0;
    // A reflowed line records where it ends, as a paragraph and a character in it. The loop turns
    // that into an offset in the whole text: after a first paragraph of 4 characters, paragraph 1,
    // character 0 is offset 4.
    for (const MemoReflowLine& line : block.m_ReflowLines) {
        size_t end = line.character;
        for (int32_t i = 0; i < line.paragraph; ++i)
            if (i < static_cast<int32_t>(block.m_Paragraphs.size()))
                end += block.m_Paragraphs[i].m_Text.size();
        // A paragraph index one past the last stands for the end of the text, whatever the
        // character says.
        if (line.paragraph == static_cast<int32_t>(block.m_Paragraphs.size())) end = block.getTextLength();
        lines.push_back(block.getText().substr(start, end - start));
        start = end;
    }
    return lines;
}

std::u16string Joined(const std::vector<std::u16string>& lines) {
    std::u16string text;
    for (const std::u16string& line : lines) text += line;
    return text;
}

TEST_F(Reflow, KeepsTheLinesOfAnAddress) {
    MemoTextBlock& block = addText(u"Ann ");
    // Only this paragraph asks for a new line, so "Rome" continues on the line it starts.
    block.addParagraph(u"Main Street 5, ").m_bBeginsLine = true;
    block.addParagraph(u"Rome");
    int32_t y = 0;
    ReflowTextBlock(ReflowView(context), block, y);
    EXPECT_EQ(Lines(block), (std::vector<std::u16string>{u"Ann ", u"Main Street 5, Rome"}));
}

TEST_F(Reflow, ShowsPaleTextInBlackBecauseItsBackgroundIsGone) {
    context.viewFlags = PageView::kSingleBitmap;
    context.document->m_Fonts[0].m_nColor = 0xFFFFFF;
    context.document->m_Fonts[1].m_nColor = 0x0000C0;
    MemoTextBlock& text = addText(u"white");
    text.addParagraph(u"red", 1);
    const auto colors = [&] {
        std::vector<uint32_t> found;
        for (const PlacedText& placed : LayoutTextBlock(context, text))
            found.push_back(placed.font.getColor());
        return found;
    };
    ReflowCurrentPage(context);
    EXPECT_EQ(colors(), (std::vector<uint32_t>{0, 0x0000C0}));
    context.viewFlags = 0;
    // The page is not reflowed again, so black must be chosen when the text is laid out, and the
    // font must keep its own white.
    EXPECT_EQ(colors(), (std::vector<uint32_t>{0xFFFFFF, 0x0000C0}));
}

TEST_F(Reflow, DrawsTextAsItWasLaidOutAnew) {
    context.viewFlags = PageView::kSingleBitmap;
    context.document->m_Fonts[0].m_nLetterSpacing = 300;
    MemoTextBlock& text = addText(u"no\u00A0break");
    // The rotation belongs to the original layout. If it were still applied to the reflowed text,
    // the bounds measured below would not match the line.
    text.m_Layout = {.angle = 90, .rotationCentre = {4000, 4000}};
    ReflowCurrentPage(context);
    MeasureTextBlock(context, text);
    const VxRect drawn = text.m_Paragraphs[0].m_Bounds;
    const MemoRect place = text.getRect(true);
    // The tolerance of 15 twips is one pixel.
    EXPECT_NEAR(drawn.left, text.m_ReflowLines[0].x, 15);
    EXPECT_NEAR(drawn.right, text.m_ReflowLines[0].endX, 15);
    // A text block's y is its bottom, so y - height is its top.
    EXPECT_GE(drawn.top, place.y - place.height);
}

TEST_F(Reflow, BreaksTextToTheWidthOfTheScreen) {
    std::u16string words;
    for (int i = 0; i < 60; ++i) words += i % 7 == 0 ? u"reflowing " : u"text ";
    MemoTextBlock& latin = addText(words);
    latin.addParagraph(u"in two fonts, one after the other", 1);
    MemoTextBlock& unbroken = addText(std::u16string(200, u'x'));
    MemoTextBlock& korean = addText(std::u16string(100, u'\uAC00'));
    MemoTextBlock& empty = page().addItem<MemoTextBlock>();
    ReflowCurrentPage(context);

    int32_t bottom = kMargin;
    for (const MemoTextBlock* block : {&latin, &unbroken, &korean}) {
        const auto lines = Lines(*block);
        EXPECT_GT(lines.size(), 2u);
        // No character may be lost or doubled at a break, not even the space there.
        EXPECT_EQ(Joined(lines), block->getText());
        int32_t height = 0;
        for (const MemoReflowLine& line : block->m_ReflowLines) {
            EXPECT_EQ(line.x, kMargin);
            EXPECT_LE(line.endX, kMargin + kWidth);
            height += line.height;
        }
        // Nothing more would have fitted, but for one word.
        EXPECT_GT(block->m_ReflowLines[0].endX, kWidth * 3 / 4);
        // The height is added first, because the place expected of a text block has its bottom
        // edge as y.
        bottom += height;
        EXPECT_EQ(block->getRect(true), (MemoRect{kMargin, bottom, kWidth, height}));
    }
    // The space at which a line breaks is kept at the start of the next line.
    for (size_t i = 1; i < Lines(latin).size(); ++i) EXPECT_EQ(Lines(latin)[i][0], u' ');
    // Line heights follow the font: 320 for size 240 and 640 for size 480.
    EXPECT_EQ(latin.m_ReflowLines.front().height, 320);
    EXPECT_EQ(latin.m_ReflowLines.back().height, 640);
    EXPECT_EQ(empty.getRect(true), MemoRect());
    // The page is at least as high as the screen, even when its content is shorter.
    EXPECT_EQ(page().m_Header.m_nExtentY, std::max(bottom + kMargin, 9000));
    EXPECT_EQ(page().m_Header.m_nExtentX, 6000);
    EXPECT_TRUE(IsReflowCurrent(context));
    context.zoom = 150;
    // The line breaks were made for zoom 100, so another zoom makes them outdated.
    EXPECT_FALSE(IsReflowCurrent(context));
}

TEST_F(Reflow, BreaksWordsOnlyWhereTheirScriptAllowsIt) {
    const auto repeated = [](std::u16string_view text) {
        std::u16string all;
        for (int i = 0; i < 40; ++i) all += text;
        return all;
    };
    for (std::u16string_view words : {u"партнерство ", u"don’t ", u"كتاب ", u"zażółć ", u"πρόγραμμα "}) {
        const MemoTextBlock& block = addText(repeated(words));
        ReflowCurrentPage(context);
        const auto wrapped = Lines(block);
        ASSERT_GT(wrapped.size(), 1u);
        // A break inside a word would put a letter first, since the break's space opens the next
        // line.
        for (size_t i = 1; i < wrapped.size(); ++i) EXPECT_EQ(wrapped[i][0], u' ') << i;
    }
    const MemoTextBlock& chinese = addText(repeated(u"「你好」，世界。"));
    MemoTextBlock& hebrew = addText(repeated(u"שלום "));
    hebrew.m_bRightToLeft = true;
    ReflowCurrentPage(context);
    ASSERT_GT(Lines(chinese).size(), 2u);
    // Chinese may break between characters, but closing marks must not begin a line and an opening
    // bracket must not end one.
    for (const std::u16string& line : Lines(chinese)) {
        EXPECT_EQ(std::u16string_view(u"」，。").find(line.front()), std::u16string_view::npos);
        EXPECT_NE(line.back(), u'「');
    }
    // Text that runs from right to left is set against the right margin, so its lines share their
    // end and not their start.
    for (const MemoReflowLine& line : hebrew.m_ReflowLines) EXPECT_EQ(line.endX, kMargin + kWidth);
}

TEST_F(Reflow, FitsPicturesAndKeepsArrangements) {
    auto& wide = addItem<MemoPicture>({100, 100, 2 * kWidth, 3000});
    auto& tall = addItem<MemoPicture>({0, 0, 3000, 2 * kHeight});
    wide.m_nPicture = tall.m_nPicture = 0;
    auto& frame = addItem<MemoShape>({0, 0, 1000, 2 * kHeight});
    frame.m_nShapeType = MemoShape::kPictureFrame;
    const auto& cover = addItem<MemoShape>({0, 0, kWidth, kHeight});
    // The heights stacked above the group: 1500 for the wide picture, a screen for the tall one
    // and two for the frame. The cover shape takes no room.
    const int32_t below = kMargin + 1500 + kHeight + 2 * kHeight;
    addMarker(MemoTypedBox::kGroupStart, {500, 700, 0, 0});
    auto& block = addText(u"as it stands");
    block.m_Rect = {600, 900, 7000, 200};
    auto& line = addItem<MemoStyledBox>({500, 700, 1500, 1700});
    line.m_nShape = MemoStyledBox::kLine;
    addMarker(MemoTypedBox::kGroupEnd);
    ReflowCurrentPage(context);

    // Both pictures are halved with their proportions kept: the wide one because of its width, the
    // tall one because of its height.
    EXPECT_EQ(wide.getRect(true), (MemoRect{kMargin, kMargin, kWidth, 1500}));
    EXPECT_EQ(tall.getRect(true), (MemoRect{kMargin, kMargin + 1500, 1500, kHeight}));
    // A picture frame keeps its size, although it is twice as high as the screen area.
    EXPECT_EQ(frame.getRect(true), (MemoRect{kMargin, kMargin + 1500 + kHeight, 1000, 2 * kHeight}));
    EXPECT_EQ(cover.getRect(true), MemoRect());
    // Items in a group keep their distance from the start marker: 600 - 500 = 100 and 900 - 700 =
    // 200. The block is not wrapped and stays 7000 wide.
    EXPECT_EQ(block.getRect(true), (MemoRect{kMargin + 100, below + 200, 7000, 200}));
    // The rectangle of a line holds its end point instead of a size, so all four numbers move.
    EXPECT_EQ(line.getRect(true), (MemoRect{kMargin, below, kMargin + 1000, below + 1000}));
    // The page grows wider than the screen to hold the group that was not wrapped: 45 + 100 + 7000
    // + 90 = 7235.
    EXPECT_EQ(page().m_Header.m_nExtentX, kMargin + 100 + 7000 + 2 * kMargin);
    EXPECT_EQ(wide.getRect(false).x, 100);
}

TEST_F(Reflow, MarksTheTextOfATableWhereItIsShown) {
    addText(u"above");
    addMarker(MemoTypedBox::kBlockStart, {1500, 2700, 3000, 1000});
    auto& table = addItem<MemoPagePart>({1500, 2700, 3000, 1000});
    MemoTextBlock& cell = addText(u"cell");
    for (MemoElement* painted : {static_cast<MemoElement*>(&table), static_cast<MemoElement*>(&cell)})
        painted->m_bIsOverlay = true;
    cell.m_Paragraphs[0].m_CharRects.assign(4, {1600, 2800, 1700, 3000});
    addMarker(MemoTypedBox::kBlockEnd);
    MemoTextBlock& below = addText(u"below");
    // Going back to 100 shows that repeated reflows do not add their shifts to the character
    // rectangles.
    for (const int32_t zoom : {100, 200, 100}) {
        context.zoom = zoom;
        ReflowCurrentPage(context);
        const MemoRect place = table.getRect(true);
        EXPECT_GT(place.y, page().m_Items[0]->getY(true));
        EXPECT_EQ(place.width, 3000);
        // The left side is the top of the text below, which has to meet the bottom edge of the
        // table.
        EXPECT_EQ(below.getY(true) - below.getHeight(true), place.y + place.height);
        // The rectangle began 100 twips right of and below the table's corner, and keeps that
        // distance and its size of 100 by 200.
        EXPECT_EQ(cell.m_Paragraphs[0].m_CharRects[3],
                  VxRect(place.x + 100, place.y + 100, place.x + 200, place.y + 300));
        EXPECT_FALSE(table.m_bIsOverlay);
        EXPECT_TRUE(cell.m_bIsOverlay);
    }
}

TEST_F(Reflow, KeepsTheTextAtTheTopOfTheScreen) {
    context.viewFlags = PageView::kSingleBitmap;
    // Short and long paragraphs grow differently with the zoom, so scaling the scroll position
    // alone would not find the same text again.
    for (int i = 0; i < 200; ++i)
        addText(i < 50 ? u"short" : u"A paragraph that needs more lines when its letters are large");
    ReflowCurrentPage(context);
    const MemoPlace text{.item = 100};
    context.scroll.y = TwipsToPixels(*TopOfText(page(), text), context.dpi, context.zoom);
    for (const int32_t zoom : {200, 60, 150, 100}) {
        // The position must be scaled while context.zoom still holds the old value. Each round
        // starts from the previous result, so small errors would add up.
        context.scroll = AtZoom(context.scroll, context.zoom, zoom);
        context.zoom = zoom;
        ReflowShownPage(context);
        EXPECT_EQ(FindTopText(page(), HeightAboveScreen(context)), text) << zoom;
    }
}

TEST_F(Reflow, SetsAParagraphGroupAsOneText) {
    MemoTypedBox& start = addMarker(MemoTypedBox::kParagraphStart);
    start.m_Format = {.firstLineIndent = 300,
                      .leftIndent = 200,
                      .rightIndent = 100,
                      .alignment = MemoAlignment::justified,
                      .lineSpacing = 150,
                      .spaceBefore = 50,
                      .spaceAfter = 70,
                      .spacingRule = MemoParagraphFormat::kPercent};
    std::u16string words;
    for (int i = 0; i < 12; ++i) words += u"word after word ";
    MemoTextBlock& first = addText(u"Begins ");
    MemoTextBlock& second = addText(words);
    MemoTextBlock& third = addText(u"and ends.");
    addMarker(MemoTypedBox::kParagraphEnd);
    MemoTextBlock& next = addText(u"next");
    ReflowCurrentPage(context);

    // The indents of 200 and 100 and one more margin are taken off the width: 5910 - 300 - 45 =
    // 5565.
    const int32_t width = kWidth - 300 - kMargin, left = kMargin + 200, right = left + width;
    ASSERT_EQ(first.m_ReflowLines.size(), 1u);
    EXPECT_EQ(first.m_ReflowLines[0].x, left + 300);
    // The three blocks flow as one paragraph: each starts where the one before it ended, on the
    // same line.
    EXPECT_EQ(second.m_ReflowLines[0].x, first.m_ReflowLines[0].endX);
    EXPECT_EQ(third.m_ReflowLines[0].x, second.m_ReflowLines.back().endX);
    EXPECT_EQ(Joined(Lines(second)), words);
    const size_t count = second.m_ReflowLines.size();
    ASSERT_GT(count, 2u);
    for (size_t i = 0; i < count; ++i) {
        // The percentage applies to the font size: 240 * 150 / 100 = 360.
        EXPECT_EQ(second.m_ReflowLines[i].height, 360);
        EXPECT_EQ(second.m_ReflowLines[i].x, i == 0 ? first.m_ReflowLines[0].endX : left);
        // Lines are filled to within what the spaces cannot share.
        EXPECT_GT(second.m_ReflowLines[i].endX, i + 1 < count ? right - 20 : left);
        EXPECT_LE(second.m_ReflowLines[i].endX, right);
    }
    // The last line of a justified paragraph is not stretched to the right edge.
    EXPECT_LT(third.m_ReflowLines[0].endX, right - 100);
    int32_t characters = 0;
    for (int32_t character : second.m_Paragraphs[0].m_CharWidths) characters += character;
    int32_t lines = 0;
    for (const MemoReflowLine& line : second.m_ReflowLines) lines += line.endX - line.x;
    // The character widths include the stretching of the spaces, so together they must equal the
    // lengths of the lines.
    EXPECT_EQ(characters, lines);

    const int32_t bottom = kMargin + 50 + static_cast<int32_t>(count) * 360;
    // The block's place spans the full text width and all its lines, including the first and the
    // last, which it shares with its neighbours.
    EXPECT_EQ(second.getRect(true), (MemoRect{left, bottom, width, static_cast<int32_t>(count) * 360}));
    // The space after the group is 70, and 320 is the height of the next block's own line.
    EXPECT_EQ(next.getRect(true).y, bottom + 70 + 320);
}

TEST_F(Reflow, TheSpaceOfALineBreakTakesNoRoomInAGroup) {
    addMarker(MemoTypedBox::kParagraphStart);
    std::u16string words;
    for (int i = 0; i < 30; ++i) words += u"word ";
    const MemoTextBlock &wrapped = addText(words), &next = addText(u"end");
    addMarker(MemoTypedBox::kParagraphEnd);
    ReflowCurrentPage(context);
    ASSERT_GT(wrapped.m_ReflowLines.size(), 1u);
    // The last line without its leading space, set outside the group, gives the width that the
    // line should have if that space takes none.
    const MemoTextBlock& alone = addText(Lines(wrapped).back().substr(1));
    ReflowCurrentPage(context);

    const auto widthOf = [](const MemoReflowLine& line) { return line.endX - line.x; };
    EXPECT_EQ(widthOf(wrapped.m_ReflowLines.back()), widthOf(alone.m_ReflowLines[0]));
    EXPECT_EQ(next.m_ReflowLines[0].x, wrapped.m_ReflowLines.back().endX);
}

TEST_F(Reflow, AlignsGroupsAndGivesPicturesTheirOwnLines) {
    for (MemoAlignment alignment : {MemoAlignment::left, MemoAlignment::right, MemoAlignment::centre}) {
        // This destroys the items of the previous round, so references to them must not be used
        // any more.
        page().m_Items.clear();
        MemoTypedBox& start = addMarker(MemoTypedBox::kParagraphStart);
        start.m_Format = {.alignment = alignment};
        MemoTextBlock& block = addText(u"line\u00A0");
        MemoTextBlock& second = addText(u"second");
        auto& picture = addItem<MemoPicture>({0, 0, 910, 400});
        picture.m_nPicture = 0;
        addMarker(MemoTypedBox::kParagraphEnd);
        ReflowCurrentPage(context);

        const int32_t width = block.m_ReflowLines[0].endX - block.m_ReflowLines[0].x;
        // The part of the free width to the left of the item, in halves.
        const int32_t share = alignment == MemoAlignment::left    ? 0
                              : alignment == MemoAlignment::right ? 2
                                                                  : 1;
        EXPECT_EQ(block.m_ReflowLines[0].x, kMargin + (kWidth - width) * share / 2);
        // Both words would fit on one line, but the no-break space at the end of the first block
        // ends the line there.
        EXPECT_EQ(second.getRect(true).y, block.getRect(true).y + 240);
        EXPECT_EQ(picture.getRect(true),
                  (MemoRect{kMargin + 2500 * share, second.getRect(true).y, 910, 400}));
    }
}

TEST_F(Reflow, ReadsASheetRowByRow) {
    Globals().document.type = DocumentType::xls;
    addText(u"one");
    addText(u"two");
    auto& table = page().addItem<MemoItem>();
    auto addRow = [&](std::vector<std::u16string> cells) {
        MemoRow& row = table.m_Rows.emplace_back();
        for (const std::u16string& text : cells) {
            // A dash stands for a cell that does not exist, as opposed to one with empty text.
            row.m_Cells.push_back(text == u"-" ? nullptr : std::make_unique<MemoCell>());
            if (text != u"-") row.m_Cells.back()->m_Text = text;
        }
    };
    addRow({u"A", u"-", u"B"});
    addRow({u"", u"hidden column"});
    addRow({u"hidden row"});
    addRow({u"C", u"hidden too", u"D"});
    addRow({u"E"});
    // Counting from 0, row 2 and column 1 are hidden, so their texts must not appear below.
    table.m_Bands = {{MemoAxis::rows, 2, 2, 15, true, 255}, {MemoAxis::columns, 1, 1, 15, true, 800}};
    // In reading order: they are in the fourth row (the third that is seen), and in the first.
    auto& later = addItem<MemoShape>({0, 2 * 255 + 10, 100, 100});
    auto& sooner = addItem<MemoShape>({0, 10, 100, 100});
    later.m_nShapeType = sooner.m_nShapeType = MemoShape::kPicture;
    addItem<MemoBox>({});

    ReflowCurrentPage(context);
    std::vector<std::u16string> items;
    for (const auto& item : page().m_Items) {
        // Whatever is neither text nor one of the two shapes is called "table", so the single such
        // entry below shows that the added box and the table do not both remain.
        const auto* block = item->as<MemoTextBlock>();
        items.push_back(block                   ? block->getText()
                        : item.get() == &later  ? u"later"
                        : item.get() == &sooner ? u"sooner"
                                                : u"table");
    }
    EXPECT_EQ(items, (std::vector<std::u16string>{u"one two", u"table", u"A B ", u"sooner", u"C D ", u"later",
                                                  u"E "}));

    // Once is enough.
    ReflowCurrentPage(context);
    // The rows have already been turned into text; a second reflow must not add them again.
    EXPECT_EQ(page().m_Items.size(), items.size());
}

}  // namespace
}  // namespace kx

// Search and selection on pages, and what tables answer.

#include <gtest/gtest.h>

#include <random>

#include "engine/common/text/utf8.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_passage.h"
#include "engine/viewer/memo/memo_table.h"

namespace kx {
namespace {

// A block for each text; "|" begins a new paragraph. Characters are 10 wide, lines 20 high.
void AddBlock(MemoPage& page, std::u16string_view text) {
    auto& block = page.addItem<MemoTextBlock>();
    block.addParagraph();
    // The block is already on the page when the items are counted, so in a page of blocks alone
    // the first one's characters span 20 to 39 downwards and the second one's 40 to 59. The points
    // in the selection tests depend on this.
    const int32_t top = static_cast<int32_t>(page.m_Items.size()) * 20;
    int32_t x = 0;
    for (char16_t unit : text) {
        // The bar takes no room and x goes on, so the paragraphs of a block stand side by side on
        // one line: in "He|llo" the first l is at 20, right after the e at 10.
        if (unit == u'|') {
            block.addParagraph();
            continue;
        }
        block.m_Paragraphs.back().m_Text += unit;
        block.m_Paragraphs.back().m_CharRects.emplace_back(x, top, x + 9, top + 19);
        x += 10;
    }
}

// The marks of all text on the page, a digit for each character.
std::string Marks(const MemoPage& page) {
    // In the expected strings 2 stands for the current match, 1 for another match and 0 for plain
    // text. A space parts the blocks, but the paragraphs of a block run together without a sign
    // between them.
    std::string marks;
    for (const auto& item : page.m_Items) {
        const auto* block = item->as<MemoTextBlock>();
        if (!block) continue;
        if (!marks.empty()) marks += ' ';
        for (const MemoParagraph& paragraph : block->m_Paragraphs)
            for (size_t i = 0; i < paragraph.m_Text.size(); ++i)
                marks += static_cast<char>('0' + paragraph.getMark(i));
    }
    return marks;
}

// The text holds "in" four times, twice in "Print ink" and twice in "ink inside". Each call moves
// the 2 on by one match and leaves the others at 1; the call after the last match returns false.
TEST(MemoSearch, StepsThroughAllMatchesInBothDirections) {
    MemoObject document;
    MemoPage page;
    AddBlock(page, u"Print in|k");
    AddBlock(page, u"ink inside");

    MemoQuery query{.pattern = "in"};
    std::vector<std::string> found;
    while (document.findOnPage(page, 1, query)) found.push_back(Marks(page));
    EXPECT_EQ(found, (std::vector<std::string>{"002200110 1100110000", "001100220 1100110000",
                                               "001100110 2200110000", "001100110 1100220000"}));
    // The failed call takes the 2 away but leaves all four matches marked. The hit count is that
    // of the matches on the page, not of the steps taken.
    EXPECT_EQ(Marks(page), "001100110 1100110000");
    EXPECT_EQ(document.m_Search.hitCount, 4);

    std::vector<std::string> back;
    // The forward walk has run off the end, so going backward begins at the last match. Each
    // result is put in front of the earlier ones, which makes the list comparable with the forward
    // one.
    query.forward = false;
    while (document.findOnPage(page, 1, query)) back.insert(back.begin(), Marks(page));
    EXPECT_EQ(back, found);
    EXPECT_EQ(document.m_Search.hitCount, 4);

    // Turning round leads away from the current match.
    document.findOnPage(page, 1, query);
    // With no current match left, the first backward call takes the fourth match again and this
    // one the third. Forward must then give the fourth, neither the third once more nor the first.
    document.findOnPage(page, 1, query);
    query.forward = true;
    EXPECT_TRUE(document.findOnPage(page, 1, query));
    EXPECT_EQ(Marks(page), "001100110 1100220000");
}

// The two boxes make one paragraph of the blocks between them, so "b c" is found with "b " at the
// end of one block and "c" at the start of the next.
TEST(MemoSearch, GoesOnFromLineToLineOfAParagraph) {
    MemoObject document;
    MemoPage page;
    page.addItem<MemoTypedBox>().m_nType = MemoTypedBox::kParagraphStart;
    AddBlock(page, u"ab ");
    AddBlock(page, u"cd ab");
    page.addItem<MemoTypedBox>().m_nType = MemoTypedBox::kParagraphEnd;
    // This block lies behind the end of the paragraph. Were it joined to "cd ab", the text would
    // hold a second "b c", and the second search below would not fail.
    AddBlock(page, u" cd");

    EXPECT_TRUE(document.findOnPage(page, 1, {.pattern = "b c"}));
    EXPECT_EQ(Marks(page), "022 20000 000");
    EXPECT_FALSE(document.findOnPage(page, 1, {.pattern = "b c"}));
    // The paragraph box counts as an item too, so the first block is at 40 and the second at 60.
    // The points hit the b and the c, and the text between them has no line break.
    EXPECT_EQ(document.selectOnPage(page, {10, 45}, {0, 65}, true), u"b c");
}

TEST(MemoSearch, KeepsToWordsAndCase) {
    // Marks as expected after one search. "in" is no whole word here, because "in|k" is read as
    // "ink" although a paragraph ends inside it. An empty pattern finds nothing.
    const struct {
        const char* pattern;
        bool matchCase, wholeWords;
        const char* marks;
    } cases[] = {
        {"INK", false, false, "000000222 1110000000"},  // over two paragraphs
        {"INK", true, false, "000000000 0000000000"},  {"in", false, true, "000000000 0000000000"},
        {"ink", false, true, "000000222 1110000000"},  {"", false, false, "000000000 0000000000"},
    };
    // Document and page are made anew for each case, since the document remembers its search and
    // the page its marks.
    for (const auto& c : cases) {
        MemoObject document;
        MemoPage page;
        AddBlock(page, u"Print in|k");
        AddBlock(page, u"ink inside");
        const MemoQuery query{.pattern = c.pattern, .matchCase = c.matchCase, .wholeWords = c.wholeWords};
        const bool found = document.findOnPage(page, 1, query);
        EXPECT_EQ(Marks(page), c.marks) << c.pattern;
        // A search succeeds exactly when there is a current match, so the expected result follows
        // from whether the marks contain a 2.
        EXPECT_EQ(found, std::string(c.marks).find('2') != std::string::npos);
    }
}

// A symbol font draws a Greek mu for the "m".
TEST(MemoSearch, FindsTheSignsThatAreSeen) {
    MemoObject document;
    MemoPage page;
    AddBlock(page, u"5 |m|g mg");
    auto& block = static_cast<MemoTextBlock&>(*page.m_Items[0]);
    // Arial goes in first, so that Symbol does not get the first index handed out. Just the middle
    // paragraph, the lone "m", is then given the Symbol font.
    document.internFont({.m_FaceName = u"Arial"});
    block.m_Paragraphs[1].m_nFontIndex = document.internFont({.m_FaceName = u"Symbol"});

    EXPECT_TRUE(document.findOnPage(page, 1, {.pattern = RefString(u"\u03BCg")}));
    EXPECT_EQ(Marks(page), "0022000");
    // Both places are stored as "mg", but the first is seen as a mu and a g. It does not match,
    // and its marks from the search before are gone.
    EXPECT_TRUE(document.findOnPage(page, 1, {.pattern = "mg"}));
    EXPECT_EQ(Marks(page), "0000022");
    // Selected and shown text also give the sign that is seen, not the stored letter.
    EXPECT_EQ(document.selectOnPage(page, {25, 30}, {25, 30}, false), u"\u03BCg");
    EXPECT_EQ(ShownText(document, block), u"5 \u03BCg mg");
}

// The u and its accent are two stored characters and both are marked, which makes seven marks for
// the word. The full stop stays outside, so the word also counts as a whole one.
TEST(MemoSearch, FindsALetterWhoseAccentIsACharacterOfItsOwn) {
    MemoObject document;
    MemoPage page;
    AddBlock(page, u"in Zu\u0308rich.");
    EXPECT_TRUE(document.findOnPage(page, 1, {.pattern = RefString(u"zürich"), .wholeWords = true}));
    EXPECT_EQ(Marks(page), "00022222220");
}

TEST(MemoSearch, LooksIntoTheCellsOfSheets) {
    MemoObject document;
    // For this kind of document the search goes through the cells and passes over text blocks,
    // unless the query asks for the sheet as text.
    document.m_Header.m_nDocKind = DocumentType::xls;
    MemoPage page;
    AddBlock(page, u"abab");
    auto& table = page.addItem<MemoItem>();
    // Rows 0 and 2 stay without cells and the first cell of row 1 stays null, so the search has to
    // get past both to reach the only cell.
    table.m_Rows.resize(3);
    table.m_Rows[1].m_Cells.resize(2);
    table.m_Rows[1].m_Cells[1] = std::make_unique<MemoCell>();
    MemoCell& cell = *table.m_Rows[1].m_Cells[1];
    cell.m_Text = u"abab";

    MemoQuery query{.pattern = "ab"};
    EXPECT_TRUE(document.findOnPage(page, 1, query));
    EXPECT_EQ(cell.m_Marks, (std::vector<uint8_t>{2, 2, 1, 1}));
    EXPECT_TRUE(document.findOnPage(page, 1, query));
    // Row 1, column 1, character 2: the second "ab" of the cell. The equal text in the block is
    // not counted, or it would have come first.
    EXPECT_EQ(document.m_Search.match, (MemoPlace{1, 1, 2}));
    EXPECT_FALSE(document.findOnPage(page, 1, query));
    document.clearMarks(page);
    EXPECT_EQ(cell.getMark(0), kMemoPlain);

    // The same query now looks at the blocks, and the match is at the very start of item 0.
    query.sheetAsText = true;
    EXPECT_TRUE(document.findOnPage(page, 1, query));
    EXPECT_EQ(document.m_Search.match, (MemoPlace{0, 0, 0}));
}

TEST(MemoSelect, TakesTheWordUnderAPointOrWhatLiesBetweenTwo) {
    MemoObject document;
    MemoPage page;
    AddBlock(page, u"He|llo, you");
    AddBlock(page, u"there");
    // Two equal points take the word around them, even when it is split over paragraphs: 15 lies
    // in the e of "He|llo". Two different points take what is between them, in either order, with
    // a line break between the blocks.
    const struct {
        VxPoint from, to;
        std::u16string_view selected;
        const char* marks;
    } cases[] = {
        {{15, 30}, {15, 30}, u"Hello", "2222200000 00000"},
        {{55, 30}, {55, 30}, u"", "0000000000 00000"},    // the comma
        {{500, 30}, {500, 30}, u"", "0000000000 00000"},  // nothing there
        {{75, 30}, {25, 50}, u"you\r\nthe", "0000000222 22200"},
        {{25, 50}, {75, 30}, u"you\r\nthe", "0000000222 22200"},
        {{35, 0}, {45, 0}, u"lo", "0002200000 00000"},  // above the line
    };
    // The cases share one page, so each selection must also clear the marks of the one before.
    for (const auto& c : cases) {
        EXPECT_EQ(document.selectOnPage(page, c.from, c.to).view(), c.selected);
        EXPECT_EQ(Marks(page), c.marks);
    }
}

TEST(MemoSelect, GoesWordByWord) {
    MemoObject document;
    MemoPage page;
    AddBlock(page, u"One, two");
    AddBlock(page, u"three");
    auto word = [&](MemoStep step) { return document.selectWord(page, step); };
    // The document keeps the current word from call to call, so the order of these steps matters.
    // The comma and the space are skipped, and the step from "two" leads into the next block.
    EXPECT_EQ(word(MemoStep::first), "One");
    EXPECT_EQ(word(MemoStep::next), "two");
    EXPECT_EQ(word(MemoStep::next), "three");
    EXPECT_EQ(word(MemoStep::previous), "two");
    EXPECT_EQ(Marks(page), "00000222 00000");
    EXPECT_EQ(word(MemoStep::previous), "One");
    // Before the first word there is nothing; the walk does not start again from the end.
    EXPECT_EQ(word(MemoStep::previous), "");
}

// ---- Tables

TEST(MemoTable, FindsTheMergedRangeOfACell) {
    // With a fixed seed the generator gives the same numbers on each run, so a failure can be
    // repeated.
    std::mt19937 random(1);
    auto below = [&](int limit) { return static_cast<int32_t>(random() % limit); };
    for (int size : {0, 1, 2, 5, 200}) {
        std::vector<MemoMerge> merges;
        for (int i = 0; i < size; ++i) {
            const int32_t row = below(50), column = below(20);
            // Column and row of the first corner, then of the last. The first merge is 41 rows
            // high among others of at most three, so a lookup that examines just the merges
            // starting close by would miss it.
            merges.push_back({column, row, column + below(3), row + (i == 0 ? 40 : below(3))});
        }
        MemoMergeIndex index;
        index.setMerges(merges);
        // Merges reach row 89 (49 + 40) and column 21 (19 + 2) at most, so the sweep goes past
        // them on all sides.
        for (int32_t row = -1; row < 95; ++row) {
            for (int32_t column = -1; column < 24; ++column) {
                // The slow answer to compare with: of the merges that hold the cell, the last in
                // the order of index.merges(). Pointers are compared, so find() must return an
                // element of that list, or null.
                const MemoMerge* last = nullptr;
                for (const MemoMerge& merge : index.merges())
                    if (merge.contains(row, column)) last = &merge;
                ASSERT_EQ(index.find(row, column), last) << row << ", " << column;
            }
        }
    }
}

TEST(MemoTable, CellsWithoutColourTakeThatOfTheirRowOrColumn) {
    MemoItem table;
    table.m_Rows.resize(1);
    table.m_Rows[0].m_Cells.push_back(std::make_unique<MemoCell>());
    table.m_Rows[0].m_Cells[0]->m_nFormat = 0x5007;
    // The cell's own format gives its colour, 7 of 0x5007. The neighbouring cell does not exist
    // and gives 15, which stands for no colour.
    EXPECT_EQ(table.getCellColour(0, 0), 7);
    EXPECT_EQ(table.getCellColour(0, 1), 15);
    const struct { int16_t row, column, colour; } cases[] = {{3, 15, 3}, {15, 5, 5}, {3, 5, 3}, {15, 15, 15}};
    for (const auto& c : cases) {
        // Both bands cover 2 to 4, so cell (3, 3) lies in both and (1, 1) in neither. The row's
        // colour goes before the column's unless it is 15. The table has a single row, so bands
        // also count for cells that are not there.
        table.m_Bands = {{MemoAxis::rows, 2, 4, c.row}, {MemoAxis::columns, 2, 4, c.column}};
        EXPECT_EQ(table.getCellColour(3, 3), c.colour);
        EXPECT_EQ(table.getCellColour(1, 1), 15);
    }
}

// ---- The document

TEST(MemoObject, NamesEqualEntriesOnce) {
    MemoObject document;
    // All arguments together make an entry: the same text with another second or third value gets
    // a number of its own, while an exact repeat gets the old one.
    EXPECT_EQ(document.internString("a", 5), 0);
    EXPECT_EQ(document.internString("a", 9), 1);
    EXPECT_EQ(document.internString("a", 5, 3), 2);
    EXPECT_EQ(document.internString("a", 5), 0);
    const MemoFontRecord longName{.m_FaceName = std::u16string(32, u'x'), .m_nSize = 240};
    EXPECT_EQ(document.internFont(longName), document.internFont(longName));

    auto first = std::make_unique<MemoPage>(), second = std::make_unique<MemoPage>();
    first->m_Header.m_nMasterKey = second->m_Header.m_nMasterKey = 4;
    MemoPage* kept = document.addMasterPage(std::move(first));
    // The second page has the same key, so the page already held is returned and no other is
    // added. Callers have to go on with the returned pointer, not with the page they handed in.
    EXPECT_EQ(document.addMasterPage(std::move(second)), kept);
    EXPECT_EQ(document.m_MasterPages.size(), 1u);
}

TEST(MemoObject, HasNoLinksBeyondThoseItemsCanName) {
    // Numbers run from 0 to 32767, the largest value of a signed 16-bit integer. A full table
    // answers -1 to a new text but still finds the old ones, and clear() makes the numbers start
    // from 0 again.
    constexpr int32_t kMost = 0x8000;
    MemoObject document;
    const auto link = [&](int32_t number) {
        return document.internString(Utf8ToRefString(std::to_string(number)), 0);
    };
    for (int32_t i = 0; i < kMost; ++i) ASSERT_EQ(link(i), i);
    EXPECT_EQ(link(kMost), -1);
    EXPECT_EQ(link(kMost - 1), kMost - 1);
    document.clear();
    EXPECT_EQ(link(7), 0);
}

}  // namespace
}  // namespace kx

/*
 * Drives the caret and the selection through key presses, taps, drags and typing, and checks where
 * they end up. Many tests build a document from a marked string, act on it and compare `shown()`,
 * which writes it back in the same notation: `|` is the caret, square brackets hold the selection,
 * `@` is a table and `^1` the number of a note. Where a string can't tell enough, the tests
 * compare caret rectangles, the cell or frame that holds the caret, or the selected text. Tests
 * that need headers, footers or several pages lay out a flow document first, and two tests measure
 * painted letters.
 */
#include <gtest/gtest.h>

#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/compose/wrap_segments.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/xwp/edited_document.h"
#include "tests/xwp/flow_document.h"
#include "tests/xwp/painted_document.h"

namespace kx {
namespace {

// l r u d h(ome) e(nd); a capital extends the selection, ^ before one is Control.
void Press(EditedDocument& document, std::string_view keys) {
    constexpr std::string_view kNames = "lrudhe";
    constexpr Key kKeys[] = {Key::left, Key::right, Key::up, Key::down, Key::home, Key::end};
    for (size_t i = 0; i < keys.size(); ++i) {
        // A `^` is stepped over here, so `keys[i]` is the letter from then on. It must not be the
        // last character, and each letter must be one of `kNames`, as the search below is used as
        // an index unchecked.
        const bool control = keys[i] == '^' && ++i;
        // For `^E` the letter becomes `e`, which finds `Key::end`, and being a capital it also
        // extends the selection.
        dispatchKey(document, kKeys[kNames.find(static_cast<char>(keys[i] | 0x20))],
                    {keys[i] < 'a', control});
    }
}

VxPoint PointOfCaret(const EditedDocument& document) { return getCaretRect(document.caret()).center(); }

TEST(Caret, KeysMoveItAndSelect) {
    // Up and down keep the column of the first press: `dd` passes the line with one character and
    // returns to column 4. A move to the side in between sets a new column, so `dlrd` ends in
    // column 1. In the first line Up goes to its start, but with a selection being extended it
    // does nothing.
    const struct {
        const char* before;
        const char* keys;
        const char* after;
    } cases[] = {
        {"a|\nb", "r", "a\n|b"},
        {"|a😀b", "lrr", "a😀|b"},
        {"|👨‍👩‍👧👍🏽🇰🇷🇩🇪1️⃣x", "rrrrr",
         "👨‍👩‍👧👍🏽🇰🇷🇩🇪1️⃣|x"},
        {"👩‍⚕️🇰🇷|🇩🇪", "ll", "|👩‍⚕️🇰🇷🇩🇪"},
        {"e\u0301\u0323|กั", "rllr", "e\u0301\u0323|กั"},
        {"|नमस्ते", "rrr", "नमस्|ते"},
        {"a[bc]d", "l", "a|bcd"},
        {"0000|0\n0\n00000", "dd", "00000\n0\n0000|0"},
        {"0000|0\n0\n00000", "dlrd", "00000\n0\n0|0000"},
        {"ab|c", "u", "|abc"},
        {"a|bc", "d", "abc|"},
        {"one tw|o three", "^l^l^r^r^r", "one two three|"},
        {"a\nb|b\nc", "^u^u", "|a\nbb\nc"},
        {"a\nb|b\nc", "^d^d", "a\nbb\nc|"},
        {"a|b\ncd", "RRLLL", "[a]b\ncd"},
        {"a|b\ncd", "^EH", "a[b\n]cd"},
        {"ab|c", "U", "ab|c"},
        {"a|bc", "D", "a|bc"},
    };
    for (const auto& [before, keys, after] : cases) {
        EditedDocument document(before);
        Press(document, keys);
        EXPECT_EQ(document.shown(), after) << before << " " << keys;
    }
}

TEST(Caret, SelectsToTheEdgesOfItsTextAndPage) {
    EditedDocument document("one|");
    CFrame& box = AddTextBox(document, u"in a box");
    box.moveTo({0, 5000, 4000, 7000});  // below the end of the text
    // Control with Home or End stays inside the box that is edited and does not reach the `one` of
    // the body. The anchor stays at 3 for both presses, so the second selection runs to the other
    // side of it.
    editTextAt(document, {box.getFirstLine(), 3});
    Press(document, "^E");
    EXPECT_EQ(getSelectedText(document.caret()), u"a box");
    Press(document, "^H");
    EXPECT_EQ(getSelectedText(document.caret()), u"in ");

    EditedDocument pages("|");
    while (pages.m_Pages.getCount() < 3) pages.type(u"x\n");
    pages.place(0);
    const auto pageAfter = [&](Key key) {
        // The selection is extended throughout, and it is its moving end whose page is returned.
        dispatchKey(pages, key, {.extend = true});
        return pages.caret().getLocation().line->getPage()->m_nPageNumber;
    };
    EXPECT_EQ(pageAfter(Key::pageDown), 2);  // its start is the end of page 1
    EXPECT_EQ(pageAfter(Key::pageDown), 3);
    EXPECT_EQ(pageAfter(Key::pageUp), 2);
    EXPECT_EQ(pageAfter(Key::pageUp), 1);
}

TEST(Caret, NeverStandsInALabel) {
    EditedDocument document("[a\nb]");
    setNumbering(document, 1, false);
    // The first key only drops the selection and leaves the caret at its end. Home then stops
    // behind the label instead of at the edge of the line.
    Press(document, "rh");
    EXPECT_EQ(document.shown(), "1. a\n2. |b");
    // From the start of `b` the caret goes to the end of `a`, then before it, and the third press
    // finds nowhere to go.
    Press(document, "lll");
    EXPECT_EQ(document.shown(), "1. |a\n2. b");
    // The tap is to the left of the label, in the height of the first line.
    placeAtPoint(document, {1, PointOfCaret(document).y});
    EXPECT_EQ(document.shown(), "1. |a\n2. b");
}

TEST(Caret, GoesThroughATableWhichASelectionTakesWhole) {
    EditedDocument document("a\n|b");
    const std::vector<CFrame*> cells = AddTable(document, 2, 2).getCellFrames();
    document.place(1);
    const auto cellAfter = [&](const char* keys) {
        Press(document, keys);
        // Outside of the table the search finds nothing, and the result is 4, the number of cells.
        return std::ranges::find(cells, document.caret().getFrame()) - cells.begin();
    };
    // The first press goes to the line that holds the table, the second into its first cell.
    EXPECT_EQ(cellAfter("rr"), 0);
    EXPECT_EQ(cellAfter("rd"), 3);
    // Both presses would leave the cell, but a selection that began in a cell can't.
    EXPECT_EQ(cellAfter("RR"), 3);
    EXPECT_EQ(cellAfter("d"), 4);
    // Coming from below, the caret enters the bottom row.
    EXPECT_EQ(cellAfter("hu"), 2);
    document.place(0);
    Press(document, "DD");
    EXPECT_EQ(document.shown(), "[a\n@]b");
}

// They only fill up rows that are narrower than others.
TEST(Caret, PassesOverTheGapsOfATable) {
    EditedDocument document;
    const std::vector<CFrame*> cells = AddTable(document, 2, 3).getCellFrames();
    // The gaps are the last cell of the first row and the first cell of the second, next to each
    // other in reading order.
    for (const int gap : {2, 3}) cells[gap]->m_pCell->m_bFiller = true;
    editTextAt(document, {cells[0]->getFirstLine(), 0});
    // End goes to the last real cell of the row, 1 and not 2. From there, right and left have to
    // cross both gaps at once.
    Press(document, "e");
    EXPECT_EQ(document.caret().getFrame(), cells[1]);
    Press(document, "r");
    EXPECT_EQ(document.caret().getFrame(), cells[4]);
    Press(document, "l");
    EXPECT_EQ(document.caret().getFrame(), cells[1]);
}

TEST(Caret, ATapFindsEachPlaceWhereTheCaretIsSeen) {
    for (const char* text :
         {"some words that run on over the end of their line, and then some more", "ab שלום עולם"}) {
        EditedDocument document(text);
        for (int32_t offset = 0; document.at(offset + 1).isValid(); ++offset) {
            document.place(offset);
            const VxPoint point = PointOfCaret(document);
            // Behind a wrapped line, a tap means the end of its last word.
            const CLocation place = document.caret().getLocation();
            // The caret stands behind the last character of a line that goes on in the next one.
            const bool isWrapped = place.index == place.line->getCharCount() && !place.line->m_bParaEnd;
            if (isWrapped) document.place(offset - 1);
            const VxPoint found = PointOfCaret(document);
            // The caret is moved away first, or a tap that did nothing would pass.
            document.place(0);
            ASSERT_TRUE(placeAtPoint(document, point));
            // Where directions meet, two places are seen at one point.
            EXPECT_EQ(PointOfCaret(document), found) << text << offset;
        }
    }
}

TEST(Caret, ATapAboveATableWritesAboveItAndOneBesideARowInTheRow) {
    EditedDocument document("|");
    CTable& table = AddTable(document, 2, 2);
    CParaAttr placeOfTable;
    // The odd indent marks the paragraph of the table, so that it can be seen below whether the
    // new paragraph has copied it.
    placeOfTable.leftIndent = -99;
    table.getFrame().m_pAnchorLine->m_nParaAttr = document.m_ParaAttrPool.findOrAdd(placeOfTable);
    // Taps are given in screen coordinates, while the table knows its place in the document.
    const VxRect seen = document.m_CmdEngine->docToScreenRect(table.getPage(), table.getRect());
    // Just beside the right edge and above the bottom: the last cell of the second row.
    ASSERT_TRUE(placeAtPoint(document, {seen.right + 3, seen.bottom - 3}));
    EXPECT_EQ(document.caret().getFrame(), table.getCellFrames()[3]);

    ASSERT_TRUE(placeAtPoint(document, {seen.center().x + 3, seen.top - 3}));
    document.type(u"above");
    EXPECT_EQ(document.shown(), "above|\n@\n");
    // The paragraph made for the text does not take over the -99 that belongs to the table.
    EXPECT_EQ(document.m_ParaAttrPool.get(document.at(0).line->m_nParaAttr).leftIndent, 0);
    // One step takes back the text together with the paragraph that was made for it.
    undo(document);
    EXPECT_EQ(document.shown(), "|@\n");
}

TEST(Caret, ATapOnTheBodyReachesNothingOfTheHeader) {
    FlowDocument document(20, 6);
    CLine& first = document.add(u"first");
    const auto header = document.makeFurniture(FrameType::header, u"head");
    // The box is anchored in the header but is 1500 high, so it hangs down over the body. A tap
    // must find it in the area of the header only.
    CFrame& letterhead = document.addFloating(*header->getFirstLine(), 0, {0, 0, 900, 1500}, WrapMode::none,
                                              FrameType::textBox);
    document.add(u"firm", &letterhead);
    document.beginSection(first).furniture = {{header}, {}};
    document.layOut();
    CPage& page = document.page(1);
    const VxRect body = page.getBodyRect();
    const auto typeAt = [&](int32_t y) {
        return findTextFrameAtPoint(document, page, {body.left + 300, y})->m_nType;
    };
    EXPECT_EQ(typeAt(body.top - 50), FrameType::textBox);
    EXPECT_EQ(typeAt(body.top + 50), FrameType::body);
    // A tap beside a frame, level with its middle, still belongs to that frame.
    for (const CFrame& frame : *page.m_pPageFrames) {
        const VxPoint beside(frame.m_rcFrame.right + 100, frame.m_rcFrame.center().y);
        EXPECT_EQ(findTextFrameAtPoint(document, page, beside), &frame);
    }
}

TEST(Caret, GoesToTheSideOfTheKeyInRightToLeftText) {
    for (const char* text : {"של|ום", "שלום |😀 עולם"}) {
        for (const bool hasDirections : {true, false}) {
            EditedDocument document(text);
            const CLocation start = document.caret().getLocation();
            if (!hasDirections) {  // as in the files of some programs
                // All characters get the first attribute and lose any mark of their direction. It
                // then has to be found from the letters themselves, and the line is laid out again
                // for that.
                for (CTextChar& cell : start.line->m_Chars) cell.attrIndex = 0;
                layOutEdit(document, CRange(start));
            }
            for (int step = 0; step < 2; ++step) {
                const int32_t before = PointOfCaret(document).x;
                Press(document, "l");
                // Places are compared by what is seen: in Hebrew, a step to the left is a step
                // forward in the text.
                EXPECT_LT(PointOfCaret(document).x, before) << text << hasDirections;
            }
        }
    }
    // Some words of another direction change nothing, and a cell is left on the side of the key.
    EditedDocument document("|ab שלום");
    CParaAttr toLeft;
    toLeft.rightToLeft = true;
    getFirstLine(document)->m_nParaAttr = document.m_ParaAttrPool.findOrAdd(toLeft);
    // In a paragraph that runs to the left, left means forward, also within `ab`. Three steps
    // forward and one back end at 2.
    Press(document, "lllr");
    EXPECT_EQ(document.shown(), "ab| שלום");
    for (const bool isMirrored : {false, true}) {
        EditedDocument letter;
        CTable& table = AddTable(letter, 1, 3);
        table.m_bRightToLeft = isMirrored;
        const std::vector<CFrame*> cells = table.getCellFrames();
        editTextAt(letter, {cells[1]->getFirstLine(), 0});
        // After typing, the caret is at the end of the Hebrew word, its left side, so the next
        // press leaves the cell. To the left is cell 0, or cell 2 if the table is mirrored.
        letter.type(u"שלום");
        Press(letter, "l");
        EXPECT_EQ(letter.caret().getFrame(), cells[isMirrored ? 2 : 0]);
    }
}

TEST(Caret, LeavesATableToTheTextAboveIt) {
    // Two presses lead from the second cell to the first and out of the table: to the end of the
    // paragraph above or, if there is none, in front of the table itself.
    for (const auto& [text, after] : {std::pair("a\n|", "a|\n@\n"), {"|", "|@\n"}}) {
        EditedDocument document(text);
        const std::vector<CFrame*> cells = AddTable(document, 1, 2).getCellFrames();
        editTextAt(document, {cells[1]->getFirstLine(), 0});
        Press(document, "ll");
        EXPECT_EQ(document.shown(), after);
    }
}

TEST(Caret, StandsBesideTheLettersInSpacedLines) {
    for (const double percent : {100, 300}) {
        CParaAttr spaced;
        spaced.lineRule = LineRule::percent;
        spaced.lineValue = percent;
        if (percent > 100)  // text from a word processor in a document of another kind
            spaced.importedSpacing = {true, 0, 720, spaced.lineRule, spaced.lineValue};
        PaintedDocument document;
        document.m_bCompatLayout = false;
        const CCharAttr red{.size = 480, .size2 = 480, .textColor = PaintedDocument::kRed};
        CLine& line = document.addParagraph(u"H", red, spaced);
        // The painted letter is the measure: the caret has to cover it, but must not grow with the
        // line, which is three times as high at 300 percent.
        const VxRect letter = BoundsOfColor(document.paint(), PaintedDocument::kRed);
        const VxRect caret = getCaretBox({&line, 1}, 480)->rect;
        EXPECT_LE(caret.top, letter.top) << percent;
        EXPECT_GE(caret.bottom, letter.bottom) << percent;
        EXPECT_LT(caret.height(), 2 * letter.height()) << percent;
    }
}

TEST(Caret, StandsAtTheBottomOfATableWhateverItsLineSpacing) {
    for (const LineRule rule : {LineRule::percent, LineRule::exact}) {
        FlowDocument document;
        document.para.lineRule = rule;
        const CTable& table = document.addTable({{u"a"}, {u"b"}, {u"c"}}, 1000);
        document.layOut();
        // Position 1 is behind the table, which takes up a single place in its line. The caret
        // there belongs at the bottom, beside the last row, and not at its top.
        const VxRect caret = getCaretBox({&document.line(0), 1}, 200)->rect;
        EXPECT_GT(caret.bottom, table.getFrame().m_rcFrame.center().y);
    }
}

TEST(Selection, FollowsItsHandlesAndTellsItsText) {
    EditedDocument document("Go. one two| three\nfour");
    const VxPoint behindTwo = PointOfCaret(document);
    // The first paragraph has 17 characters and the break is one more, so 20 is behind `fo`.
    document.place(20);
    const VxPoint inFour = PointOfCaret(document);
    ASSERT_TRUE(selectWordAtPoint(document, behindTwo));
    EXPECT_EQ(document.shown(), "Go. one [two] three\nfour");
    EXPECT_EQ(getSelectionHandleAt(document, {behindTwo.x, behindTwo.y + 30}), SelectionHandle::end);
    grabSelectionHandle(document, SelectionHandle::start);
    // The start handle is dragged past the end of the selection. The end of `two` stays fixed and
    // becomes the start, which gives ` three` and `fo`.
    dragSelectionEnd(document, inFour);
    finishSelectionDrag(document);
    EXPECT_EQ(getSelectedText(document.caret()), u" three\nfo");
    EXPECT_EQ(getSelectionRects(document.caret()).size(), 2u);
    // Counted back from the start of the selection, not from its moving end.
    EXPECT_EQ(getTextBeside(document.caret(), Side::before, 5), u"e two");
    document.place(4);
    EXPECT_TRUE(isAtSentenceStart(document.caret()));
    EditedDocument faces("a😀|😀b");
    // The count is in UTF-16 units, and half an emoji is not returned: one unit gives nothing, two
    // give the emoji, three the letter as well.
    for (const auto& [count, before, after] : {std::tuple(1, u"", u""), {2, u"😀", u"😀"}, {3, u"a😀", u"😀b"}}) {
        EXPECT_EQ(getTextBeside(faces.caret(), Side::before, count), before);
        EXPECT_EQ(getTextBeside(faces.caret(), Side::after, count), after);
    }
}

TEST(Selection, EndsWhereItsCellDoesOnTheSideThatTheFingerLeft) {
    EditedDocument document;
    const std::vector<CFrame*> cells = AddTable(document, 2, 3).getCellFrames();
    for (CFrame* cell : cells) {
        editTextAt(document, {cell->getFirstLine(), 0});
        document.type(u"one two\nthree");
    }
    CLine& inCell = *cells[4]->getFirstLine();
    const CFrame& table = cells[4]->m_pCell->getTable()->getFrame();
    const auto selectTo = [&](const CLocation& wanted) {
        // The selection begins behind `one ` in the middle cell of the second row. An end outside
        // of the cell is replaced by the cell's start or end, depending on whether it comes before
        // or after the cell in reading order.
        document.caret().select({&inCell, 4}, limitSelectionEnd({&inCell, 4}, wanted));
        return getSelectedText(document.caret());
    };
    const std::u16string before = u"one ", behind = u"two\nthree";
    EXPECT_EQ(selectTo({table.m_pAnchorLine, table.m_nAnchorIndex}), before);
    EXPECT_EQ(selectTo({table.m_pAnchorLine, table.m_nAnchorIndex + 1}), behind);
    // The cell above and the one to the left both come earlier, so either gives the start.
    EXPECT_EQ(selectTo({cells[1]->getLastLine(), 0}), before);
    EXPECT_EQ(selectTo({cells[3]->getLastLine(), 0}), before);
    EXPECT_EQ(selectTo({cells[5]->getFirstLine(), 0}), behind);
}

// A finger passes over headers, notes and boxes on its way through the text.
TEST(Selection, EndsAtTheLineBesideTheTextThatTheFingerIsOn) {
    FlowDocument document(20, 6);
    CLine& first = document.add(u"first");
    document.addFillers(9);
    const auto header = document.makeFurniture(FrameType::header, u"head");
    const auto footer = document.makeFurniture(FrameType::footer, u"foot");
    document.beginSection(first).furniture = {{header}, {footer}};
    document.addFootnote(document.line(8), 2, u"note");
    CFrame& box =
        document.addFloating(first, 0, {1200, 1600, 2000, 1800}, WrapMode::none, FrameType::textBox);
    document.add(u"box", &box);
    document.layOut();
    const CPage& page = document.page(2);
    // The second line of the page, so that there is text of the page on both sides and an end can
    // fall before or behind the start.
    CLine& start = *page.getFirstLine()->getNextLine();
    const auto endAt = [&](const CFrame* frame) {
        const CLocation end = limitSelectionEnd({&start, 0}, {frame->getFirstLine(), 0});
        return FlowDocument::TextOf(*end.line);
    };
    // What lies above the body gives the first line of the page, footer and notes give the last
    // one.
    EXPECT_EQ(endAt(page.getHeaderFrame()), FlowDocument::TextOf(*page.getFirstLine()));
    EXPECT_EQ(endAt(page.getFooterFrame()), FlowDocument::TextOf(*page.getLastLine()));
    EXPECT_EQ(endAt(page.getNoteAreaFrame()), FlowDocument::TextOf(*page.getLastLine()));
    // The box has to be on the page before the selection for the next check to mean anything: its
    // end is then sought on page 1 and not on the page of the start.
    ASSERT_EQ(box.m_pPage, &document.page(1));
    EXPECT_EQ(endAt(&box), FlowDocument::TextOf(*document.page(1).getLastLine()));
}

TEST(Selection, OfAWholeNoteLeavesItsNumber) {
    EditedDocument document("a|");
    AddNote(document, kEndnoteRef, u"old");
    editTextAt(document, {document.m_Pages.getPage(1)->getLastLine(), 2});
    // Selects the text of the note but not its number, so typing replaces `old` alone.
    selectFlow(document.caret());
    document.type(u"new");
    EXPECT_EQ(document.shown(), "a^1\n^1new|");
    // Here the selection does begin before the number, and typing still has to keep it, since the
    // reference in the text belongs to it.
    document.caret().select({document.caret().getLine(), 0}, document.caret().getLocation());
    document.type(u"newer");
    EXPECT_EQ(document.shown(), "a^1\n^1newer|");
}

// A symbol font draws a Greek mu for the "m".
TEST(Selection, TellsTheSignsThatAreSeen) {
    EditedDocument document("[5 mg]");
    CLine& line = *document.caret().getLine();
    CCharAttr symbol = document.m_CharAttrPool.m_Default;
    symbol.fontIdLatin = document.m_FontTable->addFontByName("Symbol");
    // Only the font of the character changes and it is still stored as an `m`. Each way to read
    // the text has to translate it to the sign that is drawn.
    line.getChar(2)->attrIndex = document.m_CharAttrPool.findOrAdd(symbol);

    EXPECT_EQ(getSelectedText(document.caret()), u"5 \u03BCg");
    EXPECT_EQ(getSelectionTextForLink(document.caret()), u"5 \u03BCg");
    EXPECT_EQ(line.getPage()->getPlainText(), u"5 \u03BCg\n\n");
    EXPECT_EQ(line.getFrame()->getPlainText(), u"5 \u03BCg\r\n");
    document.place(4);
    EXPECT_EQ(getTextBeside(document.caret(), Side::before, 2), u"\u03BCg");
}

TEST(Caret, WhatIsTypedBesideASignOrOverItIsLetters) {
    EditedDocument document("call (|");
    CLine& line = *document.caret().getLine();
    CCharAttr signs = document.m_CharAttrPool.m_Default;
    signs.fontIdLatin = document.m_FontTable->addFontByName("Wingdings");
    line.getChar(5)->attrIndex = document.m_CharAttrPool.findOrAdd(signs);

    document.place(6);
    // The character before the caret is in the sign font, but the new text does not take that
    // over, or the word would be drawn as signs.
    document.type(u" now");
    EXPECT_EQ(line.getPage()->getPlainText(), u"call \u260E now\n\n");
    document.caret().select({&line, 5}, {&line, 6});
    document.type(u"me");
    EXPECT_EQ(line.getPage()->getPlainText(), u"call me now\n\n");

    // A font set for typing is a choice and does count. Two characters are typed because the
    // choice has to outlast the first one.
    document.caret().m_TypingAttr.fontIdLatin = signs.fontIdLatin;
    document.type(u"(");
    document.type(u"(");
    EXPECT_EQ(line.getPage()->getPlainText(), u"call me\u260E\u260E now\n\n") << "signs that are wanted";
}

TEST(Caret, WhatIsTypedInPlaceOfADeletedSignIsLettersUnlessTheirFontWasChosen) {
    constexpr int32_t kSign = 0xF028, kLetterInThatFont = '(';
    // The same font is used in two ways: with a code of its own for the sign, or with a plain
    // letter. Only the second means that the font was chosen for text, and then what replaces it
    // keeps the font.
    for (const int32_t code : {kSign, kLetterInThatFont}) {
        EditedDocument document("call x");
        CCharAttr look = document.m_CharAttrPool.m_Default;
        const int32_t signs = look.fontIdLatin = document.m_FontTable->addFontByName("Wingdings");
        *document.at(5).getChar() = {document.m_CharAttrPool.findOrAdd(look), code};
        document.place(6);
        // Deletes the sign and types a letter in its place, in one go.
        document.type(u"\bm");
        const int32_t font = document.getCharAttr(*document.at(5).getChar()).fontIdLatin;
        EXPECT_EQ(font == signs, code == kLetterInThatFont);
    }
}

TEST(Caret, StaysInViewWhileTextIsTyped) {
    EditedDocument document;
    for (int i = 0; i < 120; ++i) {
        document.type(u"x\n");
        // Checked after each paragraph, since the view has to follow at every step and not only at
        // the end.
        ASSERT_TRUE(document.m_CmdEngine->getViewRect().containsPoint(PointOfCaret(document))) << i;
    }
    Press(document, "^h");
    EXPECT_TRUE(document.m_CmdEngine->getViewRect().containsPoint(PointOfCaret(document)));
}

// The box itself is upright meanwhile.
TEST(Caret, InATurnedTextBoxLeavesTheTextAroundItWhereItIs) {
    EditedDocument document("text|");
    CFrame& box = AddTextBox(document, u"box");
    box.m_nInlineMode = CFrame::kFloating;
    box.m_nWrapMode = WrapMode::square;
    box.setRotation(45);
    // Taken while the box is turned by 45 degrees. Editing sets the rotation to 0, which alone
    // would change the room that the text leaves free and make the lines around it jump.
    const VxRect room = GetWrapObstacle(box).rect;
    editTextAt(document, {box.getFirstLine(), 1});
    EXPECT_EQ(box.getRotation(), 0);
    EXPECT_EQ(GetWrapObstacle(box).rect, room);
    // Leaves the box, and the obstacle has to be the same again after the turn is restored.
    document.place(0);
    EXPECT_EQ(GetWrapObstacle(box).rect, room);

    // An inline box takes up room in its line by another function, which must hold the size of the
    // turned box in the same way.
    box.m_nInlineMode = CFrame::kInline;
    const VxPoint extent = GetInlineExtent(box);
    editTextAt(document, {box.getFirstLine(), 1});
    EXPECT_EQ(GetInlineExtent(box), extent);
}

}  // namespace
}  // namespace kx

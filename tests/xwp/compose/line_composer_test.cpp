/*
 * Lays out short paragraphs in a small document and checks where their characters end up: line
 * breaks, alignment, tabs, spacing, script order, wrapping around frames, inline frames and links.
 * A case sets the paragraph and character attributes first, because add() uses those in force when
 * it is called; it then adds text, inserts marks or frames, calls layOut() and reads the lines
 * back. In the lines, m_Positions holds the place of each character relative to its column, while
 * rectangles are in page coordinates, where the text begins at 1000. line(1) is the first line.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/common/memory/heap_account.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/compose/wrap_segments.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/table/table.h"
#include "tests/xwp/flow_document.h"

namespace kx {
namespace {

using testing::ElementsAre;
using Texts = FlowDocument::Texts;
constexpr int32_t kLetter = FlowDocument::kLetter;

// The characters that have a width, in the order in which they are seen.
std::u16string Seen(const CLine& line) {
    // Sorted by place from left to right. Characters that share a place, as a vowel sign can with
    // its letter, keep the order in which they were inserted.
    std::multimap<int32_t, char16_t> byPlace;
    // The last character is the end of the paragraph and is left out.
    for (int32_t i = 0; i < line.getCharCount() - 1; ++i) {
        const bool isSubstituted = line.m_pDrawing && !line.m_pDrawing->displayCodes.empty();
        const auto shown =
            static_cast<char16_t>(isSubstituted ? line.m_pDrawing->displayCodes[i] : line.getChar(i)->code);
        // A display code of zero belongs to a character that is not drawn itself, such as the alef
        // that went into a ligature with lam.
        if (shown) byPlace.emplace(line.m_Positions[i], shown);
    }
    std::u16string seen;
    for (const auto& [x, code] : byPlace) seen += code;
    return seen;
}

TEST(LineBreaks, FallBetweenWordsWhereTheyCan) {
    // A line takes ten letters or six Chinese characters. Spaces at its end do not count, so three
    // of them stay behind ten digits. A soft hyphen needs room just where the line ends at it:
    // "abcdef ghi" has ten signs without it and fits. One ideographic full stop may hang out
    // behind the sixth character, but a second one goes to the next line, and a closing bracket
    // takes the character before it down with it.
    const struct {
        std::u16string text;
        Texts lines;
    } kCases[] = {
        {u"one two three four", {u"one two ", u"three four"}},
        {u"0123456789   next", {u"0123456789   ", u"next"}},
        {u"a well-known one", {u"a well-", u"known one"}},
        {u"a abcdefghijklmnop", {u"a ", u"abcdefghij", u"klmnop"}},
        {u"one\v  two", {u"one\v", u"  two"}},
        {u"one tele\u00ADphone", {u"one tele\u00AD", u"phone"}},
        {u"abc\u00ADdef ghi", {u"abc\u00ADdef ghi"}},
        {u"one two\u00A0three", {u"one ", u"two\u00A0three"}},
        {u"first\nsecond", {u"first", u"second"}},
        {u"一二三四五六七八", {u"一二三四五六", u"七八"}},
        {u"一二三四五六」七", {u"一二三四五", u"六」七"}},
        {u"一二三四五六。七", {u"一二三四五六。", u"七"}},
        {u"abcdefg (hij", {u"abcdefg ", u"(hij"}},
        {u"abcd efghi. j", {u"abcd ", u"efghi. j"}},
        {u"abcdefg 12.5", {u"abcdefg ", u"12.5"}},
        {u"一二三四五六。。七", {u"一二三四五六。", u"。七"}},
        {u"一二三四五六。」七", {u"一二三四五", u"六。」七"}},
        {u"一二三四五六?ab", {u"一二三四五", u"六?ab"}},
        {u"一二三四（abcd", {u"一二三四", u"（abcd"}},
        {u"一二三四五👨\u200D👩\u200D👧", {u"一二三四五", u"👨\u200D👩\u200D👧"}},
        {u"ab一二三四🇰🇷🇯🇵", {u"ab一二三四", u"🇰🇷🇯🇵"}},
        {u"a page?name=one", {u"a page?", u"name=one"}},
        {u"ab (one)(two)", {u"ab (one)", u"(two)"}},
        {u"ab (pre-)fixes", {u"ab ", u"(pre-)fixe", u"s"}},
        {u"ab one/two/three", {u"ab ", u"one/two/", u"three"}},
        {u"一二三四km/h五", {u"一二三四", u"km/h五"}},
        {u"abcdefgh ชั้น", {u"abcdefgh ", u"ชั้น"}},
        {u"เราไปเดินเล่นมาก", {u"เราไปเดิน", u"เล่นมาก"}},
        {u"ในปี๒๕๖๗พ.ศ.นั้น", {u"ในปี๒๕๖๗", u"พ.ศ.นั้น"}},
    };
    // A word that is longer than a line first gets a line of its own and is then divided after ten
    // letters. "(pre-)fixes" has eleven signs, so its "s" is left over; between the hyphen and the
    // bracket there is no place to break. Thai is divided between words although it has no spaces
    // there.
    for (const auto& [text, lines] : kCases) {
        FlowDocument document(10);
        document.m_bEastAsianBreaks = document.m_bHangingPunctuation = true;
        document.add(text);
        document.layOut();
        EXPECT_EQ(document.linesOn(1), lines);
    }
}

TEST(LineBreaks, KeepWordsOfAnyAlphabetAndAcrossMarksWhole) {
    FlowDocument document(10);
    document.add(u"abcdef привет");
    // Index 9 lies within "ghijk", and the mark must not become a place to break. The next one
    // stands behind the space of a line that is already full and must not open another line.
    document.insertMark(document.add(u"abcdef ghijk"), 9, 1, CharKind::bookmark, kBookmarkStart);
    document.insertMark(document.add(u"0123456789 "), 11, 2, CharKind::bookmark, kBookmarkStart);
    // Set after the other paragraphs were added, so it applies to the last one alone, which is
    // filled up to ten letters: "abcdef ghi", then "jk".
    document.para.latinWordWrap = false;
    document.add(u"abcdef ghijk");
    document.layOut();
    EXPECT_THAT(document.linesOn(1), ElementsAre(u"abcdef ", u"привет", u"abcdef ", u"ghijk", u"0123456789 ",
                                                 u"abcdef ghi", u"jk"));
}

TEST(LineBreaks, NeverDivideAnEmoji) {
    FlowDocument document(2);
    // The first emoji is three pictures held together by U+200D, the second a hand with a skin
    // tone. Both have to stay whole in a column of just two letters.
    document.add(u"👨\u200D👩\u200D👧👍🏽");
    document.layOut();
    EXPECT_EQ(document.linesOn(1), Texts({u"👨\u200D👩\u200D👧", u"👍🏽"}));
}

TEST(LineBreaks, AFileInOneLineLosesNothing) {
    // Six digits and a separator take 7 of 10 places, so each number gets its own line, and 3000
    // lines at 50 to a page make 60 pages. A newline follows each 700th number, which gives
    // paragraphs of 700 lines and a shorter last one.
    FlowDocument document(10, 50);
    std::u16string text;
    for (int32_t i = 0; i < 3000; ++i)
        text += FlowDocument::Digits(100000 + i) + (i % 700 == 699 ? u'\n' : u' ');
    document.add(text);
    document.layOut();
    int32_t number = 100000;
    // The second check counts the number up, so it has to come after the first. A line lost on the
    // way fails here; lines lost at the end show in the page count.
    for (const CLine* line = getFirstLine(document); line; line = line->getNextLine()) {
        ASSERT_EQ(FlowDocument::TextOf(*line).substr(0, 6), FlowDocument::Digits(number));
        ASSERT_EQ(line->m_bParaStart, (number++ - 100000) % 700 == 0);
    }
    EXPECT_EQ(document.m_Pages.getCount(), 60);
}

TEST(LineBreaks, LeaveEachLineTheMemoryOfItsOwnText) {
    constexpr int32_t kLetters = 40, kLines = 500;
    FlowDocument document(kLetters, kLines);
    const std::u16string paragraph(kLetters * kLines, u'a');
    // Read when the string already exists, so that the difference covers what the document takes
    // and not the test's own text.
    const size_t before = g_HeapAccount.objects;
    document.add(paragraph);
    document.layOut();
    // One line object with 40 characters and their positions; the limit is 500 of these and a
    // quarter more. Lines that kept room for the rest of the paragraph, up to 20000 characters,
    // would go far beyond it.
    const size_t line = sizeof(CLine) + kLetters * (sizeof(CTextChar) + sizeof(int32_t));
    EXPECT_LT(g_HeapAccount.objects - before, kLines * line * 5 / 4);
}

TEST(LineBreaks, RoundedWidthsAddUp) {
    constexpr int kLetters = 40;
    FlowDocument document(kLetters + 2);
    document.add(std::u16string(kLetters, u'e'));
    document.layOut();
    const CLine& line = *document.m_Pages.getPage(1)->getFirstLine();
    const double width =
        CharMetrics(document).measureExactly(document.getCharAttr(*line.getFirstChar()), u'e');
    // Letters rounded one by one could be off by half a unit each, 20 units after 40 letters. A
    // difference of 1 is allowed, so the rounding has to be done on the running sum.
    EXPECT_NEAR(line.m_Positions[kLetters], kLetters * width, 1);
}

TEST(StackedText, HasRoomForEachSignBelowTheOneBefore) {
    FlowDocument document;
    CFrame& cell = *document.addTable({{u"(a]"}}, 1200).getFirstCell()->getFrame();
    cell.m_bVerticalText = true;
    cell.m_nTextDirection = kStacked;
    document.layOut();
    // In a stacked cell the positions run downwards. Equal steps mean that the brackets take as
    // much height as the letter between them; the fourth position is the end of the last sign.
    const std::vector<int32_t>& places = cell.getFirstLine()->m_Positions;
    EXPECT_EQ(places[1] - places[0], places[2] - places[1]);
    EXPECT_EQ(places[3] - places[2], places[2] - places[1]);
}

TEST(Alignment, SharesOutWhatTheLineLeaves) {
    const struct {
        ParaAlign align;
        std::vector<int32_t> firstLine;  // of a, b and c
        int32_t lastLine;                // of its last letter
    } kCases[] = {
        {ParaAlign::left, {0, 240, 480}, 840},         {ParaAlign::right, {600, 840, 1080}, 1080},
        {ParaAlign::center, {300, 540, 780}, 960},     {ParaAlign::justify, {0, 540, 1080}, 840},
        {ParaAlign::justifyAll, {0, 540, 1080}, 1080}, {ParaAlign::distribute, {0, 540, 1080}, 1080},
    };
    // The first line is "a b c" with two spaces that do not count, so 600 of its 1200 units are
    // free. Centring moves it by 300, and justifying gives 300 to each of two gaps: b goes from
    // 240 to 540, c from 480 to 1080. The last line "defghi j" leaves 240, which its one gap gets
    // under justifyAll and distribute but not under justify.
    for (const auto& [align, firstLine, lastLine] : kCases) {
        FlowDocument document(10);
        document.para.align = align;
        document.add(u"a b c  defghi j");
        document.layOut();
        const std::vector<int32_t>& x = document.line(1).m_Positions;
        EXPECT_EQ((std::vector{x[0], x[2], x[4]}), firstLine);
        EXPECT_EQ(document.line(2).m_Positions[7], lastLine);
    }
}

TEST(Tabs, AlignTheTextBehindThem) {
    const std::pair<TabKind, int32_t> kCases[] = {
        {TabKind::left, 1500}, {TabKind::right, 1020}, {TabKind::center, 1260}, {TabKind::decimal, 1260}};
    // "12.5" is 480 wide: on a right tab it begins at 1500 - 480 = 1020, on a centred one at 1500
    // - 240, and on a decimal one the two digits before the point end at 1500.
    for (const auto& [kind, x] : kCases) {
        FlowDocument document(30);
        document.para.tabs = {{1500, 0, kind}};
        const CLine& line = document.add(u"a\t12.5\tz");
        document.layOut();
        EXPECT_EQ(line.m_Positions[2], x);
        // The second tab finds no stop of the paragraph and goes on to a default one.
        // Right-aligned text ends at 1500 and reaches 1600; the others end at 1740 or 1980, beyond
        // that stop, and go to 2400.
        EXPECT_EQ(line.m_Positions[7], kind == TabKind::right ? 1600 : 2400);
    }
}

// By the language of the text: German has commas there, Swiss German has not.
TEST(Tabs, AlignNumbersAtTheirDecimalSign) {
    const std::tuple<uint16_t, const char16_t*, int32_t> kCases[] = {
        {0x0409, u"\t1,234.50", 5}, {0x0407, u"\t1.234,50", 5}, {0x0807, u"\t1234.50", 4}, {0, u"\t12.5", 2}};
    for (const auto& [language, text, digits] : kCases) {
        FlowDocument document;
        document.para.tabs = {{1500, 0, TabKind::decimal}};
        document.look.languages.latin = language;
        const CLine& line = document.add(text);
        document.layOut();
        // The count includes the sign between thousands: "1,234" has five characters before the
        // decimal point, so it begins at 1500 - 600 = 900.
        EXPECT_EQ(line.m_Positions[1], 1500 - digits * kLetter) << language;
    }
}

// Such a tab aligns the numbers in a cell without a tab character, but not a table in the cell.
TEST(Tabs, LeaveATableInACellAlone) {
    FlowDocument document;
    CTable& outer = document.addTable({{u"12.5"}}, 1200);
    document.para.tabs = {{900, 0, TabKind::decimal}};
    CTable& inner = document.addTable({{u"x"}}, 600, outer.getFirstCell()->getFrame());
    document.layOut();
    // If the tab moved the inner table, it would lose the left edge that it shares with the outer
    // one.
    EXPECT_EQ(inner.getRect().left, outer.getRect().left);
}

// As in the header of many templates, made for wider text.
// That is on the next line.
TEST(Tabs, DoNotAlignATableBehindThem) {
    FlowDocument document;
    document.para.tabs = {{1200, 0, TabKind::right}};
    CTable& table = document.addTable({{u"x"}}, 600);
    CLine& line = *table.getFrame().m_pAnchorLine;
    // Puts the letters and the tab in front of the table's anchor, in the same line.
    line.m_Chars.insertAllAt(0, document.cellsOf(u"ab\t"));
    document.layOut();
    // If the table counted as text behind the right tab, the tab would end at 1200 - 600 = 600. It
    // reaches the stop itself instead.
    EXPECT_EQ(document.line(1).m_Positions.back(), 1200);
}

TEST(Tabs, OnTheRightMayStandInThePagesMargin) {
    // The letter z ends at its stop in one column, 2880 + 120 = 3000. With two columns it ends at
    // 1080, so it does not run across the other column.
    for (const auto& [columns, x] : {std::pair(1, 2880), {2, 960}}) {
        FlowDocument document;
        document.para.tabs = {{3000, 0, TabKind::right}};
        CLine& line = document.add(u"a\tz");
        document.beginSection(line, BreakKind::page, columns);
        document.beginSection(document.add(u"below"), BreakKind::continuous, 2);
        document.layOut();
        EXPECT_EQ(line.m_Positions[2], x);
        EXPECT_EQ(line.m_nComposedFor, 0) << "the columns beside it matter, too";
        // Composing the line once more on its own has to give the same place as the layout of the
        // whole document.
        EXPECT_TRUE(composeLine(document, line));
        EXPECT_EQ(line.m_Positions[2], x);
    }
}

TEST(Tabs, AreMirroredInRightToLeftParagraphs) {
    // Lays out the same text in either direction and returns the places of a, b, c and d, measured
    // from the side where the paragraph begins.
    const auto positions = [](bool rightToLeft, TabKind kind, std::u16string_view text) {
        FlowDocument document(30);
        document.para.rightToLeft = rightToLeft;
        document.para.align = rightToLeft ? ParaAlign::right : ParaAlign::left;
        (rightToLeft ? document.para.rightIndent : document.para.leftIndent) = 100;
        document.para.firstIndent = -400;
        document.para.tabs = {{1500, 0, kind}, {3600, 0, TabKind::right}};
        const CLine& line = document.add(text);
        document.layOut();
        std::vector<int32_t> found = line.m_Positions;
        found.pop_back();
        if (rightToLeft) {
            // Mirrors the left edge of a letter: in a column of 3600, a letter at 3380 ends 100
            // before the right side, which is what a letter at 100 is from the left.
            for (int32_t& x : found) x = 30 * kLetter - x - kLetter;
        }
        return std::vector{found[0], found[2], found[4], found[6]};
    };
    for (const TabKind kind : {TabKind::left, TabKind::right, TabKind::center})
        EXPECT_EQ(positions(true, kind, u"a\tb\tc\td"), positions(false, kind, u"a\tb\tc\td"));
}

TEST(Tabs, LeadFromALabelToTheHangingIndent) {
    // With a negative first indent, the left indent is where the label stands, and the text hangs
    // 400 further in: 100 + 400 = 500. The tab behind the label has to lead there too, so that
    // both lines of text begin at the same place.
    FlowDocument document(12);
    document.para.leftIndent = 100;
    document.para.firstIndent = -400;
    CLine& line = document.add(u"1.\tsome more text");
    for (int32_t i = 0; i < 3; ++i) line.getChar(i)->setSubKind(kListLabel);
    document.layOut();
    EXPECT_EQ(line.m_Positions[0], 100);
    EXPECT_EQ(line.m_Positions[3], 500);
    EXPECT_EQ(document.line(2).m_Positions[0], 500);
}

TEST(LineSpacing, ParagraphSpacesCollapseAsInWordProcessors) {
    for (const bool collapses : {true, false}) {
        FlowDocument document;
        document.m_bAddsSpaces = !collapses;
        document.para.lineValue = 150;
        document.para.spaceAfter = 240;
        document.add(u"one");
        document.para.spaceBefore = 120;
        document.look.size2 = 300;
        document.add(u"two");
        document.layOut();
        // The first line is 200 high and gets half of that in addition, the second brings 300 of
        // its own above the baseline. Between them stands the larger of 240 and 120 if spaces
        // collapse, otherwise their sum of 360.
        EXPECT_EQ(document.line(2).m_nBaseline, 200 + 100 + (collapses ? 240 : 360) + 300);
    }
}

TEST(LineSpacing, LeavesRoomForTheBordersAroundABox) {
    FlowDocument document;
    document.add(u"plain");
    document.para.borderSides = kBorderTop | kBorderBottom;
    document.para.borderWidth = 10;
    document.para.borderSpaceTop = 50;
    document.para.borderSpaceBottom = 80;
    const CLine& first = document.add(u"box");
    const CLine& second = document.add(u"still the box");
    document.para.borderWidth = 20;
    const CLine& other = document.add(u"another box");
    document.layOut();
    // The first box adds 10 for its line and 50 for the space above the text. Its second paragraph
    // has the same borders and continues the box without a gap. The wider border begins a new box,
    // so the old one is closed with 80 + 10 and the new one opened with 20 + 50.
    EXPECT_EQ(std::tuple(first.getTop(), second.getTop(), other.getTop()),
              std::tuple(200 + 60, 2 * 200 + 60, 3 * 200 + 60 + 90 + 70));
}

TEST(Scripts, AreSeenInTheirOrderAndForms) {
    const struct {
        std::u16string stored;
        bool rightToLeft;
        std::u16string seen;
    } kCases[] = {
        {u"ab אבג דה cd", false, u"ab הד גבא cd"},
        {u"אב 12.5 גד", true, u"דג 12.5 בא"},
        {u"אב 25$ €7 גד", true, u"דג €7 25$ בא"},
        {u"אב (ab cd) ג.", true, u".ג (ab cd) בא"},
        {u"\u0633\u0644\u0627\u0645", true, u"\uFEE1\uFEFC\uFEB3"},  // with the ligature of lam and alef
        {u"\u0644\u064E\u0627", true, u"\uFEFB\u064E"},              // and with a vowel sign between them
        {u"\u0628 \u06F1\u06F2\u06F3", true, u"\u06F1\u06F2\u06F3 \uFE8F"},
        {u"a (של) «לו»", false, u"a (לש) «ול»"},
        {u"«לו» abc 45.6%", true, u"abc 45.6% «ול»"},
        {u"Vie\u0301t\u200E", false, u"Vi\u00E9t"},
        {u"\u1112\u1161\u11AB", false, u"한"},
    };
    // Latin words and numbers keep their inner order in a line that runs from the right, with
    // currency and percent signs staying at their number. Brackets and quotation marks are turned
    // round in Hebrew text. An accent is merged with its letter, the parts of a Korean syllable
    // become one sign, and the direction mark U+200E is not shown.
    for (const auto& [stored, rightToLeft, seen] : kCases) {
        FlowDocument document(30);
        document.para.rightToLeft = rightToLeft;
        const CLine& line = document.add(stored);
        document.layOut();
        EXPECT_EQ(Seen(line), seen);
    }
}

TEST(Scripts, ArabicLettersJoinAcrossMarks) {
    FlowDocument document(30);
    document.para.rightToLeft = true;
    CLine& line = document.add(u"\u0628\u0628\u0628");
    // Both marks go in at index 2, the end first, so the start comes to stand before it and the
    // third letter moves to index 4.
    document.insertMark(line, 2, 1, CharKind::bookmark, kBookmarkEnd);
    document.insertMark(line, 2, 1, CharKind::bookmark, kBookmarkStart);
    document.layOut();
    ASSERT_TRUE(line.m_pDrawing);
    const auto& shown = line.m_pDrawing->displayCodes;
    // The initial, medial and final forms of the same letter: the marks between the second and
    // third must not make either of them end the word.
    EXPECT_EQ(std::tuple(shown[0], shown[1], shown[4]), std::tuple(u'\uFE91', u'\uFE92', u'\uFE90'));
}

TEST(Scripts, SignsGoWithTheTextAroundThemBeforeTheirAttribute) {
    const std::pair<std::u16string, std::u16string> kCases[] = {
        {u"אב www.ab.cd (ab 12) גד", u"דג www.ab.cd (ab 12) בא"},
        {u"אב (ab 12) גד", u"דג (ab 12) בא"},
        {u"ab אב. cd", u"ab .בא cd"}};
    for (const auto& [stored, seen] : kCases) {
        FlowDocument document(30);
        // All characters carry the right-to-left attribute, even the Latin ones. The dots,
        // brackets and spaces of an address still have to follow the letters around them, while
        // the full stop behind Hebrew goes with the Hebrew.
        document.look.rightToLeft = true;
        document.para.rightToLeft = stored.front() != u'a';
        const CLine& line = document.add(stored);
        document.layOut();
        EXPECT_EQ(Seen(line), seen);
    }
}

TEST(Scripts, ALabelStandsBeforeItsTextInAnyDirection) {
    for (const bool rightToLeft : {false, true}) {
        FlowDocument document(30);
        document.look.rightToLeft = true;
        document.para.rightToLeft = rightToLeft;
        CLine& line = document.add(u"אב 12");
        // Each sign is inserted in front of the one before, which is why the label "3. " is given
        // backwards.
        for (const char16_t code : {u' ', u'.', u'3'})
            document.insertMark(line, 0, code, CharKind::text, kListLabel);
        document.layOut();
        EXPECT_EQ(Seen(line), rightToLeft ? u"12 בא .3" : u"3. 12 בא");
    }
}

TEST(Scripts, ASelectionAcrossDirectionsHasTwoRectangles) {
    FlowDocument document;
    const CLine& line = document.add(u"ab אבג");
    document.layOut();
    std::vector<VxRect> rects;
    // Indices 1 to 4 are b, the space and the first two Hebrew letters. The third Hebrew letter
    // stands between the space and those two on the line, so the selection falls apart; its second
    // piece reaches the line's right end, where the Hebrew begins.
    addSelectionRects(document, line, 1, 4, rects);
    ASSERT_EQ(rects.size(), 2u);
    EXPECT_EQ(rects[0], VxRect(1000 + kLetter, 1000, 1000 + 3 * kLetter, 1200));
    EXPECT_EQ(rects[1].right, 1000 + line.m_Positions.back());
    EXPECT_EQ(getCharRangeRect(document, line, 0, -1, 70)->right -
                  getCharRangeRect(document, line, 0, -1, 69)->right,
              180);
}

TEST(Wrapping, LeavesOnlyGapsThatAreWideEnough) {
    auto gapsBeside = [](int32_t left, int32_t right, WrapMode mode = WrapMode::square) {
        const CWrapRect obstacle{1, {left, 0, right, 100}, mode};
        std::vector<WrapSegment> segments;
        // The obstacle covers just the upper part of the strip, from 50 to 100, and still takes
        // its width from the whole strip.
        SubtractObstacles({0, 50, 9000, 250}, {&obstacle, 1}, segments);
        return segments;
    };
    // The gap on the right is 9000 - 8619 = 381 wide and is used; one unit less and it is dropped.
    // An obstacle with text above and below leaves no gap, however narrow it is.
    EXPECT_THAT(gapsBeside(3000, 8619), ElementsAre(WrapSegment{0, 3000}, WrapSegment{8619, 9000}));
    EXPECT_THAT(gapsBeside(3000, 8620), ElementsAre(WrapSegment{0, 3000}));
    EXPECT_THAT(gapsBeside(3000, 3300, WrapMode::topAndBottom), ElementsAre());
}

TEST(Wrapping, WholeWordsStandOnBothSidesOfAFrame) {
    FlowDocument document(20);
    CLine& line = document.add(u"aa bb cccc dd ee ffffffffffff gg");
    const CFrame& frame =
        document.addFloating(line, 20, {8 * kLetter, 0, 12 * kLetter, 700}, WrapMode::square);
    // The frame leaves eight letters on either side. "aa bb " takes six on the left, "cccc" no
    // longer fits and begins behind the frame at letter 12. The word of twelve letters fits on
    // neither side and waits until the frame ends at 700, although "ee" ends its line at 400.
    document.layOut();
    EXPECT_EQ(frame.m_rcFrame, VxRect(1960, 1000, 2440, 1700));
    EXPECT_THAT(document.linesOn(1), ElementsAre(u"aa bb cccc dd ", u"ee ", u"fff@fffffffff gg"));
    EXPECT_EQ(line.m_Positions[6], 12 * kLetter);
    EXPECT_EQ(document.line(3).getTop(), 700);
    EXPECT_EQ(getLineSegments(document, line, {1000, 1000, 3400, 1200}).size(), 2u);
    std::vector<VxRect> pieces;
    storeHighlightPieces(document, line, {1480, 1000, 2800, 1200}, pieces);
    // A highlight that crosses the frame is cut at its edges, 1960 and 2440, so the frame itself
    // is not covered.
    EXPECT_THAT(pieces, ElementsAre(VxRect{1480, 1000, 1960, 1200}, VxRect{2440, 1000, 2800, 1200}));
}

// The space behind a word in Hebrew does not push it into the frame.
TEST(Wrapping, EndsHebrewTextAtTheFrame) {
    FlowDocument document(30);
    document.para.align = ParaAlign::right;
    CLine& line = document.add(u"שלום 12345678");
    document.addFloating(line, 0, {600, 0, 1200, 200}, WrapMode::square);
    document.layOut();
    const std::vector<int32_t> x = line.m_Positions;
    // Index 0 is the anchor, so the four letters begin at index 1. The first stands from 480 to
    // 600 and ends right at the frame's edge; the others follow to its left.
    EXPECT_THAT(std::span(x).subspan(1, 4), ElementsAre(480, 360, 240, 120));
}

TEST(Wrapping, RightToLeftTextBeginsOnTheRightOfAFrame) {
    FlowDocument document(20);
    document.para.rightToLeft = true;
    document.para.align = ParaAlign::right;
    CLine& line = document.add(u"אא בב גגגג דד הה");
    document.addFloating(line, 16, {8 * kLetter, 0, 12 * kLetter, 700}, WrapMode::square);
    document.layOut();
    // The part right of the frame is filled first, with two short words. The four-letter word at
    // index 6 no longer fits there and goes on left of the frame.
    EXPECT_GT(line.m_Positions[0], 12 * kLetter);
    EXPECT_LT(line.m_Positions[6], 8 * kLetter);
}

TEST(LineHeights, RaisedTextMakesRoomAboveItsLineAndLoweredTextBelow) {
    FlowDocument document;
    for (const int16_t offset : {0, 60, -40, 0}) {
        CTextChar& letter = *document.add(u"ab").getChar(1);
        // Characters refer to shared attributes by index, so a changed copy goes into the pool and
        // just this letter gets the new index.
        CCharAttr attr = document.getCharAttr(letter);
        attr.verticalOffset = static_cast<uint16_t>(offset);
        letter.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
    }
    document.layOut();
    const CLine &plain = document.line(1), &raised = document.line(2), &lowered = document.line(3);
    // Raising adds 60 above the baseline, lowering adds 40 below it, and neither takes anything
    // away on the other side. The next line begins below the lowered text.
    EXPECT_EQ(std::pair(raised.m_nAscent, raised.m_nDescent), std::pair(plain.m_nAscent + 60, 0));
    EXPECT_EQ(std::pair(lowered.m_nAscent, lowered.m_nDescent), std::pair(plain.m_nAscent, 40));
    EXPECT_EQ(document.line(4).getTop(), lowered.m_nBaseline + 40);
}

TEST(LineHeights, TextFromAFileHasRoomForAllFontsOfItsLine) {
    FlowDocument document;
    document.para.lineValue = 113.3;
    document.para.importedSpacing = {true, 0, 240, document.para.lineRule, document.para.lineValue};
    for (const char* face : {"Courier New", "Times New Roman"}) {
        CTextChar& letter = *document.add(u"ab").getChar(1);
        CCharAttr attr = document.getCharAttr(letter);
        attr.fontIdLatin = document.m_FontTable->addFontByName(face);
        letter.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
    }
    document.layOut();
    const CLine &plain = document.line(1), &mixed = document.line(2);
    EXPECT_EQ(plain.m_nAscent, 200);
    EXPECT_NEAR(mixed.m_nAscent, 217, 2);  // Times reaches further up, Courier further down
}

TEST(InlineFrames, AreLoweredLikeTextAsEquationsAre) {
    FlowDocument document;
    document.look.verticalOffset = static_cast<uint16_t>(-40);
    CLine& line = document.add(u"ab");
    const CFrame& frame = document.addInline(line, 1, 600, 300);
    document.layOut();
    // Lowering by 40 adds to the descent, while the ascent stays at the frame's full height of
    // 300. The bottom of the frame goes down with the text.
    EXPECT_EQ(std::pair(line.m_nAscent, line.m_nDescent), std::pair(300, 40));
    EXPECT_EQ(frame.m_rcFrame.bottom, FlowDocument::kMargin + line.m_nBaseline + 40);
}

TEST(InlineFrames, TakeTheirTurnedBoundsInTheLine) {
    FlowDocument document;
    CLine& line = document.add(u"ab");
    CFrame& frame = document.addInline(line, 1, 600, 300);
    frame.setRotation(90);
    document.layOut();
    // A quarter turn swaps the sides: 600 by 300 takes 300 in the line and stands 600 high. The
    // centre is therefore 150 behind the first letter and 300 below the top.
    EXPECT_EQ(line.m_nAscent, 600);
    EXPECT_EQ(line.m_Positions[2], kLetter + 300);
    EXPECT_EQ(frame.m_rcFrame.center(), VxPoint(1000 + kLetter + 150, 1300));
}

TEST(InlineFrames, ThatAreTooWideReachIntoTheIndentsOfACentredParagraph) {
    const struct {
        int32_t indent, width, start;
    } kCases[] = {{480, 1200, 840}, {480, 2320, 280}, {480, 4000, 0}, {0, 4000, 0}};
    // The column is 2400 wide, 1920 without the indent. A width of 1200 is centred in that: 480 +
    // 360 = 840. At 2320 the picture is 400 too wide and moves 200 into the indent, to 280. At
    // 4000 the same sum would be negative, and the start stays at 0.
    for (const auto& [indent, width, start] : kCases) {
        FlowDocument document(20);
        document.para.align = ParaAlign::center;
        document.para.leftIndent = indent;
        for (const auto text : {u"", u" "}) {  // the second with a bookmark around the picture
            CLine& line = document.add(text);
            document.addInline(line, 0, width, 300);
            if (*text == 0) continue;
            // The end mark goes in first, as long as the picture is still at index 0; the start
            // mark then moves both. The picture has to stand where it does without marks.
            document.insertMark(line, 1, 7, CharKind::bookmark, kBookmarkEnd);
            document.insertMark(line, 0, 7, CharKind::bookmark, kBookmarkStart);
        }
        document.layOut();
        for (const CLine& line : *document.column().getLineList())
            EXPECT_EQ(line.m_Positions[0], start) << width;
    }
}

TEST(AutomaticLinks, AreFoundAcrossLines) {
    FlowDocument document(12);
    document.add(u"at www.example.org/page or 2012-10-31");
    document.layOut();
    std::u16string link;
    EXPECT_TRUE(document.line(3).getLinkText(1, link));
    EXPECT_EQ(link, u"www.example.org/page");
    EXPECT_FALSE(document.line(1).m_pLinks || document.line(4).m_pLinks);
}

TEST(AutomaticLinks, EndBeforeWhatEndsTheirSentence) {
    for (const auto& [text, expected] : {std::pair(u"Write to office@club.org.", u"office@club.org"),
                                         {u"(see http://example.org/a_(b)), or", u"http://example.org/a_(b)"},
                                         {u"(or www.example.org).", u"www.example.org"},
                                         {u"http://example.org/a?b=1!", u"http://example.org/a?b=1"}}) {
        // A closing bracket belongs to the link if its opening one is in the link as well: "a_(b)"
        // keeps its bracket and loses the second one. A question mark within the address stays, an
        // exclamation mark at its end does not.
        FlowDocument document(40);
        document.add(text);
        document.layOut();
        std::u16string link;
        for (int32_t index = 0; link.empty() && index < document.line(0).getCharCount(); ++index)
            document.line(0).getLinkText(index, link);
        EXPECT_EQ(link, expected);
    }
}

}  // namespace
}  // namespace kx

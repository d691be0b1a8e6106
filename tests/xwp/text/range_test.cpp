// Runs of text: what they cover, and how their text is written over.

#include "engine/xwp/text/range.h"

#include <gtest/gtest.h>

#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/lookups.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// Checks ranges between two locations that may lie in different lines or pages: reading and
// counting what they cover, widening them to paragraphs, and writing new text over them. List
// labels and anchored frames are cells like the letters, so the tests pin down where each of them
// counts. The last test asks how far a bordered group of paragraphs reaches and which line is the
// last.
TEST(Range, ReadsAcrossLinesAndFrames) {
    TextDocument document;
    CLine& first = TextDocument::addLine(document.addPage(), u"ab");
    CLine& second = TextDocument::addLine(document.addPage(), u"cd\n");
    *first.getChar(0) = CTextChar::make('1', 0, CharKind::text, kListLabel);
    document.addAnchored(second, 1);

    CRange range({&first, 0}, {&second, 4});
    // The six cells are label, b, c, frame, d and line feed. Plain reading leaves out the label
    // and the frame; the second call shows the frame as # and asks for the label too.
    EXPECT_EQ(range.getText(), u"bcd\n");
    EXPECT_EQ(range.getText(u'#', true), u"1bc#d\n");
    EXPECT_EQ(range.countChars(), 5);
    EXPECT_EQ(range.countCells(), 6);
    EXPECT_TRUE(range.trimToText());
    EXPECT_EQ(range.start.index, 1);

    // The end of one line and the start of the next have no cell between them, so the range is
    // empty though its ends differ.
    EXPECT_EQ(CRange({&first, 2}, {&second, 0}).getState(), CRange::State::empty);
    EXPECT_EQ(CRange({&second, 1}, {&first, 1}).countCells(), 0);
    EXPECT_TRUE(range.expandToParagraphs());
    // The first line has no line feed, so both lines form one paragraph; the end stops before the
    // line feed at index 3.
    EXPECT_EQ(range.end.index, 3);
}

// More characters than any count of 16 bits, or 100,000, has room for.
TEST(Range, TextOfAnyLengthSurvives) {
    TextDocument document;
    std::u16string text;
    // The codes stay between 0x3041 and 0xA040, clear of control characters and surrogates.
    for (int i = 0; i < 300'000; ++i) text += static_cast<char16_t>(0x3041 + i % 0x7000);
    CLine& line = TextDocument::addLine(document.addPage(), text);
    const CRange all({&line, 0}, {&line, line.getCharCount()});
    EXPECT_EQ(all.countChars(), 300'000);
    // Comparing inside EXPECT_TRUE keeps a failure from printing both long strings.
    EXPECT_TRUE(all.getText() == text);
}

TEST(Range, WritesOverTextAndKeepsWhatIsNone) {
    struct Case {
        std::u16string_view text;
        std::u16string_view result;  // # is a frame
        std::string looks;           // of each cell
    };
    // New characters take the looks of the cells they replace in turn, and extra ones that of the
    // last: u and v look like c. The frame and the line feed inside the range stay even when the
    // text is shorter or empty.
    const Case cases[] = {
        {u"xyz", u"x#y\nz.", "0_120."},
        {u"xyzuv", u"x#y\nzuv.", "0_12000."},
        {u"x", u"x#\n.", "0_2."},
        {u"", u"#\n.", "_2."},
    };
    for (const Case& c : cases) {
        TextDocument document;
        CFrame& column = document.addPage();
        CLine& line = TextDocument::addLine(column, u"ab\n");
        CLine& next = TextDocument::addLine(column, u"c.\n");
        std::vector<int32_t> looks;
        for (uint16_t size : {300, 320, 340})
            looks.push_back(document.m_CharAttrPool.findOrAdd({.size = size}));
        for (int32_t i = 0; i < 3; ++i) line.getChar(i)->attrIndex = looks[i];
        next.getChar(0)->attrIndex = looks[0];
        document.addAnchored(line, 1);

        CRange range({&line, 0}, {&next, 1});
        ASSERT_TRUE(range.replaceText(c.text, Undo::unrecorded));
        std::u16string result;
        std::string found;
        for (const CLine* at = &line; at; at = at->getNextLine()) {
            for (const CTextChar& cell : at->m_Chars) {
                const bool isAnchor = cell.getKind() == CharKind::anchor;
                result += isAnchor ? u'#' : static_cast<char16_t>(cell.code);
                const int size = document.getCharAttr(cell).size;
                // Sizes 300, 320 and 340 become 0, 1 and 2; cells that were given no look have
                // size 200 and show as a dot.
                found += isAnchor ? '_' : size == 200 ? '.' : static_cast<char>('0' + (size - 300) / 20);
            }
        }
        EXPECT_EQ(result, std::u16string(c.result) + u"\n");
        EXPECT_EQ(found, c.looks + ".");
        // The range must still cover exactly the new text, apart from the line feed that was kept.
        std::u16string written = range.getText();
        std::erase(written, u'\n');
        EXPECT_EQ(written, c.text);
    }
}

TEST(ParagraphBoxes, EndWhereTheLooksOrTheComposedLinesEnd) {
    TextDocument document;
    CFrame& column = document.addPage();
    std::vector<CLine*> lines;
    CParaAttr boxed;
    boxed.borderSides = kBorderTop;
    const int32_t border = document.m_ParaAttrPool.findOrAdd(boxed);
    boxed.spaceAfter = 100;  // another paragraph, the same box
    const int32_t sameBorder = document.m_ParaAttrPool.findOrAdd(boxed);
    for (int32_t attr : {0, border, sameBorder, 0, border, border}) {
        lines.push_back(&TextDocument::addLine(column, u"text\n"));
        lines.back()->m_nParaAttr = attr;
        lines.back()->m_bNeedsLayout = false;
    }
    lines[5]->m_bNeedsLayout = true;
    EXPECT_EQ(ExtendBorderGroup(document, *lines[1]), lines[2]);
    // The next line has the same box but still needs layout, so the group ends before it.
    EXPECT_EQ(ExtendBorderGroup(document, *lines[4]), lines[4]);
    EXPECT_EQ(getLastLine(document), lines[5]);
}

}  // namespace
}  // namespace kx

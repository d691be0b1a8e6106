/*
 * Checks what a text line knows by itself and through its neighbours. The lines of a column form a
 * chain, and links, paragraph spacing and runs of dirty lines are worked out by walking along it
 * from a given line. No layout runs here, so the tests fill in flags, link ranges and positions by
 * hand. A copied list must stand apart from its source.
 */
#include <gtest/gtest.h>

#include "tests/xwp/text_document.h"

namespace kx {
namespace {

TEST(Lines, LinksReadAsOneAcrossLines) {
    TextDocument document;
    CFrame& column = document.addPage();
    CLine* lines[] = {&TextDocument::addLine(column, u"see www.exa"),
                      &TextDocument::addLine(column, u"mple.org/lo"),
                      &TextDocument::addLine(column, u"ng now\n")};
    const CAutoLinkRanges::Range ranges[] = {{4, 11}, {0, 11}, {0, 2}};
    for (int i = 0; i < 3; ++i) lines[i]->m_pLinks.reset(new CAutoLinkRanges{{ranges[i]}});

    std::u16string link;
    for (CLine* line : lines) {
        // The whole link must come back whichever of its lines is asked, so the search has to go
        // both backwards and forwards.
        ASSERT_TRUE(line->getLinkText(line == lines[0] ? 6 : 1, link));
        EXPECT_EQ(link, u"www.example.org/long");
    }
    EXPECT_FALSE(lines[0]->getLinkText(4, link)) << "before its first character";
    EXPECT_FALSE(lines[2]->getLinkText(4, link));
    int32_t length;
    EXPECT_TRUE(lines[0]->lineEndsInLink(length));
    // The length counts the part on this line alone, 11 - 4 = 7, and not the whole link.
    EXPECT_EQ(length, 7);
    lines[0]->dropTrailingLink();
    // The line's one range is gone, and then the list goes too: a line without links has a null
    // pointer, not an empty list.
    EXPECT_EQ(lines[0]->m_pLinks, nullptr);
    EXPECT_FALSE(lines[2]->lineEndsInLink(length));
}

TEST(Lines, SpaceBesideListsIsDropped) {
    TextDocument document;
    CFrame& column = document.addPage();
    CParaAttr attr;
    attr.spaceBefore = 100;
    attr.spaceAfter = 50;
    CLine& list = TextDocument::addLine(column, u"1. item\n");
    // This line has no paragraph mark, so it forms one paragraph with the next, and both must end
    // up with the same record.
    CLine& start = TextDocument::addLine(column, u"text that ");
    CLine& end = TextDocument::addLine(column, u"goes on\n");
    CLine& plain = TextDocument::addLine(column, u"more\n");
    list.m_nBulletId = 1;
    start.m_nParaAttr = end.m_nParaAttr = plain.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
    // Both flags ask for space to be dropped, but each takes effect only if a list really stands
    // on that side. Here one comes before and none after, so 100 becomes 0 and 50 stays.
    start.m_bNoSpaceBeforeList = start.m_bNoSpaceAfterList = true;
    start.dropSpacingNextToLists(document);

    const CParaAttr& dropped = document.m_ParaAttrPool.get(end.m_nParaAttr);
    EXPECT_EQ(dropped.spaceBefore, 0);
    EXPECT_EQ(dropped.spaceAfter, 50) << "no list follows";
    EXPECT_EQ(start.m_nParaAttr, end.m_nParaAttr);
    // This line shared the old record, so the change must go into a new one: editing a pooled
    // record in place would alter every line that uses it.
    EXPECT_EQ(document.m_ParaAttrPool.get(plain.m_nParaAttr).spaceBefore, 100);
    EXPECT_FALSE(start.m_bNoSpaceBeforeList);
}

TEST(Lines, DirtyRunsAreFoundFromAnyOfTheirLines) {
    TextDocument document;
    CFrame& column = document.addPage();
    std::vector<CLine*> lines;
    for (bool dirty : {false, true, true, true, false, false, true}) {
        lines.push_back(&TextDocument::addLine(column, u"x\n"));
        lines.back()->m_bNeedsLayout = dirty;
    }
    EXPECT_EQ(lines[2]->getFirstDirtyLine(), lines[1]);
    EXPECT_EQ(lines[2]->getLastDirtyLine(), lines[3]);
    // A clean line is its own last dirty line, so a caller gets a line back in this case too.
    EXPECT_EQ(lines[4]->getLastDirtyLine(), lines[4]);
    EXPECT_EQ(lines[4]->getDirtyRunStartBefore(), lines[1]);
    EXPECT_EQ(lines[4]->getLineBeforeNextDirty(), lines[5]);
    EXPECT_EQ(lines[6]->getLineBeforeNextDirty(), lines[5]);
    lines[6]->m_bNeedsLayout = false;
    EXPECT_EQ(lines[4]->getLineBeforeNextDirty(), nullptr);
}

TEST(Lines, KnowAnyPositionsOfTheirCharacters) {
    for (const std::vector<int32_t>& x :
         {std::vector<int32_t>{}, {0, -120, 32767}, {-32768, 40000, -40000, INT32_MAX}}) {
        // The values lie on both sides of the 16-bit limits, so storage may be compact for small
        // numbers but must widen without loss. A copy has to give back the same list, an empty one
        // included.
        const LinePositions positions = x, copy = positions;
        EXPECT_EQ(std::vector<int32_t>(copy), x);
    }
}

TEST(Lines, ACopyHasItsOwnCharacters) {
    TextDocument document;
    CFrame& column = document.addPage();
    CLine& line = TextDocument::addLine(column, u"abc\n");
    // Four characters have five positions; the last two are equal because the paragraph mark takes
    // no width.
    line.m_Positions = std::vector{0, 10, 20, 30, 30};
    line.m_bPositionsValid = true;
    line.m_bNeedsLayout = false;
    line.m_bNoSpaceBeforeList = true;
    auto copy = column.getLineList()->copyAll();
    ASSERT_EQ(copy->getCount(), 1);
    CLine& other = *copy->getFirst();
    // Removing a character from the copy leaves the original at 4 and doesn't touch the positions,
    // which were copied along. The list flag is not copied, and the copy belongs to no frame yet.
    other.m_Chars.removeAt(0);
    EXPECT_EQ(line.getCharCount(), 4);
    EXPECT_EQ(other.m_Positions, line.m_Positions);
    EXPECT_FALSE(other.m_bNoSpaceBeforeList);
    EXPECT_EQ(other.getFrame(), nullptr);
}

}  // namespace
}  // namespace kx

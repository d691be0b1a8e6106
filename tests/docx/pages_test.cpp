// Where the text of a file stands on its pages.
#include <gtest/gtest.h>

#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/export/sections.h"
#include "engine/xwp/host/scratch_document.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/range.h"
#include "tests/docx/outline.h"

namespace kx {
namespace {

// Builds the package in memory, opens it and loads it to the end, so that the page count and the
// positions read below are final. Lines and frames taken from the result live no longer than the
// document itself.
std::unique_ptr<CWpDocument> LayOut(const DocxParts& parts) {
    auto document = OpenDocx(BuildDocx(parts));
    finishLoading(*document);
    return document;
}

std::string PageBreak() { return "<w:r><w:br w:type='page'/></w:r>"; }

TEST(DocxPages, FacingPagesHaveMirroredMargins) {
    const auto document = LayOut(
        {{"document", P("a") + P(PageBreak() + R("b")) + P(PageBreak() + R("c")) +
                          "<w:sectPr><w:pgSz w:w='9000' w:h='9000'/><w:pgMar w:left='2000' w:right='500' "
                          "w:gutter='300'/></w:sectPr>"},
         {"settings", "<w:mirrorMargins/>"}});
    ASSERT_EQ(document->m_Pages.getCount(), 3);
    // On pages 1 and 3 the left edge is the left margin and the gutter, 2000 + 300 = 2300. Page 2
    // is mirrored, so its left edge has the right margin of 500 and the gutter lies on its other
    // side.
    for (int32_t page = 1; page <= 3; ++page)
        EXPECT_EQ(document->m_Pages.getPage(page)->getBodyRect().left, page == 2 ? 500 : 2300) << page;
}

TEST(DocxPages, TheGutterIsAtTheSideThatTheNamedOrientationWants) {
    // The paper is 9000 by 6000 in the three cases, wider than high, so the named orientation and
    // not the shape must decide. Without one, or with portrait, the gutter of 300 goes to the
    // left, 500 + 300 = 800; with landscape it goes to the bottom instead.
    for (const auto& [orientation, left, bottom] :
         {std::tuple("", 800, 500), {"w:orient='portrait'", 800, 500}, {"w:orient='landscape'", 500, 800}}) {
        const auto document =
            LayOut({{"document", P("a") + "<w:sectPr><w:pgSz w:w='9000' w:h='6000' " + orientation +
                                     "/><w:pgMar w:left='500' w:bottom='500' "
                                     "w:gutter='300'/></w:sectPr>"}});
        const VxRect body = document->m_Pages.getPage(1)->getBodyRect();
        EXPECT_EQ(std::pair(body.left, 6000 - body.bottom), std::pair(left, bottom)) << orientation;
    }
}

// The line of the break would be alone on a page, as the text behind it goes to the next.
TEST(DocxPages, APageBreakBehindAFullPageLeavesNoneBlank) {
    // The body is 7100 - 1000 - 1000 = 5100 high and takes five lines of exactly 1000. The sixth,
    // which holds the break, no longer fits; moved on its own it would make page 2 and push b to
    // page 3.
    const std::string line = "<w:spacing w:line='1000' w:lineRule='exact'/>";
    std::string text;
    for (int i = 0; i < 5; ++i) text += P("a", line);
    const auto document = LayOut({{"document", text + P(PageBreak() + R("b"), line) +
                                                   "<w:sectPr><w:pgSz w:w='9000' w:h='7100'/><w:pgMar "
                                                   "w:top='1000' w:bottom='1000'/></w:sectPr>"}});
    EXPECT_EQ(document->m_Pages.getCount(), 2);
}

TEST(DocxPages, ANumberInACellStandsAtItsDecimalStopWithoutATab) {
    const auto pointIn = [](const std::string& number) {
        const auto document =
            LayOut({{"document", "<w:tbl><w:tblGrid><w:gridCol w:w='3000'/></w:tblGrid><w:tr><w:tc>" +
                                     P(number, "<w:tabs><w:tab w:val='decimal' w:pos='1500'/></w:tabs>") +
                                     "</w:tc></w:tr></w:tbl>" + P("")}});
        const CLine& line =
            *BodyFrames(*document).at(0)->getTable()->getFirstCell()->getFrame()->getFirstLine();
        return line.m_Positions[number.find('.')];
    };
    EXPECT_EQ(pointIn("7.5"), pointIn("1234.25"));
    // Equal places alone could also be equally wrong. The stop is at 1500, and a 7.5 that began at
    // the left edge of the cell would have its point far before 1400.
    EXPECT_GT(pointIn("7.5"), 1400);
}

TEST(DocxPages, ALabelEndsAtItsPlaceWhenItIsRightAligned) {
    const auto startOf = [](const std::string& alignment) {
        const auto document = LayOut(
            {{"numbering", "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'>" +
                               Val("numFmt", "decimal") + Val("lvlText", "%1.") + Val("lvlJc", alignment) +
                               "<w:pPr><w:ind w:left='2000' w:hanging='500'/></w:pPr></w:lvl>"
                               "</w:abstractNum><w:num w:numId='1'>" +
                               Val("abstractNumId", "0") + "</w:num>"},
             {"document", P("text", "<w:numPr>" + Val("ilvl", "0") + Val("numId", "1") + "</w:numPr>")}});
        const CLine& line = Paragraph(*document, 0);
        // Cells 0 to 2 belong to the label, so cell 3 is the first of the text. It starts at the
        // left indent of 2000 however the label is aligned.
        EXPECT_EQ(line.m_Positions[3], 2000) << alignment;
        return line.m_Positions[0];
    };
    // The label's place is 2000 - 500 = 1500. Aligned left it starts there; aligned right it ends
    // there, so it starts further left by its own width, which is more than 100.
    EXPECT_EQ(startOf("left"), 1500);
    EXPECT_LT(startOf("right"), 1400);
}

TEST(DocxPages, TabsToTheEdgesDoNotNeedStops) {
    const std::string tabs =
        "<w:r><w:ptab w:relativeTo='margin' w:alignment='center'/><w:t>b</w:t>"
        "<w:ptab w:relativeTo='margin' w:alignment='right' w:leader='dot'/><w:t>c</w:t></w:r>";
    const auto document = LayOut(
        {{"document", P(tabs, "<w:tabs><w:tab w:val='left' w:pos='900'/></w:tabs>") +
                          "<w:sectPr><w:pgSz w:w='9000' w:h='9000'/><w:pgMar w:left='1000' w:right='1000'/>"
                          "</w:sectPr>"}});
    const CLine& line = Paragraph(*document, 0);
    const auto edgesOf = [&](char16_t code) {
        size_t at = 0;
        while (line.m_Chars.getAt(static_cast<int32_t>(at))->code != code) ++at;
        return std::pair(line.m_Positions[at], line.m_Positions[at + 1]);
    };
    // The text is 9000 - 1000 - 1000 = 7000 wide. A centred b has its middle at 3500, so its two
    // edges add up to 7000, with 2 for rounding. The ordinary stop at 900 comes first and must not
    // catch the tabs.
    EXPECT_NEAR(edgesOf(u'b').first + edgesOf(u'b').second, 7000, 2);
    EXPECT_EQ(edgesOf(u'c').second, 7000);
    const CParaAttr& format = document->m_ParaAttrPool.get(line.m_nParaAttr);
    EXPECT_EQ(format.getTabLeader(0), 0);
    EXPECT_EQ(format.getTabLeader(edgesOf(u'b').second), '.');
}

TEST(DocxPages, TheTextOfASectionStandsWhereItsPagesWantIt) {
    const auto topOf = [](const std::string& place) {
        const auto document = LayOut({{"document", P("a") + "<w:sectPr>" + Val("vAlign", place) +
                                                       "<w:pgSz w:w='9000' w:h='9000'/><w:pgMar w:top='1000' "
                                                       "w:bottom='1000'/></w:sectPr>"}});
        return Paragraph(*document, 0).m_nBaseline;
    };
    // From top to bottom the line moves by the body height of 7000 less its own height, hence by
    // more than 6000. In the centre it has moved by half of that.
    const int32_t room = topOf("bottom") - topOf("top");
    EXPECT_GT(room, 6000);
    EXPECT_NEAR(topOf("center") - topOf("top"), room / 2, 1);
}

TEST(DocxPages, TheBlankBackOfASheetIsCounted) {
    const auto document = LayOut(
        {{"document", P("a", "<w:sectPr/>") + P("b", "<w:sectPr>" + Val("type", "oddPage") + "</w:sectPr>") +
                          P("c") + "<w:sectPr>" + Val("type", "oddPage") + "</w:sectPr>"}});
    ASSERT_EQ(document->m_Pages.getCount(), 3);
    // The sections of b and c must begin on odd pages, so they get the numbers 3 and 5. The blank
    // backs 2 and 4 are counted but are no pages of the list: 2 * page - 1 gives 1, 3, 5.
    for (int32_t page = 1; page <= 3; ++page)
        EXPECT_EQ(getDisplayPageNumber(*document->m_Pages.getPage(page)), 2 * page - 1);
}

TEST(DocxPages, TheSpaceBeforeAParagraphIsKeptBehindAHardPageBreakOnly) {
    const std::string high = "<w:spacing w:line='900' w:lineRule='exact'/>";
    const auto firstBaselineOnPageTwo = [&](const std::string& body) {
        const auto document = LayOut({{"document", body + "<w:sectPr><w:pgSz w:w='9000' w:h='4000'/><w:pgMar "
                                                          "w:top='1000' w:bottom='1000'/></w:sectPr>"}});
        return document->m_Pages.getPage(2)->m_pColumns->getFirst()->getFirstLine()->m_nBaseline;
    };
    const std::string last = "<w:spacing w:before='600' w:line='900' w:lineRule='exact'/>";
    // The body is 4000 - 2000 = 2000 high, so two lines of 900 fill it and b moves to page 2 by
    // itself. Its space of 600 is dropped there; behind the two kinds of hard break the line must
    // stand lower by just these 600.
    const int32_t without = firstBaselineOnPageTwo(P("a", high) + P("a", high) + P("b", last));
    EXPECT_LT(without, 900);
    EXPECT_EQ(firstBaselineOnPageTwo(P("a") + P("b", "<w:pageBreakBefore/>" + last)), without + 600);
    EXPECT_EQ(firstBaselineOnPageTwo(P("a") + P(PageBreak()) + P("b", last)), without + 600);
}

TEST(DocxPages, ALineWithAThinPictureIsAsHighWithMarksAroundThat) {
    const std::string picture = "<w:r><w:pict><v:rect style='width:90pt;height:1pt'/></w:pict></w:r>";
    // Measures the first line through the baseline of the paragraph below it. The picture is 1pt
    // high, which is 20 units, so a baseline below 400 cannot come from the picture's own height.
    const auto baselineBelow = [](const std::string& content) {
        return Paragraph(*LayOut({{"document", P(content) + P("b")}}), 1).m_nBaseline;
    };
    const int32_t plain = baselineBelow(picture);
    EXPECT_GT(plain, 400);
    EXPECT_EQ(
        baselineBelow("<w:bookmarkStart w:id='1' w:name='here'/>" + picture + "<w:bookmarkEnd w:id='1'/>"),
        plain);
    EXPECT_EQ(baselineBelow("<w:sdt><w:sdtPr><w:tag w:val='x'/></w:sdtPr><w:sdtContent>" + picture +
                            "</w:sdtContent></w:sdt>"),
              plain);
}

// The columns are filled several times until they are equally long.
TEST(DocxPages, ADropCapInBalancedColumnsIsNotInTheWayOfTheLineAboveIt) {
    std::string text;
    for (int i = 0; i < 60; ++i) text += "many words ";
    const std::string columns = "<w:sectPr><w:type w:val='continuous'/><w:cols w:num='3'/></w:sectPr>";
    const auto document =
        LayOut({{"document", P("title", "<w:sectPr/>") + P("heading") +
                                 P("T",
                                   "<w:framePr w:dropCap='drop' w:lines='3' w:hAnchor='text'/>"
                                   "<w:spacing w:line='800' w:lineRule='exact'/>") +
                                 P(text) + P(text, columns) + P("end") +
                                 "<w:sectPr><w:type w:val='continuous'/></w:sectPr>"}});
    // The first frame in the list holds the title's section, so the next is the first of the three
    // columns. Its heading starts at 0, while the line below stands beside the initial and is
    // moved to the right.
    const CFrame& column = *document->m_Pages.getPage(1)->m_pColumns->getFirst()->getNextInList();
    EXPECT_EQ(column.getFirstLine()->m_Positions[0], 0);
    EXPECT_GT(column.getFirstLine()->getNextLine()->m_Positions[0], 0);
}

TEST(DocxPages, ColumnsOfTheirOwnWidthsNeedNotBeCounted) {
    const auto document =
        LayOut({{"document", P("a") + "<w:sectPr><w:cols w:equalWidth='0'><w:col w:w='3000' w:space='500'/>"
                                      "<w:col w:w='2000'/></w:cols></w:sectPr>"}});
    const CFrame* second = document->m_Pages.getPage(1)->m_pColumns->getFirst()->getNextInList();
    ASSERT_TRUE(second);
    EXPECT_FALSE(second->getNextInList());
    EXPECT_NEAR(second->m_rcFrame.width(), 2000, 1);
}

TEST(DocxPages, ASharedFooterIsSavedAsTheNarrowestPagesHaveIt) {
    const auto section = [](const std::string& width) {
        return "<w:sectPr><w:footerReference r:id='footer1'/><w:pgSz w:w='" + width +
               "' w:h='9000'/><w:pgMar w:left='500' w:right='500'/></w:sectPr>";
    };
    const auto document = LayOut({{"footer1",
                                   "<w:tbl><w:tblPr><w:tblW w:w='5000' w:type='pct'/></w:tblPr>"
                                   "<w:tr><w:tc>" +
                                       P("page") + "</w:tc></w:tr></w:tbl>" + P("")},
                                  {"document", P("wide", section("12000")) + P("narrow") + section("7000")}});
    const DocumentText text = CollectDocumentText(*document);
    ASSERT_EQ(text.sections.size(), 2u);
    // 5000 fiftieths of a percent are the full width: 12000 - 1000 = 11000 in the first section
    // and 7000 - 1000 = 6000 in the second. The footer is shared, so both must report the smaller.
    for (const ExportSection& each : text.sections)
        EXPECT_EQ(each.format.furniture->footers.normal->getHeldFrames(*document).at(0)->getWidth(), 6000);
}

TEST(DocxPages, ACopyWithSectionsOutlivesItsDocument) {
    auto document = LayOut(
        {{"header1", "<w:tbl><w:tr><w:tc>" + P("top") + "</w:tc></w:tr></w:tbl>" + P("")},
         {"document", P("a", "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>") + P("b") + P("c")}});
    // The range ends in front of c, so it takes two paragraphs and the section with its header
    // table. The source is destroyed before the import, which shows that the copy refers to
    // nothing in it.
    const CClipContent copy(*document, CRange({getFirstLine(*document), 0}, {getLastLine(*document), 0}));
    document.reset();
    ScratchDocument other(DocumentType::docx);
    std::u16string text;
    for (const CTextChar& cell : copy.importInto(other.document).text.cells)
        text += static_cast<char16_t>(cell.code);
    EXPECT_EQ(text, u"a\nb\n");
}

}  // namespace
}  // namespace kx

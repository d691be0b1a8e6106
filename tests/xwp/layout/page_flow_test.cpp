#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>

#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/text/number_format.h"
#include "tests/xwp/edited_document.h"
#include "tests/xwp/flow_document.h"

namespace kx {
namespace {

using testing::ElementsAre;
using Texts = FlowDocument::Texts;

// Of so many lines in a column of ten letters.
std::u16string Paragraph(int32_t lines) {
    // Each word is seven letters and a space, so a second one does not fit beside it in ten
    // letters and every word gets its own line. In a column of twenty letters two words share a
    // line, and in one of thirty three.
    std::u16string text;
    for (int32_t i = 1; i <= lines; ++i) text += u"line_" + FlowDocument::Digits(i) + u"_ ";
    return text;
}
Texts NotesOn(FlowDocument& document, int32_t page) {
    return FlowDocument::LinesOf(document.page(page).getNoteAreaFrame());
}

TEST(Pages, ComeAndGoWithTheText) {
    FlowDocument document(10, 3);
    document.addFillers(6);
    document.layOut();
    EXPECT_THAT(document.pageStarts(), ElementsAre(u"p1", u"p4"));

    // This object goes on standing for the start of the text: after the insertion it holds "new"
    // and its line end, which is why removing four cells from it below restores the first state.
    CLine& first = document.line(1);
    insertCharsAt(document, first, 0, document.cellsOf(u"new\n"), Undo::unrecorded);
    reflowRange(document, &first);
    EXPECT_THAT(document.pageStarts(), ElementsAre(u"new", u"p3", u"p6"));

    deleteChars(document, first, 0, 4, Undo::unrecorded);
    reflowRange(document, &first);
    EXPECT_THAT(document.pageStarts(), ElementsAre(u"p1", u"p4"));
}

TEST(Pages, BehindAHardBreakKeepTheirOwnText) {
    FlowDocument document(10, 2);
    document.add(u"one").m_Chars.getLast()->setSubKind(kPageBreak);
    document.add(u"two");
    document.layOut();
    // The address is kept to tell pages apart. The inserted lines fill page 1, "one" needs a new
    // page, and the old page with "two" has to move to third place rather than be filled anew.
    const CPage* second = &document.page(2);

    CLine& first = document.line(1);
    insertCharsAt(document, first, 0, document.cellsOf(u"a\nb\n"), Undo::unrecorded);
    reflowRange(document, &first);
    EXPECT_THAT(document.pageStarts(), ElementsAre(u"a", u"one", u"two"));
    EXPECT_EQ(&document.page(3), second);
}

TEST(Pages, KeptForADrawingStillTakeTheText) {
    FlowDocument document(10, 2);
    document.add(Paragraph(4));
    document.addFillers(2);
    document.layOut();
    document.m_Frames.append(document.makeFrame(FrameType::rectangle, 100, 100))->m_pPage = &document.page(2);
    // The lines are deleted from the back, so that the first deletion does not change what the
    // second one refers to. Eight cells are a whole "line_N_ ", and page 2 is left without text of
    // its own.
    for (const int32_t line : {2, 1}) deleteChars(document, document.line(line, 2), 0, 8, Undo::unrecorded);
    reflowRange(document, &document.line(2), &document.line(1, 2));
    // The drawing keeps page 2 alive while it is empty. The fillers have to move up into it
    // instead of leaving a page that shows only the drawing.
    EXPECT_THAT(document.pageStarts(), ElementsAre(u"line_1_ ", u"p1"));
}

TEST(Pages, KeepWhatFloatsThereWhenATableAcrossThemIsLaidOutAnew) {
    FlowDocument document(10, 4);
    // Thirty lines at four a page take at least eight pages, so page 5 is in the middle of the
    // table and exists only through its layout. A new layout must not carry off the drawing there.
    document.addTable({{Paragraph(30)}}, 1200);
    document.add(u"end");
    document.layOut();
    CFrame& drawing = *document.m_Frames.append(document.makeFrame(FrameType::rectangle, 100, 100));
    drawing.m_pPage = &document.page(5);
    document.layOut();
    EXPECT_EQ(drawing.m_pPage, &document.page(5));
}

TEST(Pages, AreLaidOutUpToALimitAndFromThereOn) {
    FlowDocument document(10, 2);
    document.addFillers(10);
    const CFrame& picture = document.addInline(*getLastLine(document), 0, 100, 100);
    // Stops after page 2 and returns the first line that is still to be laid out. The picture
    // stands in the last line and therefore has no place yet.
    CLine* rest = reflowFrom(document, getFirstLine(document), nullptr, {.page = 2});
    EXPECT_EQ(rest, document.page(3).getFirstLine());
    EXPECT_FALSE(isFramePlaced(picture));

    // Goes on from the returned line. Null means that nothing is left to do.
    EXPECT_EQ(reflowFrom(document, rest, nullptr, {.skipClean = true}), nullptr);
    EXPECT_THAT(document.pageStarts(), ElementsAre(u"p1", u"p3", u"p5", u"p7", u"p9"));
    EXPECT_TRUE(isFramePlaced(picture) && picture.m_pPage == &document.page(5));

    // The range may be given backwards and reach past the end: from 9 to 4 takes pages 4 and 5 of
    // the five, and the picture on page 5 goes with them.
    EXPECT_TRUE(deletePages(document, 9, 4));
    EXPECT_EQ(document.m_Pages.getCount(), 3);
    EXPECT_TRUE(document.m_Frames.isEmpty());
}

TEST(Pages, MakeRoomForTheirCountInAllHeaders) {
    FlowDocument document;
    CLine& first = document.add(u"first");
    const auto header = document.makeFurniture(FrameType::header, u"#aaaaaaaaaaaaaaaaaaa");
    // The first cell shows the number of pages. With one digit the first line of the header is
    // just full, so a second digit pushes text into another line.
    header->getFirstLine()->getChar(0)->code = kPageCount;
    document.add(u"of pages", header.get());
    document.beginSection(first).furniture = {{header}};
    document.addFillers(69);
    document.layOut();
    // The place of the cell behind the count shows how many digits there is room for: one letter's
    // width, or two.
    const auto afterCount = [&] { return document.page(1).getHeaderFrame()->getFirstLine()->m_Positions[1]; };
    EXPECT_EQ(afterCount(), FlowDocument::kLetter);
    EXPECT_EQ(document.linesOn(1).size(), 10);

    // One more digit, with which the header takes one more line, and the text of a page one less.
    CLine& added = document.add(u"added");
    document.addFillers(29);
    // Seventy lines made seven pages of ten. Thirty more would make ten pages, whose count has two
    // digits; the header then takes a line from each page, and 100 lines at nine a page need
    // twelve. The range covers only the new lines, but page 1 must change as well.
    reflowRange(document, &added, getLastLine(document));
    EXPECT_EQ(document.m_Pages.getCount(), 12);
    EXPECT_EQ(afterCount(), 2 * FlowDocument::kLetter);
    EXPECT_EQ(document.linesOn(1).size(), 9);
    EXPECT_EQ(document.linesOn(11).size(), 9);
}

// A selection across them would begin at its end.
TEST(Lines, TakeTheWordBehindThemOnceItsPageNumberIsShorter) {
    FlowDocument document(10, 2);
    document.addFillers(18);
    CLine& first = document.add(u"1234567 #x");
    // Cell 8 is the "#". On page 10 the number makes the line eleven letters long, one too many,
    // while on page 9 the line has exactly ten.
    first.getChar(8)->setSubKind(kPageNumberText);
    document.layOut();
    EXPECT_THAT(document.linesOn(10), ElementsAre(u"1234567 ", u"#x"));

    CLine& filler = document.line(1);
    deleteChars(document, filler, 0, filler.getCharCount(), Undo::unrecorded);
    deleteChars(document, document.line(2), 0, document.line(2).getCharCount(), Undo::unrecorded);
    // The two deleted paragraphs let the line move from page 10 to page 9. It has to be broken
    // anew there although its own text was not edited.
    reflowRange(document, &filler, &document.line(2));
    EXPECT_THAT(document.linesOn(9), ElementsAre(u"1234567 #x"));
}

TEST(Lines, HaveMoreThanTheHiddenTextBeforeABracket) {
    FlowDocument document(1);
    // East Asian rules do not let a line end with an opening bracket. Here that would leave
    // nothing but hidden letters on the first line, so the bracket stays although the "a" does not
    // fit beside it.
    document.m_bEastAsianBreaks = true;
    CLine& line = document.add(u"xyz(ab");
    document.look.hidden = true;
    for (int32_t i = 0; i < 3; ++i)
        line.getChar(i)->attrIndex = document.m_CharAttrPool.findOrAdd(document.look);
    document.layOut();
    EXPECT_THAT(document.linesOn(1), ElementsAre(u"xyz(", u"a", u"b"));
}

TEST(Lines, OfAnExactHeightKeepTheirOrderBehindATallPicture) {
    FlowDocument document(20, 40);
    document.para.lineRule = LineRule::exact;
    document.para.lineValue = FlowDocument::kLine;
    CLine &first = document.add(u"picture"), &second = document.add(u"text");
    document.addInline(first, 2, 500, 3000);
    document.layOut();
    // The picture is 3,000 high in a line of exactly 200, which puts the first baseline below the
    // second. The order of positions therefore cannot be taken from the baselines.
    ASSERT_GT(first.m_nBaseline, second.m_nBaseline);
    EXPECT_TRUE(IsPositionBefore({&first, 0}, {&second, 0}) && !IsPositionBefore({&second, 0}, {&first, 0}));
}

TEST(EndlessPage, ClosesTheGapThatItsOnlyObjectLeaves) {
    FlowDocument document;
    document.addFillers(12);
    document.moveToEndlessPage();
    CLine& first = *getFirstLine(document);
    CFrame& object = document.addFloating(first, 0, {0, 1000, 2400, 1400}, WrapMode::topAndBottom);
    document.layOut();
    const CLine& last = *first.getLastInList();
    // Twelve lines without a gap would put the last one at 11 * 200 = 2200; the object between
    // 1000 and 1400 pushes it further down.
    EXPECT_GT(last.getTop(), 11 * FlowDocument::kLine);

    // The anchor is the first cell of the line, where addFloating put it. It is taken out along
    // with its frame, so that no anchor refers to a frame that is gone.
    first.m_Chars.removeAt(0);
    document.m_Frames.remove(object);
    reflowRange(document, &first);
    EXPECT_EQ(last.getTop(), 11 * FlowDocument::kLine);
}

TEST(EndlessPage, KeepsWhatStandsOnAPageBesideItsTableToo) {
    FlowDocument document;
    document.addFillers(30);
    CTable& table = document.addTable({{u"cell"}}, 2000);
    CLine& cell = *table.getFirstCell()->getFrame()->getFirstLine();
    CFrame& object = document.addFloating(cell, 0, {0, 300, 100, 400}, WrapMode::none);
    object.m_nVertRelative = VertRelative::page;
    document.moveToEndlessPage();
    document.layOut();
    // On the endless page an offset from the page's top would put the object far above its table,
    // behind thirty lines of text. It gets the top of the table instead.
    EXPECT_EQ(object.m_rcFrame.top, table.getFrame().m_rcFrame.top);
    // A second layout has to find the same place again, and the offset of 300 must remain stored
    // as it was.
    reflowRange(document, &document.add(u"more"));
    EXPECT_EQ(object.m_rcFrame.top, table.getFrame().m_rcFrame.top);
    EXPECT_EQ(object.m_nPosY, 300);
}

TEST(KeepRules, MoveLinesToTheNextPage) {
    const struct {
        bool CParaAttr::*rule;
        int32_t fillers;  // of the five lines of a page
        int32_t lines;
        std::u16string secondPage;
    } kCases[] = {
        {&CParaAttr::snapToGrid, 4, 3, u"line_2_ "},
        {&CParaAttr::widowControl, 4, 3, u"line_1_ "},
        {&CParaAttr::widowControl, 2, 4, u"line_3_ "},
        {&CParaAttr::widowControl, 3, 3, u"line_1_ "},
        {&CParaAttr::keepLinesTogether, 1, 5, u"line_1_ "},
        {&CParaAttr::keepLinesTogether, 0, 7, u"line_6_ "},
        {&CParaAttr::keepWithNext, 4, 1, u"line_1_ "},
        {&CParaAttr::pageBreakBefore, 1, 1, u"line_1_ "},
    };
    for (const auto& [rule, fillers, lines, secondPage] : kCases) {
        FlowDocument document(10, 5);
        document.addFillers(fillers);
        document.para.*rule = true;
        document.add(Paragraph(lines));
        // The rule is switched off again, so that it holds for the paragraph under test and not
        // for the one after it.
        document.para.*rule = false;
        document.add(u"next");
        document.layOut();
        EXPECT_EQ(document.pageStarts().at(1), secondPage) << fillers << " and " << lines;
    }
}

TEST(KeepRules, BothLinesOfAParagraphComeBackOnceTheSecondFits) {
    FlowDocument document(10, 5);
    document.addFillers(1);
    document.para.widowControl = true;
    const std::u16string text = Paragraph(2);
    CFrame& picture = document.addInline(document.add(text), static_cast<int32_t>(text.size()) - 1, 100,
                                         5 * document.kLine);
    document.layOut();
    // The second line is as high as a page because of its picture. Widow control sends both lines
    // away from the filler, and the second still needs a page to itself, which makes three pages.
    ASSERT_EQ(document.m_Pages.getCount(), 3);
    picture.m_rcFrame.bottom = picture.m_rcFrame.top + 100;
    // Now both lines fit below the filler. The first has to return over two page ends together
    // with the second, though neither can be judged by itself.
    reflowAroundFrame(document, picture);
    EXPECT_EQ(document.m_Pages.getCount(), 1);
}

// A chapter does not end with a single line on its last page.
TEST(KeepRules, HoldForTheLastLinesOfASection) {
    for (const BreakKind next : {BreakKind::page, BreakKind::continuous}) {
        FlowDocument document(10, 5);
        document.addFillers(1);
        document.para.widowControl = true;
        document.add(Paragraph(5));
        document.beginSection(document.add(u"next"), next);
        document.layOut();
        EXPECT_EQ(document.pageStarts().at(1), u"line_4_ ");
    }
}

// A section that continues on the page begins there in columns of its own.
TEST(KeepRules, HoldAboveAndInASectionThatContinuesOnThePage) {
    for (const bool isAbove : {false, true}) {
        for (const int32_t columns : {1, 2}) {
            FlowDocument document(30, 6);
            document.beginSection(document.add(u"top"));
            document.addFillers(isAbove ? 4 : 3);
            document.para.keepWithNext = true;
            CLine& heading = document.add(u"heading");
            document.para.keepWithNext = false;
            document.para.keepLinesTogether = true;
            CLine& text = document.add(Paragraph(5));
            // One letter less of width makes the section differ from the one above even when both
            // have a single column, so the two cannot share a frame.
            document.beginSection(isAbove ? text : heading, BreakKind::continuous, columns).marginRight +=
                120;
            document.layOut();
            // In either case there is room for the heading on page 1 but not for the whole text
            // after it. The heading must follow the text, although the new section begins between
            // them in one case and at the heading in the other.
            EXPECT_THAT(document.pageStarts(), ElementsAre(u"top", u"heading")) << isAbove << columns;
            EXPECT_EQ(text.getFrame()->getFirstLine(), isAbove ? &text : &heading);
        }
    }
}

// The row that is kept with it begins the page before the one that changes.
TEST(KeepRules, ARowComesBackWithTheOneAfterItOnceThatFits) {
    FlowDocument document(10, 5);
    CTable& table = document.addTable({{u"first"}, {Paragraph(2)}, {Paragraph(4)}}, 1200);
    CLine& kept = *table.getRow(1)->getFirst()->getFrame()->getFirstLine();
    CParaAttr format = document.m_ParaAttrPool.get(kept.m_nParaAttr);
    format.keepWithNext = true;
    kept.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(format);
    CTableCell& high = *table.getRow(2)->getFirst();
    high.m_bKeepWhole = true;
    document.layOut();
    // The rows need one, two and four lines on pages of five. Row 2 is kept with row 3 and leaves
    // page 1; together they would need six lines, so row 3 goes on to page 3.
    ASSERT_EQ(high.getFrame()->m_pPage, &document.page(3));

    for (int32_t i = 3; i > 0; --i)
        deleteChars(document, *high.getFrame()->getLineList()->getNth(i), 0, 8, Undo::unrecorded);
    // Row 3 is down to one line, and 1 + 2 + 1 fit on page 1. The layout starts at a line on page
    // 3 but has to go back as far as page 1, as the row before it can return only along with it.
    reflowRange(document, high.getFrame()->getFirstLine());
    EXPECT_EQ(high.getFrame()->m_pPage, &document.page(1));
}

TEST(Sections, GiveTheirPagesFormatHeaderAndNumbers) {
    FlowDocument document(10, 2);
    document.beginSection(document.add(u"cover"));
    CSectionBreak& section = document.beginSection(document.add(u"start"));
    section.pageSize.width += 1000;
    // The text still begins at 1000, the size of the margin without its sign.
    section.marginTop = -FlowDocument::kMargin;
    section.firstPageNumber = 13;
    section.pageNumberFormat = NumberFormat::lowerRoman;
    section.furniture = {{document.makeFurniture(FrameType::header, u"odd"), nullptr,
                          document.makeFurniture(FrameType::header, u"even")},
                         {},
                         true,
                         true};
    document.addFillers(7);
    document.layOut();

    EXPECT_THAT(document.pageStarts(), ElementsAre(u"cover", u"start", u"p2", u"p4", u"p6"));
    EXPECT_EQ(document.column(5).m_rcFrame, VxRect(1000, 1000, 3200, 1400));
    // The section begins on page 2 with number 13, so page 3 has 14, or xiv.
    EXPECT_EQ(formatPageNumberField(document, &document.page(3), 0), u"xiv");
    auto headerOf = [&](int32_t page) { return FlowDocument::LinesOf(document.page(page).getHeaderFrame()); };
    // The section has no header for its first page, so that page stays without one. Below, odd and
    // even go by the number shown: page 4 has 15 and page 3 has 14.
    EXPECT_THAT(headerOf(2), ElementsAre());
    EXPECT_THAT(headerOf(4), ElementsAre(u"odd"));

    CLine& edited = *document.page(5).getHeaderFrame()->getFirstLine();
    insertCharsAt(document, edited, 0, document.cellsOf(u"un"), Undo::unrecorded);
    reflowRange(document, &edited);
    // Pages 3 and 5 both have even numbers and hold copies of one header. An edit in one copy must
    // reach the other and leave the odd header alone.
    EXPECT_THAT(headerOf(3), ElementsAre(u"uneven"));
    EXPECT_THAT(headerOf(4), ElementsAre(u"odd"));

    // Whoever types there while the page goes finds himself in another copy.
    const TrackedPlace typing({&edited, 2});
    // Page 5 takes its copy of the header with it. The tracked place has to pass to page 3, the
    // remaining page with an even number, and not to its neighbour.
    deletePages(document, 5, 5);
    EXPECT_TRUE(typing.isSamePosition({document.page(3).getHeaderFrame()->getFirstLine(), 2}));
}

// A reader makes one frame for each width of the text.
TEST(Sections, WithPagesOfSeveralWidthsHaveOneTextInTheirHeaders) {
    FlowDocument document;
    const auto upright = document.makeFurniture(FrameType::header, u"head");
    const auto wide = document.makeFurniture(FrameType::header, u"head");
    // The common link id marks the two frames as the same header made for two widths.
    upright->m_nLinkId = wide->m_nLinkId = upright->getId();
    for (const auto& [header, middle] : {std::pair(upright, 300), {wide, 800}}) {
        const VxRect place{middle, 0, middle + 100, 50};
        CFrame& centred = document.addFloating(*header->getFirstLine(), 4, place, WrapMode::none);
        centred.m_nOrderId = centred.getId();
    }
    document.beginSection(document.add(u"first")).furniture = {{upright}};
    CSectionBreak& landscape = document.beginSection(document.add(u"second"));
    landscape.pageSize.width += 1000;
    landscape.furniture = {{wide}};
    document.beginSection(document.add(u"third")).furniture = {{upright}};
    document.layOut();

    CFrame& header = *document.page(1).getHeaderFrame();
    insertCharsAt(document, *header.getFirstLine(), 0, document.cellsOf(u"a"), Undo::unrecorded);
    reflowRange(document, header.getFirstLine());
    for (int32_t page = 1; page <= 3; ++page) {
        const CFrame* own = document.page(page).getHeaderFrame();
        EXPECT_THAT(FlowDocument::LinesOf(own), ElementsAre(u"ahead@")) << page;
        EXPECT_EQ(own->m_rcFrame.right, document.page(page).getBodyRect().right) << page;
        // The text is copied to the header of the other width, but the position of the picture is
        // not: 800 belongs to the wider page and 300 to the others.
        EXPECT_EQ(own->getHeldFrames(document).front()->m_nPosX, page == 2 ? 800 : 300) << page;
    }
}

TEST(Sections, HaveFootersWhoseHeightDependsOnTheirTextAlone) {
    FlowDocument document;
    const auto footer = document.makeFurniture(FrameType::footer, u"foot");
    document.add(u"end", footer.get());
    CSectionBreak& section = document.beginSection(document.add(u"text"));
    section.footerDistance = 100;
    section.furniture = {{}, {footer}};
    const int32_t edge = section.pageSize.height - section.footerDistance;
    // The picture has a fixed place on the page, while the footer grows upwards from its lower
    // edge. How the text runs around the picture thus depends on the height that is being sought.
    CFrame& picture = document.addFloating(*footer->getFirstLine(), 0, {0, edge - 350, 500, edge - 250},
                                           WrapMode::topAndBottom);
    picture.m_nVertRelative = VertRelative::page;
    document.layOut();
    CFrame& own = *document.page(1).getFooterFrame();
    const VxRect place = own.m_rcFrame;
    // Gives the footer a false height before each layout: none, one too small for its two lines,
    // and a larger one. The result must not depend on the height it starts from.
    for (const int32_t height : {0, 300, 700}) {
        own.m_rcFrame.top = own.m_rcFrame.bottom - height;
        document.layOut();
        EXPECT_EQ(own.m_rcFrame, place) << height;
    }
}

// As a page that was copied from one of a section and moved before it.
TEST(Sections, TakeBackAPageWhoseHeaderWasChangedOutsideOfThem) {
    FlowDocument document;
    CLine& first = document.add(u"before");
    const auto header = document.makeFurniture(FrameType::header, u"head");
    document.beginSection(document.add(u"start")).furniture = {{header}};
    document.layOut();
    // Page 1 now has a header although no section gives it one, so an edit there must not reach
    // the section's own copy on page 2.
    copyHeaderFooter(document, document.page(1), document.page(2));
    CLine& edited = *document.page(1).getHeaderFrame()->getFirstLine();
    edited.m_Chars.insertAt(0, *document.cellsOf(u"X").getAt(0));
    reflowRange(document, &edited);
    EXPECT_THAT(FlowDocument::LinesOf(document.page(2).getHeaderFrame()), ElementsAre(u"head"));

    // Once page 1 belongs to a section with this header, the section's text replaces the edited
    // copy.
    document.beginSection(first).furniture = {{header}};
    document.layOut();
    EXPECT_THAT(FlowDocument::LinesOf(document.page(1).getHeaderFrame()), ElementsAre(u"head"));
}

TEST(Sections, ContinuousOnesBalanceTheirColumns) {
    FlowDocument document(22, 10);
    document.beginSection(document.add(u"title"));
    document.beginSection(document.add(u"first"), BreakKind::continuous, 2);
    document.addFillers(4);
    document.beginSection(document.add(u"end"), BreakKind::continuous);
    document.layOut();
    // Five lines in two columns are divided into three and two. Column 0 is the one with the title
    // above them.
    EXPECT_THAT(document.linesOn(1, 1), ElementsAre(u"first", u"p1", u"p2"));
    EXPECT_THAT(document.linesOn(1, 2), ElementsAre(u"p3", u"p4"));
    // The text is 2,640 wide; less a gap of 240 that makes two columns of 1,200, the second of
    // them from 2440. Both begin below the title at 1200 and end after three lines at 1800, where
    // the next section takes over.
    EXPECT_EQ(document.column(1, 2).m_rcFrame, VxRect(2440, 1200, 3640, 1800));
    EXPECT_EQ(document.column(1, 3).m_rcFrame, VxRect(1000, 1800, 3640, 3000));

    document.beginSection(document.line(1), BreakKind::page, 2);
    document.beginSection(document.add(u"more"), BreakKind::continuous, 2);
    document.layOut();
    EXPECT_THAT(document.linesOn(1, 0), ElementsAre(u"title"))
        << "also above a section with the same columns";
}

TEST(Sections, ContinuousOnesBeginBelowTheBorderAboveThem) {
    FlowDocument document;
    document.para.borderSides = 15;
    document.para.borderWidth = 40;
    CLine &first = document.add(u"first"), &second = document.add(u"second");
    document.beginSection(first);
    document.beginSection(second, BreakKind::continuous, 2);
    document.layOut();
    const CFrame& above = document.column();
    // The bottom of a line counts from the top of its frame, so that top is added to get a place
    // on the page.
    EXPECT_EQ(second.getFrame()->m_rcFrame.top, above.m_rcFrame.top + getLineBottom(above, first));
}

TEST(Sections, ColumnsBeginOnTheRightInARightToLeftDocument) {
    FlowDocument document(20, 4);
    document.m_bRightToLeft = true;
    CSectionBreak& section = document.beginSection(document.add(u"first"), BreakKind::page, 2);
    section.equalWidth = false;
    section.columnWidths = {1500, 700};
    section.columnGaps = {200, 0};
    document.addFillers(4);
    document.layOut();
    const CFrame& first = *document.page(1).m_pColumns->getFirst();
    // The widths of 1,500 and 700 with a gap of 200 fill the 2,400 of the text. The first column
    // takes the right end, 1900 to 3400, and the second begins at the left margin.
    EXPECT_EQ(first.m_rcFrame, VxRect(1900, 1000, 3400, 1800));
    EXPECT_EQ(first.getNextInList()->m_rcFrame, VxRect(1000, 1000, 1700, 1800));
    EXPECT_EQ(document.page(1).getFirstLine()->getFrame(), &first);

    section.isRightToLeft = false;
    // The section was applied to its line in the layout before. Without this reset the new
    // direction might go unnoticed.
    document.line(1).m_bSectionApplied = false;
    document.layOut();
    EXPECT_EQ(document.column().m_rcFrame, VxRect(1000, 1000, 2500, 1800))
        << "a section of its own direction";
}

TEST(Sections, ThatBeginInTheNextColumnNeedTheSameColumnsForIt) {
    FlowDocument document(22, 10);
    document.beginSection(document.add(u"one"), BreakKind::page, 2);
    document.beginSection(document.add(u"two"), BreakKind::column, 2);
    document.beginSection(document.add(u"three"), BreakKind::column);
    document.layOut();
    EXPECT_THAT(document.linesOn(1, 0), ElementsAre(u"one"));
    EXPECT_THAT(document.linesOn(1, 1), ElementsAre(u"two"));
    // The section before it has two columns and this one has a single column, so there is no next
    // column of its kind and it begins a page instead.
    EXPECT_THAT(document.linesOn(2), ElementsAre(u"three"));
}

TEST(Footnotes, StandOnThePageOfTheirReferenceAndGoOnWhenTooLong) {
    FlowDocument document(10, 6);
    document.addFootnote(document.add(u"a"), 1, u"short");
    document.addFillers(3);
    document.addFootnote(document.add(u"b"), 1, Paragraph(6));
    document.layOut();
    // "b" would still fit as the fifth line of page 1, but not with a part of its note. Page 3
    // exists only for the rest of that note, so there is no text that it could start with.
    EXPECT_THAT(document.pageStarts(), ElementsAre(u"a*", u"b*", u""));
    EXPECT_THAT(NotesOn(document, 1), ElementsAre(u"*short"));
    EXPECT_EQ(document.page(1).getNoteAreaFrame()->m_rcFrame, VxRect(1000, 2000, 2200, 2200));
    // The note has six lines: four stand below their reference, and the last two go on to page 3.
    EXPECT_EQ(NotesOn(document, 2).size(), 4u);
    EXPECT_THAT(NotesOn(document, 3), ElementsAre(u"line_5_ ", u"line_6_ "));
}

TEST(Footnotes, HaveRoomForTheNumberThatTheyGetOnAnotherPage) {
    EditedDocument document("a|" + std::string(16, '\n') + "b");
    // Numbers begin again on each page, so the second note is "I" while it stands on page 2 and
    // becomes "II", which is wider, once it comes to page 1.
    document.m_FootnoteSettings.restart = true;
    document.m_FootnoteSettings.numberFormat = static_cast<uint8_t>(NumberFormat::upperRoman);
    AddNote(document, kFootnoteRef, u"one");
    // Behind the "b": "a", its reference and sixteen line ends take the places 0 to 17, and "b" is
    // at 18.
    document.place(19);
    AddNote(document, kFootnoteRef, u"two");
    layoutDocument(document);
    ASSERT_GT(document.m_Pages.getCount(), 1);
    // Removes fourteen of the sixteen line ends, which brings both notes onto one page.
    deleteRange(document, {document.at(3), document.at(17)});
    ASSERT_EQ(document.m_Pages.getCount(), 1);
    const auto placesOf = [](const CLine* line) {
        return std::vector(line->m_Positions.begin(), line->m_Positions.end());
    };
    const CLine *text = getLastLine(document), *note = findNoteLine(document, NoteKind::footnote, 2);
    const auto inText = placesOf(text), inNote = placesOf(note);
    // A full layout gives the places to compare with. If the edit had left room for the old
    // number, the letters behind it would shift now.
    layoutDocument(document);
    EXPECT_EQ(placesOf(getLastLine(document)), inText);
    EXPECT_EQ(placesOf(findNoteLine(document, NoteKind::footnote, 2)), inNote);
}

TEST(Footnotes, EndAtTheMarginWhateverSpaceFollowsThem) {
    FlowDocument document;
    document.para.spaceAfter = 100;
    document.addFootnote(document.add(u"text"), 1, u"note");
    document.layOut();
    // One line of 200 right above the margin at 3000. The 100 after the paragraph must not lift
    // the last note.
    EXPECT_EQ(document.page(1).getNoteAreaFrame()->m_rcFrame, VxRect(1000, 2800, 3400, 3000));
}

// The text is drawn within the spacing of its line.
TEST(Footnotes, LongOnesLeaveTheLineOfTheirReferenceItsSpacing) {
    FlowDocument document(10, 6);
    document.para.lineValue = 109;
    document.addFootnote(document.add(u"text"), 1, Paragraph(9));
    document.layOut();
    const CFrame& notes = *document.page(1).getNoteAreaFrame();
    // A line at 109 percent is 218 high, so the notes may not begin above 1218, although the
    // letters by themselves would need only 200.
    EXPECT_GE(notes.getWrapRect().top, document.column().m_rcFrame.top + FlowDocument::kLine * 109 / 100);
    EXPECT_EQ(NotesOn(document, 1).size(), 3u);
}

TEST(Footnotes, LeaveAFrameOnThePageWhereItStands) {
    FlowDocument document(20, 20);
    CLine& text = document.add(u"text");
    document.addFootnote(text, 1, u"note");
    CLine& note = *findNoteLine(document, NoteKind::footnote, 1);
    CFrame& frame = document.addFloating(note, 1, {0, 300, 100, 400}, WrapMode::none);
    frame.m_nVertRelative = VertRelative::page;
    document.layOut();
    EXPECT_EQ(frame.m_rcFrame.top, 300);
    // The second note makes the area higher and moves the first one up. The frame is anchored in
    // that first note but placed by the page, so it must stay at 300.
    document.addFootnote(text, 2, Paragraph(3));
    reflowRange(document, &text);
    EXPECT_EQ(frame.m_rcFrame.top, 300);
}

TEST(Footnotes, AreNumberedInReadingOrderThroughTables) {
    FlowDocument document(20, 20);
    CLine& first = document.add(u"ab");
    CTable& table = document.addTable({{u"c", u"d"}}, 1000);
    // Both cells get their notes before the one in the text above them, so the new note has to go
    // in front and the numbers 1 and 2 become 2 and 3.
    for (CFrame* cell : table.getCellFrames()) document.addFootnote(*cell->getFirstLine(), 1, u"in cell");
    document.layOut();

    document.insertMark(first, 1, 0, CharKind::note, kFootnoteRef);
    std::vector<std::unique_ptr<CLineList>> notes(1);
    notes[0] = std::make_unique<CLineList>();
    notes[0]->append(document.makeParagraph(u"new"));
    // The reference is in the text by now, and the position names it: the note's own text goes to
    // the same rank among the notes.
    insertNoteTexts(document, NoteKind::footnote, {&first, 1}, std::move(notes));
    reflowRange(document, &first);
    EXPECT_THAT(NotesOn(document, 1), ElementsAre(u"new", u"*in cell", u"*in cell"));
    // The number is kept in the cell of the reference and in that of the note, and the two must
    // agree. The last cell of the table has the third note.
    EXPECT_EQ(table.getLastCell()->getFrame()->getFirstLine()->getChar(1)->code, 3);
    EXPECT_EQ(findNoteLine(document, NoteKind::footnote, 3)->getChar(0)->code, 3);
}

TEST(FloatingFrames, KeepTextAwayThatComesBeforeTheirAnchor) {
    FlowDocument document(10, 10);
    document.addFillers(3);
    CFrame& frame =
        document.addFloating(document.add(u"anchor"), 0, {0, 300, 500, 700}, WrapMode::topAndBottom);
    frame.m_nVertRelative = VertRelative::margin;
    document.layOut();
    // The object covers 300 to 700. The first line ends at 200 and stays; the second would reach
    // from 200 to 400 and is moved below it, although the anchor comes only three lines later.
    EXPECT_EQ(document.line(1).getTop(), 0);
    EXPECT_EQ(document.line(2).getTop(), 700);
}

TEST(FloatingFrames, KeepTheTextOfACellAwayThatComesBeforeTheirAnchor) {
    FlowDocument document(10, 10);
    CFrame& cell = *document.addTable({{u"p1"}}, 1200).getFirstCell()->getFrame();
    document.add(u"p2", &cell);
    CFrame& frame =
        document.addFloating(document.add(u"anchor", &cell), 0, {0, 300, 500, 700}, WrapMode::topAndBottom);
    frame.m_nVertRelative = VertRelative::margin;
    document.layOut();
    EXPECT_EQ(cell.getFirstLine()->getTop(), 0);
    // Same numbers as in a column, but counted from the top of the cell.
    EXPECT_EQ(cell.getFirstLine()->getNextInList()->getTop(), 700);
}

// A picture that was dragged up from its paragraph, beside which the text above needs more lines.
TEST(FloatingFrames, KeepTextAwayThatComesBeforeTheirParagraph) {
    for (const bool isInCell : {false, true}) {
        for (const int32_t up : {100, 300, 500, 900}) {
            FlowDocument document(20, 20);
            CFrame& holder =
                isInCell ? *document.addTable({{u""}}, 2400).getFirstCell()->getFrame() : document.column();
            document.add(Paragraph(10), &holder);
            CLine& anchor = document.add(u"anchor", &holder);
            // The picture hangs above its anchor by a fixed distance. Beside it 1,400 twips
            // remain, room for one word a line instead of two, so the text above grows, the anchor
            // sinks and the picture sinks with it. The layout has to find a state where these
            // agree.
            const CFrame& picture =
                document.addFloating(anchor, 0, {0, -up, 1000, 500 - up}, WrapMode::square);
            document.layOut();
            const int32_t top = picture.m_rcFrame.top - holder.m_rcFrame.top;
            EXPECT_EQ(top, anchor.getTop() - up);
            for (const CLine& line : *holder.getLineList()) {
                // True if the line and the picture share some height. Such a line must begin right
                // of the picture at 1000; the others may begin at the margin.
                const bool isBeside = line.getTop() < top + 500 && line.getTop() + FlowDocument::kLine > top;
                EXPECT_GE(line.m_Positions.front(), isBeside ? 1000 : 0) << up << " " << line.getTop();
            }
        }
    }
}

// Or the time for a document would grow with the square of their number.
TEST(FloatingFrames, LeavePagesFarFromAnEditAlone) {
    for (const bool isBehindText : {false, true}) {
        FlowDocument document(20, 12);
        for (int paragraph = 0; paragraph < 60; ++paragraph) {
            const std::u16string text = Paragraph(5);
            CLine& line = document.add(text);
            document.addFloating(line, isBehindText ? static_cast<int32_t>(text.size()) : 0, {0, 0, 600, 300},
                                 WrapMode::square);
        }
        document.layOut();
        const int32_t last = document.m_Pages.getCount();
        ASSERT_GT(last, 10);
        // The page that is watched lies before the edit if the anchors stand behind their text,
        // and after it otherwise, so that work spreading in either direction is noticed.
        CLine& far = *document.page(isBehindText ? 2 : last - 1).getFirstLine();
        std::vector<int32_t> positions = far.m_Positions;
        const int32_t untouched = ++positions.back();  // it would be computed anew
        far.m_Positions = positions;
        CLine& edited = *document.page(isBehindText ? last - 1 : 2).getFirstLine();
        edited.m_bNeedsLayout = true;
        reflowRange(document, &edited);
        EXPECT_EQ(far.m_Positions.back(), untouched) << isBehindText;
    }
}

// Its place depends on the text that makes room for it.
TEST(FloatingFrames, KeepTextAwayInTheColumnBeforeTheirOwn) {
    FlowDocument document(22, 8);
    CLine& first = document.add(u"p0");
    document.beginSection(first, BreakKind::page, 2);
    document.addFillers(8);
    CLine& anchor = document.add(u"text");
    // The box begins 1,440 left of its anchor, which is a column of 1,200 and the gap of 240. It
    // thus covers the first column, though its anchor is in the second.
    const CFrame& box = document.addFloating(anchor, 0, {-1440, 0, 0, 300}, WrapMode::square);
    document.layOut();
    EXPECT_EQ(anchor.getFrame(), &document.column(1, 1));
    for (const CLine& line : *document.column(1, 0).getLineList()) {
        const int32_t top = FlowDocument::kMargin + line.getTop();
        // The box is as wide as the column, so each line has to end above it or begin below it.
        // Lines pushed out this way flow into the second column and move the anchor, and with it
        // the box.
        EXPECT_TRUE(top + FlowDocument::kLine <= box.m_rcFrame.top || top >= box.m_rcFrame.bottom);
    }
}

TEST(FloatingFrames, KeepTheTextOfAFooterAwayThatComesBeforeTheirAnchor) {
    FlowDocument document;
    CSectionBreak& section = document.beginSection(document.add(u"body"));
    const auto footer = document.makeFurniture(FrameType::footer, u"first");
    section.furniture = {{}, {footer, nullptr, nullptr}};
    CFrame& frame =
        document.addFloating(document.add(u"second", footer.get()), 0, {0, 0, 900, 150}, WrapMode::square);
    frame.m_nVertRelative = VertRelative::page;
    frame.m_nPosY = document.page(1).m_Size.height - FlowDocument::kMargin / 2 - 2 * FlowDocument::kLine;
    document.layOut();
    const CFrame& copy = *document.page(1).getFooterFrame();
    EXPECT_EQ(copy.getHeight(), 2 * FlowDocument::kLine);
    EXPECT_EQ(copy.getFirstLine()->m_Positions[0], 900);
    EXPECT_EQ(copy.getLastLine()->m_Positions[0], 0);
}

TEST(TextBoxes, FitAlignOrHideTheirText) {
    FlowDocument document(40);
    CLine& line = document.add(u"");
    auto addBox = [&](int32_t height, std::u16string_view text) -> CFrame& {
        CFrame& box = document.addFloating(line, 0, {0, 0, 1200, height}, WrapMode::none, FrameType::textBox);
        document.add(text, &box);
        return box;
    };
    CFrame &growing = addBox(100, Paragraph(3)), &centred = addBox(1501, Paragraph(5)),
           &tight = addBox(380, Paragraph(3));
    CFrame& widening = addBox(200, u"fifteen letters");
    growing.m_Fit.rule = Autofit::growFrame;
    centred.m_nTextAnchor = TextAnchor::middle;
    widening.m_Fit.autoWidth = true;
    document.layOut();
    EXPECT_EQ(growing.getHeight(), 600);
    // Five lines take 1000 of 1501, and half of the rest is 250.5, rounded down.
    EXPECT_EQ(centred.getFirstLine()->getTop(), 250);
    // The box is 380 high and its text needs 600. The line that has no room is left unplaced
    // instead of being shown outside.
    EXPECT_EQ(tight.getFirstUnplacedLine(), tight.getLineList()->getNth(2));
    EXPECT_EQ(widening.getWidth(), 15 * FlowDocument::kLetter * 51 / 50);  // with some room to spare
}

// With the object in the way its anchor is in the second line, which has no room; without it in the first.
TEST(Tables, AreDividedBesideAnObjectWhoseLineDependsOnIt) {
    FlowDocument document(10, 1);
    CTable& table = document.addTable({{u"aa bbbb"}}, 10 * FlowDocument::kLetter);
    CLine& line = *table.getFirstCell()->getFrame()->getFirstLine();
    document.addFloating(line, 5, {600, 0, 1200, 200}, WrapMode::square);
    document.layOut();
    // The object leaves 600 of the 1,200 twips, or five letters. "aa " fits and "bbbb" does not,
    // so it goes to another page, as this one has a single line. Without the object all seven
    // letters would fit, and the layout must not switch between the two.
    EXPECT_EQ(FlowDocument::LinesOf(table.getFirstCell()->getFrame()), Texts{u"aa "});
}

// A cell may be a little too narrow for its last letters, however many parts the table behind them has.
TEST(Tables, LeaveTheTextBeforeThemAsItIsWhenTheyAreDivided) {
    FlowDocument document(10, 3);
    CFrame& cell = *document.addTable({{u""}}, 580).getFirstCell()->getFrame();
    cell.getLineList()->removeAll();
    document.addTable(std::vector<Texts>(8, Texts{u"x"}), 400, &cell);
    // Five letters need 600 twips and the cell is 580 wide. The table has eight rows on pages of
    // three lines, so it is divided, and the line before it must not lose a letter to that, in the
    // first layout or in a repeated one.
    cell.getFirstLine()->m_Chars.insertAllAt(0, document.cellsOf(u"abcde"));
    for (int32_t layouts = 0; layouts < 2; ++layouts) {
        document.layOut();
        EXPECT_EQ(FlowDocument::TextOf(*cell.getFirstLine()), u"abcde");
    }
}

// When it is first opened, the table in the cell has no height yet.
TEST(Tables, WithVerticalTextAreHighEnoughForATableInIt) {
    FlowDocument document;
    CTable& outer = document.addTable({{u""}}, 1200);
    CFrame& cell = *outer.getFirstCell()->getFrame();
    cell.m_bVerticalText = true;
    cell.m_nTextDirection = kVerticalEastAsian;
    const CTable& inner = document.addTable({{u"a"}, {u"b"}, {u"c"}}, 600, &cell);
    document.layOut();
    EXPECT_GE(inner.getRect().height(), 3 * FlowDocument::kLine);
    EXPECT_GE(cell.m_rcFrame.bottom, inner.getRect().bottom);
}

TEST(Tables, WithSpacedLettersInVerticalTextAreHighEnoughForThem) {
    FlowDocument document(20, 20);
    document.look.letterSpacing = 40;
    document.look.spacingInTwips = true;
    CTable& table = document.addTable({{u"as one line"}}, 600);
    CFrame& cell = *table.getFirstCell()->getFrame();
    cell.m_bVerticalText = true;
    cell.m_nTextDirection = kVerticalEastAsian;
    document.layOut();
    EXPECT_THAT(document.LinesOf(&cell), ElementsAre(u"as one line"));
    // Vertical text runs down the cell, so its length becomes the height: eleven letters of 120
    // with 40 between them make 1,760.
    EXPECT_EQ(cell.getHeight(), 11 * (FlowDocument::kLetter + 40));
}

TEST(TextBoxes, AreAsWideAsTheirLongestLineBesideAPageBreak) {
    FlowDocument document;
    CFrame& box = document.addInline(document.add(u"text"), 0, 600, 300, FrameType::textBox);
    box.m_Fit.autoWidth = true;
    document.add(u"abc\fabcd", &box);
    document.layOut();
    // The break divides the text into "abc" and "abcd". Four letters and a little room to spare
    // stay below five, while both parts in one line would need seven.
    EXPECT_LE(box.getWidth(), 5 * FlowDocument::kLetter);
}

TEST(TextBoxes, ReachAsFarAsATableInThem) {
    FlowDocument document;
    CFrame& box = document.addInline(document.add(u"text"), 0, 600, 300, FrameType::textBox);
    const CTable& table = document.addTable({{u"a"}, {u"b"}, {u"c"}, {u"d"}}, 500, &box);
    document.layOut();
    VxRect bounds;
    // The box keeps its height of 300, but what is drawn of it includes the table, whose four rows
    // reach further down.
    box.getBoundsWithText(bounds, BoundsMode::drawn);
    EXPECT_EQ(box.getHeight(), 300);
    EXPECT_GE(bounds.bottom, table.getRect().bottom);
}

// A column is nine letters wide.
TEST(FloatingFrames, HaveTextOnTheirWiderSideOfTheColumn) {
    FlowDocument document(20, 4);
    CLine& line = document.add(u"a b c d e f g h i j k l m n o p q r s t u v w x y z");
    document.beginSection(line, BreakKind::page, 2);
    document.addFloating(line, 0, {720, 0, 1080, 400}, WrapMode::square).m_nWrapSide = WrapSide::larger;
    document.layOut();
    // The object takes the last three of the nine letters for two lines, so six letters remain to
    // its left and none to its right. From the third line on the full width is back.
    EXPECT_THAT(document.linesOn(1, 0), ElementsAre(u"@a b c ", u"d e f ", u"g h i j k ", u"l m n o p "));
    EXPECT_THAT(document.linesOn(1, 1), ElementsAre(u"q r s t u ", u"v w x y z"));
}

// The text area is 1,200 twips wide and 2,000 high: six vertical lines.
TEST(VerticalSections, RunFromTheRightInStackedColumnsOnPagesOfTheirOwn) {
    FlowDocument document(10, 10);
    document.beginSection(document.add(u"flat"));
    document.beginSection(document.add(u"down"), BreakKind::continuous, 2).isVertical = true;
    document.addFillers(12);
    document.beginSection(document.add(u"flat"), BreakKind::continuous);
    document.layOut();
    // The vertical section is marked as continuous, but text of another direction cannot share a
    // page, so it starts a new one, as does the section after it.
    ASSERT_THAT(document.pageStarts(), ElementsAre(u"flat", u"down", u"p12", u"flat"));
    // The columns lie one above the other: 2,000 less a gap of 240 gives 880 for each. With six
    // lines in a column, "down" and p1 to p5 fill the upper one and p6 begins the lower.
    EXPECT_EQ(document.column(2).m_rcFrame, VxRect(1000, 1000, 2200, 1880));
    EXPECT_EQ(document.column(2, 1).m_rcFrame, VxRect(1000, 2120, 2200, 3000));
    EXPECT_EQ(document.linesOn(2, 1).front(), u"p6");
    // The second line from the right covers 1800 to 2000, and the second letter begins 120 below
    // the top of the column.
    const VxRect letter = *getCharRangeRect(document, document.line(2, 2), 1, 2);
    EXPECT_EQ(letter, VxRect(1800, 1120, 2000, 1240));
    EXPECT_FALSE(document.column(4).m_bVerticalText);
}

TEST(VerticalSections, HaveTheirNotesAtTheLeftAndDivideTables) {
    FlowDocument document(10, 10);
    CLine& first = document.add(u"down");
    document.beginSection(first).isVertical = true;
    document.addFootnote(first, 4, u"note");
    document.addTable(std::vector(15, Texts{u"a"}), 400);
    document.layOut();
    // The last vertical line of the page is the one at the left margin, so the note gets the strip
    // from 1000 to 1200 over the full height.
    EXPECT_EQ(document.page(1).getNoteAreaFrame()->m_rcFrame, VxRect(1000, 1000, 1200, 3000));
    int32_t parts = 0;
    for (const CFrame& frame : document.m_Frames) {
        if (!frame.getTable()) continue;
        ++parts;
        EXPECT_TRUE(frame.m_rcFrame.top >= 1000 && frame.m_rcFrame.bottom <= 3000);
        EXPECT_TRUE(frame.m_rcFrame.left >= 1000 && frame.m_rcFrame.right <= 2200);
    }
    // The rows are stacked downwards: fifteen of at least 200 each exceed the 2,000 of the text
    // area, and two parts are enough for them.
    EXPECT_EQ(parts, 2);
}

// If a box were laid out twice whenever the one around it is, the time would double with every level.
TEST(DamagedDocuments, HoldBoxesAndVerticalCellsInEachOtherWithoutDelay) {
    constexpr int32_t kLevels = 24;
    // Builds the levels from the outside in. The first call gets null, which puts its text into
    // the column, and each later one gets the frame that the call before it returned. The deepest
    // line must have a place, so the layout may not simply stop at some depth.
    const auto nest = [](FlowDocument& document, const std::function<CFrame*(CFrame*)>& addLevel) {
        CFrame* frame = nullptr;
        for (int32_t i = 0; i < kLevels; ++i) frame = addLevel(frame);
        const CLine& deepest = document.add(u"deepest", frame);
        document.layOut();
        EXPECT_TRUE(deepest.isPlaced());
    };
    for (const bool isAutoWidth : {false, true}) {
        FlowDocument document;
        nest(document, [&](CFrame* around) {
            CLine& line = document.add(u"ab", around);
            CFrame& box = document.addInline(line, 1, 2000, 500, FrameType::textBox);
            // Tried with both settings, as a box that finds its own width may need its text
            // measured before it is laid out. At 24 levels a doubling would add up to more than 16
            // million layouts.
            box.m_Fit.autoWidth = isAutoWidth;
            return &box;
        });
    }
    FlowDocument floating, vertical;
    nest(floating, [&](CFrame* around) {
        CFrame& box = floating.addFloating(floating.add(u"ab", around), 1, {100, -100, 2000, 500},
                                           WrapMode::square, FrameType::textBox);
        box.m_nVertRelative = VertRelative::page;
        return &box;
    });
    nest(vertical, [&](CFrame* around) {
        CFrame* cell = vertical.addTable({{u"a"}}, 1000, around).getFirstCell()->getFrame();
        cell->m_bVerticalText = true;
        cell->m_nTextDirection = kVerticalEastAsian;
        return cell;
    });
}

TEST(DamagedDocuments, AreLaidOutWithFramesInThemselvesAndAnyNumbers) {
    for (const int32_t number : {INT32_MIN, -1, 0, INT32_MAX}) {
        FlowDocument document;
        CFrame& box = document.addInline(document.add(u"box"), 0, 500, 500, FrameType::textBox);
        // The box gets an anchor of its own id within its text, so a walk through held frames
        // would go in circles unless it is cut off. The table below gets the same in one of its
        // cells.
        document.insertMark(document.add(u"self", &box), 0, box.getId(), CharKind::anchor, 0);
        CTable& table = document.addTable({{u"a", u"b"}, {u"^", u"c"}}, 500);
        document.insertMark(*table.getFirstCell()->getFrame()->getFirstLine(), 0, table.getFrame().getId(),
                            CharKind::anchor, 0);
        table.getLastCell()->m_nMinHeight = number;

        CParaAttr& para = document.para;
        // The extreme values go in after the box and the table were made, so they apply to the
        // paragraphs from here on. Sums of such numbers leave the range of int32_t, which the
        // layout has to expect.
        para.leftIndent = para.firstIndent = para.spaceBefore = para.spaceAfter = para.defaultTab = number;
        para.lineValue = number;
        CLine& line = document.add(u"some\tmore text");
        document.addFloating(line, 0, {0, 0, 10, 10}, WrapMode::square).m_rcFrame = {0, 0, number, number};
        document.addInline(line, 3, number, number);
        // The number also serves as the count of columns, which may thus be negative, zero or
        // huge.
        CSectionBreak& section = document.beginSection(line, BreakKind::page, number);
        section.pageSize = {number, number};
        section.marginLeft = section.marginTop = section.columnGap = section.footerDistance = number;
        section.furniture.emplace().footers.normal = document.makeFurniture(FrameType::footer, u"#");
        document.layOut();
        // No particular places are expected. It matters that the layout comes to an end and has
        // reached the last line.
        EXPECT_FALSE(getLastLine(document)->m_bNeedsLayout) << number;
    }
}

}  // namespace
}  // namespace kx

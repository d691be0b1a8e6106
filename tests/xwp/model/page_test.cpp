/*
 * Checks pages from their setup to the objects on them. A setup divides the paper into rows and
 * columns and numbers the columns as the text runs, and a page list keeps page numbers in step
 * with their places. Floating frames live in a list of the document and point to their page, so a
 * page's text, its blankness and its removal involve that list too. Frame lists keep the drawing
 * order and find frames by id through nested groups.
 */
#include <gtest/gtest.h>

#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/table/table.h"
#include "tests/xwp/edited_document.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// ---- Page setup

TEST(PageSetup, StartsAsOneColumnOnA4) {
    CPageSetup setup;
    auto rects = setup.getColumnRects();
    ASSERT_EQ(rects.size(), 1u);
    ASSERT_EQ(rects[0].size(), 1u);
    // In twips: 11906 of paper width less 1701 on either side leaves 8504.
    EXPECT_EQ(rects[0][0], VxRect(1701, 1134, 1701 + 8504, 1134 + 14854));
}

TEST(PageSetup, SharesTheWidthAmongColumns) {
    // Gaps come off first: 8504 - 2 * 340 = 7824 gives three columns of 2608. With one gap of 341
    // the rest is 8163, and the odd twip goes to the first column, 4082 against 4081.
    const std::pair<std::pair<int, int32_t>, std::vector<int32_t>> cases[] = {
        {{3, 340}, {2608, 2608, 2608}}, {{2, 341}, {4082, 4081}}, {{1, 341}, {8504}}};
    for (const auto& [columns, widths] : cases) {
        CPageSetup setup;
        // setColumns counts rows from 1, while getColumnCount and rows count from 0.
        setup.setColumns(CPageSize(), 1, columns.first, columns.second);
        ASSERT_EQ(setup.getColumnCount(0), columns.first);
        for (int i = 0; i < columns.first; ++i) EXPECT_EQ(setup.rows[0].columns[i].width, widths[i]);
        // The last column has no gap after it, whatever spacing was asked for.
        EXPECT_EQ(setup.rows[0].columns.back().spacing, 0);
    }
}

TEST(PageSetup, NumbersColumnsAsTheTextRuns) {
    CPageSetup setup;
    for (int row : {1, 2}) setup.setColumns(CPageSize(), row, 2, 100);
    setup.rows[0].spacing = 200;
    setup.flowDirection = FlowDirection::rightToLeft;
    // Must follow the change of direction, as it writes the numbers into the columns. From right
    // to left, column 1 of the first row is number 1 and column 0 is number 2; the second row goes
    // on with 3.
    setup.renumberFlow();
    EXPECT_EQ(setup.rows[0].columns[1].flowNumber, 1);
    EXPECT_EQ(setup.rows[0].columns[0].flowNumber, 2);
    EXPECT_EQ(setup.rows[1].columns[1].flowNumber, 3);

    auto line = setup.getRowSeparator(0, 11906);
    ASSERT_TRUE(line);
    // The line runs through the middle of the gap: 100 of the 200 below the first row, starting at
    // the left margin.
    EXPECT_EQ(line->start, VxPoint(1701, 1134 + 14854 + 100));
    EXPECT_FALSE(setup.getRowSeparator(2, 11906));
    setup.mergeRows();
    EXPECT_EQ(setup.getRowCount(), 1);
    // The merged row takes in the gap between the rows, or the text would lose that height.
    EXPECT_EQ(setup.rows[0].height, 14854 + 200);
}

// ---- Pages

TEST(PageList, KeepsItsNumbersRight) {
    TextDocument document;
    CPageList& pages = document.m_Pages;
    for (int i = 0; i < 5; ++i) document.addPage();
    CPage* fourth = pages.getPage(4);
    auto floating = std::make_unique<CFrame>(FrameType::textBox);
    // The frame is tied to page 3 and stored in the document's list, so it must outlive the page
    // it stands on.
    floating->setPage(document, pages.getPage(3), kAllParts);
    CFrame* frame = document.m_Frames.append(std::move(floating));

    // Takes out pages 2 and 3, counted from 1, so the fourth moves up to number 2. The frame stays
    // in its list, but its page pointer must be cleared or it would dangle.
    pages.removePages(2, 2);
    EXPECT_EQ(fourth->m_nPageNumber, 2);
    EXPECT_EQ(pages.getCount(), 3);
    EXPECT_EQ(frame->m_pPage, nullptr);
    CPage* inserted = pages.insertPageAt(2, std::make_unique<CPage>());
    EXPECT_EQ(inserted->m_nPageNumber, 2);
    EXPECT_EQ(fourth->m_nPageNumber, 3);
    // Four pages are left, so 0 and 5 lie just outside and give null.
    EXPECT_EQ(pages.getPage(0), nullptr);
    EXPECT_EQ(pages.getPage(5), nullptr);
    // A count that runs past the end is cut to the pages there are: one goes and three stay.
    pages.removePages(4, 100);
    EXPECT_EQ(pages.getCount(), 3);
}

TEST(Page, IsEmptyWithoutTextAndObjects) {
    TextDocument document;
    CFrame& column = document.addPage();
    const CPage& page = *column.m_pPage;
    EXPECT_TRUE(page.isEmpty());
    CLine& line = TextDocument::addLine(column, u"\n");
    EXPECT_FALSE(page.isEmpty());
    // A lone paragraph mark makes a page blank but not empty; emptiness needs a page without
    // lines.
    EXPECT_TRUE(page.isBlank());
    line.m_Chars.add({0, 'x'});
    EXPECT_FALSE(page.isBlank());
    // Takes the x out again, so that the drawing alone can keep the page from being blank.
    line.m_Chars.removeAt(1);
    auto drawing = std::make_unique<CFrame>(FrameType::rectangle);
    drawing->m_pPage = column.m_pPage;
    document.m_Frames.append(std::move(drawing));
    EXPECT_FALSE(page.isBlank()) << "a lone paragraph mark and a picture";
}

TEST(Page, GivesItsTextWithThatOfTextBoxesFirst) {
    TextDocument document;
    CFrame& column = document.addPage();
    TextDocument::addLine(column, u"body\n");
    auto box = std::make_unique<CFrame>(FrameType::textBox);
    // A text box has no room for lines until its content is created.
    box->createContent();
    TextDocument::addLine(*box, u"box");
    box->m_pPage = column.m_pPage;
    document.m_Frames.append(std::move(box));
    // The box's text has no paragraph mark, so a line end is put after it; another one closes the
    // page's text.
    EXPECT_EQ(column.m_pPage->getPlainText(), u"box\nbody\n\n");
}

TEST(Page, GivesTheTextOfItsTablesWhereTheyStand) {
    EditedDocument document("above\n|\nbelow");
    CTable& table = AddTable(document, 2, 2);
    editTextAt(document, {table.getFirstCell()->getFrame()->getFirstLine(), 0});
    document.type(u"first");
    editTextAt(document, {table.getLastCell()->getFrame()->getFirstLine(), 0});
    document.type(u"last");
    std::u16string text = document.m_Pages.getPage(1)->getPlainText();
    // Carriage returns are left out of the comparison, so the expected text shows just tabs
    // between cells and line ends.
    std::erase(text, u'\r');
    EXPECT_EQ(text, u"above\nfirst\t\n\tlast\n\n\nbelow\n\n");
}

TEST(Page, HandsItsWholeTextToAnother) {
    TextDocument document;
    // The texts have no paragraph marks, so they read as one run once they are joined.
    for (int i = 0; i < 3; ++i) TextDocument::addLine(document.addPage(), std::u16string(2, u'a' + i));
    CPage* endless = document.m_AltPages.getPage(1);
    // The target needs a column before the move, as the lines have to go into one.
    CFrame& column = document.addColumn(*endless);
    // Starting from page 1, the text of the later pages goes along. The lines themselves move:
    // they point to their new column, and the document's pages keep none.
    document.m_Pages.getPage(1)->moveBodyTextTo(*endless);
    EXPECT_EQ(endless->getPlainText(), u"aabbcc\n");
    EXPECT_EQ(column.getFirstLine()->getFrame(), &column);
    EXPECT_EQ(document.firstLine(), nullptr);
}

TEST(Page, ShowsObjectsAsTheBuildGoes) {
    using Effect = BuildStep::Effect;
    CPage page;
    page.m_BuildSteps = {{7, Effect::appear}, {0, Effect::none}, {8, Effect::vanish}};
    // -1 stands for before the first step. Object 7 is hidden until its step makes it appear,
    // object 8 is shown until its step makes it vanish, and object 9, which no step names, is
    // shown throughout.
    int32_t step = -1;
    EXPECT_FALSE(page.isShownAtBuildStep(step, 7));
    EXPECT_TRUE(page.isShownAtBuildStep(step, 8));
    EXPECT_TRUE(page.isShownAtBuildStep(step, 9));
    ASSERT_TRUE(page.advanceBuildStep(step, true));
    EXPECT_TRUE(page.isShownAtBuildStep(step, 7));
    // Goes from step 0 straight to 2, as the step without an effect is passed over; going back it
    // is passed over too.
    ASSERT_TRUE(page.advanceBuildStep(step, true));
    EXPECT_EQ(step, 2);
    EXPECT_FALSE(page.isShownAtBuildStep(step, 8));
    // At either end the call returns false and leaves the step where it is.
    EXPECT_FALSE(page.advanceBuildStep(step, true));
    ASSERT_TRUE(page.advanceBuildStep(step, false));
    ASSERT_TRUE(page.advanceBuildStep(step, false));
    EXPECT_EQ(step, -1);
    EXPECT_FALSE(page.advanceBuildStep(step, false));
}

// ---- Frame lists

TEST(FrameList, KeepsTheDrawingOrder) {
    CFrameList frames;
    int32_t id = 0;
    for (int32_t key : {5, 1, 5, 3}) {
        auto frame = std::make_unique<CFrame>(FrameType::rectangle);
        frame->setId(++id);
        frames.insertByZOrder(std::move(frame), key);
    }
    auto top = std::make_unique<CFrame>(FrameType::rectangle);
    top->setId(++id);
    frames.insertByZOrder(std::move(top), CFrameList::kTop);
    std::vector<int32_t> order;
    for (const CFrame& frame : frames) order.push_back(frame.getId());
    // Lower keys come first, and a frame with an equal key goes after the one already there: ids 1
    // and 3 both have key 5 and keep their order. kTop puts a frame above them all.
    EXPECT_EQ(order, (std::vector<int32_t>{2, 4, 1, 3, 5}));
}

TEST(FrameList, FindsFramesInGroupsOfGroups) {
    TextDocument document;
    CFrameList* frames = &document.m_Frames;
    for (int depth = 0; depth < 3; ++depth) {
        auto group = std::make_unique<CFrame>(FrameType::group);
        group->setId(document.newFrameId());
        group->createContent();
        // Moves on to the children of the group just added, so each group lies within the one
        // before and the text box ends up three deep.
        frames = frames->append(std::move(group))->getChildren();
    }
    auto inner = std::make_unique<CFrame>(FrameType::textBox);
    inner->setId(document.newFrameId());
    CFrame* frame = frames->append(std::move(inner));
    EXPECT_EQ(document.m_Frames.findById(frame->getId()), frame);
    EXPECT_EQ(document.m_Frames.findById(99), nullptr);
    document.m_Frames.append(std::make_unique<CFrame>(FrameType::rectangle));
    EXPECT_EQ(document.findFrameById(0), nullptr) << "it has no id yet";
    // Drops the rectangle again, so no drawing is left. The text box still counts, since the
    // search by class goes into groups.
    document.m_Frames.remove(*document.m_Frames.getLast());
    EXPECT_TRUE(document.m_Frames.hasFrameOfClass(FrameClass::text));
    EXPECT_FALSE(document.m_Frames.hasFrameOfClass(FrameClass::drawing));

    int32_t oldId = frame->getId();
    // Changing an id deep inside must show in searches from the top at once: the new id is found
    // and the old one is not.
    frame->setId(99);
    EXPECT_EQ(document.m_Frames.findById(99), frame);
    EXPECT_EQ(document.m_Frames.findById(oldId), nullptr);

    // Unlinking hands the group and its content to the caller. The document no longer finds the
    // box, but the group's own list does.
    auto outermost = document.m_Frames.unlink(*document.m_Frames.getFirst());
    EXPECT_EQ(document.m_Frames.findById(99), nullptr);
    EXPECT_EQ(outermost->getChildren()->findById(99), frame);
    // The id changes while the group is outside the document, so appending must bring its whole
    // content in under the present ids.
    frame->setId(oldId);
    document.m_Frames.append(std::move(outermost));
    EXPECT_EQ(document.m_Frames.findById(oldId), frame);
}

// ---- Small records

TEST(SmallRecords, MeasureInTwips) {
    // 567 twips are one centimetre.
    EXPECT_EQ(CPage().m_HeaderSettings.m_nDistance, 567);

    CHitRegion region;
    EXPECT_FALSE(region.contains(0, 0));
    region.addRect({0, 0, 100, 100});
    region.addRect({50000, 0, 50100, 100});
    EXPECT_TRUE(region.contains(99, 0));
    // Right and bottom edges don't belong to a rectangle: 99 is inside, 100 is not.
    EXPECT_FALSE(region.contains(100, 50));
    EXPECT_TRUE(region.contains(50050, 50));

    CWrapRectTable wraps;
    CFrame frame(FrameType::rectangle);
    frame.setId(3);
    frame.m_rcWrapDist = {10, 20, 30, 40};
    // The second update has the same id, so it replaces the entry instead of adding one.
    for (int32_t x : {0, 100}) {
        frame.m_rcFrame = {x, 0, x + 50, 50};
        wraps.update(&frame);
    }
    ASSERT_EQ(wraps.getCount(), 1);
    // The frame's last place, 100 to 150 across and 0 to 50 down, grows by the distances on each
    // side: 100 - 10, 0 - 20, 150 + 30 and 50 + 40.
    EXPECT_EQ(wraps[wraps.findById(3)].rect, VxRect(90, -20, 180, 90));
}

}  // namespace
}  // namespace kx

// Pages of a document: made current, kept, let go of and restored; broken ones; short memory.

#include "engine/viewer/open/page_load.h"

#include <gtest/gtest.h>

#include "engine/api/loop/actions_document.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/memory/heap.h"
#include "engine/common/task/task.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/open/background_load.h"
#include "engine/viewer/open/page_store.h"
#include "tests/function_task.h"
#include "tests/viewer/numbered_pages.h"

namespace kx {
namespace {

class PageLoadTest : public ::testing::Test {
protected:
    // Settings, context and status are global and would reach the next test. This body runs while
    // the document member still exists, which the reader in the global context refers to.
    ~PageLoadTest() override {
        Globals().startAnew();
        Status() = {};
    }

    std::vector<int32_t> keptPages(const EngineContext& context) {
        std::vector<int32_t> kept;
        // Pages count from 1. An entry stays in the table when its content has been let go.
        for (int32_t page = 1; page <= context.pages.count(); ++page)
            if (context.pages.find(page)->content) kept.push_back(page);
        return kept;
    }

    NumberedPages document;
};

// The second visits to 10 and 1 come from what was kept, so the reader sees three requests for
// five loads. Each page has its own width, 12400 for page 4, so a size left from the page before
// would show.
TEST_F(PageLoadTest, PagesAreReadOnceAndThenRestored) {
    EngineContext& context = document.open();
    for (int32_t page : {1, 10, 4, 10, 1}) {
        ASSERT_TRUE(LoadDocumentPage(context, page));
        EXPECT_EQ(NameOf(context.page.get()), std::to_string(page));
        EXPECT_EQ(context.currentPage, page);
        EXPECT_EQ(CurrentPageSize(context), NumberedPages::sizeOf(page));
    }
    EXPECT_EQ(document.reads, (std::vector<int32_t>{1, 10, 4}));
}

TEST_F(PageLoadTest, PagesBeyondTheEndGiveTheLastOne) {
    document.pageCount = 7;
    EngineContext& context = document.open();
    ASSERT_TRUE(LoadDocumentPage(context, 10));
    EXPECT_EQ(context.currentPage, 7);
    // Numbers that are too high are cut to the last page, but 0 is refused.
    EXPECT_FALSE(LoadDocumentPage(context, 0));
}

TEST_F(PageLoadTest, ABrokenPageCostsThatPageOnly) {
    document.broken = {{3, kErrorCannotOpen}};
    EngineContext& context = document.open();
    ASSERT_TRUE(LoadDocumentPage(context, 2));
    ASSERT_TRUE(LoadDocumentPage(context, 3));
    // An empty page becomes current in place of the broken one, with the size of the page before
    // it, 12200 by 16000. The load still returns true; the failure is told through the status.
    EXPECT_EQ(NameOf(context.page.get()), "");
    EXPECT_EQ(CurrentPageSize(context), NumberedPages::sizeOf(2));
    EXPECT_EQ(Status().error, kErrorCannotOpen);
    ASSERT_TRUE(LoadDocumentPage(context, 4));
    EXPECT_EQ(NameOf(context.page.get()), "4");
    // The user can try again.
    document.broken.clear();
    // Being unreadable is not final: asking for the page again calls the reader again, and success
    // clears the flag.
    ASSERT_TRUE(LoadDocumentPage(context, 3));
    EXPECT_EQ(NameOf(context.page.get()), "3");
    EXPECT_FALSE(context.pages.find(3)->isUnreadable);
}

TEST_F(PageLoadTest, APageThatCannotBeKeptIsReadEachTime) {
    EngineContext& context = document.open();
    MemoPage page;
    auto& line = page.addItem<MemoTextBlock>();
    // So many paragraphs are more than can be stored. The refusal is noted at the page's entry,
    // and restoring then gives null, which leaves reading as the way to get the page.
    for (int32_t i = 0; i < 300; ++i) line.addParagraph(u"a");
    EXPECT_FALSE(StorePageContent(context, page, 1));
    EXPECT_TRUE(context.pages.find(1)->isReadEachTime);
    EXPECT_EQ(RestorePage(context, 1), nullptr);
}

TEST_F(PageLoadTest, PagesNearTheCurrentOneAreKept) {
    struct {
        int32_t current;
        std::vector<int32_t> kept;
    } cases[] = {{10, {8, 9, 10, 11, 12}}, {1, {1, 2, 3, 4, 5}}, {19, {16, 17, 18, 19, 20}}};
    // Five pages are kept, two on each side of the current one where possible. At an end the
    // window moves instead of shrinking: around 19 it would be 17 to 21, so it becomes 16 to 20.
    document.pageCount = 20;
    Globals().properties.thumbnailPages = 5;
    for (const auto& c : cases) {
        EngineContext& context = document.open();
        // All pages are loaded once beforehand, so what is left afterwards shows what was let go
        // as well as what was kept.
        for (int32_t page = 1; page <= 20; ++page) {
            ASSERT_TRUE(LoadPageOnDemand(context, page));
        }
        ASSERT_TRUE(LoadDocumentPage(context, c.current));
        EXPECT_EQ(keptPages(context), c.kept) << c.current;
    }
}

TEST_F(PageLoadTest, TheBackgroundReadsAroundTheCurrentPage) {
    document.pageCount = 20;
    document.broken = {{12, kErrorCannotOpen}};
    Globals().properties.thumbnailPages = 5;
    EngineContext& context = document.open();
    ASSERT_TRUE(LoadDocumentPage(context, 10));
    // The limit ends the test if the background never reports that it is done.
    int steps = 0;
    while (BackgroundLoadStep(context) == BackgroundStep::more) ASSERT_LT(++steps, 10);
    // Pages after the current one come first, then those before it, nearest first. Page 12 is
    // tried once and not kept, and the work goes on to 9 and 8.
    EXPECT_EQ(document.reads, (std::vector<int32_t>{10, 11, 12, 9, 8}));
    EXPECT_EQ(keptPages(context), (std::vector<int32_t>{8, 9, 10, 11}));
    EXPECT_EQ(NameOf(context.page.get()), "10");
    EXPECT_EQ(Status().error, kStatusIdle) << "nobody has asked for the broken page";
}

TEST_F(PageLoadTest, WhatIsKeptMakesRoomWhenMemoryIsShort) {
    EngineContext& context = document.open();
    ASSERT_TRUE(LoadDocumentPage(context, 1));
    ASSERT_TRUE(LoadDocumentPage(context, 2));
    document.broken = {{3, kErrorOutOfMemory}};
    // Memory stays short: the request fails, and the page can still be had later.
    EXPECT_THROW(LoadDocumentPage(context, 3), EngineError);
    // Pages 1 and 2 were given up to make room before the request failed. Unlike an ordinary
    // broken page, this one throws and is not replaced by an empty page.
    EXPECT_EQ(keptPages(context), std::vector<int32_t>{});
    document.broken.clear();
    ASSERT_TRUE(LoadDocumentPage(context, 3));
    EXPECT_EQ(NameOf(context.page.get()), "3");
}

TEST_F(PageLoadTest, DocumentsAreReadOnStepByStep) {
    document.pagesAtOpen = 2;
    EngineContext& context = document.open();
    ASSERT_TRUE(LoadDocumentPage(context, 1));
    EXPECT_FALSE(IsDocumentFullyLoaded());
    // Two pages are known at first and one step adds three, so the count is 5.
    EXPECT_EQ(LoadNextPage(3), 5);
    // Page 9 takes two more steps, to 8 and to 10, which the load makes by itself. With that the
    // document is complete and the global count is right.
    ASSERT_TRUE(LoadDocumentPage(context, 9));
    EXPECT_EQ(context.currentPage, 9);
    EXPECT_EQ(Globals().document.pageCount, 10);
    EXPECT_TRUE(IsDocumentFullyLoaded());
    EXPECT_EQ(GetDocumentPageCount(context), 10);
}

// A reader is asked for one page at a time, whatever the tasks do meanwhile.
TEST_F(PageLoadTest, TasksTakeTurnsWithTheReader) {
    // Each read gives way three times, so the job gets its turn while page 5 is half read. It has
    // to wait: page 5 is finished before page 2 is asked for.
    document.yields = 3;
    EngineContext& context = document.open();
    std::vector<std::string> order;
    StartFunction(TaskSlot::pageTask, [&] {
        LoadPageOnDemand(context, 5);
        order.push_back("page task");
    });
    StartFunction(TaskSlot::job, [&] {
        LoadDocumentPage(context, 2);
        order.push_back("job");
    });
    while (AreTasksReady()) RunTasksFor(1000);
    EXPECT_EQ(order, (std::vector<std::string>{"page task", "job"}));
    EXPECT_EQ(document.reads, (std::vector<int32_t>{5, 2}));
    // Loading on demand does not make a page current, so the job's page is the one that counts.
    EXPECT_EQ(NameOf(context.page.get()), "2");
}

// Ended in the middle of a page, the reader is free for the next.
TEST_F(PageLoadTest, AnEndedTaskLeavesTheReaderFree) {
    document.yields = 1;
    EngineContext& context = document.open();
    StartFunction(TaskSlot::job, [&] { LoadDocumentPage(context, 2); });
    // Lets the job run to the yield in the middle of page 2; the next line makes sure that it is
    // still there.
    RunTasksFor(0);
    ASSERT_TRUE(IsTaskSlotActive(TaskSlot::job));
    AbortTaskSlot(TaskSlot::job, 2);
    // Being interrupted is not the page's fault, so the page must not be marked as broken.
    EXPECT_FALSE(context.pages.find(2)->isUnreadable);
    // The read yields to the main task again, so it has to run inside a task.
    RunAsTask([&] { LoadDocumentPage(context, 2); });
    EXPECT_EQ(NameOf(context.page.get()), "2");
}

}  // namespace
}  // namespace kx

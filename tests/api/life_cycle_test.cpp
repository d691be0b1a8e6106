/*
 * Sends requests to the engine, ticks it and compares what the app hears, with each answer written
 * as a short string such as "2:7 1 1/3". The fields of document decide beforehand how the test
 * document behaves: its pages, how many are there at opening, how long it takes and what fails.
 * answers() hands over what was heard since its last call, so a bare call drops answers that do
 * not matter. The later tests break in on a running job, by a request between ticks, by one sent
 * from the listener or by an exception thrown in a hook.
 */
#include <algorithm>
#include <new>

#include "engine/api/exports/config.h"
#include "engine/api/loop/jobs.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "tests/api/engine_fixture.h"

namespace kx {
namespace {

TEST_F(EngineTest, OpensShowsAndCloses) {
    // The second run shows that finalising leaves nothing behind that would hinder or change a new
    // start.
    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(start(), kRequestTaken);
        EXPECT_EQ(answers(), Answers{"0:0 1"});
        EXPECT_EQ(open(), kRequestTaken);
        EXPECT_EQ(answers(), Answers{"0:9"});
        tickUntilIdle();
        EXPECT_EQ(answers(),
                  (Answers{"2:4 1", "2:7 1 1/3", "337:52", "2:292", "2:8", "2:292", "2:8", "0:10"}));
        EXPECT_EQ(send(EventCode::close), kRequestTaken);
        EXPECT_EQ(answers(), (Answers{"0:10", "4:6"}));
        EXPECT_EQ(send(EventCode::finalise, FinaliseEvent{true}), kRequestTaken);
        EXPECT_EQ(answers(), (Answers{"1:6", "0:10", "1:1"}));
    }
}

TEST_F(EngineTest, StartsOnceWithMemoryAndAScreen) {
    EXPECT_EQ(send(EventCode::initialise, InitialiseEvent{.screenWidth = 10, .screenHeight = 9}),
              kRequestNotInitialised);
    // The size stays in force until it is set again, so the start below fails for want of a heap.
    impNativeSetHeapSize(0);
    EXPECT_EQ(start(), kRequestNotInitialised);
    impNativeSetHeapSize(64);
    EXPECT_EQ(start(), kRequestTaken);
    EXPECT_EQ(start(), kRequestNotInitialised);
    // One answer for each of the four attempts, in order. Only the third succeeds; the fourth
    // comes while the engine is already running.
    EXPECT_EQ(answers(), (Answers{"0:0 0", "0:0 0", "0:0 1", "0:0 0"}));
    open();
    tickUntilIdle();
    EXPECT_EQ(send(EventCode::changeScreen, ScreenEvent{.width = 480, .height = 9}), kRequestRefused);
}

TEST_F(EngineTest, APreviewOfAbsurdSizeHasAScreen) {
    // The largest sizes would overflow if multiplied as 32-bit numbers. The test asks only that
    // both sides stay positive, not which size is chosen.
    InitEngineForContainer(false, INT32_MAX, INT32_MAX);
    EXPECT_GT(GetScreenWidth(), 0);
    EXPECT_GT(GetScreenHeight(), 0);
    TerminateEngine();
}

TEST_F(EngineTest, LoadFailuresKeepTheirReason) {
    start();
    for (int32_t error : {kErrorOutOfMemory, kErrorUnknownFileKind, kErrorCannotOpen, kErrorWrongPassword}) {
        document.error = error;
        open();
        answers();
        tickUntilIdle();
        EXPECT_EQ(answers(), (Answers{"2:5 " + std::to_string(error), "0:10"}));
        EXPECT_EQ(GetEngineContext(), nullptr);
    }
    // 1 is not an error code of the engine, so the app hears kErrorCannotOpen in its place. The
    // answer to the request itself was not dropped this time, hence index 1.
    document.error = 1;
    open();
    tickUntilIdle();
    EXPECT_EQ(answers()[1], "2:5 " + std::to_string(kErrorCannotOpen));

    document.error = 0;
    send(EventCode::openWithPassword, OpenWithPasswordEvent{.path = "/a.docx", .password = "guess"});
    tickUntilIdle();
    EXPECT_EQ(answers(), (Answers{"0:9", "2:5 -22", "0:10"}));
    // Success is told under code 3, that of opening with a password, while the failure above came
    // under code 2, as for a plain open.
    send(EventCode::openWithPassword, OpenWithPasswordEvent{.path = "/a.docx", .password = "open sesame"});
    tickUntilIdle();
    EXPECT_EQ(answers()[1], "3:4 1");
}

TEST_F(EngineTest, MakesNewDocuments) {
    start();
    document.kind = DocumentKind::text;
    send(EventCode::newDocument, NewDocumentEvent{.path = "/a.docx"});
    tickUntilIdle();
    EXPECT_EQ(answers()[2], "261:512");
    document.error = kErrorCannotOpen;
    send(EventCode::newDocument, NewDocumentEvent{.path = "/a.docx"});
    answers();
    tickUntilIdle();
    EXPECT_EQ(answers(), (Answers{"261:5 -4", "0:10"}));
    // This path is turned down by the return value at once, without a tick.
    EXPECT_EQ(send(EventCode::newDocument, NewDocumentEvent{.path = "/a.jpg"}), kRequestWhileSaving);
}

TEST_F(EngineTest, ASecondOpenReplacesTheFirst) {
    start();
    // A thousand ticks keep the first document loading when the second request arrives. The seven
    // pages then tell whose answers are heard.
    document.ticks = 1000;
    open("/first.tvk");
    tick();
    document.ticks = 0;
    document.pages = document.pagesAtOpen = 7;
    open("/second.tvk");
    answers();
    tickUntilIdle();
    const Answers heard = answers();
    EXPECT_EQ(heard[0], "2:4 1");
    EXPECT_EQ(heard[1], "2:7 1 1/7");
    EXPECT_EQ(std::ranges::count(heard, "2:4 1"), 1);
}

TEST_F(EngineTest, ReadsOnInTheBackground) {
    start();
    document.pages = 4;
    document.pagesAtOpen = 2;
    open();
    tickUntilIdle();
    const Answers heard = answers();
    const Answers moves{"2:7 1 1/2", "46:7 1 1/3", "46:7 1 1/4", "337:52"};
    Answers told;
    // Other answers come in between, so only the expected ones are picked out. Their order is
    // kept, which shows that the count grows page by page and 337:52 comes after the last.
    std::ranges::copy_if(heard, std::back_inserter(told),
                         [&](const auto& answer) { return std::ranges::count(moves, answer) > 0; });
    EXPECT_EQ(told, moves);
}

TEST_F(EngineTest, AnUnreadablePageCostsTheRestAlone) {
    start();
    document.pages = 5;
    document.pagesAtOpen = 1;
    document.unreadablePage = 3;
    open();
    tickUntilIdle();
    const Answers heard = answers();
    // The error is told once, with the count left at the two pages read before it. The document
    // stays open and no longer counts as loading.
    EXPECT_EQ(std::ranges::count(heard, "46:7 -4 1/2"), 1);
    EXPECT_EQ(std::ranges::count(heard, "337:52"), 1);
    EXPECT_TRUE(GetEngineContext()->hasDocument());
    VxConfigRecord config;
    VxGetConfig(&config);
    EXPECT_FALSE(config.isLoading);
}

TEST_F(EngineTest, ComesToRestWhateverFails) {
    start();
    document.pages = 5;
    document.pagesAtOpen = 2;
    // Everything shown from the given call onwards runs out of memory, with the first failure one
    // call later each round. tickUntilIdle must still return, and works proves that the failure
    // was really reached.
    for (int failing = 1; failing < 12; ++failing) {
        int works = 0;
        document.whileShowing = [&] {
            if (++works >= failing) throw std::bad_alloc();
        };
        open();
        tickUntilIdle();
        EXPECT_GE(works, failing);
    }
}

// ---- Ending things in the middle

struct Interruption {
    const char* name;
    int ticks;  // after the open request
};

class InterruptedTest : public EngineTest, public testing::WithParamInterface<Interruption> {
protected:
    // One page at opening and 49 to read afterwards leave a long stretch in which the engine can
    // be interrupted.
    void begin() {
        start();
        document.pages = 50;
        document.pagesAtOpen = 1;
        document.ticks = 10;
        open();
        for (int i = 0; i < GetParam().ticks; ++i) tick();
        answers();
    }
    // Makes the next document open at once with all its pages, so that leftovers of the
    // interrupted job would show up as a different first answer.
    void expectUsable() {
        document.ticks = 0;
        document.pagesAtOpen = document.pages;
        open();
        answers();
        tickUntilIdle();
        EXPECT_EQ(answers()[0], "2:4 1");
    }
};

// Opening takes 10 ticks here, so 40 falls among the background reading of the 50 pages and 400
// lies beyond its end. With 0 the request has not been worked on at all.
INSTANTIATE_TEST_SUITE_P(Engine, InterruptedTest,
                         testing::Values(Interruption{"Queued", 0}, Interruption{"Opening", 1},
                                         Interruption{"Reading", 40}, Interruption{"Idle", 400}),
                         [](const auto& info) { return info.param.name; });

// The answers are the same at whatever stage the document is closed, even if it was never opened.
TEST_P(InterruptedTest, Close) {
    begin();
    EXPECT_EQ(send(EventCode::close), kRequestTaken);
    EXPECT_EQ(answers(), (Answers{"0:10", "4:6"}));
    EXPECT_EQ(tick(), kRequestTaken);
    EXPECT_EQ(answers(), Answers{"0:10"});
    expectUsable();
}

TEST_P(InterruptedTest, SuspendAndResume) {
    begin();
    EXPECT_EQ(send(EventCode::suspend), kRequestTaken);
    EXPECT_EQ(answers(), Answers{"0:10"});
    // While suspended, ticks and requests are refused without any answer. Loading goes on after
    // the resume, so all 50 pages are there in the end.
    EXPECT_EQ(tick(), kRequestSuspended);
    EXPECT_EQ(send(EventCode::redraw), kRequestSuspended);
    EXPECT_EQ(answers(), Answers{});
    EXPECT_EQ(send(EventCode::resume), kRequestTaken);
    EXPECT_EQ(answers(), Answers{"0:9"});
    tickUntilIdle();
    EXPECT_EQ(Globals().document.pageCount, 50);
}

TEST_P(InterruptedTest, Cancel) {
    begin();
    EXPECT_EQ(send(EventCode::cancel), kRequestTaken);
    EXPECT_EQ(answers(), Answers{"49:18"});
    tickUntilIdle();
    expectUsable();
}

TEST_P(InterruptedTest, Finalise) {
    begin();
    EXPECT_EQ(send(EventCode::finalise, FinaliseEvent{true}), kRequestTaken);
    EXPECT_EQ(answers(), (Answers{"1:6", "0:10", "1:1"}));
    // Without a running engine a tick is refused, so expectUsable needs a new start first.
    EXPECT_EQ(tick(), kRequestNotInitialised);
    start();
    expectUsable();
}

TEST_F(EngineTest, ACancelledSearchLeavesTheWayFree) {
    startAndOpen();
    const auto search = [&](int ticks) {
        send(EventCode::search, SearchEvent{.text = "word"});
        while (ticks-- > 0) tick();
    };
    // Cancels before the first tick and after one, two and three, then from within the answer that
    // reports a hit. Each time the search must give up its place, or no other job could start.
    for (int ticks = 0; ticks < 4; ++ticks) {
        search(ticks);
        send(EventCode::cancel);
        tickUntilIdle();
        EXPECT_TRUE(CanStartEngineJob()) << ticks;
    }
    listener = [&](const ResultRecord& result) {
        if (result.code == ResultCode::search &&
            result.data.as<SearchResult>().mode == Number(SearchOutcome::onPage))
            send(EventCode::cancel);
    };
    search(4);
    tickUntilIdle();
    EXPECT_TRUE(CanStartEngineJob()) << "on its way";
}

// The app may zoom as soon as it hears that the document is open, which ends the job that opens it.
TEST_F(EngineTest, ARequestWithinAnAnswerToOpeningHidesNoOther) {
    start();
    // With one page at opening the rest is still to be read when the zoom arrives; with three
    // nothing is left. Either way each answer must come exactly once.
    for (const int32_t pagesAtOpen : {1, 3}) {
        document.pagesAtOpen = pagesAtOpen;
        listener = [&](const ResultRecord& result) {
            if (result.code == ResultCode::loadComplete) send(EventCode::setZoom, ZoomEvent{.zoom = 150});
            // Ticking from within the answer lets the engine run again while it is still telling
            // the app something.
            if (result.code == ResultCode::startTimer) tick();
        };
        open();
        tickUntilIdle();
        const Answers heard = answers();
        EXPECT_EQ(std::ranges::count(heard, "2:4 1"), 1);
        EXPECT_EQ(std::ranges::count(heard, "2:7 1 1/" + std::to_string(pagesAtOpen)), 1);
        EXPECT_EQ(std::ranges::count(heard, "337:52"), 1);
        EXPECT_EQ(Globals().document.pageCount, 3);
    }
}

// The app may close or open documents from within any answer.
TEST_F(EngineTest, TheAppMayCloseTheDocumentWithinAnyAnswer) {
    start();
    document.pages = 3;
    document.pagesAtOpen = 1;
    for (EventCode request : {EventCode::close, EventCode::open}) {
        for (int at = 1; at < 20; ++at) {
            int heard = 0;
            listener = [&](const ResultRecord&) {
                // Answers caused by the request are counted too, but the comparison holds only
                // once, so the request is not sent again from within them.
                if (++heard == at)
                    send(request, request == EventCode::open ? AnyRecord(OpenEvent{}) : AnyRecord());
            };
            open();
            tickUntilIdle();
            // The listener refers to variables of this round and must not outlive them.
            listener = nullptr;
            // If fewer than at answers came, the close was never sent and the document is still
            // open. After an open there is a document in any case.
            EXPECT_EQ(GetEngineContext() != nullptr, request == EventCode::open || heard < at) << at;
        }
    }
}

TEST_F(EngineTest, AnExhaustedHeapClosesTheDocumentAndTheAppCanStartAgain) {
    start();
    document.whileOpening = [] {
        std::vector<HeapBlock> blocks;
        // The loop ends only by an exception. The vector gives its blocks back on the way out,
        // which is why more than half the heap can be free afterwards.
        for (;;) blocks.push_back(HeapBlock::uninitialised(kLargeRequest - 1));
    };
    open();
    answers();
    tickUntilIdle();
    EXPECT_EQ(answers(), (Answers{"0:10", "46:19"}));
    EXPECT_GT(EngineHeapFreeBytes(), EngineHeapLimit() / 2);
    send(EventCode::finalise, FinaliseEvent{true});
    answers();
    // Left in place, the hook would exhaust the heap again at the next opening.
    document.whileOpening = nullptr;
    EXPECT_EQ(start(), kRequestTaken);
    open();
    tickUntilIdle();
    // The answers to the start and to the open request come first, so the opening itself is the
    // third.
    EXPECT_EQ(answers()[2], "2:4 1");
}

}  // namespace
}  // namespace kx

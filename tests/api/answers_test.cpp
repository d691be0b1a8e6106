/*
 * Tests what the engine reports to the app, and what the app gets when it asks directly. The tests
 * call the sending functions, run single steps of the engine loop or end tasks early, and then
 * compare the collected answers as short strings. Asking for the answers also takes them, so a
 * comparison covers what has come since the previous one. Much of the state is global, and some
 * tests set it by hand to reach the case they need.
 */
#include "engine/api/exports/config.h"
#include "engine/api/loop/edit_dispatch.h"
#include "engine/api/loop/end_notifiers.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/screen.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/view_state.h"
#include "tests/api/engine_fixture.h"
#include "tests/function_task.h"

namespace kx {
namespace {

class AnswersTest : public EngineTest {
protected:
    AnswersTest() { startAndOpen(); }

    EngineMessage request(MessageCode code, EventCode event) { return {code, Number(event), record, {}}; }
};

TEST_F(AnswersTest, TheTimerIsStartedOnceAndStoppedEachTime) {
    using enum AppTimer;
    // The second `running` adds nothing, while both calls with `stopped` are answered: four calls,
    // three answers.
    for (AppTimer timer : {running, running, stopped, stopped}) NotifyThreadSuspend(timer, record);
    EXPECT_EQ(answers(), (Answers{"0:9", "0:10", "0:10"}));
}

TEST_F(AnswersTest, CallsOnClosedNotesMuteWhatBelongsToAView) {
    const EngineMessage move = request(MessageCode::goToPage, EventCode::nextPage);
    Globals().containerOperation = true;
    SendPageMoveResult(move, 1, 2, 3);
    SendProgressResult(move, ProgressKind::load, 50);
    SendCloseResult(EventCode::close, record);
    // These three answers are dropped, not postponed: they do not turn up in the next comparison
    // either, after the flag has let the others through.
    EXPECT_EQ(answers(), Answers{});
    SendInitResult(1, record);
    SendFinalizeResult(record);
    NotifyThreadSuspend(AppTimer::stopped, record);
    EXPECT_EQ(answers(), (Answers{"0:0 1", "1:1", "0:10"}));
    Globals().containerOperation = false;
}

TEST_F(AnswersTest, DrawingsTellWhichZoomTheyBelongTo) {
    std::vector<int32_t> kinds;
    // Steps may send other results too, so only the drawings are collected.
    listener = [&](const ResultRecord& result) {
        if (result.code == ResultCode::drawn) kinds.push_back(result.value);
    };
    RunEngineLoopStep(request(MessageCode::changeView, EventCode::actualSize));
    RunEngineLoopStep(request(MessageCode::changeView, EventCode::rotateTo));
    RunEngineLoopStep(request(MessageCode::goToPage, EventCode::actualSize));
    // Message and event decide together: actualSize gives 3 when the view changes, but 0 when it
    // comes with goToPage.
    EXPECT_EQ(kinds, (std::vector<int32_t>{3, 7, 0}));
}

TEST_F(AnswersTest, NotesForTheAppAreToldOnceBeforeTheNextDrawing) {
    PendingNotifications& pending = Globals().notifications;
    // Sets three notes at once. They account for the three answers in the middle; the first and
    // the last one come with a redraw that has no notes, too.
    pending.frameEntered = FrameResult{{1, 2, 3, 4}};
    pending.externalUndo = pending.undoReset = true;
    RunEngineLoopStep(request(MessageCode::redraw, EventCode::redraw));
    EXPECT_EQ(answers(), (Answers{"50:292", "50:568", "50:585", "50:595", "50:8"}));
    RunEngineLoopStep(request(MessageCode::redraw, EventCode::redraw));
    // The first step has used up the notes.
    EXPECT_EQ(answers(), (Answers{"50:292", "50:8"}));
}

TEST_F(AnswersTest, FilterMenusAreToldWithEachDrawingAndOpenWhenTouched) {
    VxFilterMenus menus;
    Globals().notifications.filterMenus = &menus;
    GetEngineContext()->kind = DocumentKind::sheet;
    const EngineMessage redraw = request(MessageCode::redraw, EventCode::redraw);
    // Called directly, without a step of the loop, so the answer 50:8 of a drawing is missing
    // here. Menus without items are not mentioned.
    SendPendingNotifications(redraw);
    EXPECT_EQ(answers(), Answers{"50:292"});
    menus[0].add("All", VxFilterMenuItem::kWithCheckMark);
    SendPendingNotifications(redraw);
    // Unlike the notes of the test above, the menus are told again with each call, as the next
    // comparison shows.
    EXPECT_EQ(answers(), (Answers{"50:802", "50:292"}));
    menus.focused = 0;
    SendPendingNotifications(redraw);
    EXPECT_EQ(answers(), (Answers{"50:802", "50:801", "50:292"}));
}

TEST_F(AnswersTest, SpreadsheetActionsHaveAnswersOfTheirOwn) {
    // An empty string means that no answer is expected. 798 and 800 are answered with each other's
    // number, which is intended here and no slip in the table.
    const struct {
        int message;
        const char* answer;
    } cases[] = {{30, "46:37"},   {261, "46:512"}, {264, "46:263"}, {268, "46:264"},
                 {274, ""},       {287, "46:280"}, {299, "46:293"}, {258, ""},
                 {791, "46:791"}, {792, ""},       {798, "46:800"}, {800, "46:798"}};
    for (const auto& c : cases) {
        // The event is the same for all cases, so the message alone chooses the answer.
        SendEventActionResult(request(static_cast<MessageCode>(c.message), EventCode::timer), {.status = 1});
        const Answers heard = answers();
        EXPECT_EQ(heard.empty() ? "" : heard[0], c.answer) << c.message;
    }
}

// ---- Ended in the middle

TEST_F(AnswersTest, ASaveThatIsEndedIsReported) {
    const EngineMessage save = request(MessageCode::save, EventCode::save);
    StartFunction(TaskSlot::job, [&] {
        AttachToTask(EndNotifierOf(save));
        // Never returns by itself, so the task is still waiting when it is aborted.
        for (;;) YieldToMainTask();
    });
    // The task has to run first, or its notifier would not be attached yet.
    RunTasksFor(10);
    AbortTaskSlot(TaskSlot::job, 2);
    EXPECT_EQ(answers(), Answers{"262:261 48"});

    RunAsTask([&] {
        AttachToTask(EndNotifierOf(save));
        // The second way to end: the task gives up by itself, and the report carries -1 instead of
        // 48.
        VxTerminate();
    });
    EXPECT_EQ(answers(), Answers{"262:261 -1"});
    // Set by the termination; cleared before the next task runs.
    Globals().fatalError = false;

    RunAsTask([&] {
        AttachToTask(EndNotifierOf(save));
        // After this call the task returns normally, and its notifier has nothing to report.
        ClearSaveProgress();
    });
    EXPECT_EQ(answers(), Answers{});
}

TEST_F(AnswersTest, APrintThatFailsIsTold) {
    RunAsTask([&] {
        AttachToTask(EndNotifierOf(request(MessageCode::print, EventCode::print)));
        // The exception stays within the task. What the test sees of it is the finished print
        // state and one answer.
        throw DamagedData("page");
    });
    EXPECT_EQ(Status().print.state, PrintState::done);
    EXPECT_EQ(answers(), Answers{"40:16"});
}

// ---- What the app asks directly

TEST_F(AnswersTest, LoadErrorsAreTakenOnce) {
    Status().error = 16;
    // The raw 16 is translated before the app gets it. Taking it also clears it, so the next call
    // returns 1.
    EXPECT_EQ(TakeLoadError(LoadPhase::afterwards), kStatusLoaderShortOfMemory);
    EXPECT_EQ(TakeLoadError(LoadPhase::afterwards), 1);
    ResetLoadError();
    EXPECT_EQ(TakeLoadError(LoadPhase::opening), 1);
    Status().error = kErrorWrongPassword;
    // A wrong password is passed on as it is.
    EXPECT_EQ(TakeLoadError(LoadPhase::opening), kErrorWrongPassword);
}

TEST_F(AnswersTest, PropertiesArePutIntoTheirLimits) {
    // Changes one property and returns what the engine made of it. The others are read and written
    // back, so changes from earlier calls remain in force.
    const auto change = [](auto set) {
        ViewerProperties properties;
        VxGetViewerProperties(&properties);
        set(properties);
        VxSetViewerProperties(&properties);
        VxGetViewerProperties(&properties);
        return properties;
    };
    // Odd widths go up to the next even one, and 4 is the limit: 1 becomes 2, 3 becomes 4, and 5
    // becomes 4.
    for (auto [wanted, got] : {std::pair{0, 0}, {1, 2}, {2, 2}, {3, 4}, {5, 4}}) {
        EXPECT_EQ(change([&](auto& p) { p.pageEdgeWidth = static_cast<uint8_t>(wanted); }).pageEdgeWidth,
                  got);
    }
    // A colour beyond 0x0FFFFFFF is replaced by a fixed one and not cut to the limit; the next
    // line tests the limit itself.
    EXPECT_EQ(change([](auto& p) { p.backgroundColor = 0x10000000; }).backgroundColor, 0xDCDCDCu);
    EXPECT_EQ(change([](auto& p) { p.backgroundColor = 0x0FFFFFFF; }).backgroundColor, 0x0FFFFFFFu);
    EXPECT_EQ(change([](auto& p) { p.searchMarkColor = 0xFFFFFFFF; }).searchMarkColor, 0x969600u);
    EXPECT_EQ(change([](auto& p) { p.thumbnailPercent = 100; }).thumbnailPercent, 25);
    EXPECT_EQ(change([](auto& p) { p.thumbnailPages = 500; }).thumbnailPages, 100);
    // 239 is the largest margin, tested on both sides of the limit.
    EXPECT_EQ(change([](auto& p) { p.pageMargin = 239; }).pageMargin, 239);
    EXPECT_EQ(change([](auto& p) { p.pageMargin = 240; }).pageMargin, 239);
    // Thumbnails cannot be switched off this way.
    EXPECT_TRUE(change([](auto& p) { p.makeThumbnails = false; }).makeThumbnails);
}

TEST_F(AnswersTest, TheConfigurationOutlivesASuspension) {
    GetEngineContext()->currentPage = 2;
    VxConfigRecord config;
    VxGetConfig(&config);
    EXPECT_EQ(config.currentPage, 2);
    EXPECT_EQ(config.pageCount, 3);
    EXPECT_FALSE(config.isLoading);

    GetEngineContext()->currentPage = 3;
    Status().suspended = true;
    VxGetConfig(&config);
    // The context is already at page 3, but during a suspension the page from before is reported.
    EXPECT_EQ(config.currentPage, 2);
    Status().suspended = false;

    Status().search = {.state = SearchState::searching, .page = 9};
    VxGetConfig(&config);
    // During a search the page comes from the search and not from the context, and the page count
    // is 0.
    EXPECT_EQ(config.currentPage, 9);
    EXPECT_EQ(config.pageCount, 0);
}

}  // namespace
}  // namespace kx

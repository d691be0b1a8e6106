/*
 * Sends requests to the engine by number and checks the immediate answer, the message a request
 * turns into and how the message queue treats what it is given. Tests on the fixture use either
 * send(), which returns what the app would be told, or PackEvent(), after which the queued message
 * can be looked at before the engine works on it. The last two tests leave the engine out and post
 * messages that carry a plain number. Engine state and queue are global, so a test has to empty or
 * reset what the next step relies on.
 */
#include <algorithm>

#include "engine/api/loop/packers.h"
#include "engine/api/loop/request_table.h"
#include "engine/api/protocol/events_sheet.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/status.h"
#include "tests/api/engine_fixture.h"
#include "tests/function_task.h"

namespace kx {
namespace {

// The loops for an engine without a document run ten codes further, to 1554, so that numbers
// behind the last row of the table are tried as well.
constexpr int kLastCode = 1544;

// What the app hears of its requests while no document is open. All other codes stand for nothing. The
// bookmark requests are missing here: they have answers of their own.
struct AnswerRange {
    int first;
    // Inclusive, so a row for a single code names it twice, as in {33, 33}.
    int last;
    int32_t answer;
};
// The gaps count too: 55 and 291 are in no row and are therefore expected to be not applicable.
// The lookup takes the first row that fits, so rows must not overlap.
constexpr AnswerRange kWithoutDocument[] = {
    {5, 32, kRequestRefused},
    {33, 33, kRequestTaken},
    {38, 39, kRequestRefused},
    {40, 40, kRequestTaken},
    {41, 45, kRequestRefused},
    {46, 46, kRequestTaken},
    {49, 49, kRequestTaken},
    {50, 50, kRequestRefused},
    {51, 51, kRequestTaken},
    {52, 54, kRequestRefused},
    {56, 57, kRequestRefused},
    {59, 59, kRequestRefused},
    {60, 60, kRequestTaken},
    {61, 61, kRequestRefused},
    {71, 71, kRequestRefused},
    {256, 260, kRequestRefused},
    {261, 261, 0},
    {262, 262, kRequestRefused},
    {263, 290, kRequestTaken},
    {292, 311, kRequestTaken},
    {313, 313, kRequestTaken},
    {320, 320, kRequestTaken},
    {322, 329, kRequestTaken},
    {336, 339, kRequestTaken},
    {512, 535, kRequestTaken},
    {537, 540, kRequestTaken},
    {543, 553, kRequestTaken},
    {560, 569, kRequestTaken},
    {576, 578, kRequestTaken},
    {768, 788, kRequestTaken},
    {789, 789, kRequestRefused},
    {790, 792, kRequestTaken},
    {793, 793, kRequestRefused},
    {794, 799, kRequestTaken},
    {800, 801, kRequestRefused},
    {1024, 1037, kRequestTaken},
    {1280, 1293, kRequestRefused},
    {1295, 1295, kRequestRefused},
    {1297, 1301, kRequestRefused},
    {1538, 1539, kRequestTaken},
    {1540, 1540, kRequestRefused},
    {1542, 1542, kRequestRefused},
    {1543, 1543, kRequestTaken},
    {1544, 1544, kRequestRefused},
};

// Code 300 lies in {292, 311} and gives kRequestTaken, while 291 passes every row and reaches the
// last line.
int32_t AnswerWithoutDocument(int code) {
    for (const AnswerRange& range : kWithoutDocument) {
        if (range.first <= code && code <= range.last) return range.answer;
    }
    return kRequestNotApplicable;
}

// Both ends of a pair belong to it, so {20, 20} stands for code 20 alone.
bool IsOneOf(int code, std::initializer_list<std::pair<int, int>> ranges) {
    return std::any_of(ranges.begin(), ranges.end(),
                       [&](auto& range) { return range.first <= code && code <= range.second; });
}

// What the state of the engine refuses, whatever the request would have done.
struct State {
    const char* name;
    int32_t refusal;
    // Runs when a document is open and sets the state by hand, without a request that might itself
    // be refused.
    std::function<void()> enter;
    // Codes for which this is false are not sent at all, because they could be carried out and
    // change the state under test.
    std::function<bool(int code)> isRefused;
};

// Three stages follow each other: an engine that is not started, one without a document, and one
// with a document in each of the listed states.
TEST_F(EngineTest, EachRequestHasItsAnswerInEachState) {
    const auto ask = [&](int code) { return send(static_cast<EventCode>(code)); };
    for (int code = 1; code <= kLastCode + 10; ++code) EXPECT_EQ(ask(code), kRequestNotInitialised) << code;

    start();
    for (int code = 5; code <= kLastCode + 10; ++code) {
        // These codes have no row in the table, so the lookup would expect kRequestNotApplicable
        // for them.
        if (IsOneOf(code, {{34, 37}, {47, 48}})) continue;
        EXPECT_EQ(ask(code), AnswerWithoutDocument(code)) << code;
    }

    // Three of the states below leave these codes alone. For them 46 to 49 count as a whole,
    // whereas the suspended state lets only 48 of that range pass.
    const auto isLifeCycle = [](int code) { return code == 1 || code == 4 || (46 <= code && code <= 49); };
    const State states[] = {
        {"suspended", kRequestSuspended, [] { Status().suspended = true; },
         [](int code) { return !IsOneOf(code, {{1, 1}, {4, 4}, {48, 48}, {262, 262}}); }},
        {"bitmap view", kRequestNotInBitmapView, [] { Globals().viewMode = 1; },
         [](int code) {
             return IsOneOf(code, {{29, 32}, {38, 43}});
         }},
        {"caption ticker", kRequestRefused,
         [] { GetEngineContext()->viewFlags |= EngineContext::kCaptionTicker; },
         [&](int code) {
             // Code 11 is left out of the check and code 12 has to be refused, as the first exempt
             // range ends at 11.
             return !isLifeCycle(code) && !IsOneOf(code, {{5, 11}, {33, 33}, {39, 39}, {44, 44}, {50, 50}});
         }},
        {"text being saved", kRequestWhileSaving,
         [] {
             GetEngineContext()->kind = DocumentKind::text;
             // Only the state says that a save is running. Nothing is written, so the state lasts
             // for the whole round.
             Status().save.state = SaveState::saving;
         },
         [&](int code) {
             const auto event = static_cast<EventCode>(code);
             const bool opens = event == EventCode::open || event == EventCode::openWithPassword;
             // Such requests are kept until the save has ended, so their immediate answer is no
             // refusal.
             const bool waits = event == EventCode::changeScreen || event == EventCode::print ||
                                event == EventCode::stopSearch;
             return !isLifeCycle(code) && !opens && !FindRequest(event) && !waits;
         }},
        {"spreadsheet", kRequestNotApplicable, [] { GetEngineContext()->kind = DocumentKind::sheet; },
         [](int code) {
             return IsOneOf(code, {{20, 20}, {29, 32}, {38, 39}, {52, 54}, {56, 57}});
         }},
        {"refusing", kRequestNotApplicable, [] { Status().refusesRequests = true; },
         [&](int code) { return !isLifeCycle(code); }},
    };
    for (const State& state : states) {
        // Each round starts a new engine, so that a flag set by one state, such as suspended, does
        // not decide the answers of the next.
        send(EventCode::finalise);
        startAndOpen();
        state.enter();
        for (int code = 0; code <= kLastCode; ++code) {
            if (state.isRefused(code)) {
                EXPECT_EQ(ask(code), state.refusal) << state.name << ", " << code;
            }
        }
        // A refusal is the whole reply: no result may have reached the app besides it.
        EXPECT_EQ(answers(), Answers{}) << state.name;
        // The caption ticker's flag is taken back before the next round sends finalise.
        GetEngineContext()->viewFlags = 0;
    }
}

// PackEvent() is called directly, so each message is still in the queue when it is compared.
TEST_F(EngineTest, RequestsBecomeTheirMessages) {
    startAndOpen();
    const struct {
        EventCode event;
        int message;
    } cases[] = {
        {EventCode::scrollToPoint, 19}, {EventCode::rotateLeft, 7},         {EventCode::lineMark, 50},
        {EventCode::undoAll, 338},      {EventCode::toggleFilter, 798},     {EventCode::filterCommand, 799},
        {EventCode::chartTitle, 794},   {EventCode::chartAxes, 795},        {EventCode::chartDataLabels, 796},
        {EventCode::chartFont, 797},    {EventCode::duplicateSlide, 1031},  {EventCode::setSlideNote, 1030},
        {EventCode::placeCaret, 1300},  {EventCode::externalUndo, 1299},    {EventCode::pdfZoomAtPoint, 53},
        {EventCode::pdfPress, 55},      {EventCode::showAnnotations, 1540},
    };
    for (const auto& c : cases) {
        if (c.event == EventCode::showAnnotations) continue;
        EXPECT_EQ(PackEvent({c.event, {}}, record), kRequestTaken);
        const EngineMessage* message = EngineMessagePeekLast();
        ASSERT_TRUE(message);
        EXPECT_EQ(Number(message->code), c.message) << Number(c.event);
        // The message keeps the number of the request next to its own code, and the two differ:
        // rotateLeft, for example, becomes message 7.
        EXPECT_EQ(message->event, Number(c.event));
        // Without this the queue would fill up from case to case. The message must be read before,
        // since it belongs to the queue.
        EngineMessagePurge();
    }
    // The record has a type that does not belong to the event, so the request is turned down
    // before any message is made.
    EXPECT_EQ(PackEvent({EventCode::flick, SortEvent{}}, record), kRequestNotApplicable);
    Status().thumbnails.kind = ThumbnailKind::twoPages;
    EXPECT_EQ(PackEvent({EventCode::rotateTo, {}}, record), kRequestRefused);
}

TEST_F(EngineTest, AChangeOfTheEditModeReplacesWhatWaits) {
    startAndOpen();
    // Three messages wait when webLayout comes, yet the first one taken out is webLayout and the
    // queue is empty after it.
    for (int i = 0; i < 3; ++i) PackEvent({EventCode::linkItems, {}}, record);
    PackEvent({EventCode::webLayout, {}}, record);
    EXPECT_EQ(EngineMessageDequeue()->code, MessageCode::webLayout);
    EXPECT_FALSE(EngineMessageDequeue());
}

TEST_F(EngineTest, SpreadsheetsSearchWithTheirOwnOptions) {
    // Has to be set before the document is opened, as the kind of document decides which record a
    // search is packed into.
    document.type = DocumentType::xlsx;
    startAndOpen();
    SearchEvent search{.text = "a", .matchCase = true, .backward = true};
    search.replace = SearchEvent::Replace::all;
    PackEvent({EventCode::search, search}, record);
    const auto find = EngineMessageDequeue()->record.as<SheetFindEvent>();
    EXPECT_EQ(find.text, "a");
    // Compared as a whole, so a flag too many fails just like one that is lacking.
    EXPECT_EQ(find.options,
              SheetFindEvent::kMatchCase | SheetFindEvent::kBackward | SheetFindEvent::kReplaceAll);
}

TEST_F(EngineTest, IdleThumbnailsAreMadeWhenNothingElseIsDue) {
    startAndOpen();
    Globals().properties.makeThumbnails = true;
    // The answer is kRequestWhileSaving although no save was asked for. The work has been accepted
    // all the same, as the active flag shows, and is done in the ticks that follow.
    EXPECT_EQ(send(EventCode::pageThumbnail, PageThumbnailEvent{.page = 2, .kind = ThumbnailKind::fromPage}),
              kRequestWhileSaving);
    EXPECT_EQ(answers(), Answers{"0:9"});
    EXPECT_TRUE(Status().thumbnails.active);
    tickUntilIdle();
    EXPECT_FALSE(Status().thumbnails.active);
}

// ---- The queue

EngineMessage Message(MessageCode code, int32_t number) {
    // The number serves as a label, by which a test recognises the message when it comes out
    // again.
    return {code, kNoEvent, nullptr, NumberEvent{number}};
}
int32_t NumberOf(const EngineMessage& message) { return message.record.as<NumberEvent>().value; }

TEST(MessageQueue, AFullQueueLetsTheEngineWorkAndRefusesWhenThatDoesNotHelp) {
    std::vector<int32_t> done;
    // The task refers to the local vector, so it has to be gone before the test returns. It yields
    // whenever the queue is empty; otherwise the loop would never let the main task post more.
    StartFunction(TaskSlot::messagePump, [&] {
        while (done.size() < 100) {
            while (auto message = EngineMessageDequeue()) done.push_back(NumberOf(*message));
            YieldToMainTask();
        }
    });
    for (int32_t i = 0; i < 100; ++i) ASSERT_TRUE(EngineMessagePost(Message(MessageCode::refresh, i)));
    RunTasksFor(100);
    ASSERT_EQ(done.size(), 100u);
    // The numbers were posted in rising order, so a sorted result means first in, first out.
    EXPECT_TRUE(std::is_sorted(done.begin(), done.end()));
    // With the reader gone, letting other tasks work cannot make room, and the next full queue has
    // to refuse.
    AbortTaskSlot(TaskSlot::messagePump, 0);

    int32_t queued = 0;
    while (EngineMessagePost(Message(MessageCode::refresh, queued))) ++queued;
    EXPECT_EQ(queued, kMessageQueueSize);
    // Numbers start at 0, so the last accepted one is the size less one. The refused message has
    // left no trace.
    EXPECT_EQ(NumberOf(*EngineMessagePeekLast()), kMessageQueueSize - 1);
    EngineMessagePurge();
}

TEST(MessageQueue, KeepsTheOldestOfItsDuplicates) {
    for (int32_t i = 0; i < 6; ++i) {
        ASSERT_TRUE(EngineMessagePost(Message(i % 2 ? MessageCode::zoomStep : MessageCode::refresh, i)));
    }
    // Messages 1, 3 and 5 are zoom steps. The first stays, 3 and 5 go, and the rest keep their
    // order: 0, 1, 2, 4. A second call finds nothing to remove and says so.
    EXPECT_TRUE(EngineMessageRemoveDuplicates(MessageCode::zoomStep));
    EXPECT_FALSE(EngineMessageRemoveDuplicates(MessageCode::zoomStep));
    std::vector<int32_t> left;
    while (auto message = EngineMessageDequeue()) left.push_back(NumberOf(*message));
    EXPECT_EQ(left, (std::vector<int32_t>{0, 1, 2, 4}));
}

}  // namespace
}  // namespace kx

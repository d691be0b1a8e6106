/*
 * Drives the engine through its event interface, with a made-up document behind it, and collects
 * the answers. A test sends an event, the driver serves it from the numbers and hooks of a
 * TestDocument, and results come back to record, which follows the timer, logs a short text and
 * calls the listener. Work that is spread over several ticks is done once the engine has stopped
 * its timer. The callback has no object, so log, listener and timer flag outlive a test and are
 * reset after it.
 */
#include "tests/api/engine_fixture.h"

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/viewer/memo/memo_object.h"

namespace kx {

namespace {

class TestDriver : public DocumentDriver {
public:
    explicit TestDriver(const TestDocument& document) : m_document(document) {}

    bool open(const OpenEvent&, Dispatcher) override {
        // Yields this many times first, so that a test can act while the document is still
        // opening.
        for (int i = 0; i < m_document.ticks; ++i) YieldToMainTask();
        if (m_document.whileOpening) m_document.whileOpening();
        Globals().document.type = m_document.type;
        auto context = std::make_unique<EngineContext>();
        context->kind = m_document.kind;
        // Stands for a driver that declines without an exception; other errors are thrown. In both
        // cases no context is installed.
        if (m_document.error == 1) return false;
        if (m_document.error != 0) throw EngineError(m_document.error);
        context->document = std::make_shared<MemoObject>();
        context->page = std::make_shared<MemoPage>();
        context->currentPage = 1;
        Globals().document.pageCount = m_document.pagesAtOpen;
        Globals().context = std::move(context);
        return true;
    }
    bool openWithPassword(const OpenWithPasswordEvent& request, Dispatcher dispatcher) override {
        if (request.password != "open sesame") throw EngineError(kErrorWrongPassword);
        return open({}, dispatcher);
    }
    bool create(const NewDocumentEvent&, Dispatcher dispatcher) override { return open({}, dispatcher); }

    int32_t pageCount() override { return isFullyLoaded() ? m_document.pages : kStillLoading; }
    bool isFullyLoaded() override { return Globals().document.pageCount == m_document.pages; }
    int32_t loadedPages() override { return Globals().document.pageCount; }
    // The page count doubles as the loading progress and never passes the total: with 5 pages, a
    // request for page 9 gives 5.
    int32_t loadNextPage(int32_t page) override {
        YieldToMainTask();
        work();
        // Thrown before the count changes, so the pages loaded earlier still count.
        if (page == m_document.unreadablePage) throw DamagedData("page");
        return Globals().document.pageCount = std::min(page, m_document.pages);
    }

    bool preparePage(const EngineMessage&) override {
        work();
        return true;
    }
    void renderView(const EngineMessage&) override {
        YieldToMainTask();
        work();
    }
    void renderAhead(const EngineMessage&) override {
        YieldToMainTask();
        work();
    }
    PictureResult currentPicture() override {
        work();
        return {.pixels = &m_pixel, .width = 1, .height = 1};
    }

private:
    void work() {
        if (m_document.whileShowing) m_document.whileShowing();
    }

    // A reference, so that what a test changes in its document after the start still takes effect.
    const TestDocument& m_document;
    uint16_t m_pixel = 0;
};

// Makes one line per result that tests can compare, such as "7:3 0 2/5" for event 7, code 3,
// status 0 and page 2 of 5.
std::string Describe(const ResultRecord& result) {
    const std::string name =
        std::to_string(result.event) + ":" + std::to_string(static_cast<int>(result.code));
    const AnyRecord& data = result.data;
    if (data.holds<InitResult>()) return name + " " + std::to_string(data.as<InitResult>().status);
    if (data.holds<LoadResult>()) return name + " " + std::to_string(data.as<LoadResult>().error);
    if (data.holds<PageMoveResult>()) {
        const auto& move = data.as<PageMoveResult>();
        return name + " " + std::to_string(move.status) + " " + std::to_string(move.page) + "/" +
               std::to_string(move.pageCount);
    }
    if (result.code == ResultCode::saved) return name + " " + std::to_string(result.value);
    return name;
}

}  // namespace

EngineTest::EngineTest() {
    SetDocumentDriver(std::make_unique<TestDriver>(document));
    impNativeSetHeapSize(64);
}

// The listener goes first, as it may refer to variables of a test that has ended. The driver stays
// until the engine is finalised, and the answers to that are thrown away so that the next test
// starts with an empty log.
EngineTest::~EngineTest() {
    listener = nullptr;
    send(EventCode::finalise, FinaliseEvent{true});
    SetDocumentDriver(nullptr);
    answers();
    timerIsOn = false;
}

void EngineTest::record(const ResultRecord& result) {
    if (result.code == ResultCode::startTimer) timerIsOn = true;
    if (result.code == ResultCode::stopTimer) timerIsOn = false;
    // Logged and the timer noted before the listener runs, so that it sees the state including
    // this result.
    log.push_back(Describe(result));
    if (listener) listener(result);
}

int32_t EngineTest::send(EventCode code, AnyRecord data) {
    return VxSetGUIEvent({code, std::move(data)}, record);
}

int32_t EngineTest::tick() {
    constexpr uint32_t kFrame = 16000;
    // Makes a running gesture seem one frame older, so that tests need not wait for real time to
    // pass.
    Globals().gesture.startTick -= kFrame;
    return send(EventCode::timer);
}

void EngineTest::tickUntilIdle() {
    for (int ticks = 0; timerIsOn; ++ticks) {
        // Turns an engine that never stops its timer into a failed test instead of an endless
        // loop.
        ASSERT_LT(ticks, 1000) << "the engine never comes to rest";
        tick();
    }
}

void EngineTest::startAndOpen() {
    ASSERT_EQ(start(), kRequestTaken);
    ASSERT_EQ(open(), kRequestTaken);
    tickUntilIdle();
    answers();
}

// Empties the log as it returns it, so each call gives only what came since the last.
std::vector<std::string> EngineTest::answers() { return std::exchange(log, {}); }

}  // namespace kx

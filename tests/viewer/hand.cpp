/*
 * Plays the app's part: events go in through VxSetGUIEvent, and listen() notes from the results
 * whether the engine wants its timer and which picture it drew last. Since listen() is static,
 * these notes belong to the file and not to a Hand, so only one Hand should exist at a time.
 * tick() and settle() take the place of the timer, and viewBuiltAfresh() draws the current place
 * in a second context for comparison.
 */
#include "tests/viewer/hand.h"

#include "engine/api/loop/dispatch.h"
#include "engine/api/protocol/results.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/view_images.h"
#include "engine/viewer/view/view_paint.h"

namespace kx {

namespace {

bool timerIsOn = false;
Hand::Picture lastShown;

// The result only points to its pixels, so they are copied to outlast it.
Hand::Picture Copy(const PictureResult& picture) {
    return {picture.pixels, picture.pixels + picture.width * picture.height};
}

}  // namespace

Hand::Hand(NumberedPages& pages, VxPoint screen) : m_pages(pages), m_reader(pages) {
    impNativeSetHeapSize(64);
    send(EventCode::initialise, InitialiseEvent{.screenWidth = screen.x, .screenHeight = screen.y});
}

Hand::~Hand() {
    // Finalising may still report results to listen(), so the notes are cleared after it.
    send(EventCode::finalise, FinaliseEvent{true});
    timerIsOn = false;
    lastShown.clear();
}

void Hand::listen(const ResultRecord& result) {
    if (result.code == ResultCode::startTimer) timerIsOn = true;
    if (result.code == ResultCode::stopTimer) timerIsOn = false;
    if (result.code == ResultCode::drawn) lastShown = Copy(result.data.as<PictureResult>());
}

int32_t Hand::send(EventCode code, AnyRecord record) {
    return VxSetGUIEvent({code, std::move(record)}, listen);
}

void Hand::open() { send(EventCode::open, OpenEvent{.path = "/documents/numbers.xmv"}); }

void Hand::tick() {
    constexpr uint32_t kTick = 30'000;
    // Moves the start of the gesture back by 30,000 microseconds instead of waiting, so the engine
    // finds that 30 milliseconds have passed.
    Globals().gesture.startTick -= kTick;
    send(EventCode::timer);
}

bool Hand::settle() {
    constexpr int kMostTicks = 5000;
    // listen() changes timerIsOn during a tick. After 5000 ticks, or 150 seconds of the gesture's
    // time, it counts as never ending.
    for (int ticks = 0; timerIsOn; ++ticks) {
        if (ticks == kMostTicks) return false;
        tick();
    }
    return true;
}

const Hand::Picture& Hand::shown() const { return lastShown; }

Hand::Picture Hand::view() const { return Copy(GetCurrentViewBits()); }

Hand::Picture Hand::viewBuiltAfresh() {
    const EngineContext& now = *GetEngineContext();
    auto afresh = std::make_shared<EngineContext>();
    afresh->document = std::make_shared<MemoObject>();
    m_pages.pagesAtOpen = 0;  // by now all of them are read
    afresh->reader = m_pages.makeReader();
    afresh->pages.grow(now.pages.count());
    for (int32_t page = 1; page <= now.pages.count(); ++page)
        afresh->pages.find(page)->size = now.pages.find(page)->size;
    afresh->currentPage = now.currentPage;
    afresh->viewFlags = now.viewFlags;
    afresh->zoom = now.zoom;
    afresh->rotation = now.rotation;
    afresh->scroll = now.scroll;
    afresh->selection = now.selection;
    // Taken from the old layout before the exchange, as the new context has no place in the strip
    // yet.
    const VxRect place = now.layout->findLayoutPageRect(now.currentPage);
    const bool isContinuous = now.isContinuous();

    // From here afresh owns the old context, which keeps the reference "now" valid. The picture
    // must be copied before changing back, since view() shows the installed context.
    std::swap(Globals().context, afresh);
    if (isContinuous) GetEngineContext()->layout->enterWithRect(place, now.zoom);
    DispatchAlone({MessageCode::redraw, kNoEvent, nullptr, {}});
    while (AreTasksReady()) RunTasksFor(1000);
    const Picture picture = view();
    std::swap(Globals().context, afresh);
    return picture;
}

}  // namespace kx

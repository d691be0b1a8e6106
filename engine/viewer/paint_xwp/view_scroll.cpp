// Scrolls the word processor's view: by a step, by a fling, and from page to page.
#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/memory/heap.h"
#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/common/scoped_value.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/page_slide.h"
#include "engine/viewer/paint_xwp/repaint.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/slides/slide_show.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/transition/transition.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/host/step_load.h"

namespace kx {

namespace {

// Notifies the app, which may show an effect at the edge of the page.
void NotifyEdge(VxPoint way) {
    // Sends one notice at most; for a diagonal movement the vertical direction wins.
    if (way.y != 0) return BCoreNotify(way.y > 0 ? kNoticeOfBottomEdge : kNoticeOfTopEdge);
    if (way.x != 0) BCoreNotify(way.x > 0 ? kNoticeOfRightEdge : kNoticeOfLeftEdge);
}

// Returns the distance really moved, which is shorter than asked at the end of the range: from 980
// with a limit of 1000, a step of 50 yields 20. Callers compare the two to notice an edge.
VxPoint ScrollBy(TextView& view, VxPoint delta, XwpViewMemory::Motion how) {
    const VxPoint before = view.engine.getScrollPixels();
    // Added in double, because a large step could overflow an int32_t.
    view.scrollTo({ToInt(1.0 * before.x + delta.x), ToInt(1.0 * before.y + delta.y)});
    const VxPoint moved = view.engine.getScrollPixels() -= before;
    if (moved == VxPoint()) return moved;
    view.engine.chooseCurPage(view.engine.getMostVisiblePage());
    if (view.document.m_bSlides) endEditWhenCaretHidden(view.document);
    // The kind of motion is set just for this repaint and goes back to its old value on return.
    const ScopedValue motion(view.memory.motion, how);
    RepaintScrolledView(view);
    return moved;
}

// A fling across a single page turns it if that edge is visible; in a presentation, so does one along it.
// Returns the step to the next or previous page, or 0.
int32_t PageTurnOf(const TextView& view, VxPoint velocity) {
    constexpr int32_t kLeastSpeed = 100;
    constexpr double kSteepest = 0.3;
    if (!view.isSinglePage()) return 0;
    const VxPoint scroll = view.engine.getScrollPixels();
    // A velocity of (200, 50) counts as across, since 50 is less than 0.3 times 200; (200, 70)
    // does not.
    const bool isAcross =
        std::abs(velocity.x) > kLeastSpeed && std::abs(velocity.y) < kSteepest * std::abs(velocity.x);
    if (!isAcross && !(view.document.m_bSlides && velocity.y != 0)) return 0;
    const int32_t step = (isAcross ? velocity.x : velocity.y) > 0 ? 1 : -1;
    const VxPoint further =
        isAcross ? VxPoint(scroll.x + step, scroll.y) : VxPoint(scroll.x, scroll.y + step);
    // Tries a position one pixel further. If clamping gives back the present one, the edge is
    // already visible and the page may turn.
    return view.engine.clampScroll(further) == scroll ? step : 0;
}

bool TurnPage(TextView& view, int32_t step, bool slides, const EngineMessage& request) {
    const bool isForward = step > 0;
    std::unique_ptr<PageSlide> slide;
    if (slides && view.context.rotation == 0)
        slide = std::make_unique<PageSlide>(view.context.buffers.page, isForward);
    // Fails before the first and after the last page. The prepared slide is then discarded, and an
    // earlier one is left alone.
    if (XwpGotoPage(view.context, view.engine.getCurPageNum() + step) == 0) return false;
    // With an animation, the gesture record starts its clock; without one, the app is told at once
    // that the page has turned.
    if (slide)
        Globals().gesture = {.kind = EventCode::pageAnimation, .startTick = BGetTickCount()};
    else
        SendResult(request, isForward ? ResultCode::flickedToNextPage : ResultCode::flickedToPreviousPage);
    view.memory.pageSlide = std::move(slide);
    return true;
}

int32_t SlowDown(int32_t speed) {
    constexpr int32_t kFast = 40;
    // From 40 on a speed loses 20 per step, below that 2: 50 becomes 30, 39 becomes 37, and 1
    // becomes 0. The sign is put back afterwards, so both directions slow down alike.
    const int32_t rest = std::max(std::abs(speed) - (std::abs(speed) >= kFast ? 20 : 2), 0);
    return speed < 0 ? -rest : rest;
}

// How much of a step is due. A screen shows 60 of them a second; a faster one gets parts, halves at least.
double GetStepShare() {
    constexpr double kStepTime = 1e6 / 60;  // microseconds
    uint32_t& before = Globals().gesture.startTick;
    const uint32_t now = BGetTickCount();
    // Half a step time after the last call gives 0.5, and any delay beyond a full step still gives
    // 1, so a late frame does not jump. The unsigned difference stays right when the tick counter
    // wraps around.
    return std::clamp((now - std::exchange(before, now)) / kStepTime, 0.5, 1.0);
}

}  // namespace

VxPoint XwpScrollAction(EngineContext& context, VxPoint delta) {
    TextView view(context);
    const VxPoint moved = ScrollBy(view, delta, XwpViewMemory::Motion::scroll);
    // The edge is reported only if nothing moved at all, and only in the single-page layout.
    if (moved == VxPoint() && view.isSinglePage()) NotifyEdge(delta);
    return moved;
}

XwpScrollRoom GetXwpScrollRoom(const EngineContext& context) {
    constexpr int32_t kEdge = ScrollMessage::kToEdge;
    const CWpDocument* document = GetTextDocument(context);
    if (!document) return {};
    const CCmdEngine& engine = *document->m_CmdEngine;
    const VxPoint scroll = engine.getScrollPixels();
    // Clamping a position far beyond each end gives the limits. Scrolled to 300 in a range up to
    // 1000, there is room for 300 backwards and 700 forwards.
    return {VxPoint(scroll) -= engine.clampScroll({-kEdge, -kEdge}),
            engine.clampScroll({kEdge, kEdge}) -= scroll};
}

// Returns the page that is shown, or 0 if there is no such page. The largest int32_t stands for
// the last page.
int32_t XwpGotoPage(EngineContext& context, int32_t page) {
    TextView view(context);
    if (page > getLaidOutPageCount(view.document) && !view.isWebLayout()) {
        loadMorePages(view.document, page);
        view.publishPages();
    }
    // Resolved after the loading above, so that the count includes the pages just added.
    if (page == std::numeric_limits<int32_t>::max()) page = view.getPageCount();
    if (page < 1 || page > view.getPageCount()) return 0;
    // Lays out the text down to the page's top before going there.
    view.loadFor({0, view.engine.lengthToScreenY(view.engine.getPageTop(page))});
    view.engine.gotoPage(page);
    view.engine.chooseCurPage(page);
    view.showPageWidth();
    RepaintScrolledView(view);
    return page;
}

// Returns whether something began to move. In order of priority, a fling stops the previous one,
// steps through a slide show, turns a page or starts to glide.
bool XwpFling(EngineContext& context, VxPoint velocity, const EngineMessage& request) {
    constexpr int32_t kGreatestSpeed = 500;
    TextView view(context);
    PointerState& pointer = view.document.m_Editor->m_Pointer;
    // Cleared before anything else, so a fling without velocity simply stops the movement.
    pointer.glide = {};
    if (velocity == VxPoint()) return false;
    if (view.engine.m_bSlideShow) {
        // The stronger direction decides between the next and the previous slide.
        const int32_t way = std::abs(velocity.x) > std::abs(velocity.y) ? velocity.x : velocity.y;
        return SlideShowStep(view, way > 0, request.dispatcher);
    }
    if (view.document.m_Editor->m_Pen.mode == PenMode::draw) return false;
    if (const int32_t step = PageTurnOf(view, velocity))
        return TurnPage(view, step, std::abs(velocity.y) > std::abs(velocity.x), request);
    pointer.glideStep = 0;
    pointer.glide = {std::clamp(velocity.x, -kGreatestSpeed, kGreatestSpeed),
                     std::clamp(velocity.y, -kGreatestSpeed, kGreatestSpeed)};
    // Noted so that XwpFlingStep can tell whether the view was changed between two steps.
    pointer.view = getTouchedView(view.document);
    return XwpFlingStep(context);
}

bool XwpFlingStep(EngineContext& context) {
    TextView view(context);
    PointerState& pointer = view.document.m_Editor->m_Pointer;
    VxPoint& speed = pointer.glide;
    // Something else has changed the view since the last step, so the glide ends instead of
    // pulling it away.
    if (pointer.view != getTouchedView(view.document)) speed = {};
    const double share = GetStepShare();
    const VxPoint way(ToInt(std::round(share * speed.x)), ToInt(std::round(share * speed.y)));
    const VxPoint moved = ScrollBy(view, way, XwpViewMemory::Motion::fling);
    // Each direction stops by itself at its edge: a diagonal fling that reaches the side goes on
    // vertically.
    speed = {moved.x == way.x ? speed.x : 0, moved.y == way.y ? speed.y : 0};
    // Shares are added up until a full step is reached. At 120 frames a second each share is about
    // 0.5, so the speed drops at every second call and the glide lasts about as long as at 60.
    if ((pointer.glideStep += share) >= 1) {
        --pointer.glideStep;
        speed = {SlowDown(speed.x), SlowDown(speed.y)};
    }
    // The step itself has changed the view, so the new one is noted for the next comparison.
    pointer.view = getTouchedView(view.document);
    return moved != VxPoint();
}

bool XwpPageSlideStep(EngineContext& context) {
    std::unique_ptr<PageSlide>& slide = TextView(context).memory.pageSlide;
    if (!slide) return false;
    // The call that ends the animation still returns true, so that the finished page is drawn once
    // more without the slide.
    if (Globals().gesture.age() >= PageSlide::kDuration) slide.reset();
    return true;
}

const EngineBitmap* XwpPageSlidePicture(EngineContext& context) {
    std::unique_ptr<PageSlide>& slide = TextView(context).memory.pageSlide;
    // Whatever else the user does ends it.
    if (Globals().gesture.kind != EventCode::pageAnimation) slide.reset();
    // A null result means that there is no slide and the page bitmap can be shown as it is.
    return slide ? slide->draw(context.buffers.page, Globals().gesture.age()) : nullptr;
}

bool XwpTransitionStep(EngineContext& context) {
    PageTransition* transition = TextView(context).memory.transition.get();
    if (!transition || !transition->isRunning()) return false;
    transition->step();
    return true;
}

// Lays out a little more of the text and reports whether there was anything left to do.
bool RunPendingLayoutStep(EngineContext& context, Dispatcher) {
    TextView view(context);
    // Large letters need more lines, and nobody waits for those far below: what the user does next has room.
    constexpr size_t kReservedPart = 16;
    const bool hasRoom = EngineHeapFreeBytes() >= EngineHeapLimit() / kReservedPart;
    // In the continuous view this stops once less than a sixteenth of the heap limit is free: with
    // a limit of 256 MB, below 16 MB. Other layouts go on regardless.
    if (view.document.m_bContinuousView && !hasRoom) return false;
    const bool hasStepped = stepLayout(view.document);
    view.publishPages();
    return hasStepped;
}

}  // namespace kx

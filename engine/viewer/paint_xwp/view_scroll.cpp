// Moving the word processor's view: by a step, by a fling, and from page to page.
#include <algorithm>

#include "engine/common/platform_java.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/repaint.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/transition/transition.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/settings.h"

namespace kx {

namespace {

// The app may show that the page ends here.
void NotifyEdge(VxPoint way) {
    constexpr int32_t kLeftEdge = 3, kRightEdge = 4, kTopEdge = 5, kBottomEdge = 6;
    if (way.y != 0) return BCoreNotify(way.y > 0 ? kBottomEdge : kTopEdge);
    if (way.x != 0) BCoreNotify(way.x > 0 ? kRightEdge : kLeftEdge);
}

VxPoint ScrollBy(TextView& view, VxPoint delta) {
    const VxPoint before = view.engine.getScrollPixels();
    view.scrollTo({ToInt(1.0 * before.x + delta.x), ToInt(1.0 * before.y + delta.y)});
    const VxPoint moved = view.engine.getScrollPixels() -= before;
    if (moved == VxPoint()) return moved;
    const ScopedValue byArea(view.engine.m_bCurPageByArea, true);
    view.engine.purgeFarPageCaches(false);
    RepaintScrolledView(view);
    return moved;
}

// A quick stroke across a single page turns it once that edge is in view; in a presentation one along it too.
// The step to the next or previous page, or 0.
int32_t PageTurnOf(const TextView& view, VxPoint velocity) {
    constexpr int32_t kLeastSpeed = 100;
    constexpr double kSteepest = 0.3;
    if (!view.isSinglePage()) return 0;
    const VxPoint scroll = view.engine.getScrollPixels();
    const bool isAcross =
        std::abs(velocity.x) > kLeastSpeed && std::abs(velocity.y) < kSteepest * std::abs(velocity.x);
    if (!isAcross && !(view.document.m_bSlides && velocity.y != 0)) return 0;
    const int32_t step = (isAcross ? velocity.x : velocity.y) > 0 ? 1 : -1;
    const VxPoint further =
        isAcross ? VxPoint(scroll.x + step, scroll.y) : VxPoint(scroll.x, scroll.y + step);
    return view.engine.clampScroll(further) == scroll ? step : 0;
}

int32_t SlowDown(int32_t speed) {
    constexpr int32_t kFast = 40;
    const int32_t rest = std::max(std::abs(speed) - (std::abs(speed) >= kFast ? 20 : 2), 0);
    return speed < 0 ? -rest : rest;
}

}  // namespace

VxPoint XwpScrollAction(EngineContext& context, VxPoint delta) {
    TextView view(context);
    const VxPoint moved = ScrollBy(view, delta);
    if (moved == VxPoint() && view.isSinglePage()) NotifyEdge(delta);
    return moved;
}

int32_t XwpGotoPage(EngineContext& context, int32_t page) {
    TextView view(context);
    if (page > getLaidOutPageCount(view.document) && !view.isWebLayout()) {
        loadMorePages(view.document, page);
        view.publishPages();
    }
    if (page == std::numeric_limits<int32_t>::max()) page = view.getPageCount();
    if (page < 1 || page > view.getPageCount()) return 0;
    view.loadFor({0, view.engine.lengthToScreenY(view.engine.getPageTop(page))});
    view.engine.gotoPage(page);
    RepaintScrolledView(view);
    // Also where the caret's page, or the one before the last, stays in sight.
    view.engine.setCurPageNum(page);
    return page;
}

bool XwpFling(EngineContext& context, VxPoint velocity, const EngineMessage&) {
    constexpr int32_t kGreatestSpeed = 500;
    TextView view(context);
    view.memory.fling = {};
    if (velocity == VxPoint()) return false;
    if (const int32_t step = PageTurnOf(view, velocity))
        return XwpGotoPage(context, context.currentPage + step) != 0;
    view.memory.fling = {std::clamp(velocity.x, -kGreatestSpeed, kGreatestSpeed),
                         std::clamp(velocity.y, -kGreatestSpeed, kGreatestSpeed)};
    return XwpFlingStep(context);
}

bool XwpFlingStep(EngineContext& context) {
    TextView view(context);
    VxPoint& speed = view.memory.fling;
    const VxPoint moved = ScrollBy(view, speed);
    speed = {moved.x == speed.x ? SlowDown(speed.x) : 0, moved.y == speed.y ? SlowDown(speed.y) : 0};
    return moved != VxPoint();
}

bool XwpTransitionStep(EngineContext& context) {
    PageTransition* transition = TextView(context).memory.transition.get();
    if (!transition || !transition->isRunning()) return false;
    transition->step();
    return true;
}

bool RunPendingLayoutStep(EngineContext& context, Dispatcher) {
    TextView view(context);
    const bool hasStepped = stepLayout(view.document);
    view.publishPages();
    return hasStepped;
}

}  // namespace kx

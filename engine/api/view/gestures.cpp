#include "engine/api/view/gestures.h"

#include <algorithm>
#include <cmath>

#include "engine/api/loop/jobs.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/senders.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/navigation.h"
#include "engine/api/view/page_preparation.h"
#include "engine/api/view/view_images.h"
#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/platform.h"
#include "engine/common/task.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

// The part of the page that the view shows now, at once.
void RenderSeen(EngineContext& context) {
    if (IsPdfDocument() || (IsSheetCanvas() && !context.hasFlag(PageView::kSingleBitmap))) return;
    NoYield noYield;
    if (PrepareCurrentPage(context)) RenderPageTiles(context, TileArea::seen);
}

}  // namespace

// ---- Zooming

int32_t ZoomEasingStep(const GestureState& gesture, int32_t zoom, int32_t milliseconds) {
    const int32_t step = MulDivRound(gesture.targetZoom - gesture.startZoom, milliseconds, gesture.duration);
    const int32_t rest = gesture.targetZoom - zoom;
    return zoom + std::clamp(step, std::min(rest, 0), std::max(rest, 0));
}

int32_t NextZoom(const EngineContext& context, EventCode event, int32_t wanted) {
    const int32_t zoom = context.zoom;
    if (wanted != 0) return LimitZoom(context, wanted);
    if (event == EventCode::zoomIn) return LimitZoom(context, zoom + GetZoomStep(context));
    if (event == EventCode::zoomOut) return LimitZoom(context, zoom - GetZoomStep(context));
    return zoom;
}

namespace {

void EndZooming(EngineContext& context, const EngineMessage& message) {
    Globals().gesture.clear();
    EndDrawing();
    if (context.kind != DocumentKind::pages) {
        const int32_t wanted = message.record.as<ZoomStepMessage>().zoom;
        if (SetZoom(context, wanted != 0 ? wanted : context.zoom)) RunEngineLoopStep(message);
        return;
    }
    if (IsPdfDocument()) {
        PdfModuleZoomEnd(message);
        context.zoom = GetPdfZoom();
    }
    NoteScrollRatio(context);
    const bool isSingleBitmap = context.hasFlag(PageView::kSingleBitmap);
    if (isSingleBitmap) ClearFittedCopy(context);
    if (isSingleBitmap || GetFileFormat() == FileFormat::sms) context.tiles->markNotReady();
    StartEngineTask(message);
}

}  // namespace

void ZoomStepHandler(EngineContext& context, const EngineMessage& message) {
    const auto& step = message.record.as<ZoomStepMessage>();
    GestureState& gesture = Globals().gesture;
    if (!step.isLast) gesture.kind = static_cast<EventCode>(message.event);
    if (step.animate) {
        gesture.targetZoom = LimitZoom(context, step.zoom);
        gesture.startZoom = context.zoom;
        gesture.startTick = BGetTickCount();
        return;
    }
    if (context.isContinuous()) return context.layout->handleZoomMessage(message);
    if (step.isLast) return EndZooming(context, message);
    const int32_t zoom = NextZoom(context, static_cast<EventCode>(message.event), step.zoom);
    if (zoom == context.zoom) return;

    EndDrawing();
    if (!SetZoom(context, zoom)) return;
    if (context.kind != DocumentKind::pages) {
        RunEngineLoopStep(message);
        return;
    }
    if (IsPdfDocument()) PreviewPdfZoom(context.zoom, GetZoomCentre(context));
    if (GetFileFormat() == FileFormat::plainText) RenderSeen(context);
    SendZoomDraw(message);
}

// ---- Scrolling

void GestureStep(EngineContext& context, const EngineMessage& message) {
    GestureState& gesture = Globals().gesture;
    if (!CanStartEngineJob()) return gesture.clear();
    const auto& scroll = message.record.as<ScrollMessage>();
    if (!scroll.isLast) gesture.kind = static_cast<EventCode>(message.event);
    if (context.isContinuous()) return context.layout->handleScrollMessage(message);
    EndDrawing();
    if (scroll.isLast) {
        gesture.clear();
        StartEngineTask(message);
        return;
    }
    const VxPoint moved = ScrollViewByDelta(context, ScrollDelta(context, scroll));
    if (moved.x != 0) context.travel.x = moved.x;
    if (moved.y != 0) context.travel.y = moved.y;
    if (IsPdfDocument()) context.currentPage = GetPdfCurrentPage();
    RenderSeen(context);
    SendZoomDraw(message, context.scroll);
}

// ---- Flicks

namespace {

// Of 0.2 in a second.
constexpr double kDeceleration = -0.2;
constexpr double kGreatestSpeed = 500;
constexpr double kLeastSpeed = 10;

double Magnitude(int32_t value) { return std::abs(static_cast<double>(value)); }

// Nobody can move a finger straight up, but many mean to.
VxPoint SnapToAxis(VxPoint velocity) {
    constexpr double kSlant = 0.36397023426620234;  // the tangent of 20 degrees
    const double x = Magnitude(velocity.x), y = Magnitude(velocity.y);
    if (y <= x * kSlant) return {velocity.x, 0};
    if (x <= y * kSlant) return {0, velocity.y};
    return velocity;
}

// Within the time `t`. What would turn back in it stands still instead, after one last movement.
double Decelerate(double& velocity, double t) {
    const double acceleration = kDeceleration * velocity;
    const double distance = velocity * t + acceleration * t * t / 2;
    if (distance * velocity < 0) return std::exchange(velocity, 0);
    velocity += acceleration * t;
    return distance;
}

}  // namespace

double GetFlickSpeed(const GestureState& gesture) {
    return std::hypot(gesture.velocity.x, gesture.velocity.y);
}

void FlickStart(GestureState& gesture, VxPoint velocity) {
    gesture.startTick = BGetTickCount();
    gesture.velocity = {static_cast<double>(velocity.x), static_cast<double>(velocity.y)};
    const double speed = GetFlickSpeed(gesture);
    if (speed <= kGreatestSpeed) return;
    gesture.velocity.x *= kGreatestSpeed / speed;
    gesture.velocity.y *= kGreatestSpeed / speed;
}

VxPoint FlickStep(GestureState& gesture, double seconds) {
    const double dx = gesture.rest.x + Decelerate(gesture.velocity.x, seconds);
    const double dy = gesture.rest.y + Decelerate(gesture.velocity.y, seconds);
    if (GetFlickSpeed(gesture) < kLeastSpeed) gesture.velocity = {};
    const VxPoint pixels(ToInt(std::round(dx)), ToInt(std::round(dy)));
    gesture.rest = {dx - pixels.x, dy - pixels.y};
    return pixels;
}

namespace {

// A flick beyond the end of a page turns to the next one, where the app wants that. The event of the turn, or
// none.
EventCode PageTurnOf(const EngineContext& context, VxPoint velocity) {
    constexpr uint32_t kFlicksTurnPages = 8;
    constexpr double kSlant = 1.7320508075688772;  // the tangent of 60 degrees

    if (context.isContinuous() || IsPdfDocument()) return {};
    const uint32_t bits = GetViewScrollBits(context);
    if (!(FilterPageFlags(context, bits, Globals().properties.scrollType) & kFlicksTurnPages)) return {};
    if (Magnitude(velocity.x) > Magnitude(velocity.y) * kSlant) return {};
    if (velocity.y < 0 && bits & kHasPreviousPage) return EventCode::previousPage;
    if (velocity.y > 0 && bits & kHasNextPage) return EventCode::nextPage;
    return {};
}

}  // namespace

void FlickHandler(EngineContext& context, const EngineMessage& message) {
    constexpr double kFirstStep = 0.3;  // seconds

    const auto& flick = message.record.as<FlickEvent>();
    const VxPoint velocity = MovementToView(context, SnapToAxis({flick.velocityX, flick.velocityY}));
    GestureState& gesture = Globals().gesture;
    gesture.clear();
    const bool isOfPages = context.kind == DocumentKind::pages;
    if (const EventCode turn = PageTurnOf(context, velocity); isOfPages && turn != EventCode{}) {
        if (PageMoveRequest({turn, {}}, message.dispatcher) == kRequestTaken) gesture.kind = turn;
        return;
    }
    gesture.kind = EventCode::flick;
    if (context.kind == DocumentKind::sheet) return;  // moves at the ticks
    if (context.isEdited()) {
        if (!XwpFling(context, velocity, message)) return;
        SendResult(message, ResultCode::scrolled);
        RunEngineLoopStep(message);
        return;
    }
    FlickStart(gesture, velocity);
    const VxPoint delta = FlickStep(gesture, kFirstStep);
    GestureStep(context,
                {MessageCode::gestureStep, message.event, message.dispatcher,
                 ScrollMessage{.kind = ScrollMessage::Kind::byAmount, .dx = delta.x, .dy = delta.y}});
}

// ---- From page to page

namespace {

// Where the view lands on a page that was turned to: at its beginning, or coming back at its end.
VxRect LandingPlace(const EngineContext& context, bool isForward) {
    const VxPoint size = PageSizeAtZoom(context, context.zoom, context.currentPage);
    const VxPoint screen = ScreenSizeOf(context);
    VxPoint corner = PageLayoutView::centredPosition(size, screen);
    if (size.x >= screen.x) corner.x = std::max(-context.scroll.x, screen.x - size.x);
    if (size.y >= screen.y) corner.y = isForward ? 0 : screen.y - size.y;
    return RectAt(corner, size);
}

int32_t GapBetweenPages(const EngineContext& context) {
    const int32_t gap = std::max(3 * Globals().properties.pageEdgeWidth, 8);
    return MulDivRound(gap, context.zoom, ComputeFitZoom(context, FitMode::page));
}

bool LoadIncomingPage(EngineContext& context, const EngineMessage& message) {
    try {
        if (!PrepareCurrentPage(context)) return false;
        FillTilesFromThumbnail(context, message);
        return true;
    } catch (const EngineError&) {
        return false;  // the job will tell
    }
}

}  // namespace

bool AnimatePageChange(EngineContext& context, const EngineMessage& message, const VxRect& oldPlace) {
    constexpr int32_t kShareOfStep = 5;

    const EventCode turn = Globals().gesture.kind;
    const bool isForward = turn == EventCode::nextPage;
    if (turn != EventCode::nextPage && turn != EventCode::previousPage) return false;
    if (IsPdfDocument() || IsSheetCanvas() || context.hasFlag(PageView::kSingleBitmap)) return false;
    PageTileCache oldTiles = std::exchange(*context.tiles, {});
    NoYield noYield;
    if (!LoadIncomingPage(context, message)) return false;

    const VxRect landing = LandingPlace(context, isForward);
    const int32_t gap = GapBetweenPages(context);
    int32_t rest = isForward ? oldPlace.bottom + gap - landing.top : oldPlace.top - gap - landing.bottom;
    EngineMessage frame = message;
    frame.event = Number(EventCode::pageAnimation);
    VxRect leaving = oldPlace, coming = landing;
    coming.offset(0, rest);
    while (rest != 0) {
        const int32_t step = rest / kShareOfStep != 0 ? rest / kShareOfStep : rest;
        rest -= step;
        leaving.offset(0, -step);
        coming.offset(0, -step);
        RenderPageTiles(context, TileArea::seen, coming);
        const EngineBitmap* picture = DrawTileTransition(context, oldTiles, leaving, coming);
        if (!picture) break;
        SendResult(frame, ResultCode::drawn, 1, ShowBitmap(picture));
    }
    context.scroll = {std::max(-landing.left, 0), std::max(-landing.top, 0)};
    return true;
}

}  // namespace kx

#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/gestures.h"
#include "engine/api/view/navigation.h"
#include "engine/common/platform.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/workbook/sheet_actions.h"

namespace kx {

namespace {

EngineMessage MessageOf(MessageCode code, Dispatcher dispatcher, AnyRecord record = {}) {
    return {code, Number(Globals().gesture.kind), dispatcher, std::move(record)};
}

int32_t PostStep(Dispatcher dispatcher, const ScrollMessage& scroll) {
    return EngineMessagePost(MessageOf(MessageCode::gestureStep, dispatcher, scroll)) ? kRequestTaken
                                                                                      : kRequestWhileSaving;
}
int32_t PostStep(Dispatcher dispatcher, const ZoomStepMessage& zoom) {
    return EngineMessagePost(MessageOf(MessageCode::zoomStep, dispatcher, zoom)) ? kRequestTaken
                                                                                 : kRequestWhileSaving;
}

bool CanMove(const EngineContext& context, VxPoint delta) {
    return IsPdfDocument() || CanScroll(context, delta);  // the PDF viewer alone knows
}

// ---- Flicks

void StopAtEdges(const EngineContext& context, GestureState::Velocity& velocity) {
    const auto sign = [](double value) { return value > 0 ? 1 : value < 0 ? -1 : 0; };
    if (!CanMove(context, {sign(velocity.x), 0})) velocity.x = 0;
    if (!CanMove(context, {0, sign(velocity.y)})) velocity.y = 0;
}

bool ContinueEditedView(Dispatcher dispatcher) {
    return AnimationStep() && RunEngineLoopStep(MessageOf(MessageCode::movement, dispatcher));
}

bool ContinueSheet(EngineContext& context, Dispatcher dispatcher) {
    if (!ContinueSheetFlick(context)) return false;
    RefitAndRenderView(context);
    return RunEngineLoopStep(MessageOf(MessageCode::flick, dispatcher));
}

int32_t ContinueFlick(EngineContext& context, Dispatcher dispatcher) {
    GestureState& gesture = Globals().gesture;
    if (context.kind != DocumentKind::pages) {
        const bool goesOn =
            context.isEdited() ? ContinueEditedView(dispatcher) : ContinueSheet(context, dispatcher);
        if (!goesOn) gesture.clear();
        return kRequestTaken;
    }
    const uint32_t elapsed = BGetElapsedTime(gesture.startTick);
    gesture.startTick += elapsed * 1000;
    StopAtEdges(context, gesture.velocity);
    const VxPoint delta = FlickStep(gesture, elapsed / 1000.0);
    const bool goesOn = GetFlickSpeed(gesture) > 0;
    if (goesOn && delta == VxPoint{}) return kRequestTaken;
    return PostStep(dispatcher,
                    {.kind = ScrollMessage::Kind::byAmount, .dx = delta.x, .dy = delta.y, .isLast = !goesOn});
}

// ---- Held keys and zooming

int32_t ContinueKey(EngineContext& context, Dispatcher dispatcher) {
    const EventCode kind = Globals().gesture.kind;
    const VxPoint way = MovementToView(context, ScrollDirection(kind));
    return PostStep(dispatcher, {.kind = ScrollMessage::Kind::byKey,
                                 .key = ScrollMessage::keyTowards(way),
                                 .isLast = !CanMove(context, way)});
}

int32_t ContinueZoom(EngineContext& context, Dispatcher dispatcher) {
    const GestureState& gesture = Globals().gesture;
    if (gesture.targetZoom != 0) {
        const auto elapsed = static_cast<int32_t>(BGetElapsedTime(gesture.startTick));
        const int32_t zoom = ZoomEasingStep(gesture, context.zoom, elapsed);
        const bool isReached = context.zoom == gesture.targetZoom || elapsed > 2 * gesture.duration;
        if (!isReached && zoom == context.zoom) return kRequestTaken;
        return PostStep(dispatcher,
                        ZoomStepMessage{.isLast = isReached, .zoom = static_cast<uint16_t>(zoom)});
    }
    if (gesture.kind == EventCode::setZoom) {
        // The fingers rest. The next request wakes the timer.
        NotifyThreadSuspend(false, dispatcher);
        return kRequestTaken;
    }
    return PostStep(dispatcher,
                    ZoomStepMessage{.isLast = NextZoom(context, gesture.kind, 0) == context.zoom});
}

}  // namespace

int32_t GestureTick(Dispatcher dispatcher) {
    EngineContext& context = *GetEngineContext();
    switch (Globals().gesture.kind) {
        case EventCode::flick:
            return ContinueFlick(context, dispatcher);
        case EventCode::slideShow:
            if (!ContinueEditedView(dispatcher)) Globals().gesture.clear();
            return kRequestTaken;
        case EventCode::zoomIn:
        case EventCode::zoomOut:
        case EventCode::setZoom:
            return ContinueZoom(context, dispatcher);
        case EventCode::scrollUp:
        case EventCode::scrollDown:
        case EventCode::scrollLeft:
        case EventCode::scrollRight:
            return ContinueKey(context, dispatcher);
        default:
            return PostStep(dispatcher, ScrollMessage{.isLast = true});
    }
}

}  // namespace kx

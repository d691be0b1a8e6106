/*
 * Continues the running gesture by one step at each tick of the timer. GestureTick chooses by
 * Globals().gesture.kind: flicks and animations go to the view's continueFlick(), while zooming
 * and held keys become messages that the engine loop executes later. A step marked isLast ends the
 * gesture. The tick itself does not clear the state here, and it needs an existing engine context.
 */
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/api/view/gestures.h"
#include "engine/api/view/navigation.h"
#include "engine/common/platform.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/turned_view.h"

namespace kx {

EngineMessage GestureMessage(MessageCode code, Dispatcher dispatcher, AnyRecord record) {
    // The event is the kind of the gesture at this moment, so the message has to be made before
    // the gesture is cleared.
    return {code, Number(Globals().gesture.kind), dispatcher, std::move(record)};
}

int32_t PostGestureStep(Dispatcher dispatcher, const ScrollMessage& scroll) {
    const bool posted = EngineMessagePost(GestureMessage(MessageCode::gestureStep, dispatcher, scroll));
    return posted ? kRequestTaken : kRequestWhileSaving;
}

namespace {

int32_t PostStep(Dispatcher dispatcher, const ZoomStepMessage& zoom) {
    return EngineMessagePost(GestureMessage(MessageCode::zoomStep, dispatcher, zoom)) ? kRequestTaken
                                                                                      : kRequestWhileSaving;
}

// ---- Held keys and zooming

int32_t ContinueKey(EngineContext& context, Dispatcher dispatcher) {
    const EventCode kind = Globals().gesture.kind;
    // The key's direction on the screen is converted to the view, so on a turned view an arrow for
    // up or down can scroll sideways. At the edge the step becomes the last, which ends the
    // gesture even if the key is still held.
    const VxPoint way = MovementToView(context, ScrollDirection(kind));
    return PostGestureStep(dispatcher, {.kind = ScrollMessage::Kind::byKey,
                                        .key = ScrollMessage::keyTowards(way),
                                        .isLast = !context.view().canScroll(way)});
}

int32_t ContinueZoom(EngineContext& context, Dispatcher dispatcher) {
    const GestureState& gesture = Globals().gesture;
    if (gesture.targetZoom != 0) {
        const auto elapsed = static_cast<int32_t>(BGetElapsedTime(gesture.startTick));
        const int32_t zoom = ZoomEasingStep(gesture, context.zoom, elapsed);
        const bool isReached = context.zoom == gesture.targetZoom || elapsed > 2 * gesture.duration;
        // A step can round to 0: from zoom 100 to 110 in 300 ms, 10 ms make a third of a percent.
        // Nothing is posted then, and as startTick stays, the next tick has a longer time to work
        // with.
        if (!isReached && zoom == context.zoom) return kRequestTaken;
        return PostStep(dispatcher,
                        ZoomStepMessage{.isLast = isReached, .zoom = static_cast<uint16_t>(zoom)});
    }
    if (gesture.kind == EventCode::setZoom) {
        // What fingers zoom is only a scaled picture. It gets sharp when they rest.
        constexpr uint32_t kLongestRest = 500;  // milliseconds
        // ZoomStepHandler renews startTick at each step of the fingers, so this measures the time
        // since the last one.
        if (BGetElapsedTime(gesture.startTick) <= kLongestRest) return kRequestTaken;
        return PostStep(dispatcher, ZoomStepMessage{.isLast = true});
    }
    // If the next step would not change the zoom, its limit is reached and this step is the last.
    return PostStep(dispatcher,
                    ZoomStepMessage{.isLast = NextZoom(context, gesture.kind, 0) == context.zoom});
}

}  // namespace

int32_t GestureTick(Dispatcher dispatcher) {
    EngineContext& context = *GetEngineContext();
    switch (Globals().gesture.kind) {
        case EventCode::flick:
        case EventCode::pageAnimation:
        case EventCode::slideShow:
        case EventCode::touch:
            return context.view().continueFlick(dispatcher);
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
            // Kinds that do not continue by themselves, such as scrollBy from a drag, are ended at
            // the tick.
            return PostGestureStep(dispatcher, {.isLast = true});
    }
}

}  // namespace kx

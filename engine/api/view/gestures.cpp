#include "engine/api/view/gestures.h"

#include <algorithm>
#include <cmath>

#include "engine/api/loop/jobs.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/common/numbers.h"
#include "engine/common/platform.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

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

void ZoomStepHandler(EngineContext& context, const EngineMessage& message) {
    const auto& step = message.record.as<ZoomStepMessage>();
    GestureState& gesture = Globals().gesture;
    if (!step.isLast) {
        gesture.kind = static_cast<EventCode>(message.event);
        if (gesture.targetZoom == 0) gesture.startTick = BGetTickCount();
    }
    if (step.animate) {
        gesture.targetZoom = LimitZoom(context, step.zoom);
        gesture.startZoom = context.zoom;
        gesture.startTick = BGetTickCount();
        return;
    }
    context.view().zoomStep(message);
}

// ---- Scrolling

void EndGlide() {
    GestureState& gesture = Globals().gesture;
    if (gesture.kind == EventCode::flick) gesture.clear();
}

namespace {

// The fingers can go on from a pinch without telling its end, after which the text is laid out for its zoom.
bool EndPinch(EngineContext& context, Dispatcher dispatcher) {
    if (Globals().gesture.kind != EventCode::setZoom) return false;
    const auto zoom = static_cast<uint16_t>(Globals().gesture.targetZoom);
    context.view().zoomStep(
        GestureMessage(MessageCode::zoomStep, dispatcher, ZoomStepMessage{.isLast = true, .zoom = zoom}));
    return true;
}

}  // namespace

void GestureStep(EngineContext& context, const EngineMessage& message) {
    GestureState& gesture = Globals().gesture;
    if (!CanStartEngineJob()) return gesture.clear();
    const auto& scroll = message.record.as<ScrollMessage>();
    const bool isOfEndedGlide = message.event == Number(EventCode::flick) && !gesture.isRunning();
    if (isOfEndedGlide || (scroll.isLast && EndPinch(context, message.dispatcher))) return;
    if (!scroll.isLast) gesture.kind = static_cast<EventCode>(message.event);
    context.view().scrollStep(message);
}

// ---- Flicks

namespace {

double Magnitude(int32_t value) { return std::abs(static_cast<double>(value)); }

// Makes an almost vertical or horizontal movement exact, because that is usually intended.
VxPoint SnapToAxis(VxPoint velocity) {
    constexpr double kSlant = 0.36397023426620234;  // the tangent of 20 degrees
    const double x = Magnitude(velocity.x), y = Magnitude(velocity.y);
    if (y <= x * kSlant) return {velocity.x, 0};
    if (x <= y * kSlant) return {0, velocity.y};
    return velocity;
}

}  // namespace

VxPoint FlickVelocity(const EngineContext& context, const EngineMessage& message) {
    const auto& flick = message.record.as<FlickEvent>();
    return MovementToView(context, SnapToAxis({flick.velocityX, flick.velocityY}));
}

void FlickHandler(EngineContext& context, const EngineMessage& message) {
    EndPinch(context, message.dispatcher);
    context.view().flick(message);
}

}  // namespace kx

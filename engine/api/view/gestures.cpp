/*
 * Executes the queued steps of scrolling and zooming, and computes the course of a flick.
 * ZoomStepHandler and GestureStep first note the gesture in Globals().gesture and then pass the
 * message to the view; GestureTick reads the same state to queue what follows. For a flick,
 * FlickStart sets the velocity once, and each call of FlickStep slows it down and returns whole
 * pixels until the velocity is 0.
 */
#include "engine/api/view/gestures.h"

#include <algorithm>
#include <cmath>
#include <utility>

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
    // The step never passes the target, in either direction. From 100 to 200 in 300 ms, 90 ms make
    // a step of 30; at zoom 180 only the rest of 20 is added.
    return zoom + std::clamp(step, std::min(rest, 0), std::max(rest, 0));
}

int32_t NextZoom(const EngineContext& context, EventCode event, int32_t wanted) {
    const int32_t zoom = context.zoom;
    if (wanted != 0) return LimitZoom(context, wanted);
    if (event == EventCode::zoomIn) return LimitZoom(context, zoom + GetZoomStep(context));
    if (event == EventCode::zoomOut) return LimitZoom(context, zoom - GetZoomStep(context));
    // Other events leave the zoom as it is, which ContinueZoom takes as the end.
    return zoom;
}

void ZoomStepHandler(EngineContext& context, const EngineMessage& message) {
    const auto& step = message.record.as<ZoomStepMessage>();
    GestureState& gesture = Globals().gesture;
    if (!step.isLast) {
        gesture.kind = static_cast<EventCode>(message.event);
        // Restarts the time of rest with each step of the fingers. Otherwise ContinueZoom would
        // end a pinch half a second after its start.
        if (gesture.targetZoom == 0) gesture.startTick = BGetTickCount();
    }
    // An animation only stores its start and target here. The zoom itself changes at the following
    // ticks.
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
    // Copied before the call, since the view may clear the gesture while it ends the zooming. It
    // is 0 unless an animation was running, and then the current zoom stays.
    const auto zoom = static_cast<uint16_t>(Globals().gesture.targetZoom);
    context.view().zoomStep(
        GestureMessage(MessageCode::zoomStep, dispatcher, ZoomStepMessage{.isLast = true, .zoom = zoom}));
    return true;
}

}  // namespace

void GestureStep(EngineContext& context, const EngineMessage& message) {
    GestureState& gesture = Globals().gesture;
    // A step that comes while no job can start is dropped together with its gesture.
    if (!CanStartEngineJob()) return gesture.clear();
    const auto& scroll = message.record.as<ScrollMessage>();
    // A step can still be in the queue when EndGlide clears the gesture. Executed now, it would
    // move the view away from its new place.
    const bool isOfEndedGlide = message.event == Number(EventCode::flick) && !gesture.isRunning();
    if (isOfEndedGlide || (scroll.isLast && EndPinch(context, message.dispatcher))) return;
    if (!scroll.isLast) gesture.kind = static_cast<EventCode>(message.event);
    context.view().scrollStep(message);
}

// ---- Flicks

namespace {

// In pixels a second.
constexpr double kGreatestSpeed = 5000;
// A flick at the greatest speed falls below this after ln(50) / 2, about 2 seconds.
constexpr double kLeastSpeed = 100;

// Converted before the sign is removed, because the smallest int32_t has no positive counterpart.
double Magnitude(int32_t value) { return std::abs(static_cast<double>(value)); }

// Makes an almost vertical or horizontal movement exact, because that is usually intended.
VxPoint SnapToAxis(VxPoint velocity) {
    constexpr double kSlant = 0.36397023426620234;  // the tangent of 20 degrees
    const double x = Magnitude(velocity.x), y = Magnitude(velocity.y);
    // With x = 1000 the limit is about 364: y = 300 becomes 0, while y = 500 leaves the velocity
    // slanted.
    if (y <= x * kSlant) return {velocity.x, 0};
    if (x <= y * kSlant) return {0, velocity.y};
    return velocity;
}

// Returns the distance covered meanwhile.
double Decelerate(double& velocity, double seconds) {
    constexpr double kDeceleration = 2;  // a second, of the velocity at each moment
    // Velocity and distance are exact for any length of step, so the course does not depend on the
    // timer. From 1000 pixels a second, 0.1 seconds leave about 819 and cover about 91 pixels.
    const double left = velocity * std::exp(-kDeceleration * seconds);
    return (std::exchange(velocity, left) - left) / kDeceleration;
}

}  // namespace

double GetFlickSpeed(const GestureState& gesture) {
    return std::hypot(gesture.velocity.x, gesture.velocity.y);
}

void FlickStart(GestureState& gesture, VxPoint velocity) {
    constexpr double kTenthsPerSecond = 10;

    gesture.startTick = BGetTickCount();
    gesture.velocity = {kTenthsPerSecond * velocity.x, kTenthsPerSecond * velocity.y};
    const double speed = GetFlickSpeed(gesture);
    if (speed <= kGreatestSpeed) return;
    // Both parts get the same factor, so the direction stays: {6000, 8000} has the speed 10000 and
    // becomes {3000, 4000}.
    gesture.velocity.x *= kGreatestSpeed / speed;
    gesture.velocity.y *= kGreatestSpeed / speed;
}

VxPoint FlickStep(GestureState& gesture, double seconds) {
    const double dx = gesture.rest.x + Decelerate(gesture.velocity.x, seconds);
    const double dy = gesture.rest.y + Decelerate(gesture.velocity.y, seconds);
    // Ends the flick, but the distance of this step is still returned.
    if (GetFlickSpeed(gesture) < kLeastSpeed) gesture.velocity = {};
    const VxPoint pixels(ToInt(std::round(dx)), ToInt(std::round(dy)));
    // The fraction is carried on, or slow flicks would lose it. From 2.4 pixels, 2 are moved and
    // 0.4 is kept; another 2.4 then make 2.8, so 3 are moved and -0.2 is kept.
    gesture.rest = {dx - pixels.x, dy - pixels.y};
    return pixels;
}

VxPoint FlickVelocity(const EngineContext& context, const EngineMessage& message) {
    const auto& flick = message.record.as<FlickEvent>();
    // Snapped before the conversion, so that the axes are those of the screen under the finger.
    return MovementToView(context, SnapToAxis({flick.velocityX, flick.velocityY}));
}

void FlickHandler(EngineContext& context, const EngineMessage& message) {
    // Has to come first, because the flick takes over the gesture state, which holds the zoom of
    // the pinch.
    EndPinch(context, message.dispatcher);
    context.view().flick(message);
}

}  // namespace kx

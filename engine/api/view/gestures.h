// Flicks, which continue after the finger has left the screen, and animated zooming. The state of the running
// gesture is Globals().gesture; GestureTick continues it at the ticks of the app's timer.
//
// Each step immediately shows the finished parts of the view. The last one starts the job that draws it
// completely.
#pragma once

#include <cstdint>

#include "engine/api/protocol/event_codes.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;
struct GestureState;
struct ScrollMessage;

// ---- Called by the engine loop

void FlickHandler(EngineContext& context, const EngineMessage& message);
// Executes one step of scrolling, or the last one.
void GestureStep(EngineContext& context, const EngineMessage& message);
// Executes one step of zooming, or the last one.
void ZoomStepHandler(EngineContext& context, const EngineMessage& message);
// Before a request shows another place, from which a glide would run away.
void EndGlide();
// Queues the next step of the running gesture, or ends it. Returns a RequestAnswer.
int32_t GestureTick(Dispatcher dispatcher);
// Create the message for a step of the running gesture, and queue it. PostGestureStep returns a
// RequestAnswer.
EngineMessage GestureMessage(MessageCode code, Dispatcher dispatcher, AnyRecord record = {});
int32_t PostGestureStep(Dispatcher dispatcher, const ScrollMessage& scroll);

// ---- Zooming

// The zoom after the step for this event, within the range of the view. `wanted` is the zoom given in the
// request, or 0.
int32_t NextZoom(const EngineContext& context, EventCode event, int32_t wanted);
// The zoom for the next frame of a zoom animation, this long after its last step.
int32_t ZoomEasingStep(const GestureState& gesture, int32_t zoom, int32_t milliseconds);

// ---- Flicks: they begin at the finger's speed, up to a limit, and slow down

// The velocity of a request, converted to the unrotated view.
VxPoint FlickVelocity(const EngineContext& context, const EngineMessage& message);
// The velocity is in pixels in a tenth of a second.
void FlickStart(GestureState& gesture, VxPoint velocity);
// Advances the flick by this time, and returns the distance in pixels. At the end the velocity of the gesture
// is 0.
VxPoint FlickStep(GestureState& gesture, double seconds);
double GetFlickSpeed(const GestureState& gesture);

}  // namespace kx

// Movements that go on after the finger has left the screen, and zooming step by step. The state of the
// running one is Globals().gesture; GestureTick continues it at the ticks of the app's timer.
//
// A step shows at once what there is of the view. The last one starts the job that draws it in full.
#pragma once

#include <cstdint>

#include "engine/api/protocol/event_codes.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;
struct GestureState;
struct ScrollMessage;

// ---- What the engine loop calls

void FlickHandler(EngineContext& context, const EngineMessage& message);
// One step of scrolling, or the last.
void GestureStep(EngineContext& context, const EngineMessage& message);
// One step of zooming, or the last.
void ZoomStepHandler(EngineContext& context, const EngineMessage& message);
// Queues the next step of the running gesture, or ends it. The answer is a RequestAnswer.
int32_t GestureTick(Dispatcher dispatcher);
// A step of the running gesture, and queueing it; the answer is a RequestAnswer.
EngineMessage GestureMessage(MessageCode code, Dispatcher dispatcher, AnyRecord record = {});
int32_t PostGestureStep(Dispatcher dispatcher, const ScrollMessage& scroll);

// ---- Zooming

// The zoom to which a step leads that this event asks for, within the view's range. A request may name it; 0
// for none.
int32_t NextZoom(const EngineContext& context, EventCode event, int32_t wanted);
// The zoom on the way to the gesture's target, this long after the gesture has begun or gone on.
int32_t ZoomEasingStep(const GestureState& gesture, int32_t zoom, int32_t milliseconds);

// ---- Flicks: they begin at the finger's speed, up to a limit, and slow down

// That of a request, in the view's own directions.
VxPoint FlickVelocity(const EngineContext& context, const EngineMessage& message);
void FlickStart(GestureState& gesture, VxPoint velocity);
// Moves on by this time. How far, in pixels; the gesture has a velocity of 0 when it stands still then.
VxPoint FlickStep(GestureState& gesture, double seconds);
double GetFlickSpeed(const GestureState& gesture);

}  // namespace kx

// Movements that go on after the finger has left the screen, and zooming step by step. The state of the
// running one is Globals().gesture; GestureTick (actions_view.h) continues it.
#pragma once

#include "engine/api/message_queue.h"

namespace kx {

struct EngineContext;
struct GestureState;

void HandleFlick(EngineContext& context, const EngineMessage& message);
// One step of scrolling, or the last.
void GestureStep(EngineContext& context, const EngineMessage& message);
// One step of zooming, or the last.
void ZoomStepHandler(EngineContext& context, const EngineMessage& message);
// The next zoom on the way to the gesture's target, this long after the last.
int32_t ZoomEasingStep(const GestureState& gesture, int32_t zoom, int32_t milliseconds);
// Slides the new page in where the finger has turned it.
void AnimatePageChange(EngineContext& context, const EngineMessage& message, int32_t oldPage,
                       int32_t newPage);

}  // namespace kx

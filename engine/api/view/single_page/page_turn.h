// Turning single pages by a flick.
#pragma once

#include "engine/api/protocol/event_codes.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;

// A flick beyond the end of a page turns to the next one, where the app wants that. The event of the turn, or
// none.
EventCode PageTurnOf(const EngineContext& context, VxPoint velocity);

// Slides the current page in, when a flick has turned to it, and the one before out of its place. False when
// there is no such movement to see.
bool AnimatePageChange(EngineContext& context, const EngineMessage& message, const VxRect& oldPlace);

}  // namespace kx

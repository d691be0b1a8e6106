// Turning single pages by a flick.
#pragma once

#include "engine/api/protocol/event_codes.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;

// A flick beyond the end of a page goes to the next one, if the app has enabled that. Returns the event for
// the page change, or EventCode{}.
EventCode PageTurnOf(const EngineContext& context, VxPoint velocity);

// After a flick has changed the page, animates the new page sliding in and the old one sliding out. Returns
// false if there is no animation.
bool AnimatePageChange(EngineContext& context, const EngineMessage& message, const VxRect& oldPlace);

}  // namespace kx

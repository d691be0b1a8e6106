// Carries out one message of the queue: at once, or by starting a job or a page task for it. What concerns
// the view is done in dispatch.cpp, editing in edit_dispatch.cpp.
#pragma once

#include "engine/api/state/message_queue.h"

namespace kx {

void DispatchEngineMessage(const EngineMessage& message);

// The same, with its errors and whatever ends it kept from the messages behind it.
void DispatchAlone(const EngineMessage& message);

}  // namespace kx

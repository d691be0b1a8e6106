// Executes one message of the queue: immediately, or by starting a job or a page task. View requests are in
// dispatch.cpp, editing requests in edit_dispatch.cpp.
#pragma once

#include "engine/api/state/message_queue.h"

namespace kx {

void DispatchEngineMessage(const EngineMessage& message);

// The same, but catches errors and cancellation, so that the following messages are not affected.
void DispatchAlone(const EngineMessage& message);

}  // namespace kx

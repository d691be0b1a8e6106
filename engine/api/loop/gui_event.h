// The entry point for all requests of the app.
#pragma once

#include <functional>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/gui_event_record.h"

namespace kx {

// Returns a RequestAnswer. The results of the request are sent through the dispatcher, now or at one of the
// app's next timer ticks. Never throws.
int32_t VxSetGUIEvent(const GuiEventRecord& event, Dispatcher dispatcher) noexcept;

// For another call of the app while IsAppAnswering: does it when the running request or query has ended.
void DoOnceAnswered(std::function<void()> call, Dispatcher dispatcher);
// Does what had to wait and can be done now. For ticks that are no request. False if that is nothing.
bool TakeHeldRequests();

}  // namespace kx

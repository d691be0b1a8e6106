// The one entrance through which the app drives the engine.
#pragma once

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/gui_event_record.h"

namespace kx {

// Answers a RequestAnswer. What comes of the request is reported through the dispatcher, now or at one of the
// app's next timer ticks. Never throws.
int32_t VxSetGUIEvent(const GuiEventRecord& event, Dispatcher dispatcher) noexcept;

}  // namespace kx

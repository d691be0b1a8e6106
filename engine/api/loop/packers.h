// Converts a request of the app to a message, and queues it. This is sufficient for most requests; the others
// are handled in gui_event.cpp or depend on the state of the view (actions_view.h).
#pragma once

#include "engine/api/loop/gui_event.h"

namespace kx {

// Returns kRequestNotApplicable for an unknown code, or if the record has the wrong type.
int32_t PackEvent(const GuiEventRecord& event, Dispatcher dispatcher);

}  // namespace kx

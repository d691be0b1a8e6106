// Turns a request of the app into a message of the engine's queue. Most requests need no more than this; the
// others are handled in gui_event.cpp or look at the view first (actions_view.h).
#pragma once

#include "engine/api/loop/gui_event.h"

namespace kx {

// kRequestNotApplicable for a code that is no request, and for a record that belongs to another one.
int32_t PackEvent(const GuiEventRecord& event, Dispatcher dispatcher);

}  // namespace kx

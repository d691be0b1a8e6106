// Handles the ticks of the app's timer: runs the tasks, and if there are none, starts further work for the
// view. Stops the timer if nothing is left to do.
#pragma once

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/request_outcome.h"

namespace kx {

RequestOutcome HandleTimer(const TimerEvent& timer, Dispatcher dispatcher);

}  // namespace kx

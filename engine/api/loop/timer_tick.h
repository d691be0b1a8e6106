// What the engine does at each tick of the app's timer: it lets the tasks run, and when none is left it looks
// for what else the view needs. With nothing left to do it has the timer stopped.
#pragma once

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/request_outcome.h"

namespace kx {

RequestOutcome HandleTimer(const TimerEvent& timer, Dispatcher dispatcher);

}  // namespace kx

// What the engine does at each tick of the app's timer: it lets the tasks run, and when none is left it looks
// for what else the view needs. With nothing left to do it has the timer stopped.
#pragma once

#include "engine/api/events_view.h"
#include "engine/api/results.h"

namespace kx {

// The answer to the app, and whether a message now waits in the queue.
struct Handled {
    int32_t answer = 1;
    bool posted = false;
};

Handled HandleTimer(const TimerEvent& timer, Dispatcher dispatcher);

}  // namespace kx

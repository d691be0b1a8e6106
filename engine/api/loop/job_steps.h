// The steps of a job, which run on its own stack (jobs.h): the work for the message, the notification of the
// app, and the update of the view.
#pragma once

#include "engine/api/state/message_queue.h"

namespace kx {

// Whether this record of a search is for "Replace all".
bool ReplacesAll(const AnyRecord& search);

// Does the work and notifies the app. Returns true if the view must be updated.
bool RunEngineJob(const EngineMessage& message);

// Updates and shows the view, if there is a screen. Calls `onShown` when it is on the screen for the first
// time, and then prepares the pages near it.
void ShowJobResult(const EngineMessage& message, void (*onShown)());

}  // namespace kx

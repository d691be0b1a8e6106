// The steps of a job, which run on the job's own stack (jobs.h): the work that the message asks for, what the
// app is notified of it, and the view afterwards.
#pragma once

#include "engine/api/state/message_queue.h"

namespace kx {

// Does the work and notifies the app. True when the view has to follow.
bool RunEngineJob(const EngineMessage& message);

// Brings the view up to date and shows it. `onShown` is called when it is on the screen for the first time;
// then the pages near it are made ready too.
void ShowJobResult(const EngineMessage& message, void (*onShown)());

}  // namespace kx

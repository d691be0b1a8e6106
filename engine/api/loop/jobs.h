// Long work: opening, saving, printing, searching, and drawing that needs a page to be read first. One job
// runs at a time, as a task, and a new one ends the last; beside it one task can read further pages. Short
// requests are done by the message pump, or at once.
#pragma once

#include <cstdint>

#include "engine/api/state/message_queue.h"
#include "engine/viewer/view/job_control.h"

namespace kx {

// Starts the message's job. False when none may start now: then nothing has changed.
bool StartEngineTask(const EngineMessage& message);

// Works off the queue in a task.
void StartMessagePump();

// Both do nothing while a page task runs. Page 0 asks for whatever step is due.
void StartPageLoader(const EngineMessage& message);
void StartPageStep(const EngineMessage& message);

// Waits until the job, or the page task, has ended. For messages that need what it makes.
void WaitForJob();
void WaitForPageTask();

// A page takes long to draw, and the app wants to see how far it is.
bool IsUnfinishedViewWanted();

}  // namespace kx

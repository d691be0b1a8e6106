// Long work: opening, saving, printing, searching, and drawing that needs a page to be read first. Only one
// job runs at a time, as a task, and a new one cancels the last; in parallel one task can load further pages.
// Short requests are executed by the message pump, or immediately.
#pragma once

#include <cstdint>

#include "engine/api/state/message_queue.h"
#include "engine/viewer/view/job_control.h"

namespace kx {

// Starts the job for a message. Returns false, and changes nothing, if no job may start now.
bool StartEngineTask(const EngineMessage& message);

// Executes the message queue in a task.
void StartMessagePump();

// Both do nothing while a page task runs. Page 0 means any background step that is due.
void StartPageLoader(const EngineMessage& message);
void StartPageStep(const EngineMessage& message);

// Wait until the job or the page task has ended, for messages that need its result.
void WaitForJob();
void WaitForPageTask();

// Whether "Replace all" runs, or is about to. It is done as a whole: nothing else changes the document or
// cancels the job meanwhile.
bool IsReplacingAll();
// On the main task: returns when the queue and the job are done.
void FinishWork();

// Whether the app wants to show a partly drawn page, and the current one takes long.
bool IsUnfinishedViewWanted();

}  // namespace kx

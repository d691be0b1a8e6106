// Start and end of the engine and of its document. All functions must be called on the main task.
#pragma once

#include <cstdint>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/state/status.h"
#include "engine/viewer/view/job_control.h"

namespace kx {

// Initialises the engine for the app. Returns kRequestNotInitialised if it is already initialised, if there
// is less than 1 MiB of memory, or if the screen is smaller than 10 by 10 pixels. The app is notified in any
// case.
int32_t InitEngineWorker(const InitialiseEvent& settings, Dispatcher dispatcher);

// Initialises the engine for a call on a closed note, without notifying the app. The next request terminates
// it. The size is that of the requested picture, if any.
void InitEngineForContainer(bool isPreview, int32_t width, int32_t height);

// Whether a request from this channel has initialised the engine.
bool IsEngineOf(Dispatcher channel);

// Closes the document and frees all resources.
void TerminateEngine();

// Cancels all work on the open document and closes it. Does nothing if there is none.
void ResetDocumentInstance();

// ---- Cancelling work

// Cancels all work, except loading a document that is not complete yet. Queued edits are still executed.
void EndOtherWork();
// Removes the queued messages, except edits.
void PurgeViewMessages();
void CancelRunningJob();
// Cancels a running search and removes its marks from the document.
void StopSearch();

}  // namespace kx

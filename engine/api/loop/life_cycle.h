// The life of the engine and of its document. Everything here runs on the main task.
#pragma once

#include <cstdint>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/state/status.h"
#include "engine/viewer/view/job_control.h"

namespace kx {

// Start-up for the app. Refused, with kRequestNotInitialised, when it is done already, with less than 1 MiB
// of memory and for a screen of less than 10 by 10 pixels; the app is notified either way.
int32_t InitEngineWorker(const InitialiseEvent& settings, Dispatcher dispatcher);

// Start-up for a call on a closed note, without a word to the app. The next request ends it. The size is that
// of the picture that is wanted, if any.
void InitEngineForContainer(bool isPreview, int32_t width, int32_t height);

// Closes the document and gives back everything.
void TerminateEngine();

// Ends all work on the open document and closes it. Does no harm when there is none.
void ResetDocumentInstance();

// ---- Ending work that runs

// Ends all work but the reading of a document that is not complete yet.
void EndOtherWork();
void CancelRunningJob();
// Ends a running search and takes its marks off the document.
void StopSearch();

}  // namespace kx

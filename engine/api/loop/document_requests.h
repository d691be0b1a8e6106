// The requests that need exclusive use of the engine: open, save and print. Each cancels running work and
// queues one message, which starts a job.
#pragma once

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/request_outcome.h"

namespace kx {

// These four return a RequestAnswer.
int32_t PostOpenMessage(const OpenEvent& event, Dispatcher dispatcher);
int32_t PostOpenExMessage(const OpenWithPasswordEvent& event, Dispatcher dispatcher);
int32_t SaveWorker(const SaveEvent& event, Dispatcher dispatcher);
int32_t PrintWorker(const PrintEvent& event, Dispatcher dispatcher);
// The same, but returns 0 for an empty path.
int32_t OpenForInsertWorker(const NewDocumentEvent& event, Dispatcher dispatcher);

// Queues the last save again if it had to wait for other work.
RequestOutcome RepeatSave();
bool IsSavingTemporaryCopy();
// Before the document closes: returns when everything that the app wanted to have saved is written, also what
// has not begun yet.
void FinishSaves();
// Closes the document after that.
void EndDocument();
// When the document closes.
void ForgetLastSave();

}  // namespace kx

// The requests that need the engine to themselves: open, save and print. Each ends what runs and queues one
// message, from which a job starts.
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
// The same; 0 for an empty path.
int32_t OpenForInsertWorker(const NewDocumentEvent& event, Dispatcher dispatcher);

// Queues the last save again, which something that ran has held up.
RequestOutcome RepeatSave();

}  // namespace kx

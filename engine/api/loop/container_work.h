// Work on files that are not the open document: the lock, properties and images of a note, and previews. Each
// starts its own engine (InitEngineForContainer), and Globals().containerOperation is set until the work has
// ended. The exported functions (exports/note_files.h) have checked the call and converted its paths to
// forward slashes.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/note_info.h"

namespace kx {

struct NoteImageRequest;

// Ends the engine that was started for this work, with everything it still runs. Its timer notices at the
// next tick.
void EndContainerWork();

// ---- Synchronous work. The results are those of the exported functions.

int32_t CheckNoteLock(const std::string& path, const std::string& password);
int32_t SetNoteLock(const std::string& path, const std::string& password, const std::string& newPassword,
                    Dispatcher dispatcher);
int32_t ReadNoteProperties(const std::string& path, VxNoteProperties& properties);

// ---- Asynchronous work at the ticks of the channel's timer, which these functions ask the app to start

// Returns false if the request could not be queued.
bool StartNoteImageWork(const NoteImageRequest& request, Dispatcher dispatcher);
void StartPreview(const VxPreviewRequest& request, Dispatcher dispatcher);
// Executes the message that StartNoteImageWork has queued.
void DoNoteImageWork(const NoteImageRequest& request, Dispatcher dispatcher);
// Runs the work for one time slice. At the end of the work it stops the timer, terminates the engine and
// notifies the app.
void StepContainerWork(Dispatcher dispatcher);

}  // namespace kx

// Work on files that are not the open document: the lock, properties and images of a note, and previews. For
// each the engine is started by itself (InitEngineForContainer), with Globals().containerOperation set until
// the work has ended. The exported functions (exports/note_files.h) have admitted the call, and its paths
// have forward slashes.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/note_info.h"

namespace kx {

struct NoteImageRequest;

// ---- Done when they return. The answers are those of the exported functions.

int32_t CheckNoteLock(const std::string& path, const std::string& password);
int32_t SetNoteLock(const std::string& path, const std::string& password, const std::string& newPassword,
                    Dispatcher dispatcher);
int32_t ReadNoteProperties(const std::string& path, VxNoteProperties& properties);

// ---- Done at the ticks of the channel's timer, which these ask the app to start

// False when the request could not be queued.
bool StartNoteImageWork(const NoteImageRequest& request, Dispatcher dispatcher);
void StartPreview(const VxPreviewRequest& request, Dispatcher dispatcher);
// Carries out the message that StartNoteImageWork has queued.
void DoNoteImageWork(const NoteImageRequest& request, Dispatcher dispatcher);
// Runs the work for one slice. When nothing is left it stops the timer, ends the engine and reports that.
void StepContainerWork(Dispatcher dispatcher);

}  // namespace kx

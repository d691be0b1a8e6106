// The exported functions for files that are not the open document. They run on an engine of their own, so all
// are refused once the app has initialised the engine; and those that go on at the ticks of a timer are
// refused while such work is going on.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/note_info.h"

namespace kx {

// ---- Lock and properties. They answer kRequestNotInitialised when refused, 0 for an empty path, and -3 for
// a file that is neither .tvk nor .docx.

// 1 when the note is locked with this password, -22 with another, 0 when it is not locked or cannot be read.
int32_t VxCheckTVKLock(const std::string& path, const std::string& password) noexcept;
// An empty new password unlocks. 1 when that is done, -22 for a wrong password; else the note stays as it
// was.
int32_t VxSetTVKLock(const std::string& path, const std::string& password, const std::string& newPassword,
                     Dispatcher dispatcher) noexcept;
// 1 when they were read; -5 when the package cannot be, which then counts as locked.
int32_t VxGetTVKProperty(const std::string& path, VxNoteProperties& properties) noexcept;

// ---- Cover, capture and thumbnails (the bits of NoteImageRequest). 1 when the work has begun, 0 when it is
// refused, -1 when it cannot begin.

int32_t VxGetTVKImageEx(uint16_t images, const std::string& path, Dispatcher dispatcher) noexcept;
int32_t VxSetTVKImageEx(uint16_t image, const std::string& path, const std::string& picturePath,
                        uint16_t number, Dispatcher dispatcher) noexcept;

// ---- Previews

// While other such work is going on this does nothing; any other refusal is reported as the preview's end.
void VxSetPreviewEvent(const VxPreviewRequest& request, Dispatcher dispatcher) noexcept;
// Both serve the images of a note too.
void VxPreviewTimerCB(Dispatcher dispatcher) noexcept;
void VxExitPreview() noexcept;

}  // namespace kx

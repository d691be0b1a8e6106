// The exported functions for files that are not the open document. They start the engine themselves, so all
// are refused once the app has initialised it. Those that continue at the ticks of a timer are also refused
// while other work of this kind is running.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/note_info.h"

namespace kx {

// ---- Lock and properties. They return kRequestNotInitialised if refused, 0 for an empty path, and -3 for a
// file that is neither .tvk nor .docx.

// Returns 1 if the note is locked with this password, -22 if with another one, 0 if it is not locked or
// cannot be read.
int32_t VxCheckTVKLock(const std::string& path, const std::string& password) noexcept;
// An empty new password removes the lock. Returns 1 on success, -22 for a wrong password; on failure the note
// is unchanged.
int32_t VxSetTVKLock(const std::string& path, const std::string& password, const std::string& newPassword,
                     Dispatcher dispatcher) noexcept;
// Returns 1 on success, or -5 if the package cannot be read; then it is reported as locked.
int32_t VxGetTVKProperty(const std::string& path, VxNoteProperties& properties) noexcept;

// ---- Cover, capture and thumbnails (the bits of NoteImageRequest). They return 1 if the work has started, 0
// if it is refused, -1 if it cannot start.

int32_t VxGetTVKImageEx(uint16_t images, const std::string& path, Dispatcher dispatcher) noexcept;
int32_t VxSetTVKImageEx(uint16_t image, const std::string& path, const std::string& picturePath,
                        uint16_t number, Dispatcher dispatcher) noexcept;

// ---- Previews

// Does nothing while other work of this kind is running; any other refusal is reported as a failure, and as
// the end of the preview.
void VxSetPreviewEvent(const VxPreviewRequest& request, Dispatcher dispatcher) noexcept;
// Both are also used for the images of a note.
void VxPreviewTimerCB(Dispatcher dispatcher) noexcept;
void VxExitPreview() noexcept;

}  // namespace kx

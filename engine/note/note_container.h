// Reads and changes the lock, the properties and the images of a note that is not open. These functions work
// on the zip package directly. Nothing is unpacked to the disk, and a changed note is written completely
// before it replaces the old one.
//
// Each throws EngineError for a package that cannot be read or written, with kErrorPasswordNeeded when it is
// encrypted with another password.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>

#include "engine/api/protocol/note_info.h"

namespace kx::note {

enum class LockCheck { unlocked, rightPassword, wrongPassword };
LockCheck CheckLock(const std::string& path, const std::string& password);

// An empty new password unlocks the note. Throws kErrorWrongPassword. Returns false for a note without a
// password element.
bool ChangeLock(const std::string& path, const std::string& password, const std::string& newPassword);

// The cover's number is set even if the rest cannot be read.
void ReadProperties(const std::string& path, VxNoteProperties& properties);

enum ImageKind : uint16_t { kCover = 1, kCapture = 2, kThumbnail = 4 };
struct NoteImage {
    ImageKind kind = kCover;
    int32_t number = 0;  // of a cover or thumbnail
};

// As "tavlo/media/tvk_coverimage_002.png"; the extension is that of the file.
std::string ImagePartName(NoteImage image, const std::string& file);
std::optional<NoteImage> ImageOfPart(std::string_view name);

// Calls `visit` with the encoded file of each image of these kinds. Damaged ones are left out, and all of a
// locked note.
void ForEachImage(const std::string& path, uint16_t kinds,
                  const std::function<void(NoteImage, std::span<const uint8_t>)>& visit);
// Replaces the cover, the capture, or the thumbnail with this number.
void ReplaceImage(const std::string& path, NoteImage image, const std::string& file);

}  // namespace kx::note

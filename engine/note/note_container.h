// What the app does with a note that is not open: its lock, its properties and its images. All work on the
// zip package itself. Nothing is unpacked to the disk, and a note is replaced only by a whole new one.
//
// Each throws EngineError for a package that cannot be read or written; kErrorPasswordNeeded when it is
// enciphered with another password.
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

// An empty new password unlocks. Throws kErrorWrongPassword. False for a note without a password element.
bool ChangeLock(const std::string& path, const std::string& password, const std::string& newPassword);

// The cover's number is set also where the rest cannot be read.
void ReadProperties(const std::string& path, VxNoteProperties& properties);

enum ImageKind : uint16_t { kCover = 1, kCapture = 2, kThumbnail = 4 };
struct NoteImage {
    ImageKind kind = kCover;
    int32_t number = 0;  // of a cover or thumbnail
};

// As "tavlo/media/tvk_coverimage_002.png"; the extension is that of the file.
std::string ImagePartName(NoteImage image, const std::string& file);
std::optional<NoteImage> ImageOfPart(std::string_view name);

// Those of these kinds, encoded.
void ForEachImage(const std::string& path, uint16_t kinds,
                  const std::function<void(NoteImage, std::span<const uint8_t>)>& visit);
// In place of the cover, the capture, or the thumbnail of this number.
void ReplaceImage(const std::string& path, NoteImage image, const std::string& file);

}  // namespace kx::note

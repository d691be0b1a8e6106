// Reads and replaces the images in a note's file that the app shows in its lists of notes. The note is not
// open, and the engine may have been started only for this (InitEngineForContainer).
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/dispatcher.h"

namespace kx {

struct NoteImageRequest {
    static constexpr uint16_t kCover = 1, kCapture = 2, kThumbnail = 4;

    std::string note;
    uint16_t images = 0;  // which to read, one or several; which one to replace
    bool replace = false;
    std::string picture;  // the file that replaces the image
    int32_t number = 0;   // of the cover or thumbnail that is replaced
};
// Sends each image to the app, or replaces one. Returns the result for the app: 1 (replaced) or 2 (read) in
// the high half, the kinds of images in the low one; 0 for a request without images. Throws EngineError when
// the note cannot be read or written; the note is then unchanged.
int32_t TvkNoteImageWorker(const NoteImageRequest& request, Dispatcher dispatcher);

}  // namespace kx

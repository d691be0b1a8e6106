// The pictures in a note's file by which the app shows the note in its lists. The note is not open, and the
// engine may run for this alone (InitEngineForContainer).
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
    std::string picture;  // the file that takes the image's place
    int32_t number = 0;   // of the cover or thumbnail that is replaced
};
// Sends each image, or replaces one. Answers what the app is given at the end: 1 (replaced) or 2 (read) in
// the high half, the images in the low one; 0 for a request that names nothing. Throws EngineError when the
// note cannot be read or written; it then stays as it was.
int32_t TvkNoteImageWorker(const NoteImageRequest& request, Dispatcher dispatcher);

}  // namespace kx

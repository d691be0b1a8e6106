// Creates a note from pictures: each page shows one of them.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "engine/api/protocol/dispatcher.h"

namespace kx {

struct NotePageImage {
    std::string picture;    // the path of a JPEG file
    std::string thumbnail;  // likewise; empty for none
    int32_t width = 0;      // of the picture, in pixels
    int32_t height = 0;
    int32_t dpi = 96;  // with which these make the size of the page
};

// Writes the note, replacing any file at this path, which must end in ".tvk". `dispatcher` is that of the
// import job.
bool TvkPageImagePackageSave(const std::string& path, std::span<const NotePageImage> pages,
                             Dispatcher dispatcher);

}  // namespace kx

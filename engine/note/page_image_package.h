// A note that is made of pictures: each of its pages shows one.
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
};

// Writes the note in place of the file at this path, which must end in ".tvk". The dispatcher belongs to the
// import that asks for it.
bool TvkPageImagePackageSave(const std::string& path, std::span<const NotePageImage> pages,
                             Dispatcher dispatcher);

}  // namespace kx

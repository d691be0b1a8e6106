// Reads a picture file without decoding it, to store it in a document.
#pragma once

#include <string>

#include "engine/image/bitmap/image_source.h"

namespace kx {

// Returns no bytes if the file cannot be read, or if there is no memory for it.
SharedBytes ReadPictureFile(const std::string& path);

}  // namespace kx

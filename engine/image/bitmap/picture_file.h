// A picture file as it is on the disk, for a document to keep.
#pragma once

#include <string>

#include "engine/image/bitmap/image_source.h"

namespace kx {

// Empty when the file cannot be read, or there is no memory for it.
SharedBytes ReadPictureFile(const std::string& path);

}  // namespace kx

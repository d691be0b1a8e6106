// Saves screenshots as files.
#pragma once

#include <cstdint>
#include <string>

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;

// Saves the whole screen as a JPEG file, and returns its size in `width` and `height`. Returns false if there
// is no picture or the file cannot be written.
bool SaveScreenCapture(const EngineContext& context, const std::string& path, int32_t& width,
                       int32_t& height);
// Saves a part of the screen, excluding the right and bottom edges. Formats are those of
// EngineBitmap::saveToFile.
bool SaveScreenCaptureRect(const EngineContext& context, const std::string& path, int32_t format,
                           const VxRect& part);

}  // namespace kx

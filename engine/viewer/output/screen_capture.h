// Pictures of the screen as files.
#pragma once

#include <cstdint>
#include <string>

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;

// All of it, as a JPEG file. Its size is answered. False when there is no picture or the file cannot be
// written.
bool SaveScreenCapture(const EngineContext& context, const std::string& path, int32_t& width,
                       int32_t& height);
// A part of it, which ends before its right and bottom. Formats are those of EngineBitmap::saveToFile.
bool SaveScreenCaptureRect(const EngineContext& context, const std::string& path, int32_t format,
                           const VxRect& part);

}  // namespace kx

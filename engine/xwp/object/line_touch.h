// Touches of drawings that consist of lines, and have no inside for a finger.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;

// A line, or a stroke of a pen as office files keep it: a shape with an open outline, without a fill or text.
bool isLineOrStroke(const CFrame& frame);
// Whether the point, on the frame's page, is so near to the lines of the drawing, in twips. For these, and
// for the strokes of notes; every other frame is as near as its box.
bool isNearDrawing(const CFrame& frame, VxPoint point, int32_t reach);

}  // namespace kx

// Frames that hang in a line: where it puts them, and how much room they need.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// Where a floating frame goes that hangs in this line: its offsets from the anchor's origin (frame/anchor.h),
// kept inside of the page or cell.
VxRect computeAnchoredFrameRect(const CFrame& frame, CLine& line);

// How far the objects of the last lines reach below this one, and how far those of this line above it; 0 for
// not at all.
int32_t getObjectsBottom(const CWpDocument& document, const CLine& line);
int32_t getObjectRise(const CWpDocument& document, const CLine& line);

}  // namespace kx

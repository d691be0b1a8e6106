// The shadow and the frame of a page that is smaller than the screen, as the app's settings want them.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class EngineBitmap;

// The page ends before its right and bottom. The shadow lies around it, the frame on its edges; at the top
// the line is the page's second.
void DrawPageShadow(EngineBitmap& screen, const VxRect& page);

}  // namespace kx

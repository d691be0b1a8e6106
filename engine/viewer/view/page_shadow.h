// Draws the shadow and the frame of a page that is smaller than the screen, according to the app's settings.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class EngineBitmap;

// `page` excludes its right and bottom edges. The shadow is outside the page, the frame on its edge pixels;
// at the top it is on the second row.
void DrawPageShadow(EngineBitmap& screen, const VxRect& page);

}  // namespace kx

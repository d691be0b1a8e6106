// Paints pages. Every picture of a page comes from here: the tiles of the view, thumbnails, prints.
#pragma once

#include "engine/viewer/page_view.h"

namespace kx {

class EngineBitmap;

// The part of the page that begins at view.scroll, as large as the bitmap, at the view's zoom and rotation.
// The bitmap has its background already. Notes in the page where its text stands now. May yield.
void PaintPageContent(const PageView& view, EngineBitmap& bitmap);

}  // namespace kx

// Paints pages: for the tiles of the view, thumbnails and printing.
#pragma once

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

class EngineBitmap;
class MemoPage;

// Paints the part of the page that begins at view.scroll and is as large as the bitmap, at the view's zoom.
// The bitmap must have its background already, and is finally rotated like the view. Stores the positions of
// the characters in the page. May yield.
void PaintPageContent(const PageView& view, EngineBitmap& bitmap);
// Paints the table of a spreadsheet that is shown as a page, over this part of the unrotated view. Does
// nothing for other pages.
void PaintCanvasMainItem(const PageView& view, EngineBitmap& screen, const VxRect& part);

}  // namespace kx

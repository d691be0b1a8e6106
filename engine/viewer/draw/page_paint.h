// Paints pages. Every picture of a page comes from here: the tiles of the view, thumbnails, prints.
#pragma once

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

class EngineBitmap;
class MemoPage;

// The part of the page that begins at view.scroll, as large as the bitmap, at the view's zoom. The bitmap has
// its background already, and is turned as the view is at the end. Notes in the page where its text is
// now. May yield.
void PaintPageContent(const PageView& view, EngineBitmap& bitmap);
// The table of a spreadsheet that is shown as a page, over this part of the unturned view. Other pages have
// none.
void PaintCanvasMainItem(const PageView& view, EngineBitmap& screen, const VxRect& part);

// Puts the charts and pictures of a sheet's page into reading order: from top to bottom, then from left to
// right. All other items keep their places.
void SortCanvasShapes(MemoPage& page);

}  // namespace kx

// Questions about the open document that decide how it is drawn and moved. What kind of document it is is
// in PageView and in Globals().document.
#pragma once

#include <cstdint>

#include "engine/viewer/view/page_view.h"

namespace kx {

// The document is one page of cells, which scrolls cell by cell (PageView::grid).
bool IsSingleCanvasView(const PageView& view);
// The cells are those of a spreadsheet.
bool IsSheetPageView(const PageView& view);
// They all have one size.
bool IsUniformGridDocument(const PageView& view);
// Whether this view shows the thumbnails of pages until the pages are drawn.
bool ThumbnailsInUse(const PageView& view);
// The items of the page, and of the template under it, are drawn over a picture of the page.
bool IsOverlayItemDocumentType(DocumentType type);

// Text that is laid out for the screen's width in place of its own pages.
bool IsTextToScreen();

// In twips: of the current page, or of the canvas that the document is. What the page is expected to have
// while it is not read.
PageSize CurrentPageSize(const PageView& view);

// When the page shown has grown, the view scrolls so that its middle stays where it is.
void CentreScrollOnGrowth(PageView& view, VxPoint oldSize, VxPoint newSize);

}  // namespace kx

// Properties of the open document that determine how it is drawn and scrolled. Its kind is in PageView and in
// Globals().document.
#pragma once

#include <cstdint>

#include "engine/viewer/view/page_view.h"

namespace kx {

// Whether the document is one page of cells, which scrolls cell by cell (PageView::grid).
bool IsSingleCanvasView(const PageView& view);
// Whether these are the cells of a spreadsheet.
bool IsSheetPageView(const PageView& view);
// Whether all pages have the same size.
bool IsUniformGridDocument(const PageView& view);
// Whether this view shows the thumbnails of pages until the pages are drawn.
bool ThumbnailsInUse(const PageView& view);
// Whether the items of the page and of its template are drawn over a picture of the page.
bool IsOverlayItemDocumentType(DocumentType type);

// Whether text is laid out for the width of the screen instead of pages.
bool IsTextToScreen();

// The size of the current page, or of a document that is one canvas, in twips. The expected size if the page
// is not loaded.
PageSize CurrentPageSize(const PageView& view);

// Scrolls the view after the page has grown, so that its centre stays in place.
void CentreScrollOnGrowth(PageView& view, VxPoint oldSize, VxPoint newSize);

}  // namespace kx

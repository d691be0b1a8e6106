/*
 * Derives yes-or-no facts about the open document from the view's flags and kind and from global
 * document state. The tests build on each other: a sheet or a uniform grid counts as a single
 * canvas, and a single canvas excludes thumbnails. PageView::kSingleBitmap overrules both routes
 * to the single canvas.
 */
#include "engine/viewer/view/doc_state.h"

#include "engine/api/state/globals.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/view_state.h"

namespace kx {

bool IsSingleCanvasView(const PageView& view) {
    return IsSheetPageView(view) || (!view.hasFlag(PageView::kSingleBitmap) && IsUniformGridDocument(view));
}

bool IsSheetPageView(const PageView& view) {
    return IsSheetCanvas() && !view.hasFlag(PageView::kSingleBitmap);
}

bool IsUniformGridDocument(const PageView& view) {
    const DocumentType type = GetDocumentType();
    return view.kind == DocumentKind::pages && !IsTextDocumentOpen() &&
           (IsWebType(type) || type == DocumentType::slideShow);
}

bool ThumbnailsInUse(const PageView& view) {
    return !IsSingleCanvasView(view) && !view.hasFlag(PageView::kSingleBitmap) &&
           view.kind != DocumentKind::text && view.kind != DocumentKind::slides;
}

bool IsOverlayItemDocumentType(DocumentType type) {
    switch (type) {
        case DocumentType::none:
        case DocumentType::doc:
        case DocumentType::plainText:
        case DocumentType::ppt:
        case DocumentType::docx:
        case DocumentType::pptx:
        case DocumentType::note:
            return true;
        default:
            return false;
    }
}

bool IsTextToScreen() { return GetFileFormat() == FileFormat::sms || IsWebDocumentInViewMode(); }

PageSize CurrentPageSize(const PageView& view) {
    // The grid must be asked first: the header of a page of cells counts cells, as GridOfPage
    // reads it, and not twips.
    if (IsSingleCanvasView(view)) return view.grid.pageSize;
    if (view.page) return {view.page->m_Header.m_nExtentX, view.page->m_Header.m_nExtentY};
    return view.expectedSize;
}

void CentreScrollOnGrowth(PageView& view, VxPoint oldSize, VxPoint newSize) {
    // If either side shrank, neither direction is scrolled. Otherwise each side that grew is
    // handled alone: a width going from 300 to 500 lowers scroll.x by 100 plus shift.x.
    if (newSize.x < oldSize.x || newSize.y < oldSize.y) return;
    const VxPoint shift = ShadowShift();
    if (newSize.x > oldSize.x) view.scroll.x -= (newSize.x - oldSize.x) / 2 + shift.x;
    if (newSize.y > oldSize.y) view.scroll.y -= (newSize.y - oldSize.y) / 2 + shift.y;
}

}  // namespace kx

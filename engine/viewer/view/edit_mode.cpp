/*
 * Moves a document between whole pages, page bitmap, reflow view and editor by rewriting the
 * flags, kind, zoom and scroll of the context. The reflow view is kTextFit with kSingleBitmap, and
 * the page bitmap is kSingleBitmap alone; kUserOption is masked out of these tests and survives
 * each switch. Both toggles share one saved view, written on leaving whole pages and read back by
 * RestoreView. Marks are cleared before a toggle changes the flags, and cached pictures are
 * dropped after it.
 */
#include "engine/viewer/view/edit_mode.h"

#include <algorithm>
#include <optional>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/task/task.h"
#include "engine/viewer/find/find_pages.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/open/page_store.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/reflow/reflow_page.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/page_preparation.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/view_buffers.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

bool HasEditor(EngineKind kind) {
    switch (kind) {
        case EngineKind::text:
        case EngineKind::ppt:
        case EngineKind::pptx:
        case EngineKind::reflow:
        case EngineKind::textFit:
            return true;
        default:
            return false;
    }
}

bool IsTextFitOn(const EngineContext& context) {
    return (context.viewFlags & ~PageView::kUserOption) == (PageView::kTextFit | PageView::kSingleBitmap);
}

// The pictures that the view has of its pages show neither a new layout nor new text, and a touched word is
// elsewhere.
void ForgetPictures(EngineContext& context) {
    context.selection = {};
    context.layout->clearTiles();
    if (context.tiles) context.tiles->clear();
}

// Restores the saved flags, but keeps the user's current option.
void RestoreViewFlags(EngineContext& context) {
    const uint16_t option = context.viewFlags & PageView::kUserOption;
    context.viewFlags = (context.saved.viewFlags & ~PageView::kUserOption) | option;
}

// A page that was laid out for the screen has another size, so it is read again.
void RestoreView(EngineContext& context) {
    // This comes first, while flags, zoom and scroll still describe the layout that is being left.
    NoteTopLine(context);
    RestoreViewFlags(context);
    context.scroll = context.saved.scroll;
    context.zoom = context.saved.zoom;
    // A strip keeps its current page here, and so does a page that was not reflowed; for these,
    // restoring the flags, scroll and zoom is enough.
    if (context.isContinuous() || !WasReflowed(context)) return;
    ReleaseCurrentPage(context);
    UpdateCurrentPageSize(context);
}

void SaveView(EngineContext& context) { context.saved = {context.viewFlags, context.zoom, context.scroll}; }

bool IsPageBitmapOn(const EngineContext& context) {
    return (context.viewFlags & ~PageView::kUserOption) == PageView::kSingleBitmap;
}

bool EnterEditMode(EngineContext& context) {
    // Nothing has been changed yet when this returns false, so a refused switch leaves the view as
    // it was.
    if (context.isEdited() || !HasEditor(context.engineKind)) return false;
    if (IsTextFitOn(context)) {
        ToggleTextFitMode(context);
        const NoYield noYield;
        PrepareCurrentPage(context);  // the editor begins at the line that was read
    }
    context.rotation = 0;
    // From the page bitmap this brings back the flags of the whole-page view. After the reflow
    // view they are already restored, and only the option is carried over.
    RestoreViewFlags(context);
    context.saved.viewFlags = context.viewFlags;
    const bool isSlides = context.engineKind == EngineKind::ppt || context.engineKind == EngineKind::pptx;
    context.kind = isSlides ? DocumentKind::slides : DocumentKind::text;
    ReleaseCurrentPage(context);
    EnterXwpView(context);
    return true;
}

// Discards all cached pages, because editing may have changed them.
void ForgetPages(EngineContext& context) {
    // The order matters: the list is emptied, then grown to the count that the reader reports now,
    // and only then is the global page count taken from it.
    context.pages.clear();
    context.pages.grow(context.reader->pageCount());
    Globals().document.pageCount = context.pages.count();
    ForgetPictures(context);
}

// Returns to whole pages from the editor or the reflow view.
bool LeaveEditMode(EngineContext& context) {
    if (!context.isEdited() && !IsTextFitOn(context)) return false;
    const bool wasEdited = context.isEdited();
    // Has to be asked before the editor is left, because the kind, the pages and the page size
    // change below.
    const bool wasFitted = wasEdited && IsZoomFitted(context);
    if (wasEdited) {
        LeaveXwpView(context);
        context.kind = DocumentKind::pages;
        ForgetPages(context);
        if (context.isContinuous())  // the user may have deleted all other pages
            context.layout->reset(context.currentPage, CanShowContinuousLayout() ? 1 : 0);
    }
    // Also possible after editing, since RefreshEditMode turns the reflow view on without leaving
    // the editor.
    if (IsTextFitOn(context))
        ToggleTextFitMode(context);
    else
        ClearFittedCopy(context);
    UpdateCurrentPageSize(context);
    if (wasFitted) {
        // The fit is computed for the page size updated above. The exchange stores it and hands
        // back the old zoom, which AtZoom needs to carry the scroll position over.
        const int32_t before = std::exchange(context.zoom, ComputeFitZoom(context, FitMode::width));
        context.scroll = AtZoom(context.scroll, before, context.zoom);
    }
    if (wasEdited) ApplySlideLayoutMode(context);
    return true;
}

bool RefreshEditMode(EngineContext& context) {
    if (context.isEdited()) {
        RefreshXwpView(context);
        ForgetPages(context);
    }
    // Toggled only when it is off, so that repeated refreshes keep the reflow view instead of
    // switching it off again.
    if (!IsTextFitOn(context)) ToggleTextFitMode(context);
    return true;
}

}  // namespace

bool SwitchEditMode(EngineContext& context, EventCode mode) {
    switch (mode) {
        case EventCode::editMode:
        case EventCode::webLayout:
            return EnterEditMode(context);
        case EventCode::viewMode:
            return LeaveEditMode(context);
        case EventCode::refreshMode:
            return RefreshEditMode(context);
        default:
            // Other event codes change nothing and still count as success.
            return true;
    }
}

// ---- Text laid out for the screen

bool IsTextFitAllowed(const EngineContext& context) {
    return !IsWebType(GetDocumentType()) || XwpAllowsTextFit(context);
}

void ToggleTextFitMode(EngineContext& context) {
    if (context.engineKind == EngineKind::picture || context.engineKind == EngineKind::reflow) return;
    // Runs even if the reflow view turns out not to be allowed, so a refused toggle still ends the
    // search and drops the cached pictures.
    ResetViewState(context);
    if (context.hasFlag(PageView::kTextFit)) {
        RestoreView(context);
    } else if (IsTextFitAllowed(context)) {
        const uint16_t option = context.viewFlags & PageView::kUserOption;
        // Coming from the page bitmap, the saved view already describes the whole pages. Saving
        // again would overwrite it, and leaving the reflow view would then lead back to the
        // bitmap.
        if (!IsPageBitmapOn(context)) SaveView(context);
        context.viewFlags = PageView::kTextFit | PageView::kSingleBitmap | option;
        // The reflow view starts at zoom 100. The exchange sets that and yields the old zoom, from
        // which the scroll position is converted.
        context.scroll = AtZoom(context.scroll, std::exchange(context.zoom, 100), 100);
    }
    ForgetPictures(context);
}

bool LayOutForScreen(EngineContext& context) {
    const NoYield noYield;
    if (!context.page || !FitReadTextToScreen(context)) return false;
    // Taken before the page is released, because the match is found again by its place in the text
    // and the new layout puts it elsewhere.
    const std::optional<size_t> match = TextBeforeMatch(context);
    ReleaseCurrentPage(context);
    ForgetPages(context);
    // If the page cannot be prepared, the match stays unmarked, but the result is still true: the
    // old layout has been discarded by then.
    if (PrepareCurrentPage(context) && match) MarkMatchAgain(context, *match);
    return true;
}

void TogglePageBitmapMode(EngineContext& context) {
    if (context.engineKind == EngineKind::reflow || context.engineKind == EngineKind::webText) return;
    // A picture has no bitmap mode to toggle, so the request only fits it to the screen and leaves
    // flags and search untouched.
    if (context.engineKind == EngineKind::picture) {
        ZoomToFit(context, FitMode::page);
        return;
    }
    ResetViewState(context);
    if (IsPageBitmapOn(context)) {
        RestoreView(context);
    } else if (IsTextFitAllowed(context)) {
        // From the reflow view the saved state is kept, for the same reason as in
        // ToggleTextFitMode.
        if (!context.hasFlag(PageView::kTextFit)) SaveView(context);
        context.viewFlags = PageView::kSingleBitmap | (context.viewFlags & PageView::kUserOption);
    }
    // The range is computed after the flags have changed, stored globally, and applied to the zoom
    // at once.
    const auto [minimum, maximum] = Globals().zoomRange = GetZoomRange(context);
    // std::clamp needs an upper bound that is not below the lower one. With a range of 50 to 25,
    // the inner maximum makes both bounds 50 and the zoom becomes 50.
    context.zoom = std::clamp(context.zoom, minimum, std::max(minimum, maximum));
    ForgetPictures(context);
}

// ---- Marks

void ResetSearchMarks(EngineContext& context) {
    if (context.document) context.document->m_Search.reset();
}

bool ResetViewState(EngineContext& context) {
    // Done before the returns below, so the search state is idle even when the result is false.
    Status().search = {.result = SearchOutcome::noMore, .state = SearchState::idle};
    if (context.kind != DocumentKind::pages) {
        if (context.isEdited()) ResetViewSearchMarks(context);
        return true;
    }
    if (!context.document || !context.page) return false;
    ResetSearchMarks(context);
    context.document->clearMarks(*context.page);
    if (context.isContinuous()) {
        // In a strip, marks can also be on pages other than the current one, and those are held by
        // the layout.
        context.layout->forEachPage([&](int32_t, MemoPage& page) { context.document->clearMarks(page); });
    }
    return true;
}

uint32_t FilterPageFlags(const PageView& view, uint32_t available, uint32_t flags) {
    constexpr uint32_t kSideways = 2;
    constexpr uint32_t kLeftRight = 1 | 4;
    constexpr uint32_t kUpDown = 2 | 8;

    if (view.engineKind == EngineKind::picture) return flags & ~kSideways;
    if (view.engineKind == EngineKind::xls || view.engineKind == EngineKind::xlsx) return flags;
    // At 90 or 270 degrees the sideways direction of the page runs up and down the screen, so the
    // other pair of bits decides. With `available` 8 and `flags` 3, a turned page keeps 3, while
    // an upright one gets 1.
    const bool isUpright = view.rotation == 0 || view.rotation == 180;
    return available & (isUpright ? kLeftRight : kUpDown) ? flags : flags & ~kSideways;
}

}  // namespace kx

// Enters and leaves the word processor's view, and changes its layout.
#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/slides/slide_show.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/transition/transition.h"
#include "engine/viewer/view/zoom.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/object/sketches.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

constexpr int32_t kWebLayoutZoom = 100;

bool AllowsWebLayout(const CWpDocument& document) {
    return !document.m_bSlides && document.m_nTypeCode != DocumentType::note;
}

// Limits the zoom to its range and repaints everything.
void Settle(TextView& view, int32_t zoom) {
    // Pages are updated first, then the zoom range, and only then is the zoom limited, because the
    // limit uses that range.
    view.engine.updatePages();
    UpdateZoomRange(view.context);
    view.engine.setZoom(LimitZoom(view.context, zoom), true);
    // Without a painted state nothing in the bitmap can be reused, so the next repaint is
    // complete.
    view.memory.painted.reset();
    view.publishPages();
}

// Notes the zoom and the fit mode for EnterPrintLayout, which restores them. Both must be read
// before the zoom mode is set to free.
void EnterWebLayout(TextView& view) {
    finishLoading(view.document);  // a reader appends to the document's own pages
    view.memory.fittedTextBeforeWebLayout = view.engine.getZoomMode() == kFitTextWidth;
    view.memory.zoomBeforeWebLayout = view.engine.getZoom();
    view.engine.setZoomMode(kFreeZoom);
    finishEdit(view.document);
    switchPageList(view.document, TextPages::endless);
    // Only reduces the zoom: 150 becomes 100, while 80 stays 80.
    Settle(view, std::min(view.engine.getZoom(), kWebLayoutZoom));
}

// Restores the zoom from before the web layout unless the user has chosen another since. If it was
// 150, the web layout began at 100: if it is still 100, 150 comes back, but if it is now 120, 120
// stays. Without a remembered zoom, the page is fitted to the width.
void EnterPrintLayout(TextView& view) {
    // The exchange clears the remembered zoom, so it serves for one return only.
    const int32_t before = std::exchange(view.memory.zoomBeforeWebLayout, 0), zoom = view.engine.getZoom();
    const int32_t atFirst = before != 0 ? std::min(before, kWebLayoutZoom) : kWebLayoutZoom;
    // The starting zoom goes through the same limit as in Settle; otherwise a limited value would
    // look like the user's choice.
    const bool isChosen = zoom != LimitZoom(view.context, atFirst);
    finishLoading(view.document);
    finishEdit(view.document);
    // Done while the endless page is still the active list, before the switch to the document's
    // own pages.
    bringSketchesOntoPaper(view.document);
    switchPageList(view.document, TextPages::own);
    loadMorePages(view.document, 1);
    view.engine.m_nLayoutMode = LayoutMode::continuous;
    if (std::exchange(view.memory.fittedTextBeforeWebLayout, false)) view.engine.setZoomMode(kFitTextWidth);
    Settle(view, isChosen ? zoom : before != 0 ? before : ComputeFitZoom(view.context, FitMode::width));
}

// Goes on editing where the caret was, if the new pages show that text.
void ReturnToPlace(TextView& view, const TrackedPlace& place) {
    // A line has a page only once it is laid out, so this comes before the page is examined.
    view.layOutUpTo(place);
    const CPage* page = place.isValid() ? place.line->getPage() : nullptr;
    // A line can also lie on a page of a list that is not shown now. Editing there would put the
    // caret where nobody sees it.
    if (page && page->m_pOwnerList == &view.document.getActivePages()) editTextAt(view.document, place);
}

// The line is null if no page is visible or no line is found; ReturnToLine then leaves the view
// where it is.
CLocation TopOfView(const TextView& view) {
    CPageList& pages = view.document.getActivePages();
    const CPage* page = pages.getPage(view.engine.m_nFirstVisiblePage);
    return {page ? firstLineInView(view.document, *page) : nullptr, 0};
}

// Brings the line to the top of the view.
void ReturnToLine(TextView& view, const TrackedPlace& place) {
    view.layOutUpTo(place);
    const CPage* page = place.line ? place.line->getPage() : nullptr;
    if (!page) return;
    view.publishPages();
    view.engine.gotoPage(page->m_nPageNumber);
    view.scrollTo(view.engine.getScrollPixels() += {0, topInView(view.document, *place.line)});
}

}  // namespace

// The viewer's scroll position is relative to one page, while the engine's covers the whole
// document. So it is taken out of the context, the page is shown at its start, and the offset is
// added after conversion to the new zoom.
void EnterXwpView(EngineContext& context) {
    const int32_t zoom = context.zoom;
    const VxPoint scroll = std::exchange(context.scroll, {});
    LinkView(context);
    // Read before the view exists, because from then on the engine's changes overwrite the
    // context.
    const int32_t page = context.currentPage;
    TextView view(context);
    view.document.m_nDocKind = context.kind;
    view.document.m_bViewOnly = false;
    Settle(view, view.isWebLayout() ? kWebLayoutZoom : ComputeFitZoom(context, FitMode::width));
    view.engine.gotoPage(page);
    // Who begins to write sees what he has read.
    if (const int32_t below = AtZoom(scroll, zoom, view.engine.getZoom()).y; below != 0)
        view.scrollTo(view.engine.getScrollPixels() += {0, below});
}

void LeaveXwpView(EngineContext& context) {
    TextView view(context);
    endSlideShow(view);
    finishEdit(view.document);
    view.engine.m_bKeepSelection = false;
    view.document.m_bViewOnly = true;
    view.document.m_nDocKind = DocumentKind::pages;
    // The scroll position of the viewer is relative to one page.
    const VxPoint corner = view.engine.docToScreenPoint(view.engine.getCurrentPage(), {});
    // Unlinked before the scroll position is written, so that no notification from the engine can
    // replace the viewer's value.
    UnlinkView(context);
    view.memory.painted.reset();
    // A page corner at -120 means that 120 pixels are scrolled off; a corner inside the view gives
    // 0.
    context.scroll = {std::max(-corner.x, 0), std::max(-corner.y, 0)};
}

// Plain text begins in the web layout and other types in the print layout. Nothing happens outside
// editing, for web types, or if the first layout is already shown.
void ReturnToFirstLayout(EngineContext& context) {
    CWpDocument* document = context.isEdited() ? GetTextDocument(context) : nullptr;
    const bool beginsAsWeb = document && document->m_nTypeCode == DocumentType::plainText;
    if (!document || IsWebType(document->m_nTypeCode) || document->m_bContinuousView == beginsAsWeb) return;
    TextView view(context);
    // Taken before the switch, because the first visible line can only be found in the old layout.
    // The tracked place then follows that line into the new one.
    const TrackedPlace place(TopOfView(view));
    beginsAsWeb ? EnterWebLayout(view) : EnterPrintLayout(view);
    ReturnToLine(view, place);
}

// Ends the current edit and applies the context's zoom again, within its limits. The bitmap is not
// painted here, only marked as outdated.
void RefreshXwpView(EngineContext& context) {
    TextView view(context);
    finishEdit(view.document);
    Settle(view, context.zoom);
}

void LeaveEditState(EngineContext& context) {
    CWpDocument* document = GetTextDocument(context);
    if (!document) return;
    finishEdit(*document);
    // Some documents count as changed from the moment they are opened, even if the user typed
    // nothing.
    if (Globals().document.modifyOnOpen) SetDocModified(*document);
}

bool XwpSetViewMode(EngineContext& context, EventCode layout) {
    if (!context.isEdited()) return false;
    TextView view(context);
    const bool wantsWeb = layout == EventCode::webLayout;
    if (IsWebType(view.document.m_nTypeCode)) return !wantsWeb;  // it has no other layout
    if (wantsWeb && !AllowsWebLayout(view.document)) return false;
    const CCaret& caret = *view.document.m_Caret;
    // Asking for the layout that is already shown just goes back to the top.
    if (wantsWeb == view.isWebLayout()) {
        view.scrollTo({});
        return true;
    }
    // Must be determined before the switch, which finishes the edit and moves the text.
    const bool isEditing = caret.isInText(), seesCaret = isEditing && isFocusInView(view.document);
    // Two places are kept: the caret, to go on editing, and the first visible line, to go on
    // reading. An empty location stands for no caret.
    const TrackedPlace edited(isEditing ? caret.getLocation() : CLocation()), read(TopOfView(view));
    wantsWeb ? EnterWebLayout(view) : EnterPrintLayout(view);
    view.scrollTo({});
    if (isEditing) ReturnToPlace(view, edited);
    // If the caret was out of view, the user was reading elsewhere, so that line has priority over
    // the caret's position.
    if (!seesCaret) ReturnToLine(view, read);
    return true;
}

bool IsTextDocumentOpen() { return GetOpenTextDocument() != nullptr; }

bool IsXwpWebLayout(const PageView&) {
    const CWpDocument* document = GetOpenTextDocument();
    return document && document->m_bContinuousView;
}

bool XwpAllowsTextFit(const EngineContext& context) {
    const CWpDocument* document = GetTextDocument(context);
    return document && AllowsWebLayout(*document);
}

// Returns 0 during a slide show, which keeps its own layout, and 1 if the wanted layout is now
// shown, even if it was before.
int32_t XwpContinuousLayout(EngineContext& context, bool continuous) {
    TextView view(context);
    CCmdEngine& engine = view.engine;
    const LayoutMode mode = continuous ? LayoutMode::continuous : LayoutMode::singlePage;
    if (engine.m_bSlideShow) return 0;
    if (mode == engine.m_nLayoutMode) return 1;

    // Keeps the position of the current page if possible.
    const CPage* page = engine.getCurrentPage();
    // If the page's corner was at -200 and is at -50 in the new layout, the scroll position grows
    // by 150 and the corner is at -200 again. A corner that was below the top of the view counts
    // as 0, which puts the page at the top.
    const VxPoint corner = engine.docToScreenPoint(page, {});
    engine.m_nLayoutMode = mode;
    Settle(view, engine.getZoom());
    VxPoint scroll = engine.getScrollPixels();
    (scroll += engine.docToScreenPoint(page, {})) -= VxPoint(corner.x, std::min(corner.y, 0));
    // The computed position may be outside the new scroll range, and scrollTo limits it.
    view.scrollTo(scroll);
    keepCaretInView(view.document);
    return 1;
}

int32_t XwpToggleFitWidth(EngineContext& context) {
    constexpr int32_t kRefused = -1;
    TextView view(context);
    if (view.isWebLayout()) return kRefused;
    const bool fitsText = view.engine.getZoomMode() != kFitTextWidth;
    // Remembered because the new zoom and the scrolling may make another page the current one; it
    // is set again at the end.
    const int32_t page = view.engine.getCurrentPageNumber();
    view.engine.setZoomMode(fitsText ? kFitTextWidth : kFreeZoom);
    Settle(view, view.engine.getZoom());
    // Keeps the height but returns to the left end of the scroll range.
    view.scrollTo({0, view.engine.getScrollPixels().y});
    view.engine.setCurPageNum(page);
    return 1;
}

// The app passes the position of the document's corner on the screen.
int32_t XwpSetViewPosition(EngineContext& context, const ViewPositionEvent& position) {
    TextView view(context);
    Settle(view, position.zoom);
    // Comes before the scrolling, since a new page width breaks the lines differently and scrolls
    // by itself.
    view.fitTextToView();
    // A corner 300 pixels above the view means scrolled down by 300, hence the change of sign. A
    // plain minus would overflow for the smallest int32_t.
    view.scrollTo({WrapSub(0, position.point.x), WrapSub(0, position.point.y)});
    return 1;
}

// Prefers the current page if its full height is visible: in a view 1000 high, a page from 20 to
// 900 qualifies. Otherwise the first visible page is used, with the distance by which its corner
// is scrolled off. XwpGoToPlace takes the result.
XwpPlace GetXwpPlace(const EngineContext& context) {
    CCmdEngine& view = *GetTextDocument(context)->m_CmdEngine;
    const CPage* current = view.getCurrentPage();
    const VxRect seen = current ? view.getPageScreenRect(*current) : VxRect(0, 0, 0, 0);
    const bool isWhole = current && seen.top >= 0 && seen.bottom <= view.m_szView.y;
    const int32_t page = isWhole ? current->m_nPageNumber : view.m_nFirstVisiblePage;
    const VxPoint corner =
        view.docToScreenPoint(GetTextDocument(context)->getActivePages().getPage(page), {});
    return {page, {std::max(-corner.x, 0), std::max(-corner.y, 0)}};
}

void XwpGoToPlace(EngineContext& context, const XwpPlace& place, int32_t zoom) {
    TextView view(context);
    Settle(view, zoom);
    view.fitTextToView();
    // The target page may not be loaded yet, and gotoPage below can only reach pages that exist.
    // If the document turns out shorter, its last page is used.
    if (!view.isWebLayout()) loadMorePages(view.document, place.page);
    view.publishPages();
    view.engine.gotoPage(std::min(place.page, view.getPageCount()));

    // A page that is smaller than the view stays in its middle.
    const VxPoint corner = view.engine.docToScreenPoint(view.engine.getCurrentPage(), {});
    // With an offset of 50 and the corner at 0, the view moves 50 further. Without an offset, a
    // corner at -40 is brought back to 0, and one at 30 stays there.
    const auto way = [](int32_t edge, int32_t off) { return off > 0 ? edge + off : std::min(edge, 0); };
    const VxPoint wanted(way(corner.x, place.scrolledOff.x), way(corner.y, place.scrolledOff.y));
    view.scrollTo(view.engine.getScrollPixels() += wanted);
    // The offset may have scrolled most of the page away, so the current page is chosen again from
    // what is visible.
    view.engine.chooseCurPage(view.engine.getMostVisiblePage());
}

// ---- The screen

XwpSeen GetXwpSeen(EngineContext& context) {
    // Has to be called before the size changes, because both answers refer to the old view.
    // XwpOnViewResize needs them afterwards.
    return {IsZoomFitted(context), isFocusInView(TextView(context).document)};
}

void XwpOnViewResize(EngineContext& context, bool reset, const XwpSeen& before) {
    TextView view(context);
    CCmdEngine& engine = view.engine;
    // The view above already has the new screen size, so this is the fit for the new width.
    const int32_t fitWidth = ComputeFitZoom(context, FitMode::width);
    int32_t zoom = engine.getZoom();
    if (engine.m_bSlideShow) {
        // A running transition belongs to the old size and is dropped.
        view.memory.transition.reset();
        zoom = ComputeFitZoom(context, FitMode::page);
    } else if (engine.getZoomMode() == kFitTextWidth && !view.isWebLayout()) {
        zoom = fitWidth;
    } else if (reset && !view.isWebLayout()) {
        // In landscape format pages fill the width; back in portrait format the user's zoom is restored.
        const bool isWide = engine.m_szView.x > engine.m_szView.y;
        // Suppose the zoom is 80 upright and the width needs 140 in landscape: 80 is stored and
        // 140 used. Turning back yields 80 and clears the store. If nothing was stored, a page
        // that was fitted before is fitted again, and any other zoom stays.
        const int32_t upright = std::exchange(context.zoomBeforeTurn, isWide && fitWidth > zoom ? zoom : 0);
        zoom = isWide ? std::max(zoom, fitWidth) : upright != 0 ? upright : before.isFitted ? fitWidth : zoom;
    }
    Settle(view, zoom);
    view.fitTextToView();
    // Scrolling to the present position is not idle: it loads the text that the new size shows and
    // limits the position to the new range.
    view.scrollTo(engine.getScrollPixels());
    if (before.hasFocus) keepFocusInViewAfterZoom(view.document);
}

// Breaks the lines of a continuous text anew for the screen width while it is only being read. The
// layout is made at zoom 100, so its width does not depend on the reader's zoom, which is put back
// at the end. Returns false if there is nothing to fit.
bool FitReadTextToScreen(EngineContext& context) {
    constexpr int32_t kOwnSize = 100;
    const CWpDocument* document = context.isEdited() ? nullptr : GetTextDocument(context);
    if (!document || !document->m_bContinuousView) return false;
    const int32_t zoom = std::exchange(context.zoom, kOwnSize);
    context.scroll = AtZoom(context.scroll, zoom, kOwnSize);
    {
        TextView view(context);
        view.fitTextToView();
        // Copied by hand, because the link that updates the context exists only while the document
        // is edited.
        context.scroll = view.engine.getScrollPixels();
    }
    context.scroll = AtZoom(context.scroll, kOwnSize, zoom);
    context.zoom = zoom;
    return true;
}

void XwpOnScreenPivot(EngineContext& context, const XwpSeen& before) {
    XwpOnViewResize(context, true, before);
    RepaintXwpView(context);
}

// ---- Other requests

int32_t XwpInvalidateView(EngineContext& context) {
    invalidateView(TextView(context).document);
    return 1;
}

int32_t ResetWpVisibleArea(EngineContext& context) { return XwpInvalidateView(context); }

int32_t ResetVisibleAreaWithOption(EngineContext& context, bool showsPictures) {
    SetPackedOption(TextView(context).engine.m_ViewOptions, PackedOptions::kShowPictures, showsPictures);
    return XwpInvalidateView(context);
}

int32_t SetCurrentPageWord(EngineContext& context, const NumberEvent& showsOverlay) {
    CPage* page = TextView(context).engine.getCurrentPage();
    const bool shows = showsOverlay.value != 0;
    // The exchange stores the new value and yields the old one, so an unchanged setting returns 0
    // without invalidating the view.
    if (!page || std::exchange(page->m_bDrawOverlay, shows) == shows) return 0;
    return XwpInvalidateView(context);
}

int32_t XwpToggleNoteOption(EngineContext& context) {
    TextView view(context);
    if (view.document.m_nTypeCode == DocumentType::note)
        view.memory.noteDisplayOption = !view.memory.noteDisplayOption;
    // The option is toggled for notes only, but the answer is the same for every document.
    return 0;  // nothing to draw
}

// The view ignores the app's pop-ups.
int32_t XwpPopupOffset(EngineContext&, const PopupOffsetEvent&) { return 0; }

int32_t SetWrapOption(EngineContext& context, const ShowGridEvent& grid) {
    constexpr int32_t kShown = 1, kHidden = 2, kWidestGrid = 15;
    PackedOptions& options = TextView(context).engine.m_ViewOptions;
    const bool shows = grid.show == 1;
    SetPackedOption(options, PackedOptions::kSnapToGrid, shows);
    // A size outside 1 to 15 is ignored: the grid is still switched on, with the size stored
    // before. Switching it off keeps the size as well.
    if (shows && grid.size >= 1 && grid.size <= kWidestGrid)
        SetPackedOption(options, PackedOptions::kGridMillimetres, grid.size);
    XwpInvalidateView(context);
    return shows ? kShown : kHidden;
}

}  // namespace kx

// The size of the word processor's pages at a zoom, and zooming.
#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/repaint.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/settings.h"

namespace kx {

namespace {

// Brings the current page into 1 to the page count: of five pages, 0 gives page 1 and 9 gives page
// 5. For an empty list the upper bound is raised to 1, as std::clamp needs bounds in order.
// Callers test the result for null.
const CPage* PageOf(CWpDocument& document, const PageView& view) {
    const CPageList& pages = document.getActivePages();
    return pages.getPage(std::clamp(view.currentPage, 1, std::max(pages.getCount(), 1)));
}

}  // namespace

// Printing measures the current page alone; otherwise the size is m_szDoc, the extent of the whole
// laid-out document. Without an open document or a page the result is an empty point.
VxPoint XwpPageSizeAtZoom(const PageView& view, int32_t zoom) {
    CWpDocument* document = GetOpenTextDocument();
    const CPage* page = document ? PageOf(*document, view) : nullptr;
    if (!page) return {};
    const VxPoint twips = view.isPrinting ? getPageImageSize(*page) : document->m_CmdEngine->m_szDoc;
    return CDrawParams{view.dpi, view.dpi, zoom}.toView(twips);
}

// Measures the page at zoom 100 and compares it with the screen: a page 800 pixels wide on a
// screen of 1200 gives 150. Returns 0 when there is no page to measure.
int32_t ComputeXwpFitZoom(const PageView& view, FitMode mode) {
    constexpr int32_t kLargestZoom = 400;
    CWpDocument* document = GetOpenTextDocument();
    const CPage* page = document ? PageOf(*document, view) : nullptr;
    if (!page) return 0;
    if (document->m_bContinuousView && !view.isPrinting) return PageView::kSingleBitmapFitZoom;

    const CCmdEngine& engine = *document->m_CmdEngine;
    // The gap lies on both sides of the page, so it is added twice in each direction below.
    // Printing and slide shows have none.
    const VxPoint gap = view.isPrinting || engine.m_bSlideShow ? VxPoint() : GetWpSettings().pageGap;
    VxPoint size = getPageImageSize(*page);
    size.offset(2 * gap.x, 2 * gap.y);
    // Fitting to the text leaves out the side margins and overrides the mode that the caller asked
    // for.
    if (engine.getZoomMode() == kFitTextWidth && !view.isPrinting) {
        size.x -= page->m_Setup.marginLeft + page->m_Setup.marginRight;
        mode = FitMode::width;
    }
    const VxPoint pixels = CDrawParams{view.dpi, view.dpi, 100}.toView(size), screen = ScreenSizeOf(view);
    // The lower bound of 1 avoids a division by zero when the margins take up the whole width.
    const int32_t width = ToInt(100.0 * screen.x / std::max(pixels.x, 1)),
                  height = ToInt(100.0 * screen.y / std::max(pixels.y, 1));
    // To show a whole page the tighter direction decides: 150 for the width and 90 for the height
    // give 90.
    const int32_t zoom = mode == FitMode::width    ? width
                         : mode == FitMode::height ? height
                                                   : std::min(width, height);
    return std::clamp(zoom, 1, kLargestZoom);
}

namespace {

// A place of the layout, and the point of the view where a zoom shows it.
struct ZoomFocus {
    VxPoint place;
    VxPoint point;
};

// What the fingers are on stays there, else what the user edits as long as it is seen: the selected object,
// which comes to the middle, or the caret.
ZoomFocus GetZoomFocus(const TextView& view) {
    const CCmdEngine& engine = view.engine;
    const VxRect screen = engine.getViewRect();
    // Ties a point of the screen to the layout below it. This holds for the engine's present zoom
    // and scroll, so the focus must be taken before either changes.
    const auto stays = [&](VxPoint point) { return ZoomFocus{engine.screenToLayout(point), point}; };
    if (HasZoomCentre(view.context)) return stays(view.context.zoomCentre);
    if (const CFrame* frame = view.document.m_ObjectSelection.getFirstFrame()) {
        const VxRect seen = engine.docToScreenRect(frame->m_pPage, frame->m_rcFrame);
        // Place and point differ here on purpose: the centre of the object is moved to the middle
        // of the screen.
        if (seen.intersects(screen)) return {engine.screenToLayout(seen.center()), screen.center()};
    }
    const CCaret& caret = *view.document.m_Caret;
    const VxPoint typing = getCaretRect(caret).center();
    return stays(caret.isInText() && screen.containsPoint(typing) ? typing : screen.center());
}

// ---- Pinching. The last picture is scaled until the fingers need another one.

VxRect AreaOf(const XwpViewState& state, int32_t dpi) {
    // Corners in page units let pictures of different zooms be compared, which pixels would not.
    const CDrawParams place{dpi, dpi, state.zoom};
    const VxPoint end(state.scroll.x + state.size.x, state.scroll.y + state.size.y);
    return {place.toPage(state.scroll).x, place.toPage(state.scroll).y, place.toPage(end).x,
            place.toPage(end).y};
}

// Whether the last picture has all that is seen now, and in not much less detail.
bool SufficesForPinch(const TextView& view) {
    constexpr int32_t kMostEnlarged = 170;  // percent
    constexpr int32_t kPixel = 30;          // twips, of a small zoom
    if (!view.memory.painted || view.context.rotation != 0 || !view.document.m_InvalidRect.isEmpty())
        return false;
    const XwpViewState now = view.getState();
    XwpViewState painted = *view.memory.painted;
    // The area and the test of detail both need the painted zoom and scroll, so they come before
    // the lines that overwrite these.
    VxRect area = AreaOf(painted, view.context.dpi);
    area.inflate(kPixel, kPixel);
    // A picture painted at zoom 100 serves up to zoom 170; at 171 a new one is needed.
    const bool isDetailed = 100 * now.zoom <= kMostEnlarged * painted.zoom;
    // Zoom, scroll and roughness may differ, so they are made equal here, and the comparison below
    // tests only the rest of the state.
    painted.zoom = now.zoom;
    painted.scroll = now.scroll;
    painted.isRough = now.isRough;
    return painted == now && isDetailed && area.contains(AreaOf(now, view.context.dpi));
}

// Shows more than the view, for the steps that follow when fingers zoom out.
void PaintWider(TextView& view, const ZoomFocus& focus) {
    // A view at zoom 100 is painted at 60 and so shows about 1.67 times as much in each direction.
    // That still passes the test of detail above, as 100 * 100 is not more than 170 * 60; a much
    // smaller share would fail it at once.
    constexpr int32_t kShare = 60;  // percent
    CCmdEngine& engine = view.engine;
    const int32_t zoom = engine.getZoom();
    const VxPoint scroll = engine.getScrollPixels();
    const auto zoomTo = [&](int32_t percent) {
        engine.setZoom(std::max(percent, 1), true);
        engine.updateDocumentExtent();
    };
    zoomTo(zoom * kShare / 100);
    // The focus stays under the same point at the smaller zoom too, so the extra room spreads
    // around the fingers.
    view.scrollTo(engine.lengthToScreen(focus.place) -= focus.point);
    RepaintScrolledView(view);
    // The engine must leave with the zoom and scroll it came with. The zoom goes first, because
    // the saved scroll is in pixels of that zoom.
    zoomTo(zoom);
    engine.setScrollPixels(scroll.x, scroll.y);
    engine.getCurrentPageNumber();
}

// Expects the engine to have its new zoom and scroll already. Both guards last until the function
// returns, so they cover the painting as well.
void PaintForPinch(TextView& view, const ZoomFocus& focus) {
    const NoYield noYield;
    const RoughScaling rough;
    if (SufficesForPinch(view)) return;
    // Compares with the zoom of the last picture, not with that of the previous step. A turned
    // view gets no wider picture, since SufficesForPinch would never reuse it.
    const bool zoomsOut = view.memory.painted && view.engine.getZoom() < view.memory.painted->zoom;
    if (zoomsOut && view.context.rotation == 0)
        PaintWider(view, focus);
    else
        RepaintScrolledView(view);
}

// The order matters: zoom and extent come first, then the text is fitted, then the view scrolls to
// where the focus now lies, and painting is last.
void zoomAroundFocus(TextView& view, int32_t zoom, const ZoomFocus& focus) {
    CCmdEngine& engine = view.engine;
    const bool isPinching = Globals().gesture.isRunning();
    view.context.zoomBeforeTurn = 0;
    engine.setZoom(zoom, true);
    engine.updateDocumentExtent();
    // For slides the mode follows from the number: a zoom equal to the page fit counts as fitting,
    // any other as free.
    if (view.document.m_bSlides)
        engine.setZoomMode(zoom == ComputeFitZoom(view.context, FitMode::page) ? kFitPage : kFreeZoom);
    if (!isPinching) view.fitTextToView();
    // If the place now lies at pixel 900 and has to appear at 300, the view scrolls to 600. The
    // web layout scrolls here only during a pinch.
    if (isPinching || !view.isWebLayout()) view.scrollTo(engine.lengthToScreen(focus.place) -= focus.point);
    // A pinch step ends here and skips the fitting of text and page width.
    if (isPinching) return PaintForPinch(view, focus);
    view.showPageWidth();
    RepaintScrolledView(view);
}

}  // namespace

// Returns false only for a pinch step that leaves the zoom as it is. Limiting comes first, so
// fingers that push past a limit also end there. Outside a gesture an equal zoom still runs
// through everything.
bool XwpSetZoom(EngineContext& context, int32_t zoom) {
    TextView view(context);
    zoom = LimitZoom(context, zoom);
    if (Globals().gesture.isRunning() && zoom == view.engine.getZoom()) return false;
    // The web layout keeps its first visible line.
    zoomAroundFocus(view, zoom,
                    view.isWebLayout() ? ZoomFocus{view.engine.getViewOrg()} : GetZoomFocus(view));
    return true;
}

void XwpZoomToCorner(EngineContext& context, int32_t zoom, VxPoint corner) {
    TextView view(context);
    // Read before the scroll below, which would put another place under the corner.
    const VxPoint place = view.engine.screenToLayout(corner);
    // Outside a pinch zoomAroundFocus does not scroll the web layout, so the corner is brought to
    // the start of the view here.
    if (view.isWebLayout()) view.scrollTo(view.engine.getScrollPixels() += corner);
    zoomAroundFocus(view, LimitZoom(context, zoom), {place});
}

XwpZoom GetXwpZoom(const EngineContext& context) {
    // Each scroll is converted with the zoom it belongs to, so the current and the painted place
    // are in the same page units. Without a picture both are the current place.
    const auto placeOf = [&](int32_t zoom, VxPoint scroll) {
        return XwpViewPlace{zoom, CDrawParams{context.dpi, context.dpi, zoom}.toPage(scroll)};
    };
    const XwpViewPlace now = placeOf(context.zoom, context.scroll);
    const WpDocumentHost* host = GetDocumentHost(context);
    if (!host || !host->view.painted) return {now, now};
    return {now, placeOf(host->view.painted->zoom, host->view.painted->scroll)};
}

bool IsPaintedElsewhere(const EngineContext& context) {
    const WpDocumentHost* host = GetDocumentHost(context);
    if (!host || !host->view.painted) return false;
    const XwpViewState& painted = *host->view.painted;
    // Scrolling alone counts as elsewhere only during a pinch; a rough picture or another zoom
    // counts at any time.
    const bool isPinching = Globals().gesture.kind == EventCode::setZoom;
    return painted.isRough || painted.zoom != context.zoom ||
           (isPinching && painted.scroll != context.scroll);
}

// Limits a scroll so that 10 pixels stay free before the text: margins of 96 pixels give 86,
// margins below 10 give 0. Neither part of furthest may be negative, as std::clamp needs its upper
// bound to be at least 0.
VxPoint ClampToContentStart(const PageView& view, VxPoint furthest) {
    constexpr int32_t kRoomBefore = 10;
    CWpDocument* document = GetOpenTextDocument();
    const CPage* page = document ? PageOf(*document, view) : nullptr;
    if (!page) return furthest;
    const VxPoint text = CDrawParams{view.dpi, view.dpi, view.zoom}.toView(
        VxPoint(page->m_Setup.marginLeft, page->m_Setup.marginTop));
    return {std::clamp(text.x - kRoomBefore, 0, furthest.x), std::clamp(text.y - kRoomBefore, 0, furthest.y)};
}

}  // namespace kx

/*
 * Connects the word processor's engine to the context of the open document. Constructing a
 * TextView copies resolution, view size, zoom, page and scroll position from the context into the
 * engine; while a ContextLink is registered, changes flow back the other way. Scrolling goes
 * through scrollTo, which first lays out the text needed for the target and then limits the
 * position to what exists. Layout runs in small steps, so the page count can grow with each call
 * and publishPages passes it on.
 */
#include "engine/viewer/paint_xwp/text_view.h"

#include <algorithm>
#include <stdexcept>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/viewer/paint_xwp/drag_preview.h"
#include "engine/viewer/paint_xwp/page_slide.h"
#include "engine/viewer/paint_xwp/paper_layout.h"
#include "engine/viewer/paint_xwp/read_aloud.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/transition/transition.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/tracked_place.h"

namespace kx {

XwpViewMemory::XwpViewMemory() : dragPreview(std::make_unique<DragPreview>()) {}
XwpViewMemory::~XwpViewMemory() = default;

namespace {

WpDocumentHost& HostOf(const EngineContext& context) {
    WpDocumentHost* host = GetDocumentHost(context);
    if (!host) throw std::logic_error("the word processor's view of another kind of document");
    return *host;
}

// Holds plain references, so both the context and the engine must outlive it. It is registered by
// LinkView and removed by UnlinkView.
class ContextLink final : public ViewListener {
public:
    ContextLink(EngineContext& context, const CCmdEngine& engine) : m_context(context), m_engine(engine) {}

    void onViewChanged() override {
        m_context.zoom = m_engine.getZoom();
        m_context.scroll = m_engine.getScrollPixels();
        m_context.currentPage = m_engine.getCurPageNum();
    }

private:
    EngineContext& m_context;
    const CCmdEngine& m_engine;
};

}  // namespace

void LinkView(EngineContext& context) {
    WpDocumentHost& host = HostOf(context);
    CCmdEngine& engine = *host.document().m_CmdEngine;
    host.view.link = std::make_unique<ContextLink>(context, engine);
    // The engine gets a plain pointer; the view memory keeps the ownership.
    engine.setListener(host.view.link.get());
}

void UnlinkView(EngineContext& context) {
    WpDocumentHost& host = HostOf(context);
    // The engine must let go of the listener before it is destroyed in the next line, or it would
    // notify a dead object.
    host.document().m_CmdEngine->setListener(nullptr);
    host.view.link.reset();
}

TextView::TextView(EngineContext& shown) : TextView(shown, HostOf(shown)) {}

TextView::TextView(EngineContext& shown, WpDocumentHost& host)
    : context(shown), document(host.document()), engine(*document.m_CmdEngine), memory(host.view) {
    fitLongPageToScreen(host);
    // A copy, because each of the following calls changes the context.
    const int32_t zoom = context.zoom, page = context.currentPage;
    const VxPoint scroll = context.scroll;
    engine.m_nResX = engine.m_nResY = context.dpi;
    engine.m_szView = ScreenSizeOf(context);
    engine.setZoom(zoom, true);
    // The inner max keeps the range valid for a document without pages: std::clamp needs an upper
    // bound that is not below the lower one.
    engine.setCurPageNum(std::clamp(page, 1, std::max(getPageCount(), 1)));
    engine.updateDocumentExtent();
    // Set last, so that the saved position is what remains after the changes of zoom, page and
    // extent.
    engine.setScrollPixels(scroll.x, scroll.y);
}

// The frame whose text is being edited may have an outline.
static const CFrame* GetOutlinedFrame(const CWpDocument& document) {
    const CFrame* frame = document.observer().caretFrame();
    const bool isBox =
        frame && (frame->m_nType == FrameType::textBox || frame->m_nType == FrameType::rectangle);
    return isBox || document.m_bSlides ? frame : nullptr;
}

// Two equal states mean that the painted bitmap still fits. The page number counts only where it
// affects the picture, so moving to another page in the continuous layout makes no difference by
// itself.
XwpViewState TextView::getState() const {
    return {engine.m_szView,
            engine.getScrollPixels(),
            engine.getZoom(),
            isSinglePage() || document.m_bSlides ? engine.getCurPageNum() : 0,
            isWebLayout() ? 0 : getPageCount(),
            GetOutlinedFrame(document),
            RoughScaling::isOn()};
}

void TextView::loadFor(VxPoint scroll) {
    if (isLayoutFinished(document)) return;
    // Looks one view height further than what will be visible: scrolled to 500 with a view 1000
    // high, the text is laid out down to pixel 2500. The sum is computed in double because it
    // could overflow an int32_t.
    const int32_t bottom = engine.screenToLengthY(ToInt(1.0 * std::max(scroll.y, 0) + 2 * engine.m_szView.y));
    try {
        if (isWebLayout()) {
            while (getComposedBottom(document) < bottom && stepLayout(document)) continue;
        } else if (isSinglePage()) {
            loadMorePages(document, engine.getCurPageNum());
        } else {
            while (engine.getPageTop(getLaidOutPageCount(document)) < bottom && stepLayout(document))
                continue;
        }
    } catch (const EngineError& error) {
        // Only this error is tolerated, and it goes into the status; any other leaves the function
        // before the page count is published.
        if (error.code() != kErrorCannotOpen) throw;
        NoteCaughtError("text");  // the part that was read is shown
        Status().error = error.code();
    }
    publishPages();
}

void TextView::layOutUpTo(const TrackedPlace& place) {
    // The line is looked up again before each step, since the place is tracked and its line may
    // change or vanish during layout. Without a line there is nothing to wait for.
    const auto isPending = [&] {
        const CLine* line = place.line ? &lineInBody(*place.line) : nullptr;
        return line && (!line->isPlaced() || line->m_bNeedsLayout);
    };
    while (isPending() && stepLayout(document)) continue;
}

void TextView::scrollTo(VxPoint scroll) {
    // Must precede the clamping, because the scroll range depends on how much text is laid out.
    loadFor(scroll);
    scroll = engine.clampScroll(scroll);
    engine.setScrollPixels(scroll.x, scroll.y);
}

void TextView::showPageWidth() {
    const CPage* page = document.getActivePages().getPage(engine.getCurPageNum());
    const VxRect place = page ? engine.getPageScreenRect(*page) : VxRect(0, 0, 0, 0);
    // Acts only if the page's left edge is hidden although the whole page would fit. With left at
    // -300, a width of 800 and a view of 1000, the scroll position decreases by 300 and the edge
    // lands at 0.
    if (place.left >= 0 || place.right - place.left > engine.m_szView.x) return;
    scrollTo(engine.getScrollPixels() += VxPoint(place.left, 0));
}

void TextView::fitTextToView() {
    const int32_t width = engine.screenToLength(engine.m_szView).x;
    if (!isWebLayout() || document.m_AltPages.getPage(1)->m_Size.width == width) return;
    const CPage& page = *document.m_AltPages.getPage(1);
    CLine* first = engine.getScrollPixels().y > 0 ? firstLineInView(document, page) : nullptr;
    const TrackedPlace place({first, 0});
    // A line that is cut off at the top counts as being at 0, so it is fully visible afterwards.
    const int32_t before = first ? std::max(topInView(document, *first), 0) : 0;
    if (!fitLongPage(document, width)) return;
    memory.painted.reset();
    layOutUpTo(place);
    // If the line was 12 pixels below the top and is at 340 after the new layout, the view scrolls
    // by 328. Without a line the result is the very top.
    const int32_t moved =
        place.line ? topInView(document, *place.line) - before : -engine.getScrollPixels().y;
    scrollTo({0, engine.getScrollPixels().y + moved});
}

void TextView::publishPages() {
    const int32_t count = getLaidOutPageCount(document);
    // The list is only grown here, so if it is too long it is emptied and built anew.
    if (context.pages.count() > count) context.pages.clear();
    context.pages.grow(count);
    Globals().document.pageCount = count;
    context.continuousText = !isSinglePage();
}

}  // namespace kx

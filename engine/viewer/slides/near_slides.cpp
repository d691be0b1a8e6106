/*
 * Prepares slides around the current one in small steps, so that they are ready before the reader
 * reaches them. A step reads the visible slides that are still unread, gives up the images outside
 * the drawn window, and then works on the nearest slide that GetPageLoadTarget finds. An unread
 * slide is loaded first and rendered by a later step. The returned BackgroundStep tells the caller
 * whether there is more to do.
 */
#include "engine/viewer/slides/near_slides.h"

#include "engine/common/memory/heap.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/paint_xwp/draw_pages.h"
#include "engine/viewer/paint_xwp/near_pictures.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

SlideWindow WindowOf(const TextView& view, int32_t size) {
    return {view.engine.getCurPageNum(), view.document.getActivePages().getCount(), size};
}

// The nearest slide that must still be loaded or rendered, or null.
CPage* GetPageLoadTarget(const TextView& view) {
    const SlideWindow read = WindowOf(view, SlideWindow::kReadSlides);
    const SlideWindow drawn = WindowOf(view, SlideWindow::kDrawnSlides);
    const int32_t current = view.engine.getCurPageNum();
    const bool hasRoom = !EngineHeapIsShort();
    for (int32_t distance = 0; distance < SlideWindow::kReadSlides; ++distance) {
        // With slide 5 current the order is 5, 5, 4, 6, 3, 7: the slide before wins at equal
        // distance, and numbers outside the read window are skipped.
        for (const int32_t number : {current - distance, current + distance}) {
            if (!read.contains(number)) continue;
            CPage& slide = *view.document.getActivePages().getPage(number);
            // Loading goes on when the heap is short; only rendering waits for room.
            if (slide.m_Slide.isUnread || (hasRoom && drawn.contains(number) && NeedsSlideImage(view, slide)))
                return &slide;
        }
    }
    return nullptr;
}

void DropFarImages(const TextView& view) {
    const SlideWindow drawn = WindowOf(view, SlideWindow::kDrawnSlides);
    for (const auto& slide : view.document.getActivePages()) {
        if (!drawn.contains(slide->m_nPageNumber)) slide->setCachedImage(nullptr);
    }
}

}  // namespace

void ReadVisibleSlides(EngineContext& context) {
    if (context.kind != DocumentKind::slides) return;
    const TextView view(context);
    for (int32_t number = view.engine.m_nFirstVisiblePage; number <= view.engine.m_nLastVisiblePage;
         ++number) {
        const CPage* slide = view.document.getActivePages().getPage(number);
        if (!slide || !slide->m_Slide.isUnread) continue;
        LoadSlideIntoPage(view.document, number);
        invalidateView(view.document);
    }
}

BackgroundStep PrepareNextSlide(EngineContext& context) {
    if (!GetTextDocument(context)) return BackgroundStep::nothing;
    ReadVisibleSlides(context);
    const TextView view(context);
    DropFarImages(view);
    // Checked after DropFarImages, so that the images given up there no longer count against the
    // heap.
    if (EngineHeapIsLow()) return BackgroundStep::nothing;
    CPage* slide = GetPageLoadTarget(view);
    if (!slide) return BackgroundStep::done;
    if (slide->m_Slide.isUnread)
        LoadSlideIntoPage(view.document, slide->m_nPageNumber);
    else if (PreparePictureOn(view.document, *slide,
                              {view.engine.m_nResX, view.engine.m_nResY, view.engine.getZoom()}))
        return BackgroundStep::more;
    else if (!MakeSlideImage(view, *slide))
        return BackgroundStep::nothing;
    // Searches again because a slide that was just loaded may now need its image, which the next
    // step renders.
    return GetPageLoadTarget(view) ? BackgroundStep::more : BackgroundStep::done;
}

}  // namespace kx

#include "engine/viewer/paint_xwp/repaint.h"

#include <algorithm>
#include <cstring>

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/viewer/paint_xwp/drag_preview.h"
#include "engine/viewer/paint_xwp/draw_pages.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/slide_source.h"

namespace kx {

namespace {

// Returns false if the bitmap had to be created again.
bool KeepPageBitmap(TextView& view) {
    EngineBitmap& bitmap = view.context.buffers.page;
    const VxPoint size = view.engine.m_szView;
    if (bitmap.getSize() == PixelSize{size.x, size.y}) return true;
    if (!AllocateViewBuffers(view.context, size.x, size.y)) throw EngineError(kErrorOutOfMemory, "the view");
    return false;
}

// Parts are painted in a separate bitmap, so that nothing is drawn outside them. If memory runs out, the
// document stays open, and the next time the whole view is painted.
void PaintArea(TextView& view, const VxRect& area) {
    const SpareEngine spare;
    view.memory.painted.reset();
    EngineBitmap& bitmap = view.context.buffers.page;
    const VxRect whole = view.engine.getViewRect();
    VxRect part = Overlap(area, whole);
    if (!HasInside(part)) return;
    // Aligned to a grid, so that dithering and rounding give the same pixels as painting the whole view.
    constexpr int32_t kGrid = 16;
    part.left -= part.left % kGrid;
    part.top -= part.top % kGrid;
    EngineBitmap piece;
    if (part == whole || !piece.create(SizeOf(part).x, SizeOf(part).y)) return XwpDrawPages(view, bitmap, {});
    XwpDrawPages(view, piece, part.topLeft());
    bitmap.copyFrom(part.left, part.top, piece, 0, 0, piece.width(), piece.height());
}

void ShiftPixels(PixelBlock& pixels, VxPoint by) {
    const int32_t rows = pixels.height - std::abs(by.y);
    const size_t bytes = sizeof(uint16_t) * static_cast<size_t>(pixels.width - std::abs(by.x));
    for (int32_t i = 0; i < rows; ++i) {
        const int32_t row = by.y > 0 ? pixels.height - 1 - i : i;
        std::memmove(pixels.row16(row) + std::max(by.x, 0), pixels.row16(row - by.y) + std::max(-by.x, 0),
                     bytes);
    }
}

// `changed` is empty for all of the view.
void Finish(TextView& view, const VxRect& changed) {
    view.memory.painted = view.getState();
    view.memory.selection = GetSelectionBounds(view);
    view.document.m_InvalidRect.setEmpty();
    view.engine.m_nRepaint = Repaint::none;
    view.memory.onlyCaretMoved = false;
    UpdateEditorStatus(view.document);
    const bool isPart = !changed.isEmpty() && view.context.rotation == 0;
    view.context.editedArea = isPart ? Overlap(changed, view.engine.getViewRect()) : VxRect(0, 0, 0, 0);
    view.context.editIsShown = isPart;
}

void PaintAll(TextView& view) {
    if (!view.document.m_bSlides) view.context.isPageStepDue = true;  // for the pictures around it
    PaintArea(view, view.engine.getViewRect());
    Finish(view, {});
}

// A text box shows the whole of a table that is longer than itself. Far below the box, painting a part of the
// view does not find it.
bool HoldsEndOfFarBox(const TextView& view, const VxRect& area) {
    return std::ranges::any_of(view.document.m_Frames, [&](const CFrame& box) {
        if (box.m_nType != FrameType::textBox || !box.m_pPage) return false;
        VxRect reach, found;
        box.getBoundsWithText(reach, BoundsMode::drawn);
        box.getBoundingRect(found, BoundsMode::redraw);
        return !found.contains(reach) &&
               HasInside(Overlap(view.engine.docToScreenRect(box.m_pPage, reach), area));
    });
}

// Returns an empty rectangle for the whole view, also when no change was recorded.
VxRect GetChangedArea(const TextView& view) {
    VxRect area = view.document.m_InvalidRect;
    if (area.isEmpty() || view.memory.painted != view.getState() ||
        view.engine.m_nRepaint == Repaint::wholeView)
        return {};
    for (const VxRect& selection : {view.memory.selection, GetSelectionBounds(view)}) {
        if (!selection.isEmpty()) area.unite(selection);
    }
    area.inflateSides(0, 0, 1, 1);
    return HoldsEndOfFarBox(view, area) ? VxRect() : area;
}

}  // namespace

void PrepareXwpView(TextView& view) {
    view.scrollTo(view.engine.getScrollPixels());
    view.engine.purgeFarPageCaches();
    // A fling does not load the slides that it only passes.
    const bool readsSlides = view.memory.motion != XwpViewMemory::Motion::fling;
    for (int32_t number = view.engine.m_nFirstVisiblePage; number <= view.engine.m_nLastVisiblePage;
         ++number) {
        CPage* page = view.document.getActivePages().getPage(number);
        if (!page) continue;
        if (readsSlides && page->m_Slide.isUnread) {
            LoadSlideIntoPage(view.document, number);
            view.memory.painted.reset();  // which only said that it is loading
        }
        composeBeforePaint(view.document, *page);
    }
    view.engine.getCurrentPageNumber();
    view.publishPages();
    if (!KeepPageBitmap(view)) view.memory.painted.reset();
}

void RepaintXwpView(EngineContext& context, SlideImages images) {
    if (!Globals().hasScreen) return;
    const NoYield noYield;
    TextView view(context);
    if (images == SlideImages::dropped) DropSlideImages(view.document);
    view.fitTextToView();
    PrepareXwpView(view);
    if (view.memory.dragPreview->paint(view)) return Finish(view, {});
    const VxRect changed = GetChangedArea(view);
    if (changed.isEmpty()) return PaintAll(view);
    PaintArea(view, changed);
    Finish(view, changed);
}

void RepaintScrolledView(TextView& view) {
    const NoYield noYield;
    PrepareXwpView(view);
    view.context.isPageStepDue = true;
    if (view.memory.dragPreview->paint(view)) return Finish(view, {});
    const XwpViewState now = view.getState();
    XwpViewState before = view.memory.painted.value_or(XwpViewState());
    const VxPoint moved = VxPoint(now.scroll) -= std::exchange(before.scroll, now.scroll);
    const bool keepsSome = std::abs(moved.x) < now.size.x && std::abs(moved.y) < now.size.y;
    if (before != now || !keepsSome || !view.document.m_InvalidRect.isEmpty()) return PaintAll(view);

    ShiftPixels(*view.context.buffers.page.pixels(), {-moved.x, -moved.y});
    const auto [width, height] = now.size;
    PaintArea(view, moved.y > 0 ? VxRect(0, height - moved.y, width, height) : VxRect(0, 0, width, -moved.y));
    PaintArea(view, moved.x > 0 ? VxRect(width - moved.x, 0, width, height) : VxRect(0, 0, -moved.x, height));
    Finish(view, {});
}

}  // namespace kx

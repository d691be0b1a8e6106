/*
 * Paints a page into a bitmap with the painter that suits the document: text, sheet, PDF or a page
 * of separate items. PaintPageContent copies the view, sets up a work budget, picks the painter
 * and rotates the result last. For separate items, one PageCanvas carries the painter and the clip
 * stack through the template's items and then the page's own. An item is skipped if its widened
 * extent misses the shown part; otherwise its picture is decoded before it is drawn.
 */
#include "engine/viewer/draw/page_paint.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/task/task.h"
#include "engine/common/task/work_budget.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/viewer/draw/item_paint.h"
#include "engine/viewer/draw/text_paint.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/view_buffers.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/workbook/sheet_view.h"

namespace kx {

namespace {

// ---- Visibility. Lines, shadows and letters may extend beyond the rectangle of their item.

constexpr int32_t kMargin = 300;  // twips

// Puts swapped edges in order before the margin is added, and limits the results to 2 to the power
// of 30 either way. For example, {100, 0, 40, 20} widened by 10 becomes {30, -10, 110, 30}.
VxRect Widened(VxRect rect, int64_t by) {
    const auto within = [](int64_t value) {
        return static_cast<int32_t>(std::clamp<int64_t>(value, -(1 << 30), 1 << 30));
    };
    if (rect.left > rect.right) std::swap(rect.left, rect.right);
    if (rect.top > rect.bottom) std::swap(rect.top, rect.bottom);
    return {within(rect.left - by), within(rect.top - by), within(rect.right + by), within(rect.bottom + by)};
}

// Contains the rectangle for every rotation about its centre.
VxRect TurnedAnyWay(const VxRect& rect) {
    // A turned corner is half a diagonal away from the centre, and the longer side is never less
    // than that. A rectangle of 400 by 300 has its corners at 250 from the centre; widened by 400,
    // it reaches 600 and 550.
    return Widened(
        rect, std::max(std::abs(int64_t{rect.right} - rect.left), std::abs(int64_t{rect.bottom} - rect.top)));
}

VxRect ExtentOf(const PageCanvas& canvas, const MemoTextBlock& block) {
    const MemoRect& rect = canvas.rectOf(block);
    // The y of a text block is its lower edge, so the place reaches upwards from there by the
    // height.
    const VxRect place(rect.x, WrapSub(rect.y, rect.height), WrapAdd(rect.x, rect.width), rect.y);
    // Letters can rise above or hang below the rectangle, so the largest font size joins the
    // margin. Fonts that the document does not know add nothing.
    int32_t largest = 0;
    for (const MemoParagraph& paragraph : block.m_Paragraphs) {
        const MemoFontRecord* font = canvas.view.document->getFont(paragraph.m_nFontIndex);
        if (font) largest = std::max<int32_t>(largest, font->m_nSize);
    }
    return Widened(place, int64_t{kMargin} + largest);
}

VxRect ExtentOf(const PageCanvas& canvas, const MemoShape& shape) {
    VxRect place = PageCanvas::twipsOf(canvas.rectOf(shape));
    // If the shape has a look, line and shadow are taken from it and the attributes are not
    // consulted. The place is then widened for any angle. The sum of both shadow offsets covers
    // the shadow in every direction: 30 and 40 give 70, while the distance is 50.
    if (const ShapeItem* look = shape.m_pLook.get()) {
        const int64_t shadow =
            std::abs(int64_t{look->shadow.offset.x}) + std::abs(int64_t{look->shadow.offset.y});
        return Widened(TurnedAnyWay(place), kMargin + std::abs(int64_t{look->line.width}) * 10 + shadow);
    }
    // Without a look, only a shape with an angle other than zero needs the larger extent.
    if (const auto* rotation = shape.findAttribute<MemoRotation>(); rotation && rotation->value != 0)
        place = TurnedAnyWay(place);
    int64_t margin = kMargin;
    if (const auto* line = shape.findAttribute<MemoLineWidth>())
        margin += std::abs(int64_t{line->value}) * 10;
    if (const auto* shadow = shape.findAttribute<MemoShadow>(); shadow && shadow->type != 0)
        margin += std::max(std::abs(int64_t{shadow->offset.x}), std::abs(int64_t{shadow->offset.y}));
    return Widened(place, margin);
}

VxRect ExtentOf(const PageCanvas& canvas, const MemoStyledBox& item) {
    const MemoRect& rect = canvas.rectOf(item);
    const bool isLine = item.m_nShape == MemoStyledBox::kLine;
    // For a line, width and height hold the coordinates of its other end, not a size. The ends may
    // be in any order, since Widened sorts them.
    const VxRect place = isLine ? VxRect(rect.x, rect.y, rect.width, rect.height) : PageCanvas::twipsOf(rect);
    const auto& styles = canvas.view.document->m_LineStyles;
    return Widened(place, kMargin + (item.m_nStyle < styles.size() ? styles[item.m_nStyle].m_nWidth : 0));
}

bool Meets(const PageCanvas& canvas, const VxRect& extent) { return canvas.shownPart().intersects(extent); }

// Decides whether an item needs painting. Where the rectangle says too little, the answer is yes,
// because a needless drawing costs only time while a skipped one leaves a gap.
bool ItemMeetsRect(const PageCanvas& canvas, const MemoElement& item) {
    if (const auto* block = item.as<MemoTextBlock>()) {
        const bool hasSize = block->m_Rect.width != 0 && block->m_Rect.height != 0;
        // Text without a size or at an angle has no extent that could be tested here, so it counts
        // as visible.
        return !hasSize || block->m_Layout.angle != 0 || Meets(canvas, ExtentOf(canvas, *block));
    }
    if (const auto* box = item.as<MemoStyledBox>()) return Meets(canvas, ExtentOf(canvas, *box));
    if (const auto* shape = item.as<MemoShape>()) return Meets(canvas, ExtentOf(canvas, *shape));
    if (item.as<MemoPagePart>()) return Meets(canvas, PageCanvas::twipsOf(canvas.rectOf(item)));
    if (const auto* group = item.as<MemoShapeGroup>()) {
        // One visible child is enough; the rectangle of the group itself is not consulted.
        return std::ranges::any_of(
            group->m_Children, [&](const auto& child) { return Meets(canvas, ExtentOf(canvas, *child)); });
    }
    if (const auto* polygons = item.as<MemoPolyline>()) {
        // Operations other than drawing change the clip regions for later items, so they must run
        // even if their points are outside the shown part.
        return polygons->m_nOperation != MemoPolyline::kDraw ||
               Meets(canvas, Widened(BoundingRectOfPoints(polygons->m_Points), kMargin));
    }
    return false;
}

// ---- Items

void DrawPagePart(PageCanvas& canvas, const MemoPagePart& part) {
    // Paints part of a text page into a temporary picture that is only as large as the visible
    // overlap, and copies it back. Nothing is drawn if there is no overlap or the picture cannot
    // be created.
    EngineBitmap& target = *canvas.painter.bitmap();
    const VxRect place = canvas.pixelsOf(canvas.rectOf(part));
    const VxRect seen = Overlap(place, {0, 0, target.width(), target.height()});
    EngineBitmap picture;
    if (!HasInside(seen) || !picture.create(SizeOf(seen).x, SizeOf(seen).y)) return;
    PageView page = canvas.view;
    // The zoom follows the ratio of the shown width to the width of the part: a part of 6000 twips
    // shown at 3000 halves it. It never falls below 1.
    page.zoom = std::max(MulDivRound(page.zoom, canvas.rectOf(part).width, part.m_Rect.width), 1);
    // Scrolls to the part's corner at the new zoom, plus what the edge of the target cuts off. If
    // the place begins at -40, the visible part begins at 0 and another 40 pixels are skipped.
    page.scroll = {PixelsOnPage(page, part.m_Rect.x) + seen.left - place.left,
                   PixelsOnPage(page, part.m_Rect.y) + seen.top - place.top};
    // A table can go on beyond the edge of the page, where nothing is painted.
    picture.copyFrom(0, 0, target, seen.left, seen.top, picture.width(), picture.height());
    PaintXwpPage(page, picture);
    target.copyFrom(seen.left, seen.top, picture, 0, 0, picture.width(), picture.height());
}

void DrawItem(PageCanvas& canvas, MemoElement& item, const MemoPage& page) {
    if (auto* block = item.as<MemoTextBlock>()) {
        DrawTextBlock(canvas, *block);
    } else if (const auto* box = item.as<MemoStyledBox>()) {
        DrawBasicItem(canvas, *box);
    } else if (const auto* polygons = item.as<MemoPolyline>()) {
        DrawPolygonItem(canvas, *polygons);
    } else if (const auto* part = item.as<MemoPagePart>()) {
        DrawPagePart(canvas, *part);
    } else if (auto* shape = item.as<MemoShape>()) {
        // Backgrounds are left to PaintSpecialItems, which runs before the ordinary items.
        // Overlays, and text boxes in the reflow view, are not drawn here either.
        const bool isApart = shape->m_bIsOverlay || shape->m_nShapeType == MemoShape::kBackground ||
                             (canvas.isLaidOutAnew() && shape->m_nShapeType == MemoShape::kTextBox);
        if (!isApart) DrawShapeItem(canvas, *shape, page);
    } else if (const auto* group = item.as<MemoShapeGroup>()) {
        DrawShapeItems(canvas, *group, page);
    }
}

// Does nothing unless the item is a shape whose picture the page can find. The decoder is told the
// size in pixels that the picture will have on this canvas.
void DecodePicture(const PageCanvas& canvas, const MemoElement& item, MemoPage& page) {
    const auto* shape = item.as<MemoShape>();
    const auto* shown = shape ? shape->findAttribute<MemoShapePicture>() : nullptr;
    EngineBitmap* picture = shown ? page.getPicture(shown->picture) : nullptr;
    if (!picture) return;
    const VxPoint size = SizeOf(canvas.pixelsOf(canvas.rectOf(item)));
    DecodeWithPauses(*picture, {size.x, size.y});
}

void PaintPageItems(PageCanvas& canvas, MemoPage& page) {
    for (size_t i = 0; i < page.m_Items.size(); ++i) {
        MemoElement& item = page.getItem(i);
        // Hidden items cost a unit too, so the budget also bounds a page with a huge number of
        // them. Once it is used up, the remaining items are left out.
        if (!WorkBudget::spend(1)) break;
        if (!ItemMeetsRect(canvas, item)) continue;
        YieldToNextTask();
        DecodePicture(canvas, item, page);
        // Pauses belong before this line. The guard lasts until the end of this pass, so the item
        // is drawn in one go and the next one can yield again.
        const NoYield noYield;
        DrawItem(canvas, item, page);
    }
    // A template and its page are painted on the same canvas, so regions that the template left on
    // the stack would otherwise clip the page's items.
    canvas.clips.clear();
}

// ---- Templates. Their items are shown on the pages that use them.

MemoPage* FindTemplate(const PageView& view) {
    // Bit 0 of the layout decides: 5 has it, 4 does not. Callers must expect null for a page
    // without a template.
    constexpr uint8_t kFollowsTemplate = 1;
    return view.page->m_Header.m_nLayout & kFollowsTemplate
               ? view.document->findMasterPage(view.page->m_Header.m_nLinkId)
               : nullptr;
}

// Paints only the first background shape and reports whether there was one, so that the caller can
// fall back to the template.
bool PaintSpecialItems(PageCanvas& canvas, MemoPage& page) {
    for (size_t i = 0; i < page.m_Items.size(); ++i) {
        auto* shape = page.getItem(i).as<MemoShape>();
        if (!shape || shape->m_nShapeType != MemoShape::kBackground) continue;
        DrawShapeItem(canvas, *shape, page);
        return true;
    }
    return false;
}

void PaintPageObjects(const PageView& view, EngineBitmap& bitmap) {
    if (!view.page || !view.document) return;
    PageCanvas canvas(view, bitmap);
    if (view.kind == DocumentKind::slides && !canvas.isLaidOutAnew()) {
        // Paper may be larger than the slide, which cuts off what overhangs it.
        const VxPoint corner = canvas.pixelOf({0, 0});
        VxRect seen(0, 0, bitmap.width(), bitmap.height());
        const VxRect slide(corner.x, corner.y, corner.x + PageWidthAtZoom(view, view.zoom),
                           corner.y + PageHeightAtZoom(view, view.zoom));
        // If the slide lies wholly outside the bitmap, there is nothing to paint, marks included.
        if (!seen.intersectStrict(seen, slide)) return;
        canvas.painter.setClipRect(seen);
    }
    if (!canvas.isLaidOutAnew() && IsOverlayItemDocumentType(GetDocumentType())) {
        MemoPage* pageTemplate = FindTemplate(view);
        // The page's own background takes precedence over that of the template. Both come before
        // the ordinary items, which would otherwise be covered.
        if (!PaintSpecialItems(canvas, *view.page) && pageTemplate) PaintSpecialItems(canvas, *pageTemplate);
        if (pageTemplate) PaintPageItems(canvas, *pageTemplate);
    }
    PaintPageItems(canvas, *view.page);
    // Comes last, so that the marks lie on top of the items.
    DrawOverlayMarks(canvas, *view.page);
}

// ---- Other documents

void PaintPdfPage(const PageView& view, EngineBitmap& bitmap) {
    const VxPoint size{PageWidthAtZoom(view, view.zoom), PageHeightAtZoom(view, view.zoom)};
    // The whole page is drawn at the zoomed size, and the part at the scroll offset is then taken
    // from it. Failure is reported as lack of memory.
    const EngineBitmap* page = DrawPdfPageToSize(view.currentPage, size.x, size.y);
    if (!page) throw EngineError(kErrorOutOfMemory, "a page of a PDF");
    bitmap.drawScaledFrom(PageRectFromScroll(view.scroll, size), *page,
                          {0, 0, bitmap.width(), bitmap.height()});
}

}  // namespace

// A slide in the viewer may be a page of objects, without the slide model.
static bool HasObjects(const MemoPage& page) {
    // Overlay items do not count, so a text page that has nothing else is still painted as text.
    return std::ranges::any_of(page.m_Items, [](const auto& item) { return !item->m_bIsOverlay; });
}

static void PaintTextPage(const PageView& view, EngineBitmap& bitmap) {
    PaintXwpPage(view, bitmap);
    if (view.isEdited() || !view.page) return;
    PageCanvas canvas(view, bitmap);
    DrawOverlayMarks(canvas, *view.page);
}

void PaintPageContent(const PageView& shown, EngineBitmap& bitmap) {
    // A copy, because the view may change while other tasks run.
    const PageView view = shown;
    // Grows with the area: a bitmap of 256 by 256 pixels passes 65536. The object stays in scope
    // while the painters spend from it.
    const WorkBudget work(int64_t{bitmap.width()} * bitmap.height());
    // The order of the tests matters: an edited view is painted as text whatever its kind, and
    // pages of objects get what no other test has claimed.
    if (view.isEdited() || (IsTextDocumentOpen() && !(view.page && HasObjects(*view.page))))
        PaintTextPage(view, bitmap);
    else if (view.kind == DocumentKind::sheet || IsSheetPageView(view))
        PaintSheetView(view, bitmap);
    else if (IsPdfDocument())
        PaintPdfPage(view, bitmap);
    else
        PaintPageObjects(view, bitmap);
    // The painters work on an upright page, so turning it has to wait for them.
    RotatePageBitmap(view, bitmap);
}

void PaintCanvasMainItem(const PageView& view, EngineBitmap& screen, const VxRect& part) {
    const bool isPage = view.kind == DocumentKind::pages && !view.hasFlag(PageView::kSingleBitmap);
    const MemoItem* table = IsSheetCanvas() && isPage && view.page ? view.page->getMainItem() : nullptr;
    if (!table || table->m_bEmpty) return;
    EngineBitmap cells;
    if (!cells.create(part.right - part.left, part.bottom - part.top)) return;
    // The cells get their own white background, because the copy below replaces what the screen
    // showed in this part.
    cells.fill(0xFFFFFF);
    PageView seen = view;
    // The cells begin at the corner of the part: with a scroll of 50 and a part that starts at
    // 200, they are painted from 250 on.
    seen.scroll += part.topLeft();
    PaintSheetView(seen, cells);
    RotatePageBitmap(view, cells);
    screen.copyFrom(part.left, part.top, cells, 0, 0, cells.width(), cells.height());
}

}  // namespace kx

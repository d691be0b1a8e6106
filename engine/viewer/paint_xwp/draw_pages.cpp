/*
 * Paints an edited document into a bitmap in layers: background, visible pages, inverted
 * selection, then the marks for reading aloud and dropping. Each page gets a FrameDrawing whose
 * scroll is shifted to the bitmap's corner, so the same code draws the whole view, a part of it,
 * or the image of a single slide. MakeSlideImage stores such images in their slides, and
 * XwpDrawPages copies them while the view moves. Frames that are being dragged are left out of the
 * pages and drawn by a separate call.
 */
#include "engine/viewer/paint_xwp/draw_pages.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "engine/api/state/globals.h"
#include "engine/common/task/task.h"
#include "engine/common/task/work_budget.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/paint/tool_selection.h"
#include "engine/viewer/paint_xwp/read_aloud.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/text_drag.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/draw/text_in_rect.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/highlights.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/object/frame_drag.h"

namespace kx {

namespace {

// ---- Pages

EditingAids AidsOf(const TextView& view) {
    // A slide show ignores the view options and takes the default aids.
    if (view.engine.m_bSlideShow) return {};
    const PackedOptions& options = view.engine.m_ViewOptions;
    const bool showsGrid = GetPackedOption(options, PackedOptions::kSnapToGrid);
    return {.guides = !view.document.m_bViewOnly,
            .memos = view.document.m_Editor && view.document.m_Editor->m_bShowsMemos,
            .activeField = view.engine.m_nActiveField,
            .gridMillimetres = showsGrid ? GetPackedOption(options, PackedOptions::kGridMillimetres) : 0};
}

struct SlideBorder {
    uint32_t line;
    uint32_t shadow;
};
// The current slide has one colour for line and shadow, so that both read as a single thicker
// frame.
constexpr SlideBorder kPlainSlide{0, 0x5B503E}, kCurrentSlide{0xE7ED04, 0xE7ED04}, kUnreadSlide{0, 0x4B4B4B};

// The shadow starts kDepth pixels late on both sides, and the right strip includes the corner. A
// slide from (10, 10) to (110, 60) gets a right strip from (110, 13) to (113, 63) and a lower one
// from (13, 60) to (110, 63), which do not overlap.
void DrawSlideFrame(RasterPainter& painter, const VxRect& slide, SlideBorder border) {
    constexpr int32_t kDepth = 3;
    painter.fillSolidRect(slide.right, slide.top + kDepth, slide.right + kDepth, slide.bottom + kDepth,
                          border.shadow);
    painter.fillSolidRect(slide.left + kDepth, slide.bottom, slide.right, slide.bottom + kDepth,
                          border.shadow);
    RasterPen pen(kPenSolid, 1, border.line);
    // Declared after the pen, so it is destroyed first and the pen outlives its selection.
    const PenSelection selection(painter, pen);
    painter.frameRect(slide.left, slide.top, slide.right, slide.bottom);
}

void DrawUnreadSlide(const CWpDocument& document, const FrameDrawing& drawing, const VxRect& slide) {
    constexpr uint16_t kTextSize = 400;
    drawing.painter.fillSolidRect(slide.left, slide.top, slide.right, slide.bottom, kWhite);
    CCharAttr text;
    text.size = text.size2 = kTextSize;
    DrawTextInRect(document, drawing, u"Loading...", &text, slide, {ParaAlign::center, TextAnchor::middle});
    DrawSlideFrame(drawing.painter, slide, kUnreadSlide);
}

// Draws the line between two pages that are shown without a gap.
void DrawPageBreak(const FrameDrawing& drawing, const VxRect& page) {
    drawing.painter.fillSolidRect(page.left, page.top, page.right, page.top + 1,
                                  Globals().properties.outlineColor);
}

const EditPreview* PreviewOf(const CWpDocument& document) {
    return document.m_Editor ? document.m_Editor->m_pPreview.get() : nullptr;
}

void DrawPreview(const CWpDocument& document, const EditPreview& preview, CPage& page,
                 const FrameDrawing& drawing) {
    // Each frame is attached to the page just for its drawing and has no page afterwards.
    for (const auto& frame : preview.frames) {
        frame->setPage(document, &page, kAllParts);
        if (frame->m_bVisible) frame->draw(drawing);
        frame->setPage(document, nullptr, kAllParts);
    }
}

// Includes the pen stroke or table line that the user is drawing.
void DrawEditedPage(CWpDocument& document, CPage& page, const FrameDrawing& drawing) {
    const bool isDragging = HasDraggedFrames(document);
    CFrameRefList dragged = document.m_ObjectSelection;
    // This hides the frames in the document itself, so they must be made visible again once the
    // page is drawn.
    if (isDragging) dragged.setVisibleAll(false);
    drawPage(page, drawing);
    if (isDragging) return dragged.setVisibleAll(true);
    const EditPreview* preview = PreviewOf(document);
    if (preview && preview->page == page.m_nPageNumber) DrawPreview(document, *preview, page, drawing);
}

// The painter's pixels begin at `corner` of the view.
FrameDrawing DrawingOf(const TextView& view, RasterPainter& painter, CPage& page, VxPoint corner) {
    const CCmdEngine& engine = view.engine;
    FrameDrawing drawing{
        .painter = painter,
        .view = engine.fillDrawParams(&page),
        .aids = AidsOf(view),
        .showsPictures = GetPackedOption(engine.m_ViewOptions, PackedOptions::kShowPictures) != 0,
        .buildStep = engine.m_nBuildStep};
    // With a scroll of (0, 500) and a corner of (256, 0), drawing begins at (256, 500). The page
    // corner is computed from the shifted scroll, so it must come after this.
    drawing.view.scroll += corner;
    painter.state.pageCorner = drawing.view.toView(VxPoint());
    return drawing;
}

// Whether the slide shows no caret, selection or other editing state, so that an image of it can be reused.
bool IsAtRest(const TextView& view, const CPage& slide) {
    // A caret on another slide does not matter, but a preview counts against every slide,
    // whichever page it is for.
    const CFrame* edited = view.document.observer().caretFrame();
    return !PreviewOf(view.document) && !(edited && edited->m_pPage == &slide);
}

// Returns null if there is no image for this zoom.
const EngineBitmap* getPageImageForDraw(const TextView& view, const CPage& slide) {
    const EngineBitmap* image = slide.getCachedImage();
    // The size in pixels stands in for the zoom: an image of 800 x 600 is no longer used once the
    // slide measures 960 x 720.
    const VxPoint size = SizeOf(view.engine.getPageScreenRect(slide));
    return image && image->getSize() == PixelSize{size.x, size.y} ? image : nullptr;
}

void DrawVisiblePage(const TextView& view, RasterPainter& painter, EngineBitmap& bitmap, CPage& page,
                     VxPoint corner, std::span<const TextHighlight> highlights) {
    const CCmdEngine& engine = view.engine;
    FrameDrawing drawing = DrawingOf(view, painter, page, corner);
    drawing.highlights = highlights;
    const VxRect place = engine.getPageScreenRect(page).offsetBy(-corner.x, -corner.y);
    if (page.m_Slide.isUnread) return DrawUnreadSlide(view.document, drawing, place);

    const bool isMoving = view.memory.motion != XwpViewMemory::Motion::none;
    // Stored images contain no highlights, so a single highlight anywhere in the document makes
    // every slide be drawn directly.
    const bool mayCopy = view.document.m_bSlides && isMoving && highlights.empty() && IsAtRest(view, page);
    if (const EngineBitmap* image = mayCopy ? getPageImageForDraw(view, page) : nullptr) {
        bitmap.copyFrom(place.left, place.top, *image, 0, 0, image->width(), image->height());
    } else {
        drawPageBackground(view.document, drawing, view.isWebLayout() ? drawing.getPaintArea() : place);
        DrawEditedPage(view.document, page, drawing);
    }

    const bool isStrip = !view.isWebLayout() && !view.isSinglePage();
    if (view.document.m_bSlides && !engine.m_bSlideShow) {
        const bool isCurrent =
            isStrip && view.getPageCount() > 1 && page.m_nPageNumber == engine.getCurPageNum();
        DrawSlideFrame(painter, place, isCurrent ? kCurrentSlide : kPlainSlide);
    } else if (isStrip && page.m_nPageNumber > 1) {
        // The line covers the page's own top row, so page 2 carries the one between pages 1 and 2.
        DrawPageBreak(drawing, place);
    }
}

// ---- Selection and highlights

std::vector<VxRect> GetSelectedAreas(const TextView& view) {
    // An empty result also reaches GetSelectionBounds: a selection in a turned view, or one of
    // table cells, adds nothing to the bounds.
    if (view.context.rotation != 0 || GetWpSettings().viewRefreshSuspended) return {};
    const CTableSelection* cells = view.document.m_TableSelection.get();
    if (cells && cells->hasCells())
        return {};  // the app highlights selected cells itself (VxGetCellMarkRectInfo)
    return getSelectionRects(*view.document.m_Caret);
}

// Flips all bits of each 16-bit pixel, so 0xFFFF becomes 0. A second pass restores the pixel, so
// areas that overlap would cancel out there.
void Invert(PixelBlock& pixels, const VxRect& area) {
    const VxRect inside = Overlap(area, {0, 0, pixels.width, pixels.height});
    for (int32_t y = inside.top; HasInside(inside) && y < inside.bottom; ++y) {
        for (uint16_t& pixel : std::span(pixels.row16(y) + inside.left, pixels.row16(y) + inside.right))
            pixel = ~pixel;
    }
}

// The lines below the text that is being read aloud; none if there is none, or several beside a frame.
std::vector<VxRect> GetReadingMarks(const TextView& view) {
    constexpr int32_t kThickness = 2;
    const ReadingAloud* reading = view.engine.m_bKeepSelection ? view.memory.reading.get() : nullptr;
    const CLine* line = reading ? reading->piece.line : nullptr;
    const CPage* page = line ? line->getPage() : nullptr;
    if (!page) return {};
    // The length may reach past the line: a start of 10 and a length of 20 end at 25 in a line of
    // 25 characters.
    const int32_t start = reading->piece.index, end = std::min(start + reading->length, line->getCharCount());
    const std::optional<VxRect> text = getCharRangeRect(view.document, *line, start, end);
    if (!text || !view.engine.isPageVisible(page->m_nPageNumber)) return {};
    std::vector<VxRect> marks;
    storeHighlightPieces(view.document, *line, *text, marks);
    for (VxRect& mark : marks) {
        // The thickness is applied after the conversion to the screen, so it is 2 pixels at every
        // zoom. A mark whose bottom is 120 shrinks to rows 118 and 119; for vertical text it runs
        // along the left edge.
        mark = view.engine.docToScreenRect(page, mark);
        if (line->getFrame()->m_bVerticalText) {
            mark.right = mark.left + kThickness;
        } else {
            mark.top = mark.bottom - kThickness;
        }
    }
    return marks;
}

}  // namespace

void XwpDrawPages(const TextView& view, EngineBitmap& bitmap, VxPoint corner) {
    constexpr uint32_t kBlack = 0, kReadingRed = 0x0000DE, kDropGrey = 0x808080;
    const WorkBudget work(int64_t{bitmap.width()} * bitmap.height());
    RasterPainter painter;
    // Without a painter the bitmap keeps its old pixels, as it is filled only afterwards.
    if (!painter.attachBitmap(&bitmap)) return;
    bitmap.fill(view.engine.m_bSlideShow ? kBlack : Globals().properties.backgroundColor);
    const std::vector<TextHighlight> highlights = getTextHighlights(view.document);
    for (int32_t number = view.engine.m_nFirstVisiblePage; number <= view.engine.m_nLastVisiblePage;
         ++number) {
        if (CPage* page = view.document.getActivePages().getPage(number))
            DrawVisiblePage(view, painter, bitmap, *page, corner, highlights);
    }
    // Inversion works on finished pixels, so it must follow the pages. The marks come later still,
    // so that their colours are not inverted.
    for (VxRect area : GetSelectedAreas(view)) Invert(*bitmap.pixels(), area.offsetBy(-corner.x, -corner.y));
    const auto drawMark = [&](VxRect mark, uint32_t color) {
        if (mark.isEmpty()) return;
        mark.offset(-corner.x, -corner.y);
        painter.fillSolidRect(mark.left, mark.top, mark.right, mark.bottom, color);
    };
    for (const VxRect& mark : GetReadingMarks(view)) drawMark(mark, kReadingRed);
    drawMark(getDropCaretRect(view.document), kDropGrey);
}

bool HasDraggedFrames(const CWpDocument& document) {
    const EditPreview* preview = PreviewOf(document);
    // A preview alone is no drag: without this flag DrawEditedPage draws it together with its
    // page.
    return preview && preview->hidesSelection;
}

void XwpDrawDraggedFrames(const TextView& view, EngineBitmap& bitmap) {
    // Not checked for null, so HasDraggedFrames must have returned true. The corner passed below
    // is zero, so the bitmap must begin where the view does.
    const EditPreview& preview = *PreviewOf(view.document);
    CPage* page = view.document.getActivePages().getPage(preview.page);
    RasterPainter painter;
    if (page && painter.attachBitmap(&bitmap))
        DrawPreview(view.document, preview, *page, DrawingOf(view, painter, *page, {}));
}

bool NeedsSlideImage(const TextView& view, const CPage& slide) {
    // For a slide much larger than the view, drawing only the visible part is faster.
    constexpr int64_t kMostScreens = 2;
    // Multiplies in 64 bits: 50000 x 50000 is 2,500,000,000, too much for int32_t.
    const auto area = [](VxPoint size) { return int64_t{size.x} * size.y; };
    // For a view of 1080 x 1920 the limit is 4,147,200 pixels: a slide of 2160 x 1620 gets an
    // image, one of 2880 x 2160 does not.
    return !view.isSinglePage() && IsAtRest(view, slide) && !getPageImageForDraw(view, slide) &&
           area(SizeOf(view.engine.getPageScreenRect(slide))) <= kMostScreens * area(view.engine.m_szView);
}

bool MakeSlideImage(const TextView& view, CPage& slide) {
    const NoYield noYield;
    composeBeforePaint(view.document, slide);
    const VxRect place = view.engine.getPageScreenRect(slide);
    auto image = std::make_unique<EngineBitmap>();
    RasterPainter painter;
    // On failure the slide keeps the image it had, if any, because the new one is stored only at
    // the end.
    if (!image->create(SizeOf(place).x, SizeOf(place).y) || !painter.attachBitmap(image.get())) return false;
    // The slide's own corner becomes pixel (0, 0) of the image, wherever the slide stands in the
    // view.
    const FrameDrawing drawing = DrawingOf(view, painter, slide, place.topLeft());
    drawPageBackground(view.document, drawing, drawing.getPaintArea());
    // Draws neither preview nor slide border. DrawVisiblePage adds the border after copying, so
    // the image stays usable when another slide becomes current.
    drawPage(slide, drawing);
    slide.setCachedImage(std::move(image));
    return true;
}

VxRect GetSelectionBounds(const TextView& view) {
    std::vector<VxRect> areas = GetSelectedAreas(view);
    for (const TextHighlight& highlight : getTextHighlights(view.document)) {
        // Takes the whole line, so the bounds can be wider than the highlighted characters.
        if (const std::optional<VxRect> line = getLineRect(view.document, *highlight.line))
            areas.push_back(view.engine.docToScreenRect(highlight.line->getPage(), *line));
    }
    std::ranges::copy(GetReadingMarks(view), std::back_inserter(areas));
    VxRect bounds;
    for (VxRect area : areas) {
        // The first area becomes the bounds as it is, so the empty rectangle takes no part in the
        // union. Areas from 10 to 50 and from 30 to 90 then give 10 to 90.
        if (!bounds.isEmpty()) area.unite(bounds);
        bounds = area;
    }
    return bounds;
}

}  // namespace kx

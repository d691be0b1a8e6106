/*
 * Lays out the frames of a page and paints the page in layers from back to front, either into a
 * drawing supplied by the caller or into a new bitmap. The bitmap functions create and whiten an
 * image, and renderForView then composes, fills the background and draws, in that order. drawPage
 * does neither of the first two steps, so it shows the layout as it stands. Slides take their
 * background and further frames from a chain of masters, while other pages add columns, separators
 * and a grid.
 */
#include "engine/xwp/draw/page_draw.h"
#include "engine/common/task/task.h"

#include <algorithm>

#include "engine/common/task/work_budget.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/paint/tool_selection.h"
#include "engine/xwp/drawing/image_pool.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/text/page_number.h"

namespace kx {

namespace {

constexpr uint32_t kPaperWhite = 0xFFFFFF;

// Such a page is not held to its stored height: drawPage does not clip it to its rectangle,
// DrawLayers gives it no master, and its image takes the proportions of default paper.
bool IsLongPage(const CPage& page) {
    const CWpDocument* document = page.getDocument();
    return document && page.m_pOwnerList == &document->m_AltPages;
}

VxRect PageRectOf(const CPage& page, const CDrawParams& view) {
    return view.toView(VxRect(0, 0, page.m_Size.width, page.m_Size.height));
}

// From the page's corner, so that the tiles move with it.
void DrawPictureTiled(const FrameDrawing& drawing, const VxRect& area, CPictureData& picture,
                      bool washesOut) {
    constexpr int32_t kPictureDpi = 96;
    ImageInfo info;
    if (!picture.getImageInfo(info)) return;
    // A picture pixel counts as 1/96 inch, so 150 percent zoom at 192 dpi gives 300 percent, and a
    // picture 100 pixels wide makes tiles of 300. The minimum of 1 keeps the loops below advancing
    // and their remainder defined.
    const int32_t percent = MulDivRound(drawing.view.zoom, drawing.view.dpiX, kPictureDpi);
    const PixelSize size{std::max(MulDivRound(info.width, percent, 100), 1),
                         std::max(MulDivRound(info.height, percent, 100), 1)};
    EngineBitmap tile;
    if (!preparePictureBitmap(picture.bitmap, size, {.washout = washesOut}, tile)) return;

    const VxPoint corner = drawing.view.toView(VxPoint());
    const auto firstTile = [](int32_t edge, int32_t origin, int32_t side) {
        // Finds the last tile edge at or before the area's edge. The remainder in C++ may be
        // negative, hence the second one: edge 10, origin 95 and side 30 give -25, then 5, and the
        // first tile starts at 5, three tiles before the origin.
        return edge - ((edge - origin) % side + side) % side;
    };
    for (int32_t y = firstTile(area.top, corner.y, size.height); y < area.bottom; y += size.height) {
        for (int32_t x = firstTile(area.left, corner.x, size.width); x < area.right; x += size.width)
            drawing.painter.bitmap()->drawScaledFrom({x, y, x + size.width, y + size.height}, tile, area);
    }
}

// Whether a row of columns has lines of the section that begins there or on an earlier page.
bool HasLinesOfSection(const CPage& page, const CFrame* firstColumn) {
    const CLine* line = firstColumn ? firstColumn->getFirstLine() : nullptr;
    // The page's own section decides if the row has no column, the column has no line or the line
    // has no section.
    const CSectionBreak* section =
        line && line->m_pSection ? line->m_pSection.get() : page.m_Flow.section.get();
    return section && section->hasColumnLines;
}

void DrawColumnSeparators(const CPage& page, const FrameDrawing& drawing) {
    constexpr uint32_t kBlack = 0;
    const CPageSetup& setup = page.m_Setup;
    // Separators of the page setup take precedence and bring their own colour. Without a colour
    // they do not count, and the section may still ask for black lines between columns, but not
    // between rows.
    const bool hasOwn = setup.hasSeparator && setup.separatorColor != CPageSetup::kNoColor;
    const uint32_t color = hasOwn ? static_cast<uint32_t>(setup.separatorColor) : kBlack;
    const auto draw = [&](const std::optional<LineSegment>& line) {
        if (!line) return;
        const VxPoint from = drawing.view.toView(line->start), to = drawing.view.toView(line->end);
        DrawLineWithPen(drawing.painter, from.x, from.y, to.x, to.y, 1, color);
    };
    const CFrame* frame = page.m_pColumns->getFirst();
    for (int row = 0; row < setup.getRowCount(); ++row) {
        const int columns = setup.getColumnCount(row);
        const bool hasLines = hasOwn || HasLinesOfSection(page, frame);
        for (int column = 0; hasLines && column + 1 < columns; ++column)
            draw(setup.getColumnSeparator(row, column));
        // The columns of all rows are in one list, so this steps to the first column of the next
        // row: after a row of two, the third frame. If the list ends early, frame stays null and
        // the page's section decides for the remaining rows.
        for (int column = 0; frame && column < columns; ++column) frame = frame->getNextInList();
        if (hasOwn && row + 1 < setup.getRowCount()) draw(setup.getRowSeparator(row, page.m_Size.width));
    }
}

void DrawPageGrid(const CPage& page, const FrameDrawing& drawing) {
    constexpr uint32_t kGridGrey = 0xC0C0C0;
    const int32_t spacing = MillimetresToTwips(drawing.aids.gridMillimetres);
    if (spacing <= 0) return;
    const VxRect area = drawing.getPaintArea(), seen = drawing.view.toPage(area);
    // Rounds down to a grid line but never to the page edge itself. With a spacing of 567, an edge
    // at 2000 starts at 1701 and an edge at 100 starts at 567.
    const auto first = [&](int32_t edge) { return std::max(edge / spacing, 1) * spacing; };
    for (int32_t x = first(seen.left); x < std::min(seen.right + spacing, page.m_Size.width); x += spacing) {
        const int32_t pixel = drawing.view.toView(VxPoint(x, 0)).x;
        drawing.painter.fillSolidRect(pixel, area.top, pixel + 1, area.bottom, kGridGrey);
    }
    for (int32_t y = first(seen.top); y < std::min(seen.bottom + spacing, page.m_Size.height); y += spacing) {
        const int32_t pixel = drawing.view.toView(VxPoint(0, y)).y;
        drawing.painter.fillSolidRect(area.left, pixel, area.right, pixel + 1, kGridGrey);
    }
}

void DrawMaster(CWpDocument& document, CPage& page, const FrameDrawing& drawing) {
    CPage* master = page.getMasterPage(&document);
    if (!master) return;
    const auto drawFramesOf = [&](const CPage& source) {
        // Both sides of a master's text are drawn here, and so lie beneath the page's own frames.
        for (TextSide side : {TextSide::behind, TextSide::inFront})
            document.m_MasterFrames.drawPageFrames(drawing, source, side);
    };
    if (page.m_bShowsMasterFrames) {
        // The master of a slide's master lies lowest. The comparison keeps a master that names
        // itself from being drawn twice.
        const CPage* above = document.m_bSlides ? master->getMasterPage(&document) : nullptr;
        if (above && above != master && master->m_bShowsMasterFrames) drawFramesOf(*above);
        drawFramesOf(*master);
    }
    // A background of the page's own replaces that of the master.
    if (!page.m_pBackground && master->m_pBackground) master->m_pBackground->draw(drawing);
}

// Later layers cover earlier ones, so the order of these calls is the stacking order of the page.
void DrawLayers(CWpDocument& document, CPage& page, const FrameDrawing& drawing) {
    if (document.m_bSlides) {
        if (CFrame* background = findSlideBackground(document, page)) background->draw(drawing);
    }
    if (!IsLongPage(page)) DrawMaster(document, page, drawing);
    if (page.m_pBackground) page.m_pBackground->draw(drawing);
    if (!document.m_bMasterEditing) DrawPageNumber(page, drawing);

    CFrameList& floating = page.getDocFrameList(document);
    floating.drawPageFrames(drawing, page, TextSide::behind);
    if (document.m_bSlides) {
        // The background frame of a slide is one of its page frames and lies behind the text. It
        // was drawn first, so only the front frames are taken here; otherwise it would cover what
        // came from the masters.
        page.m_pPageFrames->drawAll(drawing, TextSide::inFront);
    } else {
        page.m_pColumns->drawAll(drawing);
        page.m_pPageFrames->drawAll(drawing);
        DrawColumnSeparators(page, drawing);
        DrawPageGrid(page, drawing);
    }
    floating.drawPageFrames(drawing, page, TextSide::inFront);
    if (page.m_pOverlay && page.m_bDrawOverlay) page.m_pOverlay->draw(drawing);
}

// The size of the slides may have changed, which masters share.
void FitBackground(const CWpDocument& document, CPage& page) {
    // The first slide sets the size for every page that is fitted, including masters; without one,
    // the frames keep their rectangles.
    const CPage* slide = document.m_Pages.getPage(1);
    if (!slide) return;
    const VxRect area(0, 0, slide->m_Size.width, slide->m_Size.height);
    for (CFrame& frame : *page.m_pPageFrames)
        if (frame.m_bBehindText && frame.m_rcFrame != area) frame.setRect(area);
}

// The zoom is in whole percent, so the exact scale is set with the resolution.
CDrawParams ViewAtScale(double pixelsPerTwip) {
    // The scale is the product of resolution and percent, with 1440 twips to the inch. For a
    // product of 7300, 96 dpi comes closest with 76 percent, or 7296, but 100 dpi at 73 percent is
    // exact. On a tie the lower resolution stays.
    const double wanted = pixelsPerTwip * 1440 * 100;
    const auto errorOf = [&](const CDrawParams& view) {
        return std::abs(1.0 * view.dpiX * view.zoom - wanted);
    };
    CDrawParams best{1, 1, 1};
    for (int32_t dpi = 96; dpi < 192; ++dpi) {
        const CDrawParams view{dpi, dpi, std::max(ToInt(wanted / dpi + 0.5), 1)};
        if (errorOf(view) < errorOf(best)) best = view;
    }
    return best;
}

}  // namespace

void composeBeforePaint(CWpDocument& document, CPage& page) {
    // For slides the master of a layout or master is drawn first.
    CPage* master = document.m_bSlides ? page.getMasterPage(&document) : nullptr;
    // Within one list the recursion goes only to a lower page number, so a page that is its own
    // master ends it.
    if (master && (master->m_pOwnerList != page.m_pOwnerList || master->m_nPageNumber < page.m_nPageNumber))
        composeBeforePaint(document, *master);
    // The background must have its new rectangle before its content is laid out in it.
    if (document.m_bSlides) FitBackground(document, page);
    for (CFrame& frame : *page.m_pPageFrames) layoutFrameContent(document, frame);
    // Laying out a frame may destroy others.
    std::vector<int32_t> floating;
    // Only ids are kept across the layout calls, and each is looked up again, so a frame that has
    // gone is skipped and no dangling pointer is used. Frames anchored to a line are left out of
    // this pass.
    CFrameList& frames = page.getDocFrameList(document);
    for (const CFrame& frame : frames) {
        if (frame.m_pPage == &page && !frame.m_pAnchorLine) floating.push_back(frame.getId());
    }
    for (int32_t id : floating) {
        if (CFrame* frame = frames.findById(id)) layoutFrameContent(document, *frame);
    }
}

CFrame* findSlideBackground(const CWpDocument& document, CPage& slide) {
    constexpr int kLevels = 3;
    CPage* page = &slide;
    // The nearest background wins: the slide's own, then that of its master, then that of the
    // master's master. The fixed number of levels also ends a circular chain. The result is null
    // if none has one.
    for (int level = 0; page && level < kLevels; ++level, page = page->getMasterPage(&document)) {
        for (CFrame& frame : *page->m_pPageFrames) {
            if (frame.m_bBehindText && !frame.m_bExcludedFromPage) return &frame;
        }
    }
    return nullptr;
}

void drawPageBackground(const CWpDocument& document, const FrameDrawing& drawing, const VxRect& pixels) {
    const ClipScope page(drawing, pixels);
    if (!page.isOpen()) return;
    const VxRect area = drawing.getPaintArea();
    // A colour of -1 means that none is set, and the paper is white. The image is tiled over the
    // colour, which shows wherever the picture lets it through.
    const int32_t color = document.m_nBackgroundColor;
    drawing.painter.fillSolidRect(area.left, area.top, area.right, area.bottom,
                                  color == -1 ? kPaperWhite : static_cast<uint32_t>(color));
    if (document.m_pBackgroundImage)
        DrawPictureTiled(drawing, area, *document.m_pBackgroundImage->m_pPicture,
                         document.m_bWashedOutBackground);
}

void drawPage(CPage& page, const FrameDrawing& drawing) {
    // One factor is widened first, so that the number of pixels is multiplied in 64 bits.
    const WorkBudget work(int64_t{drawing.painter.width()} * drawing.painter.height());
    CWpDocument* document = page.getDocument();
    const ClipScope edges(drawing,
                          IsLongPage(page) ? drawing.getPaintArea() : PageRectOf(page, drawing.view));
    if (!document || !edges.isOpen()) return;
    // The page is set on a copy, which leaves the caller's drawing unchanged.
    FrameDrawing onPage = drawing;
    onPage.page = &page;
    DrawLayers(*document, page, onPage);
}

void renderForView(CPage& page, const CDrawParams& view, EngineBitmap& bitmap) {
    CWpDocument* document = page.getDocument();
    RasterPainter painter;
    // On this early return the bitmap keeps what the caller filled it with.
    if (!document || !painter.attachBitmap(&bitmap)) return;
    // Held until the drawing is done, so that it covers both the layout and the painting that
    // relies on it.
    const NoYield noYield;
    composeBeforePaint(*document, page);
    painter.state.pageCorner = view.toView(VxPoint());
    const FrameDrawing drawing{painter, view};
    drawPageBackground(*document, drawing, PageRectOf(page, view));
    drawPage(page, drawing);
}

VxPoint getPageImageSize(const CPage& page) {
    const CPageSize paper;
    const CPageSize& size = page.m_Size;
    // A long page keeps its width and takes its height from default paper: if that were 12000 by
    // 16000, a page 6000 wide would give 8000.
    return {size.width, IsLongPage(page) ? MulDivRound(size.width, paper.height, paper.width) : size.height};
}

bool renderToBitmap(CPage& page, int32_t dpi, int32_t zoom, EngineBitmap& bitmap) {
    const CDrawParams view{dpi, dpi, zoom};
    const VxPoint size = view.toView(getPageImageSize(page));
    // Rounding at a small zoom can give a side of zero, so each is at least one pixel. The result
    // is false only if the bitmap cannot be created.
    if (!bitmap.create(std::max(size.x, 1), std::max(size.y, 1))) return false;
    bitmap.fill(kPaperWhite);
    renderForView(page, view, bitmap);
    return true;
}

std::unique_ptr<EngineBitmap> renderPageThumbnail(CPage& page, VxPoint box) {
    // Very small letters are illegible, so a small image is scaled down from a larger one.
    constexpr int32_t kLeastDrawnSide = 700;
    const NoYield noYield;
    const VxPoint twips = getPageImageSize(page);
    if (twips.x < 1 || twips.y < 1 || box.x < 1 || box.y < 1) return nullptr;
    // The smaller ratio fits the whole page in the box. A page of 12000 by 16000 in a box of 300
    // by 300 has a scale of 0.01875 and becomes 225 by 300; the clamp keeps a very narrow page at
    // least one pixel wide.
    const double scale = std::min(1.0 * box.x / twips.x, 1.0 * box.y / twips.y);
    const VxPoint size(std::clamp(ToInt(twips.x * scale + 0.5), 1, box.x),
                       std::clamp(ToInt(twips.y * scale + 0.5), 1, box.y));

    // The smallest whole factor that brings the longer side to at least 700: for 300 it is 699 /
    // 300 + 1 = 3, so the page is drawn at 675 by 900 and then reduced. From 700 upwards the
    // factor is 1 and the drawn image is returned as it is.
    const int32_t factor = (kLeastDrawnSide - 1) / std::max(size.x, size.y) + 1;
    auto drawn = std::make_unique<EngineBitmap>();
    if (!drawn->create(factor * size.x, factor * size.y)) return nullptr;
    drawn->fill(kPaperWhite);
    renderForView(page, ViewAtScale(factor * scale), *drawn);
    if (factor == 1) return drawn;
    auto image = std::make_unique<EngineBitmap>();
    return drawn->scaledCopyTo(size.x, size.y, *image) ? std::move(image) : nullptr;
}

}  // namespace kx

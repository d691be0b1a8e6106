/*
 * Renders single pages into bitmaps of the caller. The painting functions hold a NoYield and get
 * their page from LoadPage, which lays out the text up to it; they differ in how they choose the
 * scale. PaintXwpPage first gives a web layout the width of the paper or of the screen.
 * CutLongPageIntoSheets paints nothing: it collects the places of the lines and chooses the cuts
 * between sheets from them.
 */
#include "engine/viewer/paint_xwp/page_images.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ranges>
#include <span>

#include "engine/api/state/globals.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/image/codec/image_detect.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/paper_layout.h"
#include "engine/viewer/paint_xwp/read_aloud.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/edit/turned_text_box.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

CPage* LoadPage(CWpDocument& document, int32_t number) {
    // Loading may end before this number is reached, so callers have to expect null.
    if (number >= 1) loadMorePages(document, number);
    // Printing and thumbnails visit all pages, and the decoded pictures of each would fill the memory.
    document.m_CmdEngine->purgeFarPageCaches();
    return document.getActivePages().getPage(number);
}

// Twips below the top of the page.
struct LinePlace {
    int32_t top = 0;
    int32_t baseline = 0;
    int32_t bottom = 0;
};

// From top to bottom. The line that holds a table has no height: the table has lines of its own.
std::vector<LinePlace> PlacesOfLines(CWpDocument& document, const CPage& page) {
    std::vector<LinePlace> places;
    for (const CLine* line : GetReadingLines(document, page)) {
        const CFrame& frame = *line->getFrame();
        // Lines left out here have no influence on where the sheets are cut.
        if (!line->isPlaced() || frame.m_bVerticalText) continue;
        const int32_t baseline = frame.m_rcFrame.top + line->m_nBaseline + getTextDrop(document, *line);
        if (line->m_Holds.table)
            places.push_back({baseline, baseline, baseline});
        else
            places.push_back({frame.m_rcFrame.top + line->getTop(), baseline, baseline + line->m_nDescent});
    }
    // EndOfSheet uses binary search by `top`, and reading order does not give that: a second
    // column starts again at the top.
    std::ranges::sort(places, {}, &LinePlace::top);
    return places;
}

// Where the sheet of paper that begins at `top` ends: above the lines that do not fit.
int32_t EndOfSheet(std::span<const LinePlace> lines, int32_t top, int32_t height) {
    const int32_t paperEnd = top + height;
    // The line that begins exactly at `top` is not in the range. A line taller than the paper is
    // therefore cut at the paper's end, and the result is always below `top`.
    const auto first = std::ranges::upper_bound(lines, top, {}, &LinePlace::top),
               last = std::ranges::lower_bound(lines, paperEnd, {}, &LinePlace::top);
    int32_t end = paperEnd;
    for (const LinePlace& line : std::ranges::subrange(first, last) | std::views::reverse) {
        // Columns of different line heights may have no common gap, so the search for one has a limit.
        const bool isCutByEnd = line.baseline > end && line.top >= top + height / 2;
        if (line.bottom > paperEnd || isCutByEnd) end = line.top;
    }
    return end;
}

}  // namespace

void PaintXwpPage(const PageView& view, EngineBitmap& bitmap) {
    const NoYield noYield;
    CWpDocument* document = GetOpenTextDocument();
    if (WpDocumentHost* host = document ? GetDocumentHost(*GetEngineContext()) : nullptr) {
        // Comes before LoadPage, since a new width lays out the text again. At 96 dpi, a bitmap
        // 816 pixels wide makes 12240 twips.
        if (view.isPrinting)
            fitLongPageToPaper(*host, PixelsToTwips(bitmap.width(), view.dpi, 100));
        else
            fitLongPageToScreen(*host);
    }
    CPage* page = document ? LoadPage(*document, view.currentPage) : nullptr;
    if (!page) return;
    const CDrawParams place{.dpiX = view.dpi, .dpiY = view.dpi, .zoom = view.zoom, .scroll = view.scroll};
    renderForView(*page, place, bitmap);
}

std::vector<int32_t> CutLongPageIntoSheets(CWpDocument& document, int32_t paperHeight) {
    std::vector<int32_t> tops{0};
    if (!document.m_bContinuousView) return tops;
    // The cuts need the places of all lines, so the whole text has to be laid out first.
    finishLoading(document);
    const CPage& page = *document.m_AltPages.getPage(1);
    const std::vector<LinePlace> lines = PlacesOfLines(document, page);
    int32_t bottom = 0;
    // The last baseline ends the content, so what hangs below it does not get a sheet of its own.
    // With paper of 1000, a last baseline at 2300 and no line in the way, the sheets begin at 0,
    // 1000 and 2000.
    for (const LinePlace& line : lines) bottom = std::max(bottom, line.baseline);
    for (int32_t top = EndOfSheet(lines, 0, paperHeight); top < bottom;
         top = EndOfSheet(lines, top, paperHeight))
        tops.push_back(top);
    return tops;
}

std::unique_ptr<EngineBitmap> XwpRenderPageImage(CWpDocument& document, int32_t number, VxPoint box) {
    const NoYield noYield;
    CPage* page = LoadPage(document, number);
    const TurnedTextBox asInFile(document);
    return page ? renderPageThumbnail(*page, box) : nullptr;
}

bool PaintPageAsScreen(CWpDocument& document, int32_t number, int32_t dpi, EngineBitmap& bitmap) {
    const NoYield noYield;
    CPage* page = LoadPage(document, number);
    if (!page) return false;
    const VxPoint twips = getPageImageSize(*page), gap = GetWpSettings().pageGap;
    CDrawParams place{dpi, dpi};
    // Measured before the zoom is set, with a gap on both sides of the page; the percentages below
    // relate to this size.
    const VxPoint full = place.toView(VxPoint(twips.x + 2 * gap.x, twips.y + 2 * gap.y));
    const auto percentOf = [](int32_t pixels, int32_t whole) {
        return ToInt(100.0 * pixels / std::max(whole, 1));
    };
    place.zoom = percentOf(bitmap.width(), full.x);
    // In portrait format the smaller percentage wins: 1080 x 1920 pixels for a full size of 900 x
    // 2000 give 120 and 96, so 96. Otherwise only the width counts and the page may run out at the
    // bottom.
    if (bitmap.width() < bitmap.height())
        place.zoom = std::min(place.zoom, percentOf(bitmap.height(), full.y));
    place.zoom = std::max(place.zoom, 1);
    const VxPoint size = place.toView(twips);
    // Centred, but never above the upper edge: a page of 2100 pixels in a bitmap of 1080 begins at
    // 0, not at -510.
    place.pageOrigin = {(bitmap.width() - size.x) / 2, std::max((bitmap.height() - size.y) / 2, 0)};
    bitmap.fill(Globals().properties.backgroundColor);
    renderForView(*page, place, bitmap);
    return true;
}

std::string writePageThumbnail(CWpDocument& document, int32_t page, VxPoint box) {
    const std::unique_ptr<EngineBitmap> image = XwpRenderPageImage(document, page, box);
    char name[48];
    // Page 7 gives "007". The name depends on the number alone, so a later thumbnail with this
    // number replaces the file in the same folder.
    std::snprintf(name, sizeof name, "/tvk_thumbnailimage%03d.jpg", page);
    const std::string path = GetTempDirectory() + name;
    return image && image->saveToFile(path, kFormatJpeg) ? path : std::string();
}

}  // namespace kx

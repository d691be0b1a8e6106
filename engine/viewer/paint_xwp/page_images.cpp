#include "engine/viewer/paint_xwp/page_images.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/api/state/globals.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/image/codec/image_detect.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

constexpr uint32_t kPaperWhite = 0xFFFFFF;

CPage* LoadPage(CWpDocument& document, int32_t number) {
    if (number >= 1) loadMorePages(document, number);
    // Printing and thumbnails visit all pages, and the decoded pictures of each would fill the memory.
    document.m_CmdEngine->purgeFarPageCaches();
    return document.getActivePages().getPage(number);
}

// How much of a sheet of paper of this height is used if it begins at `top`: it ends above the first line
// that does not fit. The search starts at `line`, and sets it to that line.
int32_t UsedHeightAt(int32_t top, int32_t height, const CLine*& line) {
    const auto topOf = [&] { return line->getFrame()->m_rcFrame.top + line->getTop() - top; };
    while (line && topOf() + line->m_nAscent * 3 / 2 <= height) line = line->getNextInList();
    return line && topOf() > 0 ? std::min(topOf(), height) : height;
}

}  // namespace

void PaintXwpPage(const PageView& view, EngineBitmap& bitmap) {
    const NoYield noYield;
    CWpDocument* document = GetOpenTextDocument();
    CPage* page = document ? LoadPage(*document, view.currentPage) : nullptr;
    if (!page) return;
    const CDrawParams place{.dpiX = view.dpi, .dpiY = view.dpi, .zoom = view.zoom, .scroll = view.scroll};
    renderForView(*page, place, bitmap);
    if (!view.isPrinting || !document->m_bContinuousView) return;
    // A line that does not fit completely is moved to the next sheet.
    int32_t end = bitmap.height();
    const int32_t paper = PixelsToTwips(bitmap.height(), view.dpi, view.zoom);
    for (const int32_t top : CutLongPageIntoSheets(*document, paper)) {
        const int32_t y = place.toView(VxPoint(0, top)).y;
        if (y > 0) end = std::min(end, y);
    }
    DibFillRect(*bitmap.pixels(), 0, end, bitmap.width(), bitmap.height() - end, kPaperWhite, 255);
}

std::vector<int32_t> CutLongPageIntoSheets(CWpDocument& document, int32_t paperHeight) {
    std::vector<int32_t> tops{0};
    if (!document.m_bContinuousView) return tops;
    finishLoading(document);
    const CPage& page = *document.m_AltPages.getPage(1);
    const CLine* last = page.getLastLine();
    const int32_t bottom = last ? last->getFrame()->m_rcFrame.top + last->m_nBaseline : 0;
    const int32_t height = std::min(getPageImageSize(page).y, paperHeight);
    const CLine* line = page.getFirstLine();
    for (int32_t top = UsedHeightAt(0, height, line); top < bottom; top += UsedHeightAt(top, height, line))
        tops.push_back(top);
    return tops;
}

std::unique_ptr<EngineBitmap> XwpRenderPageImage(CWpDocument& document, int32_t number, VxPoint box) {
    const NoYield noYield;
    CPage* page = LoadPage(document, number);
    return page ? renderPageThumbnail(*page, box) : nullptr;
}

bool PaintPageAsScreen(CWpDocument& document, int32_t number, int32_t dpi, EngineBitmap& bitmap) {
    const NoYield noYield;
    CPage* page = LoadPage(document, number);
    if (!page) return false;
    const VxPoint twips = getPageImageSize(*page), gap = GetWpSettings().pageGap;
    CDrawParams place{dpi, dpi};
    const VxPoint full = place.toView(VxPoint(twips.x + 2 * gap.x, twips.y + 2 * gap.y));
    place.zoom = 100 * bitmap.width() / std::max(full.x, 1);
    if (bitmap.width() < bitmap.height())
        place.zoom = std::min(place.zoom, 100 * bitmap.height() / std::max(full.y, 1));
    place.zoom = std::max(place.zoom, 1);
    const VxPoint size = place.toView(twips);
    place.pageOrigin = {(bitmap.width() - size.x) / 2, std::max((bitmap.height() - size.y) / 2, 0)};
    bitmap.fill(Globals().properties.backgroundColor);
    renderForView(*page, place, bitmap);
    return true;
}

std::string writePageThumbnail(CWpDocument& document, int32_t page, VxPoint box) {
    const std::unique_ptr<EngineBitmap> image = XwpRenderPageImage(document, page, box);
    char name[48];
    std::snprintf(name, sizeof name, "/tvk_thumbnailimage%03d.jpg", page);
    const std::string path = GetTempDirectory() + name;
    return image && image->saveToFile(path, kFormatJpeg) ? path : std::string();
}

}  // namespace kx

// What the items of a page are painted on: a bitmap that shows the page from view.scroll on, at the view's
// zoom. It leads from twips of the page to pixels of the bitmap.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/paint/clip_region.h"
#include "engine/paint/raster_painter.h"
#include "engine/viewer/memo/memo_element.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

class EngineBitmap;

// At the view's zoom. Wherever an item claims to be, it stays within what can be reckoned with.
int32_t PixelsOnPage(const PageView& view, int32_t twips);

class PageCanvas {
public:
    // Both must outlive the canvas.
    PageCanvas(const PageView& view, EngineBitmap& bitmap);

    const PageView& view;
    RasterPainter painter;

    // Items that were laid out anew for the screen have a second place for that.
    bool isLaidOutAnew() const { return view.hasFlag(PageView::kSingleBitmap); }
    const MemoRect& rectOf(const MemoElement& item) const { return item.getRect(isLaidOutAnew()); }

    int32_t lengthOf(int32_t twips) const { return PixelsOnPage(view, twips); }
    VxPoint pixelOf(VxPoint twips) const;
    VxRect pixelsOf(const MemoRect& rect) const { return pixelsOf(twipsOf(rect)); }
    VxRect pixelsOf(const VxRect& twips) const;
    VxRect twipsOf(const VxRect& pixels) const;
    static VxRect twipsOf(const MemoRect& rect);

    // What the bitmap shows of the page, in twips.
    const VxRect& shownPart() const { return m_shownPart; }

    // Polygons can cut an area out of the page for the items that follow. Areas are kept one above the other;
    // only the last one counts, and without a region it leaves everything visible.
    std::vector<std::optional<ClipRegion>> clips;
    ClipRegion* clip() { return clips.empty() || !clips.back() ? nullptr : &*clips.back(); }

private:
    VxRect m_shownPart;
};

}  // namespace kx

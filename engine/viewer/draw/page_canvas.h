// The target for painting the items of a page: a bitmap that shows the page from view.scroll on, at the
// view's zoom. Converts twips of the page to pixels of the bitmap.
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

// At the view's zoom. The result is limited, so that sums of coordinates from damaged files cannot overflow.
int32_t PixelsOnPage(const PageView& view, int32_t twips);

class PageCanvas {
public:
    // Both must outlive the canvas.
    PageCanvas(const PageView& view, EngineBitmap& bitmap);

    const PageView& view;
    RasterPainter painter;

    // In the reflow view the items use their override rectangles.
    bool isLaidOutAnew() const { return view.hasFlag(PageView::kSingleBitmap); }
    const MemoRect& rectOf(const MemoElement& item) const { return item.getRect(isLaidOutAnew()); }

    int32_t lengthOf(int32_t twips) const { return PixelsOnPage(view, twips); }
    VxPoint pixelOf(VxPoint twips) const;
    VxRect pixelsOf(const MemoRect& rect) const { return pixelsOf(twipsOf(rect)); }
    VxRect pixelsOf(const VxRect& twips) const;
    VxRect twipsOf(const VxRect& pixels) const;
    static VxRect twipsOf(const MemoRect& rect);

    // The part of the page that the bitmap shows, in twips.
    const VxRect& shownPart() const { return m_shownPart; }

    // The stack of clip regions that polygons set for the items after them. Only the top one is used; if it
    // has no region, everything is visible.
    std::vector<std::optional<ClipRegion>> clips;
    ClipRegion* clip() { return clips.empty() || !clips.back() ? nullptr : &*clips.back(); }

private:
    VxRect m_shownPart;
};

}  // namespace kx

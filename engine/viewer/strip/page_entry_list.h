// The positions of the pages in the continuous view, with the content and tiles of those near the screen.
//
// The position of one page determines all others: they follow above and below it with a gap, each centred on
// its neighbours. So the layout does not depend on previous scrolling.
//
// Positions are in pixels of the unrotated view; rectangles exclude their right and bottom edges.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/viewer/view/tile_cache.h"

namespace kx {

class MemoPage;

struct LayoutPageEntry {
    int32_t page = 0;  // from 1
    VxRect rect{0, 0, 0, 0};
    std::shared_ptr<MemoPage> content;  // null until it is read
    PageTileCache tiles;
    int32_t undrawableAt = 0;  // the zoom at which drawing it has failed; not retried automatically

    bool isPlaced() const { return rect.left < rect.right && rect.top < rect.bottom; }
};

// The parameters of the layout.
struct StripMeasure {
    VxPoint screen;
    VxRect kept{0, 0, 0, 0};  // pages outside this area are released
    int32_t pageCount = 0;
    int32_t gap = 0;
    int32_t edgeGap = 0;      // between the first page and the top of the screen, and below the last page
    bool alignsLeft = false;  // instead of centring pages; then the last one may be scrolled to the top
    std::function<VxPoint(int32_t page)> sizeOf;
};

class PageEntryList {
public:
    // Shared with the job that draws the page, because the entry may be released meanwhile.
    using Entry = std::shared_ptr<LayoutPageEntry>;

    bool isEmpty() const { return m_entries.empty(); }
    const std::vector<Entry>& entries() const { return m_entries; }  // in the order of the pages
    void removeAll() { m_entries.clear(); }
    // Resets the list to this page, which has no position yet.
    void beginWith(int32_t page);
    // Null for a page that is not near the screen.
    Entry find(int32_t page) const;
    std::vector<Entry> meeting(const VxRect& area) const;
    // The page at this point, or the nearest one. Null only if there are no pages.
    Entry entryAt(VxPoint point) const;

    // Places the page at `corner` and all others around it. Then moves the strip, if necessary, to avoid
    // unneeded space beside the pages, below the last and above the first one.
    void arrange(int32_t page, VxPoint corner, const StripMeasure& measure);
    // Limits a scroll movement to the scroll range. The strip moves in the opposite direction.
    VxPoint clampDelta(VxPoint delta, const StripMeasure& measure) const;

private:
    void buildAround(int32_t page, VxRect rect, const StripMeasure& measure);
    void shift(int32_t dx, int32_t dy, const StripMeasure& measure);

    std::vector<Entry> m_entries;
};

}  // namespace kx

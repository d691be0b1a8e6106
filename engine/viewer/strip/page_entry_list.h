// Where the pages of a strip are, and what is kept of those near the screen.
//
// The place of one page decides all others: they follow above and below it with a gap, each centred on its
// neighbours. So a strip that was moved about is exactly as one that was built at that place.
//
// Places are pixels of the view before it is turned; rectangles end before their right and bottom.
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
    int32_t undrawableAt = 0;  // the zoom at which drawing it has failed; nobody tries again by itself

    bool isPlaced() const { return rect.left < rect.right && rect.top < rect.bottom; }
};

// What the places depend on, beside that one page.
struct StripMeasure {
    VxPoint screen;
    VxRect kept{0, 0, 0, 0};  // pages that do not meet this are let go
    int32_t pageCount = 0;
    int32_t gap = 0;
    int32_t edgeGap = 0;      // between the first page and the top of the screen, and below the last page
    bool alignsLeft = false;  // in place of centred pages; the last one may then go up to the top
    std::function<VxPoint(int32_t page)> sizeOf;
};

class PageEntryList {
public:
    // Shared with the job that draws the page: it may be let go meanwhile.
    using Entry = std::shared_ptr<LayoutPageEntry>;

    bool isEmpty() const { return m_entries.empty(); }
    const std::vector<Entry>& entries() const { return m_entries; }  // in the order of the pages
    void removeAll() { m_entries.clear(); }
    // Only this page, which has no place yet.
    void beginWith(int32_t page);
    // Null for a page that is not near the screen.
    Entry find(int32_t page) const;
    std::vector<Entry> meeting(const VxRect& area) const;
    // The page at this point, or the nearest. Null only without pages.
    Entry entryAt(VxPoint point) const;

    // Puts the page there and all others around it. Then the strip moves as far as it must to leave no more
    // room than necessary: sideways, below the last page, above the first.
    void arrange(int32_t page, VxPoint corner, const StripMeasure& measure);
    // As much of this movement as there is to see. The strip moves the other way.
    VxPoint clampDelta(VxPoint delta, const StripMeasure& measure) const;

private:
    void buildAround(int32_t page, VxRect rect, const StripMeasure& measure);
    void shift(int32_t dx, int32_t dy, const StripMeasure& measure);

    std::vector<Entry> m_entries;
};

}  // namespace kx

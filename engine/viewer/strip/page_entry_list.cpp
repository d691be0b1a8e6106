/*
 * Keeps the pages near the screen as a vertical strip of rectangles in screen coordinates.
 * buildAround is the one place where the strip is laid out: it puts one page at a given rectangle
 * and adds neighbours in both directions until the kept band is full. arrange and shift go through
 * it, while clampDelta only computes how far a scroll may go. Entries stay in page order without
 * gaps in the numbers, and the code relies on the first and last being the ends of the strip.
 */
#include "engine/viewer/strip/page_entry_list.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/view/page_rects.h"

namespace kx {

// ---- Finding pages

PageEntryList::Entry PageEntryList::find(int32_t page) const {
    const auto entry = std::ranges::find(m_entries, page, &LayoutPageEntry::page);
    return entry == m_entries.end() ? nullptr : *entry;
}

std::vector<PageEntryList::Entry> PageEntryList::meeting(const VxRect& area) const {
    std::vector<Entry> entries;
    // Pages that merely touch the edge of the area do not count.
    std::ranges::copy_if(m_entries, std::back_inserter(entries),
                         [&](const Entry& entry) { return HasInside(Overlap(entry->rect, area)); });
    return entries;
}

PageEntryList::Entry PageEntryList::entryAt(VxPoint point) const {
    const auto distance = [point](const Entry& entry) {
        const VxRect& rect = entry->rect;
        const bool isInside =
            rect.left <= point.x && point.x < rect.right && rect.top <= point.y && point.y < rect.bottom;
        const VxPoint centre = rect.center();
        // The value -1 is below every distance, so a page that contains the point wins; a point in
        // a gap goes to the page with the nearest centre. The result is null only for an empty
        // list.
        return isInside ? -1 : ToInt(std::hypot(point.x - centre.x, point.y - centre.y));
    };
    const auto nearest = std::ranges::min_element(m_entries, {}, distance);
    return nearest == m_entries.end() ? nullptr : *nearest;
}

// ---- Placing them

void PageEntryList::beginWith(int32_t page) {
    m_entries = {std::make_shared<LayoutPageEntry>()};
    m_entries.front()->page = page;
}

namespace {

// The rectangle of a page above or below its neighbour.
VxRect placePage(const VxRect& neighbour, VxPoint size, bool above, const StripMeasure& measure) {
    // A page 600 wide beside a neighbour at 100 that is 800 wide is centred on it at 200.
    const int32_t left =
        measure.alignsLeft ? neighbour.left : neighbour.left + (SizeOf(neighbour).x - size.x) / 2;
    const int32_t top = above ? neighbour.top - measure.gap - size.y : neighbour.bottom + measure.gap;
    return RectAt({left, top}, size);
}

// The widest visible page determines the horizontal scroll range.
VxRect WidestSeen(const std::vector<PageEntryList::Entry>& entries, const StripMeasure& measure) {
    VxRect widest(0, 0, 0, 0);
    for (const auto& entry : entries) {
        const bool isSeen = entry->rect.top < measure.screen.y && entry->rect.bottom > 0;
        if (isSeen && SizeOf(entry->rect).x > SizeOf(widest).x) widest = entry->rect;
    }
    return widest;
}

// How far the page is outside its horizontal scroll range.
int32_t OffSideways(const VxRect& page, const StripMeasure& measure) {
    const VxPoint size = SizeOf(page);
    // A page wider than the screen may move only until its edge meets the screen's. With a screen
    // of 1000 and a page of 1600, left stays within -600 to 0, so a page at -700 is off by 100.
    const int32_t left = size.x < measure.screen.x ? PageScreenRect(size, measure.screen).left
                                                   : std::clamp(page.left, measure.screen.x - size.x, 0);
    return left - page.left;
}

}  // namespace

// Leaves at least one entry, which shift and arrange rely on when they take the first and last.
void PageEntryList::buildAround(int32_t page, VxRect rect, const StripMeasure& measure) {
    std::vector<Entry> kept;
    const auto keep = [&](int32_t number, const VxRect& place) {
        // A page that stays in the strip keeps its entry object, and with it whatever else the
        // entry holds; only the number and rectangle are set anew. The old list is therefore
        // replaced only at the end.
        Entry entry = find(number);
        if (!entry) entry = std::make_shared<LayoutPageEntry>();
        entry->page = number;
        entry->rect = place;
        kept.push_back(std::move(entry));
    };
    const auto isNear = [&](const VxRect& place) {
        return place.top < measure.kept.bottom && place.bottom > measure.kept.top;
    };

    VxRect place = rect;
    for (int32_t above = page - 1; above >= 1 && place.top > measure.kept.top; --above) {
        place = placePage(place, measure.sizeOf(above), true, measure);
        if (isNear(place)) keep(above, place);
    }
    const VxRect first = place;
    // The pages above were collected from the nearest upwards; reversing them restores page order
    // before this page and those below are added.
    std::ranges::reverse(kept);
    if (isNear(rect)) keep(page, rect);
    place = rect;
    for (int32_t below = page + 1; below <= measure.pageCount && place.bottom < measure.kept.bottom;
         ++below) {
        place = placePage(place, measure.sizeOf(below), false, measure);
        if (isNear(place)) keep(below, place);
    }
    // If the strip was scrolled beyond its end, keeps the page at the end, so that arrange can correct the
    // position.
    if (kept.empty() && rect.top < measure.kept.top)
        keep(measure.pageCount, place);
    else if (kept.empty())
        keep(1, first);
    m_entries = std::move(kept);
}

void PageEntryList::shift(int32_t dx, int32_t dy, const StripMeasure& measure) {
    if (dx == 0 && dy == 0) return;
    // Holds the entry itself, because buildAround replaces the list.
    const Entry first = m_entries.front();
    VxRect rect = first->rect;
    buildAround(first->page, rect.offsetBy(dx, dy), measure);
}

void PageEntryList::arrange(int32_t page, VxPoint corner, const StripMeasure& measure) {
    buildAround(page, RectAt(corner, measure.sizeOf(page)), measure);
    const LayoutPageEntry& last = *m_entries.back();
    int32_t end = measure.screen.y - measure.edgeGap;
    if (measure.alignsLeft) end = std::min(end, SizeOf(last.rect).y);
    // The end is corrected before the beginning, so a document shorter than the screen ends up at
    // the top. With a screen of 1000 and an edge gap of 10, a single page from 400 to 700 first
    // moves down to 690, and the next step brings it back up to 10.
    if (last.page == measure.pageCount && last.rect.bottom < end) shift(0, end - last.rect.bottom, measure);
    const LayoutPageEntry& first = *m_entries.front();
    if (first.page == 1 && first.rect.top > measure.edgeGap)
        shift(0, measure.edgeGap - first.rect.top, measure);
    // Comes last because the vertical moves decide which pages are visible, and so which is the
    // widest.
    shift(OffSideways(WidestSeen(m_entries, measure), measure), 0, measure);
}

// ---- Moving them

namespace {

// Small enough that adding screen and page positions to it does not overflow, even when a scroll
// asks for the largest number.
constexpr int32_t kFarthest = std::numeric_limits<int32_t>::max() / 4;

// The height of the pages above or below this one. Stops counting when it exceeds `enough`.
int32_t HeightBeyond(const LayoutPageEntry& entry, int32_t step, int32_t enough,
                     const StripMeasure& measure) {
    int32_t height = 0;
    for (int32_t page = entry.page + step; page >= 1 && page <= measure.pageCount; page += step) {
        // Spares adding up a long document when the limit is already out of reach; the result may
        // exceed enough by part of a page.
        if (height >= enough) break;
        height += measure.gap + measure.sizeOf(page).y;
    }
    return height;
}

}  // namespace

VxPoint PageEntryList::clampDelta(VxPoint delta, const StripMeasure& measure) const {
    if (m_entries.empty()) return {};
    VxRect widest = WidestSeen(m_entries, measure);
    widest.offset(-delta.x, 0);
    // Pages move against the delta. With a screen of 1000, a page 1600 wide at -500 and a delta of
    // 300, the page would stand at -800, which is 200 too far, so the delta becomes 100.
    delta.x -= OffSideways(widest, measure);
    if (delta.y < 0) {
        const LayoutPageEntry& first = *m_entries.front();
        const int32_t enough = first.rect.top - std::max(delta.y, -kFarthest);
        const int32_t top = first.rect.top - HeightBeyond(first, -1, enough, measure);
        // If the strip begins at -200 and the edge gap is 10, a delta of -500 is cut to -210. The
        // inner minimum keeps a strip that already begins lower from being pushed the other way.
        delta.y = std::max(delta.y, std::min(top - measure.edgeGap, 0));
    } else if (delta.y > 0) {
        const LayoutPageEntry& last = *m_entries.back();
        const int32_t enough = std::min(delta.y, kFarthest) + 2 * measure.screen.y - last.rect.bottom;
        const int32_t bottom = last.rect.bottom + HeightBeyond(last, 1, enough, measure);
        // A strip that ends at 2500 on a screen of 1000, with an edge gap of 10, can scroll by at
        // most 1510.
        int32_t most = bottom + measure.edgeGap - measure.screen.y;
        // A last page shorter than the screen may be scrolled to the top.
        if (measure.alignsLeft) most = std::max(most, bottom - measure.sizeOf(measure.pageCount).y);
        delta.y = std::min(delta.y, std::max(most, 0));
    }
    return delta;
}

}  // namespace kx

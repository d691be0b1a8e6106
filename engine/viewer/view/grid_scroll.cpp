/*
 * Keeps the scroll position of a page of cells in three forms that have to agree: first cell,
 * offset within it, and pixel position. Each public function takes the main table of the page and
 * measures it through GridAxis; without a table the queries return zero or nothing, and the
 * scrolls do nothing. ScrollGridTo starts from a pixel and ScrollGridBy from the current cell
 * through Move, and both end in BeginAt, which writes all three forms together.
 */
#include "engine/viewer/view/grid_scroll.h"

#include <algorithm>
#include <cstdlib>

#include "engine/api/state/status.h"
#include "engine/common/numbers.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/grid_place.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

const MemoItem* TableOf(const PageView& view) { return view.page ? view.page->getMainItem() : nullptr; }

// The rows or the columns of the page, in pixels.
class GridAxis {
public:
    GridAxis(const PageView& view, const MemoItem& table, MemoAxis axis)
        : m_view(view), m_table(table), m_axis(axis) {}

    int32_t sizeOf(int32_t index) const {
        const MemoBand* band = hasBands() ? m_table.findBand(index, m_axis) : nullptr;
        return band ? sizeOf(*band) : usualSize();
    }
    std::vector<int32_t> sizesOfFirst(int32_t count) const {
        std::vector<int32_t> sizes(static_cast<size_t>(std::max(count, 0)), usualSize());
        if (!hasBands()) return sizes;
        for (const MemoBand& band : m_table.m_Bands) {
            // The band is cut to the requested range: for a count of 5, a band from 3 to 9 fills
            // cells 3 and 4. A count of 0 or less leaves the list empty, and no band is applied.
            const int32_t first = std::max(band.m_nFirst, 0), last = std::min(band.m_nLast, count - 1);
            if (band.m_nAxis == m_axis && first <= last)
                std::fill_n(sizes.begin() + first, last - first + 1, sizeOf(band));
        }
        return sizes;
    }
    int32_t startOf(int32_t index) const {
        // Starts as if all cells had the default size, then corrects for the band cells before
        // `index`. With a default of 20 and cells 2 to 4 of size 50, cell 4 starts at 80 + 2 * 30
        // = 140. The sum is kept in 64 bits so that large indexes do not overflow on the way.
        int64_t start = int64_t{index} * usualSize();
        if (!hasBands()) return saturate(start);
        for (const MemoBand& band : m_table.m_Bands) {
            if (band.m_nAxis != m_axis || band.m_nFirst >= index) continue;
            const int64_t cells = std::min(band.m_nLast + 1, index) - band.m_nFirst;
            start += cells * (sizeOf(band) - usualSize());
        }
        return saturate(start);
    }
    // How far the cell extends beyond the screen.
    int32_t overflowOf(int32_t index) const { return std::max(sizeOf(index) - screenSide(), 0); }

    // The last cell to which the view can scroll.
    int32_t lastFirst() const {
        const bool isRows = m_axis == MemoAxis::rows;
        if (isRows && Status().open.isReflowSource()) return lastFirstRowOfText();
        const int32_t count = isRows ? m_view.grid.count.row : m_view.grid.count.column;
        // If all cells fit on the screen, there is nowhere to scroll.
        if (startOf(count) <= screenSide()) return 0;
        // The number of cells that stay in view at the end. Of 100 rows, the last first row is 98
        // with bands and 97 in a uniform grid; columns can go on until one is left.
        const int32_t staying = !isRows ? 1 : hasBands() ? 2 : 3;
        return std::max(count - staying, 0);
    }

private:
    static int32_t saturate(int64_t value) { return ToInt(static_cast<double>(value)); }
    bool hasBands() const { return !IsUniformGridDocument(m_view); }
    int32_t pixels(int32_t twips) const { return TwipsToPixels(twips, m_view.dpi, m_view.zoom); }
    int32_t sizeOf(const MemoBand& band) const { return band.m_bHidden ? 0 : pixels(band.m_nSize); }
    int32_t usualSize() const {
        return pixels(m_axis == MemoAxis::columns ? m_table.m_nDefaultColumnWidth
                                                  : m_table.m_nDefaultRowHeight);
    }
    int32_t screenSide() const {
        return m_axis == MemoAxis::columns ? ScreenSizeOf(m_view).x : ScreenSizeOf(m_view).y;
    }
    // A text page ends with its items, not with its cells.
    int32_t lastFirstRowOfText() const {
        int64_t height = 0;
        // The page exists here, since an axis is only built with a table taken from it.
        for (const auto& item : m_view.page->m_Items)
            if (item->getKind() != MemoKind::table) height += item->getHeight();
        const int32_t beyond = pixels(saturate(height)) - screenSide();
        // The extra row covers the remainder: 105 pixels beyond the screen with rows of 20 give
        // row 6, which is 120 pixels down.
        return beyond < 0 ? 0 : DivOrZero(beyond, usualSize()) + 1;
    }

    // Only references are held, so an axis must not outlive the view or the table, and it measures
    // with the zoom that the view has at the time of the call.
    const PageView& m_view;
    const MemoItem& m_table;
    MemoAxis m_axis;
};

struct GridAxes {
    GridAxis columns;
    GridAxis rows;
    GridAxes(const PageView& view, const MemoItem& table)
        : columns(view, table, MemoAxis::columns), rows(view, table, MemoAxis::rows) {}
};

// The scroll position in one direction.
struct Start {
    int32_t cell;
    int32_t offset;
};

GridPosition::Cell CellAt(PageView view, VxPoint pixel) {
    // The view is passed by value, so this moves a copy and the caller's position stays as it is.
    PlaceGridAt(view, pixel);
    return view.grid.first;
}

// A cell larger than the screen is scrolled to its end before the next one, and entered from the side where
// the view comes from. `cellAt` returns the cell at a pixel of the page.
template <typename CellAtPixel>
Start Move(const GridAxis& axis, Start start, int32_t delta, CellAtPixel cellAt) {
    if (delta == 0) return start;
    const int32_t last = axis.lastFirst();
    const bool isForward = delta > 0;
    // A delta this large means the edge itself: the end of the last cell, or the start of the
    // first.
    if (std::abs(delta) >= ScrollMessage::kToEdge)
        return isForward ? Start{last, axis.overflowOf(last)} : Start{0, 0};

    const int32_t overflow = axis.overflowOf(start.cell);
    // Part of an oversized cell is still hidden, so the move stays inside it. With an overflow of
    // 120 and an offset of 100, a delta of 60 stops at 120, and only the next move goes on to
    // another cell.
    if (isForward ? start.offset < overflow : start.offset > 0)
        return {start.cell, std::clamp(start.offset + delta, 0, overflow)};
    // Going forward, the distance is at least the current cell, so a delta of 10 still gets past a
    // cell of 80. Going back needs no minimum, because one pixel before the start already belongs
    // to an earlier cell.
    const int32_t distance = isForward ? std::max(delta, axis.sizeOf(start.cell)) : delta;
    const int32_t cell = std::clamp(cellAt(axis.startOf(start.cell) + distance), 0, last);
    // At the end of the range the clamp gives the same cell again, and its offset must not be
    // reset.
    if (cell == start.cell) return start;
    return {cell, isForward ? 0 : axis.overflowOf(cell)};
}

void BeginAt(PageView& view, const GridAxes& grid, Start column, Start row) {
    // Text that is laid out for the screen width does not scroll sideways.
    if (IsTextToScreen()) column = {0, 0};
    view.grid.first = {row.cell, column.cell};
    view.grid.offset = {column.offset, row.offset};
    view.scroll = {grid.columns.startOf(column.cell) + column.offset,
                   grid.rows.startOf(row.cell) + row.offset};
}

}  // namespace

VxPoint GetCellPixelSize(const PageView& view, GridPosition::Cell cell) {
    const MemoItem* table = TableOf(view);
    if (!table) return {};
    const GridAxes grid(view, *table);
    return {grid.columns.sizeOf(cell.column), grid.rows.sizeOf(cell.row)};
}

std::vector<int32_t> GetCellPixelSizes(const PageView& view, MemoAxis axis, int32_t count) {
    const MemoItem* table = TableOf(view);
    // Sizes come from one pass over the bands, where sizeOf would search them again for each
    // index.
    return table ? GridAxis(view, *table, axis).sizesOfFirst(count) : std::vector<int32_t>();
}

VxPoint GetGridOrigin(const PageView& view) {
    const MemoItem* table = TableOf(view);
    if (!table) return {};
    const GridAxes grid(view, *table);
    return {grid.columns.startOf(view.grid.first.column), grid.rows.startOf(view.grid.first.row)};
}

void ScrollGridTo(PageView& view, VxPoint pixel) {
    const MemoItem* table = TableOf(view);
    if (!table) return;
    const GridAxes grid(view, *table);
    const auto [row, column] = CellAt(view, pixel);
    const auto begin = [](const GridAxis& axis, int32_t cell, int32_t place) -> Start {
        cell = std::clamp(cell, 0, axis.lastFirst());
        // A cell that fits the screen has no overflow, so the position snaps to its start: with
        // cells of 50, pixel 130 leads to cell 2 and a scroll position of 100. Only an oversized
        // cell keeps an offset.
        return {cell, std::clamp(place - axis.startOf(cell), 0, axis.overflowOf(cell))};
    };
    BeginAt(view, grid, begin(grid.columns, column, pixel.x), begin(grid.rows, row, pixel.y));
}

void ScrollGridBy(PageView& view, VxPoint delta) {
    // A movement with at least this ratio of its sides is made horizontal or vertical.
    constexpr int32_t kLock = 5;

    const MemoItem* table = TableOf(view);
    if (!table) return;
    if (delta == VxPoint{}) {
        // Applying the current position again looks the cell up by pixel, and that lookup walks
        // past cells of size 0. If rows 0 to 3 have just been hidden, row 0 becomes row 4.
        const VxPoint origin = GetGridOrigin(view), offset = view.grid.offset;
        return ScrollGridTo(view, {origin.x + offset.x, origin.y + offset.y});
    }
    const int32_t dx = std::abs(delta.x), dy = std::abs(delta.y);
    // Matters because even a small delta moves by a whole cell, so a slight sideways drift would
    // shift a column. With dy 20, a dx of 3 is dropped and a dx of 4 is kept.
    if (dx < dy / kLock) delta.x = 0;
    if (dy < dx / kLock) delta.y = 0;

    const GridAxes grid(view, *table);
    const auto& [first, offset] = std::pair(view.grid.first, view.grid.offset);
    // Both moves start from the position copied above, and the view is written only in BeginAt, so
    // the column move cannot influence the row move.
    const Start column = Move(grid.columns, {first.column, offset.x}, delta.x, [&](int32_t x) {
        return CellAt(view, {x, 0}).column;
    });
    const Start row = Move(grid.rows, {first.row, offset.y}, delta.y, [&](int32_t y) {
        return CellAt(view, {0, y}).row;
    });
    BeginAt(view, grid, column, row);
}

uint32_t GetGridScrollBits(const PageView& view) {
    const MemoItem* table = TableOf(view);
    if (!table) return 0;
    const GridAxes grid(view, *table);
    const auto& [row, column] = view.grid.first;
    const VxPoint offset = view.grid.offset;
    const auto hasMore = [](const GridAxis& axis, int32_t cell, int32_t cellOffset) {
        // Even the last cell can have more to show, if it is larger than the screen and not yet at
        // its end.
        return cell < axis.lastFirst() || cellOffset < axis.overflowOf(cell);
    };
    uint32_t bits = 0;
    if (column > 0 || offset.x > 0) bits |= kCanScrollLeft;
    if (row > 0 || offset.y > 0) bits |= kCanScrollUp;
    if (hasMore(grid.columns, column, offset.x)) bits |= kCanScrollRight;
    if (hasMore(grid.rows, row, offset.y)) bits |= kCanScrollDown;
    return bits;
}

}  // namespace kx

/*
 * Turns a pixel distance on a page of cells into a cell index and the pixels left over within that
 * cell. PlaceGridAt runs FindCell once for columns and once for rows, and FindCell feeds a
 * CellWalk with alternating runs of default-sized cells and bands.
 */
#include "engine/viewer/view/grid_place.h"

#include <algorithm>
#include <limits>

#include "engine/common/numbers.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/view/doc_state.h"

namespace kx {

namespace {

// Counts cells along one side of the page up to a distance. Cell sizes are rounded to whole pixels, as in
// drawing.
class CellWalk {
public:
    explicit CellWalk(int32_t distance) : m_rest(std::max(distance, 0)) {}

    // Returns false if the distance ends within these cells. Hidden cells have size 0.
    bool pass(int32_t count, int32_t size) {
        if (count <= 0) return true;
        // With 100 pixels left and cells of 30, a run of 3 is passed with 10 left. A run of 5
        // stops at its fourth cell, also with 10 left. Cells of size 0 are all passed, so the walk
        // never ends on a hidden band.
        const int32_t cells = size > 0 ? std::min(m_rest / size, count) : count;
        m_index += cells;
        m_rest -= cells * size;
        return cells == count;
    }
    int32_t index() const { return m_index; }
    int32_t rest() const { return m_rest; }

private:
    int32_t m_index = 0;
    int32_t m_rest;
};

CellWalk FindCell(const PageView& view, const MemoItem& table, MemoAxis axis, int32_t distance) {
    const auto pixels = [&](int32_t twips) { return TwipsToPixels(twips, view.dpi, view.zoom); };
    const int32_t usual =
        pixels(axis == MemoAxis::columns ? table.m_nDefaultColumnWidth : table.m_nDefaultRowHeight);
    CellWalk walk(distance);
    if (!IsUniformGridDocument(view)) {
        for (const MemoBand& band : table.m_Bands) {
            if (band.m_nAxis != axis) continue;
            // Covers the gap before the band, which needs bands in ascending order. For adjoining
            // bands the count is 0 and the walk just goes on.
            if (!walk.pass(band.m_nFirst - walk.index(), usual)) return walk;
            const int32_t size = band.m_bHidden ? 0 : pixels(band.m_nSize);
            if (!walk.pass(band.m_nLast - walk.index() + 1, size)) return walk;
        }
    }
    // Without this test a default size of 0 would pass the whole count and push the index to the
    // integer limit.
    if (usual > 0) walk.pass(std::numeric_limits<int32_t>::max(), usual);
    return walk;
}

}  // namespace

GridPosition GridOfPage(const MemoPage& page) {
    constexpr double kCellSize = 255;  // twips
    GridPosition grid;
    // Here the header extents are numbers of cells: 20 rows give a page height of 5100 twips.
    grid.count = {page.m_Header.m_nExtentY, page.m_Header.m_nExtentX};
    grid.pageSize = {ToInt(page.m_Header.m_nExtentX * kCellSize),
                     ToInt(page.m_Header.m_nExtentY * kCellSize)};
    return grid;
}

void PlaceGridAt(PageView& view, VxPoint pixel) {
    const MemoItem* table = view.page ? view.page->getMainItem() : nullptr;
    if (!table) return;
    const CellWalk column = FindCell(view, *table, MemoAxis::columns, pixel.x);
    const CellWalk row = FindCell(view, *table, MemoAxis::rows, pixel.y);
    // Cells are stored row first, offsets x first.
    view.grid.first = {row.index(), column.index()};
    view.grid.offset = {column.rest(), row.rest()};
}

}  // namespace kx

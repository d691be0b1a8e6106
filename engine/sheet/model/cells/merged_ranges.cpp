/*
 * Keeps the merged blocks of a sheet and finds them by cell or area. A change just marks the index
 * as outdated; the next query sorts the blocks and enters them in the bands of 32 rows that they
 * touch, so that a search looks at a few bands instead of the whole list.
 */
#include "engine/sheet/model/cells/merged_ranges.h"

namespace kx::sheet {

namespace {

constexpr int32_t kBandRows = 32;
// Blocks do not overlap, so that a band has no more of them, unless the file is damaged.
constexpr size_t kMostEntries = 4 << 20;

}  // namespace

void MergedRanges::add(const xlsCellRange& range) {
    if (range.isInvalid()) return;
    m_ranges.push_back(range);
    m_indexed = false;
}

void MergedRanges::remove(const xlsCellRange& range) {
    std::erase(m_ranges, xlsCellRange(range));  // a copy: it may be one of them
    m_indexed = false;
}

void MergedRanges::assign(std::vector<xlsCellRange> ranges) {
    m_ranges = std::move(ranges);
    std::erase_if(m_ranges, [](const xlsCellRange& range) { return range.isInvalid(); });
    m_indexed = false;
}

void MergedRanges::buildMergedIndex() const {
    if (m_indexed) return;
    // Each band lists its blocks in this order, on which the early break in find relies.
    std::ranges::stable_sort(m_ranges, {}, &xlsCellRange::topLeft);
    m_bands.clear();
    size_t entries = 0;
    // The limit is tested between blocks, so a block is entered in all its bands or in none.
    // Blocks beyond it stay in ranges(), but find and intersecting do not see them.
    for (uint32_t i = 0; i < m_ranges.size() && entries < kMostEntries; ++i) {
        size_t lastBand = m_ranges[i].lastRow / kBandRows;
        if (lastBand >= m_bands.size()) m_bands.resize(lastBand + 1);
        for (size_t band = m_ranges[i].firstRow / kBandRows; band <= lastBand; ++band, ++entries)
            m_bands[band].push_back(i);
    }
    m_indexed = true;
}

std::span<const uint32_t> MergedRanges::band(int32_t row) const {
    buildMergedIndex();
    if (row < 0 || row / kBandRows >= std::ssize(m_bands)) return {};
    return m_bands[row / kBandRows];
}

std::span<const xlsCellRange> MergedRanges::ranges() const {
    buildMergedIndex();
    return m_ranges;
}

const xlsCellRange* MergedRanges::find(int32_t row, int32_t col) const {
    for (uint32_t index : band(row)) {
        const xlsCellRange& range = m_ranges[index];
        if (range.firstRow > row) break;  // as all that follow do
        if (range.contains(row, col)) return &range;
    }
    return nullptr;
}

std::vector<xlsCellRange> MergedRanges::intersecting(const xlsCellRange& area) const {
    std::vector<xlsCellRange> found;
    buildMergedIndex();
    const int32_t firstRow = std::max(area.firstRow, 0) / kBandRows * kBandRows;
    const int32_t end = static_cast<int32_t>(m_bands.size()) * kBandRows;
    for (int32_t row = firstRow; row <= area.lastRow && row < end; row += kBandRows) {
        for (uint32_t index : band(row)) {
            const xlsCellRange& range = m_ranges[index];
            // A block is listed in each band it touches but must be reported once: in the first
            // band visited, or else where it begins. For an area of rows 40 to 100, a block in
            // rows 10 to 70 is taken at row 32 and skipped at 64.
            bool isNew = row == firstRow || range.firstRow >= row;
            if (isNew && range.intersects(area)) found.push_back(range);
        }
    }
    return found;
}

xlsCellRange MergedRanges::enclose(xlsCellRange area) const {
    // Growing can bring in further blocks: A1:B1 with blocks A1:A2 and B2:C2 becomes A1:B2, then
    // A1:C2. The last pass finds nothing to add.
    for (xlsCellRange before = xlsCellRange::unset(); before != area;) {
        before = area;
        for (const xlsCellRange& range : intersecting(area)) area = area.united(range);
    }
    return area;
}

}  // namespace kx::sheet

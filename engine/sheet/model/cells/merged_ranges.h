// The merged cells of a sheet. Pointers and spans are valid until the next change.
#pragma once

#include <span>
#include <vector>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class MergedRanges {
public:
    void add(const xlsCellRange& range);
    void remove(const xlsCellRange& range);
    void assign(std::vector<xlsCellRange> ranges);
    void clear() { assign({}); }

    bool isEmpty() const { return m_ranges.empty(); }
    // By first row, then first column.
    std::span<const xlsCellRange> ranges() const;
    const xlsCellRange* find(int32_t row, int32_t col) const;
    std::vector<xlsCellRange> intersecting(const xlsCellRange& area) const;
    // The area, extended until it contains every block that it intersects.
    xlsCellRange enclose(xlsCellRange area) const;

private:
    void buildMergedIndex() const;
    std::span<const uint32_t> band(int32_t row) const;

    // Sorted and indexed by the first query after a change.
    mutable std::vector<xlsCellRange> m_ranges;
    mutable std::vector<std::vector<uint32_t>> m_bands;  // for each band of rows, the blocks that touch it
    mutable bool m_indexed = true;
};

}  // namespace kx::sheet

/*
 * Arithmetic on ranges with inclusive bounds. Subtraction builds on intersection, and both use
 * isInvalid to recognise an empty result.
 */
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

void xlsCellRange::normalize() {
    if (firstRow > lastRow) std::swap(firstRow, lastRow);
    if (firstCol > lastCol) std::swap(firstCol, lastCol);
}

// A range outside the sheet collapses onto its edge: rows 70000 to 70010 both become 65535.
void xlsCellRange::clamp() {
    for (int32_t* row : {&firstRow, &lastRow}) *row = std::clamp(*row, 0, kLastRow);
    for (int32_t* col : {&firstCol, &lastCol}) *col = std::clamp(*col, 0, kLastColumn);
}

void xlsCellRange::offset(int32_t rows, int32_t columns) {
    if (!spansAllRows()) {
        firstRow += rows;
        lastRow += rows;
    }
    if (!spansAllColumns()) {
        firstCol += columns;
        lastCol += columns;
    }
}

// An unset range is not neutral here: its -1 would become the first row and column.
xlsCellRange xlsCellRange::united(const xlsCellRange& other) const {
    return {std::min(firstRow, other.firstRow), std::min(firstCol, other.firstCol),
            std::max(lastRow, other.lastRow), std::max(lastCol, other.lastCol)};
}

std::optional<xlsCellRange> xlsCellRange::intersect(const xlsCellRange& other) const {
    xlsCellRange common(std::max(firstRow, other.firstRow), std::max(firstCol, other.firstCol),
                        std::min(lastRow, other.lastRow), std::min(lastCol, other.lastCol));
    return common.isInvalid() ? std::nullopt : std::optional(common);
}

std::vector<xlsCellRange> xlsCellRange::subtract(const xlsCellRange& other) const {
    std::optional<xlsCellRange> hole = intersect(other);
    if (!hole) return {*this};
    // Rows and columns 0 to 9 without rows 2 to 3 of columns 4 to 5 leave rows 0 to 1 and 4 to 9
    // in full width, and beside the hole columns 0 to 3 and 6 to 9. No two parts overlap.
    std::vector<xlsCellRange> parts = {
        {firstRow, firstCol, hole->firstRow - 1, lastCol},
        {hole->firstRow, firstCol, hole->lastRow, hole->firstCol - 1},
        {hole->firstRow, hole->lastCol + 1, hole->lastRow, lastCol},
        {hole->lastRow + 1, firstCol, lastRow, lastCol},
    };
    // A hole that touches an edge leaves a part whose last bound is in front of its first.
    std::erase_if(parts, [](const xlsCellRange& part) { return part.isInvalid(); });
    return parts;
}

}  // namespace kx::sheet

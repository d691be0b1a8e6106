// Places on a sheet. Rows and columns count from 0, and the bounds of a range are inclusive.
#pragma once

#include <algorithm>
#include <compare>
#include <cstdint>
#include <optional>
#include <vector>

namespace kx::sheet {

constexpr int32_t kRowCount = 65536;
// A cell stores its column in 16 bits, so this must not exceed 65536.
constexpr int32_t kColumnCount = 32768;
constexpr int32_t kLastRow = kRowCount - 1;
constexpr int32_t kLastColumn = kColumnCount - 1;
constexpr int32_t kMaxSheets = 32768;

struct CellPosition {
    int32_t row = 0;
    int32_t col = 0;

    // The sheet is not square: row 40000 becomes column 40000, which isValid rejects.
    constexpr CellPosition transposed() const { return {col, row}; }
    constexpr bool isValid() const { return row >= 0 && row <= kLastRow && col >= 0 && col <= kLastColumn; }
    // Compares the row first, then the column, in the order of the members.
    friend auto operator<=>(const CellPosition&, const CellPosition&) = default;
};

// Any values are allowed: use normalize, clamp and isInvalid where a well-formed range is needed.
struct xlsCellRange {
    // The default is the single cell at row 0 and column 0, not an empty range; use unset() for
    // none.
    int32_t firstRow = 0;
    int32_t firstCol = 0;
    int32_t lastRow = 0;
    int32_t lastCol = 0;

    constexpr xlsCellRange() = default;
    constexpr xlsCellRange(int32_t row, int32_t col) : xlsCellRange(row, col, row, col) {}
    // Bounds are taken as they come: (5, 0, 2, 0) stays reversed, and is invalid until normalized.
    constexpr xlsCellRange(int32_t row1, int32_t col1, int32_t row2, int32_t col2)
        : firstRow(row1), firstCol(col1), lastRow(row2), lastCol(col2) {}
    constexpr explicit xlsCellRange(CellPosition cell) : xlsCellRange(cell.row, cell.col) {}
    constexpr xlsCellRange(CellPosition a, CellPosition b) : xlsCellRange(a.row, a.col, b.row, b.col) {}

    static constexpr xlsCellRange wholeSheet() { return {0, 0, kLastRow, kLastColumn}; }
    static constexpr xlsCellRange wholeRows(int32_t first, int32_t last) {
        return {first, 0, last, kLastColumn};
    }
    static constexpr xlsCellRange wholeColumns(int32_t first, int32_t last) {
        return {0, first, kLastRow, last};
    }
    // Invalid, and contains nothing.
    static constexpr xlsCellRange unset() { return {-1, -1, -1, -1}; }

    constexpr CellPosition topLeft() const { return {firstRow, firstCol}; }
    constexpr CellPosition bottomRight() const { return {lastRow, lastCol}; }
    // Rows 2 to 4 give 4 + 1 - 2 = 3. Reversed bounds can give 0 or less, and unset() gives 1, so
    // check isInvalid before relying on a count.
    constexpr int32_t getRowCount() const { return lastRow + 1 - firstRow; }
    constexpr int32_t getColCount() const { return lastCol + 1 - firstCol; }
    // Widened before the multiplication: the whole sheet has 65536 * 32768 = 2147483648 cells, one
    // more than int32_t can hold.
    constexpr int64_t cellCount() const { return int64_t{getRowCount()} * getColCount(); }

    constexpr bool isSingleCell() const { return firstRow == lastRow && firstCol == lastCol; }
    // Compares the count and not the bounds: rows 0 to 65535 give 65536. The same holds for the
    // columns below, and offset uses both to decide which way a range may move.
    constexpr bool spansAllRows() const { return getRowCount() == kRowCount; }
    constexpr bool spansAllColumns() const { return getColCount() == kColumnCount; }
    constexpr bool isWholeLines() const { return spansAllRows() || spansAllColumns(); }
    // Covers bounds outside the sheet as well as reversed ones.
    constexpr bool isInvalid() const {
        return !topLeft().isValid() || !bottomRight().isValid() || firstRow > lastRow || firstCol > lastCol;
    }
    constexpr bool contains(int32_t row, int32_t col) const {
        return firstRow <= row && row <= lastRow && firstCol <= col && col <= lastCol;
    }
    constexpr bool contains(CellPosition cell) const { return contains(cell.row, cell.col); }
    // Two corners are enough if `other` is normalized, because everything between them then lies
    // inside too.
    constexpr bool containsRange(const xlsCellRange& other) const {
        return contains(other.topLeft()) && contains(other.bottomRight());
    }
    // Rows 0 to 4 and 4 to 9 meet, since the larger first row, 4, is not behind the smaller last
    // row, 4. Unlike intersect, this does not ask whether the common part is on the sheet.
    constexpr bool intersects(const xlsCellRange& other) const {
        return std::max(firstRow, other.firstRow) <= std::min(lastRow, other.lastRow) &&
               std::max(firstCol, other.firstCol) <= std::min(lastCol, other.lastCol);
    }

    constexpr xlsCellRange transposed() const { return {firstCol, firstRow, lastCol, lastRow}; }
    void normalize();
    // Limits each bound to the sheet.
    void clamp();
    // Whole columns do not move up or down, nor whole rows sideways.
    void offset(int32_t rows, int32_t columns);

    // The smallest range around both.
    xlsCellRange united(const xlsCellRange& other) const;
    // Nothing if they have no valid cell in common.
    std::optional<xlsCellRange> intersect(const xlsCellRange& other) const;
    // The parts outside `other`: those above, left, right and below.
    std::vector<xlsCellRange> subtract(const xlsCellRange& other) const;

    friend bool operator==(const xlsCellRange&, const xlsCellRange&) = default;
};

}  // namespace kx::sheet

/*
 * Converts between anchors, which give each corner as a cell and a fraction of it, and rectangles
 * in twips, using the row and column runs of an AnchorGrid. followCells carries an anchor along
 * when cells are shifted, lost or moved; it works on cells, and needs twips just to find the far
 * corner of an object with a fixed size. The last functions adjust boxes and poses without any
 * anchor.
 */
#include "engine/sheet/shapes/shape_anchor.h"

#include <algorithm>
#include <cmath>

#include "engine/shape/geometry/group_transform.h"
#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

// Sums and differences of positions stay within 32 bits.
constexpr int64_t kFarthest = 1 << 29;

// A row or column, and the distance into it as a fraction of its size, counted in the units passed
// along.
struct Edge {
    int32_t index;
    int32_t offset;
};

int32_t TwipsAt(const xlsSegmentList& runs, Edge edge, int32_t units) {
    const int32_t index = std::clamp(edge.index, 0, runs.lastIndex());
    // An offset of 256 in 1024 units is 250 twips into a column of 1000. A hidden one has no size,
    // so its offset adds nothing.
    const int32_t into = MulDivRound(runs.getSize(index), std::clamp(edge.offset, 0, units), units);
    return static_cast<int32_t>(std::min(runs.offsetOf(index) + into, kFarthest));
}

Edge EdgeAt(const xlsSegmentList& runs, int64_t twips, int32_t units) {
    const int32_t index = runs.indexAt(std::max<int64_t>(twips, 0));
    // Serves as a divisor below, so it must not be 0 even for a hidden row or column.
    const int32_t size = std::max(runs.getSize(index), 1);
    const auto into = static_cast<int32_t>(std::clamp<int64_t>(twips - runs.offsetOf(index), 0, size));
    // The full number of units would already be the start of the next one: 999 of 1000 twips in
    // 256 units rounds to 256 and is held at 255.
    return {index, std::min(MulDivRound(into, units, size), units - 1)};
}

// What ends where hidden rows or columns begin does so also when these are shown.
Edge EndAt(const xlsSegmentList& runs, int64_t twips, int32_t units) {
    Edge edge = EdgeAt(runs, twips, units);
    // With rows 5 to 7 hidden, an end at the start of row 8 becomes the start of row 5. It is a
    // loop because adjoining hidden rows may belong to several runs.
    while (edge.offset == 0 && edge.index > 0 && runs.getSize(edge.index - 1) == 0)
        edge.index = runs.seek(edge.index - 1).firstIndex;
    return edge;
}

// Only the part from `first` to `last` is copied, as a filtered sheet has many runs. Nothing where none of
// these is hidden.
std::optional<xlsSegmentList> Revealed(const xlsSegmentList& runs, xlsSegmentList part, int32_t first,
                                       int32_t last) {
    if (!runs.hasHidden(first, last)) return std::nullopt;
    // Indices stay the same, but sizes outside this part are not those of the sheet. Positions
    // taken from the result are therefore comparable only with others from the same grid.
    part.copyRuns(first, last + 1 - first, runs, first, last + 1 - first);
    part.setHidden(first, last, false);
    return part;
}

struct Corner {
    CellPosition cell;
    VxPoint offset;
};

Corner Follow(xlsSheet& sheet, const Corner& corner, const ReferenceChange& change) {
    if (const auto place = change.adjustRange(sheet, xlsCellRange(corner.cell)))
        return {place->range.topLeft(), corner.offset};
    // The cell is gone, so the offset into it along the axis of the shift is dropped. The offset
    // across that axis still applies and is kept.
    const bool isVertical = change.axis() == ShiftAxis::Vertical;
    return {change.placeOfLost(corner.cell),
            {isVertical ? corner.offset.x : 0, isVertical ? 0 : corner.offset.y}};
}

}  // namespace

AnchorGrid::AnchorGrid(const xlsSheet& sheet, const ShapeAnchor& revealed) : m_sheet(sheet) {
    const SheetRect shown = anchorToTwips(sheet, revealed);
    // Each direction is judged by itself: hidden rows are revealed only if the object has no
    // height with them hidden. In a direction that has an extent, the runs of the sheet are used
    // as they are.
    if (shown.height == 0)
        m_rows = Revealed(sheet.rowRuns, xlsSegmentList::forRows(), revealed.firstRow, revealed.lastRow);
    if (shown.width == 0)
        m_columns =
            Revealed(sheet.colRuns, xlsSegmentList::forColumns(), revealed.firstCol, revealed.lastCol);
}

const xlsSegmentList& AnchorGrid::rows() const { return m_rows ? *m_rows : m_sheet.rowRuns; }
const xlsSegmentList& AnchorGrid::columns() const { return m_columns ? *m_columns : m_sheet.colRuns; }

SheetRect anchorToTwips(const AnchorGrid& grid, const ShapeAnchor& anchor) {
    const int32_t left = TwipsAt(grid.columns(), {anchor.firstCol, anchor.dx1}, anchor.kColumnUnits);
    const int32_t top = TwipsAt(grid.rows(), {anchor.firstRow, anchor.dy1}, anchor.kRowUnits);
    // A fixed size takes precedence over the second corner, which may be out of date.
    if (anchor.size) {
        return {left, top, std::clamp<int32_t>(anchor.size->x, 0, kFarthest),
                std::clamp<int32_t>(anchor.size->y, 0, kFarthest)};
    }
    const int32_t right = TwipsAt(grid.columns(), {anchor.lastCol, anchor.dx2}, anchor.kColumnUnits);
    const int32_t bottom = TwipsAt(grid.rows(), {anchor.lastRow, anchor.dy2}, anchor.kRowUnits);
    return {left, top, std::max(right - left, 0), std::max(bottom - top, 0)};
}

xlsClientAnchor twipsToAnchor(const AnchorGrid& grid, const SheetRect& twips) {
    const Edge left = EdgeAt(grid.columns(), twips.x, xlsClientAnchor::kColumnUnits);
    const Edge top = EdgeAt(grid.rows(), twips.y, xlsClientAnchor::kRowUnits);
    // The sum is formed in 64 bits, as a position and a size may together exceed 32.
    Edge right = EndAt(grid.columns(), int64_t{twips.x} + twips.width, xlsClientAnchor::kColumnUnits);
    Edge bottom = EndAt(grid.rows(), int64_t{twips.y} + twips.height, xlsClientAnchor::kRowUnits);
    // One without a size would end before the hidden lines behind which it begins.
    if (right.index < left.index) right = left;
    if (bottom.index < top.index) bottom = top;
    return {{top.index, left.index, bottom.index, right.index},
            left.offset,
            top.offset,
            right.offset,
            bottom.offset};
}

xlsClientAnchor cornersOf(const xlsSheet& sheet, const ShapeAnchor& anchor) {
    xlsClientAnchor corners = anchor;
    if (!anchor.size) return corners;
    const xlsClientAnchor sized = twipsToAnchor(sheet, anchorToTwips(sheet, anchor));
    // Only the far corner is taken from the conversion. The first one keeps its exact offsets,
    // which rounding to twips and back could change, and the limit keeps the range from ending
    // before it.
    corners.lastRow = std::max(sized.lastRow, corners.firstRow);
    corners.dy2 = sized.dy2;
    corners.lastCol = std::max(sized.lastCol, corners.firstCol);
    corners.dx2 = sized.dx2;
    return corners;
}

ShapeAnchor followCells(xlsSheet& sheet, const ShapeAnchor& anchor, const ReferenceChange& change) {
    if (anchor.placement == Placement::free || anchor.isInvalid()) return anchor;
    const bool keepsSize = anchor.size || anchor.placement == Placement::move;
    if (change.isMove()) {
        // It moves with cells that are cut and pasted only when it is wholly inside them.
        const auto place = change.adjustRange(sheet, cornersOf(sheet, anchor));
        // A range that comes back with another number of cells, or on another sheet, leaves the
        // object where it is.
        if (!place || place->sheet != &sheet ||
            place->range.cellCount() != cornersOf(sheet, anchor).cellCount())
            return anchor;
        ShapeAnchor moved = anchor;
        // Replaces the cells alone; offsets, size and placement stay.
        static_cast<xlsCellRange&>(moved) = place->range;
        return moved;
    }

    const Corner first = Follow(sheet, {anchor.topLeft(), {anchor.dx1, anchor.dy1}}, change);
    Corner last = Follow(sheet, {anchor.bottomRight(), {anchor.dx2, anchor.dy2}}, change);
    if (keepsSize) {
        // An object on rows 3 to 5 whose first row moves to 10 ends on 10 + 3 - 1 = 12. The second
        // offsets are taken from the old anchor, as Follow may have dropped one.
        last = {{first.cell.row + anchor.getRowCount() - 1, first.cell.col + anchor.getColCount() - 1},
                {anchor.dx2, anchor.dy2}};
    }
    ShapeAnchor moved = anchor;
    moved.setCorners({{first.cell, last.cell}, first.offset.x, first.offset.y, last.offset.x, last.offset.y});
    moved.clamp();
    // An object at the edge stays there.
    const int32_t lastColumn = columnsOfFile(sheet.workbook()) - 1;
    moved.firstCol = std::min(moved.firstCol, lastColumn);
    moved.lastCol = std::min(moved.lastCol, lastColumn);
    // If cells are shifted at only one of the corners, the object would be turned inside out.
    return moved.isInvalid() ? anchor : moved;
}

SheetRect stretchWith(const SheetRect& box, const SheetRect& from, const SheetRect& to) {
    const auto moved = [](int32_t distance, int32_t length, int32_t newLength) {
        return length > 0 ? static_cast<int32_t>(std::lround(1.0 * distance * newLength / length)) : distance;
    };
    const auto x = [&](int32_t edge) { return to.x + moved(edge - from.x, from.width, to.width); };
    const auto y = [&](int32_t edge) { return to.y + moved(edge - from.y, from.height, to.height); };
    // The edges are mapped rather than the sizes, so boxes that touched still touch after
    // rounding. With `from` at 0 and 100 wide and `to` at 50 and 200 wide, an edge at 25 goes to
    // 100. Where `from` has no extent, distances are kept unscaled.
    return SheetRect::fromCorners({x(box.x), y(box.y), x(box.right()), y(box.bottom())});
}

ShapePose memberOnSheet(const xlsSheet& sheet, double groupCentre, ShapePose member) {
    // Mirrored about the group's centre: with the centre at 500, 300 becomes 700.
    if (sheet.window.rightToLeft) member.x = 2 * groupCentre - member.x;
    return member;
}

SheetRect swapIfQuarterTurn(const SheetRect& box, int32_t degrees) {
    if (!IsSideways(degrees)) return box;
    // Keeps the centre in place: 100 x 40 at (0, 0) shifts by 30 and becomes 40 x 100 at (30,
    // -30). Both halves are rounded the same way, so a second swap gives back the first box
    // exactly, even with odd sizes.
    const int32_t shift = ((box.width + 1) >> 1) - ((box.height + 1) >> 1);
    return {box.x + shift, box.y - shift, box.height, box.width};
}

}  // namespace kx::sheet

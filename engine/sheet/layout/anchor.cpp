/*
 * Converts the edges of a drawing object between fractional cell positions, anchors and pixels.
 * For pixels, each edge is treated alone on its axis as a cell index and an offset into that cell,
 * looked up in the size runs of the sheet. The two pixel conversions differ in origin and
 * resolution, so the result of one cannot be passed to the other as it is.
 */
#include "engine/sheet/layout/anchor.h"

#include "engine/common/screen.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

// An edge of an anchor along one axis.
struct Edge {
    int32_t index;
    int32_t offset;
};

int32_t StandardPixels(int64_t twips) {
    return ToInt(MulDivRoundD(static_cast<double>(twips), xlsCharMetrics::kStandardDpi, 1440));
}

// Without units the offset is in twips.
int32_t EdgeToPixels(const xlsSegmentList& runs, Edge edge, std::optional<int32_t> units) {
    // Headings and cell offset are added in twips and rounded once, so that the rounding errors of
    // single cells do not add up.
    int32_t start = StandardPixels(runs.headerExtent() + runs.offsetOf(edge.index));
    if (!units) return start + StandardPixels(edge.offset);
    // The fraction is taken of the rounded pixel size: 256 of 1024 units in a cell of 960 twips,
    // or 64 pixels, adds 16.
    return start + ToInt(MulDivRoundD(StandardPixels(runs.getSize(edge.index)), edge.offset, *units));
}

Edge EdgeAt(const xlsSegmentList& runs, int32_t pixel, std::optional<int32_t> units) {
    auto twips = static_cast<int64_t>(MulDivRoundD(std::max(pixel, 0), 1440, GetScreenDpi()));
    int32_t index = runs.indexAt(twips);
    int32_t size = runs.getSize(index);
    // A position beyond the cell that was found gives its full size, not more.
    auto rest = static_cast<int32_t>(std::clamp<int64_t>(twips - runs.offsetOf(index), 0, size));
    return {index, units ? ToInt(MulDivRoundD(rest, *units, size)) : rest};
}

std::optional<int32_t> UnitsIf(bool inFractions, int32_t units) {
    return inFractions ? std::optional(units) : std::nullopt;
}

}  // namespace

std::optional<xlsClientAnchor> anchorFromPositions(double x1, double y1, double x2, double y2) {
    if (x2 < x1) std::swap(x1, x2);
    if (y2 < y1) std::swap(y1, y2);
    // After the swaps, these comparisons cover both corners. Negated as a whole, the test also
    // rejects NaN, for which each of them is false.
    if (!(x1 >= 0 && y1 >= 0 && x2 < kColumnCount && y2 < kRowCount)) return std::nullopt;
    // Position 2.25 gives index 2 and offset 256 for a column, or 64 for a row.
    auto fraction = [](double position, int32_t units) {
        return ToInt((position - ToInt(position)) * units);
    };
    return xlsClientAnchor{{ToInt(y1), ToInt(x1), ToInt(y2), ToInt(x2)},
                           fraction(x1, xlsClientAnchor::kColumnUnits),
                           fraction(y1, xlsClientAnchor::kRowUnits),
                           fraction(x2, xlsClientAnchor::kColumnUnits),
                           fraction(y2, xlsClientAnchor::kRowUnits)};
}

VxRect anchorToPixels(const xlsSheet& sheet, const xlsClientAnchor& anchor, AnchorOffsets offsets) {
    bool inFractions = offsets == AnchorOffsets::fractions || sheet.sheetKind == SheetKind::worksheet;
    std::optional<int32_t> across = UnitsIf(inFractions, xlsClientAnchor::kColumnUnits);
    std::optional<int32_t> down = UnitsIf(inFractions, xlsClientAnchor::kRowUnits);
    // The left and top edge are on the grid line before their cell.
    return {EdgeToPixels(sheet.colRuns, {anchor.firstCol, anchor.dx1}, across) - 1,
            EdgeToPixels(sheet.rowRuns, {anchor.firstRow, anchor.dy1}, down) - 1,
            EdgeToPixels(sheet.colRuns, {anchor.lastCol, anchor.dx2}, across),
            EdgeToPixels(sheet.rowRuns, {anchor.lastRow, anchor.dy2}, down)};
}

xlsClientAnchor pixelsToAnchor(const xlsSheet& sheet, const VxRect& rect, AnchorOffsets offsets) {
    // The argument alone decides the unit here. anchorToPixels reads the offsets of a worksheet as
    // fractions in any case, so ask for fractions there if the anchor is to be converted back.
    std::optional<int32_t> across =
        UnitsIf(offsets == AnchorOffsets::fractions, xlsClientAnchor::kColumnUnits);
    std::optional<int32_t> down = UnitsIf(offsets == AnchorOffsets::fractions, xlsClientAnchor::kRowUnits);
    Edge left = EdgeAt(sheet.colRuns, rect.left, across);
    Edge top = EdgeAt(sheet.rowRuns, rect.top, down);
    Edge right = EdgeAt(sheet.colRuns, rect.right, across);
    Edge bottom = EdgeAt(sheet.rowRuns, rect.bottom, down);
    return {{top.index, left.index, bottom.index, right.index},
            left.offset,
            top.offset,
            right.offset,
            bottom.offset};
}

}  // namespace kx::sheet

// The position of a drawing object on its sheet, and how it is adjusted when cells are inserted or deleted.
#pragma once

#include <optional>

#include "engine/sheet/layout/anchor.h"
#include "engine/sheet/model/cells/runs.h"
#include "engine/sheet/paint/sheet_rect.h"

namespace kx {
struct ShapePose;
}

namespace kx::sheet {

class ReferenceChange;

enum class Placement : uint8_t { moveAndSize, move, free };

// As in both file formats, an object that is turned by about 90 degrees is anchored by the box that it
// covers, not by the one before turning.
struct ShapeAnchor : xlsClientAnchor {
    Placement placement = Placement::moveAndSize;
    // In twips. It overrides the last corner, so that the object keeps its size whatever its rows do.
    std::optional<VxPoint> size;

    void setCorners(const xlsClientAnchor& corners) { static_cast<xlsClientAnchor&>(*this) = corners; }
    friend bool operator==(const ShapeAnchor&, const ShapeAnchor&) = default;
};

// The rows and columns that anchors are measured by.
class AnchorGrid {
public:
    // The sheet outlives it.
    AnchorGrid(const xlsSheet& sheet) : m_sheet(sheet) {}
    // If all rows, or all columns, of this anchor are hidden they are treated as visible, so that the object
    // keeps its proportions. Positions along that axis are then not those of the sheet.
    AnchorGrid(const xlsSheet& sheet, const ShapeAnchor& revealed);

    const xlsSegmentList& rows() const;
    const xlsSegmentList& columns() const;

private:
    const xlsSheet& m_sheet;
    std::optional<xlsSegmentList> m_rows;
    std::optional<xlsSegmentList> m_columns;
};

// ---- Rectangles here are twips from the corner of A1.

SheetRect anchorToTwips(const AnchorGrid& grid, const ShapeAnchor& anchor);
// Corners beyond the sheet are moved to its edge.
xlsClientAnchor twipsToAnchor(const AnchorGrid& grid, const SheetRect& twips);
// With the last corner calculated from the size, if there is one.
xlsClientAnchor cornersOf(const xlsSheet& sheet, const ShapeAnchor& anchor);

// The anchor after cells have been inserted, deleted or moved. An object whose cells are all deleted gets an
// empty size, unless it has a fixed one.
ShapeAnchor followCells(xlsSheet& sheet, const ShapeAnchor& anchor, const ReferenceChange& change);

// Where a box is that keeps its place within another one while that is moved and stretched.
SheetRect stretchWith(const SheetRect& box, const SheetRect& from, const SheetRect& to);

// The place of a member of the group with this centre. Also on a right-to-left sheet, members are placed from
// left to right.
ShapePose memberOnSheet(const xlsSheet& sheet, double groupCentre, ShapePose member);

// From the box that a turned object covers to its frame, and back: for a quarter turn, width and height are
// swapped about the centre.
SheetRect swapIfQuarterTurn(const SheetRect& box, int32_t degrees);

}  // namespace kx::sheet

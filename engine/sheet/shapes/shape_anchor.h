// Where a drawing object lies on its sheet, and what becomes of that when cells come and go.
#pragma once

#include <optional>

#include "engine/sheet/layout/anchor.h"
#include "engine/sheet/paint/sheet_rect.h"

namespace kx::sheet {

class ReferenceChange;

enum class Placement : uint8_t { moveAndSize, move, free };

// As in both file formats, an object that lies on its side is anchored by the box that it covers, not by the
// one before turning.
struct ShapeAnchor : xlsClientAnchor {
    Placement placement = Placement::moveAndSize;
    // In twips. It overrides the last corner, so that the object keeps its size whatever its rows do.
    std::optional<VxPoint> size;

    void setCorners(const xlsClientAnchor& corners) { static_cast<xlsClientAnchor&>(*this) = corners; }
    friend bool operator==(const ShapeAnchor&, const ShapeAnchor&) = default;
};

// ---- Rectangles here are twips from the corner of A1.

SheetRect anchorToTwips(const xlsSheet& sheet, const ShapeAnchor& anchor);
// What lies beyond the sheet is moved to its edge.
xlsClientAnchor twipsToAnchor(const xlsSheet& sheet, const SheetRect& twips);
// With the last corner where the size puts it.
xlsClientAnchor cornersOf(const xlsSheet& sheet, const ShapeAnchor& anchor);

// After the change. An object whose cells are all deleted shrinks to nothing, unless it keeps its size.
ShapeAnchor followCells(xlsSheet& sheet, const ShapeAnchor& anchor, const ReferenceChange& change);

// From the box that a turned object covers to its frame, and back: width and height trade places about the
// centre for a quarter turn.
SheetRect swapIfQuarterTurn(const SheetRect& box, int32_t degrees);

}  // namespace kx::sheet

// Writes the table of a frame as a DrawingML table, which has a cell at every position of its grid.
#include <algorithm>

#include "engine/ooxml/writer/pptx/slide_shapes.h"
#include "engine/ppt/save/seen_borders.h"
#include "engine/xwp/export/table_grid.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/table/table.h"

namespace kx::pptx {

namespace {

using namespace drawingml;

// Only tables of new frames get this style; other frames get an empty style id.
constexpr const char* kPlainGridStyle = "{5940675A-B579-460E-94D1-54222C63F5DA}";

std::optional<ShapeLineFormat> buildLine(const std::optional<CBorderLine>& border) {
    if (!border) return std::nullopt;
    return ShapeLineFormat{.style = border->dashStyle,
                           .kind = border->compoundKind,
                           .color = border->color,
                           .width = border->width};
}

// Mirroring puts the left side on the right and turns a falling diagonal into a rising one, so
// both pairs are swapped. A border that is absent stays unset, also after the swap.
void buildCellProps(const CCellBorders& borders, const CCellDiagonals& diagonals, bool isMirrored,
                    DmlTableCell& cell) {
    cell.left = buildLine(borders.left);
    cell.top = buildLine(borders.top);
    cell.right = buildLine(borders.right);
    cell.bottom = buildLine(borders.bottom);
    cell.downDiagonal = buildLine(diagonals.down);
    cell.upDiagonal = buildLine(diagonals.up);
    if (!isMirrored) return;
    std::swap(cell.left, cell.right);
    std::swap(cell.downDiagonal, cell.upDiagonal);
}

}  // namespace

DmlTableContent SlideShapeWriter::buildTable(const CFrame& frame) {
    TableCellGrid grid = BuildTableCellGrid(*frame.getTable());
    DmlTableContent table{.styleId = frame.m_nEditFlags & kNewFrame ? kPlainGridStyle : "",
                          .hasHeaderRow = true,
                          .hasBandedRows = true,
                          .rightToLeft = mirrorsTables};
    // Bounds of 0, 100 and 250 give the widths 100 and 150. Starting at 1 also means that an empty
    // list of bounds gives no widths.
    for (size_t i = 1; i < grid.columnBounds.size(); ++i)
        table.columnWidths.push_back(grid.columnBounds[i] - grid.columnBounds[i - 1]);
    if (mirrorsTables) std::ranges::reverse(table.columnWidths);
    const ppt::SeenBorders borders(*frame.getTable());
    for (TableGridRow& source : grid.rows) {
        DmlTableRow& row = table.rows.emplace_back(DmlTableRow{source.height});
        // The cells must be reversed together with the column widths, and before the fillers are
        // added, so that a wide cell still comes ahead of the positions it covers.
        if (mirrorsTables) std::ranges::reverse(source.cells);
        for (const TableGridCell& place : source.cells) {
            DmlTableCell cell{.columnSpan = place.columnSpan, .isCoveredFromAbove = place.isContinuation};
            // A position without a cell of its own, or below the first row of a tall cell, is
            // written with its span and flags alone.
            if (place.cell && !place.isContinuation) {
                cell.rowSpan = place.rowSpan;
                cell.textBody = buildTextBody(*place.cell->getFrame());
                cell.fill = buildFill(*place.cell->getFrame());
                buildCellProps(borders.of(*place.cell), place.cell->m_Diagonals, mirrorsTables, cell);
            }
            row.cells.push_back(std::move(cell));
            // A span of 3 adds two fillers here, so each row keeps one cell per grid column. Below
            // the first row of a tall cell, they are covered from both sides.
            for (int32_t i = 1; i < place.columnSpan; ++i)
                row.cells.push_back({.isCoveredFromLeft = true, .isCoveredFromAbove = place.isContinuation});
        }
    }
    return table;
}

}  // namespace kx::pptx

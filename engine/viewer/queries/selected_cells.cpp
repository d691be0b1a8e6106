// The queries of selected_object.h about table cells.

#include <algorithm>

#include "engine/api/protocol/app_codes.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/viewer/queries/selected_object.h"
#include "engine/xwp/cells/cell_format.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_edges.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/object/line_codes.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

// Combines flags that tell the app which table commands to offer; 0 means that there is no current
// cell. Selected text in a cell hides all the table commands, so that case returns before they are
// examined.
uint32_t GetXwpCellStatusInfo(CWpDocument& document) {
    if (!document.m_TableSelection || !document.m_TableSelection->getCurrentCell()) return 0;
    if (document.m_Caret->hasSelection()) return kCaretInCell;
    const bool hasCells = document.m_TableSelection->hasCells();
    uint32_t status = hasCells ? kCellsSelected : kCaretInCell;
    // Whole rows allow only rows to be deleted and whole columns only columns; any other value
    // except nothing allows both. Inserting lines is offered in all of these cases.
    if (const Deletable deletable = classifySelection(document); deletable != Deletable::nothing) {
        status |= kInsertLines;
        if (deletable != Deletable::rows) status |= kDeleteColumns;
        if (deletable != Deletable::columns) status |= kDeleteRows;
    }
    if (canMergeCells(document)) status |= kMergeCells;
    if (canDistributeColumns(document)) status |= kEqualColumns;
    if (canDistributeRows(document)) status |= kEqualRows;
    return status;
}

// The app receives the number of the enumerator, so reordering Deletable would change what it is
// told.
int32_t CanCellDelete(CWpDocument& document) { return static_cast<int32_t>(classifySelection(document)); }

// A block that spans the table in one direction may be split into 2 there, a smaller one into 10.
// For one cell of a table with one row and three columns this gives 2 rows and 10 columns. Without
// a current cell the limits keep their defaults.
VxSplitLimits GetSplitCellMaxNum(CWpDocument& document) {
    constexpr int32_t kFew = 2, kMany = 10;
    const CTableCell* current =
        document.m_TableSelection ? document.m_TableSelection->getCurrentCell() : nullptr;
    if (!current) return {};
    const TableGrid grid(*current->getTable());
    const VxRect block = document.m_TableSelection->getBlock(grid).bounds;
    return {.rows = block.height() < grid.getBounds().height() ? kMany : kFew,
            .columns = block.width() < grid.getBounds().width() ? kMany : kFew};
}

// Takes one less than the number of edges, so four column edges give 3. Every edge in the block
// counts, including those that only some of its rows or columns have.
static VxLastCell LastOf(const CellBlock& block) {
    return {.row = static_cast<int32_t>(block.getRowEdges().size()) - 1,
            .column = static_cast<int32_t>(block.getColumnEdges().size()) - 1};
}

// Selected cells take precedence and limit the answer to their block. Otherwise exactly one
// selected object is needed and it must be a table, which is then measured as a whole.
std::optional<VxLastCell> GetCurrentTableMaxRowCol(CWpDocument& document) {
    const CTableSelection* selection = document.m_TableSelection.get();
    if (selection && selection->hasCells())
        return LastOf(selection->getBlock(TableGrid(*selection->getCurrentCell()->getTable())));
    const CFrame* frame = document.m_ObjectSelection.getFirstFrame();
    // The count is tested first, so the frame is not used when nothing is selected.
    if (document.m_ObjectSelection.getCount() != 1 || !frame->getTable()) return {};
    const TableGrid grid(*frame->getTable());
    return LastOf(CellBlock(grid, grid.getBounds()));
}

// Sums up the format of the selection in single values. An attribute in which the lines differ
// keeps the default of VxCellProperties, so that default is what tells the app that there is no
// common value.
VxCellProperties GetCellProperty(CWpDocument& document) {
    constexpr uint32_t kInnerLines = 1 << kInnerVertical | 1 << kInnerHorizontal;
    VxCellProperties properties;
    const std::optional<CellFormatSummary> summary = summarizeForQuery(document);
    if (!summary) return properties;
    properties.fillColor = static_cast<int32_t>(summary->shading.value_or(kNoColor));
    properties.edges = static_cast<int32_t>(summary->existing & kInnerLines);

    const CBorderLine& first = summary->lines[kLeftLine];
    // Compares one attribute of each line with that of the left line. Lines whose bit in existing
    // is not set are skipped, so a single cell is not judged by inner lines it does not have. The
    // bit positions and the loop both rely on the numbering of the line constants from kLeftLine
    // to kInnerHorizontal.
    auto agree = [&](auto member) {
        for (int line = kLeftLine; line <= kInnerHorizontal; ++line) {
            if ((summary->existing >> line & 1) && summary->lines[line].*member != first.*member)
                return false;
        }
        return true;
    };
    if (agree(&CBorderLine::color)) properties.lineColor = static_cast<int32_t>(first.color);
    if (agree(&CBorderLine::width)) properties.lineWidth = first.width;
    if (agree(&CBorderLine::dashStyle)) {
        properties.lineStyle = DashCodeOfBorder(first);
    } else if (properties.edges != 0) {
        // Mixed styles are reported only if the selection has inner lines; otherwise the style
        // keeps its default.
        properties.lineStyle = kLineMixed;
    }
    return properties;
}

// The codes that need more than four bits are all of dotted lines.
static uint32_t FourBitCodeOf(const CBorderLine& line) {
    // Each code has to fit the four bits it gets in GetBorderProperty; a larger one would spill
    // into the bits of the neighbouring line.
    const int32_t code = LineCodeFromBorder(line);
    return static_cast<uint32_t>(code > kLineSolid ? kLineDotted : code);
}

VxBorderInfo GetBorderProperty(CWpDocument& document) {
    const std::optional<CellFormatSummary> summary = summarizeForQuery(document);
    if (!summary) return {};
    // The current cell is used without a test, relying on the summary to exist only where there is
    // one. A table whose style is not found is reported with style 1.
    const CTableStyle* style =
        FindTableStyle(document.m_TableSelection->getCurrentCell()->getTable()->m_nStyleId);
    VxBorderInfo info{.tableStyle = static_cast<uint16_t>(style ? style->id : 1),
                      .mask = summary->mask,
                      .fillColor = summary->shading.value_or(kNoColor)};
    for (size_t line = 0; line < kCellLineCount; ++line) {
        const bool isCommon = summary->mask >> line & 1;
        if (isCommon) info.styles |= FourBitCodeOf(summary->lines[line]) << (28 - 4 * line);
        // There can be fewer colors than lines; the lines beyond them still have their style
        // packed above.
        if (line < info.edgeColors.size())
            info.edgeColors[line] = isCommon ? summary->lines[line].color : kNoColor;
    }
    return info;
}

// Returns screen rectangles row by row. Cells that have no page, or whose page is not visible, are
// left out, so the list can be shorter than the selection and its positions do not identify cells.
std::vector<VxRect> GetCellMarkRectInfo(CWpDocument& document) {
    std::vector<VxRect> marks;
    if (!document.m_TableSelection) return marks;
    const CCmdEngine& view = *document.m_CmdEngine;
    for (const std::vector<CFrame*>& row : document.m_TableSelection->collectSelectedCells()) {
        for (const CFrame* cell : row) {
            if (cell->m_pPage && view.isPageVisible(cell->m_pPage->m_nPageNumber))
                marks.push_back(view.docToScreenRect(cell->m_pPage, cell->m_rcFrame));
        }
    }
    return marks;
}

}  // namespace kx

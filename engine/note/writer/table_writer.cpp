/*
 * Turns a table of the document into a tv:tbl tree: the table properties, the record of the table,
 * the column grid, then the rows with their cells. BuildTableCellGrid runs once at the start, and
 * its rows, spans and widths drive all that follows. Formatting goes into properties such as
 * tv:tblCellMar and tv:tcPr, and the records filled by WriteFrameRecord and WriteFields stand
 * beside them. The cells pass their text on to WriteText, with the place that inner() gives.
 */
#include "engine/note/writer/table_writer.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_values.h"
#include "engine/note/writer/line_writer.h"
#include "engine/note/writer/object_writer.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/table_grid.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx::note {

namespace {

// The type tells how tv:w is to be read; dxa means twentieths of a point.
void AddWidth(XmlElementNode& parent, std::string_view name, int32_t width, const char* type = "dxa") {
    parent.addChildElement(name).addIntAttribute("tv:w", width).addAttribute("tv:type", type);
}

// Distances and offsets of zero are left out. The vertical anchor is written in any case, but the
// horizontal one just when it isn't the column, so a table placed from its column has no
// tv:horzAnchor.
void writeTableAnchors(XmlElementNode& position, const CFrame& frame) {
    const auto addUnlessZero = [&](std::string_view name, int32_t length) {
        if (length != 0) position.addIntAttribute(name, length);
    };
    addUnlessZero("tv:leftFromText", frame.m_rcWrapDist.left);
    addUnlessZero("tv:rightFromText", frame.m_rcWrapDist.right);
    addUnlessZero("tv:topFromText", frame.m_rcWrapDist.top);
    addUnlessZero("tv:bottomFromText", frame.m_rcWrapDist.bottom);
    position.addAttribute("tv:vertAnchor", frame.m_nVertRelative == VertRelative::page     ? "page"
                                           : frame.m_nVertRelative == VertRelative::margin ? "margin"
                                                                                           : "text");
    if (frame.m_nHorzRelative != HorzRelative::column) {
        position.addAttribute("tv:horzAnchor", frame.m_nHorzRelative == HorzRelative::page     ? "page"
                                               : frame.m_nHorzRelative == HorzRelative::margin ? "margin"
                                                                                               : "column");
    }
    addUnlessZero("tv:tblpX", frame.m_nPosX);
    addUnlessZero("tv:tblpY", frame.m_nPosY);
}

void writeTableProperties(XmlElementNode& properties, const CWpDocument& document, const CFrame& frame) {
    const CTable& table = *frame.getTable();
    AddValue(properties, "tv:tblStyle", "Default Table");
    if (!frame.isInline()) {
        writeTableAnchors(properties.addChildElement("tv:tblpPr"), frame);
        AddValue(properties, "tv:tblOverlap", "never");
    }
    if (table.m_bRightToLeft) properties.addChildElement("tv:bidiVisual");
    // The insets belong to the cells, but tv:tblCellMar has one set for the whole table, so the
    // first cell speaks for the others. A table without cells gets those of a default FrameInsets.
    const FrameInsets margins =
        table.getFirstCell() ? table.getFirstCell()->getFrame()->m_rcTextInset : FrameInsets();
    properties.addChildElement("tv:tblCellMar")
        .addIntAttribute("tv:top", margins.top)
        .addIntAttribute("tv:left", margins.left)
        .addIntAttribute("tv:bottom", margins.bottom)
        .addIntAttribute("tv:right", margins.right);
    AddWidth(properties, "tv:tblW", frame.getWidth(), "auto");
    // An inline table is aligned and indented by the paragraph it stands in, which is found
    // through the attribute index of its anchor line. A floating table has its position from
    // tv:tblpPr and skips this.
    if (frame.isInline() && frame.m_pAnchorLine) {
        const CParaAttr& paragraph = document.m_ParaAttrPool.get(frame.m_pAnchorLine->m_nParaAttr);
        if (paragraph.align != ParaAlign::left)
            WriteJustification(properties, paragraph.align, paragraph.rightToLeft);
        if (paragraph.leftIndent != 0) AddWidth(properties, "tv:tblInd", paragraph.leftIndent);
    }
    AddValue(properties, "tv:tblLook", frame.isInline() ? "0000" : "04A0");
}

// Adds no tv:trPr if the row is no header and has no height to state. A height is stated if the
// table has fixed heights, or if the row's own cell has a minimum or an exact one. There may be no
// own cell, hence the tests for null.
void WriteRowProperties(XmlElementNode& element, const TableGridRow& row, bool isHeader,
                        bool hasFixedHeight) {
    const CTableCell* own = row.findOwnCell();
    const bool hasHeight = hasFixedHeight || (own && (own->m_nMinHeight > 0 || own->m_bExactHeight));
    if (!isHeader && !hasHeight) return;
    XmlElementNode& properties = element.addChildElement("tv:trPr");
    if (isHeader) properties.addChildElement("tv:tblHeader");
    if (!hasHeight) return;
    XmlElementNode& height = properties.addChildElement("tv:trHeight");
    if (own && own->m_bExactHeight) height.addAttribute("tv:hRule", "exact");
    // The value comes from the grid row; the cell's m_nMinHeight just decides whether a height is
    // written.
    height.addIntAttribute(Element::kValue, row.height);
}

// The borders are gathered in a detached element, because it is known only after the sides and
// diagonals whether there is anything to write. A cell with default sides and no diagonals thus
// gets no empty tv:tcBorders.
void WriteCellBorders(XmlElementNode& properties, const CTableCell& cell) {
    auto borders = std::make_unique<XmlElementNode>("tv:tcBorders");
    const CCellBorders& sides = cell.m_Borders;
    for (const auto& [name, line] : {std::pair("tv:top", sides.top),
                                     {"tv:left", sides.left},
                                     {"tv:bottom", sides.bottom},
                                     {"tv:right", sides.right}}) {
        if (!IsDefaultBorder(line)) WriteBorderElement(*borders, name, line);
    }
    if (cell.m_Diagonals.down) WriteBorderElement(*borders, "tv:tl2br", *cell.m_Diagonals.down);
    if (cell.m_Diagonals.up) WriteBorderElement(*borders, "tv:tr2bl", *cell.m_Diagonals.up);
    if (!borders->children().empty()) properties.appendChild(std::move(borders));
}

void writeCellProperties(XmlElementNode& properties, const TableGridCell& place, int32_t width) {
    const CFrame& frame = *place.cell->getFrame();
    AddWidth(properties, "tv:tcW", width);
    if (frame.m_nTextAnchor != TextAnchor::top)
        AddValue(properties, "tv:vAlign", frame.m_nTextAnchor == TextAnchor::middle ? "center" : "bottom");
    if (place.columnSpan > 1) AddValue(properties, "tv:gridSpan", place.columnSpan);
    // Of a cell merged over rows, the first part has restart and those below have a tv:vMerge
    // without a value. A rowSpan of 3 gives one restart and then two bare elements; an unmerged
    // cell has none.
    if (place.isContinuation) {
        properties.addChildElement("tv:vMerge");
    } else if (place.rowSpan > 1) {
        AddValue(properties, "tv:vMerge", "restart");
    }
    WriteCellBorders(properties, *place.cell);
    if (!frame.m_pShapeAttr || !frame.m_pShapeAttr->m_Fill.isVisible()) return;
    const CFillAttr& fill = frame.m_pShapeAttr->m_Fill;
    // The pattern number counts only for a pattern fill. Passing 0 otherwise keeps a leftover
    // fill.pattern out of the shading.
    WriteShading(properties, {static_cast<uint8_t>(fill.kind == FillKind::pattern ? fill.pattern : 0),
                              fill.color, fill.backColor});
}

void WriteCells(TvkWriteContext& context, const WritePlace& place, XmlElementNode& element,
                const TableCellGrid& grid, const TableGridRow& row) {
    int32_t uncovered = 0;  // columns before the next cell
    for (const TableGridCell& spot : row.cells) {
        // Spots without a cell write nothing themselves; their spans add up until the next cell
        // takes the sum as tv:gridBefore. Empty spots of 2 and 1 columns give 3, and std::exchange
        // then resets the sum so that later cells of the row don't get it again.
        if (!spot.cell) {
            uncovered += spot.columnSpan;
            continue;
        }
        XmlElementNode& cell = element.addChildElement("tv:tc");
        XmlElementNode& properties = cell.addChildElement("tv:tcPr");
        writeCellProperties(properties, spot, grid.getWidth(spot));
        if (uncovered > 0) AddValue(properties, "tv:gridBefore", std::exchange(uncovered, 0));
        // The lower parts of a merged cell end here, or its record and text would be written again
        // for each row that it covers.
        if (spot.isContinuation) continue;

        XmlElementNode& record = properties.addChildElement(kFrameRecord);
        WriteFrameRecord(context, place, record, *spot.cell->getFrame());
        WriteNamedValues(record, *spot.cell->getFrame());
        WriteFields<CellProperties>(record, *spot.cell);
        WriteText(context, place, cell, *spot.cell->getFrame());
    }
}

}  // namespace

void writeTable(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent, CFrame& frame) {
    CTable& table = *frame.getTable();
    const TableCellGrid grid = BuildTableCellGrid(table);
    XmlElementNode& element = parent.addChildElement("tv:tbl");
    writeTableProperties(element.addChildElement("tv:tblPr"), context.document, frame);

    XmlElementNode& record = element.addChildElement(kFrameRecord);
    WriteIdentity(context, record, frame);
    if (frame.m_pAnchorLine) record.addIntAttribute("tv:anchored", 1);
    WriteFrameRecord(context, place, record, frame);
    WriteFields<TableProperties>(record, table);

    XmlElementNode& columns = element.addChildElement("tv:tblGrid");
    // getWidth takes a grid cell, so a column is asked for through one with just its column set;
    // the other members keep their defaults, on which the result depends.
    for (int32_t column = 0; column < grid.getColumnCount(); ++column)
        columns.addChildElement("tv:gridCol").addIntAttribute("tv:w", grid.getWidth({.column = column}));
    for (int32_t number = 0; const TableGridRow& row : grid.rows) {
        XmlElementNode& rowElement = element.addChildElement("tv:tr");
        // Rows count from 0, so with an m_nHeaderRows of 2, rows 0 and 1 are headers.
        WriteRowProperties(rowElement, row, number++ < table.m_nHeaderRows, table.m_bFixedHeights);
        WriteCells(context, place.inner(), rowElement, grid, row);
        // The grid was built before the loop and points to the cells, so the table must stay as it
        // was until the last row is written.
        YieldToNextTask();
    }
}

}  // namespace kx::note

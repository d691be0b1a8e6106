/*
 * Turns a table that has been read into the source for the model's table. The edges of the columns
 * are computed for the table as a whole, and rows and cells are then converted with them. Margins
 * are combined from the outside in: table, exceptions of the row, cell; borders of the table and
 * row are combined the same way, while those of the cell stay apart. The bodies are moved out of
 * the cells on the way, so a table can be converted once.
 */
#include "engine/ooxml/docx_reader/table_build.h"

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/docx_reader/table_grid.h"
#include "engine/ooxml/docx_reader/table_reader.h"
#include "engine/xwp/table/table_style.h"

namespace kx::docx {

namespace {

// The fallback works side by side: a margin given as 0 stays 0, and a side that no level gives
// takes its value from here.
constexpr FrameInsets kCellMargins{99, 0, 99, 0};

// The margins come by value, so what this cell applies over them does not reach the next one. A
// cell from column 1 that spans 2 lies between edges[1] and edges[3]; there is one more edge than
// columns, which keeps the end index in range.
word::CellSource ConvertCell(DocxTableCell& cell, std::span<const int32_t> edges, DocxCellMargins margins) {
    const DocxCellProps& props = cell.props;
    margins.applyOver(props.margins);
    return {
        .left = edges[cell.firstColumn],
        .right = edges[cell.endColumn()],
        .vMerge = props.vMerge,
        .borders = props.borders,
        .shading = props.shading,
        .margins = {margins.left.value_or(kCellMargins.left), margins.top.value_or(kCellMargins.top),
                    margins.right.value_or(kCellMargins.right), margins.bottom.value_or(kCellMargins.bottom)},
        .vAlign = props.vAlign.value_or(TextAnchor::top),
        .direction = props.textDirection.value_or(word::TextDirection::lrTb),
        .hidesMark = props.hidesMark,
        .body = std::move(cell.body),
        .estimatedHeight = cell.estimatedHeight,
        .hasContent = cell.hasContent};
}

word::RowSource ConvertRow(DocxTableRow& row, std::span<const int32_t> edges, const DocxTableProps& table) {
    word::RowSource source{row.props.height.value_or(0), row.props.hasExactHeight == true,
                           row.props.cantSplit == true, table.borders};
    source.borders.applyOver(row.exceptions.borders);
    DocxCellMargins margins = table.cellMargins;
    margins.applyOver(row.exceptions.cellMargins);
    for (DocxTableCell& cell : row.cells) source.cells.push_back(ConvertCell(cell, edges, margins));
    return source;
}

// The style sets those rows apart for which it has formats, and the table may do without them.
int32_t StyleIdOf(const DocxStyle* style, const DocxTableProps& table) {
    // Without a style the result is the same as for a style that sets no rows apart.
    if (!style) return 1;
    if (const int32_t own = findTableStyleByName(style->name)) return own;
    const DocxTableLook look = table.look.value_or(DocxTableLook());
    const auto has = [&](DocxStyle::Condition part) { return style->conditions[part] != nullptr; };
    // A flag needs both the table's look and a format in the style: if the look asks for a first
    // row but the style has no format for it, there is no header. For bands, a format for one of
    // the two is enough.
    const StyledRows rows{
        .isBanded = look.rowBands && (has(DocxStyle::band1Horz) || has(DocxStyle::band2Horz)),
        .hasHeader = look.firstRow && has(DocxStyle::firstRow),
        .hasTotal = look.lastRow && has(DocxStyle::lastRow)};
    return rows.hasAny() ? rows.toStyleId() : 1;
}

}  // namespace

word::TableSource ConvertTable(DocxTable& table, const TablePlace& place) {
    const DocxTableProps& props = table.props();
    const int32_t margin = props.cellMargins.left.value_or(kCellMargins.left);
    // For an indent that is measured to the text, the edge lies further out by the left margin:
    // indent 0 with margin 99 gives -99.
    const int32_t outdent = place.alignsByText ? margin : 0;
    word::TableSource source{.styleId = StyleIdOf(table.style(), props),
                             .rightToLeft = props.bidiVisual == true,
                             .position = props.position,
                             .indent = props.indent.value_or(0) - outdent};
    // The place of a floating table is that of its text.
    if (source.position && !source.position->placement.horizontal.alignment)
        source.position->placement.horizontal.offset -= margin;
    if (props.width && props.width->isPercent) source.shareOfColumn = props.width->value;
    if (props.justification <= ParaAlign::center) SetIfGiven(source.align, props.justification);
    // Must come before the rows are converted: the calculation takes a cell without a body for a
    // filler, and converting moves the bodies away.
    const std::vector<int32_t> edges = ComputeColumnEdges(table, place.width, place.isBesideText);
    for (DocxTableRow& row : table.rows) source.rows.push_back(ConvertRow(row, edges, props));
    // Counts the unbroken run of header rows at the top: with rows marked yes, yes, no, yes the
    // result is 2.
    for (const DocxTableRow& row : table.rows) {
        if (row.props.tblHeader != true) break;
        ++source.headerRows;
    }
    return source;
}

}  // namespace kx::docx

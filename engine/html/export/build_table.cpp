/*
 * Writes a table, including the parts it was split into, as one HTML table. exportTable is the way
 * in: it builds one grid of rows and columns, settles the attributes and CSS of the table element,
 * then writes row after row, and each cell hands its paragraphs to the text writer. Widths come
 * from the column bounds of the grid, in whole pixels, with an exact width in points beside them
 * where pixels are too coarse. The grid must have rows before this begins, since the widths are
 * measured from its first bound.
 */
#include "engine/html/export/build_table.h"

#include <algorithm>

#include "engine/html/export/build_objects.h"
#include "engine/html/export/build_text.h"
#include "engine/html/export/gaps.h"
#include "engine/html/parse/attributes.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/export/table_grid.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx::html {

namespace {

// A twip is a twentieth of a point, so 30 become 1.5pt. Zero and negative values become 0, on
// which the padding in StyleOf relies.
std::string FinePointText(int32_t twips) { return twips > 0 ? formatDecimal(twips / 20.0) + "pt" : "0"; }

// A line without a colour counts as no line, even when it has a style and a width.
std::string BorderText(const CBorderLine& line) {
    const std::string_view style = borderStyleName(line.dashStyle, line.compoundKind);
    if (style == "none" || line.color == kNoColor) return "none";
    return std::string(style) + ' ' + colorText(line.color) + ' ' + FinePointText(line.width);
}

// Adjacent cells both have the line between them, and the table has collapsed borders.
StyleText StyleOf(const CTableCell& cell) {
    const CCellBorders& borders = cell.getBorders();
    StyleText style;
    style.add("border-top", BorderText(borders.top)).add("border-left", BorderText(borders.left));
    style.add("border-bottom", BorderText(borders.bottom)).add("border-right", BorderText(borders.right));
    const FrameInsets& inset = cell.getFrame()->m_rcTextInset;
    // Without padding here, the cell keeps the cellpadding of 0 that exportTable sets.
    if (inset == FrameInsets()) return style;
    // Half of a collapsed border lies within the cell and already takes up that much of its
    // margin. A margin of 100 twips beside a line of 30 leaves 100 - 15 = 85, which is 4.25pt. A
    // line thicker than twice the margin leaves a negative rest, written as 0.
    const auto padding = [](int32_t margin, const CBorderLine& line) {
        return FinePointText(WrapSub(margin, line.width / 2));
    };
    return style.add("padding", padding(inset.top, borders.top) + ' ' + padding(inset.right, borders.right) +
                                    ' ' + padding(inset.bottom, borders.bottom) + ' ' +
                                    padding(inset.left, borders.left));
}

// The bounds are the edges of the columns, so there is one more of them than columns, and a cell
// in the last column still finds its right edge.
int32_t WidthOf(const TableCellGrid& grid, const TableGridCell& place) {
    return grid.columnBounds[place.column + place.columnSpan] - grid.columnBounds[place.column];
}

// Beside a width in whole pixels, since a text that just fits could need another line in these.
void AddExactWidth(StyleText& style, int32_t twips) {
    if (twips % kTwipsPerPixel != 0) style.add("width", FinePointText(twips));
}

// From edge to edge, so that they add up to the width of the table.
int32_t PixelWidthOf(const TableCellGrid& grid, const TableGridCell& place) {
    const auto pixelsTo = [&](int32_t column) {
        return twipsToPx(grid.columnBounds[column] - grid.columnBounds.front());
    };
    // Subtracting edges that are already in pixels keeps rounding errors from adding up: edges at
    // 0, 33 and 67 pixels give widths of 33 and 34. The minimum of 1 keeps a very narrow column
    // from being given no width.
    return std::max(pixelsTo(place.column + place.columnSpan) - pixelsTo(place.column), 1);
}

// On a narrow screen the table may have less than the page gives it.
void AddWidth(const CTable& table, const TableCellGrid& grid, AttributeText& attributes, StyleText& style) {
    const ColumnShare* share = table.getShare();
    // Only a percentage is written here, so the table follows the width of what surrounds it and
    // gets no exact width.
    if (share && share->most == 0) {
        attributes.add("width", std::to_string(share->percent) + '%');
        return;
    }
    const int32_t shown = grid.columnBounds.back() - grid.columnBounds.front();
    // The larger one wins: a most of 9000 twips over columns that add up to 8000 gives 9000, while
    // wider columns keep their own sum.
    const int32_t width = share ? std::max(share->most, shown) : shown;
    attributes.add("width", PixelText(width));
    AddExactWidth(style, width);
}

// The attributes are taken by value, so the style added here does not reach those of the caller.
void WriteEmptyCell(HtmlTextBuffer& out, AttributeText attributes) {
    out.writeElement("td", attributes.add(StyleText().add("border", "none")), [] {});
}

void WriteCell(PageWriter& writer, const TableCellGrid& grid, const TableGridCell& place) {
    AttributeText attributes;
    if (place.columnSpan != 1) attributes.add("colspan", place.columnSpan);
    if (place.rowSpan != 1) attributes.add("rowspan", place.rowSpan);
    attributes.add("width", PixelWidthOf(grid, place));
    // A gap in the grid still gets its spans and width, so that the cells behind it stay in their
    // columns.
    if (!place.cell) return WriteEmptyCell(writer.out, attributes);
    if (place.cell->getTable()->m_bRightToLeft) attributes.add("dir", "ltr");  // unless its paragraphs say so

    CFrame& frame = *place.cell->getFrame();
    // Browsers centre the content of a cell vertically by default, so only other anchors need the
    // attribute.
    if (frame.m_nTextAnchor != TextAnchor::middle)
        attributes.add("valign", vAlignKeyword(frame.m_nTextAnchor));
    AddBackground(writer, frame, attributes);
    StyleText style = StyleOf(*place.cell);
    AddExactWidth(style, WidthOf(grid, place));
    writer.out.writeElement("td", attributes.add(style),
                            [&] { buildParagraphElements(writer, getCellFirstLine(*place.cell)); });
}

void WriteRow(PageWriter& writer, const TableCellGrid& grid, const TableGridRow& row) {
    const int32_t height = std::max(twipsToPx(row.height), 1);
    writer.out.writeElement("tr", AttributeText().add("height", height), [&] {
        for (const TableGridCell& place : row.cells) {
            // A cell is written once, where it begins, and covers its other places by its spans.
            // Writing those too would push the rest of the row aside.
            if (!place.isContinuation) WriteCell(writer, grid, place);
        }
        // A row in which no cell begins and ends would have no height.
        if (std::ranges::all_of(row.cells, [](const TableGridCell& place) { return place.rowSpan == 1; }))
            return;
        // Browsers that know no conditional comments ignore the two marks and use the cell between
        // them, which holds the row open at its height.
        writer.out.write("\r\n<![if !supportMisalignedRows]>");
        WriteEmptyCell(writer.out, AttributeText().add("width", 0).add("height", height));
        writer.out.write("<![endif]>\r\n");
    });
}

// Columns without a cell of their own get their width from an extra row without height, which readers remove.
void WriteColumnWidths(HtmlTextBuffer& out, const TableCellGrid& grid) {
    // Such a row has a place for each column, from which the widths can be taken. With three
    // columns and only two places in each row there is none, so an extra row of three cells
    // follows.
    const auto hasAllColumns = [&](const TableGridRow& row) {
        return std::ssize(row.cells) >= grid.getColumnCount();
    };
    if (std::ranges::any_of(grid.rows, hasAllColumns)) return;
    out.writeElement("tr", AttributeText().add("height", 0), [&] {
        for (int32_t column = 0; column < grid.getColumnCount(); ++column)
            WriteEmptyCell(out, AttributeText().add("width", PixelWidthOf(grid, {.column = column})));
    });
}

// The margins above and below a table. A text in the same paragraph has them itself.
std::pair<int32_t, int32_t> MarginsOf(const CWpDocument& document, const CLine& line) {
    if (line.getCharCount() > 2) return {0, 0};
    CLine* above = line.getPrevInList();
    const CParaAttr format = getSeenFormat(document, line);
    // Without a line above, the gap is worked out from the format of this paragraph alone.
    const GapParts gap =
        GapBetween(above ? std::optional(getSeenFormat(document, *above->getParaFirstLine())) : std::nullopt,
                   format, document.m_bAddsSpaces);
    return {gap.margin, format.spaceAfter};
}

// Those in which an inline table is centred or stands at the right. Its own margins do that.
StyleText IndentsAround(const PageWriter& writer, const CFrame& frame) {
    const CLine* line = frame.isInline() ? frame.m_pAnchorLine : nullptr;
    const CParaAttr paragraph = line ? writer.document.m_ParaAttrPool.get(line->m_nParaAttr) : CParaAttr();
    StyleText style;
    // Tables with other alignments need no element around them, because AddPlaceInLine puts the
    // left indent into their own margin.
    if (paragraph.align != ParaAlign::center && paragraph.align != ParaAlign::right) return style;
    if (paragraph.leftIndent > 0) style.add("margin-left", PointText(paragraph.leftIndent));
    if (paragraph.rightIndent > 0) style.add("margin-right", PointText(paragraph.rightIndent));
    return style;
}

// An inline table is aligned like its paragraph.
void AddPlaceInLine(const PageWriter& writer, const CFrame& frame, AttributeText& attributes,
                    StyleText& style) {
    const CLine* line = frame.isInline() ? frame.m_pAnchorLine : nullptr;
    const CParaAttr paragraph = line ? writer.document.m_ParaAttrPool.get(line->m_nParaAttr) : CParaAttr();
    const bool isCentred = line && paragraph.align == ParaAlign::center;
    const bool isAtRight = line && paragraph.align == ParaAlign::right;
    // Else it would stand where its rows begin.
    const bool isAtLeft = !isAtRight && frame.getTable()->m_bRightToLeft;
    if (isCentred) attributes.add("align", "center");
    // An auto margin on the left pushes the table to the right, and one on both sides centres it,
    // so the indent can only stand here in the remaining cases.
    const std::string left = isCentred || isAtRight             ? "auto"
                             : line && paragraph.leftIndent > 0 ? PixelText(paragraph.leftIndent) + "px"
                                                                : "0";
    const auto [above, below] = line ? MarginsOf(writer.document, *line) : std::pair(0, 0);
    const auto gapText = [](int32_t gap) { return gap > 0 ? PixelText(gap) + "px " : "0 "; };
    // The order is that of CSS: top, right, bottom, left. A centred table without gaps gets "0
    // auto 0 auto", one at the right "0 0 0 auto".
    style.add("margin", gapText(above) + (isCentred || isAtLeft ? "auto " : "0 ") + gapText(below) + left);
}

}  // namespace

void exportTable(PageWriter& writer, CFrame& frame, std::string_view side) {
    CTable& table = *frame.getTable();
    if (GetPrevTablePart(table)) return;
    const TableCellGrid grid = BuildTableCellGrid(table);
    if (grid.rows.empty()) return;

    AttributeText attributes;
    if (!side.empty()) attributes.add("align", side);
    if (table.m_bRightToLeft) attributes.add("dir", "rtl");
    AddBackground(writer, frame, attributes);
    attributes.add("cellpadding", 0).add("cellspacing", 0);
    StyleText style;
    AddWidth(table, grid, attributes, style);
    attributes.add("border", 0);
    style.add("border-collapse", "collapse").add("border", "none");
    if (side.empty())
        AddPlaceInLine(writer, frame, attributes, style);
    else
        style.add("margin", RoomBeside(frame, side));
    // The style goes in last, once the width, borders and margins have all been added to it.
    attributes.add(style);
    const auto write = [&] {
        writer.out.writeElement("table", attributes, [&] {
            for (const TableGridRow& row : grid.rows) WriteRow(writer, grid, row);
            WriteColumnWidths(writer.out, grid);
        });
    };
    const StyleText around = IndentsAround(writer, frame);
    around.text().empty() ? write() : writer.out.writeElement("div", AttributeText().add(around), write);
}

}  // namespace kx::html

// The tables of slides (ECMA-376 21.1.3).
#include "engine/common/task/task.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/drawingml/properties.h"

namespace kx::drawingml {
namespace {

// The insets, text direction and anchor, which a shape keeps in "a:bodyPr", belong to "a:tcPr" in
// a cell. The children must keep the order of the schema: the border lines first, then the fill.
void WriteTableCellProps(XmlElementNode& parent, const DmlTableCell& cell) {
    XmlElementNode& element = parent.addChildElement("a:tcPr");
    const DmlBodyProps& body = cell.textBody.bodyProps;
    if (const std::optional<VxRect>& insets = body.insets)
        for (auto [name, twips] : {std::pair("marL", insets->left),
                                   {"marR", insets->right},
                                   {"marT", insets->top},
                                   {"marB", insets->bottom}})
            element.addIntAttribute(name, ToEmu(twips));
    if (!body.vertical.empty()) element.addAttribute("vert", body.vertical);
    if (body.anchor) element.addAttribute("anchor", AnchorName(*body.anchor));
    // Each pair holds a pointer to an optional line: *line tests whether there is one, **line is
    // the line itself. A side without one gets no element, which leaves it to the table style.
    for (auto [name, line] : {std::pair("a:lnL", &cell.left),
                              {"a:lnR", &cell.right},
                              {"a:lnT", &cell.top},
                              {"a:lnB", &cell.bottom},
                              {"a:lnTlToBr", &cell.downDiagonal},
                              {"a:lnBlToTr", &cell.upDiagonal}})
        if (*line) writeLine(element, **line, name);
    if (cell.fill) writeFill(element, *cell.fill);
}

// Covered cells are written too, since a row needs one "a:tc" for each column of the grid. A cell
// over two columns gets gridSpan="2"; the next one in the row, which the caller must supply, gets
// hMerge="1".
void WriteTableCell(XmlElementNode& row, const DmlTableCell& cell) {
    XmlElementNode& element = row.addChildElement("a:tc");
    if (cell.rowSpan > 1) element.addIntAttribute("rowSpan", cell.rowSpan);
    if (cell.columnSpan > 1) element.addIntAttribute("gridSpan", cell.columnSpan);
    if (cell.isCoveredFromLeft) element.addAttribute("hMerge", "1");
    if (cell.isCoveredFromAbove) element.addAttribute("vMerge", "1");
    // Passes the paragraphs alone, so "a:bodyPr" and "a:lstStyle" stay empty; the insets,
    // direction and anchor are left to WriteTableCellProps.
    WriteTextBody(element, "a:txBody", {.paragraphs = cell.textBody.paragraphs});
    WriteTableCellProps(element, cell);
}

}  // namespace

void writeTable(XmlElementNode& graphicData, const DmlTableContent& table) {
    XmlElementNode& element = graphicData.addChildElement("a:tbl");
    XmlElementNode& properties = element.addChildElement("a:tblPr");
    if (table.rightToLeft) properties.addAttribute("rtl", "1");
    if (table.hasHeaderRow) properties.addAttribute("firstRow", "1");
    if (table.hasBandedRows) properties.addAttribute("bandRow", "1");
    if (!table.styleId.empty()) properties.addChildElement("a:tableStyleId").addText(table.styleId);

    XmlElementNode& grid = element.addChildElement("a:tblGrid");
    for (int32_t width : table.columnWidths)
        grid.addChildElement("a:gridCol").addIntAttribute("w", ToEmu(width));
    for (const DmlTableRow& row : table.rows) {
        XmlElementNode& cells = element.addChildElement("a:tr").addIntAttribute("h", ToEmu(row.height));
        for (const DmlTableCell& cell : row.cells) WriteTableCell(cells, cell);
        // Called between rows, when the table is only partly in the tree: `table` and
        // `graphicData` must stay valid until the function returns.
        YieldToNextTask();
    }
}

}  // namespace kx::drawingml

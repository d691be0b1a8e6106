// A DrawingML table (ECMA-376 21.1.3): a grid of columns, and rows of cells with text, fill and borders.
// Missing properties of a cell come from the table's style (table_style.h). Lengths are twips.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/drawing/table_style.h"
#include "engine/ooxml/drawing/text_body.h"

namespace kx::dml {

class TableCellPropertiesHandler : public ElementHandler {
public:
    TableCellPropertiesHandler() = default;
    explicit TableCellPropertiesHandler(const ElementEvent& event);

    // Margins, anchor and direction, in the same form as for the text of a shape.
    BodyProperties textBox;
    std::shared_ptr<DmlFill> fill;
    bool noFill = false;

    // Null if the cell has no line of its own.
    const DmlLineProperties* line(CellEdge edge) const;

    void startElement(ElementEvent& event) override;

private:
    std::array<std::shared_ptr<DmlLineProperties>, kCellEdgeCount> m_lines;
};

class TableCellHandler : public ElementHandler {
public:
    explicit TableCellHandler(const ElementEvent& event);

    int32_t gridSpan = 1;  // at least 1, but may extend beyond the table
    int32_t rowSpan = 1;
    bool hMerge = false;
    bool vMerge = false;
    TableCellPropertiesHandler tcPr;
    TextBodyHandler txBody;

    // Whether it is covered by a cell that spans it.
    bool isCovered() const { return hMerge || vMerge; }

    void startElement(ElementEvent& event) override;
};

class TableRowHandler : public ElementHandler {
public:
    int32_t height = 0;  // the minimum height
    std::vector<TableCellHandler> cells;

    void startElement(ElementEvent& event) override;
};

class TablePropertiesHandler : public ElementHandler {
public:
    TableLook look;
    bool rtl = false;
    std::shared_ptr<DmlFill> fill;
    std::optional<DmlEffectContainer> effects;
    std::optional<TableStyle> tableStyle;
    std::string tableStyleId;

    void read(ElementEvent& event);
    // Its own style, or else the one that it refers to. Null when there is neither.
    const TableStyle* findStyle(TableStyleList& styles) const;

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;
};

class TableHandler : public ElementHandler {
public:
    std::vector<int32_t> gridWidths;
    TablePropertiesHandler tblPr;
    std::vector<TableRowHandler> rows;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml

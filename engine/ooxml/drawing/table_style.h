// The styles of DrawingML tables (ECMA-376 20.1.4.2). A style has parts, for the whole table, its bands, its
// outer rows and columns and its corners; a cell gets each property from the most specific part that covers
// it and has the property.
#pragma once

#include <array>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/drawing/shape_properties.h"
#include "engine/ooxml/drawing/theme.h"

namespace kx::dml {

class DmlRunProperties;

// The last two are the diagonals, from left to right.
enum class CellEdge : uint8_t { left, top, right, bottom, falling, rising };
constexpr size_t kCellEdgeCount = 6;

// Which parts of its style a table uses.
struct TableLook {
    bool bandCol = false;
    bool bandRow = false;
    bool firstCol = false;
    bool firstRow = false;
    bool lastCol = false;
    bool lastRow = false;
};

// The position of a cell in its table. Rows and columns count from 0; a merged cell covers several.
struct TableCellPlace {
    struct Span {
        size_t first = 0;
        size_t last = 0;
        size_t total = 1;  // in the table

        bool isAtStart() const { return first == 0; }
        bool isAtEnd() const { return last + 1 >= total; }
    };

    TableLook look;
    Span rows;
    Span columns;
};

// An explicit fill, or one of the theme. Without both it means "no fill", which overrides that of other
// parts.
class TableFill : public ElementHandler {
public:
    std::shared_ptr<DmlFill> fill;
    std::optional<StyleMatrixReference> fillRef;

    void startElement(ElementEvent& event) override;
};

class TableBorder : public ElementHandler {
public:
    std::optional<DmlLineProperties> line;
    std::optional<StyleMatrixReference> lnRef;

    void startElement(ElementEvent& event) override;
};

class TableCellTextStyle : public ElementHandler {
public:
    std::optional<bool> bold;
    std::optional<bool> italic;
    DmlFontCollection fonts;
    std::optional<StyleMatrixReference> fontRef;
    DmlColorHolder colour;

    void startElement(ElementEvent& event) override;
};

class TableStylePart : public ElementHandler {
public:
    // The first six are those of CellEdge.
    enum class Side : uint8_t { left, top, right, bottom, tl2br, tr2bl, insideH, insideV };

    std::optional<TableFill> fill;
    TableCellTextStyle tcTxStyle;

    const TableBorder* border(Side side) const;

    void startElement(ElementEvent& event) override;

private:
    std::array<std::shared_ptr<TableBorder>, static_cast<size_t>(Side::insideV) + 1> m_borders;
};

class TableStyle : public ElementHandler {
public:
    // From the most specific to the least.
    // clang-format off
    enum class PartCode : uint8_t {
        nwCell, neCell, swCell, seCell, firstRow, lastRow, firstCol, lastCol, band1V, band2V, band1H, band2H,
        wholeTbl
    };
    // clang-format on

    explicit TableStyle(const ElementEvent& event);

    std::string styleId;
    std::u16string styleName;

    // Null if the style does not define it.
    const TableStylePart* findPart(PartCode code) const { return m_parts[static_cast<size_t>(code)].get(); }
    const TableFill* tableBackground() const;
    const TableFill* cellFill(const TableCellPlace& cell) const;
    const TableBorder* cellBorder(const TableCellPlace& cell, CellEdge edge) const;
    // The text format for a cell, combined from all parts.
    std::shared_ptr<DmlRunProperties> cellTextFormat(const TableCellPlace& cell) const;

    void startElement(ElementEvent& event) override;

private:
    // The existing parts that cover the cell, the most specific first.
    std::vector<PartCode> cellPartCodes(const TableCellPlace& cell) const;

    TableStylePart m_background;
    std::array<std::shared_ptr<TableStylePart>, static_cast<size_t>(PartCode::wholeTbl) + 1> m_parts;
};

// The handler of a presentation's table styles part.
class TableStyleList : public ElementHandler {
public:
    // The first one with this id, which stays where it is; null for none. Generated presentations refer to
    // predefined styles without containing them.
    const TableStyle* find(std::string_view styleId);

    void startElement(ElementEvent& event) override;

private:
    std::deque<TableStyle> m_styles;
};

}  // namespace kx::dml

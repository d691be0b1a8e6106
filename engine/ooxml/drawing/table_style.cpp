#include "engine/ooxml/drawing/table_style.h"

#include <algorithm>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/drawing/predefined_table_styles.h"
#include "engine/ooxml/drawing/text_properties.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

using PartCode = TableStyle::PartCode;
using Side = TableStylePart::Side;

// In the order of their enums.
constexpr std::string_view kSides[] = {"left",  "top",   "right",   "bottom",
                                       "tl2br", "tr2bl", "insideH", "insideV"};
constexpr std::string_view kParts[] = {"nwCell",  "neCell",   "swCell",  "seCell", "firstRow",
                                       "lastRow", "firstCol", "lastCol", "band1V", "band2V",
                                       "band1H",  "band2H",   "wholeTbl"};

// Which parts of the style apply to a row or column.
struct Stripe {
    Stripe(const TableCellPlace::Span& span, bool hasFirst, bool hasLast, bool hasBands)
        : isFirst(hasFirst && span.isAtStart()), isLast(hasLast && span.isAtEnd()) {
        if (hasBands && !isFirst && !isLast) band = (span.first - hasFirst) % 2 + 1;
    }

    bool isFirst;
    bool isLast;
    size_t band = 0;  // alternates between 1 and 2
};

// An edge inside the area of a part uses its inner lines.
Side SideOf(PartCode code, const TableCellPlace& cell, CellEdge edge) {
    using enum PartCode;
    const bool spansColumns =
        code == wholeTbl || code == firstRow || code == lastRow || code == band1H || code == band2H;
    const bool spansRows =
        code == wholeTbl || code == firstCol || code == lastCol || code == band1V || code == band2V;
    if (spansColumns && ((edge == CellEdge::left && !cell.columns.isAtStart()) ||
                         (edge == CellEdge::right && !cell.columns.isAtEnd())))
        return Side::insideV;
    if (spansRows && ((edge == CellEdge::top && !cell.rows.isAtStart()) ||
                      (edge == CellEdge::bottom && !cell.rows.isAtEnd())))
        return Side::insideH;
    return static_cast<Side>(edge);
}

void ApplyTextStyle(const TableCellTextStyle& style, DmlRunProperties& format) {
    SetIfGiven(format.bold, style.bold);
    SetIfGiven(format.italic, style.italic);
    if (style.fontRef) format.fonts = ThemeFontsOf(style.fontRef->fontIdx);
    if (!style.fonts.latin.empty()) format.fonts = style.fonts;
    if (style.colour.color) format.fill = MakeSolidFill(*style.colour.color);
}

}  // namespace

void TableFill::startElement(ElementEvent& event) {
    fill = createDmlFill(event);
    event.skip = !fill;
}

void TableBorder::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "ln")
        HandChildrenTo(line.emplace(createDmlLineProperties(event)), event);
    else if (name == "lnRef")
        ReadStyleReference(event, lnRef);
    else
        event.skip = true;
}

void TableCellTextStyle::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "font")
        HandChildrenTo(fonts, event);
    else if (name == "fontRef")
        ReadStyleReference(event, fontRef);
    else
        colour.startElement(event);
}

const TableBorder* TableStylePart::border(Side side) const {
    return m_borders[static_cast<size_t>(side)].get();
}

void TableStylePart::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "tcTxStyle") {
        tcTxStyle.bold = AttributeReader(event).flag("b");
        tcTxStyle.italic = AttributeReader(event).flag("i");
        HandChildrenTo(tcTxStyle, event);
    } else if (name == "fill") {
        HandChildrenTo(fill.emplace(), event);
    } else if (name == "fillRef") {
        ReadStyleReference(event, fill.emplace().fillRef);
    } else if (const std::optional<size_t> side = NumberOfName<size_t>(kSides, name)) {
        HandChildrenTo(*(m_borders[*side - 1] = std::make_shared<TableBorder>()), event);
    } else if (name != "tcStyle" && name != "tcBdr") {
        event.skip = true;
    }
}

TableStyle::TableStyle(const ElementEvent& event)
    : styleId(AttributeReader(event).text("styleId")),
      styleName(AttributeReader(event).wideText("styleName")) {}

std::vector<PartCode> TableStyle::cellPartCodes(const TableCellPlace& cell) const {
    const Stripe row(cell.rows, cell.look.firstRow, cell.look.lastRow, cell.look.bandRow);
    const Stripe column(cell.columns, cell.look.firstCol, cell.look.lastCol, cell.look.bandCol);
    // clang-format off
    const bool covers[std::size(kParts)] = {
        row.isFirst && column.isFirst, row.isFirst && column.isLast, row.isLast && column.isFirst,
        row.isLast && column.isLast, row.isFirst, row.isLast, column.isFirst, column.isLast,
        column.band == 1, column.band == 2, row.band == 1, row.band == 2, true};
    // clang-format on
    std::vector<PartCode> codes;
    for (size_t i = 0; i < m_parts.size(); ++i)
        if (covers[i] && m_parts[i]) codes.push_back(static_cast<PartCode>(i));
    return codes;
}

const TableFill* TableStyle::tableBackground() const {
    return m_background.fill ? &*m_background.fill : nullptr;
}

const TableFill* TableStyle::cellFill(const TableCellPlace& cell) const {
    for (PartCode code : cellPartCodes(cell))
        if (const auto& fill = findPart(code)->fill) return &*fill;
    return nullptr;
}

const TableBorder* TableStyle::cellBorder(const TableCellPlace& cell, CellEdge edge) const {
    for (PartCode code : cellPartCodes(cell))
        if (const TableBorder* border = findPart(code)->border(SideOf(code, cell, edge))) return border;
    return nullptr;
}

std::shared_ptr<DmlRunProperties> TableStyle::cellTextFormat(const TableCellPlace& cell) const {
    auto format = std::make_shared<DmlRunProperties>();
    const std::vector<PartCode> codes = cellPartCodes(cell);
    for (auto code = codes.rbegin(); code != codes.rend(); ++code)
        ApplyTextStyle(findPart(*code)->tcTxStyle, *format);
    return format;
}

void TableStyle::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (const std::optional<size_t> code = NumberOfName<size_t>(kParts, name))
        HandChildrenTo(*(m_parts[*code - 1] = std::make_shared<TableStylePart>()), event);
    else if (name == "tblBg")
        HandChildrenTo(m_background, event);
    else
        event.skip = true;
}

const TableStyle* TableStyleList::find(std::string_view styleId) {
    if (styleId.empty()) return nullptr;
    const auto style = std::ranges::find(m_styles, styleId, &TableStyle::styleId);
    if (style != m_styles.end()) return &*style;
    const std::string xml = PredefinedTableStyle(styleId);
    if (xml.empty()) return nullptr;
    CMemStream input(AsBytes(xml));
    SaxParseStream(input, {this});
    return &m_styles.back();
}

void TableStyleList::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "tblStyle")
        HandChildrenTo(m_styles.emplace_back(event), event);
    else if (name != "tblStyleLst")
        event.skip = true;
}

}  // namespace kx::dml

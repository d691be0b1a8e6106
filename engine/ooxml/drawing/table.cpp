#include "engine/ooxml/drawing/table.h"

#include <algorithm>

#include "engine/ooxml/drawing/graphic_frame.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

// clang-format off
constexpr Named<CellEdge> kLines[] = {
    {"lnL", CellEdge::left}, {"lnT", CellEdge::top}, {"lnR", CellEdge::right}, {"lnB", CellEdge::bottom},
    {"lnTlToBr", CellEdge::falling}, {"lnBlToTr", CellEdge::rising}};
constexpr Named<int32_t BodyProperties::*> kMargins[] = {
    {"marL", &BodyProperties::lIns}, {"marT", &BodyProperties::tIns}, {"marR", &BodyProperties::rIns},
    {"marB", &BodyProperties::bIns}};
constexpr Named<bool TableLook::*> kLookFlags[] = {
    {"bandCol", &TableLook::bandCol}, {"bandRow", &TableLook::bandRow}, {"firstCol", &TableLook::firstCol},
    {"firstRow", &TableLook::firstRow}, {"lastCol", &TableLook::lastCol}, {"lastRow", &TableLook::lastRow}};
// clang-format on

int32_t ReadExtent(const ElementEvent& event, std::string_view name) {
    return std::max(ReadTwips(AttributeReader(event), name).value_or(0), 0);
}

}  // namespace

TableCellPropertiesHandler::TableCellPropertiesHandler(const ElementEvent& event) {
    const AttributeReader attributes(event);
    textBox.anchor = TextAnchorFromName(attributes.text("anchor"));
    textBox.anchorCtr = attributes.flag("anchorCtr");
    textBox.vert = TextDirectionFromName(attributes.text("vert"));
    if (attributes.text("horzOverflow") != "overflow") textBox.horzOverflow = BodyProperties::Overflow::clip;
    for (const auto& [name, field] : kMargins) SetIfGiven(textBox.*field, ReadTwips(attributes, name));
}

const DmlLineProperties* TableCellPropertiesHandler::line(CellEdge edge) const {
    return m_lines[static_cast<size_t>(edge)].get();
}

void TableCellPropertiesHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (const std::optional<CellEdge> edge = ValueOfName(kLines, name)) {
        auto& line = m_lines[static_cast<size_t>(*edge)];
        line = std::make_shared<DmlLineProperties>(createDmlLineProperties(event));
        HandChildrenTo(*line, event);
    } else if (std::shared_ptr<DmlFill> given = createDmlFill(event)) {
        fill = std::move(given);
    } else {
        noFill |= name == "noFill";
        event.skip = true;
    }
}

TableCellHandler::TableCellHandler(const ElementEvent& event) {
    const AttributeReader attributes(event);
    SetIfGiven(gridSpan, attributes.number("gridSpan", 1));
    SetIfGiven(rowSpan, attributes.number("rowSpan", 1));
    SetIfGiven(hMerge, attributes.flag("hMerge"));
    SetIfGiven(vMerge, attributes.flag("vMerge"));
}

void TableCellHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "tcPr")
        HandChildrenTo(tcPr = TableCellPropertiesHandler(event), event);
    else if (name == "txBody")
        HandChildrenTo(txBody, event);
    else
        event.skip = true;
}

void TableRowHandler::startElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "tc")
        HandChildrenTo(cells.emplace_back(event), event);
    else
        event.skip = true;
}

void TablePropertiesHandler::read(ElementEvent& event) {
    const AttributeReader attributes(event);
    for (const auto& [name, field] : kLookFlags) SetIfGiven(look.*field, attributes.flag(name));
    SetIfGiven(rtl, attributes.flag("rtl"));
    HandChildrenTo(*this, event);
}

const TableStyle* TablePropertiesHandler::findStyle(TableStyleList& styles) const {
    return tableStyle ? &*tableStyle : styles.find(tableStyleId);
}

void TablePropertiesHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (std::shared_ptr<DmlFill> given = createDmlFill(event))
        fill = std::move(given);
    else if (DmlEffectContainer::isListElement(name))
        (effects ? *effects : effects.emplace()).startElement(event);
    else if (name == "tableStyle")
        HandChildrenTo(tableStyle.emplace(event), event);
    else if (name != "tableStyleId")
        event.skip = true;
}

void TablePropertiesHandler::endElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "tableStyleId") tableStyleId = event.text;
}

void TableHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "tblPr") {
        tblPr.read(event);
    } else if (name == "tr") {
        HandChildrenTo(rows.emplace_back(), event).height = ReadExtent(event, "h");
    } else if (name != "tblGrid") {
        if (name == "gridCol") gridWidths.push_back(ReadExtent(event, "w"));
        event.skip = true;
    }
}

std::shared_ptr<TableHandler> createTableHandler(ElementEvent& event) {
    auto table = std::make_shared<TableHandler>();
    HandChildrenTo(*table, event);
    return table;
}

}  // namespace kx::dml

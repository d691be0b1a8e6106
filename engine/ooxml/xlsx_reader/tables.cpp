/*
 * Reads the table parts that belong to a sheet, each with a handler of its own, so that nothing
 * carries over from one part to the next. A table goes into the sheet through addTable, while its
 * filter is kept apart and only the first one to be shown is returned to the caller.
 */
#include "engine/ooxml/xlsx_reader/tables.h"

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/filter_elements.h"
#include "engine/ooxml/xlsx_reader/style_names.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

class TableHandler : public ElementHandler {
public:
    void startElement(ElementEvent& event) override {
        constexpr intptr_t kWithinFilter = 1;
        const std::string_view name = XmlLocalName(event.name);
        const AttributeReader attributes(event);
        const std::optional<xlsCellRange> range = ParseRangeName(attributes.text("ref"));
        if (event.data1 == kWithinFilter) {
            // Once the extension is met, the filter stays hidden whatever elements follow.
            m_isFilterShown &= attributes.text("uri") != kFilterNotShownExtension;
            ReadFilterElement(event, *m_filter);
        } else if (name == "table" && range) {
            m_table.name = Utf8ToEngineString(attributes.text("displayName"));
            m_table.range = *range;
            m_table.hasHeadings = attributes.number("headerRowCount", 0, 1).value_or(1) > 0;
            m_table.hasTotals = attributes.number("totalsRowCount", 0, 1).value_or(0) > 0;
        } else if (name == "autoFilter" && range) {
            // The table's range and totals must be known by now; they come from attributes of the
            // enclosing element. If the data ends at row 9 and the filter's ref at row 10, the
            // filter ends at row 9, but never above its own first row.
            m_filter = xlsAutoFilter{.filterRange = *range};
            // Some programs include the totals, which must be neither hidden nor sorted.
            m_filter->filterRange.lastRow =
                std::clamp(m_table.dataRows().lastRow, range->firstRow, range->lastRow);
            event.data1 = kWithinFilter;
        } else if (name == "tableColumn") {
            // The size before the append numbers the columns from 0 in the file's order.
            m_table.columns.push_back(
                {Utf8ToEngineString(attributes.text("name")), static_cast<int32_t>(m_table.columns.size())});
        } else if (name == "extLst") {
            event.skip = true;
        }
    }

    xlsTable& table() { return m_table; }
    std::optional<xlsAutoFilter> shownFilter() const { return m_isFilterShown ? m_filter : std::nullopt; }

private:
    xlsTable m_table;
    std::optional<xlsAutoFilter> m_filter;
    bool m_isFilterShown = true;  // unless another one or none is to be shown
};

}  // namespace

std::optional<xlsAutoFilter> ReadTables(xlsSheet& sheet, OpcPackage& package, const std::string& sheetPart) {
    std::optional<xlsAutoFilter> filter;
    for (const std::string& part : package.findParts(sheetPart, "table")) {
        TableHandler handler;
        if (!package.parseItem(part, {&handler})) continue;
        handler.table().part = part;
        // Moving the table out leaves the handler's filter intact. A table that addTable refuses
        // contributes no filter either.
        if (addTable(sheet, std::move(handler.table())) && !filter) filter = handler.shownFilter();
    }
    return filter;
}

}  // namespace kx::xlsx

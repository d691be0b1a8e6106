#include "engine/ooxml/xlsx_writer/source/source_table.h"

#include <algorithm>
#include <utility>

#include "engine/common/text/utf8.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/source_cells.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

constexpr int32_t kNoSource = -1;
constexpr std::string_view kNamespace = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";

std::string NameOf(XmlSource column) { return AttributeText(column, "name").value_or(""); }

}  // namespace

SourceTable::SourceTable(XmlSource table, const SourceCells& cells, const SourceSheet& sheet)
    : m_table(table),
      m_cells(cells),
      m_sheet(sheet),
      m_hasHeadings(table.attribute("headerRowCount").value_or("1") != "0"),
      m_hasTotals(table.number("totalsRowCount") > 0) {
    const std::optional<xlsCellRange> range = ParseRangeName(table.attribute("ref").value_or(""));
    const auto place = range ? cells.placeOf(sheet, *range) : std::nullopt;
    if (!place || place->sheet != sheet.sheet) return;
    m_before = *range;
    const auto isAt = [&](int32_t before, int32_t today) {
        const auto row = cells.placeOf(sheet, {before, range->firstCol, before, range->lastCol});
        return row && row->range.firstRow == today;
    };
    if (m_hasHeadings && !isAt(range->firstRow, place->range.firstRow)) return;
    if (m_hasTotals && !isAt(range->lastRow, place->range.lastRow)) return;
    // Programs call a file damaged that has merged cells in a table.
    if (place->range.getRowCount() > m_hasHeadings + m_hasTotals &&
        sheet.sheet->merged.intersecting(place->range).empty())
        m_range = place->range;
}

// False when it lies elsewhere.
bool SourceTable::takeFilter(const xlsAutoFilter& filter) {
    if (!filter.filterRange.intersect(m_range)) return false;
    xlsAutoFilter own = filter;
    own.filterRange = m_range;
    own.filterRange.lastRow -= m_hasTotals;
    for (xlsFilterColumn& column : own.columns)
        column.columnId += filter.filterRange.firstCol - m_range.firstCol;
    std::erase_if(own.columns, [](const xlsFilterColumn& column) { return column.columnId < 0; });
    m_filter = ElementText([&](XmlElementNode& root) {
        writeAutoFilter(root.addChildElement("autoFilter"), own, m_table.child("autoFilter"),
                        ColumnsToday(m_table.child("autoFilter"), m_cells, m_sheet));
    });
    return true;
}

bool SourceTable::isFilterShown() const {
    const auto isMark = [](XmlSource each) { return each.attribute("uri") == kFilterNotShownExtension; };
    return hasFilter() && std::ranges::none_of(m_table.child("autoFilter").descendants("ext"), isMark);
}

void SourceTable::passOverFilter() {
    if (!isFilterShown()) return;
    const std::string filter = filterToday();
    const std::string mark = ElementText([](XmlElementNode& root) {
        root.addChildElement("ext")
            .addAttribute("uri", kFilterNotShownExtension)
            .addChildElement("kx:filterNotShown")
            .addAttribute("xmlns:kx", kFilterNotShownExtension);
    });
    const XmlSource others = XmlSource{filter}.child("extLst");
    const std::string conditions = XmlSource{filter}.withChildren(
        [](XmlSource child) { return child.name() == "extLst" ? std::string() : std::string(child.text); });
    m_filter = XmlSource{conditions}.withContent(std::string(XmlSource{conditions}.content()) + "<extLst>" +
                                                 std::string(others.content()) + mark + "</extLst>");
}

// For each column of today the one in the file, or kNoSource.
std::vector<int32_t> SourceTable::sourceNumbers() const {
    std::vector<int32_t> sources(static_cast<size_t>(m_range.getColCount()), kNoSource);
    for (int32_t col = m_before.firstCol; col <= m_before.lastCol; ++col) {
        const auto place = m_cells.placeOf(m_sheet, {m_before.firstRow, col, m_before.lastRow, col});
        if (place && place->range.firstCol >= m_range.firstCol && place->range.firstCol <= m_range.lastCol)
            sources[static_cast<size_t>(place->range.firstCol - m_range.firstCol)] = col - m_before.firstCol;
    }
    return sources;
}

// The same as elements, without text for a new column.
std::vector<XmlSource> SourceTable::sourceColumns() const {
    const std::vector<XmlSource> before = m_table.child("tableColumns").children("tableColumn");
    std::vector<XmlSource> columns;
    for (const int32_t number : sourceNumbers())
        columns.push_back(number != kNoSource && number < std::ssize(before)
                              ? before[static_cast<size_t>(number)]
                              : XmlSource());
    return columns;
}

XlsxTable SourceTable::forFormulas() const {
    XlsxTable table{.sheet = m_sheet.sheet,
                    .name = Utf8ToEngineString(AttributeText(m_table, "displayName").value_or("")),
                    .range = m_range,
                    .headerRows = m_hasHeadings,
                    .totalRows = m_hasTotals};
    const std::vector<XmlSource> sources = sourceColumns();
    for (const std::string& name : columnNames(sources)) table.columns.push_back(Utf8ToEngineString(name));
    for (const XmlSource& source : sources) table.formerColumns.push_back(Utf8ToEngineString(NameOf(source)));
    return table;
}

std::vector<std::string> SourceTable::columnNames(const std::vector<XmlSource>& sources) const {
    std::vector<std::string> names;
    for (size_t index = 0; index < sources.size(); ++index) {
        const int32_t col = m_range.firstCol + static_cast<int32_t>(index);
        names.push_back(m_hasHeadings ? EscapedText(getDisplayText(*m_sheet.sheet, m_range.firstRow, col))
                                      : NameOf(sources[index]));
    }
    std::vector<RefString> taken;
    const auto makeUnique = [&](std::string& name, const std::string& stem, int number) {
        const auto key = [&] { return Utf8ToRefString(name).toUpper(); };
        for (; std::ranges::count(taken, key()) > 0; ++number) name = stem + std::to_string(number);
        taken.push_back(key());
    };
    // A new column takes none of the names that are there.
    std::vector<size_t> unnamed;
    for (size_t index = 0; index < names.size(); ++index) {
        if (names[index].empty())
            unnamed.push_back(index);
        else
            makeUnique(names[index], std::string(names[index]), 2);
    }
    for (const size_t index : unnamed) {
        names[index] = "Column" + std::to_string(index + 1);
        makeUnique(names[index], "Column", 1);
    }
    return names;
}

std::string SourceTable::withNamesOfToday(XmlSource formula) const {
    XlsxTables tables;
    tables.add(forFormulas());
    return formula.withContent(EscapedXml(EscapedText(
        tables.renameColumns(Utf8ToEngineString(formula.characters()), m_sheet.sheet, m_range.topLeft()))));
}

std::string SourceTable::columnText(int32_t index, XmlSource source, const std::string& name) const {
    std::string text(source.text);
    if (EscapedText(Utf8ToEngineString(NameOf(source))) != name)
        text = source.withAttribute("name", EscapedXml(name));
    if (!m_hasTotals) return text;
    // What people typed over a total is a label.
    const int32_t col = m_range.firstCol + index;
    const ValueKind total = getValueKind(*m_sheet.sheet, m_range.lastRow, col);
    if (total.isFormula) return text;
    text = XmlSource{text}.withAttribute("totalsRowFunction", std::nullopt);
    const std::string label = EscapedText(getDisplayText(*m_sheet.sheet, m_range.lastRow, col));
    return XmlSource{text}.withAttribute(
        "totalsRowLabel", label.empty() ? std::nullopt : std::optional<std::string_view>(EscapedXml(label)));
}

std::string SourceTable::filterToday() const {
    if (m_filter) return *m_filter;
    const XmlSource filter = m_table.child("autoFilter");
    if (!filter || m_cells.areInPlace()) return std::string(filter.text);
    const std::vector<int32_t> sources = sourceNumbers();
    const std::string moved = ElementToday(filter, m_cells, m_sheet);
    return XmlSource{moved}.withChildren([&](XmlSource child) -> std::string {
        if (child.name() != "filterColumn") return std::string(child.text);
        const auto column = std::ranges::find(sources, static_cast<int32_t>(child.number("colId")));
        return column == sources.end() ? "" : child.withNumber("colId", column - sources.begin());
    });
}

std::string SourceTable::text(std::map<CellPosition, RefString>& headings) const {
    const std::vector<XmlSource> before = m_table.child("tableColumns").children("tableColumn");
    int64_t lastId = 0;
    for (const XmlSource& column : before) lastId = std::max(lastId, column.number("id"));
    const std::vector<XmlSource> sources = sourceColumns();
    const std::vector<std::string> names = columnNames(sources);
    const bool areColumnsKept =
        sources.size() == before.size() && std::ranges::all_of(sources, &XmlSource::operator bool);
    bool areNamesKept = areColumnsKept;
    std::string columns;
    for (size_t index = 0; index < sources.size(); ++index) {
        const auto position = static_cast<int32_t>(index);
        const CellPosition heading{m_range.firstRow, m_range.firstCol + position};
        const xlsOperand& shown = m_sheet.sheet->valueAt(heading.row, heading.col);
        const bool isPlainText =
            shown.isText() && !getValueKind(*m_sheet.sheet, heading.row, heading.col).isFormula;
        if (m_hasHeadings && (!isPlainText || EscapedText(shown.getText()) != names[index])) {
            m_sheet.sheet->createCellAt(heading.row, heading.col);
            headings[heading] = Utf8ToEngineString(names[index]);
        }
        if (sources[index]) {
            areNamesKept &= EscapedText(Utf8ToEngineString(NameOf(sources[index]))) == names[index];
            columns += columnText(position, sources[index], names[index]);
        } else {
            columns += "<tableColumn id=\"" + std::to_string(++lastId) + "\" name=\"" +
                       EscapedXml(names[index]) + "\"/>";
        }
    }
    // What we write has no prefix.
    const std::string placed =
        m_table.withAttribute("ref", RangeText(m_range, m_table.attribute("ref").value_or("")));
    const std::string own =
        m_table.attribute("xmlns") ? placed : XmlSource{placed}.withAttribute("xmlns", kNamespace);
    const auto today = [&](XmlSource child) -> std::string {
        if (child.name() == "autoFilter") return "";
        if (child.name() == "sortState") return ElementToday(child, m_cells, m_sheet);
        if (child.name() != "tableColumns") return std::string(child.text);
        const std::string list =
            XmlSource{child.withContent(columns)}.withNumber("count", std::ssize(sources));
        // The formulas that fill a column name others, which may be called otherwise now, or gone.
        return areNamesKept
                   ? list
                   : XmlSource{list}.withDescendants("calculatedColumnFormula", [&](XmlSource formula) {
                         return areColumnsKept ? withNamesOfToday(formula) : std::string();
                     });
    };
    // It comes first, and the file may have none.
    std::string filter = filterToday();
    return XmlSource{own}.withChildren(
        [&](XmlSource child) { return std::exchange(filter, {}) + today(child); });
}

}  // namespace kx::xlsx::writer

/*
 * Turns the text that the file has for a table into the text for the table as it stands today, by
 * edits in place, so that what no edit touches is carried over. The text() method puts the part
 * together: the root's attributes from ownAttributes, the columns from columnText and the filter
 * from filterToday. The methods that change the filter leave their result in m_filter, which takes
 * precedence over the file's, so they have to be called before text(). A null m_home means that
 * nothing of the file's filter or sort order is used and that identifying attributes are dropped.
 */
#include "engine/ooxml/xlsx_writer/source/source_table.h"

#include <algorithm>
#include <utility>

#include "engine/common/text/utf8.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/formula/table_reference.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/source_cells.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

constexpr std::string_view kNamespace = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";

// Empty for a column without a name, so that columnText sees a difference and writes today's.
std::string NameOf(XmlSource column) { return AttributeText(column, "name").value_or(""); }

// Without the ids by which programs tell what is the same thing in two versions of a file, and the data from
// elsewhere, which fill only one table.
std::string OfAnotherTable(XmlSource element) {
    // Beside these, an attribute counts whose name ends in ":uid" under whatever prefix: "xr3:uid"
    // goes, a plain "id" stays.
    constexpr std::string_view kOfOne[] = {"tableType", "connectionId", "uniqueName", "queryTableFieldId"};
    std::string text(element.text);
    // The loop goes over the attributes of the element as it was passed in, while the edits
    // replace a separate string.
    for (const XmlSource::Attribute& each : element.attributes())
        if (each.name.ends_with(":uid") || std::ranges::count(kOfOne, each.name) > 0)
            text = XmlSource{text}.withAttribute(each.name, std::nullopt);
    return text;
}

}  // namespace

// Keeps references to the table, the sheet and the cells, and the pointer to the home, so these
// must outlive the object.
SourceTable::SourceTable(XmlSource source, const xlsTable& table, xlsSheet& sheet, const SourceCells& cells,
                         const SourceSheet* home)
    : m_source(source), m_table(table), m_sheet(sheet), m_cells(cells), m_home(home) {}

// False when it lies elsewhere.
bool SourceTable::takeFilter(const xlsAutoFilter& filter) {
    const xlsCellRange& range = m_table.range;
    // A table without headings takes no filter either, even where the ranges meet.
    if (!m_table.hasHeadings || !filter.filterRange.intersect(range)) return false;
    xlsAutoFilter own = filter;
    own.filterRange = range;
    // The filter ends with the last row of data, so that a totals row is not filtered away.
    own.filterRange.lastRow = m_table.dataRows().lastRow;
    // The ids count from the left edge of the filter's range and have to count from the table's.
    // With a filter from column 1 and a table from column 3, id 2 becomes 2 + 1 - 3 = 0, and id 1
    // becomes -1, which lies left of the table and is dropped.
    for (xlsFilterColumn& column : own.columns)
        column.columnId += filter.filterRange.firstCol - range.firstCol;
    std::erase_if(own.columns, [](const xlsFilterColumn& column) { return column.columnId < 0; });
    const XmlSource before = m_home ? m_source.child("autoFilter") : XmlSource();
    m_filter = ElementText([&](XmlElementNode& root) {
        writeAutoFilter(
            root.addChildElement("autoFilter"), own, before,
            m_home ? ColumnsToday(before, m_cells, *m_home)
                   : [](int32_t) { return std::optional<int32_t>(); });
    });
    return true;
}

bool SourceTable::isFilterShown() const {
    // Looks for the mark that passOverFilter writes. The test reads the file's element and not
    // m_filter, so taking or removing a filter does not change the answer.
    const auto isMark = [](XmlSource each) { return each.attribute("uri") == kFilterNotShownExtension; };
    return hasFilter() && std::ranges::none_of(m_source.child("autoFilter").descendants("ext"), isMark);
}

void SourceTable::passOverFilter() {
    // A filter that has the mark already is left alone, so that repeated saves do not pile up
    // marks.
    if (!isFilterShown()) return;
    const std::string filter = filterToday();
    const std::string mark = ElementText([](XmlElementNode& root) {
        root.addChildElement("ext")
            .addAttribute("uri", kFilterNotShownExtension)
            .addChildElement("kx:filterNotShown")
            .addAttribute("xmlns:kx", kFilterNotShownExtension);
    });
    // The schema allows one extLst, at the end of the filter. So the entries of the old one are
    // taken out and go with the mark into a new one behind the conditions.
    const XmlSource others = XmlSource{filter}.child("extLst");
    const std::string conditions = XmlSource{filter}.withChildren(
        [](XmlSource child) { return child.name() == "extLst" ? std::string() : std::string(child.text); });
    m_filter = XmlSource{conditions}.withContent(std::string(XmlSource{conditions}.content()) + "<extLst>" +
                                                 std::string(others.content()) + mark + "</extLst>");
}

// Reads the formula as if it stood in the first data cell of the table, whichever column it
// belongs to. The name that the table has in the file goes along, so that references by that name
// are taken for this table.
std::string SourceTable::formulaToday(XmlSource formula) const {
    const PlacedTable own{&m_sheet, &m_table};
    const std::string original = AttributeText(m_source, "displayName").value_or("");
    const CellPosition first = m_table.dataRows().topLeft();
    const RefString today = WithTablesOfToday(Utf8ToEngineString(formula.characters()),
                                              FormulaSite(m_sheet, first.row, first.col), true,
                                              Utf8ToEngineString(original).view(), own);
    // The empty text replaces the whole element in columnText, so the column loses a formula whose
    // target is gone.
    if (today.findCString("#REF!") >= 0) return {};
    return formula.withContent(EscapedXml(EscapedText(today)));
}

// `index` is the column's place today and `source` its element in the file. `name` must have been
// through EscapedText but not through EscapedXml, which is applied here.
std::string SourceTable::columnText(int32_t index, XmlSource source, const std::string& name) const {
    std::string text = m_home ? std::string(source.text) : OfAnotherTable(source);
    if (EscapedText(Utf8ToEngineString(NameOf(source))) != name)
        text = XmlSource{text}.withAttribute("name", EscapedXml(name));
    for (const char* formula : {"calculatedColumnFormula", "totalsRowFormula"})
        text = XmlSource{text}.withDescendants(formula, [&](XmlSource each) { return formulaToday(each); });
    if (!m_table.hasTotals) return text;
    // What people typed over a total is a label.
    const CellPosition at{m_table.range.lastRow, m_table.range.firstCol + index};
    // A formula in the total's cell leaves the function or formula of the file in force.
    if (getValueKind(m_sheet, at.row, at.col).isFormula) return text;
    text = XmlSource{text}.withAttribute("totalsRowFunction", std::nullopt);
    const std::string label = EscapedText(getDisplayText(m_sheet, at.row, at.col));
    // An empty cell gets no label at all; one that reads "Sum" gets totalsRowLabel="Sum".
    return XmlSource{text}.withAttribute(
        "totalsRowLabel", label.empty() ? std::nullopt : std::optional<std::string_view>(EscapedXml(label)));
}

std::string SourceTable::filterToday() const {
    // An empty text counts as set, which is how removeFilter gets rid of the file's filter.
    if (m_filter) return *m_filter;
    const XmlSource filter = m_source.child("autoFilter");
    const std::string moved = hasFilter() ? ElementToday(filter, m_cells, *m_home) : "";
    if (moved.empty()) return {};
    const std::string placed = XmlSource{moved}.withAttribute(
        "ref", RangeText(m_table.withoutTotals(), filter.attribute("ref").value_or("")));
    return XmlSource{placed}.withChildren([&](XmlSource child) -> std::string {
        if (child.name() != "filterColumn") return std::string(child.text);
        // The file's colId is a place among the file's columns, and sourceIndex remembers that
        // place. If the second of three columns has been deleted, colId 2 becomes 1, and the
        // conditions for colId 1 go with their column.
        const auto column = std::ranges::find(m_table.columns, static_cast<int32_t>(child.number("colId")),
                                              &xlsTable::Column::sourceIndex);
        return column == m_table.columns.end() ? ""
                                               : child.withNumber("colId", column - m_table.columns.begin());
    });
}

std::string SourceTable::ownAttributes(int64_t numberOfCopy) const {
    std::string text =
        m_source.withAttribute("ref", RangeText(m_table.range, m_source.attribute("ref").value_or("")));
    if (!m_table.hasTotals) text = XmlSource{text}.withAttribute("totalsRowCount", std::nullopt);
    // What we write has no prefix.
    if (!m_source.attribute("xmlns")) text = XmlSource{text}.withAttribute("xmlns", kNamespace);
    if (!m_home) text = OfAnotherTable({text});
    // A table that has merely come from another sheet keeps its name and id. A copy needs its own,
    // since a workbook must not have two tables with the same ones.
    if (!m_table.isCopy) return text;
    const std::string name = EscapedXml(EscapedText(m_table.name));
    for (const char* attribute : {"name", "displayName"})
        text = XmlSource{text}.withAttribute(attribute, name);
    return XmlSource{text}.withNumber("id", numberOfCopy);
}

std::string SourceTable::text(std::map<CellPosition, RefString>& headings, int64_t numberOfCopy) const {
    const std::vector<XmlSource> before = m_source.child("tableColumns").children("tableColumn");
    // New columns are numbered from above the highest id in the file, deleted columns included:
    // after 1, 2 and 5 comes 6.
    int64_t lastId = 0;
    for (const XmlSource& column : before) lastId = std::max(lastId, column.number("id"));
    std::string columns;
    int32_t index = 0;
    for (const RefString& today : columnNames(m_sheet, m_table)) {
        const std::string name = EscapedText(today);
        const CellPosition heading{m_table.range.firstRow, m_table.range.firstCol + index};
        const xlsOperand& shown = m_sheet.valueAt(heading.row, heading.col);
        const bool isPlainText = shown.isText() && !getValueKind(m_sheet, heading.row, heading.col).isFormula;
        // The cell has to hold plain text that matches the column's name. A number, a formula or
        // an empty cell does not, so its heading is noted for the sheet's part.
        if (m_table.hasHeadings && (!isPlainText || EscapedText(shown.getText()) != name)) {
            // The heading may be a cell that the sheet does not have yet, and the replacement text
            // needs one to go into. This changes the sheet although the method is const.
            m_sheet.createCellAt(heading.row, heading.col);
            headings[heading] = Utf8ToEngineString(name);
        }
        const int32_t source = m_table.columns[static_cast<size_t>(index)].sourceIndex;
        columns +=
            source >= 0 && source < std::ssize(before)
                ? columnText(index, before[static_cast<size_t>(source)], name)
                : "<tableColumn id=\"" + std::to_string(++lastId) + "\" name=\"" + EscapedXml(name) + "\"/>";
        ++index;
    }
    // Needs the finished `columns` and `index`, so it has to follow the loop. The autoFilter is
    // dropped here because filterToday supplies it.
    const auto today = [&](XmlSource child) -> std::string {
        if (child.name() == "autoFilter") return "";
        if (child.name() == "sortState") return m_home ? ElementToday(child, m_cells, *m_home) : "";
        if (child.name() != "tableColumns") return std::string(child.text);
        return XmlSource{child.withContent(columns)}.withNumber("count", index);
    };
    // It comes first, and the file may have none.
    std::string filter = filterToday();
    // The exchange gives the filter to the first child and an empty text to those after it, so it
    // is written once, whichever child comes first.
    return XmlSource{ownAttributes(numberOfCopy)}.withChildren(
        [&](XmlSource child) { return std::exchange(filter, {}) + today(child); });
}

}  // namespace kx::xlsx::writer

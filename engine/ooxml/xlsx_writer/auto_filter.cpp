// ECMA-376 18.3.1.2: the filter of a worksheet or of a table.
#include "engine/common/stream/stream.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/filter_elements.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/formula/value_text.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

void writeCustomFilters(XmlElementNode& list, const xlsFilterColumn& column) {
    AddFlag(list, "and", column.needsBoth);
    // The format allows at most two conditions in a column, so further ones are not written.
    for (const xlsCustomFilter& filter :
         std::span(column.customFilters).first(std::min<size_t>(column.customFilters.size(), 2))) {
        XmlElementNode& element = list.addChildElement("customFilter");
        // The operator is left out for equality, which is what its absence means.
        if (filter.op != FilterOperatorCode::equal)
            element.addAttribute("operator", NameOfValue(kFilterOperators, filter.op));
        // An empty value is written as a single space, the usual way to compare with blank cells.
        element.addAttribute("val", filter.value.isEmpty() ? " " : EscapedText(toText(filter.value)));
    }
}

// Writes as many parts as the date has and names the last of them as the grouping. A date of two
// parts gets the first two names of kDateParts, and the second is also its dateTimeGrouping. An
// empty date gets no attributes.
void WriteDate(XmlElementNode& element, const xlsFilterDate& date) {
    for (size_t part = 0; part < std::min(date.size(), std::size(kDateParts)); ++part)
        element.addIntAttribute(kDateParts[part], date[part]);
    if (!date.empty())
        element.addAttribute("dateTimeGrouping",
                             kDateParts[std::min(date.size(), std::size(kDateParts)) - 1]);
}

void writeFilterColumn(XmlElementNode& element, const xlsFilterColumn& column) {
    element.addIntAttribute("colId", column.columnId);
    AddFlag(element, "hiddenButton", column.hidesButton);
    // Custom conditions take precedence: a column that has them writes none of its listed values.
    // A column with neither still keeps its element, which may hide the button.
    if (column.hasCustomFilters())
        return writeCustomFilters(element.addChildElement("customFilters"), column);
    if (!column.listsValues()) return;
    XmlElementNode& list = element.addChildElement("filters");
    AddFlag(list, "blank", column.showsBlanks);
    for (const RefString& value : column.values)
        list.addChildElement("filter").addAttribute("val", EscapedText(value));
    for (const xlsFilterDate& date : column.dates) WriteDate(list.addChildElement("dateGroupItem"), date);
}

void writeSortState(XmlElementNode& element, const xlsSortState& state) {
    element.addAttribute("ref", RangeText(state.range));
    if (state.condition)
        AddFlag(
            element.addChildElement("sortCondition").addAttribute("ref", RangeText(state.condition->range)),
            "descending", state.condition->descending);
}

// The filter as the workbook has it from its file.
class FilterReader : public ElementHandler {
public:
    // Parses with the same ReadFilterElement that reads the file's tables, so the result can be
    // compared with the filter of today.
    explicit FilterReader(XmlSource element) {
        CMemStream input(AsBytes(element.text));
        SaxParseStream(input, {this});
    }
    void startElement(ElementEvent& event) override { ReadFilterElement(event, filter); }

    xlsAutoFilter filter;
};

// Adds what `write` makes of `now`, or the element of the file where it would make the same of that: it says
// more, such as filters by colour.
template <typename Item, typename Write>
void AddUnlessUnchanged(XmlElementNode& parent, std::string_view name, const Item& now, const Item* before,
                        XmlSource source, Write write) {
    // Both states go through the same writer, so equal texts mean that nothing this code can
    // express has changed.
    const auto textOf = [&](const Item& item) {
        return ElementText([&](XmlElementNode& root) { write(root.addChildElement(name), item); });
    };
    if (source && before && textOf(now) == textOf(*before))
        AddSource(parent, source.text);
    else
        write(parent.addChildElement(name), now);
}

}  // namespace

void writeAutoFilter(XmlElementNode& element, const xlsAutoFilter& filter, XmlSource source,
                     const FilterColumns& columnToday) {
    // Without a source this is an empty filter, so no column is found in it and each is written
    // anew.
    const xlsAutoFilter before = source ? FilterReader(source).filter : xlsAutoFilter();
    const std::vector<XmlSource> sourceColumns = source.children("filterColumn");
    element.addAttribute("ref", RangeText(filter.filterRange, source.attribute("ref").value_or("")));
    for (const xlsFilterColumn& column : filter.columns) {
        // Column ids count from 0 at the first column of the range; one beyond its width is
        // dropped.
        if (column.columnId >= filter.filterRange.getColCount()) continue;
        // Matches by the place in the sheet, not by id, since columns may have been inserted or
        // deleted. If the range begins at column 1 and the id is 3, the column of the file that is
        // now at 4 is sought.
        const auto isHere = [&](const xlsFilterColumn& other) {
            return columnToday(other.columnId) == filter.filterRange.firstCol + column.columnId;
        };
        const auto index =
            static_cast<size_t>(std::ranges::find_if(before.columns, isHere) - before.columns.begin());
        // Without a match the index equals the size of before.columns and fails this test. The
        // other bound protects the access to sourceColumns, which is taken to run parallel to it.
        const bool isKnown = index < std::min(before.columns.size(), sourceColumns.size());
        xlsFilterColumn asRead = isKnown ? before.columns[index] : xlsFilterColumn();
        asRead.columnId = column.columnId;  // other columns may have come or gone before it
        // The file's element gets today's id before it may be copied. The string has to live until
        // the call below is done, because the source made from it refers to its text.
        const std::string placed =
            isKnown ? sourceColumns[index].withNumber("colId", column.columnId) : std::string();
        AddUnlessUnchanged(element, "filterColumn", column, isKnown ? &asRead : nullptr,
                           isKnown ? XmlSource{placed} : XmlSource(), writeFilterColumn);
    }
    // A sort whose range has become invalid is left out. If the range has merely moved, the ref
    // differs between the two texts and the element is written anew.
    if (filter.sortState && !filter.sortState->range.isInvalid())
        AddUnlessUnchanged(element, "sortState", *filter.sortState,
                           before.sortState ? &*before.sortState : nullptr, source.child("sortState"),
                           writeSortState);
}

}  // namespace kx::xlsx::writer

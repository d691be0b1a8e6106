/*
 * Turns the elements inside a sheet's filter into an xlsAutoFilter, one start event at a time.
 * ReadFilterElement opens a new column at each `filterColumn` and hands what it does not take
 * itself to the newest column, so elements have to come in document order. ReadCondition then
 * sorts them by name into values, dates or comparisons. Nothing is kept between calls except in
 * the filter that the caller passes.
 */
#include "engine/ooxml/xlsx_reader/filter_elements.h"

#include "engine/common/numbers.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/style_names.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

// An empty text represents the empty cells.
xlsOperand FilterValue(std::string_view text) {
    if (text.empty() || text == " ") return {};
    size_t end = 0;
    double number = StrToDouble(text, &end);
    // The number must take up the whole text: "12" becomes a number, while "12a" ends at 2 of 3
    // and stays text.
    return end == text.size() ? xlsOperand(number) : xlsOperand(Utf8ToEngineString(text));
}

// Programs store with such a condition which values it let through when it was last applied.
void ReadThresholds(std::string_view name, const AttributeReader& attributes, xlsFilterColumn& column) {
    using enum FilterOperatorCode;
    const auto add = [&](FilterOperatorCode op, std::string_view attribute) {
        if (const std::optional<double> value = attributes.real(attribute))
            column.customFilters.push_back({op, xlsOperand(*value)});
    };
    // Without `top` the highest values are meant, so a filterVal of 90 lets through 90 and more.
    if (name == "top10")
        return add(attributes.flag("top").value_or(true) ? greaterThanOrEqual : lessThanOrEqual, "filterVal");
    const std::string_view type = attributes.text("type");
    if (type == "aboveAverage") return add(greaterThan, "val");
    if (type == "belowAverage") return add(lessThan, "val");
    // Other types count only if they have an upper bound: val 10 and maxVal 20 let through 10 but
    // not 20, and needsBoth makes both conditions hold.
    if (!attributes.find("maxVal")) return;
    column.needsBoth = true;
    add(greaterThanOrEqual, "val");
    add(lessThan, "maxVal");
}

xlsFilterDate ReadDate(const AttributeReader& attributes) {
    xlsFilterDate date;
    for (const std::string_view part : kDateParts) {
        // Parts are added up to and including the one that the grouping names, so the length of
        // the date tells how exact it is. A part that is missing counts as 0.
        date.push_back(attributes.number(part).value_or(0));
        if (part == attributes.text("dateTimeGrouping")) break;
    }
    return date;
}

void ReadCondition(std::string_view name, const AttributeReader& attributes, xlsFilterColumn& column) {
    if (name == "filters") {
        // A list of values takes the place of comparisons read earlier for this column.
        column.customFilters.clear();
        SetIfGiven(column.showsBlanks, attributes.flag("blank"));
    } else if (name == "filter") {
        column.values.push_back(Utf8ToEngineString(attributes.text("val")));
    } else if (name == "dateGroupItem") {
        column.dates.push_back(ReadDate(attributes));
    } else if (name == "top10" || name == "dynamicFilter") {
        ReadThresholds(name, attributes, column);
    } else if (name == "customFilters") {
        SetIfGiven(column.needsBoth, attributes.flag("and"));
    } else if (name == "customFilter" && column.customFilters.size() < 2) {
        // A column holds at most two comparisons, so a third is dropped. Without an operator it is
        // a test for equality.
        column.customFilters.push_back(
            {attributes.choice("operator", kFilterOperators).value_or(FilterOperatorCode::equal),
             FilterValue(attributes.text("val"))});
    }
}

}  // namespace

void ReadFilterElement(const ElementEvent& event, xlsAutoFilter& filter) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    std::optional<xlsCellRange> range = ParseRangeName(attributes.text("ref"));
    if (name == "filterColumn") {
        filter.columns.push_back({.columnId = attributes.number("colId", 0, kLastColumn).value_or(0),
                                  .hidesButton = attributes.flag("hiddenButton").value_or(false)});
    } else if (name == "sortState" && range) {
        filter.sortState = {*range};
    } else if (name == "sortCondition" && range && filter.sortState) {
        // There is room for one condition, so a later one replaces it.
        filter.sortState->condition = {*range, attributes.flag("descending").value_or(false)};
    } else if (!filter.columns.empty()) {
        filter.filterMode = true;  // a column without conditions only hides its button
        ReadCondition(name, attributes, filter.columns.back());
    }
}

}  // namespace kx::xlsx

/*
 * Updates the XML of a chart part in two passes that must run in this order. `ChartSpaceToday`
 * first rewrites the cell references in the `f` elements, then `WithValuesToday` parses each
 * rewritten reference, loads its cells and fills the caches beside it. `ChartToday` puts the new
 * root back into the document, or reports nothing when the text came out the same. Wherever the
 * cells can't be loaded or don't fit the shape of a cache, the old cache stays.
 */
#include "engine/ooxml/xlsx_writer/source/source_chart.h"

#include <algorithm>
#include <map>
#include <vector>

#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/chart_reader/chart_looks.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/chart/object/series_refs.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/workbook.h"

namespace kx::xlsx::writer {

using namespace sheet;
using chart::SeriesItems;

namespace {

// A value as charts store it. An empty text is not stored.
struct StoredValue {
    std::string text;
    // Set for a numeric cell even where the cache holds texts. It lets a stored "0.10" pass for
    // the number 0.1, so that the point in the file can be kept.
    std::optional<double> number;

    // Programs print the same number in different ways.
    bool isStoredAs(const std::string& other) const {
        return other == text || (number && ParseReal(other) == number);
    }
};

// An empty item gives an empty text, which `WithValues` leaves out as a gap. A text among numbers
// gets its "0" without a `number`, so it matches an old point only if that reads exactly "0".
StoredValue ValueOf(const SeriesItems& items, const xlsOperand& item, bool areNumbers) {
    if (item.isEmpty()) return {};
    if (item.isNumber())
        return {areNumbers ? NumberText(item.getValue()) : EscapedText(items.textOf(item)), item.getValue()};
    // A text among numbers is drawn as 0.
    return {areNumbers && item.isText() ? "0" : EscapedText(toText(item))};
}

// A cache, or one level of it, with these values.
std::string WithValues(XmlSource cache, const std::vector<StoredValue>& values) {
    std::map<int64_t, XmlSource> before;
    // If an index occurs twice, `emplace` keeps the first point.
    for (const XmlSource& point : cache.children("pt")) before.emplace(point.number("idx"), point);
    std::string points;
    for (size_t index = 0; index < values.size(); ++index) {
        // The index still advances over a gap, as `idx` is the position in the list: the values
        // "a", "", "c" become points 0 and 2, under a `ptCount` of 3.
        if (values[index].text.empty()) continue;
        const auto known = before.find(static_cast<int64_t>(index));
        // A point with the same value is copied whole, which keeps its other attributes, such as a
        // number format of its own.
        if (known != before.end() && values[index].isStoredAs(known->second.child("v").characters()))
            points += known->second.text;
        else
            points += "<c:pt idx=\"" + std::to_string(index) + "\"><c:v>" + EscapedXml(values[index].text) +
                      "</c:v></c:pt>";
    }
    std::string content;
    bool hasPoints = false;
    // Puts the points in just once, either before an `extLst`, which has to stay last, or after
    // all children.
    const auto addPoints = [&] {
        if (!std::exchange(hasPoints, true)) content += points;
    };
    // The old `pt` elements match none of the branches and so drop out; the new ones replace them
    // together.
    for (const XmlSource& child : cache.children()) {
        if (child.name() == "extLst") addPoints();
        if (child.name() == "ptCount")
            content += child.withNumber("val", static_cast<int64_t>(values.size()));
        else if (child.name() != "pt")
            content += child.text;
    }
    addPoints();
    return cache.withContent(content);
}

// There must be as many `levels` as the cache has `lvl` children, since `level` is not checked
// against the end. The caller compares the two counts first. The point count is that of the first
// level, the innermost.
std::string WithLevels(XmlSource cache, const std::vector<std::vector<StoredValue>>& levels) {
    size_t level = 0;
    return cache.withChildren([&](XmlSource child) {
        if (child.name() == "ptCount")
            return child.withNumber("val", static_cast<int64_t>(levels.front().size()));
        return child.name() == "lvl" ? WithValues(child, levels[level++]) : std::string(child.text);
    });
}

// ECMA-376 21.2.2.116 and its like: an element with a formula and a cache of its values.
std::string WithValuesToday(XmlSource reference, xlsSheet& home, bool visibleOnly) {
    const std::string same(reference.text);
    const chart::xlsSeriesFormula source{.formula =
                                             chart::ParseCells(reference.child("f").characters(), home)};
    const std::vector<SheetArea> areas = source.areas(home);
    const auto isLoaded = [](const SheetArea& area) { return area.sheet->isLoaded; };
    // If even one area is on a sheet that is not loaded, its values are unknown, and the old cache
    // is better than one with holes.
    if (areas.empty() || !std::ranges::all_of(areas, isLoaded)) return same;

    return reference.withChildren([&](XmlSource cache) {
        if (!cache.name().ends_with("Cache")) return std::string(cache.text);
        const xlsCellRange& cells = areas.front().range;
        const auto levelCount = std::ssize(cache.children("lvl"));
        if (levelCount > 0 && areas.size() > 1) return std::string(cache.text);
        // Tells whether the levels lie in rows or columns. With two levels, A1:D2 has two rows and
        // four columns, so each row is a level of 4 points. A1:B5 has columns for levels, with 5
        // points each. A square range such as A1:B2 counts as columns.
        const bool areRows = cells.getRowCount() == levelCount && cells.getColCount() != levelCount;
        const std::optional<size_t> pointCount = areRows ? cells.getColCount() : cells.getRowCount();
        // A title is seen even where its cell is not.
        const bool isSingleCell = areas.size() == 1 && cells.cellCount() == 1;
        const SeriesItems items = chart::loadItems(source, home, visibleOnly && !isSingleCell,
                                                   levelCount > 0 ? pointCount : std::nullopt);
        if (std::ssize(items.items) > chart::kMaxPoints) return std::string(cache.text);

        // The items themselves are the first level; the outer ones follow in the order in which
        // the cache lists its `lvl` elements.
        std::vector<std::vector<StoredValue>> levels(1);
        for (const xlsOperand& item : items.items)
            levels[0].push_back(ValueOf(items, item, cache.name() == "numCache"));
        if (levelCount == 0) return WithValues(cache, levels[0]);
        for (const std::vector<RefString>& names : items.outerLevels) {
            std::vector<StoredValue>& level = levels.emplace_back();
            for (const RefString& name : names) level.push_back({EscapedText(name)});
        }
        // With another number of levels than in the file the `lvl` elements could not be paired
        // with the values, so the cache stays.
        return std::ssize(levels) == levelCount ? WithLevels(cache, levels) : std::string(cache.text);
    });
}

std::string ChartSpaceToday(const XlsxWorkbook& file, XmlSource space) {
    std::string today(space.text);
    if (!file.cells.areInPlace())
        today = space.withDescendants("f", [&](XmlSource formula) {
            const RefString text = Utf8ToEngineString(formula.characters());
            return formula.withContent(
                EscapedXml(EscapedText(file.cells.formulaToday(text.view(), nullptr))));
        });
    const XmlSource visibleOnly = space.child("chart").child("plotVisOnly");
    // Without the element hidden cells are drawn too, whereas an element without `val` leaves them
    // out.
    const bool leavesOutHidden = visibleOnly && visibleOnly.attribute("val").value_or("1") != "0";
    for (const char* reference : {"numRef", "strRef", "multiLvlStrRef", "datalabelsRange"})
        today = XmlSource{today}.withDescendants(reference, [&](XmlSource element) {
            return WithValuesToday(element, *file.workbook.sheets().front(), leavesOutHidden);
        });
    return today;
}

}  // namespace

std::optional<std::string> ChartToday(const XlsxWorkbook& file, const std::string& part) {
    try {
        const std::string before = ReadSourcePart(*file.package, part);
        const XmlSource space = XmlSource::RootOf(before);
        const std::string today = ChartSpaceToday(file, space);
        // Only the root element is exchanged; the XML declaration and whatever else is around it
        // stay. `space` refers to the text of `before`, which has to live until here.
        return today == space.text ? std::nullopt : std::optional(Replaced(before, space.text, today));
    } catch (const DamagedData&) {
        NoteCaughtError("chart");
        return std::nullopt;
    }
}

}  // namespace kx::xlsx::writer

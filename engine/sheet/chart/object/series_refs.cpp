/*
 * Reads the cells behind the formulas of a chart series into SeriesItems. A formula is evaluated
 * to areas, and the values of each area are copied cell by cell. The source's own cache takes
 * their place where a sheet cannot be read, or where the result is no reference and has nothing to
 * show. loadValues does this for every kind of formula in a series, the plotted values first,
 * because their number decides how categories in several levels are split.
 */
#include "engine/sheet/chart/object/series_refs.h"

#include <ranges>

#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::chart {

using sheet::FormulaKind;
using sheet::SheetArea;
using sheet::xlsCellRange;
using sheet::xlsEvaluator;
using sheet::xlsOperand;
using sheet::xlsSheet;

namespace {

// Literal values have no formula. They get a default evaluator, so that loadItems goes on to the
// cache.
xlsEvaluator Evaluate(const xlsSeriesFormula& source, xlsSheet& home) {
    return source.formula ? home.workbook().getFormulaEngine().evaluateReference(*source.formula, home)
                          : xlsEvaluator();
}

// The rows or columns of categories, the innermost level first, which is the one next to the values.
std::vector<xlsCellRange> LevelsOf(const xlsSheet& sheet, const xlsCellRange& range, bool visibleOnly,
                                   size_t pointCount) {
    if (range.getRowCount() == 1 || range.getColCount() == 1) return {range};
    size_t rows = 0, columns = 0;
    for (int32_t row = range.firstRow; row <= range.lastRow; ++row)
        rows += !(visibleOnly && sheet.isRowHidden(row));
    for (int32_t col = range.firstCol; col <= range.lastCol; ++col)
        columns += !(visibleOnly && sheet.isColumnHidden(col));
    // Levels are rows only if the columns alone match the number of points. With 5 points, 2 rows
    // by 5 columns give two levels of 5 names; 5 by 5, or a block that matches neither way, is
    // split into columns.
    const bool areRows = columns == pointCount && rows != pointCount;
    std::vector<xlsCellRange> levels;
    // Levels are counted from the inside, so the outermost ones are dropped beyond the limit.
    const int32_t count = std::min(areRows ? range.getRowCount() : range.getColCount(), kMaxCategoryLevels);
    for (int32_t level = 0; level < count; ++level) {
        xlsCellRange& line = levels.emplace_back(range);
        if (areRows) {
            line.firstRow = line.lastRow = range.lastRow - level;
        } else {
            // For A1:B5 with 5 points, level 0 is B1:B5 and level 1 is A1:A5.
            line.firstCol = line.lastCol = range.lastCol - level;
        }
    }
    return levels;
}

// Whole rows and columns end with the sheet's last cell.
xlsCellRange WithoutEmptyEnd(const xlsSheet& sheet, xlsCellRange range) {
    // A range that a chart can hold keeps its empty end, whose cells count as points.
    if (range.cellCount() <= kMaxPoints) return range;
    const xlsCellRange used = sheet.cells.getUsedRange();
    // The clamp keeps at least the first row and column: a range from row 10 on, in a sheet used
    // up to row 4, ends at row 10 and not before its start.
    range.lastRow = std::clamp(used.lastRow, range.firstRow, range.lastRow);
    range.lastCol = std::clamp(used.lastCol, range.firstCol, range.lastCol);
    return range;
}

// Stops after one more than a chart can hold.
void AddCells(SeriesItems& loaded, const xlsSheet& sheet, const xlsCellRange& range, bool visibleOnly) {
    for (int32_t row = range.firstRow; row <= range.lastRow; ++row) {
        if (visibleOnly && sheet.isRowHidden(row)) continue;
        for (int32_t col = range.firstCol; col <= range.lastCol; ++col) {
            // This counts all that `loaded` holds, so the areas of one formula share the limit.
            if (std::ssize(loaded.items) > kMaxPoints) return;
            if (visibleOnly && sheet.isColumnHidden(col)) continue;
            const xlsOperand& value = loaded.items.emplace_back(sheet.valueAt(row, col));
            // The first number gives the format for all items. Texts and empty cells before it do
            // not count.
            if (!loaded.format && value.isNumber()) {
                loaded.format = std::make_shared<const xlsNumberFormat>(sheet.getNumberFormatAt(row, col));
            }
        }
    }
}

// A sheet is loaded only for a source without cached values. With a cache it stays unloaded, this
// returns false, and loadItems uses the cache.
bool CanRead(const xlsSheet& sheet, const xlsSeriesFormula& source) {
    if (!sheet.isLoaded && source.cache.items.empty()) {
        sheet.workbook().ensureSheetLoaded(sheet.index());
        // Formulas wait for the last sheet, which this may have been.
        sheet.workbook().recalculateIfAutomatic();
    }
    return sheet.isLoaded;
}

// Only plotted values and bubble sizes go through this. A text that is no number stays a text.
void ReadTextsAsNumbers(SeriesItems& loaded, const sheet::xlsWorkbook& workbook) {
    for (xlsOperand& item : loaded.items) {
        if (!item.isText()) continue;
        if (const xlsOperand number = toNumber(item, workbook); number.isNumber()) item = number;
    }
}

}  // namespace

// Texts, and numbers without a usable format, are shown as toText gives them. The date system
// matters because the same number is another day in each.
RefString SeriesItems::textOf(const xlsOperand& item) const {
    sheet::xlsFormattedText shown;
    const bool isFormatted = item.isNumber() && format && format->formatValue(item, shown, dates);
    return isFormatted ? RefString(shown.text) : toText(item);
}

// Empty items add no space: "North", "" and "2024" give "North 2024".
RefString SeriesItems::joined() const {
    RefString text;
    for (const xlsOperand& item : items) {
        const RefString part = textOf(item);
        if (!part.isEmpty()) text += text.isEmpty() ? part : " " + part;
    }
    return text;
}

// The formula engine may have to add an entry for the sheet, so building a reference can change
// the workbook.
xlsSeriesFormula xlsSeriesFormula::buildRangeFormula(xlsSheet& sheet, const xlsCellRange& range) {
    kx::sheet::xlsFormulaBuilder builder;
    builder.addRef3D(sheet.workbook().getFormulaEngine().findOrAddExternSheet(sheet), range);
    return {builder.endFormula(FormulaKind::Reference)};
}

// The areas are copied, as the evaluator that holds them ends with this call.
std::vector<SheetArea> xlsSeriesFormula::areas(xlsSheet& home) const {
    const xlsEvaluator result = Evaluate(*this, home);
    return {result.areas().begin(), result.areas().end()};
}

SeriesItems loadItems(const xlsSeriesFormula& source, xlsSheet& home, bool visibleOnly,
                      std::optional<size_t> levelsFor) {
    const xlsEvaluator result = Evaluate(source, home);
    SeriesItems loaded{.dates = home.workbook().dateSystem};
    for (const auto& [sheet, range, rowsBelow] : result.areas()) {
        // One sheet that cannot be read discards the areas read before it, so that present and
        // cached values are not mixed.
        if (!CanRead(*sheet, source)) return source.cache;
        const std::vector<xlsCellRange> levels =
            levelsFor ? LevelsOf(*sheet, range, visibleOnly, *levelsFor) : std::vector<xlsCellRange>{range};
        AddCells(loaded, *sheet, WithoutEmptyEnd(*sheet, levels.front()), visibleOnly);
        // Outer levels are matched to the items by index, which would fail once several areas are
        // strung together in `items`.
        if (result.areas().size() > 1) continue;
        for (const xlsCellRange& level : levels | std::views::drop(1)) {
            SeriesItems outer{.dates = home.workbook().dateSystem};
            AddCells(outer, *sheet, WithoutEmptyEnd(*sheet, level), visibleOnly);
            std::vector<RefString>& names = loaded.outerLevels.emplace_back();
            // Outer levels are kept as texts only, so each is formatted here with the format of
            // its own cells.
            for (const xlsOperand& item : outer.items) names.push_back(outer.textOf(item));
        }
    }
    // A reference counts even without items, as when all its rows are hidden. Otherwise the old
    // cached values would reappear.
    if (result.isReference()) return loaded;
    // The cached cells of a closed workbook may lack some that the chart's own cache has.
    if (result.matrix() && source.cache.items.empty()) {
        const sheet::MatrixPtr matrix = result.completeMatrix();
        const auto values = matrix->values().first(std::min<size_t>(matrix->values().size(), kMaxPoints + 1));
        // This is also true of an empty matrix. Then, as with nothing but errors, the single value
        // and the cache are tried.
        if (!std::ranges::all_of(values, &xlsOperand::isError))
            return {{values.begin(), values.end()}, source.cache.format};
    }
    const xlsOperand* value = result.value();
    return value && !value->isError() && !value->isEmpty() ? SeriesItems{{*value}} : source.cache;
}

// The cache holds one item even if `known` is empty, so this never causes a sheet to be loaded.
// Hidden cells are read too.
RefString loadText(const sheet::FormulaPtr& cells, const RefString& known, xlsSheet& home) {
    return loadItems({.formula = cells, .cache = {{known}}}, home, false).joined();
}

LoadedSeries loadValues(const xlsChartRef& series, xlsSheet& home, bool visibleOnly) {
    using enum ValueKind;
    SeriesItems plotted = loadItems(series[values], home, visibleOnly),
                sizes = loadItems(series[bubbleSizes], home, visibleOnly);
    // Needs the number of plotted values, so it must come after them and before `plotted` is moved
    // from.
    SeriesItems labels = loadItems(series[categories], home, visibleOnly, plotted.items.size());
    ReadTextsAsNumbers(plotted, home.workbook());
    ReadTextsAsNumbers(sizes, home.workbook());
    // The order must be that of ValueKind, by which the result is indexed. The name is read from
    // hidden cells too, so hiding a header row does not remove it.
    LoadedSeries loaded = {loadItems(series[name], home, false), std::move(plotted), std::move(labels),
                           std::move(sizes)};
    for (size_t kind = static_cast<size_t>(errorsRight); kind < kValueKinds; ++kind)
        loaded[kind] = loadItems(series.formulas[kind], home, visibleOnly);
    // Items that came from a cache bring their own date system, which is replaced by the
    // workbook's.
    for (SeriesItems& items : loaded) items.dates = home.workbook().dateSystem;
    return loaded;
}

}  // namespace kx::chart

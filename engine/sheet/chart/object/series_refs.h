// Where the name, values, categories and bubble sizes of a series come from: cells, or the chart itself.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/sheet/chart/model/chart_types.h"
#include "engine/sheet/formula/evaluator.h"
#include "engine/sheet/formula/formula_ptr.h"

namespace kx::chart {

struct SeriesItems {
    std::vector<sheet::xlsOperand> items;
    std::shared_ptr<const xlsNumberFormat> format;  // null for General
    // Of categories in several levels, of which the items are the innermost: for each other, from the inner
    // ones out, the name of the group that begins with an item. Empty where one goes on.
    std::vector<std::vector<RefString>> outerLevels;

    RefString textOf(const sheet::xlsOperand& item) const;
    // The items as one text, as a name that lies in several cells is shown.
    RefString joined() const;
};

struct xlsSeriesFormula {
    // Of FormulaKind::Reference, on the chart's sheet. Null for literal values.
    sheet::FormulaPtr formula;
    // In its place, as the file has it: one that does not compile, or names the cells of an embedded
    // workbook.
    RefString storedText;
    // The literal values, or those that the file has kept of cells that cannot be read.
    SeriesItems cache;

    // An absolute reference.
    static xlsSeriesFormula buildRangeFormula(sheet::xlsSheet& sheet, const sheet::xlsCellRange& range);
    bool isEmpty() const { return !formula && storedText.isEmpty() && cache.items.empty(); }
    // Its cells, for a chart on that sheet; none for what is no reference.
    std::vector<sheet::SheetArea> areas(sheet::xlsSheet& home) const;
};

struct xlsChartRef {
    std::array<xlsSeriesFormula, 4> formulas;

    xlsSeriesFormula& operator[](ValueKind kind) { return formulas[static_cast<size_t>(kind)]; }
    const xlsSeriesFormula& operator[](ValueKind kind) const { return formulas[static_cast<size_t>(kind)]; }
};

// What a series' formulas give now, by ValueKind. With `visibleOnly`, hidden rows and columns have no points.
// It has the workbook read a sheet that it needs, unless the file has kept the values.
std::array<SeriesItems, 4> loadValues(const xlsChartRef& series, sheet::xlsSheet& home, bool visibleOnly);

}  // namespace kx::chart

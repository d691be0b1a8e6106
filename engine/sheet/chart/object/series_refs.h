// Where the name, values, categories and bubble sizes of a series come from: cells, or the chart itself.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/sheet/chart/model/chart_types.h"
#include "engine/sheet/formula/evaluator.h"
#include "engine/sheet/formula/formula_ptr.h"
#include "engine/sheet/text/date_time.h"

namespace kx::chart {

struct SeriesItems {
    std::vector<sheet::xlsOperand> items;
    std::shared_ptr<const xlsNumberFormat> format;  // null for General
    // For categories with several levels, of which `items` is the innermost. Each outer level, from the
    // inside out, has for each item the name of the group that begins there, or an empty text where a group
    // continues.
    std::vector<std::vector<RefString>> outerLevels;
    sheet::DateSystem dates = sheet::DateSystem::from1900;

    RefString textOf(const sheet::xlsOperand& item) const;
    // All items as one text, for a name in several cells.
    RefString joined() const;
};

struct xlsSeriesFormula {
    // A formula of FormulaKind::Reference on the chart's sheet. Null for literal values.
    sheet::FormulaPtr formula;
    // The formula text of the file, if it could not be compiled, or refers to an embedded workbook.
    RefString storedText;
    // The literal values, or the file's cached values of cells that cannot be read.
    SeriesItems cache;

    // An absolute reference.
    static xlsSeriesFormula buildRangeFormula(sheet::xlsSheet& sheet, const sheet::xlsCellRange& range);
    bool isEmpty() const { return !formula && storedText.isEmpty() && cache.items.empty(); }
    // The cells it refers to, for a chart on that sheet; empty if it is not a reference.
    std::vector<sheet::SheetArea> areas(sheet::xlsSheet& home) const;
};

struct xlsChartRef {
    std::array<xlsSeriesFormula, kValueKinds> formulas;

    xlsSeriesFormula& operator[](ValueKind kind) { return formulas[static_cast<size_t>(kind)]; }
    const xlsSeriesFormula& operator[](ValueKind kind) const { return formulas[static_cast<size_t>(kind)]; }
};

// The present values of the cells, or else the cached ones. Categories in several levels are taken apart for
// this number of points.
SeriesItems loadItems(const xlsSeriesFormula& source, sheet::xlsSheet& home, bool visibleOnly,
                      std::optional<size_t> levelsFor = {});
// The present text of the cells; `known` if they cannot be read.
RefString loadText(const sheet::FormulaPtr& cells, const RefString& known, sheet::xlsSheet& home);

using LoadedSeries = std::array<SeriesItems, kValueKinds>;
// The present values of a series' formulas, by ValueKind. With `visibleOnly`, cells in hidden rows and
// columns are skipped. Sheets that are not loaded yet are read if the file has no cached values.
LoadedSeries loadValues(const xlsChartRef& series, sheet::xlsSheet& home, bool visibleOnly);

}  // namespace kx::chart

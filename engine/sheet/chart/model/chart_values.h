// The values of a chart as they are plotted: read from the host once for each layout, with empty cells
// treated as the chart says, and stacked. It points into the chart and the host, and becomes invalid when
// either changes.
#pragma once

#include <array>
#include <cmath>
#include <deque>
#include <string>
#include <vector>

#include "engine/sheet/chart/model/chart.h"
#include "engine/sheet/formula/operand.h"

namespace kx::chart {

// Every number is finite, and small enough to be summed without overflow; missing ones are NaN.
struct SeriesValues {
    int32_t index = 0;
    const xlsChartSeries& model;
    ChartType type = ChartType::column;
    Grouping grouping = Grouping::standard;
    int32_t axisGroup = 0;
    int32_t categoryGroup = 0;  // the category axis: 1 for the secondary one
    bool isCrosswise = false;   // see xlsChartModel::hasCrosswiseSecondary
    RefString name;
    const xlsNumberFormat* sourceFormat = nullptr;

    std::vector<double> y;      // none for a trendline
    std::vector<double> x;      // of scatter and bubble series
    std::vector<double> sizes;  // of bubble series
    // Whether the line is continued across this missing point.
    std::vector<bool> isBridged;
    // The range of each point of a stacked series.
    struct StackRange {
        double base = 0;
        double top = 0;
    };
    std::vector<StackRange> stack;
    // The error bars of the points, along each axis; empty without error bars.
    std::vector<ErrorReach> xErrors, yErrors;

    int32_t count() const { return static_cast<int32_t>(y.size()); }
    bool has(int32_t point) const { return point < count() && !std::isnan(y[point]); }
    bool isStacked() const { return grouping != Grouping::standard; }
    bool isTrendline() const { return model.trendline.has_value(); }
    // Where the point is on the value axis.
    double plotted(int32_t point) const { return isStacked() ? stack[point].top : y[point]; }
    // The range of the point and its error bar on that axis.
    double lowest(int32_t point) const {
        return plotted(point) - (yErrors.empty() ? 0 : yErrors[point].below);
    }
    double highest(int32_t point) const {
        return plotted(point) + (yErrors.empty() ? 0 : yErrors[point].above);
    }
    // The sum of the magnitudes of all values.
    double sumValues() const;
};

// Adjacent categories with one name in an outer level.
struct CategoryGroup {
    int32_t first = 0;
    int32_t count = 0;
    RefString name;
};

// The categories of one axis.
struct ChartCategories {
    std::vector<sheet::xlsOperand> items;
    bool areNumbered = false;  // there are none, and the items are 1, 2, 3
    // The number formats of the cells and of the axis' labels; null for General.
    const xlsNumberFormat* sourceFormat = nullptr;
    const xlsNumberFormat* format = nullptr;
    // The groups of each outer level of categories, from the innermost level to the outermost.
    std::vector<std::vector<CategoryGroup>> groups;

    int32_t count() const { return static_cast<int32_t>(items.size()); }
};

struct FormattedValue {
    std::u16string text;
    std::optional<ColorValue> color;  // in place of the label's
};

class ChartValues {
public:
    // Empty for a chart without a host or values, or with more than a chart can hold.
    explicit ChartValues(const xlsChart& chart);
    ChartValues(const ChartValues&) = delete;

    // All series in plot order, and the trendlines whose series exist.
    const std::vector<SeriesValues>& series() const { return m_series; }
    // The same without trendlines.
    const std::vector<const SeriesValues*>& plotted() const { return m_plotted; }
    const SeriesValues* find(int32_t index) const;
    bool isEmpty() const { return m_plotted.empty(); }

    // The title as it is seen: an automatic one is the name of the only series.
    RefString titleText() const;
    // Empty for none.
    RefString titleText(const xlsChartAxis& axis) const;
    // What a label has of the cells for labels.
    RefString labelText(const SeriesValues& series, int32_t point) const;
    // The text of the cell that it is linked to, or else its own.
    RefString textOf(const xlsChartText& look, const RefString& own) const;
    // The number of points in the longest series.
    int32_t pointCount() const { return m_pointCount; }
    const ChartCategories& categories(int32_t categoryGroup = 0) const { return m_categories[categoryGroup]; }
    // With the names of the groups that it is in.
    std::u16string categoryText(int32_t point, int32_t categoryGroup = 0) const;
    std::u16string innermostCategoryText(int32_t point, int32_t categoryGroup = 0) const;

    // The number format of labels whose cells have the format `source`.
    const xlsNumberFormat* formatOf(const LabelNumberFormat& own, const xlsNumberFormat* source) const;
    FormattedValue formatValue(const sheet::xlsOperand& value, const xlsNumberFormat* format) const;
    std::u16string format(const sheet::xlsOperand& value, const xlsNumberFormat* format) const {
        return formatValue(value, format).text;
    }
    // The display unit of the axis that the series uses; 1 if it has none.
    double displayUnitOf(const SeriesValues& series) const;
    sheet::xlsWorkbook& workbook() const;

private:
    void loadSeries(int32_t index, const xlsChartSeries& model);
    void loadPoints(SeriesValues& series) const;
    void loadErrors(SeriesValues& series) const;
    void loadCategories();
    void loadCategories(int32_t group, const SeriesValues* series, int32_t count);
    const SeriesValues* firstWithCategories(int32_t group) const;
    void loadCategoryGroups();
    void nameTrendline(SeriesValues& trend) const;
    void stackUp(const std::vector<SeriesValues*>& members) const;

    const xlsChart& m_chart;
    std::deque<xlsChartSeries> m_defaults;  // for the host's series that the model lacks
    std::vector<SeriesValues> m_series;
    std::vector<const SeriesValues*> m_plotted;
    int32_t m_pointCount = 0;
    std::array<ChartCategories, kMaxValueAxes> m_categories;
};

}  // namespace kx::chart

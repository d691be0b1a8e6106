// The values of a chart as they are plotted: read from the host once for each layout, with empty cells
// treated as the chart says, and stacked. It points into the chart and the host, and becomes invalid when
// either changes.
#pragma once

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
    // Of their magnitudes.
    double sumValues() const;
};

// Adjacent categories with one name in an outer level.
struct CategoryGroup {
    int32_t first = 0;
    int32_t count = 0;
    RefString name;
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

    // In plot order, with the trendlines whose series exist.
    const std::vector<SeriesValues>& series() const { return m_series; }
    // The same without trendlines.
    const std::vector<const SeriesValues*>& plotted() const { return m_plotted; }
    const SeriesValues* find(int32_t index) const;
    bool isEmpty() const { return m_plotted.empty(); }

    int32_t pointCount() const { return static_cast<int32_t>(m_categories.size()); }
    const sheet::xlsOperand& getCategory(int32_t point) const { return m_categories[point]; }
    bool hasOwnCategories() const { return m_hasOwnCategories; }
    // Of the category axis' labels; null for General.
    const xlsNumberFormat* categoryFormat() const { return m_categoryFormat; }
    const xlsNumberFormat* categorySourceFormat() const { return m_categorySourceFormat; }
    // With the names of the groups that it is in.
    std::u16string categoryText(int32_t point) const;
    std::u16string innermostCategoryText(int32_t point) const;
    // Of each outer level, from the inner ones out.
    const std::vector<std::vector<CategoryGroup>>& categoryGroups() const { return m_categoryGroups; }

    // The number format of labels whose cells have the format `source`.
    const xlsNumberFormat* formatOf(const LabelNumberFormat& own, const xlsNumberFormat* source) const;
    FormattedValue formatValue(const sheet::xlsOperand& value, const xlsNumberFormat* format) const;
    std::u16string format(const sheet::xlsOperand& value, const xlsNumberFormat* format) const {
        return formatValue(value, format).text;
    }
    // Of the axis of the series; 1 where it has none.
    double displayUnitOf(const SeriesValues& series) const;
    sheet::xlsWorkbook& workbook() const;

private:
    void loadSeries(int32_t index, const xlsChartSeries& model);
    void loadPoints(SeriesValues& series) const;
    void loadErrors(SeriesValues& series) const;
    void loadCategories(int32_t count);
    void loadCategoryGroups();
    void nameTrendline(SeriesValues& trend) const;
    void stackUp(const std::vector<SeriesValues*>& members) const;

    const xlsChart& m_chart;
    std::deque<xlsChartSeries> m_defaults;  // for the host's series that the model lacks
    std::vector<SeriesValues> m_series;
    std::vector<const SeriesValues*> m_plotted;
    std::vector<sheet::xlsOperand> m_categories;
    std::vector<std::vector<CategoryGroup>> m_categoryGroups;
    bool m_hasOwnCategories = false;
    const xlsNumberFormat* m_categorySourceFormat = nullptr;
    const xlsNumberFormat* m_categoryFormat = nullptr;
};

}  // namespace kx::chart

// All axes of a chart with the scales that its values give them, and the area that they frame.
#pragma once

#include "engine/sheet/chart/axis/axis_view.h"
#include "engine/sheet/chart/axis/data_table.h"
#include "engine/sheet/chart/axis/value_scale.h"

namespace kx::chart {

// The range that each value axis has to cover, by axis group.
using ValueRanges = std::array<DataRange, kMaxValueAxes>;
ValueRanges valueRange(const ViewContext& context);
std::unique_ptr<ValueScale> MakeValueScale(const ViewContext& context, AxisId id, const DataRange& range);

class xlsChartAxisGroupView {
public:
    xlsChartAxisGroupView(const ViewContext& context, ValueRanges ranges);

    xlsChartAxisView& getCategoryAxisView() { return *m_CategoryAxisView; }
    xlsChartAxisView& getValueAxisView() { return *m_ValueAxisView; }
    const xlsChartAxisView& getCategoryAxisView() const { return *m_CategoryAxisView; }
    const xlsChartAxisView& getValueAxisView() const { return *m_ValueAxisView; }
    // The scale of the axis along which the series has its categories or X values.
    const AxisScale& categoryScale(const SeriesValues& series) const {
        return (series.categoryGroup ? *m_SecondaryCategoryAxisView
                : series.isCrosswise ? *m_ValueAxisView
                                     : *m_CategoryAxisView)
            .scale();
    }
    // Null unless it is a 3-D chart whose series are one behind the other.
    xlsChartAxisView* series() { return m_SeriesAxisView ? &*m_SeriesAxisView : nullptr; }
    bool isCategoryAxisHorizontal() const { return m_categoriesAreLevel; }

    // ---- From values to positions along the axes

    ValueScale& valueScale(int32_t axisGroup) const { return *m_valueScales[axisGroup]; }
    // The X value, date or number of the category; NaN where a date is missing.
    double abscissaOf(const SeriesValues& series, int32_t point) const;
    // Whether the point has a position on both axes.
    bool canShow(const SeriesValues& series, int32_t point) const;
    // The first `count` points of the series in the order in which a line joins them: on an axis of dates
    // from the earliest to the latest, whatever the order of their cells.
    std::vector<int32_t> orderOf(const SeriesValues& series, int32_t count) const;
    double getCategoryPosition(const SeriesValues& series, int32_t point) const {
        return categoryScale(series).position(abscissaOf(series, point));
    }
    double valuePosition(const SeriesValues& series, int32_t point) const;
    // Where its column or area starts.
    double basePosition(const SeriesValues& series, int32_t point) const;

    // ---- Layout

    // Finds the largest area with which all labels fit into `place`. `placeAxes` lays the axes out for an
    // area.
    void layout(const PlotPlace& place, const std::function<void(const SheetRect&)>& placeAxes);
    // The same for a flat chart.
    void layout(const PlotPlace& place);
    const SheetRect& inner() const { return m_inner; }
    // Only for a flat chart.
    Point toDevice(double categoryPosition, double valuePosition) const;
    // The same for positions on the axes of the series.
    Point toDevice(const SeriesValues& series, double category, double value) const {
        return series.isCrosswise ? toDevice(value, category) : toDevice(category, value);
    }

    // ---- Drawing

    // Draws the plot area and gridlines of a flat chart.
    void drawBackground() const;
    // Lines, labels and titles.
    void drawForeground() const;

private:
    void placeAxisLines(const SheetRect& inner);
    void placeSecondaryAxes(const SheetRect& inner);
    std::vector<const xlsChartAxisView*> views() const;
    SheetRect labelledBounds() const;

    const ViewContext& m_context;
    const bool m_categoriesAreLevel;
    std::array<ValueScale*, kMaxValueAxes> m_valueScales{};
    std::optional<xlsChartAxisView> m_CategoryAxisView, m_ValueAxisView, m_SecondaryCategoryAxisView,
        m_SecondaryValueAxisView, m_SeriesAxisView;
    std::optional<DataTableView> m_table;
    SheetRect m_inner;
};

// Whether each series of a 3-D chart has a row of its own.
bool HasSeriesRows(const xlsChart& chart);

}  // namespace kx::chart

// The base class for the views of the plot area, one for each family of chart types. Created only for a chart
// with values.
#pragma once

#include "engine/sheet/chart/view/data_labels.h"
#include "engine/sheet/chart/view/legend_entries.h"

namespace kx::chart {

class xlsChartPlot {
public:
    static constexpr xlsChartItem kItem{ItemKind::plot};

    explicit xlsChartPlot(const ViewContext& context) : m_context(context), m_labels(context) {}
    virtual ~xlsChartPlot() = default;

    virtual std::vector<LegendEntry> legendEntries() const { return ListLegendEntries(m_context); }
    // Adds the plot to the scene, except its data labels. Returns the area within the axes.
    virtual SheetRect draw(const PlotPlace& place) = 0;
    // To be called after all other texts have been placed.
    void drawDataLabels(const SheetRect& inner) { m_labels.draw(inner); }

protected:
    const ViewContext& m_context;
    DataLabels m_labels;
};

inline xlsChartItem SeriesItem(const SeriesValues& series) { return {ItemKind::series, series.index}; }
inline xlsChartItem PointItem(const SeriesValues& series, int32_t point) {
    return {ItemKind::point, series.index, point};
}

}  // namespace kx::chart

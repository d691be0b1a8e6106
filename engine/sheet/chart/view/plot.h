// The view of the plot area; there is one for each family of chart types. It is made only for a chart that
// has values.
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
    // Adds it to the scene, but for its data labels. Answers the area within the axes.
    virtual SheetRect draw(const PlotPlace& place) = 0;
    // When all other texts have their places.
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

// Reads the series of a chart part: cells and values, formats, points, labels and trendlines.
#pragma once

#include "engine/ooxml/chart_reader/chart_looks.h"
#include "engine/sheet/chart/object/chart_object.h"

namespace kx::chart {

class XlsxChartSeries {
public:
    // `areLinesSmooth` is for lines of which the part does not tell.
    XlsxChartSeries(xlsChartObject& object, ChartHome home, bool areLinesSmooth)
        : m_object(object), m_home(home), m_areLinesSmooth(areLinesSmooth) {}

    // A series of the group, which starts as a copy of `common`.
    void add(const ChartNode& group, const ChartNode& element, const xlsChartSeries& common);
    // To be called after all series have been added, since automatic colours depend on their number.
    void readFormats(const ChartLooks& looks);

private:
    struct Added {
        const ChartNode& group;
        const ChartNode& element;
        int32_t index;
    };

    SeriesItems readItems(const ChartNode& cache, bool areNumbers);
    xlsSeriesFormula readSource(const ChartNode& element);
    void convertSeries(const Added& added, const ChartLooks& looks);
    void convertErrorBars(const ChartNode& element, int32_t index, const ChartLooks& looks);
    void convertTrendline(const ChartNode& element, int32_t parent, const ChartLooks& looks);

    xlsChartObject& m_object;
    const ChartHome m_home;
    const bool m_areLinesSmooth;
    std::vector<Added> m_added;
    // Limits empty points, of which a few bytes can define any number.
    int32_t m_roomForItems = 2'000'000;
};

}  // namespace kx::chart

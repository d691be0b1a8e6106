// Resolves the automatic fills, lines and markers of series and points: for drawing, and for file formats
// that have no automatic ones. The results are never automatic.
#pragma once

#include "engine/sheet/chart/model/chart.h"
#include "engine/sheet/chart/model/chart_host.h"

namespace kx::chart {

// Shade `step` of `steps` of a colour, 0xRRGGBB: from dark over the colour itself to light.
uint32_t VaryColor(uint32_t rgb, int32_t step, int32_t steps);

class AutoFormat {
public:
    // The chart outlives it.
    explicit AutoFormat(const xlsChart& chart);

    // Whether colours come from the theme and the style, and not from the palette of XLS.
    bool usesStyleColors() const { return m_accents.has_value(); }
    // The colour of the series, point or band with this index among `count`.
    ColorValue getDefaultSeriesColor(int32_t index, int32_t count) const;

    xlsChartFrameFormat frameOf(const xlsChartSeries& series) const;
    // `count` is that of the series' points.
    xlsChartFrameFormat frameOf(const xlsChartSeries& series, int32_t point, int32_t count) const;
    // Whether all of its points look like the series.
    bool isUniform(const xlsChartSeries& series) const {
        return !variesByPoint(series) && series.points.empty();
    }
    // Both return markers with explicit colours.
    xlsChartMarker markerOf(const xlsChartSeries& series) const;
    xlsChartMarker markerOf(const xlsChartSeries& series, int32_t point, int32_t count) const;

    // The line of axes, gridlines and everything else in the plot area.
    xlsLineAttr lineOf(const xlsLineAttr& line) const;

private:
    bool variesByPoint(const xlsChartSeries& series) const;
    bool hasLineColors(const xlsChartSeries& series) const;
    ColorValue colorOf(const xlsChartSeries& series, int32_t index, int32_t count) const;
    xlsChartFrameFormat resolve(xlsChartFrameFormat frame, const xlsChartSeries& series,
                                ColorValue color) const;
    xlsChartMarker resolve(xlsChartMarker marker, const xlsChartSeries& series, ColorValue color) const;

    const xlsChart& m_chart;
    std::optional<ThemeAccents> m_accents;
    int32_t m_seriesCount = 1;
    bool m_variesByPoint;
};

}  // namespace kx::chart

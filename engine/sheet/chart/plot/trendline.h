// A trendline in a flat chart, with its equation and how well it fits.
#pragma once

#include "engine/sheet/chart/axis/axis_group.h"
#include "engine/sheet/chart/plot/trend.h"

namespace kx::chart {

class TrendlineView {
public:
    // `axes` may still lack the room that the line needs: only its category axis is used.
    TrendlineView(const ViewContext& context, const xlsChartAxisGroupView& axes, const SeriesValues& line);

    // Extends the range of the value axis, since the curve may go far beyond the values.
    void widen(ValueRanges& ranges, const xlsChartAxisGroupView& axes) const;
    void drawTrendline(const xlsChartAxisGroupView& axes) const;

private:
    std::u16string labelText() const;
    void drawLabel(Point end, const SheetRect& plot) const;

    const ViewContext& m_context;
    const SeriesValues& m_line;
    std::optional<Trend> m_trend;
    Polygon m_curve;  // in values
};

}  // namespace kx::chart

// Draws a chart, of any type, into a rectangle: all that sheets, documents and slides need of the chart
// views.
//
// The rectangle is in the painter's pixels, from its origin; fonts, lines and margins follow its zoom. The
// painter's workbook is the host's. Nothing is drawn outside the rectangle, and afterwards the painter has
// its attributes and its font again. A chart without values, or with more than a chart can hold, shows its
// frame.
#pragma once

#include <memory>

#include "engine/sheet/chart/model/chart_types.h"

namespace kx::chart {

class xlsChart;
class xlsChartLayout;

void DrawChart(Painter& painter, const xlsChart& chart, const SheetRect& rect);

// The same for a chart that is drawn again and again. It keeps the layout until the chart is invalidated, or
// size or zoom change.
class xlsChartPainter {
public:
    // The chart outlives it.
    explicit xlsChartPainter(const xlsChart& chart);
    ~xlsChartPainter();

    void draw(Painter& painter, const SheetRect& rect);
    // Its coordinates count from the rectangle's corner. It is good until the next call.
    const xlsChartLayout& layout(Painter& painter, int32_t width, int32_t height);

private:
    struct Key {
        int64_t revision = 0;
        int32_t width = 0, height = 0, zoom = 0, resolution = 0;
        friend bool operator==(const Key&, const Key&) = default;
    };

    const xlsChart& m_chart;
    Key m_key;
    std::unique_ptr<xlsChartLayout> m_layout;
};

}  // namespace kx::chart

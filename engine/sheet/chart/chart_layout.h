// A chart, laid out for one size and zoom: the root of its views. Title and legend take their room first, and
// the plot that suits the chart's type gets the rest. It does not change the chart, and keeps no reference to
// it.
#pragma once

#include "engine/sheet/chart/view/scene.h"

namespace kx::chart {

class xlsChart;

class xlsChartLayout {
public:
    // The painter only measures, and keeps its font. Coordinates count from the chart's corner.
    xlsChartLayout(Painter& painter, const xlsChart& chart, int32_t width, int32_t height);

    const SheetRect& area() const { return m_area; }
    // The area within the axes; empty for a chart without values.
    const SheetRect& plotArea() const { return m_plotArea; }
    // What is left between the chart's edge and its elements.
    int32_t inset() const { return m_inset; }
    const Scene& scene() const { return m_scene; }

    // With its corner at that point. The painter keeps its attributes and its font.
    void draw(Painter& painter, VxPoint corner) const;

private:
    SheetRect m_area;
    SheetRect m_plotArea;
    int32_t m_inset = 0;
    Scene m_scene;
};

}  // namespace kx::chart

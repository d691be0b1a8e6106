// The data shared by all views of a chart during one layout: the chart and its values, the painter that
// measures, and the scene that they add their figures to.
#pragma once

#include "engine/sheet/chart/model/auto_format.h"
#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/chart/view/scene.h"

namespace kx::chart {

class ViewContext {
public:
    ViewContext(Painter& painter, const xlsChart& chart, const SheetRect& area, Scene& scene);

    Painter& painter;
    const xlsChart& chart;
    const xlsChartData& data;
    const ChartValues values;
    const AutoFormat formats;
    Scene& scene;
    const SheetRect area;  // of the whole chart
    SheetRect room;        // what title and legend leave of it
    const int32_t inset;   // between its edge and what is in it, and between title, legend and plot

    int32_t toPixels(int32_t twips) const;
    TextStyle styleOf(const xlsChartText& text) const;
    int32_t lineHeight(const TextStyle& style) const { return LineHeight(painter, style); }

    // With the room for its frame.
    Size framedExtent(const xlsChartText& format, const TextBlock& text) const;
    void drawText(const xlsChartItem& item, const xlsChartText& format, TextBlock text,
                  const SheetRect& box) const;
    // The marker must have explicit colours. `size` is in twips.
    void drawMarker(const xlsChartItem& item, const xlsChartMarker& marker, Point centre, int32_t size) const;

    // The rectangle of the plot or legend according to its manual layout, within the chart.
    SheetRect applyManualLayout(const xlsChartManualLayout& layout, SheetRect automatic) const;
    // The rectangle of a title or label, whose size does not change. The offsets of the layout's rectangle
    // are in units of 1 / `units` of the size of `base`.
    SheetRect applyManualOffset(const xlsChartManualLayout& layout, SheetRect automatic,
                                const SheetRect& base, int32_t units) const;

private:
    int32_t frameMargin(const xlsChartText& format) const;
};

// During its lifetime the painter measures at a zoom of 100 percent. Fonts do not grow evenly with the zoom,
// and an axis whose labels just fit shall not change while the user zooms.
class FullSize {
public:
    explicit FullSize(Painter& painter);
    ~FullSize();
    FullSize(const FullSize&) = delete;

    // What a length on the screen would be.
    double lengthOf(double pixels) const;

private:
    Painter& m_painter;
    const int32_t m_zoom;
};

// The area that is available for a plot.
struct PlotPlace {
    SheetRect rect;
    bool isAutomatic = true;  // axis titles and the labels of a pie have to be within it too
    bool isInner = false;     // tick labels lie outside it
};

}  // namespace kx::chart

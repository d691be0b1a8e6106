// A mesh over categories and series, coloured in bands of its values; the legend lists the bands.
#pragma once

#include "engine/sheet/chart/solid/box_plot.h"
#include "engine/sheet/chart/solid/surface_facets.h"

namespace kx::chart {

class xlsChartSurfacePlot : public BoxPlot {
public:
    explicit xlsChartSurfacePlot(const ViewContext& context);

    std::vector<LegendEntry> legendEntries() const override;

private:
    struct xlsChartBandItem {
        double low, high;  // positions
        xlsChartFrameFormat look;
        std::u16string label;
    };

    double depthShare() const override;
    void drawSeries() override;
    xlsChartFrameFormat lookOfBand(int32_t band, int32_t count) const;
    void drawSurfaceTriangle3D(const xlsChartItem& item, const Facet& triangle) const;
    void drawBandFacet3D(const xlsChartItem& item, const Facet& facet, const xlsChartFrameFormat& look,
                         int32_t shade) const;

    std::vector<xlsChartBandItem> m_Bands;
};

}  // namespace kx::chart

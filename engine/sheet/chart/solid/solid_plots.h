// The 3-D forms of columns and bars, and of lines and areas.
#pragma once

#include "engine/sheet/chart/solid/box_plot.h"

namespace kx::chart {

// Boxes, cylinders, cones and pyramids.
class SolidColumnPlot : public BoxPlot {
public:
    using BoxPlot::BoxPlot;

private:
    // In positions along the axes.
    struct Solid {
        const SeriesValues* series;
        int32_t point;
        double category, depth;
        double base, top;
        double foot, tip;  // the range of its whole stack, over which a cone narrows
    };

    double depthShare() const override;
    void drawSeries() override;
    int32_t sideBySide() const;
    std::vector<Solid> layout();
    void drawSolid(const Solid& solid, double halfWidth, double halfDepth) const;
    void placeLabel(const Solid& solid, double halfWidth, double halfDepth);
};

// Lines as ribbons, areas as slabs.
class RibbonPlot : public BoxPlot {
public:
    using BoxPlot::BoxPlot;

private:
    struct Vertex {
        int32_t point;
        double category, base, top;
        bool isJoined;  // to the one before
    };

    double depthShare() const override;
    void drawSeries() override;
    std::vector<Vertex> verticesOf(const SeriesValues& series) const;
    // Between two depths, the first nearer to the viewer.
    void drawRibbon3D(const SeriesValues& series, const std::vector<Vertex>& vertices, double near,
                      double far) const;
    void drawAreaFaces(const SeriesValues& series, const std::vector<Vertex>& vertices, double near,
                       double far) const;
};

}  // namespace kx::chart

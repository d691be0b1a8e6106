// The base class of all 3-D plots with axes: draws the box with its walls, floor, gridlines and axes.
// Subclasses draw the series.
#pragma once

#include "engine/sheet/chart/axis/axis_group.h"
#include "engine/sheet/chart/solid/projection.h"
#include "engine/sheet/chart/view/plot.h"

namespace kx::chart {

class BoxPlot : public xlsChartPlot {
public:
    explicit BoxPlot(const ViewContext& context);

protected:
    virtual void drawSeries() = 0;
    // The depth of the box, as a share of the category axis.
    virtual double depthShare() const = 0;

    // Converts positions along the axes to a point in the box.
    Point3 placeOf(double category, double value, double depth) const {
        return m_axes.isCategoryAxisHorizontal() ? Point3{category, value, depth}
                                                 : Point3{value, category, depth};
    }
    int32_t rowCount() const;
    // The depth at the middle of a series' row; `index` counts the plotted series.
    double depthOf(int32_t index);
    // Draws it if it faces the viewer: see xlsChart3DProjection::shadeFace.
    void drawFacet3D(const xlsChartItem& item, const xlsChartFrameFormat& look,
                     std::span<const Point3> corners, std::optional<Point3> inside) const;
    // The sort key for drawing solids back to front: the greatest is drawn first.
    std::array<double, 3> remoteness(Point3 middle) const;

    xlsChartAxisGroupView m_axes;
    xlsChart3DProjection m_Projection;

private:
    SheetRect draw(const PlotPlace& place) override;
    void placeBox(const SheetRect& inner);
    void placeAxes();
    // The coordinates of the three faces behind the series.
    Point3 farSides() const;
    void drawWalls3D() const;
    void drawWallGridlines3D();
};

}  // namespace kx::chart

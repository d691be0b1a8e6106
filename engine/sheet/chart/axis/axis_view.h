// One axis on the screen, flat or in a 3-D box: its line, tick marks, gridlines, labels and titles.
#pragma once

#include <memory>

#include "engine/sheet/chart/axis/group_labels.h"
#include "engine/sheet/chart/view/title_view.h"

namespace kx::chart {

struct AxisPlace {
    Track line;
    Side outside = Side::bottom;  // for its tick marks
    Track labels;
    Side labelSide = Side::bottom;
};

class xlsChartAxisView {
public:
    xlsChartAxisView(const ViewContext& context, AxisId id, std::unique_ptr<AxisScale> scale);

    const xlsChartAxis& model() const { return m_model; }
    const AxisScale& scale() const { return *m_pScale; }

    // To be called for all axes first, since the position of each depends on the scale of another.
    void fitScale(double length, bool isHorizontal);
    void layout(AxisPlace place);
    // Extends the bounds by its labels and tick marks.
    void unionBounds(SheetRect& bounds) const;
    // Reduces the room by the size of its titles.
    void cutTitles(SheetRect& room) const;

    // `across` returns the line through the plot at a position.
    void drawGridlines(const std::function<Polygon(double)>& across) const;
    // With the tick marks.
    void drawLine() const;
    void drawLabels() const;
    // Beyond `labelled`, the bounds of the plot with all its labels, and along the middle of `plot`.
    void drawTitles(const SheetRect& labelled, const SheetRect& plot) const;

private:
    double getAxisLength() const { return (m_place.line(1) - m_place.line(0)).length(); }
    // In pixels, to each side of the axis that it is on.
    int32_t reachOf(const xlsChartTickMark& mark) const;
    // How far the major tick marks reach out of the plot.
    int32_t getOuterExtent() const;
    // How far labels at this distance from the axis may reach, so that enough is left for the plot.
    int32_t deepestLabel(int32_t distance) const;
    // `distance` is that of the axis's own labels.
    void layoutGroups(int32_t distance);
    // The positions without those that are too close to the one before.
    std::vector<double> spaced(std::vector<double> positions) const;
    // Without its arrows.
    xlsLineAttr plainLine() const;
    void drawTicks(const xlsChartTickMark& mark, const std::vector<double>& positions) const;
    int32_t titleGap() const { return m_context.inset / 2; }

    const ViewContext& m_context;
    AxisId m_id;
    const xlsChartAxis& m_model;
    std::unique_ptr<AxisScale> m_pScale;
    std::optional<xlsChartTitleView> m_title, m_pUnitsView;
    AxisPlace m_place;
    std::vector<TickLabel> m_labels;
    GroupLabels m_groups;
};

}  // namespace kx::chart

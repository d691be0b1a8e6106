// Pies, flat or 3-D, pies with a second pie or a bar, and doughnuts. A pie shows the first series only.
#pragma once

#include "engine/sheet/chart/pie/slice.h"
#include "engine/sheet/chart/view/plot.h"

namespace kx::chart {

class xlsChartPiePlot : public xlsChartPlot {
public:
    using xlsChartPlot::xlsChartPlot;

private:
    SheetRect draw(const PlotPlace& place) override;
};

class xlsChartPieSeriesView {
public:
    xlsChartPieSeriesView(const ViewContext& context, DataLabels& labels, const SeriesValues& series);

    // Each adds its slices to the scene and its labels to the DataLabels.
    void layoutPie(const PlotPlace& place);
    void layoutOfPie(const PlotPlace& place);
    // Ring `index` of `count`, from the inside. `radius` is that of the outermost.
    void layoutRing(int32_t index, int32_t count, Point hub, double radius);

private:
    using Label = std::unique_ptr<xlsChartDataLabelView>;  // most of thousands of slices have none
    // With the label of each slice, and its box.
    struct Pie {
        std::vector<Slice> slices;
        std::vector<Label> labels;
        std::vector<SheetRect> boxes;
    };

    xlsChartFrameFormat frameOf(int32_t point) const;
    // With the labels that nobody has moved.
    SheetRect boundsOf(const Pie& pie, double thickness) const;
    // Places the pie, and returns its radius. For the sake of labels that have no room it is moved along the
    // shorter side of its place, and made smaller. `thickness` is a share of the radius.
    double fitPie(Pie& pie, const PlotPlace& place, double largest, double thickness) const;
    // Merges slices that are too thin to be seen with the adjacent ones.
    static std::vector<Slice> merged(const std::vector<Slice>& slices);
    void drawTops(const std::vector<Slice>& slices) const;

    // ---- pie_sides.cpp
    void drawSides(const std::vector<Slice>& slices, double thickness) const;
    void drawRim(const Slice& slice, double from, double to, double thickness) const;

    // ---- of_pie.cpp
    struct Arrangement;
    bool isInMainPlot(int32_t point, int32_t fromEnd, int32_t count) const;
    // The points of the main pie, and those of the second plot.
    std::pair<std::vector<int32_t>, std::vector<int32_t>> splitPoints() const;
    void drawBar(const std::vector<Slice>& parts, const SheetRect& bar);
    void drawConnectors(const Slice& other, const Arrangement& plots) const;

    // ---- pie_labels.cpp
    Label labelWith(int32_t point, const LabelFacts& facts, double share = DataLabels::kUsualShare);
    Label measureLabel(int32_t point, double share = DataLabels::kUsualShare);
    // The label of the slice that represents these points.
    Label measureOtherLabel(const std::vector<int32_t>& points);
    double gap() const { return m_context.inset / 2.0; }  // between the rim and a label
    SheetRect labelBox(const Slice& slice, const xlsChartDataLabelView& label, double thickness) const;
    std::vector<SheetRect> labelBoxes(const Pie& pie, double thickness) const;
    Pie labelled(std::vector<Slice> slices);
    // Labels that are higher than their slice and do not fit into it get longer lines.
    void widenLabels(Pie& pie);
    void placePie(Pie& pie, Point hub, double radius, double thickness = 0) const;
    // Whether the labels that nobody has moved are within the room.
    static bool labelsFit(const Pie& pie, const SheetRect& room);
    void placeLabels(Pie& pie, double thickness = 0);

    const ViewContext& m_context;
    DataLabels& m_labels;
    const SeriesValues& m_series;
    const double m_total;
    const std::vector<int32_t> m_percentages;
};

}  // namespace kx::chart

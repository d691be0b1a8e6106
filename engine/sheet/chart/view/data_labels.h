// The data labels of a plot. Series add theirs while they are laid out; they are drawn last, on top of
// everything. Automatic labels that would overlap others are moved, or left out if there is no room.
#pragma once

#include "engine/sheet/chart/view/label_text.h"
#include "engine/sheet/chart/view/view_context.h"

namespace kx::chart {

struct xlsChartDataLabelView {
    xlsChartItem item;
    const xlsChartDataLabel* model;
    LabelPosition position;
    TextBlock text;
    Size size;
    SheetRect box;
    Point anchor;          // what its leader line points at
    bool isAside = false;  // from its usual place, so that it gets a leader line
};

class DataLabels {
public:
    explicit DataLabels(const ViewContext& context) : m_context(context) {}

    // Whether any point of the series has one.
    static bool hasAny(const SeriesValues& series);

    // False for a point without a label, and for some of the points where there are far too many labels to be
    // read.
    bool isWanted(const SeriesValues& series, int32_t point) const;
    // The greatest width of a label's lines, as a share of the chart's width.
    static constexpr double kUsualShare = 0.17, kWideShare = 0.25;
    // Returns the label of a point with its size; nothing for a label that is not wanted, or has no text.
    std::optional<xlsChartDataLabelView> measure(const SeriesValues& series, int32_t point,
                                                 const LabelFacts& facts, double share = kUsualShare);
    // `box` is its automatic place.
    void place(xlsChartDataLabelView label, const SheetRect& box, Point anchor);

    // `growth` is the side of the bar at which its value is.
    void placeAtBar(const SeriesValues& series, int32_t point, const SheetRect& bar, Side growth);
    void placeAtPoint(const SeriesValues& series, int32_t point, Point at, double radius = 0);

    // `plot` is the area within the axes.
    void draw(const SheetRect& plot);

private:
    std::optional<xlsChartDataLabelView> measure(const SeriesValues& series, int32_t point);
    bool findRoom(xlsChartDataLabelView& label) const;
    void drawLeaderLine(const xlsChartDataLabelView& label) const;
    int32_t gap() const;

    const ViewContext& m_context;
    std::vector<xlsChartDataLabelView> m_labels;
    std::vector<SheetRect> m_taken;
};

}  // namespace kx::chart

// The title of the chart or of an axis: measured first, so that the plot can make room, and placed later.
#pragma once

#include "engine/sheet/chart/view/view_context.h"

namespace kx::chart {

class xlsChartTitleView {
public:
    // The view of the chart's title; nothing if it has none.
    static std::optional<xlsChartTitleView> ofChart(const ViewContext& context);
    static std::optional<xlsChartTitleView> ofAxis(const ViewContext& context, AxisId id);
    static std::optional<xlsChartTitleView> ofDisplayUnits(const ViewContext& context, AxisId id);

    Size size() const { return m_context.framedExtent(m_model, m_text); }
    int32_t thickness(Side side) const { return IsLeftOrRight(side) ? size().width : size().height; }
    // The depth that it needs on that side of the room: more than its thickness if it has been moved slightly
    // inwards.
    int32_t depthIn(const SheetRect& room, Side side) const;
    // Draws it at the `automatic` position, unless it has been moved by hand. `plot` is the area within the
    // axes.
    void draw(const SheetRect& automatic, const SheetRect& plot) const;

private:
    xlsChartTitleView(const ViewContext& context, const xlsChartItem& item, const xlsChartText& model,
                      TextBlock text)
        : m_context(context), m_item(item), m_model(model), m_text(std::move(text)) {}

    const ViewContext& m_context;
    xlsChartItem m_item;
    const xlsChartText& m_model;
    TextBlock m_text;
};

}  // namespace kx::chart

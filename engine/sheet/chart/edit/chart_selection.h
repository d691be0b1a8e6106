// The selected element of a chart, and its handles.
#pragma once

#include "engine/sheet/chart/chart_layout.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::chart {

class xlsChartSelection {
public:
    const xlsChartItem& getSelectedItem() const { return m_item; }
    ItemKind getSelectedKind() const { return m_item.kind; }
    void select(const xlsChartItem& item) { m_item = item; }
    void clearSelection() { m_item = {}; }
    // For a tap on this item. The first tap on a series selects the whole series, or all its labels; the next
    // one selects the point, or its label.
    void selectAt(const xlsChartItem& hit);

    // The bounds of an item that can be moved: the plot, the legend, a title, a data label. Nothing for other
    // items, and for one that is not shown.
    std::optional<SheetRect> movableRect(const xlsChartLayout& layout) const;
    // Their squares; none for an item that is no longer shown.
    std::vector<SheetRect> handles(const xlsChartLayout& layout) const;
    // Only plot and legend can be resized.
    std::optional<sheet::FrameHandle> hitHandle(const xlsChartLayout& layout, VxPoint point) const;

private:
    bool covers(const xlsChartItem& drawn) const;

    xlsChartItem m_item;
};

}  // namespace kx::chart

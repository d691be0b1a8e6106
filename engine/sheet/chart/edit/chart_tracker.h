// Moves or resizes the selected element of a chart, within the chart. An outline follows the finger; the
// model is changed when it lifts.
#pragma once

#include "engine/sheet/chart/edit/chart_view.h"

namespace kx::chart {

class xlsChartTracker final : public sheet::MouseTrackerBase {
public:
    // Without a handle it moves.
    xlsChartTracker(xlsChartView& view, const SheetRect& rect, std::optional<sheet::FrameHandle> handle);

    void onDrag(const sheet::PointerState& pointer) override;
    void onRelease(const sheet::PointerState& pointer) override;
    void paint(Painter& painter) const override;

private:
    SheetRect resized(VxPoint offset) const;
    RefString undoName() const;
    // Null if the element no longer exists.
    xlsChartManualLayout* getLayoutRecord() const;
    void storeManualLayout(xlsChartManualLayout& record) const;
    void storePosition(xlsChartManualLayout& record) const;

    xlsChartView& m_view;
    const xlsChartItem m_item;
    const std::optional<sheet::FrameHandle> m_Handle;
    const SheetRect m_OldRect;
    SheetRect m_bounds;  // the element stays within these
    int32_t m_leastSize;
    SheetRect m_rect;
};

}  // namespace kx::chart

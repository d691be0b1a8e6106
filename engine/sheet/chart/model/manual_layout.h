// The manual position of a chart element. Files store it in two ways: as fractions of the chart (ECMA-376
// 21.2.2.95 manualLayout, [MS-XLS] 2.4.66 CrtLayout12), or as a rectangle ([MS-XLS] 2.4.201 Pos). Where both
// are given, the fractions hold.
#pragma once

#include "engine/sheet/chart/model/chart_types.h"

namespace kx::chart {

// [MS-XLS] 2.5.42 CrtLayout12Mode
enum class LayoutMode : uint16_t {
    automatic,
    factor,  // x and y are offsets from the automatic place, width and height are sizes
    edge,    // the values are the positions of the edges
};

struct xlsChartManualLayout {
    static constexpr int32_t kChartUnits = 4000;  // to the chart's width or height
    static constexpr int32_t kPlotUnits = 1000;   // to the plot's
    static constexpr SheetRect kNoRect{-1, -1, -1, -1};

    struct Fraction {
        LayoutMode mode = LayoutMode::automatic;
        double value = 0;  // of the chart's width or height
        bool isSet() const { return mode != LayoutMode::automatic; }
        friend bool operator==(const Fraction&, const Fraction&) = default;
    };
    Fraction x, y, width, height;

    // Ignored while the position or size is automatic. For the plot and the legend it is the position in
    // chart units. For other elements it is the offset from the automatic position: in chart units for the
    // chart title, in plot units for axis titles and data labels.
    SheetRect rect = kNoRect;
    bool autoPosition = true;
    bool autoSize = true;

    // For the plot: the position is that of the area within the axes, without their labels.
    bool innerPlotArea = false;

    void reset() { *this = {}; }
    bool hasRect() const { return rect != kNoRect; }
    void setAutomatic(bool on) { autoPosition = autoSize = on; }

    bool isAutoPosition() const { return !x.isSet() && !y.isSet() && (autoPosition || !hasRect()); }
    bool isAutoSize() const { return !width.isSet() && !height.isSet() && (autoSize || !hasRect()); }
    bool isFullyAutomatic() const { return isAutoPosition() && isAutoSize(); }

    friend bool operator==(const xlsChartManualLayout&, const xlsChartManualLayout&) = default;
};

}  // namespace kx::chart

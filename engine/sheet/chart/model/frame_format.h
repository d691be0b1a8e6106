// The lines, fills and markers of a chart's elements. How automatic ones look depends on their element: see
// auto_format.h.
#pragma once

#include <optional>

#include "engine/sheet/chart/model/chart_types.h"

namespace kx::chart {

xlsLineAttr AutomaticLine();
xlsLineAttr NoLine();
// 0 twips are one pixel.
xlsLineAttr SolidLine(ColorValue color, int32_t twips = 0);
xlsFillAttr NoFill();
xlsFillAttr SolidFill(ColorValue color);

// An element that is only a line: gridlines, and drop, high-low, series and leader lines.
struct xlsChartLines {
    xlsLineAttr line = NoLine();

    bool isVisible() const { return line.isVisible(); }
    // A line that is visible already keeps its style.
    void setVisible(bool visible);
    void setNone() { line = NoLine(); }

    friend bool operator==(const xlsChartLines&, const xlsChartLines&) = default;
};

struct xlsChartShadow {
    ColorValue color = sheet::kAutomaticForeground;
    uint8_t opacity = 255;
    VxPoint offset{30, 30};  // twips
    friend bool operator==(const xlsChartShadow&, const xlsChartShadow&) = default;
};

struct xlsChartFrameFormat {
    xlsFillAttr fill;
    xlsLineAttr line = AutomaticLine();
    std::optional<xlsChartShadow> shadow;
    uint8_t opacity = 255;    // of the fill
    uint16_t frameFlags = 2;  // [MS-XLS] 2.4.128 Frame; only carried

    static xlsChartFrameFormat invisible() { return {NoFill(), NoLine()}; }
    bool isAutomatic() const { return fill.automatic && line.automatic && !shadow; }
    bool isInvisible() const { return !fill.isVisible() && !line.isVisible(); }

    friend bool operator==(const xlsChartFrameFormat&, const xlsChartFrameFormat&) = default;
};

struct xlsChartMarker {
    static constexpr int32_t kDefaultSize = 100;  // twips

    // The stored type and size are ignored, and the defaults of the series used.
    bool automatic = true;
    MarkerType type = MarkerType::diamond;
    int32_t size = kDefaultSize;
    // Without one, the series' colour.
    std::optional<ColorValue> borderColor;
    std::optional<ColorValue> fillColor;
    bool noFill = false;
    bool noBorder = false;

    static xlsChartMarker ofType(MarkerType type) { return {.automatic = false, .type = type}; }
    static MarkerType defaultType(int32_t seriesIndex);

    friend bool operator==(const xlsChartMarker&, const xlsChartMarker&) = default;
};

}  // namespace kx::chart

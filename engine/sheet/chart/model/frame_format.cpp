/*
 * Builds the preset line and fill attributes, and holds the two rules that need logic: switching a
 * line on or off, and choosing a marker by series index.
 */
#include "engine/sheet/chart/model/frame_format.h"

namespace kx::chart {

xlsLineAttr AutomaticLine() { return {.automatic = true}; }
xlsLineAttr NoLine() { return {.style = kPenNone}; }
xlsLineAttr SolidLine(ColorValue color, int32_t twips) { return {.color = color, .width = twips}; }
xlsFillAttr NoFill() { return {.kind = xlsFillAttr::kNone, .automatic = false}; }
xlsFillAttr SolidFill(ColorValue color) { return {.foreColor = color, .automatic = false}; }

void xlsChartLines::setVisible(bool visible) {
    if (visible != isVisible()) line.setStyle(visible ? kPenSolid : kPenNone);
}

MarkerType xlsChartMarker::defaultType(int32_t seriesIndex) {
    using enum MarkerType;
    constexpr MarkerType kInTurn[] = {diamond, square, triangle, x, star, circle, plus, shortBar, longBar};
    // The list repeats after nine, so index 10 gives square. The unsigned cast keeps a negative
    // index within it.
    return kInTurn[static_cast<uint32_t>(seriesIndex) % std::size(kInTurn)];
}

}  // namespace kx::chart

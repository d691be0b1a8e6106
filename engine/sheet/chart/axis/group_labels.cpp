/*
 * Labels the groups of categories level by level, going away from the axis. Each level starts
 * where the deepest label of the one before it ends, and its borders run from the label track to
 * its own outer edge.
 */
#include "engine/sheet/chart/axis/group_labels.h"

namespace kx::chart {

GroupLabels FitGroupLabels(const ViewContext& context, const xlsChartAxis& axis, const AxisScale& scale,
                           const TickLabelPlace& place) {
    constexpr int32_t kMostLines = 2;

    const bool isBeside = IsLeftOrRight(place.side);
    TextStyle style = context.styleOf(axis.tickLabels);
    style.degrees = isBeside ? 90 : 0;
    style.stacked = false;
    const int32_t lineHeight = context.lineHeight(style), blank = lineHeight / 4;
    const double halfABand = scale.getDivisionSpacing() / 2;

    GroupLabels fitted;
    int32_t distance = place.distance;
    for (const std::vector<CategoryGroup>& groups : context.values.categories().groups) {
        int32_t depth = 0;
        std::vector<Point> ends;
        for (const auto& [first, count, name] : groups) {
            // With a spacing of 0.25 and labels at 0.125 and 0.375, a group of these two
            // categories runs from 0 to 0.5.
            const double from = std::clamp(scale.labelPosition(first) - halfABand, 0.0, 1.0);
            const double to = std::clamp(scale.labelPosition(first + count - 1) + halfABand, 0.0, 1.0);
            const Point start = place.track(from), end = place.track(to);
            const int32_t room = ToInt(std::abs(isBeside ? end.y - start.y : end.x - start.x));
            // A group shorter than a line height gets neither a label nor borders.
            if (room < lineHeight) continue;
            // Neighbouring groups share an end, which gets one border.
            if (ends.empty() || ends.back() != start) ends.push_back(start);
            ends.push_back(end);
            TextBlock text(context.painter, style, std::u16string(name.view()), room - blank, kMostLines);
            // A group without a name keeps its borders.
            if (text.isEmpty()) continue;
            const Size size = context.framedExtent(axis.tickLabels, text);
            depth = std::max(depth, isBeside ? size.width : size.height);
            fitted.labels.push_back(
                {std::move(text), RectBeside(place.track((from + to) / 2), place.side, distance, size)});
        }
        // The depth is added first, so that the borders reach past the labels of this level.
        distance += depth;
        for (const Point& end : ends) fitted.borders.push_back({end, end + Towards(place.side) * distance});
    }
    return fitted;
}

}  // namespace kx::chart

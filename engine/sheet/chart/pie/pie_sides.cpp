// The vertical faces of a 3-D pie. All tops lie in one plane above them, so they are drawn first, from the
// back.
#include "engine/sheet/chart/pie/pie_plot.h"

namespace kx::chart {

namespace {

constexpr int32_t kCutShade = 160;
constexpr double kEdgeOn = 1e-3;
constexpr double kFront = 180;  // the rim shows for a quarter turn to either side of it

}  // namespace

// Drawn as narrow strips, which get darker towards the sides.
void xlsChartPieSeriesView::drawRim(const Slice& slice, double from, double to, double thickness) const {
    constexpr double kStrip = 3;  // degrees
    constexpr double kFrontShade = 125, kShadePerDegree = 0.7;

    const xlsChartItem item = PointItem(m_series, slice.point);
    const xlsChartFrameFormat look = frameOf(slice.point), strip{look.fill, NoLine()};
    const auto band = [&](double first, double last) {
        Polygon points = slice.arc(first, last);
        for (size_t i = points.size(); i-- > 0;) points.push_back(points[i] + Point{0, thickness});
        return points;
    };
    for (double first = from; first < to; first += kStrip) {
        const double last = std::min(first + kStrip, to);
        m_context.scene.addFace(item, strip, band(first, last),
                                ToInt(kFrontShade + std::abs((first + last) / 2 - kFront) * kShadePerDegree));
    }
    if (from < to && look.line.isVisible())
        m_context.scene.addPolygon(item, {NoFill(), look.line}, band(from, to));
}

void xlsChartPieSeriesView::drawSides(const std::vector<Slice>& slices, double thickness) const {
    std::vector<std::pair<const Slice*, Point>> cuts;
    if (RadiusForExplosion(slices) < 1) {
        for (const Slice& slice : slices) {
            if (Bearing(slice.start).x < -kEdgeOn) cuts.emplace_back(&slice, slice.at(slice.start));
            if (Bearing(slice.end()).x > kEdgeOn) cuts.emplace_back(&slice, slice.at(slice.end()));
        }
    }
    std::ranges::sort(cuts, {}, [](const auto& cut) { return cut.first->apex().y + cut.second.y; });
    const Point down{0, thickness};
    for (const auto& [slice, rim] : cuts) {
        m_context.scene.addFace(PointItem(m_series, slice->point), frameOf(slice->point),
                                std::array{slice->apex(), rim, rim + down, slice->apex() + down}, kCutShade);
    }

    std::vector<Slice> backToFront = slices;
    std::ranges::sort(backToFront, {}, [](const Slice& slice) { return slice.at(slice.middle()).y; });
    for (const Slice& slice : backToFront) {
        const double start = slice.start - 360 * std::floor(slice.start / 360);
        for (double from : {start, start - 360}) {
            drawRim(slice, std::max(from, kFront - 90), std::min(from + slice.sweep, kFront + 90), thickness);
        }
    }
}

}  // namespace kx::chart

/*
 * Draws a series as a connecting line with markers and labels, along the axes or round a radar.
 * Both entries work on a list of optional device points, indexed by point, where an empty place is
 * a value that cannot be shown. The list is split into runs at the gaps, each run is thinned to
 * what pixels can show, and the markers follow once the line's clip has ended. Large charts also
 * lose formats of single points and markers that fall on top of others.
 */
#include <numeric>

#include "engine/sheet/chart/plot/error_bars.h"
#include "engine/sheet/chart/plot/series_views.h"

namespace kx::chart {

namespace {

// In a chart with this many points, markers that are almost hidden by another one of their series are left
// out.
constexpr int64_t kCrowd = 2000;

// Which squares of a rectangle have a marker.
class Occupancy {
public:
    Occupancy(const SheetRect& bounds, int32_t cell)
        : m_bounds(bounds),
          m_cell(std::max({cell, bounds.width / kMostCells, bounds.height / kMostCells, 1})),
          m_columns(bounds.width / m_cell + 2),
          m_isTaken(static_cast<size_t>(m_columns) * (bounds.height / m_cell + 2)) {}

    // Returns false when the square is occupied already. The point must be within the bounds.
    bool take(Point point) {
        const size_t index = static_cast<size_t>(ToInt(point.y - m_bounds.y) / m_cell) * m_columns +
                             ToInt(point.x - m_bounds.x) / m_cell;
        if (m_isTaken[index]) return false;
        return m_isTaken[index] = true;
    }

private:
    static constexpr int32_t kMostCells = 1000;
    SheetRect m_bounds;
    // Members are initialised in this order: m_columns needs m_cell, and m_isTaken needs both.
    int32_t m_cell;
    int32_t m_columns;
    std::vector<bool> m_isTaken;
};

}  // namespace

bool IsWithin(const SheetRect& rect, Point point) {
    constexpr double kSlack = 0.5;
    return point.x >= rect.x - kSlack && point.x <= rect.right() + kSlack && point.y >= rect.y - kSlack &&
           point.y <= rect.bottom() + kSlack;
}

SheetRect ClipOfPlot(const ViewContext& context, SheetRect plot) {
    constexpr int32_t kHalfALine = 20;  // twips
    plot.inflate(context.toPixels(kHalfALine), context.toPixels(kHalfALine));
    return plot;
}

Polygon Thinned(Polygon line) {
    // Thinning works in place. A column of pixels writes at most as many points as it has, so
    // `kept` never passes `start`, and both points are copied before either is written.
    size_t kept = 0;
    for (auto start = line.begin(); start != line.end();) {
        const double column = std::floor(start->x);
        const auto end =
            std::find_if(start, line.end(), [&](Point point) { return std::floor(point.x) != column; });
        const auto [highest, lowest] = std::ranges::minmax_element(start, end, {}, &Point::y);
        const bool areFew = end - start <= 2;
        // The earlier of the two extremes goes first, so the line keeps its direction: heights 5,
        // 9, 2, 4 in one column become 9, 2.
        const Point first = areFew ? *start : *std::min(highest, lowest);
        const Point second = areFew ? end[-1] : *std::max(highest, lowest);
        line[kept++] = first;
        if (end - start > 1) line[kept++] = second;
        start = end;
    }
    line.resize(kept);
    return line;
}

bool xlsChartLineSeriesView::isGap(const Places& places, int32_t point) const {
    // A point past the end of the series has no bridging flag, and is a gap if it has no place.
    return !places[point] && !(point < m_series.count() && m_series.isBridged[point]);
}

std::vector<xlsChartLineSeriesView::Run> xlsChartLineSeriesView::runsOf(
    const Places& places, const std::vector<int32_t>& order) const {
    std::vector<Run> runs(1);
    for (const int32_t point : order) {
        // A bridged point without a place is skipped, which joins its neighbours. With only point
        // 2 of 0 to 4 missing, the runs are {0, 1} and {3, 4}, or {0, 1, 3, 4} if it is bridged.
        // Several gaps in a row start just one new run, and the last run may stay empty.
        if (places[point]) {
            runs.back().places.push_back(*places[point]);
            runs.back().points.push_back(point);
        } else if (!runs.back().points.empty() && isGap(places, point)) {
            runs.emplace_back();
        }
    }
    return runs;
}

// Each segment has the line format of the point at its end.
void xlsChartLineSeriesView::drawSegments(const Run& run) const {
    for (size_t start = 0; start + 1 < run.points.size();) {
        const xlsLineAttr line = frameOf(run.points[start + 1]).line;
        size_t end = start + 2;
        while (end < run.points.size() && frameOf(run.points[end]).line == line) ++end;
        m_context.scene.addPolyline(SeriesItem(m_series), line,
                                    Thinned({run.places.begin() + start, run.places.begin() + end}));
        // The next polyline starts at the point where this one ended, so the line has no break. If
        // points 1 to 3 have formats A, B and B, the polylines are 0 to 1 and 1 to 3.
        start = end - 1;
    }
}

void xlsChartLineSeriesView::drawRun(Run run, bool closed) const {
    const xlsLineAttr line = m_context.formats.frameOf(m_series.model).line;
    if (run.places.size() < 2) return;
    // A smooth line has one format throughout. SmoothCurve closes the ring itself, so this must
    // come before the first point is repeated.
    if (m_series.model.lineMode == LineMode::smooth) {
        return m_context.scene.addPolyline(SeriesItem(m_series), line,
                                           SmoothCurve(Thinned(run.places), closed));
    }
    // The index is repeated along with the place, so that the closing segment gets the format of
    // the first point.
    if (closed) {
        run.places.push_back(run.places.front());
        run.points.push_back(run.points.front());
    }
    if (!m_context.formats.isUniform(m_series.model) && m_series.count() <= kCrowd) return drawSegments(run);
    m_context.scene.addPolyline(SeriesItem(m_series), line, Thinned(std::move(run.places)));
}

void xlsChartLineSeriesView::drawMarkers(const Places& places, const SheetRect& bounds) {
    const bool isUniform = m_context.formats.isUniform(m_series.model);
    const xlsChartMarker usual = m_context.formats.markerOf(m_series.model);
    const auto seriesCount = std::ssize(m_context.values.plotted());
    std::optional<Occupancy> crowd;
    // Squares grow with the marker and the number of series: a marker of 9 pixels among 4 series
    // gives 9 * 2 / 3 = 6 pixels.
    if (m_series.count() * seriesCount > kCrowd) {
        // The more series there are, the more markers are hidden anyway.
        crowd.emplace(bounds, ToInt(m_context.toPixels(usual.size) * std::sqrt(seriesCount) / 3));
    }
    for (int32_t point = 0; point < std::ssize(places); ++point) {
        // This check must come before take(), which does not test its index.
        if (!places[point] || !IsWithin(bounds, *places[point])) continue;
        const xlsChartMarker marker =
            isUniform ? usual : m_context.formats.markerOf(m_series.model, point, m_series.count());
        const bool hasMarker = marker.type != MarkerType::none;
        // A point without a marker takes no square. One that findPoint knows is drawn even where
        // the square is taken.
        if (hasMarker && (!crowd || crowd->take(*places[point]) || m_series.model.findPoint(point))) {
            m_context.drawMarker(PointItem(m_series, point), marker, *places[point], marker.size);
        }
        // Labels do not depend on the square: a point whose marker was left out still gets its
        // label.
        if (m_hasLabels) {
            m_labels.placeAtPoint(m_series, point, *places[point],
                                  hasMarker ? m_context.toPixels(marker.size) / 2 : 0);
        }
    }
}

void xlsChartLineSeriesView::drawLine(const Places& places, const std::vector<int32_t>& order,
                                      const SheetRect& bounds, bool closed) const {
    if (!HasConnectingLine(m_series)) return;
    const Scene::Clip clip(m_context.scene, ClipOfPlot(m_context, bounds));
    for (Run& run : runsOf(places, order)) drawRun(std::move(run), closed);
}

void xlsChartLineSeriesView::drawRing(const Places& places, const SheetRect& bounds) {
    std::vector<int32_t> order(places.size());
    std::iota(order.begin(), order.end(), 0);
    // Starting at a gap keeps the run across the join of last and first point whole: with a gap at
    // 2 of 6 points, the order 2, 3, 4, 5, 0, 1 gives the single run 3, 4, 5, 0, 1. Without any
    // gap there is one run, and only then is it closed.
    const auto firstGap = std::ranges::find_if(order, [&](int32_t point) { return isGap(places, point); });
    const bool isClosed = firstGap == order.end();
    std::rotate(order.begin(), firstGap, order.end());
    drawLine(places, order, bounds, isClosed);
    drawMarkers(places, bounds);
}

void xlsChartLineSeriesView::draw(const xlsChartAxisGroupView& axes) {
    std::vector<std::optional<Point>> places(m_series.count());
    for (int32_t point = 0; point < m_series.count(); ++point) {
        if (!axes.canShow(m_series, point)) continue;
        places[point] = axes.toDevice(m_series, axes.getCategoryPosition(m_series, point),
                                      axes.valuePosition(m_series, point));
        DrawErrorBars(m_context, axes, m_series, point, axes.getCategoryPosition(m_series, point));
    }
    drawLine(places, axes.orderOf(m_series, m_series.count()), axes.inner(), false);
    drawMarkers(places, axes.inner());
}

}  // namespace kx::chart

// Curves, and several polygons that make one shape.
#include <utility>

#include "engine/paint/figure.h"
#include "engine/paint/point_arrays.h"

namespace kx {

Figure FigureMaker::operator()(const PolyPolygonRecord& polygons) {
    Figure figure;
    if (polygons.points.empty()) return figure;
    figure.box = PaintBox(RectFromPoints(polygons.points));
    PaintPath path;
    path.addPolyPolygon(polygons.points, polygons.counts);
    if (strokes) addStroke(figure, path, m_pen.width);
    if (fills) figure.inside = std::move(path);
    return figure;
}

// Corners between curves are always round.
Figure FigureMaker::polyBezier(std::span<const PointD> points) {
    if (points.size() < 4 || points.size() % 3 != 1) return {};
    std::vector<PointD> line = FlattenPolyBezier(points);
    Figure figure;
    figure.box = PaintBox::around(points);
    if (fills) figure.inside.addLine(line);
    if (strokes) {
        if (showsCapAndJoin()) figure.cap = m_pen.cap;
        figure.join = LineJoin::round;
        addOpenStroke(figure, line, m_pen.width);
        addTips(figure, line);
    }
    return figure;
}

}  // namespace kx

// Curves, and several polygons that make one shape.
#include <utility>

#include "engine/paint/figure.h"

namespace kx {

// Fills and strokes come from one path, so the outline lies exactly on the edge of the area.
Figure FigureMaker::operator()(const PolyPolygonRecord& polygons) {
    Figure figure;
    figure.box = PaintBox::around(std::span(polygons.points));
    PaintPath path;
    path.addPolyPolygon(polygons.points, polygons.counts);
    // The stroke is built first, because the move below empties the path.
    if (strokes) addStroke(figure, path, m_pen.width);
    if (fills) {
        figure.inside = std::move(path);
        figure.isAliased = !strokes;
    }
    return figure;
}

// Corners between curves are always round.
Figure FigureMaker::polyBezier(const PointsRecord& record) {
    Figure figure;
    figure.box = PaintBox::around(std::span<const PointD>(pointsOf(record)));
    figure.alignment = PixelAlignment::both;
    std::vector<PointD> line = lineOf(record);
    // The fill and the stroke take the same points and so follow the same curve.
    if (fills) figure.inside.addPolyline(line);
    if (strokes) {
        // The cap is taken over on this condition only, the round join with every stroke.
        if (showsCapAndJoin()) figure.cap = m_pen.cap;
        figure.join = LineJoin::round;
        addOpenStroke(figure, line, m_pen.width);
        addTips(figure, line);
    }
    return figure;
}

}  // namespace kx

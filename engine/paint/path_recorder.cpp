/*
 * Sorts recorded figures by how they join their neighbours, and keeps incomplete ones out of the
 * recorder. `add` stores a record only after IsFigure has passed it, so that replaying need not
 * check the number of points again. GoesOn and IsClosed are asked later, when the records are
 * filled or joined into strokes.
 */
#include "engine/paint/path_recorder.h"

#include <utility>

namespace kx {

namespace {

struct FigureTest {
    bool operator()(const PointsRecord& record) const {
        size_t count = record.points.size();
        switch (record.kind) {
            case PointsRecord::polylineTo:
                return count >= 1;
            case PointsRecord::polyBezier:
                // The start and three more points for each curve: 4, 7 or 10 points pass, 5 or 6
                // do not.
                return count >= 4 && count % 3 == 1;
            case PointsRecord::polyBezierTo:
                return count >= 3 && count % 3 == 0;
            default:
                return count >= 2;
        }
    }
    bool operator()(const PolyPolygonRecord& record) const {
        return !record.points.empty() && !record.counts.empty();
    }
    // The other records, moves and markers among them, have no lists to count.
    bool operator()(const auto&) const { return true; }
};

}  // namespace

bool IsFigure(const PathRecord& record) { return std::visit(FigureTest{}, record); }

bool GoesOn(const PathRecord& record) {
    if (auto points = std::get_if<PointsRecord>(&record)) return points->goesOn();
    if (auto arc = std::get_if<ArcRecord>(&record)) return arc->type == ArcRecord::fromCurrentPoint;
    return std::holds_alternative<LineRecord>(record);
}

bool IsClosed(const PathRecord& record) {
    if (auto points = std::get_if<PointsRecord>(&record)) return points->kind == PointsRecord::polygon;
    if (auto arc = std::get_if<ArcRecord>(&record)) return arc->type == ArcRecord::pie;
    return std::holds_alternative<RectRecord>(record) || std::holds_alternative<RoundRectRecord>(record) ||
           std::holds_alternative<EllipseRecord>(record) || std::holds_alternative<PolyPolygonRecord>(record);
}

bool GdiPathRecorder::add(PathRecord record) {
    if (!IsFigure(record)) return false;
    m_records.push_back(std::move(record));
    return true;
}

}  // namespace kx

#include "engine/paint/path_recorder.h"

#include <utility>

namespace kx {

namespace {

bool IsFigure(const PointsRecord& record) {
    size_t count = record.points.size();
    if (record.kind == PointsRecord::polyBezier) return count % 3 == 1;
    if (record.kind == PointsRecord::polyBezierTo) return count != 0 && count % 3 == 0;
    return count != 0;
}
bool IsFigure(const PolyPolygonRecord& record) { return !record.points.empty() && !record.counts.empty(); }
template <typename Record>
bool IsFigure(const Record&) {
    return true;
}

}  // namespace

bool GdiPathRecorder::add(PathRecord record) {
    if (!std::visit([](const auto& figure) { return IsFigure(figure); }, record)) return false;
    m_records.push_back(std::move(record));
    return true;
}

}  // namespace kx

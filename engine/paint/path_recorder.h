// The figures that a painter was given between beginPath and endPath, as they were given: to be filled,
// stroked (raster_painter.h) or used as a clip shape (clip_region.h) later. Copies are independent.
#pragma once

#include <cstdint>
#include <span>
#include <variant>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

enum class ArcDirection : uint8_t { counterClockwise = 1, clockwise = 2 };

struct MoveRecord {
    double x, y;
};
struct LineRecord {
    double x, y;
};
struct RectRecord {
    VxRect box;
};
struct RoundRectRecord {
    VxRect box;
    int32_t cornerWidth, cornerHeight;  // of the whole corner ellipse
};
struct EllipseRecord {
    VxRect box;
};
struct PointsRecord {
    // The last two of the open and curved kinds go on from the current point.
    enum Kind : uint8_t { polyline, polylineTo, polygon, polyBezier, polyBezierTo } kind;
    std::vector<VxPoint> points;
};
struct ArcRecord {
    enum Type : uint8_t { open, pie, fromCurrentPoint };

    VxRect box;                  // of the whole ellipse
    float startAngle, endAngle;  // degrees, counter-clockwise from three o'clock
    Type type;
    ArcDirection direction;
};
struct PolyPolygonRecord {
    std::vector<VxPoint> points;
    std::vector<int32_t> counts;  // of each polygon
};
struct FigureMarker {
    bool close;     // the current figure ends here, closed
    uint8_t value;  // else: how the fill goes on (ScanlineRasterizer::setFigureMode)
};

using PathRecord = std::variant<MoveRecord, LineRecord, RectRecord, RoundRectRecord, EllipseRecord,
                                PointsRecord, ArcRecord, PolyPolygonRecord, FigureMarker>;

// Adding answers false, and adds nothing, when there are no points or their number fits no figure.
class GdiPathRecorder {
public:
    void addMove(double x, double y) { m_records.push_back(MoveRecord{x, y}); }
    void addLine(double x, double y) { m_records.push_back(LineRecord{x, y}); }
    void addRect(const VxRect& box) { m_records.push_back(RectRecord{box}); }
    void addRoundRect(const VxRect& box, int32_t cornerWidth, int32_t cornerHeight) {
        m_records.push_back(RoundRectRecord{box, cornerWidth, cornerHeight});
    }
    void addEllipse(const VxRect& box) { m_records.push_back(EllipseRecord{box}); }
    void addArc(const ArcRecord& arc) { m_records.push_back(arc); }
    void addFigureMarker(bool close, uint8_t value) { m_records.push_back(FigureMarker{close, value}); }
    // Curves have 3n + 1 points, or 3n when they go on from the current point.
    bool addPoints(PointsRecord::Kind kind, std::span<const VxPoint> points);
    bool addPolyPolygon(std::span<const VxPoint> points, std::span<const int32_t> counts);

    void clear() { m_records.clear(); }
    bool isEmpty() const { return m_records.empty(); }
    const std::vector<PathRecord>& recordedPath() const { return m_records; }

private:
    std::vector<PathRecord> m_records;
};

}  // namespace kx

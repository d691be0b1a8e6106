// Records the figures drawn between beginPath and endPath, to fill or stroke them later (raster_painter.h),
// or to use them as a clip shape (clip_region.h). Copies are independent.
#pragma once

#include <cstdint>
#include <cstdlib>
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

    int32_t radiusX() const { return std::abs(cornerWidth / 2); }
    int32_t radiusY() const { return std::abs(cornerHeight / 2); }
};
struct EllipseRecord {
    VxRect box;
};
struct PointsRecord {
    // The `To` kinds continue from the current position. Curves have 3n + 1 points, or 3n if they continue.
    enum Kind : uint8_t { polyline, polylineTo, polygon, polyBezier, polyBezierTo } kind;
    std::vector<VxPoint> points;

    bool goesOn() const { return kind == polylineTo || kind == polyBezierTo; }
    bool isCurve() const { return kind == polyBezier || kind == polyBezierTo; }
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
    bool close;     // closes the current figure
    uint8_t value;  // otherwise the figure mode for the fill (ScanlineRasterizer::setFigureMode)
};

using PathRecord = std::variant<MoveRecord, LineRecord, RectRecord, RoundRectRecord, EllipseRecord,
                                PointsRecord, ArcRecord, PolyPolygonRecord, FigureMarker>;

// Returns false for too few points, or if their number does not give complete curves.
bool IsFigure(const PathRecord& record);
// Whether the record starts at the current position.
bool GoesOn(const PathRecord& record);
// Whether the figure is closed. Moves and markers are neither closed nor open.
bool IsClosed(const PathRecord& record);

class GdiPathRecorder {
public:
    // Returns false, and adds nothing, for an invalid figure.
    bool add(PathRecord record);
    void clear() { m_records.clear(); }
    bool isEmpty() const { return m_records.empty(); }
    const std::vector<PathRecord>& recordedPath() const { return m_records; }

private:
    std::vector<PathRecord> m_records;
};

}  // namespace kx

// The outline of a drawing.
#pragma once

#include <cstdint>
#include <span>

#include "engine/common/geometry.h"
#include "engine/shape/geometry/shape_item.h"

namespace kx {

struct CDrawParams;
struct FrameDrawing;
class RasterPen;

struct CStrokeAttr : ShapeLineFormat {
    CStrokeAttr() {
        style = kPenSolid;
        kind = 1;
        color = 0;
        width = 5;
    }

    bool pixelWidth = false;  // the width is in pixels, whatever the zoom

    // Without any arrow the sizes are reset, too.
    void setArrowTypes(ArrowheadType startType, ArrowheadType endType);
    // Ignores the opacity.
    bool equals(const CStrokeAttr& other) const;

    // ---- Drawing, in pixels. Nothing is drawn without a style or kind.

    int32_t getPixelWidth(const CDrawParams& view) const;
    // For callers that draw figures of their own.
    void setupPen(RasterPen& pen, const FrameDrawing& drawing) const;

    void drawLine(const FrameDrawing& drawing, VxPoint from, VxPoint to) const;
    void drawRect(const FrameDrawing& drawing, const VxRect& rect, int32_t cornerRadius = 0) const;
    void drawEllipse(const FrameDrawing& drawing, const VxRect& rect) const;
    // Hand-drawn strokes have dash style 0 and are drawn as solid lines. A curve has cubic pieces of three
    // points behind the first one.
    void drawPolyline(const FrameDrawing& drawing, std::span<const VxPoint> points, bool closed,
                      bool curve) const;
    // The quarter of an ellipse that a box holds, see quadrantRect.
    void drawArc(const FrameDrawing& drawing, const VxRect& rect, int32_t quadrant) const;
    // Degrees, counter-clockwise from three o'clock.
    void drawAngleArc(const FrameDrawing& drawing, const VxRect& rect, double start, double sweep) const;

    // The box of a whole ellipse, from that of one quarter: 0 top right, 1 top left, 2 bottom left, 3 bottom
    // right.
    static VxRect quadrantRect(const VxRect& quarter, int32_t quadrant);
};

// How far an arrowhead reaches beyond its line, in twips; 0 without a size.
int32_t ArrowExtent(const Arrowhead& arrow);

}  // namespace kx

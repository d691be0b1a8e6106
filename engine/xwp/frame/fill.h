// What a drawing is filled with.
#pragma once

#include <cstdint>
#include <span>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_color.h"

namespace kx {

class RasterPainter;

enum class FillKind : uint8_t { none = 0, solid = 1, pattern = 2, gradient = 3, picture = 4 };

// Colours are 0x00BBGGRR, or kNoColor.
struct CFillAttr {
    FillKind kind = FillKind::none;
    int32_t pattern = -1;        // 1 to 48
    int32_t gradientStyle = -1;  // 0 to 25
    uint32_t color = 0xFFFFFF;
    uint32_t backColor = 0xFFFFFF;
    uint8_t opacity = 255;

    bool isVisible() const { return kind != FillKind::none && color != kNoColor; }

    // These change the kind of fill too. A colour may name an entry of the palette.
    void setColor(uint32_t newColor);
    void setBackColor(uint32_t newColor);
    void setPattern(int32_t number);

    // Whatever their opacity.
    bool equals(const CFillAttr& other) const {
        return kind == other.kind && pattern == other.pattern && gradientStyle == other.gradientStyle &&
               color == other.color && backColor == other.backColor;
    }
};

// ---- Painting the inside of a figure, in pixels. Nothing happens for a fill that cannot be seen.

void FillRectShaded(const CFillAttr& fill, RasterPainter& painter, const VxRect& rect);
void FillRoundRect(const CFillAttr& fill, RasterPainter& painter, const VxRect& rect, int32_t cornerPercent);
void FillEllipse(const CFillAttr& fill, RasterPainter& painter, const VxRect& rect);
// Between two angles, in degrees.
void FillPie(const CFillAttr& fill, RasterPainter& painter, const VxRect& rect, double start, double end);
// A quarter of an ellipse; the box is that of the quarter.
void FillArcSegment(const CFillAttr& fill, RasterPainter& painter, const VxRect& rect, int32_t quadrant);
void FillPolygon(const CFillAttr& fill, RasterPainter& painter, std::span<const VxPoint> points);
void FillPolyBezier(const CFillAttr& fill, RasterPainter& painter, std::span<const VxPoint> points);

}  // namespace kx

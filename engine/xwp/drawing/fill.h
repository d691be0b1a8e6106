// The fill of a drawing.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/paint/color_stop.h"

namespace kx {

class CPictureData;
class RasterPainter;
struct ShapeFill;

enum class FillKind : uint8_t { none = 0, solid = 1, pattern = 2, gradient = 3, picture = 4 };

// Colours are 0x00BBGGRR, or kNoColor.
struct CFillAttr {
    FillKind kind = FillKind::none;
    int32_t pattern = -1;        // as FillPattern counts
    int32_t gradientStyle = -1;  // 0 to 25, and those of paint/gradient_rings.h
    uint32_t color = 0xFFFFFF;
    uint32_t backColor = 0xFFFFFF;
    uint8_t opacity = 255;
    ColorStops stops;   // as ShapeFill has them; the colours above are then the first and the last
    bool turns = true;  // whether a gradient or picture is rotated with the shape

    bool isVisible() const { return kind != FillKind::none && color != kNoColor; }

    // These also change the kind of fill, and reduce a gradient to its two colours. A colour may name an
    // entry of the palette.
    void setColor(uint32_t newColor);
    void setBackColor(uint32_t newColor);
    void setPattern(int32_t number);

    // The fill as engine/shape paints it. Empty for a picture, which the frame provides.
    ShapeFill toShapeFill() const;

    // ---- Binary files keep a pattern as a DIB of 8 x 8 bits. Indexes count from 0.
    enum class PatternRows : uint8_t { packed, padded };  // one byte each, the last first; or four each
    // The bits in the order of FillPattern; nothing when some are missing.
    static std::optional<std::array<uint8_t, 8>> readPatternBits(std::span<const uint8_t> dib,
                                                                 PatternRows rows);
    // Never an empty pattern.
    static int32_t findPatternInPicture(std::span<const uint8_t> dib, PatternRows rows);  // -1 for none
    static std::unique_ptr<CPictureData> makePatternPicture(int32_t index);

    // Ignores the opacity.
    bool equals(const CFillAttr& other) const {
        return kind == other.kind && pattern == other.pattern && gradientStyle == other.gradientStyle &&
               color == other.color && backColor == other.backColor && stops == other.stops &&
               turns == other.turns;
    }
};

// Of a rectangle whose corners take this share of its shorter side.
int32_t GetCornerRadius(const VxRect& rect, int32_t cornerPercent);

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

// Shaders provide the colours of areas that are filled with gradients or pictures.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "platform/canvas/canvas_matrix.h"

namespace kx {

// A premultiplied colour.
struct CanvasColor {
    uint8_t red = 0;
    uint8_t green = 0;
    uint8_t blue = 0;
    uint8_t opacity = 0;

    static CanvasColor fromWord(uint32_t argb);
    // Multiplies all channels by share / 255.
    CanvasColor faded(uint32_t share) const {
        if (share == 255) return *this;
        const auto part = [share](uint32_t value) {
            return static_cast<uint8_t>((value * share + 127) / 255);
        };
        return {part(red), part(green), part(blue), part(opacity)};
    }
};

// Returns the colours of pixels in a row, from (x, y) on.
class ColorRow {
public:
    virtual ~ColorRow() = default;
    virtual void read(int32_t x, int32_t y, std::span<CanvasColor> colors) const = 0;
};

class Shader {
public:
    virtual ~Shader() = default;
    // Prepares drawing with this matrix. Returns null if it is singular, or if memory is short.
    virtual std::unique_ptr<ColorRow> prepare(const CanvasMatrix& matrix) const = 0;
};

enum class TileMode : uint8_t { clamp, repeat };

// Shows a picture: RGB 565, 32 bits, or with a palette. Masks are drawn in `color`, with their opacity.
// `matrix` positions the picture. Filtering averages reduced pictures, and smooths enlarged ones.
struct BitmapPattern {
    PixelBlockPtr bitmap;
    VxRect part;  // of the bitmap; ends before its right and bottom
    TileMode mode = TileMode::repeat;
    CanvasMatrix matrix;
    bool filter = true;
    uint32_t color = 0xFF000000;
};
std::shared_ptr<Shader> MakeBitmapShader(const BitmapPattern& pattern);

struct GradientStop {
    double offset = 0;  // 0 to 1
    uint32_t color = 0;
};
// Whether the gradient continues before the first stop and after the last one.
struct GradientEnds {
    bool extendsBefore = true;
    bool extendsAfter = true;

    bool reach(double offset) const {
        return (extendsBefore || offset >= 0) && (extendsAfter || offset <= 1);
    }
};
// Gradients along a line, and from one circle to another.
std::shared_ptr<Shader> MakeLinearGradient(CanvasPoint from, CanvasPoint to,
                                           std::span<const GradientStop> stops, TileMode mode,
                                           GradientEnds ends = {});
std::shared_ptr<Shader> MakeRadialGradient(CanvasPoint from, double fromRadius, CanvasPoint to,
                                           double toRadius, std::span<const GradientStop> stops,
                                           TileMode mode, GradientEnds ends = {});

}  // namespace kx

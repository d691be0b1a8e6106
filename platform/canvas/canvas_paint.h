// The drawing attributes of a canvas: colour or shader, stroke and blend mode.
//
// Colours are 0xAARRGGBB words, not multiplied by their opacity.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/canvas/shader.h"

namespace kx {

enum class BlendMode : uint8_t {
    clear,
    source,
    destination,
    sourceOver,
    destinationOver,
    sourceIn,
    destinationIn,
    sourceOut,
    destinationOut,
    sourceAtop,
    destinationAtop,
    exclusiveOr,
    plus,
    multiply,
    screen,
    overlay,
    darken,
    lighten,
    colorDodge,
    colorBurn,
    hardLight,
    softLight,
    difference,
    exclusion,
    hue,
    saturation,
    color,
    luminosity,
};

struct CanvasPaint {
    enum class Style : uint8_t { fill, stroke, fillAndStroke };
    enum class Cap : uint8_t { butt, round, square };
    enum class Join : uint8_t { miter, round, bevel };

    uint32_t color = 0xFF000000;
    std::shared_ptr<const Shader> shader;  // replaces the colour, but not its opacity
    BlendMode mode = BlendMode::sourceOver;
    bool antiAlias = true;
    bool filterBitmaps = true;
    bool dither = false;  // a shader on a target of 16 bits, where a gradient would show bands

    Style style = Style::fill;
    double strokeWidth = 0;  // 0 is one pixel at any scale
    double miterLimit = 4;
    Cap cap = Cap::butt;
    Join join = Join::miter;
    std::vector<double> dashes;  // alternating lengths of dash and gap
    double dashPhase = 0;

    uint8_t opacity() const { return static_cast<uint8_t>(color >> 24); }
};

}  // namespace kx

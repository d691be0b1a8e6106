// The definition of a shape, and the notation for the presets:
//
//     adjust adj = 16667                  an adjust value with its default
//     x1 = ss*adj/100000; x2 = r - x1     auxiliary lengths and angles
//     text x1 t x2 b                      the text rectangle
//     handle x1 t: x adj 0 50000          a point to drag: the adjust value that it moves, and its limits
//     path: M l x1 A x1 x1 180d 90d L x2 t r b Z
//
// Lengths: w and h are the shape's size, l t r b its sides, hc vc its centre, ss its shorter side, wd4 a
// fourth of its width (hd4, ssd4). Angles are in 60,000ths of a degree, clockwise; "90d" means degrees.
// Functions: min, max, abs, sqrt, sin, cos, tan, pin(low, value, high), if(value, when above 0, else),
// length(x, y...) and angle(x, y) of a vector. A name may be redefined for the following text.
//
// A path may have its own coordinate system, given by a size, and the words "unstroked", "unfilled",
// "darken", "darkenLess", "lighten" and "lightenLess": `path 21600 21600 darken unstroked: ...`. M moves, L
// draws lines to points, C cubic and Q quadratic curves, A arcs (two radii, start, sweep) from the current
// point, Z closes. A line that begins with spaces continues the previous one.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/shape/geometry/shape_formula.h"
#include "engine/shape/geometry/shape_outline.h"

namespace kx {

struct ShapeDefinition {
    struct Path {
        int32_t width = 0;  // 0: that of the shape
        int32_t height = 0;
        PathFill fill = PathFill::plain;
        bool stroked = true;
        // The letters of the notation; their operands follow one another.
        std::vector<char> commands;
        std::vector<ShapeOperand> operands;
    };
    struct Handle {
        struct Range {
            AdjustHandle::Direction direction;
            uint8_t adjust;
            ShapeOperand minimum;
            ShapeOperand maximum;
        };
        ShapeOperand x;
        ShapeOperand y;
        std::vector<Range> ranges;
    };

    std::vector<int32_t> adjusts;  // defaults
    std::vector<ShapeFormula> formulas;
    std::array<ShapeOperand, 4> text;  // left, top, right, bottom
    std::vector<Handle> handles;
    std::vector<Path> paths;
    // `becomes a, b`: the adjust values converted to those of another definition.
    std::vector<ShapeOperand> results;

    // Throws EngineError for a syntax error.
    static ShapeDefinition parse(std::string_view notation);

    // `values` must have all adjust values.
    ShapeOutline outline(double width, double height, std::span<const int32_t> values) const;
    std::vector<int32_t> evaluateResults(double width, double height, std::span<const int32_t> values) const;
};

}  // namespace kx

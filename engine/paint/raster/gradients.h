// Computes the colours of gradient brushes.
//
// A gradient is a table of colours, and a function that returns the distance along the gradient for each
// pixel, in 1/16 pixels.
#pragma once

#include <agg_span_gradient.h>
#include <agg_trans_affine.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/paint/brush_pen.h"
#include "engine/paint/figure.h"
#include "engine/paint/raster/pixels565.h"

namespace kx {

// Returns a table with as many colours as are distinguishable, at most one for each pixel. Empty for an
// invalid variant. If the gradient has a span without edges, those of the box are stored in it.
std::vector<Rgba> buildGradientTable(Gradient& gradient, uint8_t alpha, const VxRect& box);

// ---- Distance functions. Those for gradients along x and y, round, square, and round with a focus are in
// the library.

// Along the diagonal from one corner of a box to the opposite one.
class LineGradient {
public:
    LineGradient(double x1, double y1, double x2, double y2);
    int calculate(int x, int y, int) const;

private:
    int m_startX, m_startY;
    int m_end;
    bool m_isMirrored;  // the gradient goes to the left
    double m_slope;
};

// From a corner of a box towards both opposite sides, so that lines of equal colour form right angles.
class OctantGradient {
public:
    OctantGradient(double x1, double y1, double x2, double y2);
    int calculate(int x, int y, int) const;

private:
    int m_startX, m_startY;
    int m_signX, m_signY;
    bool m_isSteep;
    double m_ratio;
};

// ---- Painting

// Generates the colours for ScanlineRasterizer::renderSpans. `toGradient` converts page coordinates to those
// of the distance function; the table covers the distances up to `length`, and is mirrored repeatedly beyond.
template <typename Function>
class GradientSpanGen {
public:
    GradientSpanGen(const Function& function, const agg::trans_affine& toGradient,
                    const std::vector<Rgba>& table, double length)
        : m_function(function),
          m_toGradient(toGradient),
          m_count(static_cast<int32_t>(table.size())),
          m_length(std::max(1, ToInt(std::round(length * 16)))) {
        // Dithering hides the steps between RGB 565 colours.
        for (int dither = 0; dither < 4; ++dither) {
            auto lighter = [dither](uint8_t value) {
                return static_cast<uint8_t>(std::min(255, value + dither));
            };
            for (Rgba color : table) {
                m_colors.push_back(
                    {lighter(color.red), lighter(color.green), lighter(color.blue), color.alpha});
            }
        }
    }

    bool generate(Rgba* colors, int32_t x, int32_t y, int32_t length) const {
        const Rgba* table = m_colors.data() + ptrdiff_t{m_count} * ((x & 1) + 2 * (y & 1));
        double px = x + 0.5, py = y + 0.5;
        m_toGradient.transform(&px, &py);
        int64_t gradientX = fixed(px), gradientY = fixed(py);
        const int64_t stepX = fixed(m_toGradient.sx), stepY = fixed(m_toGradient.shy);
        for (int32_t i = 0; i < length; ++i) {
            colors[i] =
                table[indexAt(m_function.calculate(subpixel(gradientX), subpixel(gradientY), m_length))];
            gradientX += stepX;
            gradientY += stepY;
        }
        return true;
    }

private:
    // 1/16 pixels in the upper 48 bits
    static int64_t fixed(double coordinate) {
        return static_cast<int64_t>(std::clamp(coordinate * 16, -5e8, 5e8) * 65536);
    }
    static int subpixel(int64_t fixed) {
        return static_cast<int>(std::clamp<int64_t>(fixed >> 16, -500'000'000, 500'000'000));
    }
    int32_t indexAt(int64_t distance) const {
        if (distance < 0 || distance >= m_length) {
            int64_t period = int64_t{m_length} * 2;
            distance = (distance % period + period) % period;
            if (distance >= m_length) distance = period - distance;
        }
        // For numbers of this size this is as exact as an integer division, and much faster.
        double index = double(m_count) * double(distance) / m_length;
        return static_cast<int32_t>(std::min(index, m_count - 1.0));
    }

    const Function& m_function;
    agg::trans_affine m_toGradient;
    std::vector<Rgba> m_colors;  // four tables, each slightly lighter than the previous one
    int32_t m_count;
    int32_t m_length;
};

}  // namespace kx

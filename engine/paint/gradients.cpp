/*
 * Builds the colour table of a gradient, and calculates how far a pixel lies along a line or
 * within an octant. BuildGradientTable selects the direction and length of the ramps by type and
 * variant, and TableBuilder appends them to one table, with no more entries than distinct colours
 * or pixels. The two calculate functions work in sixteenths of a pixel, so their x and y must be
 * scaled like the stored start.
 */
#include "engine/paint/gradients.h"

#include <array>

namespace kx {

namespace {

using Channels = std::array<float, 3>;  // red, green, blue

Channels ChannelsOf(uint32_t color) {
    return {float(RedOf(color)), float(GreenOf(color)), float(BlueOf(color))};
}

float Towards(float from, float to) { return from < to ? from + 1 : from > to ? from - 1 : from; }

Channels Mix(const Channels& from, const Channels& to, float share) {
    Channels mixed;
    for (size_t i = 0; i < 3; ++i) mixed[i] = from[i] + (to[i] - from[i]) * share;
    return mixed;
}

class TableBuilder {
public:
    TableBuilder(const Gradient& gradient, uint8_t alpha) : m_alpha(alpha) {
        const Channels given1 = ChannelsOf(gradient.color1), given2 = ChannelsOf(gradient.color2);
        float difference = 0;
        for (size_t i = 0; i < 3; ++i) {
            // Both ends move one step inwards, so that the table holds what lies between the given
            // colours: 0 and 255 become 1 and 254, and mostColors is 253. Equal channels stay as
            // they are.
            color1[i] = Towards(given1[i], given2[i]);
            color2[i] = Towards(given2[i], given1[i]);
            difference = std::max(difference, std::abs(color1[i] - color2[i]));
        }
        // At least 1, so that equal colours still give an entry.
        mostColors = std::max(1, static_cast<int>(difference));
    }

    // From one colour almost to the other, with no more steps than can be told apart.
    void ramp(const Channels& from, const Channels& to, int extent) {
        // The end colour itself is left out, so a ramp that starts there can follow without a
        // duplicate. From 1 to 99 with an extent of 4, the entries are 1, 25, 50 and 74. An extent
        // of 0 adds nothing.
        int count = std::min(mostColors, std::abs(extent));
        Channels value = from;
        for (int i = 0; i < count; ++i) {
            table.push_back({Byte(value[0]), Byte(value[1]), Byte(value[2]), m_alpha});
            for (size_t c = 0; c < 3; ++c) value[c] += (to[c] - from[c]) / static_cast<float>(count);
        }
    }
    void rampAndBack(const Channels& from, const Channels& to, int extent) {
        // Two halves of an extent of 1 would both be empty; a single ramp gives one entry.
        if (extent / 2 == 0) return ramp(from, to, extent);
        ramp(from, to, extent / 2);
        ramp(to, from, extent / 2);
    }
    // What the edges from left to right show of a ramp there and back over the span.
    void pieceOfSpan(const GradientSpan& span, int left, int right) {
        int half = (span.right - span.left) / 2;
        int middle = span.left + half;
        if (half == 0) return rampAndBack(color1, color2, right - left);
        auto colorAt = [&](int x) {
            // The middle of the span has color2, and its ends and everything beyond them color1.
            // The limit of 1 keeps the mix from overshooting outside the span.
            return Mix(color2, color1,
                       std::min(1.0f, static_cast<float>(std::abs(x - middle)) / static_cast<float>(half)));
        };
        // If the middle is outside the piece, one ramp has no extent and adds nothing. For a span
        // from 0 to 100 and a piece from 60 to 100, the turn is 60 and only the way back is left.
        int turn = std::clamp(middle, left, right);
        ramp(colorAt(left), colorAt(turn), turn - left);
        ramp(colorAt(turn), colorAt(right), right - turn);
    }

    Channels color1;
    Channels color2;
    int mostColors;  // that lie between the two
    std::vector<Rgba> table;

private:
    // Repeated addition may drift slightly out of range, where the conversion to a byte would be
    // undefined.
    static uint8_t Byte(float channel) { return static_cast<uint8_t>(std::clamp(channel, 0.0f, 255.0f)); }

    uint8_t m_alpha;
};

}  // namespace

std::vector<Rgba> BuildGradientTable(Gradient& gradient, uint8_t alpha, const VxRect& box) {
    TableBuilder builder(gradient, alpha);
    const int width = box.right - box.left, height = box.bottom - box.top;
    // Variants 1 and 2 run once, from color1 and from color2; 3 and 4 do the same there and back.
    const bool isMirrored = gradient.variant > 2;
    const bool isBackwards = gradient.variant % 2 == 0;
    const Channels& from = isBackwards ? builder.color2 : builder.color1;
    const Channels& to = isBackwards ? builder.color1 : builder.color2;
    auto addRamps = [&](int extent) {
        isMirrored ? builder.rampAndBack(from, to, extent) : builder.ramp(from, to, extent);
    };

    switch (gradient.type) {
        case GradientType::down:
        case GradientType::across:
        case GradientType::diagonalDown:
        case GradientType::diagonalUp:
            // The table stays empty for other variants, so callers must expect no entries.
            if (gradient.variant < 1 || gradient.variant > 4) break;
            if (gradient.type == GradientType::down) {
                addRamps(height);
            } else if (gradient.type != GradientType::across) {
                int colors = std::min(builder.mostColors, ToInt(std::hypot(width, height)));
                // Made even and at least 2, so that a mirrored gradient has two equal halves. A
                // box of 3 by 4 has a diagonal of 5 and gets an extent of 4.
                addRamps(std::max(1, colors / 2) * 2);
            } else if (gradient.variant == 3 && gradient.span) {
                // An empty span takes the edges of this box and is kept in the caller's gradient.
                // Later boxes with the same gradient then show their piece of that span.
                if (gradient.span->left >= gradient.span->right) gradient.span = {box.left, box.right};
                builder.pieceOfSpan(*gradient.span, box.left, box.right);
            } else {
                addRamps(width);
            }
            break;
        case GradientType::corner:
            builder.ramp(builder.color1, builder.color2, std::min(width, height));
            break;
        case GradientType::centre:
        case GradientType::focus: {
            bool outwards = gradient.variant == 1;
            builder.ramp(outwards ? builder.color1 : builder.color2,
                         outwards ? builder.color2 : builder.color1, std::min(width, height));
            break;
        }
    }
    // A member of a local object isn't moved implicitly; without std::move the table would be
    // copied.
    return std::move(builder.table);
}

LineGradient::LineGradient(double x1, double y1, double x2, double y2)
    : m_startX(ToInt(std::min(x1, x2) * 16)),
      m_startY(ToInt(y1 * 16)),
      m_end(ToInt(x1 * 16)),
      m_isMirrored(x2 < x1),
      m_slope((y2 - y1) / std::abs(x2 - x1)) {
    // A vertical line divides by zero. Slope 0 marks lines without a usable diagonal, for which
    // calculate returns 0.
    if (!std::isfinite(m_slope)) m_slope = 0;
}

int LineGradient::calculate(int x, int y, int) const {
    if (m_slope == 0) return 0;
    // Where the line through the pixel that has all its colour crosses the diagonal.
    double along = (m_isMirrored ? double(m_end) - x : double(x) - m_startX);
    // Pixels of one colour lie on lines that fall as the diagonal rises. With a slope of 0.75 from
    // the origin, the points 1600, 1200 and 3200, 0 both have their foot at 1600, which gives a
    // rise of 1200 and a distance of 2000.
    double foot = std::trunc((y - m_startY + m_slope * along) / (2 * m_slope));
    double rise = std::trunc(m_slope * foot);
    return ToInt(std::sqrt(foot * foot + rise * rise));
}

OctantGradient::OctantGradient(double x1, double y1, double x2, double y2)
    : m_startX(ToInt(x1 * 16)),
      m_startY(ToInt(y1 * 16)),
      m_signX(x2 < x1 ? -1 : 1),
      m_signY(y2 < y1 ? -1 : 1),
      m_isSteep(std::abs(x2 - x1) < std::abs(y2 - y1)) {
    double longer = std::max(std::abs(x2 - x1), std::abs(y2 - y1));
    m_ratio = longer / std::min(std::abs(x2 - x1), std::abs(y2 - y1));
}

int OctantGradient::calculate(int x, int y, int) const {
    int alongX = (x - m_startX) * m_signX, alongY = (y - m_startY) * m_signY;
    // Scaling the longer side makes both sides end at the same value. For a box of 200 by 100 the
    // ratio is 2, and the far corner gives 3200 / 2 = 1600 along x and 1600 along y.
    return m_isSteep ? std::max(ToInt(alongY / m_ratio), alongX) : std::max(ToInt(alongX / m_ratio), alongY);
}

}  // namespace kx

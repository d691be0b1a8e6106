/*
 * Makes the colour tables of gradients, and measures how far along two kinds of gradient a
 * position lies. buildGradientTable hands the colours to a TableBuilder, which keeps them as
 * stops, and then chooses by type and variant which ramps over these stops fill the table.
 * LineGradient and OctantGradient don't use the table: they turn a position into a distance, both
 * in 1/16 pixels.
 */
#include "engine/paint/raster/gradients.h"

#include <array>
#include <iterator>

#include "engine/paint/gradient_rings.h"

namespace kx {

namespace {

using Channels = std::array<float, 4>;  // red, green, blue, opacity

Channels ChannelsOf(uint32_t color, float opacity) {
    return {float(RedOf(color)), float(GreenOf(color)), float(BlueOf(color)), opacity};
}

float Towards(float from, float to) { return from < to ? from + 1 : from > to ? from - 1 : from; }

Channels Mix(const Channels& from, const Channels& to, float share) {
    Channels mixed;
    for (size_t i = 0; i < mixed.size(); ++i) mixed[i] = from[i] + (to[i] - from[i]) * share;
    return mixed;
}

// Places are shares of the way from the gradient's first colour to its last.
class TableBuilder {
public:
    TableBuilder(const Gradient& gradient, uint8_t alpha) {
        if (gradient.stops.empty()) {
            addTwoColors(gradient, alpha);
            return;
        }
        float reached = 0;  // a stop that lies before its predecessor moves there
        for (const ColorStop& stop : gradient.stops) {
            // Keeps the positions in ascending order, which the binary search in colorAt needs:
            // 0.5 followed by 0.3 gives 0.5 twice.
            reached = std::max(reached, static_cast<float>(stop.position));
            m_stops.push_back({reached, ChannelsOf(stop.color, stop.opacity * alpha / 255.0f)});
        }
        // The first and last colours don't tell how many lie between several stops, so only this
        // fixed limit and the extent count.
        mostColors = kManyColors;
    }

    // From one place almost to the other, with no more steps than can be told apart.
    void ramp(float from, float to, int extent) {
        const int count = std::min(mostColors, std::abs(extent));
        for (int i = 0; i < count; ++i) {
            // The share stays below 1, so `to` itself isn't reached: 100 steps from 0 to 1 end at
            // 0.99. A ramp back can therefore follow without doubling the colour at the turn.
            const Channels color = colorAt(from + (to - from) * float(i) / float(count));
            table.push_back({Byte(color[0]), Byte(color[1]), Byte(color[2]), Byte(color[3])});
        }
    }
    void rampAndBack(float from, float to, int extent) {
        // An extent of 1 can't be halved and gets a single ramp.
        if (extent / 2 == 0) return ramp(from, to, extent);
        ramp(from, to, extent / 2);
        ramp(to, from, extent / 2);
    }
    // What the edges from left to right show of a ramp there and back over the span.
    void pieceOfSpan(const GradientSpan& span, int left, int right) {
        int half = (span.right - span.left) / 2;
        int middle = span.left + half;
        if (half == 0) return rampAndBack(0, 1, right - left);
        auto placeAt = [&](int x) {
            return 1 - std::min(1.0f, static_cast<float>(std::abs(x - middle)) / static_cast<float>(half));
        };
        // The middle of the span is at place 1. For a span from 0 to 100 and edges at 25 and 75,
        // the ramps go from 0.5 to 1 and back to 0.5, 25 pixels each. If the middle is outside the
        // edges, one of the ramps has no extent and adds nothing.
        int turn = std::clamp(middle, left, right);
        ramp(placeAt(left), placeAt(turn), turn - left);
        ramp(placeAt(turn), placeAt(right), right - turn);
    }

    int mostColors = 1;  // that can be told apart
    std::vector<Rgba> table;

private:
    struct Stop {
        float position;
        Channels color;
    };

    static constexpr int kManyColors = 4096;

    static uint8_t Byte(float channel) { return static_cast<uint8_t>(std::clamp(channel, 0.0f, 255.0f)); }

    void addTwoColors(const Gradient& gradient, uint8_t alpha) {
        const Channels given1 = ChannelsOf(gradient.color1, alpha),
                       given2 = ChannelsOf(gradient.color2, alpha);
        Channels first, last;
        float difference = 0;
        for (size_t i = 0; i < first.size(); ++i) {
            // Both ends move inwards by one level: 0 and 255 become 1 and 254, which allows 253
            // colours. If the two colours are equal, the table gets one.
            first[i] = Towards(given1[i], given2[i]);
            last[i] = Towards(given2[i], given1[i]);
            difference = std::max(difference, std::abs(first[i] - last[i]));
        }
        m_stops = {{0, first}, {1, last}};
        mostColors = std::max(1, static_cast<int>(difference));
    }

    Channels colorAt(float place) const {
        // Finds the first stop beyond the place. Of several stops at one position the last counts,
        // and the two positions subtracted below always differ.
        const auto next = std::ranges::upper_bound(m_stops, place, {}, &Stop::position);
        if (next == m_stops.begin()) return next->color;
        const Stop& before = *std::prev(next);
        if (next == m_stops.end()) return before.color;
        return Mix(before.color, next->color, (place - before.position) / (next->position - before.position));
    }

    std::vector<Stop> m_stops;
};

}  // namespace

std::vector<Rgba> buildGradientTable(Gradient& gradient, uint8_t alpha, const VxRect& box) {
    TableBuilder builder(gradient, alpha);
    const int width = box.right - box.left, height = box.bottom - box.top;
    const bool isMirrored = gradient.variant > 2;
    // Variant 1 goes from the first colour to the last and 2 the other way; 3 and 4 do the same
    // and return.
    const bool isBackwards = gradient.variant % 2 == 0;
    const float from = isBackwards ? 1 : 0, to = 1 - from;
    auto addRamps = [&](int extent) {
        if (isMirrored)
            builder.rampAndBack(from, to, extent);
        else
            builder.ramp(from, to, extent);
    };

    switch (gradient.type) {
        case GradientType::down:
        case GradientType::across:
        case GradientType::diagonalDown:
        case GradientType::diagonalUp:
            if (gradient.variant < 1 || gradient.variant > 4) break;
            if (gradient.type == GradientType::down) {
                addRamps(height);
            } else if (gradient.type != GradientType::across) {
                int colors = std::min(builder.mostColors, ToInt(std::hypot(width, height)));
                // An even extent gives both halves of a mirrored gradient the same length: 253
                // becomes 252, so 126 each.
                addRamps(std::max(1, colors / 2) * 2);
            } else if (gradient.variant == 3 && gradient.span) {
                // Stored in the caller's gradient, so that a later call with another box shows its
                // piece of the same span.
                if (gradient.span->left >= gradient.span->right) gradient.span = {box.left, box.right};
                builder.pieceOfSpan(*gradient.span, box.left, box.right);
            } else {
                addRamps(width);
            }
            break;
        case GradientType::corner:
            builder.ramp(0, 1, std::min(width, height));
            break;
        case GradientType::centre:
        case GradientType::focus:
            if (gradient.variant == 1 || RingCentreOf(gradient.variant))
                builder.ramp(0, 1, std::min(width, height));
            else
                builder.ramp(1, 0, std::min(width, height));
            break;
    }
    return std::move(builder.table);
}

LineGradient::LineGradient(double x1, double y1, double x2, double y2)
    : m_startX(ToInt(std::min(x1, x2) * 16)),
      m_startY(ToInt(y1 * 16)),
      m_end(ToInt(x1 * 16)),
      m_isMirrored(x2 < x1),
      m_slope((y2 - y1) / std::abs(x2 - x1)) {
    // A box without width or height ends up with slope 0, for which calculate returns 0
    // everywhere.
    if (!std::isfinite(m_slope)) m_slope = 0;
}

int LineGradient::calculate(int x, int y, int) const {
    if (m_slope == 0) return 0;
    // Where the line through the pixel that has all its colour crosses the diagonal.
    double along = (m_isMirrored ? double(m_end) - x : double(x) - m_startX);
    // That line has the opposite slope, so equal colours run parallel to the other diagonal. With
    // slope 1, a position 16 to the right of the start and level with it has foot 8 and rise 8,
    // which makes a distance of about 11.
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
    // The signs make both distances grow from the corner into the box, whichever corner it is.
    int alongX = (x - m_startX) * m_signX, alongY = (y - m_startY) * m_signY;
    // In a box of 200 by 100 the ratio is 2 and x counts half, so both opposite sides are reached
    // at 100. Taking the larger distance gives the right angle.
    return m_isSteep ? std::max(ToInt(alongY / m_ratio), alongX) : std::max(ToInt(alongX / m_ratio), alongY);
}

}  // namespace kx

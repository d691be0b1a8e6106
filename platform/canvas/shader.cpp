/*
 * Computes the colours of pixels for areas that are filled with pictures or gradients. A shader
 * keeps the description; its prepare inverts the drawing matrix and returns a row reader, which
 * maps the centre of a pixel back into the picture or the gradient and looks up a premultiplied
 * colour there. Pictures are reduced beforehand to the size in which they appear. Gradients take
 * their colours from a table that is computed once and shared between the shader and its readers.
 */
#include "platform/canvas/shader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/resample.h"

namespace kx {

namespace {

// Adding 127 before the division rounds to the nearest value: 1 * 127 gives 0, and 1 * 128 gives
// 1.
constexpr uint8_t Multiply(uint32_t a, uint32_t b) { return static_cast<uint8_t>((a * b + 127) / 255); }

// The remainder has the sign of `index` in C++, so a negative one is moved up: with a size of 4,
// -1 becomes 3 when repeating, and 0 when clamped.
int32_t Wrapped(int32_t index, int32_t size, TileMode mode) {
    if (mode == TileMode::clamp) return std::clamp(index, 0, size - 1);
    int32_t rest = index % size;
    return rest < 0 ? rest + size : rest;
}

// ---- Pictures

// The picture as 32-bit pixels of the size in which it will appear, when that is smaller.
PixelBlockPtr ShownPixels(const BitmapPattern& pattern, PixelSize size) {
    const int32_t width = pattern.part.right - pattern.part.left,
                  height = pattern.part.bottom - pattern.part.top;
    PixelBlockPtr shown = DibCreateEngine(size.width, size.height, 32, DeepPixels::kept);
    if (!shown) return nullptr;
    Resampler rows(*pattern.bitmap, nullptr, MaskUse::multiplied, pattern.part,
                   BuildBoxWeights(width, size.width, 0, size.width),
                   BuildBoxWeights(height, size.height, 0, size.height), 0, size.width);
    const CanvasColor color = CanvasColor::fromWord(pattern.color);
    for (int32_t y = 0; y < size.height; ++y) {
        const ChannelRow& row = rows.row(y);
        uint8_t* out = shown->row(y);
        for (int32_t x = 0; x < size.width; ++x, out += 4) {
            // For a mask, channel 0 is the share of the pattern's colour. Otherwise the channels
            // go unchanged into a premultiplied colour, so the resampler has to deliver them
            // multiplied. The fourth channel is read only if there is one.
            CanvasColor pixel = pattern.bitmap->isMask
                                    ? color.faded(row[0][x])
                                    : CanvasColor{row[0][x], row[1][x], row[2][x],
                                                  rows.hasOpacity() ? row[3][x] : uint8_t{255}};
            // BitmapRow::pixel reads the bytes in this same order; the two must change together.
            out[0] = pixel.red;
            out[1] = pixel.green;
            out[2] = pixel.blue;
            out[3] = pixel.opacity;
        }
    }
    return shown;
}

// Expects 32-bit pixels as ShownPixels writes them, and a matrix that leads from the canvas to
// these, perhaps reduced, pixels.
class BitmapRow : public ColorRow {
public:
    BitmapRow(PixelBlockPtr pixels, const CanvasMatrix& toPicture, TileMode mode, bool filter)
        : m_pixels(std::move(pixels)), m_toPicture(toPicture), m_mode(mode), m_filter(filter) {}

    void read(int32_t x, int32_t y, std::span<CanvasColor> colors) const override {
        for (CanvasColor& color : colors) {
            // Half a pixel is added because the colour is wanted for the middle of the pixel, not
            // for its corner.
            CanvasPoint place = m_toPicture.map({x++ + 0.5, y + 0.5});
            // Colours belong to the centres of picture pixels, so blending starts half a pixel
            // earlier: a place of 2.5 becomes 2.0 and yields pixel 2 unmixed.
            color = m_filter ? between(place.x - 0.5, place.y - 0.5)
                             : pixel(ToInt(std::floor(place.x)), ToInt(std::floor(place.y)));
        }
    }

private:
    CanvasColor pixel(int32_t x, int32_t y) const {
        const uint8_t* p =
            m_pixels->row(Wrapped(y, m_pixels->height, m_mode)) + Wrapped(x, m_pixels->width, m_mode) * 4;
        return {p[0], p[1], p[2], p[3]};
    }

    CanvasColor between(double x, double y) const {
        // Rounding down, not towards zero, keeps the shares positive left of the picture: -0.25
        // lies between the columns -1 and 0, with a share of 192 / 256 for column 0.
        const double left = std::floor(x), top = std::floor(y);
        const int32_t column = ToInt(left), row = ToInt(top);
        const auto right = static_cast<uint32_t>((x - left) * 256),
                   below = static_cast<uint32_t>((y - top) * 256);
        const CanvasColor a = pixel(column, row), b = pixel(column + 1, row);
        const CanvasColor c = pixel(column, row + 1), d = pixel(column + 1, row + 1);
        auto mix = [&](uint8_t CanvasColor::*channel) {
            // The weights of a direction add up to 256, so the sum is 65536 times the colour, and
            // the shift by 16 takes that out again. Adding 1 << 15 rounds. The largest sum, 255 *
            // 65536 + 32768, fits into 32 bits. Between 0 and 200, with `right` 64 and `below` 0,
            // the result is 50.
            uint32_t upper = a.*channel * (256 - right) + b.*channel * right;
            uint32_t lower = c.*channel * (256 - right) + d.*channel * right;
            return static_cast<uint8_t>((upper * (256 - below) + lower * below + (1u << 15)) >> 16);
        };
        return {mix(&CanvasColor::red), mix(&CanvasColor::green), mix(&CanvasColor::blue),
                mix(&CanvasColor::opacity)};
    }

    PixelBlockPtr m_pixels;
    CanvasMatrix m_toPicture;
    TileMode m_mode;
    bool m_filter;
};

class BitmapShader : public Shader {
public:
    explicit BitmapShader(const BitmapPattern& pattern) : m_pattern(pattern) {}

    std::unique_ptr<ColorRow> prepare(const CanvasMatrix& matrix) const override {
        CanvasMatrix placed = matrix;
        // The pattern's matrix applies to the picture first, the drawing matrix after it. The
        // origin is the top left corner of `part`, not that of the bitmap.
        placed.preConcat(m_pattern.matrix);
        const int32_t width = m_pattern.part.right - m_pattern.part.left;
        const int32_t height = m_pattern.part.bottom - m_pattern.part.top;
        PixelSize shown{width, height};
        // Without filtering the picture keeps its size, and single pixels are picked from it.
        if (m_pattern.filter) {
            const CanvasPoint scale = placed.scale();
            // A picture is never prepared larger than it is; enlarging is left to the blending in
            // BitmapRow. Rounding up and the lower limit of 1 keep at least one pixel, however
            // small the scale.
            shown.width = std::clamp(ToInt(std::ceil(width * scale.x)), 1, width);
            shown.height = std::clamp(ToInt(std::ceil(height * scale.y)), 1, height);
        }
        // Makes up for the reduction: if 1000 columns were reduced to 250, one column of the
        // reduced picture has to cover 4 units.
        placed.preConcat({double(width) / shown.width, 0, 0, 0, double(height) / shown.height, 0});

        // Tested before the pixels are made, so that a singular matrix costs no resampling.
        const std::optional<CanvasMatrix> toPicture = placed.inverse();
        if (!toPicture) return nullptr;
        PixelBlockPtr pixels = ShownPixels(m_pattern, shown);
        if (!pixels) return nullptr;
        return std::make_unique<BitmapRow>(std::move(pixels), *toPicture, m_pattern.mode, m_pattern.filter);
    }

private:
    BitmapPattern m_pattern;
};

// ---- Gradients

class GradientColors {
public:
    // Expects the stops in ascending order, as `next` only moves forward. It ends at the first
    // stop behind `place`. Of several stops with the same offset the last one counts from there
    // on, which gives a hard edge.
    GradientColors(std::span<const GradientStop> stops, TileMode mode) : m_mode(mode) {
        size_t next = 0;
        for (int32_t i = 0; i < kSteps; ++i) {
            // Dividing by kSteps - 1 puts the first entry exactly at 0 and the last one at 1.
            const double place = double(i) / (kSteps - 1);
            while (next < stops.size() && stops[next].offset <= place) ++next;
            m_colors[i] = colorBefore(stops, next, place);
        }
    }

    CanvasColor at(double place) const {
        // Leaves the fraction, also for negative places: 1.25 becomes 0.25, and -0.25 becomes
        // 0.75. In the table, 0.25 is then entry 256.
        if (m_mode == TileMode::repeat) place -= std::floor(place);
        return m_colors[ToInt(std::clamp(place, 0.0, 1.0) * (kSteps - 1) + 0.5)];
    }

private:
    static constexpr int32_t kSteps = 1024;

    static CanvasColor colorBefore(std::span<const GradientStop> stops, size_t next, double place) {
        if (stops.empty()) return {};
        if (next == 0) return CanvasColor::fromWord(stops.front().color);
        if (next == stops.size()) return CanvasColor::fromWord(stops.back().color);
        const GradientStop &a = stops[next - 1], &b = stops[next];
        // Cannot divide by zero: the constructor stops at an offset greater than `place`, while
        // that of `a` is not greater.
        const double share = (place - a.offset) / (b.offset - a.offset);
        uint32_t mixed = 0;
        // Mixes the four bytes before they are multiplied by the opacity; fromWord does that at
        // the end. Halfway from 0 to 255 is 127.5, which is rounded to 128.
        for (int32_t shift = 0; shift < 32; shift += 8) {
            double from = a.color >> shift & 0xFF, to = b.color >> shift & 0xFF;
            mixed |= static_cast<uint32_t>(from + (to - from) * share + 0.5) << shift;
        }
        return CanvasColor::fromWord(mixed);
    }

    TileMode m_mode;
    std::array<CanvasColor, kSteps> m_colors;
};

// `GradientPlace` tells how far along the gradient a point lies, if it has a colour at all. It is asked for
// each pixel.
template <typename GradientPlace>
class GradientShader : public Shader {
public:
    GradientShader(std::span<const GradientStop> stops, TileMode mode, GradientPlace place)
        : m_colors(std::make_shared<GradientColors>(stops, mode)), m_place(std::move(place)) {}

    std::unique_ptr<ColorRow> prepare(const CanvasMatrix& matrix) const override {
        const std::optional<CanvasMatrix> toGradient = matrix.inverse();
        if (!toGradient) return nullptr;
        return std::make_unique<Row>(m_colors, m_place, *toGradient);
    }

private:
    // Holds a share of the table and its own copy of `place`, so a reader stays usable after its
    // shader is gone.
    struct Row : ColorRow {
        std::shared_ptr<const GradientColors> colors;
        GradientPlace place;
        CanvasMatrix toGradient;

        Row(std::shared_ptr<const GradientColors> c, GradientPlace p, const CanvasMatrix& m)
            : colors(std::move(c)), place(std::move(p)), toGradient(m) {}
        void read(int32_t x, int32_t y, std::span<CanvasColor> out) const override {
            for (CanvasColor& color : out) {
                std::optional<double> t = place(toGradient.map({x++ + 0.5, y + 0.5}));
                // A point without a place on the gradient stays transparent.
                color = t ? colors->at(*t) : CanvasColor{};
            }
        }
    };

    std::shared_ptr<const GradientColors> m_colors;
    GradientPlace m_place;
};

// Lets the compiler deduce the type of the lambda, which has no name that could be written out.
template <typename GradientPlace>
std::shared_ptr<Shader> MakeGradient(std::span<const GradientStop> stops, TileMode mode,
                                     GradientPlace place) {
    return std::make_shared<GradientShader<GradientPlace>>(stops, mode, std::move(place));
}

}  // namespace

// Splits opacity, red, green and blue from the highest byte down: 0x80FF0000 becomes red 128 with
// opacity 128.
CanvasColor CanvasColor::fromWord(uint32_t argb) {
    const uint32_t opacity = argb >> 24;
    return {Multiply(argb >> 16 & 0xFF, opacity), Multiply(argb >> 8 & 0xFF, opacity),
            Multiply(argb & 0xFF, opacity), static_cast<uint8_t>(opacity)};
}

std::shared_ptr<Shader> MakeBitmapShader(const BitmapPattern& pattern) {
    return std::make_shared<BitmapShader>(pattern);
}

std::shared_ptr<Shader> MakeLinearGradient(CanvasPoint from, CanvasPoint to,
                                           std::span<const GradientStop> stops, TileMode mode,
                                           GradientEnds ends) {
    // `length` is the square of the distance, which is what the projection below has to be divided
    // by. From (0, 0) to (10, 0), the point (5, 7) gives 50 / 100 = 0.5.
    const double dx = to.x - from.x, dy = to.y - from.y, length = dx * dx + dy * dy;
    return MakeGradient(stops, mode, [=](CanvasPoint p) -> std::optional<double> {
        // Without a direction, the whole plane lies at place 1, whatever `ends` says.
        if (length == 0) return 1;
        const double t = ((p.x - from.x) * dx + (p.y - from.y) * dy) / length;
        return ends.reach(t) ? std::optional(t) : std::nullopt;
    });
}

std::shared_ptr<Shader> MakeRadialGradient(CanvasPoint from, double fromRadius, CanvasPoint to,
                                           double toRadius, std::span<const GradientStop> stops,
                                           TileMode mode, GradientEnds ends) {
    // A point belongs to the circles between the two that pass through it; the one nearest to the end counts.
    const double dx = to.x - from.x, dy = to.y - from.y, dr = toRadius - fromRadius;
    // The circle at place t has its centre at from + t * (dx, dy) and the radius fromRadius + t *
    // dr. That the point lies on it means a * t * t - 2 * b * t + c = 0.
    const double a = dx * dx + dy * dy - dr * dr;
    return MakeGradient(stops, mode, [=](CanvasPoint p) -> std::optional<double> {
        const double px = p.x - from.x, py = p.y - from.y;
        const double b = px * dx + py * dy + fromRadius * dr;
        const double c = px * px + py * py - fromRadius * fromRadius;
        // A solution may belong to a negative radius, which is no circle.
        auto usable = [&](double t) { return fromRadius + t * dr >= 0 && ends.reach(t); };
        // The equation is linear when the centres are as far apart as the radii differ. For two
        // equal circles `b` is 0 as well, and there is no colour.
        if (a == 0) {
            if (b == 0 || !usable(c / (2 * b))) return {};
            return c / (2 * b);
        }
        const double root = b * b - a * c;
        // No circle passes through this point.
        if (root < 0) return {};
        // With a negative `a`, `one` is the smaller solution, hence max and min below. For radii
        // of 0 and 10 around the same centre and a point at distance 5, a = -100, b = 0 and c =
        // 25; the solutions are -0.5 and 0.5, and 0.5 is taken.
        const double one = (b + std::sqrt(root)) / a, other = (b - std::sqrt(root)) / a;
        if (usable(std::max(one, other))) return std::max(one, other);
        if (usable(std::min(one, other))) return std::min(one, other);
        return {};
    });
}

}  // namespace kx

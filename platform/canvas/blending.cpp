/*
 * Mixes runs of colours into rows of 32-bit or RGB 565 pixels. BlendColors sends pixels through
 * Mixed, which picks the cheapest route for the mode: Over, integer sums in SimplyBlended, floats
 * in Blended, or AGG's table of compositing operations. CanvasColor is premultiplied along all
 * these routes; only the Rgb values inside Blended are not. PaintColor and FillColor are shortcuts
 * that skip the choice of a mode.
 */
#include "platform/canvas/blending.h"

#include <agg_pixfmt_rgba.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "engine/image/bitmap/pixel_blend.h"

namespace kx {

namespace {

// ---- The blend functions of ISO 32000-1 11.3.5, on colours from 0 to 1 that are not premultiplied

using Rgb = std::array<float, 3>;

// The upper colour picks the branch: over a backdrop of 0.8, a colour of 0.25 darkens to 0.4 and
// one of 0.75 lightens to 0.9.
float HardLight(float under, float over) {
    return over <= 0.5f ? 2 * under * over : 1 - 2 * (1 - under) * (1 - over);
}

// A colour of 0.5 is neutral: both terms vanish there and the backdrop stays as it is.
float SoftLight(float under, float over) {
    if (over <= 0.5f) return under - (1 - 2 * over) * under * (1 - under);
    const float lighter = under <= 0.25f ? ((16 * under - 12) * under + 4) * under : std::sqrt(under);
    return under + (2 * over - 1) * (lighter - under);
}

float BlendChannel(float under, float over, BlendMode mode) {
    switch (mode) {
        case BlendMode::overlay:
            // Overlay is hard light with the roles swapped, so the backdrop picks the branch.
            return HardLight(over, under);
        case BlendMode::colorDodge:
            // The order of the tests decides the corner case: a black backdrop stays black even
            // under a colour of 1. The second test keeps the divisor above 0.
            return under == 0 ? 0 : over >= 1 ? 1 : std::min(1.0f, under / (1 - over));
        case BlendMode::colorBurn:
            // The mirror image: a white backdrop stays white even under black, and the division is
            // reached only with a nonzero colour.
            return under >= 1 ? 1 : over == 0 ? 0 : 1 - std::min(1.0f, (1 - under) / over);
        case BlendMode::hardLight:
            return HardLight(under, over);
        default:
            return SoftLight(under, over);
    }
}

// The weights add up to 1, so adding the same amount to all channels raises the luminosity by
// exactly that amount.
float Luminosity(const Rgb& c) { return 0.3f * c[0] + 0.59f * c[1] + 0.11f * c[2]; }
float Saturation(const Rgb& c) { return std::ranges::max(c) - std::ranges::min(c); }

// Shifts the colour to the luminosity, then pulls the channels towards it until they fit into 0 to
// 1. Pure red at 0.59 becomes (1.29, 0.29, 0.29) and then, squeezed by 0.41 / 0.70, about (1,
// 0.41, 0.41), which still has a luminosity of 0.59.
Rgb WithLuminosity(Rgb c, float luminosity) {
    const float shift = luminosity - Luminosity(c);
    for (float& value : c) value += shift;
    const auto [lowest, highest] = std::ranges::minmax(c);
    float squeeze = 1;
    // The channels differ by at most 1, so they can stick out at one end but not at both, and one
    // factor is enough.
    if (lowest < 0 && lowest < luminosity) squeeze = luminosity / (luminosity - lowest);
    if (highest > 1 && highest > luminosity) squeeze = (1 - luminosity) / (highest - luminosity);
    for (float& value : c) value = luminosity + (value - luminosity) * squeeze;
    return c;
}

// Stretches the channels so that the lowest is 0 and the highest is the saturation: (0.2, 0.4,
// 0.6) at 0.8 gives (0, 0.4, 0.8). A grey has no hue to stretch and becomes black.
Rgb WithSaturation(Rgb c, float saturation) {
    const auto [lowest, highest] = std::ranges::minmax(c);
    for (float& value : c) value = highest > lowest ? (value - lowest) * saturation / (highest - lowest) : 0;
    return c;
}

Rgb Blend(const Rgb& under, const Rgb& over, BlendMode mode) {
    switch (mode) {
        case BlendMode::hue:
            // The luminosity has to be set last, because WithSaturation changes it.
            return WithLuminosity(WithSaturation(over, Saturation(under)), Luminosity(under));
        case BlendMode::saturation:
            return WithLuminosity(WithSaturation(under, Saturation(over)), Luminosity(under));
        case BlendMode::color:
            return WithLuminosity(over, Luminosity(under));
        case BlendMode::luminosity:
            return WithLuminosity(under, Luminosity(over));
        default:
            return {BlendChannel(under[0], over[0], mode), BlendChannel(under[1], over[1], mode),
                    BlendChannel(under[2], over[2], mode)};
    }
}

Rgb Straight(CanvasColor c) {
    // A fully transparent colour becomes black instead of dividing by 0.
    const float scale = c.opacity == 0 ? 0 : 1.0f / c.opacity;
    return {std::min(c.red * scale, 1.0f), std::min(c.green * scale, 1.0f), std::min(c.blue * scale, 1.0f)};
}

// ---- One pixel

CanvasColor Over(CanvasColor under, CanvasColor over) {
    if (over.opacity == 255) return over;
    const CanvasColor rest = under.faded(255 - over.opacity);
    // The two parts are rounded separately and can exceed 255 together, which would wrap around in
    // a byte.
    const auto sum = [](int32_t a, int32_t b) { return static_cast<uint8_t>(std::min(a + b, 255)); };
    return {sum(over.red, rest.red), sum(over.green, rest.green), sum(over.blue, rest.blue),
            sum(over.opacity, rest.opacity)};
}

// ISO 32000-1 11.3.6: the blend function counts as far as there is a backdrop.
CanvasColor Blended(CanvasColor under, CanvasColor color, uint8_t cover, BlendMode mode) {
    const Rgb over = Straight(color), mixed = Blend(Straight(under), over, mode);
    const float backdrop = under.opacity / 255.0f;
    const auto channel = [&](size_t i) {
        // Moves from the plain colour to the blended one by the opacity of the backdrop: 0.2 and
        // 0.6 over a half-opaque backdrop give 0.4.
        const float value = std::clamp(over[i] + (mixed[i] - over[i]) * backdrop, 0.0f, 1.0f);
        return static_cast<uint8_t>(value * color.opacity + 0.5f);
    };
    // The coverage fades the finished result, so the blend function sees the full colour at the
    // edge of a shape too.
    return Over(under, CanvasColor{channel(0), channel(1), channel(2), color.opacity}.faded(cover));
}

// The modes whose function needs no division on premultiplied colours, which makes them many times faster.
bool IsSimple(BlendMode mode) {
    using enum BlendMode;
    return mode == multiply || mode == screen || mode == darken || mode == lighten || mode == difference ||
           mode == exclusion;
}

// The levels are weighted with the opacity of the other colour.
int32_t BlendSimply(int32_t under, int32_t over, int32_t product, BlendMode mode) {
    switch (mode) {
        case BlendMode::multiply:
            return product;
        case BlendMode::screen:
            return under + over - product;
        case BlendMode::darken:
            return std::min(under, over);
        case BlendMode::lighten:
            return std::max(under, over);
        case BlendMode::difference:
            return std::abs(under - over);
        default:
            return under + over - 2 * product;
    }
}

// The same sum as that of Blended and Over.
CanvasColor SimplyBlended(CanvasColor under, CanvasColor over, BlendMode mode) {
    // Adds the backdrop where the colour is absent, the colour where the backdrop is absent, and
    // the blend where both are present, in units of 1/255 of a level. Multiplying opaque 200 by
    // opaque 100 gives 20000, which rounds to 78.
    const auto channel = [&](int32_t below, int32_t above) {
        const int32_t both = BlendSimply(below * over.opacity, above * under.opacity, below * above, mode);
        const int32_t sum = below * (255 - over.opacity) + above * (255 - under.opacity) + both;
        return static_cast<uint8_t>(std::min((sum + 127) / 255, 255));
    };
    // The opacities unite: 128 and 128 give 256 - 64 = 192.
    return {channel(under.red, over.red), channel(under.green, over.green), channel(under.blue, over.blue),
            static_cast<uint8_t>(under.opacity + over.opacity - (under.opacity * over.opacity + 127) / 255)};
}

CanvasColor Mixed(CanvasColor under, CanvasColor color, uint8_t cover, BlendMode mode) {
    if (mode == BlendMode::sourceOver) return Over(under, color.faded(cover));
    if (IsSimple(mode)) return SimplyBlended(under, color.faded(cover), mode);
    // The simple modes are gone by now, so this takes the remaining ones from multiply on. The
    // modes before multiply index AGG's table by their value, so their order must match AGG's.
    if (mode >= BlendMode::multiply) return Blended(under, color, cover, mode);
    const auto& operations = agg::comp_op_table_rgba<agg::rgba8, agg::order_rgba>::g_comp_op_func;
    uint8_t pixel[4] = {under.red, under.green, under.blue, under.opacity};
    operations[static_cast<int>(mode)](pixel, color.red, color.green, color.blue, color.opacity, cover);
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

CanvasColor* Row32(PixelBlock& target, int32_t x, int32_t y) {
    return reinterpret_cast<CanvasColor*>(target.row(y)) + x;
}

}  // namespace

void BlendColors(PixelBlock& target, int32_t x, int32_t y, const CanvasColor* colors,
                 std::span<const uint8_t> covers, BlendMode mode) {
    // Pixels without coverage are skipped, so that modes which would alter the backdrop leave them
    // alone.
    if (target.bitCount == 32) {
        CanvasColor* pixels = Row32(target, x, y);
        for (size_t i = 0; i < covers.size(); ++i)
            if (covers[i] != 0) pixels[i] = Mixed(pixels[i], colors[i], covers[i], mode);
        return;
    }
    uint16_t* pixels = target.row16(y) + x;
    for (size_t i = 0; i < covers.size(); ++i) {
        if (mode == BlendMode::sourceOver) {
            const CanvasColor c = colors[i].faded(covers[i]);
            pixels[i] = DrawPixel32(pixels[i], c.red, c.green, c.blue, c.opacity);
        } else if (covers[i] != 0) {
            // A 16-bit pixel has no opacity: it counts as opaque, and the opacity of the result is
            // dropped.
            const PaletteColor under = FullRgb565ToBgr(pixels[i]);
            const CanvasColor c =
                Mixed({under.red, under.green, under.blue, 255}, colors[i], covers[i], mode);
            pixels[i] = NearestRgb565(c.red, c.green, c.blue);
        }
    }
}

void DitherToRgb565(std::span<CanvasColor> colors, int32_t x, int32_t y) {
    constexpr int32_t kPattern[4][4] = {{0, 4, 1, 5}, {6, 2, 7, 3}, {1, 5, 0, 4}, {7, 3, 6, 2}};
    for (CanvasColor& color : colors) {
        // The pattern hangs on the position in the target, so runs dithered separately fit
        // together. The column advances before the test below, because skipped pixels occupy one
        // too.
        const int32_t noise = kPattern[y & 3][x++ & 3];
        if (color.opacity != 255) continue;
        const auto channel = [noise](int32_t value, int bits) {
            // Taking off value >> bits first leaves room for the noise, so 255 ends at level 31
            // and not at 32. A value of 100 in 5 bits gives 97 plus 0 to 7, which is level 12 or
            // 13.
            const int32_t level = (value - (value >> bits) + (noise >> (bits - 5))) >> (8 - bits);
            // The upper bits are repeated below, so the highest level becomes 255 again.
            return static_cast<uint8_t>(level << (8 - bits) | level >> (2 * bits - 8));
        };
        color = {channel(color.red, 5), channel(color.green, 6), channel(color.blue, 5), 255};
    }
}

void PaintColor(PixelBlock& target, int32_t x, int32_t y, CanvasColor color,
                std::span<const uint8_t> covers) {
    if (target.bitCount == 32) {
        CanvasColor* pixels = Row32(target, x, y);
        for (size_t i = 0; i < covers.size(); ++i)
            if (covers[i] != 0) pixels[i] = Over(pixels[i], color.faded(covers[i]));
        return;
    }
    uint16_t* pixels = target.row16(y) + x;
    for (size_t i = 0; i < covers.size(); ++i) {
        if (covers[i] == 0) continue;
        const CanvasColor c = color.faded(covers[i]);
        pixels[i] = DrawPixel32(pixels[i], c.red, c.green, c.blue, c.opacity);
    }
}

void FillColor(PixelBlock& target, int32_t x, int32_t y, int32_t length, CanvasColor color) {
    if (target.bitCount == 32)
        std::fill_n(Row32(target, x, y), length, color);
    else
        std::fill_n(target.row16(y) + x, length, NearestRgb565(color.red, color.green, color.blue));
}

}  // namespace kx

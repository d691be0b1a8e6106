/*
 * Translates the state that the PDF core keeps while it interprets a page into the matrices,
 * paths, stroke styles and colours of display items. The functions keep no state of their own;
 * they read the current values at the time of the call. Colours are packed with opacity in the top
 * byte, then red, green and blue.
 */
#include "engine/pdf4/record/graphics_state.h"

#include <GfxState.h>
#include "engine/image/bitmap/pixel_color.h"

#include <algorithm>
#include <cmath>

namespace kx::pdf {

namespace {

uint32_t WithOpacity(uint32_t colour, double opacity) {
    // The top byte is replaced, not multiplied: 0xFF336699 with opacity 0 becomes 0x00336699.
    return uint32_t{ChannelOf(opacity)} << 24 | (colour & ~kOpaque);
}

uint32_t PaintColour(const GfxColorSpace& space, const GfxColor& colour, double opacity) {
    return space.isNonMarking() ? 0 : WithOpacity(OpaqueColourOf(space, colour), opacity);
}

}  // namespace

// A PDF lists its matrix by columns, CanvasMatrix takes it by rows. The numbers 2 0 0 3 10 20
// become {2, 0, 10, 0, 3, 20}, which maps (1, 1) to (12, 23).
CanvasMatrix ToCanvasMatrix(const double* m) { return {m[0], m[2], m[4], m[1], m[3], m[5]}; }
CanvasMatrix CtmOf(const GfxState& state) { return ToCanvasMatrix(state.getCTM()); }

CanvasPath PathOf(const GfxState& state, CanvasPath::FillRule rule) {
    const GfxPath& source = *state.getPath();
    size_t points = 0;
    // Counted first so that the path reserves its memory once. Skipped subpaths are included,
    // which makes this an upper limit.
    for (int i = 0; i < source.getNumSubpaths(); ++i) points += source.getSubpath(i)->getNumPoints();
    CanvasPath path;
    path.setFillRule(rule);
    path.reserve(points);
    for (int i = 0; i < source.getNumSubpaths(); ++i) {
        const GfxSubpath& part = *source.getSubpath(i);
        // A single point has no segment to draw.
        if (part.getNumPoints() < 2) continue;
        path.moveTo(part.getX(0), part.getY(0));
        for (int k = 1; k < part.getNumPoints(); ++k) {
            if (part.getCurve(k)) {
                path.cubicTo(part.getX(k), part.getY(k), part.getX(k + 1), part.getY(k + 1), part.getX(k + 2),
                             part.getY(k + 2));
                // A curve takes three points: two controls and its end. With one starting at point
                // 1, the loop goes on at point 4; without the skip, a control point would be read
                // as the start of another segment.
                k += 2;
            } else {
                path.lineTo(part.getX(k), part.getY(k));
            }
        }
        if (part.isClosed()) path.close();
    }
    return path;
}

StrokeStyle StrokeStyleOf(GfxState& state) {
    // In the order of their numbers in a PDF.
    constexpr CanvasPaint::Cap kCaps[] = {CanvasPaint::Cap::butt, CanvasPaint::Cap::round,
                                          CanvasPaint::Cap::square};
    constexpr CanvasPaint::Join kJoins[] = {CanvasPaint::Join::miter, CanvasPaint::Join::round,
                                            CanvasPaint::Join::bevel};
    // One of no length is a dot, which has a direction only with some length.
    constexpr double kShortestDash = 0.01;

    // A negative number becomes a huge one when cast, so the single comparison below also catches
    // it. Unknown caps become square and unknown joins miter.
    const auto cap = static_cast<size_t>(state.getLineCap()), join = static_cast<size_t>(state.getLineJoin());
    StrokeStyle style{.width = std::fabs(state.getLineWidth()),
                      .miterLimit = std::clamp(state.getMiterLimit(), 1.0, 100.0),
                      .cap = cap < std::size(kCaps) ? kCaps[cap] : CanvasPaint::Cap::square,
                      .join = join < std::size(kJoins) ? kJoins[join] : CanvasPaint::Join::miter};
    const std::vector<double>& lengths = state.getLineDash(&style.dashPhase);
    // An empty pattern, or one without a positive length, means a solid line.
    if (std::ranges::none_of(lengths, [](double length) { return length > 0; })) return style;
    // Dashes and gaps must come in pairs, so an odd pattern is repeated: 1 2 3 becomes 1 2 3 1 2
    // 3, where the second 1 is a gap.
    const size_t count = lengths.size() % 2 == 0 ? lengths.size() : 2 * lengths.size();
    // The minimum shrinks as the matrix enlarges: at a scale of 4 it is 0.0025. Below a scale of 1
    // it stays 0.01. It applies to the dashes, at even places; gaps may be 0.
    const double shortest = kShortestDash / std::max(CtmOf(state).meanScale(), 1.0);
    for (size_t i = 0; i < count; ++i)
        style.dashes.push_back(std::max(lengths[i % lengths.size()], i % 2 == 0 ? shortest : 0));
    return style;
}

uint32_t OpaqueColourOf(const GfxColorSpace& space, const GfxColor& colour) {
    GfxRGB rgb;
    space.getRGB(&colour, &rgb);
    const auto byte = [](GfxColorComp value) -> uint32_t {
        // Clamped first so that a component out of range saturates instead of wrapping round.
        return colToByte(std::clamp(value, 0, gfxColorComp1));
    };
    return kOpaque | byte(rgb.r) << 16 | byte(rgb.g) << 8 | byte(rgb.b);
}

uint32_t FillColourOf(GfxState& state) {
    return PaintColour(*state.getFillColorSpace(), *state.getFillColor(), state.getFillOpacity());
}

uint32_t StrokeColourOf(GfxState& state) {
    return PaintColour(*state.getStrokeColorSpace(), *state.getStrokeColor(), state.getStrokeOpacity());
}

uint32_t FillOpacityOf(const GfxState& state) { return WithOpacity(kBlack, state.getFillOpacity()); }

BlendMode BlendModeOf(const GfxState& state) {
    using enum BlendMode;
    // In the order of GfxBlendMode.
    constexpr BlendMode kModes[] = {sourceOver, multiply,   screen,    overlay,   darken,     lighten,
                                    colorDodge, colorBurn,  hardLight, softLight, difference, exclusion,
                                    hue,        saturation, color,     luminosity};
    // The core's number is the index, so the table needs one entry for each of its sixteen modes,
    // in the same order.
    return kModes[state.getBlendMode()];
}

}  // namespace kx::pdf

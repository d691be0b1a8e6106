/*
 * Translates the engine's fills, shadows and shape items into the plain records that the DrawingML
 * writer takes. DmlShapeProps::of handles a whole item and relies on ToFill for its fill and on
 * DmlOuterShadow::of for its shadow. Gradients take the longest path: their stops are collected
 * first, then the variant decides whether the angle is turned or the stops are reversed or
 * mirrored. No state is kept between calls.
 */
#include "engine/ooxml/writer/drawingml/records.h"

#include <algorithm>
#include <ranges>

#include "engine/paint/brush_pen.h"
#include "engine/paint/gradient_rings.h"
#include "engine/shape/geometry/shape_shadow.h"

namespace kx::drawingml {
namespace {

using Stops = std::vector<GradientFill::Stop>;

Stops StopsOf(const ShapeFill& fill) {
    // Without stops of its own the gradient runs between the two colours of the fill. Otherwise
    // the opacities are multiplied: a stop of 128 in a fill of 128 gets 64.
    if (fill.stops.empty()) return {{0, {fill.color, fill.opacity}}, {1, {fill.backColor, fill.opacity}}};
    Stops stops;
    for (const ColorStop& stop : fill.stops)
        stops.push_back(
            {stop.position, {stop.color, static_cast<uint8_t>(stop.opacity * fill.opacity / 255)}});
    return stops;
}

Stops Reversed(Stops stops) {
    std::ranges::reverse(stops);
    // Mirrored as well, so that the positions still ascend: 0, 0.3, 1 becomes 0, 0.7, 1.
    for (GradientFill::Stop& stop : stops) stop.position = 1 - stop.position;
    return stops;
}

Stops ThereAndBack(Stops stops) {
    // Taken before the positions are halved. Stops at 0, 0.4, 1 become 0, 0.2, 0.5, 0.8, 1; the
    // first one of the way back is dropped, as it would repeat the turning point at 0.5.
    const Stops back = Reversed(stops);
    for (GradientFill::Stop& stop : stops) stop.position /= 2;
    for (const GradientFill::Stop& stop : back | std::views::drop(1))
        stops.push_back({(1 + stop.position) / 2, stop.color});
    return stops;
}

// See Gradient::variant.
GradientFill ToGradient(const ShapeFill& fill) {
    constexpr VxPoint kCorners[] = {{0, 0}, {100, 0}, {0, 100}, {100, 100}};
    const auto type = GradientType{fill.gradientType};
    // Keeps the index into kCorners within 0 to 3.
    const int32_t variant = std::clamp<int32_t>(fill.gradientVariant, 1, 4);
    GradientFill gradient{.stops = StopsOf(fill), .turns = fill.turns};
    if (const auto centre = RingCentreOf(fill.gradientVariant); centre && type == GradientType::focus) {
        gradient.focus = VxPoint::fromDoubles(centre->x * 100, centre->y * 100);
        gradient.path = "circle";
        return gradient;
    }
    if (type == GradientType::corner) {
        gradient.focus = kCorners[variant - 1];
        gradient.path = "shape";
        return gradient;
    }
    const bool isCentred = type == GradientType::centre || type == GradientType::focus;
    // Variant 2 of a linear gradient turns the angle by 180 degrees and leaves the stops as they
    // are.
    const bool isBackward = variant == 2 && !isCentred;
    // This has to come before ThereAndBack, whose result is symmetric and would not change. From
    // red to blue, variant 3 gives red, blue, red and variant 4 gives blue, red, blue.
    if (variant % 2 == 0 && !isBackward) gradient.stops = Reversed(gradient.stops);
    if (variant > 2) gradient.stops = ThereAndBack(gradient.stops);
    if (type == GradientType::across) gradient.angle = 0;
    if (type == GradientType::diagonalDown) gradient.angle = 45;
    if (type == GradientType::diagonalUp) gradient.angle = 135;
    if (isBackward) gradient.angle += 180;
    if (isCentred) gradient.focus = VxPoint(50, 50);
    if (type == GradientType::focus) gradient.path = "circle";
    return gradient;
}

}  // namespace

Fill ToFill(const ShapeFill& fill, const std::string& pictureId) {
    using enum ShapeFill::Type;
    // Pictures come before the test for kNoColor, which therefore does not affect them but does
    // apply to gradients and patterns.
    if (fill.type == picture || fill.type == texture) {
        if (pictureId.empty()) return NoFill();
        return PictureFill{.relationId = pictureId,
                           .look = fill.picture.attributes,
                           .opacity = fill.opacity,
                           .tiles = fill.picture.tiles,
                           .turns = fill.turns};
    }
    if (fill.type == none || fill.color == kNoColor) return NoFill();
    if (fill.type == gradient) return ToGradient(fill);
    if (fill.type == pattern) return PatternFill{fill.pattern, fill.color, fill.backColor};
    return SolidFill{fill.color, fill.opacity};
}

DmlOuterShadow DmlOuterShadow::of(const ShapeShadowFormat& shadow) {
    DmlOuterShadow written{{shadow.color, shadow.opacity}, shadow.offsetInTwips(), shadow.blur};
    const ShadowScale scale = ScaleOf(shadow);
    if (scale == ShadowScale()) return written;  // at its usual corner
    written.scaleX = scale.x;
    written.scaleY = scale.y;
    written.slantX = scale.slantX;
    written.slantY = scale.slantY;
    // The origin counts from the centre, the alignment from the edge: -0.5 becomes 0 and 0 becomes
    // 0.5.
    written.alignX = scale.originX + 0.5;
    written.alignY = scale.originY + 0.5;
    return written;
}

DmlShapeProps DmlShapeProps::of(const ShapeItem& item, const std::string& pictureId) {
    // The model turns before it flips, DrawingML flips first, so a single flip negates the angle:
    // 30 degrees become -30, which ToAngle later brings to 330.
    DmlShapeProps properties{
        Transform::ofTurnedFirst(item.box, item.rotation, item.flipHorizontal, item.flipVertical),
        item.geometry, ToFill(item.fill, pictureId), item.line};
    if (item.hasShadow()) properties.shadow = DmlOuterShadow::of(item.shadow);
    return properties;
}

}  // namespace kx::drawingml

#include "engine/ooxml/writer/drawingml/records.h"

#include <algorithm>

#include "engine/paint/brush_pen.h"

namespace kx::drawingml {
namespace {

// See Gradient::variant.
GradientFill ToGradient(const ShapeFill& fill) {
    constexpr VxPoint kCorners[] = {{0, 0}, {100, 0}, {0, 100}, {100, 100}};
    const auto type = GradientType{fill.gradientType};
    const int32_t variant = std::clamp<int32_t>(fill.gradientVariant, 1, 4);
    SolidFill first{fill.color, fill.opacity}, second{fill.backColor, fill.opacity};
    if (type == GradientType::corner)
        return {.stops = {{0, first}, {1, second}},
                .focus = kCorners[variant - 1],
                .path = "shape",
                .turns = fill.turns};

    if (variant % 2 == 0) std::swap(first, second);
    GradientFill gradient{.stops = {{0, first}, {variant > 2 ? 0.5 : 1, second}}, .turns = fill.turns};
    if (variant > 2) gradient.stops.push_back({1, first});
    if (type == GradientType::across) gradient.angle = 0;
    if (type == GradientType::diagonalDown) gradient.angle = 45;
    if (type == GradientType::diagonalUp) gradient.angle = 135;
    if (type == GradientType::centre || type == GradientType::focus) gradient.focus = VxPoint(50, 50);
    if (type == GradientType::focus) gradient.path = "circle";
    return gradient;
}

}  // namespace

Fill ToFill(const ShapeFill& fill, const std::string& pictureId) {
    using enum ShapeFill::Type;
    if (fill.type == picture || fill.type == texture) {
        if (pictureId.empty()) return NoFill();
        return PictureFill{pictureId, fill.picture.attributes, fill.opacity,
                           fill.type == texture || fill.picture.isTiled};
    }
    if (fill.type == none || fill.color == kNoColor) return NoFill();
    if (fill.type == gradient) return ToGradient(fill);
    if (fill.type == pattern) return PatternFill{fill.pattern, fill.color, fill.backColor};
    return SolidFill{fill.color, fill.opacity};
}

ShapeProperties ShapeProperties::of(const ShapeItem& item, const std::string& pictureId) {
    ShapeProperties properties{
        Transform::ofTurnedFirst(item.box, item.rotation, item.flipHorizontal, item.flipVertical),
        item.geometry, ToFill(item.fill, pictureId), item.line};
    if (item.hasShadow())
        properties.shadow = {{item.shadow.color, item.shadow.opacity}, item.shadow.offsetInTwips()};
    return properties;
}

}  // namespace kx::drawingml

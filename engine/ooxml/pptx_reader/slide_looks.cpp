/*
 * Translates resolved DrawingML fills, shadows and pictures to the formats of the slide model. A
 * fill starts as its first colour and is then refined to a gradient or pattern, while picture
 * fills take a path of their own. Gradients are reduced to a direction, a variant and two colours,
 * and keep their stops only where that is not enough. Pictures are fetched through the slide
 * context, which shares them between shapes.
 */
#include "engine/ooxml/pptx_reader/slide_looks.h"

#include <algorithm>

#include "engine/image/bitmap/pixel_color.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/paint/brush_pen.h"

namespace kx::pptx {

namespace {

using Type = ShapeFill::Type;

constexpr dml::ResolvedColor kWhite{0xFFFFFF};

// See Gradient::variant.
constexpr uint8_t kForward = 1, kBackward = 2, kThereAndBack = 3;

void SetGradientDirection(const dml::DmlGradientFill& gradient, bool isMirrored, ShapeFill& fill) {
    constexpr GradientType kByAngle[] = {GradientType::across, GradientType::diagonalDown, GradientType::down,
                                         GradientType::diagonalUp};
    constexpr int32_t kHalf = 50;
    auto set = [&](GradientType type, int variant) {
        fill.gradientType = static_cast<uint8_t>(type);
        fill.gradientVariant = static_cast<uint8_t>(variant);
    };
    if (gradient.path == dml::DmlGradientFill::Path::linear) {
        // Adding 22 rounds to the nearest 45 degrees: 100 gives 122 / 45 = 2, which is down. The
        // last remainder brings 350 back to 0, as 372 / 45 is 8.
        const int32_t eighth = (dml::NormalDegrees(gradient.angle.value_or(0)) + 22) / 45 % 8;
        // Opposite directions share a type and differ in the variant: 280 degrees gives 6, so
        // again down, but backward.
        return set(kByAngle[eighth % 4], isMirrored ? kThereAndBack : eighth < 4 ? kForward : kBackward);
    }
    if (const std::optional<RingCentre> centre = dml::RingCentreOf(gradient))
        return set(GradientType::focus, RingVariantOf(*centre));
    const dml::RelativeRect focus = gradient.focusRect.inWholePercent();
    // From -100 at the left or top to 100 at the right or bottom.
    const int32_t x = focus.left - focus.right, y = focus.top - focus.bottom;
    // Variants run from 1 to 4. A focus at the right and top, with x = 100 and y = -100, gives 1 +
    // 1 + 0 = 2.
    if (std::abs(x) > kHalf && std::abs(y) > kHalf)
        return set(GradientType::corner, 1 + (x > 0) + 2 * (y > 0));
    if (std::abs(y) > kHalf) return set(GradientType::down, y < 0 ? kForward : kBackward);
    set(GradientType::centre, kForward);
}

// True for red at 0, blue at 0.5 and red at 1, all equally opaque; a middle at 0.4 already fails.
bool GoThereAndBack(const ColorStops& stops) {
    return stops.size() == 3 && stops[0] == ColorStop{0, stops[2].color, stops[2].opacity} &&
           stops[1].position == 0.5 && stops[1].opacity == stops[0].opacity && stops[2].position == 1;
}

// Gradients of two colours, possibly mirrored, are converted to the simple form that all formats and the
// app's commands support.
void ConvertGradient(const dml::DmlGradientFill& gradient, ColorStops stops, ShapeFill& fill) {
    // With fewer than two stops the fill stays solid, as the caller has set it up.
    if (stops.size() < 2) return;
    fill.type = Type::gradient;
    fill.opacity = dml::takeCommonOpacity(stops);
    const bool returns = gradient.path == dml::DmlGradientFill::Path::linear && GoThereAndBack(stops);
    fill.color = stops.front().color;
    // In a mirrored gradient the last colour equals the first, so the second colour is the one in
    // the middle.
    fill.backColor = stops[returns ? 1 : stops.size() - 1].color;
    SetGradientDirection(gradient, returns, fill);
    if (!returns && !dml::areEndsAlone(stops)) fill.stops = std::move(stops);
    fill.turns = gradient.rotateWithShape;
}

}  // namespace

ppt::ShapeFillFormat convertFill(const dml::ResolvedFill& resolved, SlideContext& context) {
    ppt::ShapeFillFormat fill;
    if (const auto* blip = resolved.fill ? resolved.fill->as<dml::DmlBlipFill>() : nullptr) {
        fill.image = context.image(blip->part, blip->relationId);
        // Without an image the type is left at its initial value, though the other fields are
        // still filled in.
        if (fill.image) fill.type = blip->tile ? Type::texture : Type::picture;
        fill.picture = {dml::PictureAttributesOf(*blip, resolved.colors), dml::TilesOf(*blip)};
        fill.opacity = blip->getAlpha();
        fill.turns = blip->rotateWithShape;
        return fill;
    }
    const std::optional<dml::ResolvedColor> color = resolved.firstColor();
    if (!color) return fill;
    // The base for the branches below: a pattern fill without a known pattern, for instance, stays
    // solid in its first colour.
    fill.type = Type::solid;
    fill.color = color->color;
    fill.opacity = color->alpha;
    if (const auto* gradient = resolved.fill->as<dml::DmlGradientFill>()) {
        ConvertGradient(*gradient, resolved.stops(), fill);
    } else if (const auto* pattern = resolved.fill->as<dml::DmlPatternFill>(); pattern && pattern->pattern) {
        fill.type = Type::pattern;
        fill.pattern = *pattern->pattern;
        fill.backColor = pattern->getSecondColor(resolved.colors).value_or(kWhite).color;
    }
    return fill;
}

ShapeShadowFormat convertShadow(const std::optional<dml::ResolvedShadow>& shadow) {
    return shadow ? shadow->toShapeShadow() : ShapeShadowFormat();
}

uint32_t MixWithBackground(const dml::ResolvedColor& color, uint32_t background) {
    const auto mixed = [&](uint8_t (*channel)(uint32_t)) {
        // The weights add up to 255 and the division rounds down. Black with alpha 51 on white
        // gives 255 * 204 / 255 = 204 in each channel.
        return static_cast<uint8_t>(
            (channel(color.color) * color.alpha + channel(background) * (255 - color.alpha)) / 255);
    };
    return MakeColor(mixed(RedOf), mixed(GreenOf), mixed(BlueOf));
}

std::optional<ppt::SlidePicture> convertPicture(const dml::DmlBlipFill& blip, SlideContext& context) {
    ppt::SlidePicture picture{{dml::PictureAttributesOf(blip, context.theme().colors()), dml::TilesOf(blip)},
                              context.image(blip.part, blip.relationId)};
    if (!picture.image) return std::nullopt;
    // Turns opacity from 0 to 255 into transparency in percent: alpha 204 gives 51 * 100 / 255 =
    // 20.
    picture.attributes.transparency = (255 - blip.getAlpha()) * 100 / 255;
    return picture;
}

}  // namespace kx::pptx

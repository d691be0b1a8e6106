/*
 * Turns parsed fills, lines, pictures and effects, together with the theme, into the plain values
 * that the painter takes. The Resolve functions choose between a shape's own properties and those
 * its style reference names in the theme, and they resolve colors through ThemeContext::colorsFor.
 * The results are then converted to the painter's units and numbers, in toShapeLine and
 * toShapeShadow for lines and shadows. Pictures have no style reference: their crop, tiles and
 * color changes come from the blip fill alone.
 */
#include "engine/ooxml/drawing/resolved_look.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/common/xml/xml_values.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/geometry/shape_shadow.h"

namespace kx::dml {

namespace {

using Effect = DmlEffect::Kind;

constexpr ResolvedColor kWhite{0xFFFFFF};

// The painter's numbers, in the order of the enums of DrawingML.
constexpr uint8_t kDashStyles[] = {1, 4, 5, 3, 6, 7, 8, 1, 4, 5, 9, 2};
// PresetDash and CompoundLine count from 1, so entry 0 of this table and of the one above belongs
// to no named value. Here doubled, which is 1, gives 2, and single, which is 2, gives 1.
constexpr uint8_t kCompoundKinds[] = {1, 2, 1, 3, 4, 5};
constexpr ArrowheadType kArrowheads[] = {ArrowheadType::none,    ArrowheadType::open,
                                         ArrowheadType::diamond, ArrowheadType::oval,
                                         ArrowheadType::stealth, ArrowheadType::triangle};
constexpr LineCap kCaps[] = {LineCap::butt, LineCap::round, LineCap::square};
constexpr LineJoin kJoins[] = {LineJoin::miter, LineJoin::bevel, LineJoin::round};

// From 0 for the left or top edge to 1 for the opposite one.
std::pair<double, double> PlaceOf(RectAlignment alignment) {
    using enum RectAlignment;
    const auto isOneOf = [&](std::initializer_list<RectAlignment> places) {
        return std::ranges::find(places, alignment) != places.end();
    };
    // An alignment in neither list lies in the middle of that axis, so top gives 0.5 across and 0
    // down.
    const double x = isOneOf({topLeft, left, bottomLeft}) ? 0 : isOneOf({topRight, right, bottomRight}) ? 1 : 0.5;
    const double y = isOneOf({topLeft, top, topRight}) ? 0 : isOneOf({bottomLeft, bottom, bottomRight}) ? 1 : 0.5;
    return {x, y};
}

Arrowhead ArrowheadOf(const DmlLineEnd& end) {
    if (end.type == DmlLineEnd::Type::none) return {};
    // The enum runs from large to small and the painter's number the other way, hence the
    // subtraction. The sizes make a number from 1 to 9 with the width counting threefold: medium
    // by medium is 3 + 1 + 1 = 5, and large width with small length is 6 + 0 + 1 = 7.
    auto rank = [](DmlLineEnd::Size size) { return 2 - static_cast<int>(size); };
    return {kArrowheads[static_cast<size_t>(end.type)],
            static_cast<uint8_t>(3 * rank(end.width) + rank(end.length) + 1)};
}

// The painter draws only its own patterns.
PresetDash MostSimilarDash(const DmlCustomDash& pattern) {
    // In the unit of DashStop, where 100,000 is one line width: a dash of up to two widths counts
    // as a dot, and one of six or more as long.
    constexpr int32_t kLineWidth = 100'000, kLongestDot = 2 * kLineWidth, kLongDash = 6 * kLineWidth;
    const auto isDot = [](DashStop stop) { return stop.dash <= kLongestDot; };
    const auto dots = std::ranges::count_if(pattern, isDot);
    // This also catches an empty pattern, for which the maximum below would be undefined. Of the
    // rest, dashes of 800,000 and 100,000 make one dot and a long dash, so lgDashDot; two or more
    // dots give lgDashDotDot whatever the length.
    if (dots == std::ssize(pattern)) return PresetDash::sysDot;
    const bool isLong = std::ranges::max(pattern, {}, &DashStop::dash).dash >= kLongDash;
    if (dots == 0) return isLong ? PresetDash::lgDash : PresetDash::dash;
    if (dots == 1) return isLong ? PresetDash::lgDashDot : PresetDash::dashDot;
    return PresetDash::lgDashDotDot;
}

void ConvertDuotone(const DmlEffect& duotone, const ColorContext& colors, ImageAttributes& look) {
    const uint32_t dark = duotone.color.getColor(colors).value_or(ResolvedColor{0}).color;
    const uint32_t light = duotone.secondColor.getColor(colors).value_or(kWhite).color;
    look.lightenColor = dark;
    // The tint is left unset only when the dark color is not black and the light one is white;
    // then lightenColor alone carries the effect.
    if (dark == 0 || light != kWhite.color) look.tintColor = light;
}

// A picture that is stretched beyond the shape, or not over all of it, is cropped so much more or less.
ImageCrop CropOf(const DmlBlipFill& blip) {
    constexpr double kWhole = 100000;
    const RelativeRect &source = blip.sourceRect, place = blip.fillRect.value_or(RelativeRect());
    // Scale is the part of the picture seen per part of the shape covered. With no source crop and
    // a left room of -25000, it is 100000 / 125000 = 0.8 and the left crop 0.2. With a left room
    // of 50000 it is 2 and the crop -1, an empty margin as wide as the picture. Where no room is
    // left, the source crop applies alone.
    const auto crop = [](int32_t before, int32_t behind, int32_t roomBefore, int32_t roomBehind) {
        const double seen = kWhole - before - behind, room = kWhole - roomBefore - roomBehind;
        const double scale = room > 0 ? seen / room : 0;
        return std::pair((before - roomBefore * scale) / kWhole, (behind - roomBehind * scale) / kWhole);
    };
    const auto [left, right] = crop(source.left, source.right, place.left, place.right);
    const auto [top, bottom] = crop(source.top, source.bottom, place.top, place.bottom);
    return {left, top, right, bottom};
}

// A gradient that does not say where it runs to does so as the theme's; null for any other fill.
std::shared_ptr<const DmlFill> WithDirectionOf(const DmlFill& styled, const DmlFill& own) {
    const auto *gradient = own.as<DmlGradientFill>(), *model = styled.as<DmlGradientFill>();
    if (!gradient || !model || gradient->angle || gradient->path != DmlGradientFill::Path::linear)
        return nullptr;
    // Works on a copy, because the shape's own fill must keep saying that it has no direction.
    auto directed = std::make_shared<DmlGradientFill>(*gradient);
    directed->angle = model->angle;
    directed->path = model->path;
    directed->focusRect = model->focusRect;
    return directed;
}

}  // namespace

ColorContext ThemeContext::colorsFor(const StyleMatrixReference* reference) const {
    ColorContext context = colors();
    // The reference's color is resolved while the context does not have it as placeholder yet;
    // only then does it become the placeholder for the fills, lines and effects of the theme.
    if (reference) context.placeholder = reference->color.getColor(context).value_or(kWhite);
    return context;
}

std::optional<ResolvedColor> ResolvedFill::firstColor() const {
    if (!fill) return std::nullopt;
    const auto* gradient = fill->as<DmlGradientFill>();
    // This is the first stop in the order of the file, which need not be the one with the lowest
    // position.
    return gradient && !gradient->stops.empty() ? gradient->stops.front().holder.getColor(colors)
                                                : fill->getColor(colors);
}

ColorStops ResolvedFill::stops() const {
    constexpr double kWhole = 100;
    ColorStops stops;
    const auto* gradient = fill ? fill->as<DmlGradientFill>() : nullptr;
    if (!gradient) return stops;
    // Positions change from percent to a range of 0 to 1. A stop whose color cannot be resolved is
    // dropped, so the result may be shorter than the gradient, or empty.
    for (const DmlGradientStop& stop : gradient->stops)
        if (const auto color = stop.holder.getColor(colors))
            stops.push_back({stop.position / kWhole, color->color, color->alpha});
    // Two stops at one position make a hard edge, and their order decides which color lies on
    // which side, so the sort must be stable.
    std::ranges::stable_sort(stops, {}, &ColorStop::position);
    return stops;
}

std::optional<RingCentre> RingCentreOf(const DmlGradientFill& gradient) {
    if (gradient.path != DmlGradientFill::Path::circle) return std::nullopt;
    constexpr double kWhole = 100000;
    const RelativeRect& focus = gradient.focusRect;
    // The centre is 0 at the left or top edge and 1 at the opposite one: 50000 on both sides gives
    // 0.5, while 100000 left and 0 right gives 1. Multiplying by 1.0 makes the subtraction one of
    // doubles, which cannot overflow as integers could.
    return RingCentre{(1 + (focus.left - 1.0 * focus.right) / kWhole) / 2,
                      (1 + (focus.top - 1.0 * focus.bottom) / kWhole) / 2};
}

// Moves an opacity that all stops share out of them, so that it can be applied once to the whole
// fill. The stops become opaque, or it would count twice. When the stops differ they stay as they
// are, and the result is opaque.
uint8_t takeCommonOpacity(ColorStops& stops) {
    constexpr uint8_t kOpaque = 255;
    if (stops.empty()) return kOpaque;
    const uint8_t opacity = stops.front().opacity;
    if (!std::ranges::all_of(stops, [=](const ColorStop& stop) { return stop.opacity == opacity; }))
        return kOpaque;
    for (ColorStop& stop : stops) stop.opacity = kOpaque;
    return opacity;
}

// Expects the stops in order of position, as ResolvedFill::stops returns them; the same two in
// reverse would fail.
bool areEndsAlone(const ColorStops& stops) {
    return stops.size() == 2 && stops[0].position == 0 && stops[1].position == 1 &&
           stops[0].opacity == stops[1].opacity;
}

std::optional<ResolvedColor> ResolvedFill::plainColor() const {
    const auto* gradient = fill ? fill->as<DmlGradientFill>() : nullptr;
    if (!gradient || gradient->stops.empty()) return firstColor();
    auto opacity = [](const DmlGradientStop& stop) { return stop.holder.getAlpha(); };
    // Takes the most opaque stop, and the first of equals, so that a gradient that fades in from
    // nothing still gives a visible color.
    return std::ranges::max_element(gradient->stops, {}, opacity)->holder.getColor(colors);
}

// The shape's own fill wins over the theme's, but the colors come from the style reference either
// way. The result points to the fill without owning it, so the shape and the theme must outlive
// it, except for a completed gradient, which it keeps alive itself.
ResolvedFill ResolveFill(const DmlFill* own, const StyleMatrixReference* style, const ThemeContext& context) {
    const DmlFill* styled = style ? context.theme.fillStyle(style->idx) : nullptr;
    ResolvedFill resolved{own ? own : styled, context.colorsFor(style)};
    if (own && styled && (resolved.completed = WithDirectionOf(*styled, *own)))
        resolved.fill = resolved.completed.get();
    return resolved;
}

ResolvedLine ResolveLine(const DmlLineProperties* own, const StyleMatrixReference* style,
                         const ThemeContext& context) {
    // Merges into a copy, so the shape's own line still shows what it leaves open.
    DmlLineProperties merged = own ? *own : DmlLineProperties();
    if (const DmlLineProperties* styled = style ? context.theme.lineStyle(style->idx) : nullptr)
        merged.inheritFrom(*styled);

    ResolvedLine line;
    // With noFill, or with no fill from either source, the color stays empty, which toShapeLine
    // takes to mean no line. A gradient is reduced to one color.
    if (!merged.noFill) line.color = ResolvedFill{merged.fill.get(), context.colorsFor(style)}.plainColor();
    // A negative width becomes 0.
    line.width = std::max(merged.width.value_or(line.width), 0);
    if (merged.presetDash)
        line.dash = *merged.presetDash;
    else if (!merged.customDash.empty())
        line.dash = MostSimilarDash(merged.customDash);
    line.compound = merged.compound.value_or(line.compound);
    line.headEnd = merged.headEnd.value_or(line.headEnd);
    line.tailEnd = merged.tailEnd.value_or(line.tailEnd);
    // The swap comes after the merge, so ends taken from the theme change places as well.
    if (merged.runsBack) std::swap(line.headEnd, line.tailEnd);
    line.cap = merged.cap;
    line.join = merged.join.value_or(line.join);
    return line;
}

// Without a color the width becomes 0 too, whatever the resolved width is. The enums serve
// directly as indexes, so each table must cover all values of its enum.
ShapeLineFormat ResolvedLine::toShapeLine() const {
    return {.style = kDashStyles[static_cast<size_t>(dash)],
            .kind = kCompoundKinds[static_cast<size_t>(compound)],
            .color = color ? color->color : kNoColor,
            .opacity = color.value_or(kWhite).alpha,
            .width = color ? EmuToTwips(width) : 0,
            .cap = kCaps[static_cast<size_t>(cap)],
            .join = kJoins[static_cast<size_t>(join)],
            .start = ArrowheadOf(headEnd),
            .end = ArrowheadOf(tailEnd)};
}

ImageAttributes PictureAttributesOf(const DmlBlipFill& blip, const ColorContext& colors) {
    ImageAttributes look;
    look.crop = CropOf(blip);
    if (const DmlEffect* luminance = blip.effects.find(Effect::lum)) {
        look.brightness = luminance->brightness;
        look.contrast = luminance->contrast;
    }
    look.blackAndWhite = blip.effects.find(Effect::biLevel) != nullptr;
    look.greyscale = blip.effects.find(Effect::grayscl) != nullptr;
    if (const DmlEffect* duotone = blip.effects.find(Effect::duotone)) ConvertDuotone(*duotone, colors, look);
    // Only a change to a fully transparent color can be expressed here, as the color to leave out;
    // a change to any other is ignored.
    if (const DmlEffect* change = blip.effects.find(Effect::clrChange);
        change && change->secondColor.getAlpha() == 0)
        if (const auto color = change->color.getColor(colors))
            look.transparentColor = static_cast<int32_t>(color->color);
    return look;
}

std::optional<PictureTiles> TilesOf(const DmlBlipFill& blip) {
    if (!blip.tile) return std::nullopt;
    constexpr double kWhole = 100000;
    const DmlTile& tile = *blip.tile;
    const auto [x, y] = PlaceOf(tile.alignment);
    // A scale of 100000 is the natural size and becomes 1. Offsets change from EMU to twips, at
    // 635 EMU each.
    return PictureTiles{.scaleX = tile.scaleX / kWhole,
                        .scaleY = tile.scaleY / kWhole,
                        .alignX = x,
                        .alignY = y,
                        .offset = {EmuToTwips(tile.offsetX), EmuToTwips(tile.offsetY)},
                        .mirrorsColumns = tile.flip == TileFlip::x || tile.flip == TileFlip::xy,
                        .mirrorsRows = tile.flip == TileFlip::y || tile.flip == TileFlip::xy};
}

ShapeShadowFormat ResolvedShadow::toShapeShadow() const {
    return {.type = ShapeShadowFormat::Type::offset,
            .color = color.color,
            .opacity = color.alpha,
            .blur = EmuToTwips(blur),
            .offset = {EmuToTwips(offset.x), EmuToTwips(offset.y)},
            .scale = {ToShadowFactor(scaleX), ToShadowFactor(slantY), ToShadowFactor(slantX), ToShadowFactor(scaleY)},
            .origin = {ToShadowFactor(originX), ToShadowFactor(originY)}};
}

static double SlantOf(int32_t skew) {
    constexpr double kUnitsPerDegree = 60000, kSteepest = 89;
    // The tangent grows without limit towards 90 degrees, so the angle stops at 89 either way. A
    // skew of 2,700,000 is 45 degrees and gives 1.
    return std::tan(DegToRad(std::clamp(skew / kUnitsPerDegree, -kSteepest, kSteepest)));
}

std::optional<ResolvedShadow> ResolveShadow(const DmlEffectContainer* own, const StyleMatrixReference* style,
                                            const ThemeContext& context) {
    // An own container replaces the theme's effects altogether, so one without a shadow or glow
    // gives none, even if the style has one.
    const DmlEffectContainer* effects = own ? own : style ? context.theme.effectStyle(style->idx) : nullptr;
    if (!effects) return std::nullopt;
    const DmlEffect* shadow = effects->find(DmlEffect::Kind::outerShdw);
    if (!shadow) shadow = effects->find(DmlEffect::Kind::prstShdw);
    // A glow is a soft shadow to all sides. Its radius counts from the edge of the shape.
    const bool isGlow = !shadow;
    if (isGlow) shadow = effects->find(DmlEffect::Kind::glow);
    // The color stays empty when no effect was found as well as when its color cannot be resolved,
    // so the return below also protects the uses of shadow that follow.
    const auto color = shadow ? shadow->color.getColor(context.colorsFor(style)) : std::nullopt;
    if (!color) return std::nullopt;
    constexpr double kWhole = 100000;
    // The direction is in whole degrees here, not in 60,000ths like the skews. A distance of 1000
    // at 90 degrees moves the shadow by 1000 along y.
    const double angle = shadow->direction * std::numbers::pi / 180;
    ResolvedShadow resolved{
        *color, VxPoint::fromDoubles(shadow->distance * std::cos(angle), shadow->distance * std::sin(angle)),
        ToInt(std::max(shadow->radius, 0) * (isGlow ? 2.0 : 1.0))};
    const auto [x, y] = PlaceOf(shadow->alignment);
    resolved.scaleX = shadow->scaleX / kWhole;
    resolved.scaleY = shadow->scaleY / kWhole;
    resolved.slantX = SlantOf(shadow->skewX);
    resolved.slantY = SlantOf(shadow->skewY);
    // Moves the origin from a range of 0 to 1 to one around the centre: topLeft gives -0.5 on both
    // axes, and a centred alignment 0.
    resolved.originX = x - 0.5;
    resolved.originY = y - 0.5;
    return resolved;
}

}  // namespace kx::dml

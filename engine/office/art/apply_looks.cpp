/*
 * Translates the looks of a shape, from fill, line and shadow to 3D, arrowheads, picture settings
 * and effect text, from its property table into the app's attributes. Missing properties get
 * defaults, some of which depend on the shape type. Colours go through ResolveColor, which follows
 * a reference to another colour of the same shape, apart from the stops of a gradient, which are
 * read directly. The shadow and 3D records are filled by visitors that share ReaderOf.
 */
#include "engine/office/art/apply_looks.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/office/art/shape_codes.h"
#include "engine/office/common/gradient_direction.h"
#include "engine/shape/text_effect/text_outline.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::art {

namespace {

// Either flag marks a value that is an index and not an RGB colour.
constexpr uint32_t fSchemeIndex = 0x08000000, fSysIndex = 0x10000000;

uint32_t DefaultColor(Property id) {
    constexpr uint32_t kShadowGrey = 0x808080, kHighlightGrey = 0xCBCBCB;
    if (id == Property::shadowColor) return kShadowGrey;
    if (id == Property::shadowHighlight) return kHighlightGrey;
    return id == Property::lineColor ? 0 : kWhite;
}

// The colour property for a system index from 0xF0 on.
std::optional<Property> NamedColor(uint8_t index) {
    // The indexes 0xF0 to 0xF7 are covered, so 0xF3 gives shadowColor; any other gives nothing.
    constexpr uint8_t kFirst = 0xF0;
    constexpr Property kNamed[] = {Property::fillColor,     Property::lineColor, Property::lineColor,
                                   Property::shadowColor,   Property::fillColor, Property::fillBackColor,
                                   Property::lineBackColor, Property::fillColor};
    if (index < kFirst || index - kFirst >= std::ssize(kNamed)) return {};
    return kNamed[index - kFirst];
}

// Bits 8 to 11 of the reference hold the operation, bits 16 to 23 the amount. With an amount of
// 128, a channel of 200 is darkened to 100 or lightened to 228. An amount of 255 changes nothing,
// 0 gives black or white, and other operations leave the colour as it is.
uint32_t Modified(uint32_t color, uint32_t reference) {
    constexpr uint32_t kDarken = 1, kLighten = 2;
    const uint32_t operation = reference >> 8 & 0xF, amount = reference >> 16 & 0xFF;
    const auto change = [&](uint32_t channel) {
        if (operation == kDarken) channel = channel * amount / 255;
        if (operation == kLighten) channel = 255 - (255 - channel) * amount / 255;
        return static_cast<uint8_t>(channel);
    };
    return MakeColor(change(RedOf(color)), change(GreenOf(color)), change(BlueOf(color)));
}

// Doesn't follow references but gives the default colour for them. This ends the search after one
// step, even if two colours refer to each other.
uint32_t PlainColor(const CShapePropTable& table, Property id) {
    const std::optional<uint32_t> value = table.get(id);
    return !value || (*value & (fSchemeIndex | fSysIndex)) ? DefaultColor(id) : RgbOf(*value);
}

int32_t LinearStyle(double angle, int32_t focus) {
    // The variants are 0 for a focus of 0, 1 for 100 either way, 2 for 50 and 3 for the rest, -50
    // included. A reversed direction is the same as swapped ends, so it exchanges 0 and 1.
    size_t variant = std::abs(focus) == 100 ? 1 : focus == 0 ? 0 : focus == 50 ? 2 : 3;
    const GradientDirection direction = GradientDirection::nearest(angle);
    if (direction.isReversed && variant < 2) variant ^= 1;
    // The result of the search isn't checked, so kLinearGradients must have an entry for any angle
    // that GradientDirection::nearest can return.
    return std::ranges::find(kLinearGradients, direction.angle, &LinearGradient::angle)->styles[variant];
}

int32_t GradientStyle(const CShapePropTable& table, uint32_t fillType) {
    const int32_t focus = std::clamp(table.getSigned(Property::fillFocus).value_or(0), -100, 100);
    if (fillType == msofillShadeShape) return focus == 100 ? kGradientFromCentre : kGradientToCentre;
    // The four corner styles must have consecutive numbers: a positive fillToLeft adds 1 and a
    // positive fillToTop adds 2. An absent property compares as less than 0u and adds nothing.
    if (fillType == msofillShadeCenter)
        return kGradientFromCorner + (table.get(Property::fillToLeft) > 0u) +
               2 * (table.get(Property::fillToTop) > 0u);
    return LinearStyle(table.getFixed(Property::fillAngle).value_or(0), focus);
}

ColorStops ReadShadeColors(const CShapePropTable& table) {
    ColorStops stops;
    PropertyArray colors = table.getArray(Property::fillShadeColors);
    if (colors.elementSize != kShadeColorSize) return stops;
    for (size_t i = 0; i < colors.count; ++i) {
        // The colour is stored before the position, so it has to be read in a statement of its
        // own: the initializer below names the position first.
        const uint32_t color = RgbOf(colors.elements.u32());
        stops.push_back({.position = colors.elements.i32() / double{kFixedUnit}, .color = color});
    }
    return stops;
}

// The two ends may have different opacities.
void ReadGradientStops(const CShapePropTable& table, CFillAttr& fill) {
    // With equal opacities the fill keeps its one value. Otherwise it moves to the stops, and a
    // gradient without stops gets two for its ends. From 255 to 55, a stop at 0.25 gets 205. The
    // fill itself is then made opaque, so that the opacity isn't applied twice.
    fill.stops = ReadShadeColors(table);
    const uint8_t first = fill.opacity, last = table.getOpacity(Property::fillBackOpacity);
    if (first == last) return;
    if (fill.stops.empty()) fill.stops = {{0, fill.color}, {1, fill.backColor}};
    for (ColorStop& stop : fill.stops)
        stop.opacity = static_cast<uint8_t>(std::lerp(first, last, std::clamp(stop.position, 0.0, 1.0)));
    fill.opacity = UINT8_MAX;
}

// A visitor for the records of shape_codes.h.
auto ReaderOf(const CShapePropTable& table) {
    // A member whose property is absent keeps the value it had, so the defaults of the records
    // survive. Floating-point members are read as fixed point, the others as the plain number.
    return [&table]<typename T>(Property id, T& member) {
        if (!table.has(id)) return;
        if constexpr (std::is_floating_point_v<T>)
            member = *table.getFixed(id);
        else
            member = static_cast<T>(*table.get(id));
    };
}

}  // namespace

// For example, 0x108001F0 in shadowColor has fSysIndex, the index 0xF0, operation 1 and amount
// 0x80, so it is the fill colour darkened to about half. An index without a named property ends in
// the default for id.
uint32_t ResolveColor(const CShapePropTable& table, Property id) {
    const uint32_t value = table.get(id).value_or(0);
    const std::optional<Property> named = value & fSysIndex ? NamedColor(value & 0xFF) : std::nullopt;
    return named ? Modified(PlainColor(table, *named), value) : PlainColor(table, id);
}

uint8_t ArrowSizeCode(uint32_t width, uint32_t length) {
    // Codes run from 1 to 9, by width and then by length: medium for both is 1 + 3 + 1 = 5. Sizes
    // above 2 fall back to 1.
    return static_cast<uint8_t>(width > 2 || length > 2 ? 1 : 1 + 3 * width + length);
}

Arrowhead ReadArrowhead(const CShapePropTable& table, const ArrowProperties& ids) {
    constexpr uint32_t kMedium = 1;
    const uint32_t type = table.get(ids.type).value_or(0);
    if (type == 0 || type >= std::size(kArrowheads)) return {};
    return {kArrowheads[type],
            ArrowSizeCode(table.get(ids.width).value_or(kMedium), table.get(ids.length).value_or(kMedium))};
}

std::u16string ReadEffectText(const CShapePropTable& table) {
    const std::u16string text = table.getText(Property::gtextUNICODE);
    std::u16string lines;
    // A separator follows each line, so the last one is removed after the loop.
    for (const std::u16string_view line : LinesOfEffect(text)) lines.append(line) += u'\v';
    if (!lines.empty()) lines.pop_back();
    return lines;
}

ImageAttributes ReadPictureAttributes(const CShapePropTable& table) {
    const auto fraction = [&](Property id) { return table.getFixed(id).value_or(0); };
    const auto percent = [](double part) { return std::clamp(ToInt(RoundHalfAwayD(part * 100)), -100, 100); };
    ImageAttributes look;
    look.crop = {fraction(Property::cropFromLeft), fraction(Property::cropFromTop),
                 fraction(Property::cropFromRight), fraction(Property::cropFromBottom)};
    if (table.get(Property::pictureTransparent).value_or(kNoColor) != kNoColor)
        look.transparentColor = static_cast<int32_t>(ResolveColor(table, Property::pictureTransparent));
    const double gain = table.getFixed(Property::pictureContrast).value_or(1);
    // Turns a factor around 1 into -100 to 100 percent: 0.5 gives -50, 1 gives 0, 2 gives 50 and 4
    // gives 75. Large factors approach 100 without passing it.
    look.contrast = percent(gain <= 1 ? gain - 1 : 1 - 1 / gain);
    look.brightness = percent(fraction(Property::pictureBrightness) * 2);
    look.blackAndWhite = table.get(fPictureBiLevel) == true;
    // Black and white takes precedence, so the two are never both set.
    look.greyscale = !look.blackAndWhite && table.get(fPictureGray) == true;
    return look;
}

void ApplyFillProperties(const CShapePropTable& table, int32_t shapeType, CFillAttr& fill) {
    // The colours and the opacity are set before the test, so a shape without a fill still has
    // them. Without fFilled, anything but a picture frame counts as filled.
    fill = {.color = ResolveColor(table, Property::fillColor),
            .backColor = ResolveColor(table, Property::fillBackColor),
            .opacity = table.getOpacity(Property::fillOpacity)};
    const bool isFilled = table.get(fFilled).value_or(shapeType != CPresetShape::kPictureFrame);
    if (!isFilled || IsLineType(shapeType)) return;

    const uint32_t type = table.get(Property::fillType).value_or(msofillSolid);
    // Relies on the shade types having consecutive numbers. Types that aren't handled here become
    // solid.
    if (type >= msofillShade && type <= msofillShadeTitle) {
        fill.kind = FillKind::gradient;
        fill.gradientStyle = GradientStyle(table, type);
        ReadGradientStops(table, fill);
    } else if (type == msofillTexture || type == msofillPicture) {
        fill.kind = FillKind::picture;
    } else {
        fill.kind = type == msofillPattern ? FillKind::pattern : FillKind::solid;
    }
}

void ApplyLineProperties(const CShapePropTable& table, int32_t shapeType, CStrokeAttr& line) {
    constexpr uint32_t kDefaultWidth = 9525, kWidest = 20116800, kLastStyle = 4;
    line = {};
    line.join = LineJoin::round;
    // The reset above also clears old arrowheads, which this early return would otherwise leave on
    // a shape without a line.
    if (!table.get(fLine).value_or(shapeType != CPresetShape::kPictureFrame)) {
        line.style = line.kind = 0;
        line.color = kNoColor;
        line.width = 0;
        return;
    }
    line.color = ResolveColor(table, Property::lineColor);
    line.opacity = table.getOpacity(Property::lineOpacity);
    line.width = std::min(table.get(Property::lineWidth).value_or(kDefaultWidth), kWidest) / kEmuInTwip;
    // Styles 0 to 4 become kinds 1 to 5, since kind 0 stands for no line.
    if (const auto style = table.get(Property::lineStyle); style && *style <= kLastStyle)
        line.kind = static_cast<uint8_t>(*style + 1);
    if (const auto dashing = table.get(Property::lineDashing); dashing && *dashing < std::size(kDashStyles))
        line.style = kDashStyles[*dashing];
    if (const auto cap = table.get(Property::lineEndCapStyle); cap && *cap < std::size(kLineCaps))
        line.cap = kLineCaps[*cap];
    if (const auto join = table.get(Property::lineJoinStyle); join && *join < std::size(kLineJoins))
        line.join = kLineJoins[*join];
    if (shapeType == CPresetShape::kRectangle) return;
    line.start = ReadArrowhead(table, kStartArrow);
    line.end = ReadArrowhead(table, kEndArrow);
}

void ApplyShadowProperties(const CShapePropTable& table, CDrawAttr& target) {
    // Done before the test, so a shape whose fShadow is absent or false doesn't keep an earlier
    // shadow.
    target.m_Shadow.reset();
    if (table.get(fShadow) != true) return;
    CShapeAttr& shadow = target.getShapeAttr();
    shadow.shadowType = table.getSigned(Property::shadowType).value_or(0);
    shadow.setColor(ResolveColor(table, Property::shadowColor));
    shadow.setBackColor(ResolveColor(table, Property::shadowHighlight));
    shadow.opacity = table.getOpacity(Property::shadowOpacity);
    shadow.blur =
        std::max(MulDivRound(table.getSigned(Property::shadowSoftness).value_or(0), 1, kEmuInTwip), 0);
    VisitShadow(shadow, ReaderOf(table));
    // Comes last because the values it works from must have been read by then.
    shadow.offsetFromProperties();
}

void Apply3DProperties(const CShapePropTable& table, CPresetShape& target) {
    if (table.hasAny(Property::perspectiveType, Property::perspectiveBooleans)) {
        VisitPerspective(target.m_Perspective.emplace(), ReaderOf(table));
        // The record is kept with isOn false if the effect is off, so its values aren't lost.
        target.m_Perspective->isOn = table.get(fPerspective) == true;
    }
    if (table.hasAny(Property::c3DSpecularAmt, Property::object3DBooleans)) {
        Object3DProperties& object = target.m_Object3D.emplace();
        VisitObject3D(object, ReaderOf(table));
        // The visitor has stored the raw number, which may be an index, so it is replaced by the
        // resolved colour. A zero is left alone.
        if (object.extrusionColor != 0)
            object.extrusionColor = ResolveColor(table, Property::c3DExtrusionColor);
        object.isOn = table.get(f3D) == true;
        object.isMetallic = table.get(fc3DMetallic) == true;
        object.usesExtrusionColor = table.get(fc3DUseExtrusionColor) == true;
    }
    if (table.hasAny(Property::c3DYRotationAngle, Property::style3DBooleans)) {
        VisitScene3D(target.m_Scene3D.emplace(), ReaderOf(table));
        target.m_Scene3D->isParallel = table.get(fc3DParallel).value_or(true);
    }
}

}  // namespace kx::art

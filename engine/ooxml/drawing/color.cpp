/*
 * Reads DrawingML colours and turns them into pixel colours. createDmlColor stores the kind, the
 * name and whatever base colour the attributes give, then passes the element's children to the new
 * DmlColor, which collects them as a list of transforms. The list waits until getColor, which
 * starts from the base, the placeholder or the scheme and runs the transforms in document order.
 * DmlColorScheme looks a name up through an optional colour map and resolves the slot it finds.
 */
#include "engine/ooxml/drawing/color.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/common/xml/xml_values.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/shape/geometry/shade.h"

namespace kx::dml {

namespace {

using Transform = DmlColorTransform::Kind;

// Percentages count in thousandths, so 50% is 50000. Being a double, it keeps the divisions below
// from truncating.
constexpr double kHundredPercent = 100000;
// Angles count 60000 to the degree, so a full turn is 21600000.
constexpr double kFullTurn = 360 * 60000.0;

// clang-format off
constexpr Named<DmlColor::Kind> kColorElements[] = {
    {"schemeClr", DmlColor::Kind::scheme}, {"srgbClr", DmlColor::Kind::srgb}, {"sysClr", DmlColor::Kind::system},
    {"prstClr", DmlColor::Kind::preset}, {"scrgbClr", DmlColor::Kind::scrgb}, {"hslClr", DmlColor::Kind::hsl}};

// The last four names are aliases for when no colour map supplies a slot. fillColorMap also uses
// this table to tell which attributes are mappings.
constexpr Named<ColorSlot> kSlots[] = {
    {"lt1", ColorSlot::lt1}, {"dk1", ColorSlot::dk1}, {"lt2", ColorSlot::lt2}, {"dk2", ColorSlot::dk2},
    {"accent1", ColorSlot::accent1}, {"accent2", ColorSlot::accent2}, {"accent3", ColorSlot::accent3},
    {"accent4", ColorSlot::accent4}, {"accent5", ColorSlot::accent5}, {"accent6", ColorSlot::accent6},
    {"hlink", ColorSlot::hlink}, {"folHlink", ColorSlot::folHlink},
    {"bg1", ColorSlot::lt1}, {"tx1", ColorSlot::dk1}, {"bg2", ColorSlot::lt2}, {"tx2", ColorSlot::dk2}};

constexpr Named<Transform> kTransforms[] = {
    {"alpha", Transform::alpha}, {"alphaMod", Transform::alphaMod}, {"alphaOff", Transform::alphaOff},
    {"blue", Transform::blue}, {"blueMod", Transform::blueMod}, {"blueOff", Transform::blueOff},
    {"comp", Transform::comp}, {"gamma", Transform::gamma}, {"gray", Transform::gray},
    {"green", Transform::green}, {"greenMod", Transform::greenMod}, {"greenOff", Transform::greenOff},
    {"hue", Transform::hue}, {"hueMod", Transform::hueMod}, {"hueOff", Transform::hueOff},
    {"inv", Transform::inv}, {"invGamma", Transform::invGamma},
    {"lum", Transform::lum}, {"lumMod", Transform::lumMod}, {"lumOff", Transform::lumOff},
    {"red", Transform::red}, {"redMod", Transform::redMod}, {"redOff", Transform::redOff},
    {"sat", Transform::sat}, {"satMod", Transform::satMod}, {"satOff", Transform::satOff},
    {"shade", Transform::shade}, {"tint", Transform::tint}};
// clang-format on

// The transfer functions of IEC 61966-2-1.
double SrgbToLinear(double x) {
    // Input above 1 gives 1, while negative input takes the linear branch and stays negative.
    return x <= 0.04045 ? x / 12.92 : x <= 1 ? std::pow((x + 0.055) / 1.055, 2.4) : 1;
}
double LinearToSrgb(double x) {
    return x < 0.0031308 ? 12.92 * x : x < 1 ? 1.055 * std::pow(x, 1 / 2.4) - 0.055 : 1;
}

RgbFractions EachOf(const RgbFractions& rgb, double (*change)(double)) {
    return {change(rgb.red), change(rgb.green), change(rgb.blue)};
}

// The transforms may push saturation and lightness outside 0 to 1, so both are limited here, once,
// after the arithmetic. The hue is not limited; TurnedHue keeps it in range.
uint32_t ColorOf(Hsl hsl) {
    hsl.saturation = std::clamp(hsl.saturation, 0.0, 1.0);
    hsl.lightness = std::clamp(hsl.lightness, 0.0, 1.0);
    return ColorOf(HslToRgb(hsl));
}

int32_t ToByteScale(int32_t value) { return ToInt(value * 255.0 / kHundredPercent); }

// Limited before the cast, as 120000 becomes 306, which would wrap to 50 in a byte.
uint8_t AlphaOf(int32_t value) { return static_cast<uint8_t>(std::clamp(ToByteScale(value), 0, 255)); }

// Mixes the colour with a grey in linear light; `share` is the proportion of the colour.
uint32_t MixLinear(uint32_t color, double share, double grey) {
    // The grey is given in linear light, where 0 and 1 are the same as in sRGB. Half a share of a
    // full channel with black gives 0.5 linear, which is about 0.735 in sRGB and not 0.5.
    auto mix = [&](uint8_t channel) {
        return LinearToSrgb(SrgbToLinear(channel / 255.0) * share + grey * (1 - share));
    };
    return ColorOf(RgbFractions{mix(RedOf(color)), mix(GreenOf(color)), mix(BlueOf(color))});
}

uint32_t ShiftHsv(uint32_t color, int32_t Hsv::*component, int32_t value) {
    Hsv hsv = rgbToHsv(color);
    // A negative hue would eat up part of the shift, so it starts from 0.
    hsv.hue = std::max(hsv.hue, 0);
    hsv.*component = std::clamp(hsv.*component + ToByteScale(value), 0, 255);
    return hsvToRgb(hsv);
}

double TurnedHue(double hue, int32_t angle) {
    const double turned = hue + angle / kFullTurn;
    // Subtracting the floor brings the hue into one turn from either side: 0.1 turned by -5400000,
    // a quarter back, is -0.15 and becomes 0.85.
    return turned - std::floor(turned);
}

// In one step, since darkening the colour first would lose saturation by rounding.
uint32_t ScaleAndShiftLightness(uint32_t color, int32_t factor, int32_t offset) {
    Hsl hsl = RgbToHsl(RedOf(color), GreenOf(color), BlueOf(color));
    // Both steps run before ColorOf limits the result. A lightness of 0.4 with 75000 and 25000
    // gives (30000 + 25000) / 100000 = 0.55.
    hsl.lightness = (hsl.lightness * factor + offset) / kHundredPercent;
    return ColorOf(hsl);
}

// Applies one transform other than the alpha ones, which getColor handles itself. The HSL and HSV
// cases return at once; the RGB cases change one or more fractions and break to the shared
// conversion at the end.
uint32_t Apply(const DmlColorTransform& transform, uint32_t color) {
    const double p = transform.value / kHundredPercent;
    Hsl hsl = RgbToHsl(RedOf(color), GreenOf(color), BlueOf(color));
    RgbFractions rgb{RedOf(color) / 255.0, GreenOf(color) / 255.0, BlueOf(color) / 255.0};
    // clang-format off
    switch (transform.kind) {
        case Transform::hue: return ShiftHsv(color, &Hsv::hue, transform.value);
        case Transform::sat: return ShiftHsv(color, &Hsv::saturation, transform.value);
        // Flips the three channels and leaves the unused top byte at 0.
        case Transform::inv: return color ^ 0xFFFFFF;
        case Transform::shade: return MixLinear(color, p, 0);
        case Transform::tint: return MixLinear(color, p, 1);
        case Transform::lumMod: hsl.lightness *= p; return ColorOf(hsl);
        case Transform::lumOff: hsl.lightness += p; return ColorOf(hsl);
        case Transform::satOff: hsl.saturation += p; return ColorOf(hsl);
        // The value is an angle here, so it goes in unscaled instead of as p.
        case Transform::hueOff: hsl.hue = TurnedHue(hsl.hue, transform.value); return ColorOf(hsl);
        case Transform::satMod: hsl.saturation *= p; return ColorOf(hsl);
        case Transform::gamma: rgb = EachOf(rgb, LinearToSrgb); break;
        case Transform::invGamma: rgb = EachOf(rgb, SrgbToLinear); break;
        case Transform::red: rgb.red = p; break;
        case Transform::redMod: rgb.red *= p; break;
        case Transform::redOff: rgb.red += p; break;
        case Transform::green: rgb.green = p; break;
        case Transform::greenMod: rgb.green *= p; break;
        case Transform::greenOff: rgb.green += p; break;
        case Transform::blue: rgb.blue = p; break;
        case Transform::blueMod: rgb.blue *= p; break;
        case Transform::blueOff: rgb.blue += p; break;
        default: break;
    }
    // clang-format on
    return ColorOf(rgb);
}

// Finds the colour before its transforms. The kind and name of `color` must be set already, since
// system and preset colours depend on the name.
std::optional<uint32_t> ReadBase(const DmlColor& color, const AttributeReader& attributes) {
    auto fraction = [&](std::string_view name) {
        return attributes.percentage(name).value_or(0) / kHundredPercent;
    };
    switch (color.kind) {
        case DmlColor::Kind::srgb:
            // The attribute is written as RRGGBB but stored with red in the lowest byte, so FF0000
            // becomes 0x0000FF.
            return SwapRedBlue(attributes.hex("val").value_or(0));
        case DmlColor::Kind::system:
            // Without a stored last colour, "window" counts as white and other system colours as
            // black.
            return SwapRedBlue(attributes.hex("lastClr").value_or(color.name == "window" ? 0xFFFFFF : 0));
        case DmlColor::Kind::preset:
            return ColorOfDrawingName(color.name);
        case DmlColor::Kind::scrgb:
            // The attributes are in linear light, so they are converted to sRGB before becoming
            // bytes.
            return ColorOf(RgbFractions{LinearToSrgb(fraction("r")), LinearToSrgb(fraction("g")),
                                        LinearToSrgb(fraction("b"))});
        case DmlColor::Kind::hsl:
            // The upper limit is one unit short of a full turn, which keeps the fraction below 1.
            return ColorOf(Hsl{attributes.number("hue", 0, ToInt(kFullTurn) - 1).value_or(0) / kFullTurn,
                               fraction("sat"), fraction("lum")});
        case DmlColor::Kind::scheme:
            break;
    }
    // A scheme colour has no base, which makes getColor look it up in the context.
    return std::nullopt;
}

}  // namespace

std::optional<ColorSlot> ColorSlotFromName(std::string_view name) { return ValueOfName(kSlots, name); }

std::optional<ColorSlot> DmlColorMap::find(std::string_view name) const {
    auto entry = std::ranges::find(entries, name, &Entry::name);
    return entry == entries.end() ? std::nullopt : std::optional(entry->slot);
}

void fillColorMap(DmlColorMap& map, XmlAttributes attributes) {
    map.entries.clear();
    // Attributes not named after a slot are passed over. An entry with an unknown target is kept
    // and points to lt1.
    for (XmlAttribute attribute : attributes)
        if (ColorSlotFromName(attribute.name))
            map.entries.push_back(
                {std::string(attribute.name), ColorSlotFromName(attribute.value).value_or(ColorSlot::lt1)});
}

std::optional<ResolvedColor> DmlColor::getColor(const ColorContext& context) const {
    std::optional<ResolvedColor> result;
    // The placeholder must be tested before the scheme, because "phClr" is also of the scheme
    // kind. It brings its own alpha along, while a base starts opaque.
    if (base)
        result = ResolvedColor{*base};
    else if (isPlaceholderColor())
        result = context.placeholder;
    else if (kind == Kind::scheme && context.scheme)
        result = context.scheme->resolveSchemeColor(name, context.map);
    if (!result) return std::nullopt;

    // The order matters, since each transform works on the result of the one before.
    for (size_t i = 0; i < transforms.size(); ++i) {
        const DmlColorTransform& transform = transforms[i];
        // Pairs a lumMod only with a lumOff directly behind it; the pair is then applied together
        // and the index moves past the second. A lumOff that comes first is applied by itself.
        const bool isPaired = transform.kind == Transform::lumMod && i + 1 < transforms.size() &&
                              transforms[i + 1].kind == Transform::lumOff;
        // alphaMod scales the current alpha: 50000 on 128 gives about 25098, which is about 64 of
        // 255. It multiplies as double because the product may not fit 32 bits.
        if (transform.kind == Transform::alpha)
            result->alpha = AlphaOf(transform.value);
        else if (transform.kind == Transform::alphaMod)
            result->alpha = AlphaOf(ToInt(static_cast<double>(transform.value) * result->alpha / 255));
        else if (transform.kind == Transform::alphaOff)
            result->alpha =
                static_cast<uint8_t>(std::clamp(result->alpha + ToByteScale(transform.value), 0, 255));
        else if (isPaired)
            result->color = ScaleAndShiftLightness(result->color, transform.value, transforms[++i].value);
        else
            result->color = Apply(transform, result->color);
    }
    return result;
}

uint8_t DmlColor::getAlpha() const {
    uint8_t alpha = 255;
    // Needs no context, as it looks at the alpha elements alone; a later one replaces an earlier
    // one.
    for (const DmlColorTransform& transform : transforms)
        if (transform.kind == Transform::alpha) alpha = AlphaOf(transform.value);
    return alpha;
}

void DmlColor::startElement(ElementEvent& event) {
    // Appending keeps document order, on which getColor relies. A transform without a value, such
    // as inv, gets 0.
    if (std::optional<Transform> transform = ValueOfName(kTransforms, XmlLocalName(event.name)))
        transforms.push_back({*transform, AttributeReader(event).percentage("val").value_or(0)});
    event.skip = true;
}

bool createDmlColor(ElementEvent& event, std::optional<DmlColor>& color) {
    std::optional<DmlColor::Kind> kind = ValueOfName(kColorElements, XmlLocalName(event.name));
    if (!kind) {
        event.skip = true;
        return false;
    }
    const AttributeReader attributes(event);
    // emplace discards a colour read earlier into the same place, with its transforms, so the last
    // colour element in a holder wins.
    HandChildrenTo(color.emplace(), event).kind = *kind;
    // For srgbClr the attribute is the hex value, which ReadBase reads, and not a name.
    if (*kind != DmlColor::Kind::srgb) color->name = attributes.text("val");
    color->base = ReadBase(*color, attributes);
    return true;
}

std::optional<ResolvedColor> DmlColorScheme::resolveSchemeColor(std::string_view name,
                                                                const DmlColorMap* colorMap) const {
    // The map comes first, so a document can turn bg1 into dk1. A name it lacks falls back to its
    // usual slot, lt1 in this case.
    std::optional<ColorSlot> slot = colorMap ? colorMap->find(name) : std::nullopt;
    if (!slot) slot = ColorSlotFromName(name);
    return slot ? resolveByIndex(static_cast<size_t>(*slot)) : std::nullopt;
}

// Resolved without a context, so that a slot that refers to the scheme cannot cause a cycle.
std::optional<ResolvedColor> DmlColorScheme::resolveByIndex(size_t slot) const {
    // The range check covers callers that pass an index of their own. A slot that was never read
    // holds no colour and gives nothing.
    return slot < slots.size() ? slots[slot].getColor({}) : std::nullopt;
}

void DmlColorScheme::startElement(ElementEvent& event) {
    // The slot element itself carries no colour; its holder receives the children and creates the
    // colour from them. The array has one place for each enumerator, so the cast stays in range.
    if (std::optional<ColorSlot> slot = ColorSlotFromName(XmlLocalName(event.name)))
        HandChildrenTo(slots[static_cast<size_t>(*slot)], event);
    else
        event.skip = true;
}

}  // namespace kx::dml

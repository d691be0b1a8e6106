/*
 * Turns effect elements into DmlEffect records. createDmlEffect looks the element's local name up
 * in a table and fills one record from the attributes. A list appends that record and hands it the
 * element's children, which the record then sorts by its own kind into nested effects, a fill or
 * up to two colours. A container keeps effectLst and effectDag apart and searches them in that
 * order. Elements that fit nowhere are marked to be skipped.
 */
#include "engine/ooxml/drawing/effect.h"

#include "engine/ooxml/drawing/fill.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

using Kind = DmlEffect::Kind;

// clang-format off
constexpr Named<Kind> kEffects[] = {
    {"alphaBiLevel", Kind::alphaBiLevel}, {"alphaCeiling", Kind::alphaCeiling}, {"alphaFloor", Kind::alphaFloor},
    {"alphaInv", Kind::alphaInv}, {"alphaMod", Kind::alphaMod}, {"alphaModFix", Kind::alphaModFix},
    {"alphaOutset", Kind::alphaOutset}, {"alphaRepl", Kind::alphaRepl}, {"biLevel", Kind::biLevel},
    {"blend", Kind::blend}, {"blur", Kind::blur}, {"clrChange", Kind::clrChange}, {"clrRepl", Kind::clrRepl},
    {"cont", Kind::cont}, {"duotone", Kind::duotone}, {"effect", Kind::effect}, {"fill", Kind::fill},
    {"fillOverlay", Kind::fillOverlay}, {"glow", Kind::glow}, {"grayscl", Kind::grayscl}, {"hsl", Kind::hsl},
    {"lum", Kind::lum}, {"relOff", Kind::relOff}, {"innerShdw", Kind::innerShdw}, {"outerShdw", Kind::outerShdw},
    {"prstShdw", Kind::prstShdw}, {"reflection", Kind::reflection}, {"softEdge", Kind::softEdge},
    {"tint", Kind::tint}, {"xfrm", Kind::xfrm}};

constexpr Named<RectAlignment> kAlignments[] = {
    {"b", RectAlignment::bottom}, {"bl", RectAlignment::bottomLeft}, {"br", RectAlignment::bottomRight},
    {"ctr", RectAlignment::center}, {"l", RectAlignment::left}, {"r", RectAlignment::right},
    {"t", RectAlignment::top}, {"tl", RectAlignment::topLeft}, {"tr", RectAlignment::topRight}};

constexpr Named<DmlEffect::Blend> kBlends[] = {
    {"darken", DmlEffect::Blend::darken}, {"lighten", DmlEffect::Blend::lighten},
    {"mult", DmlEffect::Blend::multiply}, {"over", DmlEffect::Blend::over}, {"screen", DmlEffect::Blend::screen}};

// The attributes that are stored in the units of the file.
constexpr Named<int32_t DmlEffect::*> kNumbers[] = {
    {"amt", &DmlEffect::amount}, {"thresh", &DmlEffect::amount}, {"a", &DmlEffect::amount},
    {"rad", &DmlEffect::radius}, {"blurRad", &DmlEffect::radius}, {"dist", &DmlEffect::distance},
    {"hue", &DmlEffect::hue}, {"sat", &DmlEffect::saturation}, {"lum", &DmlEffect::luminance},
    {"tx", &DmlEffect::offsetX}, {"ty", &DmlEffect::offsetY}, {"sx", &DmlEffect::scaleX},
    {"sy", &DmlEffect::scaleY}, {"kx", &DmlEffect::skewX}, {"ky", &DmlEffect::skewY},
    {"stA", &DmlEffect::startAlpha}, {"stPos", &DmlEffect::startPosition}, {"endA", &DmlEffect::endAlpha},
    {"endPos", &DmlEffect::endPosition}, {"fadeDir", &DmlEffect::fadeDirection}};
// clang-format on

int32_t PresetShadowOf(std::string_view name) {
    constexpr std::string_view kPrefix = "shdw";
    constexpr int32_t kPlainShadow = 14, kLastShadow = 19;
    // A name without the prefix, or with a number that cannot be parsed, becomes 0 and so falls
    // out of the range tested below.
    const int32_t number =
        name.starts_with(kPrefix) ? ParseBounded(name.substr(kPrefix.size())).value_or(0) : 0;
    // The result counts from 0: "shdw1" gives 0 and "shdw14" gives 13. A number out of range, such
    // as that of "shdw20", falls back to 14 and also gives 13.
    return (number >= 1 && number <= kLastShadow ? number : kPlainShadow) - 1;
}

}  // namespace

// Shared with the tile of a picture fill, whose alignment uses the same names.
std::optional<RectAlignment> RectAlignmentFromName(std::string_view name) {
    return ValueOfName(kAlignments, name);
}

std::optional<DmlEffect> createDmlEffect(const ElementEvent& event) {
    std::optional<Kind> kind = ValueOfName(kEffects, XmlLocalName(event.name));
    if (!kind) return std::nullopt;
    const AttributeReader attributes(event);
    DmlEffect effect;
    effect.kind = *kind;
    // Without amt the picture stays opaque. The member's default of 0 would make
    // DmlBlipFill::getAlpha return 0. This must come before the loop, which overwrites it with a
    // given amount.
    if (*kind == Kind::alphaModFix) effect.amount = 100000;
    // Several names lead to one field, for instance amt, thresh and a to the amount. If an element
    // had more than one of them, the later entry of the table would win.
    for (const auto& [name, field] : kNumbers) SetIfGiven(effect.*field, attributes.percentage(name));
    SetIfGiven(effect.direction, ReadDegrees(attributes, "dir"));
    // From thousandths of a percent to whole percent, cut towards zero: 20500 becomes 20 and
    // -20500 becomes -20.
    effect.brightness = attributes.percentage("bright").value_or(0) / 1000;
    effect.contrast = attributes.percentage("contrast").value_or(0) / 1000;
    attributes.update("algn", kAlignments, effect.alignment);
    attributes.update("blend", kBlends, effect.blend);
    if (*kind == Kind::prstShdw) effect.presetShadow = PresetShadowOf(attributes.text("prst"));
    SetIfGiven(effect.grows, attributes.flag("grow"));
    SetIfGiven(effect.usesAlpha, attributes.flag("useA"));
    SetIfGiven(effect.rotateWithShape, attributes.flag("rotWithShape"));
    effect.isTree = attributes.text("type") == "tree";
    // An effect element only refers to a container by its name, so its name comes from another
    // attribute.
    effect.name = attributes.text(*kind == Kind::effect ? "ref" : "name");
    return effect;
}

// The kind is tested before the child's name, because the same child can mean different things: a
// solidFill belongs to the fill of a fillOverlay, but is an unknown element to a list of effects.
void DmlEffect::startElement(ElementEvent& event) {
    const std::string_view child = XmlLocalName(event.name);
    if (kind == Kind::alphaMod || kind == Kind::blend || kind == Kind::cont) {
        nested.startElement(event);
    } else if (kind == Kind::fill || kind == Kind::fillOverlay) {
        fill = createDmlFill(event);
        event.skip = !fill;
    } else if (child == "clrFrom" || child == "clrTo") {
        // These two wrap their colour in an element of their own, so the holder gets their
        // children. In the branches below the child is itself the colour, and the holder gets the
        // event directly.
        HandChildrenTo(child == "clrFrom" ? color : secondColor, event);
    } else if (!color.color) {
        // Unwrapped colours are told apart by order alone. The first of a duotone fills this
        // holder, the second finds it taken and goes to the other, and a third is skipped.
        color.startElement(event);
    } else if (!secondColor.color) {
        secondColor.startElement(event);
    } else {
        event.skip = true;
    }
}

const DmlEffect* DmlEffectList::find(Kind kind) const {
    // Searches from the back, so that a repeated effect replaces the earlier one. Effects inside a
    // container's nested list are not searched. The pointer is into the vector and becomes invalid
    // when the list grows.
    for (auto effect = effects.rbegin(); effect != effects.rend(); ++effect)
        if (effect->kind == kind) return &*effect;
    return nullptr;
}

void DmlEffectList::startElement(ElementEvent& event) {
    // The children are read into the element of the vector itself. The reference holds for that
    // time, as the next effect is appended only when a sibling starts.
    if (std::optional<DmlEffect> effect = createDmlEffect(event))
        HandChildrenTo(effects.emplace_back(std::move(*effect)), event);
    else
        event.skip = true;
}

const DmlEffect* DmlEffectContainer::find(DmlEffect::Kind kind) const {
    // An effect of effectLst wins over one of the same kind in effectDag, whatever their order in
    // the file.
    const DmlEffect* effect = effectLst.find(kind);
    return effect ? effect : effectDag.find(kind);
}

void DmlEffectContainer::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (isListElement(name))
        HandChildrenTo(name == "effectLst" ? effectLst : effectDag, event);
    else
        event.skip = true;
}

}  // namespace kx::dml

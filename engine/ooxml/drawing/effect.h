// The effects of DrawingML (ECMA-376 20.1.8): shadows, glows and reflections of shapes, and colour changes of
// pictures.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/drawing/color.h"

namespace kx::dml {

class DmlEffect;
class DmlFill;

enum class RectAlignment : uint8_t {
    bottom,
    bottomLeft,
    bottomRight,
    center,
    left,
    right,
    top,
    topLeft,
    topRight
};
std::optional<RectAlignment> RectAlignmentFromName(std::string_view name);

// The handler of an element whose children are effects: effectLst, effectDag, blip.
class DmlEffectList : public ElementHandler {
public:
    // clang-format off
    enum class Kind : uint8_t {
        alphaBiLevel = 1, alphaCeiling, alphaFloor, alphaInv, alphaMod, alphaModFix, alphaOutset, alphaRepl,
        biLevel, blend, blur, clrChange, clrRepl, cont, duotone, effect, fill, fillOverlay, glow, grayscl, hsl,
        lum, relOff, innerShdw, outerShdw, prstShdw, reflection, softEdge, tint, xfrm
    };
    // clang-format on

    std::vector<DmlEffect> effects;

    // The last of its kind; null without one.
    const DmlEffect* find(Kind kind) const;

    void startElement(ElementEvent& event) override;
};

// All kinds share one record: an attribute has the same meaning in all of them, and fields of missing
// attributes keep their defaults. Lengths are EMU, proportions thousandths of a percent.
class DmlEffect : public ElementHandler {
public:
    using Kind = DmlEffectList::Kind;
    enum class Blend : uint8_t { darken, lighten, multiply, over, screen };

    Kind kind = Kind::cont;
    int32_t amount = 0;      // amt, thresh, a
    int32_t radius = 0;      // rad, blurRad
    int32_t direction = 0;   // degrees, clockwise
    int32_t distance = 0;    //
    int32_t brightness = 0;  // percent
    int32_t contrast = 0;    // percent
    int32_t hue = 0;         // 60,000ths of a degree
    int32_t saturation = 0;
    int32_t luminance = 0;
    int32_t offsetX = 0;
    int32_t offsetY = 0;
    int32_t scaleX = 100000;
    int32_t scaleY = 100000;
    int32_t skewX = 0;  // 60,000ths of a degree
    int32_t skewY = 0;
    RectAlignment alignment = RectAlignment::bottom;
    int32_t presetShadow = 0;  // 0 for "shdw1"
    // The fading of a reflection.
    int32_t startAlpha = 0;
    int32_t startPosition = 0;
    int32_t endAlpha = 0;
    int32_t endPosition = 0;
    int32_t fadeDirection = 0;  // 60,000ths of a degree
    Blend blend = Blend::darken;
    bool grows = false;
    bool usesAlpha = false;
    bool rotateWithShape = false;
    bool isTree = false;
    std::string name;  // of a container, or of the referenced one

    DmlColorHolder color;        // also the first of a duotone, and the original of a colour change
    DmlColorHolder secondColor;  // of a duotone, and the result of a colour change
    std::shared_ptr<DmlFill> fill;
    DmlEffectList nested;

    void startElement(ElementEvent& event) override;
};

// The effect that starts with this element, from its attributes; nothing for any other element.
std::optional<DmlEffect> createDmlEffect(const ElementEvent& event);

// The effects of a shape, a run, or an effect style of the theme.
class DmlEffectContainer : public ElementHandler {
public:
    DmlEffectList effectLst;
    DmlEffectList effectDag;

    static bool isListElement(std::string_view localName) {
        return localName == "effectLst" || localName == "effectDag";
    }
    const DmlEffect* find(DmlEffect::Kind kind) const;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml

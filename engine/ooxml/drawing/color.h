// The colours of DrawingML (ECMA-376 20.1.2.3). They are stored as in the file, and resolved on request with
// the theme that applies.
//
// Like all records of this folder they are the handlers of their own elements, skip unknown ones, and can be
// copied after they have been read.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/common/xml/element_handler.h"

namespace kx::dml {

class DmlColorScheme;

struct ResolvedColor {
    uint32_t color = 0;  // 0x00BBGGRR
    uint8_t alpha = 255;

    friend bool operator==(const ResolvedColor&, const ResolvedColor&) = default;
};

// In the order of the theme colours in workbooks.
enum class ColorSlot : uint8_t {
    lt1,
    dk1,
    lt2,
    dk2,
    accent1,
    accent2,
    accent3,
    accent4,
    accent5,
    accent6,
    hlink,
    folHlink
};
constexpr size_t kColorSlotCount = 12;

// "dk1", "accent2" and so on; also "tx1" and "bg1" in their usual meaning.
std::optional<ColorSlot> ColorSlotFromName(std::string_view name);

// Maps "bg1", "tx1" and the other logical names of a slide master or document to slots of the scheme.
struct DmlColorMap {
    struct Entry {
        std::string name;
        ColorSlot slot = ColorSlot::lt1;
    };
    std::vector<Entry> entries;

    std::optional<ColorSlot> find(std::string_view name) const;
};

// From the attributes of clrMap or overrideClrMapping.
void fillColorMap(DmlColorMap& map, XmlAttributes attributes);

// The data for resolving scheme colours. Each member may be missing.
struct ColorContext {
    const DmlColorScheme* scheme = nullptr;
    const DmlColorMap* map = nullptr;
    std::optional<ResolvedColor> placeholder;  // "phClr": the colour of the shape's style reference
};

struct DmlColorTransform {
    // clang-format off
    enum class Kind : uint8_t {
        alpha, alphaMod, alphaOff, blue, blueMod, blueOff, comp, gamma, gray, green, greenMod, greenOff, hue,
        hueMod, hueOff, inv, invGamma, lum, lumMod, lumOff, red, redMod, redOff, sat, satMod, satOff, shade,
        tint
    };
    // clang-format on
    Kind kind;
    int32_t value = 0;  // thousandths of a percent
};

class DmlColor : public ElementHandler {
public:
    enum class Kind : uint8_t { hsl = 1, preset, scheme, scrgb, srgb, system };

    Kind kind = Kind::srgb;
    std::string name;  // of a preset, scheme or system colour
    // 0x00BBGGRR before the transforms; nothing for scheme colours and unknown presets.
    std::optional<uint32_t> base;
    std::vector<DmlColorTransform> transforms;

    // Nothing when it refers to something that is missing in the context.
    std::optional<ResolvedColor> getColor(const ColorContext& context) const;
    uint8_t getAlpha() const;
    bool isPlaceholderColor() const { return kind == Kind::scheme && name == "phClr"; }

    void startElement(ElementEvent& event) override;
};

// Reads a colour element into `color`, which gets its children. Returns false for any other element, which is
// skipped.
bool createDmlColor(ElementEvent& event, std::optional<DmlColor>& color);

// The handler of an element that contains one colour: a gradient stop, a slot of the scheme, a bullet's
// colour.
class DmlColorHolder : public ElementHandler {
public:
    std::optional<DmlColor> color;

    std::optional<ResolvedColor> getColor(const ColorContext& context) const {
        return color ? color->getColor(context) : std::nullopt;
    }
    uint8_t getAlpha() const { return color ? color->getAlpha() : 255; }
    bool usesPlaceholderColor() const { return color && color->isPlaceholderColor(); }

    void startElement(ElementEvent& event) override { createDmlColor(event, color); }
};

class DmlColorScheme : public ElementHandler {
public:
    std::array<DmlColorHolder, kColorSlotCount> slots;
    DmlColorMap map;  // of the document or of an extra scheme; used only when it is passed explicitly

    ColorContext mappedContext() const { return {this, &map}; }
    // Nothing for an unknown name, or a slot that is missing in the theme.
    std::optional<ResolvedColor> resolveSchemeColor(std::string_view name, const DmlColorMap* colorMap) const;
    std::optional<ResolvedColor> resolveByIndex(size_t slot) const;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml

// The fills of DrawingML (ECMA-376 20.1.8): solid, gradient, pattern and picture. They are held by shared
// pointers, so that shapes can use the fill of a theme or of a diagram's data.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/drawing/color.h"
#include "engine/ooxml/drawing/effect.h"

namespace kx::dml {

// Also used directly for a group fill, which means the fill of the enclosing group.
class DmlFill : public ElementHandler {
public:
    enum class Kind : uint8_t { solid = 1, picture, gradient, group, pattern };

    explicit DmlFill(Kind kind) : m_kind(kind) {}
    Kind kind() const { return m_kind; }
    // Null for a fill of another kind.
    template <typename Fill>
    const Fill* as() const {
        return m_kind == Fill::kKind ? static_cast<const Fill*>(this) : nullptr;
    }

    // The colour of a solid fill, or the foreground of a pattern.
    virtual std::optional<ResolvedColor> getColor(const ColorContext&) const { return std::nullopt; }
    // The background of a pattern.
    virtual std::optional<ResolvedColor> getSecondColor(const ColorContext&) const { return std::nullopt; }
    virtual bool usesPlaceholderColor() const { return false; }
    virtual uint8_t getAlpha() const { return 255; }

    void startElement(ElementEvent& event) override;

private:
    Kind m_kind;
};

// Distances from the four sides of a box, in thousandths of a percent of its size.
struct RelativeRect {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;

    bool isWhole() const { return *this == RelativeRect{}; }
    RelativeRect inWholePercent() const { return {left / 1000, top / 1000, right / 1000, bottom / 1000}; }
    friend bool operator==(const RelativeRect&, const RelativeRect&) = default;
};

enum class TileFlip : uint8_t { none, x, xy, y };

class DmlSolidFill : public DmlFill {
public:
    static constexpr Kind kKind = Kind::solid;
    DmlSolidFill() : DmlFill(kKind) {}

    DmlColorHolder holder;

    std::optional<ResolvedColor> getColor(const ColorContext& context) const override {
        return holder.getColor(context);
    }
    bool usesPlaceholderColor() const override { return holder.usesPlaceholderColor(); }
    uint8_t getAlpha() const override { return holder.getAlpha(); }
    void startElement(ElementEvent& event) override;
};

std::shared_ptr<DmlFill> MakeSolidFill(DmlColor color);

struct DmlGradientStop {
    int32_t position = 0;  // percent
    DmlColorHolder holder;
};

class DmlGradientFill : public DmlFill {
public:
    enum class Path : uint8_t { linear, circle, rect, shape };

    static constexpr Kind kKind = Kind::gradient;
    DmlGradientFill() : DmlFill(kKind) {}

    std::vector<DmlGradientStop> stops;  // in the order of the file, not necessarily by position
    std::optional<int32_t> angle;        // degrees, clockwise
    bool scaled = false;
    Path path = Path::linear;
    RelativeRect focusRect;
    RelativeRect tileRect;
    TileFlip flip = TileFlip::none;
    bool rotateWithShape = false;

    bool usesPlaceholderColor() const override;
    uint8_t getAlpha() const override { return stops.empty() ? 255 : stops.front().holder.getAlpha(); }
    void startElement(ElementEvent& event) override;
};

class DmlPatternFill : public DmlFill {
public:
    static constexpr Kind kKind = Kind::pattern;
    DmlPatternFill() : DmlFill(kKind) {}

    DmlColorHolder foreground;
    DmlColorHolder background;
    std::optional<int32_t> pattern;  // a number for FillPattern (shape/geometry/fill_patterns.h)

    std::optional<ResolvedColor> getColor(const ColorContext& context) const override {
        return foreground.getColor(context);
    }
    std::optional<ResolvedColor> getSecondColor(const ColorContext& context) const override {
        return background.getColor(context);
    }
    bool usesPlaceholderColor() const override {
        return foreground.usesPlaceholderColor() || background.usesPlaceholderColor();
    }
    uint8_t getAlpha() const override { return foreground.getAlpha(); }
    void startElement(ElementEvent& event) override;
};

struct DmlTile {
    RectAlignment alignment = RectAlignment::topLeft;
    TileFlip flip = TileFlip::none;
    int32_t scaleX = 100000;  // thousandths of a percent
    int32_t scaleY = 100000;
    int32_t offsetX = 0;  // EMU
    int32_t offsetY = 0;
};

// Has only a reference to its picture: `part` and `relationId` are arguments for OpcPackage::addImage and
// getImageInfoByRel.
class DmlBlipFill : public DmlFill {
public:
    static constexpr Kind kKind = Kind::picture;
    DmlBlipFill() : DmlFill(kKind) {}

    std::string part;
    std::string relationId;  // may lead to an address outside the package
    DmlEffectList effects;
    RelativeRect sourceRect;               // the cropped margins
    std::optional<RelativeRect> fillRect;  // of a stretched picture
    std::optional<DmlTile> tile;
    bool rotateWithShape = false;

    uint8_t getAlpha() const override;
    void startElement(ElementEvent& event) override;
};

// Creates the fill that starts with this element, and which gets its children. Returns null and does not
// change the event for any other element, including noFill.
std::shared_ptr<DmlFill> createDmlFill(ElementEvent& event);

// The fill styles of a theme. Styles refer to them by index, so a noFill is stored as null.
class DmlFillList : public ElementHandler {
public:
    std::vector<std::shared_ptr<DmlFill>> fills;

    void startElement(ElementEvent& event) override;
};

// The name for a pattern number of the model; empty for a pattern that DrawingML does not have.
std::string_view PatternName(int32_t pattern);

}  // namespace kx::dml

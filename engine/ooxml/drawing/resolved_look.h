// Resolves the fill, line and shadow of a shape, from its own properties and the theme style that it refers
// to. The results point into the shape and the theme.
#pragma once

#include <memory>
#include <optional>

#include "engine/ooxml/drawing/shape_properties.h"
#include "engine/ooxml/drawing/theme.h"
#include "engine/paint/color_stop.h"
#include "engine/paint/gradient_rings.h"
#include "engine/shape/geometry/picture_tiles.h"

namespace kx {
struct ImageAttributes;
struct ShapeLineFormat;
struct ShapeShadowFormat;
}  // namespace kx

namespace kx::dml {

// The theme, and the colour map that applies to it.
struct ThemeContext {
    const DmlTheme& theme;
    const DmlColorMap* map = nullptr;

    ColorContext colors() const { return {&theme.colorScheme, map}; }
    // With the colour of the reference for "phClr"; white when it has none.
    ColorContext colorsFor(const StyleMatrixReference* reference) const;
};

struct ResolvedFill {
    const DmlFill* fill = nullptr;  // null for none
    ColorContext colors;
    std::shared_ptr<const DmlFill>
        completed;  // owns `fill` if it was combined from the shape's and the theme's

    // The colour of a solid fill, the first stop of a gradient, or the foreground of a pattern.
    std::optional<ResolvedColor> firstColor() const;
    // The stops of a gradient, sorted by position.
    ColorStops stops() const;
    // A single colour for lines and text; for a gradient, the first of its most opaque stops.
    std::optional<ResolvedColor> plainColor() const;
};

struct ResolvedLine {
    static constexpr int32_t kDefaultWidth = 9525;

    std::optional<ResolvedColor> color;  // nothing when there is no line
    int32_t width = kDefaultWidth;       // EMU
    PresetDash dash = PresetDash::solid;
    CompoundLine compound = CompoundLine::single;
    DmlLineEnd headEnd;
    DmlLineEnd tailEnd;
    DmlLineProperties::Cap cap = DmlLineProperties::Cap::flat;
    DmlLineProperties::Join join = DmlLineProperties::Join::round;

    ShapeLineFormat toShapeLine() const;
};

struct ResolvedShadow {
    ResolvedColor color;
    VxPoint offset;    // EMU
    int32_t blur = 0;  // EMU
    // Relative to the size of the shape, and from its centre to the point that the shadow then shares with it.
    double scaleX = 1;
    double scaleY = 1;
    double slantX = 0;  // to the right for each step down
    double slantY = 0;  // down for each step to the right
    double originX = 0;
    double originY = 0;

    ShapeShadowFormat toShapeShadow() const;
};

// The centre of a gradient that spreads in rings; nothing for any other.
std::optional<RingCentre> RingCentreOf(const DmlGradientFill& gradient);

// What all of them let through, which they leave to the fill as a whole; 255 when they differ.
uint8_t takeCommonOpacity(ColorStops& stops);
// Whether there are only two stops, one at each end.
bool areEndsAlone(const ColorStops& stops);

// Any of the pointers may be null.
ResolvedFill ResolveFill(const DmlFill* own, const StyleMatrixReference* style, const ThemeContext& context);
ResolvedLine ResolveLine(const DmlLineProperties* own, const StyleMatrixReference* style,
                         const ThemeContext& context);
// An empty list of effects hides those of the style. A glow counts as a shadow.
std::optional<ResolvedShadow> ResolveShadow(const DmlEffectContainer* own, const StyleMatrixReference* style,
                                            const ThemeContext& context);

// The crop and the colour effects of a picture.
ImageAttributes PictureAttributesOf(const DmlBlipFill& blip, const ColorContext& colors);
// Nothing for a stretched one.
std::optional<PictureTiles> TilesOf(const DmlBlipFill& blip);

// Converts an optional for the arguments above.
template <typename T>
const T* OrNull(const std::optional<T>& value) {
    return value ? &*value : nullptr;
}

}  // namespace kx::dml

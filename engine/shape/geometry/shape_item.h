// The description of a drawing object: geometry, fill, line and effects. Filled by the readers and the word
// processor, and drawn by shape_draw.h.
//
// Colours are 0x00BBGGRR, with kNoColor for none; lengths are twips.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/paint/color_stop.h"
#include "engine/paint/device_context.h"
#include "engine/paint/pen_attributes.h"
#include "engine/shape/geometry/picture_tiles.h"
#include "engine/shape/geometry/shape_geometry.h"

namespace kx {

class RasterBrush;

struct ShapeLineFormat {
    uint8_t style = 0;  // PenStyle, 0 for no line
    uint8_t kind = 0;   // LineKind, 0 for no line
    uint32_t color = kNoColor;
    uint8_t opacity = 255;
    int32_t width = 0;
    LineCap cap = LineCap::butt;
    LineJoin join = LineJoin::miter;
    Arrowhead start;
    Arrowhead end;

    bool isVisible() const { return style != 0 && kind != 0 && color != kNoColor; }
};

// The display attributes of a picture in a shape. The picture itself is passed to the drawing function.
struct ShapePicture {
    ImageAttributes attributes;
    std::optional<PictureTiles> tiles;  // if empty, the picture is stretched over the shape
};

struct ShapeFill {
    enum class Type : uint16_t { none, solid, pattern, gradient, picture, texture };

    Type type = Type::none;
    uint32_t color = kNoColor;
    uint32_t backColor = kNoColor;
    uint8_t opacity = 255;
    int32_t pattern = 1;          // 1 to 59
    uint8_t gradientType = 0;     // GradientType
    uint8_t gradientVariant = 0;  // see Gradient::variant
    // For gradients with more than two colours. Their opacities are multiplied by `opacity`.
    ColorStops stops;
    // The faces of the shape are shaded by opacity instead of colour.
    bool shadesByOpacity = false;
    ShapePicture picture;
    // Whether gradients and pictures are rotated with the shape. Otherwise they stay upright and cover it.
    bool turns = true;

    // The brush fills nothing if the fill is a picture.
    RasterBrush plainBrush() const;
};

struct ShapeShadowFormat {
    enum class Type : uint8_t { none, offset, twice, distorted, embossed = 6 };

    Type type = Type::none;
    uint8_t style = 0;  // 1 to 20: the kind of a distorted shadow
    uint32_t color = 0;
    uint8_t opacity = 255;
    int32_t blur = 0;  // the width of the soft edge; ignored for distorted shadows
    VxPoint offset;
    VxPoint offset2;  // of the second copy
    // 16.16 fixed point: x to x, x to y, y to x, y to y. An `offset` shadow has the size of its shape without it.
    std::array<int32_t, 4> scale{};
    VxPoint perspective;
    VxPoint origin;  // 16.16, relative to the size of the shape

    // The default offset is in another unit than the others.
    VxPoint offsetInTwips() const { return offset == VxPoint(25400, 25400) ? VxPoint(40, 40) : offset; }
};

// Text that is drawn as a shape, warped to one of forty presets.
struct TextEffectRecord {
    std::u16string text;
    std::u16string faceName;
    int32_t fontSize = 0;  // points
    uint16_t alignment = 0;
    std::array<uint8_t, 4> styles{};  // bold, italic, underlined, struck out
    uint32_t color = kNoColor;
    uint8_t mode = 0;

    bool isBold() const { return styles[0] != 0; }
    bool isItalic() const { return styles[1] != 0; }
};

struct ShapeItem {
    explicit ShapeItem(int32_t shapeType) : geometry(shapeType) {}

    ShapeGeometry geometry;
    VxRect box{0, 0, 0, 0};  // on the page, before rotation; changed by setBox
    int32_t rotation = 0;    // degrees, clockwise
    bool flipHorizontal = false;
    bool flipVertical = false;
    ShapeLineFormat line;
    ShapeFill fill;
    ShapeShadowFormat shadow;
    ShapePicture framePicture;        // the picture of a picture frame
    TextEffectRecord textEffect;      // for types 136 to 175

    void setBox(const VxRect& twips);
    FlipMode flip() const;
    bool hasShadow() const { return shadow.type != ShapeShadowFormat::Type::none; }
};

// ---- Properties of shape types (MSOSPT numbers, and those above 202 for newer ones)

constexpr int32_t kPictureFrameType = 75;

// Whether there is anything to draw for the type.
bool IsShapeType(int32_t type);
// Whether the type has a preset outline. Otherwise documents contain its points.
bool hasPresetGeometry(int32_t type);
bool IsTextEffectShapeType(int32_t type);
// Lines and connectors, which have no fill.
bool IsLineType(int32_t type);
bool IsBracketType(int32_t type);
// Lines, arcs, brackets, and callouts with a line, which may have arrowheads.
bool IsOpenType(int32_t type);
// Whether the word processor may use its outline as one polygon.
bool usesOutlinePolygon(int32_t type);
// Whether its shadow is drawn by drawShadowStyle (shape_shadow.h).
bool drawsShadowStyles(int32_t type);

}  // namespace kx

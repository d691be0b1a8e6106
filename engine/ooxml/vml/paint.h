// The stroke, fill, shadow, picture and extrusion of a VML shape (ECMA-376 Part 4, 19.1.2). Each record
// overrides its values with the attributes of its element. Colours are stored as texts, to be parsed by
// color.h or the rules of the format.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "engine/common/xml/xml_values.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/paint/pen_attributes.h"
#include "engine/shape/effect3d/effect_records.h"
#include "engine/shape/geometry/picture_tiles.h"

namespace kx::vml {

// Return the model's numbers.
uint8_t ParseDashStyle(std::string_view text);
uint8_t ParseCompoundLineStyle(std::string_view text);

struct Stroke {
    bool on = true;
    std::string color;
    std::optional<int32_t> weight;  // twips
    double opacity = 1;
    uint8_t dashStyle = kPenSolid;
    uint8_t lineStyle = 1;
    LineCap cap = LineCap::butt;
    LineJoin join = LineJoin::round;
    Arrowhead startArrow;
    Arrowhead endArrow;

    void readAttributes(const AttributeReader& attributes, LengthUnit bareUnit);
    void readWeight(std::string_view text, LengthUnit bareUnit);
};

struct Fill {
    enum class Type : uint8_t { solid, gradient, gradientRadial, pattern, tile, frame };

    bool on = true;
    Type type = Type::solid;
    std::string color;
    std::string color2;
    std::string colorBehind;  // of a picture that leaves the shape its own fill, or "none"
    std::string colors;       // of a gradient: "0 red;.5 #ff0;1 blue"
    std::string relationId;   // of its picture or pattern
    double opacity = 1;
    bool rotate = true;  // a gradient, with the shape
    int32_t angle = 0;   // degrees
    int32_t focus = 0;   // percent
    double focusX = 0;   // fractions of the shape's size
    double focusY = 0;
    std::string extendedType;  // of o:fill

    bool isPicture() const { return type == Type::tile || type == Type::frame; }
    // The tiling of its picture; nothing for a stretched one.
    std::optional<PictureTiles> tiles() const {
        return type == Type::tile ? std::optional(PictureTiles()) : std::nullopt;
    }
    void readAttributes(const AttributeReader& attributes);
};

struct Shadow {
    // With the values of CShapeAttr::shadowType.
    enum class Type : uint8_t { single, doubled, perspective, shapeRelative, drawingRelative, emboss };

    bool on = false;
    Type type = Type::single;
    std::string color;
    double opacity = 1;
    VxPoint offset{25400, 25400};  // EMU
    VxPoint offset2;
    std::array<double, 2> origin{};  // fractions of the shape's size
    std::array<double, 6> matrix{};  // 0 if missing

    // Offsets may be percentages of the shape's size, which is in twips.
    void readAttributes(const AttributeReader& attributes, double width, double height);
};

struct ImageData {
    std::string relationId;
    std::u16string title;
    ImageCrop crop;
    double blackLevel = 0;  // -0.5 to 0.5
    double gain = 1;
    double opacity = 1;
    bool isGrayscale = false;
    bool isBilevel = false;

    void readAttributes(const AttributeReader& attributes);
};

struct Extrusion {
    Object3DProperties object;
    std::optional<Scene3DProperties> scene;  // only if the element has attributes for light or view
};
Extrusion ReadVmlExtrusion(const AttributeReader& attributes);

}  // namespace kx::vml

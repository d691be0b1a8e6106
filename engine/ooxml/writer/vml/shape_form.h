// Which VML element gives a frame its form: one of the plain ones, a shape type, or a path of its own.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/common/geometry.h"

namespace kx {
class CFrame;
class XmlElementNode;
}  // namespace kx

namespace kx::vml {

struct ShapeForm {
    enum class Kind : uint8_t { rect, roundRect, oval, typed, freeform };

    Kind kind = Kind::rect;
    int32_t shapeType = 0;  // MSOSPT, of a typed one
    std::string adjust;     // its values, where any is given
    // Of a freeform, and of a typed one with adjust values: in twips from the corner of its box.
    std::string pathAttribute;
    double arcSize = 0;  // the radius of round corners, as a fraction of the shorter side
    // A line runs from the top left corner of its box unless it is mirrored.
    bool flipH = false;
    bool flipV = false;
};

// Of a frame that is neither a group nor a picture, at this size.
ShapeForm FindShapeForm(const CFrame& frame, VxPoint size, bool hasText);

// Appends the "v:shapetype" of a typed form. One without a path gets the usual outline of its type.
void WriteShapeType(XmlElementNode& parent, const std::string& id, const ShapeForm& form, VxPoint size);

}  // namespace kx::vml

// Determines the VML element for the outline of a frame: a simple element, a shape type, or a custom path.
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
    std::string adjust;     // the adjust values; empty for the defaults
    // For a freeform, and a typed one with adjust values: in twips from the corner of its box.
    std::string pathAttribute;
    double arcSize = 0;  // the radius of round corners, as a fraction of the shorter side
    // A line runs from the top left to the bottom right corner of its box, so other directions need flips.
    bool flipH = false;
    bool flipV = false;
};

// For a frame that is not a group or a picture, with this size.
ShapeForm FindShapeForm(const CFrame& frame, VxPoint size, bool hasText);

// Appends the "v:shapetype" of a typed form. Without a path, the default outline of the type is used.
void WriteShapeType(XmlElementNode& parent, const std::string& id, const ShapeForm& form, VxPoint size);

}  // namespace kx::vml

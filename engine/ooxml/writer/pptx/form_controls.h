// The form controls of a slide (ECMA-376 19.3.2.2). The file lists them behind the shapes, each with a
// picture of itself, and has them once more in a VML drawing, which other programs go by.
#pragma once

#include <string>
#include <string_view>

#include "engine/common/xml/xml_source.h"

namespace kx::pptx {

// The form control that is or has alternatives in this element; nothing for a shape.
XmlSource FormControlOf(XmlSource element);

// The "p:spTree" of a slide with its form controls behind the shapes; empty if there is none.
std::string ShapesOfSlide(std::string_view slide);
// Puts each of these elements back where it belongs.
std::string WithShapesOfSlide(std::string_view slide, XmlSource shapes);

// Moves and deletes the shapes of the VML drawing as it was done with their controls, and with embedded
// objects, which it has as well. Both trees are from ShapesOfSlide.
std::string WithControlsOf(std::string_view drawing, XmlSource before, XmlSource now);

}  // namespace kx::pptx

// From a DrawingML object to its frame: a picture, a shape with its text, a group, a chart or a diagram.
#pragma once

#include <memory>

namespace kx {
class CFrame;
}
namespace kx::dml {
class ShapeTreeElementHandler;
}

namespace kx::docx {

class DocxModel;

// The object is placed, in twips; the members of a group still need placeGroupChildren. Null for what cannot
// be shown.
std::unique_ptr<CFrame> BuildDrawingObject(DocxModel& model, const dml::ShapeTreeElementHandler& object);

}  // namespace kx::docx

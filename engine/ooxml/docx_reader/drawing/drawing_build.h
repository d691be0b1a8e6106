// Creates the frame for a DrawingML object: a picture, a shape with its text, a group, a chart or a diagram.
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

// The object must be placed, in twips; for the members of a group, placeGroupChildren must still be called.
// Null for an unsupported object.
std::unique_ptr<CFrame> BuildDrawingObject(DocxModel& model, const dml::ShapeTreeElementHandler& object);

}  // namespace kx::docx

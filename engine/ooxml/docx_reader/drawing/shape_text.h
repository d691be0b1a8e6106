// The DrawingML text of a shape in a canvas or a diagram, as lines of the word processor.
#pragma once

#include <memory>

#include "engine/ooxml/drawing/shape_tree.h"

namespace kx {
class CFrame;
class CLineList;
}  // namespace kx

namespace kx::docx {

class DocxModel;

// Null for a shape without paragraphs.
std::unique_ptr<CLineList> buildShapeText(DocxModel& model, const dml::ShapeTreeElementHandler& shape);

// How the text stands in its frame: insets, anchor and direction.
void ApplyBodyProperties(const dml::BodyProperties& body, CFrame& frame);

}  // namespace kx::docx

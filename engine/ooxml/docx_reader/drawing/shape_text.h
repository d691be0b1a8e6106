// Converts the DrawingML text of a shape in a canvas or a diagram to lines of the word processor.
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

// Sets the insets, anchor and direction of the text in its frame.
void ApplyBodyProperties(const dml::BodyProperties& body, CFrame& frame);

}  // namespace kx::docx

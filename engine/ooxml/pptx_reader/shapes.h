// Converts the shape tree of a slide, layout or master to the shapes of the slide model.
#pragma once

#include <optional>
#include <vector>

#include "engine/ooxml/pptx_reader/slide_context.h"

namespace kx::pptx {

// Shapes without outline and text are left out. A picture, chart, diagram or object that cannot be read is
// replaced by a grey rectangle.
std::vector<ppt::SlideShape> convertShapeTree(const dml::GroupShapeHandler& tree, SlideContext& context);
std::optional<ppt::SlideShape> createSlideShape(const dml::ShapeTreeElementHandler& shape,
                                                SlideContext& context);
ppt::Placeholder MapPptxPlaceholderType(const dml::PlaceholderProps& given);

}  // namespace kx::pptx

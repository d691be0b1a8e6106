// From the shape tree of a slide, layout or master to the shapes of the slide model.
#pragma once

#include <optional>
#include <vector>

#include "engine/ooxml/pptx_reader/slide_context.h"

namespace kx::pptx {

// What has neither a form nor text is left out. A picture, chart, diagram or object that cannot be read keeps
// its room as a grey rectangle.
std::vector<ppt::SlideShape> convertShapeTree(const dml::GroupShapeHandler& tree, SlideContext& context);
std::optional<ppt::SlideShape> createSlideShape(const dml::ShapeTreeElementHandler& shape,
                                                SlideContext& context);

}  // namespace kx::pptx

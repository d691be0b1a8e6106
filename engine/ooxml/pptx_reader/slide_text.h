// Converts DrawingML text to the slide model, which has no inheritance. Each property comes from the first
// source that has it: the run or paragraph, the shape's list style, its style or its table's, the
// placeholders of layout and master, the master's text style for its kind, and the presentation's default.
#pragma once

#include "engine/ooxml/drawing/table.h"
#include "engine/ooxml/pptx_reader/slide_context.h"

namespace kx::pptx {

// Sets the text of the shape, or converts it to a text effect. A shape without a text body is not changed,
// unless it is a placeholder.
void convertShapeText(const ShapeLineage& lineage, SlideContext& context, ppt::SlideShape& shape);

// `background` is the fill of the cell. `styled` is the text format of the table's style for the cell; may be
// null.
ppt::ShapeTextFormat convertCellText(const dml::TableCellHandler& cell,
                                     const ppt::ShapeFillFormat& background,
                                     const dml::DmlRunProperties* styled, SlideContext& context);

}  // namespace kx::pptx

// Flattens DrawingML text into the slide model, which knows no inheritance. Each property comes from the
// nearest source that gives it: the run or paragraph, the shape's list style, its style or its table's, the
// placeholders of layout and master, the master's text style for its kind, and the presentation's default.
#pragma once

#include "engine/ooxml/drawing/table.h"
#include "engine/ooxml/pptx_reader/slide_context.h"

namespace kx::pptx {

// Gives the shape its text, or makes it a text effect. A shape without a text body stays as it is, unless it
// is a placeholder.
void convertShapeText(const ShapeLineage& lineage, SlideContext& context, ppt::SlideShape& shape);

// `styled` is what the table's style says about the cell's runs; it may be null.
ppt::ShapeTextFormat convertCellText(const dml::TableCellHandler& cell, const dml::DmlRunProperties* styled,
                                     SlideContext& context);

}  // namespace kx::pptx

// Converts a table to a group of the slide model: a rectangle for each cell, and a line for each border.
#pragma once

#include "engine/ooxml/drawing/table.h"
#include "engine/ooxml/pptx_reader/slide_context.h"

namespace kx::pptx {

// `shape` must have the position of the table's frame, and gets the size that columns and texts need. Returns
// false for a table without rows or columns.
bool convertTableFrame(const dml::TableHandler& table, SlideContext& context, ppt::SlideShape& shape);

}  // namespace kx::pptx

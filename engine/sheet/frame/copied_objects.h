// Objects that were copied in a text document or on a slide, for a sheet.
#pragma once

#include <memory>
#include <vector>

#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx {

class CClipContent;

namespace sheet {

// Placed from the corner of the cell on, as they lay beside each other. They are in no list yet. A chart has
// its numbers in itself, since the sheet lacks its cells. Shapes, text boxes and groups become pictures.
std::vector<std::unique_ptr<xlsShapeBase>> copiedObjects(const CClipContent& clip, xlsSheet& sheet,
                                                         CellPosition cell);

}  // namespace sheet
}  // namespace kx

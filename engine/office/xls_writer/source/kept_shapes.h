// The order in which a sheet's drawing is saved: the objects of the workbook, and in place of those that
// nobody has changed the shapes of the XLS file that they came from.
#pragma once

#include <span>
#include <vector>

#include "engine/office/xls/drawing_reader.h"
#include "engine/office/xls_writer/source/source_shapes.h"
#include "engine/sheet/model/source_cells.h"

namespace kx::xls {

// One of the two.
struct DrawnItem {
    const sheet::xlsShapeBase* object = nullptr;
    SourceShape* shape = nullptr;
};

// `objects` are those of the sheet that are to be saved. The shapes that are taken over get the places of
// today. Arrows that `isButtonKept` is not true for belong to a filter, which gets new ones.
std::vector<DrawnItem> ArrangeShapes(std::span<const sheet::xlsShapeBase* const> objects,
                                     const BiffDrawingReader::ReadDrawing& read, SourceShapes& source,
                                     const sheet::SourceCells& cells, const sheet::SourceSheet& sheet,
                                     const std::function<bool(sheet::CellPosition)>& isButtonKept);

}  // namespace kx::xls

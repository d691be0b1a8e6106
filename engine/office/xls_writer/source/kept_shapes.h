// Determines what is saved of a sheet's drawing: the objects of the workbook, or the original shapes of the
// XLS file for objects that have not changed.
#pragma once

#include <span>
#include <vector>

#include "engine/office/xls/drawing_reader.h"
#include "engine/office/xls_writer/source/source_shapes.h"
#include "engine/sheet/model/source_cells.h"

namespace kx::xls {

// Exactly one of the members is set.
struct DrawnItem {
    const sheet::xlsShapeBase* object = nullptr;
    SourceShape* shape = nullptr;
};

// `objects` are those of the sheet that are to be saved. Copied shapes get their present positions.
// `isMadeAnew` tells of a drop-down list that it is left out, since the writer or the program that opens the
// file makes it.
std::vector<DrawnItem> ArrangeShapes(std::span<const sheet::xlsShapeBase* const> objects,
                                     const BiffDrawingReader::ReadDrawing& read, SourceShapes& source,
                                     const sheet::SourceCells& cells, const sheet::SourceSheet& sheet,
                                     const std::function<bool(const SourceShape&)>& isMadeAnew);

}  // namespace kx::xls

// Drawing objects come and go as a step of the history. One that is out of its sheet belongs to the record,
// so it keeps its address for as long as a step can bring it back.
#pragma once

#include <memory>

namespace kx::sheet {

class xlsShapeBase;
class xlsSSUndoableEdit;

// In front of the others on the sheet that it was made for, and selected. Null when that sheet is full.
xlsShapeBase* insertObject(std::unique_ptr<xlsShapeBase> object, xlsSSUndoableEdit& edit);
void removeObject(xlsShapeBase& object, xlsSSUndoableEdit& edit);
// Before its ShapeProperties change.
void rememberCopy(xlsShapeBase& object, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet

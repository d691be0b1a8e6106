// Inserts and removes drawing objects as undoable steps. A removed object is owned by the undo record, so it
// keeps its address for as long as undo can restore it.
#pragma once

#include <memory>

namespace kx::sheet {

class xlsShapeBase;
class xlsSSUndoableEdit;

// Adds it in front of the other objects on the sheet that it was made for, and selects it. Null when that
// sheet is full.
xlsShapeBase* insertObject(std::unique_ptr<xlsShapeBase> object, xlsSSUndoableEdit& edit);
void removeObject(xlsShapeBase& object, xlsSSUndoableEdit& edit);
// To be called before its ShapeProperties change.
void rememberCopy(xlsShapeBase& object, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet

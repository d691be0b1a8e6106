// Inserts and removes drawing objects as undoable steps. A removed object is owned by the undo record, so it
// keeps its address for as long as undo can restore it.
#pragma once

#include <memory>
#include <vector>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsShapeBase;
class xlsSheet;
class xlsSSUndoableEdit;

// Whether the user acts on the object itself. Then it is selected when it comes, or comes back.
enum class ObjectRole : uint8_t { selected, companion };

// Adds it in front of the other objects on the sheet that it was made for. Null when that sheet is full.
xlsShapeBase* insertObject(std::unique_ptr<xlsShapeBase> object, xlsSSUndoableEdit& edit,
                           ObjectRole role = ObjectRole::selected);
// In the place of another one.
void replaceObject(xlsShapeBase& former, std::unique_ptr<xlsShapeBase> object, xlsSSUndoableEdit& edit);

// Owns the object while it is not on its sheet. Shared with the steps that take it away and bring it back.
using HeldObject = std::shared_ptr<std::unique_ptr<xlsShapeBase>>;
HeldObject removeObject(xlsShapeBase& object, xlsSSUndoableEdit& edit,
                        ObjectRole role = ObjectRole::selected);
// In a later step.
xlsShapeBase& putBackObject(const HeldObject& held, xlsSSUndoableEdit& edit);

// Those that lie on these cells as a whole, and go with them: a group only with all its members, and what
// keeps its place whatever its cells do only with the whole sheet.
std::vector<xlsShapeBase*> ObjectsOn(const xlsSheet& sheet, const xlsCellRange& cells);

// To be called before its ShapeProperties change.
void rememberCopy(xlsShapeBase& object, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet

// Columns get wider for the numbers that a user enters, pastes as text or gives another look.
#pragma once

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

// As AutoFit::widenForNumbers does it. Drawing objects keep their size.
void makeRoomForNumbers(xlsSheet& sheet, const xlsCellRange& cells, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet

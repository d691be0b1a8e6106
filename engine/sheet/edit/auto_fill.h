// Dragging the fill handle: a seed of cells goes on into the cells beside it, as copies or as a series.
#pragma once

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

enum class FillMode : uint8_t { none, copy, series };

// `target` lies right above, below, left or right of the seed, and is as broad. A single number is copied,
// and all else goes on; the control key (`inverted`) turns that round.
FillMode fillMode(const xlsSheet& sheet, const xlsCellRange& seed, const xlsCellRange& target, bool inverted);

// In a series, numbers go on by their step, a single one by 1 and a time by an hour, and days and months by
// their lists. All else is copied. False, and nothing changes, where the target may not be changed.
bool autoFill(xlsSheet& sheet, const xlsCellRange& seed, const xlsCellRange& target, FillMode mode,
              xlsSSUndoableEdit& edit);

}  // namespace kx::sheet

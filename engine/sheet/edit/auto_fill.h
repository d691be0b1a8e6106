// Dragging the fill handle: the cells beside a range of seed cells are filled with copies of it, or with the
// continuation of its series.
#pragma once

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

enum class FillMode : uint8_t { none, copy, series };

// `target` is adjacent to the seed, and as wide or as high. A single number is copied, and anything else is
// continued as a series; the control key (`inverted`) swaps the two.
FillMode fillMode(const xlsSheet& sheet, const xlsCellRange& seed, const xlsCellRange& target, bool inverted);

// In a series, numbers continue by their step (a single one by 1, a time by an hour), dates also by whole
// months, and names of days and months by their lists. Anything else is copied. Returns false, and changes
// nothing, where the target may not be changed.
bool autoFill(xlsSheet& sheet, const xlsCellRange& seed, const xlsCellRange& target, FillMode mode,
              xlsSSUndoableEdit& edit);

}  // namespace kx::sheet

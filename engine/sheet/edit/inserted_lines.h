// Which lists take in rows and columns that are inserted at one of their ends.
#pragma once

#include <vector>

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

// To be called before the insertion, for which insertCells takes them. A list is what a formula reads,
// or a chart shows.
//
// Lines behind it belong to it if they come right before its total, which is the next filled cell of its
// column. New first rows do below a heading. No first columns do: before the numbers of a row stand codes.
std::vector<LineSpan> listsTakingIn(xlsSheet& sheet, const xlsCellRange& inserted, ShiftAxis axis);

}  // namespace kx::sheet

// A sheet that is larger than the paper is printed in pieces, column of pieces by column.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

// For paper of this size in pixels. Each piece counts only the rows and columns that it shows: it begins and
// ends with a whole cell, unless the cell is larger than the paper. What follows the last piece with anything
// in it is left out, so an empty sheet has no pieces.
std::vector<GridPosition> CutSheetIntoPieces(const PageView& view, VxPoint paper);

// The zoom at which a sheet of this width is printed, for the paper of its page setup: it is not wider than
// that.
int32_t GetSheetPrintZoom(int32_t sheetWidth, std::optional<PageSize> paper);

}  // namespace kx

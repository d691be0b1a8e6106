// The paper on which a sheet is printed, and whether the sheet is made as wide as that.
#pragma once

#include "engine/common/geometry.h"

namespace kx::sheet {

class xlsSheet;
struct xlsPageSetup;

// A sheet that nobody has set up is made as wide as its paper, unless it would get smaller than this.
constexpr double kLeastPrintedScale = 0.5;

// In twips, as it is turned.
VxPoint getPaperSize(const xlsPageSetup& setup);
// What a file says of the sheet, so that others print it as we do.
bool isFittedToPage(const xlsSheet& sheet);

}  // namespace kx::sheet

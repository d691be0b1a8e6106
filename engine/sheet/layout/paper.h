// The paper on which a sheet is printed.
#pragma once

#include "engine/common/geometry.h"

namespace kx::sheet {

struct xlsPageSetup;

// In twips, as it is turned.
VxPoint getPaperSize(const xlsPageSetup& setup);

}  // namespace kx::sheet

// Drawings and groups as the VML that word processors put into their web pages. A conditional comment hides
// it from those who cannot draw it.
#pragma once

#include "engine/html/export/build_objects.h"

namespace kx::html {

void exportShape(PageWriter& writer, CFrame& frame, const Placement& placement);

}  // namespace kx::html

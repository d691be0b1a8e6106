// Writes drawings and groups as VML, as word processors do in their web pages. Conditional comments hide it
// from programs that do not support it.
#pragma once

#include "engine/html/export/build_objects.h"

namespace kx::html {

void exportShape(PageWriter& writer, CFrame& frame, const Placement& placement);

}  // namespace kx::html

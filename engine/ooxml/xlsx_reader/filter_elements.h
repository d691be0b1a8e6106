// The children of `autoFilter` (ECMA-376 18.3.2).
#pragma once

#include "engine/common/xml/element_handler.h"
#include "engine/sheet/model/auto_filter.h"

namespace kx::xlsx {

void ReadFilterElement(const ElementEvent& event, sheet::xlsAutoFilter& filter);

}  // namespace kx::xlsx

// The outline of the open PDF, level by level.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/api/protocol/outline_item.h"

namespace kx {

// The children of an item, or of VxOutlineItem::kTopLevel. The handle comes from the app and may be any
// number: an unknown one has no children.
std::vector<VxOutlineItem> GetPdfOutlineChildren(int32_t parent);

}  // namespace kx

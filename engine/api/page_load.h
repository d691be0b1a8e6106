// Makes pages of the open document current, and reads those that nobody looks at yet. Pages come from the
// store when they are kept there, else from the document's reader.
//
// A page that cannot be read costs that page only: an empty one of its size stands in its place, and
// Status().error tells why.
#pragma once

#include <cstdint>

namespace kx {

struct EngineContext;

// One page before it is shown. False when it cannot be kept, or not now because memory is low.
bool LoadPageOnDemand(EngineContext& context, int32_t page);

}  // namespace kx

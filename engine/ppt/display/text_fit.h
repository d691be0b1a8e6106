// Makes texts smaller until they fit into their shapes.
#pragma once

#include <cstdint>
#include <vector>

namespace kx::ppt {

struct SlideShape;

// Those whose files leave that to their readers (ShapeTextFormat::Fitting), in the steps that programs for
// presentations use, down to a quarter of their size. Vertical text stays as it is. The groups must have been
// resolved (ResolveGroups), since they do not stretch the letters of their texts.
void FitTexts(std::vector<SlideShape>& shapes, int32_t slideHeight);

}  // namespace kx::ppt

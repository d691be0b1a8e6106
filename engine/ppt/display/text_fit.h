// Makes texts smaller until they fit into their shapes.
#pragma once

#include <cstdint>
#include <vector>

namespace kx::ppt {

struct SlideShape;

// Shrinks texts if the file leaves that to its reader (ShapeTextFormat::Fitting): in the steps that
// presentation programs use, down to a quarter of the size. Vertical text stays as it is. The groups must
// have been resolved (ResolveGroups), since they do not stretch the letters of their texts.
void FitTexts(std::vector<SlideShape>& shapes, int32_t slideHeight);

}  // namespace kx::ppt

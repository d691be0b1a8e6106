// Some programs store tables whose rows are much lower than their texts, and enlarge them when they show the
// table.
#pragma once

namespace kx::ppt {

struct SlideShape;

// Enlarges such rows. The table must not have been resolved yet (ResolveGroups).
void EnlargeLowRows(SlideShape& table);

}  // namespace kx::ppt

// Moving the view over the page. Positions are clamped to what there is to see.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;

// Moves the page by this much; 0, 0 only clamps the position.
void ScrollView(EngineContext& context, int32_t dx, int32_t dy);
// Raises the position to at least this.
void EnsureScrollAtLeast(EngineContext& context, VxPoint position);
// To the first thing that stands on the page.
void ScrollToContentStart(EngineContext& context);
// To the item of the page that a link or a search asked for, when there is one.
void ScrollToAnchor(EngineContext& context);

// Bits of VxConfigRecord::scrollInfo.
uint32_t GetScrollAvailability(const EngineContext& context);

}  // namespace kx

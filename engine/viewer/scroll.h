// Moving the view over the page. Positions are clamped to what there is to see.
#pragma once

#include <cstdint>

namespace kx {

struct EngineContext;

void ScrollView(EngineContext& context, int32_t dx, int32_t dy);
// To the item of the page that a link or a search asked for, when there is one.
void ScrollToAnchor(EngineContext& context);

// Bits of VxConfigRecord::scrollInfo.
uint32_t GetScrollAvailability(const EngineContext& context);

}  // namespace kx

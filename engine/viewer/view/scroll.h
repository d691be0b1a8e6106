// Scrolls the view over the page. Positions are clamped to the scroll range; a page smaller than the screen
// does not scroll.
#pragma once

#include <cstdint>

#include "engine/api/protocol/view_messages.h"
#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;

// Scrolls the pages of the viewer; 0, 0 only clamps the position.
void ScrollView(EngineContext& context, int32_t dx, int32_t dy);
// The movement that a request asks for, not clamped.
VxPoint ScrollDelta(const PageView& view, const ScrollMessage& scroll);

// ---- Positions on the page
// Increases the scroll position to at least this one.
void EnsureScrollAtLeast(EngineContext& context, VxPoint position);
// Scrolls to the first item of the page, unless the view keeps its position (context.keepsPosition).
void ScrollToContentStart(EngineContext& context);

// ---- Scroll range
// Bits of VxConfigRecord::scrollInfo.
enum ScrollBits : uint32_t {
    kCanScrollLeft = 1,
    kCanScrollUp = 2,
    kCanScrollRight = 4,
    kCanScrollDown = 8,
    kHasPreviousPage = 16,  // the view is at the top, and there is a previous page
    kHasNextPage = 32,
};
// The possible directions as the user sees them, taking rotation into account.
uint32_t GetScrollAvailability(const EngineContext& context);
// The possible directions in the unrotated view.
uint32_t GetViewScrollBits(const EngineContext& context);
bool CanScroll(const EngineContext& context, VxPoint way);
// The number of line steps from one end of the page to the other.
enum class ScrollAxis : int32_t { horizontal = 0, vertical = 1 };
int32_t GetScrollStepCount(const EngineContext& context, ScrollAxis axis);

}  // namespace kx

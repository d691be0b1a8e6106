// Moving the view over the page. Positions are clamped to what there is to see; a page smaller than the
// screen stands still.
#pragma once

#include <cstdint>

#include "engine/api/protocol/view_messages.h"
#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;

// Moves the viewer's own pages; 0, 0 only clamps the position.
void ScrollView(EngineContext& context, int32_t dx, int32_t dy);
// How far a request wants the view to move. Not clamped.
VxPoint ScrollDelta(const PageView& view, const ScrollMessage& scroll);

// A view that is one bitmap keeps its place when the page's size changes: notes it as a share of the height,
// for after the next job.
void NoteScrollRatio(EngineContext& context);

// ---- Places on the page
// Raises the position to at least this.
void EnsureScrollAtLeast(EngineContext& context, VxPoint position);
// To the first thing that is on the page, unless the view keeps its position (context.keepsPosition).
void ScrollToContentStart(EngineContext& context);
// To the item of the page that a link or a search asked for, when there is one.
void ScrollToAnchor(EngineContext& context);

// ---- What can be moved
// Bits of VxConfigRecord::scrollInfo.
enum ScrollBits : uint32_t {
    kCanScrollLeft = 1,
    kCanScrollUp = 2,
    kCanScrollRight = 4,
    kCanScrollDown = 8,
    kHasPreviousPage = 16,  // the view is at the top, and there is a page before this one
    kHasNextPage = 32,
};
// The directions as the user sees them, be the view turned or not.
uint32_t GetScrollAvailability(const EngineContext& context);
// The directions of the unturned view.
uint32_t GetViewScrollBits(const EngineContext& context);
bool CanScroll(const EngineContext& context, VxPoint way);
// In how many steps of a line the page can be seen from one end to the other.
enum class ScrollAxis : int32_t { horizontal = 0, vertical = 1 };
int32_t GetScrollStepCount(const EngineContext& context, ScrollAxis axis);

}  // namespace kx

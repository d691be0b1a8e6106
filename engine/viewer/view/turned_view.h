// Views that are turned by 90, 180 or 270 degrees. Pages are laid out on the unturned view and turned when
// they are shown; points of the screen are turned back before anything else looks at them.
// A PDF has no turned view: each of its pages is turned in its place.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;

// The unturned view's size: at 90 and 270 degrees the screen's width and height change places.
VxPoint ScreenSizeOf(const PageView& view);
// Where a point or a part of the screen lies on the unturned view.
VxPoint ScreenToView(const PageView& view, VxPoint point);
VxRect ScreenToView(const PageView& view, const VxRect& area);
// A movement on the screen as one of the unturned view.
VxPoint MovementToView(const PageView& view, VxPoint movement);

// The angle after another turn, of any number of quarters either way. Other turns leave it as it is.
int32_t TurnAngle(int32_t angle, int32_t turn);
// Turns the view to this angle. A page that was fitted stays so, and one that would be smaller than the
// screen allows grows.
void TurnView(EngineContext& context, int32_t angle);

}  // namespace kx

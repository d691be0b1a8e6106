// Views that are rotated by 90, 180 or 270 degrees. Pages are laid out in the unrotated view and rotated when
// they are shown; points of the screen are converted to the unrotated view first. A PDF has no rotated view:
// its pages are rotated individually.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;
struct SelectionReport;

// The size of the unrotated view: at 90 and 270 degrees the width and height of the screen are swapped.
VxPoint ScreenSizeOf(const PageView& view);
// Convert a point or rectangle of the screen to the unrotated view.
VxPoint ScreenToView(const PageView& view, VxPoint point);
VxRect ScreenToView(const PageView& view, const VxRect& area);
// The reverse.
VxPoint ViewToScreen(const PageView& view, VxPoint point);
VxRect ViewToScreen(const PageView& view, const VxRect& area);
// An object keeps its size, and gets another place and angle.
SelectionReport ViewToScreen(const PageView& view, SelectionReport selection);
// Converts a movement on the screen to the unrotated view.
VxPoint MovementToView(const PageView& view, VxPoint movement);

// Adds a turn of any multiple of 90 degrees to an angle. Other turns are ignored.
int32_t TurnAngle(int32_t angle, int32_t turn);
// Rotates the view to this angle. A page that was fitted to the screen stays fitted, and the zoom is raised
// to the minimum if necessary.
void TurnView(EngineContext& context, int32_t angle);

}  // namespace kx

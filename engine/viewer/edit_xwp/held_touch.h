// A finger that holds an end of the selection at the view's edge.
#pragma once

namespace kx {

struct EngineContext;

// Scrolls on, with the end of the selection. False when no finger does this, or the view is at its end.
bool XwpHeldTouchStep(EngineContext& context);

}  // namespace kx

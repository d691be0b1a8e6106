// What requests change about the way in which the pages are seen, be they shown one at a time or in a strip.
#pragma once

#include "engine/api/state/message_queue.h"

namespace kx {

// Of a MessageCode::changeView.
struct ViewChange {
    bool zoomChanged = false;
    bool modeChanged = false;  // how whole pages are shown, and not only at which zoom
};
ViewChange ChangeZoom(const EngineMessage& request);

// Of a MessageCode::rotate. The new angle, or -1.
int32_t RotateView(const EngineMessage& request);

// The events that fit the page, its width or its height, or show it at its own size.
bool FitsView(uint16_t event);

}  // namespace kx

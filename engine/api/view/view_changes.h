// Changes of zoom, view mode and rotation, for single pages and the strip.
#pragma once

#include "engine/api/state/message_queue.h"

namespace kx {

// The result of a MessageCode::changeView.
struct ViewChange {
    bool zoomChanged = false;
    bool modeChanged = false;  // the view mode of whole pages, not only the zoom
};
ViewChange ChangeZoom(const EngineMessage& request);

// Executes a MessageCode::rotate. Returns the new angle, or -1.
int32_t RotateView(const EngineMessage& request);

// Whether the event fits the page, its width or its height, or shows it at its actual size.
bool FitsView(uint16_t event);

}  // namespace kx

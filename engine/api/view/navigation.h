// The app's navigation requests. Each checks the state of the view, and queues the right message or refuses.
// The messages are executed by the engine loop (dispatch.h).
//
// All return a RequestAnswer: kRequestRefused if the request is not possible in this state,
// kRequestWhileSaving if nothing could be queued.
#pragma once

#include <cstdint>

#include "engine/api/loop/gui_event.h"
#include "engine/common/geometry.h"

namespace kx {

// ---- firstPage to goToPage
int32_t PageMoveRequest(const GuiEventRecord& event, Dispatcher dispatcher);
// ---- zoomIn to togglePageBitmap, toggleTextFit
int32_t ZoomRequest(const GuiEventRecord& event, Dispatcher dispatcher);
// ---- scrollUp to scrollBy
int32_t ScrollRequest(const GuiEventRecord& event, Dispatcher dispatcher);
// caretUp to caretRight in the viewer: scrolls, and goes to the next page at the end of this one.
int32_t ArrowPageAction(EventCode key, Dispatcher dispatcher);
// ---- bookmarkOnOff to removeBookmark
int32_t BookmarkRequest(const GuiEventRecord& event, Dispatcher dispatcher);
// ---- changeScreen
int32_t ScreenChangeRequest(const GuiEventRecord& event, Dispatcher dispatcher);
bool IsSameScreenSize(int32_t width, int32_t height);

// The direction of scrollUp, scrollDown, scrollLeft and scrollRight on the screen; 0, 0 for other events.
VxPoint ScrollDirection(EventCode event);

}  // namespace kx

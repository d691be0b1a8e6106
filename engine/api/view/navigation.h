// The app's requests to move about in the document. Each looks at the view first and decides what has to be
// done, or refuses. What they queue is done by the engine loop (dispatch.h).
//
// All return a RequestAnswer: kRequestRefused for what the view cannot do now, kRequestWhileSaving when
// nothing could be queued.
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
// caretUp to caretRight, for pages that are only shown: scrolls, and goes on to the next page where this one
// ends.
int32_t ArrowPageAction(EventCode key, Dispatcher dispatcher);
// ---- bookmarkOnOff to removeBookmark
int32_t BookmarkRequest(const GuiEventRecord& event, Dispatcher dispatcher);
// ---- changeScreen
int32_t ScreenChangeRequest(const GuiEventRecord& event, Dispatcher dispatcher);
bool IsSameScreenSize(int32_t width, int32_t height);

// The way in which scrollUp, scrollDown, scrollLeft and scrollRight go on the screen; 0, 0 for other events.
VxPoint ScrollDirection(EventCode event);

}  // namespace kx

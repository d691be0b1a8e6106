// What the engine loop does to the view of the open document: pages, zoom, place, search, selection. An
// action that cannot do what it is asked leaves the view as it was.
//
// The requests that lead here are in navigation.h and gestures.h, editing in edit_dispatch.h.
#pragma once

#include <cstdint>

#include "engine/api/loop/gui_event.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/message_queue.h"
#include "engine/viewer/view/edit_mode.h"

namespace kx {

struct EngineContext;

int32_t ThumbnailRequest(const GuiEventRecord& event, Dispatcher dispatcher);

// ---- Pages, zoom and place
int32_t GoToPageAction(const GoToPageMessage& target);  // the page shown, or 0
int32_t ZoomAction(const ChangeViewMessage& change);    // the new zoom, or 0
// Both do nothing while the view is held.
void ToggleTextFitAction();
void TogglePageBitmapAction();
// To 0, 90, 180 or 270 degrees. The new angle, or -1 when it is not another one.
int32_t RotateToAction(int32_t angle);
// The device has this size now, and was turned by the angle. False when memory is short.
bool ResizeScreenAction(int32_t width, int32_t height, int32_t angle);
// Keeps zoom, place and angle for a while, or goes back to them.
void HoldViewStateAction(bool hold);

// ---- Search and marks
void SearchAction(const EngineMessage& request);
void StopSearchAction();
// False when the view need not be drawn anew for it.
bool AddLineMarkAction(const LineMarkEvent& mark, Dispatcher dispatcher);

// ---- Movement of text and slides
// The next step of what moves by itself. False when nothing does.
bool AnimationStep();

}  // namespace kx

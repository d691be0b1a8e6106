// The actions of the engine loop on the view of the open document: pages, zoom, position, search and
// selection. If an action is not possible, the view is unchanged.
//
// The corresponding requests are in navigation.h and gestures.h, editing in edit_dispatch.h.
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

// ---- Pages, zoom and position
int32_t GoToPageAction(const GoToPageMessage& target);  // returns the page shown, or 0
int32_t ZoomAction(const ChangeViewMessage& change);    // returns the new zoom, or 0
// Both do nothing while the view is held.
void ToggleTextFitAction();
void TogglePageBitmapAction();
// Rotates the view to 0, 90, 180 or 270 degrees. Returns the new angle, or -1 if it has not changed.
int32_t RotateToAction(int32_t angle);
// Must be called after the screen was resized, and rotated by this angle. Returns false if memory is short.
bool ResizeScreenAction(int32_t width, int32_t height, int32_t angle);
// Saves zoom, position and angle, or restores them.
void HoldViewStateAction(bool hold);

// ---- Search and marks
void SearchAction(const EngineMessage& request);
void StopSearchAction();
// Returns false if the view need not be redrawn.
bool AddLineMarkAction(const LineMarkEvent& mark, Dispatcher dispatcher);

// ---- Animations of text and slides
// Executes the next step of a fling or slide transition. Returns false if there is none.
bool AnimationStep();

}  // namespace kx

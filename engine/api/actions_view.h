// What the view does when it is asked to move, zoom, search and select. Every action here leaves the view as
// it was when it cannot do what it is asked.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/api/events_note.h"
#include "engine/api/events_view.h"
#include "engine/api/gui_event.h"
#include "engine/api/message_queue.h"
#include "engine/api/view_messages.h"

namespace kx {

struct EngineContext;

// ---- Requests that look at the view before they queue what has to be done. They return a RequestAnswer.
int32_t PageMoveRequest(const GuiEvent& event, Dispatcher dispatcher);
int32_t ZoomRequest(const GuiEvent& event, Dispatcher dispatcher);
int32_t ScrollRequest(const GuiEvent& event, Dispatcher dispatcher);
int32_t BookmarkRequest(const GuiEvent& event, Dispatcher dispatcher);
int32_t ScreenChangeRequest(const GuiEvent& event, Dispatcher dispatcher);
int32_t ThumbnailRequest(const GuiEvent& event, Dispatcher dispatcher);
// Queues the next step of the running gesture.
int32_t GestureTick(Dispatcher dispatcher);

bool IsSameScreenSize(int32_t width, int32_t height);

// ---- Pages, zoom and place
int32_t GoToPageAction(const GoToPageMessage& target);  // the page shown, or 0
int32_t ZoomAction(const ChangeViewMessage& change);    // the new zoom, or 0
void ZoomToDragRectAction(const VxRect& rectangle);
void ToggleTextFitAction();
void TogglePageBitmapAction();
// How far the view has moved; nothing when it could not.
std::optional<VxPoint> ScrollAction(const ScrollMessage& scroll);
// The new angle, or -1.
int32_t RotateToAction(int32_t angle);
int32_t RotateRightAction();
int32_t RotateLeftAction();
bool ResizeScreenAction(int32_t width, int32_t height, int32_t angle);
bool RelayoutXwpAction(bool layoutChanged);
void ApplySlideLayoutMode(EngineContext& context);
// Between showing pages and editing them, and between the layouts of either.
bool SwitchEditMode(EngineContext& context, EventCode mode, const ViewModeEvent& options);
// Keeps the place on the view for a while, or goes back to it.
void HoldViewStateAction(bool hold);
void SetViewBytesAction(int32_t command, int32_t option);
void PlaceSheetView(EngineContext& context);

// ---- Search and selection
void SearchAction(const EngineMessage& request);
void StopSearchAction();
void ResetSearchMarks(EngineContext& context);
void ResetViewSearchMarks(const EngineContext& context);
void ResetSheetSearch();
int32_t FindNoteObjectsAction(const SearchObjectsEvent& search);
int32_t SetTextSelectModeAction(const FindWordEvent& selection);
int32_t HyperlinkHitTest(VxPoint point);
bool SpeechTextAction(const SpeechEvent& request, Dispatcher dispatcher);
void ReportLinkItemsAction(Dispatcher dispatcher);
bool AddLineMarkAction(const LineMarkEvent& mark, Dispatcher dispatcher);

// ---- Movement
bool AnimationStep(const EngineMessage& request);
void AnimationStepAction(int32_t milliseconds);
bool HasPendingSheetWork();

}  // namespace kx

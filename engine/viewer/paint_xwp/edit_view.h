// The word processor's view of a document, which replaces the viewer's pages while the document is edited
// (edit_mode.h).
#pragma once

#include <cstdint>

#include "engine/api/protocol/event_codes.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/geometry.h"

namespace kx {

class EngineBitmap;
struct EngineContext;
struct PageView;
enum class FitMode : int32_t;

// Lays out the pages for the screen at the zoom that fits their width, loads the visible ones, and sets zoom,
// position and current page in the context.
void EnterXwpView(EngineContext& context);
void LeaveXwpView(EngineContext& context);
void RefreshXwpView(EngineContext& context);
// EventCode::webLayout puts all text on one long page, as wide as the screen; printLayout restores the pages.
// Returns false if the document is not being edited, or has no such layout.
bool XwpSetViewMode(EngineContext& context, EventCode layout);

// What is seen stays so when the screen changes. To be taken before that.
struct XwpSeen {
    bool isFitted = false;  // the page, to the screen
    bool hasFocus = false;  // the caret, or the selected object
};
XwpSeen GetXwpSeen(EngineContext& context);
// Adjusts zoom and position after the screen was resized or rotated. With `reset` the text is laid out as for
// a newly opened document.
void XwpOnViewResize(EngineContext& context, bool reset, const XwpSeen& before);
void XwpOnScreenPivot(EngineContext& context, const XwpSeen& before);
// Lays out a web page or plain text that is only read, and keeps its first visible line. False for others,
// which have pages.
bool FitReadTextToScreen(EngineContext& context);

// The origin of the view in the document, in twips, and its zoom. XwpZoom has the current values, which
// gestures change, and those of the last drawing.
struct XwpViewPlace {
    int32_t zoom = 0;
    VxPoint origin;
};
struct XwpZoom {
    XwpViewPlace now;
    XwpViewPlace drawn;
    // The last bitmap, if it covers more than the screen; else null.
    const EngineBitmap* widerPicture = nullptr;
};
XwpZoom GetXwpZoom(const EngineContext& context);
// Whether the page bitmap was painted for another zoom or position, or roughly: fingers have zoomed since.
bool IsPaintedElsewhere(const EngineContext& context);

// Runs a layout that an edit has postponed, and redraws the view. Returns true if there was one.
bool RunPendingLayoutStep(EngineContext& context, Dispatcher dispatcher);

// Whether the open document uses the word-processor model, edited or not.
bool IsTextDocumentOpen();
// Paints the part of the current page that begins at view.scroll and is as large as the bitmap.
void PaintXwpPage(const PageView& view, EngineBitmap& bitmap);

// Shows the text at the top of the view in the layout with which the document opens, where its place can be
// found again.
void ReturnToFirstLayout(EngineContext& context);
// Hides the caret. Editing is disabled until the user touches the text again.
void LeaveEditState(EngineContext& context);

// ---- Zoom and position. Sizes are in pixels, zooms in percent.

// The size of the current page.
VxPoint XwpPageSizeAtZoom(const PageView& view, int32_t zoom);
int32_t ComputeXwpFitZoom(const PageView& view, FitMode mode);
// Whether all text is on one long page, as wide as the screen.
bool IsXwpWebLayout(const PageView& view);
// Returns false if this zoom is not possible.
bool XwpSetZoom(EngineContext& context, int32_t zoom);
// Also moves this point of the view to its upper left corner, as far as the pages allow.
void XwpZoomToCorner(EngineContext& context, int32_t zoom, VxPoint corner);
// A page, and how much of it is scrolled off the upper left corner of the view.
struct XwpPlace {
    int32_t page = 1;
    VxPoint scrolledOff;
};
// Of the current page if all of it is in view, as small slides are. Else of the first page in view.
XwpPlace GetXwpPlace(const EngineContext& context);
void XwpGoToPlace(EngineContext& context, const XwpPlace& place, int32_t zoom);
// Scrolls the view and draws the newly visible part. Returns how far it has moved.
VxPoint XwpScrollAction(EngineContext& context, VxPoint delta);
// How far the view can still be scrolled in both directions, in pixels.
struct XwpScrollRoom {
    VxPoint back;
    VxPoint ahead;
};
XwpScrollRoom GetXwpScrollRoom(const EngineContext& context);
// Starts a fling at this speed, in pixels per second, or turns the page. Returns false if the view does not
// move.
bool XwpFling(EngineContext& context, VxPoint velocity, const EngineMessage& request);
// Perform the next step of the fling, of a turned page, or of the transition between slides. They return
// false if there is none.
bool XwpFlingStep(EngineContext& context);
bool XwpPageSlideStep(EngineContext& context);
bool XwpTransitionStep(EngineContext& context);
// The view while a turned page moves; null when none does.
const EngineBitmap* XwpPageSlidePicture(EngineContext& context);
// The initial scroll position of the current page: at its text rather than its margins.
VxPoint ClampToContentStart(const PageView& view, VxPoint furthest);

// Goes to the next match. Throws std::bad_alloc if the text to replace all matches with takes too much
// memory; then none is replaced.
SearchOutcome FindInDocument(EngineContext& context, const SearchEvent& search);

// Whether a web document can be laid out for the screen.
bool XwpAllowsTextFit(const EngineContext& context);

void ResetViewSearchMarks(EngineContext& context);

}  // namespace kx

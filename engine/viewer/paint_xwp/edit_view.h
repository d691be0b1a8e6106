// The word processor's view of a document, which takes the place of the viewer's pages while the document is
// edited (edit_mode.h).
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

// Lays the pages out for the screen at the zoom that fits their width, reads those that are seen, and puts
// zoom, place and current page into the context.
void EnterXwpView(EngineContext& context);
void LeaveXwpView(EngineContext& context);
void RefreshXwpView(EngineContext& context);
// EventCode::webLayout puts all text on one long page, as wide as the screen; printLayout brings the pages
// back. False when the document is not edited, or has no such layout.
bool XwpSetViewMode(EngineContext& context, EventCode layout);

// The screen has another size, or was turned: fits zoom and place to it. With `reset` the text is laid out as
// for a document that was just opened.
void XwpOnViewResize(EngineContext& context, bool reset);
void XwpOnScreenPivot(EngineContext& context);

// Where the view begins in the document, in twips, and its zoom: as the fingers have moved it, and as it was
// drawn last.
struct XwpViewPlace {
    int32_t zoom = 0;
    VxPoint origin;
};
struct XwpZoom {
    XwpViewPlace now;
    XwpViewPlace drawn;
    // What was drawn of the place, where that is more than the screen shows; else null.
    const EngineBitmap* widerPicture = nullptr;
};
XwpZoom GetXwpZoom(const EngineContext& context);

// Lays out what an edit has left for later, and shows it. True when there was anything.
bool RunPendingLayoutStep(EngineContext& context, Dispatcher dispatcher);

// Whether the word processor has the open document, be it edited or only shown.
bool IsTextDocumentOpen();
// The part of the current page that begins at view.scroll, as large as the bitmap.
void PaintXwpPage(const PageView& view, EngineBitmap& bitmap);

// Hides the caret. Nothing can be edited until the user touches the text again.
void LeaveEditState(EngineContext& context);

// ---- Its zoom and place. Sizes are pixels at a zoom, zooms percentages.

// Of the current page.
VxPoint XwpPageSizeAtZoom(const PageView& view, int32_t zoom);
int32_t ComputeXwpFitZoom(const PageView& view, FitMode mode);
// All text in one long page, as wide as the screen.
bool IsXwpWebLayout(const PageView& view);
// False when it cannot take this zoom.
bool XwpSetZoom(EngineContext& context, int32_t zoom);
// Before the app scrolls: a selection that a finger is still making stays as it is.
void EndSelectionDrag(EngineContext& context);
// Moves the view over the text and draws what comes into sight. How far it has moved.
VxPoint XwpScrollAction(EngineContext& context, VxPoint delta);
// Sets the view moving at this speed, in pixels a second, or turns the page. False when it stays where it is.
bool XwpFling(EngineContext& context, VxPoint velocity, const EngineMessage& request);
// The next step of that movement, and of the change from one slide to another. False when nothing moves.
bool XwpFlingStep(EngineContext& context);
bool XwpTransitionStep(EngineContext& context);
// Where to look first at the current page: at its text rather than its margins.
VxPoint ClampToContentStart(const PageView& view, VxPoint furthest);

// Goes to the next match.
SearchOutcome FindInDocument(EngineContext& context, const SearchEvent& search);

// Whether a web document can be laid out for the screen.
bool XwpAllowsTextFit(const EngineContext& context);

void ResetViewSearchMarks(EngineContext& context);

}  // namespace kx

/*
 * Answers the app's direct calls about the view: turning the screen, areas changed by editing,
 * free memory, animation, and PDF text and scrolling. A turn has two stages: Pivot adapts the view
 * and returns a picture at once, then posts a redraw message for the new size.
 */
#include "engine/api/view_queries.h"

#include "engine/api/actions_view.h"
#include "engine/api/api_guard.h"
#include "engine/api/document_driver.h"
#include "engine/api/jobs.h"
#include "engine/api/life_cycle.h"
#include "engine/api/senders.h"
#include "engine/api/view_state.h"
#include "engine/common/heap.h"
#include "engine/common/screen.h"
#include "engine/common/task.h"
#include "engine/viewer/context.h"
#include "engine/viewer/page_layout_view.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/scroll.h"
#include "engine/viewer/zoom.h"

namespace kx {

namespace {

// The job slot is cancelled only in these two states, so a job that is not a search goes on.
void EndSearchJob() {
    const SearchState state = Status().search.state;
    if (state == SearchState::begun || state == SearchState::searching) {
        AbortTaskSlot(TaskSlot::job, kJobCancelled);
    }
}

// While a document loads or is printed its view cannot be laid out anew.
bool MayPivot() {
    if (!IsProgressShown() || Globals().viewMode == 1) return true;
    return GetProgressKind() == ProgressKind::save || GetProgressKind() == ProgressKind::search;
}

// The page itself is drawn for the new screen by a job.
void RequestRedraw(EngineContext& context, int32_t width, int32_t height, Dispatcher dispatcher) {
    if (IsProgressShown()) return;
    NoteScrollRatio(context);
    const bool posted = EngineMessagePost({MessageCode::redraw, Number(EventCode::pivotScreen), dispatcher,
                                           ScreenEvent{.width = width, .height = height}});
    // A pump that is already active needs no second start; otherwise it is started here, after the
    // timer if the engine is not suspended.
    if (!posted || IsTaskSlotActive(TaskSlot::messagePump)) return;
    if (!Status().suspended) NotifyThreadSuspend(true, dispatcher);
    StartMessagePump();
}

bool PivotPage(EngineContext& context, int32_t width, int32_t height, bool turned) {
    const int32_t zoom = context.zoom;
    // Must be compared before the resize, as the fitting zoom depends on the size of the screen.
    const bool wasFitted = zoom == ComputeFitZoom(context, FitMode::page);
    // The resize comes first in the condition, so the new size is applied even when MayPivot then
    // forbids a new layout.
    if (!ResizeScreenAction(width, height, 0) || !MayPivot()) return false;
    if (context.isEdited()) {
        XwpOnScreenPivot(context);
        return true;
    }
    context.zoom = ChooseZoomAfterReset(context, zoom, wasFitted, turned);
    ScrollView(context, 0, 0);
    return true;
}

PictureResult Pivot(int32_t landscape, int32_t width, int32_t height, Dispatcher dispatcher) {
    // Stores the new orientation before the checks below, so it is kept even when there is no
    // document to turn.
    const bool turned = std::exchange(Globals().landscape, landscape) != landscape;
    EngineContext* context = GetEngineContext();
    if (!context || context->isOpening || context->hasFlag(EngineContext::kCaptionTicker)) return {};
    if (!IsScreenSize(width, height)) return {};
    DocumentWork work;
    if (turned && !IsProgressShown()) {
        EndSearchJob();
        ApplySlideLayoutMode(*context);
    }
    EndDrawing();
    const bool pivoted = context->isContinuous() ? context->layout->pivotScreen(width, height)
                                                 : PivotPage(*context, width, height, turned);
    PictureResult picture;
    if (pivoted) picture = Driver().currentPicture();
    // Requested even if the view could not be pivoted and the returned picture is empty.
    RequestRedraw(*context, width, height, dispatcher);
    return picture;
}

}  // namespace

PictureResult VxPivotScreen(int32_t landscape, int32_t width, int32_t height,
                            Dispatcher dispatcher) noexcept {
    return Answer(PictureResult{}, [&] { return Pivot(landscape, width, height, dispatcher); });
}

InvalidArea VxGetInvalidRect_Editor() noexcept {
    const DocumentKind kind = GetDocumentKind();
    if (!HasOpenDocument() || (kind != DocumentKind::text && kind != DocumentKind::slides)) return {};
    EngineContext& context = *GetEngineContext();
    // Reading also clears both values, so an edited area is reported once.
    InvalidArea invalid{std::exchange(context.editedArea, {0, 0, 0, 0}),
                        std::exchange(context.editIsShown, false)};
    // An area as large as the screen is reported as an empty one; the second value is not
    // affected.
    if (invalid.area == VxRect{0, 0, GetScreenWidth(), GetScreenHeight()}) invalid.area = {0, 0, 0, 0};
    return invalid;
}

int32_t VxIsImportFuntionMemory() noexcept {
    if (!HasOpenDocument()) return 0;
    // Three outcomes share one number: 0 without a document, -1 when the heap is short, otherwise
    // the free bytes, cut to INT32_MAX so that a larger size does not turn negative.
    if (EngineHeapIsShort()) return -1;
    return static_cast<int32_t>(std::min<size_t>(EngineHeapFreeBytes(), INT32_MAX));
}

void VxPlayAniGif(bool play, Dispatcher dispatcher) noexcept {
    if (!HasOpenDocument()) return;
    GetEngineContext()->playsAnimation = play;
    // Only starting needs the timer; to stop, clearing the flag is enough here. The comma gives
    // the lambda a value to return.
    if (play) Answer(false, [&] { return NotifyThreadSuspend(true, dispatcher), true; });
}

std::string VxGetPDFText(int32_t page) noexcept {
    if (!IsPdfDocument()) return {};
    return Answer(std::string(), [&] { return GetPdfPageText(page); });
}

PdfScrollInfo VxGetScrollInfo_Pdf() noexcept {
    if (!HasOpenDocument() || !IsPdfDocument()) return {};
    return Answer(PdfScrollInfo{}, [] { return GetPdfScrollInfo(); });
}

}  // namespace kx

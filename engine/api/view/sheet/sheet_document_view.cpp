/*
 * Adapts the requests of a document view to the functions that scroll, zoom and paint a worksheet.
 * A flick stores its velocity in the shared gesture state; showNextMovement then advances it by
 * the time that has passed, until the speed is zero or the sheet no longer moves. The same state
 * tells picture() whether to scale roughly, so the end of a flick calls for one more drawing.
 */
#include "engine/api/view/sheet/sheet_document_view.h"

#include "engine/api/loop/jobs.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/gestures.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/workbook/find_workbook.h"
#include "engine/viewer/workbook/sheet_actions.h"
#include "engine/viewer/workbook/sheet_view.h"

namespace kx {

bool SheetDocumentView::setZoom(int32_t zoom) { return SetSheetZoom(m_context, zoom); }

VxPoint SheetDocumentView::scrollBy(VxPoint delta) { return ScrollSheetBy(m_context, delta); }

void SheetDocumentView::flick(const EngineMessage& request) {
    GestureState& gesture = Globals().gesture = {.kind = EventCode::flick};
    FlickStart(gesture, FlickVelocity(m_context, request));
}

bool SheetDocumentView::showNextMovement(Dispatcher dispatcher) {
    GestureState& gesture = Globals().gesture;
    const uint32_t elapsed = BGetElapsedTime(gesture.startTick);
    // The start advances by the whole milliseconds just used, so a fraction is not lost between
    // ticks: 16 ms add 16000 to startTick and give FlickStep 0.016 seconds.
    gesture.startTick += elapsed * 1000;
    const VxPoint delta = FlickStep(gesture, elapsed / 1000.0);
    // At low speed a tick may yield less than a pixel; the flick goes on while there is speed
    // left.
    if (delta == VxPoint{}) return GetFlickSpeed(gesture) > 0;
    // Nothing moved although a movement was asked for, so the flick ends.
    if (scrollBy(delta) == VxPoint{}) return false;
    return RunEngineLoopStep(GestureMessage(MessageCode::flick, dispatcher));
}

int32_t SheetDocumentView::continueFlick(Dispatcher dispatcher) {
    const int32_t answer = ModelView::continueFlick(dispatcher);
    // The last picture was a rough one.
    if (!Globals().gesture.isRunning())
        RunEngineLoopStep({MessageCode::flick, Number(EventCode::flick), dispatcher, {}});
    return answer;
}

// The turned argument is ignored: a rotation and a plain resize take the same path. The result
// about the size is sent before the step that follows it.
void SheetDocumentView::changeScreen(const EngineMessage& request, bool) {
    AbortRenderJobs();
    const bool resized = resizeFor(request);
    scrollBy({});
    SendScreenSizeResult(request, resized);
    RunEngineLoopStep(request);
}

void SheetDocumentView::removeSearchMarks() { ResetSheetSearch(); }

bool SheetDocumentView::preparePage(const EngineMessage&) {
    // The worksheet is selected just when no current page is present.
    return m_context.hasCurrentPage() || SelectWorksheet(m_context, m_context.currentPage);
}

bool SheetDocumentView::isPictureUnprepared() { return IsSheetPictureUnprepared(m_context); }

void SheetDocumentView::render(const EngineMessage&) { PrepareSheetPictures(m_context); }

// Paints the sheet on each call, so the bitmap is always up to date. If memory runs out, the app keeps the
// last picture, and the workbook stays open.
const EngineBitmap* SheetDocumentView::picture() {
    const SpareEngine spare;
    // Has to exist before the rendering below, and lasts until picture() returns.
    const RoughScaling rough(Globals().gesture.isRunning());
    RefitAndRenderView(m_context);
    const EngineBitmap& sheet = m_context.buffers.page;
    return Globals().containerOperation ? DrawHalfView(m_context, sheet) : &sheet;
}

const EngineBitmap* SheetDocumentView::zoomPreview() { return picture(); }

}  // namespace kx

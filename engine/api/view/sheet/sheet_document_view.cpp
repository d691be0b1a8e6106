#include "engine/api/view/sheet/sheet_document_view.h"

#include "engine/api/loop/jobs.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/gestures.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/workbook/find_workbook.h"
#include "engine/viewer/workbook/sheet_actions.h"

namespace kx {

bool SheetDocumentView::setZoom(int32_t zoom) { return SetSheetZoom(m_context, zoom); }

VxPoint SheetDocumentView::scrollBy(VxPoint delta) { return ScrollSheetBy(m_context, delta); }

// The sheet gets the request as one of its actions, and moves at the ticks.
void SheetDocumentView::flick(const EngineMessage&) { Globals().gesture = {.kind = EventCode::flick}; }

bool SheetDocumentView::showNextMovement(Dispatcher dispatcher) {
    if (!ContinueSheetFlick(m_context)) return false;
    RefitAndRenderView(m_context);
    return RunEngineLoopStep(GestureMessage(MessageCode::flick, dispatcher));
}

void SheetDocumentView::changeScreen(const EngineMessage& request, bool) {
    EndDrawing();
    const bool resized = resizeFor(request);
    SendScreenSizeResult(request, resized);
    if (resized) RefitAndRenderView(m_context);
    RunEngineLoopStep(request);
}

void SheetDocumentView::removeSearchMarks() { ResetSheetSearch(); }

}  // namespace kx

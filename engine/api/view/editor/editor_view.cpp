#include "engine/api/view/editor/editor_view.h"

#include "engine/api/loop/jobs.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/gestures.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/view_senders.h"

namespace kx {

void EditorView::goToPage(const EngineMessage& request) {
    const int32_t page = request.record.as<GoToPageMessage>().page;
    const int32_t pageCount = Globals().document.pageCount;
    const int32_t shown = XwpGotoPage(m_context, page);
    if (shown == 0) return;
    SendPageMoveResult(request, shown, page, pageCount);
    RunEngineLoopStep(request);
}

bool EditorView::setZoom(int32_t zoom) { return SetXwpZoom(m_context, zoom); }

VxPoint EditorView::scrollBy(VxPoint delta) { return XwpScrollAction(m_context, delta); }

void EditorView::flick(const EngineMessage& request) {
    Globals().gesture = {.kind = EventCode::flick};
    if (!XwpFling(m_context, FlickVelocity(m_context, request), request)) return;
    SendResult(request, ResultCode::scrolled);
    RunEngineLoopStep(request);
}

bool EditorView::showNextMovement(Dispatcher dispatcher) {
    return AnimationStep() && RunEngineLoopStep(GestureMessage(MessageCode::movement, dispatcher));
}

void EditorView::changeScreen(const EngineMessage& request, bool turned) {
    EndDrawing();
    if (!resizeFor(request)) return;
    XwpOnViewResize(m_context, turned);
    RepaintXwpView(m_context, false);
    SendScreenSizeResult(request, true);
    RunEngineLoopStep(request);
}

bool EditorView::pivotScreen(int32_t width, int32_t height, bool) {
    if (!ResizeScreenAction(width, height, 0) || !mayPivot()) return false;
    XwpOnScreenPivot(m_context);
    return true;
}

void EditorView::showThumbnail(const EngineMessage& request) { XwpMakeThumbnails(m_context, request); }

int32_t EditorView::search(const EngineMessage& request) {
    const auto& wanted = request.record.as<SearchEvent>();
    return wanted.text.empty() ? 0 : FindInDocument(m_context, wanted);
}

void EditorView::removeSearchMarks() { ResetViewSearchMarks(m_context); }

}  // namespace kx

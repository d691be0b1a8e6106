/*
 * Changes zoom and position for views that paint from their model, and shows the result at once
 * with RunEngineLoopStep. A job is started only in endZooming(), when pictures have to be decoded
 * first. The derived class supplies the movement of a flick and the answer about pictures.
 */
#include "engine/api/view/model_view.h"

#include "engine/api/loop/jobs.h"
#include "engine/api/protocol/gui_event_record.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/view_changes.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/job_control.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

void ModelView::changeView(const EngineMessage& request) {
    const bool isForArea = request.event == Number(EventCode::zoomToRectangle);
    const ViewChange change = ChangeZoom(request);
    // Each mode has its own zoom and position, which the model does not know yet.
    const bool isZoomed = change.modeChanged ? SetZoom(m_context, m_context.zoom) : change.zoomChanged;
    // Zooming to a rectangle can move the view without changing the zoom, so it is always shown.
    if (isZoomed || isForArea) RunEngineLoopStep(request);
}

void ModelView::showZoomStep(const EngineMessage& request) { RunEngineLoopStep(request); }

void ModelView::endZooming(const EngineMessage& request) {
    const int32_t wanted = request.record.as<ZoomStepMessage>().zoom;
    const bool isThere = wanted == 0 || wanted == m_context.zoom;
    if (isThere && isPictureUnprepared() && CanStartEngineJob()) {
        RunEngineLoopStep(request);  // the last picture, scaled, until the job shows a sharp one
        // Cleared after the loop step, which still needs the running gesture to show a scaled
        // picture, and before the job starts.
        Globals().gesture.clear();
        StartEngineTask(request);
        return;
    }
    Globals().gesture.clear();
    if (SetZoom(m_context, wanted != 0 ? wanted : m_context.zoom)) RunEngineLoopStep(request);
}

void ModelView::scroll(const EngineMessage& request) {
    scrollBy(ScrollDelta(m_context, request.record.as<ScrollMessage>()));
    RunEngineLoopStep(request);
}

int32_t ModelView::continueFlick(Dispatcher dispatcher) {
    // At the end of the movement the gesture is cleared, so later ticks do not come here again.
    if (!showNextMovement(dispatcher)) Globals().gesture.clear();
    return kRequestTaken;
}

}  // namespace kx

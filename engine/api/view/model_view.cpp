#include "engine/api/view/model_view.h"

#include "engine/api/protocol/gui_event_record.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/view_changes.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

void ModelView::changeView(const EngineMessage& request) {
    const bool isForArea = request.event == Number(EventCode::zoomToRectangle);
    const ViewChange change = ChangeZoom(request);
    // Each mode has its own zoom and position, which the model does not know yet.
    const bool isZoomed = change.modeChanged ? SetZoom(m_context, m_context.zoom) : change.zoomChanged;
    if (isZoomed || isForArea) RunEngineLoopStep(request);
}

void ModelView::showZoomStep(const EngineMessage& request) { RunEngineLoopStep(request); }

void ModelView::endZooming(const EngineMessage& request) {
    Globals().gesture.clear();
    const int32_t wanted = request.record.as<ZoomStepMessage>().zoom;
    if (SetZoom(m_context, wanted != 0 ? wanted : m_context.zoom)) RunEngineLoopStep(request);
}

void ModelView::scroll(const EngineMessage& request) {
    scrollBy(ScrollDelta(m_context, request.record.as<ScrollMessage>()));
    RunEngineLoopStep(request);
}

int32_t ModelView::continueFlick(Dispatcher dispatcher) {
    if (!showNextMovement(dispatcher)) Globals().gesture.clear();
    return kRequestTaken;
}

}  // namespace kx

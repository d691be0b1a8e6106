/*
 * Carries out requests for zoom, view mode and rotation on the current engine context, which must
 * exist. ChangeZoom tests for a rectangle first, then for the two mode switches, and leaves the
 * rest to ZoomAction; its result tells the caller which sort of change took place.
 */
#include "engine/api/view/view_changes.h"

#include "engine/api/loop/gui_event.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/actions_view.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

// Relies on the order of EventCode: any event whose value lies between fitWidth and fitPage counts
// as a fit.
bool FitsView(uint16_t event) {
    return Number(EventCode::fitWidth) <= event && event <= Number(EventCode::fitPage);
}

namespace {

void ZoomToArea(const VxRect& part) {
    EngineContext& context = *GetEngineContext();
    if (context.isContinuous())
        context.layout->zoomToRect(part);
    else
        ZoomToDragRectangle(context, part);
}

}  // namespace

ViewChange ChangeZoom(const EngineMessage& request) {
    const auto& change = request.record.as<ChangeViewMessage>();
    const auto event = static_cast<EventCode>(request.event);
    if (event == EventCode::zoomToRectangle) {
        ZoomToArea(change.rectangle);
    } else if (event == EventCode::togglePageBitmap || (FitsView(request.event) && IsFixedPageMode())) {
        // A fit event in fixed page mode also comes here, and switches the mode without setting a
        // zoom.
        TogglePageBitmapAction();
        return {.modeChanged = true};
    } else if (event == EventCode::toggleTextFit ||
               (FitsView(request.event) && IsTextFitMode() && GetFileFormat() != FileFormat::plainText)) {
        // Plain text files are excepted from the fit case, so there the event goes on to
        // ZoomAction.
        ToggleTextFitAction();
        return {.modeChanged = true};
    } else {
        return {.zoomChanged = ZoomAction(change) != 0};
    }
    // Reached only after a zoom to a rectangle, which reports neither change.
    return {};
}

int32_t RotateView(const EngineMessage& request) {
    switch (static_cast<EventCode>(request.event)) {
        case EventCode::rotateRight:
            return RotateToAction(TurnAngle(GetEngineContext()->rotation, 90));
        case EventCode::rotateLeft:
            return RotateToAction(TurnAngle(GetEngineContext()->rotation, -90));
        default:
            // The message holds the angle itself, while the two turns above start from the current
            // rotation.
            return RotateToAction(request.record.as<NumberEvent>().value);
    }
}

}  // namespace kx

// Worker functions for the pen.

#include <algorithm>
#include <ranges>

#include "engine/image/bitmap/rgb.h"
#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_pointer.h"

namespace kx {

// Follows m_Editor without a test, so these calls need a document whose editor exists.
static PenState& PenOf(EngineContext& context) { return TextView(context).document.m_Editor->m_Pen; }

int32_t SetPenDrawMode(EngineContext& context, const NumberEvent& event) {
    TextView view(context);
    // Clamping before the cast keeps a stray number from becoming a mode that does not exist: -3
    // gives mode 0, and a number above selectText gives selectText.
    const auto mode =
        static_cast<PenMode>(std::clamp(event.value, 0, static_cast<int32_t>(PenMode::selectText)));
    if (mode == PenOf(context).mode) return 0;
    setPenMode(view.document, mode);
    UpdateEditorStatus(view.document);
    // Tells the caller that a selecting mode was entered; a mode that was already set gave 0
    // above.
    return mode == PenMode::selectStrokes || mode == PenMode::selectText;
}

int32_t SetPenColor(EngineContext& context, const NumberEvent& color) {
    PenOf(context).color = RgbOf(static_cast<uint32_t>(color.value));
    return 1;
}

int32_t SetPenOption(EngineContext& context, const NumberEvent& option) {
    PenOf(context).option = option.value;
    return 1;
}

int32_t SetPenSize(EngineContext& context, const NumberEvent& size) {
    constexpr int32_t kWidest = 1440;
    // A width of 0 or less becomes 1, so a stroke keeps some width; 2000 becomes 1440.
    PenOf(context).width = std::clamp(size.value, 1, kWidest);
    return 1;
}

int32_t ForwardPenPoints(EngineContext& context, const PenPointsEvent& event) {
    constexpr size_t kMostPoints = 100;
    TextView view(context);
    if (PenOf(context).mode != PenMode::draw) return 0;
    // Bounds the work of one event: points after the hundredth are not drawn, and the result is
    // still 1.
    for (const auto& [x, y] : event.points | std::views::take(kMostPoints)) {
        drawPenStrokeStep(view.document, ScreenToView(context, VxPoint::fromDoubles(x, y)));
    }
    return 1;
}

int32_t XwpDeleteMarkedObjects(EngineContext& context) {
    return deletePenStrokes(TextView(context).document);
}

int32_t VxIsHighlightArea(EngineContext& context, const NotePointEvent& place) {
    CWpDocument& document = TextView(context).document;
    // The order matters: placeAtPoint must come first, because the shading is then read from the
    // typing attributes of the caret. Asking therefore can move the caret.
    return placeAtPoint(document, ScreenToView(context, place.point)) &&
           document.m_Caret->m_TypingAttr.shaded != 0;
}

}  // namespace kx

#include "engine/api/exports/view_queries.h"

#include <algorithm>

#include "engine/api/exports/admission.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/memory/heap.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

InvalidArea VxGetInvalidRect_Editor() noexcept {
    if (!HasOpenDocument() || !GetEngineContext()->isEdited()) return {};
    EngineContext& context = *GetEngineContext();
    InvalidArea invalid{std::exchange(context.editedArea, {0, 0, 0, 0}),
                        std::exchange(context.editIsShown, false)};
    if (invalid.area == VxRect{0, 0, GetScreenWidth(), GetScreenHeight()}) invalid.area = {0, 0, 0, 0};
    return invalid;
}

VxScreenPosition VxGetScreenPos() noexcept {
    return AnswerIf(HasOpenDocument() && !GetEngineContext()->isEdited(), []() -> VxScreenPosition {
        const EngineContext& context = *GetEngineContext();
        if (context.isContinuous()) {
            const PageLayoutView::ScrollInfo strip = context.layout->virtualScrollInfo();
            return {strip.position, strip.size};
        }
        if (!context.hasCurrentPage()) return {};
        NoYield noYield;
        return {context.scroll,
                {PageWidthAtZoom(context, context.zoom), PageHeightAtZoom(context, context.zoom)}};
    });
}

int32_t VxIsImportFuntionMemory() noexcept {
    if (!HasOpenDocument()) return 0;
    if (EngineHeapIsShort()) return -1;
    return static_cast<int32_t>(std::min<size_t>(EngineHeapFreeBytes(), INT32_MAX));
}

void VxPlayAniGif(bool play, Dispatcher dispatcher) noexcept {
    if (!HasOpenDocument()) return;
    GetEngineContext()->playsAnimation = play;
    if (play) Answer(false, [&] { return NotifyThreadSuspend(AppTimer::running, dispatcher), true; });
}

std::string VxGetPDFText(int32_t page) noexcept {
    if (!IsPdfDocument()) return {};
    return Answer(std::string(), [&] { return GetPdfPageText(page); });
}

PdfScrollInfo VxGetScrollInfo_Pdf() noexcept {
    if (!HasOpenDocument() || !IsPdfDocument()) return {};
    return Answer(PdfScrollInfo{}, [] { return GetPdfScrollInfo(); });
}

void VxSelectPdfObject(int32_t kind) noexcept { SelectPdfObject(kind); }

VxRect VxGetPDFAnnotRectForView(const Annotation& annotation) noexcept {
    return Answer(VxRect(0, 0, 0, 0), [&] { return GetPdfAnnotRectForView(annotation); });
}

}  // namespace kx

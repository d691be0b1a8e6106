#include "engine/api/exports/view_queries.h"

#include <algorithm>

#include "engine/api/exports/admission.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/memory/heap.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/viewer/open/picture_reader.h"
#include "engine/viewer/output/screen_capture.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/hit_test.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

InvalidArea VxGetInvalidRect_Editor() noexcept {
    if (!HasOpenDocument() || !GetEngineContext()->isEdited()) return {};
    EngineContext& context = *GetEngineContext();
    const InvalidArea invalid{std::exchange(context.editedArea, {0, 0, 0, 0}),
                              std::exchange(context.editIsShown, false)};
    const bool isWholeScreen = invalid.area == VxRect{0, 0, GetScreenWidth(), GetScreenHeight()};
    return isWholeScreen ? InvalidArea() : invalid;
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

// ---- Points

std::optional<VxPagePoint> VxGetTouchInfo(VxPoint pixel) noexcept {
    return AnswerIf(HasOpenDocument(), [&]() -> std::optional<VxPagePoint> {
        const EngineContext& context = *GetEngineContext();
        if (!context.isEdited()) {
            const PagePoint place = ScreenPointToPage(context, pixel);
            return VxPagePoint{place.number, place.point};
        }
        CWpDocument* document = GetOpenTextDocument();
        pixel = ScreenToView(context, pixel);
        CPage* page = document ? document->m_CmdEngine->pageAtScreenPoint(pixel) : nullptr;
        if (document && !page) page = document->m_CmdEngine->getCurrentPage();
        if (!page) return {};
        return VxPagePoint{page->m_nPageNumber, document->m_CmdEngine->screenToPagePoint(page, pixel)};
    });
}

std::optional<VxPoint> VxGetTouchInfo(const VxPagePoint& place) noexcept {
    return AnswerIf(HasOpenDocument(), [&]() -> std::optional<VxPoint> {
        const EngineContext& context = *GetEngineContext();
        if (!context.isEdited()) return PagePointToScreen(context, place.point, place.page);
        CWpDocument* document = GetOpenTextDocument();
        const CPage* page = document ? document->getActivePages().getPage(place.page) : nullptr;
        if (!page) return {};
        return ViewToScreen(context, document->m_CmdEngine->docToScreenPoint(page, place.point));
    });
}

// ---- Pictures

VxImageInfo VxGetImageInfo() noexcept {
    return AnswerIf(HasOpenDocument(), [] {
        const ImageInfo image = GetImageDocumentInfo(*GetEngineContext()).value_or(ImageInfo());
        return VxImageInfo{image.width, image.height, image.bitCount};
    });
}

bool VxSaveScreenCapture(const std::string& path) noexcept {
    return AnswerIf(HasOpenDocument(), [&] {
        int32_t width = 0, height = 0;
        return SaveScreenCapture(*GetEngineContext(), NormalizePathSeparators(path), width, height);
    });
}

bool VxSaveScreenCaptureEx(const std::string& path, int32_t format, const VxRect& part) noexcept {
    return AnswerIf(HasOpenDocument(), [&] {
        return SaveScreenCaptureRect(*GetEngineContext(), NormalizePathSeparators(path), format, part);
    });
}

// ---- Memory and animations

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

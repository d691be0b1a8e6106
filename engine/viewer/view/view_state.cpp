#include "engine/viewer/view/view_state.h"

#include <algorithm>

#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/common/numbers.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/open/document_driver.h"
#include "engine/viewer/output/caption_ticker.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

bool HasOpenDocument() {
    const EngineContext* context = GetEngineContext();
    return !Status().suspended && context && context->hasDocument() && !context->isOpening;
}

DocumentKind GetDocumentKind() {
    const EngineContext* context = GetEngineContext();
    return context ? context->kind : DocumentKind::pages;
}

bool IsViewDrawPending() {
    if (IsPdfDocument()) return IsPdfModuleOpen();
    const EngineContext* context = GetEngineContext();
    return context && context->isLoading;
}

void SetDrawPending(bool pending) {
    if (EngineContext* context = GetEngineContext()) context->isLoading = pending;
}

bool IsRedrawDue() {
    if (!HasOpenDocument() || IsSheetCanvas() || GetDocumentKind() == DocumentKind::sheet) return false;
    const EngineContext& context = *GetEngineContext();
    return !context.hasZoomPreview && !context.isLoading && context.isPageStepDue;
}

void SetPageStepDue(bool isDue) {
    if (HasOpenDocument()) GetEngineContext()->isPageStepDue = isDue;
}

bool IsSingleImageDocument() {
    return HasOpenDocument() && GetEngineContext()->engineKind == EngineKind::picture;
}

bool IsPageBitmapMode() { return Globals().viewMode == 1; }

bool IsFixedPageMode() {
    if (!HasOpenDocument()) return false;
    const EngineContext& context = *GetEngineContext();
    const bool hasOwnView = context.engineKind == EngineKind::picture ||
                            context.engineKind == EngineKind::reflow ||
                            context.engineKind == EngineKind::webText;
    return !hasOwnView && context.hasFlag(EngineContext::kSingleBitmap) &&
           !context.hasFlag(EngineContext::kTextFit | EngineContext::kCaptionTicker);
}

bool IsTextFitMode() {
    return HasOpenDocument() && GetEngineContext()->hasFlag(EngineContext::kTextFit) &&
           !GetEngineContext()->hasFlag(EngineContext::kCaptionTicker);
}

bool IsWebDocumentInViewMode() {
    return Globals().webView && FileFormat::htm <= GetFileFormat() && GetFileFormat() <= FileFormat::mhtml;
}

int32_t GetTickPageCount() { return HasOpenDocument() ? Driver().pageCount() : 0; }
int32_t GetAvailablePageCount() { return HasOpenDocument() ? Driver().loadedPages() : 0; }
int32_t GetCurrentPageNumber() { return HasOpenDocument() ? GetEngineContext()->currentPage : 0; }
SearchOutcome GetSearchOutcome() {
    return HasOpenDocument() ? Status().search.result : SearchOutcome::nothing;
}
int32_t GetViewResultWord() { return HasOpenDocument() ? GetEngineContext()->viewValue : -1; }

int32_t GetZoomPhaseIndex() {
    const int32_t phase = Globals().properties.zoomPhase;
    const EngineContext* context = GetEngineContext();
    if (phase <= 0 || !context) return 0;
    return std::clamp((context->zoom - Globals().zoomRange.minimum) / phase, 0, CountZoomSteps() - 1);
}

CaptionTickerReport GetCaptionTickerState() {
    if (!HasOpenDocument() || !GetEngineContext()->hasFlag(EngineContext::kCaptionTicker)) {
        return CaptionTickerReport::none;
    }
    const CaptionTickerState* ticker = GetEngineContext()->captionTicker.get();
    if (!ticker) return CaptionTickerReport::none;
    switch (ticker->state()) {
        case CaptionTickerState::State::running:
            return CaptionTickerReport::running;
        case CaptionTickerState::State::finished:
            return CaptionTickerReport::finished;
        case CaptionTickerState::State::paused:
            return CaptionTickerReport::paused;
        case CaptionTickerState::State::ready:
            break;
    }
    return CaptionTickerReport::none;
}

const std::string& GetContextText() {
    static const std::string none;
    return HasOpenDocument() ? GetEngineContext()->text : none;
}

void FreeContextText() {
    if (EngineContext* context = GetEngineContext()) context->text.clear();
}

void ResetLoadError() {
    Status().error = kStatusWorking;
    Status().errorWasReported = false;
    Globals().failedLoad = nullptr;
}

int32_t TakeLoadError(LoadPhase phase) {
    EngineStatus& status = Status();
    if (phase == LoadPhase::afterwards && status.error == kStatusPictureFailed)
        status.error = kStatusLoaderShortOfMemory;
    if (status.errorWasReported || status.error == kStatusWorking) return 1;
    status.errorWasReported = true;
    return status.error;
}

int32_t GetJobStatusWord() { return Status().save.result; }

}  // namespace kx

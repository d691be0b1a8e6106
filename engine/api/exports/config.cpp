#include "engine/api/exports/config.h"

#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/viewer/open/document_driver.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/fit_zoom.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

VxConfigRecord lastConfig;

int32_t ReflowState(const EngineContext& context) {
    if (context.engineKind == EngineKind::picture || context.engineKind == EngineKind::reflow) return 2;
    return context.hasFlag(EngineContext::kSingleBitmap);
}

void ReadView(const EngineContext& context, VxConfigRecord& config) {
    config.currentPage = context.currentPage;
    config.isLoading = !context.loadingFailed && !Driver().isFullyLoaded();
    config.zoom = context.zoom;
    config.rotation = context.rotation;
    config.isPlainView = context.rotation == 0 && !context.hasFlag(EngineContext::kSingleBitmap) &&
                         context.engineKind != EngineKind::reflow;
    config.minimumZoom = Globals().zoomRange.minimum;
    config.maximumZoom = Globals().zoomRange.maximum;
    config.slideShowState = context.slideShowState;
    config.reflowState = ReflowState(context);
    config.continuousMode = context.isEdited() ? context.continuousText : context.isContinuous();
    config.isOnlyPage = context.isContinuous() && context.layout->isFirstPageFitted();
}

// Fills the values that depend on the page. Those that cannot be determined are unchanged.
void MeasureView(const EngineContext& context, VxConfigRecord& config) {
    config.scrollInfo = Answer(config.scrollInfo, [&] { return GetScrollAvailability(context); });
    config.zoomState = Answer(config.zoomState, [&] { return GetZoomStateBits(context); });
    config.fitToWidthZoom =
        Answer(config.fitToWidthZoom, [&] { return GetFitZoom(context, FitMode::width); });
    config.fitToHeightZoom =
        Answer(config.fitToHeightZoom, [&] { return GetFitZoom(context, FitMode::height); });
}

}  // namespace

void VxGetConfig(VxConfigRecord* config) noexcept {
    if (!config) return;
    if (HasOpenDocument()) {
        const EngineContext& context = *GetEngineContext();
        Answer(false, [&] { return ReadView(context, lastConfig), true; });
        MeasureView(context, lastConfig);
    }
    lastConfig.pageCount = Globals().document.pageCount;
    lastConfig.zoomLevel = GetZoomPhaseIndex();
    lastConfig.format = GetFileFormat();
    *config = lastConfig;
    if (Status().search.state == SearchState::searching) {
        config->currentPage = Status().search.page;
        config->pageCount = 0;
    }
}

}  // namespace kx

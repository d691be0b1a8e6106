#include "engine/viewer/view/view_senders.h"

#include "engine/api/protocol/results.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/open/document_driver.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/view_images.h"
#include "engine/viewer/view/view_state.h"

namespace kx {

// ---- Load

void SendLoadComplete(const EngineMessage& request) {
    SendResult(request, ResultCode::loadComplete, 0,
               LoadResult{.viewValue = GetViewResultWord(), .isSingleImage = IsSingleImageDocument()});
}

void SendLoadFailure(const EngineMessage& request) {
    SendResult(request, ResultCode::loadFailed, 0,
               LoadResult{TakeLoadError(LoadPhase::opening), GetViewResultWord(), IsSingleImageDocument()});
}

// ---- View

namespace {

// The app uses this value to distinguish zooms from other drawings.
int32_t DrawKind(const EngineMessage& request) {
    if (request.code != MessageCode::changeView) return 0;
    switch (static_cast<EventCode>(request.event)) {
        case EventCode::fitWidth:
            return 1;
        case EventCode::fitHeight:
            return 2;
        case EventCode::actualSize:
            return 3;
        case EventCode::fitPage:
            return 4;
        case EventCode::togglePageBitmap:
            return 5;
        case EventCode::toggleTextFit:
            return 6;
        default:
            return 7;
    }
}

// The error code for the preview of a document that needs a password, on the cover of a note.
constexpr int32_t kPreviewRefused = -23;

}  // namespace

bool RunEngineLoopStep(const EngineMessage& request) {
    if (Status().thumbnails.kind == ThumbnailKind::aroundCurrentPage) {
        if (request.code == MessageCode::goToPage) Driver().makeThumbnails(request.dispatcher);
        return false;
    }
    if (Globals().containerOperation && Status().job.result == kPreviewRefused) {
        SendLoadFailure(request);
        YieldToMainTask();
    }
    SendPendingNotifications(request);
    EngineContext* context = GetEngineContext();
    if (!context) return false;

    PictureResult picture = Driver().currentPicture();
    const bool hasPage = context->hasCurrentPage() || context->isEdited();
    picture.option = hasPage ? PictureResult::kHasPage : 0;
    if (context->firstDrawTick == 0) context->firstDrawTick = BGetTickCount();
    SendResult(request, ResultCode::drawn, DrawKind(request), std::move(picture));
    YieldToMainTask();
    return true;
}

namespace {

// What glides would stand still until its end otherwise.
bool MayShowUnfinishedView() {
    const bool isGliding = Globals().gesture.kind == EventCode::flick;
    return !Globals().containerOperation && Status().thumbnails.kind != ThumbnailKind::aroundCurrentPage &&
           (Globals().properties.drawUnfinishedView || isGliding);
}

void SendPicture(const EngineMessage& request, int32_t value, PictureResult picture) {
    if (!picture.pixels) return;
    SendResult(request, ResultCode::drawn, value, std::move(picture));
}

}  // namespace

void SendZoomDraw(const EngineMessage& request) {
    if (Globals().containerOperation || Status().thumbnails.kind == ThumbnailKind::aroundCurrentPage) return;
    SendPendingNotifications(request);
    if (!MayShowUnfinishedView()) return;
    PictureResult preview = GetZoomPreviewBits();
    SendPicture(request, 1, preview.pixels ? std::move(preview) : Driver().currentPicture());
    YieldToMainTask();
}

void SendZoomPreview(const EngineMessage& request) {
    if (MayShowUnfinishedView()) SendPicture(request, 0, GetZoomPreviewBits());
}

void SendUnfinishedDraw(const EngineMessage& request) {
    if (MayShowUnfinishedView()) SendPicture(request, 0, Driver().currentPicture());
}

void SendScreenSizeResult(const EngineMessage& request, int32_t value) {
    const bool changed = request.event == Number(EventCode::changeScreen);
    SendUnlessMuted(request, changed ? ResultCode::screenChanged : ResultCode::screenKept, 0,
                    ScreenSizeResult{value, GetScreenWidth(), GetScreenHeight(), GetViewResultWord()});
}

void SendSearchResult(const EngineMessage& request, SearchOutcome outcome) {
    SearchResult result{.mode = Number(outcome)};
    const SearchStatus& search = Status().search;
    switch (outcome) {
        case SearchOutcome::notFound:
        case SearchOutcome::begun:
        case SearchOutcome::ended:
            break;
        case SearchOutcome::onPage:
            result.page = search.page;
            result.pageCount = search.pageCount;
            result.text = search.text;
            break;
        case SearchOutcome::replacedAll:
            if (const EngineContext* context = GetEngineContext()) result.replaced = context->replaceCount;
            break;
        default:
            result.page = search.page;
            result.pageCount = GetTickPageCount();
            break;
    }
    SendUnlessMuted(request, ResultCode::search, 0, std::move(result));
}

void SendFindWordResult(const EngineMessage& request) {
    const EngineContext* context = GetEngineContext();
    SendUnlessMuted(
        request, ResultCode::wordFound, 0,
        FindWordResult{Status().foundWord, GetContextText(), context ? context->selection.place : VxRect{}});
}

void SendHyperlinkResult(const EngineMessage& request, int32_t value) {
    const std::string& target = GetContextText();
    SendUnlessMuted(request, ResultCode::hyperlink, 0, HyperlinkResult{target.empty() ? 0 : value, target});
}

void SendCaptionTickerResult(const EngineMessage& request) {
    SendUnlessMuted(request, ResultCode::captionTicker, 0,
                    ValueResult{static_cast<int32_t>(GetCaptionTickerState())});
}

// ---- Notifications

namespace {

void SendSheetNotifications(const EngineMessage& request, PendingNotifications& pending) {
    if (VxFilterMenus* menus = pending.filterMenus; menus && menus->getCount() > 0) {
        SendResult(request, ResultCode::filterCells, 0, FilterMenusResult{menus});
        if (menus->focused >= 0) SendResult(request, ResultCode::filterMenu, 0, FilterMenusResult{menus});
    }
    if (!pending.formulaRanges.empty()) {
        SendResult(request, ResultCode::formulaRanges, 0, FormulaRangesResult{&pending.formulaRanges});
    }
    if (auto function = std::exchange(pending.sheetFunction, {})) {
        SendResult(request, ResultCode::sheetFunction, 0, *function);
    }
}

void SendTextNotifications(const EngineMessage& request, PendingNotifications& pending) {
    if (auto frame = std::exchange(pending.frameEntered, {})) {
        SendResult(request, ResultCode::frameEntered, 0, *frame);
    }
    if (auto frame = std::exchange(pending.frameLeft, {})) {
        SendResult(request, ResultCode::frameLeft, 0, *frame);
    }
    const std::pair<bool&, ResultCode> notes[] = {
        {pending.notePageChanged, ResultCode::notePageChanged},
        {pending.contactTextEdited, ResultCode::contactTextEdited},
        {pending.externalUndo, ResultCode::externalUndo},
        {pending.externalRedo, ResultCode::externalRedo},
        {pending.externalUndoDeleted, ResultCode::externalUndoDeleted},
        {pending.redoCleared, ResultCode::redoCleared},
        {pending.undoReset, ResultCode::undoReset},
    };
    for (auto& [isDue, code] : notes) {
        if (std::exchange(isDue, false)) SendResult(request, code);
    }
}

}  // namespace

bool TellIfReadInPart(const EngineMessage& request, LoadPhase phase) {
    EngineContext& context = *GetEngineContext();
    if (context.isPartTold || !context.reader || !context.reader->isReadInPart()) return false;
    context.isPartTold = true;
    const int32_t status = phase == LoadPhase::opening ? kStatusPictureFailed : kStatusLoaderShortOfMemory;
    SendPageMoveResult(request, status, context.currentPage, Globals().document.pageCount);
    return true;
}

void SendPendingNotifications(const EngineMessage& request) {
    if (!HasOpenDocument()) return;
    TellIfReadInPart(request);
    PendingNotifications& pending = Globals().notifications;
    if (GetDocumentKind() == DocumentKind::sheet) {
        SendSheetNotifications(request, pending);
        SendResult(request, ResultCode::selection, 0, pending.selection);
    } else {
        // Any edit or change of the view may have led to another page.
        const EngineContext& context = *GetEngineContext();
        if (context.isEdited() && context.currentPage != LastPageMove().page)
            SendPageMoveResult(request, 1, context.currentPage, Globals().document.pageCount);
        SendResult(request, ResultCode::selection, 0, ViewToScreen(context, pending.selection));
        SendTextNotifications(request, pending);
    }
}

}  // namespace kx

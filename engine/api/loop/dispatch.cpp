#include "engine/api/loop/dispatch.h"

#include <algorithm>

#include "engine/api/loop/actions_document.h"
#include "engine/api/loop/container_work.h"
#include "engine/api/loop/edit_dispatch.h"
#include "engine/api/loop/job_steps.h"
#include "engine/api/loop/jobs.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/results.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/gestures.h"
#include "engine/api/view/pdf/pdf_requests.h"
#include "engine/api/view/screen_change.h"
#include "engine/api/view/view_changes.h"
#include "engine/common/platform_java.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/note/note_images.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/find/link_items.h"
#include "engine/viewer/find/text_select.h"
#include "engine/viewer/open/page_store.h"
#include "engine/viewer/output/caption_ticker.h"
#include "engine/viewer/output/speech.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/text_document/linked_place.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/view_state.h"

namespace kx {

namespace {

// ---- Pages

void GoToPage(EngineContext& context, const EngineMessage& message) {
    ResetLoadError();
    context.loadingFailed = false;
    StopSearchAction();
    context.view().goToPage(message);
}

void StepPages(EngineContext&, const EngineMessage& message) {
    if (Status().thumbnails.kind == ThumbnailKind::intoFiles) {
        if (IsTaskSlotActive(TaskSlot::pageTask)) {
            if (IsPdfDocument()) StopPdfRendering();
            if (IsViewDrawPending())
                WaitForPageTask();
            else
                EndPageTask();
        } else {
            WaitForJob();
        }
    }
    StartPageStep(message);
}

// ---- Zoom, position and rotation

// In the viewer, slides are shown as a strip while the device is in portrait orientation.
void ChooseSlideLayout(EngineContext& context, uint16_t event) {
    const bool isSlides = GetFileFormat() == FileFormat::ppt || GetFileFormat() == FileFormat::pptx;
    if (context.kind != DocumentKind::pages || !isSlides || Globals().landscape == 0 || !context.layout)
        return;
    bool continuous = false;
    if (event == Number(EventCode::togglePageBitmap) || event == Number(EventCode::toggleTextFit))
        continuous = !IsFixedPageMode();
    else if (!FitsView(event))
        continuous = IsFixedPageMode();
    context.layout->setMode(continuous);
}

void ChangeView(EngineContext& context, const EngineMessage& message) {
    ChooseSlideLayout(context, message.event);
    context.view().changeView(message);
}

void ShowPageMap(EngineContext&, const EngineMessage& message) {
    const auto& map = message.record.as<PageMapEvent>();
    Globals().properties.externalPageMap = map.isExternal;
    if (map.show && !IsTaskSlotActive(TaskSlot::job)) RunEngineLoopStep(message);
}

void HoldView(EngineContext&, const EngineMessage& message) {
    HoldViewStateAction(message.record.as<NumberEvent>().value != 0);
    SendUnlessMuted(message, ResultCode::viewHeld, 0, ValueResult{message.event});
    StartEngineTask(message);
}

void ScrollToPoint(EngineContext& context, const EngineMessage& message) {
    if (context.isContinuous()) context.view().redraw(message);
}

void ChangeDisplay(EngineContext& context, const EngineMessage& message) {
    if (!context.layout) return;
    const int32_t answer = context.layout->setMode(message.record.as<NumberEvent>().value);
    SendResult(message, ResultCode::layoutMode, 0, LayoutModeResult{answer, context.isContinuous() ? 1 : 0});
    SendZoomDraw(message);
    context.view().redraw(message);
}

// ---- Redrawing

void Refresh(EngineContext& context, const EngineMessage& message) {
    if (IsTwoPagePreview()) Status().thumbnails.kind = ThumbnailKind::none;
    const bool pagesChanged =
        message.event == Number(EventCode::stopSearch) || message.event == Number(EventCode::thumbnails);
    context.view().refresh(message, pagesChanged);
}

void MakeThumbnails(EngineContext&, const EngineMessage& message) {
    MakeThumbnailBatch(0, message.dispatcher);
}

void XwpThumbnailAction(EngineContext& context, const EngineMessage& message) {
    Status().thumbnails.active = false;
    context.view().showThumbnail(message);
}

// ---- Bookmarks

void HandleBookmark(EngineContext&, const EngineMessage& message) {
    const auto& bookmark = message.record.as<BookmarkEvent>();
    int32_t answer = 0;
    switch (static_cast<EventCode>(message.event)) {
        case EventCode::bookmarkOnOff:
            answer = Globals().properties.useBookmark = bookmark.value != 0;
            break;
        case EventCode::saveBookmark:
            answer = BookmarkOnOffAction();
            break;
        case EventCode::applyBookmark:
            StartEngineTask(message);
            return;
        default:
            answer = RemoveBookmarkAction(bookmark);
            break;
    }
    SendUnlessMuted(message, ResultCode::bookmark, 0, ValueResult{answer});
}

// ---- Search and selection

void StartSearch(EngineContext& context, const EngineMessage& message) {
    EndPageTask();
    if (StartEngineTask(message)) return BeginSearchStatus(GetCurrentPageNumber());
    if (!ReplacesAll(message.record)) return;
    // During a print nothing is replaced, and the app hears that.
    BCoreNotify(kNoticeOfRefusal);
    context.replaceCount = 0;
    SendSearchResult(message, SearchOutcome::replacedAll);
}

void StartObjectSearch(EngineContext&, const EngineMessage& message) {
    if (StartEngineTask(message)) BeginSearchStatus(GetCurrentPageNumber());
}

void FindWord(EngineContext& context, const EngineMessage& message) {
    const bool found = SetTextSelectMode(context, message.record.as<FindWordEvent>());
    SendFindWordResult(message);
    if (found) StartEngineTask(message);
}

void WaitForPage(EngineContext& context, const EngineMessage& message) {
    const uint16_t query = message.record.as<WaitMessage>().query;
    if (query == WaitMessage::kEndLoading) {
        StartEngineTask(message);
        return;
    }
    if (query != 0 && !context.hasCurrentPage()) {
        if (!IsTaskSlotActive(TaskSlot::job)) StartEngineTask(message);
        WaitForJob();
    }
    if (query == WaitMessage::kAndRedraw)
        StartEngineTask(message);
    else
        SendWaitResult(message, query, 0);
}

void GoToLinkedPlace(EngineContext& context, const EngineMessage& message, const LinkedPlace& place) {
    const GoToPageMessage page{.page = place.page, .place = GoToPageMessage::Place::start, .top = place.top};
    context.view().goToPage({MessageCode::goToPage, Number(EventCode::goToPage), message.dispatcher, page});
}

void FollowHyperlink(EngineContext& context, const EngineMessage& message) {
    const auto& link = message.record.as<HyperlinkEvent>();
    if (link.command != HyperlinkEvent::kFollow) {
        context.link = {};
        StartEngineTask(message);
        return;
    }
    const auto touched = GetLinkAtPoint(context, link.point);
    if (const auto place = touched ? FindLinkedPlace(context, touched->target.view()) : std::nullopt)
        return GoToLinkedPlace(context, message, *place);
    context.text = touched ? Utf16ToUtf8(touched->target) : std::string();
    SendHyperlinkResult(message, touched.has_value());
    if (touched) StartEngineTask(message);
}

void FindLinks(EngineContext& context, const EngineMessage& message) {
    ReportLinkItems(context, message.dispatcher);
}

// ---- Reading aloud, and the caption ticker

void ExtractSpeech(EngineContext& context, const EngineMessage& message) {
    if (!CanStartEngineJob()) return;
    AbortTaskSlot(TaskSlot::job, kJobCancelled);
    if (ExtractSpeechText(context, message.record.as<SpeechEvent>(), message.dispatcher))
        StartEngineTask(message);
}

void RunTickerCommand(EngineContext& context, const CaptionTickerEvent& ticker) {
    using Command = CaptionTickerEvent::Command;
    if (ticker.command == Command::enter) {
        if (!context.captionTicker) EnterCaptionTicker(context);
        if (ticker.toggle) ToggleCaptionTicker(context);
        return;
    }
    if (!context.hasFlag(EngineContext::kCaptionTicker) || !context.captionTicker) return;
    switch (ticker.command) {
        case Command::enter:
            break;
        case Command::toggle:
            return ToggleCaptionTicker(context);
        case Command::leave:
            return LeaveCaptionTicker(context);
        case Command::larger:
            return CaptionFontLarger(context);
        case Command::smaller:
            return CaptionFontSmaller(context);
        case Command::slower:
            return CaptionSlower(context);
        case Command::faster:
            return CaptionFaster(context);
        case Command::previous:
            return StepCaptionSentence(context, -1);
        case Command::next:
            return StepCaptionSentence(context, 1);
        case Command::startAt:
            if (context.captionTicker->state() == CaptionTickerState::State::running)
                ToggleCaptionTicker(context);
            StartCaptionTickerAt(context, ticker.point);
            if (ticker.toggle) ToggleCaptionTicker(context);
            break;
    }
}

void HandleCaptionTicker(EngineContext& context, const EngineMessage& message) {
    RunTickerCommand(context, message.record.as<CaptionTickerEvent>());
    SendCaptionTickerResult(message);
    StartEngineTask(message);
}

// ---- Jobs

void StartTask(EngineContext&, const EngineMessage& message) { StartEngineTask(message); }

void LoadPage(EngineContext&, const EngineMessage& message) { StartPageLoader(message); }

void MarkLine(EngineContext&, const EngineMessage& message) {
    if (AddLineMarkAction(message.record.as<LineMarkEvent>(), message.dispatcher)) StartEngineTask(message);
}

void Print(EngineContext&, const EngineMessage& message) {
    ResetLoadError();
    if (StartEngineTask(message)) BeginPrintStatus(message.record.as<PrintEvent>());
}

void Save(EngineContext&, const EngineMessage& message) {
    if (StartEngineTask(message)) BeginSaveStatus();
}

// ---- The table

// Messages that are ignored in the continuous layout.
bool IsForSinglePages(MessageCode code) {
    return code == MessageCode::waitForPage || code == MessageCode::holdView ||
           code == MessageCode::hyperlink || code == MessageCode::captionTicker;
}

// Handles the messages that work without a document. Returns true if this was one of them.
bool DispatchWithoutDocument(const EngineMessage& message) {
    switch (message.code) {
        case MessageCode::open:
        case MessageCode::openWithPassword:
        case MessageCode::newDocument:
            ResetStatusBlock();
            ResetLoadError();
            StartEngineTask(message);
            return true;
        case MessageCode::noteImages:
            DoNoteImageWork(message.record.as<NoteImageRequest>(), message.dispatcher);
            return true;
        default:
            return !GetEngineContext() || GetEngineContext()->isOpening;
    }
}

template <void (DocumentView::*operation)(const EngineMessage&)>
void AskView(EngineContext& context, const EngineMessage& message) {
    (context.view().*operation)(message);
}

struct ViewMessage {
    MessageCode code;
    void (*run)(EngineContext&, const EngineMessage&);
    bool showsOtherPlace = false;  // or the same one differently
};

constexpr ViewMessage kViewMessages[] = {
    {MessageCode::redraw, AskView<&DocumentView::redraw>},
    {MessageCode::goToPage, GoToPage, true},
    {MessageCode::pageStep, StepPages},
    {MessageCode::changeView, ChangeView, true},
    {MessageCode::scroll, AskView<&DocumentView::scroll>, true},
    {MessageCode::rotate, AskView<&DocumentView::rotate>, true},
    {MessageCode::changeScreen, ChangeScreen, true},
    {MessageCode::loadPage, LoadPage},
    {MessageCode::pageMap, ShowPageMap},
    {MessageCode::bookmark, HandleBookmark, true},
    {MessageCode::search, StartSearch, true},
    {MessageCode::waitForPage, WaitForPage},
    {MessageCode::holdView, HoldView},
    {MessageCode::refresh, Refresh},
    {MessageCode::findWord, FindWord, true},
    {MessageCode::scrollToPoint, ScrollToPoint},
    {MessageCode::hyperlink, FollowHyperlink, true},
    {MessageCode::captionTicker, HandleCaptionTicker},
    {MessageCode::thumbnails, MakeThumbnails},
    {MessageCode::zoomStep, ZoomStepHandler},
    {MessageCode::gestureStep, GestureStep},
    {MessageCode::speechText, ExtractSpeech},
    {MessageCode::changeDisplay, ChangeDisplay, true},
    {MessageCode::linkItems, FindLinks},
    {MessageCode::flick, FlickHandler},
    {MessageCode::lineMark, MarkLine},
    {MessageCode::bookclip, StartTask, true},
    {MessageCode::print, Print},
    {MessageCode::searchObjects, StartObjectSearch, true},
    {MessageCode::save, Save},
    {MessageCode::pageThumbnail, XwpThumbnailAction},
};

void DispatchViewMessage(EngineContext& context, const EngineMessage& message) {
    const ViewMessage* row = std::ranges::find(kViewMessages, message.code, &ViewMessage::code);
    if (row == std::end(kViewMessages)) return;
    if (row->showsOtherPlace) EndGlide();
    row->run(context, message);
}

}  // namespace

void DispatchEngineMessage(const EngineMessage& message) {
    if (DispatchWithoutDocument(message)) return;
    EngineContext& context = *GetEngineContext();
    if (context.isContinuous() && IsForSinglePages(message.code)) return;
    if (PdfModuleMessage(context, message)) return;
    DispatchViewMessage(context, message);
    DispatchEditMessage(message);
}

void DispatchAlone(const EngineMessage& message) {
    DocumentWork work;
    try {
        DispatchEngineMessage(message);
    } catch (const std::exception&) {
        NoteCaughtError("message");
    } catch (const TaskEnd&) {
        // On the main task the next message can still be executed: it belongs to another document, or the app
        // is notified first.
        if (!IsOnMainTask()) throw;
    }
}

}  // namespace kx

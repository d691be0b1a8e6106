#include "engine/api/loop/packers.h"

#include <algorithm>
#include <iterator>

#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/events_sheet.h"
#include "engine/api/protocol/events_slides.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/senders.h"
#include "engine/api/state/status.h"
#include "engine/pdf4/pdf_module.h"

namespace kx {

namespace {

enum class Needs : uint8_t {
    nothing,
    document,
    plainView,  // a document, and no preview of two pages
};

using RecordCheck = bool (*)(const AnyRecord&);

template <typename T>
bool Is(const AnyRecord& record) {
    return record.isEmpty() || record.holds<T>();
}
bool Any(const AnyRecord&) { return true; }

// The requests `first` to `last` become the messages from `message` on.
struct Packer {
    EventCode first;
    EventCode last;
    uint16_t message;
    Needs needs;
    RecordCheck fits;
};

constexpr Packer To(EventCode event, MessageCode message, Needs needs, RecordCheck fits = Any) {
    return {event, event, Number(message), needs, fits};
}
constexpr Packer Same(EventCode first, EventCode last, RecordCheck fits = Any, Needs needs = Needs::nothing) {
    return {first, last, Number(first), needs, fits};
}
constexpr Packer Same(EventCode event, RecordCheck fits = Any, Needs needs = Needs::nothing) {
    return Same(event, event, fits, needs);
}
constexpr Packer Same(int first, int last, RecordCheck fits = Any, Needs needs = Needs::nothing) {
    return Same(static_cast<EventCode>(first), static_cast<EventCode>(last), fits, needs);
}
constexpr Packer Alias(EventCode event, EventCode meaning, RecordCheck fits = Any) {
    return {event, event, Number(meaning), Needs::nothing, fits};
}

// In the order of the codes.
constexpr Packer kPackers[] = {
    // View
    To(EventCode::scrollToPoint, MessageCode::scrollToPoint, Needs::plainView, Is<ScrollEvent>),
    {EventCode::rotateTo, EventCode::rotateTo, Number(MessageCode::rotate), Needs::plainView,
     Is<NumberEvent>},
    To(EventCode::rotateRight, MessageCode::rotate, Needs::plainView),
    To(EventCode::rotateLeft, MessageCode::rotate, Needs::plainView),
    To(EventCode::pivotScreen, MessageCode::changeScreen, Needs::nothing, Is<ScreenEvent>),
    To(EventCode::captionTicker, MessageCode::captionTicker, Needs::plainView, Is<CaptionTickerEvent>),
    To(EventCode::showPageMap, MessageCode::pageMap, Needs::plainView, Is<PageMapEvent>),
    To(EventCode::setPageMap, MessageCode::pageMap, Needs::plainView, Is<PageMapEvent>),
    To(EventCode::search, MessageCode::search, Needs::plainView),
    To(EventCode::findWord, MessageCode::findWord, Needs::plainView, Is<FindWordEvent>),
    To(EventCode::hyperlink, MessageCode::hyperlink, Needs::plainView, Is<HyperlinkEvent>),
    To(EventCode::changeDisplay, MessageCode::changeDisplay, Needs::document, Is<NumberEvent>),
    To(EventCode::speechText, MessageCode::speechText, Needs::document, Is<SpeechEvent>),
    To(EventCode::linkItems, MessageCode::linkItems, Needs::document),
    To(EventCode::applyBookclip, MessageCode::bookclip, Needs::nothing, Is<BookclipEvent>),
    To(EventCode::flick, MessageCode::flick, Needs::document, Is<FlickEvent>),
    To(EventCode::lineMark, MessageCode::lineMark, Needs::document, Is<LineMarkEvent>),

    // Text and drawing objects
    Same(EventCode::editMode, EventCode::refreshMode, Is<ViewModeEvent>, Needs::document),
    Same(EventCode::undo, EventCode::lastAlignment),
    Same(272, 283, Is<KeyEvent>),
    Same(EventCode::touch, Is<TouchEvent>),
    Same(EventCode::copy, EventCode::paste, Is<ClipboardEvent>),
    Same(EventCode::selectAll),
    Same(EventCode::fontAttributes, EventCode::fontPreview, Is<FontEvent>),
    Same(EventCode::continuousLayout, EventCode::singlePageLayout),
    Same(EventCode::objectAttributes, Is<ObjectAttributesEvent>),
    Same(EventCode::insertLine, Is<InsertLineEvent>),
    Same(EventCode::insertShape, Is<InsertShapeEvent>),
    Same(EventCode::objectOrder, Is<NumberEvent>),
    Same(EventCode::objectPattern, Is<ObjectPatternEvent>),
    Same(EventCode::borders, Is<BordersEvent>),
    Same(EventCode::colors, Is<ColorsEvent>),
    Same(EventCode::editObjectText, EventCode::deleteObject),
    Same(EventCode::resizeObject, Is<ObjectSizeEvent>),
    Same(304, 304),
    Same(EventCode::imageEffects, Is<ImageEffectsEvent>),
    Same(EventCode::insertShapeAt, Is<InsertShapeEvent>),
    Same(EventCode::fontAttributesWithUndo, Is<FontEvent>),
    Same(EventCode::discardFormatChange),
    Alias(EventCode::objectAttributesWithUndo, EventCode::objectAttributes, Is<ObjectAttributesEvent>),
    Alias(EventCode::bordersWithUndo, EventCode::borders, Is<BordersEvent>),
    Same(311, 311),
    Same(EventCode::applyStyle, Is<NumberEvent>),
    Same(EventCode::chartStyle, Is<NumberEvent>),
    Same(EventCode::groupObjects, EventCode::selectSeveral, Is<NumberEvent>),
    Same(EventCode::croppingMode, Is<CroppingModeEvent>),
    Same(EventCode::cellBorders, Is<CellBordersEvent>),
    Same(EventCode::rotateObject, EventCode::objectHeight, Is<NumberEvent>),
    Same(EventCode::pasteSpecial, Is<ClipboardEvent>),
    Same(EventCode::undoAll, EventCode::redoAll),

    Same(EventCode::insertImage, Is<ImageEvent>),
    Same(EventCode::insertTable, Is<InsertTableEvent>),
    Same(EventCode::showCaret, Is<ShowCaretEvent>),
    Same(EventCode::leaveCellSelection, EventCode::tableNavigation, Is<NumberEvent>),
    Same(EventCode::bullets, EventCode::numbering, Is<ListEvent>),
    Same(522, 524),
    Same(EventCode::insertCells, EventCode::splitCells, Is<TableEvent>),
    Same(EventCode::indentMore, EventCode::indentLess),
    Same(EventCode::bookmark, Is<BookmarkNameEvent>),
    Same(EventCode::setHyperlink, Is<SetHyperlinkEvent>),
    Same(EventCode::popupOffset, Is<PopupOffsetEvent>),
    Same(EventCode::paragraphAttributes, Is<ParagraphEvent>),
    Same(EventCode::findText, Is<FindTextEvent>),
    Same(537, 537),
    Same(EventCode::insertText, Is<InsertTextEvent>),
    Same(EventCode::lineSpacing, Is<NumberEvent>),
    Same(EventCode::pageColumns, Is<ColumnsEvent>),
    Same(EventCode::textChart, Is<TextChartEvent>),
    Alias(EventCode::paragraphAttributesAlias, EventCode::paragraphAttributes, Is<ParagraphEvent>),
    Same(EventCode::pageThumbnail, Is<PageThumbnailEvent>),
    Same(EventCode::equalRows, EventCode::equalRowsAndColumns, Is<TableEvent>),
    Same(EventCode::textWrap, Is<NumberEvent>),
    Same(EventCode::pageSetup, Is<PageSetupEvent>),
    Same(EventCode::copyFormat, EventCode::toggleMargins),

    // Notes
    Same(EventCode::memo, Is<MemoEvent>),
    Same(EventCode::tableStyle, EventCode::readAloud, Is<NumberEvent>),
    Same(EventCode::releaseObject),
    Same(EventCode::moveNotePages, EventCode::insertNotePage, Is<NotePagesEvent>),
    Same(EventCode::showDrawingImage, Is<NumberEvent>),
    Same(EventCode::insertSignature, Is<ImageEvent>),
    Same(EventCode::deleteSignature, Is<NumberEvent>),
    Same(EventCode::insertPlainNotePage, EventCode::duplicateNotePage, Is<NotePagesEvent>),
    Same(EventCode::showGrid, Is<ShowGridEvent>),

    // Spreadsheets
    Same(EventCode::sheetColor, Is<SheetColorEvent>),
    Same(EventCode::sheetAlignment, Is<SheetAlignmentEvent>),
    Same(EventCode::sheetFormat, Is<SheetFormatEvent>),
    Same(EventCode::sheetFunction, Is<NumberEvent>),
    Same(EventCode::recalculate),
    Same(EventCode::editSheets, Is<EditSheetsEvent>),
    Same(EventCode::freezePanes, EventCode::protectSheet),
    Same(EventCode::shiftCells, EventCode::insertColumns, Is<SheetInsertEvent>),
    Same(EventCode::showRows, EventCode::columnWidth, Is<SheetLinesEvent>),
    Same(EventCode::clearFormats, EventCode::clearAll),
    Same(EventCode::sort, Is<SortEvent>),
    Same(EventCode::focusSheet),
    Same(EventCode::inputField, Is<NumberEvent>, Needs::plainView),
    Same(EventCode::insertChart, Is<InsertChartEvent>),
    Same(EventCode::mergeSheetCells, EventCode::wrapText),
    Same(EventCode::formulaRanges, Is<NumberEvent>, Needs::plainView),
    To(EventCode::toggleFilter, MessageCode::toggleFilter, Needs::nothing),
    To(EventCode::filterCommand, MessageCode::filterCommand, Needs::nothing, Is<FilterCommandEvent>),
    To(EventCode::chartTitle, MessageCode::chartTitle, Needs::nothing, Is<ChartTitleEvent>),
    To(EventCode::chartAxes, MessageCode::chartAxes, Needs::nothing, Is<ChartAxesEvent>),
    To(EventCode::chartDataLabels, MessageCode::chartDataLabels, Needs::nothing, Is<ChartDataLabelEvent>),
    To(EventCode::chartFont, MessageCode::chartFont, Needs::nothing, Is<ChartFontEvent>),
    Same(EventCode::setComment, Is<CommentEvent>, Needs::plainView),
    Same(EventCode::deleteComment, Any, Needs::plainView),

    // Slides
    Same(EventCode::insertSlide, EventCode::deleteSlide, Is<SlideEvent>),
    Same(EventCode::insertTextBox, Is<InsertTextBoxEvent>),
    Same(EventCode::moveSlideDown, EventCode::moveSlideTo, Is<SlideEvent>),
    To(EventCode::duplicateSlide, MessageCode::duplicateSlide, Needs::nothing, Is<SlideEvent>),
    To(EventCode::setSlideNote, MessageCode::setSlideNote, Needs::nothing, Is<SlideNoteEvent>),
    Same(EventCode::slideThumbnails, EventCode::slideThumbnail, Is<SlideThumbnailEvent>),

    // Pen and objects of notes
    Same(1280, 1288, Any, Needs::document),
    Same(EventCode::penPoints, Is<PenPointsEvent>, Needs::document),
    Same(1290, 1291, Any, Needs::document),
    Same(EventCode::searchObjects, Is<SearchObjectsEvent>, Needs::document),
    Same(EventCode::setObjectText, Is<ObjectTextEvent>, Needs::document),
    Same(EventCode::replaceObjectText, Is<ObjectTextEvent>, Needs::document),
    To(EventCode::viewPosition, MessageCode::viewPosition, Needs::document, Is<ViewPositionEvent>),
    To(EventCode::fillNoteFields, MessageCode::fillNoteFields, Needs::document, Is<FillNoteFieldsEvent>),
    To(EventCode::insertRecognizedText, MessageCode::insertRecognizedText, Needs::document,
       Is<NoteTextEvent>),
    To(EventCode::externalUndo, MessageCode::externalUndo, Needs::document),
    To(EventCode::placeCaret, MessageCode::placeCaret, Needs::document, Is<NotePointEvent>),

    // PDF
    To(EventCode::pdfTouch, MessageCode::pdfTouch, Needs::nothing, Is<PdfPointEvent>),
    To(EventCode::pdfPress, MessageCode::pdfPress, Needs::nothing, Is<PdfPointEvent>),
    To(EventCode::pdfZoomAtPoint, MessageCode::pdfZoomAtPoint, Needs::document, Is<PdfPointEvent>),
    To(EventCode::goToAnnotation, MessageCode::goToAnnotation, Needs::document, Is<AnnotationEvent>),
    To(EventCode::goToOutlineItem, MessageCode::goToOutlineItem, Needs::nothing, Is<NumberEvent>),
    To(EventCode::showAnnotations, MessageCode::showAnnotations, Needs::document, Is<NumberEvent>),
};
static_assert(std::ranges::is_sorted(kPackers, {}, &Packer::first));

const Packer* FindPacker(EventCode code) {
    auto next = std::ranges::upper_bound(kPackers, code, {}, &Packer::first);
    if (next == std::begin(kPackers) || std::prev(next)->last < code) return nullptr;
    return &*std::prev(next);
}

bool IsMet(Needs needs) {
    if (needs == Needs::nothing) return true;
    return HasOpenDocument() && !(needs == Needs::plainView && IsTwoPagePreview());
}

// A spreadsheet searches with a record of its own; the app may have filled the other one.
AnyRecord SearchRecord(const AnyRecord& record) {
    if (IsSheetCanvas() && record.holds<SearchEvent>()) {
        const auto& search = record.as<SearchEvent>();
        SheetFindEvent find{search.text, search.replacement};
        if (search.matchCase) find.options |= SheetFindEvent::kMatchCase;
        if (search.wholeWord) find.options |= SheetFindEvent::kWholeWord;
        if (search.backward) find.options |= SheetFindEvent::kBackward;
        if (search.replace == SearchEvent::Replace::one) find.options |= SheetFindEvent::kReplace;
        if (search.replace == SearchEvent::Replace::all) find.options |= SheetFindEvent::kReplaceAll;
        return find;
    }
    if (!IsSheetCanvas() && record.holds<SheetFindEvent>()) {
        const auto& find = record.as<SheetFindEvent>();
        SearchEvent search{.text = find.text, .replacement = find.replacement};
        search.matchCase = find.options & SheetFindEvent::kMatchCase;
        search.wholeWord = find.options & SheetFindEvent::kWholeWord;
        search.backward = find.options & SheetFindEvent::kBackward;
        if (find.options & SheetFindEvent::kReplace) search.replace = SearchEvent::Replace::one;
        if (find.options & SheetFindEvent::kReplaceAll) search.replace = SearchEvent::Replace::all;
        return search;
    }
    return record;
}

// Thumbnails that can wait are made at the ticks of the app's timer.
int32_t RegisterIdleThumbnail(const PageThumbnailEvent& request, Dispatcher dispatcher) {
    if (request.kind == ThumbnailKind::fromPage) {
        ThumbnailStatus& thumbnails = Status().thumbnails;
        thumbnails = {.active = true,
                      .kind = ThumbnailKind::fromPage,
                      .count = 1,
                      .width = request.width,
                      .height = request.height,
                      .secondPage = request.page,
                      .option = request.option};
        NotifyThreadSuspend(true, dispatcher);
    }
    return kRequestWhileSaving;
}

}  // namespace

int32_t PackEvent(const GuiEventRecord& event, Dispatcher dispatcher) {
    const Packer* packer = FindPacker(event.code);
    if (!packer || !packer->fits(event.record)) return kRequestNotApplicable;
    if (!IsMet(packer->needs)) return kRequestRefused;

    const uint16_t offset = Number(event.code) - Number(packer->first);
    EngineMessage message{static_cast<MessageCode>(packer->message + offset), Number(event.code), dispatcher,
                          event.record};
    switch (event.code) {
        case EventCode::editMode:
        case EventCode::viewMode:
        case EventCode::webLayout:
        case EventCode::printLayout:
        case EventCode::refreshMode:
            EngineMessagePurge();
            break;
        case EventCode::showPageMap:
        case EventCode::setPageMap: {
            auto map = event.record.as<PageMapEvent>();
            if (Globals().gesture.targetZoom != 0) map.show = false;
            if (!map.show) {
                Globals().properties.externalPageMap = map.isExternal;
                return kRequestTaken;
            }
            break;
        }
        case EventCode::search:
            if (!Is<SearchEvent>(event.record) && !Is<SheetFindEvent>(event.record))
                return kRequestNotApplicable;
            message.record = SearchRecord(event.record);
            break;
        case EventCode::pageThumbnail: {
            const auto& request = event.record.as<PageThumbnailEvent>();
            if (request.kind != ThumbnailKind::none) return RegisterIdleThumbnail(request, dispatcher);
            break;
        }
        case EventCode::showAnnotations:
            PdfShowAnnotations(event.record.as<NumberEvent>().value != 0);
            break;
        default:
            break;
    }
    return EngineMessagePost(std::move(message)) ? kRequestTaken : kRequestWhileSaving;
}

}  // namespace kx

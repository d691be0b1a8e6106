/*
 * Turns the engine's result records into calls of the app's Java listener. Each of four constant
 * tables pairs result codes with functions, and each exported function at the end hands its own
 * table to Dispatch, which finds the row for the code and runs its function. Templates build the
 * simple functions from a listener method's name and the fields to pass; results that need a
 * decision have a function of their own. Pictures take two calls: the first asks the app for a
 * bitmap, the second says that it has been filled. The tables and functions keep no state between
 * results.
 */
#include "engine/jni/result_dispatch.h"

#include "engine/api/exports/editor_queries.h"
#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/event_codes.h"
#include "engine/api/protocol/events_sheet.h"
#include "engine/common/errors.h"
#include "engine/common/filter_menu.h"
#include "engine/jni/java_bitmap.h"
#include "engine/jni/listener.h"
#include "engine/jni/result_callbacks.h"

namespace kx {
namespace {

// One row of a channel's table. The member tell is a plain function pointer, so a lambda in a
// table must not capture anything, and whatever it needs has to come from the record. This also
// lets the tables be compile-time constants.
struct Answer {
    ResultCode code;
    void (*tell)(const ResultRecord& result);
};

// ---- Common argument lists: none, the value of the result, or fields of its record

template <FixedText name>
void Plain(const ResultRecord&) {
    // The name is a template argument rather than a parameter, so each listener method gets a
    // function of its own with exactly the signature that Answer::tell expects.
    CallListener<name>();
}

// For results that are fully described by the number in the record itself. The attached data is
// not looked at, so it may be empty or of any type.
template <FixedText name>
void Value(const ResultRecord& result) {
    CallListener<name>(result.value);
}

// Declared without a body because it is used only inside decltype: from a pointer to a member it
// yields the type of the record that has this member. A row therefore names its record type just
// once, as part of the field.
template <typename Record, typename Type>
Record RecordOf(Type Record::*);

// The first field decides as which record the data is read, so the other fields must belong to the
// same record. For example, Fields<"OnProgress", &ProgressResult::kind, &ProgressResult::percent>
// reads a ProgressResult and calls OnProgress(kind, percent). The order of the fields is the order
// of the Java arguments. Emptiness is not tested here; rows whose data may be empty do that before
// the call.
template <FixedText name, auto field, auto... fields>
void Fields(const ResultRecord& result) {
    const auto& record = result.data.as<decltype(RecordOf(field))>();
    // The braces reject narrowing, so a field whose type does not fit into 32 bits stops the build
    // instead of losing digits on the way to Java.
    CallListener<name>(int32_t{record.*field}, int32_t{record.*fields}...);
}

// ---- Pictures are copied to a bitmap provided by the app. If there is none, or if it is not RGB 565, the
// second method is not called.

// Where memory was too short to draw there is no picture, and a phone makes no bitmap without a size.
template <FixedText request, typename Ready, typename... Numbers>
void Deliver(const PictureResult& picture, Ready tellReady, Numbers... numbers) {
    // This comes before the request, so the app is not asked for a bitmap that could not be
    // filled.
    if (!picture.pixels || picture.width < 1 || picture.height < 1) return;
    // The listener method receives the extra numbers first, then width and height. Its Java
    // signature has to match this order.
    const auto bitmap = CallListener<request, JavaBitmap>(numbers..., picture.width, picture.height);
    // The tests run from left to right: nothing is copied without a bitmap, and tellReady runs
    // only after a successful copy. The app is thus not told to draw a bitmap that still has its
    // old contents.
    if (bitmap.object && CopyIntoBitmap(bitmap, picture.pixels, picture.width, picture.height)) tellReady();
}

// For the picture of one page, slide or object.
template <FixedText request, FixedText ready>
void Numbered(const ResultRecord& result) {
    // The picture's number goes to both methods, so that the app can match the finished bitmap
    // with its request. The lambda may capture by reference because Deliver calls it before
    // returning.
    const auto& picture = result.data.as<PictureResult>();
    Deliver<request>(
        picture, [&] { CallListener<ready>(picture.number); }, picture.number);
}
// Like Numbered, but the second method also gets the value of the result. The request does not
// contain it.
template <FixedText request, FixedText ready>
void NumberedWithValue(const ResultRecord& result) {
    const auto& picture = result.data.as<PictureResult>();
    Deliver<request>(
        picture, [&] { CallListener<ready>(picture.number, result.value); }, picture.number);
}
// The number is passed only to the second method.
template <FixedText request, FixedText ready>
void BySize(const ResultRecord& result) {
    // As no numbers are given to Deliver, the request consists of width and height alone.
    const auto& picture = result.data.as<PictureResult>();
    Deliver<request>(picture, [&] { CallListener<ready>(picture.number); });
}

// The editor mode is not part of the record. It is queried inside the lambda, after the copy, so
// the app gets the mode that holds when it is told to draw.
void OnDrawBitmap(const ResultRecord& result) {
    const auto& picture = result.data.as<PictureResult>();
    Deliver<"GetBitmap">(picture, [&] {
        CallListener<"OnDrawBitmap">(int32_t{result.event}, picture.option, VxGetEditorMode_Editor());
    });
}

void OnDrawPreviewBitmap(const ResultRecord& result) {
    const auto& picture = result.data.as<PictureResult>();
    // Deliver would drop a picture without pixels silently. In a preview the app is told that the
    // preview has ended, with the error as the reason. A picture that has pixels but no size still
    // goes to Deliver and ends there without a call.
    if (!picture.pixels) return CallListener<"OnExitPreviewMode">(kErrorOutOfMemory);
    Deliver<"OnGetPreviewBitmap">(picture, [] { CallListener<"OnDrawPreviewBitmap">(); });
}

void OnDrawTVKImageBitmap(const ResultRecord& result) {
    const auto& picture = result.data.as<PictureResult>();
    Deliver<"OnTavloGetTVKImageBitmap">(picture, [&] {
        // The shift binds more tightly than the mask, so this is the upper half of the option:
        // 0x00030001 gives 3. The mask also removes the copies of the sign bit that shifting a
        // negative number brings in, so 0xFFFF0000 gives 65535 and not -1.
        CallListener<"OnDrawTVKImageBitmap">(picture.number, picture.option >> 16 & 0xFFFF);
    });
}

// Without pixels only the title of the slide is reported.
void OnPptDrawSlidesBitmap(const ResultRecord& result) {
    // Must come first, since the record is read as a SlideResult right after it.
    if (result.data.isEmpty()) return;
    const auto& slide = result.data.as<SlideResult>();
    // Deliver is not used here because this request is made even without pixels: its first
    // argument is then 0, and the title still reaches the app through it.
    auto bitmap = CallListener<"OnPptGetSlidesBitmap", JavaBitmap>(
        int32_t{slide.pixels != nullptr}, slide.slide, slide.width, slide.height, NullIfEmpty(slide.title));
    // The pixels are tested again because the app may return a bitmap even for a request that only
    // carried a title.
    if (slide.pixels && bitmap.object && CopyIntoBitmap(bitmap, slide.pixels, slide.width, slide.height))
        CallListener<"OnPptDrawSlidesBitmap">(slide.slide);
}

// ---- Texts, and results that depend on the kind of the document: those of a spreadsheet have another record
// type

bool IsOfSheet(const ResultRecord& result) { return result.data.holds<SheetActionResult>(); }
// Does not test the type. A caller either asks IsOfSheet first or stands in a row whose results
// come with a spreadsheet record.
const SheetActionResult& SheetOf(const ResultRecord& result) { return result.data.as<SheetActionResult>(); }

void OnPDFHyperLink(const ResultRecord& result) {
    const auto& link = result.data.as<HyperlinkResult>();
    // A search that found no link makes no call at all, so the app does not have to tell a miss
    // from a link with an empty target.
    if (link.found == 0) return;
    CallListener<"OnPDFHyperLink">(NullIfEmpty(link.target));
}

void OnTextToSpeachString(const ResultRecord& result) {
    // An empty record becomes a missing value, while a record with an empty text still passes that
    // text. The two cases stay distinct up to the call.
    const auto text = result.data.isEmpty() ? std::nullopt : std::optional(result.data.as<TextResult>().text);
    CallListener<"OnTextToSpeachString">(text);
}

// A spreadsheet reports the outcome of saving in the status of its record, other documents in the
// value of the result. Both end up as the same single argument, so the app needs no distinction.
template <FixedText name>
void TellSaved(const ResultRecord& result) {
    CallListener<name>(IsOfSheet(result) ? SheetOf(result).status : result.value);
}

// The type has to be tested before the data is read as an UndoResult. A spreadsheet has no such
// values and reports three zeros, which still tells the app that the step is done; an empty record
// of another document makes no call.
void TellUndo(const ResultRecord& result) {
    if (IsOfSheet(result)) return CallListener<"OnUndoOrRedo">(0, 0, 0);
    if (result.data.isEmpty()) return;
    const auto& values = result.data.as<UndoResult>().values;
    CallListener<"OnUndoOrRedo">(values[0], values[1], values[2]);
}

// For a spreadsheet the argument is the first of the record's values and not its status, unlike in
// TellSaved.
void TellKey(const ResultRecord& result) {
    CallListener<"OnHidAction">(IsOfSheet(result) ? SheetOf(result).values[0] : result.value);
}

void TellNotice(Notice notice) { CallListener<"OnNotify">(int32_t{notice}); }

// For copy, cut and paste.
void TellIfRefused(const ResultRecord& result) {
    // Only -1 counts as a refusal here; other statuses pass without a notice. Documents that are
    // not spreadsheets never cause one.
    if (IsOfSheet(result) && SheetOf(result).status == -1) TellNotice(kNoticeOfRefusal);
}

// Cells that cannot be inserted or deleted: a full sheet, say, or a merged block that would be torn apart.
void TellIfNotShifted(const ResultRecord& result) {
    // For these operations the refusal is 0, whereas TellIfRefused looks for -1. The two functions
    // cannot stand in for each other.
    if (IsOfSheet(result) && SheetOf(result).status == 0) TellNotice(kNoticeOfRefusal);
}

// The limits differ by one: in a spreadsheet 0 is already a failure, in other documents 0 is a
// success and only negative values fail. A failure gives the general notice, a success the method
// for inserted images, never both.
void TellInsertedImage(const ResultRecord& result) {
    const bool hasFailed = IsOfSheet(result) ? SheetOf(result).status < 1 : result.value < 0;
    if (hasFailed) return TellNotice(kNoticeOfRefusal);
    CallListener<"OnTavloInsertImage">();
}

// Gives the result code that answers an event, for rows of the main table that are named by their
// event. It is constexpr because the tables are built at compile time.
constexpr ResultCode AnswerTo(EventCode event) { return ResultCodeOf(static_cast<int>(event)); }

// Used for both copy and cut. A refused spreadsheet action, with status -1, sends the notice and
// then leaves at the second test, so it does not also report clipboard contents.
void OnEditMode(const ResultRecord& result) {
    TellIfRefused(result);
    // A spreadsheet has contents to report only with status 1. The test for an empty record must
    // precede the reading of a ClipboardResult below.
    if (result.data.isEmpty() || (IsOfSheet(result) && SheetOf(result).status != 1)) return;
    // A spreadsheet carries the clipboard as a member of its own record, other documents as the
    // whole record. From here on both are treated alike.
    const auto& copied = IsOfSheet(result) ? SheetOf(result).clipboard : result.data.as<ClipboardResult>();
    CallListener<"OnEditCopyCut">(copied.documentKind, copied.kind, NullIfEmpty(copied.text),
                                  NullIfEmpty(copied.file));
}

void TellNewDocument(const ResultRecord& result) {
    // Only a spreadsheet can report a failure, with a status below 1. For other documents the
    // arrival of the result counts as success, and the app gets 1.
    const bool hasFailed = IsOfSheet(result) && SheetOf(result).status < 1;
    CallListener<"OnNewDoc">(int32_t{!hasFailed});
}

void TellSheetFunction(const ResultRecord& result) {
    // The binding has to name every member of the record, which is why the clipboard appears in
    // it. Any status other than 1 makes no call.
    const auto& [status, values, clipboard] = SheetOf(result);
    if (status == 1)
        CallListener<"OnSheetFunction">(int32_t{values[0]}, int32_t{values[1]}, int32_t{values[2]});
}

void TellSheetEdit(const ResultRecord& result) {
    const auto& sheet = SheetOf(result);
    // The first value tells which action on the sheets was done. A refused removal is reported as
    // kLastSheetStays, so that the app can give the reason; the same status after any other action
    // is passed on as it is.
    const bool removes = sheet.values[0] == static_cast<uint16_t>(EditSheetsEvent::Action::remove);
    CallListener<"OnSheetEdit">(int32_t{sheet.values[0]}, removes && sheet.status == kSheetRefused
                                                              ? int32_t{kLastSheetStays}
                                                              : sheet.status);
}

// Only -3 is translated, into the code that the app knows for merged cells. Each other status,
// such as 1, arrives unchanged.
void TellSort(const ResultRecord& result) {
    constexpr int32_t kMergedCells = -3;
    const int32_t status = SheetOf(result).status;
    CallListener<"OnSheetSort">(status == kMergedCells ? int32_t{kHasMergedCells} : status);
}

void TellSheetFocus(const ResultRecord& result) {
    if (SheetOf(result).status == 1) CallListener<"OnSheetFocus">();
}

// There is no listener method for these: the app queries the ranges, and draws their frames with numbered
// handles.
void NumberFormulaHandles(const ResultRecord& result) {
    // The record holds a pointer to the ranges, and the loop works on references, so the handles
    // are written into the ranges themselves and not into a copy. Every range gets the same four
    // numbers, 0 to 3.
    auto* ranges = result.data.as<FormulaRangesResult>().ranges;
    if (!ranges) return;
    for (VxFormulaRangeInfo& info : *ranges) info.handle = {0, 1, 2, 3};
}

template <FixedText name>
void Frame(const ResultRecord& result) {
    // Without a frame there is nothing to pass, and the data must not be read as a FrameResult.
    if (result.data.isEmpty()) return;
    const VxRect& frame = result.data.as<FrameResult>().frame;
    CallListener<name>(frame.left, frame.top, frame.right, frame.bottom);
}

// The menus are passed as a changeable reference to the function named in the table. The pointer
// in the record may be null, in which case the function is not called.
template <void (*tell)(VxFilterMenus&)>
void Menus(const ResultRecord& result) {
    if (auto* menus = result.data.as<FilterMenusResult>().menus) tell(*menus);
}

// Passes the whole record to a function.
template <auto tell>
struct RecordTeller;
// Finds the record type from the parameter of the given function, so a row names only the
// function, as in RecordTeller<OnObjectPoints>::call. This is a class because function templates
// cannot be partially specialised. A function with another kind of signature matches no definition
// and does not compile.
template <typename Record, void (*tell)(const Record&)>
struct RecordTeller<tell> {
    static void call(const ResultRecord& result) {
        // The functions take a reference and so cannot be given "no record"; an empty result ends
        // here.
        if (!result.data.isEmpty()) tell(result.data.as<Record>());
    }
};

// Here an empty record is passed on, as a null pointer, instead of being dropped: the print
// functions are called in either case. The pointer leads into the result and is valid only as long
// as that is.
const PrintResult* PrintOf(const ResultRecord& result) {
    return result.data.isEmpty() ? nullptr : &result.data.as<PrintResult>();
}

// ---- The channels

constexpr Answer kMainAnswers[] = {
    {ResultCode::initialised,
     [](const ResultRecord& result) {
         // Thumbnails are switched on before the app hears that the engine is ready, so they are
         // on when the app reacts to the call.
         SwitchOnThumbnails();
         Fields<"OnInitComplete", &InitResult::status>(result);
     }},
    {ResultCode::finalised, Plain<"OnFinalizeComplete">},
    {ResultCode::progressStart, Fields<"OnProgressStart", &ProgressResult::kind>},
    {ResultCode::progress, Fields<"OnProgress", &ProgressResult::kind, &ProgressResult::percent>},
    {ResultCode::loadComplete, Plain<"OnLoadComplete">},
    {ResultCode::loadFailed, Fields<"OnLoadFail", &LoadResult::error>},
    {ResultCode::closed, Plain<"OnCloseDoc">},
    {ResultCode::pageMoved,
     Fields<"OnPageMove", &PageMoveResult::page, &PageMoveResult::pageCount, &PageMoveResult::status>},
    {ResultCode::drawn, OnDrawBitmap},
    {ResultCode::startTimer, Plain<"OnTimerStart">},
    {ResultCode::stopTimer, Plain<"OnTimerStop">},
    {ResultCode::search, Fields<"OnSearchMode", &SearchResult::mode, &SearchResult::page,
                                &SearchResult::pageCount, &SearchResult::replaced>},
    {ResultCode::printed, [](const ResultRecord& result) { OnPrintMode(PrintOf(result), result.value); }},
    {ResultCode::terminated, Plain<"OnTerminate">},
    {ResultCode::hyperlink, OnPDFHyperLink},
    {ResultCode::thumbnail, NumberedWithValue<"GetThumbnailBitmap", "OnDrawThumbnailBitmap">},
    {ResultCode::speechText, OnTextToSpeachString},
    {ResultCode::totalLoadComplete, Plain<"OnTotalLoadComplete">},

    // Editing
    {ResultCode::editModeDone,
     [](const ResultRecord&) { CallListener<"OnEditOrViewMode">(1, VxGetEditorMode_Editor()); }},
    {ResultCode::viewModeDone, [](const ResultRecord&) { CallListener<"OnEditOrViewMode">(0, 0); }},
    {ResultCode::webLayoutDone, [](const ResultRecord&) { TellNotice(kNoticeOfLayout); }},
    {ResultCode::printLayoutDone, [](const ResultRecord&) { TellNotice(kNoticeOfLayout); }},
    {ResultCode::saved, TellSaved<"OnSaveDoc">},
    {ResultCode::undone, TellUndo},
    {ResultCode::redone, TellUndo},
    {ResultCode::insertCharacterDone, Plain<"OnIMEInsertMode">},
    {ResultCode::touchDone, TellKey},
    {ResultCode::copied, OnEditMode},
    {ResultCode::cut, OnEditMode},
    {ResultCode::pasted, TellIfRefused},
    {ResultCode::fontPreview, Numbered<"OnGetFontPreviewBitmap", "OnDrawFontPreviewBitmap">},
    {ResultCode::selection, RecordTeller<OnObjectPoints>::call},
    {ResultCode::documentCreated, TellNewDocument},
    {ResultCode::insertImageDone, TellInsertedImage},
    {ResultCode::insertTableDone, Value<"OnInsertTableMode">},
    {ResultCode::leaveCellSelectionDone, Plain<"OnWordOneSelectCellMode">},
    {ResultCode::cellOperationDone, Plain<"OnWordMultiSelectCellMode">},
    {ResultCode::insertCellsDone, Plain<"OnWordCellInsertMode">},
    {ResultCode::deleteCellsDone, Plain<"OnWordCellDeleteMode">},
    {ResultCode::splitCellsDone,
     [](const ResultRecord& result) {
         // Fields would read the record without asking whether there is one, so the test has to be
         // made here.
         if (!result.data.isEmpty()) Fields<"OnWordCellSplitMode", &ValueResult::value>(result);
     }},
    {ResultCode::bookmarkDone, Plain<"OnBookMarkEditorMode">},
    {ResultCode::insertTextDone, Plain<"OnIMEInsertMode">},
    {ResultCode::pageThumbnail, NumberedWithValue<"GetThumbnailBitmap", "OnDrawThumbnailBitmap">},
    {ResultCode::memo, RecordTeller<OnWordMemoView>::call},

    // Notes
    {ResultCode::drawingImageShown, Value<"OnTavloShowDrawingImage">},
    {ResultCode::frameEntered, Frame<"OnTavloOverFrame">},
    {ResultCode::frameLeft, Frame<"OnTavloReleaseOverFrame">},
    {ResultCode::notePageChanged, Plain<"OnTavloPageChange">},
    {ResultCode::flickedToPreviousPage, Plain<"OnTavloMovePrevPageByFlick">},
    {ResultCode::flickedToNextPage, Plain<"OnTavloMoveNextPageByFlick">},
    {ResultCode::insertSignatureDone, Value<"OnTavloInsertSignature">},
    {ResultCode::deleteSignatureDone, Value<"OnTavloDeleteSignature">},
    {ResultCode::contactTextEdited, Plain<"OnTavloContactTextBoxEdited">},
    {ResultCode::externalUndo, Plain<"OnTavloExternalUndo">},
    {ResultCode::externalRedo, Plain<"OnTavloExternalRedo">},
    {ResultCode::externalUndoDeleted, Plain<"OnTavloDeleteExternalUndo">},
    {ResultCode::redoCleared, Plain<"OnTavloClearRedo">},
    {ResultCode::undoReset, Plain<"OnTavloReSetUndo">},

    // Spreadsheets
    {ResultCode::sheetFunction, TellSheetFunction},
    {ResultCode::recalculateDone, [](const ResultRecord&) { TellNotice(kNoticeOfRecalculation); }},
    {ResultCode::editSheetsDone, TellSheetEdit},
    {ResultCode::protectSheetDone, Fields<"OnSheetProtection", &SheetActionResult::status>},
    {AnswerTo(EventCode::shiftCells), TellIfNotShifted},
    {AnswerTo(EventCode::insertRows), TellIfNotShifted},
    {AnswerTo(EventCode::insertColumns), TellIfNotShifted},
    {ResultCode::sortDone, TellSort},
    {ResultCode::focusSheetDone, TellSheetFocus},
    {ResultCode::inputField,
     [](const ResultRecord& result) {
         // The status and the first value are passed together and without a test, so the app also
         // hears of statuses other than 1.
         CallListener<"OnSheetInputField">(SheetOf(result).status, int32_t{SheetOf(result).values[0]});
     }},
    {ResultCode::insertChartDone, Fields<"OnSheetChart", &SheetActionResult::status>},
    {ResultCode::chartTitleDone, Fields<"OnSheetChart", &SheetActionResult::status>},
    {ResultCode::chartAxesDone, Fields<"OnSheetChart", &SheetActionResult::status>},
    {ResultCode::chartDataLabelsDone, Fields<"OnSheetChart", &SheetActionResult::status>},
    {ResultCode::chartFontDone, Fields<"OnSheetChart", &SheetActionResult::status>},
    {ResultCode::formulaRanges, NumberFormulaHandles},
    {ResultCode::filterMenu, Menus<OnSheetAutoFilterMenu>},
    {ResultCode::filterCells, Menus<OnSheetAutoFilterIndexCellRect>},

    // Slides
    {ResultCode::deleteSlideDone, Plain<"OnPptSlideDelete">},
    {ResultCode::moveSlideDownDone, Plain<"OnPptSlideMoveNext">},
    {ResultCode::moveSlideUpDone, Plain<"OnPptSlideMovePrev">},
    {ResultCode::slideThumbnail, OnPptDrawSlidesBitmap},
    {ResultCode::slideThumbnailInto,
     [](const ResultRecord& result) {
         // BySize reads the picture at once, hence the test before it. The page number reaches
         // only the second method.
         if (!result.data.isEmpty()) BySize<"OnPptGetSlidenoteBitmap", "OnPptOnDrawSlidenote">(result);
     }},

    // Notes again, and PDF
    {ResultCode::notePageThumbnail, NumberedWithValue<"OnTavloGetPageThumbnail", "OnTavloDrawPageThumbnail">},
    {ResultCode::objectsFound, RecordTeller<OnTavloObjectSearchResult>::call},
    {ResultCode::viewPositionDone, Value<"OnTavloSetZoomResult">},
    {ResultCode::fillNoteFieldsDone, Value<"OnTavloSetGroupObject">},
    {ResultCode::insertRecognizedTextDone, Value<"OnTavloInsertRecognizedStr">},
    {ResultCode::placeCaretDone, Value<"OnCaretInPos">},
    {ResultCode::annotations, RecordTeller<OnSetAnnotation>::call},
    {ResultCode::annotationShown, RecordTeller<OnUpdateAnnotation>::call},
    {ResultCode::animationPageImage, Numbered<"OnTavloGetAnimationImage", "OnTavloDrawAnimationImage">},
};

// Results of a document that loads unseen. OnPreOpen has two sources: a failed load passes its
// error, a complete one passes 1. Being initialised only switches on the thumbnails and calls no
// method, and drawn pages have no row here, so they are ignored.
constexpr Answer kPreloadAnswers[] = {
    {ResultCode::initialised, [](const ResultRecord&) { SwitchOnThumbnails(); }},
    {ResultCode::finalised, [](const ResultRecord&) { CallListener<"OnPreClose">(1); }},
    {ResultCode::loadFailed, Fields<"OnPreOpen", &LoadResult::error>},
    {ResultCode::pageMoved,
     Fields<"OnPreOpenPageMove", &PageMoveResult::page, &PageMoveResult::pageCount, &PageMoveResult::status>},
    {ResultCode::startTimer, Plain<"OnPreTimerStart">},
    {ResultCode::stopTimer, Plain<"OnPreTimerStop">},
    {ResultCode::search, Fields<"OnPreSearchMode", &SearchResult::mode, &SearchResult::page,
                                &SearchResult::pageCount, &SearchResult::replaced>},
    {ResultCode::printed, [](const ResultRecord& result) { OnPrePrintMode(PrintOf(result)); }},
    {ResultCode::totalLoadComplete, [](const ResultRecord&) { CallListener<"OnPreOpen">(1); }},
    {ResultCode::saved, TellSaved<"OnPreSaveDoc">},
    {ResultCode::pageThumbnail, BySize<"OnPreGetThumbnail", "OnPreDrawThumbnail">},
    {ResultCode::notePageThumbnail, BySize<"OnPreGetThumbnail", "OnPreDrawThumbnail">},
    {ResultCode::objectsFound, RecordTeller<OnPreObjectSearchResult>::call},
};

// OnExitPreviewMode ends a preview in three cases: with 1 after a regular end, with the load
// error, or, from OnDrawPreviewBitmap, with kErrorOutOfMemory.
constexpr Answer kPreviewAnswers[] = {
    {ResultCode::initialised, Fields<"OnPreviewInitComplete", &InitResult::status>},
    {ResultCode::finalised, [](const ResultRecord&) { CallListener<"OnExitPreviewMode">(1); }},
    {ResultCode::loadFailed, Fields<"OnExitPreviewMode", &LoadResult::error>},
    {ResultCode::drawn, OnDrawPreviewBitmap},
    {ResultCode::startTimer, Plain<"OnPreviewTimerStart">},
    {ResultCode::stopTimer, Plain<"OnPreviewTimerStop">},
    {ResultCode::pdfImport,
     [](const ResultRecord& result) {
         if (result.data.isEmpty()) return;
         const auto& import = result.data.as<PdfImportResult>();
         CallListener<"OnTavloImportPDF">(result.value, import.current, import.total, import.value);
     }},
};

// There is no row for a failed load, so such a result is ignored on this channel.
constexpr Answer kNoteImageAnswers[] = {
    {ResultCode::initialised, Fields<"OnTVKImageInitComplete", &InitResult::status>},
    {ResultCode::finalised,
     [](const ResultRecord& result) { OnTVKImageExit(static_cast<uint32_t>(result.value)); }},
    {ResultCode::drawn, OnDrawTVKImageBitmap},
    {ResultCode::startTimer, Plain<"OnTVKImageTimerStart">},
    {ResultCode::stopTimer, Plain<"OnTVKImageTimerStop">},
};

// Takes a span so that tables of different lengths share this one search. The first row with the
// code wins, so a second row for the same code in a table would have no effect.
void Dispatch(std::span<const Answer> answers, const ResultRecord& result) {
    const auto answer = std::ranges::find(answers, result.code, &Answer::code);
    JNIEnv* env = getJNIEnv();
    // A code without a row is normal and not an error. The environment is tested here once for all
    // the functions, since none of them can reach Java without it.
    if (answer == answers.end() || !env) return;
    // Lives until Dispatch returns, so it encloses every Java call that the function makes,
    // including both calls for a picture.
    JavaFrame frame(env);
    answer->tell(result);
}

}  // namespace

// The same code leads to a different method on each channel: startTimer becomes OnTimerStart,
// OnPreTimerStart, OnPreviewTimerStart or OnTVKImageTimerStart. A result must therefore be sent to
// the function of its own channel.
void BEventProcess(const ResultRecord& result) { Dispatch(kMainAnswers, result); }
void BEventProcessExtended(const ResultRecord& result) { Dispatch(kPreloadAnswers, result); }
void BPreviewEventProcess(const ResultRecord& result) { Dispatch(kPreviewAnswers, result); }
void BTVKImageEventProcess(const ResultRecord& result) { Dispatch(kNoteImageAnswers, result); }

}  // namespace kx

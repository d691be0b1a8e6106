#include "engine/jni/result_dispatch.h"

#include "engine/api/exports/editor_queries.h"
#include "engine/api/protocol/events_sheet.h"
#include "engine/common/filter_menu.h"
#include "engine/jni/java_bitmap.h"
#include "engine/jni/listener.h"
#include "engine/jni/result_callbacks.h"

namespace kx {
namespace {

struct Answer {
    int code;
    void (*tell)(const ResultRecord& result);
};

// ---- Common argument lists: none, the value of the result, or fields of its record

template <FixedText name>
void Plain(const ResultRecord&) {
    CallListener<name>();
}

template <FixedText name>
void Value(const ResultRecord& result) {
    CallListener<name>(result.value);
}

template <typename Record, typename Type>
Record RecordOf(Type Record::*);

template <FixedText name, auto field, auto... fields>
void Fields(const ResultRecord& result) {
    const auto& record = result.data.as<decltype(RecordOf(field))>();
    CallListener<name>(int32_t{record.*field}, int32_t{record.*fields}...);
}

// ---- Pictures are copied to a bitmap provided by the app. If there is none, or if it is not RGB 565, the
// second method is not called.

template <typename Picture, typename Ready>
void Deliver(const Picture& picture, JavaBitmap bitmap, Ready tellReady) {
    if (bitmap.object && CopyIntoBitmap(bitmap, picture.pixels, picture.width, picture.height)) tellReady();
}

// For the picture of one page, slide or object.
template <FixedText request, FixedText ready>
void Numbered(const ResultRecord& result) {
    const auto& picture = result.data.as<PictureResult>();
    Deliver(picture, CallListener<request, JavaBitmap>(picture.number, picture.width, picture.height),
            [&] { CallListener<ready>(picture.number); });
}
template <FixedText request, FixedText ready>
void NumberedWithValue(const ResultRecord& result) {
    const auto& picture = result.data.as<PictureResult>();
    Deliver(picture, CallListener<request, JavaBitmap>(picture.number, picture.width, picture.height),
            [&] { CallListener<ready>(picture.number, result.value); });
}
// The number is passed only to the second method.
template <FixedText request, FixedText ready>
void BySize(const ResultRecord& result) {
    const auto& picture = result.data.as<PictureResult>();
    Deliver(picture, CallListener<request, JavaBitmap>(picture.width, picture.height),
            [&] { CallListener<ready>(picture.number); });
}

void OnDrawBitmap(const ResultRecord& result) {
    const auto& picture = result.data.as<PictureResult>();
    Deliver(picture, CallListener<"GetBitmap", JavaBitmap>(picture.width, picture.height), [&] {
        CallListener<"OnDrawBitmap">(int32_t{result.event}, picture.option, VxGetEditorMode_Editor());
    });
}

void OnDrawPreviewBitmap(const ResultRecord& result) {
    const auto& picture = result.data.as<PictureResult>();
    Deliver(picture, CallListener<"OnGetPreviewBitmap", JavaBitmap>(picture.width, picture.height),
            [] { CallListener<"OnDrawPreviewBitmap">(); });
}

void OnDrawTVKImageBitmap(const ResultRecord& result) {
    const auto& picture = result.data.as<PictureResult>();
    Deliver(picture, CallListener<"OnTavloGetTVKImageBitmap", JavaBitmap>(picture.width, picture.height),
            [&] { CallListener<"OnDrawTVKImageBitmap">(picture.number, picture.option >> 16 & 0xFFFF); });
}

// Without pixels only the title of the slide is reported.
void OnPptDrawSlidesBitmap(const ResultRecord& result) {
    if (result.data.isEmpty()) return;
    const auto& slide = result.data.as<SlideResult>();
    auto bitmap = CallListener<"OnPptGetSlidesBitmap", JavaBitmap>(
        int32_t{slide.pixels != nullptr}, slide.slide, slide.width, slide.height, NullIfEmpty(slide.title));
    if (slide.pixels) Deliver(slide, bitmap, [&] { CallListener<"OnPptDrawSlidesBitmap">(slide.slide); });
}

// ---- Texts, and results that depend on the kind of the document: those of a spreadsheet have another record
// type

bool IsOfSheet(const ResultRecord& result) { return result.data.holds<SheetActionResult>(); }
const SheetActionResult& SheetOf(const ResultRecord& result) { return result.data.as<SheetActionResult>(); }

void OnPDFHyperLink(const ResultRecord& result) {
    const auto& link = result.data.as<HyperlinkResult>();
    if (link.found == 0) return;
    CallListener<"OnPDFHyperLink">(NullIfEmpty(link.target));
}

void OnTextToSpeachString(const ResultRecord& result) {
    const auto text = result.data.isEmpty() ? std::nullopt : std::optional(result.data.as<TextResult>().text);
    CallListener<"OnTextToSpeachString">(text);
}

template <FixedText name>
void TellSaved(const ResultRecord& result) {
    CallListener<name>(IsOfSheet(result) ? SheetOf(result).status : result.value);
}

void TellUndo(const ResultRecord& result) {
    if (IsOfSheet(result)) return CallListener<"OnUndoOrRedo">(0, 0, 0);
    if (result.data.isEmpty()) return;
    const auto& values = result.data.as<UndoResult>().values;
    CallListener<"OnUndoOrRedo">(values[0], values[1], values[2]);
}

void TellKey(const ResultRecord& result) {
    CallListener<"OnHidAction">(IsOfSheet(result) ? SheetOf(result).values[0] : result.value);
}

// For copy, cut and paste.
void TellIfRefused(const ResultRecord& result) {
    constexpr int32_t kSheetRefused = -257;
    if (IsOfSheet(result) && SheetOf(result).status == -1) CallListener<"OnNotify">(kSheetRefused);
}

void OnEditMode(const ResultRecord& result) {
    TellIfRefused(result);
    if (result.data.isEmpty() || (IsOfSheet(result) && SheetOf(result).status != 1)) return;
    const auto& copied = IsOfSheet(result) ? SheetOf(result).clipboard : result.data.as<ClipboardResult>();
    CallListener<"OnEditCopyCut">(copied.documentKind, copied.kind, NullIfEmpty(copied.text),
                                  NullIfEmpty(copied.file));
}

void TellNewDocument(const ResultRecord& result) {
    const bool hasFailed = IsOfSheet(result) && SheetOf(result).status < 1;
    CallListener<"OnNewDoc">(int32_t{!hasFailed});
}

void TellSheetFunction(const ResultRecord& result) {
    const auto& [status, values, clipboard] = SheetOf(result);
    if (status == 1)
        CallListener<"OnSheetFunction">(int32_t{values[0]}, int32_t{values[1]}, int32_t{values[2]});
}

void TellSheetEdit(const ResultRecord& result) {
    constexpr int32_t kRefused = -1, kCannotRemove = -4;
    const auto& sheet = SheetOf(result);
    const bool removes = sheet.values[0] == static_cast<uint16_t>(EditSheetsEvent::Action::remove);
    CallListener<"OnSheetEdit">(int32_t{sheet.values[0]},
                                removes && sheet.status == kRefused ? kCannotRemove : sheet.status);
}

void TellSort(const ResultRecord& result) {
    constexpr int32_t kHasMergedCells = -3, kMergedCellsInApp = -6;
    const int32_t status = SheetOf(result).status;
    CallListener<"OnSheetSort">(status == kHasMergedCells ? kMergedCellsInApp : status);
}

void TellSheetFocus(const ResultRecord& result) {
    if (SheetOf(result).status == 1) CallListener<"OnSheetFocus">();
}

// There is no listener method for these: the app queries the ranges, and draws their frames with numbered
// handles.
void NumberFormulaHandles(const ResultRecord& result) {
    auto* ranges = result.data.as<FormulaRangesResult>().ranges;
    if (!ranges) return;
    for (VxFormulaRangeInfo& info : *ranges) info.handle = {0, 1, 2, 3};
}

template <FixedText name>
void Frame(const ResultRecord& result) {
    if (result.data.isEmpty()) return;
    const VxRect& frame = result.data.as<FrameResult>().frame;
    CallListener<name>(frame.left, frame.top, frame.right, frame.bottom);
}

template <void (*tell)(VxFilterMenus&)>
void Menus(const ResultRecord& result) {
    if (auto* menus = result.data.as<FilterMenusResult>().menus) tell(*menus);
}

// Passes the whole record to a function.
template <auto tell>
struct RecordTeller;
template <typename Record, void (*tell)(const Record&)>
struct RecordTeller<tell> {
    static void call(const ResultRecord& result) {
        if (!result.data.isEmpty()) tell(result.data.as<Record>());
    }
};

const PrintResult* PrintOf(const ResultRecord& result) {
    return result.data.isEmpty() ? nullptr : &result.data.as<PrintResult>();
}

// ---- The channels

constexpr Answer kMainAnswers[] = {
    {0,
     [](const ResultRecord& result) {
         SwitchOnThumbnails();
         Fields<"OnInitComplete", &InitResult::status>(result);
     }},
    {1, Plain<"OnFinalizeComplete">},
    {2, Fields<"OnProgressStart", &ProgressResult::kind>},
    {3, Fields<"OnProgress", &ProgressResult::kind, &ProgressResult::percent>},
    {4, Plain<"OnLoadComplete">},
    {5, Fields<"OnLoadFail", &LoadResult::error>},
    {6, Plain<"OnCloseDoc">},
    {7, Fields<"OnPageMove", &PageMoveResult::page, &PageMoveResult::pageCount, &PageMoveResult::status>},
    {8, OnDrawBitmap},
    {9, Plain<"OnTimerStart">},
    {10, Plain<"OnTimerStop">},
    {13, Fields<"OnSearchMode", &SearchResult::mode, &SearchResult::page, &SearchResult::pageCount,
                &SearchResult::replaced>},
    {16, [](const ResultRecord& result) { OnPrintMode(PrintOf(result), result.value); }},
    {19, Plain<"OnTerminate">},
    {21, OnPDFHyperLink},
    {23, NumberedWithValue<"GetThumbnailBitmap", "OnDrawThumbnailBitmap">},
    {26, OnTextToSpeachString},
    {52, Plain<"OnTotalLoadComplete">},

    // Editing
    {256, [](const ResultRecord&) { CallListener<"OnEditOrViewMode">(1, VxGetEditorMode_Editor()); }},
    {257, [](const ResultRecord&) { CallListener<"OnEditOrViewMode">(0, 0); }},
    {258, [](const ResultRecord&) { CallListener<"OnNotify">(-256); }},
    {259, [](const ResultRecord&) { CallListener<"OnNotify">(-256); }},
    {261, TellSaved<"OnSaveDoc">},
    {262, TellUndo},
    {263, TellUndo},
    {266, Plain<"OnIMEInsertMode">},
    {277, TellKey},
    {278, OnEditMode},
    {279, OnEditMode},
    {280, TellIfRefused},
    {283, Numbered<"OnGetFontPreviewBitmap", "OnDrawFontPreviewBitmap">},
    {292, RecordTeller<OnObjectPoints>::call},
    {512, TellNewDocument},
    {513, Plain<"OnTavloInsertImage">},
    {514, Value<"OnInsertTableMode">},
    {516, Plain<"OnWordOneSelectCellMode">},
    {517, Plain<"OnWordMultiSelectCellMode">},
    {525, Plain<"OnWordCellInsertMode">},
    {526, Plain<"OnWordCellDeleteMode">},
    {528,
     [](const ResultRecord& result) {
         if (!result.data.isEmpty()) Fields<"OnWordCellSplitMode", &ValueResult::value>(result);
     }},
    {531, Plain<"OnBookMarkEditorMode">},
    {538, Plain<"OnIMEInsertMode">},
    {545, NumberedWithValue<"GetThumbnailBitmap", "OnDrawThumbnailBitmap">},
    {560, RecordTeller<OnWordMemoView>::call},

    // Notes
    {567, Value<"OnTavloShowDrawingImage">},
    {568, Frame<"OnTavloOverFrame">},
    {569, Frame<"OnTavloReleaseOverFrame">},
    {576, Plain<"OnTavloPageChange">},
    {577, Plain<"OnTavloMovePrevPageByFlick">},
    {578, Plain<"OnTavloMoveNextPageByFlick">},
    {579, Value<"OnTavloInsertSignature">},
    {580, Value<"OnTavloDeleteSignature">},
    {581, Plain<"OnTavloContactTextBoxEdited">},
    {585, Plain<"OnTavloExternalUndo">},
    {592, Plain<"OnTavloExternalRedo">},
    {593, Plain<"OnTavloDeleteExternalUndo">},
    {594, Plain<"OnTavloClearRedo">},
    {595, Plain<"OnTavloReSetUndo">},

    // Spreadsheets
    {771, TellSheetFunction},
    {772, [](const ResultRecord&) { CallListener<"OnNotify">(-258); }},
    {773, TellSheetEdit},
    {776, Fields<"OnSheetProtection", &SheetActionResult::status>},
    {787, TellSort},
    {788, TellSheetFocus},
    {789,
     [](const ResultRecord& result) {
         CallListener<"OnSheetInputField">(SheetOf(result).status, int32_t{SheetOf(result).values[0]});
     }},
    {790, Fields<"OnSheetChart", &SheetActionResult::status>},
    {794, Fields<"OnSheetChart", &SheetActionResult::status>},
    {795, Fields<"OnSheetChart", &SheetActionResult::status>},
    {796, Fields<"OnSheetChart", &SheetActionResult::status>},
    {797, Fields<"OnSheetChart", &SheetActionResult::status>},
    {799, NumberFormulaHandles},
    {801, Menus<OnSheetAutoFilterMenu>},
    {802, Menus<OnSheetAutoFilterIndexCellRect>},

    // Slides
    {1025, Plain<"OnPptSlideDelete">},
    {1027, Plain<"OnPptSlideMoveNext">},
    {1028, Plain<"OnPptSlideMovePrev">},
    {1032, OnPptDrawSlidesBitmap},
    {1033,
     [](const ResultRecord& result) {
         if (!result.data.isEmpty()) BySize<"OnPptGetSlidenoteBitmap", "OnPptOnDrawSlidenote">(result);
     }},

    // Notes again, and PDF
    {1285, NumberedWithValue<"OnTavloGetPageThumbnail", "OnTavloDrawPageThumbnail">},
    {1286, RecordTeller<OnTavloObjectSearchResult>::call},
    {1288, Value<"OnTavloSetZoomResult">},
    {1289, Value<"OnTavloSetGroupObject">},
    {1297, Value<"OnTavloInsertRecognizedStr">},
    {1298, Value<"OnCaretInPos">},
    {1537, RecordTeller<OnSetAnnotation>::call},
    {1538, RecordTeller<OnUpdateAnnotation>::call},
    {1792, Numbered<"OnTavloGetAnimationImage", "OnTavloDrawAnimationImage">},
};

constexpr Answer kPreloadAnswers[] = {
    {0, [](const ResultRecord&) { SwitchOnThumbnails(); }},
    {1, [](const ResultRecord&) { CallListener<"OnPreClose">(1); }},
    {5, Fields<"OnPreOpen", &LoadResult::error>},
    {7,
     Fields<"OnPreOpenPageMove", &PageMoveResult::page, &PageMoveResult::pageCount, &PageMoveResult::status>},
    {9, Plain<"OnPreTimerStart">},
    {10, Plain<"OnPreTimerStop">},
    {13, Fields<"OnPreSearchMode", &SearchResult::mode, &SearchResult::page, &SearchResult::pageCount,
                &SearchResult::replaced>},
    {16, [](const ResultRecord& result) { OnPrePrintMode(PrintOf(result)); }},
    {52, [](const ResultRecord&) { CallListener<"OnPreOpen">(1); }},
    {261, TellSaved<"OnPreSaveDoc">},
    {545, BySize<"OnPreGetThumbnail", "OnPreDrawThumbnail">},
    {1285, BySize<"OnPreGetThumbnail", "OnPreDrawThumbnail">},
    {1286, RecordTeller<OnPreObjectSearchResult>::call},
};

constexpr Answer kPreviewAnswers[] = {
    {0, Fields<"OnPreviewInitComplete", &InitResult::status>},
    {1, [](const ResultRecord&) { CallListener<"OnExitPreviewMode">(1); }},
    {5, Fields<"OnExitPreviewMode", &LoadResult::error>},
    {8, OnDrawPreviewBitmap},
    {9, Plain<"OnPreviewTimerStart">},
    {10, Plain<"OnPreviewTimerStop">},
    {1296,
     [](const ResultRecord& result) {
         if (result.data.isEmpty()) return;
         const auto& import = result.data.as<PdfImportResult>();
         CallListener<"OnTavloImportPDF">(result.value, import.current, import.total, import.value);
     }},
};

constexpr Answer kNoteImageAnswers[] = {
    {0, Fields<"OnTVKImageInitComplete", &InitResult::status>},
    {1, [](const ResultRecord& result) { OnTVKImageExit(static_cast<uint32_t>(result.value)); }},
    {8, OnDrawTVKImageBitmap},
    {9, Plain<"OnTVKImageTimerStart">},
    {10, Plain<"OnTVKImageTimerStop">},
};

void Dispatch(std::span<const Answer> answers, const ResultRecord& result) {
    const auto answer = std::ranges::find(answers, static_cast<int>(result.code), &Answer::code);
    JNIEnv* env = getJNIEnv();
    if (answer == answers.end() || !env) return;
    JavaFrame frame(env);
    answer->tell(result);
}

}  // namespace

void BEventProcess(const ResultRecord& result) { Dispatch(kMainAnswers, result); }
void BEventProcessExtended(const ResultRecord& result) { Dispatch(kPreloadAnswers, result); }
void BPreviewEventProcess(const ResultRecord& result) { Dispatch(kPreviewAnswers, result); }
void BTVKImageEventProcess(const ResultRecord& result) { Dispatch(kNoteImageAnswers, result); }

}  // namespace kx

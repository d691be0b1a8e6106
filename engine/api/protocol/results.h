// The results that the engine sends to the app: each has a code and one record, and is sent through the
// dispatcher of its request. The functions that send them are in senders.h.
//
// A dispatcher runs on the main task and may call back into the engine. Pixels and other memory that a record
// points to belong to the engine, and are valid until the dispatcher returns.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/api/protocol/any_record.h"
#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/edit_reports.h"
#include "engine/common/geometry.h"

namespace kx {

class VxFilterMenus;
struct VxFormulaRangeInfo;

enum class ResultCode : uint16_t {
    initialised = 0,  // InitResult
    finalised = 1,
    progressStart = 2,  // ProgressResult
    progress = 3,       // ProgressResult
    loadComplete = 4,   // LoadResult
    loadFailed = 5,     // LoadResult
    closed = 6,
    pageMoved = 7,  // PageMoveResult
    drawn = 8,      // PictureResult
    startTimer = 9,
    stopTimer = 10,
    screenChanged = 11,  // ScreenSizeResult
    screenKept = 12,     // ScreenSizeResult
    search = 13,         // SearchResult
    waited = 14,         // ValueResult
    viewHeld = 15,       // ValueResult
    printed = 16,        // PrintResult
    bookmark = 17,       // ValueResult
    cancelled = 18,      // ValueResult
    terminated = 19,
    wordFound = 20,      // FindWordResult
    hyperlink = 21,      // HyperlinkResult
    captionTicker = 22,  // ValueResult
    thumbnail = 23,      // PictureResult
    speechText = 26,     // TextResult
    linkItems = 29,      // LinkItemsResult
    layoutMode = 30,     // LayoutModeResult
    scrolled = 37,
    lineMark = 50,  // LineMarkResult
    totalLoadComplete = 52,
    editModeDone = 256,
    viewModeDone = 257,
    webLayoutDone = 258,
    printLayoutDone = 259,

    saved = 261,  // in a spreadsheet SheetActionResult
    undone = 262,
    redone = 263,
    aligned = 264,
    sheetKeyDone = 265,
    insertCharacterDone = 266,
    overwriteCharacterDone = 267,
    deleteCharacterDone = 268,
    caretUpDone = 269,
    caretDownDone = 270,
    caretLeftDone = 271,
    caretRightDone = 272,
    caretHomeDone = 273,
    caretEndDone = 274,
    caretPageUpDone = 275,
    caretPageDownDone = 276,
    touchDone = 277,
    copied = 278,  // ClipboardResult; in a spreadsheet SheetActionResult
    cut = 279,
    pasted = 280,
    selectAllDone = 281,
    fontAttributesDone = 282,
    fontPreview = 283,    // PictureResult
    borderPreview = 284,  // PictureResult
    continuousLayoutDone = 285,
    singlePageLayoutDone = 286,
    objectAttributesDone = 287,
    insertLineDone = 288,
    insertShapeDone = 289,
    objectOrderDone = 290,
    objectPatternDone = 291,
    selection = 292,  // SelectionReport
    bordersDone = 293,
    colorsDone = 294,
    editObjectTextDone = 295,
    deleteObjectDone = 296,
    resizeObjectDone = 297,
    invalidateViewDone = 298,
    imageEffectsDone = 299,
    documentCreated = 512,  // SheetActionResult
    insertImageDone = 513,
    insertTableDone = 514,
    showCaretDone = 515,
    leaveCellSelectionDone = 516,
    cellOperationDone = 517,
    extendSelectionDone = 518,
    endCaretMarkDone = 519,
    insertCellsDone = 525,
    deleteCellsDone = 526,
    splitCellsDone = 528,  // ValueResult
    bookmarkDone = 531,
    insertTextDone = 538,
    pageThumbnail = 545,  // PictureResult
    memo = 560,           // MemoResult
    drawingImageShown = 567,
    frameEntered = 568,  // FrameResult
    frameLeft = 569,     // FrameResult
    notePageChanged = 576,
    flickedToPreviousPage = 577,
    flickedToNextPage = 578,
    insertSignatureDone = 579,
    deleteSignatureDone = 580,
    contactTextEdited = 581,
    externalUndo = 585,
    externalRedo = 592,
    externalUndoDeleted = 593,
    redoCleared = 594,
    undoReset = 595,
    sheetFunction = 771,  // SheetActionResult
    recalculateDone = 772,
    editSheetsDone = 773,       // SheetActionResult
    protectSheetDone = 776,     // SheetActionResult
    sortDone = 787,             // SheetActionResult
    focusSheetDone = 788,       // SheetActionResult
    inputField = 789,           // SheetActionResult
    insertChartDone = 790,      // SheetActionResult
    chartTitleDone = 794,       // SheetActionResult
    chartAxesDone = 795,        // SheetActionResult
    chartDataLabelsDone = 796,  // SheetActionResult
    chartFontDone = 797,        // SheetActionResult
    setCommentDone = 798,
    formulaRanges = 799,  // FormulaRangesResult
    toggleFilterDone = 800,
    filterMenu = 801,   // FilterMenusResult
    filterCells = 802,  // FilterMenusResult
    deleteCommentDone = 803,
    deleteSlideDone = 1025,
    moveSlideDownDone = 1027,
    moveSlideUpDone = 1028,
    slideThumbnail = 1032,      // SlideResult
    slideThumbnailInto = 1033,  // PictureResult
    isHighlightAreaDone = 1283,
    notePageThumbnail = 1285,  // PictureResult
    objectsFound = 1286,       // ObjectSearchResult
    replaceObjectTextDone = 1287,
    viewPositionDone = 1288,
    fillNoteFieldsDone = 1289,
    pdfImport = 1296,  // PdfImportResult
    insertRecognizedTextDone = 1297,
    placeCaretDone = 1298,
    annotations = 1537,         // AnnotationsResult
    annotationShown = 1538,     // AnnotationResult
    animationPageImage = 1792,  // PictureResult
};

// The answer to a request that has none of its own has the request's number.
constexpr ResultCode ResultCodeOf(int code) { return static_cast<ResultCode>(code); }

struct ResultRecord {
    uint16_t event = 0;  // the code of the request
    ResultCode code{};
    int32_t value = 0;
    AnyRecord data;
};

// ---- Life and load

struct InitResult {
    int32_t status = 0;  // 1 done, 0 refused, -8 and -9 failed
};

struct ProgressResult {
    int32_t kind = 0;  // 0 load, 1 save, 2 print, 3 search
    int32_t value = 0;
    int32_t percent = 0;
};

struct LoadResult {
    int32_t error = 1;  // 1 when there was none
    int32_t viewValue = 0;
    bool isSingleImage = false;
};

struct ValueResult {
    int32_t value = 0;
};

// ---- View

struct PageMoveResult {
    int32_t status = 0;
    int32_t page = 0;
    int32_t pageCount = 0;
};

// The content of a PictureResult.
enum class PictureKind : uint16_t { pixels = 0, file = 1, jpegFile = 2 };

// The view, or the picture of one page, slide or object.
struct PictureResult {
    // In `option` of a drawn view: a page is there.
    static constexpr int32_t kHasPage = 1 << 24;

    const uint16_t* pixels = nullptr;  // RGB 565 in rows without padding; null if there is no picture
    int32_t width = 0;
    int32_t height = 0;
    std::span<const uint8_t> encoded;  // instead of the pixels: a JPEG, PNG or BMP file in memory
    std::string file;                  // instead of both: the path of a file
    PictureKind kind = PictureKind::pixels;
    int32_t number = 0;  // of the page, slide or object
    int32_t option = 0;
};

struct SlideResult {
    const uint16_t* pixels = nullptr;  // null when the slide is only announced
    int32_t width = 0;
    int32_t height = 0;
    int32_t slide = 0;
    std::u16string title;
};

struct ScreenSizeResult {
    int32_t value = 0;
    int32_t width = 0;
    int32_t height = 0;
    int32_t viewValue = 0;
};

struct LayoutModeResult {
    int32_t result = 0;
    int32_t mode = 0;
};

// The state of a search, with the values of the app.
enum class SearchOutcome : int32_t {
    nothing = 0,
    found = 1,
    notFound = 2,
    begun = 3,
    noMore = 16,  // no further matches; the next search starts again
    ended = 17,   // on its way
    onPage = 32,  // starts searching the page of the result
    replacedAll = 49,
    replacedOne = 51,
    asked = 255,  // requested, but not started
};
constexpr int32_t Number(SearchOutcome outcome) { return static_cast<int32_t>(outcome); }

struct SearchResult {
    int32_t mode = 0;  // SearchOutcome
    int32_t page = 0;
    int32_t pageCount = 0;
    std::string text;
    int32_t replaced = 0;
};

struct FindWordResult {
    bool found = false;
    std::string text;
    VxRect selection{0, 0, 0, 0};
};

struct HyperlinkResult {
    int32_t found = 0;
    std::string target;
};

struct TextResult {
    std::string text;
    bool isCut = false;  // truncated to the requested length
};

struct LinkItemsResult {
    struct Item {
        VxRect place{0, 0, 0, 0};  // twips of the page
        std::string text;
        int32_t kind = 0;
    };
    std::vector<Item> items;
};

struct LineMarkResult {
    VxRect line{0, 0, 0, 0};  // twips of the page
};

struct PrintResult {
    static constexpr int32_t kPageCount = 2;  // the print has failed at `page`

    int32_t kind = 0;  // 0 ended
    int32_t page = 0;
    std::string file;
    const uint16_t* pixels = nullptr;
    int32_t width = 0;
    int32_t height = 0;
};

// ---- Editing

struct UndoResult {
    int32_t values[3] = {};
};

struct MemoResult {
    uint16_t kind = 0;  // 1 and 2 are delivered
    uint16_t index = 0;
    int32_t values[5] = {};
};

struct PdfImportResult {
    int32_t value = 0;
    int32_t current = 0;
    int32_t total = 0;
};

// ---- Spreadsheets

struct FormulaRangesResult {
    std::vector<VxFormulaRangeInfo>* ranges = nullptr;
};

struct FilterMenusResult {
    VxFilterMenus* menus = nullptr;
};

// ---- PDF

struct Annotation {
    int32_t page = 0;
    int32_t index = 0;
    int32_t kind = 0;  // 5 note, 6 highlight or underline
    float left = 0;
    float top = 0;
    float right = 0;
    float bottom = 0;
    std::string text;
};

struct AnnotationsResult {
    std::array<Annotation, 3> items;
    bool complete = false;  // else the app is not notified
};

struct AnnotationResult {
    int32_t command = 0;
    Annotation item;
};

}  // namespace kx

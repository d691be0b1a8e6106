// The app's codes that few files of the engine use. The others stand in the records of the requests and
// results that have them (events_*.h, editor_info.h). The app has all of them by name, in KX.java.
#pragma once

#include <cstdint>

namespace kx {

// ---- Requests

// CellBordersEvent::mask and BordersEvent::mask: the lines to change, a bit for each CellLine, and what to
// set.
enum CellFormatMask : uint32_t {
    kCellLines = 0xFF,
    kSetsCellFill = 0x100,
    kSetsLineColor = 0x200,
    kSetsLineStyle = 0x400,
    kNamesLines = 0x800,  // BordersEvent: without it, all of them
};

// ImageEffectsEvent::mask
enum ImageEffectMask : int32_t {
    kSetsTransparency = 0x1,
    kSetsBrightness = 0x2,
    kSetsContrast = 0x4,
    kSetsMirror = 0x40,
    kSetsFlip = 0x80,
};

// ParagraphEvent::mask, beside ParaMask
constexpr uint32_t kMaskTextFlow = 0x200000;

// ClipboardEvent::format
enum PasteFormat : uint16_t {
    kPlainText = 0,
    kHtml = 1,
    kOwnText = 2,
    kPictureFile = 2,  // in workbooks
};

// ColorsEvent::kind, BookmarkNameEvent::action and MemoEvent::kind
enum ColorTarget : uint16_t { kColorOfFill = 1, kColorOfLines = 2 };
enum BookmarkAction : uint16_t { kAddBookmark = 0, kGoToBookmark = 1, kDeleteBookmark = 2 };
enum MemoAction : uint16_t { kShowMemos = 0, kCurrentMemo = 1, kNextMemo = 2 };

// Of objectOrder and groupObjects, and InsertLineEvent::arrows
enum ObjectOrder : int32_t { kForward = 1, kBackward = 2, kToFront = 3, kToBack = 4 };
enum GroupAction : int32_t { kGroup = 1, kUngroup = 2 };
enum LineArrows : int32_t { kArrowAtStart = 1, kArrowAtEnd = 2, kArrowsAtBoth = 3 };

// SheetFormatEvent::currency and negative
enum Currency : uint16_t { kNoCurrency, kWon, kDollar, kPound, kEuro, kYen, kYuan };
enum Negative : uint16_t { kRedInParentheses, kInParentheses, kRed, kMinus, kRedMinus };

// InsertChartEvent::seriesIn and ChartAxesEvent::info
constexpr uint16_t kSeriesInRows = 0, kSeriesInColumns = 1;
constexpr uint8_t kAxisLine = 1, kAxisLabels = 2, kAxisTitle = 4;

// ---- Results and answers

// Of a save: none of the pages that it is to take exists.
constexpr int32_t kErrorNoSuchPage = -23;
// Of a PDF: one of its pages has no picture.
constexpr int32_t kErrorPageNotAdded = -24;
// Of a save over a file that holds more than the document.
constexpr int32_t kErrorReadInPart = -25;

// ClipboardResult::kind
enum ClipboardKind : int32_t { kTextClip = 1, kPictureClip = 2 };

// Of a request about the sheets of a workbook, or about sorting, that is refused.
enum SheetRefusal : int32_t {
    kSheetRefused = -1,
    kNoSuchSheet = -2,
    kSheetsStillRead = -3,
    kLastSheetStays = -4,
    kHasMergedCells = -6,
};

// What the app is notified of without a result: that the view was scrolled to an edge, and others.
enum Notice : int32_t {
    kNoticeOfLayout = -256,
    kNoticeOfRefusal = -257,
    kNoticeOfRecalculation = -258,
    kNoticeOfLeftEdge = 3,
    kNoticeOfRightEdge = 4,
    kNoticeOfTopEdge = 5,
    kNoticeOfBottomEdge = 6,
};

// What can be done with the table at the caret (VxGetXWPCellStatusInfo_Editor).
enum TableStatus : uint32_t {
    kCaretInCell = 0x20,
    kDeleteColumns = 0x40,
    kDeleteRows = 0x80,
    kMergeCells = 0x100,
    kCellsSelected = 0x800,
    kInsertLines = 0x1000,
    kEqualColumns = 0x2000,
    kEqualRows = 0x4000,
};

// How many of the selected cells of a workbook have contents (VxGetCellType); 0 for none.
enum FilledCells : int32_t { kOneValue = 256, kSeveralValues = 512 };

}  // namespace kx

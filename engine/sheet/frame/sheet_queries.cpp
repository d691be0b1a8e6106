/*
 * Answers the app's questions about the open spreadsheet: its state and tabs, the selection, the
 * text at a point, and filters and comments. Each query asks for the frame first and gives a
 * neutral answer if there is none, such as false, 0, -1 or an empty value. Ranges are returned
 * through Place, as cell numbers together with their rectangle in the current layout. The queries
 * leave the selection alone, except that QueryCommentText moves it when stepping to another
 * comment.
 */
#include "engine/sheet/frame/sheet_queries.h"

#include "engine/api/protocol/app_codes.h"
#include "engine/common/lengths.h"
#include "engine/common/numbers.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8_text.h"
#include "engine/sheet/edit/filter_menus.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/paint/text_box.h"
#include "engine/sheet/shapes/shape_placement.h"
#include "engine/sheet/view/auto_fit.h"
#include "engine/sheet/view/cell_text_painter.h"
#include "engine/sheet/view/sheet_painter.h"

namespace kx::sheet {

namespace {

// Tells the app that there is no selection to measure; a size of 0 means that the selected lines
// differ.
constexpr uint16_t kNoSize = 65535;
constexpr SheetRange kNoRange{{-1, -1, -1, -1}, {-1, -1, -1, -1}};

std::string Utf8(const RefString& text) { return Utf8Text(text).str(); }

SheetRange Place(const xlsSheetLayout& layout, const xlsCellRange& cells) {
    return {{cells.firstRow, cells.firstCol, cells.lastRow, cells.lastCol}, layout.cellRect(cells).corners()};
}

// In points; 0 where they differ.
uint16_t CommonSize(const xlsSegmentList& runs, int32_t first, int32_t last) {
    const int32_t size = runs.getSize(first);
    // Jumps from run to run, so a selection of whole columns costs no more than the number of its
    // runs. Sizes are compared in twips: 300 and 301 count as different, though both would round
    // to 15 points.
    for (int32_t index = first; index <= last; index = runs.seek(index).lastIndex + 1) {
        if (runs.getSize(index) != size) return 0;
    }
    return static_cast<uint16_t>(MulDivRound(size, 1, kTwipsPerPoint));
}

// Text without wrapping covers the visible empty neighbours, depending on its alignment.
xlsCellRange TextRangeOf(xlsSheet& sheet, const xlsSheetLayout& layout, xlsCellRange cells) {
    const auto [row, col] = cells.topLeft();
    const xlsXF& xf = sheet.getCellOrEmptyXF(row, col);
    // Merged blocks, numbers, and wrapped or shrunk texts stay within their own cells.
    if (!cells.isSingleCell() || !sheet.valueAt(row, col).isText() || wrapsText(xf) || xf.shrinkToFit)
        return cells;
    // Negative when the text is narrower than its column; neither loop below runs then.
    const int32_t excess = AutoFit(sheet).textWidth({row, col}) - sheet.getColumnWidth(col);
    const bool isCentred =
        xf.horizontalAlign == HorizontalAlign::center || xf.horizontalAlign == HorizontalAlign::centerAcross;
    const bool isRight = xf.horizontalAlign == HorizontalAlign::right;
    const bool isLeft = xf.horizontalAlign == HorizontalAlign::left;
    // `before` means towards lower column numbers. In a right-to-left layout these lie on the
    // right, so there it is the left-aligned text that runs over them.
    const bool runsBack = layout.isRightToLeft() ? isLeft : isRight;
    // Centred text spreads to both sides: an excess of 1000 gives 500 before and 500 after.
    // Otherwise the whole excess goes to one side.
    const int32_t before = isCentred ? excess / 2 : runsBack ? excess : 0;
    const auto isFree = [&](int32_t other) {
        // Only columns that are laid out count, which also ends the loops at the edge of the view.
        // A value or a merged block stops the text.
        return other >= layout.columns.firstLaidOut() && other <= layout.columns.lastLaidOut() &&
               !sheet.hasValue(row, other) && !sheet.findMergedRange(row, other);
    };
    // Takes neighbours until the excess is used up. With 500 left and columns of 300, the first
    // leaves 200 and the second -100, so two are added.
    for (int32_t rest = before; rest > 0 && isFree(cells.firstCol - 1);)
        rest -= sheet.getColumnWidth(--cells.firstCol);
    for (int32_t rest = excess - before; rest > 0 && isFree(cells.lastCol + 1);)
        rest -= sheet.getColumnWidth(++cells.lastCol);
    return cells;
}

}  // namespace

// ---- The workbook

bool QueryIsModified() {
    const xlsFrame* frame = GetSheetFrame();
    return frame && frame->isModified();
}

uint32_t QueryEditStatus() {
    const xlsFrame* frame = GetSheetFrame();
    if (!frame) return 0;
    // Each state has its own bit, so the app can test them separately from one answer.
    return (QueryIsModified() ? EditStatus::kModified : 0) |
           (frame->history.editToUndo() ? EditStatus::kCanUndo : 0) |
           (frame->history.editToRedo() ? EditStatus::kCanRedo : 0) |
           (canPaste(*frame) ? EditStatus::kCanPasteCells : 0);
}

int32_t getSheetCount() {
    const xlsFrame* frame = GetSheetFrame();
    return frame ? frame->getTabCount() : 0;
}

std::vector<std::string> QuerySheetNames() {
    std::vector<std::string> names;
    if (const xlsFrame* frame = GetSheetFrame()) {
        // Hidden sheets are left out, so a place in this list may differ from the index in the
        // workbook.
        for (int32_t index : frame->getWorkbook().visibleSheets())
            names.push_back(Utf8(frame->getWorkbook().getSheet(index)->name()));
    }
    return names;
}

int32_t QueryCurrentSheet() {
    const xlsFrame* frame = GetSheetFrame();
    return frame ? frame->getActiveTab() : -1;
}

VxSheetInfo QuerySheetInfo(int32_t index) {
    const xlsFrame* frame = GetSheetFrame();
    const xlsSheet* sheet = frame ? frame->getSheetOfTab(index) : nullptr;
    if (!sheet) return {};
    return {.name = Utf8(sheet->name()),
            .isProtected = sheet->protectedFlag,
            .hasFrozenPanes = sheet->window.frozenRowCount > 0 || sheet->window.frozenColumnCount > 0,
            .showsPageBreaks = !sheet->pageSetup.rowBreaks.empty() || !sheet->pageSetup.columnBreaks.empty(),
            .isRightToLeft = sheet->window.rightToLeft};
}

// ---- The selection

int32_t getCellType() {
    const xlsFrame* frame = GetSheetFrame();
    if (!frame || frame->selectedRanges().empty()) return -1;
    int32_t type = 0;
    // Looks only at the first selected range, and stops at the second value, so a large filled
    // range is not read to its end. Cells with just a format do not count; without any value the
    // answer is 0.
    for (xlsCellIterator at(frame->getActiveSheet().cells, frame->selectedRanges().front()); at.next();) {
        if (!at.cell().hasValue()) continue;
        if (type == kOneValue) return kSeveralValues;
        type = kOneValue;
    }
    return type;
}

VxCellInfo getCellInfo() {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return {};
    const xlsSheetLayout& layout = frame->view().getLayout();
    xlsSheet& sheet = frame->getActiveSheet();
    // While cells are selected for a formula, the app's editor stays on the cell of the formula.
    const xlsCellEditState* edit = frame->controller.editState();
    // If the user has gone to another sheet to pick cells there, the cell of the formula is not on
    // show, and the active cell of the selection is used instead.
    const bool isPointing = edit && &edit->sheet == &sheet;
    const xlsCellRange active =
        sheet.merged.enclose(xlsCellRange(isPointing ? edit->cell : frame->selection().activeCell()));
    // The headers and the active cell are filled in at once, because the app gets them even when
    // no cells are selected. The other fields start with their marks for nothing.
    VxCellInfo info{.rowHeader = {kNoRange.cells, layout.getRowHeaderRect().corners()},
                    .columnHeader = {kNoRange.cells, layout.getColumnHeaderRect().corners()},
                    .rowHeight = kNoSize,
                    .columnWidth = kNoSize,
                    .active = Place(layout, active),
                    .selected = kNoRange,
                    .text = kNoRange};
    if (frame->selectedRanges().empty()) return info;

    // While cells are picked for a formula, the reported selection is the cell being edited too,
    // not the range that is picked.
    const xlsCellRange selected = isPointing ? active : frame->selectedRanges().front();
    info.rowHeight = CommonSize(sheet.rowRuns, selected.firstRow, selected.lastRow);
    info.columnWidth = CommonSize(sheet.colRuns, selected.firstCol, selected.lastCol);
    info.selected = Place(layout, selected);
    if (sheet.hasValue(active.firstRow, active.firstCol) && isRangeVisible(layout, active))
        info.text = Place(layout, TextRangeOf(sheet, layout, active));
    return info;
}

std::string getTouchText(VxPoint point) {
    xlsFrame* frame = GetSheetFrame();
    const std::optional<CellPosition> hit = frame ? frame->view().getLayout().hitTest(point) : std::nullopt;
    // An object lying over the cell takes the touch, so the text beneath it is not returned.
    if (!hit || !hit->isValid() || objectAt(frame->view().getLayout(), point)) return {};
    // The text of a merged block is in its top left cell, whichever part of it was touched.
    const CellPosition cell = frame->getActiveSheet().merged.enclose(xlsCellRange(*hit)).topLeft();
    const RefString text = getDisplayText(frame->getActiveSheet(), cell.row, cell.col);
    const std::u16string_view shown = text.view();
    // Keeps only the first word: "Total 2024" gives "Total", and a text that begins with a blank
    // gives an empty one. The no-break space is tested on its own, to end the word as well.
    const auto end =
        std::ranges::find_if(shown, [](char16_t unit) { return IsTextBlank(unit) || unit == kNoBreakSpace; });
    return Utf8Text(shown.substr(0, end - shown.begin())).str();
}

// ---- Filters and comments

bool QueryIsFilterRunning() {
    const xlsFrame* frame = GetSheetFrame();
    return frame && isAutoFilterRunning(frame->getActiveSheet());
}

std::optional<std::string> QueryCommentText(CommentStep step) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return {};
    const CellCommentList& comments = frame->getActiveSheet().comments;
    CellPosition active = frame->selection().activeCell();
    // Cells may have been merged after one of them got its comment.
    const CellCommentRecord* ofBlock =
        comments.find(frame->getActiveSheet().merged.enclose(xlsCellRange(active)));
    // Starts from the cell that really has the comment. If A1 is active in the merged block A1:C3
    // and the comment is on B2, stepping on goes from B2 and does not find the same comment again.
    if (ofBlock && !comments.find(xlsCellRange(active))) active = ofBlock->cell;
    const std::optional<CellPosition> cell = step == CommentStep::current ? active
                                             : step == CommentStep::next  ? comments.nextCell(active)
                                                                          : comments.previousCell(active);
    // Also ends the current step when the active cell has no comment; the other steps end here
    // when there is no further one.
    if (!cell || !comments.find(xlsCellRange(*cell))) return {};
    // During editing the selection stays where it is, and only the text is returned. Otherwise the
    // new cell becomes the starting point of the next step.
    if (*cell != active && !frame->controller.isEditing()) {
        frame->selection().selectCell(*cell);
        frame->view().ensureCellVisible(*cell);
    }
    return Utf8(comments.textAt(*cell));
}

std::optional<VxRect> QueryCommentPlace() {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return {};
    const xlsCellRange active =
        frame->getActiveSheet().merged.enclose(xlsCellRange(frame->selection().activeCell()));
    const xlsSheetLayout& layout = frame->view().getLayout();
    // Searches the whole merged block, so a comment on one of its inner cells is found too; the
    // rectangle is then that of the block.
    if (!frame->getActiveSheet().comments.find(active) || !isRangeVisible(layout, active)) return {};
    return layout.cellRect(active).corners();
}

}  // namespace kx::sheet

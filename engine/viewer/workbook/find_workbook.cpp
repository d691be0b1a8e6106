#include "engine/viewer/workbook/find_workbook.h"

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/task.h"
#include "engine/common/utf8.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/model/cell_text.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/workbook/sheet_actions.h"
#include "engine/viewer/workbook/sheet_view.h"

namespace kx {

using namespace sheet;

namespace {

enum Outcome : int32_t { kNotFound = 0, kFound = 1, kNoMore = 16 };

// Row by row through the texts that the cells show.
class CellSearch {
public:
    explicit CellSearch(const SheetFindEvent& request)
        : m_text(Utf8ToRefString(request.text)), m_options(request.options) {}

    const RefString& text() const { return m_text; }
    int32_t step() const { return m_options & SheetFindEvent::kBackward ? -1 : 1; }

    // The first match behind `from`, or of the whole sheet without it.
    std::optional<CellPosition> find(const xlsSheet& sheet, std::optional<CellPosition> from) {
        constexpr int32_t kRowsPerYield = 512;
        const int32_t lastRow = sheet.cells.rowCount() - 1;
        int32_t row = step() > 0 ? (from ? from->row : 0) : std::min(from ? from->row : lastRow, lastRow);
        for (; const xlsRow* cells = sheet.cells.getRow(row); row += step()) {
            std::span<const xlsCell> rest = cells->cells();
            if (from && row == from->row)
                rest = step() > 0 ? cells->cells(from->col + 1, kLastColumn) : cells->cells(0, from->col - 1);
            for (size_t i = 0; i < rest.size() && !sheet.isRowHidden(row); ++i) {
                const xlsCell& cell = rest[step() > 0 ? i : rest.size() - 1 - i];
                if (matches(sheet, cell)) return CellPosition{row, cell.column()};
            }
            if (row % kRowsPerYield == kRowsPerYield - 1) YieldToNextTask();
        }
        return {};
    }

private:
    bool matches(const xlsSheet& sheet, const xlsCell& cell) {
        if (!cell.hasValue() || sheet.isColumnHidden(cell.column())) return false;
        formatCell(sheet.workbook(), cell, m_shown);
        const bool ignoresCase = !(m_options & SheetFindEvent::kMatchCase);
        if (!(m_options & SheetFindEvent::kWholeWord))
            return findWildcard(m_shown.text, 0, m_text.view(), ignoresCase).has_value();
        return ignoresCase ? equalsIgnoreCase(m_shown.text, m_text.view()) : m_shown.text == m_text.view();
    }

    RefString m_text;
    uint32_t m_options;
    xlsFormattedText m_shown;
};

int32_t ShowMatch(EngineContext& context, xlsFrame& frame, int32_t tab, CellPosition cell) {
    xlsFrame::Search& running = frame.search;
    if (running.firstTab == tab && running.firstMatch == cell) {
        running = {};
        return kNoMore;
    }
    if (running.firstTab < 0) running.firstTab = tab, running.firstMatch = cell;
    if (tab != context.currentPage - 1 && !SelectWorksheet(context, tab + 1)) return kNotFound;
    frame.selection().selectCell(cell);
    PushViewToSheetFrame(context, frame).ensureVisible(cell);
    PullViewFromSheetFrame(context, frame);
    return kFound;
}

}  // namespace

int32_t FindInWorkbook(EngineContext& context, const SheetFindEvent& request) {
    xlsFrame* frame = GetSheetFrame();
    const bool replaces = request.options & (SheetFindEvent::kReplace | SheetFindEvent::kReplaceAll);
    if (!frame || request.text.empty() || replaces) return kNotFound;
    CellSearch search(request);
    if (frame->search.text != search.text()) frame->search = {.text = search.text()};

    // The sheet that is shown comes twice: first from the active cell on, last from its beginning.
    const int32_t count = frame->tabCount(), start = frame->activeTab();
    for (int32_t turn = 0; turn <= count; ++turn) {
        const int32_t tab = (start + count + turn * search.step()) % count;
        Status().search.page = tab + 1;
        Status().search.pageCount = count;
        const xlsSheet& sheet = *frame->sheetOfTab(tab);
        if (!sheet.isLoaded) FetchPage(context, tab + 1);
        const auto from = turn == 0 ? std::optional(sheet.window.selection().activeCell()) : std::nullopt;
        if (const auto match = search.find(sheet, from)) return ShowMatch(context, *frame, tab, *match);
    }
    frame->search = {};
    return kNotFound;
}

void ResetSheetSearch() {
    if (xlsFrame* frame = GetSheetFrame()) frame->search = {};
}

}  // namespace kx

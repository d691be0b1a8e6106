/*
 * Carries out a request to find or replace text in the open workbook. An unfinished cell entry is
 * ended first and the view brought up to date with the frame; then the request goes either to the
 * search through the sheets or to the replacement on the active one. What has to last from one
 * request to the next is kept in the frame's search state: the first match of a run, the place
 * shown last, and the cells already replaced. A search lets other tasks run before it looks at a
 * sheet, so it looks up the sheet again after each such pause.
 */
#include "engine/viewer/workbook/find_workbook.h"

#include "engine/api/protocol/events_view.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/find_replace.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/viewer/find/search_end.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/workbook/sheet_actions.h"
#include "engine/viewer/workbook/sheet_view.h"

namespace kx {

using namespace sheet;

namespace {

constexpr uint32_t kInFormulas = 1;  // among the options of SheetFindEvent

// The frame scrolls, not the context: the view is pushed to it first, and the new position is
// pulled back afterwards. Without the pull the context would keep the old scroll position.
void ShowCell(EngineContext& context, xlsFrame& frame, CellPosition cell) {
    selectBlockAt(frame.getActiveSheet(), cell);
    PushViewToSheetFrame(context, frame).ensureCellVisible(cell);
    PullViewFromSheetFrame(context, frame);
}

std::pair<int32_t, CellPosition> PlaceOf(const xlsFrame& frame) {
    return {frame.getActiveTab(), frame.selection().activeCell()};
}

// Ends a run when it comes back to its first match. With matches in A1 and B5, the first request
// stores and shows A1, the second shows B5, and the third meets A1 again and returns noMore
// without moving the selection. That also clears the run, so a fourth request shows A1 as a new
// first match.
SearchOutcome ShowMatch(EngineContext& context, xlsFrame& frame, int32_t tab, CellPosition cell) {
    xlsFrame::Search& running = frame.search;
    if (running.firstTab == tab && running.firstMatch == cell) {
        running.firstTab = -1;
        return SearchOutcome::noMore;
    }
    if (running.firstTab < 0) {
        running.firstTab = tab;
        running.firstMatch = cell;
    }
    if (tab != context.currentPage - 1 && !SelectWorksheet(context, tab + 1)) return SearchOutcome::nothing;
    ShowCell(context, frame, cell);
    // Taken after the sheet and the cell were selected, because the next Find compares it with the
    // active place to see whether the run goes on.
    running.last = PlaceOf(frame);
    return SearchOutcome::found;
}

// The active sheet is searched twice: first from the active cell on, and finally from its beginning.
SearchOutcome Find(EngineContext& context, xlsFrame& frame, const xlsFindContext& search, int32_t step,
                   const EngineMessage& message) {
    const int32_t count = frame.getTabCount(), start = frame.getActiveTab();
    if (frame.search.last != PlaceOf(frame)) frame.search.firstTab = -1;  // the user has moved
    for (int32_t turn = 0; turn <= count; ++turn) {
        // Adding the count keeps the dividend from going negative when searching backwards: with 3
        // tabs, start 0 and step -1, the turns visit 0, 2, 1 and 0 again.
        const int32_t tab = (start + count + turn * step) % count;
        Status().search.page = tab + 1;
        SendSearchResult(message, SearchOutcome::onPage);
        YieldToNextTask();
        xlsSheet* sheet = frame.getSheetOfTab(tab);
        // Other tasks may have run during the yield, so the sheet is looked up and the stop
        // request checked only now.
        if (!sheet || Status().search.state == SearchState::stopping) break;
        if (!sheet->isLoaded) FetchPage(context, tab + 1);
        // Without a start the whole sheet is searched, so the last turn also reaches the cells
        // that the first one left out.
        const auto from = turn == 0 ? std::optional(sheet->window.selection().activeCell()) : std::nullopt;
        if (const auto match = search.find(*sheet, from)) return ShowMatch(context, frame, tab, *match);
    }
    // Reached without a match or after a stop. The next request then begins a new run.
    frame.search.firstTab = -1;
    return SearchOutcome::nothing;
}

// The text is part of the record, so a replaced cell that is edited later no longer equals its
// record and can be replaced again.
xlsFrame::CellEntry EntryAt(xlsSheet& sheet, CellPosition at) {
    return {&sheet, at, getEditText(sheet, at.row, at.col)};
}

// Replaces the text in the active cell, or else in the next matching cell that can be changed. Returns that
// cell. Those that have their new text already are left out, because the old one may occur in it.
std::optional<CellPosition> ReplaceNext(xlsSheet& sheet, const xlsFindContext& search,
                                        const xlsFrame::Search& before, xlsSSUndoableEdit& edit) {
    const CellPosition active = sheet.window.selection().activeCell();
    // False both for a cell that is already done and for one that could not be changed; either way
    // the loops below go on to the next match.
    const auto replace = [&](CellPosition at) {
        const bool isDone = std::ranges::count(before.replaced, EntryAt(sheet, at)) > 0;
        return !isDone && search.replaceCurrent(sheet, at, before.replacement, edit);
    };
    if (search.matchCell(sheet, active) && replace(active)) return active;
    // First from the active cell on, then without a start, which brings in the matches before it.
    // When "a" becomes "aa", the new text still matches, and only the list of replaced cells keeps
    // it from growing at each request.
    for (const std::optional<CellPosition> start : {std::optional(active), std::optional<CellPosition>()}) {
        for (auto at = search.find(sheet, start); at; at = search.find(sheet, at)) {
            if (replace(*at)) return at;
        }
    }
    return {};
}

// Replaces on the active sheet, as one undo step.
SearchOutcome Replace(EngineContext& context, xlsFrame& frame, const xlsFindContext& search,
                      const SheetFindEvent& request) {
    const bool replacesAll = request.options & SheetFindEvent::kReplaceAll;
    const RefString replacement = Utf8ToRefString(request.replacement);
    xlsSheet& sheet = frame.getActiveSheet();
    // Another replacement text makes the list of replaced cells void. The search text is carried
    // over, because FindInWorkbook compares it at the next request.
    if (replacesAll || frame.search.replacement != replacement)
        frame.search = {.text = frame.search.text, .replacement = replacement};
    frame.search.firstTab = -1;
    context.replaceCount = 0;
    frame.change([&](xlsSSUndoableEdit& edit) {
        if (replacesAll) {
            context.replaceCount = search.replaceAll(sheet, replacement, edit);
        } else if (const auto cell = ReplaceNext(sheet, search, frame.search, edit)) {
            // Recorded after the replacement, so that the entry holds the new text, which
            // ReplaceNext compares.
            frame.search.replaced.push_back(EntryAt(sheet, *cell));
            selectBlockAt(sheet, *cell);
            context.replaceCount = 1;
        }
        return context.replaceCount > 0 ? kDone : kNothingDone;
    });
    if (context.replaceCount == 0) return SearchOutcome::nothing;
    // Reloads the page of the changed sheet before the cell is scrolled into view.
    FollowWorkbook(context, frame);
    ShowCell(context, frame, frame.selection().activeCell());
    return replacesAll ? SearchOutcome::replacedAll : SearchOutcome::replacedOne;
}

}  // namespace

SearchOutcome FindInWorkbook(EngineContext& context, const EngineMessage& message) {
    const auto& request = message.record.as<SheetFindEvent>();
    xlsFrame* frame = GetSheetFrame();
    if (!frame || request.text.empty()) return SearchOutcome::nothing;
    const int64_t revision = frame->revision();
    const bool hasEnded = frame->finishCellEdit();
    // Ending the entry may have changed cells, so the view follows even if the entry was refused
    // and the request stops at the next line.
    if (frame->revision() != revision || context.currentPage != frame->getActiveTab() + 1)
        FollowWorkbook(context, *frame);
    if (!hasEnded) return SearchOutcome::nothing;
    const auto has = [&](uint32_t option) { return (request.options & option) != 0; };
    const bool replaces = has(SheetFindEvent::kReplace | SheetFindEvent::kReplaceAll);
    // Replacing looks in the entries of the cells whether or not the request has the bit for
    // formulas.
    const FindOptions options{.matchCase = has(SheetFindEvent::kMatchCase),
                              .wholeCell = has(SheetFindEvent::kWholeWord),
                              .backwards = has(SheetFindEvent::kBackward),
                              .inEntries = replaces || has(kInFormulas)};
    const RefString text = Utf8ToRefString(request.text);
    const xlsFindContext search(text, options);
    Status().search.page = frame->getActiveTab() + 1;
    Status().search.pageCount = frame->getTabCount();
    Status().search.text = request.text;
    // A new text drops the run and the replaced cells along with the old one; the same text
    // continues them.
    if (frame->search.text != text) frame->search = {.text = text};

    SearchEndGuard end(message);
    const SearchOutcome outcome = replaces
                                      ? Replace(context, *frame, search, request)
                                      : Find(context, *frame, search, options.backwards ? -1 : 1, message);
    end.dismiss();
    return outcome;
}

void ResetSheetSearch() {
    if (xlsFrame* frame = GetSheetFrame()) frame->resetFind();
}

}  // namespace kx

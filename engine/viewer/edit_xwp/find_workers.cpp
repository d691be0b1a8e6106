// Worker functions for find and replace, links, bookmarks and memos.

#include <algorithm>
#include <optional>

#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/platform_java.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/edit_xwp/edit_memory.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/text_document/linked_place.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/find.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/link_recognition.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

// A search that came round is told apart from one without any hit: the first gives noMore, the
// second notFound.
SearchOutcome OutcomeOf(FindResult result) {
    switch (result) {
        case FindResult::found:
            return SearchOutcome::found;
        case FindResult::replaced:
            return SearchOutcome::replacedOne;
        case FindResult::cameRound:
            return SearchOutcome::noMore;
        case FindResult::notFound:
            break;
    }
    return SearchOutcome::notFound;
}

// Works in batches, so that between two of them memory can be checked, progress shown and a cancel
// noticed. The undo list stays open over the whole loop and takes in all batches.
SearchOutcome ReplaceAll(TextView& view, CFindEngine& find, EditMemory& memory) {
    CWpDocument& document = view.document;
    const auto caret = [&] { return PositionOf(document, document.m_Caret->getRange().start); };
    // Must be taken before the first batch, which may move the caret. ResetViewSearchMarks uses it
    // to bring the caret back.
    const auto before = caret();
    const CUndoNestedList step(document, UndoType::replaced);
    view.context.replaceCount = 0;
    // A batch of 0 ends the loop. Batches of 40, 25 and 0 leave a replaceCount of 65.
    while (const int32_t count = find.replaceAllCommand(document)) {
        view.context.replaceCount += count;
        // The stop is remembered in memory, and the caller's settle() then tries to take the
        // replacements back.
        if (memory.mustStop()) break;
        ProgressTick();
        YieldToNextTask();
        // Asked after the yield, because another task can set the state only while this one waits.
        // What was replaced by then stays and is reported as replacedAll.
        if (Status().search.state == SearchState::stopping) break;  // the user has cancelled it
    }
    find.reset();
    document.m_Editor->m_ReplacedAll = {before, caret()};
    return view.context.replaceCount > 0 ? SearchOutcome::replacedAll : SearchOutcome::notFound;
}

// If no start is found, it returns before it touches the edit state or the caret, so FindNext can
// still tell where the caret was.
bool StartOver(CWpDocument& document, bool backward) {
    CLocation start;
    if (!moveToSearchStart(document, backward, start)) return false;
    resetEditState(document);
    document.m_Caret->moveToLocation(start);
    return true;
}

// Only the height counts: a line beside the view to the left or right is still in view. With a
// view 800 high, a box from 790 to 810 is in view and one from 801 to 820 is not.
bool IsInView(const CWpDocument& document, const CLocation& place) {
    const CCmdEngine& view = *document.m_CmdEngine;
    const std::optional<PageRect> box = getCaretBox(place, place.line->getHeight(document));
    if (!box || !view.isPageVisible(box->page->m_nPageNumber)) return false;
    const VxRect seen = view.docToScreenRect(box->page, box->rect);
    return seen.bottom >= 0 && seen.top <= view.m_szView.y;
}

// The start of the first line in view, or the end of the last one. The edge of the view can lie between
// pages.
CLocation TextInView(CWpDocument& document, bool last) {
    const CCmdEngine& view = *document.m_CmdEngine;
    // Pages 3 to 5 give a count of 3. They are tried as 3, 4, 5 for the first line and as 5, 4, 3
    // for the last one.
    const int32_t first = view.m_nFirstVisiblePage, count = view.m_nLastVisiblePage - first + 1;
    for (int32_t i = 0; i < count; ++i) {
        const CPage* page = document.getActivePages().getPage(last ? view.m_nLastVisiblePage - i : first + i);
        if (!page) continue;
        const VxRect seen = view.getPageScreenRect(*page);
        // The point is kept inside the view as well as the page. A page that begins at -300 is
        // asked at 0, and one that ends at 1200 in a view 800 high is asked at 799.
        const CLocation place = locateTextInView(
            document, last ? VxPoint{seen.right - 1, std::min(seen.bottom, view.m_szView.y) - 1}
                           : VxPoint{seen.left, std::max(seen.top, 0)});
        // The text nearest to the point may itself lie outside the view. Then the next page is
        // tried.
        if (place.isValid() && IsInView(document, place)) return place;
    }
    return {};
}

// A new search begins where one looks, if there is no caret or it was left elsewhere. True if it does.
bool BeginInView(CWpDocument& document, bool backward) {
    CCaret& caret = *document.m_Caret;
    const bool hasOtherStart = !document.m_ObjectSelection.isEmpty() || !IsEditable(document);
    // A caret in text stays if it can be seen. Without one, a selected object or a document that
    // cannot be edited counts as a start of its own, and no caret is placed.
    if (caret.isInText() ? IsInView(document, caret.getLocation()) : hasOtherStart) return false;
    const CLocation place = document.m_bSlides ? textOnShownSlide(document) : TextInView(document, backward);
    if (place.isValid()) caret.moveToLocation(place);
    return place.isValid();
}

// A search that reaches the end reports it, and the next one starts over.
FindResult FindNext(CWpDocument& document, CFindEngine& find, const SearchEvent& search) {
    const auto step = [&] {
        return search.replace == SearchEvent::Replace::one ? find.replaceCommand(document)
                                                           : find.OnFind(document);
    };
    // Taken before BeginInView can move the caret, so that a search without a hit can put it back.
    const TrackedPlace left(document.m_Caret->getRange().start);
    // BeginInView is not called while a search is under way, so a further step goes on from the
    // last hit even if the user has scrolled away.
    const bool hasLeft = !find.isUnderWay() && BeginInView(document, search.backward);
    bool& startsOver = document.m_Editor->m_bSearchStartsOver;
    // The last hit is still selected.
    if (search.replace == SearchEvent::Replace::one && document.m_Caret->hasSelection()) startsOver = false;
    // Set by the step before, if that one came round: it reported noMore, and this one begins
    // again at the start.
    if (startsOver) StartOver(document, search.backward);
    FindResult result = step();
    // A search that has just started over needs no second try. Any other one without a hit is
    // repeated once from the start, before it is reported as notFound.
    if (!startsOver && result == FindResult::notFound) {
        const TrackedPlace before(document.m_Caret->getRange().start);
        if (StartOver(document, search.backward)) result = step();
        // If the caret was moved into view above, it goes back to its place before that. Otherwise
        // it returns to where it stood before the second try.
        if (result == FindResult::notFound) document.m_Caret->moveToLocation(hasLeft ? left : before);
    }
    startsOver = result == FindResult::cameRound;
    return result;
}

// In a note all matches are highlighted. The first one on the current page is selected, and the search wraps
// around from there.
FindResult XwpFindAll(TextView& view, const CFindEngine& find, bool backward) {
    CWpDocument& document = view.document;
    const std::vector<CRange> hits = find.findAll(document, 1, view.getPageCount());
    // The flag tells whether the hits of an earlier search were still shown. Only then can the
    // selection be one of them, from which to go on.
    const bool goesOn = std::exchange(document.m_Editor->m_bShowsHits, !hits.empty());
    if (hits.empty()) return FindResult::notFound;

    const CRange selection = document.m_Caret->getRange();
    auto hit = std::ranges::find_if(hits, [&](const CRange& other) {
        return goesOn && document.m_Caret->hasSelection() && other.start.isSamePosition(selection.start);
    });
    if (hit != hits.end()) {
        // Both directions wrap around. Of three hits, going back from the first gives the third.
        // Going on from the third gives the end, which becomes the first below.
        hit = backward ? std::prev(hit == hits.begin() ? hits.end() : hit) : std::next(hit);
    } else {
        // With no selected hit to go on from, both directions take the first hit on the current
        // page. If that page has none, the end is returned and the first hit of the document is
        // used.
        hit = std::ranges::find(hits, view.engine.getCurPageNum(), [](const CRange& other) {
            return other.start.line->getPage()->m_nPageNumber;
        });
    }
    if ((hit == hits.end() ? hits.front() : *hit).select()) revealSelection(document);
    return FindResult::found;
}

// Common way for all searches and replacements. A replacement in a document that cannot be edited
// is refused before anything is changed.
SearchOutcome XwpFindReplace(EngineContext& context, const SearchEvent& search) {
    TextView view(context);
    CWpDocument& document = view.document;
    const bool replaces = search.replace != SearchEvent::Replace::none;
    if (replaces && !IsEditable(document)) return SearchOutcome::nothing;
    finishReading(document);
    CFindEngine& find = *document.m_Editor->m_pFindEngine;
    find.setFindText(Utf8ToRefString(search.text), {search.wholeWord, search.matchCase, search.backward});
    find.setReplaceText(Utf8ToRefString(search.replacement));

    // Must be made before the first replacement: it notes the memory in use, the last undo record
    // and whether the document was modified, which is what settle() compares with and returns to.
    EditMemory memory(context);
    const bool showsAll = !replaces && document.m_nTypeCode == DocumentType::note;
    const SearchOutcome result = search.replace == SearchEvent::Replace::all
                                     ? ReplaceAll(view, find, memory)
                                     : OutcomeOf(showsAll ? XwpFindAll(view, find, search.backward)
                                                          : FindNext(document, find, search));
    // Throws if the edit was taken back. Then nothing below runs, and no result is returned.
    memory.settle();
    if (replaces) view.publishPages();
    document.m_Caret->m_nKeyMode = CaretKeyMode::plain;
    // Without a hit the view keeps its current page, and that page is the one reported.
    if (result != SearchOutcome::notFound) view.engine.setCurPageFromCaret();
    Status().search.page = view.engine.getCurPageNum();
    invalidateView(document);
    return result;
}

bool IsMemo(const CField& field) {
    const auto* link = dynamic_cast<const CHyperlink*>(&field);
    return link && link->m_nLinkType == LinkType::memo;
}

// The index counts from 0 over all fields, not only memos, while the flags compare the ids of
// memos. If all fields are memos with the ids 3, 5 and 9 and 5 is active, the index is 1 and both
// flags are set.
void DescribeMemo(const CWpDocument& document, MemoResult& result) {
    constexpr int32_t kHasPrevious = 0x80000;
    constexpr int32_t kHasNext = 0x100000;
    uint16_t index = 0;
    for (const auto& field : *document.m_FieldList) {
        if (field->m_nId == document.m_nActiveMemo) {
            result.index = index;
        } else if (IsMemo(*field)) {
            result.values[0] |= field->m_nId < document.m_nActiveMemo ? kHasPrevious : kHasNext;
        }
        ++index;
    }
}

// The place is kept in the editor state between calls, so each step goes on from the one before.
// If it is not valid, the search starts at the end of the document for a step back, or at its
// start.
bool GoToMemo(CWpDocument& document, bool backward) {
    TrackedPlace& place = document.m_Editor->m_MemoPlace;
    if (!place.isValid() && !(backward ? place.jumpDocEnd(document) : place.jumpDocStart(document)))
        return false;
    const CTextChar* mark = backward ? place.findFieldStartBack() : place.findFieldStartForward();
    // Without a mark, the active memo stays as it was.
    if (!mark) return false;
    document.m_nActiveMemo = mark->code;
    leaveCaretMode(document);
    ensureVisible(document, place);
    return true;
}

}  // namespace

// ---- Find and replace

SearchOutcome FindInDocument(EngineContext& context, const SearchEvent& search) {
    return XwpFindReplace(context, search);
}

// Takes mode 0 for a plain search and 1 for a single replacement; there is no way to replace all
// from here. Any direction but 1 searches forward.
SearchOutcome XwpFindText(EngineContext& context, const FindTextEvent& search) {
    constexpr uint16_t kReplace = 1;
    constexpr uint16_t kBackward = 1;
    if (search.mode > kReplace) return SearchOutcome::nothing;
    return XwpFindReplace(
        context, {.text = search.text,
                  .backward = search.direction == kBackward,
                  .replace = search.mode == kReplace ? SearchEvent::Replace::one : SearchEvent::Replace::none,
                  .replacement = search.replacement});
}

void ResetViewSearchMarks(EngineContext& context) {
    CWpDocument& document = TextView(context).document;
    Status().search.state = SearchState::done;
    context.replaceCount = 0;
    document.m_Editor->m_bSearchStartsOver = false;
    if (std::exchange(document.m_Editor->m_bShowsHits, false)) invalidateView(document);
    // Must be asked before the reset on the next line, which clears the search.
    const bool endsSearch = document.m_Editor->m_pFindEngine->isSearching();
    document.m_Editor->m_pFindEngine->reset();
    // Moving the caret to its own location drops the selection that the search has left.
    if (endsSearch && document.m_Caret->hasSelection())
        document.m_Caret->moveToLocation(document.m_Caret->getLocation());
    // The caret returns to where the user was, unless the user has moved it since.
    const auto [before, after] = std::exchange(document.m_Editor->m_ReplacedAll, {});
    // The places were taken out of the editor state above, so the caret is brought back at most
    // once for each replacement of all.
    const bool isThere = after == PositionOf(document, document.m_Caret->getRange().start);
    if (CLocation place; before && isThere && before->locate(document, place, true))
        editTextAt(document, place);
    document.m_Caret->show();
}

// ---- Links, bookmarks and memos

int32_t XwpHyperlinkCommand(EngineContext& context, const SetHyperlinkEvent& link) {
    CWpDocument& document = TextView(context).document;
    // An empty text stands for removal, but only together with an address. If both are empty,
    // nothing happens and 0 is returned.
    if (link.text.empty()) return !link.address.empty() && removeHyperlink(document);
    if (!document.m_bSlides && document.m_ObjectSelection.isEmpty() && IsEditable(document))
        ensureCaret(document);
    // If no address is recognized in what was typed, the typed target itself is used below.
    const RefString typed(StoredTarget(document, Utf8ToUtf16(link.address))),
        address(AddressOfWord(typed.view()));
    if (insertHyperlink(document, address.isEmpty() ? typed : address, Utf8ToRefString(link.text))) return 1;
    BCoreNotify(kNoticeOfRefusal);  // a comment, for example, takes none
    return 0;
}

int32_t XwpBookmarkCommand(EngineContext& context, const BookmarkNameEvent& bookmark) {
    TextView view(context);
    const RefString name = Utf8ToRefString(bookmark.name);
    // Comes before all three actions, so that each of them works on the document as read to its
    // end.
    finishReading(view.document);
    if (bookmark.action == kAddBookmark) return addBookmark(view.document, name);
    if (bookmark.action == kDeleteBookmark) return deleteBookmark(view.document, name);
    // Unknown actions and names that cannot be reached return 0 and leave the current page alone.
    if (bookmark.action != kGoToBookmark || !goTo(view.document, name)) return 0;
    view.engine.setCurPageFromCaret();
    return 1;
}

// An empty result means there is no memo to describe. The view is invalidated before the outcome
// is known, as the active memo may change on several ways through.
std::optional<MemoResult> XwpFieldNavigation(EngineContext& context, const MemoEvent& step) {
    TextView view(context);
    CWpDocument& document = view.document;
    if (view.isWebLayout()) return {};
    invalidateView(document);
    MemoResult result{.kind = step.kind};
    // Showing or hiding memos, like asking for the current one with index 0, first forgets the
    // active memo and the place reached. The next step then starts from an end of the document.
    if (step.kind == kShowMemos || (step.kind == kCurrentMemo && step.index == 0)) {
        if (step.kind == kShowMemos) document.m_Editor->m_bShowsMemos = step.index != 0;
        document.m_Editor->m_MemoPlace.clear();
        view.engine.m_nActiveField = document.m_nActiveMemo = -1;
        return step.kind == kShowMemos ? std::optional(result) : std::nullopt;
    }
    if (step.kind == kNextMemo && !GoToMemo(document, step.option != 0)) return {};
    // Also catches an active memo whose field is no longer in the list, so that the engine is not
    // given its id.
    if (!document.m_FieldList->findById(document.m_nActiveMemo)) return {};
    view.engine.m_nActiveField = document.m_nActiveMemo;
    DescribeMemo(document, result);
    return result;
}

}  // namespace kx

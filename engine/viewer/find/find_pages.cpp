/*
 * Steps a text search through the pages of a document and tells the app about each page it tries.
 * SearchPageObjects checks the request, starts anew or goes on through BeginOrGoOn, and lets
 * FindNext walk the pages until Find has a hit, which Show brings onto the screen. Two states last
 * from one step to the next: context.search holds the wanted text and the flags about earlier
 * matches, and the document's m_Search.match holds the place to go on from. TextBeforeMatch and
 * MarkMatchAgain carry that place over a new layout as a count of characters.
 */
#include "engine/viewer/find/find_pages.h"

#include <algorithm>
#include <memory>

#include "engine/api/protocol/events_view.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/find/match_view.h"
#include "engine/viewer/find/search_end.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_passage.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/reflow/top_text.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

// The search goes on from here: at the top of the screen, or backward at its bottom.
void BeginAtScreen(EngineContext& context, bool backward) {
    int32_t height = HeightAboveScreen(context);
    // Forward from the very top needs no place, since the whole page is still ahead.
    if (height == 0 && !backward) return;
    if (backward) height += PixelsToTwips(ScreenSizeOf(context).y, context.dpi, context.zoom);
    MemoPlace& place = context.document->m_Search.match = FindTopText(*context.page, height);
    if (place && !backward) --place.character;  // a match there is the next one
}

// Starts a new search if the text or the options have changed.
void BeginOrGoOn(EngineContext& context, const SearchEvent& wanted) {
    PageSearch& search = context.search;
    if (search.text == wanted.text && search.matchCase == wanted.matchCase &&
        search.wholeWord == wanted.wholeWord)
        return;
    // The new value also sets hadMatch and hasWrapped back to false. A change of direction alone
    // does not get here, so the search then turns around at the last match.
    search = {.text = wanted.text, .matchCase = wanted.matchCase, .wholeWord = wanted.wholeWord};
    ResetSearchMarks(context);
    if (!IsSheetPageView(context)) BeginAtScreen(context, wanted.backward);
}

// The next page in the direction of the search, wrapping around the end of the document.
int32_t NextPage(EngineContext& context, int32_t page, bool backward) {
    if (backward) return page > 1 ? page - 1 : std::max(CountPages(context), 1);
    // CountPages is asked only when the page is the last one in context.pages, and both counts
    // must agree before the search wraps. With 5 pages by both, page 5 is followed by 1, and
    // backward page 1 is followed by 5.
    const bool isLast = page >= context.pages.count() && page >= CountPages(context);
    return isLast ? 1 : page + 1;
}

// Returns null if there is no memory for the page.
std::shared_ptr<MemoPage> PageToSearch(EngineContext& context, int32_t page) {
    if (page == context.currentPage) return context.page;
    try {
        return FetchPage(context, page);
    } catch (const EngineError& error) {
        // Only a lack of memory makes the search pass over a page; other errors end it.
        if (error.code() != kErrorOutOfMemory) throw;
        return nullptr;
    }
}

bool Find(EngineContext& context, MemoPage& page, int32_t number, const SearchEvent& wanted) {
    return context.document->findOnPage(page, number,
                                        {.pattern = Utf8ToRefString(wanted.text),
                                         .matchCase = wanted.matchCase,
                                         .wholeWords = wanted.wholeWord,
                                         .forward = !wanted.backward,
                                         .sheetAsText = page.m_bReflowRebuilt});
}

void Show(EngineContext& context, std::shared_ptr<MemoPage> page, int32_t number, const SearchEvent& wanted) {
    constexpr int32_t kReadableZoom = 100;
    // A page fetched for the search is shown first and then searched again as context.page,
    // because ShowMatch takes the match from there. The page already on the screen was searched in
    // place.
    if (page != context.page) {
        context.document->clearMarks(*context.page);
        ShowFetchedPage(context, std::move(page), number);
        Find(context, *context.page, number, wanted);
    }
    // Comes before ShowMatch, which computes the scroll position with the zoom. A zoom of 60
    // becomes 100, as far as LimitZoom permits, while 150 stays.
    if (!(wanted.flags & SearchEvent::kKeepZoom) && context.zoom < kReadableZoom)
        context.zoom = LimitZoom(context, kReadableZoom);
    ShowMatch(context);
}

bool FindNext(EngineContext& context, const EngineMessage& request) {
    const auto& wanted = request.record.as<SearchEvent>();
    SearchStatus& status = Status().search;
    // The search ends at the page where it began, so that page must exist.
    const int32_t shown = std::min(context.currentPage, std::max(context.pages.count(), 1));
    // After a full round without a match, the next step begins on the neighbouring page: with page
    // 3 of 5 shown, at 4 forward or at 2 backward.
    const int32_t start = context.search.hasWrapped ? NextPage(context, shown, wanted.backward) : shown;
    // The part of the page that the search has not begun with comes last.
    const bool isPartLeft = !context.search.hadMatch && context.document->m_Search.match;
    int32_t number = start;
    // From page 3 of 5 this tries 3, 4, 5, 1 and 2; page 3 gets a second turn below if isPartLeft
    // is set. That flag is taken before the loop because Find works on the match it depends on.
    do {
        status.page = number;
        SendSearchResult(request, SearchOutcome::onPage);
        // Lets other tasks run, so that a request to stop can take effect between two pages.
        YieldToNextTask();
        if (status.state == SearchState::stopping) return false;
        std::shared_ptr<MemoPage> page = PageToSearch(context, number);
        if (page && Find(context, *page, number, wanted)) {
            Show(context, std::move(page), number, wanted);
            return true;
        }
        number = NextPage(context, number, wanted.backward);
    } while (number != start);
    std::shared_ptr<MemoPage> page = isPartLeft ? PageToSearch(context, start) : nullptr;
    if (!page || !Find(context, *page, start, wanted)) return false;
    Show(context, std::move(page), start, wanted);
    return true;
}

}  // namespace

std::optional<size_t> TextBeforeMatch(EngineContext& context) {
    const MemoPlace match = context.document->m_Search.match;
    if (!match || context.selection.mode != SelectMode::off) return {};
    std::optional<size_t> found;
    size_t before = 0;
    VisitPassages(*context.document, *context.page, false, [&](const MemoPassage& passage) {
        for (const MemoPassage::Part& part : passage.parts) {
            // With parts of 10 and 8 characters, a match at character 3 of the second part gives
            // 13.
            if (part.place.item == match.item && part.place.paragraph == match.paragraph)
                found = before + static_cast<size_t>(match.character);
            before += part.text->m_Text.size();
        }
    });
    return found;
}

void MarkMatchAgain(EngineContext& context, size_t textBefore) {
    MemoPlace& match = context.document->m_Search.match = {};
    VisitPassages(*context.document, *context.page, false, [&](const MemoPassage& passage) {
        for (const MemoPassage::Part& part : passage.parts) {
            // The return leaves only the current passage, so this test also has to skip the
            // passages that follow.
            if (match) return;
            const size_t size = part.text->m_Text.size();
            // A count of 13 in parts of 6 and 12 characters leaves 7 in the second part, and 6 is
            // stored: one character before the match, so that Find comes to this match next.
            if (textBefore < size)
                match = {part.place.item, part.place.paragraph, static_cast<int32_t>(textBefore) - 1};
            else
                textBefore -= size;
        }
    });
    const PageSearch& search = context.search;
    Find(context, *context.page, context.currentPage,
         {.text = search.text, .matchCase = search.matchCase, .wholeWord = search.wholeWord});
}

SearchOutcome SearchPageObjects(EngineContext& context, const EngineMessage& request) {
    const auto& wanted = request.record.as<SearchEvent>();
    const bool isPicture = context.engineKind == EngineKind::picture;
    // Requests refused here or on the next line leave context.search as it was.
    if (!context.document || isPicture || wanted.text.empty()) return SearchOutcome::nothing;
    if (!context.page && !LoadDocumentPage(context, context.currentPage)) return SearchOutcome::nothing;
    context.selection = {};  // only the match is marked
    // Needs context.page, because BeginAtScreen looks up the text at the edge of the screen on it.
    BeginOrGoOn(context, wanted);
    Status().search.text = wanted.text;
    Status().search.pageCount = context.pages.count();

    // FindNext can yield or throw, and the guard covers that stretch. It is dismissed once
    // FindNext returns, since the outcome then goes to the caller.
    SearchEndGuard end(request);
    const bool isFound = FindNext(context, request);
    end.dismiss();

    PageSearch& search = context.search;
    // Has to be set before hadMatch is overwritten. The first failed round after a match gives
    // noMore; hadMatch is false from then on, so a second failed round gives nothing.
    search.hasWrapped = !isFound && search.hadMatch;
    search.hadMatch = isFound;
    if (isFound) return SearchOutcome::found;
    context.document->clearMarks(*context.page);
    RedrawMarks(context);
    return search.hasWrapped ? SearchOutcome::noMore : SearchOutcome::nothing;
}

}  // namespace kx

#include "engine/pdf4/view/search_steps.h"

namespace kx::pdf {

int32_t PdfSearch::pageAfter(int32_t page, bool backward) const {
    if (backward) return page == 1 ? m_view.getPageCount() : page - 1;
    return page == m_view.getPageCount() ? 1 : page + 1;
}

// The text of a selection across two pages has a line feed between them, and is found on the page where it
// begins.
std::vector<SearchHit> PdfSearch::searchPage(int32_t page, std::u32string text, const SearchQuery& query) {
    const auto length = std::ssize(text);
    if (query.text.find('\n') != query.text.npos && page < m_view.getPageCount())
        text += m_renderer.getPageText(page + 1);
    std::vector<SearchHit> hits = searchPageText(text, query);
    std::erase_if(hits, [&](const SearchHit& hit) { return hit.range.start >= length; });
    return hits;
}

// Up to the first page with hits.
bool PdfSearch::searchPages(PdfFindState& search, int32_t from) {
    for (int32_t page = from;; page = pageAfter(page, search.isBackward)) {
        if (!searchPage(page, m_renderer.getPageText(page), search.query).empty()) {
            search.text = m_renderer.buildTextPage(page);
            search.hits = searchPage(page, search.text->getText(), search.query);
            search.page = page;
            search.current = search.isBackward ? search.hits.size() - 1 : 0;
            if (!search.hits.empty()) return true;
        }
        if (page == search.lastPage) return false;
    }
}

// The first hit that is seen, or that follows. What comes before it on that page is found last.
bool PdfSearch::searchFromView(PdfFindState& search) {
    const bool isBackward = search.isBackward;
    if (!searchPages(search, search.startPage)) return false;
    if (search.page != search.startPage) return true;
    const Box part = m_view.seenPart(search.page);
    m_view.screen().layOut(*search.text);
    const int32_t seen =
        search.text->boundaryNear(isBackward ? VxPoint(part.x1, part.y1) : part.corner(), m_view.textSpace());
    const auto next =
        std::ranges::find_if(search.hits, [&](const SearchHit& hit) { return hit.range.end > seen; });
    const auto before = static_cast<size_t>(next - search.hits.begin());
    if (isBackward ? before > 0 : before < search.hits.size()) {
        search.current = isBackward ? before - 1 : before;
        return true;
    }
    PdfFindState others = search;
    if (search.page != search.lastPage && searchPages(others, pageAfter(search.page, isBackward)))
        search = std::move(others);
    return true;
}

SearchOutcome PdfSearch::searchStep(const SearchQuery& query, bool backward) {
    const bool continues = m_search && m_search->query == query;
    // A copy, because the search may be ended or cleared while it yields.
    PdfFindState search =
        continues ? *m_search : PdfFindState{.query = query, .startPage = m_view.getCurrentPage()};
    if (!continues) m_search.reset();
    if (query.text.find_first_not_of(U' ') == query.text.npos) return SearchOutcome::notFound;
    if (!continues || backward != search.isBackward)
        search.lastPage = pageAfter(continues ? search.page : search.startPage, !backward);
    search.isBackward = backward;

    if (!continues) {
        if (!searchFromView(search)) return SearchOutcome::notFound;
    } else if (backward ? search.current > 0 : search.current + 1 < search.hits.size()) {
        search.current += backward ? -1 : 1;
    } else if (search.page == search.lastPage || !searchPages(search, pageAfter(search.page, backward))) {
        m_search.reset();
        if (m_view.getPageCount() > 1) m_view.goToPage(search.startPage);
        return SearchOutcome::noMore;
    }
    m_view.goToPageWithTarget({search.page, search.hits[search.current].range});
    m_search = std::move(search);
    return SearchOutcome::found;
}

std::optional<PdfSearch::CurrentHit> PdfSearch::currentHit() const {
    if (!m_search) return {};
    const SearchHit& hit = m_search->hits[m_search->current];
    return CurrentHit{m_search->page, hit.range, EncodeUtf8(m_search->text->textOf(hit.sentence))};
}

std::vector<Box> PdfSearch::hitRectsOnScreen() const {
    if (!m_search) return {};
    m_view.screen().layOut(*m_search->text);
    std::vector<Box> boxes =
        BoxesOf(m_search->text->rectsForRange(m_search->hits[m_search->current].range, m_view.textSpace()));
    for (Box& box : boxes) box = m_view.pageRectToScreen(m_search->page, box);
    return boxes;
}

}  // namespace kx::pdf

/*
 * Finds a pattern on one page, marks every match and selects the one next to the previous match in
 * the wanted direction. Pattern and passages are brought into the same search form before they are
 * compared, and the positions found are mapped back to the characters on the page.
 */
#include "engine/viewer/memo/memo_search.h"

#include "engine/common/text/composed_letters.h"
#include "engine/common/text/search_form.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_passage.h"

namespace kx {

bool MemoObject::findOnPage(MemoPage& page, int32_t pageNumber, const MemoQuery& query) {
    std::u16string wanted(query.pattern.view());
    ComposeForSearch(wanted);
    const RefString pattern(ToSearchForm(wanted, query.matchCase));
    const int length = pattern.length();
    // Takes its copy of the old match before the state is cleared below.
    MemoChoice next(m_Search.match, query.forward ? MemoStep::next : MemoStep::previous);
    int32_t count = 0;
    VisitPassages(*this, page, query.sheetAsText, [&](const MemoPassage& passage) {
        passage.clearMarks();
        if (length == 0) return;
        std::u16string searched(passage.text());
        const std::vector<size_t> places = ComposeForSearch(searched);
        const RefString text(ToSearchForm(searched, query.matchCase));
        // Matches may overlap.
        for (int at = -1; (at = text.find(pattern, at + 1)) >= 0;) {
            if (query.wholeWords && text.findWord(pattern, at) != at) continue;
            // Composing can shorten the text, so both ends are mapped back: with places 0, 2, 3, a
            // match of length 1 at 0 covers characters 0 and 1. A match at the end of the text
            // needs the entry behind the last character.
            const auto start = static_cast<int>(places[at]), end = static_cast<int>(places[at + length]);
            passage.setMarks(start, end - start, kMemoFound);
            next.offer(passage, start, end - start);
            ++count;
        }
    });
    // A page counts once, however often the search steps through its matches.
    if (m_Search.countedPages.insert(pageNumber).second) m_Search.hitCount += count;

    // Without a further match the place stays empty, so the next search starts from the edge of
    // its page.
    m_Search.match = {};
    m_Search.matchLength = 0;
    if (next) next.select(m_Search);
    return static_cast<bool>(next);
}

}  // namespace kx

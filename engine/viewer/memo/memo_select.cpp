// Selecting text on a page by touch, or word by word.

#include <algorithm>
#include <limits>

#include "engine/common/text/characters.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_passage.h"

namespace kx {

namespace {

// The character nearest to a point.
struct Nearest {
    VxPoint point;
    // The greatest value lets the first character with a rectangle win.
    int64_t distance = std::numeric_limits<int64_t>::max();
    MemoPassage passage;
    size_t index = 0;

    // Compares the point with every character rectangle of the candidate, and keeps the passage
    // with an index that counts over all its parts.
    void offer(const MemoPassage& candidate) {
        size_t offset = 0;
        for (const MemoPassage::Part& part : candidate.parts) {
            const MemoText& text = *part.text;
            // Rectangles can be fewer than characters, as before a layout; characters without one
            // cannot be chosen.
            const size_t count = std::min(text.m_CharRects.size(), text.m_Text.size());
            for (size_t i = 0; i < count; ++i) {
                const int64_t other = SquaredDistance(text.m_CharRects[i], point);
                if (other >= distance) continue;
                distance = other;
                passage = candidate;
                index = offset + i;
            }
            // Adds the whole text, not only the characters with rectangles: after a part of 10
            // characters with 6 rectangles, character 2 of the next part has index 12.
            offset += text.m_Text.size();
        }
    }
    MemoPlace place() const { return passage.placeOf(index); }
};

// Calls `each` for every word, with its first character and its length.
template <typename Each>
void ForEachWord(const std::u16string& text, Each each) {
    for (size_t start = 0; start < text.size(); ++start) {
        if (IsWordSeparator(text[start])) continue;
        size_t end = start;
        while (end < text.size() && !IsWordSeparator(text[end])) ++end;
        each(start, end - start);
        // The loop's increment then skips the separator that ended the word.
        start = end;
    }
}

// Returns an empty text if the character is not part of a word.
RefString SelectWordAt(const Nearest& touched, MemoSearchState& state) {
    // With no current place, the first offer is taken; only one word can contain the touched
    // index.
    MemoChoice word({}, MemoStep::first);
    ForEachWord(touched.passage.text(), [&](size_t start, size_t length) {
        if (start <= touched.index && touched.index < start + length)
            word.offer(touched.passage, start, length);
    });
    return word ? RefString(word.select(state)) : RefString();
}

}  // namespace

// A first visit finds the characters nearest to both points, a second one marks and collects what
// lies between them. Both must walk the page in the same mode, because passages are recognised by
// their places.
RefString MemoObject::selectOnPage(MemoPage& page, VxPoint from, VxPoint to, bool sheetAsText) {
    clearMarks(page);
    Nearest first{from}, last{to};
    VisitPassages(*this, page, sheetAsText, [&](const MemoPassage& passage) {
        first.offer(passage);
        last.offer(passage);
    });
    // No character on the page has a rectangle.
    if (first.passage.parts.empty()) return {};
    // Equal points are a tap, which selects a word only if it hits a character's rectangle. A drag
    // takes the nearest characters at any distance.
    if (from == to) return first.distance == 0 ? SelectWordAt(first, m_Search) : RefString();

    // A drag may run backward, but the range below needs its ends in reading order.
    if (last.place() < first.place()) std::swap(first, last);
    std::u16string selected;
    VisitPassages(*this, page, sheetAsText, [&](const MemoPassage& passage) {
        if (passage.place() < first.passage.place() || passage.place() > last.passage.place()) return;
        const std::u16string text = passage.text();
        const size_t begin = passage.place() == first.passage.place() ? first.index : 0;
        // The last character is included. From index 4 in one passage of 10 characters to index 2
        // in the next, this takes 4 to 9 and then 0 to 2; passages in between are taken whole.
        const size_t end = passage.place() == last.passage.place() ? last.index + 1 : text.size();
        passage.setMarks(begin, end - begin, kMemoCurrent);
        if (!selected.empty()) selected += u"\r\n";
        selected.append(text, begin, end - begin);
    });
    m_Search.match = first.place();
    m_Search.matchLength = static_cast<int32_t>(selected.size());
    return RefString(selected);
}

RefString MemoObject::selectWord(MemoPage& page, MemoStep step, bool sheetAsText) {
    MemoChoice word(step == MemoStep::first ? MemoPlace() : m_Search.match, step);
    VisitPassages(*this, page, sheetAsText, [&](const MemoPassage& passage) {
        passage.clearMarks();
        ForEachWord(passage.text(), [&](size_t start, size_t length) { word.offer(passage, start, length); });
    });
    // When no word is left in the direction, the empty place makes the next step start over from
    // the page's first or last word.
    m_Search.match = {};
    return word ? RefString(word.select(m_Search)) : RefString();
}

void MemoObject::clearMarks(MemoPage& page) {
    // Marks may have been set on the table or on the text blocks of a sheet, so both are visited.
    for (bool sheetAsText : {false, true})
        VisitPassages(*this, page, sheetAsText, [](const MemoPassage& passage) { passage.clearMarks(); });
    m_Search.match = {};
    m_Search.matchLength = 0;
}

}  // namespace kx

/*
 * Finds the parts of a page's text that match a query, and the sentence around each. Page and
 * query both go through ComparableText, so they are compared in the same form, and `places` leads
 * a match back to the original characters. Matching steps over hyphens and spaces that a line
 * break may have caused.
 */
#include "engine/pdf4/text/search.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/text/composed_letters.h"
#include "engine/common/text/search_form.h"
#include "engine/common/text/utf8.h"

namespace kx::pdf {

namespace {

struct ComparableText {
    std::u32string text;
    std::vector<size_t> places;  // of its characters on the page, and the page's end

    ComparableText(std::u32string_view source, bool matchCase);
    PdfTextRange onPage(size_t start, size_t end) const {
        return {static_cast<int32_t>(places[start]), static_cast<int32_t>(places[end])};
    }
};

// `text` must be declared before `places`, since ComposeForSearch is given the copied text. The
// loop replaces characters one for one, so the places stay right.
ComparableText::ComparableText(std::u32string_view source, bool matchCase)
    : text(source), places(ComposeForSearch(text)) {
    for (char32_t& c : text) {
        if (IsSpaceOrNbspCode(c))
            c = ' ';
        else if (IsHyphen(c))
            c = '-';
        else if (c <= UINT16_MAX)
            c = ToSearchForm(static_cast<char16_t>(c), matchCase);
    }
}

// The number of characters, from this one on, that may exist only because a line ended here.
size_t LineBreakAt(std::u32string_view text, size_t index) {
    // An index before the start wraps round to a huge value and so yields 0, like one past the
    // end.
    const auto at = [&](ptrdiff_t offset) { return index + offset < text.size() ? text[index + offset] : 0; };
    const auto breaksWord = [&](ptrdiff_t hyphen) {
        return IsWordCharacter(at(hyphen - 1)) && IsHyphen(at(hyphen)) && at(hyphen + 1) == ' ' &&
               IsWordCharacter(at(hyphen + 2));
    };
    if (breaksWord(0)) return 2;
    return breaksWord(-1) || (isCjk(at(-1)) && at(0) == ' ' && isCjk(at(1))) ? 1 : 0;
}

// The end of the match that begins at `start`, if there is one.
std::optional<size_t> EndOfMatch(std::u32string_view text, size_t start, std::u32string_view wanted) {
    size_t end = start;
    for (const char32_t c : wanted) {
        // Skips only where the texts differ, so a query may contain the hyphen itself. On the page
        // "exam- ple", the query "example" skips two characters; on "well- known", "well-known"
        // skips just the space.
        if (end < text.size() && text[end] != c) end += LineBreakAt(text, end);
        if (end >= text.size() || text[end++] != c) return {};
    }
    return end;
}

// Whether a sentence ends with this character.
bool EndsSentence(std::u32string_view text, size_t index) {
    const bool isMark = text[index] == '.' || text[index] == '?' || text[index] == '!';
    return index + 1 == text.size() || text[index + 1] == '\n' || (isMark && text[index + 1] == ' ');
}

// In "Hi. Go on.", a hit on "on" at 7 to 9 grows to 4 to 10. The last character of the text counts
// as an end, which stops the second loop. `end` must be above 0.
PdfTextRange SentenceAround(std::u32string_view text, size_t start, size_t end) {
    while (start > 0 && !(start >= 2 && IsSpaceChar(text[start - 1]) && EndsSentence(text, start - 2)))
        --start;
    while (!EndsSentence(text, end - 1)) ++end;
    return {static_cast<int32_t>(start), static_cast<int32_t>(end)};
}

}  // namespace

std::vector<SearchHit> searchPageText(std::u32string_view text, const SearchQuery& query) {
    std::vector<SearchHit> hits;
    if (query.text.empty()) return hits;
    const ComparableText comparable(text, query.matchCase);
    // `wanted` is a string of its own, not a reference like `page`, so it outlives the temporary.
    const std::u32string &page = comparable.text, wanted = ComparableText(query.text, query.matchCase).text;
    for (size_t start = page.find(wanted[0]); start != page.npos; start = page.find(wanted[0], start + 1)) {
        const std::optional<size_t> match = EndOfMatch(page, start, wanted);
        if (!match) continue;
        const size_t end = *match;
        const bool isInWord = (start > 0 && IsWordCharacter(page[start - 1])) ||
                              (end < page.size() && IsWordCharacter(page[end]));
        if (query.wholeWord && isInWord) continue;
        const PdfTextRange hit = comparable.onPage(start, end);
        hits.push_back({hit, SentenceAround(text, comparable.places[start], comparable.places[end])});
        // The search goes on at the end of the hit, so "aa" is found twice in "aaaa", without
        // overlap.
        start = end - 1;
    }
    return hits;
}

std::u32string DecodeUtf8(std::string_view text) {
    std::u32string characters;
    while (!text.empty()) characters += TakeCharacter(text);
    return characters;
}

std::string EncodeUtf8(std::u32string_view text) {
    // Goes through UTF-16, where a character above 0xFFFF takes two units.
    std::u16string units;
    for (const char32_t character : text) AppendUtf16(units, character);
    return Utf16ToUtf8(units);
}

}  // namespace kx::pdf

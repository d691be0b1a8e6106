/*
 * Examines what is beside the caret or the selection, so that spacing stays right when whole words
 * are moved. hasWholeWords tests the selection, while deleteSpareSpace and separateWords edit at
 * the caret, each by one character at most. All three see their neighbours through Beside, so
 * their rules need no case for quotation marks or for the edge of a paragraph.
 */
#include "engine/xwp/clip/word_spaces.h"

#include <string>

#include "engine/common/text/characters.h"
#include "engine/common/text/scripts.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace {

bool StandsBehindWord(char16_t c) {
    constexpr std::u16string_view kSigns = u".,;:!?)]}\u2026";
    return kSigns.find(c) != kSigns.npos;
}

bool StandsBeforeWord(char16_t c) { return c == u'(' || c == u'[' || c == u'{'; }

// Languages use the same marks for either end of a quotation.
bool IsQuotationMark(char16_t c) {
    constexpr std::u16string_view kMarks = u"\"'\u2018\u2019\u201A\u201C\u201D\u201E\u00AB\u00BB\u2039\u203A";
    return kMarks.find(c) != kMarks.npos;
}

// A line feed at either end of a paragraph, and a bracket for a quotation mark: what is beyond that tells
// whether it opens or closes.
char16_t Beside(const CCaret& caret, Side side) {
    // The second character is needed when the nearer one is a quotation mark.
    const std::u16string text = getTextBeside(caret, side, 2);
    if (text.empty()) return u'\n';
    const bool isBefore = side == Side::before;
    const char16_t near = isBefore ? text.back() : text.front();
    if (!IsQuotationMark(near)) return near;
    // Before the caret, a mark with a letter beyond it closes and becomes ")", while one with a
    // space or nothing beyond it opens and becomes "(". After the caret it is the reverse.
    const bool isAtWord = text.size() > 1 && !IsWordSeparator(isBefore ? text.front() : text.back()) &&
                          !StandsBehindWord(isBefore ? text.front() : text.back());
    return isBefore == isAtWord ? u')' : u'(';
}

bool HasSpaces(char16_t letter) { return !UsesEastAsianFont(letter) || IsHangul(letter); }

bool IsLetter(char16_t c) { return !IsWordSeparator(c) && !StandsBehindWord(c) && HasSpaces(c); }

}  // namespace

bool hasWholeWords(const CCaret& caret) {
    const std::u16string text = getSelectedText(caret);
    if (text.empty() || text.find(u'\n') != text.npos) return false;
    const auto endsWord = [](char16_t c) { return !IsSpaceOrNbspCode(c) && HasSpaces(c); };
    const char16_t before = Beside(caret, Side::before), after = Beside(caret, Side::after);
    return endsWord(text.front()) && endsWord(text.back()) &&
           (IsSpaceOrNbspCode(before) || StandsBeforeWord(before)) &&
           (IsSpaceOrNbspCode(after) || StandsBehindWord(after));
}

void deleteSpareSpace(CWpDocument& document) {
    const char16_t before = Beside(*document.m_Caret, Side::before),
                   after = Beside(*document.m_Caret, Side::after);
    // A no-break space is not deleted. Between two spaces, or before a comma, the space before the
    // caret goes; at the start of a paragraph or behind an opening bracket, the one after it.
    if (before == u' ' && (IsSpaceOrNbspCode(after) || StandsBehindWord(after)))
        deleteChar(document, Side::before);
    else if ((before == u'\n' || StandsBeforeWord(before)) && after == u' ')
        deleteChar(document, Side::after);
}

void separateWords(CWpDocument& document, Side side) {
    const char16_t beside = Beside(*document.m_Caret, side);
    // A sign that belongs to the neighbouring word counts as that word: a space is typed behind
    // "end." and in front of "(".
    const auto standsAtWord = side == Side::before ? StandsBehindWord : StandsBeforeWord;
    if (IsLetter(beside) || standsAtWord(beside)) insertText(document, u" ");
}

}  // namespace kx

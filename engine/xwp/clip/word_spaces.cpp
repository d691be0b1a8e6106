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

// A line feed at either end of a paragraph.
char16_t Beside(const CCaret& caret, Side side) {
    const std::u16string text = getTextBeside(caret, side, 1);
    return text.empty() ? u'\n' : text.front();
}

// Not those that stand before a word, such as brackets and quotation marks.
bool StandsBehindWord(char16_t c) {
    constexpr std::u16string_view kSigns = u".,;:!?)]}\u2026\u201D\u2019";
    return kSigns.find(c) != kSigns.npos;
}

bool HasSpaces(char16_t letter) { return !UsesEastAsianFont(letter) || IsHangul(letter); }

bool IsLetter(char16_t c) { return !IsWordSeparator(c) && !StandsBehindWord(c) && HasSpaces(c); }

}  // namespace

bool hasWholeWords(const CCaret& caret) {
    const std::u16string text = getSelectedText(caret);
    const char16_t before = Beside(caret, Side::before), after = Beside(caret, Side::after);
    return !text.empty() && text.find(u'\n') == text.npos && IsLetter(text.front()) &&
           !IsSpaceOrNbspCode(text.back()) && HasSpaces(text.back()) && IsSpaceOrNbspCode(before) &&
           (IsSpaceOrNbspCode(after) || StandsBehindWord(after));
}

void deleteSpareSpace(CWpDocument& document) {
    const char16_t before = Beside(*document.m_Caret, Side::before),
                   after = Beside(*document.m_Caret, Side::after);
    if (before == u' ' && (IsSpaceOrNbspCode(after) || StandsBehindWord(after)))
        deleteChar(document, Side::before);
    else if (before == u'\n' && after == u' ')
        deleteChar(document, Side::after);
}

void separateWords(CWpDocument& document, Side side) {
    const char16_t beside = Beside(*document.m_Caret, side);
    const bool joins = IsLetter(beside) || (side == Side::before && StandsBehindWord(beside));
    if (joins) insertText(document, u" ");
}

}  // namespace kx

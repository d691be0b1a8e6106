/*
 * Divides a line into words and stores the ranges of those that are links. detectLinks sorts out
 * words that cannot be one by a quick test, and EndOfLink gathers the rest whole, with their parts
 * in neighbouring lines, before testing them. A link that is broken over lines is therefore found
 * again for each line, which stores just its own part.
 */
#include "engine/xwp/compose/auto_links.h"

#include <algorithm>
#include <string>

#include "engine/common/text/characters.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/link_recognition.h"

namespace kx {

namespace {

bool IsSeparator(const CTextChar& cell) { return cell.code <= ' ' || cell.code == ';'; }
// Every link has a digit, or one of these before its end.
bool HintsAtLink(const CTextChar& cell) { return cell.code == '.' || cell.code == ':'; }

// False when there is a mark in the word.
template <typename Iterator>
bool AppendWord(Iterator& at, Iterator end, std::u16string& word) {
    // The limit on the length also ends the search through further lines, because the iterator
    // then stops before the end of its line.
    for (; at != end && !IsSeparator(*at) && word.size() <= kMaxLinkLength; ++at) {
        if (!IsPlainTextCharacter(*at)) return false;
        word += static_cast<char16_t>(at->code);
    }
    return true;
}

// Where the link ends that begins at `from`, or goes on there; there is none if it is not behind that.
int32_t EndOfLink(const CLine& line, int32_t from, int32_t to) {
    std::u16string word;
    const CLine* other = &line;
    // Only a word at the start of the line can have begun above it. It is gathered backwards, and
    // reversed afterwards.
    for (bool goesOn = from == 0; goesOn && !other->m_bParaStart && (other = other->getPrevLine());) {
        auto at = std::make_reverse_iterator(other->m_Chars.end());
        const auto end = std::make_reverse_iterator(other->m_Chars.begin());
        if (!AppendWord(at, end, word)) return from;
        goesOn = at == end;
    }
    std::ranges::reverse(word);

    auto at = line.m_Chars.begin() + from;
    if (!AppendWord(at, line.m_Chars.begin() + to, word)) return from;
    const size_t inThisLine = word.size();
    for (other = &line; at == other->m_Chars.end() && (other = other->getNextLine());) {
        at = other->m_Chars.begin();
        if (!AppendWord(at, other->m_Chars.end(), word)) return from;
    }
    const std::u16string_view link = WithoutPunctuation(word);
    if (!IsUrlText(link) && !IsEmailText(link) && !IsPhoneNumberText(link)) return from;
    // The word's length up to the end of this line, less the link's, is what has to be cut off.
    // With 12 and 11 characters and `to` at 17, the link ends at 16. If it goes on below, nothing
    // is cut; if it ended in a line above, the result is not behind `from`.
    return to - static_cast<int32_t>(inThisLine - std::min(inThisLine, link.size()));
}

bool TakesNoLinks(const CFrame& frame) {
    return frame.m_nNoteObjType >= kFirstFieldObject && frame.m_nNoteObjType <= kLastFieldObject;
}

}  // namespace

void detectLinks(CLine& line) {
    // Cleared first, so that no old ranges remain when the line has no links or takes none.
    line.m_pLinks.reset();
    if (line.getFrame() && TakesNoLinks(*line.getFrame())) return;
    const auto begin = line.m_Chars.begin(), end = line.m_Chars.end();
    for (auto word = begin; (word = std::find_if_not(word, end, IsSeparator)) != end;) {
        const auto behind = std::find_if(word, end, IsSeparator);
        // At an edge the rest of the word may be in another line, and the hint with it.
        const bool isAtEdge = behind == end || (word == begin && !line.m_bParaStart);
        const bool isWorthTest =
            isAtEdge || IsAsciiDigit(behind[-1].code) || std::any_of(word, behind - 1, HintsAtLink);
        const auto from = static_cast<int32_t>(word - begin), to = static_cast<int32_t>(behind - begin);
        if (const int32_t end = isWorthTest ? EndOfLink(line, from, to) : from; end > from) {
            if (!line.m_pLinks) line.m_pLinks = std::make_unique<CAutoLinkRanges>();
            line.m_pLinks->ranges.push_back({from, end});
        }
        word = behind;
    }
}

}  // namespace kx

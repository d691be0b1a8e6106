/*
 * Forwards to the wrapped std::string after clamping or checking the int positions, because
 * substr, insert and erase throw for a position past the end and a negative int turns into a huge
 * unsigned one. A failed search comes out as -1, which is npos as an int.
 */
#include "engine/html/text/ansi_string.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/common/text/wide_text.h"

namespace kx {

CAnsiString CAnsiString::fromWide(std::u16string_view text) { return Utf16ToUtf8(text); }

int CAnsiString::findChar(char c, int start) const { return find({&c, 1}, start); }

int CAnsiString::find(std::string_view text, int start) const {
    return start < 0 ? -1 : static_cast<int>(m_text.find(text, start));
}

int CAnsiString::compareNoCase(std::string_view text) const { return StrCaseCmp(m_text, text); }

CAnsiString CAnsiString::substring(int first, int count) const {
    first = std::clamp(first, 0, getLength());
    return m_text.substr(first, std::max(count, 0));
}

// A count beyond the length gives a negative start, which substring clamps to 0: suffix(5) of
// "abc" starts at -2 and returns "abc".
CAnsiString CAnsiString::suffix(int count) const { return substring(getLength() - std::max(count, 0)); }

void CAnsiString::insertChar(int index, char c) { m_text.insert(std::clamp(index, 0, getLength()), 1, c); }

void CAnsiString::remove(int index, int count) {
    if (count > 0) m_text.erase(std::clamp(index, 0, getLength()), count);
}

void CAnsiString::setAt(int index, char c) {
    if (isInside(index)) m_text[index] = c;
}

int CAnsiString::replaceChar(char from, char to) { return replace({&from, 1}, {&to, 1}); }

int CAnsiString::replace(std::string_view from, std::string_view to) {
    if (from.empty()) return 0;
    std::string result;
    int count = 0;
    size_t done = 0;
    // The search goes on behind the replaced text and never enters what was put in, so turning "a"
    // into "aa" comes to an end.
    for (size_t at = m_text.find(from); at != m_text.npos; at = m_text.find(from, done)) {
        result.append(m_text, done, at - done).append(to);
        done = at + from.size();
        ++count;
    }
    if (count > 0) m_text = result.append(m_text, done);
    return count;
}

void CAnsiString::toLowerAscii() { StrToLowerInPlace(m_text); }

void CAnsiString::trimStart(std::string_view set) { m_text.erase(0, m_text.find_first_not_of(set)); }

// If every character is in the set, npos + 1 wraps to 0 and the whole text is erased.
void CAnsiString::trimEnd(std::string_view set) { m_text.erase(m_text.find_last_not_of(set) + 1); }

}  // namespace kx

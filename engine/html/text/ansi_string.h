// The 8-bit text of the HTML, CSS and MIME code, in UTF-8.
//
// A wrapper of std::string with tolerant operations: positions outside the text are clipped, a search from
// beyond the end finds nothing, and null is an empty string. Positions count bytes; only the case of ASCII
// letters is changed or ignored.
#pragma once

#include <string>
#include <string_view>

namespace kx {

class CAnsiString {
public:
    CAnsiString() = default;
    CAnsiString(const char* text) : m_text(text ? text : "") {}
    CAnsiString(std::string text) : m_text(std::move(text)) {}
    explicit CAnsiString(std::string_view text) : m_text(text) {}
    static CAnsiString fromWide(std::u16string_view text);
    void assignWide(std::u16string_view text) { *this = fromWide(text); }
    void clear() { m_text.clear(); }

    operator const std::string&() const { return m_text; }
    operator std::string_view() const { return m_text; }
    const std::string& str() const { return m_text; }
    const char* data() const { return m_text.c_str(); }
    int getLength() const { return static_cast<int>(m_text.size()); }
    bool isEmpty() const { return m_text.empty(); }
    char getAt(int index) const { return isInside(index) ? m_text[index] : '\0'; }
    char operator[](int index) const { return getAt(index); }

    int findChar(char c, int start = 0) const;
    int find(std::string_view text, int start = 0) const;
    int reverseFindChar(char c) const { return static_cast<int>(m_text.rfind(c)); }
    int findOneOf(std::string_view set) const { return static_cast<int>(m_text.find_first_of(set)); }
    int compare(std::string_view text) const { return m_text.compare(text); }
    int compareNoCase(std::string_view text) const;
    friend bool operator==(const CAnsiString&, const CAnsiString&) = default;
    friend bool operator==(const CAnsiString& a, const char* b) { return a.m_text == b; }

    CAnsiString substring(int first, int count = 0x7FFFFFFF) const;
    CAnsiString prefix(int count) const { return substring(0, count); }
    CAnsiString suffix(int count) const;

    CAnsiString& append(std::string_view text) { return m_text.append(text), *this; }
    CAnsiString& operator+=(const CAnsiString& other) { return append(other.m_text); }
    CAnsiString& operator+=(char c) { return m_text += c, *this; }
    friend CAnsiString operator+(CAnsiString a, const CAnsiString& b) { return a += b; }
    friend CAnsiString operator+(CAnsiString a, char b) { return a += b; }
    void insertChar(int index, char c);
    void remove(int index, int count);
    void setAt(int index, char c);
    // Both return the number of replacements.
    int replaceChar(char from, char to);
    int replace(std::string_view from, std::string_view to);
    void toLowerAscii();
    void trimStart(std::string_view set = kSpaces);
    void trimEnd(std::string_view set = kSpaces);

private:
    static constexpr std::string_view kSpaces = "\t\n\v\f\r ";

    bool isInside(int index) const { return index >= 0 && index < getLength(); }

    std::string m_text;
};

}  // namespace kx

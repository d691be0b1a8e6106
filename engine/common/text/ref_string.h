// The engine's string class: UTF-16 with copy on write.
//
// An empty string is also a null string; it is sorted after all others. Indexes out of range are allowed:
// searches return -1, removals and substrings are clipped, an insertion beyond the end is padded with spaces.
// A negative count means the rest of the string. For UTF-8 see utf8.h.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

namespace kx {

class RefString {
public:
    RefString() = default;
    RefString(const RefString& other) noexcept;
    RefString(RefString&& other) noexcept : m_block(std::exchange(other.m_block, nullptr)) {}
    ~RefString();
    RefString& operator=(RefString other) noexcept {
        std::swap(m_block, other.m_block);
        return *this;
    }

    // Each byte becomes one unit (Latin-1). A negative length reads up to the terminator.
    RefString(const char* text, int length = -1);
    RefString& operator=(const char* text) { return *this = RefString(text); }
    RefString(const char16_t* units, int count);
    RefString(std::u16string_view text) : RefString(text.data(), static_cast<int>(text.size())) {}
    explicit RefString(char16_t unit);
    static RefString withCapacity(int units);

    void assign(const char* text) { *this = text; }
    void setData(const char16_t* units, int count);
    // From little-endian units of a file.
    void setUtf16(const uint8_t* units, int count);
    void fill(char16_t unit, int count = -1);
    void assignCode(uint8_t code) { assignChar(code); }
    void assignChar(char16_t unit);
    void setNum(int32_t value, int radix = 10);
    static RefString number(int32_t value, int radix = 10);
    // Like printf with "%.{precision}l{conversion}", but independent of the locale; a negative precision is
    // omitted.
    void setNumDouble(double value, char conversion = 'g', int precision = 6);
    static RefString numberDouble(double value, char conversion = 'g', int precision = 6);

    int length() const;
    bool isEmpty() const { return length() == 0; }
    bool isNull() const { return isEmpty(); }
    const char16_t* units() const;  // never null, and a zero unit follows the last
    std::u16string_view view() const { return {units(), static_cast<size_t>(length())}; }
    char16_t at(int index) const;  // 0 outside
    // The string as Latin-1, which ends at the first unit above U+00FF. Never null; valid until the string
    // changes.
    const char* toCString() const;
    const char* cStr() const { return toCString(); }
    void copyLatin1Units(char16_t* buffer, int count) const;

    int compare(const RefString& other) const;
    int compareNoCase(const RefString& other) const;  // ASCII letters only, as in every search
    bool startsWith(const RefString& prefix) const;
    friend bool operator==(const RefString& a, const RefString& b) { return a.view() == b.view(); }
    friend bool operator==(const RefString& a, std::u16string_view b) { return a.view() == b; }
    friend bool operator==(const RefString& a, const char* b) { return a.view() == RefString(b).view(); }
    friend bool operator<(const RefString& a, const RefString& b) { return a.compare(b) < 0; }

    // Searches return a unit index or -1. A negative start counts from the end.
    int find(const RefString& needle, int from = 0, bool caseSensitive = true) const;
    int findLast(const RefString& needle, int from = -1, bool caseSensitive = true) const;
    int findChar(char16_t unit, int from = 0, bool caseSensitive = true) const;
    int findCode(uint8_t code, int from = 0, bool caseSensitive = true) const {
        return findChar(code, from, caseSensitive);
    }
    int findLastChar(char16_t unit, int from = -1, bool caseSensitive = true) const;
    int findLastCode(uint8_t code, int from = -1, bool caseSensitive = true) const {
        return findLastChar(code, from, caseSensitive);
    }
    int findCString(const char* text, int from = 0) const { return find(text, from); }
    int findLastCString(const char* text, int from = -1) const { return findLast(text, from); }
    // Returns the first match only if it is a whole word.
    int findWord(const RefString& needle, int from = 0, bool caseSensitive = true) const;
    int findLastWord(const RefString& needle, int from = -1, bool caseSensitive = true) const;
    int countString(const RefString& needle, bool caseSensitive = true) const;
    int countCString(const char* needle, bool caseSensitive = true) const {
        return countString(needle, caseSensitive);
    }
    int countChar(char16_t unit, bool caseSensitive = true) const;
    bool findLowestArgMarker(int& position, int& length) const;

    void setLength(int units);
    void truncate(int units);
    void detach() { setLength(length()); }
    void ensureIndex(int index);
    // Makes the string private, and returns its units for writing.
    char16_t* data();

    RefString& append(const RefString& other);
    RefString& operator+=(const RefString& other) { return append(other); }
    RefString& appendCode(char16_t unit) { return appendChar(unit); }
    RefString& appendChar(char16_t unit);
    RefString& insert(int position, const char16_t* units, int count);
    RefString& insertString(int position, const RefString& other);
    RefString& prepend(const RefString& other) { return insertString(0, other); }
    RefString& insertChar(int position, char16_t unit) { return insert(position, &unit, 1); }
    RefString& remove(int position, int count);
    RefString& replaceUnits(int position, int count, const char16_t* units, int unitCount);
    RefString& replace(int position, int count, const RefString& other);
    // Replaces the lowest marker "%0" to "%9" with a value, padded to |width| units.
    RefString arg(const RefString& value, int width = 0) const;
    RefString argNumber(int32_t number, int width = 0, int radix = 10) const;

    RefString mid(int from, int count = 0x7FFFFFFF) const;
    RefString left(int count) const;
    RefString right(int count) const;
    RefString trimmed() const;
    RefString toUpper() const;  // ASCII letters only
    RefString toLower() const;

private:
    struct StringBlock;

    std::u16string& own();

    StringBlock* m_block = nullptr;  // null for a string that was never set
};

RefString operator+(const RefString& a, const RefString& b);

}  // namespace kx

// Functions for UTF-16 and 8-bit text that are missing in the standard strings. Case conversion and
// comparison support only ASCII letters.
//
// Some files store double-byte codes: a unit of 256 or more contains two bytes of an East Asian code page,
// the lead byte high. PackDbcsString and UnpackDbcsString convert between such units and bytes; for
// conversion to Unicode see common/text/code_page.h.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/text/ref_string.h"

namespace kx {

// Units before the terminator; 0 for null.
int WStrLen(const char16_t* text);
// The longest beginning of at most `count` units that ends between two characters.
std::u16string_view WStrCut(std::u16string_view text, size_t count);
// Copies text to a field of fixed size: truncated between characters, always terminated. Returns the number
// of units copied.
int WStrCopyN(std::span<char16_t> field, std::u16string_view text);
inline int CopyRefStringToBuffer(const RefString& text, std::span<char16_t> field) {
    return WStrCopyN(field, text.view());
}
// The little-endian bytes of the units, followed by two zero bytes.
std::vector<uint8_t> WStrToLEBytes(std::u16string_view text);

// ---- Comparing. The result is negative, 0 or positive. A byte above 127 equals no unit.

int WStrCmp(std::u16string_view a, std::u16string_view b);
int WStrCaseCmp(std::u16string_view a, std::u16string_view b);
int WStrCaseCmpA(std::u16string_view a, std::string_view b);
// The first n units only.
int WStrNCmpA(std::u16string_view a, std::string_view b, int n);
int StrCaseCmp(std::string_view a, std::string_view b);

// ---- Changing

void WStrLower(std::u16string& text);
// Tabs, spaces and line ends.
std::u16string_view WStrTrimLeft(std::u16string_view text);
std::u16string_view WStrTrimRight(std::u16string_view text);
void WStrReplaceAll(std::u16string& text, std::u16string_view from, std::u16string_view to,
                    bool caseSensitive = true);

// ---- Searching

bool IsAsciiOnly(std::u16string_view text);
// '!' to '~', and 127.
constexpr bool IsVisibleAscii(char32_t c) { return c >= 33 && c <= 127; }
// The length of the run of equal units that begins at the index; at least 1.
int CountRunOfCode(std::u16string_view text, int index);
// The n-th field (from 0) of a text like "10,20,30"; no value if there are fewer.
std::optional<std::string_view> GetDelimitedField(std::string_view text, int n, char separator);

// ---- Double-byte codes

// True for the first byte of a pair.
constexpr bool IsDbcsLeadPair(uint8_t byte, uint8_t next) { return byte > 128 && next != 0; }
// CR LF becomes LF.
std::u16string PackDbcsString(std::string_view bytes);
// LF becomes CR LF; U+0080 to U+00FF, which are no double-byte codes, become spaces.
std::string UnpackDbcsString(std::u16string_view codes);
// The non-zero bytes of each code, without other changes.
std::string RefStringToDbcsBytes(const RefString& codes);
// Skips double-byte characters, whose second byte may be the code of a letter.
void StrLowerDbcs(std::string& bytes);

}  // namespace kx

// Conversions between UTF-8 and UTF-16. Invalid sequences become U+FFFD.
#pragma once

#include <string>
#include <string_view>

#include "engine/common/text/ref_string.h"

namespace kx {

constexpr bool IsHighSurrogate(char32_t code) { return code >= 0xD800 && code <= 0xDBFF; }
constexpr bool IsLowSurrogate(char32_t code) { return code >= 0xDC00 && code <= 0xDFFF; }
constexpr bool IsSurrogate(char32_t code) { return code >= 0xD800 && code <= 0xDFFF; }
// The character of a surrogate pair; the first unit if they are not a pair.
constexpr char32_t JoinSurrogates(char32_t first, char32_t second) {
    if (!IsHighSurrogate(first) || !IsLowSurrogate(second)) return first;
    return 0x10000 + ((first & 0x3FF) << 10 | (second & 0x3FF));
}
// The character that begins at an index. For the second half of a surrogate pair returns that unit: it has no
// width and no glyph, so loops over units process each character once.
constexpr char32_t CharacterAt(std::u16string_view text, size_t index) {
    return JoinSurrogates(text[index], index + 1 < text.size() ? text[index + 1] : 0);
}
// One unit, or two for a surrogate pair.
constexpr size_t UnitsOf(char32_t character) { return character > 0xFFFF ? 2 : 1; }
void AppendUtf16(std::u16string& text, char32_t character);
// Removes and returns the first character of a non-empty text.
char32_t TakeCharacter(std::u16string_view& text);
char32_t TakeCharacter(std::string_view& text);

std::u16string Utf8ToUtf16(std::string_view text);
std::string Utf16ToUtf8(std::u16string_view text);
inline std::string Utf16ToUtf8(const RefString& text) { return Utf16ToUtf8(text.view()); }
RefString Utf8ToRefString(std::string_view text);

// Whether the text is valid UTF-8. The last character may be incomplete.
bool IsUtf8Text(std::string_view text);

// The longest beginning of at most `size` bytes that ends between two characters.
std::string_view CutUtf8(std::string_view text, size_t size);

}  // namespace kx

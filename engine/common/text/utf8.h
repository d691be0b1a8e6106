// UTF-8 and UTF-16. What is damaged becomes U+FFFD, and the text around it is kept.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/common/text/ref_string.h"

namespace kx {

constexpr bool IsHighSurrogate(char32_t code) { return code >= 0xD800 && code <= 0xDBFF; }
constexpr bool IsLowSurrogate(char32_t code) { return code >= 0xDC00 && code <= 0xDFFF; }
constexpr bool IsSurrogate(char32_t code) { return code >= 0xD800 && code <= 0xDFFF; }
// What two halves stand for; the first itself when they are no pair.
constexpr char32_t JoinSurrogates(char32_t first, char32_t second) {
    if (!IsHighSurrogate(first) || !IsLowSurrogate(second)) return first;
    return 0x10000 + ((first & 0x3FF) << 10 | (second & 0x3FF));
}
// The character that begins at an index. The second half of a surrogate pair answers itself: fonts give it
// neither room nor a shape, so that loops over units meet each character once.
constexpr char32_t CharacterAt(std::u16string_view text, size_t index) {
    return JoinSurrogates(text[index], index + 1 < text.size() ? text[index + 1] : 0);
}
// One unit, or two for a surrogate pair.
constexpr size_t UnitsOf(char32_t character) { return character > 0xFFFF ? 2 : 1; }
void AppendUtf16(std::u16string& text, char32_t character);
// Takes the first character off a text that is not empty.
char32_t TakeCharacter(std::u16string_view& text);
char32_t TakeCharacter(std::string_view& text);

std::u16string Utf8ToUtf16(std::string_view text);
std::string Utf16ToUtf8(std::u16string_view text);
inline std::string Utf16ToUtf8(const RefString& text) { return Utf16ToUtf8(text.view()); }
RefString Utf8ToRefString(std::string_view text);

// Whether each character has as many bytes as its first one tells. The last may lack its end.
bool IsUtf8Text(std::string_view text);

// The longest beginning of at most `size` bytes that ends between two characters.
std::string_view CutUtf8(std::string_view text, size_t size);
// For a caller's buffer of fixed size: cut between characters, always terminated. Returns the bytes copied.
int CopyUtf8(std::string_view text, std::span<char> buffer);

}  // namespace kx

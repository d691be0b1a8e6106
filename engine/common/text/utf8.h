// UTF-8 and UTF-16. What is damaged becomes U+FFFD, and the text around it is kept.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/common/text/ref_string.h"

namespace kx {

constexpr bool IsHighSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
constexpr bool IsLowSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }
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

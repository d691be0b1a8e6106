// Text between UTF-16, UTF-8 and the code pages of older documents.
//
// A text is never given up for one bad place in it: what is damaged becomes U+FFFD, a character that the
// target lacks becomes the code page's substitute, mostly "?", and the rest is kept. Code pages have the
// numbers of Windows; 0 stands for the one of the user's locale. The rarer ones need the platform's ICU
// library; where that is missing they give an empty text.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/common/ref_string.h"

namespace kx {

constexpr int kCodePageUtf8 = 65001;
constexpr int kCodePageKorean = 949;

// ---- UTF-8

std::u16string Utf8ToUtf16(std::string_view text);
std::string Utf16ToUtf8(std::u16string_view text);
inline std::string Utf16ToUtf8(const RefString& text) { return Utf16ToUtf8(text.view()); }
RefString Utf8ToRefString(std::string_view text);
// Whether the bytes form whole sequences; the last one may be cut short.
bool IsUtf8Text(std::string_view text);

// The longest beginning of at most `size` bytes that ends between two characters.
std::string_view CutUtf8(std::string_view text, size_t size);
// For a caller's buffer of fixed size: cut between characters, always terminated. Returns the bytes copied.
int CopyUtf8(std::string_view text, std::span<char> buffer);

// ---- Any code page, UTF-8 included

std::u16string MultiByteToWide(int codePage, std::string_view text);
std::string WideToMultiByte(int codePage, std::u16string_view text);
// For text that does not say what it is: each takes the second when the first does not fit.
std::u16string DecodeUtf8OrCodePage(std::string_view text);
std::u16string DecodeCodePageOrUtf8(std::string_view text);

// The code page's name in ICU; an unknown number gives the Korean one.
const char* getCodePage(int codePage);

// ---- Double-byte codes: one 16-bit value for each character of the current code page, the lead byte high.
// A byte above 128 that another byte follows is a lead byte.

constexpr char16_t kNoSuchCharacter = 0x25A1;  // a hollow square

char16_t DbcsCodeToUnicode(uint16_t code);
// kNoSuchCharacter for a character that the code page lacks.
uint16_t UnicodeToDbcsCode(char16_t unit);
RefString DecodeDbcsToRefString(std::string_view bytes);
std::string RefStringToDbcs(const RefString& text);

// ---- The platform's ICU library. It is loaded when it is first needed, too.

bool loadUCNVlib();
void unloadUCNVlib();

}  // namespace kx

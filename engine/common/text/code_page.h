// Text in the code pages of older documents.
//
// A text is never given up for one bad place in it: what is damaged becomes U+FFFD, a character that the code
// page lacks becomes "?", and the rest is kept. Code pages have the numbers of Windows; 0 stands for the one
// of the user's locale. All but UTF-8, UTF-16 and the Western and Cyrillic ones need the platform's ICU
// library; where that is missing they give an empty text.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/common/text/icu.h"
#include "engine/common/text/ref_string.h"
#include "engine/common/text/utf8.h"

namespace kx {

constexpr int kCodePageJapanese = 932;
constexpr int kCodePageSimplifiedChinese = 936;
constexpr int kCodePageKorean = 949;
constexpr int kCodePageTraditionalChinese = 950;
constexpr int kCodePageUtf16LittleEndian = 1200;
constexpr int kCodePageUtf16BigEndian = 1201;
constexpr int kCodePageCyrillic = 1251;
constexpr int kCodePageWestern = 1252;
constexpr int kCodePageAscii = 20127;
constexpr int kCodePageLatin1 = 28591;
constexpr int kCodePageUtf8 = 65001;

std::u16string MultiByteToWide(int codePage, std::string_view text);
std::string WideToMultiByte(int codePage, std::u16string_view text,
                            Unmapped unmapped = Unmapped::questionMark);
inline std::string Utf8ToCodePageString(std::string_view text) {
    return WideToMultiByte(0, Utf8ToUtf16(text));
}

// For text of unknown encoding. The first also recognises other code pages (guess_code_page.h).
std::u16string DecodeUtf8OrCodePage(std::string_view text);
std::u16string DecodeCodePageOrUtf8(std::string_view text);

// The code page's name in ICU; an unknown number gives the Korean one.
const char* getCodePage(int codePage);

// ---- Double-byte codes: one 16-bit value for each character of the locale's code page, the lead byte high.

constexpr char16_t kNoSuchCharacter = 0x25A1;  // a hollow square

char16_t DbcsCodeToUnicode(uint16_t code);
// kNoSuchCharacter for a character that the code page lacks.
uint16_t UnicodeToDbcsCode(char16_t unit);
RefString DecodeDbcsToRefString(std::string_view bytes);
std::string RefStringToDbcs(const RefString& text);

}  // namespace kx

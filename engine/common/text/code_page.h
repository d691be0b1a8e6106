// Text in the code pages of older documents.
//
// Conversions never fail because of single errors: invalid bytes become U+FFFD, and a character that the code
// page lacks becomes "?". Code pages have the numbers of Windows; 0 means that of the user's locale. All
// except those of Unicode and the Western and Cyrillic ones need the platform's ICU library, or else the app.
// One that neither has is read and written as the Western one, which has a character for each byte, so that
// nothing is lost.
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
constexpr int kCodePageUtf32LittleEndian = 12000;
constexpr int kCodePageUtf32BigEndian = 12001;
constexpr int kCodePageCyrillic = 1251;
constexpr int kCodePageWestern = 1252;
constexpr int kCodePageAscii = 20127;
constexpr int kCodePageLatin1 = 28591;
constexpr int kCodePageUtf8 = 65001;

std::u16string MultiByteToWide(int codePage, std::string_view text);
std::string WideToMultiByte(int codePage, std::u16string_view text,
                            Unmapped unmapped = Unmapped::questionMark);
// Empty if neither ICU nor the app has the code page.
std::u16string DecodeIfKnown(int codePage, std::string_view text);
inline std::string Utf8ToCodePageString(std::string_view text) {
    return WideToMultiByte(0, Utf8ToUtf16(text));
}

// For text of unknown encoding. The first function also detects other code pages (guess_code_page.h).
std::u16string DecodeUtf8OrCodePage(std::string_view text);
std::u16string DecodeCodePageOrUtf8(std::string_view text);

// The ICU name of a code page; that of the Korean one for an unknown number.
const char* getCodePage(int codePage);

// ---- Double-byte codes: one 16-bit value for each character of the locale's code page, the lead byte high.

constexpr char16_t kNoSuchCharacter = 0x25A1;  // a hollow square

char16_t DbcsCodeToUnicode(uint16_t code);
// kNoSuchCharacter for a character that the code page lacks.
uint16_t UnicodeToDbcsCode(char16_t unit);
RefString DecodeDbcsToRefString(std::string_view bytes);
std::string RefStringToDbcs(const RefString& text);

}  // namespace kx

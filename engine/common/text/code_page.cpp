/*
 * Converts between the bytes of many code pages and UTF-16. Resolve turns the given number into
 * one of kNames; then come the Unicode encodings and a few tables that need no library, then ICU
 * if it has a converter, and last the app. An empty result counts as a failure, and the text is
 * converted as Western instead. The functions for double-byte codes and RefString pass 0, which
 * stands for the code page of the locale.
 */
#include "engine/common/text/code_page.h"

#include <algorithm>
#include <array>

#include "engine/common/platform.h"
#include "engine/common/text/app_code_pages.h"
#include "engine/common/text/code_table.h"
#include "engine/common/text/guess_code_page.h"

namespace kx {

namespace {

struct NamedCodePage {
    int codePage;
    const char* icuName;
};

// Also tells which numbers count as known: Resolve replaces the others with the Korean one.
// Numbers may share a converter, as 50220 to 50222 do.
constexpr NamedCodePage kNames[] = {
    {437, "cp437"},          {850, "cp850"},         {852, "cp852"},         {863, "cp863"},
    {865, "cp865"},          {866, "cp866"},         {874, "windows-874"},   {932, "cp932"},
    {936, "windows-936"},    {949, "windows-949"},   {950, "windows-950"},   {1200, "UTF-16LE"},
    {1201, "UTF-16BE"},      {1250, "cp1250"},       {1251, "cp1251"},       {1252, "cp1252"},
    {1253, "cp1253"},        {1254, "cp1254"},       {1255, "cp1255"},       {1256, "cp1256"},
    {1257, "cp1257"},        {1258, "cp1258"},       {10000, "macintosh"},   {12000, "UTF-32LE"},
    {12001, "UTF-32BE"},     {20127, "US-ASCII"},    {20420, "IBM-420"},     {20424, "IBM-424"},
    {20866, "koi8-r"},       {21866, "koi8-u"},      {28591, "ISO-8859-1"},  {28592, "ISO-8859-2"},
    {28593, "ISO-8859-3"},   {28594, "ISO-8859-4"},  {28595, "ISO-8859-5"},  {28596, "ISO-8859-6"},
    {28597, "ISO-8859-7"},   {28598, "ISO-8859-8"},  {28599, "ISO-8859-9"},  {28605, "ISO-8859-15"},
    {38598, "ISO-8859-8-I"}, {50220, "ISO-2022-JP"}, {50221, "ISO-2022-JP"}, {50222, "ISO-2022-JP"},
    {50225, "ISO-2022-KR"},  {50229, "ISO-2022-CN"}, {51932, "EUC-JP"},      {51936, "GB2312"},
    {51949, "EUC-KR"},       {52936, "HZ-GB-2312"},  {54936, "GB18030"},     {65001, "UTF-8"},
};

// ---- Code pages that need no library

constexpr CodeTable::UpperHalf StartWith(std::u16string_view first, char16_t next) {
    // `first` fills the half from its start and must fit in it; the rest counts up from `next`.
    // Western lists 32 characters for 0x80 to 0x9F, so 0xA0 gets U+00A0 and 0xFF gets U+00FF.
    // Cyrillic lists 64, so 0xC0 gets U+0410 and 0xFF gets U+044F.
    CodeTable::UpperHalf half{};
    size_t i = 0;
    for (char16_t unit : first) half[i++] = unit;
    while (i < half.size()) half[i++] = next++;
    return half;
}

const CodeTable& Western() {
    // Built at the first call and never freed, so that references to it hold until the process
    // ends.
    static const auto& table = *new CodeTable(StartWith(
        u"\u20AC\x81\u201A\u0192\u201E\u2026\u2020\u2021\u02C6\u2030\u0160\u2039\u0152\x8D\u017D\x8F"
        u"\x90\u2018\u2019\u201C\u201D\u2022\u2013\u2014\u02DC\u2122\u0161\u203A\u0153\x9D\u017E\u0178",
        0xA0));
    return table;
}

const CodeTable& Cyrillic() {
    static const auto& table = *new CodeTable(StartWith(
        u"\u0402\u0403\u201A\u0453\u201E\u2026\u2020\u2021\u20AC\u2030\u0409\u2039\u040A\u040C\u040B\u040F"
        u"\u0452\u2018\u2019\u201C\u201D\u2022\u2013\u2014 \u2122\u0459\u203A\u045A\u045C\u045B\u045F"
        u"\xA0\u040E\u045E\u0408\xA4\u0490\xA6\xA7\u0401\xA9\u0404\xAB\xAC\xAD\xAE\u0407"
        u"\xB0\xB1\u0406\u0456\u0491\xB5\xB6\xB7\u0451\u2116\u0454\xBB\u0458\u0405\u0455\u0457",
        0x410));
    return table;
}

const CodeTable& Latin1() {
    static const auto& table = *new CodeTable(StartWith(u"", 0x80));
    return table;
}

const CodeTable* FindOwnTable(int codePage) {
    switch (codePage) {
        case kCodePageWestern:
            return &Western();
        case kCodePageCyrillic:
            return &Cyrillic();
        case kCodePageLatin1:
            return &Latin1();
        default:
            return nullptr;
    }
}

std::u16string DecodeUtf16(std::string_view text, size_t highByte) {
    // A last odd byte makes no unit and is left out: five bytes give two units.
    std::u16string result(text.size() / 2, u'\0');
    for (size_t i = 0; i < result.size(); ++i) {
        result[i] = static_cast<char16_t>(text[2 * i + highByte] << 8 | text[2 * i + 1 - highByte]);
    }
    return result;
}

// `highByte` is the place of the high byte within its pair: with 1, for little endian, U+AC00
// becomes the bytes 00 AC, and with 0 it becomes AC 00.
std::string EncodeUtf16(std::u16string_view text, size_t highByte) {
    std::string result(2 * text.size(), '\0');
    for (size_t i = 0; i < text.size(); ++i) {
        result[2 * i + highByte] = static_cast<char>(text[i] >> 8);
        result[2 * i + 1 - highByte] = static_cast<char>(text[i] & 0xFF);
    }
    return result;
}

// `shifts` tells where each byte of a character belongs.
using ByteShifts = std::array<int, 4>;
// One shift for each byte, in the order of the text: little endian writes U+AC00 as 00 AC 00 00,
// big endian as 00 00 AC 00.
constexpr ByteShifts kLittleEndian = {0, 8, 16, 24}, kBigEndian = {24, 16, 8, 0};

std::u16string DecodeUtf32(std::string_view text, const ByteShifts& shifts) {
    constexpr char32_t kLast = 0x10FFFF;
    std::u16string result;
    for (; text.size() >= shifts.size(); text.remove_prefix(shifts.size())) {
        char32_t character = 0;
        for (size_t i = 0; i < shifts.size(); ++i) character |= static_cast<char32_t>(text[i]) << shifts[i];
        // Surrogate pairs reach no further than U+10FFFF, so a larger value becomes kNothing.
        AppendUtf16(result, character <= kLast ? character : CodeTable::kNothing);
    }
    return result;
}

std::string EncodeUtf32(std::u16string_view text, const ByteShifts& shifts) {
    std::string result;
    while (!text.empty()) {
        const char32_t character = TakeCharacter(text);
        for (const int shift : shifts) result += static_cast<char>(character >> shift);
    }
    return result;
}

// The Korean one stands for unknown numbers, and for EUC-KR: texts that declare that often use the additional
// syllables of the Windows code page.
int Resolve(int codePage) {
    constexpr int kEucKr = 51949;
    // The locale comes first, so that its number is checked like any other and gives way to the
    // Korean one if kNames lacks it.
    if (codePage == 0) codePage = LocaleCodePage();
    const bool isNamed = std::ranges::count(kNames, codePage, &NamedCodePage::codePage) > 0;
    return isNamed && codePage != kEucKr ? codePage : kCodePageKorean;
}

// Besides U+FFFD, control characters from U+0080 to U+009F are a sign of the wrong code page, as
// texts hardly contain them: the Western table turns the UTF-8 bytes C3 81 into U+00C3 U+0081.
bool LooksDamaged(std::u16string_view text) {
    return std::ranges::any_of(text,
                               [](char16_t unit) { return unit == 0xFFFD || (unit >= 0x80 && unit < 0xA0); });
}

}  // namespace

// Never returns null. Unlike Resolve, it keeps 51949 apart as "EUC-KR"; the conversions below pass
// a resolved number and so get "windows-949" for it.
const char* getCodePage(int codePage) {
    if (codePage == 0) codePage = LocaleCodePage();
    auto found = std::ranges::find(kNames, codePage, &NamedCodePage::codePage);
    return found != std::end(kNames) ? found->icuName : "windows-949";
}

std::u16string DecodeIfKnown(int codePage, std::string_view text) {
    codePage = Resolve(codePage);
    if (codePage == kCodePageUtf8) return Utf8ToUtf16(text);
    if (codePage == kCodePageUtf16LittleEndian) return DecodeUtf16(text, 1);
    if (codePage == kCodePageUtf16BigEndian) return DecodeUtf16(text, 0);
    if (codePage == kCodePageUtf32LittleEndian) return DecodeUtf32(text, kLittleEndian);
    if (codePage == kCodePageUtf32BigEndian) return DecodeUtf32(text, kBigEndian);
    if (const CodeTable* table = FindOwnTable(codePage)) return table->decode(text);
    const char* converter = getCodePage(codePage);
    return HasIcuConverter(converter) ? DecodeWithIcu(converter, text) : DecodeWithApp(codePage, text);
}

std::u16string MultiByteToWide(int codePage, std::string_view text) {
    std::u16string decoded = DecodeIfKnown(codePage, text);
    // Not only an unknown code page ends here, but also a text too short for its encoding, such as
    // a single byte of UTF-16.
    if (decoded.empty()) decoded = Western().decode(text);
    return decoded;
}

std::string WideToMultiByte(int codePage, std::u16string_view text, Unmapped unmapped) {
    codePage = Resolve(codePage);
    if (codePage == kCodePageUtf8) return Utf16ToUtf8(text);
    if (codePage == kCodePageUtf16LittleEndian) return EncodeUtf16(text, 1);
    if (codePage == kCodePageUtf16BigEndian) return EncodeUtf16(text, 0);
    if (codePage == kCodePageUtf32LittleEndian) return EncodeUtf32(text, kLittleEndian);
    if (codePage == kCodePageUtf32BigEndian) return EncodeUtf32(text, kBigEndian);
    if (const CodeTable* table = FindOwnTable(codePage)) return table->encode(text, unmapped);
    const char* converter = getCodePage(codePage);
    std::string encoded = HasIcuConverter(converter) ? EncodeWithIcu(converter, text, unmapped)
                                                     : EncodeWithApp(codePage, text, unmapped);
    if (encoded.empty()) encoded = Western().encode(text, unmapped);
    return encoded;
}

std::u16string DecodeUtf8OrCodePage(std::string_view text) {
    return MultiByteToWide(FindCodePage(text), text);
}

std::u16string DecodeCodePageOrUtf8(std::string_view text) {
    std::u16string decoded = MultiByteToWide(0, text);
    // The code page wins whenever its result looks whole. With a Western locale, the bytes C3 81
    // are read as UTF-8 and give U+00C1, but C3 A9 stays U+00C3 U+00A9.
    return LooksDamaged(decoded) && IsUtf8Text(text) ? Utf8ToUtf16(text) : decoded;
}

char16_t DbcsCodeToUnicode(uint16_t code) {
    if (code < 0xA1) return code;
    // The high byte goes first, and is left out for codes up to 0xFF: 0xB0A1 is decoded from B0
    // A1, but 0xB0 from B0 alone.
    const char bytes[] = {static_cast<char>(code >> 8), static_cast<char>(code)};
    std::u16string decoded =
        MultiByteToWide(0, code > 0xFF ? std::string_view(bytes, 2) : std::string_view(bytes + 1, 1));
    return decoded.empty() || decoded[0] == u'\uFFFD' ? kNoSuchCharacter : decoded[0];
}

uint16_t UnicodeToDbcsCode(char16_t unit) {
    if (unit < 0xA1) return unit;
    std::string encoded = WideToMultiByte(0, {&unit, 1});
    // A "?" can only mean that the unit has no code, because a real one is below 0xA1 and has been
    // returned above.
    if (encoded.empty() || encoded == "?") return kNoSuchCharacter;
    return static_cast<uint16_t>(encoded.size() == 1 ? encoded[0] : encoded[0] << 8 | encoded[1]);
}

RefString DecodeDbcsToRefString(std::string_view bytes) { return RefString(MultiByteToWide(0, bytes)); }

std::string RefStringToDbcs(const RefString& text) { return WideToMultiByte(0, text.view()); }

}  // namespace kx

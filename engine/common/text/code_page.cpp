#include "engine/common/text/code_page.h"

#include <algorithm>
#include <array>

#include "engine/common/platform.h"
#include "engine/common/text/guess_code_page.h"

namespace kx {

namespace {

struct NamedCodePage {
    int codePage;
    const char* icuName;
};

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

// ---- Code pages of single bytes that need no library: what the bytes from 0x80 on mean.

using UpperHalf = std::array<char16_t, 128>;

constexpr UpperHalf StartWith(std::u16string_view first, char16_t next) {
    UpperHalf half{};
    size_t i = 0;
    for (char16_t unit : first) half[i++] = unit;
    while (i < half.size()) half[i++] = next++;
    return half;
}

constexpr UpperHalf kWestern = StartWith(
    u"\u20AC\x81\u201A\u0192\u201E\u2026\u2020\u2021\u02C6\u2030\u0160\u2039\u0152\x8D\u017D\x8F"
    u"\x90\u2018\u2019\u201C\u201D\u2022\u2013\u2014\u02DC\u2122\u0161\u203A\u0153\x9D\u017E\u0178",
    0xA0);
constexpr UpperHalf kCyrillic = StartWith(
    u"\u0402\u0403\u201A\u0453\u201E\u2026\u2020\u2021\u20AC\u2030\u0409\u2039\u040A\u040C\u040B\u040F"
    u"\u0452\u2018\u2019\u201C\u201D\u2022\u2013\u2014 \u2122\u0459\u203A\u045A\u045C\u045B\u045F"
    u"\xA0\u040E\u045E\u0408\xA4\u0490\xA6\xA7\u0401\xA9\u0404\xAB\xAC\xAD\xAE\u0407"
    u"\xB0\xB1\u0406\u0456\u0491\xB5\xB6\xB7\u0451\u2116\u0454\xBB\u0458\u0405\u0455\u0457",
    0x410);
constexpr UpperHalf kLatin1 = StartWith(u"", 0x80);

const UpperHalf* FindUpperHalf(int codePage) {
    switch (codePage) {
        case kCodePageWestern:
            return &kWestern;
        case kCodePageCyrillic:
            return &kCyrillic;
        case kCodePageLatin1:
            return &kLatin1;
        default:
            return nullptr;
    }
}

std::u16string DecodeSingleBytes(const UpperHalf& half, std::string_view text) {
    std::u16string result(text.begin(), text.end());
    for (char16_t& unit : result) {
        if (unit >= 0x80) unit = half[unit - 0x80];
    }
    return result;
}

std::string EncodeSingleBytes(const UpperHalf& half, std::u16string_view text, Unmapped unmapped) {
    std::string result;
    while (!text.empty()) {
        char32_t code = TakeCharacter(text);
        auto found = std::ranges::find(half, code);
        if (code < 0x80) {
            result += static_cast<char>(code);
        } else if (found != half.end()) {
            result += static_cast<char>(0x80 + (found - half.begin()));
        } else if (unmapped == Unmapped::questionMark) {
            result += '?';
        } else {
            result += "&#" + std::to_string(static_cast<uint32_t>(code)) + ";";
        }
    }
    return result;
}

std::u16string DecodeUtf16(std::string_view text, size_t highByte) {
    std::u16string result(text.size() / 2, u'\0');
    for (size_t i = 0; i < result.size(); ++i) {
        result[i] = static_cast<char16_t>(text[2 * i + highByte] << 8 | text[2 * i + 1 - highByte]);
    }
    return result;
}

std::string EncodeUtf16(std::u16string_view text, size_t highByte) {
    std::string result(2 * text.size(), '\0');
    for (size_t i = 0; i < text.size(); ++i) {
        result[2 * i + highByte] = static_cast<char>(text[i] >> 8);
        result[2 * i + 1 - highByte] = static_cast<char>(text[i] & 0xFF);
    }
    return result;
}

int Resolve(int codePage) {
    if (codePage == 0) codePage = LocaleCodePage();
    // Texts that declare EUC-KR often use the additional syllables of the Windows code page.
    constexpr int kEucKr = 51949, kOtherEucKr = 50949;
    return codePage == kEucKr || codePage == kOtherEucKr ? kCodePageKorean : codePage;
}

bool LooksDamaged(std::u16string_view text) {
    return std::ranges::any_of(text,
                               [](char16_t unit) { return unit == 0xFFFD || (unit >= 0x80 && unit < 0xA0); });
}

}  // namespace

const char* getCodePage(int codePage) {
    if (codePage == 0) codePage = LocaleCodePage();
    auto found = std::ranges::find(kNames, codePage, &NamedCodePage::codePage);
    return found != std::end(kNames) ? found->icuName : "windows-949";
}

std::u16string MultiByteToWide(int codePage, std::string_view text) {
    codePage = Resolve(codePage);
    if (codePage == kCodePageUtf8) return Utf8ToUtf16(text);
    if (codePage == kCodePageUtf16LittleEndian) return DecodeUtf16(text, 1);
    if (codePage == kCodePageUtf16BigEndian) return DecodeUtf16(text, 0);
    if (auto* half = FindUpperHalf(codePage)) return DecodeSingleBytes(*half, text);
    return DecodeWithIcu(getCodePage(codePage), text);
}

std::string WideToMultiByte(int codePage, std::u16string_view text, Unmapped unmapped) {
    codePage = Resolve(codePage);
    if (codePage == kCodePageUtf8) return Utf16ToUtf8(text);
    if (codePage == kCodePageUtf16LittleEndian) return EncodeUtf16(text, 1);
    if (codePage == kCodePageUtf16BigEndian) return EncodeUtf16(text, 0);
    if (auto* half = FindUpperHalf(codePage)) return EncodeSingleBytes(*half, text, unmapped);
    return EncodeWithIcu(getCodePage(codePage), text, unmapped);
}

std::u16string DecodeUtf8OrCodePage(std::string_view text) {
    std::u16string decoded = MultiByteToWide(FindCodePage(text), text);
    return decoded.empty() ? Utf8ToUtf16(text) : decoded;
}

std::u16string DecodeCodePageOrUtf8(std::string_view text) {
    std::u16string decoded = MultiByteToWide(0, text);
    return (decoded.empty() || LooksDamaged(decoded)) && IsUtf8Text(text) ? Utf8ToUtf16(text) : decoded;
}

char16_t DbcsCodeToUnicode(uint16_t code) {
    if (code < 0xA1) return code;
    const char bytes[] = {static_cast<char>(code >> 8), static_cast<char>(code)};
    std::u16string decoded =
        MultiByteToWide(0, code > 0xFF ? std::string_view(bytes, 2) : std::string_view(bytes + 1, 1));
    return decoded.empty() || decoded[0] == u'\uFFFD' ? kNoSuchCharacter : decoded[0];
}

uint16_t UnicodeToDbcsCode(char16_t unit) {
    if (unit < 0xA1) return unit;
    std::string encoded = WideToMultiByte(0, {&unit, 1});
    if (encoded.empty() || encoded == "?") return kNoSuchCharacter;
    return static_cast<uint16_t>(encoded.size() == 1 ? encoded[0] : encoded[0] << 8 | encoded[1]);
}

RefString DecodeDbcsToRefString(std::string_view bytes) { return RefString(MultiByteToWide(0, bytes)); }

std::string RefStringToDbcs(const RefString& text) { return WideToMultiByte(0, text.view()); }

}  // namespace kx

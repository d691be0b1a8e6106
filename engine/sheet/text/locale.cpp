#include "engine/sheet/text/locale.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <tuple>

namespace kx::sheet {

namespace {

constexpr std::u16string_view kDays[] = {u"Sunday",   u"Monday", u"Tuesday", u"Wednesday",
                                         u"Thursday", u"Friday", u"Saturday"};
constexpr std::u16string_view kMonths[] = {u"January",   u"February", u"March",    u"April",
                                           u"May",       u"June",     u"July",     u"August",
                                           u"September", u"October",  u"November", u"December"};
constexpr std::u16string_view kErrors[] = {u"#ERROR!", u"#NULL!", u"#DIV/0!", u"#VALUE!",  u"#REF!",
                                           u"#NAME?",  u"#NUM!",  u"#N/A",    u"#FORMULA!"};

struct BuiltInFormat {
    int id;
    std::u16string_view code;
};
// ECMA-376 18.8.30, in this locale. A "/" in a date stands for the date separator.
constexpr BuiltInFormat kBuiltInFormats[] = {
    {0, u"General"},
    {1, u"0"},
    {2, u"0.00"},
    {3, u"#,##0"},
    {4, u"#,##0.00"},
    {5, uR"("$"#,##0;\-"$"#,##0)"},
    {6, uR"("$"#,##0;[Red]\-"$"#,##0)"},
    {7, uR"("$"#,##0.00;\-"$"#,##0.00)"},
    {8, uR"("$"#,##0.00;[Red]\-"$"#,##0.00)"},
    {9, u"0%"},
    {10, u"0.00%"},
    {11, u"0.00E+00"},
    {12, uR"(#\ ?/?)"},
    {13, uR"(#\ ??/??)"},
    {14, u"yyyy/mm/dd"},
    {15, u"d/mmm/yyyy"},
    {16, u"d/mmm"},
    {17, u"mmm/yyyy"},
    {18, uR"(h:mm\ AM/PM)"},
    {19, uR"(h:mm:ss\ AM/PM)"},
    {20, u"h:mm"},
    {21, u"h:mm:ss"},
    {22, uR"(yyyy/mm/dd\ h:mm)"},
    {23, uR"(\$#,##0_);\(\$#,##0\))"},
    {24, uR"(\$#,##0_);[Red]\(\$#,##0\))"},
    {25, uR"(\$#,##0.00_);\(\$#,##0.00\))"},
    {26, uR"(\$#,##0.00_);[Red]\(\$#,##0.00\))"},
    {30, uR"(m\/d\/yy)"},
    {37, uR"(#,##0_);\(#,##0\))"},
    {38, uR"(#,##0_);[Red]\(#,##0\))"},
    {39, uR"(#,##0.00_);\(#,##0.00\))"},
    {40, uR"(#,##0.00_);[Red]\(#,##0.00\))"},
    {41, uR"(_-* #,##0_-;_-* \-#,##0_-;_-* "-"_-;_-* @_-)"},
    {42, uR"(_-"$"* #,##0_-;_-"$"* \-#,##0_-;_-"$"* "-"_-;_-* @_-)"},
    {43, uR"(_-* #,##0.00_-;_-* \-#,##0.00_-;_-* "-"_-;_-* @_-)"},
    {44, uR"(_-"$"* #,##0.00_-;_-"$"* \-#,##0.00_-;_-"$"* "-"_-;_-* @_-)"},
    {45, u"mm:ss"},
    {46, u"[h]:mm:ss"},
    {47, u"mm:ss.0"},
    {48, u"##0.0E+0"},
    {49, u"@"},
};

struct KnownLocale {
    int id;
    std::string_view name;
};
constexpr KnownLocale kLocales[] = {
    {1, "en-US"}, {82, "ko-KR"}, {81, "ja-JP"}, {86, "zh-CN"}, {886, "zh-TW"}};

struct Era {
    int year, month, day;  // of its beginning
    char16_t letter;
    std::u16string_view name;

    bool hasBegun(int y, int m, int d) const {
        return m == 0 && d == 0 ? y >= year : std::tuple(y, m, d) >= std::tuple(year, month, day);
    }
};
// The latest first.
constexpr Era kJapaneseEras[] = {
    {2019, 5, 1, 'R', u"\u4EE4\u548C"},   {1989, 1, 8, 'H', u"\u5E73\u6210"},
    {1926, 12, 25, 'S', u"\u662D\u548C"}, {1912, 7, 30, 'T', u"\u5927\u6B63"},
    {1868, 10, 23, 'M', u"\u660E\u6CBB"},
};
constexpr Era kHeroEra = {1955, 2, 24, 'H', u"Hero"};
constexpr int kDangunYears = 2333;

constexpr bool Within(int id, int first, int last) { return id >= first && id <= last; }

}  // namespace

std::u16string_view xlsLocale::dayName(int weekday) { return kDays[std::clamp(weekday, 0, 6)]; }

std::u16string_view xlsLocale::monthName(int month) { return kMonths[std::clamp(month, 1, 12) - 1]; }

std::u16string_view xlsLocale::errorText(int code) {
    return kErrors[Within(code, 1, std::ssize(kErrors) - 1) ? code : 0];
}

xlsStringBuffer xlsLocale::eraYearText(int year, int digits, Calendar calendar, int month, int day) {
    xlsStringBuffer text;
    year = std::abs(year);
    auto era =
        std::ranges::find_if(kJapaneseEras, [&](const Era& e) { return e.hasBegun(year, month, day); });
    bool isJapanese = calendar >= Calendar::japaneseLetter && calendar <= Calendar::japaneseLong;
    if (calendar == Calendar::korean) {
        appendIntPadded(text, year + kDangunYears, digits);
    } else if (isJapanese && era != std::end(kJapaneseEras)) {
        if (calendar == Calendar::japaneseLetter)
            text = era->letter;
        else
            text = era->name.substr(0, calendar == Calendar::japaneseShort ? 1 : 2);
        appendIntPadded(text, year + 1 - era->year, digits / 2);
    } else if (calendar == Calendar::hero && kHeroEra.hasBegun(year, month, day)) {
        text = kHeroEra.name;
        appendInt(text, year + 1 - kHeroEra.year);
    } else {
        appendIntPadded(text, digits == 2 && !isJapanese ? year % 100 : year, digits);
    }
    return text;
}

std::u16string_view xlsLocale::builtinFormatText(int id) {
    auto found = std::ranges::find(kBuiltInFormats, builtinFallbackId(id), &BuiltInFormat::id);
    return (found == std::end(kBuiltInFormats) ? kBuiltInFormats : found)->code;
}

int xlsLocale::builtinFallbackId(int id) {
    if (id == 31 || Within(id, 55, 58)) return 14;
    if (id == 32) return 18;
    if (id == 33) return 19;
    return isLocaleSpecificBuiltin(id) ? 0 : id;
}

bool xlsLocale::isLocaleSpecificBuiltin(int id) {
    return (Within(id, 27, 36) && id != 30) || Within(id, 50, 63);
}

bool xlsLocale::isCurrencyBuiltin(int id) {
    return Within(id, 3, 8) || Within(id, 23, 26) || Within(id, 41, 44);
}

int xlsLocale::localeIdFromName(std::string_view name) {
    auto found = std::ranges::find(kLocales, name, &KnownLocale::name);
    return found == std::end(kLocales) ? localeId : found->id;
}

std::string_view xlsLocale::localeName(int id) {
    auto found = std::ranges::find(kLocales, id, &KnownLocale::id);
    return (found == std::end(kLocales) ? kLocales : found)->name;
}

}  // namespace kx::sheet

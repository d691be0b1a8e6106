// The fixed locale of the spreadsheet: English words, dollars, and dates as year-month-day. It does not
// depend on the language of the device.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

// The calendar of the years in a number format.
enum class Calendar : uint8_t {
    gregorian = 0,
    korean = 1,          // Dangun era
    japaneseLetter = 2,  // the era as "H"
    japaneseShort = 3,   // as one character
    japaneseLong = 4,    // as two
    hero = 10,
};

struct xlsLocale {
    static constexpr char16_t decimalSeparator = '.';
    static constexpr char16_t thousandsSeparator = ',';
    static constexpr char16_t listSeparator = ',';
    static constexpr char16_t arrayColumnSeparator = ',';
    static constexpr char16_t arrayRowSeparator = ';';
    static constexpr char16_t dateSeparator = '-';
    static constexpr char16_t timeSeparator = ':';
    static constexpr std::u16string_view currencySymbol = u"$";
    static constexpr std::u16string_view designators = u"AM/PM";
    static constexpr int currencyDecimals = 2;
    static constexpr int localeId = 1;  // the country's calling code

    // 0 is Sunday.
    static std::u16string_view dayName(int weekday);
    static std::u16string_view dayShortName(int weekday) { return dayName(weekday).substr(0, 3); }
    // 1 is January.
    static std::u16string_view monthName(int month);
    static std::u16string_view monthShortName(int month) { return monthName(month).substr(0, 3); }
    // For the codes 1 to 8; "#ERROR!" for any other.
    static std::u16string_view errorText(int code);
    // `digits` is 2 or 4. With month and day 0 only the year determines the era.
    static xlsStringBuffer eraYearText(int year, int digits, Calendar calendar, int month, int day);

    // ---- The number formats that files use by their index alone

    static constexpr int builtinFormatCount = 64;
    static std::u16string_view builtinFormatText(int id);
    // The replacement for a format that is only defined in other locales; else `id`.
    static int builtinFallbackId(int id);
    static bool isLocaleSpecificBuiltin(int id);
    static bool isCurrencyBuiltin(int id);

    // ---- Names such as "ko-KR" and their calling codes; what is unknown is en-US

    static int localeIdFromName(std::string_view name);
    static std::string_view localeName(int id);
    static std::string_view languageOf(int id) { return localeName(id).substr(0, 2); }
    static std::string_view countryOf(int id) { return localeName(id).substr(3); }
};

}  // namespace kx::sheet

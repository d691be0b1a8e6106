/*
 * Turns a date into text by walking over a pattern of letters. A pattern number and a language
 * pick a pattern from a table, and that goes to the same function that takes a pattern directly.
 * There each run of equal field letters becomes one value through Expand, while other characters
 * are copied. The tables are constant and nothing is kept between calls.
 */
#include "engine/xwp/text/date_field.h"

#include <algorithm>
#include <span>

#include "engine/common/text/wide_text.h"

namespace kx {

namespace {

using Text = std::u16string_view;

// The words and patterns of one language. Month names are not here: the patterns with MMM or MMMM
// get English ones in each language.
struct Language {
    std::span<const Text> patterns;
    Text weekdays[7];  // Sunday first
    Text weekdaySuffix;
    Text beforeNoon, afterNoon;
};

// The place in the table is the number that a field keeps, so moving an entry changes what
// existing fields show.
constexpr Text kKoreanPatterns[] = {
    u"yyyy-MM-dd",
    u"yyyy년 M월 d일 EEEE",
    u"yyyy년 M월 d일 (EEE)",
    u"yyyy년 M월 d일",
    u"서기 yyyy년 M월 d일",
    u"yyyy/M/d",
    u"yyyy/MM/dd",
    u"yyMMdd",
    u"yyyy년 M월",
    u"yyyy년 M월 d일 a h시 m분",
    u"yyyy년 M월 d일 a h시 m분 s초",
    u"a h시 m분",
    u"a h시 m분 s초",
    u"hh시 mm분",
    u"hh시 mm분 ss초",
};
constexpr Text kEnglishPatterns[] = {
    u"M/d/yyyy",
    u"EEEE, MMMM d, yyyy",
    u"EEEE, MMMM d, yyyy AD",
    u"MMMM d, yyyy",
    u"M/d/yy",
    u"yyyy-MM-dd",
    u"d-MMM-yy",
    u"d.M.yyyy",
    u"MMM. d, yy",
    u"d MMMM yyyy",
    u"MMMM yy",
    u"MMM-yy",
    u"M/d/yyyy h:m a",
    u"M/d/yyyy h:m:s a",
    u"h:m a",
    u"h:m:s a",
    u"hh:mm",
    u"hh:mm:ss",
};
// In the same order as the Korean patterns, so that a number means the same form in both.
constexpr Text kHanjaPatterns[] = {
    u"yyyy-MM-dd",
    u"yyyy年 M月 d日 EEEE",
    u"yyyy年 M月 d日 (EEE)",
    u"yyyy年 M月 d日",
    u"西紀 yyyy年 M月 d日",
    u"yyyy/M/d",
    u"yyyy/MM/dd",
    u"yyMMdd",
    u"yyyy年 M月",
    u"yyyy年 M月 d日 a h時 m分",
    u"yyyy年 M月 d日 a h時 m分 s秒",
    u"a h時 m分",
    u"a h時 m分 s秒",
    u"hh時 mm分",
    u"hh時 mm分 ss秒",
};

constexpr Language kKorean = {
    kKoreanPatterns, {u"일", u"월", u"화", u"수", u"목", u"금", u"토"}, u"요일", u"오전", u"오후"};
constexpr Language kEnglish = {
    kEnglishPatterns,
    {u"Sunday", u"Monday", u"Tuesday", u"Wednesday", u"Thursday", u"Friday", u"Saturday"},
    u"",
    u"AM",
    u"PM"};
constexpr Language kHanja = {
    kHanjaPatterns, {u"日", u"月", u"火", u"水", u"木", u"金", u"土"}, u"曜日", u"午前", u"午後"};

constexpr Text kMonths[] = {u"January", u"February", u"March",     u"April",   u"May",      u"June",
                            u"July",    u"August",   u"September", u"October", u"November", u"December"};

const Language& Find(DateLanguage language) {
    return language == DateLanguage::korean ? kKorean : language == DateLanguage::english ? kEnglish : kHanja;
}

RefString Number(int value, bool isPadded) {
    RefString digits = RefString::number(value);
    return isPadded && value < 10 ? RefString(u'0') + digits : digits;
}

// "a" is missing here because it is never counted as a run. There is no way to quote a letter: a
// literal d, M, y, h, m, s, E or a in a pattern would be replaced.
constexpr Text kFieldLetters = u"dMyhmsE";

// The meaning of a run of `n` equal field letters; "a" and all other letters are single.
RefString Expand(char16_t letter, int n, const DateTime& date, const Language& language) {
    switch (letter) {
        case u'd':
            return n <= 2 ? Number(date.day, n == 2) : RefString();
        case u'M':
            // Months count from 0, so March is 2: "M" gives 3, "MM" 03, "MMM" Mar and "MMMM"
            // March. Longer runs give nothing.
            if (n <= 2) return Number(date.month + 1, n == 2);
            return n <= 4 ? kMonths[date.month].substr(0, n == 3 ? 3 : Text::npos) : Text();
        case u'y':
            if (n == 4) return Number(date.year, false);
            return n == 2 ? Number(date.year, false).right(2) : RefString();
        case u'h':
            // For "h", 13 becomes 1, while 12 and 0 stay as they are. "hh" keeps 13 and pads 9 to
            // 09.
            return Number(n == 1 && date.hour > 12 ? date.hour - 12 : date.hour, n == 2);
        case u'm':
            return Number(date.minute, n == 2);
        case u's':
            return Number(date.second, n == 2);
        case u'E':
            // EEE is the bare name and EEEE adds the suffix: 월 and 월요일.
            return RefString(language.weekdays[date.weekday]) + (n == 4 ? language.weekdaySuffix : Text());
        case u'a':
            return date.hour < 12 ? language.beforeNoon : language.afterNoon;
        default:
            return RefString(letter);
    }
}

}  // namespace

RefString FormatDate(const DateTime& date, int pattern, DateLanguage languageCode) {
    const std::span<const Text> patterns = Find(languageCode).patterns;
    // Of the 15 Korean patterns, number 20 gives the one at 14, and a negative number the first.
    return FormatDate(date, patterns[std::clamp(pattern, 0, static_cast<int>(patterns.size()) - 1)],
                      languageCode);
}

RefString FormatDate(const DateTime& date, std::u16string_view letters, DateLanguage languageCode) {
    const Language& language = Find(languageCode);
    RefString result;
    for (int i = 0, n; i < static_cast<int>(letters.size()); i += n) {
        // For 5 March 2024, "d-MMM-yy" is read as d, -, MMM, - and yy, which gives 5-Mar-24.
        n = kFieldLetters.find(letters[i]) != Text::npos ? CountRunOfCode(letters, i) : 1;
        result += Expand(letters[i], n, date, language);
    }
    return result;
}

}  // namespace kx

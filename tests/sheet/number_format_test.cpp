/*
 * Runs number format codes through parsing, display, rounding and writing back, and compares the
 * results with exact text. Most display checks go through one helper that makes spacers and fills
 * visible as characters. A code can enter in two ways: parse returns nothing for a bad one, while
 * fromFile yields a format even then and keeps the text for saving.
 */
#include "engine/sheet/number_format/number_format.h"

#include "engine/sheet/number_format/number_digits.h"
#include "tests/formula/book.h"

namespace kx::sheet {
namespace {

// A spacer shows as "_", the place of the fill as "*".
std::string Shown(std::string_view code, const xlsOperand& value, DateSystem dates = DateSystem::from1900) {
    xlsFormattedText out;
    xlsNumberFormat::fromFile(Wide(code)).formatValue(value, out, dates);
    if (out.fillChar != 0) out.fillChar = '*';
    out.insertFill(1);
    // Going from the last spacer to the first keeps the earlier positions right, since an
    // insertion shifts only the text behind it.
    for (size_t i = out.spacers.size(); i-- > 0;) out.text.insert(out.spacers[i].position, 1, '_');
    return Utf16ToUtf8(out.text);
}

constexpr double kFriday = 45366.6543;  // 15 March 2024, 15:42:11.52

// Rounding works on decimal digits: the double nearest 1.005 lies just below it, yet shows 1.01. A
// carry can change the rest of the text: 999.96 under ##0.0E+0 becomes 1.0E+3, and 2.99 under #
// ?/? becomes 3 with three spacers for the unused fraction. Times round to the smallest unit
// shown, so 1.99999999 is day 2 with seconds in the code, but day 1 under a plain d.
TEST(NumberFormat, ShowsValues) {
    struct Case {
        const char* code;
        xlsOperand value;
        const char* shown;
    };
    const RefString text("abc");
    for (const auto& [code, value, shown] : std::initializer_list<Case>{
             {"General", 0.1 + 0.2, "0.3"},
             {"G/표준", 0.1 + 0.2, "0.3"},
             {"G/通用格式\"x\"", 2, "2x"},
             {"General", 123456789012.0, "1.2345678901E+11"},
             {"General", 99999999999.9, "1E+11"},
             {"General", -0.000012345, "-0.000012345"},
             {"General", 5e-10, "5E-10"},
             {"General", -1e-11, "0"},
             {"General", true, "TRUE"},
             {"0.00", CellError::DivZero, "#DIV/0!"},
             {"\"$\"General", -1, "-$1"},
             {"General;-General", text, "abc"},
             {"#,##0.00", -1234.5, "-1,234.50"},
             {"0.00", 1.005, "1.01"},
             {"0.00", -0.001, "0.00"},
             {"0.00", 999.999, "1000.00"},
             {"0", 1e20, "100000000000000000000"},
             {"#.##", 0.5, ".5"},
             {".00", 12.5, "12.50"},
             {"??.??", 1.5, "_1.5_"},
             {"0,000", 5, "0,005"},
             {"0.0,,\"M\"", 1250000, "1.3M"},
             {"000-00-0000", 12345678, "012-34-5678"},
             {"0.00%", 0.125, "12.50%"},
             {"0.00E+00", 12345, "1.23E+04"},
             {"0.00E+00", 9.999e-15, "1.00E-14"},
             {"##0.0E+0", 12345678, "12.3E+6"},
             {"##0.0E+0", -0.37, "-370.0E-3"},
             {"##0.0E+0", 999.96, "1.0E+3"},
             {"0.0e-0", 0, "0.0e0"},
             {"# ?/?", -1.5, "-1 1/2"},
             {"# ?/?", 2.99, "3 ___"},
             {"# ?\?/??", 0.333, " _1/3_"},
             {"# ?/8", 2.5, "2 4/8"},
             {"?/?", 1, "1/1"},
             {"# ??\?/???", 3.14159265, "3 _16/113"},
             {"\\$#,##0_);[Red]\\(\\$#,##0\\)", 1234.5, "$1,235_"},
             {"\\$#,##0_);[Red]\\(\\$#,##0\\)", -1234.5, "($1,235)"},
             {"_(\"$\"* #,##0_);_(\"$\"* \\(#,##0\\);_(\"$\"* \"-\"??_);_(@_)", 0, "_$*-___"},
             {"[$€-407]\\ #,##0.00;[Red]\\-0", 5, "€ 5.00"},
             {"0.00 р.", 5, "5.00 р."},
             {"[>=1000000]0.0,,\"M\";[>=1000]0.0,\"K\";0", 1500, "1.5K"},
             {"[<=-1000]-0.0,\"K\";0", -1500, "-1.5K"},
             {"[<=-1000]0.0,\"K\";0", -1500, "-1.5K"},
             {"[>100]\"many\"", 7, "7"},
             {"0.00;@", -1.5, "-1.50"},
             {"0;;0", -1, ""},
             {";;;", text, ""},
             {"0;0;0;\"t:\"@", text, "t:abc"},
             {"@", 1.5, "1.5"},
             {"m/d/yy", kFriday, "3-15-24"},
             {"dd.mm.yyyy", kFriday, "15.03.2024"},
             {"[$-409]dddd, mmmm d;@", kFriday, "Friday, March 15"},
             {"yyyy\\-mm\\-dd hh:mm:ss", kFriday, "2024-03-15 15:42:12"},
             {"h:mm AM/PM", kFriday, "3:42 PM"},
             {"上午/下午h\"时\"mm", kFriday, "下午3时42"},
             {"[$-2060401]B2d/m/yyyy", 39500, "22-2-2008"},
             {"mm:ss.0", kFriday, "42:11.5"},
             {"mm\" min \"ss", kFriday, "42 min 12"},
             {"[h]:mm:ss", 1.25, "30:00:00"},
             {"d h:mm:ss", 1.99999999, "2 0:00:00"},
             {"d", 1.99999999, "1"},
             {"ddd d mmm yyyy", 60, "Wed 29 Feb 1900"},
             {"[$-411]ggge\"年\"", 32515, "昭和64年"},
             {"[$-411]gee", 32516, "H01"},
             {"[$-404]e\\/m", kFriday, "2024/3"},
             {"0 d", 1, "#FMT!"},
         }) {
        EXPECT_EQ(Shown(code, value), shown) << code;
    }
    // Other programs write our dates in the order of the United States.
    EXPECT_EQ(Shown("m/d/yyyy", 46389.5) + Shown("m/d/yyyy\\ h:mm", 46389.5), "2027-01-022027-01-02 12:00");
    EXPECT_EQ(Shown("[$-409]m/d/yyyy", 46389), "2027-01-02");
    // Only the display is reordered; the code itself stays as it was read.
    EXPECT_EQ(xlsNumberFormat::fromFile(u"m/d/yyyy").sourceText(), u"m/d/yyyy");
    EXPECT_EQ(Shown("yyyy", -1), std::string(255, '#'));
    EXPECT_EQ(Shown("yyyy\\-mm\\-dd", 0, DateSystem::from1904), "1904-01-01");
    // A negative time has a meaning under the 1904 system, -0.25 * 24 = -6 hours, while under 1900
    // a negative date fills up with "#".
    EXPECT_EQ(Shown("h:mm", -0.25, DateSystem::from1904), "-6:00");
}

TEST(NumberFormat, TakesItsColourFromTheSection) {
    const auto format = xlsNumberFormat::fromFile(u"[Color10]0;[Red]0;0");
    xlsFormattedText out;
    for (auto [value, colour] :
         {std::pair<int, std::optional<ColorValue>>{1, 17}, {-1, 0x020000FF}, {0, std::nullopt}}) {
        // The same output serves all three values, so the last one, without a colour, also proves
        // that the red before it was cleared.
        format.formatValue(value, out);
        EXPECT_EQ(out.colour, colour);
    }
}

TEST(NumberFormat, RefusesBadCodes) {
    for (const char* code : {"0\"open", "[Red][Blue]0", "[Blue2]0", "[Color57]0", "[>1][<2]0", "0E5", "# ?/",
                             "0*a*b", "0\\", "@;0", "0;0;0;0", "0;0;0;@;0", "d%", "@0", "[Red", "h[mm]"}) {
        EXPECT_FALSE(xlsNumberFormat::parse(Wide(code))) << code;
        // A code that cannot be parsed must still be written exactly as it was read, or saving a
        // file would alter it.
        EXPECT_EQ(xlsNumberFormat::fromFile(Wide(code)).writeCode(), Wide(code));
    }
}

TEST(NumberFormat, WritesCodesThatReadBackAlike) {
    std::vector<std::u16string> codes = {u"#,#",
                                         u"0.0,,%",
                                         u"# ?\?/16",
                                         u"[Color3][<=1.5]0;[h]:mm:ss.00",
                                         u"[$-411]gggee mm",
                                         u"0\\d\\,\"x\"*-_)",
                                         u"[$€-2] 0.00E-0"};
    for (int id = 0; id < xlsLocale::builtinFormatCount; ++id)
        codes.emplace_back(xlsLocale::builtinFormatText(id));
    for (const std::u16string& code : codes) {
        const std::optional<xlsNumberFormat> format = xlsNumberFormat::parse(code);
        ASSERT_TRUE(format) << Utf16ToUtf8(code);
        // Compares the parsed formats and not the texts, because one format can be spelled in
        // several ways. If the written code fails to parse, the empty optional differs from format
        // and the check fails.
        EXPECT_TRUE(xlsNumberFormat::parse(format->writeCode()) == format)
            << Utf16ToUtf8(format->writeCode());
    }
    EXPECT_EQ(xlsNumberFormat::fromFile(u"mmmm dd\\, yyyy").writeCode(CodeTextMode::display),
              u"mmmm dd, yyyy");
    EXPECT_EQ(xlsNumberFormat::parse(u"yy-mm", CodeTextMode::localised)->sourceText(), u"yy/mm");
}

TEST(NumberFormat, GeneralNumbersShrinkToFit) {
    xlsFormattedText out;
    xlsNumberFormat::fromFile(u"General\" m\"_)").formatValue(-12345678.96, out);
    std::vector<std::string> steps;
    while (out.fitGeneral()) steps.push_back(Utf16ToUtf8(out.withBlanks()));
    // The decimals go first, and .96 rounds the last digit up to 9; then come shorter and shorter
    // exponents. The blank at the end is the spacer of _).
    EXPECT_EQ(steps, (std::vector<std::string>{"-12345679 m ", "-1.2E+07 m ", "-1E+07 m "}));
}

TEST(NumberFormat, RoundsToWhatIsShown) {
    EXPECT_EQ(xlsNumberFormat::fromFile(u"0.0%").roundToDisplayed(0.12345), 0.123);
    // The comma scales by a thousand: 1500 is 1.5, shows as 2, and so becomes 2000. Likewise
    // 0.12345 is 12.345%, shows as 12.3% and becomes 0.123.
    EXPECT_EQ(xlsNumberFormat::fromFile(u"0,;0").roundToDisplayed(1500), 2000);
    EXPECT_EQ(xlsNumberFormat::fromFile(u"0.0E+0").roundToDisplayed(-1251), -1300);
    EXPECT_EQ(xlsNumberFormat::fromFile(u"h:mm").roundToDisplayed(0.12345), 0.12345);
}

}  // namespace
}  // namespace kx::sheet

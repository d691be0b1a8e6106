/*
 * Checks the way from a dialog's choices to a number format code and back. buildFormatCode turns a
 * SheetFormatEvent into a code, xlsNumberFormat::parse reads the code, and describeFormat recovers
 * choices from the parsed format. rebuildCurrencyFormat instead takes an existing format and
 * adapts it to new choices.
 */
#include "engine/sheet/edit/format_codes.h"

#include <gtest/gtest.h>

#include "engine/common/text/utf8.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/text/locale.h"

namespace kx::sheet {
namespace {

TEST(FormatDialog, BuildsTheUsualCodes) {
    EXPECT_EQ(buildFormatCode({.category = 1, .decimalPlaces = 2, .separator = true, .negative = 1}),
              u"#,##0.00_);(#,##0.00)");
    EXPECT_EQ(buildFormatCode({.category = 2, .decimalPlaces = 2, .currency = 2, .negative = 4}),
              u"$#,##0.00;[Red]-$#,##0.00");
    EXPECT_EQ(buildFormatCode({.category = 3, .date = 3}), u"dd-mmm-yy;@");
    EXPECT_EQ(buildFormatCode({.category = 3, .date = 9}), u"");
}

TEST(FormatDialog, AnAccountingFormatKeepsItsLayout) {
    const auto rebuilt = [](std::u16string_view code, uint16_t currency, uint16_t negative) {
        const SheetFormatEvent choices{
            .category = 2, .decimalPlaces = 1, .currency = currency, .negative = negative};
        return Utf16ToUtf8(
            rebuildCurrencyFormat(xlsNumberFormat::parse(code).value(), choices).value_or(u"none"));
    };
    constexpr std::u16string_view kAccounting = uR"(_($* #,##0.00_);_($* (#,##0.00);_($* "-"??_);_(@_))";
    // The padding "_(" becomes "_-", two decimals become one, and the negative section turns red
    // with a minus sign. The text section "_(@_)" comes through unchanged.
    EXPECT_EQ(rebuilt(kAccounting, 3, 4),
              R"x(_-[$£-809]* #,##0.0_-;[Red]-[$£-809]* #,##0.0;_-[$£-809]* "-"??_-;_(@_))x");
    EXPECT_EQ(rebuilt(kAccounting, 2, 1), R"x(_-$* #,##0.0_ ;_-($* #,##0.0);_-$* "-"??_ ;_(@_))x");
    EXPECT_EQ(rebuilt(u"$#,##0.00", 3, 3), "none");
}

TEST(FormatDialog, EachCodeThatItBuildsGivesItsChoicesBack) {
    for (int16_t category = 0; category <= 8; ++category) {
        // Half of i picks the choices, so i / 2 runs from 0 to 269 while i % 2 toggles the
        // separator. For i = 21 it is 10: of(7) is 3, of(5) is 0 and of(4) is 2.
        for (uint16_t i = 0; i < 9 * 5 * 6 * 2; ++i) {
            const auto of = [&](int count) { return static_cast<uint16_t>(i / 2 % count); };
            const xlsStringBuffer code = buildFormatCode(
                {category, of(7), i % 2 == 0, static_cast<uint16_t>(1 + of(6)), of(5), of(9), of(4), of(9)});
            const auto format = xlsNumberFormat::parse(code);
            ASSERT_TRUE(format) << category << " " << i;
            // A choice that does not affect the code cannot be recovered from it, so the codes are
            // compared.
            ASSERT_EQ(buildFormatCode(describeFormat(*format)), code) << category << " " << i;
        }
    }
}

// Where files have these by their index alone, as everywhere else.
TEST(FormatDialog, ANumberInParenthesesIsNoAmountOfMoney) {
    xlsWorkbook workbook;
    workbook.setupDefaults();
    for (const uint16_t negative : {0, 1}) {
        const SheetFormatEvent number{.category = 1, .separator = true, .negative = negative};
        const auto format = xlsNumberFormat::parse(buildFormatCode(number)).value();
        // The index must be that of a built-in format, and the category must survive the trip
        // through the table.
        const uint16_t index = workbook.addNumFormat(format);
        EXPECT_LT(index, xlsLocale::builtinFormatCount);
        EXPECT_EQ(describeFormat(workbook.getNumFormat(index)).category, number.category);
    }
}

}  // namespace
}  // namespace kx::sheet

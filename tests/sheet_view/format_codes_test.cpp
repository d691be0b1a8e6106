#include "engine/sheet/edit/format_codes.h"

#include <gtest/gtest.h>

#include "engine/sheet/number_format/number_format.h"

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

TEST(FormatDialog, EachCodeThatItBuildsGivesItsChoicesBack) {
    for (int16_t category = 0; category <= 8; ++category) {
        for (uint16_t i = 0; i < 9 * 5 * 6 * 2; ++i) {
            const auto of = [&](int count) { return static_cast<uint16_t>(i / 2 % count); };
            const xlsStringBuffer code = buildFormatCode(
                {category, of(7), i % 2 == 0, static_cast<uint16_t>(1 + of(6)), of(5), of(9), of(4), of(9)});
            const auto format = xlsNumberFormat::parse(code);
            ASSERT_TRUE(format) << category << " " << i;
            ASSERT_EQ(buildFormatCode(describeFormat(*format)), code) << category << " " << i;
        }
    }
}

}  // namespace
}  // namespace kx::sheet

/*
 * Checks the category of single UTF-16 units, chiefly of Latin-1. Beyond that range the answer is
 * the engine's own: the Hangul syllable 0xAC00 counts as an upper case letter.
 */
#include "engine/common/text/characters.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(UnicodeCategory, OfLatin1) {
    using enum UnicodeCategory;
    for (auto [unit, category] : std::initializer_list<std::pair<char16_t, UnicodeCategory>>{
             {u'\t', control},
             {u'7', decimalDigit},
             {u'_', connectorPunctuation},
             {u'!', otherPunctuation},
             {0x85, control},
             {0xA0, spaceSeparator},
             {0xB5, lowerCaseLetter},
             {0xBD, otherNumber},
             {0xD7, mathSymbol},
             {0xDE, upperCaseLetter},
             {0xFF, lowerCaseLetter},
             {0xAC00, upperCaseLetter},
         }) {
        // The unit is printed in hex, to match the table.
        EXPECT_EQ(UnicodeCategoryOfUnit(unit), category) << std::hex << static_cast<int>(unit);
    }
}

}  // namespace
}  // namespace kx

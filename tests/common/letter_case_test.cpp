#include "engine/common/text/letter_case.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

namespace kx {
namespace {

std::u16string InCapitals(std::u16string text) {
    std::ranges::transform(text, text.begin(), ToCapitalLetter);
    return text;
}

std::u16string InSmallLetters(std::u16string text) {
    std::ranges::transform(text, text.begin(), ToSmallLetter);
    return text;
}

TEST(LetterCase, OfLettersOfManyLanguages) {
    for (auto [small, capitals] : {std::pair{u"azərbaycan", u"AZƏRBAYCAN"},
                                   {u"ɓaɗe ƙwai ƴan", u"ƁAƊE ƘWAI ƳAN"},
                                   {u"eʋegbe ɖɛ ƒɔɣ", u"EƲEGBE ƉƐ ƑƆƔ"},
                                   {u"sääʹmǩiõll ǥ ǯ ʒ", u"SÄÄʹMǨIÕLL Ǥ Ǯ Ʒ"},
                                   {u"ӄӈӌ ӂ кӏа", u"ӃӇӋ Ӂ КӀА"},
                                   {u"ÿžšğ łα яђұ", u"ŸŽŠĞ ŁΑ ЯЂҰ"}}) {
        EXPECT_EQ(InCapitals(small), capitals);
        EXPECT_EQ(InSmallLetters(capitals), small);
    }
}

TEST(LetterCase, OfTheTurkishI) {
    EXPECT_EQ(InCapitals(u"ı"), u"I");
    EXPECT_EQ(InSmallLetters(u"İ"), u"i");
}

}  // namespace
}  // namespace kx

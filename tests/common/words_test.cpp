/*
 * Checks which stretch of text FindWordAt picks for a finger at a given place. WordIn turns each
 * marked sample into text and place and cuts out the span that comes back, so a case is just a
 * pair of strings. The dictionary test switches a library off halfway and on again at its end.
 */
#include "engine/common/text/words.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/common/text/icu.h"
#include "engine/common/text/utf8.h"

namespace kx {
namespace {

// `marked` has | where the finger is.
std::string WordIn(std::string_view marked) {
    std::u16string text = Utf8ToUtf16(marked);
    // The index is taken before the mark goes, so it then names the letter that followed it: 3,
    // the d, for "Fri|day.". A mark at the end gives the length of the text. Without a mark, erase
    // would throw.
    const size_t place = text.find(u'|');
    text.erase(place, 1);
    const TextSpan word = FindWordAt(text, place);
    return Utf16ToUtf8(text.substr(word.from, word.to - word.from));
}

TEST(Words, LeaveOutTheSignsAroundThem) {
    const std::pair<const char*, const char*> cases[] = {
        {"Fri|day.", "Friday"},
        {"Friday.|", "Friday"},
        {"|\"stop\"", "stop"},
        {"“Ja!”|,", "Ja"},
        {"(see|)", "see"},
        {"¿Qu|é?", "Qué"},
        {"house—|garden", "garden"},
        {"one|,two", "one"},
        {"don’|t.", "don’t"},
        {"well-kn|own,", "well-known"},
        {"<anna.b|erg@example.org>", "anna.berg@example.org"},
        {"https://example.org/a|?b=1.", "https://example.org/a?b=1"},
        {"12,345.|50", "12,345.50"},
        {"($12.|50)", "$12.50"},
        {"-5|%,", "-5%"},
        {"Dr.\u00A0Sm|ith", "Smith"},
        {"10\u00A00|00\u00A0km", "10\u00A0000"},
        {"|...", "..."},
        {"|", ""},
    };
    for (const auto& [marked, word] : cases) EXPECT_EQ(WordIn(marked), word) << marked;
}

TEST(Words, OfScriptsWithoutSpacesAreThoseOfADictionary) {
    EXPECT_EQ(WordIn("我们|今天去北京。"), "今天");
    EXPECT_EQ(WordIn("（東京|へ）行きました"), "へ");
    EXPECT_EQ(WordIn("これは本で|す。またね"), "です");
    EXPECT_EQ(WordIn("วันนี้อา|กาศดีมาก"), "อากาศ");

    // From here to loadUCNVlib the words have to be found with the library unloaded.
    unloadUCNVlib();
    EXPECT_EQ(WordIn("今天天|气很好我们去公园"), "天气");
    EXPECT_EQ(WordIn("今天天气|很好我们去公园"), "很");
    EXPECT_EQ(WordIn("今天天气很好我们去公|园"), "公园");
    EXPECT_EQ(WordIn("図書|館へ行きました"), "図書館");
    loadUCNVlib();
}

}  // namespace
}  // namespace kx

#include "engine/common/text/text_match.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

// Each letter as the index of its origin: a digit or small letter where it is kept, else a capital.
std::string Shown(const std::vector<MatchedItem>& origins) {
    std::string text;
    for (const auto& [index, isKept] : origins)
        text += isKept ? "0123456789abcdef"[index] : static_cast<char>('A' + index);
    return text;
}

TEST(TextMatch, NewTextIsLikeWhatItReplacesOrFollows) {
    const struct {
        std::u32string_view before, after;
        const char* origins;
    } cases[] = {
        {U"ab cd\n", U"abx cd\n", "01B2345"},
        {U"ab cd\n", U"xab cdy\n", "A01234E5"},
        {U"ab cd ef\n", U"ab xy ef\n", "012DD5678"},
        {U"ab\nNe\n", U"ab\nNx\nNe\n", "012CCC345"},  // the new paragraph is not the next one's start
        {U"ab cd\n", U"ab\ncd\n", "01C345"},
        {U"ab\ncd\nef\n", U"ab\nef\n", "012678"},
        {U"\n", U"a\nb\n", "AAA0"},
    };
    for (const auto& [before, after, origins] : cases) EXPECT_EQ(Shown(MatchText(before, after)), origins);
}

}  // namespace
}  // namespace kx

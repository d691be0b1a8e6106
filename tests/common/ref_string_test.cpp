#include "engine/common/text/ref_string.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

namespace kx {
namespace {

// Strings that share their text in random ways must behave like as many separate std::u16string.
TEST(RefString, SharedCopiesAreIndependent) {
    std::mt19937 random(7);
    auto below = [&](int n) { return static_cast<int>(random() % n); };
    struct Pair {
        RefString text;
        std::u16string model;
    };
    std::vector<Pair> pairs(6);
    for (int step = 0; step < 100000; ++step) {
        Pair& a = pairs[below(6)];
        const Pair b = pairs[below(6)];
        int length = static_cast<int>(a.model.size());
        int at = below(length + 1), count = below(8);
        char16_t unit = static_cast<char16_t>(u'a' + below(3));
        switch (below(10)) {
            case 0:
                a = b;
                break;
            case 1:
                a.text.appendChar(unit);
                a.model += unit;
                break;
            case 2:
                if (length + b.model.size() > 200) break;
                a.text += b.text;
                a.model += b.model;
                break;
            case 3:
                if (length + b.model.size() > 200) break;
                a.text.insertString(at, b.text);
                a.model.insert(at, b.model);
                break;
            case 4:
                a.text.remove(at, count);
                a.model.erase(at, count);
                break;
            case 5:
                a.text.replaceUnits(at, count, b.text.units(), std::min(b.text.length(), 9));
                a.model.replace(at, count, b.model.substr(0, 9));
                break;
            case 6:
                a.text.setLength(at);
                a.model.resize(at);
                break;
            case 7:
                if (length > 0) a.text.data()[at % length] = a.model[at % length] = unit;
                break;
            case 8:
                a.text = b.text.mid(at, count);
                a.model = at < static_cast<int>(b.model.size()) ? b.model.substr(at, count) : u"";
                break;
            case 9: {
                std::string narrow(a.model.begin(), a.model.end());
                ASSERT_EQ(a.text.toCString(), narrow.c_str() + std::string());
                ASSERT_EQ(a.text.find(b.text), static_cast<int>(a.model.find(b.model)));
                ASSERT_EQ(a.text.findLastChar(unit), static_cast<int>(a.model.rfind(unit)));
                break;
            }
        }
        for (const Pair& pair : pairs) ASSERT_EQ(pair.text, pair.model) << "step " << step;
    }
}

TEST(RefString, ChangesWithItsOwnUnits) {
    RefString text("abcdef");
    text.insert(2, text.units() + 1, 3);
    EXPECT_EQ(text, "abbcdcdef");
    text.insertString(12, text);
    EXPECT_EQ(text, "abbcdcdef   abbcdcdef");
    text.replace(0, 12, text);
    EXPECT_EQ(text, "abbcdcdef   abbcdcdefabbcdcdef");
}

TEST(RefString, Searches) {
    struct Case {
        const char* what;
        int found, expected;
    };
    RefString sentence("the cat.");
    for (auto [what, found, expected] : std::initializer_list<Case>{
             {"empty needle", RefString("abcdef").find("", 3), 3},
             {"start beyond the end", RefString("abcdef").find("x", 7), -1},
             {"last from the end", RefString("abab").findLast("ab", -1), 2},
             {"last at or before", RefString("abab").findLast("ab", 1), 0},
             {"needle longer than the rest", RefString("abab").find("bab", 2), -1},
             {"any case", RefString("xxAbC").find("aBc", 0, false), 2},
             {"last in any case", RefString("ABab").findLast("AB", -2, false), 2},
             {"no case beyond ASCII", RefString(u"\u00C9").find(RefString(u"\u00E9"), 0, false), -1},
             {"a character from the end", RefString("a/b/c").findLastChar(u'/', -3), 1},
             {"overlapping", RefString("aaaa").countString("aa"), 3},
             {"none in an empty text", RefString().countString(""), 0},
             {"a word before a full stop", sentence.findWord("cat"), 4},
             {"a word in quotation marks", RefString(u"\u201Ccat\u201D").findWord("cat"), 1},
             {"no word", RefString("concat").findWord("cat"), -1},
             {"only the first match counts", RefString("cats cat").findWord("cat"), -1},
             {"the last match", RefString("cats cat").findLastWord("cat"), 5},
         }) {
        EXPECT_EQ(found, expected) << what;
    }
}

TEST(RefString, OrdersEmptyTextLast) {
    std::vector<RefString> texts{RefString(), "b", "ab", "", "a", RefString(u"\uAC00")};
    std::stable_sort(texts.begin(), texts.end());
    EXPECT_THAT(texts, testing::ElementsAre("a", "ab", "b", u"\uAC00", "", ""));
    EXPECT_EQ(RefString("Abc").compareNoCase("aBC"), 0);
    EXPECT_LT(RefString("Abc").compareNoCase("aBd"), 0);
}

TEST(RefString, Formats) {
    RefString padded("ab");
    padded.insertString(5, "x");
    RefString narrow(u"a\uAC00b");
    for (auto [made, expected] : std::initializer_list<std::pair<RefString, const char*>>{
             {RefString::number(-255, 16), "-ff"},
             {RefString::number(INT32_MIN), "-2147483648"},
             {RefString::numberDouble(1.5, 'f', 2), "1.50"},
             {RefString::numberDouble(0.1, 'g', -1), "0.1"},
             {RefString::numberDouble(1e300, 'g'), "1e+300"},
             {RefString::numberDouble(1.5, 'E', 1), "1.5E+00"},
             {RefString("%1 of %0").arg("x"), "%1 of x"},
             {RefString("page").arg("x"), "page x"},
             {RefString("[%1]").arg("x", 3), "[  x]"},
             {RefString("[%1]").argNumber(7, -3), "[7  ]"},
             {padded, "ab   x"},
             {RefString("\t a b \xA0").trimmed(), "a b"},
             {RefString("   ").trimmed(), ""},
             {RefString("a\xE9").toUpper(), "A\xE9"},
             {RefString("abc").right(2), "bc"},
             {RefString("abc").left(9), "abc"},
             {RefString("abc", 2), "ab"},
             {narrow.toCString(), "a"},
         }) {
        EXPECT_EQ(made, expected);
    }
    EXPECT_EQ(RefString::numberDouble(1, 'f', 150), RefString::numberDouble(1, 'f', 99));
}

}  // namespace
}  // namespace kx

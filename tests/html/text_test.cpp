/*
 * Runs GoogleTest cases over string, code page, CSS border, link, path and date helpers. Simple
 * inputs sit in tables of input and expected result, walked by one loop whose failure message
 * often names the row. The ANSI string class is also driven by random operations beside a plain
 * string that serves as its model. The tests share no objects, so they can run in any order; one
 * of them writes a temporary file and removes it again.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <random>

#include "engine/common/stream/local_path.h"
#include "engine/common/text/code_page.h"
#include "engine/common/text/wide_text.h"
#include "engine/html/css/border_box.h"
#include "engine/html/text/ansi_string.h"
#include "engine/html/text/charset_names.h"
#include "engine/html/text/code_pages.h"
#include "engine/html/text/media_type.h"
#include "engine/xwp/text/date_field.h"
#include "engine/xwp/text/link_recognition.h"

namespace kx {

using namespace std::string_view_literals;

namespace {

// Four strings and four std::string models take the same random operation at each step and must
// then agree. The fixed seed repeats the same sequence on every run, so a reported step number can
// be reached again.
TEST(CAnsiString, BehavesAsAStdString) {
    std::mt19937 random(5);
    auto below = [&](int n) { return static_cast<int>(random() % n); };
    std::vector<CAnsiString> texts(4);
    std::vector<std::string> models(4);
    for (int step = 0; step < 50000; ++step) {
        // Both indexes can be equal, so assigning, appending and searching a string with itself
        // are covered too.
        int i = below(4), j = below(4);
        CAnsiString& text = texts[i];
        std::string& model = models[i];
        // The position runs from 0 to the size inclusive, which keeps insert and erase on the
        // model from throwing.
        int size = static_cast<int>(model.size()), at = below(size + 1), count = below(6);
        char c = static_cast<char>('a' + below(3));
        switch (below(9)) {
            case 0:
                text = texts[j], model = models[j];
                break;
            case 1:
                text += c, model += c;
                break;
            case 2:
                // Appending a string to itself doubles it, so long strings skip this step; the
                // comparison after the switch still runs.
                if (size > 200) break;
                text += texts[j], model += std::string(models[j]);
                break;
            case 3:
                text.insertChar(at, c), model.insert(at, 1, c);
                break;
            case 4:
                text.remove(at, count), model.erase(at, count);
                break;
            case 5:
                // The position was drawn for string i but is applied to string j, which may be
                // shorter. There std::string::substr would throw, so the model supplies the empty
                // result expected of the class.
                text = texts[j].substring(at, count),
                model = at > static_cast<int>(models[j].size()) ? "" : models[j].substr(at, count);
                break;
            case 6:
                text = text.prefix(count) + texts[j].suffix(count);
                // The prefix count is clipped by substr itself, but the suffix start needs the
                // minimum: size minus a larger count would wrap around as unsigned.
                model = model.substr(0, count) +
                        models[j].substr(models[j].size() - std::min<size_t>(count, models[j].size()));
                break;
            case 7: {
                // The braces build a two-character string, c followed by 'a', not a repeat count.
                std::string pattern{c, 'a'};
                int replaced = 0;
                // Stepping k past the inserted "b" keeps new text from being matched again: "baa"
                // with pattern "ba" becomes "ba" after one replacement, not "b" after two.
                for (size_t k = 0; (k = model.find(pattern, k)) != model.npos; ++k, ++replaced)
                    model.replace(k, 2, "b");
                ASSERT_EQ(text.replace(pattern, "b"), replaced);
                break;
            }
            case 8:
                // The cast turns npos into -1, the class's own answer for not found.
                ASSERT_EQ(text.find(texts[j], at), static_cast<int>(model.find(models[j], at)));
                ASSERT_EQ(text.reverseFindChar(c), static_cast<int>(model.rfind(c)));
                break;
        }
        ASSERT_EQ(text.str(), model) << "step " << step;
    }
}

TEST(CAnsiString, ForgivesPositionsOutside) {
    CAnsiString text("abc");
    EXPECT_EQ(text.substring(7, 1), "");
    // A negative start is moved to 0 without shortening the count, hence two characters.
    EXPECT_EQ(text.substring(-2, 2), "ab");
    EXPECT_EQ(text.prefix(-1), "");
    EXPECT_EQ(text.suffix(10), "abc");
    EXPECT_EQ(text.find("", 3), 3);
    EXPECT_EQ(text.find("c", 4), -1);
    // Inserting past the end appends, giving "abcd"; the oversized removal then cuts back to
    // "abc", and setting a character outside changes nothing.
    text.insertChar(99, 'd');
    text.remove(3, 99);
    text.setAt(99, 'x');
    // Reading outside yields a zero character, and appending it makes the string four bytes long,
    // so the expected value needs an explicit length.
    EXPECT_EQ(text + text[99], std::string("abc\0", 4));

    text = "\t ab \r\n";
    text.trimEnd();
    text.trimStart();
    EXPECT_EQ(text, "ab");
    text = "xyxabcx";
    // The argument is a set of characters, not a prefix: x, y and x go, and the x at the end
    // stays.
    text.trimStart("xy");
    EXPECT_EQ(text, "abcx");
    text = "aaaa";
    EXPECT_EQ(text.replace("aa", "b"), 2);
    EXPECT_EQ(text, "bb");
}

TEST(WideText, Compares) {
    EXPECT_EQ(WStrCmp(u"ab", u"abc"), -1);
    EXPECT_EQ(WStrCaseCmp(u"ABC", u"abc"), 0);
    EXPECT_EQ(WStrCaseCmpA(u"Wingdings", "WINGDINGS"), 0);
    EXPECT_NE(WStrCaseCmpA(u"\u00E9", "\xE9"), 0) << "a byte above 127 is no character";
    EXPECT_EQ(WStrNCmpA(u"http://x", "http", 4), 0);
    // The wide text ends before four characters are compared, and the shorter one sorts first.
    EXPECT_EQ(WStrNCmpA(u"ht", "http", 4), -1);
    EXPECT_LT(StrCaseCmp("Table", "TD"), 0);
}

TEST(WideText, ChangesAndTakesApart) {
    std::u16string text = u"a&LT;b&lt;";
    // The last argument set to false makes the search ignore case, so "&LT;" is replaced as well.
    WStrReplaceAll(text, u"&lt;", u"<", false);
    EXPECT_EQ(text, u"a<b<");
    WStrReplaceAll(text, u"<", u"&lt;");
    EXPECT_EQ(text, u"a&lt;b&lt;");
    EXPECT_EQ(WStrTrimRight(WStrTrimLeft(u"\r\n a b\t")), u"a b");
    EXPECT_EQ(WStrTrimLeft(u" "), u"");
    EXPECT_EQ(GetDelimitedField("10,20,30", 1, ','), "20");
    EXPECT_EQ(GetDelimitedField("10,20,30", 2, ','), "30");
    // Fields count from 0, and one past the last is reported as absent, not as empty text.
    EXPECT_EQ(GetDelimitedField("10,20,30", 3, ','), std::nullopt);
    EXPECT_EQ(CountRunOfCode(u"yyyyMM", 4), 2);
    EXPECT_EQ(CountRunOfCode(u"yyyyMM", 9), 1);

    char16_t field[4];
    // The array holds three units and a terminator. Only the first half of the surrogate pair
    // would fit, so the whole pair is dropped.
    EXPECT_EQ(WStrCopyN(field, u"ab\U0001F600"), 2) << "no half character";
    EXPECT_EQ(std::u16string(field), u"ab");
    // Units are written low byte first and followed by a two-byte zero terminator.
    EXPECT_THAT(WStrToLEBytes(u"a\uAC00"), testing::ElementsAre('a', 0, 0, 0xAC, 0, 0));
}

TEST(WideText, KeepsDoubleByteCodes) {
    // The literal is split because a hex escape takes in every hex digit after it, and "A" is one.
    const std::string bytes =
        "\xB0\xA1"
        "A\r\n\r\xC7";
    std::u16string codes = PackDbcsString(bytes);
    // A lead and trail byte share one unit, CR LF shrinks to LF, a lone CR stays, and the final
    // lead byte without a partner is kept as it is.
    EXPECT_EQ(codes, u"\uB0A1A\n\r\u00C7");
    // Unpacking widens LF to CR LF again and puts a space for the unpaired lead byte; the
    // RefString conversion below does neither.
    EXPECT_EQ(UnpackDbcsString(codes),
              "\xB0\xA1"
              "A\r\n\r ");
    EXPECT_EQ(RefStringToDbcsBytes(RefString(codes)),
              "\xB0\xA1"
              "A\n\r\xC7");
    std::string lower =
        "A\xB0"
        "AA";
    StrLowerDbcs(lower);
    // The middle "A" is the trail byte of a double-byte character, so lowering it would change
    // that character.
    EXPECT_EQ(lower,
              "a\xB0"
              "Aa");
}

TEST(CodePages, TextSurvivesTheHtmlCode) {
    const std::u16string text = u"\u00E9\u0E44\u0E17\u0E22 \uD55C\uAE00 \U0001F600";
    EXPECT_EQ(Utf8ToUtf16(CAnsiString::fromWide(text).str()), text);
    EXPECT_EQ(MultiByteToWideCp(0, WideToMultiByteCp(0, text)), text);
    // Bytes 0x80 to 0x9F are read here as Windows-1252 punctuation, not as control codes.
    EXPECT_EQ(MultiByteToWideCp(28591, "\x93q\x94 \x80"), u"\u201Cq\u201D \u20AC");
    // A character the code page lacks becomes a decimal reference: U+0E44 is 3652.
    EXPECT_EQ(WideToMultiByteWithCharRefs(949, u"\uAC00\u0E44"), "\xB0\xA1&#3652;");
}

TEST(CodePages, ReadsATextFileByItsMark) {
    std::string path = testing::TempDir() + "text_test_" + std::to_string(getpid()) + ".css";
    // The same two characters come with a little-endian, a big-endian, a UTF-8 and no byte order
    // mark. The sv suffix keeps the zero bytes, which would otherwise end the text.
    for (std::string_view content : {"\xFF\xFE\xE9\0a\0"sv, "\xFE\xFF\0\xE9\0a"sv,
                                     "\xEF\xBB\xBF\xC3\xA9"
                                     "a"sv,
                                     "\xC3\xA9"
                                     "a"sv}) {
        // The unnamed stream is destroyed at the end of this statement, so the file is flushed and
        // closed before it is read.
        std::ofstream(path, std::ios::binary) << content;
        EXPECT_EQ(ReadTextFileDecoded(path),
                  "\xC3\xA9"
                  "a");
    }
    std::remove(path.c_str());
    // A file that does not exist reads as empty text.
    EXPECT_TRUE(ReadTextFileDecoded(path).isEmpty());
}

TEST(CharsetNames, GiveTheCodePage) {
    for (auto [name, codePage] : std::initializer_list<std::pair<const char*, int>>{
             {"UTF-8", 65001},
             {"KS_C_5601-1987", 949},
             {"euc-kr", 51949},
             {"437", 437},
             {"x-x-big5", 950},
             {"latin1", 28591},
             {"iso_8859-1:1987", 28591},
             {"iso_8859-8-i", 1255},
             {"shift_jis", 932},
             {"Windows-1252", 1252},
             {"_iso-2022-jp$sio", 50222},
             {"x-unicode-2-0-utf-8", 65001},
             {"utf", 0},
             {"", 0},
             {"csbig5 x-x-big5", 0},
         }) {
        // Unknown names give 0. The last row contains a name that is known by itself, so a name
        // must match as a whole.
        EXPECT_EQ(CodePageFromCharsetName(name), codePage) << name;
    }
    EXPECT_EQ(DecodeUtf16BE({"\0A\xAC\0", 4}), "A\xEA\xB0\x80");
}

// The four sides as "style:width:colour", from the top clockwise.
std::string BordersOf(std::initializer_list<std::pair<const char*, const char*>> declarations) {
    // Declarations go into one box in the order given, so a later one overrides an earlier one.
    html::CssBorderBox box;
    for (const auto& [property, value] : declarations) box.read(property, value);
    std::string text;
    for (const html::CssBorder& side : box.sides) {
        // An unset value prints as nothing, which makes an untouched side "::".
        const auto part = [](auto value) { return value ? std::to_string(int64_t(*value)) : std::string(); };
        text += part(side.style) + ':' + part(side.width) + ':' + part(side.color) + ' ';
    }
    return text;
}

TEST(Css, BordersAreReadBySidesAndWords) {
    // Red sits in the low byte, so red is 255 and blue is 0xFF0000, or 16711680. Two words go to
    // top and bottom, then right and left.
    EXPECT_EQ(BordersOf({{"border-color", "red blue"}}), "::255 ::16711680 ::255 ::16711680 ");
    // Blue after the unknown word has no effect, leaving red as the single value for four sides.
    EXPECT_EQ(BordersOf({{"border-color", "red foo blue"}}), "::255 ::255 ::255 ::255 ");
    // A pixel is 15 units and a point 20, so 2px is 30 and 3pt is 60; the missing left width
    // copies the right one.
    EXPECT_EQ(BordersOf({{"border-width", "thin 2px 3pt"}}), ":15: :30: :60: :30: ");
    EXPECT_EQ(BordersOf({{"border-left", "dotted 3"}}), ":: :: :: 3:45: ");
    // Style none clears only the style to 0; the top side keeps its width and colour.
    EXPECT_EQ(BordersOf({{"border", "red 1px solid"}, {"border-top", "none"}}),
              "0:15:255 1:15:255 1:15:255 1:15:255 ");
    for (const char* const color : {"transparent", "rgba(0,0,0,0)", "#0000"}) {
        html::CssBorderBox box;
        box.read("border", std::string("1px solid ") + color);
        EXPECT_FALSE(box.firstVisible()) << color;
        // Only the colour is set again; the style and width from the shorthand still stand, so the
        // left side alone becomes visible.
        box.read("border-left-color", "red");
        EXPECT_EQ(box.firstVisible(), &box.sides[html::kLeft]) << color;
    }
    // A percentage is not accepted as a width and leaves it unset.
    EXPECT_EQ(BordersOf({{"border-width", "50%"}, {"border-style", "dashed"}}), "2:: 2:: 2:: 2:: ");
}

TEST(Links, AreRecognised) {
    struct Case {
        bool (*test)(std::u16string_view);
        std::u16string_view word;
        bool expected;
    };
    // These are 256 and 257 characters long, one on each side of the length limit. The table holds
    // views of them, so they must outlive the loop.
    std::u16string longWord = u"www." + std::u16string(252, u'a'), tooLongWord = longWord + u"a";
    for (auto [test, word, expected] : std::initializer_list<Case>{
             {IsUrlText, u"www.a.com", false},
             {IsUrlText, u"www.ab.com", true},
             {IsUrlText, u"https://a.b", true},
             {IsUrlText, u"http://a@b.com", false},
             {IsUrlText, u"HTTP://a.com", false},
             {IsUrlText, u"ftp://a.com", false},
             {IsUrlText, longWord, true},
             {IsUrlText, tooLongWord, false},
             {IsEmailText, u"a@b.cd", true},
             {IsEmailText, u"a@b.cd.", false},
             {IsEmailText, u"a_%.b@c.de", true},
             {IsEmailText, u"a@b_c.de", false},
             {IsEmailText, u"@ab.cde", false},
             {IsEmailText, u"a@b@c.de", false},
             {IsPhoneNumberText, u"2012-10-31", false},
             {IsPhoneNumberText, u"12-34-5678", false},
             {IsPhoneNumberText, u"12-345-678", true},
             {IsPhoneNumberText, u"010-1234-5678", true},
             {IsPhoneNumberText, u"(02)1234", true},
             {IsPhoneNumberText, u"02)1234-", false},
             {IsPhoneNumberText, u"1+234", false},
             {IsPhoneNumberText, u"", false},
         }) {
        EXPECT_EQ(test(word), expected) << Utf16ToUtf8(word);
    }
    EXPECT_EQ(MimeTypeForFileName("a.b.JPG"), "image/jpeg");
    EXPECT_EQ(MimeTypeForFileName("README"), "");
    EXPECT_EQ(MimeTypeForFileName("a."), "");
}

TEST(LocalPath, Resolves) {
    const std::string_view page = "/sdcard/100%20/page.htm";
    // Escapes are decoded in the reference but not in the page path, whose "%20" stays. An
    // incomplete escape is literal text, while an encoded zero, a web address or climbing above
    // the root gives an empty path.
    for (auto [reference, path] : std::initializer_list<std::pair<std::string_view, const char*>>{
             {" img/a.png\n", "/sdcard/100%20/img/a.png"},
             {"img\\.\\a.png", "/sdcard/100%20/img/a.png"},
             {"../b/c.png", "/sdcard/b/c.png"},
             {"../../../c.png", ""},
             {"/x.png", "/x.png"},
             {"%EA%B0%80%20b.png", "/sdcard/100%20/\xEA\xB0\x80 b.png"},
             {"50%.png", "/sdcard/100%20/50%.png"},
             {"a%00b", ""},
             {"HTTPS://a/b.png", ""},
             {"C:\\a\\b.png", "C:\\a\\b.png"},
         }) {
        EXPECT_EQ(ResolveLocalPath(reference, page), path) << reference;
    }
    EXPECT_EQ(ResolveLocalPath("a.png", "page.htm"), "a.png");
    // A reference that starts with the given root prefix is returned unchanged.
    EXPECT_EQ(ResolveLocalPath("root:/a.png", page, "root:"), "root:/a.png");
}

TEST(LocalPath, Joins) {
    struct Case {
        const char *base, *relative, *joined;
    };
    // Only the first ".." removes a folder from the base; a second one stays in the result, as in
    // "d/e/../a.htm". A leading slash does not escape the base.
    for (auto [base, relative, joined] : std::initializer_list<Case>{
             {"dir/", "./a.htm", "dir/a.htm"},
             {"dir/", "./.hidden", "dir/.hidden"},
             {"dir/sub", "../a.htm", "dir/a.htm"},
             {"dir/sub//", "../a.htm", "dir/a.htm"},
             {"dir\\sub", "..\\a.htm", "dir\\a.htm"},
             {"d/e/f", "../../a.htm", "d/e/../a.htm"},
             {"dir/", "/a.htm", "dir/a.htm"},
             {"", "../a.htm", "../a.htm"},
         }) {
        EXPECT_EQ(JoinRelativePath(base, relative), joined);
    }
}

// Months count from 0 and weekdays from Sunday as 0, so month 2 with weekday 1 prints as a Monday
// in March.
TEST(DateField, Formats) {
    const DateTime morning{2012, 2, 5, 1, 11, 7, 9}, night{2012, 11, 30, 0, 23, 7, 0},
        midnight{2012, 2, 5, 1, 0, 30, 0};
    struct Case {
        const DateTime& date;
        DateLanguage language;
        int pattern;
        std::u16string_view text;
    };
    using enum DateLanguage;
    // A pattern number selects a layout within its language: 2 differs between Korean and English.
    // The English times leave minutes unpadded ("11:7") and show midnight as hour 0, not 12.
    for (auto [date, language, pattern, text] : std::initializer_list<Case>{
             {morning, korean, 1, u"2012년 3월 5일 월요일"},
             {morning, korean, 2, u"2012년 3월 5일 (월)"},
             {morning, korean, 7, u"120305"},
             {morning, korean, 40, u"11시 07분 09초"},
             {morning, english, 2, u"Monday, March 5, 2012 AD"},
             {morning, english, 6, u"5-Mar-12"},
             {morning, english, 12, u"3/5/2012 11:7 AM"},
             {night, english, 14, u"11:7 PM"},
             {night, english, 1, u"Sunday, December 30, 2012"},
             {night, korean, 13, u"23시 07분"},
             {midnight, english, 14, u"0:30 AM"},
             {night, koreanWithHanja, 9, u"2012年 12月 30日 午後 11時 7分"},
         }) {
        EXPECT_EQ(FormatDate(date, pattern, language), text) << Utf16ToUtf8(text);
    }
}

}  // namespace
}  // namespace kx

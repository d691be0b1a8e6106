/*
 * Tests the conversion of text between UTF-16 and code pages, UTF-8 and Base64. The code pages are
 * measured against iconv, used as a second opinion in both directions. The guessing of an unnamed
 * code page also depends on a locale that belongs to the whole process, so CheckGuesses sets it
 * step by step inside a child process and reports back through the exit code.
 */
#include "engine/common/text/code_page.h"

#include <gtest/gtest.h>
#include <iconv.h>

#include <array>
#include <random>

#include "engine/common/platform.h"
#include "engine/common/stream/base64.h"

namespace kx {
namespace {

// Returns an empty string if the text cannot be converted, and a message in place of the text if a
// name is unknown, so that the comparison fails with the reason in view.
std::string Iconv(const char* to, const char* from, std::string text) {
    iconv_t converter = iconv_open(to, from);
    if (converter == iconv_t(-1)) return "iconv does not know " + std::string(to) + " or " + from;
    // Room for eight bytes per byte of input, and a little more for escape sequences around short
    // texts.
    std::string result(text.size() * 8 + 16, '\0');
    char *in = text.data(), *out = result.data();
    size_t left = text.size(), room = result.size();
    // The second call, without input, writes what is still due at the end, such as the escape
    // sequence with which ISO-2022 returns to ASCII.
    bool isDone = iconv(converter, &in, &left, &out, &room) != size_t(-1) &&
                  iconv(converter, nullptr, nullptr, &out, &room) != size_t(-1);
    iconv_close(converter);
    result.resize(isDone ? out - result.data() : 0);
    return result;
}

TEST(CodePage, AgreesWithIconvInBothDirections) {
    struct Case {
        int codePage;
        const char* iconvName;
        std::u16string_view text;
    };
    for (auto [codePage, iconvName, text] : std::initializer_list<Case>{
             {437, "CP437", u"caf\u00E9 \u00DF"},
             {850, "CP850", u"caf\u00E9 \u00D8"},
             {852, "CP852", u"\u017Elu\u0165"},
             {863, "CP863", u"d\u00E9j\u00E0"},
             {865, "CP865", u"sm\u00F8r"},
             {866, "CP866", u"\u041C\u0438\u0440"},
             {874, "CP874", u"\u201C\u0E44\u0E17\u0E22\u201D"},
             {932, "CP932", u"\u65E5\u672C\u8A9E \u30A2\uFF71"},
             {936, "CP936", u"\u4E2D\u6587a"},
             {949, "UHC", u"\uD55C\uAE00 \uB620\uBC29"},
             {950, "BIG5", u"\u4E2D\u6587a"},
             {1200, "UTF-16LE", u"a\uD55C\U0001F600"},
             {12000, "UTF-32LE", u"a\uD55C\U0001F600"},
             {12001, "UTF-32BE", u"a\uD55C\U0001F600"},
             {1201, "UTF-16BE", u"a\uD55C\U0001F600"},
             {1250, "CP1250", u"\u017Elu\u0165 \u20AC"},
             {1251, "CP1251", u"\u041C\u0438\u0440 \u0451\u0406\u2116\u0490\u201E\u0459\u044F\u0457"},
             {1252, "CP1252", u"\u201Ccaf\u00E9\u201D \u20AC\u0178\u017E\u0152\u0192"},
             {1253, "CP1253", u"\u03B1\u03B2\u03B3"},
             {1254, "CP1254", u"\u0131\u015F\u011F"},
             {1255, "CP1255", u"\u05E9\u05DC\u05D5\u05DD"},
             {1256, "CP1256", u"\u0633\u0644\u0627\u0645"},
             {1257, "CP1257", u"\u0105\u017E"},
             {1258, "CP1258", u"\u0111\u01B0\u01A1 \u20AB"},
             {10000, "MACINTOSH", u"caf\u00E9"},
             {20127, "US-ASCII", u"plain"},
             {20420, "IBM420", u"\u0634 a"},
             {20424, "IBM424", u"\u05D0\u05D1"},
             {20866, "KOI8-R", u"\u041C\u0438\u0440"},
             {21866, "KOI8-U", u"\u0407\u0436\u0430"},
             {28591, "ISO-8859-1", u"caf\u00E9\u0085"},
             {28592, "ISO-8859-2", u"\u017Elu\u0165"},
             {28593, "ISO-8859-3", u"\u0127\u0109"},
             {28594, "ISO-8859-4", u"\u0101\u0137"},
             {28595, "ISO-8859-5", u"\u041C\u0438\u0440"},
             {28596, "ISO-8859-6", u"\u0633\u0644\u0627\u0645"},
             {28597, "ISO-8859-7", u"\u03B1\u03B2\u03B3"},
             {28598, "ISO-8859-8", u"\u05E9\u05DC\u05D5\u05DD"},
             {28599, "ISO-8859-9", u"\u0131\u015F\u011F"},
             {28605, "ISO-8859-15", u"\u20AC\u0153"},
             {38598, "ISO-8859-8", u"\u05E9\u05DC\u05D5\u05DD"},
             {50220, "ISO-2022-JP", u"a\u65E5\u672C"},
             {50225, "ISO-2022-KR", u"a\uD55C\uAE00"},
             {50229, "ISO-2022-CN", u"a\u4E2D\u6587"},
             {51932, "EUC-JP", u"\u65E5\u672C\u8A9E"},
             {51936, "EUC-CN", u"\u4E2D\u6587"},
             {51949, "EUC-KR", u"\uD55C\uAE00"},
             {54936, "GB18030", u"\u4E2D\u0E17\U0001F600\uD55C"},
             {65001, "UTF-8", u"a\u00E9\uD55C\U0001F600"},
         }) {
        std::string bytes = WideToMultiByte(codePage, text);
        EXPECT_FALSE(bytes.empty()) << codePage;
        // The bytes of the two sides are not compared with each other, since one text may have
        // several valid forms in a page with escape sequences. Instead each side has to read what
        // the other wrote.
        EXPECT_EQ(Iconv("UTF-8", iconvName, bytes), Utf16ToUtf8(text)) << codePage;
        EXPECT_EQ(MultiByteToWide(codePage, Iconv(iconvName, "UTF-8", Utf16ToUtf8(text))), text) << codePage;
    }
}

TEST(CodePage, KeepsTheTextAroundWhatItLacks) {
    const std::u16string_view text = u"a\uAC00\U0001F600b";
    for (int codePage : {1252, 1250, 932, 50220, 20127}) {
        // The emoji is a surrogate pair but one character, so it becomes one question mark, or one
        // reference with the whole code point.
        EXPECT_EQ(WideToMultiByte(codePage, text), "a??b") << codePage;
        EXPECT_EQ(WideToMultiByte(codePage, text, Unmapped::characterReference), "a&#44032;&#128512;b")
            << codePage;
    }
    // B0 opens a pair, but a space cannot close it. Just the B0 is replaced; the space stays, and
    // the pair B0 A1 after it is read normally.
    EXPECT_EQ(MultiByteToWide(949, "a\xB0\x20\xB0\xA1"), u"a\uFFFD \uAC00");
    // A number that is not known gets the name of the Korean page.
    EXPECT_STREQ(getCodePage(12345), "windows-949");
}

// Expects a process in which no locale has been set yet. Each impNativeSetLocale holds for the
// checks up to the next one, so their order matters.
void CheckGuesses() {
    constexpr int kWesternLocale = 5, kKoreanLocale = 34;
    impNativeSetLocale(kKoreanLocale);
    EXPECT_EQ(DecodeUtf8OrCodePage("abc \xB0\xA1"), u"abc \uAC00");
    EXPECT_EQ(DecodeUtf8OrCodePage("abc \xEA\xB0\x80"), u"abc \uAC00");
    // C1 B6 and C1 A4 have the shape of two-byte UTF-8, but C1 could begin nothing but an overlong
    // form, so the Korean reading wins.
    EXPECT_EQ(DecodeUtf8OrCodePage("\xC1\xB6\xC1\xA4"), u"\uC870\uC815") << "looks much like UTF-8";
    // EF BF BD is a correctly encoded U+FFFD; its presence in the text is no sign of damage.
    EXPECT_EQ(DecodeUtf8OrCodePage("\xEA\xB0\x80\xEF\xBF\xBD"), u"\uAC00\uFFFD");
    EXPECT_EQ(DecodeCodePageOrUtf8("abc \xB0\xA1"), u"abc \uAC00");
    // This function prefers the code page, but the third byte, 80, is left over there, and so the
    // bytes are taken as UTF-8.
    EXPECT_EQ(DecodeCodePageOrUtf8("\xEA\xB0\x80"), u"\uAC00");

    EXPECT_EQ(UnicodeToDbcsCode(u'\uAC00'), 0xB0A1);
    EXPECT_EQ(UnicodeToDbcsCode(u'\u0E01'), kNoSuchCharacter);
    EXPECT_EQ(DbcsCodeToUnicode(0xB0A1), u'\uAC00');
    // 20 is no possible second byte, so the code has no character.
    EXPECT_EQ(DbcsCodeToUnicode(0xB020), kNoSuchCharacter);
    EXPECT_EQ(DbcsCodeToUnicode('A'), u'A');

    // A sentence of each, as its own code page and the Korean one have it.
    constexpr std::pair<int, std::u16string_view> kSentences[] = {
        {932, u"これは日本語の文章です。ページの文字コードはどこにも書かれていません。"},
        {51932, u"これは日本語の文章です。ページの文字コードはどこにも書かれていません。"},
        {50220, u"これは日本語の文章です。"},
        {936, u"这是一个没有说明自己编码的网页，我们要看出来它是中文的。"},
        {54936, u"这是一个没有说明自己编码的网页，我们要看出来它是中文的。㐀"},
        {950, u"這是一個沒有說明自己編碼的網頁，我們要看出來它是中文的。"},
        {949, u"이 글은 자신의 문자 코드를 말하지 않는 한국어 문서입니다."},
        {1251, u"Эта страница не говорит, в какой кодировке она записана."},
        {20866, u"Эта страница не говорит, в какой кодировке она записана."},
        {866, u"Эта страница не говорит, в какой кодировке она записана."},
        {28595, u"Эта страница не говорит, в какой кодировке она записана."},
        {1253, u"Αυτή η σελίδα δεν λέει σε ποια κωδικοσελίδα είναι γραμμένη."},
        {1255, u"הדף הזה אינו אומר באיזה קידוד הוא כתוב."},
        {1256, u"هذه الصفحة لا تقول بأي ترميز كتبت."},
        {28596, u"هذه الصفحة لا تقول بأي ترميز كتبت."},
        {874, u"หน้านี้ไม่ได้บอกว่าเขียนด้วยรหัสอะไร"},
        {1252, u"Cette page ne révèle pas à ses lecteurs l’encodage où elle a été écrite."},
        {1250, u"Ta strona nie mówi, w jakim kodowaniu została zapisana, więc trzeba zgadywać."},
        {1250, u"Această pagină nu spune în ce cod a fost scrisă şi trebuie să ghicim."},
        {28592, u"Ova stranica ne kaže u kojem je kodu napisana, pa češće griješimo."},
        {1250, u"Ez az oldal nem mondja meg, milyen kódolással készült, így erről csak a betűi győznek meg."},
        {1252,
         u"Siden fortæller ikke, hvilken kode den er skrevet med, så vi må prøve os frem og gøre vores "
         u"bedste."},
        {1252, u"Þessi síða segir ekki hvaða kóðun var notuð þegar hún var skrifuð."},
        {1252, u"It doesn’t say “which code page” – at 20 °C or £5."},
        {1257,
         u"Šis puslapis nesako, kokia koduotė jam parašyti buvo naudojama, todėl ją tenka spėti iš raidžių."},
        {1257, u"Šī lapa nepasaka, kādā kodējumā tā ir rakstīta, tāpēc tas jāuzmin pēc burtiem."},
        {21866, u"Ця сторінка не каже, в якому кодуванні її записано, і ми це вгадуємо."},
    };
    // The Korean locale is still set, so the bytes alone must speak for the other pages. The same
    // Russian sentence comes in four encodings, which shows that the encoding is told apart and
    // not just the language. The sentence for 54936 ends in U+3400, which page 936 lacks.
    for (const auto& [codePage, sentence] : kSentences)
        EXPECT_EQ(DecodeUtf8OrCodePage(WideToMultiByte(codePage, sentence)), sentence) << codePage;
    EXPECT_EQ(DecodeUtf8OrCodePage("\xC7\xD1"), u"\uD55C") << "too little to tell: it is the user's";
    // Two good sequences outweigh one stray byte: the text stays UTF-8, and E9 alone is replaced.
    EXPECT_EQ(DecodeUtf8OrCodePage("caf\xC3\xA9 \xC3\xA0 \xE9"), u"caf\u00E9 \u00E0 \uFFFD");

    // In capitals the letters are where other code pages of the script have small ones.
    for (const auto& [codePage, title] :
         std::initializer_list<std::pair<int, std::u16string_view>>{{1251, u"С ДНЕМ РОЖДЕНИЯ!"},
                                                                    {1251, u"СПИСОК ПОКУПОК"},
                                                                    {866, u"ОТЧЕТ О РАБОТЕ"},
                                                                    {20866, u"Привет из Москвы"},
                                                                    {20866, u"ЗАЯВЛЕНИЕ НА ОТПУСК"},
                                                                    {1253, u"ΕΛΛΗΝΙΚΗ ΔΗΜΟΚΡΑΤΙΑ"},
                                                                    {1253, u"ΧΡΟΝΙΑ ΠΟΛΛΑ"},
                                                                    {1250, u"PŘÍLIŠ ŽLUŤOUČKÝ KŮŇ"}})
        EXPECT_EQ(DecodeUtf8OrCodePage(WideToMultiByte(codePage, title)), title) << codePage;

    // A word of a European language is clear at once, unless a word of the user's own has the same bytes.
    const auto decodes = [](int codePage, std::u16string_view word) {
        // Encodes the word and expects the guess to bring it back, under the locale that was set
        // last.
        EXPECT_EQ(DecodeUtf8OrCodePage(WideToMultiByte(codePage, word)), word) << codePage;
    };
    // Pairs of a locale and the code page that its user's own texts have.
    constexpr int kEastAsianLocales[][2] = {{28, 936}, {29, 950}, {kKoreanLocale, 949}, {44, 932}};
    for (const auto& [locale, codePage] : kEastAsianLocales) {
        impNativeSetLocale(locale);
        for (const std::u16string_view word :
             {u"Grüße", u"Köln", u"señor", u"informação", u"hôtel", u"création"})
            decodes(kCodePageWestern, word);
        // Words of one to three characters give little evidence, so here the user's own page has
        // to decide.
        for (const std::u16string_view word : {u"金", u"A型", u"一二三"}) decodes(codePage, word);
    }
    // Signs by themselves are letters elsewhere, but no words.
    for (const int locale : {kWesternLocale, kKoreanLocale, 28, 44}) {
        // In Windows-1252 the sign © is the byte A9, which is a Cyrillic letter in ISO-8859-5. A
        // reading that just counts letters would prefer the wrong page, in Western and East Asian
        // locales alike.
        impNativeSetLocale(locale);
        for (const std::u16string_view text :
             {u"Siehe § 5 BGB", u"± 2 mm", u"Recette : ¼ de litre", u"3 × 4 m²", u"Copyright © 2009",
              u"25 °C", u"© Ann, «Notes» ½", u"Nº 5, 1ª planta", u"5 ft², 3 cm³", u"¡Hola!"})
            decodes(kCodePageWestern, text);
    }
    // A note in the user's own language has few of its most frequent letters.
    const std::pair<std::array<int, 2>, std::vector<std::u16string_view>> kNotes[] = {
        {{28, 936},
         {u"购物：鸡蛋、豆腐、葱", u"电话：13800138000 张伟", u"医院挂号", u"读书笔记：红楼梦", u"葱"}},
        {{29, 950}, {u"購物：雞蛋、豆腐、蔥", u"電話：0912345678 陳小姐", u"高鐵票"}},
        {{kKoreanLocale, 949}, {u"전화번호 010-1234-5678", u"장보기: 계란, 두부, 파", u"택배 찾기"}},
        {{44, 932}, {u"買い物：卵、豆腐、ねぎ", u"議事録", u"田中 佐藤"}},
    };
    for (const auto& [device, notes] : kNotes) {
        impNativeSetLocale(device[0]);
        for (const std::u16string_view note : notes) decodes(device[1], note);
        // The last character of each first note takes two bytes, so dropping one leaves half a
        // character, as in a text cut at a fixed length. What becomes of that half is left open;
        // the rest must still be recognised.
        std::string cut = WideToMultiByte(device[1], notes.front());
        cut.pop_back();
        EXPECT_TRUE(DecodeUtf8OrCodePage(cut).starts_with(notes.front().substr(0, notes.front().size() - 1)));
    }
    impNativeSetLocale(kKoreanLocale);
    // Latin letters or Chinese characters mixed in must not draw a Korean text to another page.
    for (const std::u16string_view word : {u"A형", u"PC방", u"漢字"}) decodes(kCodePageKorean, word);

    // They are known on the phone of any other language, too.
    constexpr int kNoLocale = 0;
    // Neither locale points to an East Asian page, so these longer texts have to be recognised by
    // their characters alone.
    for (const int locale : {kNoLocale, kWesternLocale}) {
        impNativeSetLocale(locale);
        decodes(936, u"购物清单：牛奶、面包、奶酪");
        decodes(950, u"購物清單：牛奶、麵包、起司");
        decodes(949, u"장보기: 우유, 빵, 치즈, 달걀");
        decodes(kCodePageWestern, u"Il tavolo è qui");
    }

    impNativeSetLocale(kWesternLocale);
    // The ł is byte B3, which is a superscript three in Windows-1252. Inside a word a letter is
    // the better reading, even with a Western locale.
    decodes(1250, u"Białystok");
    EXPECT_EQ(DecodeUtf8OrCodePage("Andr\xE9"), u"Andr\u00E9");
    // In a two-byte page E9 could claim the s behind it as its second half, and the text would
    // lose a letter.
    EXPECT_EQ(DecodeDbcsToRefString("Andr\xE9s"), u"Andr\u00E9s") << "no byte is swallowed";
}

// In a process of its own: the locale that the engine starts with cannot be set again.
TEST(CodePage, GuessesTheCodePageOfATextThatNamesNone) {
    // A failed expectation in the child does not reach the parent by itself. HasFailure() becomes
    // the exit code, so 0 means that each check in the child held.
    EXPECT_EXIT((CheckGuesses(), std::exit(HasFailure())), testing::ExitedWithCode(0), "");
}

TEST(Utf8, ReplacesOnlyWhatIsDamaged) {
    // text and isUtf8 are separate questions. The second goes by the shape of the bytes: C0 80 is
    // overlong and decodes to U+FFFD, yet it has the form of UTF-8. A sequence cut off by the end
    // of the text counts as UTF-8 too, while a lead without its continuation does not.
    struct Case {
        const char* what;
        std::string_view bytes;
        std::u16string_view text;
        bool isUtf8;
    };
    for (auto [what, bytes, text, isUtf8] : std::initializer_list<Case>{
             {"each length", "a\xC3\xA9\xED\x95\x9C\xF0\x9F\x98\x80", u"a\u00E9\uD55C\U0001F600", true},
             {"cut short", "a\xED\x95", u"a\uFFFD", true},
             {"no lead", "a\x80z", u"a\uFFFDz", false},
             {"no second byte", "\xC3z", u"\uFFFDz", false},
             {"no such lead", "\xFFz", u"\uFFFDz", false},
             {"overlong", "\xC0\x80z", u"\uFFFDz", true},
             {"half a pair", "\xED\xA0\x80z", u"\uFFFDz", true},
             {"too high", "\xF7\xBF\xBF\xBFz", u"\uFFFDz", true},
         }) {
        // A damaged sequence gives one U+FFFD however many bytes it has, and the z behind it must
        // not be swallowed.
        EXPECT_EQ(Utf8ToUtf16(bytes), text) << what;
        EXPECT_EQ(IsUtf8Text(bytes), isUtf8) << what;
    }
    // A low half with nothing before it and a high half with nothing after it: each is replaced by
    // itself, and the letter between them stays.
    const char16_t halves[] = {0xDC00, u'a', 0xD83D};
    EXPECT_EQ(Utf16ToUtf8(std::u16string_view(halves, 3)), "\xEF\xBF\xBD\x61\xEF\xBF\xBD");
}

TEST(Utf8, CutsBetweenCharacters) {
    const std::string_view text = "a\xED\x95\x9C";
    // Three bytes would end inside the Hangul syllable, so the cut moves back to its start, after
    // the a.
    EXPECT_EQ(CutUtf8(text, 3), "a");
    EXPECT_EQ(CutUtf8(text, 4), text);
    // With continuation bytes alone there is no start to go back to, and the result is empty.
    EXPECT_EQ(CutUtf8("\x80\x80", 1), "");
}

TEST(Base64, GoesBothWays) {
    std::mt19937 random(1);
    // 57 bytes fill one line of 76 characters, so the sizes around 57 and 114 test where a line
    // break is due.
    for (size_t size : {0, 1, 2, 3, 56, 57, 58, 113, 114, 115, 1000}) {
        std::vector<uint8_t> bytes(size);
        for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(random());
        std::string text = Base64Encode(bytes);
        EXPECT_EQ(Base64Decode(text), bytes) << size;
        for (size_t end = text.find("\r\n"); end != text.npos; end = text.find("\r\n", end + 1)) {
            // A line and its break take 76 + 2 = 78 characters, so each break begins at 76 within
            // its stretch.
            EXPECT_EQ(end % 78, 76);
            // Something must follow the break: 57 bytes exactly end without one.
            EXPECT_LT(end + 2, text.size());
        }
    }
    auto decoded = [](std::string_view text) {
        std::vector<uint8_t> bytes = Base64Decode(text);
        return std::string(bytes.begin(), bytes.end());
    };
    EXPECT_EQ(decoded("TWFu"), "Man");
    // Line breaks are skipped even inside a group of four.
    EXPECT_EQ(decoded("T\r\nWE="), "Ma");
    // Padding ends the data, and what follows it is ignored.
    EXPECT_EQ(decoded("TQ==TWFu"), "M");
    // Missing padding is accepted: the last three characters still give two bytes.
    EXPECT_EQ(decoded("TWFuTWE"), "ManMa");
    EXPECT_EQ(Base64Encode(std::vector<uint8_t>{'M', 'a'}), "TWE=");
    EXPECT_FALSE(FileToBase64("/no/such/file"));
}

}  // namespace
}  // namespace kx

/*
 * Tests how text is made ready for drawing in scripts where stored characters and drawn signs
 * differ. Lines with Hebrew or Arabic are put into the order in which they appear from left to
 * right, Thai marks are placed over their consonants, and letters stored in parts are joined into
 * one character. The same work is tested on plain strings and on memo blocks, where each character
 * has a mark that must stay with it.
 */
#include <gtest/gtest.h>

#include "engine/common/text/composed_letters.h"
#include "engine/image/font/bidi_text.h"
#include "engine/image/font/text_measure.h"
#include "engine/image/font/thai_vietnamese.h"
#include "engine/viewer/memo/block_scripts.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {
namespace {

// The drawn text is read from left to right, so a right-to-left word appears reversed. Arabic
// letters are also replaced by the forms they take when joined: three times U+0628 becomes the
// final form FE90, the middle form FE92 and the initial form FE91, in that order. Vowel signs
// still come after their letter in the drawn text, though the letters around them are reversed.
TEST(BidiText, LinesComeOutAsTheyAreDrawn) {
    struct Case {
        const char* what;
        const char16_t* stored;
        // The direction of the whole line. It decides on which side a Latin word beside a Hebrew
        // one ends up, as the second and third cases show.
        bool rightToLeft;
        const char16_t* drawn;
    };
    for (const Case& c : std::initializer_list<Case>{
             {"a Hebrew word", u"שלום", false, u"םולש"},
             {"Latin letters keep their order beside it", u"abc שלום", true, u"םולש abc"},
             {"in a line of Latin text it stays in its place", u"abc שלום def", false, u"abc םולש def"},
             {"numbers are read from left to right", u"\u0628 12.5 \u0628", true, u"\uFE8F 12.5 \uFE8F"},
             {"dates keep their order", u"שלום 12/5/2026", true, u"12/5/2026 םולש"},
             {"so does a number at the beginning", u"50% שלום", true, u"םולש 50%"},
             {"square brackets, too", u"[שלום]", true, u"[םולש]"},
             {"spaces part a number from Latin text", u"שלום 123 abc", true, u"abc 123 םולש"},
             {"brackets open the other way", u"(שלום)", true, u"(םולש)"},
             {"joined letters", u"\u0628\u0628\u0628", false, u"\uFE90\uFE92\uFE91"},
             {"also those of Kurdish and Uyghur", u"\u0628\u06C6\u0628\u06D5", false,
              u"\uFEEA\uFE91\uFBDA\uFE91"},
             {"letters join an Urdu heh that has no form for it", u"\u0628\u06C2", false, u"\u06C2\uFE91"},
             {"vowel signs don't part letters and follow them", u"\u0628\u064E\u0651\u0628", false,
              u"\uFE90\uFE91\u064E\u0651"},
             {"lam and alef are one sign, joined", u"\u0628\u0644\u0627", false, u"\uFEFC\uFE91"},
             {"or not", u"\u0644\u0627\u0628", false, u"\uFE8F\uFEFB"},
             {"marks of direction are not drawn", u"ש\u200Fל\u202B", false, u"לש"},
             {"dashes and quotes don't part a sentence", u"שלום – “עולם”.", false, u"םלוע“ – םולש”."},
             {"a dash between words", u"של – abc לו", true, u"ול abc – לש"},
             {"numbers go on from Latin text", u"שלום abc 45.6%", true, u"abc 45.6% םולש"},
             {"Persian numbers are read from left to right", u"\u0628 \u06F1\u06F2\u06F3", true,
              u"\u06F1\u06F2\u06F3 \uFE8F"},
             {"numbers keep their signs beside Arabic", u"\u0628 50% 12-34", true, u"12-34 50% \uFE8F"},
             {"but not those of money", u"\u0628 25$", true, u"$25 \uFE8F"},
             {"brackets go with the text around them", u"a (של) «לו»", false, u"a (לש) «ול»"},
             {"or with that between them", u"של (לו) a", false, u"(ול) לש a"},
             {"lam and alef are one sign with a vowel between", u"\u0644\u064E\u0627", false,
              u"\uFEFB\u064E"},
             {"a joiner gives a single letter its joined form", u"\u0647\u200D", true, u"\uFEEB"},
             {"an emoji keeps its halves in order", u"ש\U0001F600ל", false, u"ל\U0001F600ש"},
             {"nothing to do", u"abc", false, u"abc"},
         })
        EXPECT_EQ(ReorderText(c.stored, c.rightToLeft).text, std::u16string_view(c.drawn)) << c.what;
}

TEST(BidiText, CharactersKeepTheirMarksAndParagraphsTheirFont) {
    MemoTextBlock block, drawn;
    block.m_Paragraphs = {{{u"ab ", {1, 2, 3}}, 3}, {{u"של", {5, 6}}, 4}};
    // Positions count on through the paragraphs: the second one starts at 3, and its two letters
    // change places, which gives 4, 3.
    EXPECT_EQ(ReorderTextBlock(block, drawn), (std::vector<size_t>{0, 1, 2, 4, 3}));
    ASSERT_EQ(drawn.m_Paragraphs.size(), 2u);
    EXPECT_EQ(drawn.m_Paragraphs[1].m_Text, u"לש");
    // Each mark moves with its letter, or formatting would land on the wrong one.
    EXPECT_EQ(drawn.m_Paragraphs[1].m_Marks, (std::vector<uint8_t>{6, 5}));
    EXPECT_EQ(drawn.m_Paragraphs[1].m_nFontIndex, 4);
}

// Spaces, digits and signs such as ≤ are passed over. For a bracket before the first letter the
// second argument decides: the same text gives false with false and true with true. Digits alone
// give no direction, and the answer is false.
TEST(BidiText, TheFirstCharacterWithADirectionDecides) {
    EXPECT_TRUE(StartsRightToLeft(u"  12 שלום abc", false));
    EXPECT_FALSE(StartsRightToLeft(u"a שלום", false));
    EXPECT_FALSE(StartsRightToLeft(u"(שלום", false));
    EXPECT_TRUE(StartsRightToLeft(u"(שלום", true));
    EXPECT_TRUE(StartsRightToLeft(u"≤√ שלום", false));
    EXPECT_FALSE(StartsRightToLeft(u"12", false));
}

TEST(ThaiText, MarksTakeNoWidthOfTheirOwn) {
    CTextMeasure font;
    font.setSize(60);
    const int32_t consonant = font.getPlainCharWidth(0x0E01), mark = font.getPlainCharWidth(0x0E48);
    EXPECT_EQ(ThaiStringWidth(font, u"\u0E01\u0E48"), consonant);
    // Without a consonant to lie over, the mark takes its own width.
    EXPECT_EQ(ThaiStringWidth(font, u"\u0E48"), mark);

    // The ring of a sara am lies over the consonant, here by the shape of the letter itself.
    EXPECT_GE(font.getOverhang(0x0E33), font.getPlainCharWidth(0x0E33) / 3);
    // Index 2 is the sara am, which follows a tone mark here.
    const ThaiPlacement place = ThaiMarkOffset(font, u"\u0E19\u0E49\u0E33", 2);
    EXPECT_EQ(place.advance, 0);
    EXPECT_EQ(place.x, 0);
    const int32_t height = font.getLineHeight();
    // The consonant has a tall stem at its right, so the vowel above it moves left by a sixth of
    // the line height: at a height of 70, by 11.
    EXPECT_EQ(ThaiMarkOffset(font, u"\u0E1B\u0E34", 1).x, -(height / 6));
}

// Korean syllables follow Unicode's formula: U+AC00 with the final U+11A8 becomes U+AC01. A part
// that doesn't fit the letter before it, such as a Korean vowel after a Latin a, must stay as it
// is.
TEST(ComposedLetters, PartsOfKanaAndSyllablesAreOneCharacter) {
    // Those that Unicode's own decomposition gives, and a vowel and a mark without the letter before them.
    RefString text(
        u"\u1112\u1161\u11AB\u1100\u1173\u11AF\uAC00\u11A8 か\u3099ウ\u3099ハ\u309Aほ\u3099 a\u1161あ\u3099");
    ComposeLetters(text);
    EXPECT_EQ(text.view(), u"한글각 がヴパぼ a\u1161あ\u3099");
}

// Letters may take two marks, as in o with horn and grave. For q with an acute there is no single
// character, so both parts stay.
TEST(ComposedLetters, LettersTakeTheirAccents) {
    // With one mark, with two in either order, and where there is no such letter.
    RefString text(
        u"\u01A0\u0303 a\u0301 Tie\u0302\u0301ng Vie\u0323\u0302t ngu\u031Bo\u031B\u0300i a\u0323\u0306 "
        u"q\u0301 "
        u"Zu\u0308rich И\u0306 Ω\u0301");
    ComposeLetters(text);
    EXPECT_EQ(text.view(), u"\u1EE0 á Tiếng Việt người ặ q\u0301 Zürich Й Ώ");

    MemoTextBlock block;
    block.m_Paragraphs = {{{u"xe\u0323y", {1, 2, 3, 4}}}};
    ComposeTextBlock(block);
    EXPECT_EQ(block.m_Paragraphs[0].m_Text, u"xẹy");
    // The joined letter keeps the mark of its base, 2; the accent's own mark, 3, goes, so that
    // text and marks stay equally long.
    EXPECT_EQ(block.m_Paragraphs[0].m_Marks, (std::vector<uint8_t>{1, 2, 4}));
}

}  // namespace
}  // namespace kx

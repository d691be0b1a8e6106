/*
 * Checks text from measuring to drawing, and the loading of fonts beneath both. Widths are
 * compared with fixed numbers, while drawn text is judged by the smallest rectangle around the ink
 * on a page of 300 by 300 pixels. The fonts, their folder and the app's queries are shared by the
 * whole process, so a test that changes them calls DestroyFontHandle() to have the fonts loaded
 * anew and puts the old state back before it ends. Several tests need the Liberation or Droid
 * fonts at fixed paths below /usr/share/fonts.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "engine/common/memory/heap_account.h"
#include "engine/common/platform_java.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/font/font_manager.h"
#include "engine/image/font/freetype_layer.h"
#include "engine/image/font/glyph_cache.h"
#include "engine/image/font/glyph_picture.h"
#include "engine/image/font/mark_anchors.h"
#include "engine/image/font/sign_fonts.h"
#include "engine/image/font/text_measure.h"
#include "engine/paint/raster_painter.h"
#include "platform/canvas/canvas_path.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

using namespace std::string_view_literals;

CTextMeasure MakeFont(std::u16string_view face, int32_t size, bool bold = false) {
    CTextMeasure font;
    font.setFaceName(face);
    font.setFont(size, bold);
    return font;
}

// A width is the letter's share of the font size, rounded: Arial's W takes 0.944 of it, which at
// 200 gives 188.8 and so 189. The table also holds that the case of a face name does not matter,
// that "Times" measures like "Times New Roman", and that a tab has no width of its own.
TEST(TextMeasure, WellKnownFontsHaveTheirOwnWidths) {
    struct Case {
        const char16_t* face;
        bool bold;
        char16_t unit;
        int32_t width;
    };
    for (const Case& c : std::initializer_list<Case>{
             {u"Arial", false, u'i', 44},
             {u"Arial", false, u'a', 111},
             {u"ARIAL", false, u'W', 189},
             {u"Arial", false, u' ', 56},
             {u"Times New Roman", false, u'a', 89},
             {u"Times New Roman", true, u'a', 100},
             {u"Times New Roman", false, u'W', 187},
             {u"Times New Roman", true, u'W', 200},
             {u"Times", false, u'W', 187},
             {u"Times New Roman CYR", false, u'W', 187},
             {u"Verdana", false, u'a', 120},
             {u"Verdana", true, u'W', 226},
             {u"Courier New", true, u'i', 120},
             {u"굴림체", false, u'i', 100},
             {u"SimSun", false, u'中', 199},
             {u"MS Mincho", false, u'i', 100},
             {u"Futura", true, u'가', 100},
             {u"Futura", true, u'中', 168},
             {u"Arial", false, u'\t', 0},
         })
        EXPECT_EQ(MakeFont(c.face, 200, c.bold).getPlainCharWidth(c.unit), c.width)
            << Utf8Text(c.face).str() << ' ' << static_cast<int>(c.unit);
}

// Codes come plain or moved up by 0xF000, as symbol fonts store them: 0xF0B7 in Symbol means the
// same as 0xB7. Each code becomes one UTF-16 unit, so the string can be translated in place.
TEST(SignFonts, TellWhichCharactersTheirCodesMean) {
    struct Case {
        const char16_t* face;
        const char16_t* codes;
        const char16_t* characters;
    };
    for (const Case& c : std::initializer_list<Case>{{u"Symbol", u"aS\xF0B7\xF094", u"αΣ•□"},
                                                     {u"Wingdings", u"ln\xF0FCýþ", u"●■✔☒☑"},
                                                     {u"Wingdings 2", u"OPRS£\xF097", u"✗✓☑☒□●"},
                                                     {u"Wingdings 3", u"\"pqtu\xF07D", u"→▲▼◀▶▸"},
                                                     {u"Webdings", u"3456agr", u"◀▶▲▼✓■✖"},
                                                     {u"Monotype Sorts", u"lnu4\xF033", u"●■◆✔✓"},
                                                     {u"MT Extra", u"CIUKLl", u"∐⋂⋃…⋯ℓ"}}) {
        std::u16string characters = c.codes;
        for (char16_t& unit : characters)
            unit = static_cast<char16_t>(CharacterOfSign(SignsOfFont(FindFontId(c.face)), unit));
        EXPECT_EQ(characters, c.characters) << Utf8Text(c.face).str();
    }
}

// The way back from a character to its code. Symbol's code 0x94 reads as □ in the test above, but
// □ itself must give 0, or a real box would be written with a code that means nothing.
TEST(SignFonts, HaveNoCodeForWhatStandsAtUnusedOnes) {
    EXPECT_EQ(SignOfCharacter(kSymbolSigns, u'α'), u'a');
    for (const char16_t character : u" □"sv) EXPECT_EQ(SignOfCharacter(kSymbolSigns, character), 0);
}

TEST(TextMeasure, FontsOfDifferentSizesCanBeUsedInTurn) {
    CTextMeasure small = MakeFont(u"Arial", 100), large = MakeFont(u"Arial", 200);
    for (int i = 0; i < 3; ++i) {
        // Each letter is rounded before the sum: 94 + 22 + 22 = 138, where adding first and
        // rounding 138.8 would give 139. Taking turns shows that neither font leaves its size
        // behind for the other.
        EXPECT_EQ(small.getStringWidth(u"Wii"), 94 + 22 + 22);
        EXPECT_EQ(large.getStringWidth(u"Wii"), 189 + 44 + 44);
    }
    // The scale works on the width that is already rounded: 44 * 150 / 100 = 66, while measuring
    // at a size of 300 would round to 67.
    large.setScale(150);
    EXPECT_EQ(large.getCharWidth(u'i'), 66);
    EXPECT_EQ(large.getCharWidth(u'가'), 300);
    // 12 points are 240 twips, whatever the zoom.
    small.setDeviceMetrics(MappingMode::twips, 250, 96, 96);
    small.setSize(240);
    EXPECT_EQ(small.getCharWidth(u'a'), 133);
}

// Gives each test a white page and a painter that draws on it. The page is declared before the
// painter, so it is destroyed after the painter that was given its address.
class TextOnPage : public testing::Test {
protected:
    TextOnPage() {
        m_page.create(300, 300);
        m_page.fill(0xFFFFFF);
        m_painter.attachBitmap(&m_page);
    }
    // The smallest rectangle around everything drawn from one row to another.
    VxRect ink(int32_t first = 0, int32_t last = 299) const {
        VxRect bounds;
        for (int32_t y = first; y <= last; ++y)
            for (int32_t x = 0; x < 300; ++x) {
                uint16_t pixel;
                // The page has two bytes a pixel, and white has all 16 bits set. Any other value
                // counts as ink, the pale edges of smoothed letters included.
                std::memcpy(&pixel, m_page.getBits() + y * m_page.getRowStride() + x * 2, 2);
                if (pixel == 0xFFFF) continue;
                // The first pixel starts the rectangle, so that the corner of the default one is
                // not taken in. Without ink the result stays empty, which callers can test.
                if (bounds.isEmpty()) bounds = {x, y, x, y};
                bounds.includePoint(x, y);
            }
        return bounds;
    }

    EngineBitmap m_page;
    RasterPainter m_painter;
};

// The face that is missing is drawn with another font's letters, yet has to fill the width
// measured for its own name. The baseline is expected at 30 + 40 = 70 for both scales, so the
// scale must not move it.
TEST_F(TextOnPage, TextIsDrawnAsWideAsItWasMeasured) {
    for (const char16_t* face : {u"Tahoma", u"Liberation Sans"}) {  // one of them is installed
        for (int32_t scale : {100, 200}) {
            m_page.fill(0xFFFFFF);
            CTextMeasure font = MakeFont(face, 40);
            font.setScale(scale);
            const std::u16string_view text = u"HiWH";
            const int32_t width = font.drawString(m_painter, 20, 30, text);
            EXPECT_EQ(width, font.getStringWidth(text));
            const VxRect drawn = ink();
            EXPECT_NEAR(drawn.left, 20, 8);
            EXPECT_NEAR(drawn.right, 20 + width, 8);
            EXPECT_NEAR(drawn.bottom, 30 + 40, 1)
                << "letters stand on the baseline, the font's size below the top";
        }
    }
}

TEST_F(TextOnPage, AFontThatIsNotInstalledKeepsItsSerifs) {
    for (const auto& [face, hasSerifs] :
         {std::pair(u"Georgia", true), {u"SimSun", true}, {u"Trebuchet MS", false}}) {
        m_page.fill(0xFFFFFF);
        MakeFont(face, 60).drawString(m_painter, 20, 10, u"I");
        const VxRect letter = ink();
        // Serifs show as a foot wider than the stem. The last three rows of the "I" are compared
        // with three rows from its middle, and one and a half times the stem's width is the border
        // between the two kinds.
        const int32_t middle = (letter.top + letter.bottom) / 2;
        const VxRect foot = ink(letter.bottom - 2, letter.bottom), stem = ink(middle, middle + 2);
        EXPECT_EQ(foot.width() > stem.width() * 3 / 2, hasSerifs) << foot.width() << ' ' << stem.width();
    }
}

TEST_F(TextOnPage, NarrowLettersStandInTheMiddleOfTheWiderOnesOfAFontThatIsNotInstalled) {
    // Returns where the letter's cell ends, as the cell starts at 20 and drawString() returns its
    // width. The page is cleared first, so ink() then sees this letter alone.
    const auto draw = [&](std::u16string_view face, char16_t letter) {
        m_page.fill(0xFFFFFF);
        return 20 + MakeFont(face, 60).drawString(m_painter, 20, 10, {&letter, 1});
    };
    for (const char16_t letter : u"Iil/"sv) {
        const auto thickness = [&] {
            const VxRect all = ink();
            const int32_t middle = (all.top + all.bottom) / 2;
            return ink(middle, middle + 1).width();
        };
        // Arial gives the usual thickness of the stroke, which has to be measured before the next
        // draw clears the page. In Verdana's wider cell the letter must leave equal gaps on both
        // sides and not be stretched, which would make the stroke thicker.
        draw(u"Arial", letter);
        const int32_t usual = thickness();
        const int32_t end = draw(u"Verdana", letter);
        EXPECT_NEAR(ink().left - 20, end - ink().right, 3) << static_cast<char>(letter);
        EXPECT_LE(thickness(), usual + 1) << static_cast<char>(letter);
    }
}

TEST(TextMeasure, AnUnknownFontLooksAsItsDocumentTells) {
    for (const auto& [look, likeness] : {std::pair(FontLook::serif, u"Times New Roman"),
                                         {FontLook::fixedPitch, u"Courier New"},
                                         {FontLook::halfWidth, u"MS Mincho"}}) {
        CTextMeasure font = MakeFont(u"Nowhere", 200);
        font.setFaceName(u"Nowhere", look);
        EXPECT_EQ(font.getStringWidth(u"Wide"), MakeFont(likeness, 200).getStringWidth(u"Wide"));
        // The look counts for names that are not known. Arial keeps its own widths whatever the
        // document claims.
        font.setFaceName(u"Arial", look);
        EXPECT_EQ(font.getStringWidth(u"Wide"), MakeFont(u"Arial", 200).getStringWidth(u"Wide"));
    }
    // Some programs tell of every font that it has serifs.
    for (const auto& [face, hasSerifs] : {std::pair(u"Aptos Display", false),
                                          {u"Segoe UI", false},
                                          {u"Century Gothic", false},
                                          {u"Latona", true}}) {
        CTextMeasure font = MakeFont(face, 200);
        const int32_t width = font.getStringWidth(u"Wide");
        font.setFaceName(face, FontLook::serif);
        EXPECT_EQ(font.getStringWidth(u"Wide") != width, hasSerifs);
    }
}

TEST_F(TextOnPage, IdeographsFillTheirCellWhateverTheLatinFontIs) {
    // The single stroke of this ideograph has to be 49 to 57 pixels wide in a cell of 60 for each
    // face, so a Latin font with narrow letters must not narrow it.
    for (const char16_t* face : {u"Times New Roman", u"Georgia", u"Garamond"}) {
        m_page.fill(0xFFFFFF);
        MakeFont(face, 60).drawString(m_painter, 20, 10, u"一");
        EXPECT_NEAR(ink().width(), 53, 4) << Utf8Text(face).str();
    }
}

// The name tells whether the columns are fixed: then four "i" are as wide as four "m". "Monotype"
// begins with the same letters as "Mono" but must not be taken for it.
TEST_F(TextOnPage, CodeKeepsItsColumnsInFontsThatAreNotInstalled) {
    for (const auto& [face, isFixed] :
         {std::pair(u"Nowhere Mono", true), {u"Source Code Pro", true}, {u"Monotype Nowhere", false}}) {
        const CTextMeasure font = MakeFont(face, 40);
        EXPECT_EQ(font.getStringWidth(u"iiii") == font.getStringWidth(u"mmmm"), isFixed);
    }
}

TEST_F(TextOnPage, SignsOfAFontThatNobodyHasAreShownAsTheirLetters) {
    MakeFont(u"A Bar Code", 40).drawString(m_painter, 20, 10, u"12");
    const VxRect letters = ink();
    m_page.fill(0xFFFFFF);
    // In a sign font that nobody has, 0xF031 falls back to 0x31, the digit 1, so the ink has to
    // land where "12" did.
    MakeFont(u"A Bar Code", 40).drawString(m_painter, 20, 10, u"\uF031\uF032");
    EXPECT_EQ(ink().left, letters.left);
    EXPECT_EQ(ink(0, 299).bottom, letters.bottom);
    EXPECT_NEAR(ink().right, letters.right, 6);

    const CTextMeasure plain = MakeFont(u"Arial", 40);
    // In a font of letters such codes stay what they are. 0xF2C1 lies outside the range that is
    // moved up by 0xF000, so the equal widths show that 0xF0C1 was not turned into 0xC1, "Á",
    // either.
    EXPECT_EQ(plain.getStringWidth(u"\uF0C1"), plain.getStringWidth(u"\uF2C1")) << "an icon of a web page";
    EXPECT_NE(plain.getStringWidth(u"\uF0C1"), plain.getStringWidth(u"Á"));
}

TEST_F(TextOnPage, AccentsStandOverTheMiddleOfTheirLetter) {
    const CTextMeasure font = MakeFont(u"Arial", 60);
    for (const char16_t letter : u"nNm"sv) {
        m_page.fill(0xFFFFFF);
        font.drawString(m_painter, 20, 50, {&letter, 1});
        const VxRect alone = ink();
        const std::u16string accented{letter, 0x0302};
        // Drawn over the first picture without clearing, so the new rectangle surrounds both.
        // Unchanged sides mean that the letter did not move and that the accent does not stick
        // out, while the top must rise by more than 5 pixels.
        font.drawString(m_painter, 20, 50, accented);
        const VxRect both = ink();
        EXPECT_EQ(std::pair(both.left, both.right), std::pair(alone.left, alone.right));
        EXPECT_LT(both.top, alone.top - 5);
    }
}

TEST_F(TextOnPage, VowelSignsAndPointsStandOnTheirLetter) {
    const CTextMeasure font = MakeFont(u"Arial", 60);
    const auto draw = [&](std::u16string_view text) {
        m_page.fill(0xFFFFFF);
        font.drawString(m_painter, 100, 100, text);
        return ink();
    };
    const VxRect beh = draw(u"\uFE91"), fatha = draw(u"\uFE91\u064E"), shadda = draw(u"\uFE91\u0651");
    EXPECT_LT(fatha.top, beh.top - 3);
    EXPECT_LT(draw(u"\uFE91\u0651\u064E").top, shadda.top - 3) << "a vowel stands on the shadda";
    // Normalized text stores the vowel before the shadda, so both orders occur and must give the
    // same picture, with the vowel on top.
    const VxRect storedFirst = draw(u"\uFE91\u064E\u0651");
    EXPECT_EQ(storedFirst, draw(u"\uFE91\u0651\u064E"));

    // A tone mark stands on the vowel, and a vowel below the foot of its letter.
    EXPECT_LT(draw(u"ที่").top, draw(u"ที").top - 3);
    EXPECT_GT(draw(u"ญู").bottom, draw(u"ญ").bottom + 3);

    const VxRect shin = draw(u"ש");
    // The place is a share of the letter's width from its left edge: the dot of U+05C1 belongs at
    // the right end, that of U+05C2 at the left.
    for (const auto& [text, place] : {std::pair(u"ש\u05C1", 1.0), {u"ש\u05C2", 0.0}}) {
        draw(text);
        // Looking at the rows above the letter leaves out the letter itself, so the centre is that
        // of the dot. The check of the point below the bet does the same with the rows beneath.
        const VxRect dot = ink(0, shin.top - 2);
        EXPECT_NEAR(dot.center().x, shin.left + place * shin.width(), 8);
    }
    const VxRect bet = draw(u"ב");
    draw(u"ב\u05B8");
    EXPECT_NEAR(ink(bet.bottom + 2).center().x, bet.center().x, 5);
}

// The big-endian numbers of a table.
std::vector<uint8_t> TableOf(std::initializer_list<uint16_t> numbers) {
    std::vector<uint8_t> bytes;
    for (const uint16_t number : numbers)
        bytes.insert(bytes.end(), {static_cast<uint8_t>(number >> 8), static_cast<uint8_t>(number)});
    return bytes;
}

TEST_F(TextOnPage, LettersOutsideOfThePageMoveNoOthers) {
    const std::u16string_view text = u"a\u0301I";  // in fonts of one width, accents have it too
    for (const char16_t* face : {u"DejaVu Sans Mono", u"Liberation Mono"}) {
        const CTextMeasure font = MakeFont(face, 60);
        const int32_t width = font.drawString(m_painter, 20, 50, text);
        // Letters left of the page or below its 300 rows leave no ink but must still advance,
        // otherwise the text that follows on the page would shift.
        EXPECT_EQ(font.drawString(m_painter, -400, 50, text), width);
        EXPECT_EQ(font.drawString(m_painter, 20, 900, text), width);
    }
}

TEST(MarkAnchors, AreReadAsFarAsTheTableIsWhole) {
    // Offsets count from the start of the part that holds them: the lookups begin at byte 10, the
    // lookup at 10 + 4 = 14 and its subtable at 14 + 8 = 22. The letters are one range from 5 to
    // 6, so glyph 6 has index 1 and takes the second offset. 0xFF9C is -100 as a signed number.
    const std::vector<uint8_t> table = TableOf({
        1, 0,  0,  0, 10,           // the header, with the place of the lookups
        1, 4,  4,  0, 1,   8,       // one lookup for marks on letters, with one subtable
        1, 12, 18, 1, 28,  40,      // the subtable: marks of one class
        1, 1,  7,                   // glyph 7 is a mark
        2, 1,  5,  6, 0,            // 5 and 6 are letters
        1, 0,  6,  1, 100, 500,     // the mark's anchor
        2, 0,  6,  1, 300, 0xFF9C,  // only the second letter has one
    });
    const auto pair = MarkAnchors(table).find(6, 7, false);
    ASSERT_TRUE(pair);
    EXPECT_EQ(pair->onLetter, VxPoint(300, -100));
    EXPECT_EQ(pair->onMark, VxPoint(100, 500));
    // Glyph 5 is a letter, but its offset of 0 means that it has no anchor. Glyph 8 is not listed
    // as a mark.
    EXPECT_FALSE(MarkAnchors(table).find(5, 7, false));
    EXPECT_FALSE(MarkAnchors(table).find(6, 8, false));
    // The table has 74 bytes, and its last anchor starts at byte 68. The longest piece tried has
    // 67 bytes, which already cuts the offset leading to that anchor.
    for (size_t size = 0; size + 6 < table.size(); ++size)
        EXPECT_FALSE(MarkAnchors({table.begin(), table.begin() + size}).find(6, 7, false)) << size;
    // Here every count and offset is 65535, far beyond the 1000 bytes, so the search has to give
    // up instead of following them.
    EXPECT_FALSE(MarkAnchors(std::vector<uint8_t>(1000, 0xFF)).find(0xFFFF, 0xFFFF, true));

    // The ligature's record lies 6 bytes into its array and says 0 letters; the 9 before it is
    // passed over. With no letters there is no anchor to choose, whichever way the last argument
    // is set.
    const std::vector<uint8_t> emptyLigature = TableOf({
        1, 0,  0,  0, 10,       // the header
        1, 4,  5,  0, 1,   8,   // one lookup for marks on ligatures
        1, 12, 18, 2, 24,  34,  // marks of two classes
        1, 1,  7,  1, 1,   5,   // glyph 7 is a mark, 5 a ligature
        1, 0,  6,  1, 100,      // the mark's anchor
        1, 6,  9,  0,           // the ligature has no letters
    });
    EXPECT_FALSE(MarkAnchors(emptyLigature).find(5, 7, true));
    EXPECT_FALSE(MarkAnchors(emptyLigature).find(5, 7, false));
}

TEST_F(TextOnPage, AnEmojiIsOneCharacter) {
    const CTextMeasure font = MakeFont(u"Arial", 60);
    const int32_t width = font.getCharWidth(U'\U0001F600');
    EXPECT_GT(width, 30);
    // The two advances of a surrogate pair add up, 0 + 200, and replace the measured width in what
    // drawString() returns. The picture keeps its size, and getStringWidth() knows nothing of
    // them.
    const uint16_t spread[] = {0, 200};  // a pair's advance may come with either half
    struct Case {
        std::u16string_view text;
        int32_t width;
        std::span<const uint16_t> advances;
    };
    // The variation selector U+FE0F and the joiner U+200D must add neither width nor ink.
    for (const Case& c : {Case{u"\U0001F600", width, {}}, Case{u"\U0001F600\uFE0F\u200D", width, {}},
                          Case{u"\U0001F600", 200, spread}}) {
        m_page.fill(0xFFFFFF);
        EXPECT_EQ(font.drawString(m_painter, 20, 50, c.text, c.advances), c.width);
        const VxRect drawn = ink();
        EXPECT_GT(drawn.width(), width / 2);
        EXPECT_LT(drawn.right, 20 + width) << "no box stands behind it";
        EXPECT_EQ(font.getStringWidth(c.text), width);
    }
}

TEST(GlyphPicture, TakesTheSizeAndAngleOfItsText) {
    // The bytes are blue, green, red, alpha, with the colours already multiplied by alpha. A red
    // of 128 at alpha 128 therefore comes out as coverage 128 with full red, 0x0000FF, since
    // records keep red in the lowest byte.
    constexpr uint8_t kHalfRed[] = {0, 0, 128, 128}, kBlue[] = {255, 0, 0, 255};
    std::vector<uint8_t> pixels;  // a red column beside a blue one
    for (int row = 0; row < 4; ++row)
        for (const auto& pixel : {kHalfRed, kHalfRed, kBlue, kBlue})
            pixels.insert(pixels.end(), pixel, pixel + 4);
    const GlyphPicture picture{pixels.data(), 4, 4, 0, -4};  // stands on the baseline
    for (const int32_t degrees : {0, 90}) {
        CanvasMatrix matrix;
        matrix.setScale(3, 3);
        matrix.postRotate(degrees);
        // PlacePicture() yields the rectangle, and room for coverage and colours has to be
        // provided before DrawPicture() fills it. Scaled by 3, the 4 by 4 picture covers 12 by 12
        // from row -12. Turned by 90 degrees, the rows above the baseline move to its right, so
        // the rectangle starts at 0, 0.
        GlyphRecord record = PlacePicture(picture, matrix);
        ASSERT_EQ(VxRect(record.left, record.top, record.width, record.rows),
                  degrees == 0 ? VxRect(0, -12, 12, 12) : VxRect(0, 0, 12, 12));
        record.coverage.reset(static_cast<uint8_t*>(FontHeapMalloc(record.size())));
        record.colors.reset(static_cast<uint32_t*>(FontHeapMalloc(record.size() * sizeof(uint32_t))));
        DrawPicture(picture, matrix, record);
        const int32_t last = degrees == 0 ? 11 : 11 * 12;  // where the baseline leads to
        EXPECT_EQ(record.coverage.get()[0], 128);
        EXPECT_EQ(record.colors.get()[0], 0x0000FFu);
        EXPECT_EQ(record.coverage.get()[last], 255);
        EXPECT_EQ(record.colors.get()[last], 0xFF0000u);
    }
}

TEST(TextMeasure, AFontMayBeSpreadOverFiles) {
    TestFolder fonts;
    for (const std::string file : {"/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf",
                                   "/usr/share/fonts-droid-fallback/truetype/DroidSansFallback.ttf"})
        std::filesystem::copy(file, fonts.path());
    // SetFontFolder() returns the folder used before, which is needed to put it back. Fonts that
    // are already loaded would hide the new folder, hence DestroyFontHandle() after both changes.
    const std::string folder = SetFontFolder(fonts.path());
    DestroyFontHandle();
    for (char16_t unit : u"가漢\u3400"sv) EXPECT_TRUE(CTextMeasure::hasGlyph(u"Droid Sans Fallback", unit));
    SetFontFolder(folder);
    DestroyFontHandle();
}

// Writes the font with other names: its own family, and the larger one that it belongs to.
void RenameFont(const std::string& source, const std::string& target, std::u16string_view family,
                std::u16string_view larger) {
    std::string font = ReadTestFile(source);
    const auto bigEndian = [](size_t value, int bytes) {
        std::string text;
        while (bytes-- > 0) text += static_cast<char>(value >> 8 * bytes);
        return text;
    };
    constexpr size_t kDirectory = 12, kEntry = 16, kNameRecord = 12, kNamesHeader = 6;
    // The header gives the format, two names and where the texts begin: 6 + 2 * 12 = 30. Each
    // record then tells platform 3 (Windows), encoding 1, language 0x409, the kind of name, and
    // length and place of its text in bytes, so a UTF-16 unit counts twice. Kind 1 is the family,
    // 16 the larger family.
    std::string names = bigEndian(0, 2) + bigEndian(2, 2) + bigEndian(kNamesHeader + 2 * kNameRecord, 2),
                texts;
    for (const auto& [id, name] : {std::pair(1, family), {16, larger}}) {
        names += bigEndian(3, 2) + bigEndian(1, 2) + bigEndian(0x409, 2) + bigEndian(id, 2) +
                 bigEndian(2 * name.size(), 2) + bigEndian(texts.size(), 2);
        for (const char16_t unit : name) texts += bigEndian(unit, 2);
    }
    names += texts;
    for (size_t entry = kDirectory;; entry += kEntry) {
        if (font.compare(entry, 4, "name") != 0) continue;
        // An entry holds the tag, a checksum, the offset and the length, 4 bytes each, so the last
        // two start at 8.
        font.replace(entry + 8, 8, bigEndian(font.size(), 4) + bigEndian(names.size(), 4));
        break;
    }
    WriteTestFile(target, font + names);
}

TEST(FontManager, UsualLettersComeBeforeTheOtherWeightsOfAFont) {
    const std::string regular = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf",
                      bold = "/usr/share/fonts/truetype/liberation2/LiberationSans-Bold.ttf";
    const TestFolder fonts;
    RenameFont(bold, fonts / "Roboto-Black.ttf", u"Roboto Black", u"Roboto");
    RenameFont(regular, fonts / "Roboto-Medium.ttf", u"Roboto Medium", u"Roboto");
    const std::string folder = SetFontFolder(fonts.path());
    DestroyFontHandle();
    // With no regular font in the folder, the medium one is preferred to the black one for the
    // shared name. Once the regular one is added, the fonts must be loaded again to be seen, and
    // it wins. A weight is still found by its own name.
    EXPECT_EQ(FontManager::get().findFamily(u"roboto")->ownName(), u"Roboto Medium");
    RenameFont(regular, fonts / "Roboto-Regular.ttf", u"Roboto", u"Roboto");
    DestroyFontHandle();
    EXPECT_EQ(FontManager::get().findFamily(u"roboto")->ownName(), u"Roboto");
    EXPECT_EQ(FontManager::get().findFamily(u"Roboto Black")->ownName(), u"Roboto Black");
    EXPECT_EQ(FontManager::get().defaultFamily()->ownName(), u"Roboto");
    SetFontFolder(folder);
    DestroyFontHandle();
}

// An app may name a few fonts only.
TEST(FontManager, HasSignsForBulletsWhateverIsInstalled) {
    const TestFolder fonts;
    std::filesystem::copy("/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf", fonts.path());
    const std::string folder = SetFontFolder(fonts.path());
    DestroyFontHandle();
    for (const char16_t code : u"lnqv\xA7\xA8\xD8\xFC\xFE"sv)
        EXPECT_TRUE(CTextMeasure::hasGlyph(u"Wingdings", code)) << int{code};
    // Whatever supplies the signs must not become the default font for ordinary text.
    EXPECT_EQ(FontManager::get().defaultFamily()->ownName(), u"Liberation Sans");
    SetFontFolder(folder);
    DestroyFontHandle();
}

TEST_F(TextOnPage, RotatedTextRunsDownThePageOnce) {
    CTextMeasure font = MakeFont(u"Arial", 30);
    font.setAngle(90);
    font.drawString(m_painter, 150, 20, u"HHHHH");
    VxRect drawn = ink();
    EXPECT_GT(drawn.height(), 3 * drawn.width());
    // The turned text starts at its baseline, the font's size below 20, and runs down from there.
    EXPECT_GE(drawn.top, 20 + 30);

    m_page.fill(0xFFFFFF);
    // The angle holds for one drawing: without another setAngle() the same font writes level
    // again.
    font.drawString(m_painter, 150, 20, u"HHHHH");
    drawn = ink();
    EXPECT_GT(drawn.width(), 3 * drawn.height());
}

TEST_F(TextOnPage, WithoutFontsTextIsMeasuredAndDrawnAsBoxes) {
    const std::string folder = SetFontFolder("/no/such/folder");
    DestroyFontHandle();
    // The widths of well-known fonts do not depend on font files, so W is 189 here as in the first
    // test.
    EXPECT_EQ(MakeFont(u"Arial", 200).getCharWidth(u'W'), 189);
    MakeFont(u"Anything", 40).drawString(m_painter, 10, 10, u"a");
    EXPECT_FALSE(ink().isEmpty());
    SetFontFolder(folder);
    DestroyFontHandle();
}

// As when the app draws something while a document that is still being read asks for its fonts.
TEST(FontManager, StaysTheSameWhenItIsNeededWhileTheAppIsAskedForFonts) {
    struct App : AppQueries {
        std::vector<std::string> BNativeGetSystemFontPathArray() override {
            // Asks for the manager from within its own loading. The exchange lets this happen
            // once, so that a repeated question cannot go round for ever.
            if (!std::exchange(isAsked, true)) neededMeanwhile = &FontManager::get();
            return {};
        }
        bool isAsked = false;
        const FontManager* neededMeanwhile = nullptr;
    } app;
    DestroyFontHandle();
    SetAppQueries(&app);
    // EXPECT_EQ takes its arguments by reference, so neededMeanwhile is compared after get() has
    // run and set it.
    EXPECT_EQ(&FontManager::get(), app.neededMeanwhile);
    SetAppQueries(nullptr);
    DestroyFontHandle();
}

TEST(FontManager, KeepsAFontThatTheAppHasTakenBack) {
    struct App : AppQueries {
        std::vector<std::string> BNativeGetCustomFontDataPathArray() override { return {"own"}; }
        std::vector<uint8_t> BNativeGetCustomFontDataArray(const std::string&) override {
            const std::string font =
                ReadTestFile("/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf");
            return {font.begin(), font.end()};
        }
    } app;
    SetAppQueries(&app);
    impNativeInitSystemFontMemory();
    DestroyFontHandle();
    const FontFace& face = FontManager::get().defaultFamily()->face(false, false);
    const double width = face.readAdvance(face.glyphIndex('W'));
    // From here on the app's bytes are withdrawn while the face is still in use. The "i" and "m"
    // are read for the first time afterwards, so the face needs font data that outlives the call.
    impNativeClearSystemFontMemory();
    EXPECT_GT(width, face.readAdvance(face.glyphIndex('i')));
    EXPECT_FALSE(face.readPath(face.glyphIndex('m')).isEmpty());
    SetAppQueries(nullptr);
    DestroyFontHandle();
}

TEST(FontManager, KnowsThatTheMemoryHadNoRoomForAFont) {
    DestroyFontHandle();
    const std::u16string name = FontManager::get().defaultFamily()->ownName();
    DestroyFontHandle();
    // The name is copied and the fonts are dropped first, so that used() does not include them.
    // The 300,000 bytes left over are too few for the usual default font, and loading ends with
    // another one or none.
    const size_t limit = std::exchange(g_HeapAccount.limit, g_HeapAccount.used() + 300'000);
    CreateFontHandle();
    const FontFamily* few = FontManager::get().defaultFamily();
    EXPECT_TRUE(!few || few->ownName() != name);
    g_HeapAccount.limit = limit;
    // Raising the limit does not mend what is loaded: the fonts count as incomplete until they are
    // dropped and read again.
    EXPECT_FALSE(AreFontsWhole());
    DestroyFontHandle();
    ASSERT_TRUE(FontManager::get().defaultFamily());
    EXPECT_EQ(FontManager::get().defaultFamily()->ownName(), name);
    EXPECT_TRUE(AreFontsWhole());
    DestroyFontHandle();
}

TEST(GlyphCache, ForgetsTheOldestBeyondItsBudget) {
    GlyphCache cache;
    auto keyOf = [](uint32_t i) { return GlyphKey{nullptr, i, {.pixelSize = 100}}; };
    // 200 glyphs of 100 by 100 come to 2,000,000 bytes of coverage, which is more than the cache
    // may keep. The budget has to hold after each insert, not just at the end.
    for (uint32_t i = 0; i < 200; ++i) {
        GlyphRecord glyph;
        glyph.width = glyph.rows = 100;
        glyph.coverage.reset(static_cast<uint8_t*>(FontHeapMalloc(glyph.size())));
        cache.insert(keyOf(i), std::move(glyph));
        ASSERT_LE(cache.bytesInUse(), GlyphCache::kBudget);
    }
    EXPECT_FALSE(cache.find(keyOf(0)));
    EXPECT_TRUE(cache.find(keyOf(199)));
    // Evicting returns false once nothing is left. The count must then be 0, so each glyph has to
    // give back exactly what its insert added.
    while (cache.evictOldest()) {
    }
    EXPECT_EQ(cache.bytesInUse(), 0u);
}

}  // namespace
}  // namespace kx

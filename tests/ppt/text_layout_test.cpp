/*
 * Lays out the text of shapes in boxes of known size and checks where lines break, how wide they
 * are and where their pieces stand. Helpers make a paragraph of one run and turn the laid-out
 * pieces into one string, so that breaks can be compared as text, while other tests read widths,
 * positions and advances from the pieces themselves. The last test takes another path: it converts
 * the text into a frame of a document and looks at the list levels that this leaves in the
 * numbering table.
 */
#include "engine/ppt/display/text_layout.h"

#include <numeric>

#include "engine/common/text/utf8.h"
#include "engine/ppt/edit/text_to_lines.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/numbering.h"

namespace kx::ppt {
namespace {

TextParagraph Paragraph(std::u16string text) { return {.runs = {{std::move(text), {.size = 400}}}}; }

// Joins the pieces into one string: "~" stands between pieces on the same baseline, such as a
// bullet and its text, and "/" where the baseline changes, so a line break shows as "/".
std::string Lines(const ShapeTextFormat& text, int32_t width) {
    std::u16string shown;
    int32_t baseline = 0;
    for (const TextPiece& piece : LayoutShapeText(text, {width, 0}).pieces) {
        if (!shown.empty()) shown += piece.baseline == baseline ? u'~' : u'/';
        baseline = piece.baseline;
        for (const TextSpan& span : piece.spans) shown += span.text;
    }
    return Utf16ToUtf8(shown);
}

TEST(SlideText, BreaksBetweenWordsAndIdeographsAndWithinAWordOnlyWhereItMust) {
    const struct {
        const char16_t* text;
        bool wraps;
        const char* lines;
    } cases[] = {
        {u"0000 00 000-000", true, "0000 /00 /000-/000"},
        {u"000000000", true, "00000/0000"},
        {u"00\u20140000", true, "00\u2014/0000"},
        {u"一二三」四", true, "一二/三」四"},
        {u"0000 0000\v00\t0", false, "0000 0000 /00 ~0"},
        {u"0\u00AD000 0000\u00AD00", true, "0000 /0000\u00AD/00"},
        {u"00\u00A000 000", true, "00\u00A000 /000"},
        {u"一二……」四", true, "一二/……」/四"},
        {u"00000?0", true, "0000/0?0"},
        {u"a 😀😀😀😀", true, "a 😀😀/😀😀"},
        {u"00🇩🇪🇫🇷", true, "00🇩🇪/🇫🇷"},
        {u"000👩\u200D👩\u200D👧👍🏽", true, "000/👩\u200D👩\u200D👧👍🏽"},
    };
    // Insets of zero leave the whole width to the text. Nine digits break after the fifth in 1250,
    // so a digit of size 400 takes more than 208 and at most 250.
    const auto linesOf = [](std::u16string text, bool wraps, int32_t width) {
        return Lines({.paragraphs = {Paragraph(std::move(text))}, .insets = {0, 0, 0, 0}, .wraps = wraps},
                     width);
    };
    for (const auto& [text, wraps, lines] : cases) EXPECT_EQ(linesOf(text, wraps, 1250), lines);

    const int32_t whole =
        LayoutShapeText({.paragraphs = {Paragraph(u"00 00")}}, {9999, 0}).pieces.at(0).width;
    // A line may be 20 wider than its box and still stay whole, but not 40. Without some
    // tolerance, small differences in measured widths would break lines that ought to fit.
    EXPECT_EQ(linesOf(u"00 00", true, whole - 20), "00 00");
    EXPECT_EQ(linesOf(u"00 00", true, whole - 40), "00 /00");
}

TEST(SlideText, IsAsWideForItsHeightAtEverySize) {
    for (const char16_t* face : {u"Liberation Serif", u"Tahoma"}) {  // one that is there, and one that is not
        const auto widthAt = [face](int32_t size) {
            TextParagraph line = Paragraph(u"Decay Effects in Advertising");
            line.runs[0].format = {.faceName = face, .size = size, .bold = true, .italic = true};
            return LayoutShapeText({.paragraphs = {line}, .wraps = false}, {0, 0}).pieces.at(0).width /
                   (1.0 * size);
        };
        // The width divided by the size at 8000, where rounding hardly counts, is the measure for
        // the small sizes. They may differ from it by 0.2 percent, so advances rounded for each
        // letter at size 180 would show.
        const double exact = widthAt(8000);
        for (const int32_t size : {180, 240, 440, 560}) EXPECT_NEAR(widthAt(size) / exact, 1, 0.002) << size;
    }
}

TEST(SlideText, IsAsWideAsTheSignsThatAreDrawn) {
    const auto widthOf = [](const char16_t* text) {
        const std::vector<TextPiece> pieces =
            LayoutShapeText({.paragraphs = {Paragraph(text)}, .wraps = false}, {0, 0}).pieces;
        return pieces.at(0).width;
    };
    // The second pair has five code points against three: the vowel sign adds no width, and lam
    // and alef join into one sign. Adding up the widths of the single letters would give a wider
    // line.
    EXPECT_EQ(widthOf(u"10\u00A0km"), widthOf(u"10 km"));
    EXPECT_EQ(widthOf(u"\u0633\u064E\u0644\u0627\u0645"),
              widthOf(u"\uFEB3\uFEFC\uFEE1"));  // with a vowel sign
}

TEST(SlideText, BlanksToWriteOnAreKept) {
    ShapeTextFormat text{.paragraphs = {Paragraph(u"a:")}, .insets = {0, 0, 0, 0}};
    std::vector<TextRun>& runs = text.paragraphs[0].runs;
    runs.push_back({u"\t \t", {.size = 400, .underline = true}});
    // Gives the end of the visible text and the end including the blanks behind it.
    const auto ends = [&] {
        const TextPiece line = LayoutShapeText(text, {9000, 999}).pieces.at(0);
        return std::pair(line.width, line.width + line.spaceBehind);
    };
    const int32_t word = LayoutShapeText({.paragraphs = {Paragraph(u"a:")}}, {9000, 999}).pieces.at(0).width;
    // The first tab leads to 1440, the space goes a little past it, and the second tab leads to
    // 2880. These blanks count as space behind the word until a letter follows them.
    EXPECT_EQ(ends(), std::pair(word, 2 * 1440));
    runs.push_back(Paragraph(u"b").runs[0]);
    EXPECT_GT(ends().first, 2 * 1440);
    EXPECT_EQ(Lines(text, 9000), "a:   b");
}

TEST(SlideText, DistributedLettersFillTheirLine) {
    ShapeTextFormat text{.paragraphs = {Paragraph(u"abcd")}, .insets = {0, 0, 0, 0}};
    text.paragraphs[0].alignment = TextAlignment::distributed;
    const TextSpan span = LayoutShapeText(text, {4000, 999}).pieces.at(0).spans.at(0);
    const int32_t gap = span.format.letterSpacing;
    // The advances contain the gap, also the one after the last letter, where nothing follows.
    // Starting the sum at -gap takes that one off, and the rest must fill 4000 but for rounding.
    EXPECT_NEAR(std::accumulate(span.advances.begin(), span.advances.end(), -gap), 4000, 3);
}

TEST(SlideText, WordsOfStackedLettersAreAQuarterOfALetterApart) {
    const ShapeTextFormat stacked{.paragraphs = {Paragraph(u"ab cd")},
                                  .flow = ShapeTextFormat::Flow::stacked};
    EXPECT_EQ(LayoutShapeText(stacked, {9999, 999}).pieces.at(0).width, 4 * 400 + 100);
}

TEST(SlideText, SpacingAnchorAndIndentsPlaceTheLines) {
    ShapeTextFormat text{.paragraphs = {Paragraph(u"a"), Paragraph(u""), Paragraph(u"b")},
                         .insets = {100, 0, 100, 50},
                         .anchor = ShapeTextFormat::Anchor::bottom};
    for (TextParagraph& paragraph : text.paragraphs) {
        paragraph.bullet = Bullet{};
        paragraph.textIndent = 500;
        paragraph.spaceBefore = {TextSpacing::Unit::percent, 50};
    }
    text.paragraphs[2].alignment = TextAlignment::right;
    const LaidOutText out = LayoutShapeText(text, {4000, 3000});
    // A line of size 400 is 480 high, and half of that, 240, stands before the second and third
    // paragraphs but not before the first: 1440 + 480 = 1920.
    EXPECT_EQ(out.height, 3 * 480 + 2 * 240);
    ASSERT_EQ(out.pieces.size(), 4u);  // the empty paragraph has no bullet
    EXPECT_EQ(std::pair(out.pieces[0].x, out.pieces[1].x), std::pair(100, 600));
    EXPECT_EQ(out.pieces[3].x + out.pieces[3].width, 3900);
    // The text hangs from the bottom: 3000 less the inset of 50 and the 80 that the last line
    // needs below its baseline.
    EXPECT_EQ(out.pieces[3].baseline, 3000 - 50 - 80);
}

TEST(SlideText, LinesThatDoNotFitBelowTheOthersGoToTheNextColumn) {
    const ShapeTextFormat text{.paragraphs = std::vector(4, Paragraph(u"0")),
                               .insets = {0, 0, 0, 0},
                               .columns = 2,
                               .columnGap = 200};
    // Two columns of (2200 - 200) / 2 = 1000 hold two lines of 480 each, as a third would need
    // 1440. The second column begins at 1000 + 200 = 1200.
    const std::vector<TextPiece> pieces = LayoutShapeText(text, {2200, 1000}).pieces;
    ASSERT_EQ(pieces.size(), 4u);
    EXPECT_EQ(std::pair(pieces[1].x, pieces[2].x), std::pair(0, 1200));
    EXPECT_EQ(pieces[2].baseline, pieces[0].baseline);
}

TEST(SlideText, ListsCountOnOverDeeperLevelsAndBeginAgainAfterPlainText) {
    using enum BulletNumber::Digits;
    using enum BulletNumber::Punctuation;
    const BulletNumber outer{upperRoman, period, 1993}, inner{lowerLetter, parentheses, 26};
    const std::pair<int32_t, const BulletNumber*> items[] = {
        {0, &outer}, {1, &inner}, {1, &inner}, {0, &outer}, {1, &inner}, {0, nullptr}, {0, &outer}};
    ShapeTextFormat text;
    for (const auto& [level, scheme] : items) {
        TextParagraph& paragraph = text.paragraphs.emplace_back(Paragraph(u"x"));
        paragraph.level = level;
        if (scheme) paragraph.bullet = Bullet{*scheme};
    }
    // The inner list starts at 26, which is "z", and goes on to "aa". A paragraph of the outer
    // level makes it start again, whereas the outer list counts on to 1994 until plain text ends
    // it.
    EXPECT_EQ(Lines(text, 9000), "MCMXCIII. ~x/(z) ~x/(aa) ~x/MCMXCIV. ~x/(z) ~x/x/MCMXCIII. ~x");
}

TEST(SlideText, TheLevelsOfAListGoEverFurtherInWhateverTheIndent) {
    ShapeTextFormat text{.paragraphs = {Paragraph(u"a")}};
    text.paragraphs[0].bullet = Bullet{};
    text.paragraphs[0].level = 1;
    // This is close to the largest 32-bit value, 2,147,483,647, so adding further steps for the
    // deeper levels without a bound would overflow and put them out of order.
    text.paragraphs[0].firstLineIndent = text.paragraphs[0].textIndent = 2'000'000'000;
    CWpDocument document;
    document.m_Numbering = MakePart<CNumberingTable>();
    CFrame frame(FrameType::textBox);
    frame.setLineList(std::make_unique<CLineList>());
    TextConverter(document).ConvertShapeText(text, 0xFFFFFF, frame);
    EXPECT_TRUE(
        std::ranges::is_sorted(document.m_Numbering->getAt(0)->levels, {}, &CNumberingLevel::leftIndent));
}

}  // namespace
}  // namespace kx::ppt

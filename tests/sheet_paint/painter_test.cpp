/*
 * Draws fills, gradients and text on a small page in memory and judges them by the pixels that
 * changed; splines and line breaks are checked by the values returned. The usual path is to draw,
 * take the box from ink() and compare its edges with the wanted rectangle, with a few pixels to
 * spare for text. Drawings stay on the page, so a test that draws again either clears it with
 * fillTarget or covers what was there. The fixture is built anew for each test.
 */
#include "engine/sheet/paint/painter.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/rich_text.h"
#include "engine/sheet/paint/text_box.h"
#include "engine/sheet/style/fill.h"
#include "tests/paint/canvas.h"

namespace kx::sheet {
namespace {

class SheetPainting : public testing::Test {
protected:
    SheetPainting() { painter.setFont({.name = "Arial", .height = 240}); }

    // The box around all that is not white.
    SheetRect ink() const {
        SheetRect box;
        for (int32_t y = 0; y < page.bitmap.height(); ++y) {
            for (int32_t x = 0; x < page.bitmap.width(); ++x) {
                // The top left pixel serves as the background, so a drawing must leave that corner
                // free.
                if (page.at(x, y) == page.at(0, 0)) continue;
                if (box.hasArea())
                    box.unionWith({x, y, 1, 1});
                else
                    box = {x, y, 1, 1};
            }
        }
        return box;
    }

    // Page and workbook are declared before the painter, which is built from both of them.
    TestCanvas page{200, 120};
    xlsWorkbook workbook;
    Painter painter{page.painter, workbook, 96};
};

TEST_F(SheetPainting, FillsExactlyItsRectangleFromTheOriginWithinNestedClips) {
    // Moves drawing 10 to the right and 5 down, but not the clips, which are in pixels of the
    // page. The filled rectangle starts at 20,15 and is cut at 50 and 30, leaving 30 by 15.
    painter.offsetWindow(-10, -5);
    painter.fillAttr.set(xlsFillAttr::kSolid, ExplicitColor(0xFF0000));
    {
        const Painter::Clip outer(painter, {0, 0, 50, 100});
        const Painter::Clip inner(painter, {0, 0, 100, 30});
        EXPECT_TRUE(Painter::Clip(painter, {60, 0, 70, 10}).isEmpty());
        painter.fillRect({10, 10, 100, 100});
    }
    EXPECT_EQ(ink(), (SheetRect{20, 15, 30, 15}));
    // Both clips have ended with their block, so the full size appears.
    painter.fillSolidRect({10, 10, 100, 50}, kFirstStandardColor);
    EXPECT_EQ(ink(), (SheetRect{20, 15, 100, 50}));
}

TEST_F(SheetPainting, AGradientFromTheMiddleOfACellReachesAllFourSides) {
    painter.fillCellRect({0, 0, 200, 120},
                         {xlsFill::kPathGradient, ExplicitColor(0xFFFFFF), ExplicitColor(0x000000)});
    // With black and white alone the raw pixel value rises with brightness: the middle must still
    // be near the first colour and all four sides near the second.
    EXPECT_GT(page.at(100, 60), 0xC000);
    for (const auto& [x, y] : {std::pair(2, 60), {197, 60}, {100, 2}, {100, 117}})
        EXPECT_LT(page.at(x, y), 0x4000) << x << ',' << y;
}

TEST_F(SheetPainting, AFillWithoutAPictureOrWithEqualColoursIsSolid) {
    for (const int32_t kind : {62, 75, 76, 77}) {
        page.painter.fillTarget(255, 255, 255);
        painter.fillAttr.set(kind, kFirstStandardColor, kFirstStandardColor);
        painter.fillRect({10, 10, 20, 20});
        EXPECT_EQ(ink(), (SheetRect{10, 10, 20, 20})) << kind;
    }
}

TEST(SheetSplines, PassThroughTheirPoints) {
    const VxPoint points[] = {{0, 0}, {50, -40}, {100, 10}, {0, 0}};
    // Three stretches of 8 steps and the end point make 25, and each eighth point has to be a
    // given one exactly.
    const auto curve = splinePoints(points, 8, 0.5);
    ASSERT_EQ(curve.size(), 25u);
    for (size_t i = 0; i < 4; ++i) EXPECT_EQ(curve[8 * i], points[i]);
}

TEST_F(SheetPainting, LinesAreAsFullAsTheyCanBeAndLoseNoLetter) {
    // A fixed seed makes a failing round come up again.
    std::mt19937 random(7);
    for (int round = 0; round < 200; ++round) {
        std::u16string text, letters;
        // Odd rounds draw from all nine characters, even ones from the first seven, without hyphen
        // and line feed.
        for (int i = 0; i < 60; ++i) text += u"mmiiw  -\n"[random() % (round % 2 ? 9 : 7)];
        const int32_t width = 1 + random() % 120;
        for (const TextLine& line : breakLines(painter, text, width)) {
            letters += text.substr(line.start, line.end - line.start);
            // A line may be too wide only if it holds a single character, which cannot be split
            // further.
            EXPECT_TRUE(line.width <= width || line.end == line.start + 1);
            // Finds the end of the word after this line. The line was full if it would have been
            // too wide with that word; odd rounds are left out, since line feeds and hyphens end
            // lines early, and so is a last word with no blank after it.
            const size_t wordEnd = text.find_first_of(u" \n", text.find_first_not_of(u' ', line.end));
            if (round % 2 || wordEnd == text.npos) continue;
            EXPECT_GT(painter.measureText(text.substr(line.start, wordEnd - line.start)), width);
        }
        // Blanks may vanish at a break, so only the other characters are compared.
        std::erase_if(text, IsTextBlank);
        std::erase_if(letters, IsTextBlank);
        EXPECT_EQ(letters, text);
    }
    // CR LF is one break and an empty line counts as a line. A final line feed opens another line,
    // a final CR LF does not.
    EXPECT_EQ(breakLines(painter, u"a\r\nb\n\nc", 100).size(), 4u);
    EXPECT_EQ(breakLines(painter, u"a\n", 100).size(), 2u);
    EXPECT_EQ(breakLines(painter, u"a\r\n", 100).size(), 1u);
}

TEST_F(SheetPainting, TextGoesIntoTheCornerThatIsAskedFor) {
    const SheetRect box{20, 10, 160, 100};
    drawTextInRect(painter, u"Hello there", box, {TextAlignX::right, TextAlignY::bottom});
    EXPECT_NEAR(ink().right(), box.right(), 3);
    EXPECT_NEAR(ink().bottom(), box.bottom(), 4);

    // Arabic letters are joined, which makes them narrower.
    const std::u16string_view joined = u"\u0633\u0644\u0627\u0645 \u0639\u0644\u064A\u0643\u0645";
    page.painter.fillTarget(255, 255, 255);
    // The box is exactly as wide as the measured text, so measuring the letters unjoined would
    // leave a gap at the right.
    drawTextInRect(painter, joined, {box.x, box.y, painter.measureText(joined), box.height},
                   {TextAlignX::left});
    EXPECT_NEAR(ink().right(), box.x + painter.measureText(joined), 3);

    page.painter.fillTarget(255, 255, 255);
    // From character 6 on, the word THERE has more than twice the height of the first word.
    const RichRun runs[] = {{6, workbook.addFont({.name = "Arial", .height = 480})}};
    const RichTextView text{u"Hello THERE", runs, workbook.addFont({.name = "Arial", .height = 200})};
    drawShapeText(painter, text, box, TextAlignX::centre, TextAlignY::centre);
    EXPECT_NEAR(ink().centerX(), box.centerX(), 3);
    EXPECT_NEAR(ink().centerY(), box.centerY(), 3);
    EXPECT_NEAR(ink().width, measureRichText(painter, text).x, 4);
    EXPECT_EQ(layoutRichText(painter, text, 120).size(), 2u);
    // The second run starts at the very end of the text, and the empty line after the line feed
    // still has to count.
    EXPECT_EQ(layoutRichText(painter, {u"Hello\n", runs, text.defaultFont}, 120).size(), 2u);

    page.painter.fillTarget(255, 255, 255);
    // The run changes nothing but starts a new piece at the second word, so the width must be that
    // of the undivided text.
    const RichRun word[] = {{5, text.defaultFont}};
    const RichTextView mixed{joined, word, text.defaultFont};
    drawShapeText(painter, mixed, box, TextAlignX::right, TextAlignY::top);
    EXPECT_NEAR(ink().right(), box.right(), 3);
    EXPECT_NEAR(measureRichText(painter, mixed).x, painter.measureText(joined), 2);
}

TEST_F(SheetPainting, TextInSeveralFontsIsJustifiedShrunkAndStacked) {
    const SheetRect box{20, 10, 160, 100};
    const RichRun runs[] = {{5, workbook.addFont({.name = "Arial", .height = 400})}};
    RichTextView text{u"HHHH HHHH HHHHHHHH", runs, workbook.addFont({.name = "Arial", .height = 200})};
    drawShapeText(painter, text, box, TextAlignX::justify, TextAlignY::top);
    EXPECT_NEAR(ink().width, box.width, 4);

    const VxPoint whole = measureRichText(painter, text), stacked = measureStackedText(painter, text);
    EXPECT_GT(stacked.y, verticalTextHeight(painter, text.text) / 2);
    // The scale halves both directions of measuring; the tolerances leave room for rounding letter
    // by letter.
    text.scale = 0.5;
    EXPECT_NEAR(measureRichText(painter, text).x, whole.x / 2, 10);
    EXPECT_NEAR(measureStackedText(painter, text).y, stacked.y / 2, 12);
    page.painter.fillTarget(255, 255, 255);
    drawStackedText(painter, {u"HH", {}, text.defaultFont}, {20, 10});
    EXPECT_GT(ink().height, ink().width);
}

TEST_F(SheetPainting, OnlyLinesThatGoOnInTheNextAreJustified) {
    const SheetRect box{20, 10, 160, 100};
    const TextBoxFormat format{.horizontal = TextAlignX::justify, .wrap = true};
    // The first line ends at a line feed and so keeps its natural width, although the format asks
    // for justified lines.
    drawTextInRect(painter, u"H H \nH", box, format);
    EXPECT_NEAR(ink().width, painter.measureText(u"H H"), 4);
    // This wrapped text fills the width of the box and covers the earlier drawing, which is why
    // the page is not cleared.
    drawTextInRect(painter, u"HHHH HHHH HHHHHHHH", box, format);
    EXPECT_NEAR(ink().width, box.width, 4);

    page.painter.fillTarget(255, 255, 255);
    // A single line from right to left is not stretched either, but must start at the right edge.
    drawTextInRect(painter, u"\u05D0\u05D1", box,
                   {.horizontal = TextAlignX::justify, .wrap = true, .rightToLeft = true});
    EXPECT_NEAR(ink().right(), box.right(), 4);
}

TEST_F(SheetPainting, AccentsStayOnTheirLettersInTextFromTopToBottom) {
    // An e with its accent and a Thai letter with two marks above it are two units, as high
    // together as two plain letters.
    EXPECT_EQ(verticalTextHeight(painter, u"e\u0301\u0E17\u0E35\u0E48"), verticalTextHeight(painter, u"ab"));
    drawVerticalText(painter, u"e\u0301", {20, 10, 30, 100});
    EXPECT_LT(ink().height, painter.fontHeight() * 3 / 2);
}

TEST_F(SheetPainting, TextInSeveralFontsStandsWithThatInOne) {
    const SheetRect cell{10, 40, 160, 20};
    const uint16_t font = workbook.addFont({.name = "Arial", .height = 220});
    // Clears the page and sets the font anew for each drawing, since drawTextInRect uses the
    // painter's font while drawShapeText takes an index.
    const auto inkOf = [&](auto draw) {
        page.painter.fillTarget(255, 255, 255);
        painter.setFont(workbook.fonts[font]);
        draw();
        return ink();
    };
    for (const TextAlignY vertical : {TextAlignY::top, TextAlignY::centre, TextAlignY::bottom}) {
        const SheetRect plain = inkOf(
            [&] { drawTextInRect(painter, u"High gj", cell, {.vertical = vertical, .fullLines = true}); });
        const SheetRect rich = inkOf([&] {
            drawShapeText(painter, {u"High gj", {}, font}, cell, TextAlignX::left, vertical);
        });
        // The boxes must agree to the pixel, so that text does not jump when it is drawn the other
        // way.
        EXPECT_EQ(rich, plain) << static_cast<int>(vertical);
    }

    // In a cell this low, raised letters must not reach above the top nor lowered ones below the
    // bottom.
    for (const FontScript script : {FontScript::superscript, FontScript::subscript}) {
        const RichRun runs[] = {{2, workbook.addFont({.name = "Arial", .height = 220, .script = script})}};
        const SheetRect seen = inkOf([&] {
            drawShapeText(painter, {u"H gj", runs, font}, cell, TextAlignX::left, TextAlignY::bottom);
        });
        EXPECT_GE(seen.y, cell.y);
        EXPECT_LE(seen.bottom(), cell.bottom());
    }
}

}  // namespace
}  // namespace kx::sheet

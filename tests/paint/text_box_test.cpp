/*
 * Lays out text in a box on a white page and checks where each character went. The fixture owns
 * the page, the painter and a font whose letter widths are known, so the expected places can be
 * worked out by hand. Each test calls drawTextBox, which paints and also returns a cell for every
 * character; the tests mostly read these cells and look at the pixels only for the highlight.
 */
#include "engine/paint/text_box.h"

#include <gtest/gtest.h>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/font/text_measure.h"
#include "engine/paint/raster_painter.h"

namespace kx {
namespace {

using Horizontal = TextBoxStyle::Horizontal;
using Vertical = TextBoxStyle::Vertical;

// The page is created and filled before it is attached, and it is declared before the painter, so
// it outlives the painter that draws on it.
class TextBox : public testing::Test {
protected:
    TextBox() {
        m_page.create(200, 200);
        m_page.fill(0xFFFFFF);
        m_painter.attachBitmap(&m_page);
        m_font.setFaceName(u"바탕체");  // letters half as wide as high
        m_font.setSize(16);
    }

    EngineBitmap m_page;
    RasterPainter m_painter;
    CTextMeasure m_font;
};

// Ten letters of 8 are 80 wide in a box of 100, so they start at 30 on the right and at 20 in the
// centre. Centred vertically, the line height of 12 counts: 20 + (100 - 12) / 2 = 64. Broken lines
// lie 16 apart, the size of the font. A box of 40 holds five letters.
TEST_F(TextBox, PlacesAndBreaksLines) {
    struct Case {
        const char* what;
        TextBoxStyle style;
        int32_t right;
        const char16_t* text;
        std::vector<VxPoint> places;  // of the first character of each line
    };
    for (const Case& c : std::initializer_list<Case>{
             {"left", {.lineHeight = 12}, 110, u"abcdefghij", {{10, 20}}},
             {"right", {Horizontal::right, Vertical::top, false, false, 12}, 110, u"abcdefghij", {{30, 20}}},
             {"centre",
              {Horizontal::centre, Vertical::centre, false, false, 12},
              110,
              u"abcdefghij",
              {{20, 64}}},
             {"anywhere", {.wraps = true, .lineHeight = 12}, 50, u"abcdefgh", {{10, 20}, {10, 36}}},
             {"at words",
              {.wraps = true, .keepsWords = true, .lineHeight = 12},
              50,
              u"abc defg",
              {{10, 20}, {10, 36}}},
             {"between Thai syllables",
              {.wraps = true, .keepsWords = true, .lineHeight = 12},
              50,
              u"\u0E01\u0E48\u0E01\u0E48\u0E01\u0E48\u0E01\u0E48\u0E01\u0E48",
              {{10, 20}, {10, 36}}},
             {"between Thai letters",
              {.wraps = true, .keepsWords = true, .lineHeight = 12},
              50,
              u"\u0E01\u0E01\u0E01\u0E01\u0E01\u0E01\u0E01\u0E01",
              {{10, 20}, {10, 36}}},
         }) {
        const TextBoxLayout layout = drawTextBox(m_painter, m_font, {10, 20, c.right, 120}, c.style, c.text);
        // A cell is expected for each UTF-16 unit, including blanks and combining marks.
        ASSERT_EQ(layout.characters.size(), std::u16string_view(c.text).size()) << c.what;
        std::vector<VxPoint> places;
        for (const VxRect& cell : layout.characters) {
            EXPECT_LE(cell.right, c.right) << c.what;
            // A new top means a new line, so only the first cell of each line is kept.
            if (places.empty() || places.back().y != cell.top) places.push_back(cell.topLeft());
        }
        EXPECT_EQ(places, c.places) << c.what;
    }
}

// The text is all blanks, so a pixel that is not white comes from the highlight and not from a
// letter. The selected range {1, 4} comes out as characters 2 to 4, counted from 0.
TEST_F(TextBox, HighlightsAndReportsTheSelection) {
    const TextRange found[] = {{0, 1}}, selected[] = {{1, 4}};
    m_painter.state.opacity = 200;
    const TextBoxLayout layout =
        drawTextBox(m_painter, m_font, {10, 20, 110, 120}, {.lineHeight = 12}, u"      ", {found, selected});
    auto isPainted = [&](const VxRect& cell) {
        // Looks at one point inside the cell. A pixel takes two bytes, hence the factor, and only
        // the first of them is compared.
        const uint8_t* row = m_page.getBits() + (cell.top + 5) * m_page.getRowStride();
        return row[(cell.left + 4) * 2] != 0xFF;
    };
    std::vector<bool> painted;
    for (const VxRect& cell : layout.characters) painted.push_back(isPainted(cell));
    EXPECT_EQ(painted, (std::vector<bool>{false, false, true, true, true, false}));
    EXPECT_EQ(layout.firstSelected, layout.characters[2]);
    EXPECT_EQ(layout.lastSelected, layout.characters[4]);
    // Drawing the highlight must leave the caller's opacity as it was.
    EXPECT_EQ(m_painter.state.opacity, 200);
}

// Not even one letter fits here. Each line must take one all the same, or breaking the text would
// never get on.
TEST_F(TextBox, ABoxWithoutWidthTakesOneCharacterALine) {
    const TextBoxLayout layout =
        drawTextBox(m_painter, m_font, {10, 20, 10, 120}, {.wraps = true, .lineHeight = 12}, u"abc");
    ASSERT_EQ(layout.characters.size(), 3u);
    EXPECT_EQ(layout.characters[2].top - layout.characters[1].top, 16);
}

}  // namespace
}  // namespace kx

/*
 * Measures each UTF-16 unit once, splits the text into lines by those widths, then draws it
 * character by character, with any highlight filled in first. The same width table serves line
 * breaking, alignment and the cell rectangles, so the three agree. Lines cover the text in order
 * and without gaps, so the returned list has one cell per unit, at the index of that unit. The
 * font's colour is both input and working state: it is read before drawing, switched for
 * highlighted characters and set back at the end.
 */
#include "engine/paint/text_box.h"

#include <algorithm>
#include <numeric>

#include "engine/common/numbers.h"
#include "engine/common/scoped_value.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/font/text_measure.h"
#include "engine/image/font/thai_vietnamese.h"
#include "engine/paint/raster_painter.h"

namespace kx {

namespace {

struct HighlightColors {
    uint32_t found;
    uint32_t selected;
    uint32_t text;
    uint8_t opacity;
};
// White text selects the dark set below; text of another colour selects this one. Its opacity of
// 127 is about half of the 255 in the dark set.
constexpr HighlightColors kOnLightPage{0xBEBEBE, 0x969600, 0, 127};
constexpr HighlightColors kOnDarkPage{0x949494, 0x1A6DE0, kWhite, 255};

struct Line {
    size_t first = 0;
    size_t end = 0;
};

bool Contains(std::span<const TextRange> ranges, size_t index) {
    const auto i = static_cast<int32_t>(index);
    return std::any_of(ranges.begin(), ranges.end(),
                       [i](const TextRange& range) { return range.first <= i && i <= range.last; });
}

// Where the line ends when character `overflow` is the first that has no room.
size_t EndAtWord(std::u16string_view text, size_t first, size_t overflow) {
    if (IsSpaceChar(text[overflow])) return overflow;
    // The last break between letters that still fits. It is only a fallback: the scan goes on to
    // the left, because a space anywhere in the line wins over it.
    std::optional<size_t> betweenLetters;
    for (size_t i = overflow; i > first; --i) {
        if (IsSpaceChar(text[i])) return i + 1;
        const bool startsCluster = i + 1 < text.size() && IsCombiningMark(text[i + 1]);
        // No break may part a character from one that combines with it, so a base followed by a
        // combining mark counts as the start of a cluster, and the break goes before the base.
        if (!betweenLetters && (IsThai(text[i]) || startsCluster) && !IsThaiCombinable(text[i - 1], text[i]))
            betweenLetters = i;
    }
    return betweenLetters.value_or(overflow);
}

// With widths of 10, a box of 40 and "ab cd", the sum reaches 50 at index 4. When words are kept,
// the scan back finds the space at index 2, which gives the lines {0, 3} and {3, 5}.
std::vector<Line> BreakLines(std::u16string_view text, std::span<const int32_t> widths, int32_t boxWidth,
                             bool keepsWords) {
    std::vector<Line> lines;
    size_t first = 0;
    int32_t width = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        width += widths[i];
        // A character without width never starts a line, so a mark stays with the letter before it
        // even when that letter is already too wide.
        if (width <= boxWidth || widths[i] == 0) continue;
        const size_t end = keepsWords ? EndAtWord(text, first, i) : i;
        lines.push_back({first, end});
        first = i = end;  // which has room, however wide it is
        // The loop steps past `end` next, so the width of that character is counted here. Each
        // later break lies beyond `first`, which keeps the loop moving forward.
        width = widths[end];
    }
    lines.push_back({first, text.size()});
    return lines;
}

std::vector<int32_t> MeasureCharacters(CTextMeasure& font, std::u16string_view text) {
    std::vector<int32_t> widths;
    for (size_t i = 0; i < text.size(); ++i) widths.push_back(GetCharWidthThaiAware(font, text, i));
    return widths;
}

class TextBox {
public:
    TextBox(RasterPainter& painter, CTextMeasure& font, const VxRect& box, const TextBoxStyle& style,
            std::u16string_view text, const TextHighlights& highlights)
        : m_painter(painter),
          m_font(font),
          m_box(box),
          m_style(style),
          m_text(text),
          m_highlights(highlights),
          m_widths(MeasureCharacters(font, text)),
          m_color(font.getColor()),
          m_highlightColors(m_color == kWhite ? kOnDarkPage : kOnLightPage) {}

    TextBoxLayout draw() {
        const Line whole{0, m_text.size()};
        const int32_t textWidth = widthOf(whole), boxWidth = m_box.right - m_box.left;
        const bool wraps = m_style.wraps && textWidth > boxWidth;
        const ScopedValue opacity(m_painter.state.opacity, m_highlightColors.opacity);
        // The line count for the vertical position comes from the total width: 250 in a box of 100
        // gives 2 + 1 = 3.
        int32_t y = topOf(wraps ? DivOrZero(textWidth, boxWidth) + 1 : 1);
        for (const Line& line :
             wraps ? BreakLines(m_text, m_widths, boxWidth, m_style.keepsWords) : std::vector{whole}) {
            drawLine(line, y);
            // Lines are a third of their height apart, rounded down: a height of 20 gives a step
            // of 26.
            y += m_style.lineHeight + m_style.lineHeight / 3;
        }
        m_font.setColor(m_color);
        return std::move(m_layout);
    }

private:
    int32_t widthOf(const Line& line) const {
        return std::accumulate(m_widths.begin() + line.first, m_widths.begin() + line.end, 0);
    }

    int32_t topOf(int32_t lineCount) const {
        switch (m_style.vertical) {
            case TextBoxStyle::Vertical::centre:
                return m_box.top + (m_box.bottom - m_box.top) / 2 - lineCount * m_style.lineHeight / 2;
            case TextBoxStyle::Vertical::bottom:
                return m_box.bottom - (lineCount - 1) * m_style.lineHeight;
            default:
                return m_box.top;
        }
    }

    int32_t leftOf(const Line& line) const {
        switch (m_style.horizontal) {
            case TextBoxStyle::Horizontal::centre:
                // A line wider than the box sticks out equally on both sides: 140 in a box of 100
                // starts at 50 - 70 = -20 from the left edge.
                return m_box.left + (m_box.right - m_box.left) / 2 - widthOf(line) / 2;
            case TextBoxStyle::Horizontal::right:
                return m_box.right - widthOf(line);
            default:
                return m_box.left;
        }
    }

    void drawLine(const Line& line, int32_t y) {
        int32_t x = leftOf(line);
        for (size_t i = line.first; i < line.end; ++i) {
            drawCharacter(i, {x, y, x + m_widths[i], y + m_style.lineHeight});
            x += m_widths[i];
        }
    }

    void drawCharacter(size_t i, const VxRect& cell) {
        const bool isFound = Contains(m_highlights.found, i);
        // Found wins over selected even if found ranges are not shown. Such a character gets no
        // fill and does not count for the selected rectangles.
        const bool isSelected = !isFound && Contains(m_highlights.selected, i);
        // The character before may have left the highlight colour in the font.
        m_font.setColor(m_color);
        if (isSelected || (isFound && m_highlights.showsFound)) {
            m_painter.fillSolidRect(cell.left, cell.top, cell.right, cell.bottom,
                                    isSelected ? m_highlightColors.selected : m_highlightColors.found);
            m_font.setColor(m_highlightColors.text);
        }
        const ThaiPlacement place = ThaiMarkOffset(m_font, m_text, static_cast<int32_t>(i));
        // The Thai offset moves only the glyph. The fill and the recorded cell keep the plain
        // advance grid.
        m_font.drawString(m_painter, cell.left + place.advance + place.x, cell.top + place.y,
                          m_text.substr(i, UnitsOf(CharacterAt(m_text, i))));
        noteCell(cell, isSelected);
    }

    void noteCell(const VxRect& cell, bool isSelected) {
        // The first cell replaces the initial bounds, so that only drawn cells decide the extent.
        if (m_layout.characters.empty())
            m_layout.bounds = cell;
        else
            m_layout.bounds.unite(cell);
        m_layout.characters.push_back(cell);
        if (!isSelected) return;
        if (!m_layout.firstSelected) m_layout.firstSelected = cell;
        m_layout.lastSelected = cell;
    }

    RasterPainter& m_painter;
    CTextMeasure& m_font;
    const VxRect& m_box;
    const TextBoxStyle& m_style;
    std::u16string_view m_text;
    const TextHighlights& m_highlights;
    std::vector<int32_t> m_widths;
    // Must be declared before `m_highlightColors`, whose initializer reads it.
    uint32_t m_color;
    const HighlightColors& m_highlightColors;
    TextBoxLayout m_layout;
};

}  // namespace

TextBoxLayout drawTextBox(RasterPainter& painter, CTextMeasure& font, const VxRect& box,
                          const TextBoxStyle& style, std::u16string_view text,
                          const TextHighlights& highlights) {
    if (text.empty()) return {};
    return TextBox(painter, font, box, style, text, highlights).draw();
}

}  // namespace kx

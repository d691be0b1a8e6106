#include "engine/paint/text_box.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/text_measure.h"
#include "engine/image/font/thai_vietnamese.h"
#include "engine/paint/raster_painter.h"

namespace kx {

namespace {

constexpr uint32_t kWhite = 0xFFFFFF;

struct HighlightColors {
    uint32_t found;
    uint32_t selected;
    uint32_t text;
    uint8_t opacity;
};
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
    std::optional<size_t> betweenLetters;
    for (size_t i = overflow; i > first; --i) {
        if (IsSpaceChar(text[i])) return i + 1;
        const bool startsCluster = i + 1 < text.size() && text[i + 1] >= 0x0300 && text[i + 1] <= 0x036F;
        if (!betweenLetters && (IsThai(text[i]) || startsCluster) && !IsThaiCombinable(text[i - 1], text[i]))
            betweenLetters = i;
    }
    return betweenLetters.value_or(overflow);
}

std::vector<Line> BreakLines(std::u16string_view text, std::span<const int32_t> widths, int32_t boxWidth,
                             bool keepsWords) {
    std::vector<Line> lines;
    size_t first = 0;
    int32_t width = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        width += widths[i];
        if (width <= boxWidth || widths[i] == 0) continue;
        const size_t end = keepsWords ? EndAtWord(text, first, i) : i;
        lines.push_back({first, end});
        first = i = end;  // which has room, however wide it is
        width = widths[end];
    }
    lines.push_back({first, text.size()});
    return lines;
}

}  // namespace

TextBoxLayout drawTextBox(RasterPainter& painter, CTextMeasure& font, const VxRect& box,
                          const TextBoxStyle& style, std::u16string_view text,
                          const TextHighlights& highlights) {
    TextBoxLayout layout;
    if (text.empty()) return layout;

    std::vector<int32_t> widths;
    for (size_t i = 0; i < text.size(); ++i) widths.push_back(GetCharWidthThaiAware(font, text, i));
    auto widthOf = [&](const Line& line) {
        int32_t width = 0;
        for (size_t i = line.first; i < line.end; ++i) width += widths[i];
        return width;
    };

    const int32_t boxWidth = box.right - box.left;
    const int32_t height = style.lineHeight;
    const Line whole{0, text.size()};
    const int32_t textWidth = widthOf(whole);
    const bool wraps = style.wraps && textWidth > boxWidth;
    const int32_t expectedLines = wraps ? DivOrZero(textWidth, boxWidth) + 1 : 1;

    int32_t y = box.top;
    if (style.vertical == TextBoxStyle::Vertical::centre)
        y += (box.bottom - box.top) / 2 - expectedLines * height / 2;
    else if (style.vertical == TextBoxStyle::Vertical::bottom)
        y = box.bottom - (expectedLines - 1) * height;

    const uint32_t color = font.getColor();
    const HighlightColors& colors = color == kWhite ? kOnDarkPage : kOnLightPage;
    const uint8_t opacity = std::exchange(painter.state.opacity, colors.opacity);

    for (const Line& line :
         wraps ? BreakLines(text, widths, boxWidth, style.keepsWords) : std::vector{whole}) {
        int32_t x = box.left;
        if (style.horizontal == TextBoxStyle::Horizontal::right)
            x = box.right - widthOf(line);
        else if (style.horizontal == TextBoxStyle::Horizontal::centre)
            x += boxWidth / 2 - widthOf(line) / 2;

        for (size_t i = line.first; i < line.end; ++i) {
            const VxRect cell{x, y, x + widths[i], y + height};
            const bool isFound = Contains(highlights.found, i);
            const bool isSelected = !isFound && Contains(highlights.selected, i);
            font.setColor(color);
            if (isSelected || (isFound && highlights.showsFound)) {
                painter.fillSolidRect(cell.left, cell.top, cell.right, cell.bottom,
                                      isSelected ? colors.selected : colors.found);
                font.setColor(colors.text);
            }
            const ThaiPlacement place = ThaiMarkOffset(font, text, static_cast<int32_t>(i));
            font.drawString(painter, x + place.advance + place.x, y + place.y,
                            text.substr(i, UnitsOf(CharacterAt(text, i))));

            if (layout.characters.empty())
                layout.bounds = cell;
            else
                layout.bounds.unite(cell);
            layout.characters.push_back(cell);
            if (isSelected) {
                if (!layout.firstSelected) layout.firstSelected = cell;
                layout.lastSelected = cell;
            }
            x += widths[i];
        }
        y += height + height / 3;
    }
    font.setColor(color);
    painter.state.opacity = opacity;
    return layout;
}

}  // namespace kx

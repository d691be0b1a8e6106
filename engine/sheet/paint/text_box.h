// Text of one font, the painter's, in a rectangle: broken into lines, aligned and drawn. Texts are in logical
// order; Hebrew and Arabic are reordered line by line. To clip, hold a Painter::Clip.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/sheet/paint/sheet_rect.h"

namespace kx::sheet {

class Painter;

enum class TextAlignX : uint8_t { left, centre, right, justify };  // except the last line of a paragraph
enum class TextAlignY : uint8_t { top, centre, bottom };

struct TextBoxFormat {
    TextAlignX horizontal = TextAlignX::left;
    TextAlignY vertical = TextAlignY::top;
    bool wrap = false;
    bool rightToLeft = false;
    // As in cells: lines are as high as ascent and descent. Otherwise they are as high as the font size.
    bool fullLines = false;
};

struct TextLine {
    size_t start = 0;
    size_t end = 0;     // behind its last character
    int32_t width = 0;  // pixels, without the blanks that it ends in
    friend bool operator==(const TextLine&, const TextLine&) = default;
};

// Lines end at line ends, and else behind a hyphen or a blank. A word that is wider than a line is divided;
// each line takes at least one character. An empty line follows a line feed at the end.
std::vector<TextLine> breakLines(const Painter& painter, std::u16string_view text, int32_t width);

// Breaks the text into lines if the format wraps, and aligns them in the rectangle.
void drawTextInRect(Painter& painter, std::u16string_view text, const SheetRect& rect, TextBoxFormat format);
// Lines that are broken already, from the rectangle's top on; the whole is turned about the rectangle's
// centre.
void drawRotatedLines(Painter& painter, std::u16string_view text, std::span<const TextLine> lines,
                      const SheetRect& rect, TextAlignX alignment, int32_t degrees);
// One character below the other.
int32_t verticalTextHeight(const Painter& painter, std::u16string_view text);
void drawVerticalText(Painter& painter, std::u16string_view text, const SheetRect& rect);

constexpr bool IsTextBlank(char16_t unit) {
    return unit == u' ' || unit == u'\t' || unit == u'\r' || unit == u'\n';
}

}  // namespace kx::sheet

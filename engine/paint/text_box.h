// Draws a text in a rectangle: aligned, on one or more lines, with highlighted ranges.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CTextMeasure;
class RasterPainter;

struct TextBoxStyle {
    enum class Horizontal : uint8_t { left, centre, right };
    enum class Vertical : uint8_t { top, centre, bottom };  // for `bottom`, the last line is at the bottom

    Horizontal horizontal = Horizontal::left;
    Vertical vertical = Vertical::top;
    bool wraps = false;       // a text wider than the box
    bool keepsWords = false;  // breaks lines at spaces and between Thai syllables only
    int32_t lineHeight = 0;
};

// A range of character indexes, including both ends. Characters in both lists are highlighted as found.
struct TextRange {
    int32_t first = 0;
    int32_t last = 0;
};
struct TextHighlights {
    std::span<const TextRange> found;
    std::span<const TextRange> selected;
    bool showsFound = false;
};

// The rectangles of the drawn characters.
struct TextBoxLayout {
    std::vector<VxRect> characters;
    VxRect bounds;  // empty without characters
    std::optional<VxRect> firstSelected;
    std::optional<VxRect> lastSelected;
};

TextBoxLayout drawTextBox(RasterPainter& painter, CTextMeasure& font, const VxRect& box,
                          const TextBoxStyle& style, std::u16string_view text,
                          const TextHighlights& highlights = {});

}  // namespace kx

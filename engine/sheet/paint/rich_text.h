// Text in several fonts of the workbook, as text boxes, shapes and comments have it.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/sheet/model/cells/cell.h"
#include "engine/sheet/paint/text_box.h"

namespace kx::sheet {

struct RichTextView {
    std::u16string_view text;
    std::span<const RichRun> runs;
    uint16_t defaultFont = 0;  // before the first run
    double scale = 1;          // of all fonts
};

// In pixels at the painter's zoom.
struct RichLine {
    struct Piece {
        uint16_t font = 0;
        std::u16string_view text;
        int32_t width = 0;
    };
    std::vector<Piece> pieces;
    int32_t width = 0;
    int32_t ascent = 0;  // from its top to the baseline
    int32_t height = 0;
    size_t paragraph = 0;
};

// Lines end at line ends, and else behind the last blank that keeps them within `width`. An empty line
// follows a line feed at the end. All these functions change the painter's font.
std::vector<RichLine> layoutRichText(Painter& painter, const RichTextView& text, int32_t width);
// The size of the text when it is not wrapped, or no wider than `width`.
VxPoint measureRichText(Painter& painter, const RichTextView& text, int32_t width = INT32_MAX);
// In the colours of its fonts, turned about the rectangle's centre. Lines that begin below it are left out.
void drawShapeText(Painter& painter, const RichTextView& text, const SheetRect& rect, TextAlignX horizontal,
                   TextAlignY vertical, int32_t degrees = 0);

// One character below the other.
VxPoint measureStackedText(Painter& painter, const RichTextView& text);
// In the colours of its fonts.
void drawStackedText(Painter& painter, const RichTextView& text, VxPoint at);

struct ShapeTextFormat {
    // One for each paragraph; the last one also applies to those that follow, and an empty list means left.
    std::span<const TextAlignX> horizontal;
    TextAlignY vertical = TextAlignY::top;
    bool wrap = true;
    // Without it, the text goes by its first letter, and left is where its lines begin.
    std::optional<bool> rightToLeft;
};
void drawShapeText(Painter& painter, const RichTextView& text, const SheetRect& rect,
                   const ShapeTextFormat& format, int32_t degrees);

}  // namespace kx::sheet

// Computes the extra character spacing of justified lines.
#pragma once

#include <cstdint>
#include <span>

namespace kx {

class CTextMeasure;
struct MemoFontRecord;
struct MemoTextBlock;

// Converts twips to pixels of the view.
struct ViewScale {
    int32_t zoom = 100;  // percent
    int32_t xDpi = 96;
    int32_t yDpi = 96;
};

// The difference in pixels between the widths of the line and its text, positive or negative, and the number
// of places that it is distributed over: the spaces of a stretched line, or all characters if it has no
// spaces or is too long.
struct LineJustification {
    int32_t room = 0;
    int32_t places = 0;
    bool isAtSpaces = false;
};

// Returns a measure for text in this font, in twips.
CTextMeasure MeasureOf(const MemoFontRecord& font, const ViewScale& view);

// The width of a character including the letter spacing of the font.
int32_t SpacedWidth(const CTextMeasure& measure, const MemoFontRecord& font, std::u16string_view text,
                    size_t index);

// The block is one line, and its text has this width in twips.
LineJustification JustifyTextBlockLine(const MemoTextBlock& block, const ViewScale& view, int32_t textWidth);

}  // namespace kx

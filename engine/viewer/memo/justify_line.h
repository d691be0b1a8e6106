// How much further apart the characters of a line are when it fills its width.
#pragma once

#include <cstdint>
#include <span>

namespace kx {

class CTextMeasure;
struct MemoFontRecord;
struct MemoTextBlock;

// What the view makes of twips.
struct ViewScale {
    int32_t zoom = 100;  // percent
    int32_t xDpi = 96;
    int32_t yDpi = 96;
};

// Pixels between the line's width and that of its text, either way, and the places that share them: the
// spaces of a line that is stretched, or all characters when it has none or is too long.
struct LineJustification {
    int32_t room = 0;
    int32_t places = 0;
    bool isAtSpaces = false;
};

// Measures text in this font, in twips.
CTextMeasure MeasureOf(const MemoFontRecord& font, const ViewScale& view);

// Of a character, with what the font adds behind each.
int32_t SpacedWidth(const CTextMeasure& measure, const MemoFontRecord& font, std::u16string_view text,
                    size_t index);

// The block is one line, and its text has this width in twips.
LineJustification JustifyTextBlockLine(const MemoTextBlock& block, const ViewScale& view, int32_t textWidth);

}  // namespace kx

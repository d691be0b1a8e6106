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

// All in pixels. A line is stretched at its spaces, or between all characters when it has none or is too
// long; then the distances are negative.
struct LineJustification {
    int32_t gap = 0;  // between the line's width and that of its text, either way
    int32_t spaces = 0;
    int32_t perSpace = 0;
    int32_t perCharacter = 0;
    int32_t remainder = 0;  // left over by the whole pixels above
};

// Measures text in this font, in twips.
CTextMeasure MeasureOf(const MemoFontRecord& font, const ViewScale& view);

// Of a character, with what the font adds behind each.
int32_t SpacedWidth(const CTextMeasure& measure, const MemoFontRecord& font, std::u16string_view text,
                    size_t index);

// The block is one line. Its first paragraph has been measured already, in twips.
LineJustification JustifyTextBlockLine(const MemoTextBlock& block, std::span<const MemoFontRecord> fonts,
                                       const ViewScale& view, int32_t firstParagraphWidth);

}  // namespace kx

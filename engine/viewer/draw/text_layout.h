// Where the characters of a text block are on the page.
//
// A block is a line of text. It begins at the block's x, and its baseline is the block's y, the lower edge.
// Other fonts than those that the document was made with are a little wider or narrower: then the characters
// share the difference, so that the text keeps its end. In a block that is much wider than its text, the
// text is aligned as a whole.
//
// Line ends in the text make further lines, of which the last one is at the block's y. For the screen's
// width text has been broken into lines already (MemoTextBlock::m_ReflowLines).
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/image/font/text_measure.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct MemoFontRecord;
struct MemoTextBlock;

// A stretch of one font on one line, as it is drawn from left to right. All in pixels of the page.
struct PlacedText {
    struct Character {
        char16_t unit;
        int32_t x;
        int32_t width;
        uint32_t position;  // in the block, counted over its paragraphs
    };

    CTextMeasure font;
    const MemoFontRecord* style;
    int32_t size;
    int32_t ascent;
    int32_t descent;
    int32_t rise;   // of its line above the block's y
    int32_t shift;  // likewise, of a superscript above its line
    std::vector<Character> characters;

    std::u16string text() const;
};

// Also composes letters and their marks in the block itself.
std::vector<PlacedText> LayoutTextBlock(const PageView& view, MemoTextBlock& block);

}  // namespace kx

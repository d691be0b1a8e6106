// Computes the positions of the characters of a text block on the page.
//
// A block is a line of text. It begins at the block's x, and its baseline is the block's y, the lower edge.
// Substitute fonts are a little wider or narrower than those of the document: then the difference is
// distributed over the characters, so that the text keeps its width. In a block that is much wider than its
// text, the text is aligned as a whole.
//
// Line breaks in the text produce further lines, of which the last one is at the block's y. For the reflow
// view the text has already been broken into lines (MemoTextBlock::m_ReflowLines).
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/image/font/text_measure.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct MemoFontRecord;
struct MemoTextBlock;

// A glyph run: text of one font on one line, in drawing order from left to right. All values are in pixels of
// the page.
struct PlacedText {
    struct Character {
        char16_t unit;
        int32_t x;
        int32_t width;
        uint32_t position;  // index in the block, counted over all paragraphs
    };

    CTextMeasure font;
    const MemoFontRecord* style;
    int32_t size;
    int32_t ascent;
    int32_t descent;
    int32_t rise;   // the height of its line above the block's y
    int32_t shift;  // the height of a superscript above its line
    std::vector<Character> characters;

    std::u16string text() const;
};

// Finds the characters of a block in its paragraphs, of which a long text has thousands.
class CharacterIndex {
public:
    explicit CharacterIndex(const MemoTextBlock& block);

    struct Place {
        size_t paragraph;
        size_t character;
    };
    // `position` counts over all paragraphs. Behind the last character it is the end of the last one.
    Place find(size_t position) const;

private:
    std::vector<size_t> m_starts;
};

// Also composes letters with their combining marks in the block itself.
std::vector<PlacedText> LayoutTextBlock(const PageView& view, MemoTextBlock& block);

}  // namespace kx

// Breaks the text of a shape into lines, and places those in a box. Twips, from the box's top left corner;
// vertical text is laid out in a rotated box.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/ppt/model/slide_text.h"

namespace kx::ppt {

// Characters of one font. They are drawn at `format.size`, even if they are superscript or subscript.
struct TextSpan {
    std::u16string text;
    TextRunFormat format;
    std::u16string link;
    std::vector<int32_t> advances;  // one for each unit
};

// A bullet, or the text of a line between two tabs. If white space follows before the next piece, it ends
// with a space, so that words are separated when the text is searched, read aloud or laid out again.
struct TextPiece {
    std::vector<TextSpan> spans;
    SharedBytes picture;  // of a bullet without spans, which stands on the baseline
    int32_t pictureHeight = 0;
    size_t paragraph = 0;
    int32_t x = 0;
    int32_t baseline = 0;
    int32_t width = 0;         // without that space
    int32_t spaceBehind = 0;   // its width
    int32_t size = 0;          // the largest of its line
    bool isStretched = false;  // it must fill its width
};

struct LaidOutText {
    std::vector<TextPiece> pieces;
    int32_t height = 0;  // of all lines, without the insets
};

LaidOutText LayoutShapeText(const ShapeTextFormat& text, VxPoint boxSize);

}  // namespace kx::ppt

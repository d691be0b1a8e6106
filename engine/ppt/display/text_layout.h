// Breaks the text of a shape into lines, and places those in a box. Twips, from the box's top left corner;
// vertical text is laid out as if the box were turned to read it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/ppt/model/slide_text.h"

namespace kx::ppt {

// Characters of one font. They are shown at `format.size`, be they raised or lowered.
struct TextSpan {
    std::u16string text;
    TextRunFormat format;
    std::u16string link;
    std::vector<int32_t> advances;  // one for each unit
};

// A bullet, or what a line has between its tabs. Where white space parts it from the next piece, it ends with
// a space, so that its words stay apart wherever the text is searched, read aloud or laid out anew.
struct TextPiece {
    std::vector<TextSpan> spans;
    size_t paragraph = 0;
    int32_t x = 0;
    int32_t baseline = 0;
    int32_t width = 0;        // without that space
    int32_t spaceBehind = 0;  // its width
    int32_t size = 0;          // the largest of its line
    bool isStretched = false;  // it is to fill its width
};

struct LaidOutText {
    std::vector<TextPiece> pieces;
    int32_t height = 0;  // of all lines, without the insets
};

LaidOutText LayoutShapeText(const ShapeTextFormat& text, VxPoint boxSize);

}  // namespace kx::ppt

// The gap between two paragraphs. In letters it is the larger of the spaces below and above them; in notes,
// web pages and slides both are there.
#pragma once

#include <cstdint>

namespace kx {

struct ParagraphGap {
    int32_t below = 0;  // the upper paragraph
    int32_t above = 0;  // the lower one
};

// Makes a gap as wide where both spaces are there, or the larger one, as it is where that is otherwise.
ParagraphGap convertGap(ParagraphGap gap, bool addsThere);

}  // namespace kx

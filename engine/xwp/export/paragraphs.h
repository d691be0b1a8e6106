// A text as writers walk it: paragraph by paragraph, wherever the layout has broken its lines and pages.
#pragma once

#include <vector>

#include "engine/xwp/model/text_char.h"

namespace kx {

class CLine;
class CWpDocument;

struct Paragraph {
    CLine* firstLine = nullptr;  // has its attributes, style, list and section
    CLine* lastLine = nullptr;

    // Up to its mark, which only the last paragraph of a text may lack. A divided table has one anchor here,
    // that of its first part.
    std::vector<CTextChar> getChars() const;
};

// The space above a paragraph as word processors count it: where two spaces meet, theirs is the larger, while
// that of notes and web pages is the sum.
int32_t getCollapsingSpaceBefore(const CWpDocument& document, const CLine& first);

// From this line to the end of its text, through all linked frames. None for null.
std::vector<Paragraph> CollectParagraphs(CLine* first);

}  // namespace kx

// The paragraphs of a text for writers, independent of line and page breaks of the layout.
#pragma once

#include <vector>

#include "engine/xwp/model/text_char.h"

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

struct Paragraph {
    CLine* firstLine = nullptr;  // has its attributes, style, list and section
    CLine* lastLine = nullptr;

    // Including its mark, which only the last paragraph of a text may not have. A divided table has one
    // anchor here, that of its first part. Each character has the attributes of its own script.
    std::vector<CTextChar> getChars(const CWpDocument& document) const;
};

// From this line to the end of its text, through all linked frames. None for null.
std::vector<Paragraph> CollectParagraphs(CLine* first);

// Whether the lines in tables are as high as those of the page's grid.
bool SnapsToGridInTables(const CWpDocument& document);

// Whether a drawing has a format for the text that somebody may type into it, such as the centre for a shape.
// A file keeps that with the text, even when there is none yet.
bool hasFormatForText(const CFrame& drawing);

}  // namespace kx

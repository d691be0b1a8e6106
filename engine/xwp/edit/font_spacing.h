// Paragraphs of office files are spaced in lines of their largest text, or of the section's grid, and the
// model has that in percent of the font size. So when an edit changes the font, its size or the script of
// such a paragraph, the percentage follows, or the text would lie elsewhere once the file is reopened.
#pragma once

#include <vector>

#include "engine/xwp/text/line_spacing.h"
#include "engine/xwp/text/range.h"

namespace kx {

class CTextCharArray;

class FontSpacing {
public:
    // Before the edit.
    FontSpacing(CWpDocument& document, const CRange& range);
    // For text that is inserted at a place, or deleted from a range. Most has the font, size and script of
    // what stands in front of it, and changes nothing.
    FontSpacing(CWpDocument& document, const CRange& range, const CTextCharArray& text);
    // After it, and before the layout, with the range where these paragraphs are now: more or fewer, when the
    // edit divided or joined them. It belongs to the same undo step. Spacing that the user has chosen stays.
    void follow(const CRange& range) const;

private:
    CWpDocument& m_document;
    std::vector<LineMeasure> m_before;
};

}  // namespace kx

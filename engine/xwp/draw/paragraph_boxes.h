// Paints the shading and borders of paragraphs, and the separators of notes, headers and footers.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CLine;
class TextCanvas;

// Of a placed line with its paragraph's indents and border distances, along and across the lines.
VxRect getParagraphBox(const TextCanvas& canvas, const CLine& line);

// Adjacent paragraphs with equal shading or borders share one box. These functions paint the boxes of the
// lines from `from` up to `end`, exclusive, which must include all visible ones; a null `end` is the end of
// the frame.
void paintParagraphShading(TextCanvas& canvas, CLine* from, const CLine* end);
void paintParagraphBorders(TextCanvas& canvas, CLine* from, const CLine* end);

// The separator of a note area, header or footer, if the document has one.
void paintNoteSeparator(const TextCanvas& canvas);
// Above the line with which the endnotes begin.
void paintEndnoteSeparator(const TextCanvas& canvas, const CLine& first);

}  // namespace kx

// What is painted around paragraphs: their shading, their borders, and the lines that set notes, headers and
// footers off from the text.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CLine;
class TextCanvas;

// Of a placed line with its paragraph's indents and border distances, along and across the lines.
VxRect getParagraphBox(const TextCanvas& canvas, const CLine& line);

// Neighbouring paragraphs that are shaded or bordered alike share one box. These paint the boxes of the lines
// from `from` on and before `end`, which must be all that can be seen; a null `end` is the frame's.
void paintParagraphShading(TextCanvas& canvas, CLine* from, const CLine* end);
void paintParagraphBorders(TextCanvas& canvas, CLine* from, const CLine* end);

// Of a note area, header or footer, where the document asks for one.
void paintNoteSeparator(const TextCanvas& canvas);
// Above the line with which the endnotes begin.
void paintEndnoteSeparator(const TextCanvas& canvas, const CLine& first);

}  // namespace kx

// Lays out frames whose text does not continue in another one: text boxes, headers and footers. Some adapt
// their size to the text; others hide the text that does not fit, and align it at the top, middle or bottom.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class LayoutPass;

// Lays out the content of a frame: its text, its members, or an undivided table. Not for columns, note areas
// and single cells.
void layOutContent(LayoutPass& pass, CFrame& frame);

// The text of a frame that keeps its size.
void layOutFixedText(LayoutPass& pass, CFrame& frame);
// Aligns the text, which must be at the top and have this depth, as the frame's text anchor says.
void applyVerticalAlignment(LayoutPass& pass, CFrame& frame, int32_t depth);
// Moves the lines before `end` down, with the frames that are placed by them. Null for all lines.
void shiftLines(LayoutPass& pass, CFrame& frame, const CLine* end, int32_t shift);

}  // namespace kx

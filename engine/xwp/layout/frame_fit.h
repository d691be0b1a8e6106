// Frames whose text goes on nowhere else: text boxes, headers and footers. Some take the size of their text,
// the others hide what does not fit, and put it at their top, middle or bottom.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class LayoutPass;

// What a frame holds, where the frame is: its text, its members, or a table in one piece. Columns, note
// areas and single cells are not laid out alone.
void layOutContent(LayoutPass& pass, CFrame& frame);

// The text of a frame that keeps its size.
void layOutFixedText(LayoutPass& pass, CFrame& frame);
// Moves text that is at the top and needs this depth to where the frame's text anchor wants it.
void applyVerticalAlignment(LayoutPass& pass, CFrame& frame, int32_t depth);

}  // namespace kx

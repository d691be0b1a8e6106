// The distances of a text from the box of its frame are those of the room that the frame's form leaves it,
// and the text's own ones from that room. A new size or form changes only the former.
#pragma once

namespace kx {

class CFrame;
struct FrameInsets;

FrameInsets getOwnTextInsets(const CFrame& frame);
// After the change. The text must then be laid out.
void fitTextIntoForm(CFrame& frame, const FrameInsets& own);

}  // namespace kx

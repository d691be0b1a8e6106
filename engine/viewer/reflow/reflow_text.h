// Breaks text into lines for the reflow view. Lines end before a space, or beside a character of the scripts
// that write without them.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/reflow/reflow_view.h"

namespace kx {

// A character of a block, with the font's size and its own width in twips.
struct FlowCharacter {
    int32_t paragraph = 0;
    int32_t index = 0;
    char16_t unit = 0;
    int32_t width = 0;
    int32_t fontSize = 0;
};

// Of all paragraphs, which are one text here.
std::vector<FlowCharacter> MeasureFlow(const ReflowView& view, const MemoTextBlock& block);
// How many characters fit into a line. At least one does when the line is empty; otherwise all may belong on
// the next.
size_t CountFitting(std::span<const FlowCharacter> text, int32_t width, bool lineIsEmpty);
int32_t WidthOf(std::span<const FlowCharacter> text);

// Sets the block below `y`, which moves to its lower edge. A block without paragraphs stays as it is.
void ReflowTextBlock(const ReflowView& view, MemoTextBlock& block, int32_t& y);

}  // namespace kx

// Breaks text into lines for the reflow view. Lines break before a space, or next to a character of a script
// without spaces.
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

// Returns the characters of all paragraphs as one text.
std::vector<FlowCharacter> MeasureFlow(const ReflowView& view, const MemoTextBlock& block);
// How many characters fit into a line: at least one if the line is empty; otherwise the result may be 0.
size_t CountFitting(std::span<const FlowCharacter> text, int32_t width, bool lineIsEmpty);
int32_t WidthOf(std::span<const FlowCharacter> text);

// Places the block below `y`, and moves `y` to its lower edge. A block without paragraphs is unchanged.
void ReflowTextBlock(const ReflowView& view, MemoTextBlock& block, int32_t& y);

}  // namespace kx

// Text blocks in the scripts that are not drawn as they are stored: Hebrew, Arabic, and letters in
// several characters.
#pragma once

#include <cstddef>
#include <vector>

namespace kx {

struct MemoTextBlock;

// Fills `drawn` with the block in visual order, from left to right, and returns for each of its characters
// the position in the block, counted over all paragraphs. When the block needs no reordering, `drawn` stays
// unchanged and the result is empty.
std::vector<size_t> ReorderTextBlock(const MemoTextBlock& block, MemoTextBlock& drawn);

// Also keeps the marks of the characters in step.
void ComposeTextBlock(MemoTextBlock& block);

}  // namespace kx

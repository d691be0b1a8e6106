// Text blocks in the scripts that are not drawn as they are stored: Hebrew, Arabic and Vietnamese.
#pragma once

#include <cstddef>
#include <vector>

namespace kx {

struct MemoTextBlock;

// Fills `drawn` with the block as it is drawn from left to right, and answers where each of its characters
// is in the block, counted over all paragraphs. Leaves it as it is, and answers nothing, when the block needs
// none.
std::vector<size_t> ReorderTextBlock(const MemoTextBlock& block, MemoTextBlock& drawn);

// Also keeps the marks of the characters in step.
void ComposeVietnameseTextBlock(MemoTextBlock& block);

}  // namespace kx

// Finds the text at a height of a page of objects, and its height in another layout: what a reader has at the
// top of the screen stays there. A search begins there, too.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/viewer/memo/memo_search.h"

namespace kx {

class MemoPage;
struct EngineContext;

// Heights are those of the layout that the page has now, in twips.

// How much of the current page is scrolled off the top of the screen. The view may still have its size in
// another layout.
int32_t HeightAboveScreen(const EngineContext& context);
// The first character of which at least half is below this height; none when all text is above it.
MemoPlace FindTopText(const MemoPage& page, int32_t height);
// In the reflow view, its line.
MemoStretch FindTopLine(const MemoPage& page, int32_t height);
// The top of its line. Empty when the page has no such text.
std::optional<int32_t> TopOfText(const MemoPage& page, const MemoPlace& text);

}  // namespace kx

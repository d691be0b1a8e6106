// Brings found and selected text into sight.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;

// Scrolls the current page so that the current match on it (MemoObject::search) can be seen, as far as can be
// in the middle of the screen.
void ShowMatch(EngineContext& context);

// The same for a place of the page that is known: it begins at this pixel, as far as there is to see.
void ScrollPageTo(EngineContext& context, VxPoint pixel);

// After the marks of a page have changed: has the pages on the screen drawn anew.
void RedrawMarks(EngineContext& context);

}  // namespace kx

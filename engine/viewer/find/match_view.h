// Scrolls found and selected text into view.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;

// Scrolls the current page to its current match (MemoObject::m_Search), if possible to the middle of the
// screen.
void ShowMatch(EngineContext& context);

// Scrolls the current page so that the view begins at this pixel, within the scroll range.
void ScrollPageTo(EngineContext& context, VxPoint pixel);

// Redraws the pages on the screen after the marks of a page have changed.
void RedrawMarks(EngineContext& context);

}  // namespace kx

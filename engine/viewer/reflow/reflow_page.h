// The reflow view shows a page of objects as one column that fits the width of the screen: text is broken
// anew, pictures are made to fit, and all of it is from top to bottom in the order of the page.
//
// The items keep their places on the page; where they are in the column is their override rectangle
// (memo_element.h). The page's own size becomes that of the column.
#pragma once

#include <cstdint>

#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;

// Lays out the current page for the present zoom, which is raised to the smallest one if need be.
void ReflowCurrentPage(EngineContext& context);

// Whether the page is laid out for the present zoom and screen.
bool IsReflowCurrent(const PageView& view);
// Whether it was laid out at all: then it has lost its size, and must be read again to be shown as it is.
bool WasReflowed(const PageView& view);

}  // namespace kx

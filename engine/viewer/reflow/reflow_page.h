// The reflow view shows a page of objects as one column that fits the width of the screen: text is wrapped
// again, pictures are scaled to fit, and everything is placed from top to bottom in the order of the page.
//
// The items keep their original rectangles; their position in the column is the override rectangle
// (memo_element.h). The size of the page is changed to that of the column.
#pragma once

#include <cstdint>

#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;

// Lays out the current page for the current zoom, which is first raised to the minimum zoom if necessary.
void ReflowCurrentPage(EngineContext& context);
// The same for a page that is on the screen in another layout: the text at the top of the screen stays there.
void ReflowShownPage(EngineContext& context);
// Once the current page is read again, as it is in its file, the line stays there that was at the top of the
// screen in the reflow view. The view must still be that when it is noted.
void NoteTopLine(EngineContext& context);
void ShowNotedLine(EngineContext& context);

// Whether the page is laid out for the current zoom and screen.
bool IsReflowCurrent(const PageView& view);
// Whether the page was ever reflowed: then its original size is lost, and it must be read again to be shown
// normally.
bool WasReflowed(const PageView& view);

}  // namespace kx

// Switches between the view modes of a document: pages, reflow view, and editor. SwitchEditMode changes
// between pages and the editor.
#pragma once

#include <cstdint>

#include "engine/api/protocol/event_codes.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;

bool IsTextFitAllowed(const EngineContext& context);
// Enters the reflow view, or returns to the pages at the previous position.
void ToggleTextFitMode(EngineContext& context);

// To be called when the screen has another size: the lines of a web page are as wide as that. False for
// documents with pages, which stay as they are.
bool LayOutForScreen(EngineContext& context);

// Ends search and selection, and removes all marks from the pages. Returns false if no page is shown.
bool ResetViewState(EngineContext& context);

// Filters the app's options for scrolling at the edges of a page (ViewerProperties::scrollType): removes the
// bit for the next line if the view cannot scroll horizontally. `available` has the bits of
// GetViewScrollBits.
uint32_t FilterPageFlags(const PageView& view, uint32_t available, uint32_t flags);

// Switches between viewing and editing, and between the layouts of both.
bool SwitchEditMode(EngineContext& context, EventCode mode);

void ResetSearchMarks(EngineContext& context);

}  // namespace kx

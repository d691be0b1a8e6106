// The ways in which a document is shown: as pages, as text laid out for the screen, or in the editor.
// SwitchEditMode changes between the first and the last.
#pragma once

#include <cstdint>

#include "engine/api/protocol/event_codes.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;

bool IsTextFitAllowed(const EngineContext& context);
// Lays the text out for the screen, or shows the pages again where the user left them.
void ToggleTextFitMode(EngineContext& context);

// Ends search and selection: nothing on the pages is marked any more. False when no page is shown.
bool ResetViewState(EngineContext& context);

// What the app wants to happen at the edges of a page (ViewerProperties::scrollType), without the bit for the
// next line when the view has nothing more to its left and right. `available` has the bits of
// GetViewScrollBits.
uint32_t FilterPageFlags(const PageView& view, uint32_t available, uint32_t flags);

// Between showing pages and editing them, and between the layouts of either.
bool SwitchEditMode(EngineContext& context, EventCode mode);

void ResetSearchMarks(EngineContext& context);

}  // namespace kx

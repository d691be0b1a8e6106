// The word processor's view of a document, which takes the place of the viewer's pages while the document is
// edited (edit_mode.h).
#pragma once

#include "engine/api/message_queue.h"

namespace kx {

struct EngineContext;

// Lays the pages out for the screen at the zoom that fits their width, reads those that are seen, and puts
// zoom, place and current page into the context.
void EnterXwpView(EngineContext& context);
void LeaveXwpView(EngineContext& context);
void RefreshXwpView(EngineContext& context);

// Lays out what an edit has left for later, and shows it. True when there was anything.
bool RunPendingLayoutStep(EngineContext& context, Dispatcher dispatcher);

// Hides the caret. Nothing can be edited until the user touches the text again.
void LeaveEditState(EngineContext& context);

// Whether a web document can be laid out for the screen.
bool XwpAllowsTextFit(const EngineContext& context);

}  // namespace kx

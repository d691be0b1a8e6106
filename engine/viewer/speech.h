// Hands the document's text to the app, which reads it aloud: one stretch at a time, page after page. The
// user sees which one it is.
#pragma once

#include "engine/api/events_view.h"
#include "engine/api/results.h"

namespace kx {

struct EngineContext;

// Sends the next stretch, or the text at a place of the screen; an empty one after the last page. False when
// the document has no text to read.
bool ExtractSpeechText(EngineContext& context, const SpeechEvent& request, Dispatcher dispatcher);

}  // namespace kx

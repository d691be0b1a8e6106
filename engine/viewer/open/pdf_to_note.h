// A PDF becomes a note: a picture of each of its pages, from which the note package is written.
#pragma once

#include "engine/api/protocol/results.h"

namespace kx {

struct EngineContext;

// For an open PDF. While a call on a closed note runs, this writes the note; the app hears how far it is, and
// of pages that fail, which the note then lacks. False when there is nothing to write.
//
// Otherwise it only brings the PDF viewer to the mode of the view: whole pages, or their text laid out for
// the screen.
bool MakePdfPagePreviews(EngineContext& context, Dispatcher dispatcher);

}  // namespace kx

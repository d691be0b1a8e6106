// Converts a PDF to a note: renders a picture of each page, from which the note package is written.
#pragma once

#include "engine/api/protocol/dispatcher.h"

namespace kx {

// Renders the pages of the open PDF, during a call on a closed note. The app is notified of the progress, and
// of pages that fail, which the note then lacks. Returns false if there is nothing to write.
bool MakePdfPagePreviews(Dispatcher dispatcher);

}  // namespace kx

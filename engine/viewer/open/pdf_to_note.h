// A PDF becomes a note: a picture of each of its pages, from which the note package is written.
#pragma once

#include "engine/api/protocol/dispatcher.h"

namespace kx {

// Of the open PDF, while a call on a closed note runs. The app is notified how far it is, and of pages that
// fail, which the note then lacks. False when there is nothing to write.
bool MakePdfPagePreviews(Dispatcher dispatcher);

}  // namespace kx

// Places in documents to which the user has given names, in a file of their own.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"

namespace kx {

struct EngineContext;

// Shows the place of this name in the open document, and tells the app when that is on another page. 0 when
// there is none, 1 when it is shown, 6 when the document has fewer pages now.
int32_t GoToBookclip(EngineContext& context, const BookclipEvent& place, Dispatcher dispatcher);

}  // namespace kx

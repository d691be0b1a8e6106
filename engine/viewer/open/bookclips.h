// The open document's bookclips: places to which the user has given names (note/bookclip_file.h).
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/events_view.h"

namespace kx {

struct EngineContext;

// All work on the bookclips of the open document. A BookclipEvent's path, and `file`, name the file that
// holds them; empty is the default one.

// Stores the present place. 0 when that is done; 1 when it is refused, 2 when the name is taken, 3 when the
// place is stored already.
int32_t AddBookclip(const EngineContext& context, const BookclipEvent& place);
void RemoveBookclip(const BookclipEvent& place);
// Oldest first.
std::vector<std::string> GetBookclipNames(const std::string& file);

// Shows the place of this name in the open document, and notifies the app when that is on another page. 0
// when there is none, 1 when it is shown, 6 when the document has fewer pages now.
int32_t GoToBookclip(EngineContext& context, const BookclipEvent& place, Dispatcher dispatcher);

}  // namespace kx

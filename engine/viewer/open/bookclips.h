// The bookclips of the open document: positions with names given by the user (note/bookclip_file.h).
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/events_view.h"

namespace kx {

struct EngineContext;

// The path in BookclipEvent, and `file`, is that of the bookclip file; empty for the default one.

// Stores the current position. Returns 0 on success, 1 if the document cannot have bookclips or the file
// cannot be written, 2 if the name exists, 3 if the position is stored already.
int32_t AddBookclip(const EngineContext& context, const BookclipEvent& place);
void RemoveBookclip(const BookclipEvent& place);
// Oldest first.
std::vector<std::string> GetBookclipNames(const std::string& file);

// Goes to the bookclip with this name, and notifies the app if it is on another page. Returns 0 if there is
// none, 1 on success, 6 if the document no longer has its page.
int32_t GoToBookclip(EngineContext& context, const BookclipEvent& place, Dispatcher dispatcher);

}  // namespace kx

// While the app keeps a temporary copy of the user's work, the user goes on working. What is typed meanwhile
// waits here until the copy is written, and the document's own save does not wait for a copy at all.
#pragma once

#include <optional>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/gui_event_record.h"

namespace kx {

struct HeldRequest {
    GuiEventRecord event;
    Dispatcher dispatcher;
};

// For a request that came during a save. Returns false if it is refused.
bool HoldRequest(const GuiEventRecord& event, Dispatcher dispatcher);
// Removes the oldest request once it can be executed.
std::optional<HeldRequest> TakeHeldRequest();
// When the document closes.
void ForgetHeldRequests();

}  // namespace kx

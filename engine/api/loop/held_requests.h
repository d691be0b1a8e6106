// Requests that wait until the engine can execute them.
//
// While the app keeps a temporary copy of the user's work, the user goes on working. What is typed meanwhile
// waits here until the copy is written, and the document's own save does not wait for a copy at all.
//
// When the engine asks the app something, such as for a text in its language, it is in the middle of its
// work. What the app requests before it answers, even to close the document, is executed afterwards.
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
// For a request that came while the app answers a question.
void HoldUntilAnswered(const GuiEventRecord& event, Dispatcher dispatcher);
// Removes the oldest request once it can be executed.
std::optional<HeldRequest> TakeHeldRequest();
// When the document closes. Those that came while the app answered stay: one of them may have closed it, and
// the next opens another.
void ForgetHeldRequests();

}  // namespace kx

// Requests that wait until the engine can execute them.
//
// While a document is saved, the user goes on working. What is typed meanwhile waits here until the file is
// written. Only the document's own save does not wait for one of the app's temporary copies: it ends that.
//
// When the engine asks the app something, such as for a text in its language, it is in the middle of its
// work. What the app does before it answers, even closing the document, is executed afterwards.
#pragma once

#include <functional>

#include "engine/api/protocol/gui_event_record.h"

namespace kx {

using HeldRequest = std::function<void()>;

// For a request that came during a save. Returns false if it is refused.
bool HoldDuringSave(const GuiEventRecord& event, HeldRequest request);
// For what another call of the app leaves to be done after that save.
void HoldUntilSaved(HeldRequest request);
// For anything that the app does while it answers a question.
void HoldUntilAnswered(HeldRequest request);
// Removes the oldest request that can be executed now; empty if there is none.
HeldRequest TakeHeldRequest();
// When the document closes. Those that came while the app answered stay: one of them may have closed it, and
// the next opens another.
void ForgetHeldRequests();

}  // namespace kx

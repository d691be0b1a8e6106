// Requests that wait until the engine can execute them.
//
// While a document is saved, or "Replace all" changes it, the user goes on working. What is typed meanwhile
// waits here until that is done. Only the document's own save does not wait for one of the app's temporary
// copies: it ends that. A copy also waits for a search, a print, a fling and the step of a slide show.
//
// When the engine asks the app something, such as for a text in its language, it is in the middle of its
// work. What the app does before it answers, even closing the document, is executed afterwards.
#pragma once

#include <functional>

#include "engine/api/protocol/gui_event_record.h"

namespace kx {

using HeldRequest = std::function<void()>;

// Whether work is under way that must end before this request can be executed.
bool MustWait(const GuiEventRecord& event);
// For such a request. Returns false if it is refused.
bool HoldRequest(const GuiEventRecord& event, HeldRequest request);
// A request for a workbook cannot wait here: the field in which the user types is the app's, and would have
// another text by then. So the save is finished first, unless that takes longer than an app can do without
// its thread.
void FinishForWorkbook(const GuiEventRecord& event);
// Whether anything but saves waits.
bool AreEditsHeld();
// Nor can a question about the text wait: a keyboard replaces what it has read. So what the user has written
// is there when this returns. Returns false if that takes too long. What an app asks when it hears of one of
// the edits does not wait for the next.
bool FinishForQuery();
// Nor behind a search, which would also select another cell than the one for which the text is meant: typing
// ends it.
void EndSearchForField(const GuiEventRecord& event);
// For what another call of the app leaves to be done after that save.
void HoldUntilSaved(HeldRequest request);
// For anything that the app does while it answers a question.
void HoldUntilAnswered(HeldRequest request);
// Removes the oldest request that can be executed now; empty if there is none.
HeldRequest TakeHeldRequest();
// Whether the app has asked for a save that has not begun.
bool IsSaveHeld();
// When the document closes. Those that came while the app answered stay: one of them may have closed it, and
// the next opens another.
void ForgetHeldRequests();

}  // namespace kx

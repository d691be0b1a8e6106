#include "engine/api/loop/held_requests.h"

#include <deque>

#include "engine/api/loop/document_requests.h"
#include "engine/api/loop/request_table.h"
#include "engine/api/state/api_guard.h"
#include "engine/common/task/task.h"

namespace kx {

namespace {

std::deque<HeldRequest> held;
std::deque<HeldRequest> heldUntilAnswered;

HeldRequest TakeFirst(std::deque<HeldRequest>& requests) {
    HeldRequest first = std::move(requests.front());
    requests.pop_front();
    return first;
}

bool IsUsersOwnSave(const GuiEventRecord& event) {
    return event.code == EventCode::save && !event.record.as<SaveEvent>().isTemporary;
}

bool CanWait(const GuiEventRecord& event) {
    // The user turns the phone only once, and waits for a print, but repeats a scroll or a zoom that has no
    // effect.
    if (event.code == EventCode::changeScreen || event.code == EventCode::print) return true;
    // The field in which the user types into a workbook is the app's, and may have another text by then.
    return FindRequest(event.code) && GetDocumentKind() != DocumentKind::sheet;
}

}  // namespace

bool HoldDuringSave(const GuiEventRecord& event, HeldRequest request) {
    const bool isOwnSave = IsUsersOwnSave(event);
    if (!isOwnSave && !CanWait(event)) return false;
    HoldUntilSaved(std::move(request));
    if (isOwnSave && IsSavingTemporaryCopy()) AbortTaskSlot(TaskSlot::job, kJobCancelled);
    return true;
}

void HoldUntilSaved(HeldRequest request) { held.push_back(std::move(request)); }
void HoldUntilAnswered(HeldRequest request) { heldUntilAnswered.push_back(std::move(request)); }

HeldRequest TakeHeldRequest() {
    if (!held.empty() && !Status().save.isRunning() && !Status().suspended) return TakeFirst(held);
    if (!heldUntilAnswered.empty()) return TakeFirst(heldUntilAnswered);
    return {};
}

void ForgetHeldRequests() { held.clear(); }

}  // namespace kx

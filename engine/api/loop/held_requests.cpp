#include "engine/api/loop/held_requests.h"

#include <algorithm>
#include <deque>

#include "engine/api/loop/document_requests.h"
#include "engine/api/loop/gui_event.h"
#include "engine/api/loop/jobs.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/loop/request_table.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/common/task/task.h"
#include "engine/viewer/view/job_control.h"

namespace kx {

namespace {

struct Waiting {
    HeldRequest request;
    GuiEventRecord event;  // empty for what another call has left
};

std::deque<Waiting> held;
std::deque<HeldRequest> heldUntilAnswered;
bool hasTakenLong = false;  // the save that runs: the app has waited for it once

template <typename Requests>
auto Take(Requests& requests, typename Requests::iterator place) {
    auto taken = std::move(*place);
    requests.erase(place);
    return taken;
}

bool IsSave(const GuiEventRecord& event) {
    return event.code == EventCode::save && event.record.holds<SaveEvent>();
}
bool IsCopy(const GuiEventRecord& event) { return IsSave(event) && event.record.as<SaveEvent>().isTemporary; }

bool CanWait(const GuiEventRecord& event) {
    // The user turns the phone only once, and waits for a print, but repeats a scroll or a zoom that has no
    // effect.
    if (event.code == EventCode::changeScreen || event.code == EventCode::print || IsSave(event)) return true;
    return event.code == EventCode::stopSearch || (FindRequest(event.code) && !IsSheetCanvas());
}

// By a search or a print, or by what moves on the screen.
bool IsUserServed() {
    const EventCode movement = Globals().gesture.kind;
    return !CanStartEngineJob() || EngineMessageIsQueued(MessageCode::search) ||
           movement == EventCode::flick || movement == EventCode::slideShow;
}

// Ends the save that runs, and does what has waited for it. Longer than this an app cannot do without its
// thread.
void FinishSoon() {
    constexpr uint32_t kLongestWait = 3000;  // milliseconds
    constexpr int kSlice = 50;
    const uint32_t start = BGetTickCount();
    while (!hasTakenLong && (MustWait({}) ? RunTasksFor(kSlice) : TakeHeldRequests()))
        hasTakenLong = BGetElapsedTime(start) > kLongestWait;
}

}  // namespace

bool MustWait(const GuiEventRecord& event) {
    return Status().save.isRunning() || IsReplacingAll() || (IsCopy(event) && IsUserServed());
}

bool HoldRequest(const GuiEventRecord& event, HeldRequest request) {
    if (!CanWait(event)) return false;
    held.push_back({std::move(request), event});
    if (IsSave(event) && !IsCopy(event) && IsSavingTemporaryCopy())
        AbortTaskSlot(TaskSlot::job, kJobCancelled);
    return true;
}

void FinishForWorkbook(const GuiEventRecord& event) {
    if (IsSheetCanvas() && FindRequest(event.code)) FinishSoon();
}

bool AreEditsHeld() {
    return std::ranges::any_of(held, [](const Waiting& waiting) { return !IsSave(waiting.event); });
}

bool FinishForQuery() {
    if (AreEditsHeld() && !IsAppAnswering()) FinishSoon();
    // While the app is being told something nothing goes on, and the text is what it is.
    return !AreEditsHeld() || !hasTakenLong || !RunTasksFor(0);
}

void EndSearchForField(const GuiEventRecord& event) {
    const bool isForField = event.code == EventCode::focusSheet || event.code == EventCode::formulaRanges ||
                            event.code == EventCode::inputField;
    if (!isForField || !IsSheetCanvas() || !IsOnMainTask() || !IsTaskSlotActive(TaskSlot::messagePump))
        return;
    StopSearch();
    FinishWork();
}

void HoldUntilSaved(HeldRequest request) { held.push_back({std::move(request), {}}); }
void HoldUntilAnswered(HeldRequest request) { heldUntilAnswered.push_back(std::move(request)); }

HeldRequest TakeHeldRequest() {
    if (!MustWait({})) hasTakenLong = false;
    // What follows a copy that still has to wait does not wait for it.
    const auto next = std::ranges::find_if(held, [](const Waiting& each) { return !MustWait(each.event); });
    if (next != held.end() && !Status().suspended) return Take(held, next).request;
    return heldUntilAnswered.empty() ? HeldRequest() : Take(heldUntilAnswered, heldUntilAnswered.begin());
}

bool IsSaveHeld() {
    return std::ranges::any_of(held, [](const Waiting& waiting) { return IsSave(waiting.event); });
}

void ForgetHeldRequests() { held.clear(); }

}  // namespace kx

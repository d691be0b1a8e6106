#include "engine/api/loop/held_requests.h"

#include <algorithm>
#include <deque>

#include "engine/api/loop/document_requests.h"
#include "engine/api/loop/job_steps.h"
#include "engine/api/loop/jobs.h"
#include "engine/api/loop/request_table.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/sheet/frame/frame.h"
#include "engine/viewer/view/job_control.h"

namespace kx {

namespace {

struct Waiting {
    HeldRequest request;
    GuiEventRecord event;  // empty for what another call has left
};

std::deque<Waiting> held;
std::deque<HeldRequest> heldUntilAnswered;

template <typename Requests>
auto TakeFirst(Requests& requests) {
    auto first = std::move(requests.front());
    requests.pop_front();
    return first;
}

bool IsSave(const GuiEventRecord& event) {
    return event.code == EventCode::save && event.record.holds<SaveEvent>();
}
bool IsCopy(const GuiEventRecord& event) {
    return IsSave(event) && event.record.as<SaveEvent>().isTemporary;
}

bool CanWait(const GuiEventRecord& event) {
    // The user turns the phone only once, and waits for a print, but repeats a scroll or a zoom that has no
    // effect.
    if (event.code == EventCode::changeScreen || event.code == EventCode::print) return true;
    return event.code == EventCode::stopSearch || FindRequest(event.code);
}

// Whether it ends an entry in a workbook. The field in which the user types is the app's, and would soon have
// the text for another cell.
bool EndsEntry(const GuiEventRecord& event) {
    const sheet::xlsFrame* workbook = sheet::GetSheetFrame();
    if (!workbook || IsSave(event) || event.code == EventCode::formulaRanges) return false;
    return event.code == EventCode::inputField || workbook->controller.isEditing();
}

// Lets the engine work until nothing has to wait, but not longer than an app can do without its thread.
void FinishSoon() {
    constexpr uint32_t kLongestWait = 2000;  // milliseconds
    constexpr int kSlice = 50;
    const uint32_t start = BGetTickCount();
    while (MustWait({}) && IsOnMainTask() && AreTasksReady() && BGetElapsedTime(start) < kLongestWait)
        RunTasksFor(kSlice);
}

}  // namespace

// By a search or a print, or by what moves on the screen.
static bool IsUserServed() {
    const EventCode movement = Globals().gesture.kind;
    return !CanStartEngineJob() || EngineMessageIsQueued(MessageCode::search) || movement == EventCode::flick ||
           movement == EventCode::slideShow;
}

bool MustWait(const GuiEventRecord& event) {
    const bool replacesAll = event.code == EventCode::search && ReplacesAll(event.record);
    return Status().save.isRunning() || IsReplacingAll() ||
           ((IsCopy(event) || replacesAll) && IsUserServed());
}

bool HoldRequest(const GuiEventRecord& event, HeldRequest request) {
    if (!CanWait(event)) return false;
    held.push_back({std::move(request), event});
    if (IsSave(event) && !IsCopy(event) && IsSavingTemporaryCopy())
        AbortTaskSlot(TaskSlot::job, kJobCancelled);
    if (EndsEntry(event)) FinishSoon();
    return true;
}

void HoldUntilSaved(HeldRequest request) { held.push_back({std::move(request), {}}); }
void HoldUntilAnswered(HeldRequest request) { heldUntilAnswered.push_back(std::move(request)); }

HeldRequest TakeHeldRequest() {
    if (!held.empty() && !MustWait(held.front().event) && !Status().suspended) return TakeFirst(held).request;
    if (!heldUntilAnswered.empty()) return TakeFirst(heldUntilAnswered);
    return {};
}

bool IsSaveHeld() {
    return std::ranges::any_of(held, [](const Waiting& waiting) { return IsSave(waiting.event); });
}

void ForgetHeldRequests() { held.clear(); }

}  // namespace kx

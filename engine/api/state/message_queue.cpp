/*
 * Pending requests wait in one deque: a post appends at the back, and a dequeue moves the front
 * message out to its caller. A post that finds the deque full first runs other tasks in short
 * slices, giving them the chance to empty it. A successful post also clears the last event.
 */
#include "engine/api/state/message_queue.h"

#include <algorithm>
#include <deque>

#include "engine/common/platform.h"
#include "engine/common/task/task.h"

namespace kx {

namespace {

// How long a request may block the app's thread while the queue is full.
constexpr uint32_t kLongestWait = 2000;  // milliseconds
constexpr int kSlice = 50;

std::deque<EngineMessage> queue;
LastEvent lastEvent;

bool IsFull() { return queue.size() >= kMessageQueueSize; }

// Waits only on the main task, because another task may be the one that executes the queue.
void WaitForPlace() {
    const uint32_t start = BGetTickCount();
    // The time is checked only between slices, so the wait can exceed the limit by a slice.
    while (IsFull() && IsOnMainTask() && AreTasksReady() && BGetElapsedTime(start) < kLongestWait) {
        RunTasksFor(kSlice);
    }
}

}  // namespace

bool EngineMessagePost(EngineMessage message) {
    WaitForPlace();
    // The wait may also end by timeout or without a ready task, leaving the queue full.
    if (IsFull()) return false;
    queue.push_back(std::move(message));
    lastEvent = {};
    return true;
}

std::optional<EngineMessage> EngineMessageDequeue() {
    if (queue.empty()) return {};
    EngineMessage message = std::move(queue.front());
    queue.pop_front();
    return message;
}

void EngineMessagePurge() { queue.clear(); }

const EngineMessage* EngineMessagePeekLast() { return queue.empty() ? nullptr : &queue.back(); }

bool EngineMessageIsQueued(MessageCode code) {
    return std::ranges::any_of(queue, [&](const EngineMessage& message) { return message.code == code; });
}

bool EngineMessageRemoveDuplicates(MessageCode code) {
    auto hasCode = [&](const EngineMessage& message) { return message.code == code; };
    auto oldest = std::ranges::find_if(queue, hasCode);
    if (oldest == queue.end()) return false;
    // For code A, the queue A B A C A becomes A B C: the others keep their order.
    auto rest = std::remove_if(oldest + 1, queue.end(), hasCode);
    const bool found = rest != queue.end();
    queue.erase(rest, queue.end());
    return found;
}

void EngineMessageSetLastEvent(int32_t code) { lastEvent = {code, BGetTickCount()}; }
const LastEvent& EngineMessageLastEvent() { return lastEvent; }

}  // namespace kx

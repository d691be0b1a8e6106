// Cooperative tasks: long work runs on a stack of its own and gives up the processor at yield points, so that
// the app's one thread stays responsive. Only one task runs at a time; there are no threads and no locks.
//
// The main task is the app's thread itself, inside whichever native it called. It lets the others run, one
// after the other, for a time slice (RunTasksFor); each of them runs to its next yield point. An error that a
// task does not catch ends that task alone.
//
// Aborting a task throws into it at its yield point, so that its handlers and destructors run before the
// abort returns: TaskEnd for the codes of TaskEnd, EngineError for every other. If the task catches it and
// goes on, its next yield point throws again, but not within a handler or while an exception unwinds the
// stack. A destructor that can reach a yield point holds a NoYield, for it must not throw.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace kx {

// The yield point of long loops: lets the other tasks run, when the current one may be interrupted. Throws
// when the task was aborted meanwhile. Outside of any task it does nothing.
void YieldToNextTask();

// As YieldToNextTask, but ends the time slice too: the app gets its thread back before this task goes on. Use
// it after a notification that the app should act on.
void YieldToMainTask();

// Runs a call on the main task and returns when it is done: the only way to reach Java. On the main task it
// is a plain call. What the call throws is thrown here.
//
// The app may close the document while the call runs. This task then ends at once, and the call goes on
// without it: one that reaches the app's listener must own what it uses, not refer to this task's stack.
void RunOnMainTask(const std::function<void()>& call);

bool IsOnMainTask();

// While one of these lives the current task is not interrupted.
class NoYield {
public:
    NoYield();
    ~NoYield();
    NoYield(const NoYield&) = delete;
    NoYield& operator=(const NoYield&) = delete;

private:
    bool m_before;
};

// ---- For the engine loop, which starts the tasks

// One task at a time can be in each slot.
enum class TaskSlot : uint8_t { messagePump, pageTask, job };

// Notified when a task ends while this is still attached to it, which means that its work was not completed.
class TaskAttachment {
public:
    virtual ~TaskAttachment() = default;
    virtual void finish() = 0;
};

class VxTask {
public:
    // Throws EngineError(kErrorOutOfMemory) when there is no stack for one more.
    explicit VxTask(TaskSlot slot);
    virtual ~VxTask();
    VxTask(const VxTask&) = delete;
    VxTask& operator=(const VxTask&) = delete;

    TaskSlot slot() const { return m_slot; }

protected:
    virtual void run() = 0;

private:
    friend class VxTaskScheduler;
    struct Execution;

    TaskSlot m_slot;
    std::unique_ptr<Execution> m_execution;
};

// Puts the task into its slot, in place of the slot's last one (which is aborted with code 0 if it still
// runs). Its body first runs when its turn comes, never within this call. The attachment is notified of its
// end, even if the body never ran, unless the task attaches another one.
void StartTask(std::unique_ptr<VxTask> task, std::unique_ptr<TaskAttachment> attachment = nullptr);

// The slot's task while it runs or waits; null when there is none or its body has ended.
VxTask* ActiveTask(TaskSlot slot);
inline bool IsTaskSlotActive(TaskSlot slot) { return ActiveTask(slot) != nullptr; }

// Ends the slot's task and deletes it. Returns whether it was still active. A task that aborts itself unwinds
// from here.
bool AbortTaskSlot(TaskSlot slot, int32_t code);

// Ends every task, with TaskEnd::kReset. Does nothing when called from one of them.
void AbortAllTasks();

// Whether another task than the main one could run now; waiting tasks do not count.
bool AreTasksReady();

// Lets the other tasks run in turn until the time is over, none is ready, or one called YieldToMainTask. Does
// nothing when called from one of them.
void RunTasksFor(int milliseconds);

// Replaces the current task's attachment, which is deleted without being notified. Null leaves the task
// without one.
void AttachToTask(std::unique_ptr<TaskAttachment> attachment);

// What a task waits for. The signal stays until a waiter takes it, or with `manualReset` for good. An event
// outlives its waiters.
class TaskEvent {
public:
    explicit TaskEvent(bool manualReset = false) : m_manualReset(manualReset) {}
    TaskEvent(const TaskEvent&) = delete;
    TaskEvent& operator=(const TaskEvent&) = delete;

    // Returns when signalled; throws when the task was aborted meanwhile. On the main task it runs the
    // others, and also returns when none of them is left that could signal.
    void wait();
    // Lets one waiter go on, or all of them with `manualReset`.
    void signal();

private:
    bool m_manualReset;
    bool m_signalled = false;
    std::vector<VxTask*> m_waiters;
};

}  // namespace kx

// Cooperative tasks: long work runs on a separate stack and yields regularly, so that the app's single thread
// stays responsive. Only one task runs at a time; there are no threads and no locks.
//
// The main task is the app's thread inside a native call. It runs the other tasks in turn for a time slice
// (RunTasksFor); each of them runs to its next yield point. An uncaught exception ends only its own task.
//
// Aborting a task throws into it at its yield point, so that its handlers and destructors run before the
// abort returns: TaskEnd for the codes of TaskEnd, EngineError for every other. If the task catches it and
// continues, its next yield point throws again, except in a catch block or during stack unwinding. A
// destructor that may reach a yield point needs a NoYield, because it must not throw.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace kx {

// A yield point for long loops: lets the other tasks run, unless the current one must not be interrupted.
// Throws if the task was aborted meanwhile. Does nothing outside of tasks.
void YieldToNextTask();

// Like YieldToNextTask, but also ends the time slice, so that the app's thread runs before this task
// continues. Use it after notifications to which the app should react.
void YieldToMainTask();

// Executes a function on the main task and waits for it; needed for all calls to Java. On the main task it is
// a direct call. Exceptions are rethrown to the caller.
//
// The app may close the document during the call. Then this task ends immediately while the call continues:
// therefore a call to the app's listener must own its data, and not refer to the stack of this task.
void RunOnMainTask(const std::function<void()>& call);

bool IsOnMainTask();

// Prevents the current task from being interrupted while it exists.
class NoYield {
public:
    NoYield();
    ~NoYield();
    NoYield(const NoYield&) = delete;
    NoYield& operator=(const NoYield&) = delete;

private:
    bool m_before;
};

// ---- For the engine loop

// Each slot can have one task.
enum class TaskSlot : uint8_t { messagePump, pageTask, job };

// Notified when a task ends while this is still attached to it, which means that its work was not completed.
class TaskAttachment {
public:
    virtual ~TaskAttachment() = default;
    virtual void finish() = 0;
};

class VxTask {
public:
    // Throws EngineError(kErrorOutOfMemory) if the stack cannot be allocated.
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

// Puts the task into its slot, and aborts the previous task of the slot with code 0 if it still runs. The
// body of the new task is started later, never within this call. The attachment is notified of its end, even
// if the body never ran, unless the task attaches another one.
void StartTask(std::unique_ptr<VxTask> task, std::unique_ptr<TaskAttachment> attachment = nullptr);

// The task of the slot while it runs or waits; null if there is none or its body has ended.
VxTask* ActiveTask(TaskSlot slot);
inline bool IsTaskSlotActive(TaskSlot slot) { return ActiveTask(slot) != nullptr; }

// Aborts and deletes the task of the slot. Returns whether it was still active. If a task aborts itself, this
// throws.
bool AbortTaskSlot(TaskSlot slot, int32_t code);

// Aborts all tasks with TaskEnd::kReset. Does nothing if called from one of them.
void AbortAllTasks();

// Whether any task except the main one is ready to run; waiting tasks do not count.
bool AreTasksReady();

// Lets the other tasks run in turn until the time is over, none is ready, or one called YieldToMainTask. Does
// nothing when called from one of them. Returns whether any has run: those that wait for the call of the main
// task in which this is called cannot.
bool RunTasksFor(int milliseconds);

// Replaces the current task's attachment, which is deleted without being notified. Null leaves the task
// without one.
void AttachToTask(std::unique_ptr<TaskAttachment> attachment);

// An event that tasks can wait for. It stays signalled until a waiter consumes it, or with `manualReset`
// permanently. It must outlive its waiters.
class TaskEvent {
public:
    explicit TaskEvent(bool manualReset = false) : m_manualReset(manualReset) {}
    TaskEvent(const TaskEvent&) = delete;
    TaskEvent& operator=(const TaskEvent&) = delete;

    // Returns when signalled; throws if the task was aborted meanwhile. On the main task it runs the other
    // tasks, and also returns if there is none that could signal.
    void wait();
    // Resumes one waiter, or all of them with `manualReset`.
    void signal();

private:
    bool m_manualReset;
    bool m_signalled = false;
    std::vector<VxTask*> m_waiters;
};

}  // namespace kx

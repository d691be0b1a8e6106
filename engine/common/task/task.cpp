/*
 * Shares one thread among executions, each with its own stack, by walking a ring of those that
 * could run. The main task never leaves the ring; it hands out turns, and a task passes its turn
 * on at yield points, waits and calls. Waiting on an event takes a task out of the ring, and a
 * signal or an abort puts it back. A call for the main task is left in the scheduler, and the main
 * task executes it as soon as it is switched to. An abort is only a code in the execution, which
 * the task itself turns into an exception.
 */
#include "engine/common/task/task.h"

#include <algorithm>
#include <array>
#include <exception>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/scoped_value.h"
#include "engine/common/task/execution_context.h"
#include "engine/common/task/work_budget.h"

namespace kx {

namespace {

// A call from a task to the main task. Ownership is shared, because either may finish first.
struct MainTaskCall {
    std::function<void()> call;
    int abortDepth = 0;  // that of the main task when it began
    bool isDone = false;
    std::exception_ptr error;
};

}  // namespace

// The scheduler's data for a task, including the main task.
struct VxTask::Execution {
    Execution() = default;
    // The context keeps this address, so an Execution must not move. The default one serves the
    // main task: it has no VxTask and uses the thread's own stack.
    explicit Execution(VxTask& owner) : task(&owner), context(runCurrentTask, this) {}
    static void runCurrentTask(void* self);

    bool isAborted() const { return abortCode.has_value(); }
    // Follows the chain of aborts: a task that waits for the end of another is stuck while that
    // one waits for the main task.
    bool awaitsMainTask() const {
        return (mainTaskCall && !mainTaskCall->isDone) || (awaitedEnd && awaitedEnd->awaitsMainTask());
    }

    VxTask* task = nullptr;
    ExecutionContext context;
    std::unique_ptr<TaskAttachment> attachment;
    bool mayYield = true;
    bool hasEnded = false;
    std::optional<int32_t> abortCode;
    bool hasThrownAbort = false;  // the task has been notified of its abort at least once
    std::shared_ptr<const MainTaskCall> mainTaskCall;  // that it has to wait for
    const Execution* awaitedEnd = nullptr;             // of the task that this one has aborted
};

namespace {

constexpr int kMaxTasks = 4;  // one for each slot, and one that takes another's place
// Counts the objects, not the running tasks: one that has ended counts until it is deleted.
int taskCount;

}  // namespace

class VxTaskScheduler {
public:
    using Execution = VxTask::Execution;

    // Never destroyed: a task may still be parked when the process ends.
    static VxTaskScheduler& instance() {
        static auto& scheduler = *new VxTaskScheduler;
        return scheduler;
    }
    static Execution& executionOf(VxTask& task) { return *task.m_execution; }

    Execution& current() { return *m_current; }
    bool isMainCurrent() const { return m_current == &m_main; }
    bool hasOthers() const { return m_ring.size() > 1; }
    // Not those that wait for a call of the main task, while that call makes another request.
    bool canOthersRun() const {
        return std::ranges::any_of(m_ring,
                                   [&](const Execution* e) { return e != &m_main && !e->awaitsMainTask(); });
    }

    std::shared_ptr<VxTask>& slot(TaskSlot slot) { return m_slots[static_cast<size_t>(slot)]; }

    void makeReady(Execution& execution);
    void park();
    void giveTurn() { switchTo(next()); }
    void yield(bool endSlice);
    bool runFor(int milliseconds);
    void runOthersUntil(const bool& done);
    void callOnMain(const std::function<void()>& call);
    void abortTask(Execution& target, int32_t code);
    [[noreturn]] void leave();
    void throwIfAborted();

private:
    std::vector<Execution*>::iterator place(Execution& execution) {
        return std::ranges::find(m_ring, &execution);
    }
    Execution& next();
    void switchTo(Execution& target);
    void runPendingCall();

    Execution m_main;
    Execution* m_current = &m_main;
    std::vector<Execution*> m_ring = {&m_main};  // all that could run, in the order of their turns
    std::array<std::shared_ptr<VxTask>, 3> m_slots;
    // One place is enough: the requesting task switches to the main task at once, which empties it
    // first.
    std::shared_ptr<MainTaskCall> m_pendingCall;
    bool m_endSlice = false;
    int m_abortDepth = 0;  // how many aborts the main task is in
};

// The last turn before the current task's own.
void VxTaskScheduler::makeReady(Execution& execution) {
    // With A current in main, A, B, a new C gives main, C, A, B: B and main come before it. One
    // that is already in the ring keeps its place, so nobody gets two turns in a round.
    if (place(execution) == m_ring.end()) m_ring.insert(place(current()), &execution);
}

// The current execution must still be in the ring, so `park` and `leave` call this before they
// erase it.
VxTaskScheduler::Execution& VxTaskScheduler::next() {
    auto after = place(current()) + 1;
    return after == m_ring.end() ? *m_ring.front() : **after;
}

void VxTaskScheduler::switchTo(Execution& target) {
    if (&target == m_current) return;
    Execution& self = current();
    // Set before the switch, because the target continues at once and asks who is current.
    m_current = &target;
    const ScopedValue ownWork(WorkBudget::s_current, nullptr);
    self.context.switchTo(target.context);
    // Reached when something switches back to this stack. Whatever the main task was doing, a
    // waiting call is executed before it goes on.
    if (isMainCurrent()) runPendingCall();
}

void VxTaskScheduler::park() {
    Execution& self = current();
    Execution& following = next();
    m_ring.erase(place(self));
    switchTo(following);
}

void VxTaskScheduler::leave() {
    Execution& self = current();
    Execution& following = next();
    m_ring.erase(place(self));
    // Must precede the switch, since `abortTask` loops until it is set. The stack still exists
    // here; it goes with the VxTask, which is deleted from another stack.
    self.hasEnded = true;
    m_current = &following;
    self.context.leaveFor(following.context);
}

void VxTaskScheduler::yield(bool endSlice) {
    Execution& self = current();
    if (isMainCurrent() || !self.mayYield) return;
    // An aborted task does not pass its turn on, but goes straight to the check that throws.
    if (!self.isAborted()) {
        if (endSlice) m_endSlice = true;
        switchTo(endSlice ? m_main : next());
    }
    throwIfAborted();
}

void VxTaskScheduler::throwIfAborted() {
    Execution& self = current();
    // The count of uncaught exceptions is this task's own, because ExecutionContext exchanges it
    // at each switch. An abort that left a destructor during unwinding would terminate the
    // program.
    if (!self.isAborted() || !self.mayYield || std::uncaught_exceptions() > 0) return;
    // The first abort is thrown even in a catch block. After that, a handler can pass yield points
    // and finish its work.
    if (self.hasThrownAbort && std::current_exception()) return;
    self.hasThrownAbort = true;
    RaiseDocumentError(*self.abortCode);
}

bool VxTaskScheduler::runFor(int milliseconds) {
    if (!isMainCurrent() || !canOthersRun()) return false;
    m_endSlice = false;
    const uint32_t start = BGetTickCount();
    while (canOthersRun() && !m_endSlice) {
        // A yielding task switches to its successor, not back here: with main, A, B the clock is
        // normally read after both had a turn. So the slice can last longer than requested, and
        // even 0 milliseconds give one round.
        switchTo(next());
        if (BGetElapsedTime(start) > static_cast<uint32_t>(milliseconds)) break;
    }
    return true;
}

void VxTaskScheduler::runOthersUntil(const bool& done) {
    // `done` is a reference because another task changes it during the switch.
    while (!done && hasOthers()) {
        if (!canOthersRun()) throw EngineError(kErrorCannotOpen, "the other tasks wait for this one");
        switchTo(next());
    }
}

void VxTaskScheduler::callOnMain(const std::function<void()>& call) {
    // The function is copied into shared data, for the main task may still be executing it when
    // this task and its stack are gone.
    auto pending = std::make_shared<MainTaskCall>(MainTaskCall{call});
    m_pendingCall = pending;
    current().mainTaskCall = pending;
    // The task can get a turn while its call is still running, and then goes back to the main
    // task. If the call began at depth 0 and aborts this task, the depth is 1, the loop ends with
    // the call unfinished, and the check below throws.
    do {
        switchTo(m_main);
        // The call itself may abort this task and wait for its end: then this task has to end first.
    } while (!pending->isDone && m_abortDepth <= pending->abortDepth);
    current().mainTaskCall = nullptr;
    if (pending->error) std::rethrow_exception(pending->error);
    throwIfAborted();
}

void VxTaskScheduler::runPendingCall() {
    // Taken out first, because the call may let other tasks run, and these can leave calls of
    // their own.
    auto pending = std::exchange(m_pendingCall, nullptr);
    if (!pending) return;
    pending->abortDepth = m_abortDepth;
    try {
        pending->call();
    } catch (...) {
        // The error belongs to the waiting task and must not unwind the main task's stack. The
        // call counts as done all the same, or that task would wait forever.
        pending->error = std::current_exception();
    }
    pending->isDone = true;
}

void VxTaskScheduler::abortTask(Execution& target, int32_t code) {
    if (&target == m_current) RaiseDocumentError(code);
    target.abortCode = code;
    // The target may be parked at an event, and needs a place in the ring to run its handlers.
    makeReady(target);
    const bool onMain = isMainCurrent();
    if (onMain) ++m_abortDepth;
    const ScopedValue awaited(current().awaitedEnd, &target);
    // One turn may not be enough: the target can call the main task or wait while it ends.
    while (!target.hasEnded) {
        switchTo(target);
        if (!onMain && !target.hasEnded) throwIfAborted();
    }
    if (onMain) --m_abortDepth;
}

void VxTask::Execution::runCurrentTask(void* self) {
    auto& execution = *static_cast<Execution*>(self);
    auto& scheduler = VxTaskScheduler::instance();
    try {
        // A task aborted before its first turn throws here, so its body never runs, but its
        // attachment is still notified.
        scheduler.throwIfAborted();
        execution.task->run();
    } catch (...) {
        NoteCaughtError("task");
    }
    // From here on the task is neither interrupted nor aborted, so `finish` runs through.
    execution.mayYield = false;
    if (execution.attachment) {
        try {
            execution.attachment->finish();
        } catch (...) {
            NoteCaughtError("end of a task");
        }
        execution.attachment.reset();
    }
    scheduler.leave();
}

VxTask::VxTask(TaskSlot slot) : m_slot(slot) {
    if (taskCount == kMaxTasks) throw EngineError(kErrorOutOfMemory, "too many tasks");
    m_execution = std::make_unique<Execution>(*this);
    // Counted last: if the stack cannot be allocated, the destructor that counts down does not
    // run.
    ++taskCount;
}
VxTask::~VxTask() { --taskCount; }

void YieldToNextTask() { VxTaskScheduler::instance().yield(false); }
void YieldToMainTask() { VxTaskScheduler::instance().yield(true); }
bool IsOnMainTask() { return VxTaskScheduler::instance().isMainCurrent(); }

void RunOnMainTask(const std::function<void()>& call) {
    if (IsOnMainTask())
        call();
    else
        VxTaskScheduler::instance().callOnMain(call);
}

// Each one restores what it found, so after two nested ones the inner leaves false and only the
// outer true.
NoYield::NoYield() : m_before(std::exchange(VxTaskScheduler::instance().current().mayYield, false)) {}
NoYield::~NoYield() { VxTaskScheduler::instance().current().mayYield = m_before; }

void StartTask(std::unique_ptr<VxTask> task, std::unique_ptr<TaskAttachment> attachment) {
    auto& scheduler = VxTaskScheduler::instance();
    // If the running task of this slot calls this, the abort throws here, and the new task is
    // deleted without having started.
    AbortTaskSlot(task->slot(), 0);
    auto& slot = scheduler.slot(task->slot());
    slot = std::move(task);
    scheduler.executionOf(*slot).attachment = std::move(attachment);
    scheduler.makeReady(scheduler.executionOf(*slot));
}

VxTask* ActiveTask(TaskSlot slot) {
    VxTask* task = VxTaskScheduler::instance().slot(slot).get();
    return task && !VxTaskScheduler::executionOf(*task).hasEnded ? task : nullptr;
}

bool AbortTaskSlot(TaskSlot slot, int32_t code) {
    auto& scheduler = VxTaskScheduler::instance();
    // Held here, for what the task reports to the app while it ends may come back to this slot.
    auto task = scheduler.slot(slot);
    const bool wasActive = ActiveTask(slot);
    if (wasActive) scheduler.abortTask(scheduler.executionOf(*task), code);
    // A task that was put into the slot during the abort stays there.
    if (scheduler.slot(slot) == task) scheduler.slot(slot).reset();
    return wasActive;
}

void AbortAllTasks() {
    if (!IsOnMainTask()) return;
    for (TaskSlot slot : {TaskSlot::messagePump, TaskSlot::pageTask, TaskSlot::job}) {
        AbortTaskSlot(slot, TaskEnd::kReset);
    }
}

bool AreTasksReady() { return VxTaskScheduler::instance().hasOthers(); }
bool RunTasksFor(int milliseconds) { return VxTaskScheduler::instance().runFor(milliseconds); }

void AttachToTask(std::unique_ptr<TaskAttachment> attachment) {
    VxTaskScheduler::instance().current().attachment = std::move(attachment);
}

void TaskEvent::wait() {
    auto& scheduler = VxTaskScheduler::instance();
    if (scheduler.isMainCurrent()) scheduler.runOthersUntil(m_signalled);
    if (m_signalled || scheduler.isMainCurrent()) {
        m_signalled = m_signalled && m_manualReset;
        return;
    }
    VxTask* self = scheduler.current().task;
    m_waiters.push_back(self);
    // An aborted one that cannot throw here asks again, and what it waits for needs a turn for that.
    scheduler.current().isAborted() ? scheduler.giveTurn() : scheduler.park();
    // `signal` has already removed a waiter that it woke. An aborted one is still listed, and its
    // pointer would outlive the task.
    std::erase(m_waiters, self);
    scheduler.throwIfAborted();
}

void TaskEvent::signal() {
    m_signalled = true;
    // With three waiters, one is woken and the signal is consumed; with `manualReset` all three
    // are, and it stays set. Without waiters it stays set for the next `wait`. Nothing switches
    // here: they only get a place in the ring.
    while (!m_waiters.empty() && m_signalled) {
        VxTask* waiter = m_waiters.front();
        m_waiters.erase(m_waiters.begin());
        VxTaskScheduler::instance().makeReady(VxTaskScheduler::executionOf(*waiter));
        m_signalled = m_manualReset;
    }
}

}  // namespace kx

// Cooperative tasks: long work runs on a stack of its own and gives up the processor at yield points, so that
// the app's one thread stays responsive. Only one task runs at a time; there are no threads and no locks.
#pragma once

#include <cstdint>
#include <functional>

namespace kx {

// The yield point of long loops: lets the other tasks run, when the current one may be interrupted. Throws
// when the task was aborted meanwhile. Outside of any task it does nothing.
void YieldToNextTask();

// Runs a call on the main task and returns when it is done: the only way to reach Java. On the main task it
// is a plain call.
void RunOnMainTask(const std::function<void()>& call);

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

}  // namespace kx

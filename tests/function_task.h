// A task that runs a function, for tests of code that behaves in its own way on a task.
#pragma once

#include <functional>

#include "engine/common/task/task.h"

namespace kx {

class FunctionTask : public VxTask {
public:
    FunctionTask(TaskSlot slot, std::function<void()> body) : VxTask(slot), m_body(std::move(body)) {}
    void run() override { m_body(); }

private:
    std::function<void()> m_body;
};

inline void StartFunction(TaskSlot slot, std::function<void()> body) {
    StartTask(std::make_unique<FunctionTask>(slot, std::move(body)));
}

// Returns when the task has ended.
inline void RunAsTask(std::function<void()> body) {
    StartFunction(TaskSlot::job, std::move(body));
    while (IsTaskSlotActive(TaskSlot::job)) RunTasksFor(1000);
}

}  // namespace kx

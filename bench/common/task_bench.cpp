#include "engine/common/task/task.h"

#include <benchmark/benchmark.h>

namespace kx {
namespace {

// What a yield point costs a long loop: the switch to the main task and back.
void Yield(benchmark::State& state) {
    struct Endless : VxTask {
        Endless() : VxTask(TaskSlot::job) {}
        void run() override {
            for (;; ++count) YieldToNextTask();
        }
        int64_t count = 0;
    };
    auto task = std::make_unique<Endless>();
    int64_t& count = task->count;
    StartTask(std::move(task));
    for (auto _ : state) RunTasksFor(1);
    state.counters["yields"] = benchmark::Counter(static_cast<double>(count), benchmark::Counter::kIsRate);
    AbortAllTasks();
}
BENCHMARK(Yield);

}  // namespace
}  // namespace kx

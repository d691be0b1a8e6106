// Benchmarks that hold our way of doing something against a plain one, on the same data within one run, so
// that the machine's speed does not matter.
#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <vector>

namespace kx {

// Runs both in turn and reports, beside the time of `ours`, the counter "ratio": its median time as a
// multiple of that of `plain`.
template <typename Ours, typename Plain>
void CompareTimes(benchmark::State& state, Ours ours, Plain plain) {
    const auto measure = [](auto& work, std::vector<double>& times) {
        const auto start = std::chrono::steady_clock::now();
        work();
        times.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    };
    std::vector<double> ourTimes, plainTimes;
    for (auto _ : state) {
        measure(plain, plainTimes);
        measure(ours, ourTimes);
        state.SetIterationTime(ourTimes.back());
    }
    const auto median = [](std::vector<double>& times) {
        std::ranges::nth_element(times, times.begin() + times.size() / 2);
        return times[times.size() / 2];
    };
    state.counters["ratio"] = median(ourTimes) / median(plainTimes);
}

}  // namespace kx

// Benchmarks that hold our way of doing something against a plain one, on the same data within one run, so
// that the machine's speed does not matter.
#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <functional>
#include <vector>

namespace kx {

// Runs both in turn and reports, beside the time of `ours`, the counter "ratio": its median time as a
// multiple of that of `plain`. Before each, `prepare` is called and not timed, with true for ours.
template <typename Ours, typename Plain>
void CompareTimes(benchmark::State& state, Ours ours, Plain plain,
                  const std::function<void(bool)>& prepare = nullptr) {
    // What the thread itself has computed: other programs on the machine don't count.
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    };
    const auto measure = [now](auto& work, std::vector<double>& times) {
        const double start = now();
        work();
        times.push_back(now() - start);
    };
    std::vector<double> ourTimes, plainTimes;
    for (auto _ : state) {
        if (prepare) prepare(false);
        measure(plain, plainTimes);
        if (prepare) prepare(true);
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

#include "engine/common/memory/heap.h"

#include <cstdlib>
#include <random>

#include "bench/ratio.h"

namespace kx {
namespace {

// Blocks of 8 to 512 bytes that come and go in no order, as those of a document do.
template <typename Allocate, typename Free>
void Churn(const std::vector<uint32_t>& steps, Allocate allocate, Free free) {
    std::vector<void*> blocks(1000);
    for (uint32_t step : steps) {
        void*& block = blocks[step % blocks.size()];
        free(block);
        block = allocate(8 + (step >> 16) % 505);
        benchmark::DoNotOptimize(block);
    }
    for (void* block : blocks) free(block);
}

// At most 2.
void SmallBlocksAgainstMalloc(benchmark::State& state) {
    std::mt19937 random(1);
    std::vector<uint32_t> steps(100000);
    for (uint32_t& step : steps) step = random();
    CompareTimes(
        state, [&] { Churn(steps, EngineMalloc, EngineFree); },
        [&] { Churn(steps, std::malloc, std::free); });
}
BENCHMARK(SmallBlocksAgainstMalloc)->UseManualTime();

}  // namespace
}  // namespace kx

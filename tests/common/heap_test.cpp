/*
 * Drives the engine heap to its limit and checks what a caller then gets: a null pointer, an
 * exception or the fatal error handler. Blocks and objects are counted in one account, so tests
 * raise the objects' share to simulate scarcity without allocating. Limit, account, handler and
 * view source are global, hence the small limit set before each test and the resetting afterwards.
 */
#include "engine/common/memory/heap.h"

#include <gmock/gmock.h>

#include <map>
#include <random>

#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/scoped_value.h"
#include "engine/common/stream/stream.h"

namespace kx {
namespace {

class HeapTest : public testing::Test {
protected:
    void SetUp() override { SetEngineHeapLimit(4 << 20); }
    void TearDown() override {
        ReleaseEngineHeapMemory();
        SetEngineHeapLimit(SIZE_MAX);
    }
};

TEST_F(HeapTest, BlocksKeepTheirBytesThroughAnyOrderOfRequests) {
    struct Model {
        size_t size;
        uint8_t fill;
    };
    std::map<uint8_t*, Model> blocks;
    // The fixed seed repeats the same sequence in each run.
    std::mt19937 random(1);
    const size_t freeBefore = EngineHeapFreeBytes();

    const auto holds = [](uint8_t* block, size_t size, uint8_t fill) {
        return std::all_of(block, block + size, [&](uint8_t byte) { return byte == fill; });
    };
    int refused = 0;
    for (int step = 0; step < 20000; ++step) {
        const size_t size = random() % 4 == 0 ? kLargeRequest + random() % 300000 : 1 + random() % 500;
        const auto fill = static_cast<uint8_t>(random());
        const bool hasRoom = EngineHeapFreeBytes() > kLargeRequest;
        if (blocks.empty() || (hasRoom && random() % 5 < 3)) {
            auto* block = static_cast<uint8_t*>(random() % 2 ? EngineMalloc(size) : EngineCalloc(1, size));
            // The counter is never zero after its increment, so a refusal is counted and the step
            // always skipped.
            if (!block && ++refused) continue;
            ASSERT_EQ(reinterpret_cast<uintptr_t>(block) % 16, 0u);
            std::fill_n(block, size, fill);
            ASSERT_TRUE(blocks.emplace(block, Model{size, fill}).second);
            continue;
        }
        auto entry = std::next(blocks.begin(), random() % blocks.size());
        auto [block, model] = *entry;
        ASSERT_TRUE(holds(block, model.size, model.fill));
        if (hasRoom && random() % 3) {
            auto* moved = static_cast<uint8_t*>(EngineRealloc(block, size));
            // A refused realloc leaves the old block valid, so its entry stays in the map and is
            // checked again later.
            if (!moved && ++refused) continue;
            ASSERT_TRUE(holds(moved, std::min(size, model.size), model.fill));
            blocks.erase(entry);
            std::fill_n(moved, size, fill);
            ASSERT_TRUE(blocks.emplace(moved, Model{size, fill}).second);
        } else {
            EngineFree(block);
            blocks.erase(entry);
        }
    }
    // Without a refusal the run would never have reached the limit.
    EXPECT_GT(refused, 0);
    for (auto& [block, model] : blocks) EngineFree(block);
    EXPECT_EQ(EngineHeapFreeBytes(), freeBefore);
}

int fatalErrors;

TEST_F(HeapTest, OnlyASmallRequestThatCannotBeMetIsFatal) {
    SetFatalErrorHandler([] { ++fatalErrors; });
    EXPECT_EQ(EngineMalloc(64 << 20), nullptr);
    // The product overflows size_t and must not wrap round to a small request.
    EXPECT_EQ(EngineCalloc(SIZE_MAX / 2, 3), nullptr);

    // Leaves too little for 200 bytes, so the next requests fail for want of room.
    HeapBlock most = HeapBlock::uninitialised(EngineHeapFreeBytes() - 100);
    ASSERT_TRUE(most);
    EXPECT_EQ(EngineMalloc(kLargeRequest), nullptr);
    EXPECT_EQ(FontHeapMalloc(200), nullptr);
    EXPECT_EQ(fatalErrors, 0);
    {
        // While this object lives, the same small request throws an ordinary error and the handler
        // stays out of it.
        SpareEngine printing;
        EXPECT_THROW(EngineMalloc(200), EngineError);
        EXPECT_EQ(fatalErrors, 0);
    }
    EXPECT_THROW(EngineMalloc(200), TaskEnd);
    EXPECT_EQ(fatalErrors, 1);
    SetFatalErrorHandler([] {});
}

TEST_F(HeapTest, ABlockShrinksHoweverMuchMemoryObjectsTake) {
    CMemStream stream;
    const std::vector<uint8_t> bytes(100'000, 7);
    stream.write(bytes.data(), bytes.size());
    // The objects now take up the entire limit, yet handing over the bytes must still succeed.
    const ScopedValue objects(g_HeapAccount.objects, EngineHeapLimit());
    EXPECT_EQ(stream.takeBytes().size(), bytes.size());
}

TEST_F(HeapTest, WhatALibraryEnlargesOnlyNeedsTheDifference) {
    void* text = CountedMalloc(60'000);
    {
        // Leaves room for 50,000 more bytes. Growing from 60,000 to 200,000 needs 140,000 and
        // fails; growing to 100,000 needs 40,000 and fits, although a second full block would not.
        const size_t taken = g_HeapAccount.ceiling - g_HeapAccount.blocks - 50'000;
        const ScopedValue objects(g_HeapAccount.objects, taken);
        EXPECT_EQ(CountedRealloc(text, 200'000), nullptr);
        void* const larger = CountedRealloc(text, 100'000);
        EXPECT_TRUE(larger);
        // After a failure the old block is still the one to free.
        if (larger) text = larger;
    }
    CountedFree(text);
}

TEST_F(HeapTest, PressureIsWeighedAgainstTheView) {
    // Static, because the lambda captures nothing and reads it again at each query.
    static ViewMemory view;
    SetViewMemorySource([] { return view; });
    constexpr size_t kMiB = 1 << 20;
    SetEngineHeapLimit(20 * kMiB);
    view = {.screenBytes = kMiB};
    EXPECT_FALSE(EngineHeapIsLow(true));
    EXPECT_FALSE(EngineHeapIsShort());

    HeapBlock eight = HeapBlock::uninitialised(8 * kMiB);  // leaves 11.5
    EXPECT_FALSE(EngineHeapIsLow());
    EXPECT_TRUE(EngineHeapIsLow(true));  // 10 screens and 2 in reserve
    EXPECT_FALSE(EngineHeapIsShort());
    view.keepsTenScreens = true;
    EXPECT_TRUE(EngineHeapIsShort());
    // Tiles that are already cached relieve the pressure, though no block was freed.
    view.cachedTileBytes = 4 * kMiB;
    EXPECT_FALSE(EngineHeapIsLow(true));
    EXPECT_FALSE(EngineHeapIsShort());

    // The 8 MiB block is still held, so the 11.5 left cannot take even one screen of 12.
    view = {.screenBytes = 12 * kMiB};
    EXPECT_TRUE(EngineHeapIsLow());
    EXPECT_TRUE(EngineHeapIsShort());
    SetViewMemorySource([] { return ViewMemory(); });
}

}  // namespace
}  // namespace kx

/*
 * Checks that items are numbered from 0 in order of first appearance.
 */
#include "engine/common/first_use_order.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(FirstUseOrder, NumbersEachItemOnce) {
    FirstUseOrder<int64_t> numbers;
    constexpr int32_t kCount = 5000;
    // The second round must find each number again and add nothing.
    for (int round = 0; round < 2; ++round)
        for (int32_t i = 0; i < kCount; ++i) ASSERT_EQ(numbers.numberOf(int64_t{i} << 32), i);
    ASSERT_EQ(numbers.size(), kCount);
    EXPECT_EQ(numbers.items()[7], int64_t{7} << 32);
}

}  // namespace
}  // namespace kx

/*
 * Drives Fling with made-up times and checks that the steps of advance add up to the same way at
 * different frame lengths, that they grow shorter, and that a rested fling gives no more.
 */
#include "engine/pdf4/view/fling.h"

#include <gtest/gtest.h>

namespace kx::pdf {
namespace {

TEST(Fling, GoesAsFarHoweverOftenTheScreenIsDrawn) {
    for (const int frame : {4, 16, 100, 5000}) {
        Fling fling({3000, -4000}, Fling::Time(7));
        VxPoint way;
        int steps = 0;
        for (Fling::Time now{7}; fling.isMoving(); ++steps) way += fling.advance(now += Fling::Time(frame));
        // The speed {3000, -4000} is 5000 long, so the limit cuts it to {2400, -3200}; the way
        // keeps this ratio of 3 to 4.
        EXPECT_EQ(way, VxPoint(2590, -3453)) << frame << ": no faster than the limit of 4000";
        EXPECT_LE(steps * frame, 5000);
        EXPECT_EQ(fling.advance(Fling::Time(9999)), VxPoint());
    }
}

TEST(Fling, BeginsFastAndRestsWithoutSpeed) {
    Fling fling({0, 2000}, Fling::Time(0));
    const int32_t first = fling.advance(Fling::Time(100)).y, next = fling.advance(Fling::Time(200)).y;
    EXPECT_GT(first, next);
    EXPECT_NEAR(first, 2000 / 10, 20);
    EXPECT_FALSE(Fling({}, Fling::Time(0)).isMoving());
}

}  // namespace
}  // namespace kx::pdf

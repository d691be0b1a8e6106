#include "engine/common/transform_2d.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(Transform2D, MovesTurnsAndForeshortens) {
    Transform2D step;
    EXPECT_EQ(step.apply({7, -3}), VxPoint(7, -3));
    step.setAffine(0, -1, 10, 1.5, 0, 20);
    EXPECT_EQ(step.apply({7, -3}), VxPoint(13, 30));
    step.setPerspective2D(0, 96, 96, 100);  // 2.2 hundredths for each pixel down
    EXPECT_EQ(step.apply({1000, 0}), VxPoint(1000, 0));
    EXPECT_EQ(step.apply({1000, 100}), VxPoint(312, 31));
    step.reset();
    EXPECT_EQ(step.apply({1000, 100}), VxPoint(1000, 100));

    // A quarter turn about (100, 100): the steps go from the first to the last.
    TransformChain2D chain;
    chain.steps[0].setAffine(1, 0, -100, 0, 1, -100);
    chain.steps[1].setAffine(0, -1, 0, 1, 0, 0);
    chain.steps[7].setAffine(1, 0, 100, 0, 1, 100);
    VxPoint points[] = {{100, 100}, {150, 100}, {100, 150}};
    chain.applyAll(points);
    EXPECT_EQ(points[0], VxPoint(100, 100));
    EXPECT_EQ(points[1], VxPoint(100, 150));
    EXPECT_EQ(points[2], VxPoint(50, 100));
}

}  // namespace
}  // namespace kx

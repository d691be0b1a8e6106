#include "tests/api/engine_fixture.h"

namespace kx {
namespace {

TEST_F(EngineTest, OpensShowsAndCloses) {
    EXPECT_EQ(start(), kRequestTaken);
    EXPECT_EQ(answers(), Answers{"0:0 1"});
    EXPECT_EQ(open(), kRequestTaken);
    EXPECT_EQ(answers(), Answers{"0:9"});
    tickUntilIdle();
    EXPECT_EQ(answers(), (Answers{"2:4 1", "2:7 1 1/3", "337:52", "2:292", "2:8", "2:292", "2:8", "0:10"}));
    EXPECT_EQ(send(EventCode::close), kRequestTaken);
    EXPECT_EQ(answers(), (Answers{"0:10", "4:6"}));
    EXPECT_EQ(send(EventCode::finalise, FinaliseEvent{true}), kRequestTaken);
    EXPECT_EQ(answers(), (Answers{"1:6", "0:10", "1:1"}));
}

}  // namespace
}  // namespace kx

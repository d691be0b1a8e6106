/*
 * Sets the shared progress counters and status by hand and checks the percentage computed from
 * them. A report comes back only when the percentage has changed, so the order of the calls within
 * a test matters. The fixture's destructor restores the global state for the next test.
 */
#include "engine/common/task/progress.h"

#include <gtest/gtest.h>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/viewer/view/context.h"

namespace kx {
namespace {

class ProgressTest : public testing::Test {
protected:
    ~ProgressTest() override {
        Globals().closeDocument();
        Status() = {};
        SetProgressState(false, ProgressKind::load);
    }
    void openText() {
        Globals().context = std::make_unique<EngineContext>();
        Globals().context->kind = DocumentKind::text;
    }
};

TEST_F(ProgressTest, TellsEachPercentageOnce) {
    SetProgressState(true, ProgressKind::load);
    CurrentProgress().done = 3;
    CurrentProgress().total = 7;
    // 3 * 100 / 7 = 42.86, rounded down.
    EXPECT_EQ(ComputeProgressPercent(-1)->percent, 42);
    EXPECT_FALSE(ComputeProgressPercent(-1));
    AdvanceProgress(100);
    EXPECT_EQ(ComputeProgressPercent(-1)->percent, 100);
    ProgressTick();
    // The large advance stopped at the total of 7, and the tick added one. The percentage stays at
    // 100, so nothing new is reported.
    EXPECT_EQ(CurrentProgress().done, 8);
    EXPECT_FALSE(ComputeProgressPercent(-1));
    CurrentProgress().total = 0;
    EXPECT_EQ(ComputeProgressPercent(-1)->percent, 0);
}

TEST_F(ProgressTest, CountsTheWorkOfTheDocumentThatIsOpen) {
    SetProgressState(true, ProgressKind::save);
    Status().save.state = SaveState::saving;
    CurrentProgress().done = 1;
    CurrentProgress().total = 4;
    // Without an open document the caller's own percentage is used.
    EXPECT_EQ(ComputeProgressPercent(70)->percent, 70);
    openText();
    EXPECT_EQ(ComputeProgressPercent(70)->percent, 25);
    Status().save.state = SaveState::ended;
    EXPECT_EQ(ComputeProgressPercent(70)->percent, 70);
}

TEST_F(ProgressTest, APrintCountsItsPages) {
    SetProgressState(true, ProgressKind::print);
    Status().print = {.state = PrintState::printing, .firstPage = 11, .lastPage = 14, .currentPage = 12};
    CurrentProgress().done = 1;
    CurrentProgress().total = 1;
    const auto report = ComputeProgressPercent(0);
    // Page 12 is the second of four and its own work is done: 2 / 4.
    EXPECT_EQ(report->percent, 50);
    EXPECT_EQ(report->value, 12);
}

}  // namespace
}  // namespace kx

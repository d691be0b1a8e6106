/*
 * Follows flicks, held keys and animated zooms from their first event until they come to rest. The
 * first test steps a GestureState by itself with ticks of different lengths; the others send
 * events through a Hand, whose settle() runs the timer until the engine stops asking for it.
 * Expected positions follow from a screen of 120 x 200 pixels, the zoom of 400 that the fixture
 * sets, and the sizes given by FakePageSize.
 */
#include "engine/api/view/gestures.h"

#include <gtest/gtest.h>

#include "engine/common/errors.h"
#include "engine/viewer/view/context.h"
#include "tests/viewer/fake_document.h"
#include "tests/viewer/hand.h"

namespace kx {
namespace {

TEST(Flick, SlowsDownTheSameHoweverOftenTheTimerTicks) {
    for (const double seconds : {0.004, 0.02, 0.1}) {
        GestureState flick;
        FlickStart(flick, {3000, 4000});
        // The speed is the length of the vector: 3000 and 4000 give 5000.
        EXPECT_NEAR(GetFlickSpeed(flick), 5000, 0.01);
        VxPoint way;
        double time = 0;
        while (GetFlickSpeed(flick) > 0) {
            way += FlickStep(flick, seconds);
            time += seconds;
            // Ends the loop with a failure if the flick never slows down to 0.
            ASSERT_LT(time, 2.5);
        }
        // The whole way is about 2450 long and keeps the direction of the start, so it divides
        // into 1470 across and 1960 down. The tolerance of 10 is the same for ticks of 4, 20 and
        // 100 milliseconds.
        EXPECT_NEAR(way.x, 2450 * 3 / 5, 10) << seconds;
        EXPECT_NEAR(way.y, 2450 * 4 / 5, 10) << seconds;
    }
    GestureState stalled;
    FlickStart(stalled, {0, 100});
    // One tick of a minute is far longer than the flick lasts; the speed must end at 0 and not
    // turn negative or start the other way.
    FlickStep(stalled, 60);
    EXPECT_EQ(GetFlickSpeed(stalled), 0);
}

class GestureTest : public ::testing::Test {
protected:
    // At 400 percent page 1 is 2400 x 1600 pixels, much larger than the screen, so there is room
    // to scroll both ways.
    GestureTest() {
        hand.open();
        hand.settle();
        hand.send(EventCode::setZoom, ZoomEvent{.zoom = 400});
        hand.settle();
    }
    EngineContext& context() { return *GetEngineContext(); }
    // Sets the scroll position directly, so that each flick begins at the same place, away from
    // the edges of the page.
    void flick(int32_t x, int32_t y) {
        context().scroll = {700, 700};
        hand.send(EventCode::flick, FlickEvent{x, y});
        EXPECT_TRUE(Globals().gesture.isRunning());
        EXPECT_TRUE(hand.settle());
    }

    NumberedPages pages{.pageCount = 3, .size = FakePageSize};
    Hand hand{pages};
};

TEST_F(GestureTest, FlicksFollowTheFinger) {
    flick(-60, 15);
    EXPECT_LT(context().scroll.x, 500);
    EXPECT_EQ(context().scroll.y, 700) << "the finger meant to go straight";
    hand.send(EventCode::rotateTo, NumberEvent{90});
    hand.settle();
    flick(-60, 0);
    EXPECT_EQ(context().scroll.x, 700);
    // The scroll position stays in the page's own directions. With the page turned by 90 degrees,
    // a flick across the screen therefore changes y and leaves x alone.
    EXPECT_GT(context().scroll.y, 900);
}

TEST_F(GestureTest, FlicksBeyondThePageTurnIt) {
    constexpr uint16_t kFlicksTurnPages = 8;
    Globals().properties.scrollType = kFlicksTurnPages;
    // The flick has to begin at the end of the page, or it would scroll within page 1 instead of
    // going past it.
    hand.send(EventCode::scrollToEnd);
    hand.settle();
    hand.send(EventCode::flick, FlickEvent{20, 300});
    hand.settle();
    EXPECT_EQ(context().currentPage, 2);
    EXPECT_EQ(context().scroll.y, 0) << "it begins where the last one ended";
    hand.send(EventCode::flick, FlickEvent{20, -300});
    hand.settle();
    EXPECT_EQ(context().currentPage, 1);
    // Coming back shows the end of page 1: 400 pixels at 100 percent are 1600 here, less the
    // screen's 200.
    EXPECT_EQ(context().scroll.y, 4 * 400 - 200);
}

TEST_F(GestureTest, TurnsToPagesThatCannotBeDrawn) {
    constexpr uint16_t kFlicksTurnPages = 8;
    Globals().properties.scrollType = kFlicksTurnPages;
    hand.send(EventCode::scrollToEnd);
    hand.settle();
    // This painter lasts until the end of the test, before the fixture's Hand is destroyed. It
    // fails for page 2 only, so page 1 is drawn as usual.
    const PagePainterReplacement broken([](const PageView& view, EngineBitmap& bitmap) {
        if (view.currentPage == 2) throw DamagedData("page 2");
        PaintFakePage(view, bitmap);
    });
    hand.send(EventCode::flick, FlickEvent{20, 300});
    EXPECT_TRUE(hand.settle());
    EXPECT_EQ(context().currentPage, 2);
    // Though the page can't be drawn, the app must have been shown just what the view holds.
    EXPECT_EQ(hand.shown(), hand.view());
}

TEST_F(GestureTest, ArrowKeysGoOnToTheNextPage) {
    context().scroll = {};
    hand.send(EventCode::caretDown);
    hand.settle();
    EXPECT_EQ(context().scroll.y, 40);
    hand.send(EventCode::scrollToEnd);
    hand.settle();
    hand.send(EventCode::caretRight);
    hand.settle();
    EXPECT_EQ(context().currentPage, 2);
    EXPECT_EQ(context().scroll, VxPoint());
    hand.send(EventCode::caretUp);
    hand.settle();
    EXPECT_EQ(context().currentPage, 1);
    EXPECT_EQ(context().scroll.y, 4 * 400 - 200);
}

TEST_F(GestureTest, HeldKeysEndAtTheLimit) {
    // No end phase is sent, so the key counts as held. The zoom goes on with each tick and must
    // stop by itself at the minimum.
    hand.send(EventCode::zoomOut, ZoomEvent{.phase = GesturePhase::step});
    EXPECT_LT(context().zoom, 400);
    EXPECT_TRUE(hand.settle());
    EXPECT_EQ(context().zoom, Globals().zoomRange.minimum);
    EXPECT_FALSE(Globals().gesture.isRunning());
}

TEST_F(GestureTest, AnimatedZoomsArrive) {
    hand.send(EventCode::setZoom, ZoomEvent{.zoom = 123, .animate = true});
    hand.tick();
    // After a single tick the zoom lies strictly between start and target, which a jump to 123
    // would not pass.
    EXPECT_LT(context().zoom, 400);
    EXPECT_GT(context().zoom, 123);
    EXPECT_TRUE(hand.settle());
    EXPECT_EQ(context().zoom, 123);
}

TEST_F(GestureTest, WhatFingersHaveZoomedGetsSharpWhenTheyRestOnTheScreen) {
    // The fingers are still down, as only a step was sent. The timer must stop all the same, and
    // the app must already have the finished picture.
    hand.send(EventCode::setZoom, ZoomEvent{.zoom = 200, .phase = GesturePhase::step});
    EXPECT_TRUE(hand.settle()) << "nothing is left to do until they move";
    EXPECT_EQ(hand.shown(), hand.view());
    hand.send(EventCode::setZoom, ZoomEvent{.phase = GesturePhase::end});
    EXPECT_TRUE(hand.settle());
    EXPECT_FALSE(Globals().gesture.isRunning());
    EXPECT_EQ(hand.shown(), hand.view());
}

}  // namespace
}  // namespace kx

/*
 * Moves about in a document of twelve numbered pages as a user would and compares whole pictures
 * of the view. The longest test makes random walks out of a table of movements; after each walk
 * the view must have come to rest, the app must have been shown it, and a context built at the
 * same place must draw the same pixels. The other tests take one feature each, such as small
 * pictures, bookmarks, text layouts or printing, and check that it brings back or leaves alone
 * what was on the screen.
 */
#include "tests/viewer/hand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <string>

#include "engine/api/protocol/results.h"
#include "engine/api/state/status.h"
#include "engine/api/view/screen_change.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/viewer/output/print_pages.h"
#include "tests/support/independent.h"
#include "tests/viewer/fake_document.h"

namespace kx {
namespace {

class HandTest : public ::testing::Test {
protected:
    // Declared before hand, which keeps a reference to it: members are built in this order and
    // destroyed in the reverse one.
    NumberedPages pages{.pageCount = 12, .yields = 1, .hasText = true, .size = FakePageSize};
    Hand hand{pages};
    std::mt19937 random;

    // Gives 0 to most, both included, so upTo(5) has six results. The engine's numbers are fixed
    // by the C++ standard and a plain remainder is taken, so a seed gives the same walk with any
    // library. most must not be -1, as the divisor would wrap to 0.
    int32_t upTo(int32_t most) { return static_cast<int32_t>(random() % (static_cast<uint32_t>(most) + 1)); }
    bool maybe() { return upTo(1) == 1; }
    // Values in braces are evaluated from left to right, so x is drawn before y whatever the
    // compiler.
    VxPoint somewhere() { return {upTo(GetScreenWidth() - 1), upTo(GetScreenHeight() - 1)}; }

    // Runs 0 to most ticks, so a movement may be left while its gesture is still going on.
    void ticks(int32_t most) {
        for (int32_t i = upTo(most); i > 0; --i) hand.tick();
    }

    // The name is only for the message of a failed walk; run does the movement with the fixture's
    // hand.
    struct Movement {
        const char* name;
        std::function<void()> run;
    };
    // A walk picks from this table by index, so adding, removing or reordering entries changes
    // what each seed does. Most of the movements don't wait for the view to rest, which lets the
    // next one break in.
    const std::vector<Movement> movements = {
        {"pinch",
         [this] {
             const VxPoint focus = somewhere();
             // Counts down to 0 inclusively, which makes one to six steps. The focus stays the
             // same for the whole pinch while the zoom jumps between 10 and 310.
             for (int32_t i = upTo(5); i >= 0; --i) {
                 hand.send(EventCode::setZoom, ZoomEvent{.zoom = static_cast<uint16_t>(10 + upTo(300)),
                                                         .phase = GesturePhase::step,
                                                         .hasFocus = true,
                                                         .focus = focus});
                 ticks(2);
             }
             hand.send(EventCode::setZoom, ZoomEvent{.phase = GesturePhase::end});
         }},
        {"zoom to",
         [this] {
             // The zoom may be anything from 0 to 500, so values outside the allowed range are
             // asked for as well.
             hand.send(EventCode::setZoom,
                       ZoomEvent{.zoom = static_cast<uint16_t>(upTo(500)), .animate = maybe()});
         }},
        {"hold a zoom key",
         [this] {
             const EventCode key = maybe() ? EventCode::zoomIn : EventCode::zoomOut;
             hand.send(key, ZoomEvent{.phase = GesturePhase::step});
             ticks(5);
             // Half of the time the end is never sent. The key then stays held, and the zoom runs
             // on into the next movement or to its limit.
             if (maybe()) hand.send(key, ZoomEvent{.phase = GesturePhase::end});
         }},
        {"flick",
         [this] {
             hand.send(EventCode::flick, FlickEvent{upTo(2000) - 1000, upTo(2000) - 1000});
         }},
        {"drag",
         [this] {
             for (int32_t i = upTo(5); i >= 0; --i) {
                 // Each step moves up to 30 pixels across and up to 100 down, in either direction.
                 hand.send(
                     EventCode::scrollBy,
                     ScrollEvent{.dx = upTo(60) - 30, .dy = upTo(200) - 100, .phase = GesturePhase::step});
                 ticks(1);
             }
             hand.send(EventCode::scrollBy, ScrollEvent{.phase = GesturePhase::end});
         }},
        {"scroll",
         [this] {
             // Picks one of the six event codes that begin with scrollUp, so their order in the
             // enumeration matters here. The step runs from -2 to 58 and thus may be zero or
             // negative.
             const int first = Number(EventCode::scrollUp);
             hand.send(static_cast<EventCode>(first + upTo(5)), ScrollEvent{.step = upTo(60) - 2});
         }},
        {"go to a page",
         [this] {
             // Picks one of seven codes from firstPage on. The number runs from 0 to 13, one
             // beyond the twelve pages at either end.
             const int first = Number(EventCode::firstPage);
             hand.send(static_cast<EventCode>(first + upTo(6)), NumberEvent{upTo(13)});
         }},
        {"turn the device",
         [this] {
             // Width and height change places, so the screen keeps its 24,000 pixels. One time in
             // six the view mode is 1 instead of 0.
             hand.send(EventCode::changeScreen, ScreenEvent{.width = GetScreenHeight(),
                                                            .height = GetScreenWidth(),
                                                            .viewMode = static_cast<uint16_t>(upTo(5) == 0),
                                                            .landscape = upTo(1)});
         }},
        {"rotate", [this] { hand.send(EventCode::rotateTo, NumberEvent{90 * upTo(4)}); }},
        {"fit",
         [this] {
             const int first = Number(EventCode::fitWidth);
             hand.send(static_cast<EventCode>(first + upTo(3)), ZoomEvent{});
         }},
        {"mark an area",
         [this] {
             // The corners come in no order and may even coincide, so the rectangle can be empty
             // or upside down.
             const VxPoint a = somewhere(), b = somewhere();
             hand.send(EventCode::zoomToRectangle, ZoomEvent{.rectangle = {a, b}});
         }},
        {"pivot", [this] { VxPivotScreen(upTo(1), GetScreenHeight(), GetScreenWidth(), Hand::listen); }},
        {"lay the text out",
         [this] { hand.send(maybe() ? EventCode::togglePageBitmap : EventCode::toggleTextFit); }},
        {"press arrow keys",
         [this] {
             for (int32_t i = upTo(5); i >= 0; --i)
                 hand.send(static_cast<EventCode>(Number(EventCode::caretUp) + upTo(3)));
         }},
        {"search",
         [this] {
             const SearchEvent search{.text = maybe() ? "page" : std::to_string(upTo(13)),
                                      .backward = maybe(),
                                      .flags = maybe() ? SearchEvent::kKeepZoom : 0};
             // Sends the same search one to three times. With 0 to 20 ticks between them, the next
             // may arrive while the last is still running.
             for (int32_t i = upTo(2); i >= 0; --i) {
                 hand.send(EventCode::search, search);
                 ticks(20);
             }
             if (maybe()) hand.send(EventCode::stopSearch);
         }},
        {"select text",
         [this] {
             for (int32_t i = upTo(2); i >= 0; --i)
                 hand.send(EventCode::findWord, FindWordEvent{.mode = static_cast<SelectMode>(upTo(3)),
                                                              .step = SelectStep{upTo(3)},
                                                              .point = somewhere()});
         }},
        {"listen",
         [this] {
             hand.send(EventCode::speechText,
                       SpeechEvent{.flags = static_cast<uint16_t>(0x110 | upTo(1) << 13),
                                   .maximumLength = upTo(20),
                                   .mode = upTo(2)});
         }},
        {"print",
         [this] {
             // The last page is held at 12, so a first page of 12 prints just that page; otherwise
             // two are printed.
             const int32_t first = 1 + upTo(11);
             hand.send(EventCode::print, PrintEvent{.paperSize = 1,
                                                    .firstPage = first,
                                                    .lastPage = std::min(first + 1, 12),
                                                    .options = PrintOptions::kPixels});
             ticks(5);
         }},
        {"change the layout", [this] { hand.send(EventCode::changeDisplay, NumberEvent{upTo(1)}); }},
    };
};

// Wherever a hand has gone, the view comes to rest, the app has seen it, and it is what somebody would see
// who opened the document there.
TEST_F(HandTest, EveryWalkEndsInAViewAsIfBuiltThere) {
    hand.open();
    ASSERT_TRUE(hand.settle());
    for (int run = 0; run < 400; ++run) {
        // The number of the run fixes its random choices. The engine is not started again, though,
        // so a run also depends on where the one before it ended.
        random.seed(static_cast<uint32_t>(run));
        // One run in ten opens the document anew, with 0 to 12 pages there from the start. The
        // number is set before open(), and it has to be set here because viewBuiltAfresh() resets
        // it to 0.
        if (upTo(9) == 0) {
            hand.send(EventCode::close);
            pages.pagesAtOpen = upTo(12);
            hand.open();
            ticks(10);
        }
        // Covers the sixteen combinations of four flag bits, among them the one that lets flicks
        // turn pages.
        Globals().properties.scrollType = static_cast<uint16_t>(upTo(15));
        Globals().properties.drawUnfinishedView = maybe();
        Globals().properties.makeThumbnails = maybe();
        // Undoes the view mode that turning the device may have left behind in the run before.
        Globals().viewMode = 0;
        std::string walk;
        // Makes one to seven movements.
        for (int32_t steps = upTo(6); steps >= 0; --steps) {
            const Movement& movement =
                movements[static_cast<size_t>(upTo(static_cast<int32_t>(movements.size()) - 1))];
            walk += std::string(movement.name) + ", ";
            movement.run();
            // The size is the same for 120 x 200 and 200 x 120, so this holds however the device
            // was turned. It is checked before the view has come to rest: even an unfinished
            // picture must fill the screen.
            ASSERT_EQ(hand.shown().size(), size_t{120 * 200}) << walk;
            if (maybe()) ticks(20);
        }
        SCOPED_TRACE("run " + std::to_string(run) + ": " + walk);
        ASSERT_TRUE(hand.settle());
        ASSERT_TRUE(GetEngineContext());
        const EngineContext& context = *GetEngineContext();
        SCOPED_TRACE("page " + std::to_string(context.currentPage) + ", zoom " +
                     std::to_string(context.zoom) + ", angle " + std::to_string(context.rotation) +
                     (context.isContinuous() ? ", strip" : ""));
        EXPECT_FALSE(Globals().gesture.isRunning());
        // Compared with == inside ASSERT_TRUE, so that a failure shows the walk and the place
        // instead of a list of pixel values.
        ASSERT_TRUE(hand.shown() == hand.view()) << "the app has seen something else";
        ASSERT_TRUE(hand.view() == hand.viewBuiltAfresh()) << "not as built there";
    }
}

// The small pictures of pages were drawn for a larger screen, and are now as large as the pages.
TEST_F(HandTest, ASmallPictureIsNeverThePage) {
    // Set before opening, so that the small pictures are made for the screen of 120 x 200.
    Globals().properties.makeThumbnails = true;
    hand.open();
    ASSERT_TRUE(hand.settle());
    const int32_t fitZoom = Globals().zoomRange.minimum;
    hand.send(EventCode::changeScreen, ScreenEvent{.width = 48, .height = 80});
    hand.send(EventCode::fitPage, ZoomEvent{});
    ASSERT_TRUE(hand.settle());
    // Both sides of the screen have shrunk to 4/10. Page 1 is 600 pixels wide at 100 percent,
    // which fits 120 pixels at a zoom of 20 and 48 pixels at 8.
    ASSERT_EQ(GetEngineContext()->zoom, fitZoom * 4 / 10);
    // The view moves on to a page that has not been on the small screen yet, where a picture made
    // earlier could be taken for the page itself.
    hand.send(EventCode::nextPage);
    ASSERT_TRUE(hand.settle());
    EXPECT_TRUE(hand.view() == hand.viewBuiltAfresh());
}

TEST_F(HandTest, ComesBackToABookmark) {
    const TestFolder folder;
    impNativeSetBookMarkPath(folder.path());
    hand.open();
    ASSERT_TRUE(hand.settle());
    // Hand::open() uses a made-up path. From here the document has the path of a file that exists,
    // and the bookmark is removed by this path below.
    Globals().document.path = folder / "numbers.xmv";
    WriteTestFile(Globals().document.path, "numbers");
    // Changes angle, page and zoom, so that a bookmark has to bring back each of them. Returns the
    // picture of the place it went to.
    const auto leave = [&] {
        hand.send(EventCode::rotateRight);
        hand.send(EventCode::goToPage, NumberEvent{1});
        hand.send(EventCode::fitPage, ZoomEvent{});
        EXPECT_TRUE(hand.settle());
        return hand.view();
    };
    const auto comeBack = [&] {
        hand.send(EventCode::applyBookmark, BookmarkEvent{});
        EXPECT_TRUE(hand.settle());
        return hand.view();
    };
    for (const int32_t layout : {0, 1}) {
        hand.send(EventCode::changeDisplay, NumberEvent{layout});
        hand.send(EventCode::goToPage, NumberEvent{7});
        hand.send(EventCode::setZoom, ZoomEvent{.zoom = 120});
        // Moves off the place where zooming left the view, so that the scroll position is tested
        // along with page and zoom.
        hand.send(EventCode::scrollBy, ScrollEvent{.dx = 70, .dy = -40});
        ASSERT_TRUE(hand.settle());
        const auto marked = hand.view();
        hand.send(EventCode::saveBookmark, BookmarkEvent{.value = 1});
        // Makes sure that the view has really changed; otherwise the next check would prove
        // nothing.
        EXPECT_TRUE(leave() != marked);
        EXPECT_TRUE(comeBack() == marked) << layout;
        // With the bookmark gone, applying it must leave the view where leave() has taken it.
        hand.send(EventCode::removeBookmark, BookmarkEvent{.path = Globals().document.path});
        const auto left = leave();
        EXPECT_TRUE(comeBack() == left) << layout;
    }

    // A page that is lying fits the screen at a smaller zoom.
    hand.send(EventCode::rotateTo, NumberEvent{90});
    hand.send(EventCode::fitPage, ZoomEvent{});
    ASSERT_TRUE(hand.settle());
    const int32_t zoom = GetEngineContext()->zoom;
    hand.send(EventCode::saveBookmark, BookmarkEvent{.value = 1});
    leave();
    comeBack();
    EXPECT_EQ(GetEngineContext()->rotation, 90);
    EXPECT_EQ(GetEngineContext()->zoom, zoom);
}

TEST_F(HandTest, WhatHasEndedLeavesNoTrace) {
    hand.open();
    hand.send(EventCode::goToPage, NumberEvent{4});
    ASSERT_TRUE(hand.settle());
    const auto before = hand.view();
    hand.send(EventCode::search, SearchEvent{.text = "page"});
    hand.send(EventCode::stopSearch);  // before the search has begun
    ASSERT_TRUE(hand.settle());
    EXPECT_TRUE(hand.view() == before);
    // Either event switches its layout on and, sent again, off. The view has to differ in between
    // and then match the first picture pixel by pixel, including page, zoom and scroll position.
    for (const EventCode layout : {EventCode::togglePageBitmap, EventCode::toggleTextFit}) {
        hand.send(layout);
        ASSERT_TRUE(hand.settle());
        EXPECT_FALSE(hand.view() == before);
        hand.send(layout);
        ASSERT_TRUE(hand.settle());
        EXPECT_TRUE(hand.view() == before) << Number(layout);
    }
}

TEST_F(HandTest, PrintsWithoutATrace) {
    const TestFolder folder;
    hand.open();
    ASSERT_TRUE(hand.settle());
    // Tried with both values of the display setting. The view is on page 4 or 5 while pages 2 and
    // 3 are printed, and it is zoomed and turned, so page, zoom or angle taken over from printing
    // would show.
    for (const int32_t layout : {0, 1}) {
        hand.send(EventCode::changeDisplay, NumberEvent{layout});
        hand.send(EventCode::goToPage, NumberEvent{4 + layout});
        hand.send(EventCode::setZoom, ZoomEvent{.zoom = 120});
        hand.send(EventCode::rotateRight);
        ASSERT_TRUE(hand.settle());
        const auto before = hand.view();
        hand.send(EventCode::print,
                  PrintEvent{.paperSize = 1, .firstPage = 2, .lastPage = 3, .outputFolder = folder.path()});
        ASSERT_TRUE(hand.settle());
        // Without this, a print that never took place would also leave the view unchanged and
        // pass.
        EXPECT_EQ(Status().print.result, 1);
        EXPECT_TRUE(hand.view() == before) << layout;
        // The picture might match only because it is an old one, so the place is also drawn again
        // from nothing.
        EXPECT_TRUE(hand.view() == hand.viewBuiltAfresh()) << layout;
    }
}

}  // namespace
}  // namespace kx

/*
 * Calls the handlers for page moves, scrolling, zooming, screen changes and bookmarks directly and
 * checks what they answer and which messages they queue. The answers depend on the page, scroll
 * position and rotation in the engine context and on the global properties, so a test sets these
 * before the request. The queue is then emptied and its messages compared, which also keeps one
 * request's messages out of the next check. The bookmark requests are judged by their answer and a
 * property instead of by messages.
 */
#include "engine/api/view/navigation.h"

#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/status.h"
#include "engine/viewer/memo/memo_page.h"
#include "tests/api/engine_fixture.h"

namespace kx {
namespace {

class NavigationTest : public EngineTest {
protected:
    NavigationTest() {
        document.pages = document.pagesAtOpen = 5;
        startAndOpen();
        // At a zoom of 100 an extent of 15000 comes to 1000 pixels, the page size that the
        // scrolling test below reckons with.
        context().page->m_Header.m_nExtentX = context().page->m_Header.m_nExtentY = 15000;
        context().zoom = 100;
    }
    EngineContext& context() { return *GetEngineContext(); }

    // The messages that a request has queued.
    std::vector<EngineMessage> queued() {
        // Taking the messages out leaves the queue empty, so a second call without a request in
        // between returns nothing.
        std::vector<EngineMessage> messages;
        while (auto message = EngineMessageDequeue()) messages.push_back(std::move(*message));
        return messages;
    }
};

TEST_F(NavigationTest, PagesAreFoundFromTheCurrentOne) {
    using enum EventCode;
    using Place = GoToPageMessage::Place;
    // Going to the page that is already shown is refused, as are pages outside 1 to 5. The
    // exception is the first page when it is scrolled down: from page 1 at 300 the request is
    // taken and leads to the start of page 1, while from its top it is refused.
    const struct {
        EventCode event;
        int32_t wanted;
        int32_t current;
        int32_t target;  // 0: refused
        Place place = Place::keep;
        int32_t scrolled = 0;  // below the top of the current page
    } cases[] = {
        {previousPage, 0, 1, 0},
        {previousPage, 0, 3, 2},
        {nextPage, 0, 3, 4},
        {nextPage, 0, 5, 0},
        {firstPage, 0, 1, 0},
        {firstPage, 0, 1, 1, Place::start, 300},
        {firstPage, 0, 4, 1},
        {lastPage, 0, 4, 5},
        {lastPage, 0, 5, 0},
        {goToPage, 0, 3, 0},
        {goToPage, 6, 3, 0},
        {goToPage, 3, 3, 0},
        {goToPage, 5, 3, 5},
        {goToPage, -1, 3, 0},
        {startOfNextPage, 0, 3, 4, Place::start},
        {endOfPreviousPage, 0, 3, 2, Place::end},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::to_string(Number(c.event)) + " to " + std::to_string(c.wanted) + " from " +
                     std::to_string(c.current));
        context().currentPage = c.current;
        context().scroll.y = c.scrolled;
        const int32_t answer = PageMoveRequest({c.event, NumberEvent{c.wanted}}, record);
        const auto messages = queued();
        EXPECT_EQ(answer, c.target == 0 ? kRequestRefused : kRequestTaken);
        ASSERT_EQ(messages.size(), c.target == 0 ? 0u : 1u);
        if (c.target == 0) continue;
        EXPECT_EQ(messages[0].code, MessageCode::goToPage);
        EXPECT_EQ(messages[0].record.as<GoToPageMessage>().page, c.target);
        EXPECT_EQ(messages[0].record.as<GoToPageMessage>().place, c.place);
    }
    // The last case left the view on page 3, from which the next page would be 4. The answer 3 can
    // therefore only come from the thumbnails' start page 2.
    Status().thumbnails = {.kind = ThumbnailKind::aroundCurrentPage, .startPage = 2};
    PageMoveRequest({nextPage, {}}, record);
    EXPECT_EQ(queued().at(0).record.as<PageMessage>().page, 3) << "the thumbnails move, not the view";
}

TEST_F(NavigationTest, KeysScrollAsTheUserSeesThePage) {
    using enum EventCode;
    using Unit = ScrollMessage::Unit;
    // A positive step is the length of a line, -1 goes to the end and -2 moves by a screen. 0
    // stands for a line of 40 and -7 for one of 1. The rows depend on their order: the second and
    // third expect the 25 that the first one stored. With a rotated view the key turns too, so
    // down at 90 degrees becomes right.
    const struct {
        EventCode event;
        int32_t step;
        int32_t angle;
        uint16_t key;
        Unit unit;
        int32_t line;  // afterwards
    } cases[] = {
        {scrollDown, 25, 0, ScrollMessage::kDown, Unit::line, 25},
        {scrollDown, -1, 0, ScrollMessage::kDown, Unit::toEnd, 25},
        {scrollUp, -2, 0, ScrollMessage::kUp, Unit::screen, 25},
        {scrollRight, 0, 0, ScrollMessage::kRight, Unit::line, 40},
        {scrollDown, -7, 90, ScrollMessage::kRight, Unit::line, 1},
        {scrollLeft, 9, 180, ScrollMessage::kRight, Unit::line, 9},
        {scrollLeft, 9, 270, ScrollMessage::kUp, Unit::line, 9},
    };
    for (const auto& c : cases) {
        context().rotation = c.angle;
        EXPECT_EQ(ScrollRequest({c.event, ScrollEvent{.step = c.step}}, record), kRequestTaken);
        const auto messages = queued();
        // The step is followed by a second message that marks the end of the scrolling.
        ASSERT_EQ(messages.size(), 2u);
        const auto& step = messages[0].record.as<ScrollMessage>();
        EXPECT_EQ(step.key, c.key) << Number(c.event) << ", " << c.angle;
        EXPECT_EQ(step.unit, c.unit);
        EXPECT_FALSE(step.isLast);
        EXPECT_TRUE(messages[1].record.as<ScrollMessage>().isLast);
        EXPECT_EQ(Globals().lineScrollStep, c.line);
    }
}

// What the app wants to happen at the edges of a page.
TEST_F(NavigationTest, ScrollingGoesOnBeyondTheEdges) {
    constexpr uint16_t kWraps = 1, kNextLine = 2, kTurnsPages = 4;
    context().currentPage = 3;
    // Only the first message is returned; any others of the request are dropped with the queue.
    const auto scroll = [&](EventCode event, uint16_t rules, VxPoint from) {
        Globals().properties.scrollType = rules;
        context().scroll = from;
        ScrollRequest({event, ScrollEvent{.step = 30}}, record);
        return queued().at(0);
    };
    // The farthest that a page of 1000 by 1000 scrolls on a screen of 480 by 800, which is (520,
    // 200).
    const VxPoint end(1000 - 480, 1000 - 800);
    EXPECT_EQ(scroll(EventCode::scrollDown, kTurnsPages, end).record.as<GoToPageMessage>().page, 4);
    EXPECT_EQ(scroll(EventCode::scrollUp, kTurnsPages, {}).record.as<GoToPageMessage>().page, 2);
    // From the top there is still page left below, so the same rule scrolls and does not turn the
    // page.
    EXPECT_EQ(scroll(EventCode::scrollDown, kTurnsPages, {}).code, MessageCode::gestureStep);

    const auto wrapped = scroll(EventCode::scrollRight, kWraps, end).record.as<ScrollMessage>();
    EXPECT_EQ(wrapped.key, ScrollMessage::kLeft);
    EXPECT_EQ(wrapped.unit, ScrollMessage::Unit::toEnd);
    const auto nextLine = scroll(EventCode::scrollRight, kNextLine, {end.x, 0}).record.as<ScrollMessage>();
    // Back to the left edge and down by the step of 30, in a single message.
    EXPECT_EQ(nextLine.dx, -ScrollMessage::kToEdge);
    EXPECT_EQ(nextLine.dy, 30);
}

TEST_F(NavigationTest, ZoomsInStepsOrFits) {
    const auto request = [&](EventCode event, ZoomEvent zoom) {
        EXPECT_EQ(ZoomRequest({event, zoom}, record), kRequestTaken);
        return queued();
    };
    // Without a phase a zoom is complete in itself and queues two messages. As part of a gesture
    // each phase queues one, and the end is marked as the last.
    EXPECT_EQ(request(EventCode::zoomIn, {}).size(), 2u);
    EXPECT_EQ(request(EventCode::zoomIn, {.phase = GesturePhase::step}).size(), 1u);
    EXPECT_TRUE(
        request(EventCode::zoomIn, {.phase = GesturePhase::end}).at(0).record.as<ZoomStepMessage>().isLast);
    EXPECT_EQ(request(EventCode::fitHeight, {}).at(0).record.as<ChangeViewMessage>().fit, FitMode::height);
    EXPECT_EQ(request(EventCode::actualSize, {}).at(0).record.as<ChangeViewMessage>().zoom, 100);

    context().rotation = 90;
    request(EventCode::setZoom, {.zoom = 200, .hasFocus = true, .focus = {10, 20}});
    // At 90 degrees the focus (10, 20) turns into (y, screen width - x), that is (20, 480 - 10).
    EXPECT_EQ(context().zoomCentre, VxPoint(20, 470));
    request(EventCode::setZoom, {.zoom = 200});
    // Without a focus the centre is reset to (-1, -1), so the one from the request before does not
    // linger.
    EXPECT_EQ(context().zoomCentre, VxPoint(-1, -1));
}

TEST_F(NavigationTest, OnlyAnotherScreenIsLaidOutFor) {
    const auto change = [&](ScreenEvent screen) {
        ScreenChangeRequest({EventCode::changeScreen, screen}, record);
        return queued();
    };
    // The size in use already, so a refresh is enough. A new angle or swapped sides need a new
    // layout, and a width of 0 queues nothing.
    EXPECT_EQ(change({.width = 480, .height = 800}).at(0).code, MessageCode::refresh);
    EXPECT_EQ(change({.width = 480, .height = 800, .angle = 90}).at(0).code, MessageCode::changeScreen);
    EXPECT_EQ(change({.width = 800, .height = 480}).at(0).code, MessageCode::changeScreen);
    EXPECT_TRUE(change({.width = 0, .height = 480}).empty());
}

TEST_F(NavigationTest, TheSwitchForBookmarksWaitsForADocument) {
    send(EventCode::close);
    EXPECT_EQ(BookmarkRequest({EventCode::bookmarkOnOff, BookmarkEvent{.value = 1}}, record),
              kRequestNotApplicable);
    // Though the request was answered as not applicable, the property is on afterwards.
    EXPECT_TRUE(Globals().properties.useBookmark);
    EXPECT_EQ(BookmarkRequest({EventCode::saveBookmark, BookmarkEvent{.value = 1}}, record),
              kRequestNotApplicable);
}

}  // namespace
}  // namespace kx

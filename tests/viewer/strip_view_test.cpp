/*
 * Drives a view of twelve fake pages in one continuous strip through scrolls, zooms, turns and
 * jumps, and checks where pages lie and what is drawn. The helpers of the fixture send the
 * messages an app would cause. Drawing is partly left to tasks, so a test calls settle on the
 * document before it compares pictures, and leaves that out where it wants to catch the view
 * halfway. Painters put in place of the usual one count calls or fail on purpose. The central
 * check compares the view with a second context that is built directly at the same place.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "engine/api/protocol/results.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/errors.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/view_images.h"
#include "engine/viewer/view/zoom.h"
#include "tests/viewer/fake_document.h"

namespace kx {
namespace {

// Overlays have tests of their own.
class PlainDriver : public DocumentDriver {
    PictureResult currentPicture() override { return ShowBitmap(ComposeViewSnapshot(*GetEngineContext())); }
};

class StripViewTest : public ::testing::Test {
protected:
    // The document is a member and so exists before this body runs, which the calls on its layout
    // need. Mode 1 is the continuous strip, and the tests rely on it being on.
    StripViewTest() {
        SetDocumentDriver(std::make_unique<PlainDriver>());
        Globals().properties.makeThumbnails = true;
        EXPECT_EQ(document.layout().setMode(1), 1);
        request({MessageCode::redraw});
    }
    // The driver goes first, while the document still exists, because members are destroyed after
    // this body.
    ~StripViewTest() override { SetDocumentDriver(nullptr); }

    PageLayoutView& strip() { return document.layout(); }
    EngineContext& context() { return document.context(); }

    void request(EngineMessage message) { context().view().redraw(message); }
    void scroll(VxPoint delta, bool isLast) {
        // The kind of gesture is set before the step is sent, so both tell of the same scrolling.
        Globals().gesture.kind = EventCode::scrollBy;
        context().view().scrollStep(
            {MessageCode::gestureStep, Number(EventCode::scrollBy), nullptr,
             ScrollMessage{
                 .kind = ScrollMessage::Kind::byAmount, .dx = delta.x, .dy = delta.y, .isLast = isLast}});
    }
    // A gesture is a row of steps with isLast false, closed by one with isLast true. The tests
    // close it with a zoom of 0, which leaves the zoom reached before.
    void zoomTo(int32_t zoom, VxPoint centre, bool isLast) {
        context().zoomCentre = centre;
        context().view().zoomStep({MessageCode::zoomStep, Number(EventCode::setZoom), nullptr,
                                   ZoomStepMessage{isLast, static_cast<uint16_t>(zoom)}});
    }
    void goTo(int32_t page) {
        const EngineMessage message{MessageCode::goToPage, Number(EventCode::goToPage), nullptr,
                                    GoToPageMessage{.page = page}};
        strip().goToPage(message);
        request(message);
    }

    // The same place in a view that was never anywhere else.
    std::vector<uint16_t> pictureBuiltAfresh() {
        const EngineContext& now = context();
        std::shared_ptr afresh = document.makeContext();
        afresh->zoom = now.zoom;
        afresh->rotation = now.rotation;
        afresh->viewFlags = now.viewFlags;
        afresh->currentPage = now.currentPage;
        // The place is taken from the view under test, before the swap puts the new context in its
        // stead. After the swap the pointer named afresh holds the old context and keeps it alive,
        // so the reference above stays valid until the second swap brings it back.
        const VxRect place = strip().findLayoutPageRect(now.currentPage);
        std::swap(Globals().context, afresh);
        strip().enterWithRect(place, context().zoom);
        request({MessageCode::redraw});
        document.settle();
        const auto picture = document.picture();
        std::swap(Globals().context, afresh);
        return picture;
    }

    FakeDocument document{12};
};

// However the user has come to a place, he sees there what he would see had he opened the document at it.
TEST_F(StripViewTest, SettlesAsAViewThatIsBuiltThere) {
    // The fixed seed gives the same runs each time, so the run number in a failure message is
    // enough to find it again.
    std::mt19937 random(3);
    // The bound is included: upTo(7) gives 0 to 7, so three of eight steps fall to the default
    // case and scroll.
    const auto upTo = [&](int32_t most) { return static_cast<int32_t>(random() % (most + 1)); };
    for (int run = 0; run < 300; ++run) {
        for (int steps = upTo(6); steps >= 0; --steps) {
            const VxPoint point(upTo(120), upTo(120));
            switch (upTo(7)) {
                case 0:
                    goTo(1 + upTo(11));
                    break;
                case 1:
                    zoomTo(5 + upTo(60), point, false);
                    // The zoom is closed at once, but the drawing it calls for may still be
                    // waiting when the next step comes.
                    zoomTo(0, point, true);
                    break;
                case 2:
                    strip().changeScreen(GetScreenWidth(), GetScreenHeight(), 90 * upTo(3));
                    break;
                case 3:
                    strip().setMode(0);
                    strip().setMode(1);
                    break;
                case 4:
                    if (upTo(2) == 0) TogglePageBitmapMode(context());
                    break;
                default:
                    scroll({upTo(80) - 40, upTo(400) - 200}, false);
            }
            // About half of the steps let waiting tasks run a little, so later steps meet jobs
            // that are untouched, begun or finished.
            if (upTo(1)) RunTasksFor(0);
        }
        scroll({}, false);
        // The scrolling must be closed before settling, since the last step may have left it open
        // and the view would then be compared in the middle of a gesture.
        scroll({}, true);
        document.settle();
        ASSERT_EQ(document.picture(), pictureBuiltAfresh())
            << "run " << run << ", zoom " << context().zoom << ", angle " << context().rotation << ", page "
            << context().currentPage << ", flags " << context().viewFlags;
    }
}

TEST_F(StripViewTest, ComesToRest) {
    document.settle();
    int32_t painted = 0;
    // The counter is put in after the first settling, so it does not see the pages drawn for the
    // opening view.
    const PagePainterReplacement counter([&](const PageView& view, EngineBitmap& bitmap) {
        ++painted;
        PaintFakePage(view, bitmap);
    });
    request({MessageCode::redraw});
    EXPECT_FALSE(AreTasksReady()) << "nothing is left to be drawn";
    scroll({0, 150}, false);
    scroll({}, true);
    document.settle();
    EXPECT_GT(painted, 0);
    painted = 0;
    scroll({0, -10}, false);
    // The two scrolls cancel out and stay close to what was just drawn, so even without settling
    // no painter may be called.
    scroll({0, 10}, false);
    EXPECT_EQ(painted, 0) << "these pages are drawn already";
}

TEST_F(StripViewTest, LosesOnlyThePageThatCannotBeDrawn) {
    int32_t attempts = 0;
    const PagePainterReplacement painter([&](const PageView& view, EngineBitmap& bitmap) {
        if (view.currentPage == 5) throw DamagedData("page 5, attempt " + std::to_string(++attempts));
        PaintFakePage(view, bitmap);
    });
    goTo(4);
    document.settle();
    // Settling goes on past the damaged page and does not try it again, otherwise the count would
    // be higher.
    EXPECT_EQ(attempts, 1);
    const VxRect place = strip().findLayoutPageRect(6);
    ASSERT_LT(place.top, GetScreenHeight());
    const auto picture = document.picture();
    const VxPoint inside(place.left + 20, place.top + 3);
    // Pixels are stored row by row, so the index is y times the width plus x. The point lies 20 to
    // the right and 3 below the corner of page 6, and the fake pixel is asked for with the same
    // offsets.
    EXPECT_EQ(picture[static_cast<size_t>(inside.y * GetScreenWidth() + inside.x)],
              FakePixel(6, context().zoom, 20, 3));
}

TEST_F(StripViewTest, DrawsPagesThatFoundNoMemoryWithTheNextRequest) {
    {
        const PagePainterReplacement hungry(
            [](const PageView&, EngineBitmap&) { throw EngineError(kErrorOutOfMemory); });
        goTo(4);
        document.settle();
    }
    request({MessageCode::redraw});
    document.settle();
    EXPECT_EQ(document.picture(), pictureBuiltAfresh());
}

TEST_F(StripViewTest, KeepsTilesForTheScreenOnly) {
    // Two bytes a pixel on a screen of 120 by 200 make 48,000 bytes, so the limit below is
    // 240,000.
    const size_t screenBytes = size_t{2} * 120 * 200;
    zoomTo(300, {60, 100}, false);
    for (int step = 0; step < 200; ++step) {
        // The sideways steps are -40, 0 and 40 in turn and add up to nothing, while each step goes
        // 90 down. The limit is checked after every step, as a peak in between would count too.
        scroll({step % 3 * 40 - 40, 90}, false);
        ASSERT_LE(strip().tileBytes(), 5 * screenBytes) << "step " << step;
    }
}

TEST_F(StripViewTest, SmallPicturesFollowTheSizeOfTheScreen) {
    const auto count = [&] {
        int32_t pictures = 0;
        for (int32_t page = 1; page <= 12; ++page)
            pictures += context().pages.find(page)->thumbnail.has_value();
        return pictures;
    };
    for (int32_t page = 1; page <= 12; ++page) {
        goTo(page);
        // Each page is settled before the next is visited, so its small picture is finished and
        // not dropped with the job.
        document.settle();
    }
    ASSERT_EQ(count(), 12);
    ASSERT_TRUE(strip().pivotScreen(GetScreenWidth(), GetScreenHeight(), false));
    EXPECT_EQ(count(), 12);
    ASSERT_TRUE(strip().pivotScreen(2 * GetScreenWidth(), 2 * GetScreenHeight(), false));
    // Nothing is settled after the change of size, so the old pictures must be gone at once and
    // new ones cannot have been made.
    EXPECT_EQ(count(), 0);
}

TEST_F(StripViewTest, FillsTheScreenWithARectangle) {
    goTo(5);
    const VxRect before = strip().findLayoutPageRect(5);
    const int32_t zoom = context().zoom;
    // The upper left quarter of the page.
    strip().zoomToRect({before.left, before.top, before.left + SizeOf(before).x / 2, before.top + 20});
    const VxRect page = strip().findLayoutPageRect(5);
    // The width decides, since the rectangle is flat. Half of a page 120 pixels wide is 60, which
    // would double the zoom on a screen of 120.
    EXPECT_NEAR(context().zoom, zoom * GetScreenWidth() / (SizeOf(before).x / 2), 1);
    EXPECT_NEAR(page.left, 0, 3);
}

TEST_F(StripViewTest, KeepsTheCurrentPageWhileZoomingShowsIt) {
    goTo(5);
    const VxRect next = strip().findLayoutPageRect(6);
    ASSERT_LT(next.bottom, GetScreenHeight());
    const VxPoint centre(60, next.top);
    // The centre is the top edge of page 6, so that page is under the fingers from the start.
    // Doubling the zoom must still leave page 5 current, and a zoom of 400 hands over to page 6.
    zoomTo(context().zoom * 2, centre, false);
    EXPECT_EQ(context().currentPage, 5);
    zoomTo(400, centre, false);
    EXPECT_EQ(context().currentPage, 6);
}

// After a zoom a job lays the text out anew. The user may be elsewhere by then.
TEST_F(StripViewTest, StaysWhereTheUserHasGoneWhileATextIsLaidOut) {
    TogglePageBitmapMode(context());
    goTo(2);
    document.settle();
    const auto zoomHalfwayDown = [&] {
        scroll({0, 80}, false);
        zoomTo(150, {}, false);
        zoomTo(0, {}, true);
    };
    zoomHalfwayDown();
    // No settling comes between the zoom and the jump, so the job for page 2 is still waiting when
    // page 7 becomes current, and its end must not pull the view back.
    goTo(7);
    document.settle();
    EXPECT_EQ(strip().findLayoutPageRect(7).top, 0);
    zoomHalfwayDown();
    scroll({0, -10'000}, false);
    // The page is read after the long scroll and not assumed, because what counts is that settling
    // does not change it.
    const int32_t page = context().currentPage;
    document.settle();
    EXPECT_EQ(context().currentPage, page);
    EXPECT_EQ(strip().findLayoutPageRect(page).top, 0);
}

TEST_F(StripViewTest, KeepsTheSamePartOfATextInSightWhenItIsLaidOut) {
    TogglePageBitmapMode(context());
    goTo(2);
    document.settle();
    scroll({0, 100}, false);
    // With the page object gone, the old picture stands in at twice its size until the redraw and
    // the tasks lay the text out.
    strip().releasePageObject(2);
    zoomTo(2 * context().zoom, {}, false);
    const VxRect expected = strip().findLayoutPageRect(2);
    ASSERT_EQ(expected, VxRect(0, -200, 240, 200)) << "as its old picture";
    request({MessageCode::redraw});
    document.settle();
    // The middle of the screen shows three quarters of the page, as before.
    EXPECT_EQ(strip().findLayoutPageRect(2), VxRect(0, -50, 120, 150));
}

TEST_F(StripViewTest, StaysOnItsPageWhenTheTextIsLaidOutForTheScreenAndBack) {
    goTo(3);
    document.settle();
    for (const bool isReflowed : {true, false}) {
        context().view().changeView(
            {MessageCode::changeView, Number(EventCode::togglePageBitmap), nullptr, ChangeViewMessage{}});
        document.settle();
        EXPECT_EQ(context().hasFlag(PageView::kSingleBitmap), isReflowed);
        EXPECT_EQ(context().currentPage, 3) << isReflowed;
    }
}

// What takes long to draw is left to the job.
TEST_F(StripViewTest, ScrollsSheetsWithoutDrawingThem) {
    // Both places that hold the type are set, so whichever the view asks, it finds a sheet.
    Globals().document.type = context().document->m_Header.m_nDocKind = DocumentType::xlsx;
    int32_t painted = 0;
    const PagePainterReplacement counter([&](const PageView& view, EngineBitmap& bitmap) {
        ++painted;
        PaintFakePage(view, bitmap);
    });
    scroll({0, 5000}, false);
    EXPECT_EQ(painted, 0);
    scroll({}, true);
    document.settle();
    EXPECT_GT(painted, 0);
}

// The zoom from before the device was turned comes back with it, whatever size the window had meanwhile.
TEST_F(StripViewTest, RemembersTheZoomFromBeforeATurn) {
    zoomTo(50, {60, 100}, false);
    Globals().landscape = 1;
    // The last argument is true for a turn and false for a mere change of the window. The
    // landscape setting is changed ahead of each turn, and the zoom of 90 in between must not
    // replace the remembered 50.
    strip().pivotScreen(200, 120, true);
    zoomTo(90, {100, 60}, false);
    strip().pivotScreen(180, 120, false);
    Globals().landscape = 0;
    strip().pivotScreen(120, 200, true);
    EXPECT_EQ(context().zoom, 50);
}

TEST_F(StripViewTest, TurnedPagesBeginWhereTheyBegan) {
    goTo(5);
    const VxRect upright = strip().findLayoutPageRect(5);
    for (int turn = 1; turn <= 4; ++turn) {
        context().view().rotate({MessageCode::rotate, Number(EventCode::rotateRight), nullptr, {}});
        EXPECT_EQ(context().currentPage, 5);
        EXPECT_NEAR(strip().findLayoutPageRect(5).top, upright.top, 2) << turn;
    }
    // Four quarter turns make a full one, so the page must have its old height again, while the
    // top may be off by 2 along the way.
    EXPECT_EQ(strip().findLayoutPageRect(5).bottom, upright.bottom);
}

TEST_F(StripViewTest, TellsItsPlaceAsAColumnOfEqualPages) {
    goTo(4);
    const VxRect page = strip().findLayoutPageRect(4);
    const auto [position, size] = strip().virtualScrollInfo();
    // The allowance is one pixel a page, for rounding: 12 for the whole column, and 3 for the
    // three pages above page 4.
    EXPECT_NEAR(size.y, 12 * SizeOf(page).y, 12);
    EXPECT_NEAR(position.y, 3 * SizeOf(page).y, 3);
}

TEST_F(StripViewTest, GoesBackToSinglePages) {
    goTo(5);
    document.settle();
    const auto before = document.picture();
    // Asking for the mode that is on gives a code of its own, while a real change gives 1 in
    // either direction.
    EXPECT_EQ(strip().setMode(1), PageLayoutView::kSameMode);
    EXPECT_EQ(strip().setMode(0), 1);
    EXPECT_EQ(context().currentPage, 5);
    EXPECT_NE(document.picture(), before);
    EXPECT_EQ(strip().setMode(1), 1);
    EXPECT_EQ(strip().findLayoutPageRect(5).top, 0) << "else a page above it is the first to be seen";
    Globals().document.pageCount = 1;
    // With a single page left, the refresh must leave the strip by itself, and asking for it again
    // is refused.
    strip().refresh();
    EXPECT_FALSE(context().isContinuous());
    EXPECT_EQ(strip().setMode(1), PageLayoutView::kOnePage);
}

}  // namespace
}  // namespace kx

/*
 * Checks the arithmetic of a page's view: its size at a zoom, the zooms that fit, the limits of
 * zooming and scrolling, and the mapping from a turned screen. The views come from ViewOfPage,
 * which puts a new context into the globals; the tests then set fields of both and call the
 * engine's functions. Scroll positions are pixels of the unturned page at the current zoom,
 * whichever way the screen is turned.
 */
#include "engine/viewer/view/zoom.h"

#include <gtest/gtest.h>

#include "engine/api/state/globals.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/turned_view.h"
#include "tests/viewer/view_of_page.h"

namespace kx {
namespace {

struct ViewCase {
    const char* name;
    PageSize page;
    VxPoint screen;
    int32_t rotation = 0;
    int32_t zoom = 100;
    VxPoint size;          // of the page at the zoom
    int32_t fits[3] = {};  // the page, its width, its height
    VxPoint furthest;      // the view's position at the end of the page
    uint16_t flags = PageView::kWholePages;
    int32_t dpi = 96;
};

// Sizes are rounded to the nearest pixel and then up to an even number: 11906 twips at 150 percent
// are 1190.6 pixels, so 1191, so 1192. Turned by 90 or 270, the page's width is held against the
// screen's height: 1192 - 800 = 392 is the furthest x. Laid-out text goes no lower than 75, which
// replaces the fits of 60 and 71.
const ViewCase kViewCases[] = {
    {"upright page, enlarged", kA4, {480, 800}, 0, 150, {1192, 1684}, {60, 60, 71}, {712, 884}},
    {"the same, turned", kA4, {480, 800}, 90, 150, {1192, 1684}, {42, 100, 42}, {392, 1204}},
    {"exact fit", {16838, 11906}, {1280, 800}, 0, 100, {1124, 794}, {100, 113, 100}, {0, 0}},
    {"lying page, turned", {16838, 11906}, {1280, 800}, 270, 333, {3738, 2644}, {71, 71, 161}, {2938, 1364}},
    {"stamp", {300, 300}, {480, 800}, 180, 400, {80, 80}, {400, 400, 400}, {0, 0}},
    {"banner", {144000, 1440}, {480, 800}, 0, 100, {9600, 96}, {5, 5, 400}, {9120, 0}},
    {"page wider than any screen", {20000000, 1440}, {480, 800}, 0, 1, {13334, 2}, {1, 1, 400}, {12854, 0}},
    {"dense screen", kA4, {480, 800}, 0, 60, {794, 1124}, {36, 36, 42}, {314, 324}, 9, 160},
    {"captions below", kA4, {480, 800}, 0, 60, {476, 674}, {57, 57, 71}, {0, 0}, PageView::kCaptionTicker},
    {"text laid out", kA4, {480, 800}, 0, 75, {596, 842}, {75, 75, 75}, {116, 42}, PageView::kSingleBitmap},
};

TEST(Zoom, SizesFitsAndLimits) {
    for (const ViewCase& c : kViewCases) {
        SCOPED_TRACE(c.name);
        ViewOfPage view(c.page, c.screen);
        view->rotation = c.rotation;
        view->viewFlags = c.flags;
        view->dpi = c.dpi;
        view->zoom = c.zoom;
        EXPECT_EQ(PageSizeAtZoom(view.view(), c.zoom, 1), c.size);
        // Fits are rounded down and kept from 1 to 400: 480 / 794 gives 60. The whole page takes
        // the smaller fit of its two sides.
        EXPECT_EQ(ComputeFitZoom(view.view(), FitMode::page), c.fits[0]);
        EXPECT_EQ(ComputeFitZoom(view.view(), FitMode::width), c.fits[1]);
        EXPECT_EQ(ComputeFitZoom(view.view(), FitMode::height), c.fits[2]);
        ScrollView(view.view(), ScrollMessage::kToEdge, ScrollMessage::kToEdge);
        EXPECT_EQ(view->scroll, c.furthest);
        ScrollView(view.view(), INT32_MIN, INT32_MIN);
        EXPECT_EQ(view->scroll, VxPoint());
    }
    // INT32_MAX times 100 doesn't go into 32 bits; the height's fit has to end at 400 all the
    // same, and the page's fit still follows the width.
    ViewOfPage onEndlessPaper(kA4, {480, INT32_MAX});
    EXPECT_EQ(ComputeFitZoom(onEndlessPaper.view(), FitMode::page), 60);
    EXPECT_EQ(ComputeFitZoom(onEndlessPaper.view(), FitMode::height), 400);
}

TEST(Zoom, GoesBackToTheSamePlace) {
    for (const int32_t rotation : {0, 90, 180, 270}) {
        for (const VxPoint centre : {VxPoint(-1, -1), VxPoint(0, 0), VxPoint(470, 11), VxPoint(200, 479)}) {
            for (const int32_t zoom : {151, 230, 400}) {
                ViewOfPage view(kA4);
                view->rotation = rotation;
                view->zoom = 150;
                view->zoomCentre = centre;
                // Lies within the limits at 150 percent for every rotation, 712, 884 upright and
                // 392, 1204 turned, so no edge has a reason to move it.
                const VxPoint place = view->scroll = {217, 301};
                SetZoom(view.view(), zoom);
                EXPECT_EQ(view->zoom, zoom);
                SetZoom(view.view(), 150);
                EXPECT_NEAR(view->scroll.x, place.x, 1) << rotation << ", " << zoom;
                EXPECT_NEAR(view->scroll.y, place.y, 1) << rotation << ", " << zoom;
            }
        }
    }
}

// A page smaller than the screen is in its middle, so zooming in goes to the middle of the page.
TEST(Zoom, StartsFromWhereASmallPageStands) {
    ViewOfPage view(kA4);
    Globals().properties.pageEdgeWidth = 0;
    view->zoom = 30;
    SetZoom(view.view(), 300);
    // At 300 percent the page has 2382 x 3368 pixels, and the middle of the screen, 240, 400 from
    // its corner, has to show the page's middle.
    EXPECT_NEAR(view->scroll.x + 240, 2382 / 2, 10);
    EXPECT_NEAR(view->scroll.y + 400, 3368 / 2, 10);
}

TEST(Zoom, KeepsItsRange) {
    const struct {
        const char* name;
        int32_t wanted;
        int32_t zoom;
        uint16_t flags = PageView::kWholePages;
        FileFormat format = FileFormat::none;
        DocumentType type = DocumentType::none;
        bool largeZoom = false;
    } cases[] = {
        {"in", 800, 400},
        {"out", 7, 60},
        {"laid out, in", 390, 200, PageView::kSingleBitmap},
        {"laid out, out", 10, 75, PageView::kSingleBitmap},
        {"messages", 80, 100, 9, FileFormat::sms},
        {"large", 800, 800, 9, FileFormat::none, DocumentType::none, true},
        {"larger", 1200, 1000, 9, FileFormat::none, DocumentType::none, true},
        {"cells", 3, 20, 9, FileFormat::none, DocumentType::html},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ViewOfPage view(kA4);
        view->viewFlags = c.flags;
        view->grid.pageSize = {100000, 100000};
        Globals().document.format = c.format;
        Globals().document.type = c.type;
        Globals().largeZoom = c.largeZoom;
        // A zoom out of range still succeeds and ends at the limit. For 7 that is 60, the zoom at
        // which the whole page fits this screen.
        EXPECT_TRUE(SetZoom(view.view(), c.wanted));
        EXPECT_EQ(view->zoom, c.zoom);
    }
    ViewOfPage view(kA4);
    view->document = nullptr;
    EXPECT_FALSE(SetZoom(view.view(), 200));
    EXPECT_EQ(view->zoom, 100);
}

TEST(Zoom, TellsWhatIsPossible) {
    ViewOfPage view(kA4);
    const struct {
        int32_t zoom;
        uint32_t bits;
    } cases[] = {{60, 1 | 256 | 1024}, {70, 2 | 16}, {71, 2 | 16 | 512}, {200, 2}, {320, 2 | 32}, {400, 4}};
    // 1 comes at the lowest zoom, 4 at the highest and 2 between them. 512 comes at 71, the fit of
    // the height; at 60 both the page and its width fit.
    for (const auto& c : cases) {
        view->zoom = c.zoom;
        EXPECT_EQ(GetZoomStateBits(view.view()), c.bits) << c.zoom;
    }
}

// The width of an upright page fills the screen while the device lies; what was seen before comes back.
TEST(Zoom, ComesBackWhenTheDeviceIsTurnedBack) {
    ViewOfPage view(kA4);
    view->zoom = 75;
    SetScreenSize(800, 480);
    Globals().landscape = 1;
    // The page is 794 pixels wide at 100 percent, which fits 800. The second call is given 100 and
    // has to return 75, so this one must keep the 75.
    view->zoom = ChooseZoomAfterReset(view.view(), 75, false, true);
    EXPECT_EQ(view->zoom, 100);
    SetScreenSize(480, 800);
    Globals().landscape = 0;
    EXPECT_EQ(ChooseZoomAfterReset(view.view(), 100, false, true), 75);
}

// ---- Scrolling

TEST(Scroll, TellsWhereThereIsMoreAsTheUserSeesIt) {
    ViewOfPage view(kA4);
    Globals().document.pageCount = 3;
    view->currentPage = 2;
    view->zoom = 150;
    // At the top the previous page is reported in place of scrolling up, and at the bottom the
    // next one in place of scrolling down.
    EXPECT_EQ(GetScrollAvailability(view.view()), kCanScrollRight | kCanScrollDown | kHasPreviousPage);
    view->rotation = 90;
    // Turned by 90, the page's right is down for the user and its lower end is on the left.
    EXPECT_EQ(GetScrollAvailability(view.view()), kCanScrollDown | kCanScrollLeft | kHasPreviousPage);
    view->rotation = 0;
    ScrollView(view.view(), 10, ScrollMessage::kToEdge);
    EXPECT_EQ(GetScrollAvailability(view.view()),
              kCanScrollLeft | kCanScrollRight | kCanScrollUp | kHasNextPage);
    view->currentPage = 3;
    EXPECT_EQ(GetScrollAvailability(view.view()), kCanScrollLeft | kCanScrollRight | kCanScrollUp);
}

TEST(Scroll, BeginsWhereThePageHasSomething) {
    ViewOfPage view(kA4);
    const auto twips = [](int32_t pixels) { return pixels * 15; };
    view->page->addItem<MemoTextBlock>().m_Rect = {twips(100), twips(200), 900, 900};
    view->page->addItem<MemoTextBlock>().m_Rect = {twips(300), twips(700), 900, 900};
    // Does nothing as long as the view keeps its position.
    ScrollToContentStart(view.view());
    EXPECT_EQ(view->scroll, VxPoint());
    view->keepsPosition = false;
    ScrollToContentStart(view.view());
    // The content begins at 100, 200; 10 pixels are left beside it and 30 above.
    EXPECT_EQ(view->scroll, VxPoint(90, 170));
}

// ---- Turning

TEST(TurnedView, FindsThePointThatWasTouched) {
    ViewOfPage view(kA4);
    const struct {
        int32_t angle;
        VxPoint point;
    } cases[] = {{0, {10, 20}}, {90, {20, 470}}, {180, {470, 780}}, {270, {780, 10}}};
    // At 90 the page's x is the screen's y, and its y is 480 - x. A movement has no such offset: 5
    // to the right becomes 0, -5.
    for (const auto& c : cases) {
        view->rotation = c.angle;
        EXPECT_EQ(ScreenToView(view.view(), VxPoint(10, 20)), c.point) << c.angle;
        // A finger that goes right takes the point along.
        VxPoint moved = c.point;
        moved += MovementToView(view.view(), {5, 0});
        EXPECT_EQ(ScreenToView(view.view(), VxPoint(15, 20)), moved) << c.angle;
    }
    // Results are brought back into 0 to 270, and a turn that isn't a whole quarter changes
    // nothing.
    EXPECT_EQ(TurnAngle(270, 90), 0);
    EXPECT_EQ(TurnAngle(0, -450), 270);
    EXPECT_EQ(TurnAngle(90, 1), 90);
}

}  // namespace
}  // namespace kx

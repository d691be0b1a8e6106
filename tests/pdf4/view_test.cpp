/*
 * Checks a PDF engine from opening a file to deleting its notes by driving a view as a user would
 * and comparing what comes out: page positions, pixels, selected text, hits and places. Helpers
 * build small PDFs whose texts tell their page, so that a test can ask where a phrase lies on the
 * screen, touch that point and read the result. Drawing is split between the view and a renderer
 * with a queue of requests, so tests that need finished work empty the queue first. Time is passed
 * in as a number, which lets flings, taps and slides be stepped without waiting.
 */
#include <gmock/gmock.h>

#include <random>

#include "engine/api/protocol/results.h"
#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/pdf4/render/outline.h"
#include "tests/pdf4/open_pdf.h"

namespace kx::pdf {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

// Builds pages of 200 by 300 that each hold two phrases, "top of pageN is here" near the upper
// edge and "foot of pageN" near the lower one. PDF heights grow upwards, so 270 is the top line
// and 20 the bottom one. Many tests rely on these exact words and on this size.
std::vector<TestPage> NumberedPages(int count) {
    std::vector<TestPage> pages;
    for (int page = 1; page <= count; ++page) {
        const std::string number = std::to_string(page);
        pages.push_back(
            {Text(20, 270, "top of page" + number + " is here") + Text(20, 20, "foot of page" + number), "",
             "", 200, 300});
    }
    return pages;
}

// Draws first, so that the requests which the current position gives rise to are in the queue, and
// then processes requests until none is left. Requests added while others are processed are
// handled by the same loop.
void WorkAhead(OpenPdf& pdf) {
    pdf.view.draw();
    while (pdf.renderer.hasRequests()) pdf.renderer.processNextRequest();
}

// Draws the view as a task, so that a test can let it run for a while, scroll, and then let it go
// on. It keeps a reference, so the view must outlive the task.
class DrawingTask : public VxTask {
public:
    explicit DrawingTask(PdfView& view) : VxTask(TaskSlot::pageTask), m_view(view) {}

private:
    void run() override { m_view.draw(); }

    PdfView& m_view;
};

// Tells whether a point in screen coordinates lies within the view, whose upper left corner is the
// origin.
bool IsInView(OpenPdf& pdf, VxPoint point) {
    const PixelSize view = pdf.view.settings().view;
    return Box{0, 0, view.width, view.height}.contains(point);
}

// ---- Opening

TEST(PdfOpen, PasswordsAndDamage) {
    // Gives either the page count or the error code through one return type, so a test compares
    // both cases with a single number. The expected counts here are 1 and 3.
    const auto errorOf = [](const std::string& bytes, const std::string& password) {
        try {
            return PdfFile::openMemory(BytesOf(bytes), password)->getPageCount();
        } catch (const EngineError& error) {
            return error.code();
        }
    };
    const std::string locked = ReadTestFile(KX_TEST_DATA "/pdf4/protected.pdf"),
                      plain = PdfOf(NumberedPages(3));
    EXPECT_EQ(errorOf(locked, ""), kErrorPasswordNeeded);
    EXPECT_EQ(errorOf(locked, "guess"), kErrorWrongPassword);
    EXPECT_EQ(errorOf(locked, "user"), 1);
    EXPECT_EQ(errorOf(locked, "owner"), 1);
    EXPECT_EQ(errorOf("no PDF at all", ""), kErrorCannotOpen);
    // A file without pages counts as one that cannot be opened, not as a document of length zero.
    EXPECT_EQ(errorOf(PdfOf({}), ""), kErrorCannotOpen);
    // Text before the header moves every byte, so the offsets noted in the file no longer fit; all
    // three pages must be found nevertheless.
    EXPECT_EQ(errorOf("shifted by a few bytes\n" + plain, ""), 3);
    EXPECT_EQ(errorOf(plain.substr(0, plain.find("startxref")), ""), 3) << "without the place of its table";
}

// ---- Screen and cache

TEST(PdfScreen, AfterAnyMovementsThePictureIsThatOfAFreshStart) {
    // Mixes the light text pages with drawings of growing width, from 250 at index 0 to 250 + 9 *
    // 28 = 502 at index 28, so that neighbours differ in size. The indexes 13, 14 and 17 are not
    // multiples of 4 and so replace text pages.
    std::vector<TestPage> pages = NumberedPages(30);
    for (size_t i = 0; i < pages.size(); i += 4) pages[i] = {Drawing(60), "", "", int(250 + 9 * i), 200};
    for (const size_t i : {13, 14, 17}) pages[i] = {Drawing(5000), "", "", 595, 842};  // not drawn at once
    OpenPdf pdf(PdfOf(pages), {300, 400});
    // The fixed seed gives the same numbers in each run, so a failing step can be met again.
    std::mt19937 random(7);
    // Gives a number from -limit to limit: for 90, a remainder from 0 to 180 less 90. The cast
    // comes before the subtraction because the generator's numbers are unsigned and would wrap
    // around below zero.
    const auto upTo = [&](int limit) { return int(random() % (2 * limit + 1)) - limit; };
    for (int step = 0; step < 300; ++step) {
        switch (random() % 16) {
            case 0:
                // The zoom lies between 10 and 190 and the focus may lie anywhere in the first 300
                // by 400 pixels, which can be outside a view that was made smaller before.
                pdf.view.setZoom(double(100 + upTo(90)), VxPoint(150 + upTo(150), 200 + upTo(200)));
                break;
            case 1:
                pdf.view.setRotation(90 * int(random() % 4));
                break;
            case 2:
                pdf.view.goToPage(15 + upTo(14));
                break;
            case 3:
                pdf.view.setArrangement({random() % 2 == 0, random() % 3 == 0});
                break;
            case 4:
                pdf.view.resize({300 + upTo(50), 400 + upTo(50)});
                break;
            case 5:
                random() % 2 ? pdf.view.enterReflowMode(120) : pdf.view.leaveReflowMode();
                break;
            case 6:
                WorkAhead(pdf);
                break;
            // Nine of the sixteen numbers end here, so scrolling is the most frequent movement and
            // the others interrupt it.
            default:
                pdf.view.scrollBy({upTo(40), upTo(150)});
                break;
        }
        // Asks for the picture at about half of the steps, without a draw before it, so that
        // pictures of unfinished states also become part of what later steps build on.
        if (random() % 2) pdf.document.picture();
        // Comparing at every fifth step lets up to five movements pile up before the picture has
        // to be right.
        if (step % 5 != 0) continue;
        pdf.view.draw();
        ASSERT_FALSE(pdf.view.needsDrawing()) << step;
        // Copies the picture reached by the movements, since the next draw may write to the same
        // pixels. Then everything is thrown away and drawn anew, and the two must agree but for
        // fewer than 1 pixel in 2000.
        const PixelBlockPtr settled = DibDuplicate(*pdf.document.picture().pixels());
        pdf.view.screen().invalidate();
        pdf.view.draw();
        ASSERT_LT(ShareOfDifferentPixels(*settled, *pdf.document.picture().pixels(), 24), 0.0005) << step;
        ASSERT_TRUE(pdf.view.screen().visiblePages().contains(pdf.view.getCurrentPage())) << step;
    }
}

TEST(PdfScreen, ScrollingWhileAPageIsDrawnLeavesNothingOutOfPlace) {
    OpenPdf pdf(PdfOf({{Drawing(5000), "", "", 595, 842}}), {300, 400});
    pdf.view.setZoom(150.0);
    std::mt19937 random(7);
    const auto upTo = [&](int limit) { return int(random() % (2 * limit + 1)) - limit; };
    for (int step = 0; step < 40; ++step) {
        pdf.view.scrollBy({upTo(50), upTo(100)});
        StartTask(std::make_unique<DrawingTask>(pdf.view));
        // Gives the task its start but no time to finish the heavy page; the scroll that follows
        // then changes the position under a drawing that has begun. The rest of the work gets its
        // time after that.
        RunTasksFor(0);
        pdf.view.scrollBy({upTo(50), upTo(100)});
        RunTasksFor(1000);
        pdf.view.draw();
        const PixelBlockPtr settled = DibDuplicate(*pdf.document.picture().pixels());
        pdf.view.screen().invalidate();
        pdf.view.draw();
        // Stricter than the test with mixed movements: no pixel may differ by more than the
        // tolerance, as a strip left at its old place would show here.
        ASSERT_EQ(ShareOfDifferentPixels(*settled, *pdf.document.picture().pixels(), 24), 0) << step;
    }
}

TEST(PdfScreen, MeasuringLatePagesDoesNotMoveThePageInView) {
    std::vector<TestPage> pages = NumberedPages(25);
    // Pages 11 to 19 are half as high as the others, so a height assumed for them before they are
    // measured is wrong. The jump to page 22 leaves them above the view, and scrolling up by 50 at
    // a time reaches them.
    for (int page = 11; page <= 19; ++page) pages[page - 1].height = 150;
    OpenPdf pdf(PdfOf(pages));
    pdf.view.goToPage(22);
    for (int step = 0; step < 60; ++step) {
        const int32_t page = pdf.view.getCurrentPage();
        // The page is chosen before the scroll and followed after it, even if another page has
        // become the current one. It must move down by exactly 50, whatever is learnt about the
        // heights above it.
        const Box before = pdf.view.pageRectToScreen(page, {});
        pdf.view.scrollBy({0, -50});
        ASSERT_EQ(pdf.view.pageRectToScreen(page, {}).y0, before.y0 + 50) << step;
    }
}

TEST(PdfCache, PagesBehindGoFirstAndThoseInViewNever) {
    // Four entries of 300 bytes make 1200. A limit of 1000 drops page 8, which is as far from page
    // 10 as page 12 but behind it; 700 then drops page 12, as 900 is too much. At 0 page 9 goes
    // too, but page 10 is in view and stays although the limit is exceeded.
    PdfPageTable cache(1000, 100);
    for (const int32_t page : {8, 9, 10, 12})
        cache.getEntry(page).recorded = std::make_shared<RecordedPage>(RecordedPage{.bytes = 300});
    cache.setView(10, {10, 10});
    const auto keptWithin = [&](size_t limit) {
        cache.evictFarPages(limit);
        std::vector<int32_t> kept;
        for (int32_t page = 1; page < 20; ++page)
            if (cache.find(page).recorded) kept.push_back(page);
        return kept;
    };
    EXPECT_THAT(keptWithin(1000), ElementsAre(9, 10, 12));
    EXPECT_THAT(keptWithin(700), ElementsAre(9, 10));
    EXPECT_THAT(keptWithin(0), ElementsAre(10));
}

TEST(PdfCache, StaysWithinItsBudgetWhileAllPagesGoBy) {
    OpenPdf pdf(PdfOf(std::vector<TestPage>(12, {Drawing(7000), "", "", 595, 842})), {800, 1200});
    for (int32_t page = 1; page <= 12; ++page) {
        pdf.view.goToPage(page);
        WorkAhead(pdf);
        EXPECT_LE(pdf.renderer.cache().bytesUsed(), PdfPageRenderer::kMemoryBudget) << page;
    }
    // Without this the test would also pass for a cache that keeps nothing; at the end more than
    // half of the budget must be in use.
    EXPECT_GT(pdf.renderer.cache().bytesUsed(), PdfPageRenderer::kMemoryBudget / 2);
}

// ---- Gestures

TEST(PdfTouch, FlingsAndTaps) {
    // The velocity is the way of the finger, reversed, over the time since it went down: 100
    // pixels in 100 ms give 1000 a second. Larger ones are scaled as a whole to 4000 on the longer
    // side, so (8000, 2000) becomes (4000, 1000) and keeps its direction. A rest of 150 ms before
    // the release still leaves a fling, one of 250 ms does not.
    const struct {
        VxPoint end;
        Time lastMove, release;
        std::optional<VxPoint> velocity;
    } cases[] = {
        {{0, -100}, 90ms, 100ms, VxPoint(0, 1000)},       {{-800, -200}, 90ms, 100ms, VxPoint(4000, 1000)},
        {{600, -300}, 90ms, 100ms, VxPoint(-4000, 2000)}, {{0, -80}, 650ms, 800ms, VxPoint(0, 100)},
        {{0, -80}, 550ms, 800ms, std::nullopt},
    };
    for (const auto& test : cases) {
        TouchTracker touch;
        touch.down({}, 0ms, 10);
        // The content follows the finger, so the scroll distance is the movement with its sign
        // reversed.
        EXPECT_EQ(touch.move(test.end, test.lastMove), VxPoint(-test.end.x, -test.end.y));
        EXPECT_EQ(touch.up(test.end, test.release), test.velocity) << test.release.count();
        // A touch that has become a drag leaves no tap behind, however late it is asked for.
        EXPECT_FALSE(touch.takeTap(5000ms));
    }
    TouchTracker touch;
    // The finger moves by (2, -9), which stays within the 10 given here, so nothing scrolls and
    // the touch remains a tap. It is reported at (7, 9), where the finger went down, and not where
    // it was lifted.
    touch.down({7, 9}, 0ms, 10);
    EXPECT_EQ(touch.move({9, 0}, 20ms), VxPoint());  // a finger never rests quite still
    touch.up({9, 0}, 50ms);
    // The tap is held back for a while: released at 50 ms, it is not yet given at 550 but is at
    // 551. Taking it uses it up, so the question at 600 gets nothing.
    EXPECT_FALSE(touch.takeTap(550ms));
    EXPECT_EQ(touch.takeTap(551ms), VxPoint(7, 9));
    EXPECT_FALSE(touch.takeTap(600ms));
}

TEST(PdfView, AFlingSlowsDownAndEndsAtTheEdge) {
    OpenPdf pdf(PdfOf(NumberedPages(10)));
    // Starts a fling, steps the animation by 20 ms until it stops by itself, and returns the
    // distance covered and the time of the last step.
    const auto flung = [&](VxPoint velocity) {
        const int32_t before = pdf.view.screen().scroll().y;
        pdf.view.fling(velocity, 0ms);
        Time now = 0ms;
        while (pdf.view.animator().isRunning()) pdf.view.animator().step(now += 20ms);
        return std::pair(pdf.view.screen().scroll().y - before, now);
    };
    // Both numbers fit one deceleration of about 1854 pixels per second squared: 2000² / (2 *
    // 1854) is 1079, and 2000 / 1854 is 1.079 s, which the 20 ms steps round up to 1080.
    EXPECT_EQ(flung({0, 2000}), std::pair(1079, 1080ms));  // v² / 2a and v / a
    EXPECT_EQ(pdf.view.getCurrentPage(), 3);
    // Going back, the fling has 1079 pixels to the start of the document and is stopped there,
    // well before its speed is used up.
    const auto [distance, time] = flung({0, -9000});
    EXPECT_EQ(distance, -1079);
    EXPECT_LT(time, 400ms);
}

TEST(PdfView, ZoomKeepsThePointUnderTheFingersAndItsLimits) {
    OpenPdf pdf(PdfOf(std::vector<TestPage>(3, {Text(300, 400, "focus"), "", "", 595, 842})));
    const double fitted = pdf.view.currentZoom();
    pdf.view.doubleTapZoom(pdf.pointOf(1, "focus"), 0ms);
    for (Time now = 0ms; pdf.view.animator().isRunning();) pdf.view.animator().step(now += 50ms);
    EXPECT_EQ(pdf.view.currentZoom(), 100);
    for (const double zoom : {150, 230, 900}) {
        // The place of the word is asked for anew before each change, and afterwards the word must
        // lie within 2 pixels of it. This also holds for 900, where the zoom is cut to its upper
        // limit.
        const VxPoint focus = pdf.pointOf(1, "focus");
        pdf.view.setZoom(zoom, focus);
        EXPECT_TRUE((Box{focus.x, focus.y, focus.x, focus.y}).inflated(2).contains(pdf.pointOf(1, "focus")))
            << zoom;
    }
    EXPECT_EQ(pdf.view.currentZoom(), PdfView::kLargestZoom);
    // A zoom below the fitted one is raised to it, so the fitted zoom is the lower limit here.
    pdf.view.setZoom(1.0);
    EXPECT_EQ(pdf.view.currentZoom(), fitted);
    // Fitting is a lasting setting and not a single change: after the resize to 600 the page is
    // 590 wide, with 5 pixels left free on either side.
    pdf.view.setZoom(ZoomFit::width);
    pdf.view.resize({600, 400});
    EXPECT_EQ(pdf.view.screen().layout().pageRect(1).width(), 590);
}

TEST(PdfView, TheWidestPageFitsTheWidthAlsoOfATurnedDevice) {
    OpenPdf pdf(PdfOf({{"", "", "", 300, 400}, {"", "", "", 600, 900}, {"", "", "", 300, 900}}), {500, 900});
    const auto widthOf = [&](int32_t page) { return pdf.view.screen().layout().pageRect(page).width(); };
    pdf.view.setZoom(ZoomFit::width);
    // The scale comes from the widest page, which gets 500 - 10 = 490 pixels for its width of 600.
    // Page 1 is half as wide and so gets 245.
    EXPECT_EQ(widthOf(1), 245);
    pdf.view.goToPage(2);
    EXPECT_EQ(widthOf(2), 490);

    pdf.view.setZoom(70.0);
    pdf.view.scrollBy({0, 200});
    const int32_t upright = widthOf(2);
    // The height on page 2 that lies at the top of the view, in the page's own coordinates; it can
    // be compared across sizes and zooms, which scroll positions cannot.
    const auto heightAtTop = [&] { return pdf.view.screenToPagePoint(2, VxPoint()).y; };
    const int32_t top = heightAtTop();
    ViewPlace left;
    // Turns the device and turns it back: on its side, page 2 fills 900 - 10 = 890 pixels, and
    // upright it returns to the width it had. Just the first pair names its type, which settles
    // that of the whole list.
    for (const auto& [size, width] : {std::pair(PixelSize{900, 500}, 890), {PixelSize{500, 900}, upright}}) {
        pdf.view.resize(size);
        pdf.view.followTurn();
        EXPECT_EQ(widthOf(2), width);
        EXPECT_NEAR(heightAtTop(), top, 4);
        // Keeps the place as it is while the device lies on its side, to open it later in an
        // upright view.
        if (size.width > size.height) left = pdf.view.place();
    }
    pdf.view.goToPage(1);
    pdf.view.goToPlace(left);
    EXPECT_EQ(widthOf(2), upright) << "left on a turned device, opened on an upright one";
    EXPECT_NEAR(heightAtTop(), top, 15);
}

TEST(PdfView, OnePageAtATimeTurnsAtItsEdgeAndNotTooOften) {
    OpenPdf pdf(PdfOf(NumberedPages(4)));
    pdf.view.setArrangement({.isStacked = false, .isPageAtATime = true});
    std::vector<int32_t> pages;
    // The first drag turns to page 2. The one at 400 ms comes too soon, and that at 600 ms is
    // mostly vertical while the pages lie side by side. At 700 ms a turn works again, though a
    // refused drag was just 300 ms ago, so the wait counts from the last turn. The last drag goes
    // back.
    for (const auto& [distance, now] : {std::pair(VxPoint(30, 5), 0ms),
                                        {{30, 5}, 400ms},
                                        {{5, 30}, 600ms},
                                        {{30, 0}, 700ms},
                                        {{-30, 0}, 1300ms}}) {
        pdf.view.dragBy(distance, now);
        // Ends the slide at once, since a running one takes no drags and would hide whether the
        // next drag is accepted by itself.
        pdf.view.animator().stop();
        pages.push_back(pdf.view.getCurrentPage());
        EXPECT_EQ(pdf.view.screen().visiblePages().first, pdf.view.screen().visiblePages().last);
    }
    EXPECT_THAT(pages, ElementsAre(2, 2, 2, 3, 2));
}

TEST(PdfView, ATurnedPageSlidesInAndEndsWhereAJumpWould) {
    OpenPdf pdf(PdfOf(NumberedPages(4)));
    pdf.view.setArrangement({.isPageAtATime = true});
    const int32_t start = pdf.view.screen().scroll().y;
    pdf.view.fling({0, 900}, 0ms);
    // The new page is current as soon as the fling begins, while the scroll position is still the
    // old one; way[0] below records that.
    EXPECT_EQ(pdf.view.getCurrentPage(), 2);
    std::vector<int32_t> way{pdf.view.screen().scroll().y};
    for (Time now = 100ms; pdf.view.animator().isRunning(); now += 100ms) {
        // While the slide runs, a drag is swallowed and moves nothing, so it cannot push the page
        // off its goal.
        EXPECT_EQ(pdf.view.dragBy({0, 30}, now), VxPoint());
        pdf.view.animator().step(now);
        way.push_back(pdf.view.screen().scroll().y);
    }
    pdf.view.goToPage(2);
    // The start and five steps of 100 ms, so a slide lasts 500 ms. Other tests step the animator
    // to 500 ms to finish one.
    ASSERT_THAT(way, testing::SizeIs(6));
    EXPECT_TRUE(way[0] == start && way[0] < way[1] && way[1] < way[2] && way[2] < way[5]);
    EXPECT_EQ(way[5], pdf.view.screen().scroll().y);
}

TEST(PdfView, ReflowedTextIsPagedByScreensThatCutNoLine) {
    const std::vector<std::string> lines(40, "some words that fill a line of this page");
    OpenPdf pdf(PdfOf(std::vector<TestPage>(2, {Paragraph(20, 560, lines), "", "", 300, 600})), {200, 250});
    pdf.view.setArrangement({.isPageAtATime = true});
    pdf.view.enterReflowMode(150);
    // Goes one screen on or back and finishes the slide. The result is false when there is nowhere
    // left to go, which ends the loops that use it.
    const auto step = [&](bool forward) {
        WorkAhead(pdf);
        const bool hasMoved = pdf.view.pageStep(forward, 0ms);
        pdf.view.animator().step(500ms);
        return hasMoved;
    };
    std::vector<int32_t> screens;
    size_t linesSeen = 0, lineCount = 0;
    do {
        const int32_t page = pdf.view.getCurrentPage();
        const auto text = pdf.view.screen().textOf(page);
        const std::vector<LineRect> all = text->rectsForRange(text->all(), TextSpace::reflow);
        // Counts a line if it lies wholly within the 200 by 250 view. A line cut by an edge is
        // missed and one shown on two screens counts twice, so the sum equals the number of lines
        // just when each is seen whole once, barring errors that cancel out.
        for (const LineRect& line : all)
            linesSeen += Box{0, 0, 200, 250}.contains(pdf.view.pageRectToScreen(page, line.box));
        // Both pages hold the same text, so the lines of one are taken twice.
        lineCount = 2 * all.size();
        screens.push_back(pdf.view.pageRectToScreen(page, {}).y0);
    } while (step(true));
    EXPECT_EQ(linesSeen, lineCount);
    ASSERT_GT(screens.size(), 6u);
    // Walks back over the recorded screens: the last one is dropped because it is on view now, and
    // each step back must arrive at the one before. An empty list at the end means that both ways
    // had the same number of stops.
    for (screens.pop_back(); step(false); screens.pop_back())
        ASSERT_EQ(pdf.view.pageRectToScreen(pdf.view.getCurrentPage(), {}).y0,
                  screens.at(screens.size() - 1));
    EXPECT_THAT(screens, testing::IsEmpty());

    pdf.view.goToPage(1);
    step(true);
    const VxPoint next = pdf.view.screen().scroll();
    pdf.view.goToPage(1);
    // Dragging 200 pixels and then flinging must end where a single step from the top of the page
    // does, so the drag is not added to the length of the step.
    pdf.view.dragBy({0, 200}, 0ms);
    pdf.view.fling({0, 900}, 0ms);
    pdf.view.animator().step(500ms);
    EXPECT_EQ(pdf.view.screen().scroll(), next);
}

TEST(PdfView, TheTextViewKeepsTheLineAtTheTopFromItsStartToItsEndAndOnATurnedDevice) {
    std::vector<std::string> lines;
    for (int line = 10; line < 50; ++line)
        lines.push_back(std::to_string(line) + " is the number of this line");
    OpenPdf pdf(PdfOf(std::vector<TestPage>(3, {Paragraph(20, 560, lines), "", "", 300, 600})), {400, 600});
    // Draws first, so that the position is asked for after the view has caught up, and accepts the
    // line within the first 20 pixels.
    const auto isAtTop = [&] {
        pdf.view.draw();
        const int32_t y = pdf.pointOf(1, "40 is").y;
        return y >= 0 && y < 20;
    };
    pdf.view.setZoom(100.0);
    pdf.view.scrollBy({0, pdf.pointOf(1, "40 is").y - 1});
    ASSERT_EQ(pdf.view.getCurrentPage(), 2) << "more is seen of it";
    pdf.view.enterReflowMode(100);
    EXPECT_TRUE(isAtTop());
    for (const PixelSize size : {PixelSize{600, 400}, {400, 600}}) {
        pdf.view.resize(size);
        // Two changes of size follow each other without a draw between them, and the line must
        // survive both.
        pdf.view.resize({size.width, size.height - 50});  // the system's bar comes, too
        EXPECT_TRUE(isAtTop());
    }
    pdf.view.leaveReflowMode();
    EXPECT_TRUE(isAtTop());
}

TEST(PdfView, NarrowPagesKeepToTheSideThatIsSet) {
    OpenPdf pdf(PdfOf(NumberedPages(1)), {900, 400});
    // Returns the free space left and right of the page as seen on the screen, hence the scroll
    // position taken from one edge and added at the other.
    const auto edges = [&](Alignment alignment) {
        pdf.view.setAlignment(alignment);
        const Box page = pdf.view.screen().layout().pageRect(1);
        return std::pair(page.x0 - pdf.view.screen().scroll().x,
                         900 - page.x1 + pdf.view.screen().scroll().x);
    };
    EXPECT_EQ(edges(Alignment::start).first, 5);
    EXPECT_EQ(edges(Alignment::end).second, 5);
    EXPECT_NEAR(edges(Alignment::centre).first, edges(Alignment::centre).second, 1);
    pdf.view.setZoom(ZoomFit::portrait);
    // The shorter side of the 900 by 400 view counts as the width here: 400 - 10 = 390.
    EXPECT_EQ(pdf.view.screen().layout().pageRect(1).width(), 390);
}

TEST(PdfTouch, APadRepeatsTwiceInOneDirection) {
    PadRepeat pad;
    std::vector<bool> answers;
    // The change of direction at the third press starts a new count. Two more are accepted that
    // way, the next is refused, and the one after it is accepted again.
    for (const int32_t dy : {1, 1, -1, -1, -1, -1}) answers.push_back(pad.padRepeat({0, dy}));
    EXPECT_THAT(answers, ElementsAre(true, true, true, true, false, true));
}

// ---- Selection, search, links

TEST(PdfLinks, OneOverAPictureIsMarkedWhilePressedAndFollowedWhenReleasedOnIt) {
    std::vector<TestPage> pages = NumberedPages(5);
    // The matrix stretches a picture of one pixel to 100 by 60 at (50, 100), which is just the
    // rectangle of the link below.
    pages[0].content += "q 100 0 0 60 50 100 cm BI /W 1 /H 1 /CS /G /BPC 8 /F /AHx ID C0> EI Q ";
    // The page in this destination is counted from zero, so 3 leads to page 4.
    pages[0].entries = "/Annots [<</Subtype /Link /Rect [50 100 150 160] /Border [0 0 0] /Dest [3 /Fit]>>]";
    for (const bool isReflowed : {false, true}) {
        OpenPdf pdf(PdfOf(pages));
        if (isReflowed) pdf.view.enterReflowMode(100);
        pdf.view.enableHistory();
        pdf.view.draw();
        const PdfTextBlock& picture = *pdf.view.screen().textOf(1)->imageInRect({0, 0, 2000, 2000});
        const VxPoint on =
            pdf.view.pageRectToScreen(1, isReflowed ? picture.reflowBox : picture.box).centre();
        // Fetches the picture anew at each call, so the mark of the pressed link has to appear and
        // vanish without a draw by the test.
        const auto colour = [&] { return pdf.document.picture().pixels()->row16(on.y)[on.x]; };
        const uint16_t plain = colour();
        ASSERT_TRUE(pdf.document.press(on));
        EXPECT_NE(colour(), plain);
        // Released away from the link, the press is given up: the colour returns and the page
        // stays.
        pdf.document.release({1, 599});
        EXPECT_EQ(colour(), plain);
        EXPECT_EQ(pdf.view.getCurrentPage(), 1);
        pdf.document.press(on);
        pdf.document.release(on);
        EXPECT_EQ(pdf.view.getCurrentPage(), 4);
        // The history holds the place that was left, page 1, and not the one jumped to.
        EXPECT_THAT(pdf.view.history(), ElementsAre(testing::Field(&ViewPlace::page, 1)));
    }
}

TEST(PdfLinks, OldAndNewNamesOfPlacesAreKnownTogether) {
    PdfBuilder file;
    // One link gives its place as a name and the other as a string. The first is looked up in the
    // catalog's /Dests dictionary and the second in the tree under /Names, and this file has both.
    file.addPage({.entries = "/Annots [<</Subtype /Link /Rect [0 0 50 50] /Dest /old>> "
                             "<</Subtype /Link /Rect [50 0 99 50] /Dest (new)>>]"});
    const std::string second = file.addPage({}), third = file.addPage({});
    file.catalogEntries =
        "/Dests <</old [" + second + "/Fit]>> /Names <</Dests <</Names [(new) [" + third + "/Fit]]>>>>";
    OpenPdf pdf(file.bytes());
    const std::vector<LinkArea> links = pdf.renderer.file().getPageLinks(1);
    ASSERT_EQ(links.size(), 2);
    // The links come in the order of the file, so they must lead to page 2 and then to page 3. A
    // place that is not found becomes an empty destination, which fails the comparison instead of
    // throwing.
    for (int32_t page = 2; const LinkArea& link : links)
        EXPECT_EQ(pdf.renderer.file().destinationOf(*link.target.destination).value_or(Destination()).page,
                  page++);
}

TEST(PdfLinks, APageIsEnoughForAPlace) {
    PdfBuilder file;
    // Page 1 has to name page 2 before it exists, so its reference is reckoned in advance. The
    // check after adding page 2 catches a builder that numbers its objects otherwise.
    const std::string second = file.next(6);  // after the fonts, the first page and both contents
    file.addPage({.entries = "/Annots [<</Subtype /Link /Rect [0 0 50 50] /Dest [" + second +
                             "]>> <</Subtype /Link /Rect [50 0 99 50] /A <</S /GoTo /D [1]>>>>]"});
    ASSERT_EQ(file.addPage({}), second);
    file.catalogEntries = "/Outlines <</First " + file.add("<</Title (Two) /Dest [" + second + "]>>") + ">>";
    OpenPdf pdf(file.bytes());
    const PdfFile& opened = pdf.renderer.file();
    // Collects three ways to give a place without saying how to fit it: a page reference in a
    // link, a page number counted from zero in an action, and a page reference in the outline. All
    // must reach page 2.
    std::vector<const LinkAction*> jumps;
    for (const LinkArea& link : opened.getPageLinks(1)) jumps.push_back(link.target.destination);
    PdfOutline outline(opened);
    jumps.push_back(outline.actionOf(outline.outlineChildren(VxOutlineItem::kTopLevel).at(0).handle));
    ASSERT_EQ(jumps.size(), 3);
    for (const LinkAction* const jump : jumps) {
        ASSERT_TRUE(jump);
        EXPECT_EQ(opened.destinationOf(*jump).value_or(Destination()).page, 2);
    }
}

TEST(PdfPen, AStrokeStaysOnItsPageAndEnclosesAnnotations) {
    std::vector<TestPage> pages = NumberedPages(2);
    pages[0].entries =
        "/Annots [<</Subtype /Text /Rect [90 140 110 160] /Contents (in)>> <</Subtype /Text /Rect [9 9 20 "
        "20]>>]";
    OpenPdf pdf(PdfOf(pages));
    PenStroke& stroke = pdf.document.penStroke().emplace(pdf.view, Pen());
    // The four points make a square on the screen around the note "in"; the second note, in the
    // lower left corner of the page, lies outside it.
    for (const VxPoint point : {VxPoint(100, 200), {300, 200}, {300, 400}}) stroke.addPoint(point, false);
    stroke.addPoint({100, 400}, true);
    EXPECT_THAT(pdf.document.annotationsInStroke(), ElementsAre(testing::Field(&Annotation::text, "in")));
    pdf.view.scrollBy({0, 50});
    pdf.view.draw();
    // The upper side of the square was drawn at a height of 200. After scrolling by 50 it must be
    // at 150, so the stroke moves with its page; 200 is halfway along that side.
    EXPECT_EQ(pdf.document.picture().pixels()->row16(150)[200], RgbToRgb565(0, 0, 255));

    stroke.addPoint({50, 50}, true);
    EXPECT_THAT(stroke.points(), testing::SizeIs(5));
    EXPECT_THAT(pdf.document.annotationsInStroke(), testing::IsEmpty());
}

TEST(PdfSelection, ALongPressTakesAWordAndItsHandleGoesOnToTheNextPage) {
    for (const bool isReflowed : {false, true}) {
        OpenPdf pdf(PdfOf(NumberedPages(4)));
        if (isReflowed) pdf.view.enterReflowMode(150);
        PdfSelection& selection = pdf.document.selection();
        // The comma draws first and copies afterwards, which gives the untouched picture for the
        // later comparisons.
        const PixelBlockPtr plain = (pdf.view.draw(), DibDuplicate(*pdf.document.picture().pixels()));
        VxPoint finger = pdf.pointOf(1, "foot");
        selection.startSelectionAt({finger.x + 200, finger.y});
        selection.touchUp();
        EXPECT_TRUE(selection.isEmpty()) << "no word is there";
        selection.startSelectionAt(finger);
        selection.touchUp();
        EXPECT_EQ(selection.selectedText(), "foot");
        EXPECT_GT(ShareOfDifferentPixels(*plain, *pdf.document.picture().pixels(), 40), 0);

        const Box word = selection.selectionRects().at(0).box;
        // The handle sits at the end of the word. A touch 100 pixels beside it is not taken by the
        // selection, while one right at the edge is.
        EXPECT_FALSE(selection.touchDown({word.x1 + 100, word.y1}));
        ASSERT_TRUE(selection.touchDown({word.x1, word.centre().y}));
        VxPoint end = pdf.pointOf(2, "f page2");
        // The finger is far to the right of the text but at the height of the line, so the
        // selection runs to the end of that line. The texts of the two pages are joined by a line
        // break.
        selection.touchMove({pdf.pointOf(2, "s here").x + 300, end.y});
        EXPECT_EQ(selection.selectedText(), "foot of page1\ntop of page2 is here");
        // A selection reaches no further than the page after the one it began on: over page 3 it
        // stays as it was.
        selection.touchMove(pdf.pointOf(3, "foot"));
        EXPECT_EQ(selection.selectedText(), "foot of page1\ntop of page2 is here");
        selection.touchUp();
        // The selected text, line break included, serves as a query and must be found across the
        // border of the two pages.
        EXPECT_EQ(pdf.document.search().searchStep({DecodeUtf8(selection.selectedText())}, false),
                  SearchOutcome::found);
        pdf.document.search().clear();
        pdf.view.goToPage(1);
        pdf.view.draw();

        pdf.document.tap({});
        selection.startSelectionMode(SelectionMode::centre);
        EXPECT_NE(pdf.document.picture().pixels()->row16(300)[200], plain->row16(300)[200]);
        pdf.document.tap({});
        // With a tolerance of 0, nothing of the selection or of the selection mode may remain in
        // the picture.
        EXPECT_EQ(ShareOfDifferentPixels(*plain, *pdf.document.picture().pixels(), 0), 0);
    }
}

TEST(PdfSelection, StaysOnTheOnlyPageInView) {
    OpenPdf pdf(PdfOf(NumberedPages(2)));
    pdf.view.setArrangement({.isPageAtATime = true});
    pdf.view.setZoom(ZoomFit::page);
    pdf.view.draw();
    PdfSelection& selection = pdf.document.selection();
    selection.startSelectionAt(pdf.pointOf(1, "foot"));
    selection.touchUp();
    const Box word = selection.selectionRects().at(0).box;
    ASSERT_TRUE(selection.touchDown({word.x1, word.centre().y}));
    const PixelSize view = pdf.view.settings().view;
    // Moves the finger to the last pixel of the view. As page 2 is not in view, the selection ends
    // with the last text of page 1 instead of going on.
    selection.touchMove({view.width - 1, view.height - 1});
    EXPECT_EQ(selection.selectedText(), "foot of page1");
}

TEST(PdfSearch, GoesOnceAroundAndReturns) {
    std::vector<TestPage> pages = NumberedPages(8);
    pages[2].content += Text(20, 100, "a needle");
    pages[6].content += Text(20, 200, "One needle.") + Text(20, 40, "Another Needle");
    OpenPdf pdf(PdfOf(pages));
    pdf.view.setZoom(400.0);
    // Runs one search step and gives the sentence of the hit, or the number of the outcome and the
    // current page if there is none. It also checks that a hit is reported exactly when the
    // outcome says so and that it has been scrolled into the view.
    const auto step = [&](const SearchQuery& query, bool backward = false) {
        const SearchOutcome outcome = pdf.document.search().searchStep(query, backward);
        pdf.view.draw();
        const auto hit = pdf.document.search().currentHit();
        EXPECT_EQ(hit.has_value(), outcome == SearchOutcome::found);
        EXPECT_TRUE(!hit || IsInView(pdf, pdf.pointOf(hit->page, hit->sentence)));
        return hit ? hit->sentence
                   : std::to_string(int(outcome)) + " on " + std::to_string(pdf.view.getCurrentPage());
    };
    pdf.view.goToPage(5);
    // From page 5 the search passes both hits on page 7, goes on from the start to page 3, and
    // then reports the end of the round with the view back on page 5. Capital letters make no
    // difference.
    for (const char* expected : {"One needle.", "Another Needle", "a needle", "16 on 5"})
        EXPECT_EQ(step({U"needle"}), expected);
    for (const char* expected : {"a needle", "Another Needle", "One needle."})
        EXPECT_EQ(step({U"needle"}, true), expected);
    EXPECT_EQ(step({U"needle"}), "Another Needle");
    pdf.view.goToPage(7);
    // Puts the first hit of page 7 above the upper edge of the view. A changed query then starts
    // from what is seen, so "needle" gives the second hit once more and not the next one.
    pdf.view.scrollBy({0, pdf.pointOf(7, "One needle.").y + 50});
    EXPECT_EQ(step({U"another"}), "Another Needle") << "a new search begins with what is seen";
    EXPECT_EQ(step({U"needle"}), "Another Needle");
    // With this flag, "need" does not match as a part of "needle". A query of blanks ends in the
    // same outcome, and neither moves the view from page 7.
    EXPECT_EQ(step({U"need", true}), "2 on 7");
    EXPECT_EQ(step({U"  "}), "2 on 7");
}

TEST(PdfSearch, BeginsWithTheFirstWordsThatAreSeenOfATurnedPage) {
    for (const int32_t rotation : {0, 90, 180, 270}) {
        SCOPED_TRACE(rotation);
        OpenPdf pdf(PdfOf(NumberedPages(3)), {300, 300});
        pdf.view.setRotation(rotation);
        pdf.view.goToPage(2);
        // Forwards the first hit is the top line of page 2 and backwards it is the bottom one,
        // wherever the rotation puts them on the screen. The search is cleared each time so that
        // the next one starts from the view again.
        for (const auto& [backward, sentence] :
             {std::pair(false, "top of page2 is here"), {true, "foot of page2"}}) {
            ASSERT_EQ(pdf.document.search().searchStep({U"of page"}, backward), SearchOutcome::found);
            EXPECT_EQ(pdf.document.search().currentHit()->sentence, sentence);
            pdf.document.search().clear();
            pdf.view.goToPage(2);
        }
        pdf.view.setZoom(400.0);
        ASSERT_EQ(pdf.document.search().searchStep({U"top of page3"}, false), SearchOutcome::found);
        pdf.view.draw();
        // At this zoom a page is much larger than the view, so both ends of the phrase are
        // checked, not just its start.
        for (const char* end : {"top", "page3"}) EXPECT_TRUE(IsInView(pdf, pdf.pointOf(3, end))) << end;
    }
}

TEST(PdfAnnotations, AreNamedWithTheirNeighboursAcrossPages) {
    std::vector<TestPage> pages = NumberedPages(3);
    // Of these four, the square and the hidden note (/F 2) get no number, so the highlight has
    // index 0 and the ink index 1. The hidden note covers the same rectangle as the highlight and
    // must not be hit in its place.
    pages[0].entries =
        "/Annots [<</Subtype /Square /Rect [0 0 9 9]>> <</Subtype /Text /Rect [20 18 38 30] /F 2>>"
        "<</Subtype /Highlight /Rect [20 18 38 30] /QuadPoints [20 30 38 30 20 18 38 18] /C [1 1 0] "
        "/Contents <FEFF00E9>>>"
        "<</Subtype /Ink /Rect [50 100 150 200] /InkList [[50 100 150 200]]>>]";
    pages[2].entries = "/Annots [<</Subtype /Text /Rect [100 100 120 120] /Contents (note)>>]";
    OpenPdf pdf(PdfOf(pages));
    for (const bool isReflowed : {true, false}) {
        isReflowed ? pdf.view.enterReflowMode(100) : pdf.view.leaveReflowMode();
        const auto [before, hit, after] =
            std::get<AnnotationsResult>(pdf.document.tap(pdf.pointOf(1, "foot"))).items;
        // Page 0 stands for no annotation before the hit. The one after it is the ink on the same
        // page.
        EXPECT_THAT((std::array{before.page, hit.page, hit.index, hit.kind, after.page, after.index}),
                    ElementsAre(0, 1, 0, 6, 1, 1));
        EXPECT_EQ(hit.text, "é");
        pdf.view.draw();
        const Box marked =
            pdf.document
                .annotationRectsOnScreen(1, pdf.document.annotations().pageAnnotations(1)[0].rects,
                                         AnnotationKind::markup)
                .at(0);
        // Looks along a row just above the lower edge of the mark; a single yellow pixel is
        // enough, since letters may cover others.
        const uint16_t* row = pdf.document.picture().pixels()->row16(marked.y1 - 2);
        EXPECT_GT(std::count(row + marked.x0, row + marked.x1, RgbToRgb565(255, 255, 0)), 0) << isReflowed;
    }
    PdfAnnotationStore& store = pdf.document.annotations();
    // The search for a neighbour skips page 2, which has no annotations, and in both directions
    // ends on the nearest page that has one.
    EXPECT_EQ(store.nextAnnotation(1, 1)->text, "note");
    EXPECT_EQ(store.previousAnnotation(3, 0)->index, 1);
    EXPECT_FALSE(store.nextAnnotation(3, 0));

    const auto isYellowAt = [&](VxPoint point) {
        return pdf.view.draw(),
               pdf.document.picture().pixels()->row16(point.y)[point.x] == RgbToRgb565(255, 255, 0);
    };
    // The ink runs from corner to corner of its rectangle, so the centre lies on the line.
    const VxPoint onInk = pdf.view.pageRectToScreen(1, store.pageAnnotations(1)[1].rects[0]).centre();
    EXPECT_TRUE(isYellowAt(onInk));
    // The picture with the document's marks must equal the screen's own picture: the ink is
    // already part of the page, and marking it again on top would change pixels.
    EXPECT_EQ(ShareOfDifferentPixels(*pdf.document.picture().pixels(), *pdf.view.screen().picture(), 0), 0)
        << "drawn twice";
    pdf.document.showAnnotations(false);
    EXPECT_FALSE(isYellowAt(onInk));
    // Jumping to an annotation still works while annotations are not shown.
    EXPECT_TRUE(pdf.document.goToAnnotation(3, 0, {}));
    EXPECT_EQ(pdf.view.getCurrentPage(), 3);

    pdf.document.showAnnotations(true);
    // Counts what is recorded for page 3. The count must fall after the deletion, which shows that
    // the page is recorded without the note and not taken from an older state.
    const auto drawnOnPage3 = [&] { return pdf.renderer.recordPage(3)->items.size(); };
    const size_t withNote = drawnOnPage3();
    EXPECT_TRUE(pdf.document.deleteAnnotation(3, 0));
    EXPECT_LT(drawnOnPage3(), withNote);
    // After the deletion there is nothing left behind the ink, and deleting the same index again
    // reports failure.
    EXPECT_FALSE(store.nextAnnotation(1, 1) || pdf.document.deleteAnnotation(3, 0));
}

TEST(PdfAnnotations, ANoteThatIsAnObjectOfItsOwnIsDeletedWithItsPopup) {
    PdfBuilder file;
    // The note and its popup refer to each other, so both references are taken before either
    // object is added. The two must then be added in this order to get those numbers.
    const std::string note = file.next(), popup = file.next(1);
    file.add("<</Subtype /Text /Rect [20 20 40 40] /Contents (note) /Popup " + popup + ">>");
    file.add("<</Subtype /Popup /Rect [50 50 90 90] /Parent " + note + ">>");
    file.addPage({.entries = "/Annots [" + note + popup + "]"});
    OpenPdf pdf(file.bytes());
    pdf.view.draw();
    EXPECT_FALSE(pdf.renderer.recordPage(1)->items.empty());
    EXPECT_TRUE(pdf.document.deleteAnnotation(1, 0));
    pdf.view.draw();
    // The page has no content of its own, so an empty record means that the note and its popup are
    // both gone.
    EXPECT_TRUE(pdf.renderer.recordPage(1)->items.empty());
}

}  // namespace
}  // namespace kx::pdf

// A PDF as the app drives it: requests go in through the exported function, and the app's timer does the
// rest.

#include <gmock/gmock.h>

#include <thread>

#include "engine/api/exports/view_queries.h"
#include "engine/api/loop/gui_event.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/platform.h"
#include "engine/pdf4/pdf_outline.h"
#include "tests/pdf4/open_pdf.h"

namespace kx::pdf {
namespace {

using Touch = TouchEvent::Kind;

// Six pages with an outline; the first has a link to an address and one to the foot of the fifth.
std::string Book() {
    PdfBuilder file;
    const std::string links =
        "/Annots [<</Subtype /Link /Rect [48 695 90 712] /A <</S /URI /URI (example.org)>>>> <</Subtype "
        "/Link /Rect [48 595 90 612] /Dest /foot>>]";
    // The matrix stretches the one-pixel image over x 300 to 400 and y 250 to 350. The picture
    // test taps its middle at (350, 300) and expects its upper left corner at (300, 350).
    const std::string picture = "100 0 0 100 300 250 cm BI /W 1 /H 1 /CS /G /BPC 8 /F /AHx ID C0> EI";
    std::vector<std::string> pages;
    for (int page = 1; page <= 6; ++page) {
        const std::string number = std::to_string(page);
        // The red square covers x 400 to 500 and y 700 to 800 on each page, so the tests look for
        // red at its centre, (450, 750).
        pages.push_back(file.addPage(
            {Text(50, 700, "website") + Text(50, 600, "chapter") + Text(50, 500, "words of page" + number) +
                 Text(50, 50, "foot" + number) + "1 0 0 rg 400 700 100 100 re f " + picture,
             "", page == 1 ? links : "", 595, 842}));
    }
    // These are the references of the next three objects to be added. The three add calls below
    // must therefore keep this order, with nothing added between them, or the outline would point
    // at the wrong objects.
    const std::string part = file.next(), section = file.next(1), address = file.next(2);
    // The hex title is UTF-16 with a leading FEFF mark: D55C and AE00 are the two syllables that
    // the outline test expects back as UTF-8.
    file.add("<</Title <FEFFD55CAE00> /Dest [" + pages[1] + "/Fit] /C [1 0 0.5] /F 2 /Count 1 /First " +
             section + "/Next " + address + ">>");
    file.add("<</Title (Section) /Dest [" + pages[3] + "/XYZ null null null]>>");
    file.add("<</Title (Write) /A <</S /URI /URI (me@example.org)>>>>");
    // The pages array counts from 0, so pages[4] is the fifth page. The second link finds this
    // destination by its name, foot.
    file.catalogEntries = "/Outlines <</First " + part + ">> /Dests <</foot [" + pages[4] + "/FitH 70]>>";
    return file.bytes();
}

class PdfInEngine : public testing::Test {
protected:
    // What the app has learned from the engine's answers. It is static because the callback handed
    // to the engine is a plain static function that carries no pointer to the fixture.
    struct App {
        bool timerRuns = false;
        std::vector<ResultRecord> heard;
        PixelBlockPtr screen;
        int32_t page = 0;
        std::function<void(const ResultRecord&)> listener;
    };

    // The heap size and the temporary path are set before the initialise request. A test that
    // wants another heap has to finalise and initialise again.
    PdfInEngine() {
        impNativeSetHeapSize(128);
        impNativeSetTempPath(m_folder.path() + "/");
        send(EventCode::initialise, InitialiseEvent{.screenWidth = 400, .screenHeight = 600});
    }
    ~PdfInEngine() override {
        // A listener may hold references to locals of the test body, which are gone by now. It has
        // to be dropped before finalise, whose answers would otherwise still reach it.
        app.listener = nullptr;
        send(EventCode::finalise, FinaliseEvent{true});
        // The state outlives the fixture, so it is emptied after the last answer; otherwise the
        // next test would start with this one's results.
        app = {};
    }

    // Receives each answer of the engine, possibly nested: a listener may send a new request from
    // here, which calls this function again before the first call has returned.
    static void hear(const ResultRecord& result) {
        app.heard.push_back(result);
        if (result.code == ResultCode::startTimer || result.code == ResultCode::stopTimer)
            app.timerRuns = result.code == ResultCode::startTimer;
        if (result.code == ResultCode::pageMoved) app.page = result.data.as<PageMoveResult>().page;
        if (const auto* picture =
                result.code == ResultCode::drawn ? &result.data.as<PictureResult>() : nullptr;
            picture && picture->pixels) {
            // Each picture goes into a new block, so a test that kept the earlier app.screen can
            // compare it with the later one. The copy takes both sides as rows without gaps.
            app.screen = DibCreateSystem(picture->width, picture->height);
            std::copy_n(picture->pixels, picture->width * picture->height, app.screen->row16(0));
        }
        // The listener comes last, so it sees the state already updated and can send requests that
        // change it again.
        if (app.listener) app.listener(result);
    }
    static int32_t send(EventCode code, AnyRecord record = {}) {
        return VxSetGUIEvent({code, std::move(record)}, hear);
    }
    // Sends the request, and lets the engine work until it stops the timer.
    void run(EventCode code, AnyRecord record = {}) {
        // Forgetting the earlier answers means that last() finds only what this request brought
        // about, and that an empty result proves the engine said nothing of that kind.
        app.heard.clear();
        send(code, std::move(record));
        // The limit of 60 seconds turns a timer that never stops into a failure instead of a hang.
        const uint32_t start = BGetTickCount();
        while (app.timerRuns && BGetElapsedTime(start) < 60'000) send(EventCode::timer, TimerEvent{});
        // A failed ASSERT here leaves only this helper; the test body that called it goes on.
        ASSERT_FALSE(app.timerRuns);
    }
    std::string write(const std::string& bytes) {
        WriteTestFile(m_folder / "file.pdf", bytes);
        return m_folder / "file.pdf";
    }
    void openBook() { run(EventCode::open, OpenEvent{.path = write(Book())}); }
    void touch(Touch kind, VxPoint point) { send(EventCode::touch, TouchEvent{kind, point}); }
    // The press is only sent, while the release also runs the timer. As run() clears the list
    // first, last() then sees the answers from the release onwards.
    void tap(VxPoint point) {
        touch(Touch::down, point);
        run(EventCode::touch, TouchEvent{Touch::up, point});
    }

    template <typename Record>
    std::optional<Record> last(ResultCode code) {
        // Searches from the newest answer back, so of several with the same code the latest wins.
        const auto found = std::ranges::find(app.heard.rbegin(), app.heard.rend(), code, &ResultRecord::code);
        return found == app.heard.rend() ? std::nullopt : std::optional(found->data.template as<Record>());
    }
    // Where a point of a page is on the screen; in points from its lower left corner.
    static VxPoint onScreen(int32_t page, double x, double y) {
        // Needs an open document. The point travels as a box without extent, first through the
        // page's base transform and then through the view. The result holds for the present scroll
        // position and zoom only, so it must be asked for again after either changes.
        PdfDocument& document = *GetPdfDocument();
        return document.view()
            .pageRectToScreen(page, Box::from(document.file().baseTransform(page).mapRect({x, y, x, y})))
            .corner();
    }
    static bool showsRedAt(VxPoint point) {
        // The bounds are tested first, so that a point scrolled off the screen gives false instead
        // of a read outside the picture.
        return Box{0, 0, app.screen->width - 1, app.screen->height - 1}.contains(point) &&
               app.screen->row16(point.y)[point.x] == RgbToRgb565(255, 0, 0);
    }

    static App app;
    TestFolder m_folder;
};
PdfInEngine::App PdfInEngine::app;

TEST_F(PdfInEngine, OpensTurnsScrollsAndFlings) {
    openBook();
    EXPECT_EQ(last<PageMoveResult>(ResultCode::pageMoved)->pageCount, 6);
    EXPECT_TRUE(showsRedAt(onScreen(1, 450, 750)));
    EXPECT_EQ(VxGetPDFText(2), "website\nchapter\nwords of page2\nfoot2\n");

    run(EventCode::nextPage);
    EXPECT_EQ(app.page, 2);
    const int32_t top = VxGetScrollInfo_Pdf().y;
    run(EventCode::scrollBy, ScrollEvent{.dy = 560});
    EXPECT_EQ(VxGetScrollInfo_Pdf().y, top + 560);
    EXPECT_EQ(app.page, 3);
    EXPECT_TRUE(showsRedAt(onScreen(3, 450, 750)));

    // The finger moves down by 200, which lowers the offset from top + 560 to top + 360.
    touch(Touch::down, {200, 100});
    touch(Touch::move, {200, 300});
    EXPECT_EQ(VxGetScrollInfo_Pdf().y, top + 360);
    // The pause puts time between the move and the release. The page then glides on in the same
    // direction while the timer runs, so the offset ends below top + 360.
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    run(EventCode::touch, TouchEvent{Touch::up, {200, 300}});
    EXPECT_LT(VxGetScrollInfo_Pdf().y, top + 360);
    run(EventCode::firstPage);
    // A positive flick raises the offset, the opposite of a finger moving towards larger y.
    run(EventCode::flick, FlickEvent{0, 1200});
    EXPECT_NEAR(VxGetScrollInfo_Pdf().y, 389, 1);
    EXPECT_EQ(app.page, 2);
}

TEST_F(PdfInEngine, PinchesRotatesResizesAndReflows) {
    openBook();
    const VxPoint red = onScreen(1, 450, 750);
    // The steps are sent without running the timer between them, as in a real gesture; the end
    // phase then lets the engine finish.
    for (const uint16_t zoom : {90, 130, 200})
        send(EventCode::setZoom,
             ZoomEvent{.zoom = zoom, .phase = GesturePhase::step, .hasFocus = true, .focus = red});
    run(EventCode::setZoom, ZoomEvent{.phase = GesturePhase::end});
    EXPECT_NEAR(VxGetScrollInfo_Pdf().width, 595 * 2 * 0.96 + 10, 1);
    // At zoom 200 a point is 1.92 pixels, so the square reaches 96 pixels from its centre and a
    // spot 50 pixels off is still red. At zoom 100 it would reach only 48 and miss. The check thus
    // covers both the zoom and the fixed focus.
    EXPECT_TRUE(showsRedAt({red.x - 50, red.y + 50}));

    run(EventCode::fitPage, ZoomEvent{});
    run(EventCode::rotateRight);
    run(EventCode::firstPage);
    // After a turn to the right the left edge of the page lies along the top, so its upper corner
    // is far to the right of its lower one.
    EXPECT_GT(onScreen(1, 0, 842).x, onScreen(1, 0, 0).x + 300);
    EXPECT_TRUE(showsRedAt(onScreen(1, 450, 750)));
    const int32_t top = VxGetScrollInfo_Pdf().y;
    run(EventCode::scrollBy, ScrollEvent{.dy = 30});
    EXPECT_EQ(VxGetScrollInfo_Pdf().y, top + 30);
    run(EventCode::rotateLeft);
    run(EventCode::changeScreen, ScreenEvent{.width = 600, .height = 400, .landscape = 1});
    EXPECT_EQ(app.screen->size(), (PixelSize{600, 400}));

    run(EventCode::goToPage, NumberEvent{4});
    // Kept to show that switching text fit on and off again gives back the very same picture.
    const PixelBlockPtr pages = app.screen;
    run(EventCode::toggleTextFit, ZoomEvent{});
    EXPECT_EQ(app.page, 4);
    EXPECT_EQ(app.screen->row16(200)[1], 0xFFFF) << "the paper fills the view";
    run(EventCode::toggleTextFit, ZoomEvent{});
    EXPECT_EQ(ShareOfDifferentPixels(*pages, *app.screen, 24), 0);
}

TEST_F(PdfInEngine, APinchOfTwoFingersFollowsTheirDistanceAndEndsWhenTheyRest) {
    openBook();
    const double zoom = GetPdfDocument()->view().currentZoom();
    const VxPoint red = onScreen(1, 450, 750);
    // The corners of the rectangle are the two fingers. Their distance grows from 40 to 100
    // pixels, a factor of 2.5, while their middle stays on the red square.
    for (const int32_t reach : {20, 30, 50}) {
        const VxRect fingers{red.x - reach, red.y, red.x + reach, red.y};
        send(EventCode::setZoom, ZoomEvent{.rectangle = fingers, .phase = GesturePhase::step});
    }
    // No end phase is sent: running the timer alone has to finish the pinch and draw the page.
    run(EventCode::timer, TimerEvent{});
    EXPECT_NEAR(GetPdfDocument()->view().currentZoom(), 2.5 * zoom, 0.01);
    EXPECT_NEAR(onScreen(1, 450, 750).x, red.x, 2);
    EXPECT_FALSE(GetPdfDocument()->view().needsDrawing());
}

TEST_F(PdfInEngine, OfAPageThatDoesNotFitTheHeapAsMuchIsShownAsDoes) {
    // The fixture has already started the engine with a larger heap, so it is shut down and
    // started again with the small one.
    send(EventCode::finalise, FinaliseEvent{true});
    impNativeSetHeapSize(16);
    send(EventCode::initialise, InitialiseEvent{.screenWidth = 400, .screenHeight = 600});
    // The red square comes first in the content, so it belongs to the part that is recorded before
    // memory runs out.
    std::string content = "1 0 0 rg 400 700 100 100 re f 0 g ";
    for (int i = 0; i < 200'000; ++i) content += "9 9 9 9 re f ";
    run(EventCode::open, OpenEvent{.path = write(PdfOf({{content, "", "", 595, 842}}))});
    ASSERT_TRUE(GetPdfDocument());
    EXPECT_TRUE(showsRedAt(onScreen(1, 450, 750)));
    EXPECT_EQ(last<PageMoveResult>(ResultCode::pageMoved)->status, kErrorOutOfMemory);
    run(EventCode::fitPage, ZoomEvent{});
    EXPECT_FALSE(last<PageMoveResult>(ResultCode::pageMoved)) << "told once";
}

TEST_F(PdfInEngine, TheFileStaysOnTheDisk) {
    constexpr size_t kPictureSize = 10 << 20;
    PdfBuilder file;
    file.addPage({});
    file.addStream("", std::string(kPictureSize, ' '));
    const size_t free = EngineHeapFreeBytes();
    run(EventCode::open, OpenEvent{.path = write(file.bytes())});
    ASSERT_TRUE(GetPdfDocument());
    // Opening must cost less heap than the stream alone, which would be impossible if the whole
    // file were read into memory.
    EXPECT_GT(EngineHeapFreeBytes() + kPictureSize, free);
}

TEST_F(PdfInEngine, FollowsLinksAndTheOutline) {
    openBook();
    tap(onScreen(1, 60, 703));
    EXPECT_EQ(last<HyperlinkResult>(ResultCode::hyperlink)->target, "http://example.org");
    tap(onScreen(1, 60, 603));
    EXPECT_EQ(app.page, 5);
    EXPECT_NEAR(onScreen(5, 0, 70).y, 96, 1);

    const std::vector<VxOutlineItem> top = GetPdfOutlineChildren(VxOutlineItem::kTopLevel);
    ASSERT_THAT(top, testing::SizeIs(2));
    EXPECT_THAT(top[0],
                testing::FieldsAre(testing::_, "한글", true, 0, "", testing::ElementsAre(1, 0, 0.5), 2));
    run(EventCode::goToOutlineItem, NumberEvent{GetPdfOutlineChildren(top[0].handle).at(0).handle});
    EXPECT_EQ(app.page, 4);
    run(EventCode::goToOutlineItem, NumberEvent{top[1].handle});
    EXPECT_EQ(last<HyperlinkResult>(ResultCode::hyperlink)->target, "mailto:me@example.org");
    // None of these handles was given out by the engine. They must lead nowhere and list no
    // children, and the page stays the one chosen before.
    for (const int32_t forged : {-1, 4, INT32_MAX}) {
        run(EventCode::goToOutlineItem, NumberEvent{forged});
        EXPECT_THAT(GetPdfOutlineChildren(forged), testing::IsEmpty());
    }
    EXPECT_EQ(app.page, 4);
}

TEST_F(PdfInEngine, SelectsCopiesAndSearches) {
    openBook();
    // Press, select and release at one spot pick the whole word there, which is page1 in the line
    // "words of page1".
    touch(Touch::down, onScreen(1, 105, 503));
    touch(Touch::select, onScreen(1, 105, 503));
    run(EventCode::touch, TouchEvent{Touch::up, onScreen(1, 105, 503)});
    EXPECT_EQ(last<SelectionReport>(ResultCode::selection)->handleCount, 2);
    const PdfTextSelection::Page selected = last<PdfTextSelection>(kPdfSelectionResult).value().pages.at(0);
    EXPECT_EQ(selected.text, "page1");
    // Selection lines are in hundredths of a point, measured down from the top of the page. The
    // letters reach to about y 510, which gives (842 - 510) * 100 = 33200.
    EXPECT_NEAR(selected.lines.at(0).top, (842 - 510) * 100, 50);
    run(EventCode::copy, ClipboardEvent{});
    EXPECT_EQ(last<ClipboardResult>(ResultCode::copied)->text, "page1");

    // In this mode a plain drag selects text, without the select touch used above. It starts just
    // left of "website" and ends behind "chapter", giving one rectangle for each line.
    VxSelectPdfObject(1);
    touch(Touch::down, onScreen(1, 49, 703));
    touch(Touch::move, onScreen(1, 120, 603));
    touch(Touch::up, onScreen(1, 120, 603));
    run(EventCode::copy, ClipboardEvent{});
    EXPECT_EQ(last<ClipboardResult>(ResultCode::copied)->text, "website\nchapter");
    EXPECT_THAT(GetPdfSelectionRects(), testing::SizeIs(2));

    // In this mode a tap picks the picture under it.
    VxSelectPdfObject(2);
    touch(Touch::down, onScreen(1, 350, 300));
    run(EventCode::touch, TouchEvent{Touch::up, onScreen(1, 350, 300)});
    EXPECT_EQ(last<SelectionReport>(ResultCode::selection)->rectangle.topLeft(), onScreen(1, 300, 350));
    EXPECT_NEAR(GetPdfDocument()->selection().pictureSelection().value().rect.left, 30000, 50);
    // These coordinates count 300 to the inch, down from the top of the page: 300 points are 300 *
    // 300 / 72 = 1250, and 842 - 350 = 492 points are 2050. That is the corner of the same
    // picture.
    const VxRect shown = VxGetPDFAnnotRectForView(
        {.page = 1, .kind = 5, .left = 1250, .top = 2050, .right = 1300, .bottom = 2100});
    EXPECT_EQ(shown.topLeft(), onScreen(1, 300, 350));

    const auto search = [&](const char* text, bool backward) {
        run(EventCode::search, SearchEvent{.text = text, .backward = backward});
        return std::pair(last<SearchResult>(ResultCode::search)->mode, app.page);
    };
    // Mode 1 stands for a match and 2 for none. Upper and lower case do not matter here.
    EXPECT_EQ(search("Of Page4", false), std::pair(1, 4));
    ASSERT_THAT(GetPdfSelectionRects(), testing::SizeIs(1));
    EXPECT_TRUE(GetPdfSelectionRects()[0].containsPoint(onScreen(4, 105, 503)));
    // The word stands below the previous match on page 4, yet the backward search finds it, so new
    // text is not searched from the old match. Repeating the same text goes on to page 3.
    EXPECT_EQ(search("foot", true), std::pair(1, 4));
    EXPECT_EQ(search("foot", true), std::pair(1, 3));
    const PixelBlockPtr marked = app.screen;
    run(EventCode::stopSearch);
    EXPECT_THAT(GetPdfSelectionRects(), testing::IsEmpty());
    EXPECT_GT(ShareOfDifferentPixels(*marked, *app.screen, 24), 0);
    EXPECT_EQ(search("nowhere", false), std::pair(2, 3));
}

TEST_F(PdfInEngine, AsksForThePassword) {
    const std::string path = KX_TEST_DATA "/pdf4/protected.pdf";
    run(EventCode::open, OpenEvent{.path = path});
    EXPECT_EQ(last<LoadResult>(ResultCode::loadFailed)->error, kErrorPasswordNeeded);
    run(EventCode::openWithPassword, OpenWithPasswordEvent{.path = path, .password = "guess"});
    EXPECT_EQ(last<LoadResult>(ResultCode::loadFailed)->error, kErrorWrongPassword);
    // With no document open, these requests, a tap and a question for text must all pass without
    // effect, and the right password must still work afterwards.
    for (const EventCode code :
         {EventCode::goToOutlineItem, EventCode::showAnnotations, EventCode::changeDisplay})
        run(code, NumberEvent{1});
    tap({5, 5});
    EXPECT_EQ(VxGetPDFText(1), "");
    run(EventCode::openWithPassword, OpenWithPasswordEvent{.path = path, .password = "user"});
    EXPECT_EQ(VxGetPDFText(1), "secret\n");
}

TEST_F(PdfInEngine, AnythingMayHappenInTheMiddleOfAPage) {
    // The pages hold so much drawing that recording one takes more than a single tick, which
    // leaves room to interrupt it.
    const std::string path =
        write(PdfOf(std::vector<TestPage>(2, {Drawing(60'000) + Text(9, 9, "end"), "", "", 595, 842})));
    const std::function<void()> interruptions[] = {
        [&] { send(EventCode::close); },
        [&] { send(EventCode::nextPage); },
        [&] { EXPECT_EQ(VxGetPDFText(1), "end\n"); },
        [&] {
            touch(Touch::select, {9, 9});
        },
        [&] { send(EventCode::changeScreen, ScreenEvent{.width = 300, .height = 300}); },
    };
    for (const auto& interrupt : interruptions) {
        // send() does not clear the list. Without this, the loadComplete of the previous round
        // would end the waiting loop at once.
        app.heard.clear();
        send(EventCode::open, OpenEvent{.path = path});
        while (!last<LoadResult>(ResultCode::loadComplete)) send(EventCode::timer, TimerEvent{});
        send(EventCode::timer, TimerEvent{});
        // Makes sure that page 1 really is unfinished; otherwise the interruption would come too
        // late to test anything.
        ASSERT_FALSE(GetPdfDocument()->renderer().cache().find(1).recorded);
        interrupt();
        // Lets the engine finish whatever the interruption left. Afterwards either the document is
        // closed or its view has nothing more to draw.
        run(EventCode::timer, TimerEvent{});
        EXPECT_TRUE(!GetPdfDocument() || !GetPdfDocument()->view().needsDrawing());
    }
}

TEST_F(PdfInEngine, APageThatTakesLongIsShownWhileItIsRecorded) {
    // The matrix that halves heights comes after the red square, so it changes only what Drawing
    // adds.
    const std::string path = write(
        PdfOf({{"1 0 0 rg 400 700 100 100 re f 1 0 0 0.5 0 0 cm " + Drawing(60'000), "", "", 595, 842}}));
    send(EventCode::open, OpenEvent{.path = path});
    while (!last<LoadResult>(ResultCode::loadComplete)) send(EventCode::timer, TimerEvent{});
    // A slow device: the app's timer ticks seldom.
    PdfPageRenderer& renderer = GetPdfDocument()->renderer();
    // Stops at whichever comes first, a provisional picture or the finished recording. The
    // assertion after the loop demands that it was the picture.
    while (!renderer.getThumbnailForDrawing(1) && !renderer.cache().find(1).recorded) {
        std::this_thread::sleep_for(std::chrono::milliseconds(350));
        send(EventCode::timer, TimerEvent{});
    }
    ASSERT_FALSE(renderer.cache().find(1).recorded);
    const VxPoint red = onScreen(1, 450, 750);
    // Looks at the engine's own picture, not at app.screen, which changes only with a drawn
    // answer.
    EXPECT_EQ(GetPdfDocument()->picture().pixels()->row16(red.y)[red.x], RgbToRgb565(255, 0, 0));
}

TEST_F(PdfInEngine, SendsTheThumbnailsAroundTheCurrentPage) {
    Globals().properties.makeThumbnails = true;
    openBook();
    run(EventCode::goToPage, NumberEvent{4});
    std::vector<int32_t> pages;
    const auto askFor = [](int32_t count) -> AnyRecord {
        return ThumbnailEvent{
            .kind = ThumbnailKind::aroundCurrentPage, .count = count, .width = 60, .height = 80};
    };
    // After the third thumbnail it asks for one more from within the answer. The test for exactly
    // 3 keeps the fourth from asking again, and a thumbnail without pixels is noted as 0, which
    // would fail the comparison.
    app.listener = [&](const ResultRecord& result) {
        if (result.code != ResultCode::thumbnail) return;
        const auto& picture = result.data.as<PictureResult>();
        pages.push_back(picture.pixels ? picture.number : 0);
        if (pages.size() == 3) send(EventCode::thumbnails, askFor(1));
    };
    run(EventCode::thumbnails, askFor(3));
    EXPECT_THAT(pages, testing::ElementsAre(3, 4, 5, 4));
}

TEST_F(PdfInEngine, TheAppMayCloseItFromWithinAnyAnswer) {
    for (const ResultCode answer :
         {ResultCode::pageMoved, ResultCode::drawn, ResultCode::selection, ResultCode::layoutMode}) {
        openBook();
        app.listener = [&](const ResultRecord& result) {
            // More answers with this code may follow the close, so it is sent only while a
            // document is open.
            if (result.code == answer && GetPdfDocument()) send(EventCode::close);
        };
        run(answer == ResultCode::layoutMode ? EventCode::changeDisplay : EventCode::goToPage,
            NumberEvent{2});
        // Also proves that the awaited answer came, since nothing else here closes the document.
        EXPECT_FALSE(GetPdfDocument());
        // The listener must go before the next round, or it would refer to a loop variable that
        // has ended and could close the book while it is being opened.
        app.listener = nullptr;
    }
}

}  // namespace
}  // namespace kx::pdf

// An open presentation, through the app's requests.
#include "tests/ppt/presentation.h"

#include "engine/api/exports/editor_queries.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/office/storage/compound_stream_picture.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/slides/slide_show.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/table/table.h"

namespace kx::ppt {
namespace {

using namespace deck;

// Drives the engine through an app's requests and compares the document model, the pixels of the
// last frame or the answers to queries. A test builds a small binary deck, opens it through the
// fixture, sends requests and looks at the result. Decks are laid out in file units, of which 575
// make 1440 twips, while touches and pixels are addressed in twips. send() runs the timer until it
// stops; post() serves where a test needs the state before that. The SlideShow tests need no open
// file. Colours on the screen are RGB565.
constexpr uint16_t kBlack = 0, kWhite = 0xFFFF, kRed = 0xF800, kBlue = 0x001F;

// The fill colour has red in its lowest byte: 0x0000FF is seen as kRed and 0xFF0000 as kBlue.
Bytes Box(uint32_t id, const VxRect& box, uint32_t color, const Bytes& clientData = {}) {
    return Shape{
        .id = id, .box = box, .properties = {{Property::fillColor, color}}, .clientData = clientData};
}

// Slide 0 in a request means the current one: in the third step slide 1 goes down and "1 2 3"
// becomes "2 1 3". The star marks the current slide. It follows a slide that is moved, copied or
// new; after a deletion it stands on the slide that took the free place, or on the last one if
// none did.
TEST_F(Presentation, SlidesAreAddedMovedAndDeletedAndEachStepIsUndone) {
    open(NumberedDeck(3).streams());
    const struct {
        EventCode command;
        SlideEvent slide;
        const char* titles;
    } steps[] = {
        {EventCode::moveSlideUp, {1}, "1* 2 3 "},   {EventCode::moveSlideDown, {3}, "1* 2 3 "},
        {EventCode::moveSlideDown, {0}, "2 1* 3 "}, {EventCode::duplicateSlide, {3}, "2 1 3 3* "},
        {EventCode::moveSlideTo, {1}, "3* 2 1 3 "}, {EventCode::insertSlide, {2, 1}, "3 2 _* 1 3 "},
        {EventCode::deleteSlide, {5}, "3 2 _ 1* "}, {EventCode::deleteSlide, {2}, "3 _* 1 "},
        {EventCode::deleteSlide, {9}, "3 _* 1 "},
    };
    for (const auto& step : steps) {
        send(step.command, step.slide);
        EXPECT_EQ(titles(), step.titles);
    }
    // The copy, now in front, keeps the number of the slide in the file that it came from; a new
    // slide has 0.
    EXPECT_EQ(document().m_Pages.getPage(1)->m_Slide.sourceSlide, 3);
    EXPECT_EQ(document().m_Pages.getPage(2)->m_Slide.sourceSlide, 0);
    // Six of the nine steps changed something. Moving the first slide up, moving the last one down
    // and deleting slide 9 must leave nothing to undo, or six undos would be too few.
    for (int step = 0; step < 6; ++step) send(EventCode::undo);
    std::string restored = titles();
    // Which slide is current after the undos is left open.
    std::erase(restored, '*');
    EXPECT_EQ(restored, "1 2 3 ");
}

TEST_F(Presentation, OnlyAWindowOfSlidesIsKeptButNeverLessThanWhatWasEdited) {
    open(NumberedDeck(120).streams());
    EXPECT_EQ(readSlides(), SlideWindow::kReadSlides);
    // Jumps across the deck: if slides were not dropped after a visit, the count would grow with
    // each stop.
    for (int32_t slide : {60, 120, 1}) goTo(slide);
    EXPECT_LE(readSlides(), SlideWindow::kReadSlides + 2);

    typeAt({12000, 1000}, "st");
    // Slide 1 is far from the current one now, but it holds an edit that the file lacks, so
    // dropping it and reading it again would lose the text.
    for (int32_t slide : {60, 120, 30, 90}) goTo(slide);
    // Counted before titles(), which asks for every slide.
    EXPECT_LE(readSlides(), 2 * SlideWindow::kReadSlides + 4);
    EXPECT_TRUE(titles().starts_with("1st 2 3 "));
    EXPECT_TRUE(document().m_Pages.getPage(1)->m_bChanged);
    EXPECT_FALSE(document().m_Pages.getPage(2)->m_bChanged);
    // The undo has to reach slide 1 although the view is at slide 90.
    send(EventCode::undo);
    EXPECT_EQ(frameOf(1, 10).getPlainText(), u"1\r\n");
}

TEST_F(Presentation, AFlingPassesUnreadSlidesAndThoseWhereItEndsAreReadAndShown) {
    Deck deck;
    deck.slides.assign(120, {Box(10, {0, 0, 5760, 4320}, 0x0000FF)});
    open(deck.streams());
    // Row 240, column 100.
    const auto middle = [&] { return screen[240 * 800 + 100]; };
    const auto flingBeyondWindow = [&] {
        const int32_t start = context().currentPage;
        // post() leaves the timer unserved, so the view passes slides without the engine getting
        // to read them. The distance leads out of the window that was read around the start.
        while (context().currentPage < start + SlideWindow::kReadSlides + 2)
            post(EventCode::flick, FlickEvent{0, 4000});
        EXPECT_TRUE(document().m_Pages.getPage(context().currentPage)->m_Slide.isUnread);
        // Each slide is covered by a red box, so a red pixel would mean that the content of a
        // slide is already shown.
        EXPECT_EQ(std::ranges::count(screen, kRed), 0);
    };
    flingBeyondWindow();
    // send() serves the timer until it stops; by then the slide where the fling ended is read and
    // drawn.
    send(EventCode::timer);
    EXPECT_EQ(middle(), kRed);
    EXPECT_FALSE(document().m_Pages.getPage(context().currentPage + 17)->m_Slide.isUnread);

    // What is added in the middle of one must not go when the slide under it is read.
    flingBeyondWindow();
    const CPage& slide = *document().m_Pages.getPage(context().currentPage);
    send(EventCode::insertShape, InsertShapeEvent{1});
    // The box from the file and the new shape, which was requested while the slide was still
    // unread.
    EXPECT_EQ(std::ranges::count(document().m_Frames, &slide, &CFrame::m_pPage), 2);
}

TEST_F(Presentation, NearSlidesAreDrawnAheadAsTheyLookAndNeverShownAsTheyWereBeforeAnEdit) {
    open(NumberedDeck(30).streams());
    const auto images = [] {
        return std::ranges::count_if(document().m_Pages,
                                     [](const auto& page) { return page->getCachedImage(); });
    };
    // Compares three pictures of one place: after a scroll, after one pixel up and down again, and
    // after a redraw. They agree only if what was drawn ahead matches what painting gives.
    const auto scrollsAsItIsPainted = [&](int32_t pixels) {
        send(EventCode::scrollDown, ScrollEvent{.step = pixels});
        const std::vector<uint16_t> scrolled = screen;
        send(EventCode::scrollUp, ScrollEvent{.step = 1}),
            send(EventCode::scrollDown, ScrollEvent{.step = 1});
        // Compared here, because the redraw below overwrites screen.
        const bool isSteady = screen == scrolled;
        EXPECT_EQ(images(), SlideWindow::kDrawnSlides);
        send(EventCode::redrawEditPage);
        return isSteady && screen == scrolled;
    };
    goTo(20);
    EXPECT_TRUE(scrollsAsItIsPainted(333));
    // Slide 20 trades places with 19, so an image kept from before would show the wrong slide. The
    // undo trades them back and is an edit of the same sort.
    send(EventCode::moveSlideUp, SlideEvent{20});
    EXPECT_TRUE(scrollsAsItIsPainted(7));
    send(EventCode::undo);
    EXPECT_TRUE(scrollsAsItIsPainted(7));
}

TEST_F(Presentation, FindsTextOnSlidesThatWereNotReadYet) {
    open(NumberedDeck(60).streams());
    // The deck opens at slide 1, far from slide 55, so the search has to look into slides whose
    // text is not in the model yet.
    send(EventCode::search, SearchEvent{.text = "slide55x"});
    EXPECT_EQ(context().currentPage, 55);
    goTo(20);
    send(EventCode::search, SearchEvent{.text = "slide"});
    EXPECT_EQ(context().currentPage, 20) << "it begins where one looks";
}

TEST_F(Presentation, ASearchBackwardGoesOnFromTheLastSlide) {
    open(NumberedDeck(6).streams());
    // From slide 1 the search wraps round to the last slide, 6; the next one goes on to 5 instead
    // of finding 6 again.
    for (const int32_t page : {6, 5}) {
        send(EventCode::search, SearchEvent{.text = "slide", .backward = true});
        EXPECT_EQ(context().currentPage, page);
    }
}

// 0x20002 holds the bit 2 and, 16 bits higher, the bit that says it is given. The box of 1150
// units is 2880 twips high, but a line needs 576 and the insets 144. A "b" on the same line leaves
// the text at 720 twips and the shape as it is. The line break raises the text to 1296, and now
// the shape takes that height, although it is less than it had.
TEST_F(Presentation, AShapeThatFitsItsTextKeepsItsSizeUntilThatGetsHigher) {
    Deck deck;
    deck.slides = {
        {Shape{10, {0, 0, 1150, 1150}, {{Property::textBooleans, 0x20002}}, Text(kOtherText, u"a")}}};
    open(deck.streams());
    EXPECT_EQ(frameOf(1, 10).getHeight(), 2880);
    typeAt({2000, 300}, "b");
    EXPECT_EQ(frameOf(1, 10).getPlainText(), u"ab\r\n");
    EXPECT_EQ(frameOf(1, 10).getHeight(), 2880);
    send(EventCode::insertText, InsertTextEvent{.text = "\n", .committed = 1, .length = 1});
    EXPECT_EQ(frameOf(1, 10).getHeight(), 2 * 576 + 144);
}

// Other programs would show its letters smaller than they are in the file.
TEST_F(Presentation, APlaceholderShrinksItsTextOnlyIfTheFileSaysSo) {
    // The upper half of the value tells which bits of the lower half are given. Shape 10 gives
    // nothing, 11 gives the bit as off and 12 as on.
    constexpr uint32_t kGiven = 0x10000, kShrinks = 1;
    Deck deck;
    const auto title = [](uint32_t id, const Properties& properties) -> Bytes {
        return Shape{id,
                     {0, 0, 1150, 1150},
                     properties,
                     Text(kTitleText, u"a"),
                     PlaceholderAtom(PlaceholderType::title)};
    };
    deck.slides = {{title(10, {}) + title(11, {{Property::textBooleans, kGiven}}) +
                    title(12, {{Property::textBooleans, kGiven | kShrinks}})}};
    open(deck.streams());
    EXPECT_EQ(frameOf(1, 10).m_Fit.rule, Autofit::none);
    EXPECT_EQ(frameOf(1, 11).m_Fit.rule, Autofit::none);
    EXPECT_EQ(frameOf(1, 12).m_Fit.rule, Autofit::shrinkText);
}

TEST_F(Presentation, TextTypedIntoAnEmptyShapeIsAlignedAsItsKindOfShapeHasIt) {
    constexpr std::pair<int, ParaAlign> kKinds[] = {{msosptNotPrimitive, ParaAlign::left},
                                                    {msosptRectangle, ParaAlign::center},
                                                    {msosptBentArrow, ParaAlign::right},
                                                    {msosptUturnArrow, ParaAlign::left},
                                                    {msosptTextBox, ParaAlign::left}};
    // The shapes get no text and no alignment, so the type alone can decide. Each id is 100 plus
    // the type, which lets the second loop find the shape again.
    Deck deck{{{}}};
    for (const auto& [type, alignment] : kKinds)
        deck.slides[0].shapes += Shape{.id = 100u + type, .type = type};
    open(deck.streams());
    for (const auto& [type, alignment] : kKinds) {
        // An empty shape has a line too, and its attributes are an index into the pool of the
        // document.
        const CLine& line = *frameOf(1, 100 + type).getLineList()->getFirst();
        EXPECT_EQ(document().m_ParaAttrPool.get(line.m_nParaAttr).align, alignment) << type;
    }
}

TEST_F(Presentation, TextThatIsTurnedInItsShapeStandsUprightWhileItIsEdited) {
    Deck deck;
    Properties upsideDown = kBare;
    upsideDown.push_back({Property::cdirFont, 2});
    deck.slides = {{Shape{10, {0, 0, 5760, 1150}, upsideDown, Text(kOtherText, u"MMMM")}}};
    open(deck.streams());
    // Looks along 600 twips of one row in steps of 10, so that it meets a letter and not just the
    // gap between two.
    const auto hasInkAround = [&](VxPoint twips) {
        bool found = false;
        for (int32_t x = -300; x < 300; x += 10) found |= pixelAt({twips.x + x, twips.y}) != kWhite;
        return found;
    };
    EXPECT_FALSE(hasInkAround({800, 380}));
    // The same place turned by 180 degrees about the centre of the box, which is 14425 by 2880
    // twips: the text begins at the lower right.
    EXPECT_TRUE(hasInkAround({14425 - 800, 2880 - 380}));
    typeAt({7000, 1400}, "M");
    // Typing began the editing, so the first letters are at the upper left now.
    EXPECT_TRUE(hasInkAround({800, 380}));
}

// The parts come out of order and their edges are off by one, such as 1151 against 1150, but have
// to end up on common grid lines. Cell 11 spans both rows on the left; 12 and 13 stand to its
// right. The cells are sorted by place, so cells[0] is 11, cells[1] is 12 and cells[2] is 13.
// Shape 14 has no height: it is the line between 12 and 13 and becomes the border of both, not a
// fourth cell.
TEST_F(Presentation, ATableHasItsMergedCellsAndTheBordersAlongItsLines) {
    const auto part = [](uint32_t id, const VxRect& box, int type = 1) -> Bytes {
        return Shape{.id = id,
                     .box = box,
                     .properties = {{Property::lineColor, 0xFF}},
                     .type = type,
                     .flags = art::COfficeArtShape::kChild};
    };
    const VxRect all(0, 0, 2300, 1150);
    Deck deck;
    deck.slides = {
        {Group({.id = 10, .box = all, .properties = {{Property::tableProperties, 1}}, .memberSpace = all},
               part(13, {1151, 575, 2300, 1150}) + part(11, {0, 0, 1150, 1150}) +
                   part(12, {1150, 1, 2300, 575}) + part(14, {1150, 575, 2300, 575}, 20))}};
    open(deck.streams());
    const std::vector<CTableCell*> cells = frameOf(1, 10).getTable()->getCells();
    ASSERT_EQ(cells.size(), 3u);
    EXPECT_EQ(cells[0]->getBottom(), cells[2]->getBottom());
    EXPECT_EQ(cells[1]->getLeft(), cells[2]->getLeft());
    EXPECT_EQ(cells[1]->m_Borders.bottom.color, 0xFFu);
    EXPECT_EQ(cells[2]->m_Borders.top, cells[1]->m_Borders.bottom);
    // No line shape runs along the right side of 11, so there is no border.
    EXPECT_EQ(cells[0]->m_Borders.right.dashStyle, 0);
    EXPECT_EQ(document().m_Pages.getPage(1)->m_Slide.sourceShapes.size(), 4u);
}

TEST_F(Presentation, NotesAreReadAndReplacedAndThumbnailsComeForTheNearSlides) {
    Deck deck = NumberedDeck(16);
    deck.slides[1].notes = u"say\rthis";
    open(deck.streams());
    // A paragraph ends with \r in the file and with \r\n for the app.
    EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"say\r\nthis");
    for (const int32_t slide : {1, 2}) {
        send(EventCode::setSlideNote, SlideNoteEvent{slide, u"a\r\nb"});
        EXPECT_EQ(VxGetSlideNoteString_Editor(slide), u"a\r\nb");
    }
    EXPECT_TRUE(document().m_bModified);
    // Slide 1 was edited before slide 2, so the undos go from 2 to 1 and the single redo brings
    // back the note of slide 1.
    send(EventCode::undo);
    send(EventCode::undo);
    EXPECT_EQ(VxGetSlideNoteString_Editor(1), u"");
    EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"say\r\nthis");
    send(EventCode::redo);
    EXPECT_EQ(VxGetSlideNoteString_Editor(1), u"a\r\nb");

    goTo(9);
    send(EventCode::slideThumbnails, SlideThumbnailEvent{.width = 80, .height = 80});
    // Around slide 9 the five slides to either side have pictures, which makes 4 to 14. Slides 1
    // to 3, 15 and 16 come without pixels.
    EXPECT_EQ(thumbnails, "---4 5 6 7 8 9 10 11 12 13 14 --");
}

TEST_F(Presentation, ADraggedShapeIsSeeThroughUntilItIsLetGo) {
    // Half of each colour: 15 of 31 in the upper five bits for red and in the lowest five for
    // blue.
    constexpr uint16_t kRedOverBlue = 0x780F;
    // The red shape covers 1440 to 5760 twips across, and the blue one begins at about 7213. Moved
    // by 6000, red covers 7440 to 11760, so it lies over the second point but not over the third.
    const VxPoint before(3000, 3000), after(9000, 3000), beside(13000, 3000);
    Deck deck;
    deck.slides = {{Box(10, {2880, 0, 5760, 4320}, 0xFF0000) + Box(11, {575, 575, 2300, 2300}, 0x0000FF)}};
    open(deck.streams());
    const auto shown = [&] { return std::array{pixelAt(before), pixelAt(after), pixelAt(beside)}; };
    // Selects the shape; the touch that follows then drags it.
    tap(before);
    touch(TouchEvent::Kind::down, before);
    // Goes too far first: at 12000 the shape covers the third point as well, and coming back has
    // to restore the blue there.
    for (const int32_t x : {4000, 12000, after.x}) touch(TouchEvent::Kind::move, {x, after.y});
    EXPECT_EQ(shown(), (std::array{kWhite, kRedOverBlue, kBlue}));
    touch(TouchEvent::Kind::up, after);
    EXPECT_EQ(shown(), (std::array{kWhite, kRed, kBlue}));
}

TEST_F(Presentation, AShowBuildsEachSlideLeavesOutHiddenOnesAndBringsTheViewBack) {
    // The effect is the upper byte of its number. The flag 4 hides a slide, so the show consists
    // of slides 1 and 3.
    const auto show = [](int effect, int flags) {
        return Atom(RT_SlideShowSlideInfoAtom, U32({0, 0}) + U16({effect << 8, flags, 0, 0}));
    };
    const VxRect left(0, 0, 2880, 4320), right(2880, 0, 5760, 4320);
    Deck deck;
    // The right box comes in the first step and the left one in the second, against their order on
    // the slide.
    deck.slides = {{Box(10, left, 0x0000FF, Animation(2)) + Box(11, right, 0xFF0000, Animation(1))},
                   {.shapes = Box(10, left, 0x00FF00), .records = show(0, 4)},
                   {.shapes = Box(10, left, 0xFF0000), .records = show(10, 1)},
                   {.shapes = Box(10, left, 0x00FF00), .records = show(0, 4)}};
    open(deck.streams());
    const int32_t zoom = context().zoom;
    const auto halves = [&] { return std::pair(pixelAt({3000, 5000}), pixelAt({11000, 5000})); };
    // Sets the count back first, so that frames tells how many were drawn for this flick alone.
    const auto flick = [&](int32_t speed) {
        return frames = 0, send(EventCode::flick, FlickEvent{speed, 0}), halves();
    };

    send(EventCode::slideShow, SlideThumbnailEvent{.slide = 1});
    // A slide of 4 to 3 leaves bars at the sides of a screen of 800 by 480.
    EXPECT_EQ(screen[0], kBlack);
    EXPECT_EQ(halves(), std::pair(kWhite, kWhite));
    EXPECT_EQ(flick(500), std::pair(kWhite, kBlue));
    EXPECT_EQ(flick(500), std::pair(kRed, kBlue));
    // Both steps of slide 1 are done, so this flick goes on to slide 3, past the hidden one.
    EXPECT_EQ(flick(500), std::pair(kBlue, kWhite));
    // A change without animation would need fewer frames.
    EXPECT_GT(frames, 5);
    EXPECT_EQ(context().currentPage, 3);
    // Returns to slide 1 before its first step, unlike the flick backward below, which shows it
    // with both steps done.
    send(EventCode::previousPage);
    EXPECT_EQ(halves(), std::pair(kWhite, kWhite));
    // Leaves slide 1 at once, without its two steps.
    frames = 0, send(EventCode::nextPage);
    EXPECT_EQ(halves(), std::pair(kBlue, kWhite));
    EXPECT_GT(frames, 5);
    send(EventCode::firstPage);
    EXPECT_EQ(halves(), std::pair(kWhite, kWhite));
    // Slide 4 is hidden, so 3 is the last, and the next flick forward stays there.
    send(EventCode::lastPage);
    EXPECT_EQ(halves(), std::pair(kBlue, kWhite));
    EXPECT_EQ(flick(500), std::pair(kBlue, kWhite));
    EXPECT_EQ(flick(-500), std::pair(kRed, kBlue));

    tap({3000, 5000});
    EXPECT_TRUE(document().m_ObjectSelection.isEmpty());
    send(EventCode::penMode, NumberEvent{1});
    send(EventCode::penSize, NumberEvent{200});
    // The stroke crosses the point at 3000, so the red there is covered until the pen data is
    // deleted.
    touch(TouchEvent::Kind::down, {2000, 5000}), touch(TouchEvent::Kind::move, {4000, 5000}),
        touch(TouchEvent::Kind::up, {4000, 5000});
    EXPECT_TRUE(VxIsPenDataForSlideShow());
    EXPECT_NE(pixelAt({3000, 5000}), kRed);
    VxDeletePenDataForSlideShow();
    EXPECT_FALSE(VxIsPenDataForSlideShow());

    // Without a slide number the request ends the show. The editor shows both boxes, whatever step
    // the show had reached.
    send(EventCode::slideShow, SlideThumbnailEvent{});
    EXPECT_EQ(context().zoom, zoom);
    EXPECT_EQ(halves(), std::pair(kRed, kBlue));
}

TEST_F(Presentation, AShowOfADeckThatIsOnlyReadChangesNothingAndEndsWhereItIsReadOn) {
    const VxRect whole(0, 0, 5760, 4320);
    Deck deck;
    deck.slides = {{Box(10, whole, 0x0000FF, Animation(1))}, {Box(10, whole, 0xFF0000)}};
    open(deck.streams());
    // Leaves a change that could be undone. The undo sent during the show must not touch it, which
    // the count of three slides proves.
    send(EventCode::insertSlide, SlideEvent{2, 1});
    send(EventCode::viewMode, ViewModeEvent{});
    send(EventCode::firstPage);
    const std::vector<uint16_t> read = screen;
    const auto middle = [&] { return pixelAt({7000, 5000}); };

    send(EventCode::slideShow, SlideThumbnailEvent{.slide = 1});
    EXPECT_EQ(middle(), kWhite);
    send(EventCode::flick, FlickEvent{1, 0});
    EXPECT_EQ(middle(), kRed);
    // These four requests would change the document in the editor; during the show they must do
    // nothing.
    send(EventCode::insertTextBox, InsertTextBoxEvent{});
    send(EventCode::insertText, InsertTextEvent{.text = "no", .committed = 1, .length = 2});
    send(EventCode::deleteSlide, SlideEvent{1});
    send(EventCode::undo);
    EXPECT_EQ(document().m_Pages.getCount(), 3);
    EXPECT_EQ(document().m_Frames.getCount(), 2);
    send(EventCode::flick, FlickEvent{1, 0});
    EXPECT_EQ(middle(), kBlue);

    send(EventCode::slideShow, SlideThumbnailEvent{});
    EXPECT_EQ(context().kind, DocumentKind::pages);
    // The show had gone on to slide 2, so reading continues there and not at slide 1, where it
    // began.
    EXPECT_EQ(context().currentPage, 2);
    send(EventCode::firstPage);
    // The whole screen is compared, so a box still hidden by its build step would be noticed.
    EXPECT_EQ(screen, read);
}

// Step -1 is the state before the first step. There 8 is seen, because its first effect lets it
// vanish, and 7 is not, because it has yet to appear. Step 0 brings 7, step 1 takes 8 away and
// step 2 takes 7.
TEST(SlideShow, AnObjectThatComesAndGoesIsSeenOnlyBetween) {
    CPage slide;
    slide.m_BuildSteps = {
        {7, BuildStep::Effect::appear}, {8, BuildStep::Effect::vanish}, {7, BuildStep::Effect::vanish}};
    std::string seen;
    for (int32_t step = -1; step < 3; ++step) {
        for (const int32_t object : {7, 8})
            seen += slide.isShownAtBuildStep(step, object) ? char('0' + object) : '-';
        seen += ' ';
    }
    EXPECT_EQ(seen, "-8 78 7- -- ");
}

// An effect with a list of paragraphs holds back only those: at first the box stands with 0 and 3,
// then 1 and 2 join them. The effect without a list is for the whole box and takes its paragraphs
// along.
TEST(SlideShow, OnlyTheParagraphsThatComeLaterAreHidden) {
    CPage slide;
    slide.m_BuildSteps = {{7, BuildStep::Effect::appear, {1, 2}}, {7, BuildStep::Effect::vanish}};
    std::string seen;
    for (int32_t step = -1; step < 2; ++step) {
        seen += slide.isShownAtBuildStep(step, 7) ? "box" : "-";
        for (const int32_t paragraph : {0, 1, 2, 3})
            if (slide.isShownAtBuildStep(step, 7, paragraph)) seen += char('0' + paragraph);
        seen += ' ';
    }
    EXPECT_EQ(seen, "box03 box0123 - ");
}

TEST(SlideShow, TransitionsChooseTheirEffects) {
    using enum SlideTransition::Kind;
    using Way = SlideTransition::Direction;
    // Strips come without a direction here and still have an effect; a default transition gives 0.
    const std::pair<SlideTransition, uint32_t> cases[] = {
        {{.kind = split, .direction = Way::in, .orientation = Way::vertical}, 28},
        {{.kind = cover, .direction = Way::rightUp}, 49},
        {{.kind = wipe, .direction = Way::leftUp}, 7},
        {{.kind = strips}, 31},
        {{.kind = wheel, .spokes = 5}, 24},
        {{}, 0}};
    for (const auto& [transition, effect] : cases) EXPECT_EQ(TransitionEffectOf(transition), effect);
}

TEST_F(Presentation, ShownWithoutTheEditorASlideLooksTheSameAndKeepsItsEdits) {
    Deck deck = NumberedDeck(2);
    // A square of one inch on the master, so red pixels on either slide prove that the master is
    // drawn with it.
    deck.master.shapes = Box(5, {0, 0, 575, 575}, 0x0000FF);
    deck.slides[1].notes = u"say";
    open(deck.streams());
    send(EventCode::viewMode, ViewModeEvent{});
    EXPECT_EQ(VxGetSlideNoteString_Editor(2), u"say");
    ASSERT_TRUE(context().page);
    EXPECT_FALSE(context().page->m_Items.empty());
    EXPECT_GT(std::ranges::count(screen, kRed), 2000);

    send(EventCode::editMode, ViewModeEvent{});
    // The deletion is made in the editor and has to hold in the view mode, where one page is left.
    send(EventCode::deleteSlide, SlideEvent{2});
    send(EventCode::viewMode, ViewModeEvent{});
    EXPECT_EQ(context().pages.count(), 1);
    EXPECT_GT(std::ranges::count(screen, kRed), 2000);
}

TEST_F(Presentation, ABulletMayBeAPictureAndTurnsWithItsText) {
    // Wraps records in a named tag. The deck carries the picture in such a tag, and the shape the
    // format of its bullet.
    const auto newerRecords = [](const Bytes& records) {
        return Container(RT_ProgTags, Container(RT_ProgBinaryTag, Atom(RT_CString, Wide(kPP9Tag)) +
                                                                      Atom(RT_BinaryTagDataBlob, records)));
    };
    // A bitmap header of 40 bytes, then one pixel of 24 bits padded to 4 bytes. Bitmaps store blue
    // first, so 0xFF0000 is red here, unlike in the fill colour of a shape.
    const Bytes redPixel = U32({40, 1, 1, 1 | 24 << 16, 0, 4, 0, 0, 0, 0, 0xFF0000});
    const Bytes entity = U16({0}) + Atom(0xF01F, Bytes(17, 0) + redPixel, kDibBlip);
    Deck deck = NumberedDeck(1);
    deck.records =
        Container(RT_List, newerRecords(Container(RT_BlipCollection9, Atom(RT_BlipEntity9Atom, entity))));
    for (const uint32_t degrees : {0u, 180u}) {
        // Angles in the file are fixed-point numbers with 16 bits after the point.
        Properties look{{Property::rotation, degrees << 16}};
        look.insert(look.end(), kBare.begin(), kBare.end());
        deck.slides[0].shapes =
            Shape{.id = 10,
                  .box = {1000, 1000, 4000, 1500},
                  .properties = look,
                  .text = Text(kBodyText, u"H"),
                  .clientData =
                      newerRecords(Atom(RT_StyleTextProp9Atom, U32({0x800000}) + U16({0}) + U32({0, 0})))};
        open(deck.streams());
        for (const EventCode mode : {EventCode::editMode, EventCode::viewMode}) {
            send(mode, ViewModeEvent{});
            // The first red pixel in reading order belongs to the bullet, and its index modulo 800
            // is its column. The box reaches from 1000 to 4000 of the 5760 units across. The
            // bullet stands at its left end, left of the middle of the screen; turned by 180
            // degrees it stands at the right end, beyond the middle.
            const auto first = std::ranges::find(screen, kRed);
            ASSERT_NE(first, screen.end());
            EXPECT_EQ((first - screen.begin()) % 800 > 400, degrees == 180);
        }
    }
}

TEST_F(Presentation, AFewWordsStayOnTheirSlideWhenTheyAreTurnedAloneOrInAGroup) {
    for (const bool isGrouped : {false, true}) {
        send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 2});
        send(EventCode::insertSlide, SlideEvent{.layout = 1});
        CWpDocument& deck = document();
        // The request for a text box takes pixels, not twips.
        const VxPoint corner = onScreen({3500, 2000});
        send(EventCode::insertTextBox, InsertTextBoxEvent{corner.x, corner.y});
        send(EventCode::insertText, InsertTextEvent{.text = "label", .committed = 1, .length = 5});
        // Taken while the text box is still the newest frame; the rectangle below would come after
        // it.
        CFrame& label = *deck.m_Frames.getLast();
        send(EventCode::releaseObject);
        if (isGrouped) {
            deck.m_ObjectSelection.clear();
            deck.m_ObjectSelection.append(insertObject(deck, {ObjectKind::rectangle}));
        }
        deck.m_ObjectSelection.append(&label);
        // Sent in both passes. In the first the label is the only object selected, so the rotation
        // goes to it alone.
        send(EventCode::groupObjects, NumberEvent{1});
        send(EventCode::rotateObject, NumberEvent{45});
        EXPECT_EQ(label.getRotation(), 45);
        // A wide box turned by 45 degrees would reach beyond the slide, so the width has to stay
        // near that of the word and the centre below the upper edge.
        EXPECT_LT(label.getWidth(), 3000);
        EXPECT_GT(label.m_rcFrame.center().y, 0);
    }
}

TEST_F(Presentation, ANewOneHasPlaceholdersToTypeInto) {
    send(EventCode::newDocument, NewDocumentEvent{.path = folder / "new.pptx", .slideOption = 2});
    typeAt({7000, 4400}, "Talk");
    send(EventCode::insertSlide, SlideEvent{.layout = 5});
    typeAt({7000, 1300}, "Both");
    // Both words are found as titles, so the touches went into the title placeholders of their
    // slides.
    EXPECT_EQ(titles(), "Talk Both* ");
    EXPECT_EQ(document().m_Frames.getCount(), 5);
    EXPECT_EQ(document().m_Frames.getLast()->m_rcFrame, VxRect(7333, 2526, 13704, 9666));

    send(EventCode::pageSetup, PageSetupEvent{.mask = PageSetupEvent::kOrientation, .orientation = 0});
    send(EventCode::insertSlide, SlideEvent{.layout = 4});
    const CPage& upright = *document().m_Pages.getPage(3);
    // The new orientation holds for the slides that exist as well as for the new one, and the
    // placeholders of the new one have to fit the narrower page.
    EXPECT_EQ(upright.m_Size, document().m_Pages.getPage(1)->m_Size);
    EXPECT_LT(document().m_Frames.getLast()->m_rcFrame.right, upright.m_Size.width);
}

}  // namespace
}  // namespace kx::ppt

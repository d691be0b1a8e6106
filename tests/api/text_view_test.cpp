// A text file in the word processor's view, driven as the app does it.
#include <algorithm>
#include <set>

#include "engine/api/exports/editor_queries.h"
#include "engine/api/exports/view_queries.h"
#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/events_text.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/common/stream/file.h"
#include "engine/image/codec/image_load.h"
#include "engine/viewer/find/find_pages.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/output/print_pages.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/queries/page_geometry.h"
#include "engine/viewer/reflow/top_text.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/viewer/view/hit_test.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/zoom.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/object/arrange.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/page/page_format.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/api/engine_fixture.h"
#include "tests/docx/docx_document.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"
#include "tests/xwp/report_document.h"

namespace kx {
namespace {

// Drives the engine with the events the app sends and judges it by what it reports back. A test
// writes or builds a file, opens it through one of the open helpers and sends events with ask,
// which lets the engine work until it is idle. Meanwhile the listener copies pictures, page
// numbers, selections and spoken texts into the fields below, so that a check reads the state
// after the latest event. Many tests compare the picture that scrolling or editing has produced
// with one that paintedAfresh makes from nothing, which shows whether a partial repaint has missed
// something.
class TextFileView : public EngineTest {
protected:
    using Pixels = std::vector<uint16_t>;

    TextFileView() {
        SetDocumentDriver(nullptr);
        // Set before the helpers start the engine, so that the results of opening a file are
        // recorded too. A test that puts its own listener here stops the fields from being filled,
        // unless it calls this one as well.
        listener = [this](const ResultRecord& result) {
            if (result.code == ResultCode::pageMoved) toldPage = result.data.as<PageMoveResult>().page;
            if (result.code == ResultCode::selection) selection = result.data.as<SelectionReport>();
            if (result.code == ResultCode::speechText) spoken.push_back(result.data.as<TextResult>().text);
            // Pictures of the screen and thumbnails go into the same two fields. After a thumbnail
            // has been asked for, size and the counts of pixels are those of the thumbnail until
            // the screen is drawn again.
            if (result.code != ResultCode::drawn && result.code != ResultCode::notePageThumbnail) return;
            const auto& picture = result.data.as<PictureResult>();
            // A result without pixels leaves the picture and the size of before in place.
            if (!picture.pixels) return;
            size = {picture.width, picture.height};
            // Copied, because tests keep a picture and compare it with later ones. The pixels are
            // taken as one run of width times height values, without gaps between the rows.
            shown.assign(picture.pixels, picture.pixels + size.x * size.y);
        };
    }

    // Also starts the engine, so a test that begins with this or with a helper built on it need
    // not call start itself.
    void openText(const std::string& text) {
        WriteTestFile(folder / "a.txt", text);
        start();
        open((folder / "a.txt").c_str());
        tickUntilIdle();
    }
    // Writes numbered paragraphs, from 0 to 299 by default. The number makes each of them
    // recognisable: a search for "Paragraph 250 goes on" has one hit, and the first 13 characters,
    // as in "Paragraph 250", tell which paragraph is at the top of the view.
    void openLongText(int paragraphs = 300) {
        std::string text;
        for (int i = 0; i < paragraphs; ++i)
            text += "Paragraph " + std::to_string(i) +
                    " goes on for long enough to need a second line, jolly well.\n";
        openText(text);
    }
    void openDocx(const DocxParts& parts) {
        {
            const auto package = BuildDocx(parts);  // whose memory is gone when the engine starts
            package->seek(0);
            // The file object has no name and so ends with this statement, before the engine is
            // started and opens the same path.
            CFile(folder / "a.docx", FileMode::create).copyFrom(*package, package->getSize());
        }
        start();
        open((folder / "a.docx").c_str());
        tickUntilIdle();
    }
    // The same text on pages.
    void openLongDocx() {
        // Starts the engine and leaves a.txt open. That document is then saved in the other
        // format, and the copy is opened from the disk, so what the tests see has gone through
        // saving and loading.
        openLongText();
        SaveAsDispatch(text(), folder / "a.docx");
        open((folder / "a.docx").c_str());
        tickUntilIdle();
    }
    // Returns its number of pages.
    int32_t openReport() {
        // Counted on the report as it was built, before it is saved. A test can hold this number
        // against what the engine makes of the file.
        int32_t pages = 0;
        {
            // The report lives in this block only, and is gone before the engine starts and opens
            // its file.
            Report report;
            report.m_nTypeCode = DocumentType::docx;
            report.m_CmdEngine = MakePart<CCmdEngine>(report);
            pages = report.m_Pages.getCount();
            SaveAsDispatch(report, folder / "report.docx");
        }
        start();
        open((folder / "report.docx").c_str());
        tickUntilIdle();
        return pages;
    }
    // Waits until the engine is idle, so that the next line sees the finished result. Where a test
    // needs the state in between, as in the middle of a pinch or while printing goes on, it calls
    // send instead. Events that need no data can leave the record out.
    void ask(EventCode code, AnyRecord record = {}) {
        send(code, std::move(record));
        tickUntilIdle();
    }

    // GetEngineContext can give null while a file is being opened, which one test below waits out.
    // This and text() follow the pointer unchecked, so they are for use once a document is there.
    EngineContext& context() { return *GetEngineContext(); }
    CWpDocument& text() { return *GetTextDocument(context()); }
    // Pixels have five bits of red on top, then six of green and five of blue. A value below
    // 0x8000 has less than half of the full red, so black and blue count as ink, while white and
    // pure red (0xF800) do not.
    int64_t countInk() const {
        return std::ranges::count_if(shown, [](uint16_t pixel) { return pixel < 0x8000; });
    }
    // Only the text is as dark, not the edge of a page.
    int64_t countDark() const {
        // Half the limit of countInk: red must be below 8 of 31.
        return std::ranges::count_if(shown, [](uint16_t pixel) { return pixel < 0x4000; });
    }
    // Only what has changed is painted.
    Pixels repainted() {
        // Calls the painting directly instead of through an event, and takes the result from the
        // page buffer, not from shown. What has been painted before is kept, so a place that the
        // engine wrongly thinks unchanged stays visibly old.
        RepaintXwpView(context(), SlideImages::kept);
        const PixelBlock& pixels = *context().buffers.page.pixels();
        // Copies from the first row to the end of the last in one go, which needs rows that follow
        // each other in memory without a gap.
        return Pixels(pixels.row16(0), pixels.row16(pixels.height - 1) + pixels.width);
    }
    Pixels paintedAfresh() {
        // Without the record of what is painted, nothing can be reused and the whole view is
        // drawn. The new picture replaces shown, so a caller that wants to compare has to copy the
        // old one first.
        GetDocumentHost(context())->view.painted.reset();
        ask(EventCode::invalidateView);
        return shown;
    }
    bool isShownAsPaintedAfresh() {
        // The copy has to come first, since the next call overwrites shown.
        const Pixels before = shown;
        return before == paintedAfresh();
    }
    std::u16string firstWordsInView() {
        // Goes back to the beginning of the paragraph, because its number stands there. Another
        // zoom may break the paragraph elsewhere and put another of its lines at the top, yet the
        // words returned stay the same. Page 1 of m_AltPages is the one long page, so this is not
        // for a document shown on paper pages.
        CLine* line = firstLineInView(text(), *text().m_AltPages.getPage(1))->getParaFirstLine();
        std::u16string words;
        // A paragraph may have fewer than 13 characters, as the table cells with a row number
        // have.
        line->getText(0, 0, std::min(line->getCharCount(), 13), words);
        return words;
    }

    TestFolder folder;
    VxPoint size;
    Pixels shown;
    std::vector<std::string> spoken;
    // The page of the latest pageMoved result. It keeps its value when an event moves to no other
    // page; a test that wants to know whether news has come sets it to 0 before.
    int32_t toldPage = 0;
    SelectionReport selection;
};

TEST_F(TextFileView, MovedPagesAreShownWhereTheMoveEnds) {
    openLongDocx();
    // Looks the page up at each call, so it tells what stands on that page now, after a move as
    // well as before.
    const auto startOf = [&](int32_t page) {
        const CLine& line = *text().m_Pages.getPage(page)->getFirstLine();
        std::u16string start;
        line.getText(0, 0, line.getCharCount(), start);
        return start;
    };
    const std::u16string first = startOf(1), third = startOf(3);
    // Pages 1 and 2 go behind page 3, which turns the order 1, 2, 3 into 3, 1, 2. The old third
    // page is now first, the old first is second, and the current page is 3, where the moved ones
    // end.
    ask(EventCode::moveNotePages, NotePagesEvent{.target = 3, .first = 1, .last = 2});
    EXPECT_EQ(startOf(1), third);
    EXPECT_EQ(startOf(2), first);
    EXPECT_EQ(context().currentPage, 3);
    // Target 0 means in front of the first page. Moving 2 and 3 there restores the old order, and
    // the moved pages now begin at 1.
    ask(EventCode::moveNotePages, NotePagesEvent{.target = 0, .first = 2, .last = 3});
    EXPECT_EQ(startOf(1), first);
    EXPECT_EQ(context().currentPage, 1);
}

TEST_F(TextFileView, ArrowsNoLongerExtendTheSelectionAfterUndoOrASearch) {
    openText("some text");
    editTextAt(text(), {getFirstLine(text()), 0});
    // From here on an arrow extends the selection instead of moving the caret. The arrow to the
    // right thus selects the first letter, and centring leaves that selection as it is.
    ask(EventCode::extendSelection, NumberEvent{});
    ask(EventCode::caretRight, KeyEvent{});
    ask(EventCode::alignCentre);
    EXPECT_TRUE(text().m_Caret->hasSelection());
    // Undo must end the extending. If it did not, the next arrow would select again and the check
    // below would find a selection.
    ask(EventCode::undo);
    ask(EventCode::caretRight, KeyEvent{});
    EXPECT_FALSE(text().m_Caret->hasSelection());

    ask(EventCode::extendSelection, NumberEvent{});
    ask(EventCode::search, SearchEvent{.text = "text"});
    // What a search finds is itself selected, so there is a selection here although no arrow was
    // pressed. The arrow that follows has to drop it, not make it longer.
    EXPECT_TRUE(text().m_Caret->hasSelection());
    ask(EventCode::caretRight, KeyEvent{});
    EXPECT_FALSE(text().m_Caret->hasSelection());
}

TEST_F(TextFileView, MemosAreShownWhenTheUserWantsThem) {
    // The end that three tags share: the start of the range, its end and the reference. The id 0
    // in it ties them to the comment with the same id in the comments part.
    const std::string mark = " w:id='0'/>";
    openDocx({{"document", P("<w:commentRangeStart" + mark + R("text") + "<w:commentRangeEnd" + mark +
                             "<w:r><w:commentReference" + mark + "</w:r>")},
              {"comments", "<w:comment w:id='0'>" + P("remark") + "</w:comment>"}});
    // Off, on and off again. The last round shows that a memo which has been drawn also goes away.
    for (const uint16_t shows : {0, 1, 0}) {
        ask(EventCode::memo, MemoEvent{.index = shows});
        constexpr uint16_t kYellow = 0xFF50;
        EXPECT_EQ(std::ranges::count(paintedAfresh(), kYellow) > 0, shows != 0);
    }
}

TEST_F(TextFileView, AnIndentChangesTheWholeBoxOfItsNeighbours) {
    openLongText();
    ask(EventCode::webLayout, ViewModeEvent{});
    CParaAttr shaded, bordered;
    shaded.shadeColor = 0xC08040;
    bordered.borderSides = kBorderTop | kBorderBottom | kBorderLeft | kBorderRight;
    // With the same look in all paragraphs, neighbours are joined in one box. Indenting the first
    // one changes the edge of that box, so more than the edited paragraph has to be painted anew.
    // One round has shading without borders, the other borders without shading.
    for (const CParaAttr& look : {shaded, bordered}) {
        for (CLine* line = getFirstLine(text()); line; line = line->getNextLine())
            line->m_nParaAttr = text().m_ParaAttrPool.findOrAdd(look);
        // The lines were given their format directly, past the editing functions, so nothing has
        // been laid out or marked for painting yet. Both are done by hand before the change that
        // is tested.
        layoutDocument(text());
        paintedAfresh();
        editTextAt(text(), {getFirstLine(text()), 0});
        repainted();
        CParaAttr wider = look;
        wider.leftIndent = -600;
        // The mask restricts the change to the left indent. Shading and borders stay as they were
        // set above.
        ASSERT_TRUE(applyParagraphChange(text(), {wider, kMaskLeftIndent}));
        const Pixels changed = repainted();
        // The first picture came from a partial repaint. With the record dropped, the second is
        // painted whole, and any difference is a place that the partial one has left out.
        GetDocumentHost(context())->view.painted.reset();
        EXPECT_TRUE(changed == repainted()) << look.borderSides;
    }
}

TEST_F(TextFileView, ALongTableIsSeenFarBelowItsTextBox) {
    openLongText();
    ask(EventCode::webLayout, ViewModeEvent{});
    editTextAt(text(), {getFirstLine(text()), 0});
    CFrame& box = AddTextBox(text(), u"");
    editTextAt(text(), {box.getFirstLine(), 0});
    AddTable(text(), 30, 2);
    // The box may no longer grow with its content and is cut to a height of 300, while its table
    // has 30 rows. The table therefore reaches far out of the frame that holds it.
    box.m_Fit.rule = Autofit::none;
    box.m_rcFrame.bottom = box.m_rcFrame.top + 300;
    reflowFrameText(text(), box);
    repainted();
    // Finds a line at 8000 or lower, well below the box. The loop has no test for the end of the
    // text, so it relies on the paragraphs reaching that far.
    CLine* line = getFirstLine(text());
    while (line->getTop() < 8000) line = line->getNextLine();
    editTextAt(text(), {line, 0});
    repainted();
    // The letter makes the strip around its line be painted anew. The part of the table that runs
    // through this strip must be drawn again too, although its box is nowhere near.
    ASSERT_TRUE(insertText(text(), u"x"));
    const Pixels changed = repainted();
    GetDocumentHost(context())->view.painted.reset();
    EXPECT_TRUE(changed == repainted());
}

TEST_F(TextFileView, ScrollingShowsWhatAFreshPaintingDoes) {
    openLongText();
    // Makes sure that there is text in view. Two blank pictures would be equal as well and prove
    // nothing.
    EXPECT_GT(countInk(), 2000);
    for (EventCode layout : {EventCode::webLayout, EventCode::printLayout}) {
        ask(layout, ViewModeEvent{});
        ask(EventCode::setZoom, ZoomEvent{.zoom = 137});
        // Steps down, up and across, from a single pixel to 1200. Together they lead 2322 pixels
        // down, and none may stop at an end of the text, since the picture has to change with
        // each.
        for (VxPoint step : {VxPoint(0, 1), {33, 417}, {-7, -90}, {0, 799}, {150, 1200}, {0, -5}}) {
            const Pixels before = shown;
            ask(EventCode::scrollBy, ScrollEvent{.dx = step.x, .dy = step.y});
            // Kept before paintedAfresh replaces shown. Otherwise the picture would be compared
            // with itself.
            const Pixels scrolled = shown;
            EXPECT_TRUE(scrolled != before) << step.y;
            EXPECT_TRUE(scrolled == paintedAfresh()) << step.y;
        }
    }
}

TEST_F(TextFileView, WhatIsRoughWhileFingersZoomIsSharpWhenTheyRest) {
    start();
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "a.docx", .screenWidth = 480, .screenHeight = 800});
    ask(EventCode::insertImage, ImageEvent{.path = KX_TEST_DATA "/image/progressive.jpg"});
    ask(EventCode::setZoom, ZoomEvent{.zoom = 100});
    // Sent without waiting for the engine to rest, so the picture kept next is the one of a pinch
    // that still goes on.
    for (const uint16_t zoom : {130, 231, 160, 60})
        send(EventCode::setZoom, ZoomEvent{.zoom = zoom, .phase = GesturePhase::step});
    const Pixels moving = shown;
    // The end of the gesture names no zoom, so the last step, 60, is what is shown when the
    // fingers rest. The picture must then differ from the rough one and equal a fresh painting.
    ask(EventCode::setZoom, ZoomEvent{.phase = GesturePhase::end});
    const Pixels rested = shown;
    EXPECT_TRUE(moving != rested);
    EXPECT_TRUE(rested == paintedAfresh());
}

TEST_F(TextFileView, LinesAreAsWideAsTheScreenHoweverAPinchEnds) {
    openLongText();
    ask(EventCode::webLayout, ViewModeEvent{});
    const auto width = [&] { return getFirstLine(text())->getFrame()->m_rcFrame.width(); };
    ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
    // At 200 percent less text fits across the screen than at 100, so this is the smaller of the
    // two widths. The lambda checks that the width at 100 is greater before it tries each ending.
    const int32_t fitting = width();
    const auto expectFittingAfter = [&](EventCode event, auto record) {
        ask(EventCode::setZoom, ZoomEvent{.zoom = 100});
        EXPECT_GT(width(), fitting);
        // A step alone leaves the pinch open. The event passed in, which may end the zoom, end a
        // scroll or be a flick, has to bring the lines to the width that belongs to 200 percent.
        send(EventCode::setZoom, ZoomEvent{.zoom = 200, .phase = GesturePhase::step});
        ask(event, record);
        EXPECT_EQ(width(), fitting);
    };
    expectFittingAfter(EventCode::setZoom, ZoomEvent{.phase = GesturePhase::end});
    expectFittingAfter(EventCode::scrollBy, ScrollEvent{.phase = GesturePhase::end});
    expectFittingAfter(EventCode::flick, FlickEvent{0, 300});
}

// The current one has a border of its own, and those that come into view are only read then.
TEST_F(TextFileView, ScrolledSlidesLookAsWhenPaintedAfresh) {
    // Slanted edges may be rounded another way.
    const auto isAlike = [](uint16_t a, uint16_t b) {
        // Compares one channel of two pixels and lets them differ by one step. For 0xFFFF and
        // 0xFFDF green is 63 and 62 while the other channels agree, so the two count as alike.
        const auto isNear = [&](int shift, int mask) {
            return std::abs((a >> shift & mask) - (b >> shift & mask)) <= 1;
        };
        return isNear(0, 31) && isNear(5, 63) && isNear(11, 31);
    };
    start();
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "a.pptx", .screenWidth = 480, .screenHeight = 800});
    // Each slide gets a shape with another code, from 5 to 15, before the next slide is added. The
    // slides differ in their pictures, so one drawn in place of another would be noticed.
    for (int i = 0; i < 11; ++i) {
        ask(EventCode::insertShape, InsertShapeEvent{5 + i});
        ask(EventCode::insertSlide, SlideEvent{});
    }
    // Saved under a second name and opened again, since slides that were just made are in memory
    // already. From the file they are read when they come into view.
    SaveAsDispatch(text(), folder / "b.pptx");
    open((folder / "b.pptx").c_str());
    tickUntilIdle();
    for (const uint16_t zoom : {90, 260}) {
        ask(EventCode::setZoom, ZoomEvent{.zoom = zoom});
        std::set<int32_t> current;
        for (int i = 0; i < 24; ++i) {
            const Pixels before = shown;
            // Sixteen steps down by as many pixels as the zoom has percent, which makes 1440 at 90
            // and 4160 at 260, then eight steps up by 61. Across it goes from -2 to 2 in turn.
            ask(EventCode::scrollBy, ScrollEvent{.dx = i % 5 - 2, .dy = i < 16 ? zoom : -61});
            const Pixels scrolled = shown;
            EXPECT_TRUE(scrolled != before) << zoom << "%, step " << i;
            EXPECT_TRUE(std::ranges::equal(scrolled, paintedAfresh(), isAlike)) << zoom << "%, step " << i;
            current.insert(context().currentPage);
        }
        // The border must have moved along: at least three slides have been the current one on the
        // way.
        EXPECT_GT(current.size(), 2u);
    }
}

TEST_F(TextFileView, AFrameThatIsPlacedOnItsPageStaysWithItsTextInTheWebLayout) {
    openLongText();
    ask(EventCode::printLayout, ViewModeEvent{});
    // Pages are laid out as they are needed, and the next line uses page 3.
    loadMorePages(text(), 4);
    editTextAt(text(), {text().m_Pages.getPage(3)->getFirstLine()->getNextLine()->getNextLine(), 0});
    CFrame& box = AddTextBox(text(), u"box");
    // The box floats and its height counts from the top of the page, not from the text. Where the
    // web layout has no such page, the box has to follow the paragraph that it is anchored in.
    box.m_nInlineMode = CFrame::kFloating;
    box.m_nVertRelative = VertRelative::page;
    box.m_nPosY = 5000;
    // The second box is anchored in the paragraph of the first. Both would land in the same place
    // if the web layout forgot how far apart they stand on the page.
    editTextAt(text(), {box.m_pAnchorLine->getParaFirstLine(), 0});
    CFrame& lower = AddTextBox(text(), u"lower");
    lower.m_nInlineMode = CFrame::kFloating;
    lower.m_nVertRelative = VertRelative::page;
    lower.m_nPosY = 7000;

    ask(EventCode::webLayout, ViewModeEvent{});
    composeLongPage(text(), kLongPageHeight);
    const CLine* const first = box.m_pAnchorLine->getParaFirstLine();
    // From the top of the paragraph's first line to the top of the box. The line's own top counts
    // from its frame, so the top of the frame is taken off too. The box must begin within the
    // height of this line.
    const int32_t below = box.m_rcFrame.top - first->getFrame()->m_rcFrame.top - first->getTop();
    EXPECT_TRUE(below >= 0 && below < first->getHeight(text())) << below;
    // On the page they stood at 5000 and 7000, and this distance is kept.
    EXPECT_EQ(lower.m_rcFrame.top - box.m_rcFrame.top, 2000) << "not over each other";
    ask(EventCode::printLayout, ViewModeEvent{});
    loadMorePages(text(), 4);
    // The detour must not have changed the stored position: back on paper the box is at 5000
    // again.
    EXPECT_EQ(box.m_rcFrame.top, 5000);
}

TEST_F(TextFileView, TheWebLayoutHasRoomForWhatStandsInTheTopMarginOfThePaper) {
    openLongText();
    ask(EventCode::printLayout, ViewModeEvent{});
    editTextAt(text(), {getFirstLine(text()), 0});
    CFrame& box = AddTextBox(text(), u"box");
    box.m_nInlineMode = CFrame::kFloating;
    box.m_nVertRelative = VertRelative::paragraph;
    // On paper the box begins 700 above its paragraph, which is the first of the text, and so
    // stands in the margin. The web layout has to move the text down by at least as much, or the
    // box would lie above the start of the column.
    box.m_nPosY = -700;

    ask(EventCode::webLayout, ViewModeEvent{});
    composeLongPage(text(), kLongPageHeight);
    const CFrame& column = *getFirstLine(text())->getFrame();
    EXPECT_EQ(box.m_rcFrame.top, column.m_rcFrame.top);
    EXPECT_GE(getFirstLine(text())->getTop(), 700);
}

TEST_F(TextFileView, TheCaretAndNewObjectsAreThereInEachLayout) {
    openLongText();
    ask(EventCode::printLayout, ViewModeEvent{});
    loadMorePages(text(), 4);
    text().m_CmdEngine->gotoPage(3);
    // Kept as an id and looked up again after each change of layout, so that no pointer to the
    // frame has to last that long.
    const int32_t object = insertObject(text(), {.kind = ObjectKind::rectangle})->getId();
    // Remembers a place in the text, not on a page. The caret can be compared with it even after
    // the lines have been made anew.
    const TrackedPlace place({text().m_Pages.getPage(3)->getFirstLine(), 5});
    editTextAt(text(), place);
    for (const EventCode layout : {EventCode::webLayout, EventCode::printLayout, EventCode::webLayout}) {
        ask(layout, ViewModeEvent{});
        ASSERT_TRUE(text().m_Caret->isInText());
        EXPECT_TRUE(text().m_Caret->getLocation().isSamePosition(place));
        composeLongPage(text(), kLongPageHeight);
        const CPage* page = text().findFrameById(object)->m_pPage;
        // Paper and the web layout have page lists of their own. An object still on a page of the
        // list that is not active would not be seen.
        EXPECT_EQ(page->m_pOwnerList, &text().getActivePages());
    }
}

TEST_F(TextFileView, TheWebLayoutHasTheFootnotesBelowItsText) {
    openLongText();
    ask(EventCode::printLayout, ViewModeEvent{});
    editTextAt(text(), {text().m_Pages.getPage(1)->getFirstLine(), 1});
    AddNote(text(), kFootnoteRef, u"noted");
    for (const EventCode layout : {EventCode::webLayout, EventCode::printLayout, EventCode::webLayout}) {
        ask(layout, ViewModeEvent{});
        // Footnotes come below the end of the text in the web layout, so the whole text has to be
        // laid out before the place of the note is known.
        finishLoading(text());
        const CLine* note = findNoteLine(text(), NoteKind::footnote, 1);
        ASSERT_TRUE(note && note->isPlaced());
        EXPECT_EQ(note->getPage()->m_pOwnerList, &text().getActivePages());
        // On paper a note stands at the foot of its own page and the end of the text says nothing
        // about it, so the comparison is for the web layout alone.
        if (text().m_bContinuousView) {
            EXPECT_GT(note->getFrame()->m_rcFrame.top, getComposedBottom(text()));
        }
    }
}

TEST_F(TextFileView, PicturesAreDecodedBeforeTheyComeIntoView) {
    std::filesystem::copy_file(TestDataPath("image/color.jpg"), folder / "a.jpg");
    std::string page;
    // Nine pictures of 700 below each other make 6300 in height, so some lie near the view and
    // others far below it.
    for (int i = 0; i < 9; ++i) page += "<p><img src=a.jpg width=300 height=700>";
    WriteTestFile(folder / "a.html", page);
    start();
    open((folder / "a.html").c_str());
    tickUntilIdle();
    // True means that the bitmap for this size on the screen was still to be made. The call asks
    // for the size that the picture has in the view now, as a bitmap of another size would not
    // serve.
    const auto isWaiting = [&](CFrame& frame) {
        const VxPoint size = SizeOf(text().m_CmdEngine->docToScreenRect(frame.m_pPage, frame.m_rcFrame));
        return CPictureFrame::prepareDisplayBitmap(text(), frame.getId(), {size.x, size.y});
    };
    for (CFrame& frame : text().m_Frames) {
        const VxRect place = text().m_CmdEngine->docToScreenRect(frame.m_pPage, frame.m_rcFrame);
        // After the engine has become idle, pictures that begin less than two screen heights from
        // the top must be ready, and those further down must not have been decoded yet.
        EXPECT_EQ(isWaiting(frame), place.top >= 2 * text().m_CmdEngine->m_szView.y) << place.top;
    }
}

// Otherwise they would be scaled with each letter that is written beside them.
TEST_F(TextFileView, PicturesHaveThePixelsOfTheirPlaceWhenFingersRest) {
    {
        // Four times as wide and high as its place on the page, 1200 by 900 for 300 by 225, so it
        // has to be scaled down to be shown. The block frees it before the page is opened.
        EngineBitmap photo;
        ASSERT_TRUE(photo.create(1200, 900) && photo.saveToFile(folder / "a.jpg", kFormatJpeg));
    }
    WriteTestFile(folder / "a.html", "<p><img src=a.jpg width=300 height=225>");
    start();
    open((folder / "a.html").c_str());
    // Larger and back again, so that a bitmap made for 200 percent is not kept for 100.
    for (const uint16_t zoom : {100, 200, 100}) {
        ask(EventCode::setZoom, ZoomEvent{.zoom = zoom});
        tickUntilIdle();
        CPictureFrame& frame = *AsPictureFrame(text().m_Frames.getFirst());
        const VxPoint place = SizeOf(text().m_CmdEngine->docToScreenRect(frame.m_pPage, frame.m_rcFrame));
        // This local name hides the picture of the screen. The bitmap must have exactly the pixels
        // of its place, otherwise it would be scaled again at each painting.
        const EngineBitmap* shown = frame.renderDisplayBitmap({place.x, place.y});
        ASSERT_TRUE(shown);
        EXPECT_EQ(shown->getSize(), PixelSize(place.x, place.y)) << zoom;
    }
}

TEST_F(TextFileView, KeepsItsPlaceWhenZoomAndScreenChangeTheLines) {
    openLongText();
    ask(EventCode::scrollBy, ScrollEvent{.dy = 3000});
    const std::u16string words = firstWordsInView();
    const int32_t height = getComposedBottom(text());
    ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
    // Fewer words fit in a line at 200 percent, so the text gets higher and the same scroll
    // position would show an earlier paragraph. The view must follow the words, not the number.
    EXPECT_GT(getComposedBottom(text()), height);
    EXPECT_EQ(firstWordsInView(), words);
    ask(EventCode::changeScreen, ScreenEvent{.width = 800, .height = 480, .landscape = 1});
    EXPECT_EQ(size, VxPoint(800, 480));
    EXPECT_EQ(firstWordsInView(), words);
    ask(EventCode::scrollToEnd, ScrollEvent{});
    // If the end were reckoned from the height before the turn, the view could lie past the text
    // and be blank.
    EXPECT_GT(countInk(), 1000);

    std::string table = "<table>";
    for (int row = 100; row < 200; ++row)
        table += "<tr><td>" + std::to_string(row) +
                 "<td>goes on for long enough to need more lines on a narrow screen, and fewer on a wide one";
    WriteTestFile(folder / "a.html", table);
    open((folder / "a.html").c_str());
    tickUntilIdle();
    ask(EventCode::scrollBy, ScrollEvent{.dy = 1500});
    const std::u16string row = firstWordsInView();
    // The rows count from 100 to 199. With three digits in each, strings compare in the order of
    // the numbers, so this assures that the view is well inside the table before the screen is
    // turned.
    ASSERT_GT(row, u"110");
    ask(EventCode::changeScreen, ScreenEvent{.width = 480, .height = 800});
    EXPECT_EQ(firstWordsInView(), row);
}

TEST_F(TextFileView, WhoBeginsToWriteStaysWhereHeReads) {
    openLongText();
    ask(EventCode::viewMode, ViewModeEvent{});
    ask(EventCode::scrollBy, ScrollEvent{.dy = 3000});
    // The viewer and the editor lay the same text out in different heights. The place is therefore
    // compared as a share of the whole, 3000 of this height, which the editor must match within
    // one percent.
    const int32_t height = PageHeightAtZoom(context(), context().zoom);
    ask(EventCode::editMode, ViewModeEvent{});
    const double place = double(text().m_CmdEngine->getViewOrg().y) / getComposedBottom(text());
    EXPECT_NEAR(place, 3000. / height, 0.01);
    const CLine* const top = firstLineInView(text(), *text().m_AltPages.getPage(1));
    // No caret has been placed yet. Typing has to put it in the first line that is seen, and not
    // at the beginning of the document.
    ask(EventCode::insertText, InsertTextEvent{.text = "x"});
    EXPECT_EQ(text().m_Caret->getLocation().line, top);
}

TEST_F(TextFileView, OpenedSidewaysItFitsWhenTurnedUpright) {
    for (const EventCode mode : {EventCode::editMode, EventCode::viewMode}) {
        openLongDocx();
        ask(EventCode::changeScreen, ScreenEvent{.width = 800, .height = 480, .landscape = 1});
        // Opened while the screen is already wide, so the first zoom is made for 800 pixels. After
        // the turn to 480 it has to be fitted anew, in the editor as well as in the viewer.
        ask(EventCode::open, OpenEvent{.path = folder / "a.docx", .landscape = 1});
        ask(mode, ViewModeEvent{});
        ask(EventCode::changeScreen, ScreenEvent{.width = 480, .height = 800});
        EXPECT_TRUE(IsZoomFitted(context())) << Number(mode) << ' ' << context().zoom;
    }
}

TEST_F(TextFileView, ALinkLeadsToAPlaceOfTheSameDocument) {
    // The link names the bookmark "end". A hundred paragraphs between the two put the bookmark on
    // a later page, so that following the link is seen by the page number.
    std::string body =
        "<w:p><w:hyperlink w:anchor='end'><w:r><w:t>Go to the end</w:t></w:r></w:hyperlink></w:p>";
    for (int i = 0; i < 100; ++i) body += "<w:p><w:r><w:t>between</w:t></w:r></w:p>";
    openDocx({{"document", body + "<w:p><w:bookmarkStart w:id='1' w:name='end'/><w:r><w:t>The end</w:t></w:r>"
                                  "<w:bookmarkEnd w:id='1'/></w:p>"}});
    ask(EventCode::viewMode, ViewModeEvent{});
    // Searches for the link down a column at x = 80, in steps of 5 pixels, because the height of
    // the first line depends on margins and zoom.
    VxPoint word(80, 0);
    while (!GetLinkAtPoint(context(), word) && word.y < 800) word.y += 5;
    // The same event twice: the first touch marks the link and the second one follows it, so the
    // page is checked after both.
    for ([[maybe_unused]] const char* touch : {"marks it", "follows it"})
        ask(EventCode::hyperlink, HyperlinkEvent{.command = HyperlinkEvent::kFollow, .point = word});
    EXPECT_GT(context().currentPage, 1);
}

TEST_F(TextFileView, WhatTheUserEditsStaysInViewWhenZoomAndScreenChange) {
    openLongDocx();
    const auto placeOf = [&](const CFrame& frame) {
        return text().m_CmdEngine->docToScreenRect(frame.m_pPage, frame.m_rcFrame);
    };
    CLine* line = getFirstLine(text());
    // Goes to the first line that is at most 300 pixels above the bottom of the screen. So low a
    // caret would leave the screen if zooming kept the upper edge in place.
    while (text().m_CmdEngine->pageYToScreen(line->getPage(), line->getTop()) < size.y - 300)
        line = line->getNextLine();
    editTextAt(text(), {line, 3});
    const VxPoint caret = getCaretRect(*text().m_Caret).topLeft();
    ask(EventCode::setZoom, ZoomEvent{.zoom = 300});
    EXPECT_NEAR(getCaretRect(*text().m_Caret).top, caret.y, 20);

    CFrame& box = AddTextBox(text(), u"note");
    // Now an object is edited instead of text. It need not keep its exact place, but some part of
    // it must remain on the screen, even on one that is only 200 pixels high.
    selectFrame(text(), box);
    ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
    EXPECT_TRUE(placeOf(box).intersects({0, 0, size.x, size.y}));
    ask(EventCode::changeScreen, ScreenEvent{.width = size.x, .height = 200, .landscape = 1});
    EXPECT_TRUE(placeOf(box).intersects({0, 0, size.x, size.y}));
}

TEST_F(TextFileView, WhoLooksElsewhereStaysThereWhenTheScreenChanges) {
    openLongDocx();
    ask(EventCode::goToPage, NumberEvent{3});
    ask(EventCode::placeCaret, NotePointEvent{{200, 300}});
    // The caret stays on page 3 while the user looks at page 1. A change of the screen brings the
    // caret into view only for someone who is working there.
    ask(EventCode::goToPage, NumberEvent{1});
    // Copied, since size changes with each picture that the next events produce.
    const VxPoint upright = size;
    // A lower screen, as with a keyboard, then back, turned and back again. In all four the view
    // has to stay on page 1.
    for (const VxPoint screen : {VxPoint(upright.x, 300), upright, VxPoint(upright.y, upright.x), upright}) {
        ask(EventCode::changeScreen,
            ScreenEvent{.width = screen.x, .height = screen.y, .landscape = screen.x > screen.y});
        EXPECT_EQ(text().m_CmdEngine->m_nFirstVisiblePage, 1) << screen.x;
    }
}

TEST_F(TextFileView, WhatIsReadStaysInViewInAnotherLayout) {
    openLongDocx();
    // Unlike firstWordsInView it asks for the pages of the active layout and the first visible one
    // of them, so it works on paper and on the long page alike.
    const auto paragraphAtTop = [this] {
        const CPage* page = text().getActivePages().getPage(text().m_CmdEngine->m_nFirstVisiblePage);
        std::u16string words;
        firstLineInView(text(), *page)->getParaFirstLine()->getText(0, 0, 13, words);
        return words;
    };
    // In the second round the caret is on page 1 while page 3 is read, and the new layout must
    // keep to what is read. The round without a caret has to be first, as the caret stays once it
    // is placed.
    for (const bool hasCaret : {false, true}) {
        ask(EventCode::goToPage, NumberEvent{1});
        if (hasCaret) ask(EventCode::placeCaret, NotePointEvent{{200, 300}});
        ask(EventCode::goToPage, NumberEvent{3});
        ask(EventCode::scrollBy, ScrollEvent{.dy = 200});
        const std::u16string read = paragraphAtTop();
        for (const EventCode layout : {EventCode::webLayout, EventCode::printLayout}) {
            ask(layout, ViewModeEvent{});
            EXPECT_EQ(paragraphAtTop(), read) << hasCaret;
            // Changing the layout neither takes the caret away nor makes one.
            EXPECT_EQ(text().m_Caret->isInText(), hasCaret);
        }
    }
}

TEST_F(TextFileView, UndoShowsWhatItChanges) {
    openLongDocx();
    const auto firstPage = [&] { return text().m_CmdEngine->m_nFirstVisiblePage; };
    // A pen stroke is an object on the page and alignment belongs to a paragraph. Both changes are
    // made on page 1, and undoing either must lead back there.
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"stroke",
         [&] {
             setPenMode(text(), PenMode::draw);
             for (const int32_t x : {200, 300}) drawPenStrokeStep(text(), {x, 300});
             finishPenStroke(text());
             // The pen is put down again, so the steps that follow work on the document as usual.
             setPenMode(text(), PenMode::off);
         }},
        {"alignment", [&] { setAlignment(text(), ParaAlign::center); }},
    };
    for (const auto& [name, edit] : edits) {
        ask(EventCode::goToPage, NumberEvent{1});
        editTextAt(text(), {getFirstLine(text()), 0});
        edit();
        for (const EventCode step : {EventCode::undo, EventCode::redo}) {
            // Moves away before undo and again before redo, so that each has to bring page 1 back
            // by itself. The assertion below makes sure that the view had really left it.
            ask(EventCode::goToPage, NumberEvent{4});
            ASSERT_EQ(firstPage(), 4);
            ask(step);
            EXPECT_EQ(firstPage(), 1) << name;
        }
    }
}

TEST_F(TextFileView, AContactFillsItsBoxesInGroupsToo) {
    constexpr int32_t kName = 12, kContact = 7;
    openLongDocx();
    CFrame* boxes[] = {insertObject(text(), {.kind = ObjectKind::textBox}),
                       insertObject(text(), {.kind = ObjectKind::textBox})};
    // The first box alone is marked as the field for the name of contact 7. The event below must
    // find it by these two numbers although it is inside a group by then.
    boxes[0]->m_nNoteObjType = kName;
    boxes[0]->m_nConnectId = kContact;
    // After grouping, the frame is looked up by its id, and the pointers from before are not used
    // again.
    const int32_t id = boxes[0]->getId();
    finishEdit(text());
    for (CFrame* frame : boxes) addToSelection(text(), *frame);
    ASSERT_TRUE(groupSelection(text()));
    ask(EventCode::fillNoteFields, FillNoteFieldsEvent{.key = kContact, .fields = {{kName, "Anna"}}});
    // The plain text includes the end of the paragraph, hence the line break after the name.
    EXPECT_EQ(text().findFrameById(id)->getPlainText(), u"Anna\r\n");
}

TEST_F(TextFileView, ATextBoxInTheWebLayoutBeginsWhereOneTaps) {
    openLongDocx();
    ask(EventCode::webLayout, ViewModeEvent{});
    const VxPoint tap(200, 300);
    ask(EventCode::insertTextBox, InsertTextBoxEvent{.x = tap.x, .y = tap.y});
    const CFrame& box = *text().m_Frames.getLast();
    const CPage& endless = *text().getActivePages().getPage(1);
    // The tap is in pixels of the screen and the box in units of the page, so the tap is converted
    // before they are compared. In the web layout the one long page is page 1.
    EXPECT_NEAR(box.m_rcFrame.left, text().m_CmdEngine->screenToPagePoint(&endless, tap).x, 20);
}

TEST_F(TextFileView, ATextBoxOfTheWebLayoutIsSavedOnThePaper) {
    // Taps near the lower edge, near the right edge and in the middle with too many words for one
    // line. On the screen there is room for such a box where the paper may already end.
    const std::pair<VxPoint, const char16_t*> cases[] = {
        {{300, 770}, u"right words"},
        {{470, 300}, u"right words"},
        {{300, 300}, u"right words that are too many for a single line at the edge"},
    };
    for (const auto& [tap, words] : cases) {
        openText("a short letter");
        SaveAsDispatch(text(), folder / "a.docx");
        open((folder / "a.docx").c_str());
        tickUntilIdle();
        ask(EventCode::webLayout, ViewModeEvent{});
        ask(EventCode::insertTextBox, InsertTextBoxEvent{.x = tap.x, .y = tap.y});
        insertText(text(), words);
        const CFrame& made = *text().m_Frames.getLast();
        // Taken before the file is opened again, as the frame belongs to the document that is left
        // then. An equal height afterwards shows that the words still break into the same lines.
        const int32_t height = made.getHeight();
        ask(EventCode::save, SaveEvent{.path = folder / "a.docx"});
        open((folder / "a.docx").c_str());
        tickUntilIdle();
        const CFrame& box = *text().m_Frames.getLast();
        EXPECT_EQ(box.getHeight(), height) << "its words are in the same lines";
        EXPECT_LE(box.m_rcFrame.bottom, box.m_pPage->m_Size.height);
        EXPECT_LE(box.m_rcFrame.right, box.m_pPage->m_Size.width);

        ask(EventCode::webLayout, ViewModeEvent{});
        editTextAt(text(), {text().m_Frames.getLast()->getFirstLine(), 0});
        // Lengthens the box that has already been moved onto the paper once. When it is saved a
        // second time, its right edge must again stay on the page.
        insertText(text(), u"much more than there is room for before the ");
        ask(EventCode::save, SaveEvent{.path = folder / "a.docx"});
        open((folder / "a.docx").c_str());
        tickUntilIdle();
        const CFrame& longer = *text().m_Frames.getLast();
        EXPECT_LE(longer.m_rcFrame.right, longer.m_pPage->m_Size.width);
    }
}

TEST_F(TextFileView, APageIsAsWideAsBeforeWhenAKeyboardComes) {
    openLongDocx();
    ask(EventCode::changeScreen, ScreenEvent{.width = 480, .height = 800});
    const int32_t zoom = context().zoom;
    ASSERT_EQ(zoom, ComputeFitZoom(context(), FitMode::width));
    ask(EventCode::placeCaret, NotePointEvent{{200, 700}});
    // The same width and half the height, as when a keyboard covers the lower part. The zoom
    // depends on the width and stays, but the caret, tapped near y = 700, has to be scrolled into
    // the upper 400 pixels.
    ask(EventCode::changeScreen, ScreenEvent{.width = 480, .height = 400});
    EXPECT_EQ(context().zoom, zoom);
    const VxRect caret = getCaretRect(*text().m_Caret);
    EXPECT_TRUE(caret.top > 0 && caret.bottom < 400) << caret.top;
    // Here the width changes too, so the zoom is fitted anew, and it has to come back to the first
    // value when the phone is upright.
    ask(EventCode::changeScreen, ScreenEvent{.width = 800, .height = 400, .landscape = 1});
    EXPECT_EQ(context().zoom, ComputeFitZoom(context(), FitMode::width));
    ask(EventCode::changeScreen, ScreenEvent{.width = 480, .height = 800});
    EXPECT_EQ(context().zoom, zoom);
}

TEST_F(TextFileView, GoesToWhatIsFoundAndRepaintsAllThatTypingMoves) {
    openLongText();
    const int64_t ink = countInk();
    ask(EventCode::search, SearchEvent{.text = "Paragraph 250 goes on"});
    EXPECT_GT(context().scroll.y, 3 * size.y);
    EXPECT_GT(countInk(), ink + 1000);  // the selection
    // A letter, then more than the rest of the line holds, then a new paragraph. Each pushes more
    // of the text below it away, and all of that has to be repainted.
    for (const char* typed : {"a", "some more words than the line holds, by far and away", "\n"}) {
        ask(EventCode::insertText, InsertTextEvent{.text = typed, .committed = 1});
        const Pixels repainted = shown;
        EXPECT_TRUE(repainted == paintedAfresh()) << typed;
    }
    EXPECT_TRUE(text().m_bModified);
}

TEST_F(TextFileView, ASearchBeginsOnThePageInView) {
    openLongDocx();
    for (const bool hasCaret : {false, true}) {
        // The first round has no caret. In the second it is in the first line, far from page 3,
        // and the search must still begin where the user looks.
        if (hasCaret) text().m_Caret->moveTo(getFirstLine(text()), 0);
        for (const bool backward : {false, true}) {
            ask(EventCode::fitPage, ZoomEvent{});
            ask(EventCode::goToPage, NumberEvent{3});
            // The word is in each paragraph, so a hit can be found on whatever page the search
            // begins. Ending on page 3 proves that it began there, forwards and backwards.
            ask(EventCode::search, SearchEvent{.text = "jolly", .backward = backward});
            EXPECT_EQ(context().currentPage, 3) << hasCaret << backward;
            ask(EventCode::stopSearch);
        }
    }
    text().m_Caret->moveTo(getFirstLine(text()), 4);
    ask(EventCode::goToPage, NumberEvent{3});
    ask(EventCode::search, SearchEvent{.text = "nowhere"});
    // Nothing is found, so neither the caret nor the view may move, although the two are on
    // different pages.
    EXPECT_EQ(text().m_Caret->getLine(), getFirstLine(text()));
    EXPECT_EQ(context().currentPage, 3);
}

// It draws the whole screen again when no part is due.
TEST_F(TextFileView, TheAppHearsWhichPartOfTheScreenAnEditHasChanged) {
    openLongText();
    const VxRect part(32, 48, 200, 90), screen(0, 0, GetScreenWidth(), GetScreenHeight());
    for (const VxRect& changed : {part, screen}) {
        // Sets the changed part by hand, once as a small rectangle and once as the whole screen.
        // The second is reported as no part being due.
        text().m_InvalidRect = changed;
        repainted();
        const InvalidArea told = VxGetInvalidRect_Editor();
        EXPECT_EQ(told.isDue, changed == part);
        EXPECT_EQ(told.area.contains(part), told.isDue);
        // The question takes the area away: asked a second time without a new change, the answer
        // is that nothing is due.
        EXPECT_FALSE(VxGetInvalidRect_Editor().isDue) << "twice";
    }
}

TEST_F(TextFileView, TurnsAndComesBack) {
    openLongText();
    const Pixels upright = shown;
    ask(EventCode::rotateTo, NumberEvent{180});
    // Half a turn puts the last pixel first, so the picture read backwards has to equal the
    // upright one.
    EXPECT_TRUE(std::equal(shown.rbegin(), shown.rend(), upright.begin(), upright.end()));
    ask(EventCode::rotateTo, NumberEvent{90});
    // At 90 degrees the lines have another width and the picture cannot be derived from the
    // upright one. It is only checked that text is there.
    EXPECT_GT(countInk(), 2000);
    ask(EventCode::rotateTo, NumberEvent{0});
    EXPECT_TRUE(shown == upright);
}

TEST_F(TextFileView, IsPrintedOnSheetsAndShownAsAThumbnail) {
    openLongText();
    // Sent without waiting, so that the zoom below arrives while the printing goes on. Page 1 is
    // the whole text here, and it is spread over several sheets.
    send(EventCode::print,
         PrintEvent{.paperSize = 1, .firstPage = 1, .lastPage = 1, .outputFolder = folder.path()});
    ask(EventCode::zoomIn);  // does not end it
    EXPECT_GT(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 5);

    ask(EventCode::pageThumbnail, PageThumbnailEvent{.page = 1, .width = 300, .height = 300});
    // The thumbnail keeps the shape of the page within 300 by 300. A sheet with sides of 210 and
    // 297 gives 300 × 210 / 297, which is 212.
    EXPECT_EQ(size, VxPoint(212, 300));
    EXPECT_GT(countInk(), 300);

    std::vector<int32_t> endings;
    listener = [&](const ResultRecord& result) {
        if (result.code == ResultCode::printed) endings.push_back(result.data.as<PrintResult>().kind);
    };
    // Printing is cancelled before it can finish. The number of pages may have been reported by
    // then, but no result that tells of a finished print.
    send(EventCode::print, PrintEvent{.outputFolder = folder.path()});
    ask(EventCode::cancel);
    EXPECT_EQ(endings, std::vector{int32_t{PrintResult::kPageCount}}) << "not as if all was printed";
    // The listener refers to a vector of this test, so it is taken off before that vector is gone.
    listener = nullptr;
}

// The page is as wide as the screen, and in proportion a little higher than the paper.
TEST_F(TextFileView, NoLineIsCutWhereASheetOfPaperEnds) {
    constexpr size_t kLines = 200;
    const struct {
        const char *name, *start, *line;
    } files[] = {{"a.txt", "", "H\n"}, {"a.html", "<table>", "<tr><td>H"}};
    start();
    ask(EventCode::changeScreen, ScreenEvent{.width = 800, .height = 1200});
    for (const auto& [name, start, line] : files) {
        std::string text = start;
        for (size_t i = 0; i < kLines; ++i) text += line;
        WriteTestFile(folder / name, text);
        open((folder / name).c_str());
        tickUntilIdle();
        // A folder of its own for each file, so that it holds nothing but the sheets of this
        // print.
        const TestFolder paper;
        ask(EventCode::print, PrintEvent{.paperSize = 2,
                                         .firstPage = 1,
                                         .lastPage = 1,
                                         .outputFolder = paper.path(),
                                         .options = PrintOptions::kPngFiles});
        std::vector<int32_t> letters;  // their heights
        for (const auto& file : std::filesystem::directory_iterator(paper.path())) {
            EngineBitmap sheet;
            ASSERT_TRUE(sheet.loadFile(file.path().string(), DecodeOptions()));
            const auto isDark = [](uint16_t pixel) { return pixel < 0x8000; };
            // Counts the rows of each letter. Rows with ink add up in inked, and the first row
            // without any closes the letter: three inked rows after each other give the height 3.
            // One round past the last row closes a letter that touches the lower edge of the
            // sheet.
            for (int32_t y = 0, inked = 0; y <= sheet.height(); ++y) {
                const uint16_t* row = y < sheet.height() ? sheet.pixels()->row16(y) : nullptr;
                const bool hasInk = row && std::any_of(row, row + sheet.width(), isDark);
                if (!hasInk && inked > 0) letters.push_back(inked);
                inked = hasInk ? inked + 1 : 0;
            }
        }
        // A line that is cut at the end of a sheet would appear as two shorter pieces, giving 201
        // letters instead of 200 and heights that differ by more than one row.
        EXPECT_EQ(letters.size(), kLines) << name;
        EXPECT_LE(std::ranges::max(letters) - std::ranges::min(letters), 1) << name;
    }
}

// Whether it is edited or only viewed, and at any zoom.
TEST_F(TextFileView, AWebPageFillsItsSheetsOfPaper) {
    std::string page;
    for (int i = 0; i < 60; ++i)
        page += "<p>A paragraph that is longer than a line on the screen of a phone is.";
    WriteTestFile(folder / "a.html", page);
    start();
    // Gathers the number of sheets from three prints: at 75 and 200 percent in the editor, and in
    // the viewer. A single value at the end means that neither zoom nor mode has an influence on
    // the paper.
    std::set<ptrdiff_t> counts;
    const auto countSheets = [&] {
        const TestFolder paper;
        ask(EventCode::print,
            PrintEvent{.paperSize = 1, .firstPage = 1, .lastPage = 1, .outputFolder = paper.path()});
        counts.insert(std::distance(std::filesystem::directory_iterator(paper.path()), {}));
    };
    open((folder / "a.html").c_str());
    tickUntilIdle();
    for (const uint16_t zoom : {75, 200}) {
        ask(EventCode::setZoom, ZoomEvent{.zoom = zoom});
        const Pixels before = repainted();
        countSheets();
        // Printing lays the page out for the paper. Afterwards the screen must look as if that had
        // not happened.
        EXPECT_TRUE(repainted() == before);
    }
    ask(EventCode::viewMode, ViewModeEvent{});
    countSheets();
    EXPECT_EQ(counts.size(), 1u);
    EXPECT_GT(*counts.begin(), 1);
    EXPECT_LT(*counts.begin(), 9);
}

TEST_F(TextFileView, AWidePageIsPrintedAcrossThePaperIfTheAppAsksForIt) {
    openLongDocx();
    setPageSetup(text(), {.landscape = true});
    for (const uint32_t turns : {0u, PrintOptions::kTurnsWidePages}) {
        const TestFolder paper;
        ask(EventCode::print, PrintEvent{.paperSize = 1,
                                         .firstPage = 1,
                                         .lastPage = 1,
                                         .outputFolder = paper.path(),
                                         .options = PrintOptions::kPngFiles | turns});
        EngineBitmap sheet;
        ASSERT_TRUE(sheet.loadFile(paper / "printimg_0001.png", DecodeOptions()));
        // The sheet itself stays upright in both cases. The option turns what is drawn on it.
        EXPECT_LT(sheet.width(), sheet.height());
        // Starts inside out, with the left edge at the far right and the right edge at 0. The
        // first dark pixel therefore sets all four sides, and the others widen the rectangle.
        VxRect ink{sheet.width(), sheet.height(), 0, 0};
        for (int32_t y = 0; y < sheet.height(); ++y)
            for (int32_t x = 0; x < sheet.width(); ++x)
                if (sheet.pixels()->row16(y)[x] < 0x8000)
                    ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x),
                           std::max(ink.bottom, y)};
        // The text is a high column of short lines.
        EXPECT_EQ(ink.right - ink.left > ink.bottom - ink.top, turns != 0);
    }
}

TEST_F(TextFileView, APaperOfAbsurdSizeGetsTheLargestZoom) {
    openText("a");
    // A copy, so that marking it as printing does not touch the view of the open document.
    PageView view = context();
    view.isPrinting = true;
    const VxPoint screen{GetScreenWidth(), GetScreenHeight()};
    // With sides of 2^30 pixels, even 100 times the width exceeds 32 bits. The zoom must still
    // come out as the upper limit. The screen size is shared by the engine, hence it is put back
    // below.
    SetScreenSize(1 << 30, 1 << 30);
    EXPECT_EQ(ComputeFitZoom(view, FitMode::page), 400);
    SetScreenSize(screen.x, screen.y);
}

TEST_F(TextFileView, AReportIsPrintedPageByPageAndShownAsThumbnails) {
    const int32_t pages = openReport();
    const TestFolder paper;
    ask(EventCode::print, PrintEvent{.paperSize = 2,
                                     .firstPage = 1,
                                     .lastPage = pages,
                                     .outputFolder = paper.path(),
                                     .options = PrintOptions::kPngFiles});
    // One picture for each page of the report, as counted when it was built.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(paper.path()), {}), pages);
    // With this variable set to a folder, the pictures are copied there, as the folder of the test
    // does not outlast it.
    if (const char* keep = std::getenv("KX_KEEP_PICTURES")) std::filesystem::copy(paper.path(), keep);

    int32_t headings = 0;
    for (int32_t page = 1; page <= pages; ++page) {
        ask(EventCode::pageThumbnail, PageThumbnailEvent{.page = page, .width = 300, .height = 300});
        EXPECT_GT(countInk(), 50) << page;
        constexpr uint16_t kYellow = 0xFFE0;
        // Adds one for a page with more than 500 pixels of pure yellow, so this counts pages and
        // not pixels.
        headings += std::ranges::count(shown, kYellow) > 500;
    }
    EXPECT_EQ(headings, 3);
}

TEST_F(TextFileView, InTheViewerEachPageKeepsItsTextAndCanHaveItLaidOutForTheScreen) {
    openLongDocx();
    ask(EventCode::viewMode, ViewModeEvent{});
    ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
    ask(EventCode::goToPage, NumberEvent{2});
    const Pixels page = shown;
    const int64_t dark = countDark();
    EXPECT_GT(dark, 2000);
    // Leaves page 2 and returns to it. The picture must be the same to the pixel, so neither the
    // text nor the place of the page may get lost on the way.
    ask(EventCode::goToPage, NumberEvent{1});
    ask(EventCode::goToPage, NumberEvent{2});
    EXPECT_TRUE(shown == page);

    ask(EventCode::togglePageBitmap, ZoomEvent{});
    ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
    // Laid out for the screen, the text needs no margins of paper, so more dark letters are in
    // view than on the page at the same zoom.
    EXPECT_GT(countDark(), dark);
    const Pixels top = shown;
    ask(EventCode::scrollToEnd, ScrollEvent{});
    EXPECT_TRUE(shown != top);
    EXPECT_GT(countDark(), dark);
}

TEST_F(TextFileView, APictureIsLaidOutForTheScreenWithTheText) {
    openReport();
    ask(EventCode::viewMode, ViewModeEvent{});
    const auto countColoured = [&] {
        // Brings the channels to five bits each, dropping the lowest of the six bits of green, and
        // takes a pixel as coloured when they differ by more than 6. Grey 0x8410 gives 16, 16 and
        // 16 and does not count; pure red gives 31, 0 and 0.
        return std::ranges::count_if(shown, [](uint16_t pixel) {
            const int32_t red = pixel >> 11, green = pixel >> 6 & 31, blue = pixel & 31;
            return std::max({red, green, blue}) - std::min({red, green, blue}) > 6;
        });
    };
    ask(EventCode::setZoom, ZoomEvent{.zoom = 100});
    const Pixels page = shown;
    const int64_t onPage = countColoured();
    EXPECT_GT(onPage, 1000);
    ask(EventCode::togglePageBitmap, ZoomEvent{});
    ask(EventCode::setZoom, ZoomEvent{.zoom = 100});
    EXPECT_TRUE(shown != page);
    // The new layout may scale the picture, but more than half of its coloured pixels must still
    // be there, or it was left out.
    EXPECT_GT(countColoured(), onPage / 2);
}

TEST_F(TextFileView, ABookmarkOnAnotherPageIsShown) {
    impNativeSetBookMarkPath(folder.path());
    openLongDocx();
    ask(EventCode::viewMode, ViewModeEvent{});
    ask(EventCode::goToPage, NumberEvent{3});
    const Pixels marked = shown;
    ask(EventCode::saveBookmark, BookmarkEvent{.value = 1});
    ask(EventCode::goToPage, NumberEvent{1});
    ask(EventCode::applyBookmark);
    // The bookmark has to bring back the exact place, not just the page, and the app must also
    // hear that the page is 3 again.
    EXPECT_TRUE(shown == marked);
    EXPECT_EQ(toldPage, 3);
}

TEST_F(TextFileView, APlaceOfATurnedPhoneHasWholeLinesOnAnUprightOne) {
    impNativeSetBookMarkPath(folder.path());
    openLongDocx();
    for (const bool isRead : {false, true}) {
        if (isRead) ask(EventCode::viewMode, ViewModeEvent{});
        const int32_t width = GetScreenWidth(), height = GetScreenHeight(), upright = context().zoom;
        const auto turn = [&](bool isWide) {
            // Sorts the two sides, so the lambda gives a wide or an upright screen whichever way
            // the screen was at the start.
            const auto [shorter, longer] = std::minmax(width, height);
            ask(EventCode::changeScreen, ScreenEvent{.width = isWide ? longer : shorter,
                                                     .height = isWide ? shorter : longer,
                                                     .landscape = isWide});
        };
        ask(EventCode::goToPage, NumberEvent{3});
        turn(true);
        const int32_t wide = context().zoom;
        EXPECT_GT(wide, upright);
        ask(EventCode::saveBookmark, BookmarkEvent{.value = 1});
        ask(EventCode::applyBookmark);
        // On the screen where the bookmark was made, its zoom is kept.
        EXPECT_EQ(context().zoom, wide);
        turn(false);
        ask(EventCode::goToPage, NumberEvent{1});
        ask(EventCode::applyBookmark);
        // The bookmark holds the larger zoom of the wide screen. On the upright one that would cut
        // the lines, so the zoom that fits is taken, while the page is still the marked one.
        EXPECT_EQ(context().zoom, upright);
        EXPECT_EQ(context().currentPage, 3);
    }
}

// On pages, and on one page that is longer than the records have bits for.
TEST_F(TextFileView, OpensWhereItWasLeft) {
    impNativeSetBookMarkPath(folder.path());
    for (const char* name : {"a.txt", "a.docx"}) {
        const bool hasPages = name == std::string("a.docx");
        // The docx is shown on pages. The text file is one page, and twice as many paragraphs as
        // usual make it long enough to scroll 35000 pixels down.
        hasPages ? openLongDocx() : openLongText(600);
        Globals().properties.useBookmark = true;
        ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
        ask(EventCode::scrollBy, ScrollEvent{.dx = 30, .dy = 35000});
        const Pixels left = shown;
        const VxPoint place = context().scroll;
        // For the text file the place must be beyond 32768, which is more than 15 bits hold. If it
        // were stored too small, it would come back as another place.
        EXPECT_GT(place.y, hasPages ? 10000 : 1 << 15);
        send(EventCode::close);
        open((folder / name).c_str());
        tickUntilIdle();
        EXPECT_EQ(context().scroll, place) << name;
        EXPECT_TRUE(shown == left) << name;
    }
}

// Also when the slides beside it are seen as well.
TEST_F(TextFileView, APresentationOpensAtTheSlideWhereItWasLeft) {
    impNativeSetBookMarkPath(folder.path());
    start();
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "a.pptx", .screenWidth = 480, .screenHeight = 800});
    for (int i = 0; i < 4; ++i) ask(EventCode::insertSlide, SlideEvent{});
    SaveAsDispatch(text(), folder / "b.pptx");
    // The first slide, the last and two in between. The document is opened anew each time, so the
    // slide can only come from what was stored at closing.
    for (const int32_t slide : {1, 5, 4, 2}) {
        open((folder / "b.pptx").c_str());
        tickUntilIdle();
        Globals().properties.useBookmark = true;
        ask(EventCode::goToPage, NumberEvent{slide});
        send(EventCode::close);
        open((folder / "b.pptx").c_str());
        tickUntilIdle();
        EXPECT_EQ(context().currentPage, slide);
    }
}

TEST_F(TextFileView, OpensAtTheTextWhereAnotherLayoutWasLeft) {
    impNativeSetBookMarkPath(folder.path());
    // How many characters are above the view.
    const auto passed = [&] {
        int32_t count = 0;
        for (const CLine* line = getFirstLine(text()); line; line = line->getNextLine()) {
            const VxPoint corner{0, line->getFrame()->m_rcFrame.top + line->getTop()};
            // A line that has no place yet ends the count, as it is not above the view. Up to 2
            // pixels beyond the upper edge still count as being in view, which allows for
            // rounding.
            const bool isAbove =
                line->isPlaced() && text().m_CmdEngine->docToScreenPoint(line->getPage(), corner).y < -2;
            if (!isAbove) return count;
            count += line->getCharCount();
        }
        return count;
    };
    // Each file is left in the layout that it does not open in: the docx in the web layout and the
    // text file on paper. The stored place thus has to be found again in the other one.
    for (const auto& [name, layout] :
         {std::pair("a.docx", EventCode::webLayout), {"a.txt", EventCode::printLayout}}) {
        layout == EventCode::webLayout ? openLongDocx() : openLongText(600);
        Globals().properties.useBookmark = true;
        ask(layout, ViewModeEvent{});
        ask(EventCode::scrollBy, ScrollEvent{.dx = 0, .dy = 4000});
        const int32_t left = passed();
        EXPECT_GT(left, 2000) << name;
        send(EventCode::close);
        open((folder / name).c_str());
        tickUntilIdle();
        EXPECT_NEAR(passed(), left, 200) << name;
    }
}

TEST_F(TextFileView, TheEditorIsSeenAfterAStripOfPagesAndTheStripAfterIt) {
    openLongDocx();
    const Pixels edited = shown;
    ask(EventCode::viewMode, ViewModeEvent{});
    ask(EventCode::changeDisplay, NumberEvent{1});
    const Pixels strip = shown;
    ask(EventCode::editMode, ViewModeEvent{});
    // The editor must not show what is left of the strip of pages, but the picture that it had
    // before.
    EXPECT_TRUE(shown == edited);
    ask(EventCode::insertText, InsertTextEvent{.text = "new ", .committed = 1});
    EXPECT_TRUE(shown != edited);
    // Takes the typed word back, so that the strip, which has to be drawn from the text of now,
    // can be compared with the first one.
    ask(EventCode::undo);
    ask(EventCode::viewMode, ViewModeEvent{});
    EXPECT_TRUE(shown == strip);
}

TEST_F(TextFileView, TheViewerShowsNoPictureOfAnotherLayoutOrOfAnOlderText) {
    openLongDocx();
    // Once with single pages and once with the pages in a strip, as both can hold pictures that
    // have been drawn earlier.
    for (const int32_t inStrip : {0, 1}) {
        ask(EventCode::viewMode, ViewModeEvent{});
        ask(EventCode::changeDisplay, NumberEvent{inStrip});
        const Pixels page = shown;
        ask(EventCode::togglePageBitmap, ZoomEvent{});
        const Pixels laidOutAnew = shown;
        EXPECT_TRUE(laidOutAnew != page) << inStrip;
        ask(EventCode::togglePageBitmap, ZoomEvent{});
        // After switching back, the picture of the other layout must not remain in view.
        EXPECT_TRUE(shown != laidOutAnew) << inStrip;

        ask(EventCode::editMode, ViewModeEvent{});
        ask(EventCode::selectAll);
        ask(EventCode::deleteCharacter, KeyEvent{.key = 8, .count = 1});
        ask(EventCode::viewMode, ViewModeEvent{});
        // The text has been deleted in the editor. Any dark pixel in the viewer would come from a
        // page drawn before that.
        EXPECT_EQ(countDark(), 0) << inStrip;
        ask(EventCode::editMode, ViewModeEvent{});
        // Brings the text back for the second round.
        ask(EventCode::undo);
    }
}

TEST_F(TextFileView, IsReadInEachLayoutWithADarkBackground) {
    constexpr uint16_t kPlainTextToo = 0x40;
    openLongText();
    send(EventCode::open,
         OpenEvent{
             .path = folder / "a.txt", .flags = kPlainTextToo, .backgroundColor = 0, .textColor = 0xFFFFFF});
    tickUntilIdle();
    ask(EventCode::viewMode, ViewModeEvent{});
    for (const EventCode layout : {EventCode::togglePageBitmap, EventCode::toggleTextFit}) {
        ask(layout, ZoomEvent{});
        // Letters can be read when the picture has both very dark and very light pixels. A
        // background without text, or text in the colour of its background, fails one of the two
        // limits.
        const auto [darkest, lightest] = std::ranges::minmax(shown);
        EXPECT_LT(darkest, 0x4000) << Number(layout);
        EXPECT_GT(lightest, 0xC000) << Number(layout);
    }
}

TEST_F(TextFileView, AFoundWordIsSeenInATextThatFitsTheScreenWithItsPagesBelowEachOther) {
    openLongDocx();
    ask(EventCode::viewMode, ViewModeEvent{});
    ask(EventCode::changeDisplay, NumberEvent{1});
    ask(EventCode::toggleTextFit, ZoomEvent{});
    ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
    // Grey has equal red and blue, so a clear difference between the two marks a coloured pixel.
    // None is there before the search, hence any that appears belongs to the mark of the found
    // word.
    const auto isColoured = [](uint16_t pixel) { return std::abs((pixel >> 11) - (pixel & 0x1F)) > 3; };
    ASSERT_TRUE(std::ranges::none_of(shown, isColoured));
    // From paragraph 290 up to 10 in steps of 20, so that the view has to move for the hits. The
    // space after the number keeps "Paragraph 10 " from matching paragraph 100.
    for (int number = 290; number > 0; number -= 20) {
        ask(EventCode::search, SearchEvent{.text = "Paragraph " + std::to_string(number) + " "});
        EXPECT_TRUE(std::ranges::any_of(shown, isColoured)) << number;
    }
}

TEST_F(TextFileView, WhatGlidesIsSeenOnItsWay) {
    openLongDocx();
    ask(EventCode::viewMode, ViewModeEvent{});
    ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
    int pictures = 0;
    // Keeps the old listener in show and calls it, so that shown is still filled. Around this call
    // it compares the pictures and counts those that differ from the one before.
    listener = [this, &pictures, show = listener](const ResultRecord& result) {
        const Pixels before = shown;
        show(result);
        pictures += shown != before;
    };
    ask(EventCode::flick, FlickEvent{0, 300});
    // A view that jumped to its end at once would give a single new picture.
    EXPECT_GT(pictures, 5);
}

TEST_F(TextFileView, WhatASearchFindsCanBeReadOnADarkBackground) {
    constexpr uint16_t kPlainTextToo = 0x40;
    openLongText();
    send(EventCode::open, OpenEvent{.path = folder / "a.txt",
                                    .flags = kPlainTextToo,
                                    .backgroundColor = 0x202020,
                                    .textColor = 0xE0E0E0});
    tickUntilIdle();
    ask(EventCode::viewMode, ViewModeEvent{});
    ask(EventCode::toggleTextFit, ZoomEvent{});
    const auto leastGreen = [&] {
        // Finds the pixel with the least green, looking at its six bits alone, and returns those
        // bits. On a dark ground with light letters this is the green of the background.
        return std::ranges::min(shown, {}, [](int pixel) { return pixel & 0x7E0; }) & 0x7E0;
    };
    const Pixels before = shown;
    const int ground = leastGreen();
    ask(EventCode::search, SearchEvent{.text = "e"});
    EXPECT_TRUE(shown != before);
    // A mark or a letter darker than the background would lower this value. It stays the same
    // although the picture has changed.
    EXPECT_EQ(leastGreen(), ground) << "no letter gets black";
}

TEST_F(TextFileView, ASearchGoesOnFromItsPlaceOnAWebPageThatWasTurned) {
    std::string page;
    for (int i = 0; i < 60; ++i) page += "words that fill some lines ";
    WriteTestFile(folder / "a.html", "<p>" + page + "</p><p>" + page + "</p>");
    start();
    open((folder / "a.html").c_str());
    tickUntilIdle();
    ask(EventCode::viewMode, ViewModeEvent{});
    const auto findNext = [&] {
        ask(EventCode::search, SearchEvent{.text = "lines"});
        return *TextBeforeMatch(context());
    };
    size_t match = 0;
    // The first paragraph holds 60 hits, so the 70th is in the second one. The search must keep
    // its place across paragraphs too.
    for (int hit = 0; hit < 70; ++hit) match = findNext();
    ask(EventCode::changeScreen, ScreenEvent{.width = 1200, .height = 800, .landscape = 1});
    // The turn makes all lines anew. The mark has to survive this and still have the same number
    // of characters before it.
    ASSERT_TRUE(TextBeforeMatch(context())) << "its mark is gone";
    EXPECT_EQ(*TextBeforeMatch(context()), match);
    // The next hit comes exactly one repetition later, which is 27 characters. Beginning again at
    // the top, finding the same word twice or skipping one would give another number.
    EXPECT_EQ(findNext(), match + std::string("words that fill some lines ").size());
}

TEST_F(TextFileView, PagesOfAnySizeAreShownWholeUntilTheUserZooms) {
    const auto paper = [](int width, int height) {
        return "<w:sectPr><w:pgSz w:w='" + std::to_string(width) + "' w:h='" + std::to_string(height) +
               "'/></w:sectPr>";
    };
    // Three sections with a page each: upright, wide and upright. The properties of the first two
    // stand in their last paragraph, those of the last one at the end of the body.
    openDocx({{"document", P("upright", paper(11906, 16838)) + P("wide", paper(16838, 11906)) + P("upright") +
                               paper(11906, 16838)}});
    ask(EventCode::viewMode, ViewModeEvent{});
    ask(EventCode::fitPage, ZoomEvent{});
    const int32_t whole = context().zoom;
    ask(EventCode::nextPage);
    // The wide page needs a smaller zoom to be seen whole, and gets it when it is turned to. The
    // upright page after it has the first zoom again.
    EXPECT_LT(context().zoom, whole);
    EXPECT_EQ(context().zoom, ComputeFitZoom(context(), FitMode::page));
    ask(EventCode::nextPage);
    EXPECT_EQ(context().zoom, whole);
    // From here on the user has chosen the zoom, so turning to the wide page no longer fits it.
    ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
    ask(EventCode::previousPage);
    EXPECT_EQ(context().zoom, 200);
}

TEST_F(TextFileView, AWebPageIsShownInTheViewerToo) {
    std::string page = "<h1>A heading</h1>";
    std::string words;
    for (int i = 0; i < 30; ++i) words += "and what it is about ";
    for (int i = 0; i < 200; ++i) page += "<p>" + words + "</p>";
    WriteTestFile(folder / "a.html", page);
    start();
    open((folder / "a.html").c_str());
    tickUntilIdle();
    const int64_t dark = countDark();
    ask(EventCode::viewMode, ViewModeEvent{});
    EXPECT_GT(countDark(), dark / 2);
    const Pixels top = shown;
    ask(EventCode::scrollToEnd, ScrollEvent{});
    EXPECT_TRUE(shown != top);

    ask(EventCode::scrollBy, ScrollEvent{.dy = -3000});
    // The place and the screen are noted before the turn, so that the way back can be compared
    // with them.
    const int32_t upright = context().scroll.y, width = GetScreenWidth(), height = GetScreenHeight();
    ask(EventCode::changeScreen, ScreenEvent{.width = 1200, .height = 800, .landscape = 1});
    EXPECT_EQ(context().zoom, 100) << "its lines are as wide as the turned screen";
    // Longer lines make the text above the view lower, so the same first line is reached with less
    // scrolling. An unchanged value would show a later part of the text.
    EXPECT_LT(context().scroll.y, upright * 4 / 5) << "and begin with the same one";
    ask(EventCode::changeScreen, ScreenEvent{.width = width, .height = height});
    // Exact equality is not asked for, since the place is found by a line and not by pixels.
    EXPECT_NEAR(context().scroll.y, upright, 60);
}

TEST_F(TextFileView, TheViewerShowsAllOfALongTextThatWasStillLoadingWhenTheUserLeftTheEditor) {
    std::string text;
    for (int i = 0; i < 12'000; ++i) text += "Line " + std::to_string(i) + "\n\n";
    WriteTestFile(folder / "a.txt", text);
    start();
    // Opens the file and goes to the viewer, either after loading has finished or as soon as it
    // has begun. The height of the page tells whether all the text has come along.
    const auto heightInViewer = [this](bool waits) {
        open((folder / "a.txt").c_str());
        while (!GetEngineContext() || !GetEngineContext()->isLoading) tick();
        if (waits) tickUntilIdle();
        ask(EventCode::viewMode, ViewModeEvent{});
        return PageHeightAtZoom(context(), 100);
    };
    const int32_t height = heightInViewer(true);
    // Nobody waits for the loading here, yet the viewer must show the same height, so the rest of
    // the text may not be lost with the editor.
    EXPECT_EQ(heightInViewer(false), height);
    // Four times the zoom makes four times the height, with a few pixels for rounding.
    EXPECT_NEAR(PageHeightAtZoom(context(), 400), 4 * height, 8);
}

TEST_F(TextFileView, AChosenPartFillsTheScreenAtOnce) {
    openLongDocx();
    for (const EventCode layout : {EventCode::printLayout, EventCode::webLayout}) {
        ask(layout, ViewModeEvent{});
        const Pixels before = shown;
        ask(EventCode::zoomToRectangle, ZoomEvent{.rectangle = {100, 100, 300, 400}});
        EXPECT_TRUE(shown != before);
        // The enlarged part has to be complete with the first picture. Painting it again may
        // change nothing.
        EXPECT_TRUE(isShownAsPaintedAfresh());
    }
}

TEST_F(TextFileView, TheAppKnowsTheCurrentPageWhateverHasLedToIt) {
    openLongDocx();
    // The order counts, as each step begins where the one before has ended. After the zoom, a drag
    // of 9300 pixels leads to later pages, and after the fitting the caret is shown and moved up
    // by pages.
    const std::pair<EventCode, AnyRecord> ways[] = {
        {EventCode::setZoom, ZoomEvent{.zoom = 400}},
        {EventCode::touch, TouchEvent{.kind = TouchEvent::Kind::down, .point = {100, 300}}},
        {EventCode::touch, TouchEvent{.kind = TouchEvent::Kind::move, .point = {100, -9000}}},
        {EventCode::touch, TouchEvent{.kind = TouchEvent::Kind::up, .point = {100, -9000}}},
        {EventCode::fitPage, ZoomEvent{}},
        {EventCode::showCaret, ShowCaretEvent{.show = true}},
        {EventCode::caretPageUp, KeyEvent{}},
        {EventCode::caretPageUp, KeyEvent{}},
    };
    std::set<int32_t> pages;
    for (const auto& [code, record] : ways) {
        ask(code, record);
        // Also holds when a step leads to no new page, because the last page told is kept and must
        // still be right.
        EXPECT_EQ(toldPage, context().currentPage) << Number(code);
        pages.insert(toldPage);
    }
    EXPECT_GT(pages.size(), 2u);

    // Where two pages are in view, a key moves only the caret.
    ask(EventCode::fitPage, ZoomEvent{});
    ask(EventCode::goToPage, NumberEvent{2});
    ask(EventCode::scrollBy, ScrollEvent{.dy = 300});
    ask(EventCode::touch, TouchEvent{.kind = TouchEvent::Kind::down, .point = {200, 200}});
    ask(EventCode::touch, TouchEvent{.kind = TouchEvent::Kind::up, .point = {200, 200}});
    const int32_t first = context().currentPage;
    // A later page has to exist, or the caret could not get there and the loop below would run to
    // its end in vain.
    ASSERT_LT(first, 5);
    // Moves line by line until the page changes, at most 30 times. It must become the next page,
    // and the app must have been told the same.
    for (int32_t i = 0; i < 30 && context().currentPage == first; ++i) ask(EventCode::caretDown, KeyEvent{});
    EXPECT_EQ(context().currentPage, first + 1);
    EXPECT_EQ(toldPage, first + 1);
}

TEST_F(TextFileView, ThePageThatTheUserGoesToIsTheCurrentOneAlsoWhileTheCaretIsInViewOnAnother) {
    openLongDocx();
    ask(EventCode::fitPage, ZoomEvent{});
    ask(EventCode::goToPage, NumberEvent{2});
    // The tap puts the caret at the top of page 2. It stays there while the user goes elsewhere.
    for (const auto kind : {TouchEvent::Kind::down, TouchEvent::Kind::up})
        ask(EventCode::touch, TouchEvent{.kind = kind, .point = {200, 100}});
    const auto expectPage = [this](int32_t page) {
        // Draws first, so that a page number which is changed back in painting is noticed.
        ask(EventCode::redrawEditPage);
        EXPECT_EQ(context().currentPage, page);
        EXPECT_EQ(toldPage, page);
    };
    expectPage(2);
    ask(EventCode::goToPage, NumberEvent{1});
    expectPage(1);
    // A little scrolling on page 1 must not make the page with the caret the current one, although
    // this may still be in view.
    ask(EventCode::scrollBy, ScrollEvent{.dy = 10});
    expectPage(1);
    // Typing goes to the caret, so now its page, 2, becomes the current one.
    ask(EventCode::insertText, InsertTextEvent{.text = "new", .committed = 1});
    expectPage(2);
}

TEST_F(TextFileView, TheAppHearsOfANewPageAlsoWhereTheDocumentBeforeHadTheSame) {
    start();
    for (const char* name : {"a.pptx", "b.pptx"}) {
        ask(EventCode::newDocument,
            NewDocumentEvent{.path = folder / name, .screenWidth = 480, .screenHeight = 800});
        // Cleared in each round. Both documents go through the same page numbers, so an engine
        // that compares with the page told for the document before would keep silent about the
        // second.
        toldPage = 0;
        ask(EventCode::insertSlide, SlideEvent{});
        EXPECT_NE(toldPage, 0) << name;
    }
}

TEST_F(TextFileView, TheSlideWithTheTouchedObjectGetsTheFrameOfTheCurrentOne) {
    start();
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "a.pptx", .screenWidth = 480, .screenHeight = 800});
    ask(EventCode::insertSlide, SlideEvent{});
    ask(EventCode::goToPage, NumberEvent{1});
    ask(EventCode::insertShape, InsertShapeEvent{1});
    const CFrame& shape = *text().m_ObjectSelection.getFirstFrame();
    finishEdit(text());
    ask(EventCode::goToPage, NumberEvent{2});
    // Paints slide 2 with the border of the current one. The touch then has to move this border to
    // slide 1, which means repainting both.
    paintedAfresh();
    ASSERT_EQ(context().currentPage, 2);
    // The shape is on slide 1, and its centre is taken in pixels of the screen as it is now, with
    // slide 2 as the current one.
    const VxPoint place = text().m_CmdEngine->docToScreenRect(shape.m_pPage, shape.m_rcFrame).center();
    for (const auto kind : {TouchEvent::Kind::down, TouchEvent::Kind::up})
        ask(EventCode::touch, TouchEvent{.kind = kind, .point = place});
    EXPECT_EQ(context().currentPage, 1);
    // A border left at slide 2 or missing at slide 1 would make a difference here.
    EXPECT_TRUE(isShownAsPaintedAfresh());
}

TEST_F(TextFileView, OnATurnedPageATouchTakesWhatIsUnderTheFinger) {
    start();
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "a.pptx", .screenWidth = 480, .screenHeight = 800});
    // The colour has red in its lowest byte, so 0x0000FF is pure red and appears as 0xF800 among
    // the pixels.
    ask(EventCode::insertShape, InsertShapeEvent{.code = 1, .color = 0x0000FF, .point = {60, 40}});
    const int32_t id = selection.objectId;
    for (const int32_t angle : {90, 180, 270}) {
        SCOPED_TRACE(angle);
        finishEdit(text());
        ask(EventCode::rotateTo, NumberEvent{angle});
        ASSERT_EQ(context().rotation, angle);
        // The search goes row by row, so the first red pixel is the upper left corner of the shape
        // as it is seen on the turned page. At a width of 480, index 24060 would be x = 60 and y =
        // 50.
        const auto red = std::ranges::find(shown, 0xF800) - shown.begin();
        ASSERT_LT(red, std::ssize(shown));
        const VxPoint top(static_cast<int32_t>(red % size.x), static_cast<int32_t>(red / size.x));
        for (const auto kind : {TouchEvent::Kind::down, TouchEvent::Kind::up})
            ask(EventCode::touch, TouchEvent{.kind = kind, .point = VxPoint(top) += VxPoint(20, 10)});
        ASSERT_EQ(selection.objectId, id);
        EXPECT_EQ(selection.rotation, angle);
        const VxRect& frame = selection.rectangle;
        const VxPoint centre = frame.center();
        // At 90 and 270 degrees the rectangle is reported as if it were not turned, so its sides
        // change places. One that is 100 by 60 around (200, 300) is seen as 60 by 100, with its
        // corner at (170, 250), and this corner must be where the red begins.
        const bool isAcross = angle != 180;
        const int32_t width = isAcross ? frame.bottom - frame.top : frame.right - frame.left;
        const int32_t height = isAcross ? frame.right - frame.left : frame.bottom - frame.top;
        EXPECT_NEAR(centre.x - width / 2, top.x, 3);
        EXPECT_NEAR(centre.y - height / 2, top.y, 3);
    }
}

TEST_F(TextFileView, TheAppIsToldInWhichDirectionsPagesCanStillBeScrolled) {
    openLongDocx();
    const auto directions = [this](EventCode end) {
        ask(end, ScrollEvent{});
        return GetScrollAvailability(context());
    };
    ask(EventCode::fitPage, ZoomEvent{});  // narrower than the screen
    EXPECT_EQ(directions(EventCode::scrollToStart), kCanScrollDown);
    EXPECT_EQ(directions(EventCode::scrollToEnd), kCanScrollUp);
    // Close values of the zoom round differently. At either end no direction may be left over
    // because of a single pixel that seems still to be scrolled.
    for (const uint16_t zoom : {201, 202, 203, 204}) {
        ask(EventCode::setZoom, ZoomEvent{.zoom = zoom});
        EXPECT_EQ(directions(EventCode::scrollToStart), kCanScrollDown | kCanScrollRight) << zoom;
        EXPECT_EQ(directions(EventCode::scrollToEnd), kCanScrollUp | kCanScrollLeft) << zoom;
    }
}

TEST_F(TextFileView, AnotherModeShowsItsZoomInTheEditorAtOnce) {
    openLongDocx();
    ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
    ask(EventCode::scrollToStart, ScrollEvent{});
    const Pixels large = shown;
    ask(EventCode::toggleTextFit, ZoomEvent{});
    // In this mode the text is fitted at 100 percent. The zoom of the other mode is not lost and
    // comes back, with the same picture, when the mode is left.
    EXPECT_EQ(context().zoom, 100);
    EXPECT_TRUE(shown != large);
    EXPECT_TRUE(isShownAsPaintedAfresh());
    ask(EventCode::toggleTextFit, ZoomEvent{});
    EXPECT_EQ(context().zoom, 200);
    EXPECT_TRUE(shown == large);
}

TEST_F(TextFileView, TheLineThatIsReadStaysWhenItsPageIsBack) {
    openLongDocx();
    ask(EventCode::viewMode, ViewModeEvent{});
    const auto paragraphAtTop = [this] {
        // The place can be empty when no text is found at the top, and then empty words are
        // returned. The 14 characters hold the number of the paragraph.
        const MemoPlace top = FindTopText(*context().page, HeightAboveScreen(context()));
        return top ? context().page->m_Items[top.item]->as<MemoTextBlock>()->getText().substr(0, 14) : u"";
    };
    for (const int32_t isContinuous : {0, 1}) {
        SCOPED_TRACE(isContinuous);
        ask(EventCode::changeDisplay, NumberEvent{isContinuous});
        ask(EventCode::setZoom, ZoomEvent{.zoom = 200});
        ask(EventCode::goToPage, NumberEvent{2});
        const int32_t place = context().scroll.y;
        // There and back without having moved: the scroll position has to be the same to the
        // pixel.
        ask(EventCode::toggleTextFit, ZoomEvent{});
        ask(EventCode::toggleTextFit, ZoomEvent{});
        EXPECT_EQ(context().scroll.y, place);
        // Now the user scrolls while the text is fitted, so the old position no longer holds. Back
        // on the page, the paragraph that was read must be at the top.
        for (const int32_t way : {500, 300}) {
            ask(EventCode::toggleTextFit, ZoomEvent{});
            ask(EventCode::setZoom, ZoomEvent{.zoom = 300});
            ask(EventCode::scrollBy, ScrollEvent{.dy = way});
            const std::u16string read = paragraphAtTop();
            ask(EventCode::toggleTextFit, ZoomEvent{});
            EXPECT_EQ(paragraphAtTop(), read) << way;
        }
    }
}

TEST_F(TextFileView, FitsItsTextToTheScreenAndGoesToAGivenPlace) {
    openLongText();
    ask(EventCode::printLayout, ViewModeEvent{});
    ask(EventCode::setZoom, ZoomEvent{.zoom = 1});
    const Pixels withMargins = shown;
    ask(EventCode::toggleMargins);
    const Pixels withoutMargins = shown;
    EXPECT_TRUE(withoutMargins != withMargins);
    ask(EventCode::toggleMargins);
    // Compared with the picture without margins, so this proves that the margins are back, not
    // that the view is the same as at first.
    EXPECT_TRUE(shown != withoutMargins);

    // The point is where the corner of the page lies on the screen, 40 to the left and 700 above,
    // so the scroll position has the opposite signs.
    ask(EventCode::viewPosition, ViewPositionEvent{.zoom = 150, .point = {-40, -700}});
    EXPECT_EQ(context().zoom, 150);
    EXPECT_EQ(context().scroll, VxPoint(40, 700));
}

TEST_F(TextFileView, TheWebLayoutIsLeftWithTheZoomOfBeforeOrTheOneThatWasChosenThere) {
    openDocx({{"document", P(R("Words"))}});
    // The web layout begins with 100. If the zoom is still 100 when it is left, the 150 of before
    // returns; a value chosen there, 137, is taken along to the paper.
    for (const auto& [chosen, after] : {std::pair(100, 150), {137, 137}}) {
        ask(EventCode::setZoom, ZoomEvent{.zoom = 150});
        ask(EventCode::webLayout, ViewModeEvent{});
        EXPECT_EQ(context().zoom, 100);
        ask(EventCode::setZoom, ZoomEvent{.zoom = static_cast<uint16_t>(chosen)});
        ask(EventCode::printLayout, ViewModeEvent{});
        EXPECT_EQ(context().zoom, after);
    }
    // On a small screen paper is shown smaller than the web layout can be.
    ask(EventCode::changeScreen, ScreenEvent{.width = 300, .height = 500});
    ask(EventCode::fitWidth, ZoomEvent{});
    const int32_t whole = context().zoom;
    ask(EventCode::webLayout, ViewModeEvent{});
    // The zoom that fits the paper to 300 pixels is too small for the web layout, which begins
    // with a larger one. As the user did not choose that, the old zoom has to come back.
    EXPECT_GT(context().zoom, whole);
    ask(EventCode::printLayout, ViewModeEvent{});
    EXPECT_EQ(context().zoom, whole);
}

TEST_F(TextFileView, OnSinglePagesIsTurnedByAFlickAcross) {
    openLongText();
    ask(EventCode::printLayout, ViewModeEvent{});
    ask(EventCode::singlePageLayout);
    std::vector<ResultCode> turns;
    listener = [&](const ResultRecord& result) {
        if (result.code == ResultCode::flickedToNextPage || result.code == ResultCode::flickedToPreviousPage)
            turns.push_back(result.code);
    };
    // A flick must be faster than 100 to turn the page, and positive speeds lead on. The first,
    // -101, finds no page before page 1; 100 and -100 are too slow; 101 twice leads to page 3 and
    // the last -101 back to page 2.
    for (int32_t speed : {-101, 100, 101, 101, -100, -101}) ask(EventCode::flick, FlickEvent{speed, 0});
    EXPECT_EQ(turns, (std::vector{ResultCode::flickedToNextPage, ResultCode::flickedToNextPage,
                                  ResultCode::flickedToPreviousPage}));
    EXPECT_EQ(context().currentPage, 2);

    // With the pen in hand the same movement draws, so even a fast flick leaves the page as it is.
    ask(EventCode::penMode, NumberEvent{1});
    ask(EventCode::flick, FlickEvent{-300, 0});
    EXPECT_EQ(context().currentPage, 2);
}

TEST_F(TextFileView, OnSinglePagesTheCaretIsSeenOnItsOwnOnly) {
    openLongDocx();
    ask(EventCode::singlePageLayout);
    for (const auto kind : {TouchEvent::Kind::down, TouchEvent::Kind::up})
        ask(EventCode::touch, TouchEvent{.kind = kind, .point = {200, 200}});
    // The caret stays in the text of page 1. It is reported as absent on page 2 and is there again
    // on page 1 without another tap.
    for (const auto& [page, mode] :
         {std::pair(1, CaretState::caret), {2, CaretState::none}, {1, CaretState::caret}}) {
        ask(EventCode::goToPage, NumberEvent{page});
        EXPECT_EQ(CaretState{VxGetCaretInfo_Editor().mode}, mode) << page;
    }
}

TEST_F(TextFileView, TheAppIsToldTheFontInWhichTheTextAtTheCaretIsSeen) {
    openDocx(
        {{"document", P("first") + P(R("漢a仮한b", "<w:rFonts w:ascii='Arial' w:eastAsia='Batang'/>"))}});
    CLine* line = getParagraphAfter(*getFirstLine(text()));
    std::string fonts;
    // At the start the font is that of the character after the caret, later that of the one before
    // it. The Latin letters are second and fifth, so positions 2 and 5 give Arial and the others
    // Batang.
    for (int32_t index = 0; index <= 5; ++index) {
        editTextAt(text(), {line, index});
        fonts += VxGetFontAttInfo_Editor().font + ' ';
    }
    EXPECT_EQ(fonts, "Batang Batang Arial Batang Batang Arial ");
}

TEST_F(TextFileView, TellsItsPaperAndGivesPicturesOfItsPages) {
    openLongText();
    ask(EventCode::printLayout, ViewModeEvent{});
    const VxPaperLayout paper = GetPaperLayout(text());
    EXPECT_EQ(std::tuple(paper.paper, paper.marginSet, paper.columns), std::tuple(1, 0, 1));
    EXPECT_EQ(paper.margins, VxRect(30, 20, 30, 15));

    // A buffer of any size takes what it holds.
    for (size_t count : {200'000, 2'000'000}) {
        // Filled with white first, so that ink found afterwards was written by the call. A picture
        // of 480 by 800 has 384,000 pixels, so one buffer is smaller than that and the other
        // larger.
        shown.assign(count, 0xFFFF);
        ASSERT_TRUE(GetCurrentPageImageData(text(), context(), shown));
        EXPECT_GT(countInk(), 1000);
    }
    EXPECT_EQ(GetAnimationPageImage(text(), context(), 2, {301, 500}, record), 1);
    // There is no page 99, which is answered with -2, while 1 means that a picture was made. A
    // picture of extreme width is answered like the ordinary one.
    EXPECT_EQ(GetAnimationPageImage(text(), context(), 99, {301, 500}, record), -2);
    EXPECT_EQ(GetAnimationPageImage(text(), context(), 2, {22'000'000, 1}, record), 1);
}

TEST_F(TextFileView, TheViewerReadsAloudParagraphByParagraph) {
    openText("One.\n\nTwo.\nThree.");
    ask(EventCode::viewMode, ViewModeEvent{});
    // 0xFFFF begins at the top and 0 goes on with the next paragraph. The third call therefore
    // starts again with "One.", the empty paragraph is passed over, and an empty text tells the
    // end.
    for (int32_t start : {0xFFFF, 0, 0xFFFF, 0, 0, 0}) ask(EventCode::readAloud, NumberEvent{start});
    EXPECT_EQ(spoken, (std::vector<std::string>{"One.", "Two.", "One.", "Two.", "Three.", ""}));
}

TEST_F(TextFileView, IsReadAloudLineByLine) {
    openText("  One\ttwo.\n\n \nThree");
    for (int i = 0; i < 4; ++i) {
        ask(EventCode::readAloud, NumberEvent{});
        constexpr uint16_t kRed = 0xD800;
        // The text that is being read is underlined in red. When the empty text reports the end,
        // the line must have gone from the screen as well.
        EXPECT_EQ(std::ranges::count(shown, kRed) > 0, !spoken.back().empty()) << "underlined on the screen";
    }
    // Blanks at the start are left out, the tab is read as a space, and lines without words are
    // skipped. After the end, the next call begins at the top.
    EXPECT_EQ(spoken, (std::vector<std::string>{"One two.", "Three", "", "One two."}));

    // A tap on other text ends it.
    CLine& last = *getLastLine(text());
    // The rectangle of the five letters of "Three", converted to the screen, so that the tap
    // surely meets the word wherever the layout has put it.
    const VxRect word =
        text().m_CmdEngine->docToScreenRect(last.getPage(), *getCharRangeRect(text(), last, 0, 5));
    const VxPoint point{word.left, word.bottom - 3};
    for (auto kind : {TouchEvent::Kind::down, TouchEvent::Kind::up})
        ask(EventCode::touch, TouchEvent{kind, point});
    EXPECT_EQ(text().m_Caret->getLine(), &last);
    ask(EventCode::readAloud, NumberEvent{});
    EXPECT_EQ(spoken.back(), "Three");
}

TEST_F(TextFileView, IsReadAloudAsItIsSeen) {
    // The hidden word is not seen and must not be read. The page number was stored as 9 in the
    // file but is shown as 1, and what is shown counts. The header comes before the text.
    openDocx({{"document", P(R("One") + R(" secret", "<w:vanish/>") + R(" two.")) +
                               "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>"},
              {"header1", P(R("Page ") + "<w:fldSimple w:instr='PAGE'>" + R("9") + "</w:fldSimple>")}});
    const std::vector<std::string> seen{"Page 1", "One two."};
    for (int i = 0; i < 2; ++i) ask(EventCode::readAloud, NumberEvent{});
    EXPECT_EQ(spoken, seen);

    // The viewer has to say the same two texts, and without this they would be added to those of
    // the editor.
    spoken.clear();
    ask(EventCode::viewMode, ViewModeEvent{});
    for (int32_t start : {0xFFFF, 0}) ask(EventCode::readAloud, NumberEvent{start});
    EXPECT_EQ(spoken, seen) << "in the viewer";
}

}  // namespace
}  // namespace kx

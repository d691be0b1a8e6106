// What a finger does to an open text.

#include <gmock/gmock.h>

#include <algorithm>

#include "engine/api/protocol/events_text.h"
#include "engine/api/state/globals.h"
#include "engine/common/platform.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/cells/table_touch.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/api/engine_fixture.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

// Plays touches, flicks and screen changes to the engine and checks what they do to the scroll
// position, the selection, the caret, drawings and tables. The fixture opens a long plain text
// whose two lines of interest lie a little below the top, and its helpers count lines from the
// first of these. Gestures are put together from single touch events, with the engine ticked until
// idle after each; tests about movement under way send events and ticks themselves. Points are in
// screen pixels and hold only as long as the view is not scrolled.
class Finger : public EngineTest {
protected:
    using Kind = TouchEvent::Kind;
    // At the top of the view the handle of a selection lies on it.
    static constexpr int kLinesAbove = 8;

    Finger() {
        SetDocumentDriver(nullptr);
        start();
        std::string text;
        for (int i = 0; i < kLinesAbove; ++i) text += "line\n";
        text += "one two three\nfour five";
        for (int i = 0; i < 80; ++i) text += "\nline";
        WriteTestFile(folder / "a.txt", text);
        open((folder / "a.txt").c_str());
        tickUntilIdle();
    }

    CWpDocument& doc() { return *GetTextDocument(*GetEngineContext()); }
    CCaret& caret() { return *doc().m_Caret; }
    CLocation at(int32_t line, int32_t index) {
        CLine* found = getFirstLine(doc());
        for (line += kLinesAbove; line > 0; --line) found = found->getNextLine();
        return {found, index};
    }
    VxPoint pointOf(const CLocation& place) { return CaretRectAt(caret(), place).center(); }
    int32_t scrolled() { return doc().m_CmdEngine->getScrollPixels().y; }
    // Skips eight times the five characters of "line\n". The two lines have 23 characters with
    // their break, and the brackets that mark a selection make it 25.
    std::string lines() { return ShownText(doc()).substr(kLinesAbove * 5, 25); }

    void touch(Kind kind, VxPoint point) {
        send(EventCode::touch, TouchEvent{kind, point});
        tickUntilIdle();
    }
    void tap(VxPoint point) {
        touch(Kind::down, point);
        touch(Kind::up, point);
    }
    // Goes on from a finger that is already down, passes the halfway point so that the engine sees
    // a real movement, and lifts the finger at the end.
    void moveTo(VxPoint from, VxPoint to) {
        touch(Kind::move, {(from.x + to.x) / 2, (from.y + to.y) / 2});
        touch(Kind::move, to);
        touch(Kind::up, to);
    }
    void swipe(VxPoint from, VxPoint to) {
        touch(Kind::down, from);
        moveTo(from, to);
    }
    // The endSelection event at the unmoved point stands for the rest; it is all that sets this
    // apart from swipe().
    void restAndDrag(VxPoint from, VxPoint to) {
        touch(Kind::down, from);
        touch(Kind::endSelection, from);
        moveTo(from, to);
    }

    TestFolder folder;
};

TEST_F(Finger, MovesSelectedTextOnlyAfterARest) {
    caret().select(at(0, 4), at(0, 7));
    const VxPoint two = pointOf(at(0, 6));
    swipe(two, {two.x, two.y - 100});
    EXPECT_EQ(lines(), "one [two] three\nfour five");
    EXPECT_EQ(scrolled(), 100);
    // Goes back 300 pixels where only 100 were scrolled. The view stops at 0, so the point taken
    // at the start is on the word again.
    swipe({200, 100}, {200, 400});
    EXPECT_EQ(scrolled(), 0);

    touch(Kind::down, two);
    touch(Kind::endSelection, two);
    touch(Kind::up, two);
    EXPECT_EQ(lines(), "one [two] three\nfour five") << "it is about to be copied";
    restAndDrag(two, pointOf(at(1, 4)));
    // Leaves open which of the spaces around the word move along with it.
    EXPECT_THAT(lines(), testing::MatchesRegex("one +three\nfour ?\\[two\\] ?five.*"));
    tap(pointOf(at(5, 0)));
    EXPECT_FALSE(caret().hasSelection());
}

TEST_F(Finger, SelectsTheWordItRestsOnAndWhatLiesOnTheWay) {
    const VxPoint two = pointOf(at(0, 6)), elsewhere = pointOf(at(20, 0));
    // The rest selects all of "two", indices 4 to 7, and the drag extends it. Index 2 on the same
    // line gives "e two", and index 2 on the next line reaches to "fo".
    const std::pair<VxPoint, std::u16string_view> cases[] = {
        {two, u"two"}, {pointOf(at(0, 2)), u"e two"}, {pointOf(at(1, 2)), u"two three\nfo"}};
    for (const auto& [end, selected] : cases) {
        restAndDrag(two, end);
        EXPECT_EQ(getSelectedText(caret()), selected);
        tap(elsewhere);
    }
    const VxPoint beside(460, two.y);
    restAndDrag(beside, beside);
    EXPECT_FALSE(caret().hasSelection()) << "something is to be pasted there";
    // Right of the text the caret goes to the end of the line, index 13, and no word is selected.
    EXPECT_TRUE(caret().getLocation().isSamePosition(at(0, 13)));
}

TEST_F(Finger, ScrollsOnWhileItHoldsAHandleAtTheEdge) {
    caret().select(at(0, 4), at(0, 7));
    const VxRect end = CaretRectAt(caret(), at(0, 7));
    const VxPoint edge(200, doc().m_CmdEngine->m_szView.y - 1);
    // The handle hangs below the end of the selection, so the finger goes down 30 pixels under it.
    // The events are sent without touch(), which would tick until idle and leave no single step to
    // compare.
    send(EventCode::touch, TouchEvent{Kind::down, {end.right, end.bottom + 30}});
    send(EventCode::touch, TouchEvent{Kind::move, edge});
    const int32_t before = scrolled();
    tick();
    EXPECT_GT(scrolled(), before);
    // Far more than the three letters of "two": the selection has to follow the finger as the text
    // moves past it.
    EXPECT_GT(caret().getRange().countCells(), 100);
    touch(Kind::up, edge);
    const int32_t lifted = scrolled();
    tickUntilIdle();
    EXPECT_EQ(scrolled(), lifted);
}

TEST_F(Finger, FlingsTheViewAsFarAndAsLongOnAScreenThatIsTwiceAsFast) {
    const auto fling = [&](int32_t framesPerSecond) {
        send(EventCode::scrollToStart, {});
        tickUntilIdle();
        send(EventCode::flick, FlickEvent{0, 200});
        int32_t frames = 1;
        for (; Globals().gesture.isRunning(); ++frames) {
            // Moves the start of the gesture back by one frame, 16666 at 60 frames per second and
            // 8333 at 120, so that the timer event finds that much time gone by without any
            // waiting.
            Globals().gesture.startTick = BGetTickCount() - 1'000'000 / framesPerSecond;
            send(EventCode::timer);
        }
        return std::pair(scrolled(), frames);
    };
    const auto [way, frames] = fling(60);
    EXPECT_GT(way, 900);
    const auto [sameWay, twiceAsMany] = fling(120);
    // The way must depend on time and not on the number of frames: twice the frames, each with
    // half the time, lead to about the same place.
    EXPECT_NEAR(sameWay, way, 30);
    EXPECT_NEAR(twiceAsMany, 2 * frames, 4);
}

TEST_F(Finger, StopsAFlingAndSetsNoCaretThen) {
    send(EventCode::flick, FlickEvent{0, 300});
    tick();
    const int32_t before = scrolled();
    ASSERT_GT(before, 0);
    send(EventCode::touch, TouchEvent{Kind::down, {200, 300}});
    tickUntilIdle();
    EXPECT_EQ(scrolled(), before);
    touch(Kind::up, {200, 300});
    // The touch that stopped the fling is used up by that, so lifting the finger sets no caret.
    // Only the next tap does.
    EXPECT_FALSE(caret().isInText());
    tap({200, 300});
    EXPECT_TRUE(caret().isInText());
}

TEST_F(Finger, TapsOnWhatLiesUnderAHandle) {
    caret().select(at(0, 4), at(0, 7));
    // Index 6 of the second line lies just below the end of "two", where the handle hangs. A tap
    // without movement is meant for the text there.
    tap(pointOf(at(1, 6)));
    EXPECT_FALSE(caret().hasSelection());
    EXPECT_EQ(caret().getLocation().line, at(1, 0).line);
    editTextAt(doc(), at(0, 3));
    CFrame& first = *insertObject(doc(), {.kind = ObjectKind::rectangle});
    CFrame& second = *insertObject(doc(), {.kind = ObjectKind::rectangle});
    const auto boxOf = [&](const CFrame& frame) {
        return doc().m_CmdEngine->docToScreenRect(frame.m_pPage, frame.m_rcFrame);
    };
    second.moveTo(VxRect(first.m_rcFrame).offsetByPoint({first.getWidth() + 300, 0}));
    tap({boxOf(first).left, boxOf(first).center().y});
    ASSERT_EQ(doc().m_ObjectSelection.getFirstFrame(), &first);
    tap({boxOf(second).left, boxOf(second).center().y});  // within reach of the first one's handle
    EXPECT_EQ(doc().m_ObjectSelection.getFirstFrame(), &second);
    tap({boxOf(second).right, boxOf(second).center().y});
    EXPECT_EQ(doc().m_ObjectSelection.getFirstFrame(), &second);
}

TEST_F(Finger, FindsNoHandleOfAWordThatIsScrolledOutOfView) {
    caret().select(at(0, 4), at(0, 7));
    const VxPoint two = pointOf(at(0, 6));
    // Puts the word 50 pixels above the view. Only the x of the old point is used from here on, as
    // its y no longer fits.
    send(EventCode::scrollBy, ScrollEvent{.dy = two.y + 50});
    tickUntilIdle();
    const int32_t before = scrolled();
    ASSERT_LT(pointOf(at(0, 6)).y, -20);
    swipe({two.x, 5}, {two.x, 205});
    // The swipe starts near the top edge, closest to the hidden handles, and must still scroll by
    // its full 200 pixels and leave the selection as it was.
    EXPECT_EQ(scrolled(), before - 200);
    EXPECT_EQ(lines(), "one [two] three\nfour five");
}

TEST_F(Finger, IsOnSomethingElseOnceTheViewHasChanged) {
    const auto turn = [&](int32_t width, int32_t height) {
        send(EventCode::changeScreen,
             ScreenEvent{.width = width, .height = height, .landscape = width > height});
        tickUntilIdle();
    };
    const VxPoint size = doc().m_CmdEngine->m_szView;
    setPenMode(doc(), PenMode::draw);
    touch(Kind::down, {200, 200});
    touch(Kind::move, {220, 210});
    // The screen turns in the middle of a stroke. The 20 pixels drawn before are kept as a
    // drawing, but the long way back to the corner must not be added, which the small width shows.
    turn(size.y, size.x);
    moveTo({220, 210}, {20, 20});
    ASSERT_EQ(doc().m_Frames.getCount(), 1) << "what was drawn by then stays";
    EXPECT_LT(doc().m_Frames.getFirst()->getWidth(), 1000);
    setPenMode(doc(), PenMode::off);

    turn(size.x, size.y);
    tap({200, 300});
    send(EventCode::flick, FlickEvent{0, 300});
    tick();
    send(EventCode::insertText, InsertTextEvent{.text = "X", .committed = 1});
    // Taken after the letter is in, as typing may itself scroll to the caret. From then on the
    // fling must not move the view.
    const int32_t typed = scrolled();
    tickUntilIdle();
    EXPECT_EQ(scrolled(), typed) << "the view glides away from what is written";
}

TEST_F(Finger, SelectsADrawingThatTakesNoLetters) {
    const auto typeX = [&] {
        send(EventCode::insertText, InsertTextEvent{.text = "X", .committed = 1});
        tickUntilIdle();
        // Counts in the whole text, so a letter that went anywhere in it would be noticed.
        return std::ranges::count(ShownText(doc()), 'X');
    };
    editTextAt(doc(), at(0, 3));
    CFrame& drawing = *insertObject(doc(), {.kind = ObjectKind::ellipse});
    EXPECT_EQ(typeX(), 1) << "one writes on after it was put in";
    const VxRect box = doc().m_CmdEngine->docToScreenRect(drawing.m_pPage, drawing.m_rcFrame);
    tap({box.left, box.center().y});  // on its line, as it is not filled
    ASSERT_EQ(doc().m_ObjectSelection.getFirstFrame(), &drawing);
    // Still the one X from before: with the drawing selected, the letter goes neither into it nor
    // into the text.
    EXPECT_EQ(typeX(), 1);
}

TEST_F(Finger, ChangesATableOnlyByItsHandlesOrAfterARest) {
    editTextAt(doc(), at(1, 0));
    CTable& table = AddTable(doc(), 3, 2);
    std::vector<CFrame*> cells = table.getCellFrames();
    // The six cells are numbered row by row, two to a row, so cell 2 begins the second row and
    // cell 5 is the last.
    const auto inCell = [&](int cell) { return pointOf({cells[cell]->getFirstLine(), 0}); };
    const auto heightOf = [&](int cell) { return cells[cell]->m_pCell->getRect().height(); };
    const int32_t height = heightOf(0);
    const auto bottomOf = [&](int cell) {
        const VxRect rect =
            doc().m_CmdEngine->docToScreenRect(cells[cell]->m_pPage, cells[cell]->m_pCell->getRect());
        return VxPoint(rect.center().x, rect.bottom - 1);
    };
    editTextAt(doc(), {cells[0]->getFirstLine(), 0});
    // Both points are worked out once, before the first round. They stay right because each round
    // ends with a swipe that takes the view back to the start.
    for (const VxPoint from : {inCell(0), bottomOf(0)}) {
        swipe(from, {from.x, from.y - 50});
        EXPECT_EQ(scrolled(), 50);
        EXPECT_EQ(heightOf(0), height);
        EXPECT_EQ(caret().getFrame(), cells[0]);
        swipe({200, 100}, {200, 400});
    }
    // The same border that only scrolled above is moved after a rest. The 60 is in pixels, while
    // the height is in the units of the document.
    restAndDrag(bottomOf(0), {bottomOf(0).x, bottomOf(0).y + 60});
    EXPECT_GT(heightOf(0), height + 300);

    CTableSelection& selection = *doc().m_TableSelection;
    selection.select(*cells[2]->m_pCell, *cells[2]->m_pCell);
    // Worked out only now, because the taller first row has pushed this cell down.
    const VxRect low = doc().m_CmdEngine->docToScreenRect(cells[2]->m_pPage, cells[2]->m_pCell->getRect());
    swipe(low.center(), inCell(5));
    // A swipe that starts in a selected cell stretches the selection to cell 5 without a rest, and
    // the row keeps its height.
    EXPECT_EQ(heightOf(2), height);
    EXPECT_EQ(selection.getFocusCell(), cells[5]->m_pCell);
}

}  // namespace
}  // namespace kx

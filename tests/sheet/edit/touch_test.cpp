// Gestures, on sheets of both directions.
#include "engine/common/screen.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "engine/sheet/shapes/shape_placement.h"
#include "tests/sheet/edit/edited_book.h"

namespace kx::sheet {
namespace {

// Plays touches on a sheet and checks the selection, sizes, objects and reports to the app that
// come of them. Each test runs for a sheet that reads from left to right and one from right to
// left, so horizontal steps go through further() and edgeBehind(), which mirror them. Points are
// taken from the current layout at the moment of use, as scrolling, sizing and zooming move the
// cells. A drag alone selects or scrolls, while a finger that first rests can also fill, move and
// size.
class Gesture : public EditedBook, public testing::WithParamInterface<bool> {
protected:
    Gesture() { sheet().window.rightToLeft = GetParam(); }

    // So many pixels towards the later columns.
    static VxPoint further(VxPoint point, int32_t pixels) {
        // In a sheet from right to left later columns have a smaller x, hence the sign.
        return {point.x + (GetParam() ? -pixels : pixels), point.y};
    }
    VxPoint edgeBehind(const char* column) {
        const SheetRect box = boxOf(column);
        // The last pixel that still belongs to the column, on the side of the next one: box.x when
        // mirrored, otherwise one less than the exclusive right end. The y of 5 lies within the
        // headings.
        return {GetParam() ? box.x : box.right() - 1, 5};
    }
    void dragAfterRest(VxPoint from, VxPoint to) {
        touch(Touch::down, from);
        // Sent where the finger went down and before it moves, this stands for resting there.
        // drag() goes without it.
        touch(Touch::endSelection, from);
        touch(Touch::move, to);
        touch(Touch::up, to);
    }
    void hold(const char* address) {
        // Like a drag after a rest, but the finger lifts where it was put down.
        for (Touch kind : {Touch::down, Touch::endSelection, Touch::up}) touch(kind, middleOf(address));
    }
};
// Runs each test with false and with true, the value that GetParam() gives.
INSTANTIATE_TEST_SUITE_P(RightToLeft, Gesture, testing::Bool());

TEST_P(Gesture, SelectsCellsAndLines) {
    tap("B2");
    tap("C4", kShift);
    EXPECT_EQ(selected(), "B2:C4");
    drag(handle(), middleOf("E7"));
    EXPECT_EQ(selected(), "B2:E7");
    tap("G9", kControl);
    // The control key keeps the earlier range and adds another, so there are two.
    EXPECT_EQ(frame->selection().ranges().size(), 2u);
    drag({middleOf("B1").x, 5}, {middleOf("D1").x, 5});
    EXPECT_EQ(frame->selection().activeRange(), Cells("B:D"));

    // This starts on a cell outside the selection and so scrolls: ten rows up with the finger
    // brings row index 10 to the top, and the selection stays.
    drag(middleOf("F20"), middleOf("F10"));
    EXPECT_EQ(frame->selection().activeRange(), Cells("B:D"));
    EXPECT_EQ(sheet().window.firstVisible.row, 10);
    EXPECT_FALSE(frame->isModified());

    // Four pixels are too few for a drag and count as a tap.
    drag(middleOf("C15"), further(middleOf("C15"), 4));
    EXPECT_EQ(selected(), "C15");
}

// Which then has more pixels.
TEST_P(Gesture, AFingerReachesAsFarOnAFineScreen) {
    const int32_t usual = sheet().getColumnWidth(1);
    for (const auto& [dpi, isReached] : {std::pair(240, false), {560, true}}) {
        SetScreenDpi(dpi);
        select("B:B");
        // Starts 9 pixels before the edge, which is out of reach at 240 dpi and within it at 560.
        // The reach grows with the number of pixels to the inch.
        drag(further(edgeBehind("B1"), -9), further(edgeBehind("B1"), 11));
        EXPECT_EQ(sheet().getColumnWidth(1) > usual, isReached) << dpi;
    }
    // The setting isn't the fixture's own, so it is put back for what runs next.
    SetScreenDpi(96);
}

TEST_P(Gesture, SizesHidesAndRevealsColumns) {
    const int32_t usual = sheet().getColumnWidth(1);
    // A scroll may begin on any edge.
    drag(edgeBehind("B1"), further(edgeBehind("B1"), -25));
    select("A:C");
    // B lies inside the selected columns, so its edge isn't the end of the selection and can't be
    // caught without a rest.
    drag(edgeBehind("B1"), further(edgeBehind("B1"), -25));
    EXPECT_FALSE(frame->isModified());
    select("B:B");
    // Starts 4 pixels before the edge, and just the distance counts: 20 pixels at 15 twips each,
    // for 96 dpi, make 300.
    drag(further(edgeBehind("B1"), -4), further(edgeBehind("B1"), 16));
    EXPECT_EQ(sheet().getColumnWidth(1), usual + 300);
    // Further back than the column is wide, which hides it instead of giving it a negative width.
    drag(edgeBehind("B1"), further(edgeBehind("B1"), -120));
    EXPECT_TRUE(sheet().isColumnHidden(1));
    tap("E9");
    // A and the hidden B share this edge. Two pixels past it is B's side, so B comes back, 40 * 15
    // = 600 twips wide, and A keeps its width.
    dragAfterRest(further(edgeBehind("A1"), 2), further(edgeBehind("A1"), 42));
    EXPECT_EQ(sheet().getColumnWidth(1), 600);
    EXPECT_EQ(sheet().getColumnWidth(0), usual);

    select("3:4");
    drag(handle(), {handle().x, handle().y + 20});
    // Both selected rows take on the added 20 pixels, 300 twips each, though the handle belongs to
    // the last.
    EXPECT_EQ(sheet().getRowHeight(2) + sheet().getRowHeight(3), 1200);
    enter("A1", "A text that is rather long");
    // On an edge this gesture fits the column to its text.
    touch(Touch::select, edgeBehind("A1"));
    EXPECT_GT(sheet().getColumnWidth(0), 2 * usual);

    const SheetRect corner = frame->view().getLayout().getCornerRect();
    const VxPoint edge(GetParam() ? corner.x : corner.right() - 1, 5);
    // The drag ends where the corner would be 100 pixels wide. That becomes the width of the
    // columns without one of their own: F gets 100 * 15 = 1500, while B keeps its 600.
    dragAfterRest(edge, further(edge, 100 - corner.width));
    EXPECT_EQ(sheet().getColumnWidth(5), 1500);
    EXPECT_EQ(sheet().getColumnWidth(1), 600);
}

// The other handle is that of the corner between the headings.
TEST_P(Gesture, LinesHaveAHandleOnlyWhileItCanBeDragged) {
    const auto handleCount = [] { return Globals().notifications.selection.handleCount; };
    select("3:4");
    EXPECT_EQ(handleCount(), 2);
    ask(EventCode::focusSheet);
    // An entry that has begun a formula takes the drags for itself, so the handle for sizing goes
    // away until it is cancelled.
    type("=");
    EXPECT_EQ(handleCount(), 1);
    press(FieldAction::cancel);
    ask(EventCode::protectSheet);
    EXPECT_EQ(handleCount(), 1);
    // Protection takes the handle from rows, which can't be sized now, but not from cells, whose
    // handle selects.
    select("B2");
    EXPECT_EQ(handleCount(), 2);
}

TEST_P(Gesture, TheAppHearsWhatADragChanges) {
    // A reference, so each check below reads what was reported last.
    const SelectionReport& report = Globals().notifications.selection;
    // Leaves the finger down, since the second rectangle is to be read during the drag. Each use
    // ends with a cancel, except where another gesture must follow unchanged.
    const auto dragTo = [&](VxPoint from, VxPoint to) {
        touch(Touch::down, from);
        EXPECT_EQ(report.secondaryKind, 0);
        touch(Touch::move, to);
    };
    select("B:C");
    // Copied, because the report changes while the drag goes on and the widths are compared
    // afterwards.
    const VxRect columns = report.rectangle;
    dragTo(handle(), further(handle(), 30));
    EXPECT_EQ(report.secondaryKind, 2);
    EXPECT_EQ(report.secondaryRectangle.width(), columns.width() + 30);
    EXPECT_EQ(report.secondaryRectangle.top, columns.top);
    touch(Touch::cancel, {});
    // E isn't selected and its edge isn't caught without a rest, so there is no change to show.
    dragTo(edgeBehind("E1"), further(edgeBehind("E1"), 30));
    EXPECT_EQ(report.secondaryKind, 0);
    touch(Touch::cancel, {});

    xlsShapeBase& shape = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
    shape.setAnchorPosition({2, 2, 4, 8});
    tap("C4");
    const VxRect box = report.rectangle;
    dragTo(middleOf("D5"), {middleOf("D5").x, middleOf("D5").y + 40});
    EXPECT_EQ(report.secondaryKind, 1);
    // During the drag the first rectangle stays where the object was, and the second shows it 40
    // pixels lower.
    EXPECT_EQ(report.position, box.topLeft());
    EXPECT_EQ(report.secondaryRectangle.top, box.top + 40);
    touch(Touch::cancel, {});
}

TEST_P(Gesture, NothingIsShownOrCaughtBeneathFrozenCellsAndHeadings) {
    const auto setScrollPosition = [&](int32_t row) {
        frame->view().setScrollPosition({row, 0});
        // The view is scrolled directly here and not by a gesture, so the overlay has to be
        // published by hand before the report is read.
        publishOverlay(*frame);
    };
    const SelectionReport& report = Globals().notifications.selection;
    tap("C5");
    type("=SUM(A1");
    setScrollPosition(40);
    // Where the corner of the reference's frame would be if A1 stood in row 41. Since A1 is
    // scrolled away, a drag from there must leave the entry alone.
    const VxPoint corner(boxOf("A1").right(), middleOf("A41").y);
    drag(corner, {corner.x, corner.y + 100});
    EXPECT_EQ(field, "=SUM(A1");
    press(FieldAction::cancel);

    sheet().window.setFrozen({}, 3, 0);
    select("B6");
    setScrollPosition(3);
    EXPECT_EQ(report.kind, 1);
    EXPECT_EQ(report.handleCount, 2);
    tap("D8", kControl);
    // With two ranges selected one handle fewer is reported.
    EXPECT_EQ(report.handleCount, 1);
    select("B6");
    setScrollPosition(40);
    // B6 has gone beneath the three frozen rows, so neither the cell nor its handle is reported.
    EXPECT_EQ(report.kind, 0);
    EXPECT_EQ(report.handleCount, 1);

    xlsShapeBase& shape = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
    shape.setAnchorPosition({1, 3, 4, 10});
    frame->selection().selectShape(shape);
    // The object starts at row index 3 and so reaches up beneath the frozen rows.
    setScrollPosition(7);
    EngineBitmap picture;
    picture.create(800, 600);
    picture.fill(0xFFFFFF);
    paintOverlays(*frame, picture);
    const uint16_t* row = picture.pixels()->row16(middleOf("A2").y);
    // The picture was filled with white, so a row of pixels through the frozen A2 has to be white
    // all the way: nothing of the object's frame is painted there.
    EXPECT_EQ(std::count(row, row + 800, 0xFFFF), 800);
    drag(middleOf("C2"), {middleOf("C2").x, middleOf("C2").y + 60});
    EXPECT_FALSE(frame->isModified());
}

TEST_P(Gesture, ADragScrollsToWhatCannotBeSeen) {
    xlsShapeBase& shape = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
    shape.setAnchorPosition({2, 2, 4, 8});
    tap("C4");
    const VxPoint press = middleOf("D5");
    touch(Touch::down, press);
    // The finger stays near the lower edge and wavers by one pixel, so that each event is a
    // movement. Each of them may scroll a little further.
    for (int32_t i = 0; i < 30; ++i) touch(Touch::move, {press.x, 590 + i % 2});
    touch(Touch::up, {press.x, 590});
    EXPECT_GE(sheet().window.firstVisible.row, 29);
    EXPECT_GE(shape.anchor.firstRow, 50);
    // The object follows the scrolling and keeps its six rows, 8 - 2.
    EXPECT_EQ(shape.anchor.lastRow - shape.anchor.firstRow, 6);

    // From the cells that scroll, the next ones come before the frozen ones.
    sheet().window.setFrozen({}, 2, 0);
    frame->view().setScrollPosition({30, 0});
    select("B35");
    // The target is a frozen row, but the selection began among those that scroll. It therefore
    // goes one row back, to row 30, instead of jumping to row 1.
    drag(handle(), middleOf("B1"));
    EXPECT_EQ(selected(), "B30:B35");
    EXPECT_EQ(sheet().window.firstVisible.row, 29);
}

TEST_P(Gesture, AHeldSelectionFillsAndMoves) {
    fill("B2:B3", {"1", "2"});
    enter("A1", "=B3");
    select("B2:B3");
    hold("B2");
    touch(Touch::down, handle());
    touch(Touch::move, middleOf("B9"));
    // A cancelled drag leaves the selection as it was before the finger went down, and the hold
    // lasts, as the next drag shows.
    touch(Touch::cancel, {});
    EXPECT_EQ(selected(), "B2:B3");
    drag(handle(), middleOf("C6"));
    // The target lies lower and one column over, but filling keeps to one direction: 1 and 2
    // continue downwards to 5, and C stays empty.
    EXPECT_EQ(shown("B5:C6"), "4 _|5 _");

    // Just inside the upper edge, where a held selection is caught for moving and not for filling.
    const VxPoint border(middleOf("B2").x, boxOf("B2").y + 2);
    drag(border, {middleOf("D3").x, boxOf("D3").y + 2});
    EXPECT_EQ(selected(), "D3:D7");
    // A1 referred to B3, which went two columns over and one row down with the others, so it now
    // names D4.
    EXPECT_EQ(entries("A1:B2"), "=D4 _|_ _");
    // One step for the move and one for the fill.
    ask(EventCode::undo);
    ask(EventCode::undo);
    EXPECT_EQ(selected(), "B2:B3");
    EXPECT_EQ(shown("B3:B4"), "2|_");
}

TEST_P(Gesture, WhatIsDoneNextEndsAHold) {
    fill("B2:B3", {"1", "2"});
    // A tap, a command, a key, finishing an entry, a tap on the held cell itself, and scrolling
    // away and back: each must end the hold.
    const std::function<void()> actions[] = {[&] { tap("B3"); },
                                             [&] { ask(EventCode::copy); },
                                             [&] { ask(EventCode::caretDown); },
                                             [&] { frame->finishCellEdit(); },
                                             [&] { tap("B2"); },
                                             [&] {
                                                 drag(middleOf("E9"), middleOf("E4"));
                                                 drag(middleOf("E9"), middleOf("E24"));
                                             }};
    for (const auto& act : actions) {
        select("B2");
        hold("B2");
        act();
        const std::string before = dump();
        const VxPoint border(middleOf(selected()).x, boxOf(selected()).y + 2);
        // The same two drags that move and fill during a hold. They may still scroll or select,
        // but the contents have to stay the same.
        drag(border, {border.x, border.y + 100});
        drag(handle(), {handle().x, handle().y + 100});
        EXPECT_EQ(dump(), before);
        frame->view().setScrollPosition({});
    }
}

TEST_P(Gesture, WhileAnObjectIsSelectedNoCellIs) {
    xlsDrawingList::of(sheet())
        .append(ShapeFactory(kRectangleShape, sheet()))
        ->setAnchorPosition({2, 2, 4, 8});
    fill("A1:A2", {"1", "2"});
    select("A1:A2");
    tap("C4");
    // Cells were selected before the object was tapped. These commands work on cells and must not
    // fall back on the earlier selection.
    for (EventCode command : {EventCode::clearContents, EventCode::insertRows, EventCode::shiftCells,
                              EventCode::mergeSheetCells, EventCode::sheetFunction, EventCode::showRows})
        EXPECT_EQ(ask(command), kNothingDone) << Number(command);
    // This one does apply to an object and deletes it, while A1 and A2 keep their numbers.
    EXPECT_EQ(ask(EventCode::clearAll), kDone);
    EXPECT_TRUE(xlsDrawingList::objectsOf(sheet()).empty());
    EXPECT_EQ(shown("A1:A3"), "1|2|_");
}

TEST_P(Gesture, AnObjectIsMovedSizedCopiedAndDeleted) {
    xlsShapeBase& shape = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
    shape.setAnchorPosition({2, 2, 4, 8});
    // Worked out anew at each call, since the object moves and is even replaced on the way.
    const auto box = [&] { return frameInView(frame->view().getLayout(), shape); };
    const SheetRect before = box();
    tap("C4");
    EXPECT_EQ(nameBox, "Rectangle 1");
    EXPECT_TRUE(Globals().notifications.selection.objectMode);
    drag(middleOf("D5"), middleOf("E7"));
    // From D5 to E7 is two rows of 20 pixels each.
    EXPECT_EQ(box().y, before.y + 40);
    drag({box().centerX(), box().bottom()}, {box().centerX(), box().bottom() + 20});
    EXPECT_EQ(box().height, before.height + 20);

    ask(EventCode::cut);
    EXPECT_EQ(result.clipboard.text, "Shape 1");
    ask(EventCode::paste, ClipboardEvent{.text = "Shape 1"});
    ask(EventCode::paste, ClipboardEvent{.text = "Shape 1"});
    // Two pastes after the cut make two objects; deleting the selected one leaves one, with the
    // height it was given before.
    ask(EventCode::deleteObject);
    ASSERT_EQ(xlsDrawingList::objectsOf(sheet()).size(), 1u);
    EXPECT_EQ(frameInView(frame->view().getLayout(), *xlsDrawingList::objectsOf(sheet())[0]).height,
              before.height + 20);
    while (frame->history.editToUndo()) ask(EventCode::undo);
    // The object was appended directly to the list and not by a command, so undoing everything
    // leaves it there, at its first place and size.
    ASSERT_EQ(xlsDrawingList::objectsOf(sheet()).size(), 1u);
    EXPECT_EQ(box(), before);
}

TEST_P(Gesture, TheActiveCellIsInViewWhenTheScreenHasGotSmaller) {
    // One cell above and to the left of the scrolled view, one further down, and one that is also
    // far to the right.
    for (const char* cell : {"C3", "C60", "Z60"}) {
        frame->resizeView({800, 600}, 96);
        frame->view().setScrollPosition({30, 3});
        select(cell);
        frame->resizeView({800, 300}, 96);
        SheetRect seen = boxOf(cell);
        // intersectWith() cuts the box down to the area of the cells and has to come first; if it
        // is still the whole box, no part of the cell is covered.
        EXPECT_TRUE(seen.intersectWith(frame->view().getLayout().cellArea()) && seen == boxOf(cell)) << cell;
        frame->view().setScrollPosition({0, 0});
        frame->resizeView({900, 600}, 96);
        // A view that gets larger is not scrolled to the active cell, even though row 60 is out of
        // sight.
        EXPECT_EQ(frame->view().getLayout().rows.firstVisible(), 0);
    }
}

TEST_P(Gesture, ADragChangesOnlyWhatItMovesWhateverTheZoom) {
    xlsShapeBase& shape = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
    // Fractions put the corners inside cells, where rounding to pixels at a small zoom would show.
    shape.setAnchorPosition({2.1, 2.1, 4.5, 8.7});
    frame->applyZoom(30);
    tap("C5");
    const auto box = [&] { return frameInView(frame->view().getLayout(), shape); };
    const SheetRect before = shape.frameInTwips();
    for (const char* cell : {"H12", "F20", "L9"}) drag({box().centerX(), box().centerY()}, middleOf(cell));
    const SheetRect after = shape.frameInTwips();
    EXPECT_NE(after.y, before.y);
    // Three drags across columns and rows may not add up rounding errors: the size stays within 4
    // twips.
    EXPECT_NEAR(after.width, before.width, 4);
    EXPECT_NEAR(after.height, before.height, 4);

    ShapeAnchor placed = shape.anchor;
    drag({box().centerX(), box().bottom()}, {box().centerX(), box().bottom() + 30});
    EXPECT_GT(shape.anchor.lastRow, placed.lastRow);
    // The two fields that the lower edge may change are taken over, so the comparison fails if any
    // other part of the anchor has changed.
    placed.lastRow = shape.anchor.lastRow;
    placed.dy2 = shape.anchor.dy2;
    EXPECT_EQ(shape.anchor, placed);
}

}  // namespace
}  // namespace kx::sheet

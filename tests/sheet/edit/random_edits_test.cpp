// Thousands of random edits: undoing gives each earlier workbook, redoing each later one, the values are
// always those of a full recalculation, and a saved file gives the same workbook again. KX_WORKBOOK names a
// file to begin with in place of an empty workbook.
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/office/workbook_file.h"
#include "engine/office/workbook_save.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "engine/sheet/view/auto_fit.h"
#include "tests/sheet/edit/random_user.h"
#include "tests/support/independent.h"

namespace kx::sheet {
namespace {

// Plays random edits on a workbook and compares its whole state as a string. play records state()
// after the edits, walks back over this record with undo and forward with redo, and has
// saveAndCompare write and reread the last state. state() recalculates as well, so unless results
// are left out, each call also checks those that the edits left. The other tests send events in
// any order and check which steps the history keeps.
class RandomEdits : public RandomUser {
protected:
    void addWhatCannotBeTyped() {
        xlsWorkbook& workbook = frame->getWorkbook();
        workbook.defineName("Area", u"Sheet1!$B$2:$C$6");
        // Rows and columns count from 0, so 9, 4 is E10, the first cell of the block E10:E11.
        sheet().setFormula(9, 4, u"A1:A2*2", {.kind = FormulaKind::Array, .arrayBlock = Cells("E10:E11")});
        sheet().createCellAt(5, 5).setStoredFormula({"NEWER(B2:C9)"});
        sheet().hyperlinks.push_back({Cells("C3"), xlsHyperlink::kWebAddress, "http://example.org"});
        xlsDrawingList::of(sheet())
            .append(ShapeFactory(kRectangleShape, sheet()))
            ->setAnchorPosition({1, 6, 3, 9});
        // Index 0 is the rectangle just added only if the sheet had no shape before.
        xlsDrawingList::objectsOf(sheet())[0]->name = "Box";
    }

    // A view fits rows when it shows them, which is no edit: rows that grew for a column stay as high when
    // undo hides it. Formulas in a circle have no value of their own.
    std::string state() {
        xlsWorkbook& workbook = frame->getWorkbook();
        workbook.recalculateIfAutomatic();
        // Asked after the recalculation, so that the answer fits the formulas as they are now.
        const bool hasCircle = workbook.getFormulaEngine().circularFound();
        std::string all;
        for (const auto& each : workbook.sheets()) {
            AutoFit(*each).autoFitRows(0, 99, AutoFit::Rows::automatic);
            for (const auto& object : xlsDrawingList::objectsOf(*each))
                all += NameOf(object->anchor) + ' ' + std::to_string(object->anchor.dx2) + '\n';
            all += testing::PrintToString(each->pageSetup.rowBreaks) + '\n';
        }
        if (!hasCircle && !keepsResults) {
            ++recalculations;
            // This dump holds the results as the edits left them. Everything is then marked as
            // changed and calculated again, so a cell that an edit failed to update shows up as a
            // difference.
            const std::string before = dump();
            workbook.markChanged();
            workbook.recalculateNow();
            EXPECT_EQ(dump(), before);
            return all + before;
        }
        // Such results may differ between two equal states, so they are emptied and only the rest
        // is compared. The markChanged below is needed to have them calculated again.
        for (const auto& each : workbook.sheets()) {
            each->cells.forEachCell(xlsCellRange::wholeSheet(), [](int32_t, int32_t, xlsCell& cell) {
                if (cell.hasFormula()) cell.setResult({});
            });
        }
        all += dump();
        workbook.markChanged();
        return all;
    }

    void play(int32_t rounds) {
        // A round may make 40 steps, and undo has to reach the first of them, so none may drop
        // out.
        frame->history.setLimit(xlsSUndoManager::kHighestLimit);
        for (int32_t round = 0; round < rounds && !HasFailure(); ++round) {
            // Makes states[0] the furthest point that undo can reach. The cells stay, so each
            // round goes on from the workbook of the round before.
            frame->history.discardAll();
            std::vector<std::string> states{state()};
            for (int32_t step = 0; step < 40; ++step) {
                const int64_t revision = frame->revision();
                const std::string done = edit();
                // Only an edit that raised the revision adds a state, and each state has to match
                // exactly one undo step. An edit that was refused must leave the state as it was.
                if (frame->revision() != revision)
                    states.push_back(state());
                else
                    ASSERT_EQ(state(), states.back()) << done << ", refused in round " << round;
            }
            // i is compared before it is lowered: three states give 1 and then 0, and a single
            // state gives no pass, so the unsigned i is never used after wrapping around.
            for (size_t i = states.size() - 1; i-- > 0;) {
                ASSERT_EQ(ask(EventCode::undo), kDone);
                ASSERT_EQ(state(), states[i]) << "undo " << i << " in round " << round;
            }
            ASSERT_EQ(ask(EventCode::undo), kNothingDone);
            for (size_t i = 1; i < states.size(); ++i) {
                ASSERT_EQ(ask(EventCode::redo), kDone);
                ASSERT_EQ(state(), states[i]) << "redo " << i << " in round " << round;
            }
            saveAndCompare();
        }
    }

    void saveAndCompare() {
        ASSERT_TRUE(WorkbookSave(frame->getWorkbook(), folder / "a.xlsx", WorkbookFormat::xlsx));
        // One of the strings below anywhere in this dump, even in a typed text, ends the check
        // here; the saving itself has been asserted by then.
        const std::string before = savedDump(frame->getWorkbook());
        // A relative reference may reach around the edge of the sheet; it is read with its corners in order.
        // One to a deleted sheet loses its cells.
        for (const char* reference : {"AVL", "655", "#REF!$"})
            if (before.find(reference) != before.npos) return;
        EXPECT_EQ(savedDump(*WorkbookOpen(folder / "a.xlsx")), before);
    }

    TestFolder folder;
    int32_t recalculations = 0;
    bool keepsResults = false;  // a file may have formulas on the clock
};

TEST_F(RandomEdits, AreUndoneAndRedoneExactly) {
    if (const char* path = std::getenv("KX_WORKBOOK")) {
        open(WorkbookOpen(path));
        frame->getWorkbook().loadAllSheets();
        for (const auto& each : frame->getWorkbook().sheets()) each->protectedFlag = false;
        // state() then never counts a recalculation, so this branch has to return before the count
        // is checked at the end.
        keepsResults = true;
        return play(1);
    }
    for (uint32_t seed = 1; seed <= 20 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        // Seeded before each new book, so the seed in the trace is enough to play a failure again.
        random.seed(seed);
        open(NewBook());
        addWhatCannotBeTyped();
        play(3);
    }
    // Each of the 60 rounds calls state() at least 41 times, 2460 in all. The bound makes sure
    // that circles did not keep too many of these calls from the full comparison.
    EXPECT_GT(recalculations, 1000);
}

// Nothing waits for a gesture or an entry to end.
TEST_F(RandomEdits, MayComeInAnyOrder) {
    using enum EventCode;
    using SheetAction = EditSheetsEvent::Action;
    addWhatCannotBeTyped();
    EngineBitmap screen;
    screen.create(800, 600);
    for (int32_t step = 0; step < 6000; ++step) {
        // At the far end of a sheet, sums only take time.
        if (!xlsCellRange(0, 0, 200, 200).contains(frame->selection().activeCell())) {
            press(FieldAction::cancel);
            select("A1");
            frame->view().setScrollPosition({});
        }
        // Random points would seldom hit the small selection handle, so it is aimed at on purpose
        // whenever it is there and the draw gives 0.
        const std::optional<VxPoint> corner = getSelectionHandle(frame->view().getLayout());
        const VxPoint point = corner && below(3) == 0 ? *corner : anyPoint();
        switch (below(16)) {
            case 0:
                type(coin() ? anyEntry() : field + oneOf({"+", "(", "=A1:B2", ","}));
                break;
            case 1:
                press(static_cast<FieldAction>(below(7)));
                break;
            case 2:
                ask(oneOf({caretUp, caretDown, caretLeft, caretRight, caretHome}),
                    KeyEvent{.extend = coin()});
                break;
            case 3:
                ask(oneOf({undo, redo, cut, copy, focusSheet, deleteCharacter, mergeSheetCells, sheetFunction,
                           freezePanes}));
                break;
            case 4:
                // The two ends are drawn apart, so the caret may start at -1, run backwards or lie
                // beyond the end of the field.
                caret = {below(12) - 1, below(12) - 1};
                break;
            case 5:
                showSheet(below(frame->getTabCount()));
                break;
            case 6:
                // Below four tabs this inserts each time; from four on, a coin decides whether a
                // sheet is removed or moved at all.
                if (frame->getTabCount() < 4 || coin())
                    ask(editSheets,
                        EditSheetsEvent{.action = frame->getTabCount() < 4
                                                      ? SheetAction::insert
                                                      : oneOf({SheetAction::remove, SheetAction::move}),
                                        .position = uint16_t(below(4)),
                                        .copy = true});
                break;
            case 7:
                if (frame->selection().activeRange().cellCount() < 100)
                    ask(paste, ClipboardEvent{.text = coin() ? "" : "x"});
                break;
            case 8:
                paintOverlays(*frame, screen);
                break;
            default:
                // Down, move and up stand twice to come more often. Nothing pairs them, so an up
                // may come without a down.
                EditedBook::touch(oneOf({Touch::down, Touch::down, Touch::move, Touch::move, Touch::up,
                                         Touch::up, Touch::select, Touch::endSelection}),
                                  point, below(8) ? 0 : kControl);
        }
        if (!frame->controller.isEditing()) {
            // Outside an entry the field has to show the active cell. Within merged cells that is
            // the first cell of the block, wherever the active one lies.
            const xlsCellRange active = sheet().merged.enclose(xlsCellRange(frame->selection().activeCell()));
            ASSERT_EQ(field, frame->selection().shapes().empty()
                                 ? Utf16ToUtf8(getEditText(sheet(), active.firstRow, active.firstCol))
                                 : "")
                << step;
        }
    }
}

TEST_F(RandomEdits, TheHistoryKeepsItsLimitAndOutlivesASheet) {
    for (int32_t value = 1; value <= 12; ++value) {
        showSheet(value % 2);
        enter("A1", std::to_string(value));
    }
    // The 12 is undone and then followed by a new step, so no redo may bring it back.
    ask(EventCode::undo);
    showSheet(1);
    ask(EventCode::editSheets, EditSheetsEvent{.action = EditSheetsEvent::Action::remove, .position = 1});
    enter("A1", "13");
    // Ten steps are left: the 13, the removal and the entries 11 to 4. Undoing 11 shows the 9
    // before it on the same sheet, undoing 10 the 8 on the other. Redo runs from 4 to 11, and _ is
    // A1 of the sheet shown once the removal is done again.
    std::string values;
    while (ask(EventCode::undo) == kDone) values += shown("A1") + ' ';
    while (ask(EventCode::redo) == kDone) values += shown("A1") + ' ';
    EXPECT_EQ(values, "_ 11 9 8 7 6 5 4 3 2 4 5 6 7 8 9 10 11 _ 13 ");
}

}  // namespace
}  // namespace kx::sheet

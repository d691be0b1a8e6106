/*
 * Carries out commands on whole sheets, such as inserting, deleting, moving and renaming them, and
 * also page breaks, protection, comments, undo and redo. editSheets passes a request to EditSheet,
 * which finds the sheet of the tab and picks the function; changes to the list of sheets then run
 * inside ChangeSheetList. Some parts of a step are functions that run at once and again at each
 * undo and redo, so they must either swap two states or be harmless to repeat. undo and redo meet
 * in Step, which chooses the sheet to show before and after the step.
 */
#include "engine/api/protocol/app_codes.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/edit/sheet_copy.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/shape_placement.h"

namespace kx::sheet {

namespace {

// A part of the step `edit` that runs now, and again at each undo and redo.
void DoAndRecord(xlsSheet& sheet, xlsSSUndoableEdit& edit, std::function<void()> exchange) {
    // Runs before the function is moved into the edit, so that what this first run stores inside
    // it, such as the old name of a sheet, goes along and is there for the undo.
    exchange();
    edit.willChange(sheet, std::move(exchange));
}

// What names sheets by their place among the tabs starts anew.
int32_t ChangeSheetList(xlsFrame& frame, const xlsFrame::Change& apply) {
    return frame.record([&](xlsSSUndoableEdit& edit) {
        // Keeps no state of its own: resetting has the same effect however often it runs, so one
        // function serves for doing, undoing and redoing.
        DoAndRecord(frame.getActiveSheet(), edit, [&frame] {
            frame.resetFind();
            frame.sortRange.reset();
        });
        return apply(edit);
    });
}

// Formulas stored as text contain sheet names, also those on the clipboard.
void RewriteCopies(xlsFrame& frame, const FormulaRewrite& rewrite) {
    frame.clipboard.forEachKeptCell([&](xlsCell& cell) {
        if (const StoredFormula* stored = cell.storedFormula())
            cell.setStoredFormula({rewrite(stored->text.view()), stored->arrayBlock});
    });
}

int32_t RenameSheet(xlsFrame& frame, xlsSheet& sheet, const RefString& name) {
    const xlsSheet* namesake = frame.getWorkbook().findSheet(name.view());
    if (!xlsSheet::isValidName(name.view())) return kNothingDone;
    // Finding the sheet itself under the name is no clash. An unchanged name then ends below as
    // done, without an undo step.
    if (namesake && namesake != &sheet) return kSheetRefused;
    if (name == sheet.name()) return kDone;
    return ChangeSheetList(frame, [&](xlsSSUndoableEdit& edit) {
        const BoundsLifted lifted;
        // `other` holds the name to be given next. Renaming Sheet1 to Data leaves Sheet1 in it,
        // the undo gives that back and leaves Data, and so on; this is why the function is
        // mutable.
        DoAndRecord(sheet, edit, [&frame, &sheet, other = name]() mutable {
            // Made while the sheet still has its present name, and used for clipboard formulas and
            // links before renameSheet changes it.
            const FormulaRewrite rewrite = RenamingSheet(sheet, other);
            RewriteCopies(frame, rewrite);
            frame.clipboard.forEachKeptLink([&](xlsHyperlink& link) { link.rewriteLocation(rewrite); });
            for (const auto& each : sheet.workbook().sheets())
                for (const auto& object : xlsDrawingList::objectsOf(*each))
                    object->link.rewriteLocation(rewrite);
            const RefString now = sheet.name();
            // Passes on the new name and puts the old one in its place in one go.
            sheet.renameSheet(std::exchange(other, now));
        });
        return kDone;
    });
}

int32_t InsertSheet(xlsFrame& frame, const EditSheetsEvent& request) {
    xlsWorkbook& workbook = frame.getWorkbook();
    const RefString name = Utf8ToRefString(request.name);
    // An empty name is allowed: the sheet then keeps the one it has after insertSheets. A name
    // that is given has to be valid and not in use.
    if (!request.name.empty() && (!xlsSheet::isValidName(name.view()) || workbook.findSheet(name.view())))
        return kSheetRefused;
    const xlsSheet* behind = frame.getSheetOfTab(request.position);
    // A tab's number need not be the index in the workbook, so the sheet at that tab is asked for
    // its index. If there is no such tab, the new sheet goes to the end.
    const int32_t index = behind ? behind->index() : workbook.sheetCount();
    xlsSheet& shown = frame.getActiveSheet();
    const int32_t status = ChangeSheetList(frame, [&](xlsSSUndoableEdit& edit) {
        {
            // Covers only the insertion; copying the contents below runs with the bounds in force
            // again.
            const BoundsLifted lifted;
            if (!workbook.insertSheets(index, 1, &edit)) return kNothingDone;
        }
        xlsSheet& added = *workbook.getSheet(index);
        if (!request.name.empty()) added.setName(name);
        // The copy is made from the sheet that is shown, not from the one at the requested
        // position.
        if (request.copy) CopySheet(shown, added);
        edit.showInstead(shown, added);
        return kDone;
    });
    // The view changes over only after the whole change has succeeded; otherwise it stays on the
    // sheet it showed.
    if (status == kDone) frame.view().setActiveSheet(*workbook.getSheet(index));
    return status;
}

// A chart whose cells go shows what they had last.
void KeepLastValues(chart::xlsChartObject& object, const xlsSheet& leaving) {
    // One area on the leaving sheet is enough, even if the formula also refers to others.
    const auto isShown = [&](const chart::xlsSeriesFormula& source) {
        return std::ranges::any_of(source.areas(object.sheet()),
                                   [&](const SheetArea& area) { return area.sheet == &leaving; });
    };
    for (int32_t series = 0; series < object.getSeriesCount(); ++series) {
        for (size_t kind = 0; kind < chart::kValueKinds; ++kind) {
            chart::xlsSeriesFormula& source = object.refs[series].formulas[kind];
            // Has to run while the sheet still exists, because the values are read through the
            // formula that is about to lose its cells.
            if (isShown(source)) source.cache = object.itemsOf(series, static_cast<chart::ValueKind>(kind));
        }
    }
    object.chart.forEachCellText([&](const FormulaPtr& cell, RefString& own) {
        if (isShown({.formula = cell})) own = object.getCellText(cell, own);
    });
}

size_t SizeOf(const xlsSheet& sheet) {
    size_t cells = 0;
    sheet.cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t, int32_t, const xlsCell&) { ++cells; });
    // An estimate from the number of cells alone: 1000 cells count as 1000 times the size of
    // xlsCell, without texts or drawings.
    return cells * sizeof(xlsCell);
}

int32_t deleteSheet(xlsFrame& frame, xlsSheet& sheet, int32_t tab) {
    // The last remaining tab cannot be deleted, which also guarantees that the view has a
    // neighbour to go to.
    if (frame.getTabCount() < 2) return kSheetRefused;
    // If this ended half-way, formulas would refer to other sheets. Where memory is short, the history gives
    // way afterwards.
    const BoundsLifted lifted;
    xlsSheet& shown = frame.getActiveSheet();
    // Goes to the tab on the right, or on the left if this is the last one: of three tabs,
    // deleting tab 0 shows tab 1, and deleting tab 2 shows tab 1 as well. `shown` was taken
    // before, so the edit still knows the sheet to return to.
    if (&sheet == &shown)
        frame.view().setActiveSheet(*frame.getSheetOfTab(tab + 1 < frame.getTabCount() ? tab + 1 : tab - 1));
    return ChangeSheetList(frame, [&](xlsSSUndoableEdit& edit) {
        xlsWorkbook& workbook = frame.getWorkbook();
        for (const auto& other : workbook.sheets())
            for (const auto& object : xlsDrawingList::objectsOf(*other))
                if (auto* chart = chart::xlsChartObject::of(object.get())) KeepLastValues(*chart, sheet);
        // Charts and clipboard formulas are dealt with before deleteSheets, while the sheet and
        // its index are still valid.
        RewriteCopies(frame, RemovingSheets(workbook, sheet.index(), sheet.index()));
        edit.noteKept(SizeOf(sheet));
        edit.showInstead(shown, frame.getActiveSheet());
        return workbook.deleteSheets(sheet.index(), 1, &edit) ? kDone : kNothingDone;
    });
}

int32_t moveSheet(xlsFrame& frame, const xlsSheet& sheet, const EditSheetsEvent& request) {
    if (frame.getTabCount() < 2) return kSheetRefused;
    const xlsSheet* place = frame.getSheetOfTab(request.destination);
    if (!place) return kNoSuchSheet;
    return ChangeSheetList(frame, [&](xlsSSUndoableEdit& edit) {
        const BoundsLifted lifted;
        // `target` is used here as the number of sheets to move, beginning with this one; zero or
        // less counts as one.
        const int32_t count = std::max<int32_t>(request.target, 1);
        return frame.getWorkbook().moveSheets(sheet.index(), count, place->index(), &edit) ? kDone
                                                                                           : kNothingDone;
    });
}

int32_t EditSheet(xlsFrame& frame, const EditSheetsEvent& request) {
    using enum EditSheetsEvent::Action;
    if (request.action == insert) return InsertSheet(frame, request);
    xlsSheet* sheet = frame.getSheetOfTab(request.position);
    if (!sheet) return kNoSuchSheet;
    if (request.action == move) return moveSheet(frame, *sheet, request);
    // The order of the checks matters: a protected sheet may be moved, and a new one inserted
    // beside it, but it can be neither deleted nor renamed.
    if (sheet->protectedFlag) return kSheetIsProtected;
    if (request.action == remove) return deleteSheet(frame, *sheet, request.position);
    return request.action == rename ? RenameSheet(frame, *sheet, Utf8ToRefString(request.name))
                                    : kNothingDone;
}

void ShowSelection(xlsFrame& frame) {
    const std::span<xlsShapeBase* const> objects = frame.selection().shapes();
    if (objects.empty()) return frame.view().ensureCellVisible(frame.selection().activeCell());
    const xlsSheetLayout& layout = frame.view().getLayout();
    // An object that is partly in view is enough; the view does not scroll to show the rest.
    if (frameInView(layout, *objects.front()).intersects(layout.cellArea())) return;
    // As much of it as fits, from its first corner on.
    const xlsCellRange cells = cornersOf(frame.getActiveSheet(), objects.front()->anchor);
    for (const CellPosition corner : {cells.bottomRight(), cells.topLeft()})
        frame.view().ensureCellVisible(corner);
}

int32_t Step(xlsFrame& frame, const xlsSSUndoableEdit* next,
             xlsSheet& (xlsSSUndoableEdit::*sheetToShow)() const, void (xlsSUndoManager::*step)()) {
    if (frame.isAnySelectedSheetProtected()) return kSheetIsProtected;
    if (!next) return kNothingDone;
    frame.controller.cancelEdit();
    frame.view().setActiveSheet(next->sheet());
    // Asked for before the step runs, so that nothing is read from `next` afterwards, when the
    // history may have dropped it.
    xlsSheet& shown = (next->*sheetToShow)();
    {
        // Lifted for the step only, so that it is not broken off between two of its parts.
        const BoundsLifted lifted;
        (frame.history.*step)();
    }
    frame.view().setActiveSheet(shown);
    frame.noteStep();
    ShowSelection(frame);
    return kDone;
}

}  // namespace

int32_t editSheets(xlsFrame& frame, const EditSheetsEvent& request) {
    if (!frame.isComplete()) return kSheetsStillRead;
    // Moving a tab to its own place succeeds without an undo step.
    if (request.action == EditSheetsEvent::Action::move && request.position == request.destination)
        return kDone;
    return EditSheet(frame, request);
}

int32_t togglePageBreak(xlsFrame& frame) {
    return frame.change([&](xlsSSUndoableEdit& edit) {
        xlsPageSetup& setup = frame.getActiveSheet().pageSetup;
        edit.rememberValue(frame.getActiveSheet(), setup);
        const auto [row, col] = frame.selection().activeCell();
        // The sum makes both erasures run. If the active cell is C5 and only the break above row 5
        // exists, that one is removed and no column break is added; new breaks come only when
        // neither was there.
        if (setup.rowBreaks.erase(row) + setup.columnBreaks.erase(col) > 0) return kDone;
        // Nothing lies before the first row or column, so A1 gets no break at all.
        if (row > 0) setup.rowBreaks.insert(row);
        if (col > 0) setup.columnBreaks.insert(col);
        return kDone;
    });
}

int32_t toggleProtection(xlsFrame& frame) {
    // The active sheet decides the direction for the whole group, so sheets in different states
    // end up alike, apart from those kept by a password.
    const bool protects = !frame.getActiveSheet().protectedFlag;
    if (!protects && frame.getActiveSheet().hasProtectionPassword()) return kSheetIsProtected;
    // The protection is not recorded as a step, and the earlier steps are dropped with it.
    frame.history.discardAll();
    frame.selection().clearShapes();
    for (xlsSheet* sheet : frame.getSheetGroup()) {
        // When protection is taken off, sheets of the group that have a password stay protected.
        if (protects || !sheet->hasProtectionPassword()) sheet->setProtected(protects);
    }
    frame.noteChange();
    return kDone;
}

int32_t setComment(xlsFrame& frame, const std::string& text) {
    return frame.change([&](xlsSSUndoableEdit& edit) {
        CellCommentList& comments = frame.getActiveSheet().comments;
        if (frame.selectedRanges().empty()) return kNothingDone;
        edit.rememberValue(frame.getActiveSheet(), comments);
        // In a merged block the comment belongs to its top left cell, whichever cell is active.
        const CellPosition cell =
            frame.getActiveSheet().merged.enclose(xlsCellRange(frame.selection().activeCell())).topLeft();
        // An empty text removes the comment. If there was none to remove, nothing counts as
        // changed.
        const bool changed =
            text.empty() ? comments.remove(cell) : comments.addOrReplace(cell, Utf8ToRefString(text));
        return changed ? kDone : kNothingDone;
    });
}

int32_t undo(xlsFrame& frame, bool dropsRedo) {
    // What is being typed is the last thing that the user did.
    if (!dropsRedo && frame.controller.hasChanges()) {
        frame.controller.cancelEdit();
        ShowSelection(frame);
        return kDone;
    }
    return Step(frame, frame.history.editToUndo(), &xlsSSUndoableEdit::shownBefore,
                dropsRedo ? &xlsSUndoManager::undoAndDropRedo : &xlsSUndoManager::undo);
}

int32_t redo(xlsFrame& frame) {
    return Step(frame, frame.history.editToRedo(), &xlsSSUndoableEdit::shownAfter, &xlsSUndoManager::redo);
}

}  // namespace kx::sheet

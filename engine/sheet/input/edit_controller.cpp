/*
 * Carries one cell entry from its opening to its commit or cancellation; the text is in m_field,
 * the rest of the state in m_edit. open() records sheet, cell and selection, endEdit() returns to
 * them, and commitEdit() writes through enterText() to each sheet of the group inside one record.
 * saveWithEntry() uses the same enterText(), but with an edit of its own that is undone after the
 * save. While pointing, m_edit->pointed holds the span of the last inserted reference.
 * returnToCell(), entryText() and enterText() read m_edit unchecked, so they need an open entry.
 */
#include "engine/sheet/input/edit_controller.h"

#include <memory>
#include <string>

#include "engine/common/memory/heap_account.h"
#include "engine/common/scoped_value.h"
#include "engine/common/task/task.h"
#include "engine/sheet/edit/cell_entry.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/filtered_rows.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/within_file.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

namespace {

CellPosition EditedCellOf(const xlsSheet& sheet) {
    return sheet.merged.enclose(xlsCellRange(sheet.window.selection().activeCell())).topLeft();
}

struct Nesting {
    int32_t depth = 0;  // of parentheses
    bool isQuoted = false;
};

Nesting NestingAtEndOf(std::u16string_view text) {
    Nesting nesting;
    for (char16_t unit : text) {
        // A doubled quote inside a string toggles twice, so it leaves the state as it was.
        if (unit == '"') nesting.isQuoted = !nesting.isQuoted;
        // Parentheses inside strings do not count: `=IF(A1="(",` ends with depth 1. Surplus
        // closing ones make the depth negative.
        if (!nesting.isQuoted) nesting.depth += (unit == '(') - (unit == ')');
    }
    return nesting;
}

bool EndsWithOperator(std::u16string_view text) {
    constexpr std::u16string_view kOperators = u"&(*+,-/:;<=>^";
    // Trailing spaces and line breaks are skipped, so `=A1 + ` counts. Blank text gives npos and
    // false, and so does an operator inside an open string, as in `="a+`.
    const size_t last = text.find_last_not_of(u" \n");
    return last != text.npos && kOperators.find(text[last]) != kOperators.npos &&
           !NestingAtEndOf(text).isQuoted;
}

// The range for the inserted reference. Whole rows and columns, and a merged block, are represented by one
// cell.
xlsCellRange PointedRangeOf(const xlsSheet& sheet) {
    const xlsCellRange range = sheet.window.selection().activeRange();
    const xlsCellRange active = sheet.merged.enclose(xlsCellRange(sheet.window.selection().activeCell()));
    // A selection inside the active cell's merged block counts as one cell. Any other is widened
    // to take in the merged blocks it touches.
    const bool isOneCell = range.isWholeLines() || active.containsRange(range);
    return isOneCell ? xlsCellRange(active.topLeft()) : sheet.merged.enclose(range);
}

// Fills the selected range around the cell with its new value.
void fillSelection(xlsSheet& sheet, CellPosition from, xlsSSUndoableEdit& edit) {
    const xlsCellRange range = sheet.window.selection().activeRange();
    const xlsOperand value = sheet.valueAt(from.row, from.col);
    const CellBlock block(sheet, xlsCellRange(from));
    if (value.isEmpty() || range.isWholeLines() || !block.fits(sheet, range)) return;
    // The old contents must be remembered before the loop overwrites them, or undo could not bring
    // them back.
    edit.rememberCells(sheet, range);
    FilteredRows hidden(sheet, range);
    for (xlsRangeCellCursor at(sheet, range); at.next();) {
        // The source cell is skipped because it already has its entry, which may be a formula and
        // not just a value.
        if (at.position() != from) at.cell().setValue(value);
    }
    hidden.putBack(sheet);
    sheet.workbook().markChanged();
}

// Text in a cell while a copy of the workbook is saved.
struct PassingText {
    explicit PassingText(xlsSheet& shown) : sheet(shown), edit(std::make_unique<xlsSSUndoableEdit>(sheet)) {}
    ~PassingText() { takeOut(); }

    void takeOut() {
        const NoYield noYield;
        const BoundsLifted lifted;
        edit->undo();
        // Cells that read the entry were calculated with it for the save, so they must be
        // calculated again without it.
        sheet.workbook().recalculateIfAutomatic();
    }

    // Must stay declared before `edit`, whose initializer uses it; members are initialized in the
    // order of declaration.
    xlsSheet& sheet;
    std::unique_ptr<xlsSSUndoableEdit> edit;
};

}  // namespace

// ---- The entry

bool xlsSheetController::isActiveCellLocked() const {
    const xlsCellRange cell(EditedCellOf(m_frame.getActiveSheet()));
    // One locked sheet of the group is enough, because the entry would be written to all of them.
    return std::ranges::any_of(m_frame.getSheetGroup(), [&](const xlsSheet* sheet) {
        return checkRange(*sheet, cell, kCheckLocked) != RangeVerdict::allowed;
    });
}

// Leaves the field's text alone: beginEdit() has filled it before, and in takeField() it already
// holds what the user typed.
bool xlsSheetController::open() {
    xlsSheet& sheet = m_frame.getActiveSheet();
    if (m_frame.isViewOnly || sheet.sheetKind != SheetKind::worksheet || m_frame.selectedRanges().empty() ||
        isActiveCellLocked())
        return false;
    m_edit.emplace(sheet, EditedCellOf(sheet), SavedSelection(m_frame.selection()));
    return true;
}

bool xlsSheetController::hasChanges() const {
    if (!m_edit || m_edit->isProposed) return false;
    // During a save the cell may hold the entry itself, and comparing the two would find no
    // difference. The stored answer is used instead.
    if (m_isSaved) return *m_isSaved;
    return getEditText(m_edit->sheet, m_edit->cell.row, m_edit->cell.col) != m_field.getText();
}

bool xlsSheetController::beginEdit() {
    // Has to come before open(): once an entry is open, syncEditor() returns without touching the
    // text.
    syncEditor();
    return m_edit || open();
}

void xlsSheetController::propose(std::u16string_view text) {
    if (!beginEdit()) return;
    m_field.setText(text);
    // Follows setText(), which may move the caret to the end. With everything selected, the next
    // key replaces the proposal.
    m_field.setSelection({0, text.size()});
    m_edit->isProposed = true;
}

void xlsSheetController::takeField() {
    if (!m_field.pullControl()) return;
    acceptProposal();
    // Calls open() and not beginEdit(), whose syncEditor() would overwrite the typed text with
    // that of the cell.
    if (!m_edit && !m_frame.isAnySelectedSheetProtected()) open();
    // Typing shifts positions, so the remembered span may no longer cover the reference.
    if (m_edit) m_edit->pointed.reset();
}

void xlsSheetController::syncEditor() {
    if (m_edit) return;
    const CellPosition cell = EditedCellOf(m_frame.getActiveSheet());
    const bool showsCell = m_frame.selection().shapes().empty();
    m_field.setText(showsCell ? getEditText(m_frame.getActiveSheet(), cell.row, cell.col).view() : u"");
}

void xlsSheetController::replaceText(Span span, std::u16string_view text) {
    m_field.replaceRange(span, text);
    if (m_edit) m_edit->pointed.reset();
}

// Pointing may have shown another sheet and selected other cells, so both the sheet and the
// selection are put back.
void xlsSheetController::returnToCell() {
    m_frame.view().setActiveSheet(m_edit->sheet);
    m_edit->selection.restore(m_frame.selection());
}

void xlsSheetController::cancelEdit() {
    if (!m_edit) return;
    returnToCell();
    m_edit.reset();
}

bool xlsSheetController::endEdit(EntryTarget target) {
    if (!m_edit) return true;
    returnToCell();
    // A proposal that nobody accepted is dropped without writing to the cell, and this counts as
    // success.
    if (m_edit->isProposed) {
        m_edit.reset();
        return true;
    }
    if (!commitEdit(target)) {
        m_hasRefused = true;
        m_frame.getWorkbook().recalculateIfAutomatic();
        selectArguments();
        return false;
    }
    m_edit.reset();
    m_frame.getWorkbook().recalculateIfAutomatic();
    return true;
}

// A formula may lack its last parenthesis.
xlsStringBuffer xlsSheetController::entryText() const {
    const auto [row, col] = m_edit->cell;
    const bool isFormula =
        isFormulaMode() && m_edit->sheet.getNumberFormatCategory(row, col) != FormatCategory::text;
    // At most one is added per call: `=SUM(A1` has depth 1 and becomes `=SUM(A1)`. With a depth of
    // zero or less the text stays as typed.
    const bool lacksEnd = isFormula && NestingAtEndOf(m_field.getText()).depth > 0;
    return lacksEnd ? m_field.getText() + u')' : m_field.getText();
}

bool xlsSheetController::commitEdit(EntryTarget target) {
    // An unchanged or merely proposed text succeeds here, without an undo step.
    if (!hasChanges()) return true;
    if (isFormulaMode() && !m_edit->sheet.window.allowFormulas) return false;
    m_field.setText(entryText());
    const bool fills = target == EntryTarget::selection && m_frame.selection().ranges().size() > 1 &&
                       !m_edit->sheet.protectedFlag;
    // Uses `record` instead of `change`, because unlocked cells of a protected sheet can be edited.
    const int32_t status = m_frame.record([&](xlsSSUndoableEdit& edit) {
        for (xlsSheet* sheet : m_frame.getSheetGroup()) {
            // The first sheet that refuses ends the record with kNothingDone, which commitEdit()
            // reports as a refusal.
            if (!enterText(*sheet, edit)) return kNothingDone;
        }
        if (fills) fillSelection(m_edit->sheet, m_edit->cell, edit);
        return kDone;
    });
    if (status == kDone && !fills && !m_field.getText().empty()) m_frame.noteEntry(m_edit->cell);
    return status == kDone;
}

bool xlsSheetController::enterText(xlsSheet& sheet, xlsSSUndoableEdit& edit) const {
    const CellPosition at = m_edit->cell;
    // Empty text skips this test, so clearing a cell is not refused for its position.
    if (!m_field.getText().empty() && !isWithinFile(sheet, xlsCellRange(at))) return false;
    const xlsCell* cell = sheet.getCell(at.row, at.col);
    // Only a formula typed into an array block applies to the whole block. Other text is checked
    // and entered for the single cell.
    const std::optional<xlsCellRange> block = cell && isFormulaMode() ? arrayBlockOf(*cell) : std::nullopt;
    // What its file has there can be mended step by step.
    const bool wasInCircle = sheet.workbook().getFormulaEngine().isInCircle(sheet, at);
    if (checkRange(sheet, block.value_or(xlsCellRange(at))) != RangeVerdict::allowed ||
        !(block ? enterArrayFormula(sheet, *block, entryText(), edit)
                : enterCellText(sheet, at, entryText(), edit)))
        return false;
    // The circle can be found only with the formula in place. On this refusal the cell has already
    // been changed, and the caller has to undo it, as saveWithEntry() does with takeOut().
    return !isFormulaMode() || wasInCircle || !closesCircle(sheet, at);
}

int32_t xlsSheetController::saveWithEntry(const std::function<int32_t()>& save) {
    if (m_edit) takeField();
    if (!hasChanges()) return save();
    PassingText entry(m_edit->sheet);
    bool isSaved = enterText(entry.sheet, *entry.edit);
    if (!isSaved) {
        // What would be refused is text until the user has finished it. It replaces nothing, which other
        // cells may read.
        entry.takeOut();
        // A fresh edit, so that the destructor undoes just the text entered below and not the
        // first attempt a second time.
        entry.edit = std::make_unique<xlsSSUndoableEdit>(entry.sheet);
        isSaved = !hasContent(entry.sheet.getCell(m_edit->cell.row, m_edit->cell.col)) &&
                  enterCellText(entry.sheet, m_edit->cell, std::u16string(u"'").append(m_field.getText()),
                                *entry.edit);
    }
    entry.sheet.workbook().recalculateIfAutomatic();
    // Declared after `entry`, so it is reset first. Both last until save() has returned, which
    // keeps the entry in its cell for the whole save.
    const ScopedValue saved(m_isSaved, isSaved);
    return save();
}

// Selects the part of a refused formula that the user probably has to correct.
void xlsSheetController::selectArguments() {
    const xlsStringBuffer& text = m_field.getText();
    if (!isFormulaMode() || isPointMode()) return;
    const size_t open = text.find('(');
    // In `=SUM(A1,)` this selects 5 to 8, which is `A1,`. Without a closing parenthesis find()
    // gives npos, which setSelection() limits to the end of the text. Without an opening one,
    // everything after the first character is selected.
    m_field.setSelection(open == text.npos ? Span{1, text.size()} : Span{open + 1, text.find(')', open)});
}

// ---- Pointing

bool xlsSheetController::isPointMode() const {
    if (!isFormulaMode()) return false;
    const Span caret = m_field.selection();
    // Directly after an insertion the text ends with a reference and not an operator, but the next
    // selection may still replace it.
    if (m_edit->pointed && caret == Span{m_edit->pointed->end, m_edit->pointed->end}) return true;
    // A reference cannot be inserted directly before another operand.
    const std::u16string_view text = m_field.getText();
    // The test for the end comes first, because the later ones read the character behind the
    // caret.
    const bool isFree = caret.end == text.size() || text[caret.end] == ')' ||
                        (text[caret.end] != '(' && EndsWithOperator(text.substr(caret.end, 1)));
    return isFree && EndsWithOperator(text.substr(0, caret.start));
}

void xlsSheetController::insertSelectionReference() {
    if (!isPointMode()) return;
    const xlsSheet& shown = m_frame.getActiveSheet();
    const xlsCellRange range = PointedRangeOf(shown);
    xlsStringBuffer reference;
    if (&shown != &m_edit->sheet)
        AppendSheetRangeRef(reference, shown.name().view(), range);
    else if (range != xlsCellRange(m_edit->cell))
        AppendRangeRefA1(reference, range);
    else
        return;
    const Span caret = m_field.selection();
    // After `=A1` was pointed with the span 1 to 3 and the caret at 3, selecting B2 gives `=B2`.
    // Once the user types an operator, the span is gone and the reference goes to the caret.
    const bool replacesLast = m_edit->pointed && caret.start == m_edit->pointed->end;
    pointAt(replacesLast ? *m_edit->pointed : caret, reference);
}

void xlsSheetController::pointAt(Span span, std::u16string_view reference) {
    // Uses the field directly, because replaceText() of this class would reset the span that is
    // stored here.
    m_edit->pointed = m_field.replaceRange(span, reference);
}

std::vector<ParsedFormula::Span> xlsSheetController::formulaRanges() const {
    if (!isFormulaMode() || &m_edit->sheet != &m_frame.getActiveSheet()) return {};
    const FormulaSite site(m_edit->sheet, m_edit->cell.row, m_edit->cell.col);
    std::vector<ParsedFormula::Span> ranges =
        parseFormula(std::u16string_view(m_field.getText()).substr(1), site).references;
    for (ParsedFormula::Span& each : ranges) {
        // The formula was parsed without its first character, so positions are one short: in
        // `=A1+B2`, A1 is parsed at 0 to 2 but stands at 1 to 3.
        ++each.textStart;
        ++each.textEnd;
    }
    return ranges;
}

}  // namespace kx::sheet

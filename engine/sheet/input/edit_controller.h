// The entry of a cell, from the first key to Enter. The text lives in the app's field, and the cell stays as
// it is until the entry is committed; one that is refused stays open. Without an entry, the field shows the
// active cell.
//
// While the caret of a formula is where an operand is due, selecting cells points at them: their
// reference goes into the text, also from another sheet. Any other change of the selection commits first.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "engine/sheet/edit/saved_selection.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/input/formula_field.h"

namespace kx::sheet {

class xlsFrame;
class xlsSSUndoableEdit;

struct xlsCellEditState {
    xlsSheet& sheet;
    CellPosition cell;  // of a merged block, the first
    SavedSelection selection;
    // What pointing put in last, until the user types on: the next reference replaces it.
    std::optional<xlsFormulaField::Span> pointed;
};

class xlsSheetController {
public:
    using Span = xlsFormulaField::Span;

    explicit xlsSheetController(xlsFrame& frame) : m_frame(frame) {}

    // Null while no entry is open.
    const xlsCellEditState* editState() const { return m_edit ? &*m_edit : nullptr; }
    bool isEditing() const { return m_edit.has_value(); }
    bool isFormulaMode() const { return m_edit && m_field.getText().starts_with('='); }
    // An entry is open, and its text is no longer the cell's.
    bool hasChanges() const;
    bool isActiveCellLocked() const;
    const xlsFormulaField& field() const { return m_field; }

    // ---- The entry

    // Of the active cell, with its own text. False for a locked one, and while objects are selected.
    bool beginEdit();
    // Reads the field, before a request goes by it. Typing has begun an entry, if none was open and no sheet
    // is protected.
    void takeField();
    // Into the cell on all selected sheets, as one step; an array formula stays one. A formula gets the
    // closing parenthesis that it lacks. Whether no entry is open afterwards.
    bool endEdit();
    void cancelEdit();
    // Whether endEdit has refused an entry since the last call.
    bool takeRefusal() { return std::exchange(m_hasRefused, false); }

    void replaceText(Span span, std::u16string_view text);
    void replaceSelection(std::u16string_view text) { replaceText(m_field.selection(), text); }
    void setCaret(size_t position) { m_field.setSelection({position, position}); }
    // Without an entry, gives the field the text of the active cell.
    void syncEditor();

    // ---- Pointing

    bool isPointMode() const;
    // Around each change of the selection by the user. False where the entry is refused: the selection stays.
    bool beforeSelecting() { return isPointMode() || endEdit(); }
    void insertSelectionReference();
    // In place of this part of the text.
    void pointAt(Span span, std::u16string_view reference);
    // Those of the formula to cells of its own sheet, with their places in the text; none while another is
    // shown.
    std::vector<ParsedFormula::Span> formulaRanges() const;

private:
    bool open();
    void returnToCell();
    void closeParentheses();
    bool commitEdit();
    bool enterText(xlsSheet& sheet, xlsSSUndoableEdit& edit) const;
    void selectArguments();

    xlsFrame& m_frame;
    xlsFormulaField m_field;
    std::optional<xlsCellEditState> m_edit;
    bool m_hasRefused = false;
};

}  // namespace kx::sheet

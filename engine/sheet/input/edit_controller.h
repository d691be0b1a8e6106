// Controls the entry of a cell, from the first key to Enter. The text is in the app's input field, and the
// cell does not change until the entry is committed; a refused entry stays open. Without an entry, the field
// shows the active cell.
//
// Pointing: while the caret of a formula is where an operand is expected, selecting cells inserts their
// reference into the text, also from another sheet. Otherwise, changing the selection first commits the
// entry.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "engine/sheet/edit/saved_selection.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/input/formula_field.h"
#include "engine/sheet/model/cells/typed_value.h"

namespace kx::sheet {

class xlsFrame;
class xlsSSUndoableEdit;

struct xlsCellEditState {
    xlsSheet& sheet;
    CellPosition cell;  // for a merged block, its first cell
    SavedSelection selection;
    // The last inserted reference, until the user types again: the next reference replaces it.
    std::optional<xlsFormulaField::Span> pointed;
    // The text is only proposed: unless the user accepts or changes it, the cell stays as it is.
    bool isProposed = false;
};

class xlsSheetController {
public:
    using Span = xlsFormulaField::Span;

    explicit xlsSheetController(xlsFrame& frame) : m_frame(frame) {}

    // Null while no entry is open.
    const xlsCellEditState* editState() const { return m_edit ? &*m_edit : nullptr; }
    bool isEditing() const { return m_edit.has_value(); }
    bool isFormulaMode() const { return m_edit && isTypedFormula(m_field.getText()); }
    // Whether an entry is open and its text differs from the cell.
    bool hasChanges() const;
    bool isActiveCellLocked() const;
    const xlsFormulaField& field() const { return m_field; }

    // ---- The entry

    // Opens an entry for the active cell with its present text. Returns false if the cell is locked, or if
    // objects are selected.
    bool beginEdit();
    // The same with a text that the next key replaces, and only the keys for the end of an entry accept.
    void propose(std::u16string_view text);
    void acceptProposal() {
        if (m_edit) m_edit->isProposed = false;
    }
    // Reads the input field; must be called before a request that depends on it. Opens an entry if the user
    // has typed, none was open and no sheet is protected.
    void takeField();
    // Commits the entry to the cell on all selected sheets, as one undo step; an array formula stays one.
    // Adds missing closing parentheses to a formula. Returns whether no entry is open afterwards.
    bool endEdit() { return endEdit(EntryTarget::cell); }
    // The same for the Enter key: if several ranges are selected, fills the last one with the value.
    bool endEditWithEnter() { return endEdit(EntryTarget::selection); }
    void cancelEdit();
    // Saves the workbook with the entry in its cell, as it is by then. It stays open, and the cell as it is.
    // One that would be refused is left out of the file if the cell has another content.
    int32_t saveWithEntry(const std::function<int32_t()>& save);
    // Whether endEdit has refused an entry since the last call.
    bool takeRefusal() { return std::exchange(m_hasRefused, false); }

    void replaceText(Span span, std::u16string_view text);
    void replaceSelection(std::u16string_view text) { replaceText(m_field.selection(), text); }
    void setCaret(size_t position) { m_field.setSelection({position, position}); }
    // Without an entry, updates the field with the text of the active cell.
    void syncEditor();

    // ---- Pointing

    bool isPointMode() const;
    // Must be called before each change of the selection by the user. Returns false if the entry is refused:
    // then the selection must not change.
    bool beforeSelecting() { return isPointMode() || endEdit(); }
    void insertSelectionReference();
    // Replaces this part of the text with the reference.
    void pointAt(Span span, std::u16string_view reference);
    // The references of the formula to cells of its own sheet, with their positions in the text; empty while
    // another sheet is shown.
    std::vector<ParsedFormula::Span> formulaRanges() const;

private:
    enum class EntryTarget : uint8_t { cell, selection };

    bool open();
    bool endEdit(EntryTarget target);
    void returnToCell();
    xlsStringBuffer entryText() const;
    bool commitEdit(EntryTarget target);
    bool enterText(xlsSheet& sheet, xlsSSUndoableEdit& edit) const;
    void selectArguments();

    xlsFrame& m_frame;
    xlsFormulaField m_field;
    std::optional<xlsCellEditState> m_edit;
    bool m_hasRefused = false;
    std::optional<bool> m_isSaved;  // while the workbook is saved: whether the entry is in its cell
};

}  // namespace kx::sheet

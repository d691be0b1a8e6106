// Copy, cut and paste: for the text of an open entry, or else for cells or objects.
#include "engine/api/protocol/document_kinds.h"
#include "engine/api/state/globals.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/edited_rows.h"
#include "engine/sheet/edit/kept_clipboard.h"
#include "engine/sheet/edit/new_lines.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/edit/pasted_text.h"
#include "engine/sheet/edit/room_for_numbers.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/frame/copied_objects.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"

namespace kx::sheet {

namespace {

// Returned when a copy, cut or paste is refused, whereas kNothingDone means that there was nothing
// to act on.
constexpr int32_t kNotPossible = -1;

ClipboardResult ResultOf(std::string text, bool ofObjects) {
    return {.documentKind = static_cast<int32_t>(DocumentKind::sheet),
            .kind = ofObjects,
            .text = std::move(text)};
}

// Records each part of the sheet in `edit` before changing it, so that undo can restore it. The
// range comes from the text and the active cell alone, and the size of the selection plays no
// part.
int32_t PasteForeignText(xlsFrame& frame, std::u16string_view text, bool keepFormats,
                         xlsSSUndoableEdit& edit) {
    xlsSheet& sheet = frame.getActiveSheet();
    const CellPosition first = frame.selection().activeCell();
    const xlsCellRange range = rangeOfText(sheet, text, first);
    if (range.isInvalid()) return kNotPossible;
    // Both are made while the sheet still has its old contents, and are used again after the
    // paste. Creating them later would give them the new contents as the starting state.
    const NewLines lines(sheet, range);
    const EditedRows rows(sheet, range.firstRow, range.lastRow);
    edit.rememberCells(sheet, range);
    if (!pasteText(sheet, text, first, keepFormats)) return kNotPossible;
    // Unmerges cells, because a merged block would hide all values except the first.
    edit.rememberValue(sheet, sheet.merged);
    // Merged blocks are undone only in rows that the filter shows. Text for a single cell leaves
    // merging alone: one word pasted into a merged A1:B2 stays in A1 and hides nothing.
    for (const xlsCellRange& part : rowsShownByFilter(sheet, range)) {
        for (const xlsCellRange& block : sheet.merged.intersecting(part))
            if (!range.isSingleCell()) sheet.merged.remove(block);
    }
    lines.join(sheet, edit);
    makeRoomForNumbers(sheet, range, edit);
    // Comes last, when contents, merged blocks and the room for numbers are final, so that the
    // rows are fitted to what they will really hold.
    rows.refit(edit);
    frame.selection().select(first, range.bottomRight(), first);
    return kDone;
}

// What was copied in a text document or on a slide; null once something else was copied. `text` is the
// content of the app's clipboard, if that is known.
const CClipContent* CopiedElsewhere(const xlsFrame& frame, std::string_view text = {}) {
    // A copy from this workbook takes precedence, so the shared clip counts only while the frame's
    // own clipboard is empty.
    const CClipContent* copied = frame.clipboard.isEmpty() ? Globals().clip.get() : nullptr;
    // Without a known text the clip is taken to be the latest copy. Otherwise the text must be the
    // name used for copied objects or the clip's plain text; anything else was copied later,
    // somewhere else.
    const bool isLast = copied && (text.empty() || text == nameOfCopiedObjects() ||
                                   Utf8ToUtf16(text) == copied->toPlainText());
    return isLast ? copied : nullptr;
}

int32_t PasteObjects(xlsFrame& frame, const CClipContent& copied) {
    return frame.change([&](xlsSSUndoableEdit& edit) {
        std::vector<std::unique_ptr<xlsShapeBase>> objects =
            copiedObjects(copied, frame.getActiveSheet(), frame.selection().activeCell());
        frame.selection().clearShapes();
        // The first object that cannot be inserted ends the command with kNothingDone, even if
        // others went in before it.
        for (std::unique_ptr<xlsShapeBase>& object : objects)
            if (!insertObject(std::move(object), edit)) return kNothingDone;
        // The list can be empty, since frames that cannot be turned into objects are left out of
        // it. Then nothing was recorded.
        return edit.isEmpty() ? kNothingDone : kDone;
    });
}

}  // namespace

bool forgetCopies() {
    // Has to be asked before the calls below clear what it looks at. The clipboard of the frame
    // itself is not touched here; callers deal with that.
    const bool wasCopied = Globals().clip || KeptClipboard();
    ForgetKeptClipboard();
    Globals().clip.reset();
    nameOfCopiedObjects().clear();
    return wasCopied;
}

int32_t copySelection(xlsFrame& frame, ClipboardResult& copied) {
    if (frame.controller.isEditing()) {
        const std::u16string_view selected = frame.controller.field().selectedText();
        if (selected.empty()) return kNothingDone;
        // Reached only with some text selected, so a copy command without a selection leaves
        // earlier copies usable.
        forgetCopies();
        frame.clipboard.releaseClipboardState();
        copied = ResultOf(Utf16ToUtf8(selected), false);
        return kDone;
    }
    if (!frame.clipboard.copy(frame.getActiveSheet())) return kNotPossible;
    // Older copies are dropped only after the new one has succeeded; a refused copy leaves them in
    // place.
    forgetCopies();
    copied = ResultOf(frame.clipboard.lastCopiedText(), frame.clipboard.hasObjects());
    return kDone;
}

int32_t cutSelection(xlsFrame& frame, ClipboardResult& copied) {
    if (frame.controller.isEditing()) {
        const int32_t status = copySelection(frame, copied);
        // The selected text is removed only if it was copied, so it can't get lost. This changes
        // the open entry and not the sheet, and therefore needs no undoable edit.
        if (status == kDone) frame.controller.replaceSelection(u"");
        return status;
    }
    return frame.change([&](xlsSSUndoableEdit& edit) -> int32_t {
        if (!frame.clipboard.cut(frame.getActiveSheet(), edit)) return kNotPossible;
        forgetCopies();
        copied = ResultOf(frame.clipboard.lastCopiedText(), frame.clipboard.hasObjects());
        return kDone;
    });
}

void takeKeptClipboard(xlsFrame& frame) {
    // A copy made in this workbook is never replaced by the kept one.
    if (!frame.clipboard.isEmpty() || !KeptClipboard()) return;
    frame.clipboard = KeptClipboardFor(frame.getActiveSheet());
}

// Looks at the sources in order of precedence: the frame's clipboard, the kept one, kept text,
// then a copy from a text document or slide. Cells and text need exactly one selected range, but
// objects can be pasted with several.
bool canPaste(const xlsFrame& frame) {
    if (frame.isAnySelectedSheetProtected()) return false;
    const bool hasOneRange = frame.selectedRanges().size() == 1;
    if (const SheetClipboard* clipboard = frame.clipboard.isEmpty() ? KeptClipboard() : &frame.clipboard)
        return clipboard->hasObjects() || (hasOneRange && !clipboard->isEmpty());
    if (!KeptText().empty()) return hasOneRange;
    const CClipContent* copied = CopiedElsewhere(frame);
    return copied && (copied->getKind() == CClipContent::Kind::frames ||
                      (hasOneRange && !copied->toPlainText().empty()));
}

int32_t paste(xlsFrame& frame, const std::string& given, CopyMode mode) {
    const CClipContent* copied = CopiedElsewhere(frame, given);
    // The copy from elsewhere supplies its own text in the form meant for sheets. Kept text is
    // used only if the app gave none and this workbook has no copy; in other cases the given text
    // stands.
    const std::string text = copied ? Utf16ToUtf8(copied->toTextForSheet())
                             : given.empty() && frame.clipboard.isEmpty() ? KeptText()
                                                                          : given;
    // A copy that yields no text is pasted as objects. An open entry can take only text, so it is
    // excluded here.
    if (copied && text.empty() && !frame.controller.isEditing()) return PasteObjects(frame, *copied);
    if (frame.controller.isEditing()) {
        frame.controller.replaceSelection(Utf8ToUtf16(text));
        return text.empty() ? kNothingDone : kDone;
    }
    // References in sheets that are not loaded yet could not be updated for the moved cells.
    if (frame.clipboard.holdsCutCells() && !frame.isComplete()) return kStillReading;
    return frame.change([&](xlsSSUndoableEdit& edit) -> int32_t {
        // If the text is still that of the frame's own copy, the clipboard pastes its cells or
        // objects according to `mode`. Other text is split into cells below, where
        // CopyMode::contents keeps the formats that the cells have.
        if (frame.clipboard.isOwn(text))
            return frame.clipboard.paste(frame.getActiveSheet(), mode, edit) ? int32_t{kDone} : kNotPossible;
        if (text.empty() || frame.selectedRanges().size() != 1) return kNothingDone;
        return PasteForeignText(frame, Utf8ToUtf16(text), mode == CopyMode::contents, edit);
    });
}

}  // namespace kx::sheet

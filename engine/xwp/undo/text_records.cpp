/*
 * Records text that was inserted or deleted as a position plus either a count of cells, while the
 * text is in the document, or the text itself, while it is out. Undo and redo both turn one form
 * into the other. New typing and deletions with a key extend the newest record where they adjoin
 * it, and otherwise add one. To find positions quickly, that record also carries a landmark, which
 * each edit takes out and, if it stays within a paragraph, leaves anew.
 */
#include "engine/xwp/undo/text_records.h"

#include <algorithm>
#include <utility>

#include "engine/common/text/words.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/repaint.h"
#include "engine/xwp/model/counted_paragraph.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

std::optional<CDocPosition> PositionOf(CWpDocument& document, const CLocation& place) {
    if (!place.line) return {};
    CDocPosition position;
    if (!position.set(&document, place.line->getFrame(), place.line, place.index)) return {};
    return position;
}

CLocation LocationOf(CWpDocument& document, const CDocPosition& position) {
    CLocation place;
    return position.locate(document, place) ? place : CLocation();
}

namespace {

// The place of the last typed character. It saves counting all characters before the next one in the same
// paragraph.
struct Landmark {
    TrackedPlace place;
    const CLine* paragraph;  // to tell when the place has been moved out of it
    CDocPosition position;
};

// Owns the text while it is not in the document; undo and redo move it between the document and the record.
class CTextRangeRecord final : public CUndoRecord {
public:
    explicit CTextRangeRecord(const CDocPosition& start) : position(start) {}

    bool undo(CWpDocument& document) override { return toggle(document, how == Deletion::range); }
    bool redo(CWpDocument& document) override { return toggle(document, false); }

    CDocPosition position;
    int32_t count = 0;  // lasting cells, while the text is in the document
    std::optional<TextFragment> text;
    std::optional<Deletion> how;         // nothing for an insertion
    std::unique_ptr<Landmark> landmark;  // of the newest record

private:
    // Reads the record's own text, so insert calls it before giving the fragment away, and cut
    // after filling it.
    void forgetCount(const CWpDocument& document) const {
        CountedParagraph* const counted = CountedParagraph::of(document);
        if (counted && text->hasParagraphMark()) counted->forget();
    }

    bool toggle(CWpDocument& document, bool select) {
        // The selected cells and frames may be removed.
        resetEditState(document);
        // After undo and redo this record can be the newest again, and PositionOfEdit would then
        // rely on a landmark from before these changes.
        landmark.reset();
        const CLocation place = LocationOf(document, position);
        if (!place.isValid()) return false;
        // The text held here decides the direction: with it the record inserts, without it it
        // cuts. So undoing a deletion and redoing an insertion take the same path.
        const CRange changed = text ? insert(document, place) : cut(document, place);
        if (!changed.isValid()) return false;

        // Layout may move cells to other lines, so both ends are tracked across it.
        const TrackedPlace start(changed.start);
        const TrackedPlace end(changed.end);
        layOutEdit(document, changed);
        // Without a layout there are no final lines to show, so the caret, the named change and
        // the selection are left out.
        if (isLayoutPutOff(document)) return true;
        editTextAt(document, ToEditablePlace(end));
        nameChange(document, end);
        if (select) document.m_Caret->select(start, ToEditablePlace(end));
        return true;
    }

    CRange insert(CWpDocument& document, const CLocation& place) {
        forgetCount(document);
        const CRange inserted = insertFragment(document, place, std::move(*text));
        // An optional that was moved from still has a value, so without this the next toggle would
        // insert again instead of cutting.
        text.reset();
        // A record of a deletion has count 0 until its text first comes back; cut needs the count
        // to find the end of the range.
        count = countLastingCells(inserted);
        return inserted;
    }

    CRange cut(CWpDocument& document, const CLocation& place) {
        const CRange range = rangeOfLength(place, count);
        if (!range.isValid()) return {};
        // Done before the cut, while the range still has both of its lines.
        invalidateLines(document, *range.start.line, range.end.line);
        const CLocation joint = cutFragment(document, range, text.emplace());
        forgetCount(document);
        return CRange(joint);
    }
};

CTextRangeRecord* OpenRecord(const CUndoManager& history, UndoType type) {
    return static_cast<CTextRangeRecord*>(history.getOpenRecord(type));
}

// Either kind of record may carry the landmark, as typing and deleting with a key often alternate.
CTextRangeRecord* OpenKeyRecord(const CUndoManager& history) {
    CTextRangeRecord* typed = OpenRecord(history, UndoType::typing);
    return typed ? typed : OpenRecord(history, UndoType::textDeleted);
}

CLine* FirstLineOfParagraph(CLine* line) {
    while (line && line->getPrevLine() && !line->getPrevLine()->m_bParaEnd) line = line->getPrevLine();
    return line;
}

// The position of an edit that has just been made. Moves the landmark there.
std::optional<CDocPosition> PositionOfEdit(CWpDocument& document, const CLocation& place,
                                           bool isWithinParagraph) {
    CTextRangeRecord* last = OpenKeyRecord(*document.m_Undo);
    // The landmark is moved out, so it is gone unless LeaveLandmark sets it again after the edit
    // is recorded.
    const std::unique_ptr<Landmark> landmark = last ? std::move(last->landmark) : nullptr;
    CLine* first = FirstLineOfParagraph(place.line);
    if (!landmark || !isWithinParagraph || first != landmark->paragraph ||
        first != FirstLineOfParagraph(landmark->place.line))
        return PositionOf(document, place);
    CDocPosition position = landmark->position;
    // Within one paragraph only the offset differs, so it is counted from the first line of the
    // paragraph: with 40 lasting cells before the place it is 40, however much text comes earlier
    // in the document.
    position.charOffset = countLastingCells(CRange({first, 0}, place));
    return position;
}

void LeaveLandmark(CWpDocument& document, const CLocation& place, const CDocPosition& position) {
    CTextRangeRecord* last = OpenKeyRecord(*document.m_Undo);
    if (last && position.frameType == FrameType::body)
        last->landmark.reset(new Landmark{TrackedPlace(place), FirstLineOfParagraph(place.line), position});
}

// Whether a word begins in the text that was typed at once. Dictation and some keyboards send a word with the
// space before it, and in scripts without spaces a phrase.
bool BringsWord(const CRange& typed) {
    // Begins with the character ahead of the typed text, so that a single letter can be judged:
    // after a space it begins a word, after another letter it does not. If a space and a word
    // arrive at once, the space is passed over and the letter behind it counts.
    const CTextChar* before = typed.start.getCharAround(Side::before);
    int32_t unspaced = 0;
    for (const auto& [line, from, to] : typed.getLineParts()) {
        for (int32_t i = from; i < to; before = line->getChar(i++)) {
            const CTextChar& cell = *line->getChar(i);
            if (!before || cell.isWordBreak()) continue;
            // After a clause sign a further sign still belongs to the clause, and other text
            // begins a new one.
            if (before->isWordBreak() || (IsClauseSign(*before) && !IsClauseSign(cell))) return true;
            // One such character at a time can extend the record; two arriving together count as a
            // phrase.
            if (IsOfUnspacedScript(static_cast<char16_t>(cell.code)) && ++unspaced > 1) return true;
        }
    }
    return false;
}

bool ExtendTyping(CUndoManager& history, const CRange& typed, const CDocPosition& position, int32_t count) {
    CTextRangeRecord* last = OpenRecord(history, UndoType::typing);
    if (!last || BringsWord(typed)) return false;
    // Text typed elsewhere, after the caret has moved, does not follow on the recorded text and
    // gets a record of its own.
    if (position.relationTo(last->position, last->count) != CDocPosition::Relation::behind) return false;
    last->count += count;
    history.joinLastStep();
    return true;
}

bool ExtendDeletion(CUndoManager& history, const CDocPosition& position, TextFragment& removed,
                    Deletion how) {
    CTextRangeRecord* last = OpenRecord(history, UndoType::textDeleted);
    if (!last || last->how != how || !last->text || !removed.isCellsOnly() || removed.hasParagraphMark()) {
        return false;
    }
    const bool isForward = how == Deletion::forward;
    const CDocPosition::Relation relation = position.relationTo(last->position, removed.cells.getCount());
    // Deleting forward leaves the position the same, while deleting backward ends just before the
    // last position.
    if (relation != (isForward ? CDocPosition::Relation::same : CDocPosition::Relation::before)) return false;
    CTextCharArray& cells = last->text->cells;
    // Keeps the text in document order. If b and then c are deleted forward from "abcd", c is
    // appended; if c and then b are deleted backward, b goes in front. Both give "bc".
    cells.insertAllAt(isForward ? cells.getCount() : 0, removed.cells);
    last->position = position;
    history.joinLastStep();
    return true;
}

}  // namespace

void recordInsertion(CWpDocument& document, const CRange& inserted, UndoType type) {
    CUndoManager* history = GetHistory(document);
    if (!history) return;
    const bool isWithinParagraph =
        FirstLineOfParagraph(inserted.start.line) == FirstLineOfParagraph(inserted.end.line);
    const std::optional<CDocPosition> position = PositionOfEdit(document, inserted.start, isWithinParagraph);
    // Without a position the change cannot be recorded, and the older records would no longer fit
    // the text.
    if (!position) return history->clear();
    const int32_t count = countLastingCells(inserted);
    if (type != UndoType::typing || !ExtendTyping(*history, inserted, *position, count)) {
        auto record = std::make_unique<CTextRangeRecord>(*position);
        record->count = count;
        history->addRecord(type, std::move(record));
    }
    // Comes after the record was added or extended, because the landmark goes to the newest
    // record.
    if (isWithinParagraph) LeaveLandmark(document, inserted.start, *position);
}

void recordDeletion(CWpDocument& document, const CLocation& place, TextFragment removed, Deletion how) {
    CUndoManager* history = GetHistory(document);
    if (!history) return;
    const bool isWithinParagraph = removed.isCellsOnly() && !removed.hasParagraphMark();
    const std::optional<CDocPosition> position = PositionOfEdit(document, place, isWithinParagraph);
    if (!position) return history->clear();
    if (!ExtendDeletion(*history, *position, removed, how)) {
        auto record = std::make_unique<CTextRangeRecord>(*position);
        record->text = std::move(removed);
        record->how = how;
        history->addRecord(how == Deletion::range ? UndoType::rangeDeleted : UndoType::textDeleted,
                           std::move(record));
    }
    if (isWithinParagraph) LeaveLandmark(document, place, *position);
}

bool cutIntoRecord(CWpDocument& document, CLine& line, int32_t index, int32_t count) {
    CUndoManager* history = GetHistory(document);
    if (!history) return false;
    // The copy is checked before anything is removed, so whenever the result is false the cells
    // are still in the line. This includes the case that the history does not record.
    TextFragment removed = copyCells({{&line, index}, {&line, index + count}});
    const bool holdsObject = std::ranges::any_of(removed.cells, [](const CTextChar& cell) {
        return cell.getKind() == CharKind::anchor || cell.getKind() == CharKind::note;
    });
    if (holdsObject || removed.hasParagraphMark()) {
        history->clear();
        return false;
    }
    line.m_Chars.removeRange(index, count);
    recordDeletion(document, {&line, index}, std::move(removed), Deletion::range);
    return true;
}

// Must run while the range is still in the text, as its end and its cells are counted there. Of 5
// recorded cells a range of 2 leaves 3; a range of 6 is refused.
bool retractTyping(CWpDocument& document, const CRange& range) {
    CUndoManager* history = GetHistory(document);
    CTextRangeRecord* last = history ? OpenRecord(*history, UndoType::typing) : nullptr;
    const std::optional<CDocPosition> end = last ? PositionOfEdit(document, range.end, true) : std::nullopt;
    const int32_t count = countLastingCells(range);
    if (!end || count > last->count) return false;
    if (end->relationTo(last->position, last->count) != CDocPosition::Relation::behind) return false;
    last->count -= count;
    // A record without cells would leave a step that undoes nothing.
    if (last->count == 0) history->dropLastRecord();
    if (FirstLineOfParagraph(range.start.line) == FirstLineOfParagraph(range.end.line))
        LeaveLandmark(document, range.start, *end);
    return true;
}

}  // namespace kx

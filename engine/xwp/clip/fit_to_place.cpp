/*
 * Adapts copied text to the place where it is inserted, in two steps that callers take in this
 * order. fitToPlace changes the fragment while it is still outside the document: it removes notes
 * and breaks that the place cannot have, and lets text join a surrounding link. insertFitting then
 * uses up the fragment and narrows wide objects, which can only be measured once they are anchored
 * in a line.
 */
#include "engine/xwp/clip/fit_to_place.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

namespace {

void DropBreaks(CTextCharArray& cells) {
    for (CTextChar& cell : cells) {
        // The cell itself stays, so the number of cells and their indexes do not change.
        if (IsPageBreakChar(cell) || IsColumnBreakChar(cell)) cell.setSubKind(0);
    }
}

// Notes are possible in the document's own text, including its tables.
bool TakesNotes(const CLine& line) {
    constexpr int kDeepest = 64;  // in a damaged file a table may be anchored in itself
    const CLine* holder = &line;
    // Climbs from a cell to the line where its table is anchored, until a line is in no cell. Text
    // in a table within a table of the body takes two steps. A table without an anchor line ends
    // the climb with null, and so without notes.
    for (int depth = 0; holder && holder->getFrame()->m_pCell && depth < kDeepest; ++depth)
        holder = holder->getFrame()->m_pCell->getTableFrame()->m_pAnchorLine;
    return holder && holder->getFrame()->m_nType == FrameType::body && holder->m_nNoteId == 0;
}

// Removes the numbers that stand before the text of a note.
void DropNoteNumbers(CTextCharArray& cells) {
    // Runs backwards, so that a removal does not shift cells that are still to be visited.
    for (int32_t i = cells.getCount() - 1; i >= 0; --i) {
        const CTextChar& cell = *cells.getAt(i);
        if (cell.getKind() == CharKind::note && !IsNoteReference(cell)) cells.removeAt(i);
    }
}

// Text that comes into a link belongs to it, also that of another link.
void JoinLink(const CLocation& place, TextFragment& text) {
    // The marking that text gets at this place. Without the deletable mark the place is in no
    // link, and the fragment stays as it is.
    const uint8_t link = fieldTextSubKind(place);
    if (!(link & kDeletableMark)) return;
    const auto isOfLink = [](const CTextChar& cell) {
        return (GetFieldSubKind(cell) & (kDeletableMark | kMemoField)) == kDeletableMark;
    };
    CTextCharArray joined;
    for (CTextChar cell : text.cells) {
        // The marks of a pasted link are left out together with its entry in the field list. Its
        // words stay, and are marked for the surrounding link below.
        if (isOfLink(cell) && !(cell.getSubKind() & kFieldText)) {
            std::erase_if(text.fields, [&](const auto& field) { return field->m_nId == cell.code; });
            continue;
        }
        // Paragraph marks and cells of other kinds, such as anchors, go through unchanged.
        const bool isPlain = cell.getKind() == CharKind::text && cell.getSubKind() == 0;
        if ((isPlain || isOfLink(cell)) && cell.code != kParagraphMark)
            cell.setKindAndSubKind(CharKind::field, link);
        joined.add(cell);
    }
    text.cells = std::move(joined);
}

// Pictures in indented paragraphs are often as wide as their column.
bool HasRoomInColumn(const CFrame& object) {
    const CLine* line = object.isInline() && !object.getTable() ? object.m_pAnchorLine : nullptr;
    if (!line || line->getFrame()->m_bVerticalText) return false;
    const FrameAxes column(*line->getFrame());
    // Measures the object as it is seen: 200 wide and 100 high, it needs only a width of 100 after
    // a quarter turn.
    const VxRect seen = GetRotatedBounds(object.m_rcFrame, getSeenAngle(object));
    return seen.right - seen.left <= column.length - column.insetStart - column.insetEnd;
}

// What is too wide for the text that it comes into is made to fit, and then what its own cells hold.
void FitAllIntoText(CWpDocument& document, std::vector<int32_t> objects) {
    // The list grows in the loop. Objects behind this count were found inside pasted ones, and are
    // fitted without adding what they hold in turn.
    const size_t pasted = objects.size();
    for (size_t i = 0; i < objects.size(); ++i) {
        CFrame* object = document.findFrameById(objects[i]);
        const int32_t width = object ? object->getWidth() : 0;
        if (object && !HasRoomInColumn(*object)) fitIntoLine(document, *object);
        // Looked up again by its id, since fitting may have replaced or removed the frame. If its
        // width is unchanged, its contents have as much room as before and are skipped.
        object = document.findFrameById(objects[i]);
        if (i >= pasted || !object || object->getWidth() == width) continue;
        for (const CFrame* held : object->getHeldFrames(document))
            if (held->isInline()) objects.push_back(held->getId());
    }
}

}  // namespace

bool losesNotes(const CWpDocument& document, const CRange& text, const CLocation& place) {
    // Where notes are possible nothing is lost, and the text need not be searched.
    if (TakesNotes(*place.line)) return false;
    bool hasNotes = false;
    CTextCharArray cells = copyCells(text).cells;
    forEachCellWithin(document, cells, [&](const CTextChar& cell) { hasNotes |= IsNoteReference(cell); });
    return hasNotes;
}

void dropNotes(const CWpDocument& document, TextFragment& fragment) {
    auto withoutNotes = [](const CTextCharArray& cells) {
        CTextCharArray kept;
        for (const CTextChar& cell : cells) {
            if (cell.getKind() != CharKind::note) kept.add(cell);
        }
        DropBreaks(kept);
        return kept;
    };
    // The texts of the notes go together with their references, so that neither is left without
    // the other.
    fragment.notes.clear();
    fragment.cells = withoutNotes(fragment.cells);
    for (const auto& [frame, below] : fragment.frames) {
        std::vector<CFrame*> parts = frame->getHeldFrames(document);
        // The frame's own lines need the same treatment as those of the frames that it holds.
        parts.push_back(frame.get());
        for (const CFrame* part : parts) {
            for (CLine* inner = part->getFirstLine(); inner; inner = inner->getNextInList()) {
                inner->m_Chars = withoutNotes(inner->m_Chars);
            }
        }
    }
}

void fitToPlace(const CLocation& place, TextFragment& fragment) {
    if (!TakesNotes(*place.line)) dropNotes(*place.getDocument(), fragment);
    // Outside a note the numbers go, but references stay if the place takes notes.
    if (place.line->m_nNoteId == 0) DropNoteNumbers(fragment.cells);
    if (place.line->getFrame()->m_pCell) DropBreaks(fragment.cells);
    JoinLink(place, fragment);
}

bool insertFitting(CWpDocument& document, TextFragment fragment, bool isBack) {
    std::vector<int32_t> objects;
    // The ids are collected first, because the insertion takes the fragment away.
    for (const CTextChar& cell : fragment.cells) {
        if (cell.getKind() == CharKind::anchor) objects.push_back(cell.code);
    }
    if (!insertAtCaret(document, std::move(fragment))) return false;
    // Content that returns to where it was cut keeps its width, even if it is wider than its line.
    if (!isBack) FitAllIntoText(document, std::move(objects));
    return true;
}

}  // namespace kx

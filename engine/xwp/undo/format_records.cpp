/*
 * Records changes of character formats, paragraph formats and the typing attribute for undo. A
 * record function copies the present state before the change and gives RecordAt an exchange
 * function, which swaps that copy with what is in the document. As the swap leaves the replaced
 * state in the record, the same function undoes and redoes in turn.
 */
#include "engine/xwp/undo/format_records.h"

#include <utility>
#include <vector>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

// Adds a record that calls `exchange` with the current place of `start`.
template <typename Exchange>
void RecordAt(CWpDocument& document, UndoType type, const CLocation& start, Exchange exchange) {
    CUndoManager& history = *GetHistory(document);
    const std::optional<CDocPosition> position = PositionOf(document, start);
    // Without a place there can be no record, and older steps would then be undone across an
    // unrecorded change, so the whole history goes.
    if (!position) return history.clear();
    history.addRecord(type,
                      MakeSwapRecord([position, exchange = std::move(exchange)](CWpDocument& in) mutable {
                          // A CLocation holds a pointer to a line, so the record keeps the
                          // CDocPosition and looks the line up on each run.
                          const CLocation place = LocationOf(in, *position);
                          nameChange(in, place);
                          return place.isValid() && exchange(in, place);
                      }));
}

// Recording and exchange must use the same filter, so that the n-th stored look meets the n-th
// visited cell. Cells between the parts of a divided table are left out.
template <typename Visit>
void ForEachLastingCell(const CRange& range, Visit visit) {
    for (const auto& [line, from, to] : range.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            if (!isBetweenTableParts({line, i})) visit(*line->getChar(i));
        }
    }
}

// `looks` has cells without codes, as a link is text of another kind, too.
bool ExchangeCharFormats(CWpDocument& document, const CLocation& start, std::vector<CTextChar>& looks,
                         bool select) {
    const CRange range = rangeOfLength(start, static_cast<int32_t>(looks.size()));
    if (!range.isValid()) return false;
    auto look = looks.begin();
    ForEachLastingCell(range, [&](CTextChar& cell) {
        // Takes the stored look and leaves the present one in its slot. The cell keeps its code,
        // so the text itself does not change.
        const CTextChar former = std::exchange(*look++, cell.withCode(0));
        cell = former.withCode(cell.code);
    });
    if (select) {
        editTextAt(document, ToEditablePlace(range.end));
        document.m_Caret->select(range.start, ToEditablePlace(range.end));
    }
    layOutEdit(document, range);
    if (select) document.m_Caret->updateTypingAttr();
    return true;
}

struct ParagraphState {
    explicit ParagraphState(CLine& first) : head(first) {
        const CRange range = getLabelRange(first);
        labelIndex = range.start.index;
        label = copyCells(range).cells;
    }

    ParagraphHead head;
    CTextCharArray label;
    int32_t labelIndex = 0;
};

bool ExchangeParagraphs(CWpDocument& document, const CLocation& start, std::vector<ParagraphState>& states) {
    CLine* first = nullptr;
    CLine* last = nullptr;
    for (ParagraphState& kept : states) {
        // The next paragraph begins after the line that applyTo returned for the one before.
        CLine* line = last ? last->getNextLine() : start.line;
        if (!line) return false;
        // The present state is read in full before the label is replaced. From then on only the
        // returned line is used.
        const ParagraphState state = std::exchange(kept, ParagraphState(*line));
        CLine& labelled = replaceLabel(document, *line, state.label, state.labelIndex);
        last = &state.head.applyTo(labelled);
        if (!first) first = &labelled;
    }
    layOutEdit(document, {{first, 0}, {last, 0}});
    return true;
}

}  // namespace

void recordCharFormats(CWpDocument& document, const CRange& range, bool select, bool isSeenAnyway) {
    if (!GetHistory(document)) return;
    std::vector<CTextChar> looks;
    bool isSeen = isSeenAnyway;
    ForEachLastingCell(range, [&](const CTextChar& cell) {
        looks.push_back(cell.withCode(0));
        // A range of an "a" and a paragraph mark gives charFormat because of the "a". The mark
        // alone gives typingAttr, unless isSeenAnyway is set.
        isSeen = isSeen || !IsLineBreakChar(cell);
    });
    RecordAt(document, isSeen ? UndoType::charFormat : UndoType::typingAttr, range.start,
             [looks = std::move(looks), select](CWpDocument& in, const CLocation& start) mutable {
                 return ExchangeCharFormats(in, start, looks, select);
             });
}

void recordParagraphs(CWpDocument& document, UndoType type, CLine& first, CLine& last) {
    if (!GetHistory(document)) return;
    std::vector<ParagraphState> states;
    for (CLine* paragraph : getParagraphs({{&first, 0}, {&last, 0}})) states.emplace_back(*paragraph);
    // Starts at the first line of the paragraph, since ExchangeParagraphs applies the first state
    // to the line at this place.
    RecordAt(document, type, {first.getParaFirstLine(), 0},
             [states = std::move(states)](CWpDocument& in, const CLocation& start) mutable {
                 return ExchangeParagraphs(in, start, states);
             });
}

void recordTypingAttr(CWpDocument& document) {
    if (!GetHistory(document)) return;
    RecordAt(document, UndoType::typingAttr, document.m_Caret->getLocation(),
             [attr = document.m_Caret->m_TypingAttr](CWpDocument& in, const CLocation& place) mutable {
                 // Read before editTextAt and replaced after it, so that this call can affect
                 // neither the value that is kept nor the one that is restored.
                 const CCharAttr current = in.m_Caret->m_TypingAttr;
                 editTextAt(in, place);
                 in.m_Caret->m_TypingAttr = std::exchange(attr, current);
                 return true;
             });
}

void noteIdleFormat(const CWpDocument& document) {
    if (CUndoManager* history = GetHistory(document)) history->noteIdleFormat();
}

}  // namespace kx

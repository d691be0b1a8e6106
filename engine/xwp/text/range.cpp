/*
 * Works on the text between two locations by cutting it into one part for each line, which
 * counting, reading, trimming, replacing and styling then go through. The methods that set the
 * range move a copy and assign it only on success, so a failure leaves the range as it was. Edits
 * go the other way: they change the lines first and then shift the end index to fit the new
 * length.
 */
#include "engine/xwp/text/range.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/text/small_capitals.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

// The order of the ends is not checked: a range whose end comes before its start is also filled,
// though it has no line parts.
CRange::State CRange::getState() const {
    if (!isValid()) return State::invalid;
    return start.isSamePosition(end) ? State::empty : State::filled;
}

// Follows the lines from the start until it meets the end's line. From index 3 of a line with 10
// characters to index 4 of the next, the parts are 3..10 and 0..4.
std::vector<CRange::LinePart> CRange::getLineParts() const {
    if (!isValid()) return {};
    std::vector<LinePart> parts;
    for (CLine* line = start.line; line; line = line->getNextLine()) {
        const int32_t from = line == start.line ? start.index : 0;
        if (line == end.line) {
            if (from > end.index) break;
            parts.push_back({line, from, end.index});
            return parts;
        }
        parts.push_back({line, from, line->getCharCount()});
    }
    // The end's line was never reached, or the end lies before the start on the same line. Parts
    // collected so far are dropped, so callers never work on half a range.
    return {};
}

// ---- Set the range to something

bool CRange::collapseToCurrentPosition(CWpDocument& document) {
    CLocation place;
    if (!place.jumpDocStart(document)) return false;
    *this = CRange(place);
    return true;
}

bool CRange::setToFrameText(CFrame* frame) {
    CRange whole = *this;
    if (!whole.start.moveToFrameStart(frame)) return false;
    whole.end = whole.start;
    whole.end.moveToFrameEnd(frame);
    *this = whole;
    return true;
}

bool CRange::expandToParagraphs() {
    CRange whole = *this;
    if (!isValid() || !whole.start.moveToParaStart() || !whole.end.moveToParaEnd()) return false;
    *this = whole;
    return true;
}

// Moves next to the mark at this end of the enclosing field, past nested fields.
static bool MoveToFieldMark(CLocation& location, Side side) {
    const uint8_t wanted = side == Side::before ? kFieldStart : kFieldEnd;
    const uint8_t nested = side == Side::before ? kFieldEnd : kFieldStart;
    // Counts the nested fields that the search is inside. Going back from x in {a{b}x}, the inner
    // end mark raises it to 1, the inner start mark lowers it to 0, and the outer start mark is
    // then the one wanted.
    int depth = 0;
    for (CLocation at = location;;) {
        const CTextChar* cell = at.getCharAround(side);
        if (!cell) return false;
        const uint8_t mark = GetFieldSubKind(*cell);
        if (mark & nested) ++depth;
        if ((mark & wanted) && depth-- == 0) {
            // The mark itself is not yet passed, so the location stays just inside the field.
            location = at;
            return true;
        }
        if ((side == Side::before ? at.moveBack() : at.moveForward()) == Moved::no) return false;
    }
}

bool CRange::selectEnclosingField(bool withMarks) {
    CRange field = *this;
    if (!isValid() || !MoveToFieldMark(field.start, Side::before) ||
        !MoveToFieldMark(field.end, Side::after)) {
        return false;
    }
    if (withMarks) {
        // Both ends stand right beside their marks, so one step outwards takes each mark in.
        field.start.moveBack();
        field.end.moveForward();
    }
    *this = field;
    return true;
}

// Labels before the first text are skipped, but one after it ends the range, so a range over
// several list items shrinks to the text before the second label.
bool CRange::trimToText() {
    CRange text;
    for (const auto& [line, from, to] : getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            const CTextChar& cell = *line->getChar(i);
            // The next paragraph of a list begins here.
            if (IsListLabelChar(cell) && text.isValid()) {
                const CLine* last = text.end.line;
                // Leaves out the last cell of a paragraph if it was counted as text: on a closing
                // line of 6 cells, the end goes from 6 to 5.
                if (last->m_bParaEnd && text.end.index == last->getCharCount()) --text.end.index;
                *this = text;
                return true;
            }
            if (!IsPlainTextCharacter(cell) || IsListLabelChar(cell)) continue;
            if (!text.isValid()) text.start = {line, i};
            text.end = {line, i + 1};
        }
    }
    if (!text.isValid()) return false;
    *this = text;
    return true;
}

// ---- Its text

int64_t CRange::countChars() const {
    int64_t count = 0;
    for (const auto& [line, from, to] : getLineParts()) {
        auto begin = line->m_Chars.begin();
        count += std::count_if(begin + from, begin + to, IsPlainTextCharacter);
    }
    return count;
}

int64_t CRange::countCells() const {
    int64_t count = 0;
    for (const LinePart& part : getLineParts()) count += part.to - part.from;
    return count;
}

std::u16string CRange::getText(char16_t markReplacement, bool keepLabels) const {
    std::u16string text;
    const CWpDocument* document = start.getDocument();
    // One reader serves all the parts, so it goes on from line to line instead of beginning anew
    // at each.
    SeenCharacters seen(document);
    for (const auto& [line, from, to] : getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            const CTextChar& cell = *line->getChar(i);
            if (IsListLabelChar(cell) && !keepLabels) continue;
            const bool isText = document ? IsReadText(*document, cell) : IsPlainTextCharacter(cell);
            if (isText || markReplacement) {
                text += isText ? seen.read(cell) : markReplacement;
            }
        }
    }
    return text;
}

// ---- Changes

bool CRange::insertText(std::u16string_view text, CharKind kind, uint8_t subKind) {
    // A filled range is emptied first, so that the new text goes in where the old one was.
    if (!isValid() || (getState() == State::filled && !deleteText())) return false;
    CWpDocument* document = end.getDocument();
    const auto count = static_cast<int32_t>(text.size());
    if (!document) return false;
    // Comes after the deletion: inserting an empty text just deletes what the range had.
    if (count == 0) return true;
    if (kind == CharKind::text) {
        if (!end.insertText(text.data(), count, Undo::recorded)) return false;
    } else {
        // The cell before the end lends its attributes. At index 0 it is the first cell of the
        // line, and on an empty line attribute 0 is used.
        const CTextChar* neighbour = end.line->getChar(std::max(end.index - 1, 0));
        const CTextChar look = CTextChar::make(0, neighbour ? neighbour->attrIndex : 0, kind, subKind);
        const CTextCharArray cells(text.data(), count, look);
        if (!insertCharsAt(*document, *end.line, end.index, cells, Undo::recorded)) return false;
    }
    end = {end.line, end.index + count};
    return true;
}

namespace {

bool IsReplaceable(const CWpDocument& document, const CTextChar& cell) {
    return IsReadText(document, cell) && !IsLineBreakChar(cell) && !IsListLabelChar(cell);
}

// Gathers neighbouring replaceable cells of a line into runs. With a mark at index 2 of five
// cells, the runs are 0..2 and 3..5, and the mark is in neither.
std::vector<CRange::LinePart> FindReplaceableRuns(const CWpDocument& document, const CRange& range) {
    std::vector<CRange::LinePart> runs;
    for (const auto& [line, from, to] : range.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            if (!IsReplaceable(document, *line->getChar(i))) continue;
            if (runs.empty() || runs.back().line != line || runs.back().to != i) runs.push_back({line, i, i});
            ++runs.back().to;
        }
    }
    return runs;
}

void KeepFromTurningIntoSigns(CWpDocument& document, const CLine& line, CTextCharArray& cells) {
    SeenCharacters seen(&document);
    for (CTextChar& cell : cells) {
        // A character that would be read as a different one gets another look from the pool; the
        // others keep theirs.
        if (seen.read(cell) == cell.code) continue;
        CCharAttrPool& looks = document.m_CharAttrPool;
        cell.attrIndex = looks.findOrAdd(lookOfLetters(document, line, looks.get(cell.attrIndex)));
    }
}

}  // namespace

bool CRange::replaceText(std::u16string_view text, Undo undo) {
    CWpDocument* document = start.getDocument();
    if (!document || getLineParts().empty()) return false;
    const std::vector<LinePart> runs = FindReplaceableRuns(*document, *this);
    // With only marks in the range there is nothing to overwrite, so the text goes in at the
    // start.
    if (runs.empty()) {
        const auto count = static_cast<int32_t>(text.size());
        if (count > 0 && !start.insertText(text.data(), count, undo)) return false;
        if (end.line == start.line) end.index += count;
        return true;
    }

    // From the last run to the first, so that the indexes of earlier runs stay valid.
    const CTextChar first = *runs.front().line->getChar(runs.front().from);
    // Begins as the length of all runs together and goes down by one run at a time, giving the
    // place in the new text where each run's share begins.
    size_t runStart = 0;
    for (const LinePart& run : runs) runStart += run.to - run.from;
    for (size_t i = runs.size(); i-- > 0;) {
        const auto& [line, from, to] = runs[i];
        const auto length = static_cast<size_t>(to - from);
        runStart -= length;
        // Each run takes as many units as it had, and the last takes all the rest. For runs of 2
        // and 3, "wxyz123" splits into "wx" and "yz123"; "w" leaves the last run empty. The limit
        // is needed because substr throws for a position beyond the text.
        std::u16string_view units = text.substr(std::min(runStart, text.size()));
        if (i + 1 < runs.size()) units = units.substr(0, length);
        CTextCharArray cells(units.data(), static_cast<int32_t>(units.size()), first);
        for (int32_t at = 0; at < std::min(cells.getCount(), to - from); ++at) {
            CTextChar& cell = *cells.getAt(at);
            // Must happen before the deletion, while the old cells can still be read. Units beyond
            // the run's old length keep the attributes of the first replaced character.
            cell = line->getChar(from + at)->withCode(cell.code);
        }
        for (CTextChar& cell : cells)
            cell.attrIndex = lookOfLetter(*document, cell.attrIndex, static_cast<char16_t>(cell.code));
        KeepFromTurningIntoSigns(*document, *line, cells);
        deleteChars(*document, *line, from, to - from, undo);
        insertCharsAt(*document, *line, from, cells, undo);
        // Only runs on the end's own line move it: 3 characters replaced by 5 shift it by 2.
        if (line == end.line) end.index += cells.getCount() - (to - from);
    }
    return true;
}

// Sets the style on the lines that the range touches. Other lines of the same paragraph keep
// theirs unless the range is expanded first.
void CRange::setParagraphStyleId(int32_t styleId) const {
    for (const LinePart& part : getLineParts()) part.line->m_nStyleId = styleId;
}

}  // namespace kx

/*
 * Finds the prompt at a place by copying the cells of the lines around it into one array,
 * searching that for the file's marks and turning the indexes back into a range. A prompt counts
 * while its cells still spell the text that the filter gives for its mark, and if the place
 * touches it closely enough. Deleting builds on the same search but asks for the look of prompts
 * as well. The document itself is not changed here.
 */
#include "engine/xwp/edit/prompts.h"

#include <algorithm>
#include <span>

#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/style_list.h"

namespace kx {

namespace {

// Null for text without a style, for an id that the list does not know, and for a style of another
// name.
const CStyle* FindPromptStyle(const CWpDocument& document, const CCharAttr& look) {
    const CStyle* style = look.styleId != 0 ? document.m_StyleList->findById(look.styleId) : nullptr;
    return style && style->name.view() == u"Placeholder Text" ? style : nullptr;
}

// The text of the prompt that this mark begins; empty for all other cells.
std::u16string_view PromptBehind(const DocumentFilter& file, const CTextChar& mark) {
    const bool isStart = isFileMark(mark) && (mark.getSubKind() & kBookmarkStart);
    return isStart ? file.promptOf(mark.code) : std::u16string_view();
}

// The lines into which a prompt at this place may reach. Each key asks this, also in a very long paragraph.
CRange TextAround(const CRange& place) {
    // Counted in cells for each direction, beside the lines of the place itself. Whole lines are
    // taken while something is left, so the last may go beyond the limit: with lines of 900 cells,
    // three are added, 2700 cells in all.
    constexpr int32_t kLongestPrompt = 2000;
    CLine *first = place.start.line, *last = place.end.line;
    const auto belongs = [&](const CLine* line) { return line && IsSameText(*line, *place.start.line); };
    for (int32_t left = kLongestPrompt; left > 0 && belongs(first->getPrevLine());) {
        first = first->getPrevLine();
        left -= first->getCharCount();
    }
    for (int32_t left = kLongestPrompt; left > 0 && belongs(last->getNextLine());) {
        last = last->getNextLine();
        left -= last->getCharCount();
    }
    return {{first, 0}, {last, last->getCharCount()}};
}

// Looks for a mark in the lines themselves, so that findPromptAt copies cells just where a prompt
// can be.
bool HasPrompt(const DocumentFilter& file, const CRange& text) {
    const auto isPrompt = [&](const CTextChar& cell) { return !PromptBehind(file, cell).empty(); };
    for (const CLine* line = text.start.line; line;
         line = line == text.end.line ? nullptr : line->getNextLine())
        if (std::ranges::any_of(line->m_Chars, isPrompt)) return true;
    return false;
}

// Whether nobody has written there. Labels of lists are none of the file's text.
bool SaysStill(std::u16string_view prompt, std::span<const CTextChar> cells) {
    // Each cell uses up one letter of the prompt, except labels, which are passed over. For the
    // prompt "Date", the cells "Dat" leave a letter over and "Dates" has one too many; both count
    // as written by somebody.
    for (const CTextChar& cell : cells) {
        if (IsListLabelChar(cell)) continue;
        if (prompt.empty() || prompt.front() != static_cast<char16_t>(cell.code)) return false;
        prompt.remove_prefix(1);
    }
    return prompt.empty();
}

// From one cell of a text to before another.
struct Span {
    int64_t from = 0;
    int64_t to = 0;
};

// With a prompt from 10 to 20, typing over 12 to 15 or over 10 to 20 replaces it, and so does an
// empty place at 15. Typing over 8 to 12 does not, as it takes other text too. An empty place at
// 10 or 20 is beside the prompt and goes on to the test of its look.
bool ReplacesPrompt(const CWpDocument& document, const CTextCharArray& cells, Span prompt, Span typedOver) {
    if (typedOver.from > prompt.from && typedOver.to < prompt.to) return true;
    if (typedOver.from != typedOver.to) return typedOver.from >= prompt.from && typedOver.to <= prompt.to;
    const auto isMark = [&](int64_t index) {
        const CTextChar* cell = cells.getAt(static_cast<int32_t>(index));
        return cell && isInvisible(document, *cell);
    };
    // Invisible cells between the place and the prompt do not separate them. If the place is 7 and
    // the cells 7 to 9 are invisible, the reach grows to 10 and meets a prompt that starts there.
    // The ends of the array stop the search, as there is no cell.
    Span reach = typedOver;
    while (isMark(reach.from - 1)) --reach.from;
    while (isMark(reach.to)) ++reach.to;
    const CTextChar& first = *cells.getAt(static_cast<int32_t>(prompt.from));
    return reach.from <= prompt.to && reach.to >= prompt.from &&
           FindPromptStyle(document, document.getCharAttr(first));
}

}  // namespace

CRange findPromptAt(const CRange& typedOver) {
    const CWpDocument* document = typedOver.start.getDocument();
    const DocumentFilter* file = document ? document->m_pDocFilter.get() : nullptr;
    const CRange nearby = file && typedOver.end.isValid() ? TextAround(typedOver) : CRange();
    if (!nearby.isValid() || !HasPrompt(*file, nearby)) return CRange(typedOver.end);
    const CLocation start = nearby.start;
    const CTextCharArray cells = copyCells(nearby).cells;
    // Counted from the start of the copied lines, so these numbers compare directly with indexes
    // into the cells.
    const Span typed{CRange(start, typedOver.start).countCells(), CRange(start, typedOver.end).countCells()};
    for (int32_t i = 0; i < cells.getCount(); ++i) {
        const CTextChar& mark = *cells.getAt(i);
        const std::u16string_view text = PromptBehind(*file, mark);
        if (text.empty()) continue;
        const auto isMark = [](const CTextChar& cell) { return cell.getKind() == CharKind::bookmark; };
        // The start and end marks of one prompt share a code, which tells the end from marks of
        // others in between.
        const auto isEnd = [&](const CTextChar& cell) { return cell.code == mark.code && isMark(cell); };
        auto from = cells.begin() + i + 1, to = std::find_if(from, cells.end(), isEnd);
        // Both marks of a cell are in front of its text.
        if (to != cells.end() && std::all_of(from, to, isMark)) {
            from = std::find_if_not(to, cells.end(), isMark);
            to = cells.end() - 1;
        }
        const Span prompt{from - cells.begin(), to - cells.begin()};
        // The order of these tests matters: if nothing but marks follows, from is the end of the
        // array and to the cell before, which would be no proper span for SaysStill.
        if (to == cells.end() || from > to || !SaysStill(text, {from, to}) ||
            !ReplacesPrompt(*document, cells, prompt, typed))
            continue;
        CRange found(start);
        // Both ends walk from the start of the lines. For a prompt from 3 to 8, the start moves
        // three cells and the end eight.
        for (int64_t step = 0; step < prompt.to; ++step) {
            if (step < prompt.from) found.start.moveForward();
            found.end.moveForward();
        }
        return found;
    }
    return CRange(typedOver.end);
}

// The first cell decides about the look of the whole prompt. This is stricter than findPromptAt,
// which accepts a place inside a prompt in any look.
CRange withWholePrompt(const CRange& deleted) {
    const CRange prompt = findPromptAt(deleted);
    const CTextChar* first = prompt.start.getCharAround(Side::after);
    const CWpDocument* document = prompt.start.getDocument();
    const bool isPrompt = prompt.getState() == CRange::State::filled && first &&
                          FindPromptStyle(*document, document->getCharAttr(*first));
    return isPrompt ? prompt : deleted;
}

void dropPromptLook(const CWpDocument& document, CCharAttr& look) {
    const CStyle* style = FindPromptStyle(document, look);
    if (!style) return;
    look.styleId = 0;
    // A colour that differs from the one of the style was chosen separately and stays.
    if (look.textColor == style->charFormat.attr.textColor) look.textColor = 0;
}

}  // namespace kx

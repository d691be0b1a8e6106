/*
 * Texts of footnotes and endnotes are taken out with a fragment and put back when it is inserted.
 * removeNotesOfText() stores one NoteText for each reference, in their order; putNoteTexts()
 * collects the references of the inserted range in the same way and pairs the two by index. The
 * references must therefore be in the document already when it is called. Finally layOutNotes()
 * renumbers both kinds and lays the changed text out.
 */
#include "engine/xwp/edit/note_texts.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

// All that is not exactly a footnote reference counts as an endnote, so the cell has to be a note
// reference.
NoteKind KindOf(const CTextChar& reference) {
    return reference.getSubKind() == kFootnoteRef ? NoteKind::footnote : NoteKind::endnote;
}

// A line for each paragraph.
void AppendLines(CWpDocument& document, const NoteText& note, CLineList& lines) {
    size_t paragraph = 0;
    CTextCharArray cells;
    for (const CTextChar& cell : note.text.cells) {
        // A line is made only when its paragraph's break arrives, so the text of a note has to end
        // with one.
        if (!IsLineBreakChar(cells.add(cell))) continue;
        CLine& line = *lines.append(std::make_unique<CLine>(std::exchange(cells, {})));
        // The head of the first paragraph is kept apart: three paragraphs use firstHead, heads[0]
        // and heads[1].
        line.m_bParaStart = line.m_bParaEnd = true;
        (paragraph == 0 ? note.firstHead : note.text.heads[paragraph - 1]).applyTo(line);
        ++paragraph;
        rebindAnchors(document, line);
    }
}

// The place of a cell of the range, which may be in a table or text box there.
CLocation FindCell(const CWpDocument& document, const CRange& range, const CTextChar* cell) {
    auto placeIn = [&](CLine& line) {
        // Compares addresses, so the cell must be the one in the document and not a copy of it.
        const auto found =
            std::ranges::find_if(line.m_Chars, [&](const CTextChar& at) { return &at == cell; });
        return found == line.m_Chars.end()
                   ? CLocation()
                   : CLocation(&line, static_cast<int32_t>(found - line.m_Chars.begin()));
    };
    for (const auto& [line, from, to] : range.getLineParts()) {
        if (const CLocation place = placeIn(*line); place.line) return place;
        for (int32_t i = from; i < to; ++i) {
            CFrame* object = line->getChar(i)->getAnchoredFrame(&document);
            if (!object) continue;
            std::vector<CFrame*> frames = object->getHeldFrames(document);
            // The object's own lines are searched as well as those of the frames it holds.
            frames.push_back(object);
            for (const CFrame* frame : frames) {
                for (CLine* inner = frame->getFirstLine(); inner; inner = inner->getNextInList()) {
                    if (const CLocation place = placeIn(*inner); place.line) return place;
                }
            }
        }
    }
    return {};
}

}  // namespace

bool IsNoteReference(const CTextChar& cell) {
    return cell.getKind() == CharKind::note && (cell.getSubKind() & (kFootnoteRef | kEndnoteRef));
}

bool holdsNotes(const CWpDocument& document, const CFrame& frame) {
    // A temporary anchor to the frame lets the walk over cells be used for a frame, with all that
    // it reaches from there.
    CTextCharArray anchor;
    anchor.add(CTextChar::make(frame.getId(), 0, CharKind::anchor, 0));
    bool isFound = false;
    forEachCellWithin(document, anchor, [&](const CTextChar& cell) { isFound |= IsNoteReference(cell); });
    return isFound;
}

CRange getNoteRange(CWpDocument& document, const CTextChar& reference) {
    CLine* first = findNoteLine(document, KindOf(reference), reference.code);
    if (!first) return {};
    CLine& last = getNoteRunEnd(*first);
    return {{first, 0}, {&last, last.getCharCount()}};
}

void removeNotesOfText(CWpDocument& document, TextFragment& fragment) {
    forEachCellWithin(document, fragment.cells, [&](const CTextChar& cell) {
        if (!IsNoteReference(cell)) return;
        // Added before the text is looked for, so a reference without one still has its entry and
        // the later pairing by index is not shifted.
        NoteText& note = fragment.notes.emplace_back();
        const CRange range = joinTablesIn(document, getNoteRange(document, cell));
        if (!range.isValid()) return;
        // Head and cells are copied before the lines are removed from their list.
        note.firstHead = ParagraphHead(*range.start.line);
        note.text = copyCells(range);
        for (const CRange::LinePart& part : range.getLineParts())
            part.line->getOwnerList()->remove(*part.line);
        takeObjects(document, note.text);
    });
}

void putNoteTexts(CWpDocument& document, const CRange& inserted, std::vector<NoteText> notes) {
    std::vector<CLocation> references;
    for (const auto& [line, from, to] : inserted.getLineParts()) {
        const CTextChar* first = line->getChar(from);
        const CTextChar* last = line->getChar(to - 1);
        bool isInside = false;
        forEachCellWithin(document, line->m_Chars, [&](const CTextChar& cell) {
            // The walk covers the whole line and also cells within its objects, so the range is
            // followed by address. With from 3 and to 6, cell 3 switches it on and cell 6 off;
            // nested cells visited in between count too.
            if (&cell == first && from < to) isInside = true;
            if (last && &cell == last + 1) isInside = false;
            if (isInside && IsNoteReference(cell))
                references.push_back(FindCell(document, {{line, from}, {line, to}}, &cell));
        });
    }
    // Each kind is inserted by a call of its own, at the first of its references that has a text.
    for (const NoteKind kind : {NoteKind::footnote, NoteKind::endnote}) {
        std::vector<std::unique_ptr<CLineList>> texts;
        CLocation first;
        // Surplus notes or references are ignored. Those skipped below still use up their index,
        // which keeps the others paired.
        for (size_t i = 0; i < std::min(notes.size(), references.size()); ++i) {
            const CLocation& reference = references[i];
            if (!reference.isValid() || KindOf(*reference.getChar()) != kind || notes[i].text.cells.isEmpty())
                continue;
            if (texts.empty()) first = reference;
            // The objects come back first, since AppendLines() binds the anchors to the new lines.
            putObjectsBack(document, notes[i].text, reference.line->getPage());
            AppendLines(document, notes[i], *texts.emplace_back(std::make_unique<CLineList>()));
        }
        if (!texts.empty()) insertNoteTexts(document, kind, first, std::move(texts));
    }
    layOutNotes(document, *inserted.start.line);
}

void layOutNotes(CWpDocument& document, CLine& changed) {
    // Renumbering precedes the layout, because a number that goes from 9 to 10 gets wider and can
    // move line breaks.
    renumberNotes(document, NoteKind::footnote);
    renumberNotes(document, NoteKind::endnote);
    // The reflow can rearrange lines, so the frame is asked for through the tracked place
    // afterwards and not through `changed`.
    const TrackedPlace place({&changed, 0});
    reflowRange(document, &changed, changed.getLastLineOfFlow());
    // A change in a note, cell or box can alter the room that the body has, so the body is laid
    // out too.
    if (place.line->getFrame()->m_nType != FrameType::body) {
        reflowRange(document, getFirstLine(document), getLastLine(document));
    }
    invalidateView(document);
}

}  // namespace kx

/*
 * Leaves out deleted text in two ways: for good in a copied fragment, and for a while in a living
 * document. Both pass their cells through AcceptedText, which drops deleted ones and carries the
 * text of a paragraph without its end into the next. FragmentCleaner also removes the notes and
 * frames whose references are deleted. ChangesAccepted computes the new contents of all lines
 * first, exchanges them with the old ones, then corrects the list labels; its destructor exchanges
 * everything back.
 */
#include "engine/xwp/edit/accepted_changes.h"

#include <algorithm>
#include <set>
#include <utility>

#include "engine/common/scoped_value.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/range.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

namespace {

// Takes cells one by one, and gives those that are left. What is left of a paragraph without its end waits
// for the next one, where it stands behind the label.
class AcceptedText {
public:
    explicit AcceptedText(const CWpDocument& document) : m_document(document) {}

    void add(const CTextChar& cell) {
        if (!IsDeleted(m_document, cell)) keep(cell);
    }
    // Takes the cell even if it is deleted, which addText needs for a paragraph end that has to
    // stay.
    void keep(const CTextChar& cell) {
        // Labels and bookmarks at the start don't release the waiting text; the first other cell
        // does. If "1. ab" loses its end before "2. cd", the result is "2. abcd".
        if (!IsListLabelChar(cell) && cell.getKind() != CharKind::bookmark) flushLead();
        m_paragraph.add(cell);
    }
    // At the end of a line, a paragraph or the text.
    CTextCharArray take() {
        // A paragraph with nothing but a label has not released the waiting text yet.
        flushLead();
        return std::exchange(m_paragraph, {});
    }
    // The end of the paragraph is deleted.
    void join() {
        flushLead();
        // The label is dropped, since the text will stand behind that of the next paragraph. Text
        // from an earlier join has been put in front by now, so several joins in a row keep their
        // order.
        for (const CTextChar& cell : std::exchange(m_paragraph, {}))
            if (!IsListLabelChar(cell)) m_lead.add(cell);
    }

private:
    void flushLead() { m_paragraph.append(std::exchange(m_lead, {})); }

    const CWpDocument& m_document;
    // The paragraph being collected, and the text that waits to be put into it.
    CTextCharArray m_paragraph, m_lead;
};

bool IsDeletedEnd(const CWpDocument& document, const CTextChar& cell) {
    return IsLineBreakChar(cell) && IsDeleted(document, cell);
}

// ---- Fragments

class FragmentCleaner {
public:
    FragmentCleaner(CWpDocument& document, TextFragment& text) : m_document(document), m_text(text) {}

    void clean(ParagraphHead& firstHead) {
        AcceptedText accepted(m_document);
        CTextCharArray cells;
        // The last entry is the head of the paragraph being collected. `next` is that of the
        // paragraph behind the coming line break.
        std::vector<ParagraphHead> heads{firstHead};
        auto next = m_text.heads.begin();
        for (const CTextChar& cell : m_text.cells) {
            // Comes before the test for hidden text: each note reference must be counted, or the
            // numbers would no longer match m_text.notes.
            visit(cell);
            if (!IsHiddenText(m_document, cell)) accepted.add(cell);
            if (!IsLineBreakChar(cell)) continue;
            if (IsDeleted(m_document, cell)) {
                accepted.join();
                // The joined text takes the head of the paragraph it now begins. With heads A, B,
                // C and the end of A deleted, B and C are left, and B becomes firstHead.
                if (next != m_text.heads.end()) heads.back() = *next++;
            } else {
                cells.append(accepted.take());
                if (next != m_text.heads.end()) heads.push_back(*next++);
            }
        }
        cells.append(accepted.take());
        // The marks of the changes are removed only now, as IsDeleted had to see them before.
        m_text.cells = plain(cells);
        firstHead = heads.front();
        m_text.heads.assign(heads.begin() + 1, heads.end());

        size_t note = 0;
        // `note` runs over the old positions, the same numbers that visit has given out.
        std::erase_if(m_text.notes, [&](const NoteText&) { return m_deletedNotes.contains(note++); });
        // Each remaining note is a fragment of its own, with its own count of notes and frames.
        for (NoteText& rest : m_text.notes) acceptChanges(m_document, rest.firstHead, rest.text);
        std::erase_if(m_text.frames,
                      [&](const auto& held) { return m_deletedFrames.contains(held.frame->getId()); });
    }

private:
    CTextCharArray plain(CTextCharArray cells) const {
        for (CTextChar& cell : cells) cell = withoutChange(m_document, cell);
        return cells;
    }

    // Counts the notes in the order in which the fragment has them.
    void visit(const CTextChar& cell) {
        // Inherited by what a frame holds: when its anchor is deleted, the notes and frames inside
        // count as deleted, too. The old value returns when this call ends.
        const ScopedValue isDeleted(m_isDeleted, m_isDeleted || IsDeleted(m_document, cell));
        if (IsNoteReference(cell)) {
            if (m_isDeleted) m_deletedNotes.insert(m_nNotes);
            ++m_nNotes;
        }
        // A frame is entered once by its anchor, so a repeated anchor neither counts its notes
        // twice nor leads into endless recursion.
        if (cell.getKind() != CharKind::anchor || !m_entered.insert(cell.code).second) return;
        const auto held =
            std::ranges::find(m_text.frames, cell.code, [](const auto& each) { return each.frame->getId(); });
        if (held == m_text.frames.end()) return;
        if (m_isDeleted) m_deletedFrames.insert(cell.code);
        cleanLines(*held->frame);
        for (CFrame* part : held->frame->getHeldFrames(m_document)) cleanLines(*part);
    }

    // Copied frames have one line for each paragraph.
    void cleanLines(CFrame& frame) {
        AcceptedText accepted(m_document);
        CLineList* lines = frame.getLineList();
        for (CLine* line = lines ? lines->getFirst() : nullptr; line;) {
            for (const CTextChar& cell : line->m_Chars) {
                visit(cell);
                if (!IsHiddenText(m_document, cell)) accepted.add(cell);
            }
            // Fetched before the line may be removed from the list.
            CLine* next = line->getNextInList();
            // The last line has no next one to join, so it stays.
            if (next && line->getLastChar() && IsDeletedEnd(m_document, *line->getLastChar())) {
                accepted.join();
                lines->remove(*line);
            } else {
                line->m_Chars = plain(accepted.take());
            }
            line = next;
        }
    }

    CWpDocument& m_document;
    TextFragment& m_text;
    size_t m_nNotes = 0;
    std::set<size_t> m_deletedNotes;
    std::set<int32_t> m_entered, m_deletedFrames;
    bool m_isDeleted = false;  // what is visited
};

}  // namespace

void acceptChanges(CWpDocument& document, ParagraphHead& firstHead, TextFragment& text) {
    FragmentCleaner(document, text).clean(firstHead);
}

// ---- Documents

namespace {

bool HasDeletions(CWpDocument& document) {
    const auto isDeleted = [&](const CTextChar& cell) { return IsDeleted(document, cell); };
    return std::ranges::any_of(getAllTextFrames(document), [&](const CFrame* frame) {
        return std::ranges::any_of(*frame->getTextBody(), [&](const CLine& line) {
            return std::ranges::any_of(line.m_Chars, isDeleted);
        });
    });
}

// With those of the sections, of which the pages have copies.
std::vector<CFrame*> FramesWithText(CWpDocument& document) {
    std::vector<CFrame*> frames = getAllTextFrames(document);
    for (const CLine* line = getFirstLine(document); line; line = line->getNextLine()) {
        if (!line->m_pSection || !line->m_pSection->furniture) continue;
        const SectionFurniture& furniture = *line->m_pSection->furniture;
        for (const HeaderFooterSet* set : {&furniture.headers, &furniture.footers})
            for (CFrame* frame : {set->normal.get(), set->first.get(), set->even.get()})
                if (frame && frame->getTextBody()) frames.push_back(frame);
    }
    return frames;
}

}  // namespace

ChangesAccepted::ChangesAccepted(CWpDocument& document) : m_document(document) {
    // Without deletions m_contents stays empty, and the destructor has nothing to restore.
    if (!HasDeletions(document)) return;
    const std::vector<CFrame*> frames = FramesWithText(document);
    // Lines of notes whose reference is deleted. Their own cells need not be marked as deleted, so
    // they are found through the reference.
    std::set<const CLine*> deletedNotes;
    for (const CFrame* frame : frames)
        for (const CLine& line : *frame->getTextBody())
            for (const CTextChar& cell : line.m_Chars)
                if (IsNoteReference(cell) && IsDeleted(document, cell))
                    for (const auto& part : getNoteRange(document, cell).getLineParts())
                        deletedNotes.insert(part.line);

    std::vector<std::vector<CLine*>> texts;
    for (const CFrame* frame : frames) {
        CLine* first = frame->getFirstLine();
        // A text can run through several frames. It is followed from its first line, and frames
        // that continue it are skipped.
        if (!first || first->getPrevLine()) continue;
        std::vector<CLine*> text;
        for (CLine* line = first; line; line = line->getNextLine()) {
            // These lines get no characters at all.
            if (deletedNotes.contains(line))
                m_contents.push_back({line, {}, line->m_nOutlineOrder});
            else
                text.push_back(line);
            const CLine* next = line->getNextLine();
            // A text is cut where the note changes, so that no paragraph is joined with one of
            // another note.
            if (next && next->m_nNoteId == line->m_nNoteId) continue;
            addText(text);
            texts.push_back(std::exchange(text, {}));
        }
    }
    // Nothing is exchanged until all contents are computed from the unchanged document. countItems
    // comes last, because it recognizes items that are gone by their empty lines.
    for (Content& content : m_contents) exchange(content);
    for (const std::vector<CLine*>& text : texts) countItems(text);
}

ChangesAccepted::~ChangesAccepted() {
    // Backwards, since a line can occur twice: once for its text and again for its label. The
    // label has to be undone first to get back to the original text.
    for (auto content = m_contents.rbegin(); content != m_contents.rend(); ++content) exchange(*content);
}

void ChangesAccepted::addText(std::span<CLine* const> lines) {
    AcceptedText accepted(m_document);
    while (!lines.empty()) {
        const auto end = std::ranges::find_if(lines, [](const CLine* line) {
            return line->getLastChar() && IsLineBreakChar(*line->getLastChar());
        });
        const size_t count = std::min<size_t>(end - lines.begin() + 1, lines.size());
        // The end of the text stays, and with it that of a paragraph in which a section begins.
        const CTextChar* mark = lines[count - 1]->getLastChar();
        const bool isJoined =
            count < lines.size() && mark && IsDeletedEnd(m_document, *mark) && !lines.front()->m_pSection;
        for (CLine* line : lines.first(count)) {
            for (const CTextChar& cell : line->m_Chars)
                &cell == mark && !isJoined ? accepted.keep(cell) : accepted.add(cell);
            // The lines of a joined paragraph become empty, and their text waits for the next
            // paragraph. Otherwise each line keeps what is left of its own cells, behind any
            // waiting text.
            CTextCharArray left = isJoined ? CTextCharArray() : accepted.take();
            if (left != line->m_Chars) m_contents.push_back({line, std::move(left), line->m_nOutlineOrder});
        }
        if (isJoined) accepted.join();
        lines = lines.subspan(count);
    }
}

void ChangesAccepted::countItems(std::span<CLine* const> lines) {
    std::vector<CLine*> items;
    bool isAnyGone = false;
    for (CLine* line : lines) {
        if (!line->m_bParaStart || line->m_nBulletId == 0) continue;
        // A list item without characters has been joined or belongs to a deleted note. If there is
        // none, the numbers are still right.
        isAnyGone |= line->m_Chars.isEmpty();
        if (!line->m_Chars.isEmpty()) items.push_back(line);
    }
    if (!isAnyGone) return;
    for (const auto& [item, number, label] : findWrongLabels(m_document, items)) {
        const CRange old = getLabelRange(*item);
        Content content{item, item->m_Chars, number};
        // A label that ends in another line is replaced only up to the end of this one.
        const int32_t end = old.end.line == item ? old.end.index : item->getCharCount();
        // Removed from the back, so that the indexes still to come stay valid.
        for (int32_t index = end; index > old.start.index; --index) content.chars.removeAt(index - 1);
        content.chars.insertAllAt(old.start.index, label);
        // Recorded as a further exchange, which the destructor undoes like the others.
        exchange(m_contents.emplace_back(std::move(content)));
    }
}

// Its own inverse: a second call with the same content restores the line.
void ChangesAccepted::exchange(Content& content) {
    CLine& line = *content.line;
    std::swap(line.m_Chars, content.chars);
    std::swap(line.m_nOutlineOrder, content.number);
    const bool hasPositions = line.m_bPositionsValid;
    // The positions belong to the old text. The new one starts with invalid ones, and the old flag
    // is kept until the text returns.
    line.m_bPositionsValid = std::exchange(content.hasPositions, hasPositions);
    // Anchor cells have come or gone with the exchanged characters.
    rebindAnchors(m_document, line);
}

}  // namespace kx

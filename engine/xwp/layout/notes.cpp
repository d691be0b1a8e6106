/*
 * Keeps the texts of footnotes and endnotes in step with their references. The two are matched by
 * order alone: the nth reference in reading order belongs to the nth run of lines that share a
 * note number. Code that inserts or moves texts must therefore keep their order and give adjacent
 * notes different numbers. ReferenceList supplies one side, FirstNoteLine and getNoteRunEnd the
 * other, and renumberNotes counts both from 1 again.
 */
#include "engine/xwp/layout/notes.h"

#include <algorithm>
#include <limits>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

namespace {

CNoteSettings& SettingsOf(CWpDocument& document, NoteKind kind) {
    return kind == NoteKind::footnote ? document.m_FootnoteSettings : document.m_EndnoteSettings;
}

bool IsMark(const CTextChar& cell, uint8_t subKind) {
    return cell.getKind() == CharKind::note && cell.getSubKind() == subKind;
}

// Endnotes stand behind the body text, so their first line is found backwards from the end, up to
// a line with number 0. Footnotes start in the first note area that has a line. Null if there are
// none.
CLine* FirstNoteLine(CWpDocument& document, NoteKind kind) {
    if (kind == NoteKind::endnote) {
        CLine* first = nullptr;
        for (CLine* line = getLastLine(document); line && line->m_nNoteId != 0; line = line->getPrevLine())
            first = line;
        return first;
    }
    for (const auto& page : document.getActivePages()) {
        for (const CFrame& area : *page->m_pPageFrames) {
            if (area.m_nType == FrameType::noteArea && area.getFirstLine()) return area.getFirstLine();
        }
    }
    return nullptr;
}

// The references of a kind in reading order.
class ReferenceList {
public:
    struct Entry {
        CLine* line;
        int32_t index;
        CLine* bodyLine;  // the line itself, or the one with the anchor of its table or box
    };

    ReferenceList(CWpDocument& document, NoteKind kind)
        : m_document(document), m_subKind(kind == NoteKind::footnote ? kFootnoteRef : kEndnoteRef) {
        // The walk ends at the first line with a note number, so the endnote texts are not
        // searched.
        for (CLine* line = getFirstLine(document); line && line->m_nNoteId == 0; line = line->getNextLine()) {
            search(*line, *line);
        }
    }
    std::vector<Entry> entries;

private:
    void search(CLine& line, CLine& bodyLine) {
        const LineContent& holds = line.m_Holds;
        // The summary in m_Holds is relied on only for lines that do not need layout; others are
        // searched character by character.
        if (!line.m_bNeedsLayout && !holds.footnoteRefs && !holds.endnoteRefs && !holds.anchors) return;
        for (int32_t i = 0; i < line.getCharCount(); ++i) {
            if (IsMark(*line.getChar(i), m_subKind)) entries.push_back({&line, i, &bodyLine});
            if (const CFrame* frame = line.getChar(i)->getAnchoredFrame(&m_document))
                search(*frame, bodyLine);
        }
    }
    void search(const CFrame& frame, CLine& bodyLine) {
        // Only the first piece of a divided cell is searched, and each frame once, so that no
        // reference is counted twice.
        const bool isLaterPiece = frame.m_pCell && frame.m_pCell->hasPrevPiece();
        if (isLaterPiece || !m_known.insert(&frame).second) return;
        if (const CTable* table = frame.getTable()) {
            // bodyLine is passed on unchanged: a reference in a table within a text box gets the
            // body line that anchors the box.
            for (const CFrame* cell : table->getCellFrames()) search(*cell, bodyLine);
        } else if (const CFrameList* members = frame.getChildren()) {
            for (const CFrame& member : *members) search(member, bodyLine);
        }
        for (CLine* line = frame.getFirstLine(); line; line = line->getNextLine()) search(*line, bodyLine);
    }

    CWpDocument& m_document;
    uint8_t m_subKind;
    std::unordered_set<const CFrame*> m_known;  // in a damaged file a frame may be anchored in itself
};

// Asks for layout only if a number really changes; a line that already needs layout keeps its
// flag.
void SetNumber(CLine& line, NoteKind kind, int32_t number) {
    line.m_bNeedsLayout = line.m_bNeedsLayout || line.m_nNoteId != number;
    line.m_nNoteId = number;
    for (CTextChar& cell : line.m_Chars) {
        if (cell.code == number ||
            !IsMark(cell, kind == NoteKind::footnote ? kFootnoteNumber : kEndnoteNumber))
            continue;
        cell.code = number;
        line.m_bNeedsLayout = true;
    }
}

// The lines of the last note area of a page, which gets one if it has none.
CLineList& LastFootnotesOf(CWpDocument& document, CPage& page) {
    CFrame* area = page.m_pPageFrames->getLast();
    while (area && area->m_nType != FrameType::noteArea) area = area->getPrevInList();
    if (!area) {
        // A note area is created from a column, so a page without one gets a column over its body
        // first.
        CFrame& column = page.m_pColumns->isEmpty() ? addColumnFrame(page, page.getBodyRect())
                                                    : *page.m_pColumns->getLast();
        VxRect rect = column.m_rcFrame;
        // The new area has the column's width and no height, at its bottom edge.
        rect.top = rect.bottom;
        area = page.m_pPageFrames->append(createNoteAreaFrame(document, column, rect));
    }
    if (!area->getLineList()) area->createContent();
    return *area->getLineList();
}

}  // namespace

// ---- New notes

void parkFootnoteText(CWpDocument& document, CLineList& lines) {
    // The texts wait on the last active page, without a position. If there is no page, the lines
    // stay with the caller.
    const CPageList& pages = document.getActivePages();
    CPage* page = pages.getPage(pages.getCount());
    if (!page || lines.isEmpty()) return;
    for (CLine& line : lines) line.setUnplaced();
    LastFootnotesOf(document, *page).appendAll(lines);
}

void appendFootnoteText(CWpDocument& document, CLineList& lines) {
    const CPage* last = document.m_Pages.getPage(document.m_Pages.getCount());
    // If the last page ends with footnote 5, a text for note 4 comes too late for the page of its
    // reference and requests a new layout; one for note 6 does not.
    if (!last || lines.isEmpty()) return;
    // The page of its reference was laid out without it.
    if (lines.getFirst()->m_nNoteId <= last->m_Flow.lastFootnote) document.m_bRelayoutRequested = true;
    int32_t& count = document.m_FootnoteSettings.noteCount;
    // The last number is read before parkFootnoteText hands the lines over.
    count = std::max(count, lines.getLast()->m_nNoteId);
    parkFootnoteText(document, lines);
}

// The new references must already be in the text, in the order of `notes`, since renumberNotes
// pairs both sides by position.
void insertNoteTexts(CWpDocument& document, NoteKind kind, const CLocation& firstReference,
                     std::vector<std::unique_ptr<CLineList>> notes) {
    const std::vector<ReferenceList::Entry> all = ReferenceList(document, kind).entries;
    const auto first = std::ranges::find_if(all, [&](const ReferenceList::Entry& at) {
        return at.line == firstReference.line && at.index == firstReference.index;
    });
    CLine* next = FirstNoteLine(document, kind);
    // Passes one text for each reference before the first new one. If that is the third reference,
    // two texts are passed and `next` is the start of the old third one, or null if there was
    // none.
    for (auto passed = all.begin(); next && passed != first; ++passed)
        next = getNoteRunEnd(*next).getNextLine();

    CLineList added;
    int32_t unlikeNeighbours = 0;
    for (const auto& lines : notes) {
        // Temporary numbers -1, -2 and so on keep the new notes apart from each other and from the
        // old ones. Two texts put before note 3 give 1, 2, -1, -2, 3, which renumberNotes turns
        // into 1 to 5.
        --unlikeNeighbours;
        for (CLine& line : *lines) line.m_nNoteId = unlikeNeighbours;
        added.appendAll(*lines);
    }
    if (next) {
        next->getOwnerList()->insertAllBefore(next, added);
    } else if (kind == NoteKind::footnote) {
        parkFootnoteText(document, added);
    } else if (CLine* last = getLastLine(document)) {
        last->getOwnerList()->appendAll(added);
    }
    renumberNotes(document, kind);
}

// ---- Notes of moving pages

void gatherFootnotes(CWpDocument& document) {
    if (document.m_FootnoteSettings.noteCount == 0) return;
    // Lines are collected first and moved later, because unlinking them would disturb the walk
    // through the texts.
    std::vector<std::pair<CLine*, CPage*>> lines;  // with the pages of their references
    bool isApart = false;
    CLine* line = FirstNoteLine(document, NoteKind::footnote);
    for (const ReferenceList::Entry& reference : ReferenceList(document, NoteKind::footnote).entries) {
        if (!line) break;
        CPage* page = reference.bodyLine->getPage();
        // Afterwards `line` is at the start of the next note, ready for the next reference.
        for (const CLine* behind = getNoteRunEnd(*line).getNextLine(); line != behind;
             line = line->getNextLine()) {
            lines.emplace_back(line, page);
            isApart = isApart || line->getPage() != page;
        }
    }
    // Once one line is on the wrong page, all collected lines are moved, even those in place.
    // Appending only note 2 to a page that already has note 3 would put it behind that one.
    if (!isApart) return;
    for (const auto& [moved, page] : lines) {
        moved->setUnplaced();
        LastFootnotesOf(document, *page).append(moved->getOwnerList()->unlink(*moved));
    }
}

std::vector<Endnote> takeEndnotes(CWpDocument& document) {
    std::vector<Endnote> notes;
    if (document.m_EndnoteSettings.noteCount == 0) return notes;
    const std::vector<ReferenceList::Entry> references = ReferenceList(document, NoteKind::endnote).entries;
    for (CLine* line = getFirstLine(document); line;) {
        if (line->m_nNoteId == 0) {
            line = line->getNextLine();
            continue;
        }
        // The notes taken so far give the index of this one's reference. A text without a
        // reference gets no page.
        const CPage* page =
            notes.size() < references.size() ? references[notes.size()].bodyLine->getPage() : nullptr;
        CLineList& text = *notes.emplace_back(page, std::make_unique<CLineList>()).text;
        const CLine* behind = getNoteRunEnd(*line).getNextLine();
        while (line != behind) {
            // The step to the next line comes before the unlinking, which takes this line out of
            // the chain.
            CLine& next = *std::exchange(line, line->getNextLine());
            text.append(next.getOwnerList()->unlink(next));
        }
    }
    return notes;
}

void putEndnotes(CWpDocument& document, std::vector<Endnote> notes) {
    // Page numbers are read now, so notes follow pages that were reordered since takeEndnotes.
    // Notes on pages 3, 1, 3 come back as second, first, third; those without a page go last.
    std::ranges::stable_sort(notes, {}, [](const Endnote& note) {
        return note.page ? note.page->m_nPageNumber : std::numeric_limits<int32_t>::max();
    });
    CLineList all;
    for (int32_t number = 0; const Endnote& note : notes) {
        ++number;
        for (CLine& line : *note.text) {
            // Only the texts are numbered here; the references in the body keep their old numbers
            // until renumberNotes runs.
            SetNumber(line, NoteKind::endnote, number);
            line.m_bNeedsLayout = true;
        }
        all.appendAll(*note.text);
    }
    if (CLine* last = getLastLine(document)) last->getOwnerList()->appendAll(all);
}

// ---- Numbers

CLine* findNoteLine(CWpDocument& document, NoteKind kind, int32_t number) {
    CLine* line = FirstNoteLine(document, kind);
    while (line && line->m_nNoteId != number) line = line->getNextLine();
    return line;
}

// With numbers 4, 4, 5 the first line gives the second. A note of one line gives that line itself.
CLine& getNoteRunEnd(CLine& line) {
    CLine* last = &line;
    for (CLine* next; (next = last->getNextLine()) && next->m_nNoteId == line.m_nNoteId;) last = next;
    return *last;
}

// Returns the first body line with a changed reference, or null if all references had their
// numbers, even when note texts changed.
CLine* renumberNotes(CWpDocument& document, NoteKind kind) {
    CLine* firstChanged = nullptr;
    int32_t number = 0;
    const ReferenceList references(document, kind);
    for (const auto& [line, index, bodyLine] : references.entries) {
        ++number;
        if (std::exchange(line->getChar(index)->code, number) == number) continue;
        // For a reference in a table or box, the body line that anchors it needs layout as well.
        line->m_bNeedsLayout = bodyLine->m_bNeedsLayout = true;
        if (!firstChanged) firstChanged = bodyLine;
    }

    number = 0;
    for (CLine* line = FirstNoteLine(document, kind); line;) {
        // The end of the run is found before SetNumber changes the numbers by which it is
        // recognised.
        const CLine* behind = getNoteRunEnd(*line).getNextLine();
        for (++number; line != behind; line = line->getNextLine()) SetNumber(*line, kind, number);
    }
    // This counts the note texts, not the references.
    SettingsOf(document, kind).noteCount = number;
    return firstChanged;
}

// Subtracts the last footnote of the pages before. If two pages end with notes 3 and 7, note 5 is
// on the second and gets 5 - 3 = 2.
int32_t getFootnoteNumberOnPage(const CWpDocument& document, int32_t number) {
    int32_t before = 0;
    for (const auto& page : document.m_Pages) {
        if (page->m_Flow.pageNumber == 0 || page->m_Flow.lastFootnote >= number) break;
        before = page->m_Flow.lastFootnote;
    }
    return WrapSub(number, before);
}

}  // namespace kx

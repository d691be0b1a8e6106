/*
 * Cuts runs of cells out of the text and inserts them again, together with the bookmarks, fields,
 * frames and notes that belong to them. A cut joins divided tables, copies the cells, removes them
 * from the lines, and then moves their objects from the document into the fragment. An insertion
 * goes the other way: objects first, then the cells in one line, which is split after each
 * paragraph mark. Places registered as TrackedPlace are moved with each of these changes to the
 * lines, and the functions here follow their own positions in the same way.
 */
#include "engine/xwp/edit/text_splice.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <unordered_set>
#include <utility>

#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_videos.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/layout/repaint.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

// ---- Places

bool EndsText(const CLine& line) {
    // The lines of several notes may follow each other in one list, so a change of the note id
    // ends a text just as the end of the list does.
    const CLine* next = line.getNextLine();
    return !next || next->m_nNoteId != line.m_nNoteId;
}

// The place behind a paragraph mark is not one for the caret. In a line of five cells that ends
// with a mark, index 5 becomes the start of the next line, or index 4 where the text ends. Other
// places are returned as they are.
CLocation ToEditablePlace(CLocation place) {
    if (!place.isValid()) return {};
    const CTextChar* last = place.line->getLastChar();
    if (!last || place.index < place.line->getCharCount() || !IsLineBreakChar(*last)) return place;
    return EndsText(*place.line) ? CLocation(place.line, place.index - 1)
                                 : CLocation(place.line->getNextLine(), 0);
}

int32_t countLastingCells(const CRange& range) {
    int32_t count = 0;
    for (const auto& [line, from, to] : range.getLineParts()) count += countLastingCells(*line, from, to);
    return count;
}

CRange rangeOfLength(const CLocation& start, int32_t count) {
    CLocation end = start;
    // The range is empty and invalid when the text ends before `count` cells.
    return advanceByLastingCells(end, count) ? CRange(start, end) : CRange();
}

// ---- The objects of cells

namespace {

class CellWalk {
public:
    // Both arguments are kept as references, so a walk must not outlive them.
    CellWalk(const CWpDocument& document, const std::function<void(CTextChar&)>& visit)
        : m_document(document), m_visit(visit) {}

    void walk(CTextCharArray& cells) {
        for (CTextChar& cell : cells) {
            // The frame is looked up before the visit, which may change the cell and with it the
            // frame that it names.
            CFrame* frame = cell.getAnchoredFrame(&m_document);
            m_visit(cell);
            // In a damaged file a frame may be anchored in itself.
            if (frame && m_seen.insert(frame).second) walk(*frame);
        }
    }

private:
    void walk(CFrame& frame) {
        // A frame is treated as a group, a table or a text, in this order. Groups and tables are
        // entered through their members and cells.
        if (const CFrameList* members = frame.getChildren()) {
            for (CFrame& member : *members) walk(member);
        } else if (const CTable* table = frame.getTable()) {
            for (CFrame* cell : table->getCellFrames()) walk(*cell);
        } else if (const CLineList* text = frame.getLineList()) {
            for (CLine& line : *text) walk(line.m_Chars);
        }
    }

    const CWpDocument& m_document;
    const std::function<void(CTextChar&)>& m_visit;
    std::unordered_set<const CFrame*> m_seen;
};

CFrameList& FloatingFrames(CWpDocument& document) {
    // While master frames are edited, the frames that are put back belong to their list instead of
    // the document's.
    return document.m_bMasterEditing ? document.m_MasterFrames : document.m_Frames;
}

void TakeEntries(CWpDocument& document, TextFragment& fragment) {
    constexpr uint8_t kBothEnds = kFieldStart | kFieldEnd;
    // One mask serves for bookmarks and fields, which is right only as long as their bits agree.
    static_assert(kBothEnds == (kBookmarkStart | kBookmarkEnd));
    // Collects which ends of each entry occur, by kind and id, so that bookmark 7 and field 7 stay
    // apart. An entry is taken when both bits have come together; with one end outside the
    // fragment it stays in the document.
    std::map<std::pair<CharKind, int32_t>, uint8_t> ends;
    forEachCellWithin(document, fragment.cells, [&](const CTextChar& cell) {
        const CharKind kind = cell.getKind();
        const uint8_t end = cell.getSubKind() & kBothEnds;
        if (end && (kind == CharKind::bookmark || kind == CharKind::field)) ends[{kind, cell.code}] |= end;
    });
    for (const auto& [mark, found] : ends) {
        if (found != kBothEnds) continue;
        const auto [kind, id] = mark;
        if (kind == CharKind::bookmark) {
            if (const CBookmark* bookmark = document.m_BookmarkList->findById(id)) {
                // The copy is made before the entry is removed, as the pointer leads into the
                // list.
                fragment.bookmarks.push_back(*bookmark);
            }
            document.m_BookmarkList->removeById(id);
        } else if (const CField* field = document.m_FieldList->findById(id)) {
            fragment.fields.push_back(field->cloneField());
            document.m_FieldList->removeById(id);
        }
    }
    for (const CTextChar& cell : fragment.cells) {
        CFrame* frame = cell.getAnchoredFrame(&document);
        if (!frame) continue;
        // Links of frames are not marked by cells, so they are fetched frame by frame, including
        // those of frames held inside.
        std::vector<CFrame*> parts = frame->getHeldFrames(document);
        parts.push_back(frame);
        for (const CFrame* part : parts) {
            if (auto link = document.m_FieldList->takeFrameHyperlink(*part))
                fragment.fields.push_back(std::move(link));
            hideVideo(document, *part);
        }
    }
}

// Floating frames may extend beyond the lines that are laid out again.
void RepaintIfFloating(CWpDocument& document, const CFrame& frame) {
    if (!frame.isInline()) invalidateView(document);
}

// Finds a neighbour that marks the place of a removed frame for undo. Later parts of a table, and copies of
// header frames that are removed, too, do not exist long enough for this.
class LastingNeighbours {
public:
    explicit LastingNeighbours(const std::vector<CFrame*>& going) : m_going(going.begin(), going.end()) {
        for (const CFrame* frame : going) m_goingOrderIds.insert(frame->m_nOrderId);
    }

    const CFrame* findBelow(const CFrame& frame) const {
        // Searched downwards from the frame; null when nothing lasting lies below, which is
        // recorded as 0.
        const CFrame* below = frame.getPrevInList();
        while (below && !lasts(*below)) below = below->getPrevInList();
        return below;
    }

private:
    bool lasts(const CFrame& frame) const {
        if (const CTable* table = frame.getTable(); table && GetPrevTablePart(*table)) return false;
        // A frame that shares its order id with one being taken, without being taken itself, is a
        // copy and disappears with it. Frames that are to be taken do count: those still in the
        // list are taken later, and so are put back earlier.
        return !m_goingOrderIds.contains(frame.m_nOrderId) || m_going.contains(&frame);
    }

    std::unordered_set<const CFrame*> m_going;
    std::unordered_set<int32_t> m_goingOrderIds;
};

void TakeFrames(CWpDocument& document, TextFragment& fragment) {
    // All frames at any depth are collected before the first is detached, each once even if
    // several cells name it.
    std::vector<CFrame*> hanging;
    forEachCellWithin(document, fragment.cells, [&](const CTextChar& cell) {
        CFrame* frame = cell.getAnchoredFrame(&document);
        if (frame && std::ranges::count(hanging, frame) == 0) hanging.push_back(frame);
    });
    for (const CTextChar& cell : fragment.cells) {
        CFrame* frame = cell.getAnchoredFrame(&document);
        if (!frame) continue;
        // The old area must be invalidated while the frame still knows its page.
        if (frame->isInline() && frame->m_pPage) {
            VxRect place = frame->m_rcFrame;  // it may have been wider than the column
            FrameInvalidRect(place, nullptr, frame->m_rcWrapDist);
            invalidatePageRect(document, frame->m_pPage, place);
        }
        frame->m_pAnchorLine = nullptr;
        frame->setPage(document, nullptr, kAllParts);
    }
    const LastingNeighbours neighbours(hanging);
    for (CFrame* frame : hanging) {
        CFrameList* list = frame->getOwnerList();
        // Members of a group stay in it and travel with the group's frame.
        if (!list || list->getGroup()) continue;
        RepaintIfFloating(document, *frame);
        // The neighbour is found through the list, so this must come before the frame is unlinked.
        const CFrame* below = neighbours.findBelow(*frame);
        document.m_ObjectSelection.remove(frame);
        fragment.frames.push_back({list->unlink(*frame), below ? below->m_nOrderId : 0});
    }
}

// Finds a frame by its m_nOrderId. If there are several copies, as of frames in headers, the topmost.
CFrame* FindBelow(const CFrameList& frames, int32_t id) {
    CFrame* below = frames.findById(id);
    // The id may lead to a frame of another list. Then this list is searched from the top for the
    // order id.
    if (!below || below->getOwnerList() != &frames) {
        below = frames.getLast();
        while (below && below->m_nOrderId != id) below = below->getPrevInList();
    }
    // Copies with the same order id may lie directly above, and the frame belongs above all of
    // them.
    while (below && below->getNextInList() && below->getNextInList()->m_nOrderId == id)
        below = below->getNextInList();
    return below;
}

void PutFramesBack(CWpDocument& document, TextFragment& fragment) {
    CFrameList& frames = FloatingFrames(document);
    // In reverse order of taking, so that a frame which was recorded as the neighbour of another
    // is back in the list before it is looked for.
    for (auto& [frame, belowId] : fragment.frames | std::views::reverse) {
        RepaintIfFloating(document, *frame);
        if (belowId == 0) {
            frames.prepend(std::move(frame));
        } else {
            // Without a recorded neighbour, or when it is no longer found, the frame goes on top.
            frames.insertAfter(belowId ? FindBelow(frames, *belowId) : nullptr, std::move(frame));
        }
    }
}

void RebindAnchorsWithin(CWpDocument& document, CFrame& frame) {
    std::vector<CFrame*> parts = frame.getHeldFrames(document);
    parts.push_back(&frame);
    for (const CFrame* part : parts) {
        for (CLine* line = part->getFirstLine(); line; line = line->getNextInList())
            rebindAnchors(document, *line);
    }
}

// ---- Lines

// Moves tracked places of a line: `move` returns the new place for an index.
template <typename Move>
void MovePlaces(const CLine& line, Move move) {
    // Changes every tracked place on the line, wherever it is held. `move` may return a place on
    // another line, which matters when the line is about to be divided or removed.
    for (CLocation* place : TrackedPlace::all()) {
        if (place->line == &line) *place = move(place->index);
    }
}

// Returns the place that replaces the line's start.
CLocation RemoveIfEmpty(CLine& line) {
    // Lines with cells stay, and so does an empty one that has no neighbour, since the text needs
    // a line.
    if (!line.m_Chars.isEmpty()) return {&line, 0};
    CLine* next = line.getNextLine();
    CLine* heir = next ? next : line.getPrevLine();
    if (!heir) return {&line, 0};
    // The next line becomes the first of the paragraph and must take over its head, which would
    // otherwise be lost with the removed line.
    if (next && line.m_bParaStart) {
        next->m_bParaStart = true;
        ParagraphHead(line).applyTo(*next);
    }
    heir->m_bNeedsLayout = true;
    // The page may remain because of its drawings, and must not be left without text.
    if (next && next->getPage() != line.getPage() && !line.getPrevInList())
        line.getOwnerList()->insertAfter(&line, next->getOwnerList()->unlink(*next));
    // The start of the next line or the end of the previous one. Tracked places go there before
    // the removal, which destroys the line that they refer to.
    const CLocation place(heir, next ? 0 : heir->getCharCount());
    MovePlaces(line, [&](int32_t) { return place; });
    line.getOwnerList()->remove(line);
    return place;
}

TextFragment CopyParts(const std::vector<CRange::LinePart>& parts) {
    TextFragment fragment;
    for (const auto& [line, from, to] : parts) {
        // Line parts exclude the cell at `to`, so neighbouring parts neither repeat nor miss one.
        fragment.cells.appendRange(line->m_Chars, from, to);
        for (int32_t i = from; i < to; ++i) {
            if (!IsLineBreakChar(*line->getChar(i))) continue;
            // A line that was never laid out may contain several paragraphs.
            const CLine* next = i + 1 == line->getCharCount() ? line->getNextLine() : nullptr;
            // There is one head for each mark. Where the mark is the last cell of its line, the
            // next line supplies it; within a line or at the end of the list it is derived from
            // the line itself.
            fragment.heads.push_back(next ? ParagraphHead(*next)
                                          : ParagraphHead(*line).continued(*line->getDocument()));
        }
    }
    return fragment;
}

CLocation RemoveParts(CWpDocument& document, const std::vector<CRange::LinePart>& parts,
                      bool joinsParagraphs) {
    // There must be at least one part. The first and last lines survive with their remaining
    // cells, and the lines between them are removed.
    CLine& first = *parts.front().line;
    CLine& last = *parts.back().line;
    const TrackedPlace cut({&first, parts.front().from});
    for (const auto& [line, from, to] : parts) {
        const bool stays = line == &first || line == &last;
        MovePlaces(*line, [&](int32_t index) {
            // With cells 3 to 7 removed, index 2 stays, 5 becomes 3, and 9 becomes 5. Places on
            // lines that disappear go to the cut.
            return stays ? CLocation(line, index <= from ? index : std::max(from, index - (to - from)))
                         : CLocation(cut);
        });
        line->m_Chars.removeRange(from, to - from);
        if (stays) {
            CharsChanged(document, *line);
        } else {
            line->getOwnerList()->remove(*line);
        }
    }
    if (&first != &last) {
        // What is left of both lines now belongs to one paragraph, so neither may mark a border
        // between them.
        first.m_bParaEnd = last.m_bParaStart = false;
        CLine& head = *first.getParaFirstLine();
        // Starts from the paragraph's first line, since `first` may be a later one, and gives the
        // joined lines the same properties.
        if (joinsParagraphs) ParagraphHead(head).applyTo(head);
        RemoveIfEmpty(last);
    }
    // `last` was dealt with before, so if both are empty, `first` hands its paragraph to a line
    // that stays. `cut` is tracked and follows to that line.
    RemoveIfEmpty(first);
    return cut;
}

// Divides a paragraph before the cell at `index`. Returns the first line of the second one.
CLine& SplitParagraph(CLine& line, int32_t index) {
    // The new line copies the header before this one is marked as the end of its paragraph, so it
    // inherits the old end mark: if the line ended the paragraph, the rest does now.
    auto rest = std::make_unique<CLine>(line.m_Chars.splitOff(index));
    rest->copyHeaderFrom(line);
    rest->m_bParaStart = line.m_bParaEnd = true;
    CLine& next = *line.getOwnerList()->insertAfter(&line, std::move(rest));
    // For a split at 4, a place at 3 stays, and one at 4 moves to the start of the new line.
    MovePlaces(line,
               [&](int32_t at) { return at < index ? CLocation(&line, at) : CLocation(&next, at - index); });
    return next;
}

}  // namespace

void forEachCellWithin(const CWpDocument& document, CTextCharArray& cells,
                       const std::function<void(CTextChar&)>& visit) {
    CellWalk(document, visit).walk(cells);
}

void takeObjects(CWpDocument& document, TextFragment& fragment) {
    // Entries come first: their search goes through the anchored frames, which must still be found
    // in the document.
    TakeEntries(document, fragment);
    TakeFrames(document, fragment);
}

void putObjectsBack(CWpDocument& document, TextFragment& fragment, CPage* page) {
    for (const CBookmark& bookmark : fragment.bookmarks) document.m_BookmarkList->add(bookmark);
    for (auto& field : fragment.fields) document.m_FieldList->append(std::move(field));
    std::vector<CFrame*> frames;
    // The pointers are noted beforehand, because putting the frames back moves them out of the
    // fragment.
    for (const auto& held : fragment.frames) frames.push_back(held.frame.get());
    PutFramesBack(document, fragment);
    // Done when all frames are in the list again, since frames within these texts may be among
    // those just put back.
    for (CFrame* frame : frames) RebindAnchorsWithin(document, *frame);
    for (const CTextChar& cell : fragment.cells) {
        // Frames anchored directly in the cells get the page of the line that receives them.
        if (CFrame* frame = cell.getAnchoredFrame(&document)) frame->setPage(document, page, kAllParts);
    }
}

CRange joinTablesIn(CWpDocument& document, const CRange& range) {
    std::vector<CTable*> divided;
    for (const auto& [line, from, to] : range.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            const CFrame* frame = line->getChar(i)->getAnchoredFrame(&document);
            // Picks the part with no other before it and one behind it, so a table in three parts
            // is listed once.
            if (frame && !isBetweenTableParts({line, i}) && isBetweenTableParts({line, i + 1})) {
                divided.push_back(frame->getTable());
            }
        }
    }
    const TrackedPlace start(range.start);
    const TrackedPlace end(range.end);
    // Joined after the walk, as this changes the lines that the walk goes through. The ends of the
    // range are tracked meanwhile.
    for (CTable* table : divided) joinTableParts(document, *table);
    return {start, end};
}

// ---- Cut and insert

TextFragment copyCells(const CRange& range) { return CopyParts(range.getLineParts()); }

CLocation cutFragment(CWpDocument& document, const CRange& range, TextFragment& fragment) {
    const CLocation start = ToEditablePlace(range.start);
    const CLocation end = ToEditablePlace(range.end);
    // Nothing to cut is no failure: the place is returned and the fragment stays as it was.
    if (start.isValid() && start.isSamePosition(end)) return start;
    // A range from the text into a note, or between two notes, is refused with an invalid place.
    if (!end.isValid() || !start.isValid() || start.line->m_nNoteId != end.line->m_nNoteId) return {};
    // The parts are taken from the range that joinTablesIn returns, because the lines of the
    // original one may have changed.
    const std::vector<CRange::LinePart> parts = joinTablesIn(document, {start, end}).getLineParts();
    if (parts.empty()) return {};

    // Copied first, as the removal destroys cells and the lines whose heads are needed.
    fragment = CopyParts(parts);
    invalidateBoxOf(document, *parts.front().line);
    // A mark among the cells means that two paragraphs become one. The place is tracked because
    // the layout of notes may still move lines.
    const TrackedPlace place(RemoveParts(document, parts, !fragment.heads.empty()));
    removeNotesOfText(document, fragment);
    takeObjects(document, fragment);
    if (!fragment.notes.empty()) layOutNotes(document, *place.line);
    return place;
}

CRange insertFragment(CWpDocument& document, const CLocation& at, TextFragment fragment) {
    const CLocation start = ToEditablePlace(at);
    const int32_t count = fragment.cells.getCount();
    // An invalid place gives an invalid range. In both cases the fragment is destroyed on return,
    // along with its objects.
    if (!start.isValid() || count == 0) return CRange(start);

    // The objects must be in the document before their cells are in the line, so that anchors and
    // marks there find them.
    putObjectsBack(document, fragment, start.line->getPage());
    CLine* line = start.line;
    // Read before the line is changed: this head is what the new paragraphs continue when the
    // fragment brings none.
    const ParagraphHead own(*line->getParaFirstLine());
    line->m_Chars.insertAllAt(start.index, fragment.cells);
    // A place exactly at the insertion goes behind the new text: with three cells inserted at 4,
    // index 3 stays and 4 becomes 7.
    MovePlaces(*line,
               [&](int32_t index) { return CLocation(line, index < start.index ? index : index + count); });
    // Tracked from here on, after the shift above, so the splits carry it along to the last new
    // line.
    const TrackedPlace end({line, start.index + count});

    // From last to first, so that each split moves only one paragraph.
    std::vector<CLine*> starts;
    for (int32_t i = count; i-- > 0;) {
        if (IsLineBreakChar(*fragment.cells.getAt(i))) {
            // Splits behind the mark. For a letter, a mark and a letter inserted at 4, the mark
            // has i = 1, and the new line starts with the cell at 6.
            starts.push_back(&SplitParagraph(*line, start.index + i + 1));
        }
    }
    CharsChanged(document, *line);
    ParagraphHead head = own;
    for (size_t i = 0; i < starts.size(); ++i) {
        head = i < fragment.heads.size() ? fragment.heads[i] : head.continued(document);
        // `starts` was filled backwards: with three marks, the line after the first mark is
        // starts[2]. Heads run forwards, as each may continue the one before it.
        CLine& first = *starts[starts.size() - 1 - i];
        head.applyTo(first);
        CharsChanged(document, first);
    }
    // A final mark at the end of a line leaves an empty line behind it. If another line follows,
    // that one takes over its paragraph and the tracked end.
    RemoveIfEmpty(*end.line);

    // Tracked only now, because the shift of places would have carried it behind the inserted
    // text.
    const TrackedPlace begin(start);
    if (!fragment.notes.empty()) putNoteTexts(document, {begin, end}, std::move(fragment.notes));
    return {begin, end};
}

}  // namespace kx

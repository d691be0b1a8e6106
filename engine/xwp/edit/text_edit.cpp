#include "engine/xwp/edit/text_edit.h"

#include <algorithm>
#include <deque>
#include <initializer_list>
#include <new>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "engine/common/memory/heap_account.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/font_spacing.h"
#include "engine/xwp/edit/page_text.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/slide_lists.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/layout/repaint.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/text/tracked_text.h"
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/tall_tables.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

void requireRoomFor(size_t characters, size_t paragraphs) {
    constexpr size_t kCharacter = 32, kParagraph = 1600;  // with the copies that are made, and the layout
    if (!g_HeapAccount.hasRoomFor(characters * kCharacter + paragraphs * kParagraph)) throw std::bad_alloc();
}

void requireRoomFor(std::u16string_view text) {
    // Tabs divide the cells of a copied table.
    requireRoomFor(text.size(), std::ranges::count(text, u'\n') + std::ranges::count(text, u'\t'));
}

// Adjacent paragraphs with the same border or shading share a box, which depends on the first and the last of
// them.
template <typename Look>
static void RepaintSharedBoxes(CWpDocument& document, const CRange& changed) {
    const auto lookOf = [&](const CLine& line) -> const Look& {
        return document.m_ParaAttrPool.get(line.m_nParaAttr);
    };
    CLine* first = changed.start.line;
    CLine* last = changed.end.line;
    if (first->getPrevInList()) first = first->getPrevInList();
    if (last->getNextInList()) last = last->getNextInList();
    if (lookOf(*first) == Look() && lookOf(*last) == Look()) return;
    while (first->getPrevInList() && lookOf(*first->getPrevInList()) == lookOf(*first))
        first = first->getPrevInList();
    while (last->getNextInList() && lookOf(*last->getNextInList()) == lookOf(*last))
        last = last->getNextInList();
    invalidateLines(document, *first, last);
}

// Whether the layout of these lines, which are marked for it, can wait for that of other cells.
static bool LeaveToTable(CWpDocument& document, const CLine& first, const CLine& last) {
    const CTableCell* cell = first.getFrame() ? first.getFrame()->m_pCell : nullptr;
    if (!cell || !document.m_Editor || !document.m_Editor->m_ChangedTableParts) return false;
    // The place of the next line may change.
    if (CLine* behind = last.getNextLine()) behind->m_bNeedsLayout = true;
    std::vector<int32_t>& parts = *document.m_Editor->m_ChangedTableParts;
    const int32_t part = cell->getTableFrame()->getId();
    if (std::ranges::find(parts, part) == parts.end()) parts.push_back(part);
    return true;
}

static void LayOutChangedLines(CWpDocument& document) {
    std::optional<std::deque<ChangedLines>> changed;
    changed.swap(document.m_Editor->m_ChangedLines);
    if (changed->empty()) return;
    // Undo changes the last ones first, but a page moves the text of those behind it.
    const bool isReversed = IsPositionBefore(changed->back().first, changed->front().first);
    while (!changed->empty()) {
        const ChangedLines& next = isReversed ? changed->back() : changed->front();
        const CLine* end = next.last.line ? next.last.line->getNextLine() : nullptr;
        bool isDirty = false;
        for (const CLine* line = next.first.line; line && line != end && !isDirty; line = line->getNextLine())
            isDirty = line->m_bNeedsLayout;
        if (isDirty) layOutEdit(document, {next.first, next.last});
        isReversed ? changed->pop_back() : changed->pop_front();
    }
    invalidateView(document);
}

// Whether the layout of these lines, which are marked for it, can wait for that of others. Else those are
// laid out now, and the pointers to lines are invalid.
static bool PutOff(CWpDocument& document, CLine& first, CLine& last) {
    constexpr size_t kMostPlaces = 200;  // which every change of the text must keep on their characters
    if (!isLayoutPutOff(document)) return false;
    const CLine* end = &first;
    while (end && end != &last && !end->m_bParaEnd) end = end->getNextLine();
    const CFrame* frame = first.getFrame();
    const bool isOfPages =
        frame && (frame->m_nType == FrameType::body || frame->m_nType == FrameType::noteArea);
    if (end != &last || !isOfPages || document.m_Editor->m_ChangedLines->size() == kMostPlaces) {
        LayOutChangedLines(document);
        document.m_Editor->m_ChangedLines.emplace();
        return false;
    }
    // The place of the next line may change.
    if (CLine* behind = last.getNextLine()) behind->m_bNeedsLayout = true;
    std::deque<ChangedLines>& changed = *document.m_Editor->m_ChangedLines;
    if (changed.empty() || changed.back().first.line != &first || changed.back().last.line != &last)
        changed.emplace_back(first, last);
    return true;
}

void layOutEdit(CWpDocument& document, const CRange& range) {
    if (!range.start.line || !range.end.line) return;
    CLine* first = range.start.line;
    // The first word may now fit into the previous line.
    if (!first->m_bParaStart && first->getPrevLine()) first = first->getPrevLine();
    CLine* last = range.end.line;
    while (!last->m_bParaEnd && last->getNextLine() && last->getNextLine()->m_bNeedsLayout) {
        last = last->getNextLine();
    }
    for (CLine* line = first; line; line = line == last ? nullptr : line->getNextLine()) {
        line->m_bNeedsLayout = true;
    }
    if (CFrame* frame = first->getFrame()) frame->setModified();
    if (LeaveToTable(document, *first, *last)) return SetDocModified(document);
    const TrackedPlace start({first, 0}), end({last, 0});
    if (PutOff(document, *first, *last) || !start.line || !end.line) return SetDocModified(document);
    invalidateBoxOf(document, *start.line);
    reflowRange(document, start.line, end.line);
    if (start.line && end.line) {
        invalidateBoxOf(document, *start.line);
        RepaintSharedBoxes<ParaBorder>(document, {start, end});
        RepaintSharedBoxes<ParaShading>(document, {start, end});
        keepTablesDivisible(document, start.line->getFrame());
    }
    SetDocModified(document);
}

static void LayOutChangedTables(CWpDocument& document) {
    const auto parts = std::exchange(document.m_Editor->m_ChangedTableParts, std::nullopt);
    std::set<int32_t> tables;
    for (int32_t id : *parts) {
        const CFrame* part = document.findFrameById(id);
        if (part && part->getTable()) tables.insert(GetFirstTablePart(*part->getTable()).getFrame().getId());
    }
    for (int32_t id : tables) {
        if (CFrame* table = document.findFrameById(id)) reflowAroundFrame(document, *table);
        keepTablesDivisible(document, document.findFrameById(id));
    }
}

void layOutCellsTogether(CWpDocument& document, const std::function<void()>& work) {
    if (!document.m_Editor || document.m_Editor->m_ChangedTableParts) return work();
    document.m_Editor->m_ChangedTableParts.emplace();
    try {
        work();
    } catch (...) {
        const BoundsLifted lifted;  // what was changed before the error stays in the document
        LayOutChangedTables(document);
        throw;
    }
    LayOutChangedTables(document);
}

bool isLayoutPutOff(const CWpDocument& document) {
    return document.m_Editor && document.m_Editor->m_ChangedLines;
}

void layOutTextTogether(CWpDocument& document, const std::function<void()>& work) {
    if (!document.m_Editor || isLayoutPutOff(document)) return work();
    layOutCellsTogether(document, [&] {
        document.m_Editor->m_ChangedLines.emplace();
        try {
            work();
        } catch (...) {
            const BoundsLifted lifted;  // as there
            LayOutChangedLines(document);
            throw;
        }
        LayOutChangedLines(document);
    });
}

static bool IsFileMark(const CTextChar& cell, BookmarkSubKind end) {
    return isFileMark(cell) && (cell.getSubKind() & end);
}

static bool IsFloat(const CWpDocument& document, const CTextChar& cell) {
    const CFrame* frame = cell.getAnchoredFrame(&document);
    return frame && !frame->isInline();
}

// The place before what floats at the start of a paragraph with words, for one that is behind it there.
static CLocation BeforeFloatsOfWords(const CWpDocument& document, const CLocation& place) {
    const CLocation start = skipInvisible(place, Side::before);
    if (!isAtTextStart(start) || start.line != place.line) return place;
    for (int32_t index = start.index; index < place.index; ++index)
        if (IsFloat(document, *place.line->getChar(index))) return {place.line, index};
    return place;
}

// Among marks and anchors without width, a tap finds the first place. At the start of a paragraph, new text
// goes behind what the file has ended there and behind what floats there; but new lines above words leave
// them what floats beside them. At the end it goes in front of what the file tells of that end. Behind the
// result of a field it is no part of that, since other programs replace it.
static CLocation PlaceAmongMarks(const CWpDocument& document, CLocation place, const TextFragment& inserted) {
    const bool isText = !IsLineBreakChar(*inserted.cells.getAt(0));
    const CTextChar* word = skipInvisible(place, Side::after).getCharAround(Side::after);
    const bool comesAbove = inserted.hasParagraphMark() && word && !IsLineBreakChar(*word);
    if (comesAbove) place = BeforeFloatsOfWords(document, place);
    const auto isBehindResult = [&] {
        const CTextChar *before = place.getCharAround(Side::before), *next = place.getChar();
        return before && next && !IsFileMark(*before, kBookmarkStart) && IsFileMark(*next, kBookmarkEnd) &&
               meaningOf(document, *next) == MarkedText::fieldResult;
    };
    while (isBehindResult()) ++place.index;
    const auto staysInFront = [&](const CTextChar& cell) {
        return IsFileMark(cell, kBookmarkEnd) || (isText && !comesAbove && IsFloat(document, cell));
    };
    if (isAtTextStart(place))
        while (place.index < place.line->getCharCount() && staysInFront(*place.getChar())) ++place.index;
    const CTextChar* next = place.getChar();
    if (isText && next && IsLineBreakChar(*next))
        while (place.index > 0 && IsFileMark(*place.line->getChar(place.index - 1), kBookmarkStart))
            --place.index;
    return place;
}

// Ends the tracked changes around a place, and begins them again behind it. Whoever accepts or rejects them
// must not lose what is new there. Returns the place between.
static CLocation LeaveTrackedChanges(CWpDocument& document, const CLocation& place) {
    const std::vector<CTextChar> open = findChangesAround(document, place);
    if (open.empty()) return place;
    CTextCharArray marks;
    for (auto start = open.rbegin(); start != open.rend(); ++start)
        marks.add(BookmarkMark(start->code, kBookmarkEnd));
    for (const CTextChar& start : open) marks.add(start);
    const CRange inserted = insertFragment(document, place, TextFragment(std::move(marks)));
    recordInsertion(document, inserted, UndoType::textInserted);
    return {inserted.start.line, inserted.start.index + static_cast<int32_t>(open.size())};
}

static bool HaveListItems(const std::vector<NoteText>& notes) {
    const auto isItem = [](const ParagraphHead& head) { return head.bulletId != 0; };
    return std::ranges::any_of(notes, [&](const NoteText& note) {
        return isItem(note.firstHead) || std::ranges::any_of(note.text.heads, isItem);
    });
}

// To be called after notes with items came or went: a list goes on from note to note.
static void RenumberListsInNotes(CWpDocument& document) {
    for (const NoteKind kind : {NoteKind::footnote, NoteKind::endnote}) {
        CLine* first = findNoteLine(document, kind, 1);
        if (first) renumberLabels(document, {{first, 0}, {first->getLastLineOfFlow(), 0}});
    }
}

bool setParagraphFormat(CWpDocument& document, CLine& first, const CParaAttr& attr) {
    if (attr == document.m_ParaAttrPool.get(first.m_nParaAttr)) return false;
    recordParagraphs(document, UndoType::paraFormat, first, first);
    ParagraphHead head(first);
    head.paraAttr = document.m_ParaAttrPool.findOrAdd(attr);
    head.applyTo(first);
    return true;
}

// Files have empty paragraphs without height where only their format requires one, as between two tables.
// Text there would not be seen, so that makes it one like others of its style.
static void GiveHeightForText(CWpDocument& document, const CLocation& place, const TextFragment& text) {
    constexpr double kThin = 40;
    const auto isThin = [](const CParaAttr& attr) {
        return attr.lineRule == LineRule::exact && attr.lineValue <= kThin;
    };
    const auto isLetter = [](const CTextChar& cell) {
        return IsPlainTextCharacter(cell) && !IsLineBreakChar(cell);
    };
    CLine& first = *place.line->getParaFirstLine();
    if (!isThin(document.m_ParaAttrPool.get(first.m_nParaAttr)) || !first.m_bParaEnd ||
        std::ranges::any_of(first.m_Chars, isLetter) || std::ranges::none_of(text.cells, isLetter))
        return;
    const CStyle* style = document.m_StyleList->findById(first.m_nStyleId);
    const bool hasHeight = style && !isThin(style->paraFormat.attr);
    const CParaAttr& usual = hasHeight ? style->paraFormat.attr : document.m_ParaAttrPool.m_Default;
    CParaAttr attr = document.m_ParaAttrPool.get(first.m_nParaAttr);
    attr.lineRule = usual.lineRule;
    attr.lineValue = usual.lineValue;
    attr.importedSpacing = usual.importedSpacing;
    setParagraphFormat(document, first, attr);
}

CLocation insertAt(CWpDocument& document, const CLocation& at, TextFragment fragment, UndoType type) {
    if (!at.isValid() || isBetweenTableParts(at)) return {};
    if (fragment.cells.isEmpty()) return at;
    const UndoGroup step(document);
    const CLocation place = LeaveTrackedChanges(document, PlaceAmongMarks(document, at, fragment));
    GiveHeightForText(document, place, fragment);
    const bool addsParagraphs = fragment.hasParagraphMark(), addsItemsInNotes = HaveListItems(fragment.notes);
    const bool needsNumber = waitsForNumber(*place.line->getParaFirstLine());
    const FontSpacing spacing(document, CRange(place), fragment.cells);
    const CRange inserted = insertFragment(document, place, std::move(fragment));
    recordInsertion(document, inserted, type);
    spacing.follow(inserted);

    const TrackedPlace start(inserted.start);
    const TrackedPlace end(inserted.end);
    layOutEdit(document, inserted);
    if (addsParagraphs || needsNumber) renumberLabels(document, {start, end});
    if (addsItemsInNotes) RenumberListsInNotes(document);
    return ToEditablePlace(end);
}

namespace {

// What comes behind it is not in the link, the comment or whatever else ends there.
bool EndsFieldOrFileMark(const CTextChar& cell) {
    return isFileMark(cell) ? cell.getSubKind() & kBookmarkEnd : GetFieldSubKind(cell) & kFieldEnd;
}

// The marks of bookmarks and fields whose partner is not among the cells, those first behind which new text
// goes.
CTextCharArray FindLoneMarks(const CTextCharArray& cells) {
    std::vector<CTextChar> lone;
    for (const CTextChar& cell : cells) {
        const CharKind kind = cell.getKind();
        if (kind != CharKind::bookmark && !(GetFieldSubKind(cell) & (kFieldStart | kFieldEnd))) continue;
        const auto partner = std::ranges::find_if(
            lone, [&](const CTextChar& other) { return other.code == cell.code && other.getKind() == kind; });
        if (partner == lone.end()) {
            lone.push_back(cell);
        } else {
            lone.erase(partner);
        }
    }
    std::ranges::stable_partition(lone, EndsFieldOrFileMark);
    CTextCharArray marks;
    for (const CTextChar& cell : lone) marks.add(cell);
    return marks;
}

// How many marks among the lone ones start something that the first deleted letter was in. What replaces the
// letter is in it, too, but not in a tracked change.
int32_t CountStartsAround(const CWpDocument& document, const CTextCharArray& cells,
                          const CTextCharArray& loneMarks) {
    const auto letter = std::ranges::find_if(cells, IsPlainTextCharacter);
    int32_t count = 0;
    for (const CTextChar& mark : loneMarks) {
        if (EndsFieldOrFileMark(mark)) continue;
        if (isTrackedChange(document, mark) || std::find(cells.begin(), letter, mark) == letter) break;
        ++count;
    }
    return count;
}

// The new head of the paragraph after deleted whole paragraphs: its own, but a section or list that began
// with the first deleted one begins here.
ParagraphHead HeadAfterRemoval(const ParagraphHead& first, ParagraphHead next) {
    if (!next.section) next.takeSectionOf(first);
    InheritListStart(first, next);
    return next;
}

// When the first item of a list is deleted, those behind other text must not go on with an earlier list.
void SeparateListsThatBeginIn(CWpDocument& document, const CRange& range, bool keepsLastFormat) {
    const std::vector<CLine*> paragraphs = getParagraphs(range);
    if (paragraphs.size() < 2 || document.m_bSlides) return;
    const CLine& rest = keepsLastFormat ? *paragraphs.back() : *paragraphs.front();
    for (CLine* first : paragraphs) {
        const CNumberingDef* list = getLineNumbering(document, *first);
        const CNumberingLevel* level = list ? list->getLevel(0) : nullptr;
        if (level && level->format < NumberFormat::none && first->m_nBulletId != rest.m_nBulletId)
            separateList(document, *first);
    }
}

// Who replaces the text of a note means its number only if nothing else is selected.
void LeaveNoteNumber(CRange& range) {
    if (range.start.line->m_nNoteId == 0) return;
    const CLocation text = getFlowAt(range.start).start;
    if (IsPositionBefore(range.start, text) && !IsPositionBefore(range.end, text)) range.start = text;
}

// Whether only an empty paragraph is left of a slide's text. What is written there looks like the text's
// beginning, as it does in presentation programs.
bool EmptiesSlideText(const CLine& first, CLocation end) {
    skipBulletForward(end);
    return first.getDocument()->m_bSlides && !first.getPrevLine() && EndsText(*end.line) &&
           IsLineBreakChar(*end.getCharAround(Side::after));
}

// Extends the range by what must be deleted with it: the parts of a divided table, the label after a
// paragraph mark. Returns whether what stays of its last paragraph keeps its own format: the range then
// consists of whole paragraphs, or begins with a table, whose paragraph has no format that anybody chose.
bool WidenForDeletion(CRange& range) {
    while (isBetweenTableParts(range.start) && range.start.moveBack() != Moved::no) continue;
    advanceByLastingCells(range.end, 0);
    range = {ToEditablePlace(range.start), ToEditablePlace(range.end)};
    CLine& first = *range.start.line->getParaFirstLine();
    CLine& last = *range.end.line->getParaFirstLine();
    const bool startsParagraph = &first != &last && isAtTextStart(range.start);
    if (startsParagraph && isAtTextStart(range.end) && !EmptiesSlideText(first, range.end)) {
        range = {{&first, 0}, {&last, 0}};
        return true;
    }
    const bool keepsLastFormat = leavesLastParagraph(range) && !EmptiesSlideText(first, range.end);
    if (keepsLastFormat)
        range.start = {&first, 0};
    else
        skipBulletForward(range.start);
    skipBulletForward(range.end);
    return keepsLastFormat || (startsParagraph && first.m_Holds.table);
}

}  // namespace

bool leavesLastParagraph(const CRange& range) {
    if (range.start.line->getParaFirstLine() == range.end.line->getParaFirstLine()) return false;
    return isAtTextStart(range.start) &&
           (isAtTextStart(range.end) || !IsLineBreakChar(*range.end.getCharAround(Side::after)));
}

CLocation deleteRange(CWpDocument& document, const CRange& asked, Deletion how) {
    CRange range = asked;
    if (!range.isValid()) return {};
    if (range.getState() == CRange::State::empty) return range.start;
    LeaveNoteNumber(range);
    const bool keepsLastFormat = WidenForDeletion(range);
    if (range.getState() == CRange::State::empty) return range.start;
    const UndoGroup step(document);
    SeparateListsThatBeginIn(document, range, keepsLastFormat);
    const ParagraphHead first(*range.start.line->getParaFirstLine());
    const ParagraphHead head = HeadAfterRemoval(first, ParagraphHead(*range.end.line->getParaFirstLine()));

    const FontSpacing spacing(document, range, copyCells(range).cells);
    invalidateLines(document, *range.start.line, range.end.line);
    TextFragment removed;
    const CLocation cut = cutFragment(document, range, removed);
    if (!cut.isValid() || removed.cells.isEmpty()) return cut;
    const bool joinsParagraphs = removed.hasParagraphMark();
    const bool removesItemsInNotes = HaveListItems(removed.notes);
    std::set<int32_t> lists = getListsIn(document, removed);
    if (joinsParagraphs && first.bulletId != 0) lists.insert(first.bulletId);
    CTextCharArray loneMarks = FindLoneMarks(removed.cells);
    const int32_t startsAround = CountStartsAround(document, removed.cells, loneMarks);
    recordDeletion(document, cut, std::move(removed), how);

    CRange changed(cut);
    if (keepsLastFormat) {
        recordParagraphs(document, UndoType::paraFormat, *cut.line, *cut.line);
        head.applyTo(*cut.line);
    }
    spacing.follow(CRange(cut));
    CLocation amongMarks = cut;
    if (!loneMarks.isEmpty()) {
        const auto ends = std::count_if(loneMarks.begin(), loneMarks.end(), EndsFieldOrFileMark);
        changed = insertFragment(document, cut, TextFragment(std::move(loneMarks)));
        recordInsertion(document, changed, UndoType::textInserted);
        amongMarks = {changed.start.line, changed.start.index + static_cast<int32_t>(ends) + startsAround};
    }
    const TrackedPlace place(amongMarks);
    layOutEdit(document, changed);
    if (joinsParagraphs || !lists.empty() || waitsForNumber(*place.line->getParaFirstLine()))
        renumberLabels(document, CRange(place), lists);
    if (joinsParagraphs) keepPagesWritable(document);
    if (removesItemsInNotes) RenumberListsInNotes(document);

    CLocation result = ToEditablePlace(place);
    skipBulletForward(result);
    return result;
}

}  // namespace kx

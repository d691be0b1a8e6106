#include "engine/xwp/clip/clipboard.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "engine/api/state/globals.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/cells/cell_texts.h"
#include "engine/xwp/cells/copied_cells.h"
#include "engine/xwp/cells/pasted_cells.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/look_of_place.h"
#include "engine/xwp/clip/pasted_lists.h"
#include "engine/xwp/clip/pasted_sections.h"
#include "engine/xwp/clip/text_on_paper.h"
#include "engine/xwp/clip/word_spaces.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/slide_lists.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/text_records.h"

namespace kx {

std::string& nameOfCopiedObjects() {
    static auto& name = *new std::string;
    return name;
}

// ---- Copy

static bool IsWholeText(const CRange& selection) {
    if (!selection.isValid()) return false;
    const CRange all = getFlowAt(selection.start);
    return selection.start.line->getParaFirstLine() == all.start.line->getParaFirstLine() &&
           isAtTextStart(selection.start) && selection.end.isSamePosition(all.end);
}

static std::unique_ptr<CClipContent> CopyText(CWpDocument& document) {
    const CRange selection = document.m_Caret->getRange();
    const bool isWhole = IsWholeText(selection);
    const bool hasDividedTable = countLastingCells(selection) != selection.countCells();
    const CRange range = joinTablesIn(document, selection);
    auto clip = std::make_unique<CClipContent>(document, range);
    clip->isWholeText = isWhole;
    if (hasDividedTable) reflowRange(document, range.start.line, range.end.line);
    return clip;
}

static std::unique_ptr<CClipContent> CopyFrames(CWpDocument& document) {
    std::vector<const CFrame*> frames;
    std::vector<CTable*> joined;
    for (CFrame* frame : CFrameRefList(document.m_ObjectSelection)) {
        CTable* table = frame->getTable();
        if (table && (GetNextTablePart(*table) || GetPrevTablePart(*table))) {
            frame = &joined.emplace_back(&joinTableParts(document, *table))->getFrame();
        }
        frames.push_back(frame);
    }
    std::ranges::stable_sort(frames, {}, &CFrame::getZOrderIndex);
    auto clip = std::make_unique<CClipContent>(document, frames);
    for (CTable* table : joined) relayoutTable(document, *table);
    return clip;
}

std::unique_ptr<CClipContent> copyToClip(CWpDocument& document) {
    if (CTableSelection* cells = document.m_TableSelection.get(); cells && cells->hasCells()) {
        return copySelectedCells(document);
    }
    if (!document.m_ObjectSelection.isEmpty()) return CopyFrames(document);
    return document.m_Caret->hasSelection() ? CopyText(document) : nullptr;
}

bool isLargeSelection(const CWpDocument& document) {
    constexpr int32_t kMostPages = 10;
    const CRange range = document.m_Caret->getRange();
    if (!range.isValid() || !range.start.line->getPage() || !range.end.line->getPage()) return false;
    return range.end.line->getPage()->m_nPageNumber - range.start.line->getPage()->m_nPageNumber > kMostPages;
}

// Those of letters are anchored in the text, and go with it.
static void CopyObjectsBeside(CWpDocument& document, CClipContent& clip) {
    if (document.m_nTypeCode != DocumentType::note || clip.getKind() != CClipContent::Kind::text ||
        document.m_Caret->getFrame()->m_nType != FrameType::body ||
        !IsWholeText(document.m_Caret->getRange()))
        return;
    for (const auto& page : document.m_Pages) {
        std::vector<const CFrame*> frames;
        for (const CFrame& frame : document.m_Frames)
            if (frame.m_pPage == page.get() && !frame.m_pAnchorLine) frames.push_back(&frame);
        clip.objectsBeside.push_back(frames.empty() ? nullptr
                                                    : std::make_unique<CClipContent>(document, frames));
    }
}

bool copySelection(CWpDocument& document) {
    std::unique_ptr<CClipContent> clip = copyToClip(document);
    if (!clip) return false;
    CopyObjectsBeside(document, *clip);
    Globals().clip = std::move(clip);
    return true;
}

bool copyForCut(CWpDocument& document) {
    std::unique_ptr<CClipContent> clip = copyToClip(document);
    if (!clip) return false;
    Globals().clip = std::move(clip);
    CutText& cut = document.m_Editor->m_CutText;
    cut.place.assign(document.m_Caret->getRange().start);
    cut.clip = Globals().clip;
    return true;
}

// ---- Paste

static void DropBreaks(CTextCharArray& cells) {
    for (CTextChar& cell : cells) {
        if (IsPageBreakChar(cell) || IsColumnBreakChar(cell)) cell.setSubKind(0);
    }
}

void dropNotes(TextFragment& fragment) {
    auto withoutNotes = [](const CTextCharArray& cells) {
        CTextCharArray kept;
        for (const CTextChar& cell : cells) {
            if (cell.getKind() != CharKind::note) kept.add(cell);
        }
        DropBreaks(kept);
        return kept;
    };
    fragment.notes.clear();
    fragment.cells = withoutNotes(fragment.cells);
    for (const auto& [frame, below] : fragment.frames) {
        std::vector<CFrame*> parts = frame->getHeldFrames();
        parts.push_back(frame.get());
        for (const CFrame* part : parts) {
            for (CLine* inner = part->getFirstLine(); inner; inner = inner->getNextInList()) {
                inner->m_Chars = withoutNotes(inner->m_Chars);
            }
        }
    }
}

namespace {

// Calls `insert` with a caret at the place for the text.
template <typename Insert>
bool InsertAtTarget(CWpDocument& document, Insert insert) {
    CCaret& caret = *document.m_Caret;
    if (CTableSelection* cells = document.m_TableSelection.get(); cells && cells->hasCells()) {
        const int32_t first = getLastingId(*cells->collectSelectedCells().front().front());
        clearCellTexts(document);
        const CFrame* cell = findLastingFrame(document, first);
        if (cell) editTextAt(document, {cell->getFirstLine(), 0});
    } else if (const CFrame* frame = document.m_ObjectSelection.getFirstFrame()) {
        const CLocation anchor(frame->m_pAnchorLine, frame->m_nAnchorIndex);
        const CLocation place = takesCaret(*frame) ? getFlowAt({frame->getFirstLine(), 0}).end : anchor;
        if (place.isValid()) editTextAt(document, place);
    }
    if (!caret.isInText() && document.m_nDocKind == DocumentKind::slides)
        return insertIntoNewTextBox(document, insert);
    return ensureCaret(document) && deleteSelection(document) && caret.isEditablePosition() && insert();
}

// Notes are possible in the document's own text, including its tables.
bool TakesNotes(const CLine& line) {
    constexpr int kDeepest = 64;  // in a damaged file a table may be anchored in itself
    const CLine* holder = &line;
    for (int depth = 0; holder && holder->getFrame()->m_pCell && depth < kDeepest; ++depth)
        holder = holder->getFrame()->m_pCell->getTableFrame()->m_pAnchorLine;
    return holder && holder->getFrame()->m_nType == FrameType::body && holder->m_nNoteId == 0;
}

bool HasNotes(const CWpDocument& document, const CRange& range) {
    bool hasNotes = false;
    TextFragment text = copyCells(range);
    forEachCellWithin(document, text.cells,
                      [&](const CTextChar& cell) { hasNotes |= IsNoteReference(cell); });
    return hasNotes;
}

// Removes the numbers that stand before the text of a note.
void DropNoteNumbers(CTextCharArray& cells) {
    for (int32_t i = cells.getCount() - 1; i >= 0; --i) {
        const CTextChar& cell = *cells.getAt(i);
        if (cell.getKind() == CharKind::note && !IsNoteReference(cell)) cells.removeAt(i);
    }
}

void FitToPlace(const CLine& line, TextFragment& fragment) {
    if (!TakesNotes(line)) dropNotes(fragment);
    if (line.m_nNoteId == 0) DropNoteNumbers(fragment.cells);
    if (line.getFrame()->m_pCell) DropBreaks(fragment.cells);
}

int32_t StartOfLastParagraph(const CTextCharArray& cells) {
    int32_t start = cells.getCount();
    while (start > 0 && !IsLineBreakChar(*cells.getAt(start - 1))) --start;
    return start;
}

// What is too wide for the text that it comes into is made to fit, and then what its own cells hold.
void FitAllIntoText(CWpDocument& document, std::vector<int32_t> objects) {
    const size_t pasted = objects.size();
    for (size_t i = 0; i < objects.size(); ++i) {
        CFrame* object = document.findFrameById(objects[i]);
        const int32_t width = object ? object->getWidth() : 0;
        if (object) fitIntoLine(document, *object);
        object = document.findFrameById(objects[i]);
        if (i >= pasted || !object || object->getWidth() == width) continue;
        for (const CFrame* held : object->getHeldFrames())
            if (held->isInline()) objects.push_back(held->getId());
    }
}

bool InsertFitting(CWpDocument& document, TextFragment fragment) {
    std::vector<int32_t> objects;
    for (const CTextChar& cell : fragment.cells) {
        if (cell.getKind() == CharKind::anchor) objects.push_back(cell.code);
    }
    if (!insertAtCaret(document, std::move(fragment))) return false;
    FitAllIntoText(document, std::move(objects));
    return true;
}

// Text that comes into a link belongs to it, also that of another link.
void JoinLink(TextFragment& text, const CLocation& place) {
    const uint8_t link = fieldTextSubKind(place);
    if (!(link & kDeletableMark)) return;
    const auto isOfLink = [](const CTextChar& cell) {
        return (GetFieldSubKind(cell) & (kDeletableMark | kMemoField)) == kDeletableMark;
    };
    CTextCharArray joined;
    for (CTextChar cell : text.cells) {
        if (isOfLink(cell) && !(cell.getSubKind() & kFieldText)) {
            std::erase_if(text.fields, [&](const auto& field) { return field->m_nId == cell.code; });
            continue;
        }
        const bool isPlain = cell.getKind() == CharKind::text && cell.getSubKind() == 0;
        if ((isPlain || isOfLink(cell)) && cell.code != kParagraphMark)
            cell.setKindAndSubKind(CharKind::field, link);
        joined.add(cell);
    }
    text.cells = std::move(joined);
}

// Files have objects beside the text of a slide, not in it.
TextFragment TakeObjectsOut(TextFragment& text) {
    TextFragment objects;
    CTextCharArray rest;
    for (const CTextChar& cell : text.cells)
        (cell.getKind() == CharKind::anchor ? objects.cells : rest).add(cell);
    text.cells = std::move(rest);
    objects.frames = std::exchange(text.frames, {});
    return objects;
}

// The text that is pasted at the start of a paragraph begins the page in its place.
void KeepPageBreak(CWpDocument& document, const ParagraphHead& own, ParagraphHead& first) {
    if (!document.m_ParaAttrPool.get(own.paraAttr).pageBreakBefore) return;
    CParaAttr attr = document.m_ParaAttrPool.get(first.paraAttr);
    attr.pageBreakBefore = true;
    first.paraAttr = document.m_ParaAttrPool.findOrAdd(attr);
}

bool HasTable(const TextFragment& text) {
    return std::ranges::any_of(text.frames,
                               [](const auto& held) { return held.frame->getTable() != nullptr; });
}

// Whether nothing is seen between the place and the paragraph mark.
bool isAtParagraphEnd(CLocation place) {
    const CTextChar* next = place.getCharAround(Side::after);
    while (next && next->getKind() == CharKind::bookmark && place.moveForward() != Moved::no)
        next = place.getCharAround(Side::after);
    return next && IsLineBreakChar(*next);
}

// Or nothing but a label is seen in the paragraph.
bool isBlankParagraph(CLine& first) { return isAtParagraphEnd(getLabelRange(first).end); }

// What was behind the clip's last paragraph mark is at the caret again.
bool isWhereItWasCut(const CWpDocument& document, const CClipContent& clip) {
    const CutText& cut = document.m_Editor->m_CutText;
    return cut.clip.lock().get() == &clip && cut.place.isValid() &&
           cut.place.isSamePosition(document.m_Caret->getLocation());
}

// The same for whole items, whose next one has got another label since.
bool beginsWhereItWasCut(const CWpDocument& document, const CClipContent& clip, const CLine& paragraph) {
    const CutText& cut = document.m_Editor->m_CutText;
    return cut.clip.lock().get() == &clip && cut.place.isValid() && isAtTextStart(cut.place) &&
           cut.place.line->getParaFirstLine() == &paragraph;
}

// The last mark of a text cannot be selected.
void AddLastMark(TextFragment& text, const ParagraphHead& next) {
    CTextChar mark = *text.cells.getLast();
    mark.setKindAndSubKind(CharKind::text, 0);
    mark.code = kParagraphMark;
    text.cells.add(mark);
    text.heads.push_back(next);
}

// The paragraph at the caret ends with its own mark, behind the pasted text, and keeps its format there. An
// empty one takes the format of the last pasted paragraph, so that a copied list is a list to its end.
bool PasteText(CWpDocument& document, const CClipContent& clip) {
    CCaret& caret = *document.m_Caret;
    CLine& first = *caret.getLine()->getParaFirstLine();
    CClipContent::Imported pasted = clip.importInto(document);
    // The file has no tables.
    if (document.m_nTypeCode == DocumentType::plainText && HasTable(pasted.text))
        return pastePlainText(document, clip.toPlainText());
    FitToPlace(first, pasted.text);
    takeLookOfPlace(document, pasted);
    JoinLink(pasted.text, caret.getLocation());
    const ParagraphHead own(first);
    const bool isBlank = isBlankParagraph(first);
    const bool isAtStart = isBlank || isAtTextStart(caret.getLocation());
    const bool isAtEnd = isAtParagraphEnd(caret.getLocation());
    const int32_t lastStart = StartOfLastParagraph(pasted.text.cells);
    const bool hasLastText = lastStart > 0 && lastStart < pasted.text.cells.getCount();
    const bool isWhole = lastStart > 0 && clip.isWholeText && (isAtStart || isAtEnd);
    const bool takesMark = (hasLastText && isBlank) || (isWhole && isAtEnd);
    const bool bringsMark = isWhole && hasLastText && !takesMark;
    if (bringsMark) AddLastMark(pasted.text, own.continued(document));
    settleLists(document,
                {.paragraph = first,
                 .isAtTextStart = isAtStart,
                 .joinsRest = !takesMark && !bringsMark && (hasLastText || !isAtEnd),
                 .isOwnText = clip.isFrom(document),
                 .isWhereItWas = isAtStart && beginsWhereItWasCut(document, clip, first)},
                pasted);
    if (!takesMark) DropLabel(pasted.text.cells, StartOfLastParagraph(pasted.text.cells));
    if (!isAtStart) DropLabel(pasted.text.cells, 0);
    if (!pasted.text.heads.empty()) {
        ParagraphHead& last = pasted.text.heads.back();
        if (takesMark || ((!isAtStart || hasLastText) && isWhereItWasCut(document, clip)))
            last.takeSectionOf({});
        else
            last = own.continued(document);
        if (isAtStart) {
            if (!takesMark) {
                last.restartsNumbering = own.restartsNumbering && own.bulletId != pasted.firstHead.bulletId;
                InheritListStart(own, pasted.firstHead);
            }
            pasted.firstHead.takeSectionOf(own);
            KeepPageBreak(document, own, pasted.firstHead);
        }
        settleSections(document, {first, isAtStart, takesMark}, pasted);
        if (isAtStart) {
            recordParagraphs(document, UndoType::paraFormat, first, first);
            pasted.firstHead.applyTo(replaceLabel(document, first, {}));
        }
    }
    const CLine& place = *caret.getLine()->getParaFirstLine();
    if (!clip.isFromWhite() && isOnWhite(document, *place.getFrame()))
        darkenWhiteText(document, pasted.text, place.m_nParaAttr);
    TextFragment objects = document.m_bSlides ? TakeObjectsOut(pasted.text) : TextFragment();
    takeTextColor(document, objects, clip.usualTextColor(), NewTextColorOn(document, place.getPage()));
    const bool hasText = !pasted.text.cells.isEmpty() || objects.cells.isEmpty();
    if (hasText && !InsertFitting(document, std::move(pasted.text))) return false;
    const CFrame& holder = *caret.getLine()->getFrame();
    if (!objects.cells.isEmpty())
        pasteObjectsBelow(document, holder.m_pCell ? *holder.m_pCell->getTableFrame() : holder,
                          std::move(objects));
    // Its own item may have become other text.
    if (isAtStart && own.bulletId != 0) renumberLabels(document, CRange(caret.getLocation()), {own.bulletId});
    return true;
}

// Whether a place is in the range, or in a frame that is anchored there.
bool Holds(const CRange& range, const CLocation& place) {
    const CLocation within = limitSelectionEnd(range.start, place);
    if (!IsSameText(*range.start.line, *place.line)) {
        const CFrame* frame = place.line->getFrame();
        return std::ranges::any_of(copyCells(range).cells, [&](const CTextChar& cell) {
            const CFrame* object = cell.getAnchoredFrame(place.line->getDocument());
            return object && (object == frame || std::ranges::count(object->getHeldFrames(), frame) > 0);
        });
    }
    return within.isSamePosition(range.start) || within.isSamePosition(range.end) ||
           (IsPositionBefore(range.start, within) && IsPositionBefore(within, range.end));
}

}  // namespace

bool pasteAtCaret(CWpDocument& document, TextFragment object) {
    const int32_t id = object.cells.getAt(0)->code;
    const bool isTable = std::ranges::any_of(
        object.frames, [&](const auto& held) { return held.frame->getId() == id && held.frame->getTable(); });
    return InsertAtTarget(document, [&] {
        if (isTable && !makeParagraphForTable(document)) return false;
        const CCaret& caret = *document.m_Caret;
        FitToPlace(*caret.getLine(), object);
        if (!InsertFitting(document, std::move(object))) return false;
        CLine* behind = isTable ? caret.getLine()->getParaLastLine()->getNextLine() : nullptr;
        if (behind) editTextAt(document, {behind, 0});
        return true;
    });
}

bool pasteClip(CWpDocument& document, const CClipContent& clip) {
    if (clip.getKind() == CClipContent::Kind::plainText) return pastePlainText(document, clip.toPlainText());
    if (!IsEditable(document)) return false;
    requireRoomFor(clip.toPlainText());
    const UndoGroup step(document);
    if (clip.getKind() == CClipContent::Kind::cells) {
        if (pasteCells(document, clip)) return true;
        // The file has no tables.
        if (document.m_nTypeCode == DocumentType::plainText)
            return pastePlainText(document, clip.toPlainText());
    }
    if (clip.getKind() != CClipContent::Kind::text) return pasteClipFrames(document, clip);
    return InsertAtTarget(document, [&] {
        const CPage* page = document.m_Caret->getLine()->getPage();
        const int32_t first = page ? page->m_nPageNumber : 1;
        if (!PasteText(document, clip)) return false;
        for (size_t i = 0; i < clip.objectsBeside.size(); ++i)
            if (clip.objectsBeside[i])
                pasteOntoPage(document, *clip.objectsBeside[i], first + static_cast<int32_t>(i));
        return true;
    });
}

bool PasteClipboard(CWpDocument& document) {
    const std::shared_ptr<const CClipContent> clip = Globals().clip;
    return clip && pasteClip(document, *clip);
}

bool pastePlainText(CWpDocument& document, std::u16string_view text) {
    if (text.empty() || !IsEditable(document)) return false;
    requireRoomFor(text);
    const UndoGroup step(document);
    const bool hasCells = CurrentBlock(document).cells.size() > 1;
    if (hasCells && pasteFields(document, text)) return true;
    return InsertAtTarget(document, [&] { return insertText(document, text, UndoType::rangeInserted); });
}

bool pasteClipAsText(CWpDocument& document, const CClipContent& clip) {
    const bool isWritten = document.m_Caret->isInText() || document.m_TableSelection->hasCells();
    if (clip.getKind() == CClipContent::Kind::frames && !isWritten &&
        document.m_nTypeCode != DocumentType::plainText)
        return pasteClip(document, clip);
    const CRange place = document.m_Caret->getRange();
    const bool isInList = place.isValid() && place.start.line->getParaFirstLine()->m_nBulletId != 0;
    std::u16string text = isInList ? clip.toTextForList() : clip.toPlainText();
    const bool hasLines = clip.isWholeText && text.find(u'\n') != text.npos;
    if (hasLines && isAtTextStart(place.start) && !isAtParagraphEnd(place.end)) text += u"\r\n";
    return pastePlainText(document, text);
}

bool moveSelectionTo(CWpDocument& document, const CLocation& target) {
    CCaret& caret = *document.m_Caret;
    if (!IsEditable(document) || !caret.hasSelection() || !target.isValid() ||
        Holds(caret.getRange(), target)) {
        return false;
    }
    if (isBetweenTableParts(target) || (!TakesNotes(*target.line) && HasNotes(document, caret.getRange())))
        return false;
    const UndoGroup step(document);
    const TrackedPlace drop(document, target);
    const std::unique_ptr<CClipContent> clip = CopyText(document);
    const bool areWords = hasWholeWords(caret);
    if (!deleteSelection(document)) return false;
    if (areWords) deleteSpareSpace(document);
    // The target may have been in a note that was deleted with the text.
    if (drop.isValid()) editTextAt(document, drop);
    if (areWords) separateWords(document, Side::before);
    const std::optional<CDocPosition> start = PositionOf(document, caret.getLocation());
    PasteText(document, *clip);
    const std::optional<CDocPosition> end = PositionOf(document, caret.getLocation());
    if (areWords) separateWords(document, Side::after);
    if (CLocation from, to; start && end && start->locate(document, from, true) && end->locate(document, to))
        caret.select(from, to);
    return true;
}

}  // namespace kx

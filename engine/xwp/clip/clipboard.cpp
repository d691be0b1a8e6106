/*
 * Takes cells, objects or text out of a document into one clip that the engine holds, and puts it
 * into any document again. A copy joins divided tables for as long as the clip is being made, and
 * then lays them out anew. A cut needs two calls in order: copyForCut stores the clip and its
 * place, then deleteCut removes the selection. Pasting chooses its way by the kind of the clip and
 * the type of the document; text goes through InsertAtTarget, which first turns the selection into
 * a caret. Moving text uses a clip of its own, so that the engine's clip stays.
 */
#include "engine/xwp/clip/clipboard.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "engine/api/state/globals.h"
#include "engine/xwp/cells/cell_texts.h"
#include "engine/xwp/cells/copied_cells.h"
#include "engine/xwp/cells/pasted_cells.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/fit_to_place.h"
#include "engine/xwp/clip/paste_plan.h"
#include "engine/xwp/clip/pasted_text.h"
#include "engine/xwp/clip/word_spaces.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/text_records.h"

namespace kx {

std::string& nameOfCopiedObjects() {
    // Created by the first call and never destroyed, so the reference stays valid even while other
    // statics are torn down.
    static auto& name = *new std::string;
    return name;
}

// ---- Copy

static bool IsWholeText(const CRange& selection) {
    if (!selection.isValid()) return false;
    const CRange all = getFlowAt(selection.start);
    // The end must be exactly that of the flow, while the start only needs to be at the text start
    // of the first paragraph.
    return selection.start.line->getParaFirstLine() == all.start.line->getParaFirstLine() &&
           isAtTextStart(selection.start) && selection.end.isSamePosition(all.end);
}

// A cut leaves what only floats beside the words, as every deletion does. In a web page that is a part of
// their paragraph, and copied with it.
static std::unique_ptr<CClipContent> CopyText(CWpDocument& document, bool isCut) {
    const CRange selection = document.m_Caret->getRange();
    // Asked before tables are joined, because joining gives another range.
    const bool isWhole = IsWholeText(selection);
    std::vector<int32_t> beside;
    if (isCut || !IsWebType(document.m_nTypeCode))
        for (const CLocation& anchor : findFloatsBeside(*document.m_Caret))
            beside.push_back(anchor.getChar()->code);
    // The two counts differ when the selection has a table that is divided between pages. This has
    // to be known before the join, after which the difference would be gone.
    const bool hasDividedTable = countLastingCells(selection) != selection.countCells();
    const CRange range = joinTablesIn(document, selection);
    auto clip = std::make_unique<CClipContent>(document, range, nullptr, beside);
    clip->isWholeText = isWhole;
    // The join changed the document itself, not a copy. The clip must be made before this line,
    // and the layout is restored only after it.
    if (hasDividedTable) reflowRange(document, range.start.line, range.end.line);
    return clip;
}

static std::unique_ptr<CClipContent> CopyFrames(CWpDocument& document) {
    std::vector<const CFrame*> frames;
    std::vector<CTable*> joined;
    for (CFrame* frame : CFrameRefList(document.m_ObjectSelection)) {
        CTable* table = frame->getTable();
        // The selected frame may be just one part of a table that runs over several pages. The
        // parts are joined, and the frame of the joined table takes its place, so that the clip
        // gets all rows.
        if (table && (GetNextTablePart(*table) || GetPrevTablePart(*table))) {
            frame = &joined.emplace_back(&joinTableParts(document, *table))->getFrame();
        }
        frames.push_back(frame);
    }
    // The clip gets the frames in their stacking order, not in the order in which they were
    // selected.
    std::ranges::stable_sort(frames, {}, &CFrame::getZOrderIndex);
    auto clip = std::make_unique<CClipContent>(document, frames);
    // Divides the joined tables again, which must wait until the clip has read them.
    for (CTable* table : joined) relayoutTable(document, *table);
    return clip;
}

std::unique_ptr<CClipContent> copyToClip(CWpDocument& document, bool isCut) {
    // Selected cells win over selected objects, and these over text.
    if (CTableSelection* cells = document.m_TableSelection.get(); cells && cells->hasCells()) {
        return copySelectedCells(document);
    }
    if (!document.m_ObjectSelection.isEmpty()) return CopyFrames(document);
    return document.m_Caret->hasSelection() ? CopyText(document, isCut) : nullptr;
}

bool isLargeSelection(const CWpDocument& document) {
    constexpr int32_t kMostPages = 10;
    const CRange range = document.m_Caret->getRange();
    // Lines that are on no page yet have no number to compare, and count as a small selection.
    if (!range.isValid() || !range.start.line->getPage() || !range.end.line->getPage()) return false;
    // From page 3 to page 13 the difference is 10, which is not yet large; to page 14 it is.
    return range.end.line->getPage()->m_nPageNumber - range.start.line->getPage()->m_nPageNumber > kMostPages;
}

// Those of letters are anchored in the text, and go with it.
static void CopyObjectsBeside(CWpDocument& document, CClipContent& clip) {
    if (document.m_nTypeCode != DocumentType::note || clip.getKind() != CClipContent::Kind::text ||
        document.m_Caret->getFrame()->m_nType != FrameType::body ||
        !IsWholeText(document.m_Caret->getRange()))
        return;
    // One entry for each page, null for a page without such objects. The index has to stay the
    // distance from the first page, since pasteClip computes the target page from it.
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
    // Returning here keeps the old clip.
    if (!clip) return false;
    // Only a plain copy does this. copyForCut leaves it out, because the objects stay on their
    // pages when the text is deleted.
    CopyObjectsBeside(document, *clip);
    Globals().clip = std::move(clip);
    return true;
}

bool copyForCut(CWpDocument& document) {
    std::unique_ptr<CClipContent> clip = copyToClip(document, true);
    if (!clip) return false;
    Globals().clip = std::move(clip);
    CutText& cut = document.m_Editor->m_CutText;
    // Noted while the selection still exists. For cells or objects there may be no valid place
    // yet, and deleteCut then fills it in.
    cut.place.assign(document.m_Caret->getRange().start);
    // Read from the engine, because the local pointer is empty after the move.
    cut.clip = Globals().clip;
    cut.wereLastRows = false;
    return true;
}

bool deleteCut(CWpDocument& document) {
    // When nothing could be deleted, the noted place remains as copyForCut left it.
    if (!(document.m_TableSelection->hasCells() ? deleteCutCells(document) : deleteCommand(document, 0)))
        return false;
    // Cells and objects were at no caret.
    TrackedPlace& place = document.m_Editor->m_CutText.place;
    if (!place.isValid()) place.assign(document.m_Caret->getLocation());
    return true;
}

// ---- Paste

namespace {

// Calls `insert` with a caret at the place for the text.
template <typename Insert>
bool InsertAtTarget(CWpDocument& document, Insert insert) {
    CCaret& caret = *document.m_Caret;
    if (CTableSelection* cells = document.m_TableSelection.get(); cells && cells->hasCells()) {
        // The cell is remembered by its lasting id and looked up again after the clearing, so that
        // no pointer to a frame has to outlive it. If it cannot be found, the caret is not moved
        // here.
        const int32_t first = getLastingId(*cells->collectSelectedCells().front().front());
        clearCellTexts(document);
        const CFrame* cell = findLastingFrame(document, first);
        if (cell) editTextAt(document, {cell->getFirstLine(), 0});
    } else if (const CFrame* frame = document.m_ObjectSelection.getFirstFrame()) {
        const CLocation anchor(frame->m_pAnchorLine, frame->m_nAnchorIndex);
        // An object that can hold a caret gets the text at the end of its own text. For another
        // one the text goes to its anchor; without an anchor the place is invalid, and the caret
        // stays where it was.
        const CLocation place = takesCaret(*frame) ? getFlowAt({frame->getFirstLine(), 0}).end : anchor;
        if (place.isValid()) editTextAt(document, place);
    }
    if (!caret.isInText() && document.m_nDocKind == DocumentKind::slides)
        return insertIntoNewTextBox(document, insert);
    // Each step runs only if the one before succeeded. The position is checked after the deletion,
    // since that decides where the caret finally stands.
    return ensureCaret(document) && deleteSelection(document) && caret.isEditablePosition() && insert();
}

// Whether a place is in the range, or in a frame that is anchored there.
bool Holds(const CRange& range, const CLocation& place) {
    const CLocation within = limitSelectionEnd(range.start, place);
    // The place is in another text. It still counts as held if its frame is anchored in the range,
    // directly or inside another object there, because it would be deleted together with the
    // range.
    if (!IsSameText(*range.start.line, *place.line)) {
        const CFrame* frame = place.line->getFrame();
        const CWpDocument& document = *place.line->getDocument();
        return std::ranges::any_of(copyCells(range).cells, [&](const CTextChar& cell) {
            const CFrame* object = cell.getAnchoredFrame(&document);
            return object &&
                   (object == frame || std::ranges::count(object->getHeldFrames(document), frame) > 0);
        });
    }
    // Both ends count as inside, so dropping a selection at its own edge moves nothing.
    return within.isSamePosition(range.start) || within.isSamePosition(range.end) ||
           (IsPositionBefore(range.start, within) && IsPositionBefore(within, range.end));
}

}  // namespace

bool pasteAtCaret(CWpDocument& document, TextFragment object, const CClipContent* clip,
                  std::optional<int32_t> paraAttr) {
    // Kept in a variable because the fragment is moved away before the last use. The fragment must
    // have at least one cell.
    const bool isTable = object.isTable(*object.cells.getAt(0));
    return InsertAtTarget(document, [&] {
        // Has to be asked before a paragraph is made for the table, which can change the place at
        // the caret.
        const bool isBack = clip && isWhereItWasCut(document, *clip);
        if (isTable && !makeParagraphForTable(document, paraAttr)) return false;
        const CCaret& caret = *document.m_Caret;
        fitToPlace(caret.getLocation(), object);
        if (!insertFitting(document, std::move(object), isBack)) return false;
        // After a table the caret goes to the start of the next paragraph. If the table's
        // paragraph is the last, it stays there.
        CLine* behind = isTable ? caret.getLine()->getParaLastLine()->getNextLine() : nullptr;
        if (behind) editTextAt(document, {behind, 0});
        return true;
    });
}

bool pasteClip(CWpDocument& document, const CClipContent& clip) {
    using Kind = CClipContent::Kind;
    const Kind kind = clip.getKind();
    // A text file has no tables, only their words.
    const bool losesTable =
        document.m_nTypeCode == DocumentType::plainText && kind != Kind::frames && clip.hasTable();
    if (kind == Kind::plainText || losesTable) return pastePlainText(document, clip.toPlainText());
    if (!IsEditable(document)) return false;
    // Comes before the undo step, and so before any change to the document.
    requireRoomFor(clip.toPlainText());
    const UndoGroup step(document);
    // If the cells cannot be pasted into cells, the next line pastes them as frames, within the
    // same undo step.
    if (kind == Kind::cells && pasteCells(document, clip)) return true;
    if (kind != Kind::text) return pasteClipFrames(document, clip);
    std::vector<TextFragment> objects;  // for which a slide has no place in its text
    const bool isPasted = InsertAtTarget(document, [&] {
        const CPage* page = document.m_Caret->getLine()->getPage();
        // Read before the text is inserted, which can move the caret to a later page. A line
        // without a page counts as page 1.
        const int32_t first = page ? page->m_nPageNumber : 1;
        std::optional<TextFragment> ofText = pasteText(document, clip);
        if (!ofText) return false;
        if (!ofText->cells.isEmpty()) objects.push_back(std::move(*ofText));
        // With the caret on page 4, entry 2 goes onto page 6. On slides the objects are collected
        // instead, and placed below the text afterwards.
        for (size_t i = 0; i < clip.objectsBeside.size(); ++i) {
            if (!clip.objectsBeside[i]) continue;
            if (document.m_bSlides)
                objects.push_back(clip.objectsBeside[i]->importInto(document).text);
            else
                pasteOntoPage(document, *clip.objectsBeside[i], first + static_cast<int32_t>(i));
        }
        return true;
    });
    if (!isPasted || objects.empty()) return isPasted;
    CFrame& text = *document.m_Caret->getLine()->getFrame();
    // For text in a table cell, the frame of the whole table is the reference, not that of the
    // cell.
    pasteObjectsBelow(document, text.m_pCell ? *text.m_pCell->getTableFrame() : text, std::move(objects));
    return true;
}

bool PasteClipboard(CWpDocument& document) {
    // Holds its own share of the clip, which therefore lives until the paste has ended, even if
    // the engine's clip is replaced meanwhile.
    const std::shared_ptr<const CClipContent> clip = Globals().clip;
    return clip && pasteClip(document, *clip);
}

bool pastePlainText(CWpDocument& document, std::u16string_view text) {
    if (text.empty() || !IsEditable(document)) return false;
    requireRoomFor(text);
    const UndoGroup step(document);
    const bool hasCells = CurrentBlock(document).cells.size() > 1;
    // Only tried with more than one current cell. If it fails, InsertAtTarget clears the selected
    // cells and the whole text goes into the first.
    if (hasCells && pasteFields(document, text)) return true;
    return InsertAtTarget(document, [&] { return insertText(document, text, UndoType::rangeInserted); });
}

bool pasteClipAsText(CWpDocument& document, const CClipContent& clip) {
    // Without a caret in text or selected cells, copied objects are pasted as objects, except into
    // a text file.
    const bool isWritten = document.m_Caret->isInText() || document.m_TableSelection->hasCells();
    if (clip.getKind() == CClipContent::Kind::frames && !isWritten &&
        document.m_nTypeCode != DocumentType::plainText)
        return pasteClip(document, clip);
    const CRange place = document.m_Caret->getRange();
    const bool isInList = place.isValid() && place.start.line->getParaFirstLine()->m_nBulletId != 0;
    std::u16string text = isInList ? clip.toTextForList() : clip.toPlainText();
    // The last mark of a whole text comes along here, too (LastMark::added).
    const bool hasLines = clip.isWholeText && text.find(u'\n') != text.npos;
    // If "one\r\ntwo" is pasted before "three", the added break keeps "two" and "three" apart. At
    // a paragraph end nothing follows that could run into the pasted text, so none is added.
    if (hasLines && isAtTextStart(place.start) && !isAtParagraphEnd(place.end)) text += u"\r\n";
    return pastePlainText(document, text);
}

bool moveSelectionTo(CWpDocument& document, const CLocation& target) {
    CCaret& caret = *document.m_Caret;
    // All refusals come before the first change, so a refused move leaves text and selection
    // alone.
    if (!IsEditable(document) || !caret.hasSelection() || !target.isValid() ||
        Holds(caret.getRange(), target) || isBetweenTableParts(target) ||
        losesNotes(document, caret.getRange(), target)) {
        return false;
    }
    const UndoGroup step(document);
    // Follows the target through the deletion, which can shift or remove the lines that a plain
    // location refers to.
    const TrackedPlace drop(target);
    const std::unique_ptr<CClipContent> clip = CopyText(document, true);
    // Must be asked while the words are still selected; the result steers all three corrections of
    // spaces below.
    const bool areWords = hasWholeWords(caret);
    if (!deleteSelection(document)) return false;
    if (areWords) deleteSpareSpace(document);
    // The target may have been in a note that was deleted with the text.
    if (drop.isValid()) editTextAt(document, drop);
    if (areWords) separateWords(document, Side::before);
    // Taken behind a space that was added before the words, just as the end is taken before one is
    // added after them. The selection made at the end thus covers the moved text without these
    // spaces. Positions are used because inserting can change the lines that locations point to.
    const std::optional<CDocPosition> start = PositionOf(document, caret.getLocation());
    pasteText(document, *clip);
    const std::optional<CDocPosition> end = PositionOf(document, caret.getLocation());
    if (areWords) separateWords(document, Side::after);
    if (CLocation from, to; start && end && start->locate(document, from, true) && end->locate(document, to))
        caret.select(from, to);
    return true;
}

}  // namespace kx

#include "engine/xwp/cells/table_commands.h"

#include <algorithm>
#include <memory>

#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/fitted_texts.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/endless_page.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/growing_box.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/placeholders.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

// In a header, the layout may have replaced the cell by a copy.
void EnterFirstCell(CWpDocument& document, const CTable& table) {
    const CFrame* cell = findLastingFrame(document, getLastingId(*table.getFirstCell()->getFrame()));
    if (cell) editTextAt(document, {getCellFirstLine(*cell->m_pCell), 0});
}

bool InsertFloatingTable(CWpDocument& document, int32_t rows, int32_t columns, int32_t styleId) {
    constexpr int32_t kRowHeight = 507;
    CFrame* placeholder = findWaitingPlaceholder(document);
    CPage* page = placeholder            ? placeholder->m_pPage
                  : document.m_CmdEngine ? document.m_CmdEngine->getCurrentPage()
                                         : nullptr;
    if (!page) return false;
    const int32_t width = MulDivRound(page->m_Size.width, 2, 3), left = (page->m_Size.width - width) / 2,
                  top = page->m_Size.height / 5;
    VxRect place = placeholder ? placeholder->m_rcFrame : VxRect(left, top, left + width, top);
    place.bottom =
        place.top + std::max(kRowHeight, std::min(kRowHeight * rows, page->m_Size.height - place.top));
    const SlideFont font(document, *page);
    std::unique_ptr<CFrame> frame = createTableFrame(document, page, place, rows, columns);
    if (!frame) return false;
    if (placeholder) deletePlaceholder(document, *placeholder);
    if (!applyTableStyle(document, *frame->getTable(), styleId))
        suitTableToSlide(document, *frame->getTable());
    const CFrame& added = insertFrame(document, *page, std::move(frame));
    EnterFirstCell(document, *added.getTable());
    return true;
}

// Puts a missing caret at the first paragraph that begins in the view.
void PlaceCaretInView(CWpDocument& document) {
    CCmdEngine* view = document.m_CmdEngine.get();
    const CPage* page = view ? view->getCurrentPage() : nullptr;
    const auto isSeen = [&](CLine& line) {
        const VxPoint top(0, line.getFrame()->m_rcFrame.top + line.getTop());
        return line.m_bParaStart && !isBetweenTableParts({&line, 0}) &&
               view->docToScreenPoint(page, top).y >= 0;
    };
    CLine* line = page ? page->getFirstLine() : nullptr;
    while (line && line->getPage() == page && !isSeen(*line)) line = line->getNextLine();
    if (line && line->getPage() == page) editTextAt(document, {line, 0});
}

// kFieldStart or kFieldEnd, for the marks of bookmarks, too; 0 for no mark.
uint8_t EndOfMark(const CTextChar* cell) {
    static_assert(kFieldStart == int{kBookmarkStart} && kFieldEnd == int{kBookmarkEnd});
    if (!cell) return 0;
    const uint8_t subKind =
        cell->getKind() == CharKind::bookmark ? cell->getSubKind() : GetFieldSubKind(*cell);
    return subKind & (kFieldStart | kFieldEnd);
}

// A table is no part of a field, link or bookmark whose text begins behind it or ends before it, but may be
// all that a content control has.
void LeaveMarksAround(CWpDocument& document) {
    CLocation place = document.m_Caret->getLocation();
    const auto isText = [](const CTextChar* cell) {
        return cell && IsPlainTextCharacter(*cell) && !IsLineBreakChar(*cell);
    };
    if (isText(place.getChar()))
        while (place.index > 0 && EndOfMark(place.line->getChar(place.index - 1)) == kFieldStart)
            --place.index;
    else if (place.index > 0 && isText(place.line->getChar(place.index - 1)))
        while (EndOfMark(place.getChar()) == kFieldEnd) ++place.index;
    editTextAt(document, place);
}

// Files store only the table, and no paragraph with spacing, borders and a first line around it. They know an
// indent for a table at the left.
void GiveFormatForTable(CWpDocument& document, CLine& paragraph, int32_t paraAttr) {
    CParaAttr attr = document.m_ParaAttrPool.get(paraAttr);
    attr.spaceBefore = attr.spaceAfter = attr.firstIndent = 0;
    attr.automaticBefore = attr.automaticAfter = false;
    if (attr.align == ParaAlign::center || attr.align == ParaAlign::right)
        attr.leftIndent = attr.rightIndent = 0;
    static_cast<ParaBorder&>(attr) = {};
    static_cast<ParaShading&>(attr) = {};
    setParagraphFormat(document, paragraph, attr);
}

// Behind what is selected in the text, which stays: words, a table or another object. Else where the user is
// or looks.
void PlaceCaretForTable(CWpDocument& document) {
    if (document.m_Caret->hasSelection()) editTextAt(document, document.m_Caret->getRange().end);
    const CTable* selected = document.m_TableSelection->hasCells() ? GetEditedTable(document) : nullptr;
    const CFrame* before = selected ? &selected->getFrame() : document.m_ObjectSelection.getFirstFrame();
    if (before && !before->isInline()) before = nullptr;
    if (CLocation behind(before ? before->m_pAnchorLine : nullptr, before ? before->m_nAnchorIndex + 1 : 0);
        behind.line) {
        advanceByLastingCells(behind, 0);
        editTextAt(document, behind);
    }
    if (document.m_bSlides) return;
    if (!document.m_Caret->isInText()) {
        resetEditState(document);
        document.m_Caret->restore(true);
    }
    if (!document.m_Caret->isInText()) PlaceCaretInView(document);
}

// A text box that is as wide as its words makes room for the table: for a long word in each column, as far as
// the text of the page is that wide. On the endless page the table gets the width that it has on the
// document's own pages, which are saved. 0 for all that there is.
int32_t WidthForTable(const CWpDocument& document, const CLine& line, int32_t columns) {
    constexpr int32_t kLongWord = 2880;  // twips
    const CFrame& holder = *line.getFrame();
    if (holder.m_Fit.autoWidth && movesBackOntoPage(holder)) {
        const CPage& page = *holder.m_pPage;
        const int32_t text = page.m_Size.width - page.m_Setup.marginLeft - page.m_Setup.marginRight;
        return std::clamp(text, kLongWord, std::max(columns * kLongWord, kLongWord));
    }
    const CPage* paper = getPaperOfEndlessPage(document);
    const CFrame* column = paper ? paper->m_pColumns->getFirst() : nullptr;
    if (!column || line.getFrame()->m_nType != FrameType::body) return 0;
    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    return std::max(column->getWidth() - std::max(attr.leftIndent, 0) - std::max(attr.rightIndent, 0), 0);
}

bool InsertTableInText(CWpDocument& document, int32_t rows, int32_t columns, int32_t styleId) {
    CCaret& caret = *document.m_Caret;
    if (!caret.isEditablePosition()) return false;
    const int32_t chosenLook = caret.internTypingAttr();
    FittedTexts texts(document);
    texts.note(caret.getFrame());
    if (!makeParagraphForTable(document)) return false;

    const CLocation place = caret.getLocation();
    NewTableRequest request{.rows = rows,
                            .columns = columns,
                            .width = WidthForTable(document, *place.line, columns),
                            .styleId = styleId,
                            .charAttr = chosenLook,
                            .paragraphAfter = false};
    if (!insertTableAt(document, place, request)) return false;
    const TrackedPlace tablePlace(place);
    const CRange anchor(place, {place.line, place.index + 1});
    recordInsertion(document, anchor, UndoType::tableInserted);
    layOutEdit(document, anchor);
    // The layout may also have replaced the table.
    const CTextChar* cell = tablePlace.getChar();
    const CFrame* frame = cell ? cell->getAnchoredFrame(&document) : nullptr;
    if (frame && frame->getTable()) EnterFirstCell(document, *frame->getTable());
    texts.fit();
    return true;
}

}  // namespace

bool makeParagraphForTable(CWpDocument& document, std::optional<int32_t> paraAttr) {
    CCaret& caret = *document.m_Caret;
    LeaveMarksAround(document);
    if (!isAtTextStart(caret.getLocation()) && !insertText(document, u"\n")) return false;
    if (!insertText(document, u"\n")) return false;
    // Behind the last word of an item begins no other one.
    if (IsEmptyItem(*caret.getLine()) && !removeNumbering(document)) return false;
    CLine* paragraph = caret.getLine()->getPrevLine();
    editTextAt(document, {paragraph, paragraph->getCharCount() - 1});
    if (caret.getLine()->m_nBulletId != 0 && !removeNumbering(document)) return false;
    CLine& own = *caret.getLine();
    GiveFormatForTable(document, own, paraAttr.value_or(own.m_nParaAttr));
    return true;
}

bool insertTable(CWpDocument& document, int32_t rows, int32_t columns, int32_t styleId) {
    if (!IsEditable(document) || rows < 1 || columns < 1 || columns > kMostTableColumns ||
        rows > kMostTableCells / columns)
        return false;
    requireRoomFor(0, rows * columns);
    const UndoGroup step(document);
    PlaceCaretForTable(document);
    return document.m_bSlides || !ensureCaret(document)
               ? InsertFloatingTable(document, rows, columns, styleId)
               : InsertTableInText(document, rows, columns, styleId);
}

}  // namespace kx

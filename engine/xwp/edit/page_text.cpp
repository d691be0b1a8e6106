/*
 * Puts an empty paragraph on pages that have columns but no text, and turns the end of a page's
 * text into a page break or back. Endnotes hang in the same chain of lines behind the text, so a
 * page's last line is first traced back over them. Where a page gets both, its paragraph comes
 * first and the break on the page before it second. Bits in the sub-kind of a break tell
 * UnsealPage later whether to delete the mark or to make it a plain one again.
 */
#include "engine/xwp/edit/page_text.h"

#include <memory>
#include <optional>
#include <utility>

#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

// The paragraph that a page with only drawings gets. Positions in the history count it like any other
// paragraph, so it goes and comes back with it.
class GivenParagraph final : public CUndoRecord {
public:
    // The change is made right here through redo, so the history receives a record of something
    // already done. If redo fails, the position stays empty and undo returns false.
    GivenParagraph(CWpDocument& document, int32_t page) : m_page(page) { redo(document); }

    bool undo(CWpDocument& document) override {
        // Looked up anew, as the line may be another object by now. One cell is just the
        // paragraph's mark; with more in the line, removing it would take text along, so undo
        // refuses.
        const CLocation place = m_position ? LocationOf(document, *m_position) : CLocation();
        if (!place.isValid() || place.line->getCharCount() != 1) return false;
        resetEditState(document);
        std::vector<Endnote> notes = takeEndnotes(document);
        // Fixed before the removal, while the line still knows its neighbour, and tracked because
        // putting back the endnotes can change lines. Without a next line there is nothing to
        // reflow.
        const TrackedPlace next({place.line->getNextLine(), 0});
        place.line->getFrame()->getLineList()->remove(*place.line);
        putEndnotes(document, std::move(notes));
        if (next.isValid()) reflowFrom(document, next.line, next.line);
        return true;
    }
    bool redo(CWpDocument& document) override {
        const CPage* page = document.getActivePages().getPage(m_page);
        if (!page || page->m_pColumns->isEmpty()) return false;
        std::vector<Endnote> notes = takeEndnotes(document);
        CFrame& column = *page->m_pColumns->getFirst();
        // While a file is still being read, the page that is last now may get others behind it, so
        // its paragraph ends with a page break like those in the middle.
        const bool isLast = m_page == document.getActivePages().getCount() &&
                            (document.m_bFullyRead || !document.m_pDocFilter);
        initFrameText(document, column, isLast ? FirstMark::endsParagraph : FirstMark::endsPage);
        m_position = PositionOf(document, {column.getFirstLine(), 0});
        putEndnotes(document, std::move(notes));
        // Without a break before it, it would go to that page: then it is laid out once that is sealed.
        const CLine* before = column.getFirstLine()->getPrevLine();
        if (!before || before->endsWithPageBreak()) composeFrameFrom(document, column.getFirstLine());
        return m_position.has_value();
    }

private:
    int32_t m_page;
    std::optional<CDocPosition> m_position;
};

}  // namespace

// Without a history the paragraph is made all the same and just its record is dropped.
void GiveText(CWpDocument& document, const CPage& page) {
    auto paragraph = std::make_unique<GivenParagraph>(document, page.m_nPageNumber);
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(UndoType::textInserted, std::move(paragraph));
}

bool HasText(const CPage& page) {
    const CLine* first = page.getFirstLine();
    return first && first->m_nNoteId == 0;
}

// Can return null, or a line of an earlier page if this one holds nothing but endnotes. Callers
// therefore compare the page of the result.
CLine* BeforeEndnotes(CLine* line) {
    while (line && line->m_nNoteId != 0) line = line->getPrevLine();
    return line;
}

// For a table that runs from page 2 to page 4 of five, asking for 3 gives 5: the ends of pages 2
// and 3 lie between its parts, that of page 4 does not. The result can be one more than the number
// of pages, which means behind the last.
int32_t findPageBoundary(CWpDocument& document, int32_t number) {
    const CPageList& pages = document.getActivePages();
    const auto cutsTable = [&](const CPage* page) {
        CLine* last = page ? BeforeEndnotes(page->getLastLine()) : nullptr;
        return last && last->getPage() == page && isBetweenTableParts({last, last->getCharCount()});
    };
    while (number <= pages.getCount() && cutsTable(pages.getPage(number - 1))) ++number;
    return number;
}

// Of a page break, beside kPageBreak.
enum InsertedPageSubKind : uint8_t {
    kForInsertedPage = 64,
    // Set together with kForInsertedPage when the break is an additional cell, and not the
    // paragraph's own mark in another form.
    kCutsParagraph = 128,
};

bool SealPage(CWpDocument& document, int32_t number, Seal seal) {
    CPageList& pages = document.getActivePages();
    const CPage* page = number < pages.getCount() ? pages.getPage(number) : nullptr;
    if (!page || page->m_pColumns->isEmpty()) return true;
    // This page is not the last, so once reading is done or not, the paragraph it is given already
    // ends with a page break and needs no further sealing.
    if (!page->getLastLine()) return GiveText(document, *page), true;
    CLine* last = BeforeEndnotes(page->getLastLine());
    if (!last || last->getPage() != page || last->endsWithPageBreak()) return true;
    const CLocation end(last, last->getCharCount());
    if (isBetweenTableParts(end)) return false;
    const int forPage =
        seal == Seal::forInsertedPage ? kForInsertedPage | (last->m_bParaEnd ? 0 : int{kCutsParagraph}) : 0;
    const CTextChar pageBreak = CTextChar::make(kParagraphMark, last->getLastChar()->attrIndex,
                                                CharKind::text, static_cast<uint8_t>(kPageBreak | forPage));
    // The paragraph goes on on the next page, so it has no mark here that could become the break.
    // A new cell splits it, which adds one position to the text; the other case below keeps the
    // count of cells.
    if (!last->m_bParaEnd) {
        CTextCharArray cells;
        cells.add(pageBreak);
        insertAt(document, end, TextFragment(std::move(cells)));
        return true;
    }
    const CRange mark({last, end.index - 1}, end);
    // Must come before the mark is overwritten, or undo would keep the new mark in place of the
    // old one.
    recordCharFormats(document, mark, false);
    *last->m_Chars.getLast() = pageBreak;
    layOutEdit(document, mark);
    return true;
}

void UnsealPage(CWpDocument& document, int32_t number) {
    const CPage* page = document.getActivePages().getPage(number);
    CLine* last = page ? BeforeEndnotes(page->getLastLine()) : nullptr;
    if (!last || !last->endsWithPageBreak() || !last->getNextLine()) return;
    const CRange mark({last, last->getCharCount() - 1}, {last, last->getCharCount()});
    const uint8_t subKind = last->m_Chars.getLast()->getSubKind();
    // A lasting break has no such bit and stays.
    if (!(subKind & kForInsertedPage)) return;
    // Deleting the added cell joins the two halves again. Otherwise the mark was the paragraph's
    // own and has to stay, just without its sub-kind.
    if (subKind & kCutsParagraph) {
        deleteRange(document, mark);
        return;
    }
    recordCharFormats(document, mark, false);
    last->m_Chars.getLast()->setSubKind(0);
    layOutEdit(document, mark);
}

bool SealLastPage(CWpDocument& document) {
    const CPageList& pages = document.getActivePages();
    const CPage* last = pages.getPage(pages.getCount());
    if (!last || HasText(*last) || last->m_pColumns->isEmpty()) return true;
    // The paragraph comes before the break, since SealPage does nothing for the last page and the
    // text needs something to be kept apart from. The result is then false if a table is divided
    // at the end of the page before.
    GiveText(document, *last);
    return SealPage(document, last->m_nPageNumber - 1);
}

void keepPagesWritable(CWpDocument& document) {
    if (document.m_nTypeCode != DocumentType::note || document.m_bMasterEditing) return;
    // All paragraphs and breaks made in the loop are undone in one step.
    const UndoGroup step(document);
    // The text of the pages behind these may be still to come.
    for (int32_t number = 1; number <= getLaidOutPageCount(document); ++number) {
        const CPage& page = *document.getActivePages().getPage(number);
        if (HasText(page) || page.m_pColumns->isEmpty()) continue;
        GiveText(document, page);
        // Keeps the new paragraph from moving up behind the text of the page before.
        SealPage(document, number - 1);
    }
}

}  // namespace kx

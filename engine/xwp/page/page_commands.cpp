#include "engine/xwp/page/page_commands.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/edit/page_text.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_videos.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/layout/sections.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/page/shared_tables.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

void AddRecord(CWpDocument& document, UndoType type, std::unique_ptr<CUndoRecord> record) {
    if (CUndoManager* history = GetHistory(document)) history->addRecord(type, std::move(record));
}

// Only the last page has no break. This follows from the page order, so it is not recorded.
void SetLastBreak(CWpDocument& document, bool hasBreak) {
    CLine* last = BeforeEndnotes(getLastLine(document));
    if (last && last->m_bParaEnd) {
        last->m_Chars.getLast()->setSubKind(hasBreak ? kPageBreak : 0);
        last->m_bNeedsLayout = true;
    }
}

// Changes the page list, and lays the text out afterwards.
template <typename Change>
void Rearrange(CWpDocument& document, Change change) {
    finishEdit(document);
    gatherFootnotes(document);
    SetLastBreak(document, true);
    change();
    SetLastBreak(document, false);
    if (CLine* first = getFirstLine(document)) layOutNotes(document, *first);
    if (document.m_CmdEngine) document.m_CmdEngine->updatePages();
    invalidateView(document);
    SetDocModified(document);
}

// ---- Pages outside of their document

template <typename Visit>
void ForEachLine(const CPage& page, Visit visit) {
    for (const CFrameList* frames : {page.m_pColumns.get(), page.m_pPageFrames.get()}) {
        for (const CFrame& frame : *frames) {
            for (CLine* line = frame.getFirstLine(); line; line = line->getNextInList()) visit(*line);
        }
    }
}

// The last character of the page's own text, which the layout may put on another page than the table before
// it.
CLocation EndOfText(const CPage& page) {
    CLine* last = HasText(page) ? BeforeEndnotes(page.getLastLine()) : nullptr;
    return last ? CLocation(last, last->getCharCount() - 1) : CLocation();
}

// The number of the page with this place; nothing for pages without text.
std::optional<int32_t> PageOf(CWpDocument& document, const CLocation& place) {
    int32_t laidOut = 0;
    while (place.line && place.line->getPage()->m_nPageNumber != laidOut) {
        laidOut = place.line->getPage()->m_nPageNumber;
        layoutPendingUpTo(document, laidOut);
    }
    return place.line ? std::optional(laidOut) : std::nullopt;
}

// ---- The sections around pages that come and go

using SectionStart = std::shared_ptr<CSectionBreak>;  // null for a line that begins none

CLine* FindTextFrom(CWpDocument& document, int32_t page) {
    const CPageList& pages = document.getActivePages();
    while (page <= pages.getCount() && !HasText(*pages.getPage(page))) ++page;
    return page <= pages.getCount() ? pages.getPage(page)->getFirstLine() : nullptr;
}

SectionStart ExchangeSection(CLine& line, SectionStart section) {
    line.m_bSectionApplied = false;
    return std::exchange(line.m_pSection, std::move(section));
}

// The text behind an inserted page goes on with its section if the page has begun one of its own. Returns
// what the text began before; nothing if that has not changed.
std::optional<SectionStart> ResumeSectionBehind(CWpDocument& document, const CPage& inserted) {
    const CLine* first = inserted.getFirstLine();
    CLine* behind = FindTextFrom(document, inserted.m_nPageNumber + 1);
    const CLine* interrupted = first && first->m_pSection ? findSectionStart(first->getPrevLine()) : nullptr;
    if (!interrupted || !behind || behind->m_pSection) return {};
    return ExchangeSection(*behind, continueSection(*interrupted->m_pSection));
}

// What the text behind these pages must begin when they go; nothing if its section does not begin on them.
std::optional<SectionStart> FindSectionToKeep(CWpDocument& document, int32_t first, int32_t last) {
    CLine* behind = FindTextFrom(document, last + 1);
    const CLine* start = findSectionStart(behind);
    if (!start || start == behind || start->getPage()->m_nPageNumber < first) return {};
    return start->m_pSection;
}

// What stays in the document may still name a page that has been taken out, which the history destroys one
// day: a picture in a note does until it is laid out elsewhere.
void LeaveTakenPages(CWpDocument& document) {
    const auto leave = [](CFrame& frame) {
        if (frame.m_pPage && !frame.m_pPage->m_pOwnerList) frame.m_pPage = nullptr;
    };
    for (CFrameList* frames : {&document.m_Frames, &document.m_MasterFrames}) {
        for (CFrame& frame : *frames) {
            leave(frame);
            for (CFrame* held : frame.getHeldFrames(document)) leave(*held);
        }
    }
}

// Owns the pages while they are not in the document; undo and redo move them between the document and the
// record.
class PageRangeRecord final : public CUndoRecord {
public:
    // `sectionBehind` is what the text behind the pages begins while they are away, if that is another
    // section.
    PageRangeRecord(int32_t first, int32_t count, std::optional<SectionStart> sectionBehind)
        : m_first(first), m_count(count), m_sectionBehind(std::move(sectionBehind)) {}

    bool undo(CWpDocument& document) override {
        const bool takes = m_pages.empty();
        const int32_t needed = m_first - 1 + (takes ? m_count : 0);
        if (document.getActivePages().getCount() < needed) return false;
        Rearrange(document, [&] { takes ? take(document) : putBack(document); });
        if (CCmdEngine* view = document.m_CmdEngine.get()) {
            if (!takes)
                view->gotoPage(m_first);
            else if (document.m_bSlides)
                view->setCurPageNum(std::min(m_first, document.m_Pages.getCount()));
        }
        return true;
    }

private:
    void take(CWpDocument& document) {
        CPageList& pages = document.getActivePages();
        keepVideoPaths(document, m_first, m_first + m_count - 1);
        std::vector<Endnote> notes = takeEndnotes(document);
        const auto own = std::ranges::stable_partition(notes, [&](const Endnote& note) {
            return !note.page || note.page->m_nPageNumber < m_first ||
                   note.page->m_nPageNumber >= m_first + m_count;
        });
        std::ranges::move(own, std::back_inserter(m_endnotes));
        notes.erase(own.begin(), own.end());
        for (int32_t number = m_first; number < m_first + m_count; ++number) {
            const CPage& page = *pages.getPage(number);
            TextFragment& objects = m_objects.emplace_back();
            ForEachLine(page, [&](const CLine& line) { objects.cells.append(line.m_Chars); });
            for (const Endnote& note : m_endnotes) {
                if (note.page != &page) continue;
                for (const CLine& line : *note.text) objects.cells.append(line.m_Chars);
            }
            for (const CFrame& frame : page.getDocFrameList(document)) {
                if (frame.m_pPage != &page || frame.m_pAnchorLine) continue;
                objects.cells.add(CTextChar::make(frame.getId(), 0, CharKind::anchor, 0));
            }
            takeObjects(document, objects);
        }
        m_pages = pages.takePages(m_first, m_count);
        LeaveTakenPages(document);
        exchangeSectionBehind(document);
        putEndnotes(document, std::move(notes));
        for (CLocation* place : TrackedPlace::all()) {
            if (place->line && !place->line->getDocument()) place->clear();
        }
    }

    void putBack(CWpDocument& document) {
        // The numbers of its notes may be used by other notes meanwhile, and notes with the same number would
        // be joined.
        constexpr int32_t kApart = 1 << 24;
        std::vector<Endnote> notes = takeEndnotes(document);
        exchangeSectionBehind(document);
        for (; !m_pages.empty(); m_pages.pop_back(), m_objects.pop_back()) {
            ForEachLine(*m_pages.back(), [](CLine& line) {
                if (line.m_nNoteId > 0) line.m_nNoteId += kApart;
            });
            CPage& page = *document.getActivePages().insertPageAt(m_first, std::move(m_pages.back()));
            putObjectsBack(document, m_objects.back(), &page);
            ForEachLine(page, [&](CLine& line) { rebindAnchors(document, line); });
        }
        std::vector<CLine*> returned;
        for (Endnote& note : m_endnotes) {
            for (CLine& line : *note.text) returned.push_back(&line);
            notes.push_back(std::move(note));
        }
        m_endnotes.clear();
        putEndnotes(document, std::move(notes));
        for (CLine* line : returned) rebindAnchors(document, *line);
    }

    void exchangeSectionBehind(CWpDocument& document) {
        CLine* behind = m_sectionBehind ? FindTextFrom(document, m_first) : nullptr;
        if (behind) m_sectionBehind = ExchangeSection(*behind, std::move(*m_sectionBehind));
    }

    int32_t m_first;
    int32_t m_count;
    std::optional<SectionStart> m_sectionBehind;
    std::vector<std::unique_ptr<CPage>> m_pages;
    std::vector<TextFragment> m_objects;  // of each page
    std::vector<Endnote> m_endnotes;      // of references on the pages
};

// Two neighbouring ranges of pages change places, and at the next call change back. The layout may meanwhile
// have put their text on more pages, or fewer.
class PageSwap {
public:
    PageSwap(int32_t first, int32_t second, int32_t last) : m_first(first), m_second(second), m_last(last) {}

    bool operator()(CWpDocument& document) {
        CPageList& pages = document.getActivePages();
        if (m_last > pages.getCount()) return false;
        const int32_t count = m_last - m_second + 1;
        TrackedPlace start, end;  // of the text that comes behind the other
        Rearrange(document, [&] {
            std::vector<Endnote> notes = takeEndnotes(document);
            start.set(pages.getPage(m_first)->getFirstLine(), 0);
            end.assign(EndOfText(*pages.getPage(m_second - 1)));
            int32_t number = m_first;
            for (auto& page : pages.takePages(m_second, count)) pages.insertPageAt(number++, std::move(page));
            putEndnotes(document, std::move(notes));
        });
        m_second = PageOf(document, start).value_or(m_first + count);
        m_last = PageOf(document, end).value_or(m_last);
        return true;
    }

private:
    int32_t m_first, m_second;  // pages with which the ranges begin
    int32_t m_last;
};

bool IsRange(CWpDocument& document, int32_t first, int32_t last) {
    const int32_t count = document.getActivePages().getCount();
    return IsEditable(document) && first >= 1 && first <= last && last <= count && last - first + 1 < count;
}

// If only these pages have text, a paragraph is added to another one, because a note must always have text.
void KeepTextBeside(CWpDocument& document, int32_t first, int32_t last) {
    const CPageList& pages = document.getActivePages();
    const CPage& other = *pages.getPage(first > 1 ? first - 1 : last + 1);
    const bool hasText = std::ranges::any_of(pages, [&](const auto& page) {
        return (page->m_nPageNumber < first || page->m_nPageNumber > last) && HasText(*page);
    });
    if (!hasText && !other.m_pColumns->isEmpty()) GiveText(document, other);
}

// Text begins on the first page, so if that had none, it would take the text of a later one.
void GiveFirstPageText(CWpDocument& document, int32_t number) {
    const CPage* page = document.getActivePages().getPage(number);
    if (page && !HasText(*page) && !page->m_pColumns->isEmpty()) GiveText(document, *page);
}

}  // namespace

bool insertPageRecorded(CWpDocument& document, int32_t number, const std::function<CPage&(int32_t)>& make) {
    if (!IsEditable(document) || number < 1 || number > document.getActivePages().getCount() + 1)
        return false;
    const UndoGroup step(document);
    const bool isLast = number > document.getActivePages().getCount();
    if (isLast ? !SealLastPage(document) : !SealPage(document, number - 1, Seal::forInsertedPage))
        return false;
    std::optional<SectionStart> sectionBehind;
    TrackedPlace end;  // its text may take more than the page
    Rearrange(document, [&] {
        const CPage& page = make(number);
        sectionBehind = ResumeSectionBehind(document, page);
        end.assign(EndOfText(page));
    });
    const int32_t count = PageOf(document, end).value_or(number) - number + 1;
    AddRecord(document, UndoType::pagesInserted,
              std::make_unique<PageRangeRecord>(number, count, std::move(sectionBehind)));
    if (const CPage* page = document.getActivePages().getPage(number); page && page->getFirstLine()) {
        renumberLabels(document, {{page->getFirstLine(), 0}, {page->getLastLine(), 0}});
    }
    return true;
}

bool deletePagesRecorded(CWpDocument& document, int32_t first, int32_t last) {
    if (!IsRange(document, first, last)) return false;
    const UndoGroup step(document);
    KeepTextBeside(document, first, last);
    if (first == 1) GiveFirstPageText(document, last + 1);
    if (!SealPage(document, last) || !SealPage(document, first - 1))
        return deletePagesOfSharedTables(document, first, last);
    auto record =
        std::make_unique<PageRangeRecord>(first, last - first + 1, FindSectionToKeep(document, first, last));
    if (!record->undo(document)) return false;
    AddRecord(document, UndoType::pagesDeleted, std::move(record));
    UnsealPage(document, first - 1);
    return true;
}

bool movePages(CWpDocument& document, int32_t first, int32_t last, int32_t to) {
    if (!IsRange(document, first, last) || to == first) return false;
    const int32_t count = last - first + 1;
    if (!IsRange(document, to, WrapAdd(to, count - 1))) return false;
    const UndoGroup step(document);
    const bool movesLast = std::max(last, to + count - 1) == document.getActivePages().getCount();
    if (movesLast && !SealLastPage(document)) return false;
    if (first == 1 || to == 1) GiveFirstPageText(document, first == 1 ? last + 1 : first);
    for (int32_t seam : {first - 1, last, to < first ? to - 1 : to + count - 1}) {
        if (!SealPage(document, seam)) return false;
    }
    PageSwap swap = to < first ? PageSwap(to, first, last) : PageSwap(first, last + 1, to + count - 1);
    if (!swap(document)) return false;
    AddRecord(document, UndoType::pageMoved, MakeSwapRecord(std::move(swap)));
    return true;
}

}  // namespace kx

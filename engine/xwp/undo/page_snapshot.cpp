/*
 * Takes down how a document is spread over its pages and brings that back later. takePageSnapshot
 * stores runs of pages with the same paper, the page of each frame without an anchor, the boxes on
 * slides, and a hash of the note data of the pages that have some. restorePages compares these
 * with the document as it is then and puts back what differs where it can. Pages are known by
 * their numbers alone, so the order of the steps matters, and providePage inserts a page that is
 * missing.
 */
#include "engine/xwp/undo/page_snapshot.h"

#include <algorithm>
#include <functional>
#include <string_view>

#include "engine/common/task/task.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/page_frames.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/layout/sections.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

bool IsLoose(const CWpDocument& document, const CFrame& frame) {
    return frame.m_pPage && frame.m_pPage->m_pOwnerList == &document.m_Pages && !frame.m_pAnchorLine &&
           !frame.isInline();
}

bool IsOn(const CPage& page, const PageSnapshot::Paper& paper) {
    return page.m_Size == paper.size && page.m_Setup == paper.setup;
}

void restorePapers(CWpDocument& document, const std::vector<PageSnapshot::PaperRun>& papers) {
    if (document.m_bContinuousView) return;  // the text is on none of them
    for (auto run = papers.begin(); run != papers.end(); ++run) {
        const auto next = std::next(run);
        // A run reaches to the page before the next run, and the last one to the end of the
        // document. Runs without a paper are passed over.
        for (int32_t number = run->first; run->paper && (next == papers.end() || number < next->first);
             ++number) {
            CPage* page = document.m_Pages.getPage(number);
            if (!page) return;
            if (page->m_pSection || IsOn(*page, *run->paper)) continue;
            page->m_Size = run->paper->size;
            page->m_Setup = run->paper->setup;
            // The body frames, the header and the footer depend on the paper, so they follow it,
            // and the text is laid out in them last.
            rebuildPageBodyFrames(*page);
            placeHeaderAndFooter(*page);
            document.observer().onPagesRenumbered(document.m_Pages, number);
            relayoutPageBody(document, *page);
            invalidateView(document);
        }
    }
}

// Returns a page for frames. It may have had nothing but these, and be gone; null if more than this is
// missing.
CPage* providePage(CWpDocument& document, int32_t number, bool isWithoutText) {
    const CPageList& pages = document.m_Pages;
    // Otherwise a page that is just not laid out yet would count as missing.
    layoutPendingUpTo(document, number);
    CPage* page = pages.getPage(number);
    // If a frame was on page 3 without text and there is text on page 3 now, the new page comes
    // after page 2 and the text gets to page 4.
    const bool isTaken = isWithoutText && page && page->getFirstLine();
    CPage* before = pages.getPage(number - 1);
    return before && (!page || isTaken) ? &insertPage(document, *before) : page;
}

void restoreFrames(CWpDocument& document, const std::vector<PageSnapshot::LooseFrame>& frames) {
    for (const auto& [id, number, isWithoutText] : frames) {
        CFrame* frame = findLastingFrame(document, id);
        if (!frame || !IsLoose(document, *frame)) continue;
        CPage& left = *frame->m_pPage;
        if (left.m_nPageNumber == number && !(isWithoutText && left.getFirstLine())) continue;
        CPage* page = providePage(document, number, isWithoutText);
        if (!page || page == &left) continue;
        frame->setPage(document, page, kAllParts);
        relayoutPageBody(document, left);
        reflowAroundFrame(document, *frame);
        invalidateView(document);
    }
}

size_t HashNoteData(const CPage& page) {
    // The sizes keep the lists apart: a single tag gives 1 and 0 here, while the same text as a
    // single voice record gives 0 and 1.
    std::vector<uint64_t> values{page.m_nFavorite, page.m_Tags.size(), page.m_VoiceRecords.size()};
    const auto add = [&](const RefString& text) {
        values.push_back(std::hash<std::u16string_view>()(text.view()));
    };
    add(page.m_Name);
    add(page.m_DrawHistory);
    std::ranges::for_each(page.m_Tags, add);
    std::ranges::for_each(page.m_VoiceRecords, add);
    // A layer counts as its id plus 1, which leaves 0 for a missing one.
    for (const CFrame* layer : {page.m_pBackground.get(), page.m_pOverlay.get()})
        values.push_back(layer ? static_cast<uint64_t>(layer->getId()) + 1 : 0);
    size_t hash = 0;
    for (const uint64_t value : values) hash = MixHash({hash, value});
    return hash;
}

std::vector<PageSnapshot::NotePage> FindNotePages(const CWpDocument& document) {
    std::vector<PageSnapshot::NotePage> pages;
    for (const auto& page : document.m_Pages) {
        if (hasNoteData(*page)) pages.push_back({page->m_nPageNumber, HashNoteData(*page)});
    }
    return pages;
}

// The numbers of the pages with the same data, such as all favourites.
std::vector<int32_t> NumbersOf(size_t data, const std::vector<PageSnapshot::NotePage>& pages) {
    std::vector<int32_t> numbers;
    for (const PageSnapshot::NotePage& page : pages) {
        if (page.data == data) numbers.push_back(page.number);
    }
    return numbers;
}

void SwapNoteData(const CWpDocument& document, CPage& a, CPage& b) {
    std::swap(a.m_pBackground, b.m_pBackground);
    std::swap(a.m_pOverlay, b.m_pOverlay);
    std::swap(a.m_nBackgroundIndex, b.m_nBackgroundIndex);
    std::swap(a.m_nFavorite, b.m_nFavorite);
    std::swap(a.m_Name, b.m_Name);
    std::swap(a.m_DrawHistory, b.m_DrawHistory);
    std::swap(a.m_Tags, b.m_Tags);
    std::swap(a.m_VoiceRecords, b.m_VoiceRecords);
    // The layers have changed hands, so each must be told the page that owns it now.
    for (CPage* page : {&a, &b}) {
        for (CFrame* layer : {page->m_pBackground.get(), page->m_pOverlay.get()})
            if (layer) layer->setPage(document, page, kAllParts);
        page->m_bChanged = true;
        page->setDirty();
    }
}

// The app may have changed the data meanwhile, which is no step of the history. Then it stays where it is.
void restoreNoteData(CWpDocument& document, const std::vector<PageSnapshot::NotePage>& before) {
    if (document.m_bContinuousView) return;
    const std::vector<PageSnapshot::NotePage> now = FindNotePages(document);
    struct Move {
        // A pointer, since providePage may insert pages, which shifts the numbers of those behind.
        CPage* from;
        int32_t to;
    };
    std::vector<Move> later, earlier;
    for (const auto& [number, data] : now) {
        const std::vector<int32_t> old = NumbersOf(data, before), current = NumbersOf(data, now);
        if (old.size() != current.size()) continue;
        // Pages with equal data are matched in order: if they were 2 and 5 and are 3 and 6 now,
        // the data of page 3 goes to 2 and that of 6 to 5. With unequal counts there is no such
        // match.
        const int32_t to = old[std::ranges::find(current, number) - current.begin()];
        if (to != number) (to > number ? later : earlier).push_back({document.m_Pages.getPage(number), to});
    }
    // If the data of pages 2 and 3 belongs on 3 and 4, page 3 must be emptied before 2 can move
    // there. Moves to lower numbers run upwards for the same reason.
    std::ranges::reverse(later);  // so that each finds its page free
    for (const std::vector<Move>* moves : {&later, &earlier}) {
        for (const auto& [from, to] : *moves) {
            CPage* page = providePage(document, to, false);
            if (!page || hasNoteData(*page)) continue;
            SwapNoteData(document, *from, *page);
            invalidateView(document);
        }
    }
}

// Adds the group's members, too.
void AddBoxes(const CFrame& frame, std::vector<PageSnapshot::Box>& boxes) {
    const CFrameList* members = frame.getChildren();
    if (members)
        for (const CFrame& member : *members) AddBoxes(member, boxes);
    const bool isUnedited = frame.m_nEditFlags == 0 && frame.getLineList();
    // A group follows its members in the list, so restoreBoxes sets its rectangle after theirs.
    if (members || isUnedited) boxes.push_back({getLastingId(frame), frame.m_rcFrame});
}

void restoreBoxes(CWpDocument& document, const std::vector<PageSnapshot::Box>& boxes) {
    for (const auto& [id, rect] : boxes) {
        CFrame* frame = findLastingFrame(document, id);
        const bool isText = frame && frame->getLineList();
        // A text box that is no group is recorded only while its flags are 0, so flags set since
        // then call for a reflow even if the rectangle is the same.
        if (!frame || (frame->m_rcFrame == rect && !(isText && frame->m_nEditFlags != 0))) continue;
        frame->setRect(rect);
        if (!isText) continue;
        frame->m_nEditFlags = 0;
        reflowFrameText(document, *frame);
    }
}

}  // namespace

PageSnapshot takePageSnapshot(const CWpDocument& document) {
    PageSnapshot snapshot;
    for (const CFrame& frame : document.m_Frames) {
        if (document.m_bSlides) AddBoxes(frame, snapshot.boxes);
        if (!IsLoose(document, frame)) continue;
        snapshot.frames.push_back({getLastingId(frame), frame.m_pPage->m_nPageNumber,
                                   !document.m_bContinuousView && !frame.m_pPage->getFirstLine()});
    }
    // With two pages left and frames for pages 3 and 4, page 3 must come first, as providePage
    // needs the page before the one it adds.
    std::ranges::stable_sort(snapshot.frames, {}, &PageSnapshot::LooseFrame::page);

    std::vector<PageSnapshot::PaperRun>& papers = snapshot.papers;
    for (const auto& page : document.m_Pages) {
        if (document.m_bSlides) break;  // which have one size
        const PageSnapshot::Paper* last = papers.empty() ? nullptr : papers.back().paper.get();
        // If pages 1 to 3 have one paper, page 4 has a section and page 5 has the first paper
        // again, runs begin at 1, 4 and 5. The run of a page with a section has a null paper.
        if (!papers.empty() && (page->m_pSection ? !last : last && IsOn(*page, *last))) continue;
        papers.push_back({page->m_nPageNumber, nullptr});
        if (!page->m_pSection)
            papers.back().paper = std::make_shared<PageSnapshot::Paper>(page->m_Size, page->m_Setup);
    }
    snapshot.notePages = FindNotePages(document);
    return snapshot;
}

void restorePages(CWpDocument& document, const PageSnapshot& snapshot) {
    if (refitObjects(document)) {
        const NoYield noYield;
        finishLoading(document);
    }
    // The paper decides how much text fits on a page, so it comes before the steps that go by page
    // numbers.
    restorePapers(document, snapshot.papers);
    restoreBoxes(document, snapshot.boxes);
    restoreFrames(document, snapshot.frames);
    restoreNoteData(document, snapshot.notePages);
    restorePapers(document, snapshot.papers);  // of the pages that have come back with their frames
}

}  // namespace kx

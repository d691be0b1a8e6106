#include "engine/xwp/undo/page_snapshot.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_frames.h"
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
        for (int32_t number = run->first; run->paper && (next == papers.end() || number < next->first);
             ++number) {
            CPage* page = document.m_Pages.getPage(number);
            if (!page) return;
            if (page->m_pSection || IsOn(*page, *run->paper)) continue;
            page->m_Size = run->paper->size;
            page->m_Setup = run->paper->setup;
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
    layoutPendingUpTo(document, number);
    CPage* page = pages.getPage(number);
    const bool isTaken = isWithoutText && page && page->getFirstLine();
    CPage* before = pages.getPage(number - 1);
    return before && (!page || isTaken) ? &insertPage(document, *before) : page;
}

void restoreFrames(CWpDocument& document, const std::vector<PageSnapshot::LooseFrame>& frames) {
    for (const auto& [id, number, isWithoutText] : frames) {
        CFrame* frame = document.m_Frames.findById(id);
        if (!frame || !IsLoose(document, *frame)) continue;
        CPage& left = *frame->m_pPage;
        if (left.m_nPageNumber == number && !(isWithoutText && left.getFirstLine())) continue;
        CPage* page = providePage(document, number, isWithoutText);
        if (!page || page == &left) continue;
        frame->setPage(page, kAllParts);
        relayoutPageBody(document, left);
        reflowAroundFrame(document, *frame);
        invalidateView(document);
    }
}

std::vector<CPage*> PagesWithNoteData(const CWpDocument& document) {
    std::vector<CPage*> pages;
    for (const auto& page : document.m_Pages) {
        if (hasNoteData(*page)) pages.push_back(page.get());
    }
    return pages;
}

void SwapNoteData(CPage& a, CPage& b) {
    std::swap(a.m_pBackground, b.m_pBackground);
    std::swap(a.m_pOverlay, b.m_pOverlay);
    std::swap(a.m_nBackgroundIndex, b.m_nBackgroundIndex);
    std::swap(a.m_nFavorite, b.m_nFavorite);
    std::swap(a.m_Name, b.m_Name);
    std::swap(a.m_DrawHistory, b.m_DrawHistory);
    std::swap(a.m_Tags, b.m_Tags);
    std::swap(a.m_VoiceRecords, b.m_VoiceRecords);
    for (CPage* page : {&a, &b}) {
        for (CFrame* layer : {page->m_pBackground.get(), page->m_pOverlay.get()})
            if (layer) layer->setPage(page, kAllParts);
        page->m_bChanged = true;
        page->setDirty();
    }
}

// Only the layout has moved the data, which stayed in its order. The app may have given some to other pages
// meanwhile, which is no step of the history: then it is unknown which page had what, and all stays.
void restoreNoteData(CWpDocument& document, const std::vector<int32_t>& numbers) {
    const std::vector<CPage*> pages = PagesWithNoteData(document);
    if (document.m_bContinuousView || pages.size() != numbers.size()) return;
    const auto move = [&](size_t i) {
        CPage* page = providePage(document, numbers[i], false);
        if (!page || page == pages[i]) return;
        SwapNoteData(*pages[i], *page);
        invalidateView(document);
    };
    for (size_t i = pages.size(); i-- > 0;) {
        if (pages[i]->m_nPageNumber < numbers[i]) move(i);
    }
    for (size_t i = 0; i < pages.size(); ++i) {
        if (pages[i]->m_nPageNumber > numbers[i]) move(i);
    }
}

// Adds the group's members, too.
void AddBoxes(const CFrame& frame, std::vector<PageSnapshot::Box>& boxes) {
    const CFrameList* members = frame.getChildren();
    if (members)
        for (const CFrame& member : *members) AddBoxes(member, boxes);
    const bool isUnedited = frame.m_nEditFlags == 0 && frame.getLineList();
    if (members || isUnedited) boxes.push_back({frame.getId(), frame.m_rcFrame});
}

void restoreBoxes(CWpDocument& document, const std::vector<PageSnapshot::Box>& boxes) {
    for (const auto& [id, rect] : boxes) {
        CFrame* frame = document.m_Frames.findById(id);
        const bool isText = frame && frame->getLineList();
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
        snapshot.frames.push_back({frame.getId(), frame.m_pPage->m_nPageNumber,
                                   !document.m_bContinuousView && !frame.m_pPage->getFirstLine()});
    }
    std::ranges::stable_sort(snapshot.frames, {}, &PageSnapshot::LooseFrame::page);

    std::vector<PageSnapshot::PaperRun>& papers = snapshot.papers;
    for (const auto& page : document.m_Pages) {
        if (document.m_bSlides) break;  // which have one size
        const PageSnapshot::Paper* last = papers.empty() ? nullptr : papers.back().paper.get();
        if (!papers.empty() && (page->m_pSection ? !last : last && IsOn(*page, *last))) continue;
        papers.push_back({page->m_nPageNumber, nullptr});
        if (!page->m_pSection)
            papers.back().paper = std::make_shared<PageSnapshot::Paper>(page->m_Size, page->m_Setup);
    }
    for (const CPage* page : PagesWithNoteData(document)) snapshot.notePages.push_back(page->m_nPageNumber);
    return snapshot;
}

void restorePages(CWpDocument& document, const PageSnapshot& snapshot) {
    restorePapers(document, snapshot.papers);
    restoreBoxes(document, snapshot.boxes);
    restoreFrames(document, snapshot.frames);
    restoreNoteData(document, snapshot.notePages);
    restorePapers(document, snapshot.papers);  // of the pages that have come back with their frames
}

}  // namespace kx

/*
 * Inserts pages, gives them copies of another page's header and footer, and deletes pages with all
 * that stands on them. insertPage goes through copyHeaderFooter to setHeaderFooter, where the old
 * frame is exchanged for the new one. Objects anchored in a frame's text are not owned by the
 * page, so they are removed before the frame or page with that text. Work on headers is bracketed
 * by a HeaderPlaces object, made before the first change and restored after the last.
 */
#include "engine/xwp/layout/pages.h"

#include <algorithm>
#include <vector>

#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/frame/page_videos.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

static CFrame* GetPart(const CPage& page, HeaderFooterPart part) {
    return part == kHeaderPart ? page.getHeaderFrame() : page.getFooterFrame();
}

CPage& insertPage(CWpDocument& document, CPage& after, bool withHeaderFooter) {
    // The settings are filled in before the list takes ownership. The columns and the header
    // follow later, because setHeaderFooter relies on the page number, which the page gets from
    // its place in the list.
    auto made = std::make_unique<CPage>();
    made->m_Size = after.m_Size;
    made->m_Setup = after.m_Setup;
    if (after.m_bDividedBySections) made->m_Setup.mergeRows();
    made->m_pSection = after.m_pSection;
    made->m_HeaderSettings = after.m_HeaderSettings;
    made->m_FooterSettings = after.m_FooterSettings;
    made->m_nMasterPage = after.m_nMasterPage;
    made->m_bUsesMaster = after.m_bUsesMaster;
    made->m_bShowsMasterFrames = after.m_bShowsMasterFrames;
    made->m_bTemplateUse = after.m_bTemplateUse;

    CPage& page = *after.m_pOwnerList->insertPageAt(after.m_nPageNumber + 1, std::move(made));
    makeColumnFrames(page);
    if (withHeaderFooter) copyHeaderFooter(document, page, after);
    return page;
}

void copyHeaderFooter(CWpDocument& document, CPage& target, const CPage& source, uint8_t parts) {
    if (parts & kHeaderPart) target.m_HeaderSettings = source.m_HeaderSettings;
    if (parts & kFooterPart) target.m_FooterSettings = source.m_FooterSettings;
    for (HeaderFooterPart part : {kHeaderPart, kFooterPart}) {
        const CFrame* frame = parts & part ? GetPart(source, part) : nullptr;
        if (!frame) continue;
        std::unique_ptr<CFrame> copy = copyFrame(document, *frame, CopiedMarks::shared);
        if (copy->m_nLinkId == 0)  // the page's own
            for (CFrame* held : copy->getHeldFrames(document)) held->m_nOrderId = held->getId();
        setHeaderFooter(document, target, part, std::move(copy));
    }
}

void setHeaderFooter(CWpDocument& document, CPage& page, HeaderFooterPart part,
                     std::unique_ptr<CFrame> frame) {
    HeaderPlaces places(document, page.m_nPageNumber, page.m_nPageNumber);
    if (CFrame* old = GetPart(page, part)) {
        if (frame) frame->setId(old->getId());  // undo records refer to it
        removeAnchoredFrames(document, *old);
        page.m_pPageFrames->remove(*old);
    }
    if (!frame) return places.restore();
    frame->m_nPageNum = page.m_nPageNumber;
    // The distance is zero: the call matters for the page that it is given.
    moveFrameBy(document, &page, *frame, 0, 0);
    for (CLine* line = frame->getFirstLine(); line; line = line->getNextInList()) line->m_bNeedsLayout = true;
    // A footer goes right behind the header and a header to the front, so the header comes before
    // the footer whichever of them was set first.
    CFrame* const header = part == kFooterPart ? page.getHeaderFrame() : nullptr;
    header ? page.m_pPageFrames->insertAfter(header, std::move(frame))
           : page.m_pPageFrames->prepend(std::move(frame));
    places.restore();
}

// Destroys the content of a page that is not owned by the page and would remain in the document.
static void ClearPage(CWpDocument& document, CPage& page) {
    for (const CFrameList* frames : {page.m_pColumns.get(), page.m_pPageFrames.get()}) {
        for (CFrame& frame : *frames) removeAnchoredFrames(document, frame);
    }
    CFrameList& frames = page.getDocFrameList(document);
    // Removing one frame can take others of this list with it, through their anchors. So the ids
    // are gathered first, and each is looked up again before use.
    std::vector<int32_t> floating;
    for (const CFrame& frame : frames) {
        if (frame.m_pPage == &page && !frame.m_pAnchorLine && !frame.isInline())
            floating.push_back(frame.getId());
    }
    for (int32_t id : floating) {
        CFrame* frame = frames.findById(id);
        if (!frame) continue;
        removeAnchoredFrames(document, *frame);
        frames.remove(*frame);
    }
}

bool deletePages(CWpDocument& document, int32_t first, int32_t last) {
    CPageList& pages = document.getActivePages();
    // With 3 pages, 5 and 2 become 2 to 5 and then 2 to 3, while 7 and 9 become 7 to 3, which is
    // nothing to delete.
    if (first > last) std::swap(first, last);
    first = std::max(first, 1);
    last = std::min(last, pages.getCount());
    if (first > last) return false;

    keepVideoPaths(document, first, last);
    HeaderPlaces headerPlaces(document, first, last);
    for (int32_t number = first; number <= last; ++number) ClearPage(document, *pages.getPage(number));
    // Tracked places in the body text of these pages would point to destroyed lines. They are
    // cleared before the removal, but set to the document's first line only after it, since the
    // first line until then may be on a deleted page.
    std::vector<CLocation*> homeless;
    for (CLocation* place : TrackedPlace::all()) {
        const CFrame* frame = place->line ? place->line->getFrame() : nullptr;
        const CPage* page = frame && frame->m_nType == FrameType::body ? frame->m_pPage : nullptr;
        if (!page || page->m_pOwnerList != &pages || page->m_nPageNumber < first ||
            page->m_nPageNumber > last)
            continue;
        place->clear();
        homeless.push_back(place);
    }
    pages.removePages(first, last - first + 1);
    for (CLocation* place : homeless) place->set(getFirstLine(document), 0);
    headerPlaces.restore();
    return true;
}

bool hasNoteData(const CPage& page) {
    return page.m_pBackground || page.m_pOverlay || page.m_nFavorite != 0 || !page.m_Tags.empty() ||
           !page.m_VoiceRecords.empty() || !page.m_Name.view().empty() || !page.m_DrawHistory.view().empty();
}

bool isBlankPage(const CPage& page) { return !hasNoteData(page) && page.isEmpty(); }

// Edges are inclusive: a header down to 99 moves a top of 50 to 100, and a footer from 900 moves
// the bottom to 899. A rectangle wholly inside the header comes back with its top below its
// bottom, so callers must expect an empty result.
VxRect clipToBodyArea(const CPage& page, VxRect rect) {
    for (const CFrame& frame : *page.m_pPageFrames) {
        const VxRect taken = frame.getWrapRect();
        if (!taken.intersects(rect)) continue;
        if (frame.m_nType == FrameType::header) rect.top = WrapAdd(taken.bottom, 1);
        if (frame.m_nType == FrameType::footer || frame.m_nType == FrameType::noteArea)
            rect.bottom = WrapSub(taken.top, 1);
    }
    return rect;
}

}  // namespace kx

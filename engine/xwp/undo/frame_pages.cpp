/*
 * Notes the page of each frame without an anchor, and later moves those that have got elsewhere
 * back to the page of that number. For an unedited text box of a slide, the rectangle is kept as
 * well and restored with a new layout of its text. The restoring relies on the order by page in
 * which the places are returned.
 */
#include "engine/xwp/undo/frame_pages.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

static bool IsLoose(const CWpDocument& document, const CFrame& frame) {
    return frame.m_pPage && frame.m_pPage->m_pOwnerList == &document.m_Pages && !frame.m_pAnchorLine &&
           !frame.isInline();
}

std::vector<FramePage> getPagesOfLooseFrames(const CWpDocument& document) {
    std::vector<FramePage> places;
    for (const CFrame& frame : document.m_Frames) {
        if (!IsLoose(document, frame)) continue;
        const bool isUnedited = document.m_bSlides && frame.m_nEditFlags == 0 && frame.getLineList();
        places.push_back({frame.getId(), frame.m_pPage->m_nPageNumber,
                          isUnedited ? std::optional(frame.m_rcFrame) : std::nullopt});
    }
    // With two pages left and frames for pages 3 and 4, the first adds page 3, and then 4 is the
    // next number for the second. In the other order, page 4 could not be added and its frame
    // would stay.
    std::ranges::stable_sort(places, {}, &FramePage::page);
    return places;
}

void restorePagesOfLooseFrames(CWpDocument& document, const std::vector<FramePage>& places) {
    const CPageList& pages = document.m_Pages;
    for (const auto& [id, number, unedited] : places) {
        CFrame* frame = document.m_Frames.findById(id);
        if (!frame || !IsLoose(document, *frame)) continue;
        if (unedited && (frame->m_nEditFlags != 0 || frame->m_rcFrame != *unedited)) {
            frame->m_nEditFlags = 0;
            frame->setRect(*unedited);
            reflowFrameText(document, *frame);
        }
        if (frame->m_pPage->m_nPageNumber == number) continue;
        layoutPendingUpTo(document, number);
        // The page may have had nothing but such frames.
        if (number == pages.getCount() + 1) insertPage(document, *pages.getPage(pages.getCount()));
        CPage* page = pages.getPage(number);
        if (!page) continue;
        CPage& left = *frame->m_pPage;
        frame->setPage(page, kAllParts);
        // Text that flowed around the frame on its old page gets the room back.
        relayoutPageBody(document, left);
        reflowAroundFrame(document, *frame);
        invalidateView(document);
    }
}

}  // namespace kx

/*
 * Brings unanchored objects back onto their page after it changes size. The constructor runs on
 * the old layout: it groups the near objects of a page into pictures and notes where each stood.
 * Afterwards adapt() finds the pages again by number, shifts the pictures to their middle or
 * far-edge places, and pushes them back along both axes or, if that fails, scales them all. Frames
 * are kept by id, so one that is gone by then is skipped.
 */
#include "engine/xwp/page/loose_objects.h"

#include <algorithm>

#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/growing_box.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/touching_objects.h"
#include "engine/xwp/page/page_objects.h"
#include "engine/xwp/undo/frame_records.h"

namespace kx {

static PlaceAreas AreasOf(const CPage& page) {
    // The body serves both as margins and as column, so these two areas give the same distances
    // here.
    return {GetPageRect(page), page.getBodyRect(), page.getBodyRect()};
}

LooseObjects::LooseObjects(CWpDocument& document) : m_document(document) {
    if (document.m_bSlides) return;
    for (const auto& page : document.getActivePages()) {
        std::vector<CFrame*> loose;
        for (CFrame& frame : page->getDocFrameList(document))
            if (frame.m_pPage == page.get() && !frame.m_pAnchorLine && !frame.isInline())
                loose.push_back(&frame);
        if (loose.empty()) continue;
        const PlaceAreas areas = AreasOf(*page);
        Page& kept = m_pages.emplace_back(page->m_nPageNumber, areas.page, std::vector<Picture>());
        for (const std::vector<CFrame*>& objects : splitByNearness(loose, kWithinSketch)) {
            VxRect seen;
            // Only the part on the page counts: a picture wholly off it is left out, and what was
            // already cut off is not taken for overflow later.
            if (!seen.intersect(getBoxAround(objects), areas.page)) continue;
            Picture& picture = kept.pictures.emplace_back();
            for (CFrame* frame : objects) {
                picture.frames.push_back({frame->getId(), frame->m_rcFrame.topLeft()});
                // The layout keeps it on the smaller page, and undo has to bring it back from there.
                if (movesBackOntoPage(*frame)) recordForPageSetup(document, *frame);
            }
            picture.seen = seen;
            // The first object only decides which areas are tried; the distances are those of the
            // whole picture.
            picture.across = ObjectPlace::find(*objects.front(), seen, areas, true);
            picture.down = ObjectPlace::find(*objects.front(), seen, areas, false);
        }
    }
}

namespace {

// Moves them back before the end of the page along one axis, and those that are then in the way of what stood
// behind them. False if there is no room for that.
bool PushBack(std::vector<VxRect>& places, const std::vector<VxRect>& before, Axis axis, int32_t pageEnd) {
    std::vector<size_t> fromEnd;
    for (size_t i = 0; i < places.size(); ++i) fromEnd.push_back(i);
    // Those that ended farthest along the axis come first, so each one finds the pictures behind
    // it already in their final place on this axis.
    std::ranges::stable_sort(fromEnd, std::greater(), [&](size_t i) { return before[i].*axis.end; });
    const Axis other = axis.isVertical() ? kAcross : kDown;
    for (auto at = fromEnd.begin(); at != fromEnd.end(); ++at) {
        VxRect& place = places[*at];
        int32_t end = std::min(place.*axis.end, pageEnd);
        for (auto behind = fromEnd.begin(); behind != at; ++behind) {
            const VxRect& moved = places[*behind];
            const bool isBeside =
                moved.*other.start >= place.*other.end || moved.*other.end <= place.*other.start;
            // Only what stood wholly behind it before the change is a limit, so pictures that
            // overlapped then may still do so. With the page end at 8000, a picture at 7000 to
            // 9000 goes to 6000 to 8000, and one in the same rows at 4000 to 6500 must then end
            // kWithinSketch before 6000.
            if (!isBeside && before[*behind].*axis.start >= before[*at].*axis.end)
                end = std::min(end, std::max(moved.*axis.start - kWithinSketch, 0));
        }
        const int32_t back = place.*axis.end - end;
        // Places count from 0, so a larger way back would push the start off the page. Those
        // handled before have moved by then, and the caller must set all places anew.
        if (place.*axis.start < back) return false;
        place.*axis.start -= back;
        place.*axis.end -= back;
    }
    return true;
}

VxRect Scaled(const VxRect& rect, double scale) {
    return {VxPoint::fromDoubles(rect.left * scale, rect.top * scale),
            VxPoint::fromDoubles(rect.right * scale, rect.bottom * scale)};
}

}  // namespace

void LooseObjects::adapt(const CPage& page, std::vector<Picture>& pictures) {
    const PlaceAreas areas = AreasOf(page);
    std::vector<VxRect> before, places;
    VxPoint farthest;
    for (const Picture& picture : pictures) {
        before.push_back(picture.seen);
        VxRect& place = places.emplace_back(picture.seen);
        // Taken before the shift below, because scaling starts from the old places.
        farthest = {std::max(farthest.x, place.right), std::max(farthest.y, place.bottom)};
        for (const auto& kept : {picture.across, picture.down})
            if (kept) place.offsetByPoint(kept->wayTo(picture.seen, areas));
    }
    double scale = 1;
    // The push down needs the result of the push across, which decides what is still beside what.
    if (!PushBack(places, before, kAcross, areas.page.right) ||
        !PushBack(places, before, kDown, areas.page.bottom)) {
        // One factor for both axes keeps the proportions. If the farthest picture ends at 8000 and
        // the page at 6000, with height enough, it is 0.75, and 4000 to 8000 becomes 3000 to 6000.
        scale = std::min({1.0, 1.0 * areas.page.right / farthest.x, 1.0 * areas.page.bottom / farthest.y});
        for (size_t i = 0; i < places.size(); ++i) places[i] = Scaled(pictures[i].seen, scale);
    }
    for (size_t i = 0; i < places.size(); ++i) {
        if (places[i] == pictures[i].seen) continue;
        const VxPoint way = places[i].topLeft() -= pictures[i].seen.topLeft();
        for (const auto& [id, corner] : pictures[i].frames) {
            CFrame* frame = m_document.findFrameById(id);
            if (!frame) continue;
            recordForPageSetup(m_document, *frame);
            // The way and the scale apply to the old corner, which the layout may have changed
            // since. The record has to come before this first move.
            moveFrameTo(m_document, frame->m_pPage, *frame, corner);
            // Frames with words keep their size and only have their corner scaled. They may
            // therefore still reach over the edge, and are moved back onto the page below.
            const bool hasWords = frame->getTable() || (frame->getFirstLine() && !frame->isPlainTextEmpty());
            if (scale < 1 && !hasWords)
                reshapeFrame(*frame, Scaled(frame->m_rcFrame, scale));
            else if (scale < 1)
                moveFrameTo(m_document, frame->m_pPage, *frame, Scaled(frame->m_rcFrame, scale).topLeft());
            else
                moveFrameBy(m_document, frame->m_pPage, *frame, way.x, way.y);
            const VxPoint back = WayOntoPage(frame->m_rcFrame, areas.page);
            if (hasWords) moveFrameBy(m_document, frame->m_pPage, *frame, back.x, back.y);
            // Set only now, as the moves above reach the final corner in several steps.
            frame->m_nPosX = frame->m_rcFrame.left;
            frame->m_nPosY = frame->m_rcFrame.top;
            layOutFrame(m_document, *frame);
        }
    }
}

void LooseObjects::adapt() {
    for (Page& kept : m_pages) {
        const CPage* page = m_document.getActivePages().getPage(kept.number);
        // There may be fewer pages than before. Only the page area is compared, so new margins
        // alone move nothing.
        if (page && GetPageRect(*page) != kept.area) adapt(*page, kept.pictures);
    }
}

}  // namespace kx

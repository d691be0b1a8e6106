/*
 * Finds the rectangle on a page where a new object, a picture or a copy goes. It starts from the
 * centre of the visible part, on slides below the title, and then moves step by step away from
 * objects already there. The searches make at most as many moves as the frame list has entries, so
 * they end on a crowded page too, where the result may still cover something. Nothing is inserted
 * or changed here.
 */
#include "engine/xwp/object/new_object_place.h"

#include <algorithm>
#include <cstdlib>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/model/slide_info.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

VxRect SeenPart(const CWpDocument& document, const CPage& page) {
    VxRect seen = GetPageRect(page);
    if (const CCmdEngine* view = document.m_CmdEngine.get()) {
        // Without a view, or when the page is scrolled out of sight, the whole page counts as
        // seen.
        if (!seen.intersect(GetPageRect(page), view->screenToPageRect(&page, view->getViewRect())))
            seen = GetPageRect(page);
    }
    return seen;
}

// What a title at the top of a slide leaves to its content, else the whole page.
VxRect RoomOn(CWpDocument& document, const CPage& page) {
    // A title counts if it ends in the upper half of the slide. The margin above it is kept at the
    // bottom as well: on a slide 10000 high, a title from 500 to 2000 leaves 2000 to 9500.
    for (const CFrame& frame : page.getDocFrameList(document)) {
        const VxRect& title = frame.m_rcFrame;
        if (document.m_bSlides && frame.m_pPage == &page &&
            frame.m_nPlaceholderType == static_cast<int32_t>(PlaceholderType::title) && title.top >= 0 &&
            title.bottom < page.m_Size.height / 2)
            return {0, title.bottom, page.m_Size.width, page.m_Size.height - title.top};
    }
    return GetPageRect(page);
}

VxRect CentredIn(const VxRect& area, VxPoint size) {
    return rotatedResizeRect(area, 0, FrameHandle::none, size);
}

bool IsNear(VxPoint one, VxPoint other) {
    // Both distances must be smaller than the paste offset, so an object moved by exactly one
    // offset is no longer near.
    const VxPoint offset = GetWpDefaults().pasteOffset;
    return std::abs(one.x - other.x) < offset.x && std::abs(one.y - other.y) < offset.y;
}

// Whether an object of the page is there. Empty placeholders are in nobody's way.
template <typename Test>
bool HasObject(CWpDocument& document, const CPage& page, Test isThere) {
    return std::ranges::any_of(page.getDocFrameList(document), [&](const CFrame& frame) {
        const bool isEmpty = frame.m_nPlaceholderType >= 0 && frame.isPlainTextEmpty();
        // The list also has frames of other pages, hence the test of the page.
        return frame.m_pPage == &page && frame.m_bVisible && !isEmpty && isThere(frame.m_rcFrame);
    });
}

VxRect KeepIn(const VxRect& area, VxRect rect) {
    // Right and bottom come first, so that left and top win if the rectangle is too large: in an
    // area from 0 to 1000, 200 to 1400 becomes -200 to 1000 and then 0 to 1200. The size stays.
    rect.offset(std::min(area.right - rect.right, 0), std::min(area.bottom - rect.bottom, 0));
    return rect.offsetBy(std::max(area.left - rect.left, 0), std::max(area.top - rect.top, 0));
}

}  // namespace

VxRect keepOnPage(VxRect rect, const CPage& page) { return KeepIn(GetPageRect(page), rect); }

VxRect centreInView(const CWpDocument& document, const CPage& page, VxPoint size) {
    return keepOnPage(CentredIn(SeenPart(document, page), size), page);
}

VxRect placeCopy(CWpDocument& document, const CPage& page, const VxRect& wanted) {
    VxPoint step = GetWpDefaults().pasteOffset;
    const VxRect area = GetPageRect(page);
    VxRect place = wanted;
    // Only a frame with exactly the same rectangle is in the way. If there is none, the wanted
    // place is returned as it is, even off the page.
    for (int32_t tries = page.getDocFrameList(document).getCount();
         tries > 0 && HasObject(document, page, [&](const VxRect& other) { return other == place; });
         --tries) {
        // At an edge the step turns round in that direction alone and stays so for later moves, so
        // the copies go on diagonally.
        if (place.right + step.x > area.right || place.left + step.x < 0) step.x = -step.x;
        if (place.bottom + step.y > area.bottom || place.top + step.y < 0) step.y = -step.y;
        place.offsetByPoint(step);
    }
    return place;
}

VxRect placeNewObject(CWpDocument& document, const CPage& page, VxPoint size) {
    const VxRect room = RoomOn(document, page), seen = SeenPart(document, page);
    VxRect seenRoom;
    // If the view shows nothing of the room, being visible matters more than keeping clear of the
    // title.
    if (!seenRoom.intersect(seen, room)) seenRoom = seen;
    const VxPoint gap = GetWpDefaults().pasteOffset;
    VxRect place = keepOnPage(KeepIn(room, CentredIn(seenRoom, size)), page);
    // Captures the place by reference, so each round of the loop tests the moved one.
    const auto isThere = [&](const VxRect& other) {
        return IsNear(place.topLeft(), other.topLeft()) || IsNear(place.center(), other.center());
    };
    for (int32_t tries = page.getDocFrameList(document).getCount();
         tries > 0 && HasObject(document, page, isThere); --tries)
        place = keepOnPage(KeepIn(seen, place.offsetBy(gap.x, size.y + gap.y)), page);
    return place;
}

VxRect placeNewPicture(CWpDocument& document, const CPage& page, VxPoint size) {
    // The limit of 1 lets a picture shrink to fit but not grow.
    return placeNewObject(document, page, SizeOf(fitIntoBox(RoomOn(document, page), size, 1)));
}

VxRect fitIntoBox(const VxRect& box, VxPoint size, double largestScale) {
    const VxPoint room = SizeOf(box);
    // The tighter direction decides: 4000 by 4000 in a box of 6000 by 3000 is scaled by 0.75 to
    // 3000 by 3000. A size of 0 is divided as 1.
    const double scale =
        std::min({1.0 * room.x / std::max(size.x, 1), 1.0 * room.y / std::max(size.y, 1), largestScale});
    return CentredIn(box, VxPoint::fromDoubles(size.x * scale, size.y * scale));
}

}  // namespace kx

#include "engine/xwp/object/new_object_place.h"

#include <algorithm>
#include <cstdlib>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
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
        if (!seen.intersect(GetPageRect(page), view->screenToPageRect(&page, view->getViewRect())))
            seen = GetPageRect(page);
    }
    return seen;
}

// What a title at the top of a slide leaves to its content, else the whole page.
VxRect RoomOn(CWpDocument& document, const CPage& page) {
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
    const VxPoint offset = GetWpDefaults().pasteOffset;
    return std::abs(one.x - other.x) < offset.x && std::abs(one.y - other.y) < offset.y;
}

bool IsInMiddle(const VxRect& one, const VxRect& other) {
    return IsNear(one.topLeft(), other.topLeft()) || IsNear(one.center(), other.center());
}

// Whether the page has an object, but for empty placeholders, of which this is true.
template <typename Test>
bool HasObject(CWpDocument& document, const CPage& page, Test test) {
    return std::ranges::any_of(page.getDocFrameList(document), [&](const CFrame& frame) {
        const bool isEmpty = frame.m_nPlaceholderType >= 0 && frame.isPlainTextEmpty();
        return frame.m_pPage == &page && frame.m_bVisible && !isEmpty && test(frame);
    });
}

// Moves the place on until no object has the same.
VxRect ShiftFromOthers(CWpDocument& document, const CPage& page, VxRect place,
                       bool (*isSame)(const VxRect&, const VxRect&)) {
    VxPoint step = GetWpDefaults().pasteOffset;
    const VxRect area = GetPageRect(page);
    const auto isThere = [&](const CFrame& other) { return isSame(other.m_rcFrame, place); };
    for (int32_t tries = page.getDocFrameList(document).getCount();
         tries > 0 && HasObject(document, page, isThere); --tries) {
        if (place.right + step.x > area.right || place.left + step.x < 0) step.x = -step.x;
        if (place.bottom + step.y > area.bottom || place.top + step.y < 0) step.y = -step.y;
        place.offsetByPoint(step);
    }
    return place;
}

VxRect KeepIn(const VxRect& area, VxRect rect) {
    rect.offset(std::min(area.right - rect.right, 0), std::min(area.bottom - rect.bottom, 0));
    return rect.offsetBy(std::max(area.left - rect.left, 0), std::max(area.top - rect.top, 0));
}

}  // namespace

VxRect keepOnPage(VxRect rect, const CPage& page) { return KeepIn(GetPageRect(page), rect); }

VxRect centreInView(const CWpDocument& document, const CPage& page, VxPoint size) {
    return keepOnPage(CentredIn(SeenPart(document, page), size), page);
}

VxRect placeCopy(CWpDocument& document, const CPage& page, const VxRect& place) {
    return ShiftFromOthers(document, page, place,
                           [](const VxRect& one, const VxRect& other) { return one == other; });
}

VxRect placeNewObject(CWpDocument& document, const CPage& page, VxPoint size) {
    const VxRect room = RoomOn(document, page), seen = SeenPart(document, page);
    VxRect seenRoom;
    if (!seenRoom.intersect(seen, room)) seenRoom = seen;
    const VxRect wanted = KeepIn(room, CentredIn(seenRoom, size));
    return ShiftFromOthers(document, page, keepOnPage(wanted, page), IsInMiddle);
}

VxRect placeNewPicture(CWpDocument& document, const CPage& page, VxPoint size) {
    return placeNewObject(document, page, SizeOf(fitIntoBox(RoomOn(document, page), size, 1)));
}

VxRect placeInGap(CWpDocument& document, const CPage& page, VxPoint size) {
    const VxRect wanted = placeNewObject(document, page, size);
    const VxPoint step = GetWpDefaults().pasteOffset;
    // A large picture or shape without words may have something on it.
    const auto isInWay = [&](const CFrame& other, const VxRect& place) {
        return other.m_nPlaceholderType < 0 && other.m_rcFrame.intersects(place) &&
               (!other.isPlainTextEmpty() || !other.m_rcFrame.contains(place) ||
                IsInMiddle(other.m_rcFrame, place));
    };
    const auto isFree = [&](const VxRect& place) {
        return keepOnPage(place, page) == place &&
               !HasObject(document, page, [&](const CFrame& other) { return isInWay(other, place); });
    };
    if (isFree(wanted)) return wanted;
    // Rather above or below: text boxes get wider while somebody writes in them.
    constexpr int kCostOfAside = 4;
    const VxRect seen = SeenPart(document, page);
    VxRect nearest = wanted;
    int64_t distance = INT64_MAX;
    for (int32_t top = seen.top; top + size.y <= seen.bottom; top += step.y) {
        for (int32_t left = seen.left; left + size.x <= seen.right; left += step.x) {
            const int64_t own =
                kCostOfAside * std::abs(int64_t{left} - wanted.left) + std::abs(int64_t{top} - wanted.top);
            const VxRect place = VxRect({}, size).offsetByPoint({left, top});
            if (own >= distance || !isFree(place)) continue;
            distance = own;
            nearest = place;
        }
    }
    return nearest;
}

std::optional<int32_t> belowIdFor(CWpDocument& document, const CPage& page, const CFrame& frame) {
    if (!frame.m_bPictureFrame) return {};
    const VxRect& picture = frame.m_rcFrame;
    const auto areaOf = [](const VxRect& rect) { return int64_t{rect.width()} * rect.height(); };
    const CFrame* lowest = nullptr;
    for (const CFrame* other = page.getDocFrameList(document).getLast(); other;
         other = other->getPrevInList()) {
        const VxRect& place = other->m_rcFrame;
        const bool isEmpty = other->m_nPlaceholderType >= 0 && other->isPlainTextEmpty();
        const bool isInWay = other->m_pPage == &page && other->m_bVisible && !other->isInline() && !isEmpty;
        if (!isInWay || !picture.intersects(place)) continue;
        if (!picture.contains(place) || 2 * areaOf(place) > areaOf(picture)) break;
        lowest = other;
    }
    if (!lowest) return {};
    const CFrame* below = lowest->getPrevInList();
    return below ? getLastingId(*below) : 0;
}

VxRect fitIntoBox(const VxRect& box, VxPoint size, double largestScale) {
    const VxPoint room = SizeOf(box);
    const double scale =
        std::min({1.0 * room.x / std::max(size.x, 1), 1.0 * room.y / std::max(size.y, 1), largestScale});
    return CentredIn(box, VxPoint::fromDoubles(size.x * scale, size.y * scale));
}

}  // namespace kx

/*
 * Recognizes that an object stands in the middle or at the far edge of an area, and works out the
 * move that restores this in other areas. find() tests the old rectangle against the old areas,
 * and wayTo() later compares the distance it kept with the one in the new areas. Each place covers
 * one axis, so a caller adds up two of them.
 */
#include "engine/xwp/page/object_place.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/xwp/frame/frame.h"

namespace kx {

int32_t ObjectPlace::distanceFrom(const VxRect& rect, const PlaceAreas& areas) const {
    const VxRect& area = areas.*m_area;
    const int32_t before = m_isAcross ? rect.left - area.left : rect.top - area.top;
    const int32_t behind = m_isAcross ? rect.right - area.right : rect.bottom - area.bottom;
    // Signed: negative if the object ends, or has its middle, before that of the area. In an area
    // from 0 to 12000, 5000 to 7000 gives (5000 - 5000) / 2 = 0.
    return m_isMiddle ? (before + behind) / 2 : behind;
}

std::optional<ObjectPlace> ObjectPlace::find(const CFrame& frame, const VxRect& rect, const PlaceAreas& areas,
                                             bool isAcross) {
    constexpr Area page = &PlaceAreas::page, margins = &PlaceAreas::margins;
    const bool isInText = isAcross ? frame.m_nHorzRelative > HorzRelative::margin
                                   : frame.m_nVertRelative > VertRelative::margin;
    const bool isByPage =
        isAcross ? frame.m_nHorzRelative == HorzRelative::page : frame.m_nVertRelative == VertRelative::page;
    if (isInText && !isAcross) return std::nullopt;
    std::vector<Area> candidates{&PlaceAreas::column};
    if (!isInText) candidates = isByPage ? std::vector{page, margins} : std::vector{margins, page};
    // The middle is tried in all areas before any far edge, so an object that fills its area
    // counts as centred; isFilledBy() tells these apart.
    for (const bool isMiddle : {true, false}) {
        for (const Area area : candidates) {
            ObjectPlace place(area, isAcross, isMiddle);
            const int32_t distance = place.distanceFrom(rect, areas);
            const int32_t size = isAcross ? rect.width() : rect.height();
            // A distance of at least its own size means that it begins at or behind the end of the
            // body. With that end at 10000, an object at 10200 to 10700 has distance 700 and size
            // 500, and keeps the 700. Other matches keep 0, which also removes their rounding
            // error.
            const bool isInFarMargin = area == margins && !isMiddle && distance >= size;
            if (std::abs(distance) > kPlaceRounding && !isInFarMargin) continue;
            if (isInFarMargin) place.m_distance = distance;
            return place;
        }
    }
    return std::nullopt;
}

VxPoint ObjectPlace::wayTo(const VxRect& rect, const PlaceAreas& areas) const {
    // At the far edge of a page that shrinks from 12000 to 9000, an object ending at 12000 has
    // distance 3000 and moves by -3000.
    const int32_t way = m_distance - distanceFrom(rect, areas);
    return m_isAcross ? VxPoint(way, 0) : VxPoint(0, way);
}

bool ObjectPlace::isFilledBy(const VxRect& rect, const PlaceAreas& areas) const {
    const ObjectPlace farEdge(m_area, m_isAcross, false);
    return m_isMiddle && std::abs(farEdge.distanceFrom(rect, areas)) <= kPlaceRounding;
}

VxPoint WayOntoPage(const VxRect& rect, const VxRect& page) {
    const auto way = [](int32_t start, int32_t end, int32_t first, int32_t last) {
        // The start wins if the object is larger than the page: on a page from 0 to 9000, 1000 to
        // 11000 moves by -1000, not -2000, and still reaches over the end.
        return std::max(std::min(last - end, 0), first - start);
    };
    return {way(rect.left, rect.right, page.left, page.right),
            way(rect.top, rect.bottom, page.top, page.bottom)};
}

}  // namespace kx

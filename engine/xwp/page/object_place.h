// How a floating object is placed on its page, when that is in the middle, or at the far edge, of something.
// Files say so of many; the model only has where that is.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;

// How far, in twips, things may be off their place, and tables of word processors wider than the text.
constexpr int32_t kPlaceRounding = 20;
constexpr int32_t kTableBeyondText = 240;

// What objects are placed by.
struct PlaceAreas {
    VxRect page;
    VxRect margins;
    VxRect column;
};

// Along one axis.
class ObjectPlace {
public:
    // Nothing for an object with a place of its own. `rect` is where it is.
    static std::optional<ObjectPlace> find(const CFrame& frame, const VxRect& rect, const PlaceAreas& areas,
                                           bool isAcross);
    // How far an object must move to have this place in other areas.
    VxPoint wayTo(const VxRect& rect, const PlaceAreas& areas) const;
    // Whether it is in the middle only because it is as large as the area.
    bool isFilledBy(const VxRect& rect, const PlaceAreas& areas) const;

private:
    using Area = VxRect PlaceAreas::*;
    int32_t distanceFrom(const VxRect& rect, const PlaceAreas& areas) const;

    Area m_area;
    bool m_isAcross;
    bool m_isMiddle;         // else the far edge
    int32_t m_distance = 0;  // from there

    ObjectPlace(Area area, bool isAcross, bool isMiddle)
        : m_area(area), m_isAcross(isAcross), m_isMiddle(isMiddle) {}
};

// How far an object must move to be on a page.
VxPoint WayOntoPage(const VxRect& rect, const VxRect& page);

}  // namespace kx

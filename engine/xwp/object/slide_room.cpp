/*
 * Computes places for new objects on a slide from the boxes of what is visible there. One way
 * moves or shrinks a rectangle to clear the title; another tries places beside the existing
 * objects at ever smaller sizes and takes the first that covers nothing. These functions return
 * rectangles and leave the document as it is.
 */
#include "engine/xwp/object/slide_room.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/model/slide_info.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/object_commands.h"

namespace kx {

namespace {

// What a title at the top of a slide leaves to its content. Empty for other pages.
VxRect RoomBelowTitle(CWpDocument& document, const CPage& page) {
    // Only a title that ends in the upper half counts. The room keeps the same margin at the
    // bottom as the title has at the top: on a slide 10800 high, a title from 600 to 2000 leaves
    // 2000 to 10200.
    if (!document.m_bSlides) return {};
    for (const CFrame& frame : page.getDocFrameList(document)) {
        const VxRect& title = frame.m_rcFrame;
        if (frame.m_pPage == &page &&
            frame.m_nPlaceholderType == static_cast<int32_t>(PlaceholderType::title) && title.top >= 0 &&
            title.bottom < page.m_Size.height / 2)
            return {0, title.bottom, page.m_Size.width, page.m_Size.height - title.top};
    }
    return {};
}

VxRect ScaledAround(const VxRect& area, VxPoint size, double scale) {
    return rotatedResizeRect(area, 0, FrameHandle::none,
                             VxPoint::fromDoubles(size.x * scale, size.y * scale));
}

// The words of a text whose box is not seen, else the whole frame.
VxRect SeenPartOf(const CFrame& frame) {
    if (!showsOnlyWords(frame)) return frame.m_rcFrame;
    std::optional<VxRect> words;
    for (const CLine& line : *frame.getLineList()) {
        // Without positions for every line the extent of the words is unknown, so the whole frame
        // is taken.
        if (!line.isPlaced() || line.m_Positions.empty()) return frame.m_rcFrame;
        const VxRect own{line.m_Positions.front(), line.getTop(), line.m_Positions.back(),
                         line.m_nBaseline + line.m_nDescent};
        if (words)
            words->unite(own);
        else
            words = own;
    }
    // Lines are measured from the frame's corner; the offset turns the box into page coordinates.
    return words ? words->offsetByPoint(frame.m_rcFrame.topLeft()) : frame.m_rcFrame;
}

std::vector<VxRect> PlacesTaken(CWpDocument& document, const CPage& slide) {
    std::vector<VxRect> taken;
    for (const CFrame& frame : slide.getDocFrameList(document)) {
        // An empty placeholder takes no place, so new objects may cover it.
        const bool isEmpty = frame.m_nPlaceholderType >= 0 && frame.isPlainTextEmpty();
        if (frame.m_pPage == &slide && frame.m_bVisible && !isEmpty) taken.push_back(SeenPartOf(frame));
    }
    return taken;
}

// Where several objects overlap, their shared part counts once for each. The sum is thus a measure
// for comparing places, and zero means that nothing is covered.
int64_t CoveredBy(const VxRect& place, const std::vector<VxRect>& taken) {
    int64_t covered = 0;
    for (const VxRect& other : taken)
        if (VxRect shared; shared.intersectStrict(place, other))
            covered += int64_t{shared.width()} * shared.height();
    return covered;
}

// On each side of the others, at their edge and in the middle of the area.
std::vector<VxRect> PlacesBeside(const std::vector<VxRect>& taken, const VxRect& area, VxPoint size) {
    const VxPoint gap = GetWpDefaults().pasteOffset,
                  middle(area.center().x - size.x / 2, area.center().y - size.y / 2);
    std::vector<VxRect> places;
    for (const VxRect& other : taken) {
        for (const VxPoint corner :
             {VxPoint(other.right + gap.x, middle.y), VxPoint(other.left - gap.x - size.x, middle.y),
              VxPoint(other.right + gap.x, other.top), VxPoint(other.left - gap.x - size.x, other.top),
              VxPoint(middle.x, other.bottom + gap.y), VxPoint(middle.x, other.top - gap.y - size.y),
              VxPoint(other.left, other.bottom + gap.y), VxPoint(other.left, other.top - gap.y - size.y)}) {
            // Keeps the place inside the area: with a right edge at 14400 and a width of 5000, a
            // corner at 11200 becomes 9400. This can push it back over an object, so callers must
            // measure the cover again. The inner maximum keeps the upper limit from falling below
            // the lower one, which clamp forbids, when the size exceeds the area.
            const VxPoint within(std::clamp(corner.x, area.left, std::max(area.right - size.x, area.left)),
                                 std::clamp(corner.y, area.top, std::max(area.bottom - size.y, area.top)));
            places.push_back(VxRect({}, size).offsetByPoint(within));
        }
    }
    return places;
}

}  // namespace

VxRect leaveTitleSeen(CWpDocument& document, const CPage& page, const VxRect& wanted) {
    const VxRect room = RoomBelowTitle(document, page);
    if (room.isEmpty() || wanted.top >= room.top) return wanted;
    // Moving down suffices here: a rectangle no higher than the room, set at its top, also ends
    // within it.
    if (wanted.height() <= room.height()) return VxRect(wanted).offsetByPoint({0, room.top - wanted.top});
    // A wanted height of 10250 in a room of 8200 gives a scale of 0.8; the result is centred in
    // the room, not below its old place.
    return ScaledAround(room, SizeOf(wanted), 1.0 * room.height() / wanted.height());
}

VxRect placeInRoom(CWpDocument& document, const CPage& slide, const VxRect& wanted) {
    constexpr double kStep = 0.9, kLeast = 0.3, kOnFullSlide = 0.5;
    const std::vector<VxRect> taken = PlacesTaken(document, slide);
    // An early return that the search relies on: past it at least one object is taken, so the list
    // of places is never empty and its minimum exists.
    if (CoveredBy(wanted, taken) == 0) return wanted;
    const VxRect below = RoomBelowTitle(document, slide), area = below.isEmpty() ? GetPageRect(slide) : below;
    const auto bestOf = [&](double scale) {
        const VxPoint size = SizeOf(ScaledAround(wanted, SizeOf(wanted), scale));
        const std::vector<VxRect> places = PlacesBeside(taken, area, size);
        // Among equally good places the first wins, so the order of the corners is an order of
        // preference.
        return *std::ranges::min_element(places, {},
                                         [&](const VxRect& place) { return CoveredBy(place, taken); });
    };
    // Sizes run 1, 0.9, 0.81 and so on down to about 0.31, twelve in all.
    for (double scale = 1; scale >= kLeast; scale *= kStep)
        if (const VxRect place = bestOf(scale); CoveredBy(place, taken) == 0) return place;
    return bestOf(kOnFullSlide);
}

VxRect fitIntoBox(const VxRect& box, VxPoint size, double largestScale) {
    const VxPoint room = SizeOf(box);
    // The tightest limit wins: a size of 3000 by 1000 in a box of 6000 by 4000 allows 2 and 4, so
    // a largest scale of 1.5 gives 4500 by 1500. A side of zero counts as 1 to avoid a division by
    // zero.
    const double scale =
        std::min({1.0 * room.x / std::max(size.x, 1), 1.0 * room.y / std::max(size.y, 1), largestScale});
    return ScaledAround(box, size, scale);
}

}  // namespace kx

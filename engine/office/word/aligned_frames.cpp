/*
 * Remembers the alignment that frames were placed with, by their order ids, beside the offset and
 * size they had then. place makes the record, and find later gives back the alignment of each axis
 * that still holds. topOfTable turns a recorded vertical alignment into a position for the table's
 * present height. The records belong to the document's filter, so a document with another filter
 * has none.
 */
#include "engine/office/word/aligned_frames.h"

#include <cstdlib>

#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"

namespace kx::word {

// Null without a filter as well as for one of another type, so callers must test it.
AlignedFrames* AlignedFrames::of(const CWpDocument& document) {
    return dynamic_cast<AlignedFrames*>(document.m_pDocFilter.get());
}

AlignedFrames::Alignments AlignedFrames::find(const CWpDocument& document, const CFrame& frame) {
    const AlignedFrames* aligned = of(document);
    if (!aligned || frame.isInline() || !frame.m_pAnchorLine) return {};
    const auto found = aligned->m_places.find(frame.m_nOrderId);
    if (found == aligned->m_places.end()) return {};
    const auto& [placement, offset, size] = found->second;
    Alignments alignments;
    // The layout gives a table its height, which depends on its text.
    const bool isAsRead[] = {offset.x == frame.m_nPosX && size.x == frame.getWidth(),
                             offset.y == frame.m_nPosY && (frame.getTable() || size.y == frame.getHeight())};
    // Each axis is judged alone, so a frame that was moved sideways can keep its vertical
    // alignment. Numbers that are as recorded suffice; only otherwise is the frame measured on its
    // page.
    if (placement.horizontal.alignment &&
        (isAsRead[0] || IsStillAligned(document, frame, placement.horizontal, true)))
        alignments.horizontal = placement.horizontal;
    if (placement.vertical.alignment &&
        (isAsRead[1] || IsStillAligned(document, frame, placement.vertical, false)))
        alignments.vertical = placement.vertical;
    return alignments;
}

void AlignedFrames::place(const CWpDocument& document, const Room& room, const FloatingAnchor& anchor,
                          CFrame& frame) {
    applyAnchor(room, anchor, frame);
    // What is no drawing lies in the text, below all drawings in front of it. In headers, these are behind.
    if (anchor.zOrder == CFrameList::kTop && !room.inHeaderFooter) frame.m_nZOrderKey = 0;
    const Placement& placement = anchor.placement;
    AlignedFrames* aligned = of(document);
    // Recorded after applyAnchor, since the later comparisons need the numbers that the frame has
    // once it is placed.
    if (aligned && (placement.horizontal.alignment || placement.vertical.alignment))
        aligned->m_places[frame.m_nOrderId] = {
            placement, {frame.m_nPosX, frame.m_nPosY}, {frame.getWidth(), frame.getHeight()}};
}

std::optional<int32_t> AlignedFrames::topOfTable(const CFrame& table, const CPage& page) const {
    const auto found = m_places.find(table.m_nOrderId);
    // Another offset than the recorded one means that the table was moved, and its alignment no
    // longer decides.
    if (found == m_places.end() || found->second.offset.y != table.m_nPosY) return std::nullopt;
    const AxisPlacement& place = found->second.placement.vertical;
    const bool isOnPage = place.base == AxisPlacement::Base::page;
    if (!place.alignment || !(isOnPage || place.base == AxisPlacement::Base::margin)) return std::nullopt;
    const VxRect area = isOnPage ? VxRect(0, 0, page.m_Size.width, page.m_Size.height) : page.getBodyRect();
    // For an area from 1000 with a height of 10000 and a table of 4000, the room is 6000: centred
    // the table begins at 4000, at the end at 7000. A table higher than the area has negative room
    // and begins above it.
    const int32_t room = WrapSub(area.height(), table.getHeight());
    switch (*place.alignment) {
        case AxisPlacement::Alignment::start:
            return std::nullopt;  // the offset says so, too, and counts from below a high header
        case AxisPlacement::Alignment::center:
            return WrapAdd(area.top, room / 2);
        case AxisPlacement::Alignment::end:
            break;
    }
    return WrapAdd(area.top, room);
}

// Compares the gaps between the frame, as it lies on its page, and the edges of the area that the
// axis counts from. A frame that is not found on a page is not aligned.
bool IsStillAligned(const CWpDocument& document, const CFrame& frame, const AxisPlacement& axis,
                    bool isAcross) {
    constexpr int32_t kRounding = 20;
    const CFrame* seen = axis.alignment ? findOnPage(document, frame) : nullptr;
    const CLine* line = seen ? seen->m_pAnchorLine : nullptr;
    const bool isInColumn = axis.base == AxisPlacement::Base::text && isAcross && line;
    const bool isOnPage = axis.base == AxisPlacement::Base::page,
               isInMargins = axis.base == AxisPlacement::Base::margin;
    // Text counts as an area only across, where the frame of the anchor's line gives the edges.
    // This test also ensures that there is a line when the last case below uses it.
    if (!seen || !(isInColumn || isOnPage || isInMargins)) return false;
    const CPageSize& paper = seen->m_pPage->m_Size;
    const VxRect area = isOnPage      ? VxRect(0, 0, paper.width, paper.height)
                        : isInMargins ? seen->m_pPage->getBodyRect()
                                      : line->getFrame()->m_rcFrame;
    const VxRect& own = seen->m_rcFrame;
    const int32_t before = isAcross ? own.left - area.left : own.top - area.top,
                  behind = isAcross ? area.right - own.right : area.bottom - own.bottom;
    switch (*axis.alignment) {
        case AxisPlacement::Alignment::start:
            return std::abs(before) <= kRounding;
        case AxisPlacement::Alignment::center:
            // A shift from the centre widens one gap and narrows the other, so it counts twice,
            // and so does the tolerance: 15 off gives gaps such as 115 and 85, and their
            // difference of 30 is within 40.
            return std::abs(before - behind) <= 2 * kRounding;
        case AxisPlacement::Alignment::end:
            break;
    }
    return std::abs(behind) <= kRounding;
}

}  // namespace kx::word

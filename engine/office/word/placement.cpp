/*
 * Converts a position from a file, given for each axis as a base with an offset, a share or an
 * alignment, to the offsets and reference kinds of a frame. Each axis is reduced to an extent and
 * the limits of its text area, so that one calculation serves both. applyAnchor then writes the
 * results to the frame together with wrap, distances and stacking, and reads the frame's size for
 * alignments.
 */
#include "engine/office/word/placement.h"

#include <algorithm>

#include "engine/office/word/section_pages.h"

namespace kx::word {

namespace {

using Base = AxisPlacement::Base;
using Alignment = AxisPlacement::Alignment;

// The page along one axis.
struct PageAxis {
    int32_t extent;
    int32_t textStart;  // where the first margin ends and the other one begins
    int32_t textEnd;
    int32_t textExtent;  // of the column; 0 for a paragraph
};

// Relative to the origin of the model's base, which for the margin areas is the start of the text area.
int32_t AnchorPosition(const AxisPlacement& place, const PageAxis& page, int32_t size) {
    const int32_t between = page.textEnd - page.textStart;
    // Where the base begins and how long it is. With an extent of 12240 and text from 1440 to
    // 10800, the end area begins at 9360 from the text's start and is 1440 long; the start area
    // begins at -1440.
    const auto [start, length] = [&]() -> std::pair<int32_t, int32_t> {
        switch (place.base) {
            case Base::page:
                return {0, page.extent};
            case Base::margin:
                return {0, between};
            case Base::text:
                return {0, page.textExtent};
            case Base::startArea:
                return {-page.textStart, page.textStart};
            case Base::endArea:
                return {between, page.extent - page.textEnd};
            case Base::character:
                break;
        }
        return {0, 0};
    }();
    constexpr int32_t kWhole = 1000;
    if (!place.alignment)
        return WrapAdd(WrapAdd(start, place.offset), MulDivRound(length, place.share, kWhole));
    // The height of a paragraph is unknown here, so any alignment to it falls back to its start.
    if (place.alignment == Alignment::start || (place.base == Base::text && length == 0)) return start;
    // In a column of 9360, a frame of 2000 is put at 3680 to be centered and at 7360 to stand at
    // the end. For a character the length is 0, so the frame is centered on it or ends there.
    return WrapAdd(start, WrapSub(length, size) / (place.alignment == Alignment::center ? 2 : 1));
}

// Only such a position moves down with the text when the header is taller than the margin.
bool CountsFromTextStart(const AxisPlacement& place) {
    return place.base == Base::margin && place.alignment.value_or(Alignment::start) == Alignment::start;
}

template <typename Relative>
Relative RelativeOf(Base base, Relative text, Relative character) {
    if (base == Base::text) return text;
    if (base == Base::character) return character;
    // The start and end areas use the margin as well, because AnchorPosition counts them from the
    // start of the text area.
    return base == Base::page ? Relative::page : Relative::margin;
}

}  // namespace

void applyAnchor(const Room& room, const FloatingAnchor& anchor, CFrame& frame) {
    const auto& [horizontal, vertical] = anchor.placement;
    const CPageSize& page = room.page.pageSize;
    const VxRect area = TextAreaOf(room.page);
    frame.m_nInlineMode = CFrame::kFloating;
    frame.m_nHorzRelative = RelativeOf(horizontal.base, HorzRelative::column, HorzRelative::text);
    frame.m_nVertRelative = RelativeOf(vertical.base, VertRelative::paragraph, VertRelative::line);
    frame.m_nPosX =
        AnchorPosition(horizontal, {page.width, area.left, area.right, room.width}, frame.getWidth());
    frame.m_nPosY = AnchorPosition(vertical, {page.height, area.top, area.bottom, 0}, frame.getHeight());
    // Other positions in the margin's terms are counted from the page's top. On a text area from
    // 1440 to 14400, a frame 1000 high at the end has 11960, which becomes 13400, so that its
    // lower edge is at 14400.
    if (frame.m_nVertRelative == VertRelative::margin && !CountsFromTextStart(vertical)) {
        frame.m_nVertRelative = VertRelative::page;
        frame.m_nPosY = WrapAdd(frame.m_nPosY, area.top);
    }
    frame.m_nWrapMode = anchor.wrap;
    frame.m_rcWrapDist = anchor.distances;
    // A frame with text around it never goes behind the text, even if the anchor asks for it.
    frame.m_bBehindText = anchor.wrap == WrapMode::none && (anchor.isBehindText || room.inHeaderFooter);
    frame.m_nZOrderKey = anchor.zOrder;
    // Only frames that take a side of the column and must not overlap are set aside. Centered ones
    // and those with an offset keep their inline alignment as it was.
    const bool isAside = !anchor.mayOverlap && anchor.wrap == WrapMode::square &&
                         horizontal.base == Base::text && vertical.base != Base::page &&
                         vertical.base != Base::margin;
    if (isAside && horizontal.alignment == Alignment::start) frame.m_nInlineAlign = InlineAlign::left;
    if (isAside && horizontal.alignment == Alignment::end) frame.m_nInlineAlign = InlineAlign::right;
}

VxRect BoxOfSize(int64_t width, int64_t height) {
    constexpr int64_t kLargestSide = 1 << 17;
    auto side = [&](int64_t length) {
        // The limit is applied before narrowing, so a huge sum of line heights becomes 131072
        // instead of overflowing, and a negative length becomes 0.
        return static_cast<int32_t>(std::clamp<int64_t>(length, 0, kLargestSide));
    };
    return {0, 0, side(width), side(height)};
}

}  // namespace kx::word

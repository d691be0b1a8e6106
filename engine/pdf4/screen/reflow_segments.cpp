/*
 * Finds the screens of a reflowed page by stepping forward from its start. nextSegmentAfter() does
 * the work, and the other queries repeat it, so that paging back meets the same screens as paging
 * forward.
 */
#include "engine/pdf4/screen/reflow_segments.h"

namespace kx::pdf {

ReflowSegments::ReflowSegments(const ReflowedPage& page) : m_options(page.options) {
    for (const PdfReflowBlock& block : page.reflowBlocks) {
        if (block.lines.empty()) m_segments.push_back(block.box);
        for (const PdfReflowLine& line : block.lines) m_segments.push_back(line.box);
    }
}

std::optional<VxPoint> ReflowSegments::nextSegmentAfter(VxPoint place) const {
    const bool isBeside = m_options.flow == ReflowOptions::Flow::screenBeside;
    // The binary search needs the segments in page order. In a view 600 high at 0, with a margin
    // of 10, a line from 590 to 615 is the first cut off, and the next screen starts at 570.
    const auto next = std::ranges::partition_point(m_segments, [&](const Box& segment) {
        return isBeside ? segment.x0 < place.x + m_options.view.width
                        : segment.y1 <= place.y + m_options.view.height;
    });
    if (next == m_segments.end()) return {};
    // Moving on by at least one pixel guarantees that the loops below end.
    if (isBeside) return VxPoint(std::max(next->x0 - m_options.margin, place.x + 1), 0);
    const int32_t top = next->y0 - 2 * m_options.margin;
    // A line may be higher than the view.
    return VxPoint(0, top > place.y ? top : place.y + m_options.view.height);
}

std::optional<VxPoint> ReflowSegments::segmentBefore(VxPoint place) const {
    std::optional<VxPoint> before;
    for (std::optional next = VxPoint(); next && (next->x < place.x || next->y < place.y);
         next = nextSegmentAfter(*next))
        before = next;
    return before;
}

VxPoint ReflowSegments::screenAt(VxPoint place) const {
    VxPoint screen;
    for (std::optional next = VxPoint(); next && next->x <= place.x && next->y <= place.y;
         next = nextSegmentAfter(*next))
        screen = *next;
    return screen;
}

VxPoint ReflowSegments::lastSegment() const {
    VxPoint last;
    while (const std::optional<VxPoint> next = nextSegmentAfter(last)) last = *next;
    return last;
}

}  // namespace kx::pdf

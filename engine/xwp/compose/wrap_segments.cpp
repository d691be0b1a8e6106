/*
 * Finds the parts of a line that floating frames leave free. Each obstacle is a rectangle made
 * from the frame's bounds, its distances and the side on which text may flow. `getLineSegments`
 * takes the obstacles from the page or from the frame's own text, turns them and the line into
 * line direction, cuts them out of the line's band and turns the rest back to page coordinates.
 * The cutting itself therefore only deals with horizontal bands.
 */
#include "engine/xwp/compose/wrap_segments.h"

#include <algorithm>

#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

bool IsWrapObstacle(const CFrame& frame) { return !frame.isInline() && frame.m_nWrapMode != WrapMode::none; }

// Text flows only on one side of some frames. The other side is closed up to the next column.
static void CloseOtherSide(WrapSide textSide, const CPage& page, VxRect& rect) {
    const VxPoint middle = rect.center();
    VxRect room(0, 0, page.m_Size.width, 0);
    int32_t start = -kMaxLength, end = kMaxLength;
    for (const CFrame& column : *page.m_pColumns) {
        const VxRect& area = column.m_rcFrame;
        if (middle.y < area.top || middle.y >= area.bottom) continue;
        if (area.right <= middle.x)
            start = std::max(start, area.right);
        else if (area.left > middle.x)
            end = std::min(end, area.left);
        else
            room = area;
    }
    // Compares the two centres, both doubled, in 64 bits so that the sums cannot overflow. In a
    // column from 1000 to 5000, an obstacle from 3000 to 4500 gives 7500 against 6000, so the left
    // side is wider and the right one is closed. Equal centres also count as left.
    const bool isLeftWider = int64_t{rect.left} + rect.right >= int64_t{room.left} + room.right;
    if (textSide == WrapSide::left || (textSide == WrapSide::larger && isLeftWider))
        rect.right = std::max(rect.right, end);
    else
        rect.left = std::min(rect.left, start);
}

CWrapRect GetWrapObstacle(const CFrame& frame) {
    VxRect rect = frame.m_rcFrame;
    // Rotation comes first, so that the distances are added around the turned bounds and are not
    // turned with the frame.
    if (const int32_t angle = getAngleInText(frame); angle != 0) rect = GetRotatedBounds(rect, angle);
    const FrameInsets& distance = frame.m_rcWrapDist;
    rect.inflateSides(distance.left, distance.top, distance.right, distance.bottom);
    if (frame.m_nWrapSide != WrapSide::both && frame.m_pPage)
        CloseOtherSide(frame.m_nWrapSide, *frame.m_pPage, rect);
    return {frame.getId(), rect, frame.m_nWrapMode, frame.m_bParaRelative, false};
}

bool Obstructs(const CWrapRect& obstacle, const VxRect& band) {
    const VxRect& rect = obstacle.rect;
    return rect.left < band.right && band.left < rect.right && rect.top < band.bottom &&
           band.top < rect.bottom;
}

void SubtractObstacles(const VxRect& band, std::span<const CWrapRect> obstacles,
                       std::vector<WrapSegment>& segments) {
    segments.assign(1, {band.left, band.right});
    bool isCut = false;
    for (const CWrapRect& obstacle : obstacles) {
        if (!Obstructs(obstacle, band)) continue;
        if (obstacle.wrapMode == WrapMode::topAndBottom) return segments.clear();
        isCut = true;
        for (size_t i = 0; i < segments.size(); ++i) {
            const WrapSegment whole = segments[i];
            if (obstacle.rect.right <= whole.start || whole.end <= obstacle.rect.left) continue;
            segments[i].end = std::max(obstacle.rect.left, whole.start);
            // An obstacle from 3000 to 5000 cuts 0 to 9000 into 0 to 3000 and 5000 to 9000. One
            // that reaches over an end leaves an empty piece, which is removed below. The index
            // moves on to the new piece, as this obstacle has nothing more to cut from it.
            segments.insert(segments.begin() + ++i, {std::min(obstacle.rect.right, whole.end), whole.end});
        }
    }
    // Only a band that was cut loses its narrow pieces. A line that is itself narrower than the
    // minimum keeps its one segment when nothing is in its way.
    if (isCut)
        std::erase_if(segments, [](const WrapSegment& gap) { return gap.width() <= kMinSegmentWidth; });
}

void collectWrapObstacles(const CWpDocument& document, const CFrame& frame, const CLine* end,
                          std::vector<CWrapRect>& obstacles) {
    if (document.m_Frames.isEmpty()) return;
    for (const CLine* line = frame.getFirstLine(); line && line != end; line = line->getNextInList()) {
        if (!line->isPlaced() || !mayHoldAnchors(*line)) continue;
        for (const CTextChar& cell : line->m_Chars) {
            const CFrame* anchored = cell.getAnchoredFrame(&document);
            if (anchored && IsWrapObstacle(*anchored)) obstacles.push_back(GetWrapObstacle(*anchored));
        }
    }
}

std::vector<WrapSegment> getLineSegments(const CWpDocument& document, const CLine& line,
                                         const VxRect& lineRect) {
    const CFrame* frame = line.getFrame();
    const bool vertical = frame && frame->m_bVerticalText;
    const WrapSegment whole =
        vertical ? WrapSegment{lineRect.top, lineRect.bottom} : WrapSegment{lineRect.left, lineRect.right};
    if (!frame || line.m_nComposedFor != 0) return {whole};

    std::vector<CWrapRect> obstacles;
    // For body text the page already holds a list of obstacles. Other frames only avoid what is
    // anchored in their own text.
    if (frame->m_nType == FrameType::body && frame->m_pPage) {
        obstacles.assign(frame->m_pPage->m_WrapRects.begin(), frame->m_pPage->m_WrapRects.end());
    } else {
        collectWrapObstacles(document, *frame, nullptr, obstacles);
    }
    const FrameAxes axes(*frame);
    for (CWrapRect& obstacle : obstacles) obstacle.rect = axes.toLines(obstacle.rect);
    VxRect band = axes.toLines(lineRect);
    // The height of `lineRect` is not used for the test. An ascent of 200 needs a band of 250, and
    // one of 400 needs 460, so an obstacle below that does not narrow the line.
    band.top = line.getTop();
    band.bottom = WrapAdd(band.top, BandHeight(line.m_nAscent));

    std::vector<WrapSegment> segments;
    SubtractObstacles(band, obstacles, segments);
    for (WrapSegment& segment : segments) {
        const VxRect onPage = axes.toPage({segment.start, band.top, segment.end, band.bottom});
        segment = vertical ? WrapSegment{onPage.top, onPage.bottom} : WrapSegment{onPage.left, onPage.right};
    }
    return segments.empty() ? std::vector{whole} : segments;
}

}  // namespace kx

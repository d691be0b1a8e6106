/*
 * Turns character indices of a line into positions and page rectangles. The extent along the line
 * comes from the stored positions while these are valid, else from advances summed from the
 * indent; the extent across it is one band that caret, selection and repaint area share.
 * Rectangles are built in the axes of the text, and FrameAxes turns them onto the page as the last
 * step. Clipping to wrap segments happens afterwards, on the finished page rectangle.
 */
#include "engine/xwp/layout/caret_geometry.h"

#include <algorithm>
#include <span>
#include <utility>

#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/compose/wrap_segments.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

namespace {

// There must be one entry more than characters, because the index getCharCount() is read for the
// line's end: 5 characters need 6 entries.
bool HasPositions(const CLine& line) {
    return line.m_bPositionsValid && std::ssize(line.m_Positions) > line.getCharCount();
}

// From x = 0 to 0, with the spacing and the paragraph's space before and after.
VxRect GetBand(const CWpDocument& document, const CLine& line) {
    const CLine* previous = line.getPrevInList();
    int64_t top = line.getTop();
    if (line.m_bParaStart && (previous || line.getFrame()->m_nTextAnchor == TextAnchor::top)) {
        // The space before extends the band upwards, but not past the frame's edge at 0: a top of
        // 100 with 240 before gives 0, not -140. A line that already starts above the edge, say at
        // -50, keeps its top, and negative space does not shrink the band.
        const int32_t before = previous ? getAddedSpace(document, line) : getSpaceAbove(document, line);
        top = std::max(top - std::max(before, 0), std::min<int64_t>(top, 0));
    }
    const int64_t bottom = int64_t{line.m_nBaseline} + getSpacingBelow(document, line, !line.getNextInList());
    return {0, BoundedDepth(top), 0, BoundedDepth(std::max(bottom, top))};
}

VxRect OnPage(const CLine& line, const VxRect& band, int32_t from, int32_t to) {
    return FrameAxes(*line.getFrame())
        .toPage({std::min(from, to), band.top, std::max(from, to), band.bottom});
}

}  // namespace

int32_t getCharX(const CWpDocument& document, const CLine& line, int32_t index) {
    const CFrame* frame = line.getFrame();
    if (!line.isPlaced() || line.m_Chars.isEmpty() || !frame) return 0;
    index = std::clamp(index, 0, line.getCharCount());
    if (HasPositions(line)) return line.m_Positions[index];

    CharMetrics metrics(document);
    // Without valid positions the advances are added in the order of the text, so mixed directions
    // do not show. The 64-bit sum keeps a long line from overflowing before it is bounded.
    int64_t x = getLineIndentAndWidth(document, *frame, line).start;
    for (int32_t i = 0; i < index; ++i)
        x += metrics.getCharAdvance(frame->m_pPage, line.m_Chars, i, frame->m_bVerticalText);
    return Bounded(x);
}

// Along the line. Where text runs to the left, a character extends from its own position to the nearest one
// on its right.
static std::pair<int32_t, int32_t> ExtentOf(const CWpDocument& document, const CLine& line, int32_t first,
                                            int32_t last) {
    first = std::max(first, 0);
    last = std::min(last, line.getCharCount());
    // An empty range has to leave here, since minmax needs at least one element. If both indices
    // are equal, so are both ends, which is what a caret needs.
    if (!line.m_Holds.rightToLeft || !HasPositions(line) || first >= last)
        return {getCharX(document, line, first), getCharX(document, line, last)};
    const std::vector<int32_t> positions = line.m_Positions;
    // With positions 200, 100, 0 and 300, the range of the first two characters has its left at
    // 100 and its rightmost start at 200. The nearest position beyond that is 300, so the extent
    // is 100 to 300.
    const auto [left, rightmost] = std::ranges::minmax(std::span(positions).subspan(first, last - first));
    int32_t right = INT32_MAX;
    for (const int32_t position : positions)
        if (position > rightmost) right = std::min(right, position);
    return {left, right == INT32_MAX ? rightmost : right};
}

std::optional<VxRect> getCharRangeRect(const CWpDocument& document, const CLine& line, int32_t first,
                                       int32_t last, int32_t zoom) {
    constexpr int32_t kMarkWidth = 180, kMarkZoom = 70;
    // An index equal to the character count is accepted: it is the caret behind the last
    // character.
    if (!line.getFrame() || !line.isPlaced() || first > line.getCharCount()) return std::nullopt;
    if (last < 0) last = line.getCharCount();
    // The mark counts only if the range reaches the line's end. With the default zoom of 0 it adds
    // no width; at 100, an end at 1000 becomes 1180.
    const bool hasMark = last >= line.getCharCount() && (line.m_bParaEnd || line.endsWithSoftBreak());
    const auto [from, to] = ExtentOf(document, line, first, last);
    const int32_t markWidth = hasMark && zoom >= kMarkZoom ? kMarkWidth : 0;
    return OnPage(line, GetBand(document, line), from, to + markWidth);
}

void addSelectionRects(const CWpDocument& document, const CLine& line, int32_t first, int32_t last,
                       std::vector<VxRect>& rects) {
    first = std::max(first, 0);
    last = last < 0 ? line.getCharCount() : std::min(last, line.getCharCount());
    if (!line.getFrame() || !line.isPlaced() || first >= last) return;
    const VxRect band = GetBand(document, line);
    if (!line.m_Holds.rightToLeft || !HasPositions(line)) {
        return rects.push_back(
            OnPage(line, band, getCharX(document, line, first), getCharX(document, line, last)));
    }

    // A character extends from its own position to the nearest one on its right.
    std::vector<int32_t> edges = line.m_Positions;
    // The selected positions must be copied before the edges are sorted, because afterwards an
    // index no longer belongs to its character.
    std::vector<int32_t> selected(edges.begin() + first, edges.begin() + last);
    std::ranges::sort(edges);
    std::ranges::sort(selected);
    // Each round joins characters that touch. With edges 0, 100, 200 and 300, a selection at 0 and
    // 100 gives one rectangle from 0 to 200, while 0 and 200 give two, 0 to 100 and 200 to 300.
    for (auto at = selected.begin(); at != selected.end();) {
        const int32_t left = *at;
        int32_t right = left;
        for (; at != selected.end() && *at <= right; ++at) {
            const auto next = std::ranges::upper_bound(edges, *at);
            if (next != edges.end()) right = *next;
        }
        rects.push_back(OnPage(line, band, left, right));
    }
}

void storeHighlightPieces(const CWpDocument& document, const CLine& line, const VxRect& rect,
                          std::vector<VxRect>& pieces) {
    if (!line.m_pDrawing || line.m_pDrawing->segments.empty()) return pieces.push_back(rect);
    const CFrame& frame = *line.getFrame();
    const auto [start, width] = getLineIndentAndWidth(document, frame, line);
    const VxRect box = OnPage(line, {0, line.getTop(), 0, line.m_nBaseline}, start, WrapAdd(start, width));
    // The segments are looked up for the line without its spacing, then the given rectangle is cut
    // along the text: 100 to 900 with segments 0 to 400 and 600 to 1000 leaves 100 to 400 and 600
    // to 900.
    for (const WrapSegment& segment : getLineSegments(document, line, box)) {
        VxRect piece = rect;
        int32_t& from = frame.m_bVerticalText ? piece.top : piece.left;
        int32_t& to = frame.m_bVerticalText ? piece.bottom : piece.right;
        from = std::max(from, segment.start);
        to = std::min(to, segment.end);
        if (from < to) pieces.push_back(piece);
    }
}

std::optional<VxRect> getLineRect(const CWpDocument& document, const CLine& line) {
    constexpr int32_t kMargin = 200, kBorderMargin = 20;
    const CFrame* frame = line.getFrame();
    if (!frame || !line.isPlaced()) return std::nullopt;
    const FrameAxes axes(*frame);
    VxRect rect = GetBand(document, line);
    rect.right = axes.length;
    rect.bottom += Bounded(line.m_nDescent);
    if (HasPositions(line)) {
        const auto [first, last] = std::ranges::minmax(line.m_Positions);
        // Text may stick out of the frame on either side, so the area covers the frame's whole
        // length and whatever lies beyond it.
        rect.left = std::min(first, 0);
        rect.right = std::max(last, axes.length);
    }
    if (frame->m_nType == FrameType::textBox && !line.getNextInList())
        rect.bottom = std::max(rect.bottom, axes.depth);

    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const int32_t shadow = attr.borderSides & kBorderShadow ? attr.borderShadow : 0;
    const int32_t border = attr.borderSides ? Bounded(attr.borderWidth) / 2 + kBorderMargin + shadow : 0;
    // The margins are added before the turn to the page, so they follow vertical text. A border 40
    // wide with a shadow of 30 needs 20 + 20 + 30 = 70, which gives 400 along the line and 270
    // across it.
    rect.inflate(kMargin + std::max(kMargin, border), kMargin + border);
    return axes.toPage(rect);
}

}  // namespace kx

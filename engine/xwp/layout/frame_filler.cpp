#include "engine/xwp/layout/frame_filler.h"

#include <algorithm>
#include <span>

#include "engine/xwp/compose/line_edit.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/layout/frame_fit.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

namespace {

bool GoesWithText(const CFrame& frame) {
    return frame.m_nVertRelative == VertRelative::paragraph || frame.m_nVertRelative == VertRelative::line;
}
bool GoesWithItsLine(const CFrame& frame) {
    return frame.m_nVertRelative == VertRelative::line || frame.m_nHorzRelative == HorzRelative::text;
}

// Records the old and the new place of a frame that moves, because both may be outside of its line.
template <typename Move>
bool NoteMove(LayoutPass& pass, CFrame& frame, Move move) {
    CPage* const page = frame.m_pPage;
    const VxRect rect = frame.m_rcFrame;
    const VxRect before = getTurnedBounds(frame, BoundsMode::drawn);
    move();
    if (frame.m_pPage == page && frame.m_rcFrame == rect) return false;
    pass.noteChange(page, before);
    pass.noteChange(frame.m_pPage, getTurnedBounds(frame, BoundsMode::drawn));
    return true;
}

// Moves a frame whose content is laid out. What floats there may be kept within the page, and not move along.
void MoveWithContent(LayoutPass& pass, CPage* page, CFrame& frame, VxPoint corner) {
    if (NoteMove(pass, frame, [&] { moveFrameTo(pass.document, page, frame, corner); }))
        layOutContent(pass, frame);
}

bool EndsLine(const CLine& line) { return line.m_bParaEnd || line.endsWithSoftBreak(); }

// The line break depends on the following word, which may itself be broken, or have another page's number.
bool FollowingTextChanged(const CLine& line) {
    const CLine* at = &line;
    for (int32_t lines = 0, chars = 0; (lines < 2 || chars < 8) && !EndsLine(*at); ++lines) {
        at = at->getNextLine();
        if (!at) return lines == 0;
        if (at->m_bNeedsLayout || at->m_nComposedFor == 0) return true;
        chars += at->getCharCount();
    }
    return false;
}

}  // namespace

CLine* removeEmptyLinesFrom(CLine* line) {
    while (line && line->m_Chars.isEmpty()) {
        CLine* next = line->getNextLine();
        if (next || line->getPrevLine()) removeEmptyLine(*line);
        line = next;
    }
    return line;
}

bool dividesTables(const CFrame& holder) {
    return !holder.m_bVerticalText || holder.m_nType == FrameType::body;
}

FrameFiller::FrameFiller(LayoutPass& pass, CFrame& frame, std::vector<CWrapRect> obstacles)
    : m_pass(pass),
      m_document(pass.document),
      m_frame(frame),
      m_entered(pass, frame),
      m_axes(frame),
      m_obstacles(std::move(obstacles)),
      m_inAxes(m_obstacles) {
    for (CWrapRect& obstacle : m_inAxes) obstacle.rect = m_axes.toLines(obstacle.rect);
}

// ---- Lines

FrameFiller::Placed FrameFiller::place(CLine& line, const TableRoom& room) {
    YieldToNextTask();
    if (joinParagraph(line)) line.m_bNeedsLayout = true;
    const int32_t top = std::max(computeLineTop(m_document, m_frame, line), getTopBelowSides(line));
    const size_t placedBefore = m_placed.size();
    if (line.m_bParaStart || !line.getPrevInList()) placeParagraphObstacles(line, top);
    if (!room.mustPlace && leavesLowTable(placedBefore)) return Placed::refused;

    const int32_t oldTop = line.isPlaced() ? BoundedDepth(line.getTop()) : top;
    const int32_t oldBaseline = line.m_nBaseline;
    if (canShift(line, top)) {
        if (top == oldTop) return Placed::unchanged;
        line.m_nBaseline = BoundedDepth(int64_t{top} + line.m_nAscent);
        noteChange(line, oldTop, true);
        return Placed::shifted;
    }
    if (!compose(line, top, room)) return Placed::refused;
    noteChange(line, std::min(oldTop, top), line.m_nBaseline != oldBaseline || !line.getNextInList());
    return Placed::composed;
}

// Where a line begins that a web page puts below what floats beside the text; 0 for others.
int32_t FrameFiller::getTopBelowSides(const CLine& line) const {
    const CLine* above = line.getPrevInList();
    if (!above || !endsSides(*above)) return 0;
    const int32_t bottom = getBottomOfSides(*above);
    return bottom > 0 ? m_axes.toLines({0, 0, 0, bottom}).bottom : 0;
}

bool FrameFiller::canShift(const CLine& line, int32_t top) const {
    if (m_pass.recomposesAll || line.m_bNeedsLayout || !line.m_bPositionsValid || !line.isPlaced())
        return false;
    if (line.m_nComposedFor == 0 || line.m_nComposedFor != m_axes.length) return false;
    const VxRect band{-kMaxLength, top, kMaxLength, top + BandHeight(line.m_nAscent)};
    auto isInTheWay = [&](const CWrapRect& obstacle) { return Obstructs(obstacle, band); };
    return std::ranges::none_of(m_inAxes, isInTheWay) && !FollowingTextChanged(line);
}

bool FrameFiller::compose(CLine& line, int32_t top, const TableRoom& room) {
    std::span<const CWrapRect> obstacles;
    do {
        obstacles = m_inAxes;
        m_pass.getComposer().compose(line, top, obstacles);
        if (!room.mustPlace && holdsDeferred(line)) return false;
    } while (placeLineObstacles(line, top));

    const int32_t height = line.m_Holds.table ? kTableBandHeight : line.m_nAscent;
    if (room.mustPlace && line.getTop() > top && line.getTop() + height > room.bottom) {
        // It fits on no page, so it is placed here regardless of obstacles.
        obstacles = {};
        m_pass.getComposer().compose(line, top, obstacles);
        line.m_nComposedFor = 0;
    }
    if (line.m_Holds.table && dividesTables(m_frame)) {
        if (!placeTable(line, room)) return false;
        m_pass.getComposer().compose(line, top, obstacles);  // with its height, and its parts as they are now
    }
    placeAnchoredFrames(line);
    return true;
}

CLine* FrameFiller::fill(int32_t limit, bool mustPlace) {
    CLine* line = isOpen() && m_frame.getLineList() ? m_frame.getLineList()->getFirst() : nullptr;
    for (; (line = removeEmptyLinesFrom(line)) && line->getFrame() == &m_frame;
         line = line->getNextInList()) {
        const bool isForced = mustPlace && !line->getPrevInList();
        if (place(*line, {limit, isForced}) == Placed::refused) return line;
        if (line->m_Holds.tableContinuesNext && line->getNextInList()) return line->getNextInList();
        if (!isForced && !line->m_Holds.table && getLineBottom(m_frame, *line) > limit) return line;
    }
    return nullptr;
}

int32_t FrameFiller::getDepthBefore(const CLine* end) const {
    const CLineList* lines = m_frame.getLineList();
    const CLine* last = end ? end->getPrevInList() : lines ? lines->getLast() : nullptr;
    int32_t depth =
        last && last->isPlaced() ? BoundedDepth(getLineBottom(m_frame, *last)) : m_axes.insetBefore;
    for (const CFrame* frame : m_placed) {
        const CLine* anchor = last;
        while (anchor && anchor != frame->m_pAnchorLine) anchor = anchor->getPrevInList();
        if (anchor && GoesWithText(*frame)) depth = std::max(depth, m_axes.toLines(frame->m_rcFrame).bottom);
    }
    return BoundedDepth(int64_t{depth} + m_axes.insetAfter);
}

void FrameFiller::noteChange(const CLine& line, int32_t oldTop, bool movesFollowing) {
    const int32_t bottom = BoundedDepth(getLineBottom(m_frame, line));
    VxRect changed{std::min(line.m_Positions.front(), 0), std::min(oldTop, line.getTop()),
                   std::max(line.m_Positions.back(), m_axes.length), bottom};
    if (movesFollowing) changed.bottom = std::max(bottom, m_axes.depth);
    m_pass.noteChange(m_frame.m_pPage, m_axes.toPage(changed));
}

// ---- Anchored frames

bool FrameFiller::holdsDeferred(const CLine& line) const {
    return std::ranges::any_of(m_deferred, [&](int32_t id) {
        const CFrame* frame = m_document.m_Frames.findById(id);
        return frame && frame->m_pAnchorLine == &line;
    });
}

bool FrameFiller::placeTable(CLine& line, TableRoom room) {
    int32_t index = line.getCharCount() - 1;
    if (IsLineEndChar(*line.getChar(index))) --index;
    CFrame& table = *line.getChar(index)->getAnchoredFrame(&m_document);

    const FrameInsets& distance = table.m_rcWrapDist;
    VxRect place = m_axes.toPage({line.m_Positions[index], line.getTop(), 0, 0});
    if (m_frame.m_bVerticalText) {
        // In vertical text the table is not rotated: its width is the height of its line, and its rows run
        // along the column.
        if (!room.mustPlace && line.m_nBaseline > room.bottom) return false;
        place = m_axes.toPage({m_axes.insetStart, line.getTop(), m_axes.length, line.m_nBaseline});
        room = {.bottom = m_axes.length - m_axes.insetEnd, .mustPlace = true};
    }
    const VxPoint corner(place.left + Bounded(distance.left), place.top + Bounded(distance.top));
    if (room.bottom < kEndless) room.bottom += m_axes.toPage({0, 0, 0, 0}).top - Bounded(distance.bottom);
    return fitTable(m_pass, table, m_frame.m_pPage, corner, room);
}

// A frame is an obstacle for its whole paragraph, wherever its anchor is.
void FrameFiller::placeParagraphObstacles(CLine& first, int32_t top) {
    int32_t lookAhead = m_document.m_Frames.isEmpty() ? 0 : 4000;  // characters
    for (CLine* line = &first; line && lookAhead > 0; line = line->getNextLine()) {
        const int32_t count = std::min(line->getCharCount(), lookAhead);
        lookAhead -= count;
        for (int32_t i = mayHoldAnchors(*line) ? 0 : std::max(count - 1, 0); i < count; ++i) {
            const CTextChar& cell = *line->getChar(i);
            if (IsLineBreakChar(cell)) return;
            CFrame* frame = cell.getAnchoredFrame(&m_document);
            if (!frame || !IsWrapObstacle(*frame) || GoesWithItsLine(*frame)) continue;
            if (std::ranges::count(m_deferred, frame->getId()) > 0) continue;
            frame->m_pAnchorLine = line;
            frame->m_nAnchorIndex = i;
            // The place of the first line must not depend on its previous layout.
            first.m_bNeedsLayout = true;
            first.m_bPositionsValid = false;
            placeObstacle(*frame, first, top);
        }
    }
}

// Whether a floating table among the latest obstacles would run off the page. It is not divided, and goes to
// the next page with its paragraph.
bool FrameFiller::leavesLowTable(size_t firstObstacle) {
    if (m_frame.m_nType != FrameType::body || m_frame.m_bVerticalText) return false;
    const auto isTooLow = [&](const CFrame* frame) {
        return frame->getTable() && GoesWithText(*frame) && frame->getHeight() <= m_axes.depth &&
               frame->m_rcFrame.bottom > m_frame.m_pPage->m_Size.height;
    };
    const auto latest = std::span(m_placed).subspan(firstObstacle);
    if (std::ranges::none_of(latest, isTooLow)) return false;
    const auto isLatest = [&](const CWrapRect& obstacle) {
        return std::ranges::count(latest, obstacle.frameId, &CFrame::getId) > 0;
    };
    for (std::vector<CWrapRect>* obstacles : {&m_obstacles, &m_inAxes, &m_late})
        std::erase_if(*obstacles, isLatest);
    return true;
}

// True when there is a new obstacle for the line.
bool FrameFiller::placeLineObstacles(CLine& line, int32_t top) {
    bool isNew = false;
    for (int32_t i = 0; line.m_Holds.anchors && i < line.getCharCount(); ++i) {
        CFrame* frame = line.getChar(i)->getAnchoredFrame(&m_document);
        if (frame && IsWrapObstacle(*frame)) isNew |= placeObstacle(*frame, line, top);
    }
    return isNew;
}

bool FrameFiller::placeObstacle(CFrame& frame, CLine& line, int32_t top) {
    if (std::ranges::find(m_placed, &frame) != m_placed.end()) return false;
    m_placed.push_back(&frame);
    placeFloating(frame, line);

    const CWrapRect obstacle = GetWrapObstacle(frame);
    auto isSame = [&](const CWrapRect& other) { return other.frameId == obstacle.frameId; };
    std::erase_if(m_obstacles, isSame);
    std::erase_if(m_inAxes, isSame);
    m_obstacles.push_back(obstacle);
    m_inAxes.push_back(obstacle);
    m_inAxes.back().rect = m_axes.toLines(obstacle.rect);

    if (coversTextBefore(frame, line, top)) m_late.push_back(obstacle);
    return true;
}

// Whether the last obstacle, which is that of the frame, is in the way of lines that are already placed:
// above its own line, or in columns before this one.
bool FrameFiller::coversTextBefore(const CFrame& frame, const CLine& line, int32_t top) const {
    // Room that is made above for such a frame would move it on.
    if (GoesWithText(frame) && GoesWithItsLine(frame)) return false;
    if (const CLine* before = line.getPrevInList()) {
        const bool covers = GoesWithText(frame) ? m_axes.toLines(frame.m_rcFrame).top < before->m_nBaseline
                                                : m_inAxes.back().rect.top < top;
        if (covers) return true;
    }
    const CFrame* column = m_frame.m_nType == FrameType::body ? m_frame.getPrevInList() : nullptr;
    while (column && !column->m_rcFrame.intersects(m_obstacles.back().rect)) column = column->getPrevInList();
    return column;
}

void FrameFiller::placeFloating(CFrame& frame, CLine& line) {
    const auto move = [&] {
        moveFrameTo(m_document, m_frame.m_pPage, frame, computeAnchoredFrameRect(frame, line).topLeft());
    };
    NoteMove(m_pass, frame, [&] {
        move();
        layOutContent(m_pass, frame);
        // The place may depend on the size, and what floats in the frame on its place.
        move();
        layOutContent(m_pass, frame);
    });
}

void FrameFiller::placeAnchoredFrames(CLine& line) {
    for (int32_t i = 0; line.m_Holds.anchors && i < line.getCharCount(); ++i) {
        CFrame* frame = line.getChar(i)->getAnchoredFrame(&m_document);
        if (!frame || IsWrapObstacle(*frame)) continue;
        if (!frame->isInline()) {
            placeFloating(*frame, line);
        } else if (!frame->getTable() || !dividesTables(m_frame)) {
            // It is raised from the baseline of the text, which is drawn in the middle of the line's spacing.
            const VxPoint extent = GetInlineExtent(*frame);
            const int32_t length = m_frame.m_bVerticalText ? extent.y : extent.x;
            const int32_t height = m_frame.m_bVerticalText ? extent.x : extent.y;
            const int32_t x = line.m_Positions[i];
            const int32_t y = line.m_nBaseline + Bounded(getTextDrop(m_document, line)) -
                              static_cast<int16_t>(m_document.getCharAttr(*line.getChar(i)).verticalOffset);
            const VxRect box = m_axes.toPage({x, y - height, x + length, y});
            const FrameInsets& distance = frame->m_rcWrapDist;
            const VxPoint corner(box.left + Bounded(distance.left) +
                                     (extent.x - Bounded(frame->getWidth(FrameExtent::withDistances))) / 2,
                                 box.top + Bounded(distance.top) +
                                     (extent.y - Bounded(frame->getHeight(FrameExtent::withDistances))) / 2);
            MoveWithContent(m_pass, m_frame.m_pPage, *frame, corner);
        }
    }
}

}  // namespace kx

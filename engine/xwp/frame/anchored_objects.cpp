/*
 * Works out where anchored frames lie on the page, and how far they reach beyond their paragraphs.
 * computeAnchoredFrameRect adds a frame's offsets to the origins from anchor.h and then corrects
 * the place step by step, where later steps override earlier ones. The functions at the end give
 * the room that objects need above and below text, and VertOriginInText in turn uses them for its
 * origins. Frames at the sides are placed around the rectangles of those before them in the text,
 * so these must have their places first.
 */
#include "engine/xwp/frame/anchored_objects.h"

#include <algorithm>
#include <vector>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/endless_page.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/growing_box.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"

namespace kx {

namespace {

// Visits the floating frames of a line that are placed relative to their paragraph.
template <typename Visit>
void ForEachParagraphObject(const CWpDocument& document, const CLine& line, Visit visit) {
    if (!mayHoldAnchors(line)) return;
    for (const CTextChar& cell : line.m_Chars) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        if (frame && !frame->isInline() && frame->m_nVertRelative == VertRelative::paragraph) visit(*frame);
    }
}

// Where something of a size begins so that it lies between two edges, or else starts at the first.
int32_t KeepBetween(int32_t start, int32_t size, int32_t low, int32_t high) {
    // The lower edge wins when there is too little room. Between 0 and 1000, a size of 300 at 900
    // moves to 700, while a size of 1200 starts at 0.
    return std::max(std::min(start, WrapSub(high, size)), low);
}

// ---- Frames at the sides of a web page's column

bool IsAside(const CFrame& frame) { return !frame.isInline() && frame.m_nInlineAlign != InlineAlign::none; }

// Those that come before one, or all as far as this line, in the text of a column.
std::vector<const CFrame*> FramesAsideBefore(const CFrame* frame, const CLine& line) {
    constexpr int kMostLines = 100;
    std::vector<const CFrame*> before;
    const CLine* at = &line;
    for (int back = 0; at && back < kMostLines; ++back, at = at->getPrevInList()) {
        if (!mayHoldAnchors(*at)) continue;
        for (const CTextChar& cell : at->m_Chars) {
            const CFrame* other = cell.getAnchoredFrame(line.getDocument());
            // This leaves only the loop over one line's characters. Frames behind this one in its
            // line are left out, and the search goes on in the lines above.
            if (frame && other == frame) break;
            if (other && IsAside(*other) && other->m_pPage == line.getPage()) before.push_back(other);
        }
    }
    return before;
}

VxRect SpaceOf(const CFrame& frame) {
    VxRect space = frame.m_rcFrame;
    const FrameInsets& room = frame.m_rcWrapDist;
    space.inflateSides(room.left, room.top, room.right, room.bottom);
    return space;
}

// Beside the frames that reach down to it, or below them where there is no room.
VxPoint PlaceAside(const CFrame& frame, const CLine& line, const TextAxes& axes, VxPoint size, int32_t top) {
    const VxRect column = axes.toText(line.getFrame()->m_rcFrame);
    const std::vector<const CFrame*> others = FramesAsideBefore(&frame, line);
    const bool isLeft = frame.m_nInlineAlign == InlineAlign::left;
    // With this special offset the frame begins below all earlier ones of its own side, even where
    // there would be room beside them.
    for (const CFrame* other : others)
        if (frame.m_nPosX == kBelowOthersAside && other->m_nInlineAlign == frame.m_nInlineAlign)
            top = std::max(top, axes.toText(SpaceOf(*other)).bottom);
    // Say the column is 1000 wide, a left frame reaches to 400 and down to 500, and a right one
    // begins at 700 and ends at 300. A new left frame 500 wide finds 300 free at the top, goes
    // down to 300, where 600 are free, and is placed at (400, 300).
    for (;;) {
        int32_t left = column.left, right = column.right, next = INT32_MAX;
        for (const CFrame* other : others) {
            const VxRect taken = axes.toText(SpaceOf(*other));
            if (taken.top >= WrapAdd(top, size.y) || taken.bottom <= top) continue;
            if (other->m_nInlineAlign == InlineAlign::left)
                left = std::max(left, taken.right);
            else
                right = std::min(right, taken.left);
            next = std::min(next, taken.bottom);
        }
        // Once no frame is beside it, the place is accepted even if the column is too narrow. As
        // each round goes down to a bottom edge below the present top, the loop comes to an end.
        if (next == INT32_MAX || WrapSub(right, left) >= size.x)
            return {isLeft ? left : WrapSub(right, size.x), top};
        top = next;
    }
}

// ---- Their places

int32_t GetLeft(const CFrame& frame, CLine& line, const VxRect& column, int32_t width) {
    constexpr int32_t kCentreOffset = -1339;  // as an offset: over the middle of a narrower column
    if (frame.m_nHorzRelative == HorzRelative::text && frame.m_nPosX == kCentreOffset &&
        width > WrapSub(column.right, column.left)) {
        // In a column from 1000 to 5000, a frame 5000 wide starts at 500 and sticks out by 500 on
        // both sides.
        return WrapSub(column.left, WrapSub(width, WrapSub(column.right, column.left)) / 2);
    }
    return WrapAdd(getHorzOrigin(frame, &line).value_or(0), frame.m_nPosX);
}

int32_t GetTop(const CFrame& frame, CLine& line) {
    const bool isInText =
        frame.m_nVertRelative == VertRelative::paragraph || frame.m_nVertRelative == VertRelative::line;
    // It would cover the lines above, which have not made room for it.
    const bool staysDown = isInText && frame.m_nPosY < 0 && frame.m_nWrapMode == WrapMode::topAndBottom;
    return WrapAdd(getVertOrigin(frame, &line).value_or(0), staysDown ? 0 : frame.m_nPosY);
}

// A table that would run off the page begins higher, but not above its paragraph.
int32_t KeepTableOnPage(const CFrame& table, CLine& line, int32_t top) {
    const CFrame& column = *line.getFrame();
    const int32_t height = table.getHeight();
    const bool isOnPaper = column.m_nType == FrameType::body && !line.getDocument()->m_bContinuousView;
    // The page's edge decides whether the table moves, so one that only reaches into the bottom
    // margin stays.
    if (!isOnPaper || column.m_bVerticalText || table.m_nVertRelative != VertRelative::paragraph ||
        WrapAdd(top, height) <= column.m_pPage->m_Size.height)
        return top;
    const int32_t highest = getVertOrigin(table, &line).value_or(top);
    // With the column's bottom at 9000, a height of 3000 and the top at 7500, the table would go
    // up to 6000. If its paragraph begins at 6500 it stops there. It is not moved down.
    return std::min(top, std::max(highest, WrapSub(column.m_rcFrame.bottom, height)));
}

}  // namespace

VxRect computeAnchoredFrameRect(const CFrame& frame, CLine& line) {
    const CFrame* holder = line.getFrame();
    if (!holder) return frame.m_rcFrame;
    const TextAxes axes(holder);
    const VxRect around = axes.toText(holder->m_rcFrame), present = axes.toText(frame.m_rcFrame);
    // The size is that of the present rectangle, and only the place is worked out anew.
    const int32_t width = WrapSub(present.right, present.left), height = WrapSub(present.bottom, present.top);
    VxPoint place(GetLeft(frame, line, around, width), GetTop(frame, line));
    const bool isInColumn =
        frame.m_nHorzRelative == HorzRelative::column || frame.m_nHorzRelative == HorzRelative::text;
    // The search for earlier frames has to start where this one stands in the text, so its own
    // anchor line goes before `line`.
    if (isInColumn && IsAside(frame))
        place = PlaceAside(frame, frame.m_pAnchorLine ? *frame.m_pAnchorLine : line, axes, {width, height},
                           place.y);

    const CWpDocument* document = holder->getOwnerDocument();
    if (document && document->m_bCompatLayout) {
        // In this layout the holder must be on a page. In vertical text the page is turned as
        // well, so page.right below is its height.
        const CPageSize& size = holder->m_pPage->m_Size;
        const VxRect page = axes.toText({0, 0, size.width, size.height});
        const bool isWrappedPicture = frame.m_bPictureFrame && frame.m_nWrapMode != WrapMode::none;
        if (frame.m_nHorzRelative == HorzRelative::column || isWrappedPicture) {
            place.x = KeepBetween(place.x, width, 0, page.right);
        }
        // The place of a table may have been chosen before its height was known.
        const bool isTableOnPage = frame.getTable() && (frame.m_nVertRelative == VertRelative::page ||
                                                        frame.m_nVertRelative == VertRelative::margin);
        if (isTableOnPage && document->m_pDocFilter && !axes.isVertical())
            place.y = document->m_pDocFilter->alignedTop(frame, *holder->m_pPage).value_or(place.y);
        if ((isWrappedPicture || isTableOnPage) && holder->m_nType == FrameType::body) {
            place.y = KeepBetween(place.y, height, 0, page.bottom);
        } else if (isWrappedPicture && holder->m_nType == FrameType::cell) {
            // The cell grows down to it.
            const FrameInsets& margins = holder->m_rcTextInset;
            place.x = KeepBetween(place.x, width, WrapAdd(around.left, margins.left),
                                  WrapSub(around.right, margins.right));
            place.y = std::max(place.y, WrapAdd(around.top, margins.top));
        }
    }
    if (frame.getTable()) place.y = KeepTableOnPage(frame, line, place.y);
    if (movesBackOntoPage(frame) && !axes.isVertical()) {
        // The text is horizontal here, so the place is already in the page's axes. This return
        // comes before m_bKeepInside is looked at.
        VxRect own = frame.m_rcFrame;
        own.moveTo(place);
        return moveBackOntoPage(frame, own);
    }
    // Only left and top are held. A frame larger than its holder still sticks out at the right or
    // bottom.
    if (frame.m_bKeepInside) place = {std::max(place.x, around.left), std::max(place.y, around.top)};
    return axes.toPage({place.x, place.y, WrapAdd(place.x, width), WrapAdd(place.y, height)});
}

bool endsSides(const CLine& line) {
    const CTextChar* end = line.getLastChar();
    return end && end->getKind() == CharKind::text && IsLineEndChar(*end) && end->getSubKind() == kEndsSides;
}

int32_t getBottomOfSides(const CLine& line) {
    // Frames anchored in the line itself count too. The result is a position on the page, and 0
    // without such frames.
    int32_t bottom = 0;
    for (const CFrame* frame : FramesAsideBefore(nullptr, line))
        bottom = std::max(bottom, SpaceOf(*frame).bottom);
    return bottom;
}

int32_t getObjectsBottom(const CWpDocument& document, const CLine& line) {
    const int32_t frameTop = line.getFrame() ? line.getFrame()->m_rcFrame.top : 0;
    const int32_t end = WrapAdd(frameTop, WrapAdd(line.m_nBaseline, getSpacingBelow(document, line)));
    int32_t bottom = end;
    const CLine* at = &line;
    // The line itself may end with a break, as it does when VertOriginInText asks. Any earlier
    // line with a break belongs to the text before it and ends the walk.
    for (int32_t back = 0; at && back < kLinesWithObjects && (back == 0 || !at->endsWithBreak()); ++back) {
        ForEachParagraphObject(
            document, *at, [&](const CFrame& frame) { bottom = std::max(bottom, frame.m_rcFrame.bottom); });
        at = at->getPrevLine();
    }
    // How far the lowest object goes beyond the line's end: 500 for a bottom of 5600 and an end of
    // 5100. It is 0 if none does, as the maximum starts at the end.
    return WrapSub(bottom, end);
}

int32_t getObjectRise(const CWpDocument& document, const CLine& line) {
    // Offsets of -300 and -100 give a rise of 300, positive ones give 0.
    int32_t highest = 0;
    ForEachParagraphObject(document, line,
                           [&](const CFrame& frame) { highest = std::min(highest, frame.m_nPosY); });
    return WrapSub(0, highest);
}

int32_t getRiseOverTop(const CWpDocument& document, const CLine& line) {
    const CFrame* column = line.getFrame();
    const bool isAtTop = column && column->m_nType == FrameType::body && !line.getPrevInList();
    const CPage* paper = isAtTop ? getPaperOfEndlessPage(document) : nullptr;
    // The rise is limited to the paper's top margin: with 2000 and a margin of 1440 the text goes
    // down by 1440.
    return paper ? std::min(getObjectRise(document, line), std::max(paper->m_Setup.marginTop, 0)) : 0;
}

}  // namespace kx

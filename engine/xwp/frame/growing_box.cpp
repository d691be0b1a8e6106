/*
 * Places text boxes that grow with their words, and tells how much room the words have. The corner
 * of a box follows from its origin and offsets, the alignment of the text decides to which sides
 * it grows, and the result is then pushed back onto the page. The offsets keep the corner from
 * before that push, so they may differ from the box that is seen. BoxesInPlace makes them agree
 * for as long as it lives, and its destructor brings the old values back.
 */
#include "engine/xwp/frame/growing_box.h"

#include <algorithm>
#include <cstdlib>

#include "engine/api/protocol/document_kinds.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/endless_page.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/para_attr.h"

namespace kx {

namespace {

bool IsOnSlide(const CFrame& box) {
    const CWpDocument* document = box.getOwnerDocument();
    return document && document->m_bSlides;
}

// True only for a box with a page, which moveBackOntoPage relies on. It must also be outside any
// group, unrotated, with horizontal text, and anchored in body text if at all.
bool StandsUpright(const CFrame& box) {
    const CFrame* holder = box.m_pAnchorLine ? box.m_pAnchorLine->getFrame() : nullptr;
    const bool isOnPage = box.m_pPage && !box.isInline() && box.m_nInlineAlign == InlineAlign::none &&
                          (!holder || holder->m_nType == FrameType::body);
    return isOnPage && box.m_nType == FrameType::textBox && box.m_Fit.rule == Autofit::growFrame &&
           !box.m_bVerticalText && getAngleInText(box) == 0 && !(holder && holder->m_bVerticalText) &&
           !(box.getOwnerList() && box.getOwnerList()->getGroup());
}

// How many halves of what it grows by are on its left.
int32_t HalvesOnLeft(const CFrame& box) {
    // Counting in halves keeps the shares whole: 2 for all of the growth, 1 for half of it. The
    // first paragraph decides for the whole box, and outside slides a box grows to the right only.
    const CLine* line = box.getFirstLine();
    if (!IsOnSlide(box) || !line) return 0;
    const ParaAlign align = box.getOwnerDocument()->m_ParaAttrPool.get(line->m_nParaAttr).align;
    return align == ParaAlign::right ? 2 : align == ParaAlign::center ? 1 : 0;
}

int32_t HalvesAbove(const CFrame& box) {
    if (!IsOnSlide(box) || box.m_nTextAnchor == TextAnchor::top) return 0;
    return box.m_nTextAnchor == TextAnchor::bottom ? 2 : 1;
}

// The right edge, which is not seen in the continuous view.
int32_t EndOfPaper(const CWpDocument& document, const CFrame& box) {
    if (!box.m_pPage) return 0;
    const CPage* paper = box.m_pAnchorLine ? getPaperOfEndlessPage(document) : nullptr;
    const CFrame* column = paper ? box.m_pPage->m_pColumns->getFirst() : nullptr;
    // The paper is measured from the text column: with a width of 12000, a left margin of 1400 and
    // a column that starts at 200, it ends at 10800.
    return column ? WrapAdd(WrapSub(paper->m_Size.width, paper->m_Setup.marginLeft), column->m_rcFrame.left)
                  : box.m_pPage->m_Size.width;
}

}  // namespace

bool movesBackOntoPage(const CFrame& box) {
    // The endless page says nothing of where a box of the file is on the paper.
    const CWpDocument* document = box.getOwnerDocument();
    const bool isAsWideAsWords = box.m_Fit.autoWidth && document && !document->m_bContinuousView;
    return (isAsWideAsWords || (box.m_nEditFlags & kNewFrame)) && StandsUpright(box);
}

bool mayGrowWithWords(const CFrame& box) {
    constexpr int32_t kInset = 200;  // twips, without which the words are on the page
    const CPresetShape* shape = box.m_pShapeAttr.get();
    // StandsUpright has to come before the call below, which reads the page without a check.
    if (!shape || shape->m_rcText != shape->m_rcExtent || !StandsUpright(box)) return false;
    const VxRect within = moveBackOntoPage(box, box.m_rcFrame);
    return std::abs(within.left - box.m_rcFrame.left) <= kInset &&
           std::abs(within.top - box.m_rcFrame.top) <= kInset;
}

VxRect moveBackOntoPage(const CFrame& box, const VxRect& rect) {
    const CWpDocument* document = box.getOwnerDocument();
    const int32_t end = document ? EndOfPaper(*document, box) : box.m_pPage->m_Size.width;
    // The furthest corner at which the box still ends on the page; it is negative for a box larger
    // than the page.
    const VxPoint last(WrapSub(end, WrapSub(rect.right, rect.left)),
                       WrapSub(box.m_pPage->m_Size.height, WrapSub(rect.bottom, rect.top)));
    VxRect place = rect;
    // The limit of 0 is applied last, so too large a box starts at the edge and sticks out at the
    // far side. On a page 12000 wide, a box of 3000 at 10000 moves to 9000, and one of 13000 goes
    // to 0.
    place.moveTo({std::max(std::min(rect.left, last.x), 0), std::max(std::min(rect.top, last.y), 0)});
    return place;
}

VxPoint getOwnCorner(const CFrame& box) {
    CLine* line = box.m_pAnchorLine;
    const VxPoint corner(WrapAdd(getHorzOrigin(box, line).value_or(0), box.m_nPosX),
                         WrapAdd(getVertOrigin(box, line).value_or(0), box.m_nPosY));
    if (line) return corner;
    // Without an anchor, the offsets say nothing else about where it is.
    VxRect own = box.m_rcFrame;
    own.moveTo(corner);
    // The offsets are believed only if pushing their box back gives the place where the box is
    // now. Otherwise its actual corner counts.
    return moveBackOntoPage(box, own) == box.m_rcFrame ? corner : box.m_rcFrame.topLeft();
}

VxRect placeWithSize(CFrame& box, VxRect resized) {
    VxPoint corner = getOwnCorner(box);
    const VxPoint less(WrapSub(box.getWidth(), WrapSub(resized.right, resized.left)),
                       WrapSub(box.getHeight(), WrapSub(resized.bottom, resized.top)));
    // The difference is negative when the box grows, which moves the corner left or up. From 1000
    // to 1400 wide, centred text shifts it by -200 and text aligned right by -400. The product is
    // taken in 64 bits so that it cannot overflow.
    const VxPoint shift(static_cast<int32_t>(int64_t{less.x} * HalvesOnLeft(box) / 2),
                        static_cast<int32_t>(int64_t{less.y} * HalvesAbove(box) / 2));
    // Only boxes on slides get here, as the halves are 0 elsewhere. The offsets take the corner
    // before it is pushed back, so a box that shrinks again can return to its own place.
    if (shift != VxPoint()) {
        corner += shift;
        box.m_nPosX = WrapSub(corner.x, getHorzOrigin(box, nullptr).value_or(0));
        box.m_nPosY = WrapSub(corner.y, getVertOrigin(box, nullptr).value_or(0));
    }
    resized.moveTo(corner);
    return moveBackOntoPage(box, resized);
}

int32_t getRoomForWords(const CWpDocument& document, const CFrame& box) {
    const CPageSize page = box.m_pPage ? box.m_pPage->m_Size : CPageSize();
    if (box.m_bVerticalText) return WrapSub(page.height, box.m_rcFrame.top);
    const int32_t end = EndOfPaper(document, box);
    if (!movesBackOntoPage(box)) return WrapSub(end, box.m_rcFrame.left);
    const int32_t left = getOwnCorner(box).x, right = WrapAdd(left, box.getWidth());
    const int32_t halves = HalvesOnLeft(box), toEnd = WrapSub(end, left);
    // With the end at 12000 and a box from 2000 to 4000, text aligned left has 10000 and text
    // aligned right 4000. Centred text has twice the shorter way from the middle to an edge, here
    // 6000.
    const int32_t room = halves == 0   ? toEnd
                         : halves == 2 ? std::min(right, end)
                                       : std::min(WrapAdd(left, right), WrapAdd(toEnd, WrapSub(end, right)));
    // Near an edge there may be little or no room, but the box can be pushed back, so a minimum
    // applies that is no wider than the page.
    return std::max(room, std::min(kRoomForWords, page.width));
}

BoxesInPlace::BoxesInPlace(CWpDocument& document) {
    for (CFrame& frame : document.m_Frames) {
        if (!frame.m_pAnchorLine || !movesBackOntoPage(frame)) continue;
        const bool isAsInFile = getOwnCorner(frame) == frame.m_rcFrame.topLeft();
        // Offsets that already give the place of the box are left alone, unless the box is new.
        if (isAsInFile && !(frame.m_nEditFlags & kNewFrame)) continue;
        // The old values must be saved before updateAnchorOffsets replaces them. The frame is kept
        // as a pointer, so it has to outlive this object.
        m_before.push_back({&frame,
                            {frame.m_nPosX, frame.m_nPosY},
                            frame.m_nHorzRelative,
                            frame.m_nVertRelative,
                            frame.m_nInlineAlign});
        updateAnchorOffsets(frame);
    }
}

BoxesInPlace::~BoxesInPlace() {
    for (const auto& [frame, offset, across, down, align] : m_before) {
        // Whatever was set in these fields in the meantime is lost.
        frame->m_nPosX = offset.x;
        frame->m_nPosY = offset.y;
        frame->m_nHorzRelative = across;
        frame->m_nVertRelative = down;
        frame->m_nInlineAlign = align;
    }
}

}  // namespace kx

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

bool StandsUpright(const CFrame& box) {
    const CFrame* holder = box.m_pAnchorLine ? box.m_pAnchorLine->getFrame() : nullptr;
    const bool isOnPage = box.m_pPage && !box.isInline() && (!holder || holder->m_nType == FrameType::body);
    return isOnPage && box.m_nType == FrameType::textBox && box.m_Fit.rule == Autofit::growFrame &&
           box.m_nTextAnchor == TextAnchor::top && !box.m_bVerticalText && getAngleInText(box) == 0 &&
           !(holder && holder->m_bVerticalText) && !(box.getOwnerList() && box.getOwnerList()->getGroup());
}

// How many halves of what it grows by are on its left.
int32_t HalvesOnLeft(const CFrame& box) {
    const CWpDocument* document = box.getOwnerDocument();
    const CLine* line = box.getFirstLine();
    if (!document || !document->m_bSlides || !line) return 0;
    const ParaAlign align = document->m_ParaAttrPool.get(line->m_nParaAttr).align;
    return align == ParaAlign::right ? 2 : align == ParaAlign::center ? 1 : 0;
}

}  // namespace

bool movesBackOntoPage(const CFrame& box) {
    const CWpDocument* document = box.m_Fit.autoWidth ? box.getOwnerDocument() : nullptr;
    return ((document && document->m_bSlides) || (box.m_nEditFlags & kNewFrame)) && StandsUpright(box);
}

bool mayGrowWithWords(const CFrame& box) {
    constexpr int32_t kRounding = 40;  // of a slide's size in its file, in twips
    const CPresetShape* shape = box.m_pShapeAttr.get();
    if (!shape || shape->m_rcText != shape->m_rcExtent || !StandsUpright(box)) return false;
    const VxRect within = moveBackOntoPage(box, box.m_rcFrame);
    return std::abs(within.left - box.m_rcFrame.left) <= kRounding &&
           std::abs(within.top - box.m_rcFrame.top) <= kRounding;
}

VxRect moveBackOntoPage(const CFrame& box, const VxRect& rect) {
    const CPageSize& page = box.m_pPage->m_Size;
    const VxPoint last(WrapSub(page.width, WrapSub(rect.right, rect.left)),
                       WrapSub(page.height, WrapSub(rect.bottom, rect.top)));
    VxRect place = rect;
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
    return moveBackOntoPage(box, own) == box.m_rcFrame ? corner : box.m_rcFrame.topLeft();
}

VxRect placeWithSize(CFrame& box, VxRect resized) {
    VxPoint corner = getOwnCorner(box);
    const int32_t less = WrapSub(box.getWidth(), WrapSub(resized.right, resized.left));
    if (const int32_t shift = less * HalvesOnLeft(box) / 2; shift != 0) {
        corner.x = WrapAdd(corner.x, shift);
        box.m_nPosX = WrapSub(corner.x, getHorzOrigin(box, nullptr).value_or(0));
        box.m_nPosY = WrapSub(corner.y, getVertOrigin(box, nullptr).value_or(0));
    }
    resized.moveTo(corner);
    return moveBackOntoPage(box, resized);
}

int32_t getRoomForWords(const CWpDocument& document, const CFrame& box) {
    const CPageSize page = box.m_pPage ? box.m_pPage->m_Size : CPageSize();
    if (box.m_bVerticalText) return WrapSub(page.height, box.m_rcFrame.top);
    const CFrame* column = box.m_pAnchorLine ? box.m_pAnchorLine->getFrame() : nullptr;
    const CPage* paper = column ? getPaperOfEndlessPage(document) : nullptr;
    const int32_t end =
        paper ? WrapAdd(WrapSub(paper->m_Size.width, paper->m_Setup.marginLeft), column->m_rcFrame.left)
              : page.width;
    if (!movesBackOntoPage(box)) return WrapSub(end, box.m_rcFrame.left);
    const int32_t left = getOwnCorner(box).x, right = WrapAdd(left, box.getWidth());
    const int32_t halves = HalvesOnLeft(box), toEnd = WrapSub(end, left);
    const int32_t room = halves == 0   ? toEnd
                         : halves == 2 ? right
                                       : std::min(WrapAdd(left, right), WrapAdd(toEnd, WrapSub(end, right)));
    return std::max(room, std::min(kRoomForWords, page.width));
}

BoxesInPlace::BoxesInPlace(CWpDocument& document) {
    for (CFrame& frame : document.m_Frames) {
        if (!frame.m_pAnchorLine || !movesBackOntoPage(frame)) continue;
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
        frame->m_nPosX = offset.x;
        frame->m_nPosY = offset.y;
        frame->m_nHorzRelative = across;
        frame->m_nVertRelative = down;
        frame->m_nInlineAlign = align;
    }
}

}  // namespace kx

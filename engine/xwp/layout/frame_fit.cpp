#include "engine/xwp/layout/frame_fit.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/line_edit.h"
#include "engine/xwp/compose/picture_words.h"
#include "engine/xwp/compose/wrap_segments.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/group_geometry.h"
#include "engine/xwp/frame/growing_box.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/layout/frame_filler.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/layout/obstacles_above.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

namespace {

CPageSize PageSizeOf(const CFrame& frame) { return frame.m_pPage ? frame.m_pPage->m_Size : CPageSize(); }

// Places all lines without a lower limit, and returns their depth. Negative when this is not possible.
int32_t FillEndlessly(LayoutPass& pass, CFrame& frame) {
    ObstaclesAbove above(pass);
    for (int tries = 1;; ++tries) {
        FrameFiller filler(pass, frame, above.get());
        filler.fill();
        bool isRevised = false;
        for (const CWrapRect& late : filler.getLateObstacles()) isRevised |= above.add(late, tries);
        if (!isRevised) return filler.isOpen() ? filler.getDepthBefore(nullptr) : -1;
    }
}

bool HoldsPicture(const CWpDocument& document, const CLine& line) {
    return line.m_Holds.anchors && std::ranges::any_of(line.m_Chars, [&](const CTextChar& cell) {
               const CFrame* frame = cell.getAnchoredFrame(&document);
               return frame && frame->isInline();
           });
}

// A line is visible if most of it fits, and so is the upper part of a picture. The first one is always
// visible.
void HideOverflow(const CWpDocument& document, CFrame& frame) {
    const int32_t limit = computeBottomLimit(frame);
    const bool isCell = frame.m_nType == FrameType::cell;
    const int64_t percent = isCell ? 50 : 90;
    CLine* line = frame.getLineList()->getFirst();
    while (line && (line = line->getNextInList())) {
        const bool isCutPicture = isCell && line->getTop() < limit && HoldsPicture(document, *line);
        if (line->m_Holds.table || isCutPicture || line->getTop() + line->m_nAscent * percent / 100 < limit)
            continue;
        return resetLinesFrom(*line);
    }
}

// Frames at a fixed place on the page stay there.
bool MovesWithText(const CFrame& frame) {
    return frame.isInline() || frame.m_nVertRelative == VertRelative::paragraph ||
           frame.m_nVertRelative == VertRelative::line;
}

void MoveAnchoredFrames(LayoutPass& pass, const CLine& line, VxPoint by) {
    for (int32_t i = 0; line.m_Holds.anchors && i < line.getCharCount(); ++i) {
        CFrame* frame = line.getChar(i)->getAnchoredFrame(&pass.document);
        if (!frame || !MovesWithText(*frame)) continue;
        moveFrameBy(pass.document, line.getPage(), *frame, by.x, by.y);
        // A frame may reach beyond the one whose text it is anchored in.
        pass.noteChange(line.getPage(), getTurnedBounds(*frame, BoundsMode::drawn));
    }
}

void Resize(LayoutPass& pass, CFrame& frame, const VxRect& rect) {
    if (rect == frame.m_rcFrame) return;
    pass.noteChange(frame.m_pPage, getTurnedBounds(frame, BoundsMode::drawn));
    frame.setRect(rect);
    pass.noteChange(frame.m_pPage, getTurnedBounds(frame, BoundsMode::drawn));
}

// ---- Text boxes

// Where a box of the size of `fitted` belongs. The edge where its text begins stays in its place, also on a
// turned box; on slides it is the middle or the lower edge if the text stands there.
VxRect PlaceAroundText(const LayoutPass& pass, CFrame& frame, VxRect fitted) {
    if (movesBackOntoPage(frame)) return placeWithSize(frame, fitted);
    // The offsets of an anchored frame name its corner.
    if (frame.m_pAnchorLine) return fitted;
    if (pass.document.m_bSlides && frame.m_nTextAnchor != TextAnchor::top && !frame.m_bVerticalText) {
        const int32_t less = frame.getHeight() - fitted.height();
        fitted.offset(0, frame.m_nTextAnchor == TextAnchor::middle ? less / 2 : less);
        if (getAngleInText(frame) == 0 && frame.m_pPage &&
            moveBackOntoPage(frame, frame.m_rcFrame) == frame.m_rcFrame)
            return moveBackOntoPage(frame, fitted);
    }
    VxPoint way = RotatePoint(getAngleInText(frame), frame.m_rcFrame.center(), fitted.center());
    way -= fitted.center();
    return fitted.offsetByPoint(way);
}

VxPoint StartOfText(const CFrame& frame) { return FrameAxes(frame).toPage({0, 0, 0, 0}).topLeft(); }

// The tables and pictures in its text go along with it.
void ResizeAroundText(LayoutPass& pass, CFrame& frame, const VxRect& fitted) {
    const VxPoint before = StartOfText(frame);
    Resize(pass, frame, PlaceAroundText(pass, frame, fitted));
    VxPoint way = StartOfText(frame);
    way -= before;
    for (const CLine& line : *frame.getLineList()) MoveAnchoredFrames(pass, line, way);
}

// The mark of a page break, which is as wide as any line.
bool IsBreakAlone(const CLine& line) {
    const CTextChar* mark = line.getFirstChar();
    return mark && mark->code == '\f' && IsPlainTextCharacter(*mark);
}

int32_t WidestTableIn(const CWpDocument& document, const CFrame& frame) {
    int32_t width = 0;
    for (const CFrame* held : frame.getHeldFrames(document))
        if (held->getTable() && held->isInline()) width = std::max(width, held->getWidth());
    return width;
}

// How wide a box of its longest line is, with lines that may be as long as this.
int32_t MeasureWords(LayoutPass& pass, CFrame& frame, int32_t room) {
    const VxRect before = frame.m_rcFrame;
    const FrameAxes axes(frame);
    frame.m_rcFrame = axes.toPage({0, 0, room, axes.depth});
    FillEndlessly(pass, frame);
    int32_t length = 0;
    for (const CLine& line : *frame.getLineList()) {
        if (line.m_Positions.empty() || IsBreakAlone(line)) continue;
        const auto [first, last] = std::ranges::minmax(line.m_Positions);
        const int32_t indents = room - getLineIndentAndWidth(pass.document, frame, line).width;
        length = std::max(length, indents + (line.getCharCount() == 1 ? std::max(last - first, line.m_nAscent)
                                                                      : last - first));
    }
    frame.m_rcFrame = before;
    return length;
}

int32_t MeasureUnbrokenWords(LayoutPass& pass, CFrame& frame, int32_t room) {
    frame.m_Fit.noWrap = true;
    return MeasureWords(pass, frame, room + 1);  // lines that were composed for the room may be broken there
}

// A box whose file breaks no line of it, and fits it to its text, is as wide as its words.
void noteWidthAsRead(LayoutPass& pass, CFrame& frame) {
    const bool isAsRead = frame.m_nShapeId != 0 && !(frame.m_nEditFlags & kTextEdited);
    if (!isAsRead || !frame.m_Fit.noWrap || !mayGrowWithWords(frame)) return;
    std::optional<int32_t>& spare = frame.m_pShapeAttr->m_nSpareWidth;
    if (spare) return;
    frame.m_Fit.autoWidth = true;
    const int32_t room = getRoomForWords(pass.document, frame);
    const int32_t length = MeasureUnbrokenWords(pass, frame, room);
    frame.m_Fit.autoWidth = length <= room;
    if (frame.m_Fit.autoWidth) spare = frame.getWidth() - length;
}

// Makes it as wide as its longest line, limited by the page, or by the text in which it stands. Words are
// broken at the page's edge; for a table, the box moves back from there.
void fitTextBoxWidth(LayoutPass& pass, CFrame& frame) {
    const CFrame* holder =
        frame.isInline() && frame.m_pAnchorLine ? frame.m_pAnchorLine->getFrame() : nullptr;
    int32_t room = holder ? FrameAxes(*holder).length : getRoomForWords(pass.document, frame);
    if (const int32_t table = movesBackOntoPage(frame) ? WidestTableIn(pass.document, frame) : 0; table > 0) {
        const FrameInsets& inset = frame.m_rcTextInset;
        room =
            std::clamp(table + inset.left + inset.right, room, std::max(frame.m_pPage->m_Size.width, room));
    }
    if (room <= 0) return;

    const CPresetShape* shape = frame.m_pShapeAttr.get();
    const bool isOfFile = shape && shape->m_nSpareWidth.has_value();
    const int32_t spareInFile = isOfFile ? *shape->m_nSpareWidth : 0;
    const bool wasUnbroken = frame.m_Fit.noWrap, isOnSlide = pass.document.m_bSlides;
    int32_t length = isOnSlide ? MeasureUnbrokenWords(pass, frame, room) : kEndless;
    // A box of a file keeps its place and width until its words change.
    if (isOnSlide && isOfFile && wasUnbroken && length + spareInFile == frame.getWidth()) return;
    if (length > room) {
        frame.m_Fit.noWrap = false;
        length = MeasureWords(pass, frame, room);
    }
    // Others measure the same text a little wider, and would break its last word off.
    constexpr int32_t kSparePart = 50;
    const int32_t spare = isOfFile ? spareInFile : length / kSparePart;
    int32_t width = std::clamp(length + spare, 1, room);
    const FrameAxes axes(frame);
    // The middle of centred text stays where it is.
    if (isOnSlide && (width - axes.length) % 2 != 0) width += width < room ? 1 : -1;
    ResizeAroundText(pass, frame, axes.toPage({0, 0, width, axes.depth}));
}

void fitFrameToText(LayoutPass& pass, CFrame& frame) {
    int32_t depth = FillEndlessly(pass, frame);
    if (depth < 0) return;
    if (frame.m_pShapeAttr) depth = std::max(depth, frame.m_pShapeAttr->m_nLeastHeight);
    const CPageSize page = PageSizeOf(frame);
    const int32_t limit = pass.document.m_bContinuousView ? kEndless
                          : frame.m_bVerticalText         ? page.width
                                                          : page.height;
    const FrameAxes axes(frame);
    ResizeAroundText(pass, frame, axes.toPage({0, 0, axes.length, std::min(depth, limit)}));
    if (depth <= limit) return;
    if (!frame.m_Fit.mayOverflow) HideOverflow(pass.document, frame);
    applyVerticalAlignment(pass, frame, depth);
}

// Of the text as it was laid out last; -1 when it was not.
int32_t HeightOfText(const CFrame& frame) {
    const CLine *first = frame.getFirstLine(), *last = frame.getLastLine();
    return last && first->isPlaced() && last->isPlaced()
               ? WrapSub(WrapAdd(last->m_nBaseline, last->m_nDescent), first->getTop())
               : -1;
}

void LayOutTextBox(LayoutPass& pass, CFrame& frame) {
    const VxRect before = frame.m_rcFrame;
    const int32_t height = HeightOfText(frame);
    frame.m_rcFrame.normalize();
    noteWidthAsRead(pass, frame);
    if (frame.m_Fit.autoWidth) fitTextBoxWidth(pass, frame);
    // The shape of a slide keeps the size in the file until an edit makes its text higher or lower.
    const bool isSizeAsRead =
        frame.m_nShapeId != 0 && (frame.m_nEditFlags & ~(kTextEdited | kTextRestructured)) == 0;
    const bool grows = frame.m_Fit.rule == Autofit::growFrame;
    if (!grows || isSizeAsRead) layOutFixedText(pass, frame);
    if (grows && !(isSizeAsRead && (frame.m_nEditFlags == 0 || HeightOfText(frame) == height)))
        fitFrameToText(pass, frame);
    if (frame.m_rcFrame != before) growGroupParents(frame, before);
}

// ---- Headers and footers grow towards the text, up to half the page

// Text of a footer goes around what floats at a place on the page, for which the footer may need another
// height, and so begin elsewhere. What results must not depend on the height that it had.
bool HasTextAround(const CWpDocument& document, const CFrame& frame) {
    const std::vector<CFrame*> held = frame.getHeldFrames(document);
    return std::ranges::any_of(
        held, [](const CFrame* each) { return IsWrapObstacle(*each) && !MovesWithText(*each); });
}

void fitPageFurniture(LayoutPass& pass, CFrame& frame) {
    constexpr int32_t kRoomForText = 720;
    constexpr int kMostTries = 4;
    const VxRect before = frame.m_rcFrame;
    const bool isHeader = frame.m_nType == FrameType::header;
    const int32_t most = std::max(PageSizeOf(frame).height / 2 - kRoomForText, 0);
    const auto rectFor = [&](int32_t depth) {
        VxRect rect = before;
        const int32_t height = std::min(depth, most);
        if (isHeader)
            rect.bottom = WrapAdd(rect.top, height);
        else
            rect.top = WrapSub(rect.bottom, height);
        return rect;
    };

    const bool startsAnew = !isHeader && !frame.m_bVerticalText && HasTextAround(pass.document, frame);
    if (startsAnew) frame.m_rcFrame = rectFor(0);
    int32_t depth = FillEndlessly(pass, frame);
    for (int tries = 1; startsAnew && tries < kMostTries && depth >= 0; ++tries) {
        const VxRect wanted = rectFor(depth);
        if (wanted == frame.m_rcFrame) break;
        frame.m_rcFrame = wanted;
        depth = FillEndlessly(pass, frame);
    }
    const int32_t filledTop = std::exchange(frame.m_rcFrame, before).top;
    if (depth < 0 || frame.m_bVerticalText) return;

    const VxRect rect = rectFor(depth);
    Resize(pass, frame, rect);
    if (rect.top != filledTop) FillEndlessly(pass, frame);  // for the frames in its text
    if (depth > most) HideOverflow(pass.document, frame);
}

void FitPictureWords(LayoutPass& pass, CPictureFrame& picture) {
    const CLine* line = picture.m_pAnchorLine;
    const CTextChar* anchor = line ? line->getChar(picture.m_nAnchorIndex) : nullptr;
    if (!anchor) return;
    const FrameAxes column(*line->getFrame());
    const int32_t room =
        getRoomForObjects(pass.document, *line, column.length - column.insetStart - column.insetEnd);
    const VxRect before = getTurnedBounds(picture, BoundsMode::drawn);
    if (!fitPictureWords(pass.document, picture, pass.document.getCharAttr(*anchor), room)) return;
    pass.noteChange(picture.m_pPage, before);
    pass.noteChange(picture.m_pPage, getTurnedBounds(picture, BoundsMode::drawn));
}

void LayOutAnew(LayoutPass& pass, CFrame& frame) {
    if (CPictureFrame* picture = AsPictureFrame(&frame); picture && picture->hasSizeOfWords()) {
        FitPictureWords(pass, *picture);
    } else if (const CFrameList* members = frame.getChildren()) {
        const LayoutPass::Entered entered(pass, frame);
        if (!entered) return;
        for (CFrame& member : *members) layOutContent(pass, member);
    } else if (frame.getTable()) {
        fitTable(pass, frame, frame.m_pPage, frame.m_rcFrame.topLeft(), {});
    } else if (!frame.getLineList() || frame.getLineList()->isEmpty() || IsFlowFrame(frame.m_nType)) {
        return;
    } else if (frame.m_nType == FrameType::header || frame.m_nType == FrameType::footer) {
        fitPageFurniture(pass, frame);
    } else {
        LayOutTextBox(pass, frame);
    }
}

}  // namespace

void layOutContent(LayoutPass& pass, CFrame& frame) {
    if (pass.isLaidOut(frame)) return;
    LayOutAnew(pass, frame);
    pass.noteLaidOut(frame);
}

void layOutFixedText(LayoutPass& pass, CFrame& frame) {
    const int32_t depth = frame.getLineList() ? FillEndlessly(pass, frame) : -1;
    if (depth < 0) return;
    if (!frame.m_Fit.mayOverflow) HideOverflow(pass.document, frame);
    applyVerticalAlignment(pass, frame, depth);
}

void applyVerticalAlignment(LayoutPass& pass, CFrame& frame, int32_t depth) {
    const CLineList* lines = frame.getLineList();
    if (frame.m_nTextAnchor == TextAnchor::top || !lines || lines->isEmpty() || !lines->getLast()->isPlaced())
        return;
    const FrameAxes axes(frame);
    const int32_t slack = axes.depth - depth;
    // On slides, text that is too long extends beyond its box on both sides.
    if (slack == 0 || (slack < 0 && !(pass.document.m_bSlides && frame.m_Fit.mayOverflow))) return;

    shiftLines(pass, frame, nullptr, frame.m_nTextAnchor == TextAnchor::middle ? slack / 2 : slack);
    pass.noteChange(frame.m_pPage,
                    axes.toPage({0, std::min(slack, 0), axes.length, std::max(depth, axes.depth)}));
}

void shiftLines(LayoutPass& pass, CFrame& frame, const CLine* end, int32_t shift) {
    const FrameAxes axes(frame);
    VxPoint onPage = axes.toPage({0, shift, 0, shift}).topLeft();
    onPage -= axes.toPage({0, 0, 0, 0}).topLeft();
    for (CLine* line = frame.getFirstLine(); line && line != end; line = line->getNextInList()) {
        line->m_nBaseline = BoundedDepth(int64_t{line->m_nBaseline} + shift);
        if (!line->isPlaced()) ++line->m_nBaseline;  // kUnplaced is no valid position
        MoveAnchoredFrames(pass, *line, onPage);
    }
}

}  // namespace kx

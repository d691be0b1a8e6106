// Where a frame is, and how far it reaches.

#include <algorithm>
#include <cmath>

#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frames_in.h"
#include "engine/xwp/frame/group_geometry.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/frame/text_room.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"

namespace kx {

// ---- Size

static int32_t LineWidthOf(const CFrame& frame) {
    if (frame.m_nType == FrameType::group) return getGroupLineWidth(frame);
    if (frame.m_pShapeAttr) return frame.m_pShapeAttr->m_Stroke.width;
    // The line around a picture counts once for each side, so one of 20 twips adds 40 to the width
    // and to the height.
    return WrapAdd(frame.getObjectLineWidth(), frame.getObjectLineWidth());
}
static int32_t LineWidthIn(FrameExtent extent, const CFrame& frame) {
    return extent == FrameExtent::withDistancesAndLine ? LineWidthOf(frame) : 0;
}

int32_t CFrame::getObjectLineWidth() const {
    // A drawn rectangle has the same type as a picture, so the flag must be checked too. A stroke
    // that is not visible counts as no line.
    const bool isPicture = m_bPictureFrame && m_nType == FrameType::rectangle;
    const CDrawObject* drawing = isPicture ? getDrawObject() : nullptr;
    return drawing && drawing->m_Stroke.isVisible() ? drawing->m_Stroke.width : 0;
}

int32_t CFrame::getWidth(FrameExtent extent) const {
    if (extent == FrameExtent::frame) return WrapSub(m_rcFrame.right, m_rcFrame.left);
    // With a frame 1000 wide and distances of 100 on the left and right, withDistances gives 1200.
    // If its shape attributes have a stroke of 20, withDistancesAndLine gives 1220.
    const VxRect rect = getWrapRect();
    return WrapAdd(WrapSub(rect.right, rect.left), LineWidthIn(extent, *this));
}

int32_t CFrame::getHeight(FrameExtent extent) const {
    if (extent == FrameExtent::frame) return WrapSub(m_rcFrame.bottom, m_rcFrame.top);
    const VxRect rect = getWrapRect();
    return WrapAdd(WrapSub(rect.bottom, rect.top), LineWidthIn(extent, *this));
}

static void Grow(VxRect& rect, const FrameInsets& insets) {
    rect.inflateSides(insets.left, insets.top, insets.right, insets.bottom);
}

VxRect CFrame::getWrapRect() const {
    VxRect rect = m_rcFrame;
    Grow(rect, m_rcWrapDist);
    return rect;
}

float CFrame::getAspectRatio() {
    // 0 means not computed yet. A frame without height leaves it at 0, which avoids a division by
    // zero and lets a later call try again. 2880 by 1440 gives 2.
    if (m_fAspectRatio == 0 && getHeight() != 0) {
        m_fAspectRatio = std::fabs(static_cast<float>(getWidth()) / static_cast<float>(getHeight()));
    }
    return m_fAspectRatio;
}

// Setting 0 makes the next getAspectRatio compute the ratio from the rectangle again.
void CFrame::setAspectRatio(float ratio) { m_fAspectRatio = std::fabs(ratio); }

bool CFrame::wrapsText() const {
    const CFrameList* members = getChildren();
    // Members answer by the same method, so a wrapping frame is found at any depth of nested
    // groups.
    return m_nWrapMode != WrapMode::none ||
           (members && std::any_of(members->begin(), members->end(),
                                   [](const CFrame& member) { return member.wrapsText(); }));
}

// ---- Reach

// Callouts and other shapes that extend beyond their box.
static bool ReachesOut(int32_t kind) {
    // The range checks rely on the numeric order of the preset shape constants.
    return (kind >= msosptCallout1 && kind <= msosptAccentBorderCallout3) ||
           (kind >= msosptWedgeRectCallout && kind <= msosptWedgeEllipseCallout) ||
           (kind >= msosptAccentCallout90 && kind <= msosptAccentBorderCallout90) ||
           kind == msosptCircularArrow || kind == msosptCloudCallout;
}

static void AddShadow(const CDrawAttr& look, VxRect& bounds) {
    if (!look.m_Shadow) return;
    // The shadow is a copy of the bounds as they are so far, moved and then widened by its blur.
    // For 0 to 1000, an offset of 100 and a blur of 50 make it 50 to 1150, and the union 0 to
    // 1150.
    VxRect shadow = bounds;
    shadow.offsetByPoint(look.m_Shadow->offset);
    shadow.inflate(look.m_Shadow->blur, look.m_Shadow->blur);
    bounds.unite(shadow);
}

static void AddShapeExtent(const CFrame& frame, const CPresetShape& shape, VxRect& bounds) {
    constexpr int32_t kOutreach = 1440, kArrowReach = 150, kMinLineReach = 20;
    // The stored extent is relative to the frame, so it is moved to the page. It replaces both the
    // box and the computed shadow.
    if (shape.m_EffectExtent)
        bounds = frame.rectToPage(*shape.m_EffectExtent);
    else
        AddShadow(shape, bounds);
    const CStrokeAttr& stroke = shape.m_Stroke;
    // Half of the line lies outside the edge, but at least 20 twips are allowed for it. A width of
    // 30 gives 20, and an arrow of size 2 then adds 300, which makes 320. Shapes that reach out
    // take the fixed 1440 in place of the line's share.
    int32_t reach = stroke.width != 0 ? std::max(stroke.width / 2, kMinLineReach) : 0;
    if (ReachesOut(shape.m_nKind)) reach = kOutreach;
    reach += kArrowReach * std::max(stroke.start.size, stroke.end.size);
    bounds.inflate(reach, reach);
}

void CFrame::getBoundingRect(VxRect& bounds, BoundsMode mode) const {
    bounds = m_rcFrame;
    if (mode == BoundsMode::frame) return;
    if (IsDrawingFrame(m_nType)) {
        if (const CDrawObject* drawing = getDrawObject()) {
            drawing->inflateRectForStroke(bounds);
            AddShadow(*drawing, bounds);
        }
    } else if (IsTextFrame(m_nType) && m_nType != FrameType::cell && m_pShapeAttr) {
        AddShapeExtent(*this, *m_pShapeAttr, bounds);
    } else if (const CFrameList* members = getChildren()) {
        members->getBoundsUnion(bounds, BoundsMode::drawn);
    }
    // An effect extent replaces the box and may be smaller than it, so the frame itself is added
    // again.
    bounds.unite(m_rcFrame);
    bounds.inflateSides(0, 0, 1, 1);

    if (mode == BoundsMode::redraw) {
        constexpr int32_t kMargin = 2000;
        Grow(bounds, m_rcWrapDist);
        bounds.inflate(kMargin, kMargin);
    }
}

void CFrame::getBoundsWithText(VxRect& bounds, BoundsMode mode) const {
    getBoundingRect(bounds, mode);
    if (const CFrameList* members = getChildren())
        for (const CFrame& member : *members) bounds.unite(getTurnedBounds(member, BoundsMode::drawn));
    const CLine* first = getFirstLine();
    // That the first line is placed also ends the walk back from the last line below, which has no
    // other stop.
    if (!first || !first->isPlaced()) return;
    // Lines that would not be seen have no place. The first one and tables are seen in a box of any size.
    const CLine* last = getLastLine();
    while (!last->isPlaced()) last = last->getPrevInList();
    // The baseline of vertical text is measured across the frame, here from both sides. For a
    // frame from 1000 to 2000 and a baseline of 1300, the bounds reach at least from 700 to 2300.
    if (m_bVerticalText) {
        bounds.left = std::min(bounds.left, WrapSub(m_rcFrame.right, last->m_nBaseline));
        bounds.right = std::max(bounds.right, WrapAdd(m_rcFrame.left, last->m_nBaseline));
    } else {
        bounds.top = std::min(bounds.top, WrapAdd(m_rcFrame.top, first->getTop()));
        // At least a third of the ascent is kept below the baseline: an ascent of 240 with a
        // descent of 60 gives 80.
        const int32_t belowBaseline = std::max(last->m_nDescent, last->m_nAscent / 3);
        bounds.bottom =
            std::max(bounds.bottom, WrapAdd(m_rcFrame.top, WrapAdd(last->m_nBaseline, belowBaseline)));
    }
    for (const CLine* line = m_Fit.noWrap && !m_bVerticalText ? first : nullptr; line;
         line = line->getNextInList()) {
        // minmax needs at least one element. It is used because the smallest and largest positions
        // need not be the first and last.
        if (line->m_Positions.empty()) continue;
        const auto [start, end] = std::ranges::minmax(line->m_Positions);
        bounds.left = std::min(bounds.left, WrapAdd(m_rcFrame.left, start));
        bounds.right = std::max(bounds.right, WrapAdd(m_rcFrame.left, end));
    }
}

bool CFrame::isTextOverflowing() const {
    const CLine* last = getLastLine();
    if (!last) return false;
    // A last line without a place did not fit into the box.
    if (!last->isPlaced()) return true;
    const int32_t bottom = getLineBottom(*this, *last);
    return m_bVerticalText ? WrapSub(m_rcFrame.right, WrapAdd(m_rcTextInset.left, bottom)) < m_rcFrame.left
                           : WrapAdd(m_rcFrame.top, WrapAdd(m_rcTextInset.bottom, bottom)) > m_rcFrame.bottom;
}

// ---- Place

void CFrame::setRect(const VxRect& rect, bool updateText) {
    const int32_t width = getWidth(), height = getHeight();
    // Read before the rectangle changes, and put back before refitText, which fits them to the
    // form at its new size.
    const FrameInsets textInsets = updateText ? getOwnTextInsets(*this) : m_rcTextInset;
    m_rcFrame = rect;
    m_rcTextInset = textInsets;
    if (updateText) refitText();
    // A mere move keeps the cached image, since only the size matters to it.
    if (getWidth() != width || getHeight() != height) invalidateCache();
}

void CFrame::updateTextRect() { fitTextIntoForm(*this, m_rcTextInset); }

void CFrame::refitText() {
    updateTextRect();
    CWpDocument* document = getOwnerDocument();
    CLine* first = getFirstLine();
    // Off a page there is no document and so no reflow, but the insets are already updated.
    if (document && first) document->observer().reflow(first);
}

void CFrame::moveTo(const VxRect& rect) {
    // The shift must be taken before setRect overwrites the old corner.
    const int32_t dx = WrapSub(rect.left, m_rcFrame.left), dy = WrapSub(rect.top, m_rcFrame.top);
    setRect(rect);
    if (const CWpDocument* document = getOwnerDocument()) {
        // Held frames are shifted and never scaled, even if the new rectangle has another size.
        // Their size stays, so setRect and its cache check are not needed.
        for (CFrame* frame : getHeldFrames(*document)) frame->m_rcFrame.offset(dx, dy);
    } else {  // what hangs in its text comes to its place with the text, once that is on a page
        forEachPartOf(*this, [&](CFrame& part) {
            if (&part != this) part.m_rcFrame.offset(dx, dy);
        });
    }
}

void CFrame::fitToPageArea(const CWpDocument& document) {
    const CPage* page = document.m_bContinuousView ? document.m_AltPages.getPage(1) : nullptr;
    // Sizes of 0 or less would spoil the divisions below.
    if (!page || getWidth() <= 0 || getHeight() <= 0) return;
    const double width = page->m_Setup.getTextWidth(page->m_Size);
    const double height = page->m_Setup.getTextHeight(page->m_Size);
    // The limit of 1.0 keeps small frames from growing. A frame of 12000 by 6000 in a text area of
    // 9000 by 12000 is scaled by 0.75 to 9000 by 4500, with its top left corner in place.
    const double scale = std::min({1.0, width / getWidth(), height / getHeight()});
    setRect({m_rcFrame.left, m_rcFrame.top, WrapAdd(m_rcFrame.left, ToInt(getWidth() * scale)),
             WrapAdd(m_rcFrame.top, ToInt(getHeight() * scale))});
}

}  // namespace kx

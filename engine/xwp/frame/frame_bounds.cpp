// Where a frame stands and how far it reaches, what a touch hits, and its mirror image.

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/xwp/edit/cmd_engine.h"
#include "engine/xwp/frame/draw_object.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/group_geometry.h"
#include "engine/xwp/frame/preset_shape.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/layout/line_metrics.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

// ---- Size

static int32_t LineWidthOf(const CFrame& frame) {
    if (frame.m_nType == FrameType::group) return getGroupLineWidth(frame);
    if (frame.m_pShape) return frame.m_pShape->m_Stroke.width;
    const bool isPicture = frame.m_bPictureFrame && frame.m_nType == FrameType::rectangle;
    const CDrawObject* drawing = isPicture ? frame.getDrawObject() : nullptr;
    return drawing ? WrapAdd(drawing->m_Stroke.width, drawing->m_Stroke.width) : 0;
}

int32_t CFrame::getWidth(bool withDistances, bool withLine) const {
    if (!withDistances) return WrapSub(m_rcFrame.right, m_rcFrame.left);
    const VxRect rect = getWrapRect();
    return WrapAdd(WrapSub(rect.right, rect.left), withLine ? LineWidthOf(*this) : 0);
}

int32_t CFrame::getHeight(bool withDistances, bool withLine) const {
    if (!withDistances) return WrapSub(m_rcFrame.bottom, m_rcFrame.top);
    const VxRect rect = getWrapRect();
    return WrapAdd(WrapSub(rect.bottom, rect.top), withLine ? LineWidthOf(*this) : 0);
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
    if (m_fAspectRatio == 0 && getHeight() != 0) {
        m_fAspectRatio = std::fabs(static_cast<float>(getWidth()) / static_cast<float>(getHeight()));
    }
    return m_fAspectRatio;
}

void CFrame::setAspectRatio(float ratio) { m_fAspectRatio = std::fabs(ratio); }

bool CFrame::wrapsText() const {
    const CFrameList* members = getChildren();
    return m_nWrapMode != WrapMode::none ||
           (members && std::any_of(members->begin(), members->end(),
                                   [](const CFrame& member) { return member.wrapsText(); }));
}

// ---- Reach

// Callouts and others whose outline stands out of the box.
static bool ReachesOut(int32_t kind) {
    return (kind >= 41 && kind <= 52) || (kind >= 61 && kind <= 63) || kind == 99 || kind == 106 ||
           (kind >= 179 && kind <= 181);
}

static void AddShapeExtent(const CFrame& frame, const CPresetShape& shape, VxRect& bounds) {
    constexpr int32_t kOutreach = 1440, kArrowReach = 150, kMinLineReach = 20;
    if (shape.m_EffectExtent) {
        bounds = frame.rectToPage(*shape.m_EffectExtent);
    } else if (shape.m_ShapeAttr) {
        VxRect shadow = bounds;
        bounds.unite(shadow.offsetByPoint(shape.m_ShapeAttr->offset));
    }
    const CStrokeAttr& stroke = shape.m_Stroke;
    int32_t reach = stroke.width != 0 ? std::max(stroke.width / 2, kMinLineReach) : 0;
    if (ReachesOut(shape.m_nKind)) reach = kOutreach;
    reach += kArrowReach * std::max(stroke.start.size, stroke.end.size);
    bounds.inflate(reach, reach);
}

void CFrame::getBoundingRect(VxRect& bounds, BoundsMode mode, bool withText) const {
    bounds = m_rcFrame;
    if (mode == BoundsMode::frame) return;
    if (IsDrawingFrame(m_nType)) {
        if (const CDrawObject* drawing = getDrawObject()) drawing->addExtent(bounds);
    } else if (IsTextFrame(m_nType) && m_nType != FrameType::cell && m_pShape) {
        AddShapeExtent(*this, *m_pShape, bounds);
    } else if (const CFrameList* members = getChildren()) {
        members->getBoundsUnion(bounds, BoundsMode::drawn);
    }
    bounds.unite(m_rcFrame);
    bounds.inflateSides(0, 0, 1, 1);

    if (mode == BoundsMode::redraw) {
        constexpr int32_t kMargin = 2000;
        Grow(bounds, m_rcWrapDist);
        bounds.inflate(kMargin, kMargin);
    }
    const CLine* first = getFirstLine();
    if (withText && m_bMayOverflow && first && first->isPlaced()) {
        bounds.top = std::min(bounds.top, m_rcFrame.top + first->getTop());
        bounds.bottom = std::max(bounds.bottom, m_rcFrame.top + getLastLine()->m_nBaseline);
    }
}

bool CFrame::isTextOverflowing() const {
    const CLine* last = getLastLine();
    if (!last) return false;
    if (!last->isPlaced()) return true;
    const int32_t bottom = getLineBottom(*this, *last);
    return m_bVerticalText ? m_rcFrame.right - m_rcTextInset.left - bottom < m_rcFrame.left
                           : m_rcFrame.top + m_rcTextInset.bottom + bottom > m_rcFrame.bottom;
}

// ---- Place

void CFrame::setRect(const VxRect& rect, bool updateText) {
    const int32_t width = getWidth(), height = getHeight();
    m_rcFrame = rect;
    const bool hasForm = m_pShape && m_pShape->m_nKind != CPresetShape::kPlainBox;
    if (updateText && m_nType == FrameType::textBox && hasForm) updateTextRect(false, true);
    if (getWidth() != width || getHeight() != height) invalidateCache();
}

void CFrame::updateTextRect(bool force, bool layOut) {
    if (!m_pShape || (!force && m_pShape->m_nKind == CPresetShape::kRectangle)) return;
    // A box leaves the text the distances that it has.
    const bool narrowsText = m_pShape->m_rcText != m_pShape->m_rcExtent;
    if (force || narrowsText) m_rcTextInset = m_pShape->getTextInsets(getWidth(), getHeight());
    CWpDocument* document = getOwnerDocument();
    CLine* first = getFirstLine();
    if (layOut && document && first) reflowFrom(*document, first);
}

void CFrame::moveTo(const VxRect& rect) {
    const int32_t dx = WrapSub(rect.left, m_rcFrame.left), dy = WrapSub(rect.top, m_rcFrame.top);
    setRect(rect);
    for (CFrame* frame : getHeldFrames()) frame->m_rcFrame.offset(dx, dy);
}

void CFrame::normalizeRotatedBox() {
    CDrawObject* object = getDrawObject();
    if (!object || object->m_bUprightBox) return;
    object->m_bUprightBox = true;
    if (!IsSideways(getRotation())) return;
    const VxRect upright = TurnByQuarter(m_rcFrame);
    m_nPosX = WrapAdd(m_nPosX, WrapSub(upright.left, m_rcFrame.left));
    m_nPosY = WrapAdd(m_nPosY, WrapSub(upright.top, m_rcFrame.top));
    setRect(upright);
}

void CFrame::fitToPageArea(const CWpDocument& document) {
    const CPage* page = document.m_bContinuousView ? document.m_AltPages.getPage(1) : nullptr;
    if (!page || getWidth() <= 0 || getHeight() <= 0) return;
    const VxRect area = page->getBodyRect();
    const double widths = area.right - area.left, heights = area.bottom - area.top;
    const double scale = std::min({1.0, widths / getWidth(), heights / getHeight()});
    setRect({m_rcFrame.left, m_rcFrame.top, m_rcFrame.left + ToInt(getWidth() * scale),
             m_rcFrame.top + ToInt(getHeight() * scale)});
}

// ---- Angle and mirror image

int32_t CFrame::getRotation() const {
    const CDrawObject* object = getDrawObject();
    return object ? (object->m_nRotation % 360 + 360) % 360 : 0;
}

void CFrame::setRotation(int32_t degrees) {
    CDrawObject* object = getDrawObject();
    if (!object) return;
    if (degrees != getRotation()) invalidateCache();
    object->m_nRotation = degrees;
}

bool CFrame::isFlippedHorizontal() const { return getDrawObject() && getDrawObject()->m_bFlipH; }
bool CFrame::isFlippedVertical() const { return getDrawObject() && getDrawObject()->m_bFlipV; }

namespace {

enum class Axis : uint8_t { horizontal, vertical };

bool FlipObject(CFrame& frame, Axis axis) {
    CDrawObject* object = frame.getDrawObject();
    if (!object) return false;
    if (axis == Axis::horizontal) {
        object->flipHorizontal(frame.getWidth() | 1);
    } else {
        object->flipVertical(frame.getHeight() | 1);
    }
    frame.invalidateCache();
    return true;
}

VxRect Mirrored(const VxRect& rect, VxPoint centre, Axis axis) {
    auto across = [](int32_t middle, int32_t place) { return WrapSub(middle, WrapSub(place, middle)); };
    return axis == Axis::horizontal
               ? VxRect(across(centre.x, rect.right), rect.top, across(centre.x, rect.left), rect.bottom)
               : VxRect(rect.left, across(centre.y, rect.bottom), rect.right, across(centre.y, rect.top));
}

bool Flip(CFrame& frame, Axis axis);

bool FlipGroup(CFrame& group, VxPoint centre, Axis axis) {
    if (const CFrameList* members = group.getChildren()) {
        for (CFrame& member : *members) {
            const VxRect place = Mirrored(member.m_rcFrame, centre, axis);
            if (member.m_nType == FrameType::group) {
                member.setRect(place);
                FlipGroup(member, centre, axis);
            } else {
                member.moveTo(place);
                Flip(member, axis);
            }
        }
    }
    return FlipObject(group, axis);
}

bool Flip(CFrame& frame, Axis axis) {
    if (frame.m_nType == FrameType::group) return FlipGroup(frame, frame.m_rcFrame.center(), axis);
    if (frame.m_nType != FrameType::textBox && !IsDrawingFrame(frame.m_nType)) return false;
    if (!FlipObject(frame, axis)) return false;
    if (frame.m_nType == FrameType::textBox) frame.updateTextRect(false, true);
    return true;
}

}  // namespace

bool CFrame::flipHorizontal() { return Flip(*this, Axis::horizontal); }
bool CFrame::flipVertical() { return Flip(*this, Axis::vertical); }

// ---- Touch

bool CFrame::hitTest(int32_t x, int32_t y, int32_t tolerance) const {
    if (IsDrawingFrame(m_nType) && !m_bPictureFrame && getDrawObject()) {
        return getDrawObject()->hitTest(x, y, *this);
    }
    VxRect reach = m_rcFrame;
    reach.inflate(tolerance, tolerance);
    if (m_nType == FrameType::body && !getNextInList()) return x >= reach.left;
    return reach.containsPoint({x, y});
}

namespace {

bool IsNoteObject(const CFrame& frame) { return frame.m_nNoteObjType >= 1 && frame.m_nNoteObjType <= 99; }

const CCmdEngine* EngineOf(const CFrame& frame) {
    const CWpDocument* document = frame.getOwnerDocument();
    return document ? document->m_CmdEngine.get() : nullptr;
}

bool HasFixedAngle(const CFrame& frame) {
    switch (frame.m_nType) {
        case FrameType::body:
        case FrameType::line:
        case FrameType::table:
        case FrameType::cell:
        case FrameType::noteArea:
        case FrameType::header:
        case FrameType::footer:
        case FrameType::chart:
            return true;
        default:
            break;
    }
    const CPresetShape* shape = frame.m_pShape.get();
    const bool isLine = shape && shape->isLine() && frame.m_nType == FrameType::textBox;
    return frame.m_bFixedAngle || isLine || (shape && shape->isTextEffect());
}

}  // namespace

bool CFrame::canResize() const {
    const CCmdEngine* engine = EngineOf(*this);
    return !engine || !IsNoteObject(*this) || !engine->isResizeLocked(m_nNoteObjType);
}

bool CFrame::canRotate() const {
    if (!IsNoteObject(*this)) {
        if (HasFixedAngle(*this)) return false;
    } else if (const CCmdEngine* engine = EngineOf(*this)) {
        if (engine->isRotationLocked(m_nNoteObjType)) return false;
    }
    const CFrameList* members = getChildren();
    return !members || std::all_of(members->begin(), members->end(),
                                   [](const CFrame& member) { return member.canRotate(); });
}

namespace {

struct Handle {
    FrameHandle kind;
    VxPoint place;
};

// Where two of them lie over each other, the first one counts.
std::vector<Handle> ResizeHandles(const CFrame& frame) {
    constexpr int32_t kNoteObjectWithoutSides = 25;
    const VxRect& box = frame.m_rcFrame;
    const VxPoint centre = box.center();
    const Handle topLeft{FrameHandle::topLeft, {box.left, box.top}};
    const Handle topRight{FrameHandle::topRight, {box.right, box.top}};
    const Handle bottomLeft{FrameHandle::bottomLeft, {box.left, box.bottom}};
    const Handle bottomRight{FrameHandle::bottomRight, {box.right, box.bottom}};

    const bool isLineBox = frame.m_nType == FrameType::textBox && frame.m_pShape && frame.m_pShape->isLine();
    if (frame.m_nType == FrameType::line || isLineBox) {
        if (frame.isFlippedHorizontal() != frame.isFlippedVertical()) return {bottomLeft, topRight};
        return {bottomRight, topLeft};
    }
    std::vector<Handle> handles{bottomRight, bottomLeft, topRight, topLeft};
    if (frame.m_nNoteObjType != kNoteObjectWithoutSides) {
        handles.insert(handles.end(), {{FrameHandle::left, {box.left, centre.y}},
                                       {FrameHandle::right, {box.right, centre.y}},
                                       {FrameHandle::top, {centre.x, box.top}},
                                       {FrameHandle::bottom, {centre.x, box.bottom}}});
    }
    return handles;
}

}  // namespace

FrameHandle CFrame::hitHandle(VxPoint point, int32_t tolerance, int32_t rotateDistance) const {
    if (m_nType == FrameType::cell) return FrameHandle::none;
    const VxPoint centre = m_rcFrame.center();
    point = RotatePoint(-getRotation(), centre, point);
    auto around = [&](VxPoint place) {
        VxRect square(place, place);
        square.inflate(tolerance, tolerance);
        return square;
    };
    // The middle of the frame is there to move it, and all of a small one.
    VxRect middle = around(centre);
    if (getWidth() <= 2 * tolerance) middle.left = m_rcFrame.left, middle.right = m_rcFrame.right;
    if (getHeight() <= 2 * tolerance) middle.top = m_rcFrame.top, middle.bottom = m_rcFrame.bottom;
    if (middle.containsPoint(point)) return FrameHandle::none;

    if (around({centre.x, WrapSub(m_rcFrame.top, rotateDistance)}).containsPoint(point)) {
        const CCmdEngine* engine = EngineOf(*this);
        const bool isOffered = !engine || engine->offersRotationHandle();
        return isOffered && canRotate() ? FrameHandle::rotation : FrameHandle::none;
    }
    if (!canResize()) return FrameHandle::none;
    for (const Handle& handle : ResizeHandles(*this)) {
        if (around(handle.place).containsPoint(point)) return handle.kind;
    }
    return FrameHandle::none;
}

}  // namespace kx

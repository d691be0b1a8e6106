// Hit tests of frames and their handles, and whether the user may resize or rotate them.

#include <algorithm>
#include <vector>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"

namespace kx {

bool CFrame::hitTest(int32_t x, int32_t y, int32_t tolerance) const {
    // Such a drawing decides by its own form, and the tolerance has no effect on it.
    if (IsDrawingFrame(m_nType) && !m_bPictureFrame && getDrawObject()) {
        return getDrawObject()->hitTest(x, y, *this);
    }
    // The point is turned back instead of the box being turned. With a box 200 wide and 100 high,
    // seen at 90 degrees, a touch 90 below the centre ends up 90 beside it and hits, though the
    // upright box ends 50 below.
    const VxPoint point = RotatePoint(-getSeenAngle(*this), m_rcFrame.center(), {x, y});
    VxRect reach = m_rcFrame;
    reach.inflate(tolerance, tolerance);
    // The last body frame in its list takes every point from its left edge on, at any height, so a
    // touch below or to the right of it still finds it.
    if (m_nType == FrameType::body && !getNextInList()) return point.x >= reach.left;
    return reach.containsPoint(point);
}

namespace {

// Null for a frame without a document; the callers then forbid nothing on behalf of the editor.
DocumentObserver* EditorOf(const CFrame& frame) {
    const CWpDocument* document = frame.getOwnerDocument();
    return document ? &document->observer() : nullptr;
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
    const CPresetShape* shape = frame.m_pShapeAttr.get();
    // A text box in the form of a line is changed by moving its two ends, so it gets no angle of
    // its own.
    const bool isLine = shape && shape->isLine() && frame.m_nType == FrameType::textBox;
    return frame.m_bFixedAngle || isLine || (shape && shape->isTextEffect());
}

}  // namespace

bool CFrame::canResize() const {
    DocumentObserver* editor = EditorOf(*this);
    return !editor || editor->isResizeAllowed(m_nNoteObjType);
}

bool CFrame::canRotate() const {
    // For the object types of notes the editor alone decides, and HasFixedAngle is not asked. All
    // other frames follow HasFixedAngle.
    if (!IsNoteObjectType(m_nNoteObjType)) {
        if (HasFixedAngle(*this)) return false;
    } else if (DocumentObserver* editor = EditorOf(*this)) {
        if (!editor->isRotateAllowed(m_nNoteObjType)) return false;
    }
    const CFrameList* members = getChildren();
    // One member that may not rotate holds the whole group, also from within a nested group.
    return !members || std::all_of(members->begin(), members->end(),
                                   [](const CFrame& member) { return member.canRotate(); });
}

namespace {

struct Handle {
    FrameHandle kind;
    VxPoint place;
};

// Where two of them overlap, the first one wins.
std::vector<Handle> ResizeHandles(const CFrame& frame) {
    // These places are those of the upright box, which is why FindHandle turns the point back
    // before it compares.
    const VxRect& box = frame.m_rcFrame;
    const VxPoint centre = box.center();
    const Handle topLeft{FrameHandle::topLeft, {box.left, box.top}};
    const Handle topRight{FrameHandle::topRight, {box.right, box.top}};
    const Handle bottomLeft{FrameHandle::bottomLeft, {box.left, box.bottom}};
    const Handle bottomRight{FrameHandle::bottomRight, {box.right, box.bottom}};

    const bool isLineBox =
        frame.m_nType == FrameType::textBox && frame.m_pShapeAttr && frame.m_pShapeAttr->isLine();
    if (frame.m_nType == FrameType::line || isLineBox) {
        // A line has handles only at its ends. Mirrored once, it runs from bottom left to top
        // right; mirrored twice or not at all, from top left to bottom right.
        if (frame.isFlippedHorizontal() != frame.isFlippedVertical()) return {bottomLeft, topRight};
        return {bottomRight, topLeft};
    }
    std::vector<Handle> handles{bottomRight, bottomLeft, topRight, topLeft};
    if (frame.m_nNoteObjType != kCornerHandlesObject) {
        handles.insert(handles.end(), {{FrameHandle::left, {box.left, centre.y}},
                                       {FrameHandle::right, {box.right, centre.y}},
                                       {FrameHandle::top, {centre.x, box.top}},
                                       {FrameHandle::bottom, {centre.x, box.bottom}}});
    }
    return handles;
}

FrameHandle FindHandle(const CFrame& frame, VxPoint point, int32_t tolerance, int32_t rotateDistance) {
    if (frame.m_nType == FrameType::cell) return FrameHandle::none;
    const VxRect& box = frame.m_rcFrame;
    const VxPoint centre = box.center();
    point = RotatePoint(-getSeenAngle(frame), centre, point);
    auto around = [&](VxPoint place) {
        VxRect square(place, place);
        square.inflate(tolerance, tolerance);
        return square;
    };
    // The middle of a frame, or the whole of a small one, is for moving it.
    VxRect middle = around(centre);
    // With a tolerance of 10, a frame 20 wide and 200 high can be moved over its full width, but
    // only within 10 of the middle of its height, so the handles at its corners stay within reach.
    if (frame.getWidth() <= 2 * tolerance) {
        middle.left = box.left;
        middle.right = box.right;
    }
    if (frame.getHeight() <= 2 * tolerance) {
        middle.top = box.top;
        middle.bottom = box.bottom;
    }
    if (middle.containsPoint(point)) return FrameHandle::none;

    // The handle for rotation lies above the top edge of the upright box. A touch there ends the
    // search even when rotation is not offered, and does not pass on to a resize handle nearby.
    if (around({centre.x, WrapSub(box.top, rotateDistance)}).containsPoint(point)) {
        DocumentObserver* editor = EditorOf(frame);
        const bool isOffered = !editor || editor->offersRotationHandle();
        return isOffered && frame.canRotate() ? FrameHandle::rotation : FrameHandle::none;
    }
    if (!frame.canResize()) return FrameHandle::none;
    for (const Handle& handle : ResizeHandles(frame)) {
        if (around(handle.place).containsPoint(point)) return handle.kind;
    }
    return FrameHandle::none;
}

}  // namespace

FrameHandle CFrame::hitHandle(VxPoint point, int32_t tolerance, int32_t rotateDistance) {
    // The result is also kept in the frame, and a miss overwrites an earlier hit with none.
    return m_nHitHandle = FindHandle(*this, point, tolerance, rotateDistance);
}

}  // namespace kx

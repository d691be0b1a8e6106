// The angle of a frame, and its mirror image.

#include "engine/xwp/frame/frame_turns.h"

#include <optional>

#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/frame/text_room.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"

namespace kx {

int32_t CFrame::getRotation() const {
    const CDrawObject* object = getDrawObject();
    // The remainder of a negative number is negative, hence the second step: -90 gives 270, and
    // 450 gives 90.
    return object ? (object->m_nRotation % 360 + 360) % 360 : 0;
}

void CFrame::setRotation(int32_t degrees) {
    CDrawObject* object = getDrawObject();
    if (!object) return;
    // The cache is dropped before the angle changes, and only if it differs from the normalized
    // one. The value is stored as given, since getRotation brings it into range.
    if (degrees != getRotation()) invalidateCache();
    object->m_nRotation = degrees;
}

bool CFrame::isFlippedHorizontal() const { return getDrawObject() && getDrawObject()->m_bFlipH; }
bool CFrame::isFlippedVertical() const { return getDrawObject() && getDrawObject()->m_bFlipV; }

static int32_t ReversedIfMirrored(const CFrame& frame, int32_t degrees) {
    // Two flips together are a half turn and not a mirror image, so only a single flip reverses
    // the angle: 30 becomes 330.
    const bool isMirrored = frame.isFlippedHorizontal() != frame.isFlippedVertical();
    return ((isMirrored ? -degrees : degrees) % 360 + 360) % 360;
}

int32_t getSeenAngle(const CFrame& frame) { return ReversedIfMirrored(frame, frame.getRotation()); }
// Reversing twice gives the first angle again, so the same function serves for both directions.
void setSeenAngle(CFrame& frame, int32_t degrees) { frame.setRotation(ReversedIfMirrored(frame, degrees)); }

int32_t getAngleInText(const CFrame& frame) {
    const CWpDocument* document = frame.getOwnerDocument();
    // The observer may know an angle for a box that is upright for the moment; without one, the
    // angle of the frame counts.
    const auto own = document ? document->observer().angleOfUprightBox(frame.getId()) : std::nullopt;
    return own.value_or(frame.getRotation());
}

int32_t getTextAngle(const CWpDocument& document, const CFrame& frame) {
    if (document.m_nTypeCode == DocumentType::doc) return 0;
    const int32_t upsideDown = document.m_bSlides && frame.isFlippedVertical() ? 180 : 0;
    const bool isEdited = document.observer().caretFrame() == &frame;
    // Adding 360 keeps the sum from being negative: a text rotation of -90 counts as 270, which
    // with a seen angle of 30 makes 300.
    const int32_t own = frame.m_pShapeAttr && !isEdited ? frame.m_pShapeAttr->m_nTextRotation % 360 + 360 : 0;
    return (getSeenAngle(frame) + upsideDown + own) % 360;
}

namespace {

enum class Axis : uint8_t { horizontal, vertical };

bool FlipObject(CFrame& frame, Axis axis) {
    CDrawObject* object = frame.getDrawObject();
    if (!object) return false;
    if (axis == Axis::horizontal) {
        // Setting the lowest bit makes the size odd and keeps it from being zero: 200 is passed as
        // 201, and 0 as 1.
        object->flipHorizontal(frame.getWidth() | 1);
    } else {
        object->flipVertical(frame.getHeight() | 1);
    }
    frame.invalidateCache();
    return true;
}

VxRect Mirrored(const VxRect& rect, VxPoint centre, Axis axis) {
    // Around a centre of 100, a box from 20 to 60 goes to 140 to 180. The old right edge gives the
    // new left one, so the edges stay in order.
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
                // The box of a nested group is only set, and its members are then mirrored one by
                // one around the same outer centre. Its own centre would leave them in the wrong
                // half.
                member.setRect(place);
                FlipGroup(member, centre, axis);
            } else {
                member.moveTo(place);
                // The result is not needed: a member that cannot be mirrored, such as a table, has
                // still been moved to its place.
                Flip(member, axis);
            }
        }
    }
    return FlipObject(group, axis);
}

bool Flip(CFrame& frame, Axis axis) {
    if (frame.m_nType == FrameType::group) return FlipGroup(frame, frame.m_rcFrame.center(), axis);
    if (frame.m_nType != FrameType::textBox && !IsDrawingFrame(frame.m_nType)) return false;
    // The insets have to be read before the flip, because they are what the text is fitted to
    // afterwards.
    const FrameInsets textInsets = getOwnTextInsets(frame);
    if (!FlipObject(frame, axis)) return false;
    fitTextIntoForm(frame, textInsets);
    const CWpDocument* document = frame.getOwnerDocument();
    if (CLine* text = document ? frame.getFirstLine() : nullptr) document->observer().reflow(text);
    return true;
}

}  // namespace

bool CFrame::flipHorizontal() { return Flip(*this, Axis::horizontal); }
bool CFrame::flipVertical() { return Flip(*this, Axis::vertical); }

void CFrame::normalizeRotatedBox() {
    CDrawObject* object = getDrawObject();
    if (!object || object->m_bUprightBox) return;
    // The mark is also set when the box needs no change, so that a second call does nothing.
    object->m_bUprightBox = true;
    if (!IsSideways(getRotation())) return;
    const VxRect upright = rotateBox90(m_rcFrame);
    // The offsets move by as much as the corner of the box. This has to come before setRect, which
    // replaces the old corner.
    m_nPosX = WrapAdd(m_nPosX, WrapSub(upright.left, m_rcFrame.left));
    m_nPosY = WrapAdd(m_nPosY, WrapSub(upright.top, m_rcFrame.top));
    setRect(upright);
}

}  // namespace kx

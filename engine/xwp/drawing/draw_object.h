// The base class of drawings, through which a frame draws and edits the one that it owns.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/drawing/shadow.h"
#include "engine/xwp/drawing/stroke.h"
#include "engine/xwp/frame/frame.h"

namespace kx {

// The outline, fill, shadow and orientation of a drawing.
struct CDrawAttr {
    CStrokeAttr m_Stroke;
    CFillAttr m_Fill;
    std::optional<CShapeAttr> m_Shadow;
    // A drawing is first rotated and then mirrored, both about its centre and along the axes of the page.
    int32_t m_nRotation = 0;  // degrees, clockwise; not reduced
    bool m_bFlipH = false;
    bool m_bFlipV = false;
    // The frame's box is that of the unrotated drawing. Some formats store a box rotated by 90 degrees
    // (IsSideways); their readers leave this unset, and normalizeRotatedBox or placeGroupChildren then
    // convert the box and set it.
    bool m_bUprightBox = false;
    bool m_bOoxmlAdjusts = false;  // its adjust values are in the units of OOXML

    bool hasShadow() const {
        return m_Shadow && m_Shadow->color != kNoColor &&
               (m_Shadow->shadowType != -1 || m_Shadow->offset != VxPoint());
    }
    // Made when there is none.
    CShapeAttr& getShapeAttr() { return m_Shadow ? *m_Shadow : m_Shadow.emplace(); }
};

// The defaults of new drawings and text boxes.
struct CDrawDefaults : CDrawAttr {
    CDrawDefaults() { m_bUprightBox = true; }

    bool m_bVerticalText = false;
    WrapMode m_nWrapMode = WrapMode::none;
    FrameInsets m_rcWrapDist;
};

// Lines, rectangles, curves and preset shapes derive from it. A drawing frame owns one as its content.
class CDrawObject : public CDrawAttr {
public:
    CDrawObject();
    virtual ~CDrawObject();
    virtual std::unique_ptr<CDrawObject> clone() const = 0;
    void copyAttributes(const CDrawAttr& other) { static_cast<CDrawAttr&>(*this) = other; }

    virtual void draw(const FrameDrawing& drawing, const VxRect& frame, bool outlineOnly) = 0;
    // A point of the page.
    virtual bool hitTest(int32_t x, int32_t y, const CFrame& frame) const = 0;
    // Lines and open outlines have ends, on which arrowheads can be.
    virtual bool hasEnds() const { return false; }
    // Grows the frame's rectangle by the line and its arrowheads.
    void inflateRectForStroke(VxRect& bounds) const;
    // Objects made of points mirror these instead.
    virtual void flipVertical(int32_t /*frameHeight*/) { m_bFlipV = !m_bFlipV; }
    virtual void flipHorizontal(int32_t /*frameWidth*/) { m_bFlipH = !m_bFlipH; }

    // The points that the user drags to change its form, from the frame's corner; and moving one to a point
    // of the page, which may change the frame's rectangle.
    virtual std::vector<VxPoint> getHandlePoints(const VxRect& /*frame*/) const { return {}; }
    virtual void moveHandle(int32_t /*handle*/, VxPoint /*point*/, CFrame& /*frame*/) {}

protected:
    CDrawObject(const CDrawObject&);

    // How near a touch must come.
    int32_t getHitDistance() const;
    bool hitTestBounds(int32_t x, int32_t y, VxRect frame) const;
};

// The drawing of a new drawing frame (plain_objects.h); null for other frames.
std::unique_ptr<CDrawObject> NewDrawObject(FrameType type);

}  // namespace kx

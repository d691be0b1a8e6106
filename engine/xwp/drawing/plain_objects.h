// Simple drawings: lines, rectangles, ellipses, polygons, curves and arcs. For all others see preset_shape.h.
// Each fills its frame; points are twips from the frame's top left corner.
#pragma once

#include <vector>

#include "engine/xwp/drawing/draw_object.h"

namespace kx {

class CLineObject : public CDrawObject {
public:
    VxPoint m_ptStart;
    VxPoint m_ptEnd;

    // From corner to corner of a frame of this size, in the direction that it has.
    void setFromRect(const VxRect& rect);

    std::unique_ptr<CDrawObject> clone() const override { return std::make_unique<CLineObject>(*this); }
    void draw(const FrameDrawing& drawing, const VxRect& frame, bool outlineOnly) override;
    bool hitTest(int32_t x, int32_t y, const CFrame& frame) const override;
    bool hasEnds() const override { return true; }
    void flipVertical(int32_t) override { std::swap(m_ptStart.y, m_ptEnd.y); }
    void flipHorizontal(int32_t) override { std::swap(m_ptStart.x, m_ptEnd.x); }
};

// Figures with an inside: a shadow, the fill, and the outline over both.
class CAreaObject : public CDrawObject {
public:
    void draw(const FrameDrawing& drawing, const VxRect& frame, bool outlineOnly) final;
    // A figure without a fill is hit near its outline only.
    bool hitTest(int32_t x, int32_t y, const CFrame& frame) const override;

protected:
    // In pixels.
    virtual void fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const = 0;
    virtual void stroke(const FrameDrawing& drawing, const VxRect& box) const = 0;
    virtual std::vector<VxPoint> getOutline(const VxRect& box) const = 0;
};

class CRectObject : public CAreaObject {
public:
    int32_t m_nRounding = 0;  // of the corners, in percent of the shorter side

    std::unique_ptr<CDrawObject> clone() const override { return std::make_unique<CRectObject>(*this); }

private:
    void fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const override;
    void stroke(const FrameDrawing& drawing, const VxRect& box) const override;
    std::vector<VxPoint> getOutline(const VxRect& box) const override;
};

class CEllipseObject : public CAreaObject {
public:
    std::unique_ptr<CDrawObject> clone() const override { return std::make_unique<CEllipseObject>(*this); }
    bool hitTest(int32_t x, int32_t y, const CFrame& frame) const override;

private:
    void fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const override;
    void stroke(const FrameDrawing& drawing, const VxRect& box) const override;
    std::vector<VxPoint> getOutline(const VxRect& box) const override;
};

// Also what is drawn by hand. Its points are stretched from their own bounds to the frame.
class CPolygonObject : public CAreaObject {
public:
    std::vector<VxPoint> m_Points;
    bool m_bClosed = false;
    bool m_bCurve = false;  // the points are those of cubic curves

    // The points as they are drawn in a box.
    std::vector<VxPoint> scaleToRect(const VxRect& box) const;
    void dropFillIfOpen();

    std::unique_ptr<CDrawObject> clone() const override { return std::make_unique<CPolygonObject>(*this); }
    bool hasEnds() const override { return !m_bClosed; }
    bool hitTest(int32_t x, int32_t y, const CFrame& frame) const override;
    void flipVertical(int32_t frameHeight) override;
    void flipHorizontal(int32_t frameWidth) override;
    std::vector<VxPoint> getHandlePoints(const VxRect& frame) const override;
    void moveHandle(int32_t handle, VxPoint point, CFrame& frame) override;

private:
    void fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const override;
    void stroke(const FrameDrawing& drawing, const VxRect& box) const override;
    std::vector<VxPoint> getOutline(const VxRect& box) const override { return scaleToRect(box); }
};

// A quarter of an ellipse, whose box the frame is.
class CQuarterArcObject : public CAreaObject {
public:
    int32_t m_nQuadrant = 0;  // 0 top right, 1 top left, 2 bottom left, 3 bottom right

    void setQuadrantFromPoints(VxPoint from, VxPoint to);

    std::unique_ptr<CDrawObject> clone() const override { return std::make_unique<CQuarterArcObject>(*this); }
    bool hasEnds() const override { return true; }
    void flipVertical(int32_t) override { m_nQuadrant ^= 3; }
    void flipHorizontal(int32_t) override { m_nQuadrant ^= 1; }

private:
    void fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const override;
    void stroke(const FrameDrawing& drawing, const VxRect& box) const override;
    std::vector<VxPoint> getOutline(const VxRect& box) const override;
};

// A part of the ellipse in the frame. Angles are degrees, counter-clockwise from three o'clock.
class CAngleArcObject : public CAreaObject {
public:
    double m_fStartAngle = 0;
    double m_fEndAngle = 90;

    // Returns the frame's rectangle.
    VxRect setFromCenter(VxPoint centre, VxPoint start, VxPoint end);

    std::unique_ptr<CDrawObject> clone() const override { return std::make_unique<CAngleArcObject>(*this); }
    bool hasEnds() const override { return true; }
    void flipVertical(int32_t) override;
    void flipHorizontal(int32_t) override;
    // Its start, its end and the centre.
    std::vector<VxPoint> getHandlePoints(const VxRect& frame) const override;
    void moveHandle(int32_t handle, VxPoint point, CFrame& frame) override;

private:
    double getSweep() const;
    void fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const override;
    void stroke(const FrameDrawing& drawing, const VxRect& box) const override;
    std::vector<VxPoint> getOutline(const VxRect& box) const override;
};

}  // namespace kx

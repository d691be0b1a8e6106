// The surface on which the lines of a text frame are painted. Its coordinates are twips along and across the
// lines (compose/line_extent.h), so the same code paints horizontal, vertical and rotated text.
#pragma once

#include <cstdint>

#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/draw/glyph_painter.h"
#include "engine/xwp/frame/frame_drawing.h"

namespace kx {

struct CStrokeAttr;
struct CFillAttr;

class TextCanvas {
public:
    TextCanvas(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame);

    const CWpDocument& document;
    const FrameDrawing& drawing;
    const CFrame& frame;
    const FrameAxes axes;
    GlyphPainter glyphs;
    CharMetrics metrics;

    // The page whose number the text shows.
    const CPage* getPage() const;
    int32_t toPixels(int32_t twips) const {
        return TwipsToPixels(twips, drawing.view.dpiY, drawing.view.zoom);
    }
    int32_t toTwips(int32_t pixels) const {
        return PixelsToTwips(pixels, drawing.view.dpiY, drawing.view.zoom);
    }

    // The angles of the lines and of the frame on the bitmap: degrees, clockwise.
    int32_t getLineAngle() const;
    int32_t getFrameAngle() const { return m_angle; }
    VxPoint toView(int32_t along, int32_t across) const;
    // Without the rotation of the frame.
    VxRect toUprightView(const VxRect& inLines) const { return drawing.view.toView(axes.toPage(inLines)); }
    // The part of the frame in the clip rectangle.
    const VxRect& getVisible() const { return m_visible; }

    // At least a pixel each way.
    void fill(const VxRect& inLines, uint32_t color);
    void fill(const VxRect& inLines, const CFillAttr& fill);
    void stroke(const CStrokeAttr& line, VxPoint from, VxPoint to) const;

private:
    int32_t m_angle;
    VxPoint m_centre;  // of the frame, in pixels
    VxRect m_visible;
};

}  // namespace kx

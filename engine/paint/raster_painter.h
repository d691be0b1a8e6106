// The software painter: shapes, paths and pictures on a 16-bit bitmap.
//
//     RasterPainter painter;
//     painter.attachBitmap(&page);
//     RasterPen* before = painter.selectPen(&pen);
//     painter.drawRect(10, 10, 90, 60);
//     painter.selectPen(before);
//
// Painters are cheap: create one for each drawing pass. Bitmap, pen, brush, font and clip region belong to
// the caller, and must exist while they are selected.
//
// Each shape has three operations: `draw` fills it with the brush and outlines it with the pen, `fill` only
// fills, `frame` or `stroke` only outlines. Coordinates are in pixels; corners may be in any order. Shapes
// are rotated and mirrored according to `state`, about the centre of the fill bounds or their own centre.
//
// Between beginPath and endPath shapes are not drawn but recorded, to be filled, stroked or used for clipping
// together.
//
// Operations with a bool result return whether they drew or recorded anything. They return false if there is
// no bitmap, for too few points, for a pen of style kPenNone, or a brush that fills nothing.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "engine/common/geometry.h"
#include "engine/common/transform_3d.h"
#include "engine/paint/brush_pen.h"
#include "engine/paint/device_context.h"
#include "engine/paint/path_recorder.h"

namespace agg {
class trans_affine;
}

namespace kx {

enum class CombineMode : uint8_t;
struct Figure;
struct PaintBox;
class PictureReader;
class ScanlineRasterizer;
class SurfaceRenderer;

// The perspective of a tilted picture, which depends on the displayed size of the page.
struct ImageProjection {
    Tilt tilt;
    int32_t resolution = 96;  // dots per inch
    int32_t zoom = 100;       // percent
};

class RasterPainter : public DeviceContext {
public:
    using Points = std::span<const VxPoint>;
    using Counts = std::span<const int32_t>;

    RasterPainter();
    ~RasterPainter();

    // ---- The bitmap. Both return false, and keep the previous one, if the new one does not have 16 bits per
    // pixel.
    bool attachBitmap(EngineBitmap* bitmap);
    bool attachPixels(PixelBlockPtr pixels);
    void detachSurface();
    void fillTarget(uint8_t red, uint8_t green, uint8_t blue);

    // ---- Selected objects. These return the previous object. Null changes nothing and returns null, except
    // that a null clip region disables clipping.
    RasterPen* selectPen(RasterPen* pen);
    RasterBrush* selectBrush(RasterBrush* brush);
    CTextMeasure* selectFont(CTextMeasure* font);
    ClipRegion* selectClipRegion(ClipRegion* region);
    // Empties the selected region.
    void resetClipRegion();
    // Sets a mask instead of a clip region, until another bitmap is attached: one byte for each pixel of the
    // bitmap, owned by the caller. Returns false for another size; null disables clipping.
    bool setClipMask(const uint8_t* mask, int32_t width, int32_t height);
    // Whether a clip region or mask is active.
    bool isMasked() const { return clipMask() != nullptr; }
    // Sets a common box for the gradients, patterns and rotation of several shapes, instead of their own
    // boxes.
    void setFillBounds(int32_t left, int32_t top, int32_t right, int32_t bottom) {
        m_fillBounds.emplace(left, top, right, bottom);
    }
    void setFillBoundsRect(const VxRect& bounds) { m_fillBounds = bounds; }
    void clearFillBounds() { m_fillBounds.reset(); }
    const std::optional<VxRect>& fillBounds() const { return m_fillBounds; }
    std::optional<ImageProjection> imageProjection;

    // ---- Lines. The ...To operations start at the current position and move it to their end.
    void moveTo(double x, double y);
    void lineTo(double x, double y);
    void drawLine(int32_t x1, int32_t y1, int32_t x2, int32_t y2);
    bool strokePolyline(Points points);
    bool polylineTo(Points points);
    // Cubic curves: 3n + 1 points, or 3n to continue from the current position.
    bool polyBezier(Points points);
    bool polyBezierTo(Points points);
    // Angles are in degrees, counter-clockwise from three o'clock; the direction of the arc is
    // state.arcDirection.
    void arc(int32_t left, int32_t top, int32_t right, int32_t bottom, float startAngle, float endAngle);
    void arcTo(int32_t left, int32_t top, int32_t right, int32_t bottom, float startAngle, float endAngle);

    // ---- Areas
    void drawRect(int32_t left, int32_t top, int32_t right, int32_t bottom);
    void fillRect(int32_t left, int32_t top, int32_t right, int32_t bottom);
    void frameRect(int32_t left, int32_t top, int32_t right, int32_t bottom);
    // Uses this colour instead of the brush.
    void fillSolidRect(int32_t left, int32_t top, int32_t right, int32_t bottom, uint32_t color);
    void fillSolidRectRGB(int32_t left, int32_t top, int32_t right, int32_t bottom, uint8_t red,
                          uint8_t green, uint8_t blue);
    // The corner size is the width and height of the whole ellipse.
    void drawRoundRect(int32_t left, int32_t top, int32_t right, int32_t bottom, int32_t cornerWidth,
                       int32_t cornerHeight);
    void fillRoundRect(int32_t left, int32_t top, int32_t right, int32_t bottom, int32_t cornerWidth,
                       int32_t cornerHeight);
    void frameRoundRect(int32_t left, int32_t top, int32_t right, int32_t bottom, int32_t cornerWidth,
                        int32_t cornerHeight);
    void drawEllipse(int32_t left, int32_t top, int32_t right, int32_t bottom);
    void fillEllipse(int32_t left, int32_t top, int32_t right, int32_t bottom);
    void frameEllipse(int32_t left, int32_t top, int32_t right, int32_t bottom);
    // The area between an arc and its chord. Only the arc is outlined.
    void drawChord(int32_t left, int32_t top, int32_t right, int32_t bottom, float startAngle,
                   float endAngle);
    void fillChord(int32_t left, int32_t top, int32_t right, int32_t bottom, float startAngle,
                   float endAngle);
    void drawPie(int32_t left, int32_t top, int32_t right, int32_t bottom, float startAngle, float endAngle);
    void fillPie(int32_t left, int32_t top, int32_t right, int32_t bottom, float startAngle, float endAngle);
    void framePie(int32_t left, int32_t top, int32_t right, int32_t bottom, float startAngle, float endAngle);
    bool drawPolygon(Points points);
    bool fillPolygon(Points points);
    bool strokePolygon(Points points);
    // `counts` has the number of points of each polygon; state.fillRule determines holes.
    bool drawPolyPolygon(Points points, Counts counts);
    bool fillPolyPolygon(Points points, Counts counts);
    bool framePolyPolygon(Points points, Counts counts);
    bool drawPolyBezier(Points points);
    bool fillPolyBezier(Points points);

    // ---- Paths. The recorded path is kept until the next beginPath(true) or abortPath.
    void beginPath(bool clear = true);
    void endPath() { m_pathOpen = false; }
    void abortPath();
    bool isPathOpen() const { return m_pathOpen; }
    void closeFigure();
    void addFigureFlag(uint8_t value);
    const GdiPathRecorder& recordedPath() const { return m_recorder; }
    bool fillPath();
    bool strokePath();
    // Combines the recorded path into the selected clip region.
    bool selectClipPath(CombineMode mode);

    // ---- Pictures: 1, 4, 8 or 16 bits deep. A negative size mirrors the picture. The transparent colour is
    // -1 for none, 0x00BBGGRR or an RGB 565 value (kRawPixel) for deep pictures, and another negative value,
    // an index, for those with a palette. A mask contains the opacity of each pixel; then the transparent
    // colour is ignored. If a part extends beyond the picture, a copy omits the missing area, while
    // stretching fills the whole target with the existing part.
    bool bitBlt(int32_t x, int32_t y, const EngineBitmap& bitmap, int32_t srcX, int32_t srcY, int32_t width,
                int32_t height, uint32_t rasterOperation = kSourceCopy);
    bool bitBltDIB(int32_t x, int32_t y, const PixelBlock& pixels, int32_t srcX, int32_t srcY, int32_t width,
                   int32_t height, int32_t transparentColor = -1, uint32_t rasterOperation = kSourceCopy,
                   const PixelBlock* mask = nullptr);
    bool stretchBlt(int32_t x, int32_t y, int32_t width, int32_t height, const EngineBitmap& bitmap,
                    int32_t srcX, int32_t srcY, int32_t srcWidth, int32_t srcHeight,
                    uint32_t rasterOperation = kSourceCopy);
    bool stretchBltDIB(int32_t x, int32_t y, int32_t width, int32_t height, const PixelBlock& pixels,
                       int32_t srcX, int32_t srcY, int32_t srcWidth, int32_t srcHeight,
                       int32_t transparentColor = -1, uint32_t rasterOperation = kSourceCopy,
                       const PixelBlock* mask = nullptr);
    // Like stretchBltDIB, but may yield to other tasks.
    bool stretchDIB(int32_t x, int32_t y, int32_t width, int32_t height, const PixelBlock& pixels,
                    int32_t srcX, int32_t srcY, int32_t srcWidth, int32_t srcHeight,
                    int32_t transparentColor = -1, uint32_t rasterOperation = kSourceCopy,
                    const PixelBlock* mask = nullptr);
    // Draws the whole picture through a colour mask: each 16-bit pixel of the mask scales one of the picture.
    bool drawMaskedBitmap(const PixelBlock& pixels, int32_t x, int32_t y, int32_t width, int32_t height,
                          const PixelBlock* colorMask = nullptr);
    // Fills `rect`, or by default the box of the picture, with copies scaled to this percentage.
    void drawTransformedBitmap(const PixelBlock& pixels, const VxRect* rect, int32_t percent);

private:
    enum class Parts : uint8_t { fill, stroke, both };

    const uint8_t* clipMask() const;
    // The clip rectangle for shapes and pictures, which excludes its right and bottom edges.
    VxRect clipBox() const { return isSet(m_shapeClip) ? m_shapeClip : VxRect(0, 0, width(), height()); }

    // Draws the figure, or records it while a path is open (shape_procedure.cpp).
    bool draw(PathRecord record, Parts parts);
    bool draw(PointsRecord::Kind kind, Points points, Parts parts);
    bool draw(Points points, Counts counts, Parts parts);
    bool paint(Figure& figure);
    // Returns an empty outline that is clipped to the clip rectangle.
    ScanlineRasterizer& startOutline();
    void addStrokes(Figure& figure, const agg::trans_affine* turn);
    void fillWithPen();
    // `box` is the box for gradients and patterns.
    void fillWithBrush(PaintBox box, bool isRound);
    std::optional<agg::trans_affine> buildRotation(const PaintBox& box, bool wholePixel) const;
    template <typename Draw>
    bool drawPath(Draw&& draw);
    std::optional<agg::trans_affine> turnOfPath() const;
    void useRasterOperation(uint32_t operation);
    // Whether the pixels of an opaque picture can be copied unchanged.
    bool keepsPixels() const;
    bool drawImage(const PictureReader& picture, const VxRect& target, int32_t angle,
                   uint32_t rasterOperation);

    std::unique_ptr<EngineBitmap> m_ownBitmap;
    std::unique_ptr<SurfaceRenderer> m_renderer;  // while there is a bitmap
    std::unique_ptr<ScanlineRasterizer> m_rasterizer;
    std::unique_ptr<ClipRegion> m_defaultClipRegion;
    std::optional<const uint8_t*> m_clipMask;  // used instead of that of the region
    std::unique_ptr<CTextMeasure> m_defaultFont;
    RasterPen m_defaultPen;
    RasterBrush m_defaultBrush;
    RasterBrush* m_brush = &m_defaultBrush;
    std::optional<VxRect> m_fillBounds;
    double m_x = 0;  // the current position
    double m_y = 0;
    GdiPathRecorder m_recorder;
    bool m_pathOpen = false;
};

}  // namespace kx

// The software painter: shapes, paths and pictures on a 16-bit bitmap.
//
//     RasterPainter painter;
//     painter.attachBitmap(&page);
//     RasterPen* before = painter.selectPen(&pen);
//     painter.drawRect(10, 10, 90, 60);
//     painter.selectPen(before);
//
// Painters are cheap: make one for each drawing pass. Bitmap, pen, brush, font and clip region stay the
// caller's, who keeps them alive while they are selected.
//
// Of each shape there are three operations: `draw` fills it with the brush and outlines it with the pen,
// `fill` only fills, `frame` or `stroke` only outlines. Shapes are given by corners or points in pixels;
// corners may come in any order. Shapes are turned and mirrored as `state` says, about the centre of the fill
// bounds or their own.
//
// Between beginPath and endPath shapes aren't drawn but recorded, to be filled, stroked or clipped to
// together.
//
// Operations that answer a bool say whether they drew or recorded anything. They don't without a bitmap, for
// too few points, for a pen of style kPenNone, or a brush that fills nothing.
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

// A picture that is seen from the side. The perspective goes by the size at which the page is shown.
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

    // ---- The bitmap. Both answer false, and the one before stays, without pixels of 16 bits.
    bool attachBitmap(EngineBitmap* bitmap);
    bool attachPixels(PixelBlockPtr pixels);
    void detachSurface();
    void fillTarget(uint8_t red, uint8_t green, uint8_t blue);

    // ---- What is drawn with. These answer what was selected before. Null changes nothing and answers null,
    // but a null clip region leaves everything visible.
    RasterPen* selectPen(RasterPen* pen);
    RasterBrush* selectBrush(RasterBrush* brush);
    CTextMeasure* selectFont(CTextMeasure* font);
    ClipRegion* selectClipRegion(ClipRegion* region);
    // Empties the selected region.
    void resetClipRegion();
    // In place of a region, until another bitmap is attached: one byte for each pixel of the bitmap, which
    // the caller keeps alive. False for another size; null leaves everything visible.
    bool setClipMask(const uint8_t* mask, int32_t width, int32_t height);
    // Whether a region or mask limits the drawing.
    bool isMasked() const { return clipMask() != nullptr; }
    // The box that gradients and patterns are laid out on, and that shapes turn about, in place of their own.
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
    // Cubic curves: 3n + 1 points, or 3n to go on from the current position.
    bool polyBezier(Points points);
    bool polyBezierTo(Points points);
    // Angles are degrees, counter-clockwise from three o'clock; state.arcDirection tells which way round.
    void arc(int32_t left, int32_t top, int32_t right, int32_t bottom, float startAngle, float endAngle);
    void arcTo(int32_t left, int32_t top, int32_t right, int32_t bottom, float startAngle, float endAngle);

    // ---- Areas
    void drawRect(int32_t left, int32_t top, int32_t right, int32_t bottom);
    void fillRect(int32_t left, int32_t top, int32_t right, int32_t bottom);
    void frameRect(int32_t left, int32_t top, int32_t right, int32_t bottom);
    // In this colour, without the brush.
    void fillSolidRect(int32_t left, int32_t top, int32_t right, int32_t bottom, uint32_t color);
    void fillSolidRectRGB(int32_t left, int32_t top, int32_t right, int32_t bottom, uint8_t red,
                          uint8_t green, uint8_t blue);
    // With the width and height of the whole corner ellipse.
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
    // Each polygon takes as many points as its count says; state.fillRule decides about holes.
    bool drawPolyPolygon(Points points, Counts counts);
    bool fillPolyPolygon(Points points, Counts counts);
    bool framePolyPolygon(Points points, Counts counts);
    bool drawPolyBezier(Points points);
    bool fillPolyBezier(Points points);

    // ---- Paths. The recorded path stays until the next beginPath(true) or abortPath.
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

    // ---- Pictures: 1, 4, 8 or 16 bits deep. A negative size mirrors. The transparent colour is -1 for none,
    // 0x00BBGGRR or an RGB 565 value (kRawPixel) in deep pictures, and another negative value, an index, in
    // those with a palette. A mask holds each pixel's opacity; the transparent colour doesn't count then.
    // When a part reaches beyond the picture, a copy leaves that place free; stretched, what there is of the
    // part fills the whole place.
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
    // As stretchBltDIB, but other tasks may run while it draws.
    bool stretchDIB(int32_t x, int32_t y, int32_t width, int32_t height, const PixelBlock& pixels,
                    int32_t srcX, int32_t srcY, int32_t srcWidth, int32_t srcHeight,
                    int32_t transparentColor = -1, uint32_t rasterOperation = kSourceCopy,
                    const PixelBlock* mask = nullptr);
    // The whole picture through a mask of colours: each 16-bit pixel of the mask scales one of the picture.
    bool drawMaskedBitmap(const PixelBlock& pixels, int32_t x, int32_t y, int32_t width, int32_t height,
                          const PixelBlock* colorMask = nullptr);
    // Covers a part of the picture's own box, all of it without a rectangle, with copies at a percentage of
    // its size.
    void drawTransformedBitmap(const PixelBlock& pixels, const VxRect* rect, int32_t percent);

private:
    enum class Parts : uint8_t { fill, stroke, both };

    const uint8_t* clipMask() const;
    // The part of the bitmap that shapes and pictures are drawn in; ends before its right and bottom.
    VxRect clipBox() const { return isSet(m_shapeClip) ? m_shapeClip : VxRect(0, 0, width(), height()); }

    // Draws the figure, or records it while a path is open (shape_procedure.cpp).
    bool draw(PathRecord record, Parts parts);
    bool draw(PointsRecord::Kind kind, Points points, Parts parts);
    bool draw(Points points, Counts counts, Parts parts);
    bool paint(Figure& figure);
    // An outline that nothing is in yet, cut to the clip rectangle.
    ScanlineRasterizer& startOutline();
    void addStrokes(Figure& figure, const agg::trans_affine* turn);
    void fillWithPen();
    // `box` is what gradients and patterns are laid out on.
    void fillWithBrush(PaintBox box, bool isRound);
    std::optional<agg::trans_affine> buildRotation(const PaintBox& box, bool wholePixel) const;
    template <typename Draw>
    bool drawPath(Draw&& draw);
    std::optional<agg::trans_affine> turnOfPath() const;
    void useRasterOperation(uint32_t operation);
    // Whether an opaque picture comes to the bitmap as it is.
    bool keepsPixels() const;
    bool drawImage(const PictureReader& picture, const VxRect& target, int32_t angle,
                   uint32_t rasterOperation);

    std::unique_ptr<EngineBitmap> m_ownBitmap;
    std::unique_ptr<SurfaceRenderer> m_renderer;  // while there is a bitmap
    std::unique_ptr<ScanlineRasterizer> m_rasterizer;
    std::unique_ptr<ClipRegion> m_defaultClipRegion;
    std::optional<const uint8_t*> m_clipMask;  // in place of the region's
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

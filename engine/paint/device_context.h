// A 16-bit bitmap to paint on, what limits the painting, and the operations that go straight to its pixels:
// glyphs, text, single pixels, plain rectangles.
//
// RasterPainter (raster_painter.h) is the device context that callers make; it adds pens and brushes, shapes,
// paths and pictures. Code that only puts text and pixels on a page takes a DeviceContext.
//
// Coordinates are pixels, colours 0x00BBGGRR words. Nothing is drawn outside of the bitmap, nor without one.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/paint/path_recorder.h"
#include "engine/paint/raster_operation.h"

namespace kx {

class ClipRegion;
class CTextMeasure;
class EngineBitmap;
struct GlyphRecord;
class RasterPen;
class RefString;

enum class FlipMode : uint8_t { none, horizontal, vertical, both };
enum class FillRule : uint8_t { evenOdd, winding };

// Callers set these and put them back.
struct DrawingState {
    uint8_t opacity = 255;
    int32_t rotation = 0;  // degrees, clockwise, of shapes and fills about their centre
    FlipMode flip = FlipMode::none;
    FillRule fillRule = FillRule::evenOdd;
    ArcDirection arcDirection = ArcDirection::counterClockwise;
    // Where the page begins, if the bitmap shows another part of it. Lines along its left and top edge are
    // drawn a pixel further in, to stay in sight.
    VxPoint pageCorner;
    // Draws every pen as a solid single line and gradients in their middle colour, and leaves out patterns
    // and pictures.
    bool solidOnly = false;
};

class DeviceContext {
public:
    DeviceContext(const DeviceContext&) = delete;
    DeviceContext& operator=(const DeviceContext&) = delete;

    DrawingState state;

    int32_t width() const { return m_surface ? m_surface->width : 0; }
    int32_t height() const { return m_surface ? m_surface->height : 0; }
    EngineBitmap* bitmap() const { return m_bitmap; }

    DrawMode drawMode() const { return m_drawMode; }
    // Answers the mode before.
    DrawMode setDrawMode(DrawMode mode);

    // ---- Rectangles that limit the drawing. They end before their right and bottom and are cut to the
    // bitmap of the moment. One without width or height isn't set; it reads as 0, 0, 0, 0.
    void setClipRect(const VxRect& rect);
    void clearClipRect() { setClipRect({0, 0, 0, 0}); }
    const VxRect& getClipRect() const { return m_clipRect; }
    // An empty rectangle, and one that leaves all of the bitmap, clears the clip rectangle.
    void intersectClipRect(int32_t left, int32_t top, int32_t right, int32_t bottom);
    // While one of these is set, text and paths are drawn in them instead. The first one gives way where the
    // two overlap.
    void setFirstPaintRect(const VxRect& rect);
    void setSecondPaintRect(const VxRect& rect);
    void clearPaintRects();
    const VxRect& getFirstPaintRect() const { return m_firstPaintRect; }
    const VxRect& getSecondPaintRect() const { return m_secondPaintRect; }
    // Whether the clip region leaves the pixel. It doesn't look at the rectangles.
    bool ptVisible(int32_t x, int32_t y) const;

    // ---- Pixels
    void setPixel(int32_t x, int32_t y, uint32_t color);
    // Corners are included, in any order. Neither rectangles nor region limit this.
    void fillRectRGB(int32_t left, int32_t top, int32_t right, int32_t bottom, uint8_t red, uint8_t green,
                     uint8_t blue);
    // EngineBitmap::stretchFrom of the bitmap; false without one.
    bool stretchBitmap(int32_t x, int32_t y, int32_t width, int32_t height, const EngineBitmap& source,
                       int32_t srcX, int32_t srcY, int32_t srcWidth, int32_t srcHeight);

    // ---- Text
    // In the selected font, with the top left corner of the first character cell at (x, y). `advances` are in
    // pixels, one for each unit; 0 stands for the character's own.
    void textOut(const RefString& text, int32_t x, int32_t y, std::span<const uint16_t> advances = {});
    // A character that is at (x, y). The colour may be an RGB 565 value (kRawPixel).
    void drawGlyph(const VxRect* clip, int32_t x, int32_t y, const GlyphRecord& glyph, uint32_t color);
    // The same on a cell of the background colour, `advance` wide; kNoColor leaves the background.
    void drawGlyphOpaque(const VxRect* clip, int32_t x, int32_t y, const GlyphRecord& glyph, uint32_t color,
                         uint32_t background, int32_t advance, int32_t cellHeight);
    // Both in the paint rectangles, else in the clip rectangle.
    void drawGlyphClipped(int32_t x, int32_t y, const GlyphRecord& glyph, uint32_t color);
    void drawGlyphOpaqueClipped(int32_t x, int32_t y, const GlyphRecord& glyph, uint32_t color,
                                uint32_t background, int32_t advance, int32_t cellHeight);

    // Of the selected pen. Both answer the colour before.
    uint32_t setPenColor(uint32_t color);
    uint32_t setPenColorRGB(uint8_t red, uint8_t green, uint8_t blue);

protected:
    DeviceContext() = default;
    ~DeviceContext() = default;

    static bool isSet(const VxRect& rect) { return rect.right != 0 && rect.bottom != 0; }
    VxRect clampRect(const VxRect& rect) const;

    EngineBitmap* m_bitmap = nullptr;
    PixelBlockPtr m_surface;  // its pixels
    RasterPen* m_pen = nullptr;
    CTextMeasure* m_font = nullptr;
    ClipRegion* m_clipRegion = nullptr;
    DrawMode m_drawMode = DrawMode::copy;
    VxRect m_clipRect{0, 0, 0, 0};
    VxRect m_shapeClip{0, 0, 0, 0};  // the same, but a new bitmap clears it
    VxRect m_firstPaintRect{0, 0, 0, 0};
    VxRect m_secondPaintRect{0, 0, 0, 0};

private:
    void trimPaintRects();
};

}  // namespace kx

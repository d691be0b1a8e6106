// A 16-bit bitmap as a painting target, with its clipping state, and the operations that write pixels
// directly: glyphs, text, single pixels and plain rectangles.
//
// Callers create a RasterPainter (raster_painter.h), which adds pens, brushes, shapes, paths and pictures.
// Functions that only draw text and pixels have a DeviceContext parameter.
//
// Coordinates are pixels, colours 0x00BBGGRR words. Drawing is clipped to the bitmap; without one the
// functions do nothing.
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

// Callers that change these must restore them.
struct DrawingState {
    uint8_t opacity = 255;
    int32_t rotation = 0;  // degrees, clockwise, of shapes and fills about their centre
    FlipMode flip = FlipMode::none;
    FillRule fillRule = FillRule::evenOdd;
    ArcDirection arcDirection = ArcDirection::counterClockwise;
    // The position of the page on the bitmap. Lines along its left and top edge are moved inwards by one
    // pixel, to be visible.
    VxPoint pageCorner;
    // Draws all pens as solid single lines and gradients in their middle colour, and omits patterns and
    // pictures.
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
    // Returns the previous mode.
    DrawMode setDrawMode(DrawMode mode);

    // ---- Clip rectangles. They exclude their right and bottom edges, and are clipped to the current bitmap.
    // An empty one is not set; its value is 0, 0, 0, 0.
    void setClipRect(const VxRect& rect);
    void clearClipRect() { setClipRect({0, 0, 0, 0}); }
    const VxRect& getClipRect() const { return m_clipRect; }
    // If the result is empty, or the whole bitmap, the clip rectangle is cleared.
    void intersectClipRect(int32_t left, int32_t top, int32_t right, int32_t bottom);
    // If any of these is set, it is used for text and paths instead of the clip rectangle. The overlap of
    // both is drawn only once, for the second one.
    void setFirstPaintRect(const VxRect& rect);
    void setSecondPaintRect(const VxRect& rect);
    void clearPaintRects();
    const VxRect& getFirstPaintRect() const { return m_firstPaintRect; }
    const VxRect& getSecondPaintRect() const { return m_secondPaintRect; }
    // Whether the pixel is inside the clip region. Ignores the clip rectangles.
    bool ptVisible(int32_t x, int32_t y) const;

    // ---- Pixels
    void setPixel(int32_t x, int32_t y, uint32_t color);
    // Corners are included, in any order. Clip rectangles and region are ignored.
    void fillRectRGB(int32_t left, int32_t top, int32_t right, int32_t bottom, uint8_t red, uint8_t green,
                     uint8_t blue);
    // Calls EngineBitmap::stretchFrom of the bitmap; returns false without one.
    bool stretchBitmap(int32_t x, int32_t y, int32_t width, int32_t height, const EngineBitmap& source,
                       int32_t srcX, int32_t srcY, int32_t srcWidth, int32_t srcHeight);

    // ---- Text
    // In the selected font, with the top left corner of the first character cell at (x, y). `advances` are in
    // pixels, one for each unit; 0 means the width of the character.
    void textOut(const RefString& text, int32_t x, int32_t y, std::span<const uint16_t> advances = {});
    // Draws a glyph at (x, y), within the clip region. The colour may be an RGB 565 value (kRawPixel).
    void drawGlyph(const VxRect* clip, int32_t x, int32_t y, const GlyphRecord& glyph, uint32_t color);
    // The same on a cell of the background colour, `advance` wide; kNoColor leaves the background.
    void drawGlyphOpaque(const VxRect* clip, int32_t x, int32_t y, const GlyphRecord& glyph, uint32_t color,
                         uint32_t background, int32_t advance, int32_t cellHeight);
    // Both are clipped to the paint rectangles, or else to the clip rectangle.
    void drawGlyphClipped(int32_t x, int32_t y, const GlyphRecord& glyph, uint32_t color);
    void drawGlyphOpaqueClipped(int32_t x, int32_t y, const GlyphRecord& glyph, uint32_t color,
                                uint32_t background, int32_t advance, int32_t cellHeight);

    // Set the colour of the selected pen. Both return the previous colour.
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

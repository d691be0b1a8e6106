// The pen that strokes outlines and the brush that fills them. Callers create them, select them into a
// painter (raster_painter.h), and afterwards restore the previous ones: a painter never owns the selected
// objects.
//
// Colours are 0x00BBGGRR words. For a transparent colour, -1 means none, other negative values are palette
// indices, and kRawPixel marks an RGB 565 value.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/image/bitmap/pixel_block.h"
#include "engine/paint/color_stop.h"
#include "engine/paint/pen_attributes.h"
#include "engine/paint/raster_operation.h"

namespace kx {

using PatternBits = std::array<uint8_t, 8>;  // 8 x 8 pixels, the bottom row first

// Hatches in the order of the metafile formats, which begin with the vertical one here.
inline constexpr std::array<PatternBits, 5> HatchPatternTable = {{
    {0x10, 0x10, 0x10, 0x10, 0x10, 0x10, 0x10, 0x10},  // vertical
    {0x01, 0x02, 0x04, 0x08, 0x10, 0x20, 0x40, 0x80},  // down to the right
    {0x80, 0x40, 0x20, 0x10, 0x08, 0x04, 0x02, 0x01},  // up to the right
    {0x10, 0x10, 0x10, 0xFF, 0x10, 0x10, 0x10, 0x10},  // cross
    {0x81, 0x42, 0x24, 0x18, 0x18, 0x24, 0x42, 0x81},  // diagonal cross
}};

class RasterPen : public PenAttributes {
public:
    using PenAttributes::PenAttributes;

    void setAll(int32_t penStyle, int32_t penWidth, uint32_t color) {
        releasePattern();
        PenAttributes::setAll(penStyle, penWidth, color);
    }
    void setAllRGB(int32_t penStyle, int32_t penWidth, uint8_t r, uint8_t g, uint8_t b) {
        setAll(penStyle, penWidth, r | g << 8 | b << 16);
    }
    // Sets a solid line with a pattern of two colours; `color1` is used for set bits. Equal colours give a
    // plain line. Returns false, and changes nothing, if bits are missing or the pattern is smaller than 2 x
    // 2.
    bool setBitPattern(int32_t penWidth, std::span<const uint8_t> bits, uint32_t color1, uint32_t color0,
                       int32_t patternWidth = 8, int32_t patternHeight = 8);
    void releasePattern() { m_pattern = nullptr; }
    const PixelBlock* getPatternImage() const { return m_pattern.get(); }

    // The lengths of dash, gap, dash, gap... in pixels; empty for a solid line.
    std::vector<double> makeDashArray() const;

private:
    PixelBlockPtr m_pattern;
};

enum class BrushKind : uint8_t {
    none,
    solid,
    bitPattern,  // a small pattern of two colours
    gradient,
    picture,  // tiles
    image,    // one picture over the whole box
};

enum class GradientType : uint8_t {
    down = 1,
    across,
    diagonalDown,  // starts in the top left corner
    diagonalUp,    // starts in the top right corner
    corner,        // spreads from one corner
    centre,        // square, or round in round shapes
    focus,         // round, with a focus off the centre
};

// The common left and right edge of several parts of one shape, so that their gradients match. If left is not
// less than right, the next fill stores its own edges.
struct GradientSpan {
    int32_t left = 0;
    int32_t right = 0;
};

struct Gradient {
    GradientType type = GradientType::down;
    // 1 from the first colour to the second, 2 back, 3 there and back, 4 back and there. For `corner`: top
    // left, top right, bottom left, bottom right.
    uint8_t variant = 1;
    uint32_t color1 = 0;
    uint32_t color2 = 0;
    std::optional<GradientSpan> span;  // for `across` in variant 3
    ColorStops stops;                  // if there are any, the two colours above are ignored
};

struct BrushPicture {
    PixelBlockPtr pixels;
    PixelBlockPtr opacity;  // 8 bits, with the size of the picture; then the transparent colour is ignored
    int32_t transparentColor = -1;
    int32_t scalePercent = 100;  // of tiles
    bool cover = false;          // an image keeps its aspect ratio, and is clipped on one side
    uint32_t rasterOperation = kSourceCopy;
};

class RasterBrush {
public:
    RasterBrush() = default;  // solid white
    explicit RasterBrush(uint32_t color) { setColor(color); }
    RasterBrush(uint8_t red, uint8_t green, uint8_t blue) { setColorRGB(red, green, blue); }

    // Makes the brush fill nothing.
    void setNone() { reset(BrushKind::none); }
    void setColor(uint32_t color);
    void setColorRGB(uint8_t red, uint8_t green, uint8_t blue) { setColor(red | green << 8 | blue << 16); }
    // Equal colours give a solid brush.
    void setGradient(GradientType type, uint8_t variant, uint32_t color1, uint32_t color2,
                     std::optional<GradientSpan> span = {});
    void setGradient(GradientType type, uint8_t variant, ColorStops stops);
    // `color1` is used for set bits. The bottom row comes first, each row from its highest bit; if a row ends
    // within a byte, the next one starts at the highest bit of the same byte. Equal colours give a solid
    // brush, and so do missing bits; then the result is false.
    bool setBitPattern(std::span<const uint8_t> bits, uint32_t color1, uint32_t color0, int32_t width = 8,
                       int32_t height = 8);
    // Both return false, and change nothing, if there is no picture.
    bool setPatternBitmap(PixelBlockPtr pixels, int32_t transparentColor = -1, int32_t scalePercent = 100,
                          PixelBlockPtr opacity = nullptr);
    bool setImageBrush(PixelBlockPtr pixels, PixelBlockPtr opacity = nullptr, bool cover = false,
                       int32_t transparentColor = -1, uint32_t rasterOperation = kSourceCopy);
    // Whether a gradient or picture is rotated with the shape. Setting another fill does not change this.
    void setRotationFlag(bool turns) { m_turns = turns; }

    BrushKind kind() const { return m_kind; }
    uint32_t color() const { return m_color; }
    // Not constant, because filling may store the edges of the span.
    Gradient& gradient() { return m_gradient; }
    const BrushPicture& picture() const { return m_picture; }
    bool followsRotation() const { return m_turns && m_kind >= BrushKind::gradient; }
    // Halfway between the colours of a gradient.
    uint32_t getMidColor() const;

private:
    void reset(BrushKind kind);

    BrushKind m_kind = BrushKind::solid;
    bool m_turns = false;
    uint32_t m_color = 0xFFFFFF;
    Gradient m_gradient;
    BrushPicture m_picture;
};

}  // namespace kx

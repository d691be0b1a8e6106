// How a line looks. The viewer and the word processor keep this record for their strokes; the painter's pen
// (brush_pen.h) is this and a pattern.
//
// Colours are 0x00BBGGRR words. Prepare a line in this order: setAll, which forgets ends and zoom, then
// whatever differs from a plain line.
#pragma once

#include <algorithm>
#include <cstdint>

namespace kx {

// Dashes are as long as the line is wide; long ones eight times that.
enum PenStyle : int32_t {
    kPenSolid = 1,
    kPenDot = 2,  // and 3
    kPenDash = 4,
    kPenDashDot = 5,
    kPenLongDash = 6,
    kPenLongDashDot = 7,
    kPenLongDashDotDot = 8,  // and 9
    kPenNone = 255,
};

// Lines that are drawn as several parallel ones. Documents store these numbers; others draw a single line.
enum class LineKind : uint8_t { single = 1, twice, thickThin, thinThick, triple };

enum class LineCap : uint8_t { butt, square, round };
enum class LineJoin : uint8_t { miter, miterRevert, round, bevel, miterRound };

enum class ArrowheadType : uint8_t { none, triangle, open, stealth, diamond, oval };

// What a line ends in. Sizes are 1 to 9: three lengths for each of three widths, the shortest and narrowest
// first.
struct Arrowhead {
    ArrowheadType type = ArrowheadType::none;
    uint8_t size = 0;

    explicit operator bool() const { return type != ArrowheadType::none && size != 0; }
    friend bool operator==(const Arrowhead&, const Arrowhead&) = default;
};

struct PenAttributes {
    uint8_t red = 0;
    uint8_t green = 0;
    uint8_t blue = 0;
    uint8_t opacity = 255;
    int32_t style = kPenSolid;
    LineKind kind = LineKind::single;
    int32_t width = 1;           // pixels, at least 1
    int32_t effectiveWidth = 1;  // as wide as the kind needs
    LineCap cap = LineCap::butt;
    LineJoin join = LineJoin::miter;
    Arrowhead end;  // at the last point
    Arrowhead start;
    int32_t zoomPercent = 100;  // sizes the arrowheads of thin lines

    PenAttributes() = default;
    PenAttributes(int32_t penStyle, int32_t penWidth, uint32_t color) { setAll(penStyle, penWidth, color); }
    PenAttributes(int32_t penStyle, int32_t penWidth, uint8_t r, uint8_t g, uint8_t b) {
        setAllRGB(penStyle, penWidth, r, g, b);
    }

    // A line without ends, at 100 percent, of the kind that it was.
    void setAll(int32_t penStyle, int32_t penWidth, uint32_t color) {
        resetEnds();
        setColor(color);
        style = penStyle;
        width = effectiveWidth = std::max(1, penWidth);
    }
    void setAllRGB(int32_t penStyle, int32_t penWidth, uint8_t r, uint8_t g, uint8_t b) {
        setAll(penStyle, penWidth, r | g << 8 | b << 16);
    }
    void resetEnds() { end = start = {}, zoomPercent = 100; }

    // These two answer the colour before.
    uint32_t setColor(uint32_t color) {
        return setColorRGB(color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF);
    }
    uint32_t setColorRGB(uint8_t r, uint8_t g, uint8_t b) {
        uint32_t before = color();
        red = r, green = g, blue = b;
        return before;
    }
    uint32_t color() const { return red | green << 8 | blue << 16; }

    // Also widens the line to what the kind needs.
    void setLineKind(LineKind lineKind);
    // The zoom of the view that the line is drawn in; for a screen of other than 96 dpi it is adjusted.
    void setZoomPercent(int32_t zoom);
};

}  // namespace kx

// The attributes of a line, used by the viewer and the word processor. The pen of the painter (brush_pen.h)
// adds a pattern.
//
// Colours are 0x00BBGGRR words. Call setAll first, because it resets ends and zoom, and then set the other
// attributes.
#pragma once

#include <algorithm>
#include <cstdint>

namespace kx {

// A dot is as long as the line is wide, a dash four times, and a long dash eight times.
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

// Lines that are drawn as several parallel ones. Documents store these values; any other value means a single
// line.
enum class LineKind : uint8_t { single = 1, twice, thickThin, thinThick, triple };

enum class LineCap : uint8_t { butt, square, round };
enum class LineJoin : uint8_t { miter, miterRevert, round, bevel, miterRound };

enum class ArrowheadType : uint8_t { none, triangle, open, stealth, diamond, oval };

// The arrowhead at an end of a line. Sizes are 1 to 9: three lengths for each of three widths, the shortest
// and narrowest first.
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
    int32_t effectiveWidth = 1;  // at least the minimum for the line kind
    LineCap cap = LineCap::butt;
    LineJoin join = LineJoin::miter;
    Arrowhead end;  // at the last point
    Arrowhead start;
    int32_t zoomPercent = 100;  // relative to 96 dpi, for the size of arrowheads on thin lines

    PenAttributes() = default;
    PenAttributes(int32_t penStyle, int32_t penWidth, uint32_t color) { setAll(penStyle, penWidth, color); }
    PenAttributes(int32_t penStyle, int32_t penWidth, uint8_t r, uint8_t g, uint8_t b) {
        setAllRGB(penStyle, penWidth, r, g, b);
    }

    // Resets all attributes, except the line kind.
    void setAll(int32_t penStyle, int32_t penWidth, uint32_t color) {
        resetEnds();
        setColor(color);
        style = penStyle;
        width = effectiveWidth = std::max(1, penWidth);
    }
    void setAllRGB(int32_t penStyle, int32_t penWidth, uint8_t r, uint8_t g, uint8_t b) {
        setAll(penStyle, penWidth, r | g << 8 | b << 16);
    }
    void resetEnds() {
        end = start = {};
        zoomPercent = 100;
    }

    // These two return the previous colour.
    uint32_t setColor(uint32_t color) {
        return setColorRGB(color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF);
    }
    uint32_t setColorRGB(uint8_t r, uint8_t g, uint8_t b) {
        uint32_t before = color();
        red = r;
        green = g;
        blue = b;
        return before;
    }
    uint32_t color() const { return red | green << 8 | blue << 16; }

    // Also widens the line to the minimum for this kind.
    void setLineKind(LineKind lineKind);
    // The zoom and the resolution of what is drawn, as for the width.
    void setZoomPercent(int32_t zoom, int32_t dpi) {
        zoomPercent = static_cast<int32_t>(int64_t{zoom} * dpi / 96);
    }
};

}  // namespace kx

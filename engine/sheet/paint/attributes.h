// How a line is drawn and an area filled: plain values that shapes, charts and the Painter share. The setters
// also make the attribute no longer automatic.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/paint/brush_pen.h"
#include "engine/shape/geometry/picture_tiles.h"
#include "engine/sheet/style/color.h"

namespace kx::sheet {

struct xlsLineAttr {
    // Beside the PenStyle values: solid lines in a pattern of dots.
    static constexpr int32_t kDarkGrey = 10;
    static constexpr int32_t kMediumGrey = 11;
    static constexpr int32_t kLightGrey = 12;

    int32_t style = kPenSolid;
    ColorValue color = kAutomaticForeground;
    int32_t width = 0;  // twips; never less than a pixel is drawn
    bool automatic = false;
    LineJoin strokeStyle = LineJoin::round;
    uint16_t dash = 0;  // as the file has it; only carried
    Arrowhead startArrow;
    Arrowhead endArrow;

    // Returns false when nothing changed.
    bool set(int32_t newStyle, ColorValue newColor, int32_t newWidth, bool isAutomatic = false);
    void setColor(ColorValue value) { color = value, automatic = false; }
    void setStyle(int32_t value) { style = value, automatic = false; }
    void setWidth(int32_t twips) { width = twips, automatic = false; }
    void setDash(uint16_t value) { dash = value, automatic = false; }
    // An automatic line is solid, black and one pixel of the screen wide.
    void setAuto(bool isAutomatic);

    bool isVisible() const { return style != kPenNone; }
    bool hasArrowheads() const { return startArrow || endArrow; }
    // The nearest style that binary records can hold.
    static int32_t fileStyle(int32_t style) {
        return (0 <= style && style <= 4) || style == kPenNone ? style : 0;
    }

    friend bool operator==(const xlsLineAttr&, const xlsLineAttr&) = default;
};

struct xlsFillAttr {
    enum Kind : int32_t {
        kNone = 0,
        kSolid = 1,
        kFirstPattern = 2,  // see shape/geometry/fill_patterns.h
        kLastPattern = 60,
        kFirstGradient = 62,
        kLastGradient = 75,
        kTiledPicture = 76,
        kStretchedPicture = 77,
    };
    struct RgbColors {
        uint32_t fore = 0;
        uint32_t back = 0;
        friend bool operator==(const RgbColors&, const RgbColors&) = default;
    };

    int32_t kind = kSolid;
    ColorValue foreColor = kAutomaticBackground;  // covers the area; where a gradient begins
    ColorValue backColor = kAutomaticForeground;  // of the pattern; where a gradient ends
    bool automatic = true;
    int32_t shade = 100;       // a gradient's back colour is darkened by this percentage
    int8_t gradientStyle = 0;  // a GradientType; 0 leaves it to the kind
    int8_t gradientVariant = 0;
    int32_t pictureIndex = -1;  // of the workbook's pictures
    PictureTiles tiles;         // of a kTiledPicture
    bool turns = true;          // with the shape

    // ---- Only carried, for the writers
    int32_t blipRef = -1;
    std::vector<uint32_t> stopColors;
    std::vector<uint32_t> stopPositions;
    std::optional<RgbColors> rgbPair;

    // Returns false when nothing changed.
    bool set(int32_t newKind, ColorValue fore, ColorValue back = kAutomaticForeground,
             bool isAutomatic = false);
    void setFillKind(int32_t value) { kind = value, automatic = false; }
    void setForeColor(ColorValue value) { foreColor = value, automatic = false; }
    void setBackColor(ColorValue value) { backColor = value, automatic = false; }
    // Between the colours that it has; see Gradient for the variants.
    void setGradient(GradientType type, int32_t variant);
    // An automatic fill is solid white.
    void setAuto(bool isAutomatic);
    // Files store the two colours of a pattern in the opposite order.
    void swapPatternColors();

    bool isVisible() const { return kind != kNone; }
    bool isPattern() const { return kFirstPattern <= kind && kind <= kLastPattern; }
    bool isGradient() const { return kFirstGradient <= kind && kind <= kLastGradient; }
    bool isPicture() const { return kind == kTiledPicture || kind == kStretchedPicture; }

    friend bool operator==(const xlsFillAttr&, const xlsFillAttr&) = default;
};

// ---- Of 0xBBGGRR colours. 150 percent is half as dark, or as light, again; below 100 each has the opposite
// effect.
uint32_t darkenColor(uint32_t color, int32_t percent);
uint32_t lightenColor(uint32_t color, int32_t percent);

}  // namespace kx::sheet

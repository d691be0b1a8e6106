// The borders and diagonals of a cell, and the strokes with which they are drawn.
#pragma once

#include <vector>

#include "engine/common/geometry.h"
#include "engine/sheet/style/color.h"
#include "engine/sheet/style/style_pool.h"

namespace kx::sheet {

// [MS-XLS] 2.5.15
enum class BorderStyle : uint8_t {
    none,
    thin,
    medium,
    dashed,
    dotted,
    thick,
    doubleLine,
    hair,
    mediumDashed,
    dashDot,
    mediumDashDot,
    dashDotDot,
    mediumDashDotDot,
    slantDashDot,
};

struct BorderLine {
    BorderStyle style = BorderStyle::none;
    ColorValue color = kAutomaticForeground;

    explicit operator bool() const { return style != BorderStyle::none; }
    bool isWide() const { return style == BorderStyle::thick || style == BorderStyle::doubleLine; }
    bool isMedium() const;
    friend bool operator==(const BorderLine&, const BorderLine&) = default;
};

// A line to draw, in pixels.
struct BorderStroke {
    // The numbers are those of the painter's pen styles.
    enum Dash : uint8_t { kSolid = 1, kDotted = 2, kDashed = 4, kDashDot = 5, kDashDotDot = 9 };

    VxPoint from;
    VxPoint to;
    int32_t width = 1;
    Dash dash = kSolid;
    ColorValue color = kAutomaticForeground;

    friend bool operator==(const BorderStroke&, const BorderStroke&) = default;
};

struct BorderDrawing {
    bool left = true;
    bool top = true;
    bool right = true;
    bool bottom = true;
    bool rightToLeft = false;  // left and right change places
    bool simple = false;       // every side is a thin line
};

struct xlsBorder {
    enum DiagonalKind : uint8_t { kNoDiagonal = 0, kDown = 1, kUp = 2, kBothDiagonals = kDown | kUp };

    BorderLine left;
    BorderLine top;
    BorderLine right;
    BorderLine bottom;
    BorderLine diagonal;
    uint8_t diagonalKind = kNoDiagonal;

    bool hasAny() const { return left || top || right || bottom || diagonal; }
    // Appends the strokes for a cell with these inclusive pixel bounds, in the order to paint them.
    void draw(std::vector<BorderStroke>& strokes, const VxRect& cell, const BorderDrawing& how = {}) const;

    size_t hash() const {
        return HashOf(left.style, left.color, top.style, top.color, right.style, right.color, bottom.style,
                      bottom.color, diagonal.style, diagonal.color);
    }
    friend bool operator==(const xlsBorder&, const xlsBorder&) = default;
};

}  // namespace kx::sheet

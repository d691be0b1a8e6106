// The background of a cell.
#pragma once

#include "engine/sheet/style/color.h"
#include "engine/sheet/style/style_pool.h"

namespace kx::sheet {

struct xlsFill {
    // Between solid and the gradients lie the patterns, 2 to 18 as in [MS-XLS] 2.5.111.
    enum Kind : uint8_t {
        kNone = 0,
        kSolid = 1,
        kFirstPattern = 2,
        kLastPattern = 60,
        kHorizontalGradient = 62,    // from the left
        kVerticalGradient = 63,      // from the top
        kDiagonalGradient = 64,      // from the top left
        kAntidiagonalGradient = 72,  // from the top right
        kPathGradient = 74,          // from the middle
    };

    uint8_t kind = kNone;
    ColorValue firstColor = kAutomaticBackground;   // covers the cell; where a gradient begins
    ColorValue secondColor = kAutomaticForeground;  // of the pattern; where a gradient ends

    bool isPattern() const { return kind >= kFirstPattern && kind <= kLastPattern; }
    size_t hash() const { return HashOf(kind, firstColor, secondColor); }
    friend bool operator==(const xlsFill&, const xlsFill&) = default;
};

}  // namespace kx::sheet

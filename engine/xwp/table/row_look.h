// What the style of a table gives to the cells of a row, beside the lines around them.
#pragma once

#include <cstdint>

#include "engine/xwp/drawing/fill.h"

namespace kx {

struct RowLook {
    CFillAttr fill;
    uint32_t textColor = 0;
    bool isBold = false;

    bool operator==(const RowLook& other) const {
        return hasFillOf(other) && textColor == other.textColor && isBold == other.isBold;
    }
    bool hasFillOf(const RowLook& other) const {
        return fill.kind == other.fill.kind && fill.color == other.fill.color &&
               fill.opacity == other.fill.opacity;
    }
};

}  // namespace kx

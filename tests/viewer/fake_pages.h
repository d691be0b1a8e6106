// Pages that exist only in tests: each shows its number and a grid, at any zoom and angle. A pixel that is
// drawn at the wrong place, for another page or at another zoom can be told from the right one.
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "engine/common/task/task.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/view/tile_render.h"

namespace kx {

// Digits on a raster of 4 columns and 6 rows; the last of each are empty.
inline bool IsOnDigit(char digit, int32_t column, int32_t row) {
    constexpr std::array<std::array<uint8_t, 5>, 10> kRows = {{{7, 5, 5, 5, 7},
                                                               {2, 6, 2, 2, 7},
                                                               {7, 1, 7, 4, 7},
                                                               {7, 1, 7, 1, 7},
                                                               {5, 5, 7, 1, 1},
                                                               {7, 4, 7, 1, 7},
                                                               {7, 4, 7, 5, 7},
                                                               {7, 1, 1, 1, 1},
                                                               {7, 5, 7, 5, 7},
                                                               {7, 5, 7, 1, 7}}};
    return column < 3 && row < 5 && kRows[static_cast<size_t>(digit - '0')][row] >> (2 - column) & 1;
}

inline uint16_t FakePixel(int32_t page, int32_t zoom, int32_t x, int32_t y) {
    const int32_t u = x * 100 / zoom, v = y * 100 / zoom;
    const bool isLine =
        u / 50 != (x - 1) * 100 / zoom / 50 || v / 50 != (y - 1) * 100 / zoom / 50 || x == 0 || y == 0;
    if (isLine) return 0x7BEF;
    constexpr int32_t kDot = 24, kLeft = 72, kTop = 72;
    const std::string number = std::to_string(page);
    const int32_t column = (u - kLeft) / kDot, row = (v - kTop) / kDot;
    if (u >= kLeft && v >= kTop && column < 4 * static_cast<int32_t>(number.size()) &&
        IsOnDigit(number[static_cast<size_t>(column) / 4], column % 4, row))
        return static_cast<uint16_t>(0x001F * (page % 2) | 0xF800 * (page % 3 == 0) |
                                     0x03E0 * (page % 5 == 0));
    return static_cast<uint16_t>(0xFFFF - (u / 10 % 4 << 11) - (v / 10 % 4) - (page % 4 << 6) -
                                 (zoom % 2 << 5));
}

inline void PaintFakePage(const PageView& view, EngineBitmap& bitmap) {
    for (int32_t y = 0; y < bitmap.height(); ++y) {
        uint16_t* row = bitmap.pixels()->row16(y);
        for (int32_t x = 0; x < bitmap.width(); ++x)
            row[x] = FakePixel(view.currentPage, view.zoom, view.scroll.x + x, view.scroll.y + y);
        if (y % 64 == 0) YieldToNextTask();
    }
    if (view.rotation != 0) bitmap.rotateInPlace(view.rotation);
}

}  // namespace kx

// A small page to paint on, and ways to say what is on it.
#pragma once

#include <string>
#include <vector>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/paint/raster_painter.h"

namespace kx {

constexpr uint32_t kBlack = 0, kRed = 0x0000FF, kBlue = 0xFF0000;

struct TestCanvas {
    TestCanvas(int32_t width, int32_t height, uint32_t color = kWhite) {
        bitmap.create(width, height);
        bitmap.fill(color);
        painter.attachBitmap(&bitmap);
    }

    uint16_t at(int32_t x, int32_t y) const { return bitmap.pixels()->row16(y)[x]; }
    std::vector<uint16_t> pixels() const {
        std::vector<uint16_t> all;
        for (int32_t y = 0; y < bitmap.height(); ++y) {
            for (int32_t x = 0; x < bitmap.width(); ++x) all.push_back(at(x, y));
        }
        return all;
    }

    // Rows of characters: '.' for white, '#' for black, '+' for anything else.
    std::string picture() const {
        std::string rows;
        for (int32_t y = 0; y < bitmap.height(); ++y) {
            for (int32_t x = 0; x < bitmap.width(); ++x)
                rows += at(x, y) == 0xFFFF ? '.' : at(x, y) == 0 ? '#' : '+';
            rows += '\n';
        }
        return rows;
    }

    EngineBitmap bitmap;
    RasterPainter painter;
};

}  // namespace kx

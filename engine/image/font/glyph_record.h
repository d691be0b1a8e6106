// A rendered glyph.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/common/memory/heap.h"

namespace kx {

struct FontHeapDeleter {
    void operator()(void* pointer) const { FontHeapFree(pointer); }
};

struct GlyphRecord {
    int32_t width = 0;  // pixels
    int32_t rows = 0;
    int32_t left = 0;     // of the first column from the pen position
    int32_t top = 0;      // of the first row from the top of the character cell
    int32_t advance = 0;  // to the next pen position
    std::unique_ptr<uint8_t, FontHeapDeleter> coverage;  // width x rows bytes, 255 is full
    // Only for colour emoji: 0x00BBGGRR for each pixel. Other glyphs are drawn in the colour of the text.
    std::unique_ptr<uint32_t, FontHeapDeleter> colors;

    size_t size() const { return static_cast<size_t>(width) * static_cast<size_t>(rows); }
    size_t bytes() const { return size() * (colors ? 1 + sizeof(uint32_t) : 1); }
    std::span<const uint8_t> pixels() const { return {coverage.get(), coverage ? size() : 0}; }
};

}  // namespace kx

// Scales and rotates colour emoji, which fonts contain as bitmaps of one size.
#pragma once

#include <cstdint>

#include "engine/image/font/glyph_record.h"
#include "platform/canvas/canvas_matrix.h"

namespace kx {

struct GlyphPicture {
    const uint8_t* pixels = nullptr;  // rows without gaps: blue, green, red, alpha, premultiplied
    int32_t width = 0;
    int32_t rows = 0;
    int32_t left = 0;  // from the start of the baseline to the first column
    int32_t top = 0;   // from the baseline down to the first row
};

// PlacePicture gives the size and position of the picture under a matrix that keeps the start of the baseline
// in place. The caller then allocates the record's pixels, and DrawPicture fills them.
GlyphRecord PlacePicture(const GlyphPicture& picture, const CanvasMatrix& matrix);
void DrawPicture(const GlyphPicture& picture, const CanvasMatrix& matrix, GlyphRecord& record);

}  // namespace kx

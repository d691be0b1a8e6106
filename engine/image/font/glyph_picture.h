// Emoji that are pictures: fonts have them in one size and upright. Here they get the size and the angle of
// their text.
#pragma once

#include <cstdint>

#include "engine/image/font/glyph_record.h"
#include "platform/canvas/canvas_matrix.h"

namespace kx {

struct GlyphPicture {
    const uint8_t* pixels = nullptr;  // row by row: blue, green, red and alpha, which the others are multiplied by
    int32_t width = 0;
    int32_t rows = 0;
    int32_t left = 0;  // of the first column from the start of the baseline
    int32_t top = 0;   // of the first row from it, downwards
};

// What the picture becomes under a matrix that leaves the start of the baseline in place. The record has size
// and place, the latter as the picture does; it gets its pixels from DrawPicture, once it has room for them.
GlyphRecord PlacePicture(const GlyphPicture& picture, const CanvasMatrix& matrix);
void DrawPicture(const GlyphPicture& picture, const CanvasMatrix& matrix, GlyphRecord& record);

}  // namespace kx

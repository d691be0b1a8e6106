/*
 * Supplies the rows of a picture of any depth as colours with opacity, and maps format codes to
 * encoder functions. An encoder such as EncodeJpeg creates one SavedRows and asks it for row after
 * row. Each call overwrites the same row buffer, so a row must be used before the next one is
 * requested.
 */
#include "engine/image/codec/image_encoder.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/image/codec/bmp.h"
#include "engine/image/codec/jpeg.h"
#include "engine/image/codec/png.h"
#include "engine/image/codec/row_convert.h"

namespace kx {

namespace {

constexpr int32_t kPausesPerPicture = 10;

}  // namespace

// Keeps a reference to the picture, which must outlive this object.
SavedRows::SavedRows(const PictureToSave& picture)
    : m_picture(picture), m_indexes(picture.pixels.width), m_colors(picture.pixels.width) {}

const PaletteColor* SavedRows::row(int32_t y) {
    const PixelBlock& pixels = m_picture.pixels;
    // The step is at least 1, since a picture of fewer than 10 rows would otherwise divide by
    // zero. With 1000 rows, it pauses before rows 0, 100, 200 and so on.
    if (y % std::max(pixels.height / kPausesPerPicture, 1) == 0) YieldToNextTask();

    switch (pixels.bitCount) {
        case 16: {
            const uint16_t* row = pixels.row16(y);
            PaletteColor color;
            for (int32_t x = 0; x < pixels.width; ++x) {
                // Most pixels of a page are like the one before.
                if (x == 0 || row[x] != row[x - 1]) color = Rgb565ToBgra(row[x], 255);
                m_colors[x] = color;
            }
            break;
        }
        case 24:
            for (int32_t x = 0; x < pixels.width; ++x) {
                const uint8_t* pixel = pixels.row(y) + 3 * x;
                m_colors[x] = {pixel[2], pixel[1], pixel[0], 255};
            }
            break;
        case 32:
            for (int32_t x = 0; x < pixels.width; ++x) m_colors[x] = Unmultiplied(pixels.row(y) + 4 * x);
            break;
        default:
            UnpackIndexes(pixels.row(y), pixels.bitCount, pixels.width, m_indexes.data());
            for (int32_t x = 0; x < pixels.width; ++x) {
                m_colors[x] = pixels.palette[m_indexes[x]];
                // The fourth byte of a palette entry is not taken as opacity: such pixels are
                // opaque unless a mask follows.
                m_colors[x].reserved = 255;
            }
            break;
    }
    // Comes last because a mask replaces the opacity of every depth, also that of 32-bit pixels.
    // It is read as one byte per pixel.
    if (m_picture.mask) {
        for (int32_t x = 0; x < pixels.width; ++x) m_colors[x].reserved = m_picture.mask->row(y)[x];
    }
    return m_colors.data();
}

ImageEncoder FindImageEncoder(int32_t format) {
    switch (format) {
        case kFormatJpeg:
            return EncodeJpeg;
        case kFormatPng:
            return EncodePng;
        case kFormatBmp:
            return EncodeBmp;
        case kFormatDib:
            return EncodePackedDib;
        default:
            return nullptr;
    }
}

}  // namespace kx

// Converts the rows from a decoder to the engine's pixels. Reduces the picture during decoding if a smaller
// one is requested, so that a photo never needs the memory for its full size.
//
// A picture with a palette keeps it if no colours have to be mixed; all others become RGB 565. Transparency
// is converted to a mask, or blended with the background colour of the display attributes.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/memory/heap.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/codec/image_load.h"
#include "engine/image/codec/row_convert.h"

namespace kx {

// The format of a decoder's rows. `reserved` in a colour is its opacity: 255 is opaque.
struct PictureRows : PixelFormat {
    // With 1, 2, 4 or 8 bits the rows contain palette indexes, with 32 colours.
    PictureRows(int32_t width, int32_t height, int32_t bitCount);

    bool hasOpacity = false;  // some pixels may be transparent, regardless of the palette
    bool keepsSize = false;   // never reduced, whatever size is requested
    bool isExact = false;     // the colours have no more bits than RGB 565
};

// Allocates memory for rows that a decoder needs at the same time. Throws if too little memory would be left
// for small allocations.
HeapBlock AllocateRows(size_t size);

class PictureBuilder {
public:
    explicit PictureBuilder(const DecodeOptions& options) : m_options(options) {}
    // Disables dithering, so that equal colours stay equal: for pictures that are combined with bitwise
    // operations.
    void leaveOutDithering() { m_dithers = false; }

    // ---- For decoders

    // The reduction of a picture of this size, for decoders that can do it themselves.
    Reduction reduction(PixelSize size) const;
    void begin(const PictureRows& rows);
    // Rows must be added from top to bottom, or from bottom to top. Missing rows at the end are black. May
    // yield to other tasks.
    void addRow(int32_t y, const PaletteColor* colors);
    // Each index is a byte. `opacities` are optional, and replace those of the palette.
    void addRow(int32_t y, const uint8_t* indexes, const uint8_t* opacities = nullptr);

    // ---- The decoded picture

    bool hasRows() const { return m_rowsAdded > 0; }
    const PixelBlockPtr& pixels() const { return m_pixels; }
    const PixelBlockPtr& mask() const { return m_mask; }

private:
    void setTransparency(const ImageAttributes& attributes);
    void createPixels(PixelSize size);
    void keepRow(int32_t y, const uint8_t* indexes, const uint8_t* opacities);
    void convertRowBgra(int32_t y, const PaletteColor* colors);
    void countRow();

    const DecodeOptions m_options;
    bool m_dithers = true;
    PictureRows m_rows{0, 0, 32};
    std::optional<PaletteColor> m_transparentColor;
    std::optional<uint16_t> m_background;
    Reduction m_reduction;
    std::optional<BoxAverage> m_boxes;
    bool m_keepsPalette = false;
    int32_t m_rowsAdded = 0;
    std::vector<PaletteColor> m_colors;  // of one row
    std::vector<uint8_t> m_opacities;    // of one row

    PixelBlockPtr m_pixels;
    PixelBlockPtr m_mask;
};

}  // namespace kx

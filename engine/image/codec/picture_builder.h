// Makes the engine's pixels from the rows that a decoder reads: it shrinks them on the way when a smaller
// picture is wanted, so that a photo never has to lie in memory whole.
//
// A picture with a palette keeps it when nothing has to be mixed; every other one becomes RGB 565. What is
// transparent in it goes into a mask, or is blended with the background colour of the display attributes.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/memory/heap.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/codec/image_load.h"
#include "engine/image/codec/row_convert.h"

namespace kx {

// What a decoder's rows are, stated before the first. `reserved` of a colour is its opacity: 255 is opaque.
struct PictureRows : PixelFormat {
    // With 1, 2, 4 or 8 bits the rows are indexes into the palette, with 32 they are colours.
    PictureRows(int32_t width, int32_t height, int32_t bitCount);

    bool hasOpacity = false;  // some pixels may not be opaque, whatever the palette says
    bool keepsSize = false;   // is not shrunk, whatever size is wanted
    bool isExact = false;     // the colours have no more bits than RGB 565
};

// Room for rows that a decoder must hold at once. Throws rather than leave the engine without memory for its
// own small needs.
HeapBlock AllocateRows(size_t size);

class PictureBuilder {
public:
    explicit PictureBuilder(const DecodeOptions& options) : m_options(options) {}
    // Equal colours stay equal: for pictures that are combined with others, bit by bit.
    void leaveOutDithering() { m_dithers = false; }

    // ---- For decoders

    // How far a picture of this size will be shrunk, for decoders that can do it better themselves.
    Reduction reduction(PixelSize size) const;
    void begin(const PictureRows& rows);
    // Rows come from the top to the bottom or the other way round. The last ones may be missing: they stay
    // black. Other tasks get their turn here.
    void addRow(int32_t y, const PaletteColor* colors);
    // Each index is a byte. Opacities, when given, are those of the pixels, in place of the palette's.
    void addRow(int32_t y, const uint8_t* indexes, const uint8_t* opacities = nullptr);

    // ---- The picture, once it is decoded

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

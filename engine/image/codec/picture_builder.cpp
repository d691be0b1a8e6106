/*
 * Builds a bitmap from the rows that a decoder supplies, and a mask of opacity if one is needed.
 * begin settles transparency, reduction and pixel format, and must come before the first addRow.
 * Indexes are packed as they are while the palette can be kept; otherwise rows become colours,
 * pass through m_boxes if the picture is reduced, and are converted to 16 bits. Both paths end in
 * countRow, which lets other tasks run.
 */
#include "engine/image/codec/picture_builder.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/codec/image_detect.h"

namespace kx {

namespace {

constexpr int32_t kPausesPerPicture = 10;
// No camera or scanner makes larger ones, but a file of some bytes can claim to be one.
constexpr int64_t kMostPixels = int64_t{1} << 29;
constexpr int32_t kLongestSide = 1 << 20;

void RequirePossible(PixelSize size) {
    // The product needs 64 bits, since two permitted sides can make 2^40 pixels. 30000 x 20000 is
    // refused, as its 600 million are more than 2^29.
    if (std::min(size.width, size.height) < 1 || std::max(size.width, size.height) > kLongestSide ||
        int64_t{size.width} * size.height > kMostPixels) {
        throw DamagedData("picture of an impossible size");
    }
}

// Throws when hardly anything would be left of the heap.
void RequireRoom(size_t size) {
    const size_t free = EngineHeapFreeBytes();
    // A tenth stays free: of 1000 bytes, up to 900 can be taken.
    if (size > free - free / 10) throw EngineError(kErrorOutOfMemory, "no room for a picture");
}

template <typename Block>
Block Allocated(Block block) {
    if (!block) throw EngineError(kErrorOutOfMemory, "no memory for a picture");
    return block;
}

// Lossy compression changes colours a little.
bool AreAlike(PaletteColor a, PaletteColor b) {
    // Only the upper four bits of each channel count, so 0xF3 and 0xFF are alike.
    return ((a.red ^ b.red) & 0xF0) == 0 && ((a.green ^ b.green) & 0xF0) == 0 &&
           ((a.blue ^ b.blue) & 0xF0) == 0;
}

}  // namespace

HeapBlock AllocateRows(size_t size) {
    RequireRoom(size);
    return Allocated(HeapBlock::zeroed(size));
}

PictureRows::PictureRows(int32_t rowWidth, int32_t rowCount, int32_t bits) {
    width = rowWidth;
    height = rowCount;
    bitCount = bits;
    // Entries are opaque black until the decoder fills them. Above 8 bits the palette stays empty.
    if (bits <= 8) palette.resize(size_t{1} << bits, {0, 0, 0, 255});
}

Reduction PictureBuilder::reduction(PixelSize size) const {
    RequirePossible(size);
    return computeReduction(size, {m_options.width, m_options.height}, m_options.scalePercent,
                            m_options.attributes);
}

void PictureBuilder::begin(const PictureRows& rows) {
    RequirePossible(rows.size());
    m_rows = rows;
    m_rows.palette.resize(256, {0, 0, 0, 255});  // damaged pictures have indexes beyond their palette
    // Can clear the opacity of palette entries and set m_transparentColor, so it must run before
    // hasOpacity is worked out from both.
    if (m_options.attributes) setTransparency(*m_options.attributes);
    m_rows.hasOpacity |= m_transparentColor || std::ranges::any_of(m_rows.palette, [](PaletteColor color) {
                             return color.reserved != 255;
                         });
    // Without opacity a background would change nothing, and dropping it lets the picture keep its
    // palette.
    if (!m_rows.hasOpacity) m_background.reset();

    if (!rows.keepsSize) m_reduction = reduction(rows.size());
    if (m_reduction) m_boxes.emplace(rows.size(), m_reduction);
    m_keepsPalette = rows.bitCount <= 8 && !m_reduction && !m_background;
    createPixels(m_reduction.of(rows.size()));
    // As wide as the rows of the decoder, because m_boxes reduces them only after the indexes have
    // become colours.
    if (rows.bitCount <= 8 && !m_keepsPalette) m_colors.resize(rows.width);
}

void PictureBuilder::setTransparency(const ImageAttributes& attributes) {
    if (attributes.backgroundColor != -1) {
        m_background = ColorToRgb565(static_cast<uint32_t>(attributes.backgroundColor));
    }
    const auto key = static_cast<uint32_t>(attributes.transparentColor);
    if (key == kNoColor || key == kPixelsHaveOpacity) return;

    const bool isIndex = attributes.transparentColor < 0;
    const PaletteColor color =
        key & kRawPixel ? Rgb565ToBgr(static_cast<uint16_t>(key)) : ToPaletteColor(key);
    for (size_t i = 0; i < m_rows.palette.size(); ++i) {
        PaletteColor& entry = m_rows.palette[i];
        // A negative key names one entry by its low byte; any other key hides all entries of its
        // colour, of which there may be several.
        if (isIndex ? i == (key & 0xFF) : entry.sameColor(color)) entry.reserved = 0;
    }
    // Pixels without a palette have no entry to hide, so convertRowBgra compares each of them with
    // this colour.
    if (!isIndex && m_rows.bitCount > 8) m_transparentColor = color;
}

void PictureBuilder::createPixels(PixelSize size) {
    const int32_t bitCount = !m_keepsPalette ? 16 : m_rows.bitCount == 2 ? 4 : m_rows.bitCount;
    // Blending with a background uses up the opacity, so no mask is made then.
    const bool needsMask = m_rows.hasOpacity && !m_background;
    const size_t maskSize = needsMask ? GetDibRowStride(size.width, 8) * size.height : 0;
    // Counts the pixels and the mask together, before either is allocated.
    RequireRoom(GetDibRowStride(size.width, bitCount) * size.height + maskSize);
    m_pixels = Allocated(DibCreateEngine(size.width, size.height, bitCount));
    if (needsMask) m_mask = Allocated(DibCreateMask(size.width, size.height, MaskFill::opaque));

    m_pixels->xPelsPerMeter = m_rows.xPelsPerMeter;
    m_pixels->yPelsPerMeter = m_rows.yPelsPerMeter;
    if (m_keepsPalette) {
        std::copy_n(m_rows.palette.begin(), m_pixels->palette.size(), m_pixels->palette.begin());
        // The opacity goes into the mask instead; m_rows.palette still has it for keepRow.
        for (PaletteColor& color : m_pixels->palette) color.reserved = 0;
    }
    if (m_rows.hasOpacity) m_opacities.resize(size.width);
}

void PictureBuilder::addRow(int32_t y, const uint8_t* indexes, const uint8_t* opacities) {
    if (m_keepsPalette) return keepRow(y, indexes, opacities);
    for (int32_t x = 0; x < m_rows.width; ++x) {
        m_colors[x] = m_rows.palette[indexes[x]];
        if (opacities) m_colors[x].reserved = opacities[x];
    }
    addRow(y, m_colors.data());
}

void PictureBuilder::addRow(int32_t y, const PaletteColor* colors) {
    if (m_boxes) {
        // Null if this row does not complete a row of the reduced picture. It is then only counted
        // below.
        colors = m_boxes->addRow(y, colors);
        y = m_boxes->rowOfBoxes(y);
    }
    if (colors) convertRowBgra(y, colors);
    countRow();
}

void PictureBuilder::keepRow(int32_t y, const uint8_t* indexes, const uint8_t* opacities) {
    PackIndexes(indexes, m_rows.width, m_pixels->bitCount, m_pixels->row(y));
    if (m_mask && opacities) {
        // Opacities given with the row take the place of those in the palette, as in addRow.
        std::copy_n(opacities, m_rows.width, m_mask->row(y));
    } else if (m_mask) {
        std::transform(indexes, indexes + m_rows.width, m_mask->row(y),
                       [this](uint8_t index) { return m_rows.palette[index].reserved; });
    }
    countRow();
}

void PictureBuilder::convertRowBgra(int32_t y, const PaletteColor* colors) {
    const int32_t width = m_pixels->width;
    uint16_t* pixels = m_pixels->row16(y);
    // Colours of a palette and a transparent colour are looked up later, so dithering must not change them.
    if (!m_dithers || m_rows.isExact || m_rows.bitCount <= 8 || m_transparentColor) {
        std::transform(colors, colors + width, pixels, BgrToRgb565);
    } else {
        DitherRow565(colors, width, y, pixels);
    }
    if (!m_rows.hasOpacity) return;

    // With a background there is no mask, and m_opacities only holds the values of this row for
    // blending.
    uint8_t* opacities = m_mask ? m_mask->row(y) : m_opacities.data();
    for (int32_t x = 0; x < width; ++x) {
        const bool isHidden = m_transparentColor && AreAlike(colors[x], *m_transparentColor);
        opacities[x] = isHidden ? 0 : colors[x].reserved;
        if (m_background) {
            pixels[x] = BlendPixel565(pixels[x], opacities[x], *m_background);
        } else if (opacities[x] == 0) {
            // A fully hidden pixel becomes white, whatever colour the file has there.
            pixels[x] = 0xFFFF;
        }
    }
}

void PictureBuilder::countRow() {
    // 1000 rows give a pause after each 100. Below 20 rows the divisor is 1 and each row gives
    // one; without the lower limit, fewer than 10 rows would divide by zero.
    if (++m_rowsAdded % std::max(m_rows.height / kPausesPerPicture, 1) != 0) return;
    ProgressTick();
    YieldToNextTask();
}

}  // namespace kx

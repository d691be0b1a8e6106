/*
 * Copies rectangles between blocks, converting other depths to RGB 565 on the way, and cuts parts
 * out of pictures. CopyArea::clipped reduces a request to what exists on both sides, using one
 * Span for each axis. DibCopyRect then moves, composites or converts the rows, depending on the
 * source's depth. DibCrop uses it for deep sources, while indexed pictures and masks keep their
 * depth and have their bits shifted into place. The row functions trust their coordinates, so
 * clipping has to come first.
 */
#include "engine/image/bitmap/pixel_copy.h"

#include <algorithm>
#include <cstring>
#include <functional>

#include "engine/image/bitmap/pixel_blend.h"

namespace kx {

namespace {

// One axis of a copy. A source that starts before its picture loses what is missing, and the rest moves up to
// the target's origin; a target that starts before its picture hides as much of the source.
struct Span {
    int64_t to = 0;
    int64_t from = 0;
    int64_t length = 0;

    // With target -3, source 0, length 10, and sizes 5 and 20, `to` is 0, `from` is 3, and the
    // length is the smallest of 5 visible, 10 present and 17 left in the source, so 5. A length of
    // 0 or less means nothing to copy. The 64-bit values keep the sums of int32_t arguments from
    // overflowing.
    Span(int64_t target, int64_t source, int64_t wanted, int64_t targetSize, int64_t sourceSize) {
        to = std::max<int64_t>(target, 0);
        from = std::max<int64_t>(source, 0) - std::min<int64_t>(target, 0);
        int64_t visible = std::min(target + wanted, targetSize) - to;
        int64_t present = std::min(source + wanted, sourceSize) - std::max<int64_t>(source, 0);
        length = std::min({visible, present, sourceSize - from});
    }
};

// Copies `count` bits. Reads and writes only the bytes that hold them.
void ShiftCopyBits(uint8_t* to, size_t toBit, const uint8_t* from, size_t fromBit, size_t count) {
    while (count > 0) {
        size_t toShift = toBit % 8, fromShift = fromBit % 8;
        // Once both positions reach a byte boundary, whole bytes are copied at once; a tail of
        // fewer than 8 bits goes through the code below.
        if (toShift == 0 && fromShift == 0 && count >= 8) {
            size_t bytes = count / 8;
            std::memcpy(to + toBit / 8, from + fromBit / 8, bytes);
            toBit += 8 * bytes;
            fromBit += 8 * bytes;
            count -= 8 * bytes;
            continue;
        }
        // Each step stops at the end of the current target byte. Copying 10 bits from bit 3 to bit
        // 6 first moves 2 bits, then the other 8 from bit 5, which span two source bytes.
        size_t bits = std::min(count, 8 - toShift);
        const uint8_t* source = from + fromBit / 8;
        uint32_t window = source[0] << 8;
        // The second byte is read only if the bits reach into it, since it may lie beyond the end
        // of the row.
        if (fromShift + bits > 8) window |= source[1];
        uint32_t ones = (1u << bits) - 1;
        uint32_t value = window >> (16 - fromShift - bits) & ones;

        uint8_t& target = to[toBit / 8];
        size_t place = 8 - toShift - bits;
        // Bits outside the copied range keep their value, so neighbouring pixels in the same byte
        // survive.
        target = static_cast<uint8_t>((target & ~(ones << place)) | value << place);
        toBit += bits;
        fromBit += bits;
        count -= bits;
    }
}

}  // namespace

// Splits what remains of `rect` into full-width strips above and below the overlap and two pieces
// beside it, none overlapping. Taking (4, 4, 6, 6) out of (0, 0, 10, 10) gives (0, 0, 10, 4), (0,
// 4, 4, 6), (6, 4, 10, 6) and (0, 6, 10, 10). Pieces may be empty.
std::array<VxRect, 4> Outside(const VxRect& rect, const VxRect& other) {
    VxRect shared = Overlap(rect, other);
    if (!HasInside(shared)) return {rect, {}, {}, {}};
    return {VxRect(rect.left, rect.top, rect.right, shared.top),
            VxRect(rect.left, shared.top, shared.left, shared.bottom),
            VxRect(shared.right, shared.top, rect.right, shared.bottom),
            VxRect(rect.left, shared.bottom, rect.right, rect.bottom)};
}

std::optional<CopyArea> CopyArea::clipped(PixelSize target, PixelSize source) const {
    Span across(x, srcX, width, target.width, source.width);
    Span down(y, srcY, height, target.height, source.height);
    if (across.length <= 0 || down.length <= 0) return std::nullopt;
    // The values fit again, because a positive length places both starts inside their pictures.
    auto narrow = [](int64_t value) { return static_cast<int32_t>(value); };
    return CopyArea{narrow(across.to), narrow(down.to),       narrow(across.from),
                    narrow(down.from), narrow(across.length), narrow(down.length)};
}

// Converts the palette once, so that reading an indexed pixel is a plain lookup.
Row565Reader::Row565Reader(const PixelBlock& block) : m_block(block) {
    PaletteToRgb565(block.palette, m_palette.data());
}

Row565Reader::Row565Reader(const PixelBlock& block, std::span<const uint16_t> palette) : m_block(block) {
    std::copy_n(palette.begin(), std::min(palette.size(), m_palette.size()), m_palette.begin());
}

// The caller must keep x and count within the row. At 1 bit, pixel 10 is bit 5 of byte 1, as the
// leftmost pixel is in the highest bit. At 32 bits the opacity is ignored, which is why
// DibCopyRect handles that depth itself.
void Row565Reader::read(int32_t x, int32_t y, int32_t count, uint16_t* out) const {
    const uint8_t* row = m_block.row(y);
    switch (m_block.bitCount) {
        case 1:
            for (int32_t i = x; i < x + count; ++i) *out++ = m_palette[row[i / 8] >> (7 - i % 8) & 1];
            break;
        case 4:
            for (int32_t i = x; i < x + count; ++i) *out++ = m_palette[row[i / 2] >> (i % 2 ? 0 : 4) & 15];
            break;
        case 8:
            for (int32_t i = x; i < x + count; ++i) *out++ = m_palette[row[i]];
            break;
        case 16:
            std::memcpy(out, m_block.row16(y) + x, size_t{2} * count);
            break;
        default: {
            int32_t step = m_block.bitCount / 8;
            const uint8_t* pixel = row + ptrdiff_t{step} * x;
            for (; count > 0; --count, pixel += step) *out++ = RgbToRgb565(pixel[0], pixel[1], pixel[2]);
        }
    }
}

void DibCopyRect(PixelBlock& target, int32_t x, int32_t y, const PixelBlock& source, int32_t srcX,
                 int32_t srcY, int32_t width, int32_t height) {
    auto area = CopyArea{x, y, srcX, srcY, width, height}.clipped(target.size(), source.size());
    if (!area || target.bitCount != 16) return;

    if (source.bitCount == 16) {
        // Within one picture the rows are taken from the end that the copy does not overwrite first.
        bool movesDown =
            std::greater<>()(target.row16(area->y) + area->x, source.row16(area->srcY) + area->srcX);
        // The row order protects rows that are still to be read, and memmove handles overlap
        // within a row.
        for (int32_t i = 0; i < area->height; ++i) {
            int32_t row = movesDown ? area->height - 1 - i : i;
            std::memmove(target.row16(area->y + row) + area->x, source.row16(area->srcY + row) + area->srcX,
                         size_t{2} * area->width);
        }
        return;
    }
    if (source.bitCount == 32) {
        for (int32_t row = 0; row < area->height; ++row) {
            uint16_t* to = target.row16(area->y + row) + area->x;
            const uint8_t* from = source.row(area->srcY + row) + ptrdiff_t{4} * area->srcX;
            for (int32_t i = 0; i < area->width; ++i, from += 4) {
                to[i] = DrawPixel32(to[i], from[0], from[1], from[2], from[3]);
            }
        }
        return;
    }
    Row565Reader reader(source);
    for (int32_t row = 0; row < area->height; ++row) {
        reader.read(area->srcX, area->srcY + row, area->width, target.row16(area->y + row) + area->x);
    }
}

// The part may reach beyond the source. With part.left = -3 and width 10, the picture starts at
// column 3 of the result and fills at most 7 columns. The margin is white for deep sources, and
// index or opacity 0 for the others.
PixelBlockPtr DibCrop(const PixelBlock& source, const VxRect& part) {
    int32_t width = part.right - part.left, height = part.bottom - part.top;
    int32_t x = std::max(-part.left, 0), y = std::max(-part.top, 0);
    auto area =
        CopyArea{x, y, part.left + x, part.top + y, width, height}.clipped({width, height}, source.size());
    bool isWhole = area && area->width == width && area->height == height;

    if (source.bitCount > 8) {
        PixelBlockPtr cropped = DibCreateEngine(width, height);
        // White is needed only where the copy leaves pixels unwritten or blends with what lies
        // below.
        const bool showsThrough = !isWhole || source.bitCount == 32;
        if (cropped && showsThrough) DibFill(*cropped, 0xFFFFFF);
        if (cropped && area) {
            DibCopyRect(*cropped, area->x, area->y, source, area->srcX, area->srcY, area->width,
                        area->height);
        }
        return cropped;
    }
    PixelBlockPtr cropped = DibCreateLike(source, width, height);
    if (!cropped || !area) return cropped;
    // size_t makes the products below bit offsets that don't overflow int32_t.
    size_t bits = source.bitCount;
    for (int32_t row = 0; row < area->height; ++row) {
        ShiftCopyBits(cropped->row(area->y + row), area->x * bits, source.row(area->srcY + row), area->srcX * bits,
                      area->width * bits);
    }
    return cropped;
}

}  // namespace kx

/*
 * Turns pictures by quarter turns and by free angles, and mirrors them. For a quarter turn,
 * TurnedGrid describes where source pixels land, and a loop chosen by depth walks the source and
 * writes each pixel to its new place; the in-place version does this through a second block and
 * copies the rows back. Mirroring swaps pixels or rows within the block. Drawing at a free angle
 * works the other way round: it walks the target and looks up the source pixel for each position.
 */
#include "engine/image/bitmap/pixel_rotate.h"

#include <algorithm>
#include <cstring>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_blend.h"

namespace kx {

namespace {

bool IsQuarterTurn(int32_t angle) { return angle == 90 || angle == 180 || angle == 270; }
PixelSize TurnedSize(PixelSize size, int32_t angle) {
    return angle == 180 ? size : PixelSize{size.height, size.width};
}

// Where the pixels of a picture of this size go: the first one, and the way from one column or row to the
// next.
struct TurnedGrid {
    // Source pixel (x, y) goes to first + x * perColumn + y * perRow in the target.
    VxPoint first;
    VxPoint perColumn;
    VxPoint perRow;

    TurnedGrid(PixelSize size, int32_t angle) {
        // A picture 3 wide and 2 high becomes 2 wide and 3 high. Its pixel (0, 0) goes to (1, 0),
        // the top right corner, and its pixel (2, 1) to (1, 0) + 2 * (0, 1) + 1 * (-1, 0) = (0,
        // 2).
        if (angle == 90) {
            first = {size.height - 1, 0}, perColumn = {0, 1}, perRow = {-1, 0};
        } else if (angle == 180) {
            first = {size.width - 1, size.height - 1}, perColumn = {-1, 0}, perRow = {0, -1};
        } else {
            // Takes every angle other than 90 and 180, so callers check IsQuarterTurn first.
            first = {0, size.width - 1}, perColumn = {0, -1}, perRow = {1, 0};
        }
    }
};

template <size_t kBytes>
void TurnBytes(PixelBlock& target, const PixelBlock& source, const TurnedGrid& grid) {
    // Turns a step in pixels into a distance in bytes. It is signed, because steps can lead up or
    // to the left.
    auto way = [&](VxPoint p) { return p.y * target.stride + p.x * ptrdiff_t{kBytes}; };
    ptrdiff_t perColumn = way(grid.perColumn), perRow = way(grid.perRow);
    uint8_t* first = target.pixels + way(grid.first);

    // In tiles, so that rows and columns both stay in the cache.
    constexpr int32_t kTile = 32;
    for (int32_t top = 0; top < source.height; top += kTile) {
        int32_t bottom = std::min(top + kTile, source.height);
        for (int32_t left = 0; left < source.width; left += kTile) {
            int32_t right = std::min(left + kTile, source.width);
            for (int32_t y = top; y < bottom; ++y) {
                const uint8_t* from = source.row(y) + left * kBytes;
                // Computed afresh for each row of the tile, since the target position of a source
                // row depends on both the row and the left edge of the tile.
                uint8_t* to = first + y * perRow + left * perColumn;
                for (int32_t x = left; x < right; ++x, from += kBytes, to += perColumn)
                    std::memcpy(to, from, kBytes);
            }
        }
    }
}

// The leftmost pixel is in the highest bits of a byte. With 4 bits, x = 3 starts at bit 12, which
// is byte 1 with a shift of 0, its low half.
int32_t IndexAt(const PixelBlock& block, int32_t x, int32_t y) {
    int32_t bit = x * block.bitCount;
    return block.row(y)[bit / 8] >> (8 - block.bitCount - bit % 8) & ((1 << block.bitCount) - 1);
}

// Replaces only the bits of this pixel and keeps its neighbours in the same byte. The index must
// fit in bitCount bits, or it would spill into them.
void SetIndexAt(PixelBlock& block, int32_t x, int32_t y, int32_t index) {
    int32_t bit = x * block.bitCount;
    int32_t shift = 8 - block.bitCount - bit % 8;
    uint8_t& byte = block.row(y)[bit / 8];
    byte = static_cast<uint8_t>((byte & ~(((1 << block.bitCount) - 1) << shift)) | index << shift);
}

// Goes pixel by pixel, because several pixels share a byte and their neighbours change with the
// turn.
void TurnIndices(PixelBlock& target, const PixelBlock& source, const TurnedGrid& grid) {
    for (int32_t y = 0; y < source.height; ++y) {
        VxPoint to(grid.first.x + y * grid.perRow.x, grid.first.y + y * grid.perRow.y);
        for (int32_t x = 0; x < source.width; ++x, to += grid.perColumn) {
            SetIndexAt(target, to.x, to.y, IndexAt(source, x, y));
        }
    }
}

// Swaps pixels from both ends until they meet, so the middle one of an odd width stays. The bytes
// within a pixel keep their order.
template <size_t kBytes>
void MirrorRow(uint8_t* row, int32_t width) {
    uint8_t* left = row;
    uint8_t* right = row + (width - 1) * ptrdiff_t{kBytes};
    for (; left < right; left += kBytes, right -= kBytes) std::swap_ranges(left, left + kBytes, right);
}

}  // namespace

// Source and target must not share pixels, because the target is written while the source is still
// being read. Only pixels are written: the palette of the target and the area beyond the turned
// picture stay as they are.
bool DibRotateInto(PixelBlock& target, const PixelBlock& source, int32_t angle) {
    if (target.bitCount != source.bitCount || !IsQuarterTurn(angle)) return false;
    PixelSize turned = TurnedSize(source.size(), angle);
    if (turned.width > target.width || turned.height > target.height) return false;

    TurnedGrid grid(source.size(), angle);
    switch (source.bitCount) {
        case 8:
            TurnBytes<1>(target, source, grid);
            break;
        case 16:
            TurnBytes<2>(target, source, grid);
            break;
        case 24:
            TurnBytes<3>(target, source, grid);
            break;
        case 32:
            TurnBytes<4>(target, source, grid);
            break;
        // Depths whose pixels don't fill whole bytes.
        default:
            TurnIndices(target, source, grid);
    }
    return true;
}

PixelBlockPtr DibRotated(const PixelBlock& source, int32_t angle) {
    if (!IsQuarterTurn(angle)) return nullptr;
    PixelSize turned = TurnedSize(source.size(), angle);
    PixelBlockPtr target = DibCreateLike(source, turned.width, turned.height);
    if (target) DibRotateInto(*target, source, angle);
    return target;
}

// Needs a second block, because the new place of a pixel can hold one that has not been moved yet.
// The pixels of a scratch block that is used are overwritten.
bool DibRotateInPlace(PixelBlock& block, int32_t angle, PixelBlock* scratch) {
    if (block.bitCount <= 8 || block.stride < 0 || !IsQuarterTurn(angle)) return false;
    PixelSize turned = TurnedSize(block.size(), angle);
    PixelBlockPtr work;
    if (scratch && scratch->capacity >= GetDibImageSize(block)) {
        work = DibOverPixels(scratch->memory.get(), turned.width, turned.height, block.bitCount);
    } else {
        work = DibCreateEngine(turned.width, turned.height, block.bitCount, DeepPixels::kept);
    }
    // Until here the block is unchanged, so a failure leaves the picture as it was. Its size and
    // stride may change only after this call, which finds the source rows by them.
    if (!work || !DibRotateInto(*work, block, angle)) return false;

    block.width = turned.width;
    block.height = turned.height;
    // A half turn keeps the width, so the rows can stay where they are. The other turns change the
    // length of a row.
    if (angle != 180) block.stride = work->stride;
    DibCopyRows(block, *work);
    return true;
}

bool DibMirror(PixelBlock& block, bool vertical, bool horizontal) {
    if (!vertical && !horizontal) return false;
    if (horizontal) {
        for (int32_t y = 0; y < block.height; ++y) {
            switch (block.bitCount) {
                case 8:
                    MirrorRow<1>(block.row(y), block.width);
                    break;
                case 16:
                    MirrorRow<2>(block.row(y), block.width);
                    break;
                case 24:
                    MirrorRow<3>(block.row(y), block.width);
                    break;
                case 32:
                    MirrorRow<4>(block.row(y), block.width);
                    break;
                default:
                    // The two pixels may share a byte. This works because SetIndexAt reads the
                    // byte again each time, and the left index is saved before it is overwritten.
                    for (int32_t left = 0, right = block.width - 1; left < right; ++left, --right) {
                        int32_t index = IndexAt(block, left, y);
                        SetIndexAt(block, left, y, IndexAt(block, right, y));
                        SetIndexAt(block, right, y, index);
                    }
            }
        }
    }
    if (vertical) {
        // Taken from the width and not from block.stride, which may be negative.
        size_t length = GetDibRowStride(block.width, block.bitCount);
        for (int32_t top = 0, bottom = block.height - 1; top < bottom; ++top, --bottom) {
            std::swap_ranges(block.row(top), block.row(top) + length, block.row(bottom));
        }
    }
    return true;
}

void DibDrawRotated(PixelBlock& target, int32_t centreX, int32_t centreY, const PixelBlock& source,
                    int32_t angle, bool halfBlend, bool skipWhite) {
    if (target.bitCount != 16 || source.bitCount != 16) return;
    double c = CosApprox(DegToRad(angle)), s = SinApprox(DegToRad(angle));
    VxRect box(0, 0, 0, 0);
    // The corner (0, 0) stays in place under the rotation and is already in the box, so only the
    // other three are added. At 90 degrees the corner (4, 2) goes to about (-2, 4), so the box can
    // begin at negative coordinates.
    for (auto [x, y] : {PixelSize{source.width, 0}, PixelSize{0, source.height}, source.size()}) {
        IncludePointInRect(box, ToInt(c * x - s * y), ToInt(s * x + c * y));
    }
    int32_t width = box.right - box.left, height = box.bottom - box.top;
    int32_t left = centreX - width / 2, top = centreY - height / 2;

    constexpr uint16_t kWhite = 0xFFFF;
    // Visiting target pixels, and not source pixels, leaves no holes at slanted angles. The limits
    // keep both loops inside the target.
    for (int32_t y = std::max(top, 0); y < std::min(top + height, target.height); ++y) {
        uint16_t* row = target.row16(y);
        // Position relative to the turned source corner (0, 0), which is why the start of the box
        // is added back.
        int32_t v = y - top + box.top;
        for (int32_t x = std::max(left, 0); x < std::min(left + width, target.width); ++x) {
            int32_t u = x - left + box.left;
            // The inverse of the rotation used for the box: the same angle with the sign of the
            // sine changed.
            int32_t srcX = ToInt(c * u + s * v), srcY = ToInt(c * v - s * u);
            // The corners of the box that the slanted picture doesn't cover.
            if (srcX < 0 || srcX >= source.width || srcY < 0 || srcY >= source.height) continue;
            uint16_t pixel = source.row16(srcY)[srcX];
            if (skipWhite && pixel == kWhite) continue;
            row[x] = halfBlend ? AveragePixels565(row[x], pixel) : pixel;
        }
    }
}

}  // namespace kx

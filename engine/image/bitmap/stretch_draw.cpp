/*
 * Draws a scaled picture into pixels of 16 bits. The entry points end in DibStretchDraw, which
 * cuts the area down to what is visible, then copies directly if the size is unchanged, takes the
 * nearest pixels while RoughScaling is on, or else lets a Resampler produce rows that DrawRow
 * writes or blends. Positions are counted in the whole image, so a clip changes which pixels are
 * computed but not their values.
 */
#include "engine/image/bitmap/stretch_draw.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/resample.h"

namespace kx {

namespace {

// Draws clip1 whole, then the parts of clip2 outside it. Blending the common area twice would make
// translucent pixels too strong. If both are null, nothing is drawn.
template <typename Draw>
void ForEachClip(const VxRect* clip1, const VxRect* clip2, Draw draw) {
    if (clip1) draw(*clip1);
    if (!clip2) return;
    if (!clip1) return draw(*clip2);
    for (const VxRect& part : Outside(*clip2, *clip1)) {
        if (HasInside(part)) draw(part);
    }
}

AxisWeights WindowAxis(int32_t source, int32_t target, int32_t from, int32_t to) {
    return target <= source ? BuildBoxWeights(source, target, from, to)
                            : LinearWeights(source, target, from, to);
}

void DrawRow(const ChannelRow& row, bool hasOpacity, int32_t count, uint16_t* out) {
    const uint8_t *red = row[0], *green = row[1], *blue = row[2], *opacity = row[3];
    if (!hasOpacity) {
        for (int32_t x = 0; x < count; ++x) out[x] = NearestRgb565(red[x], green[x], blue[x]);
    } else {
        for (int32_t x = 0; x < count; ++x)
            out[x] = DrawPixel32(out[x], red[x], green[x], blue[x], opacity[x]);
    }
}

// Each pixel is the one that lies under its centre. Rows that lie in the same one of the source are copied.
void DrawNearest(PixelBlock& target, const VxRect& visible, const VxRect& image, const PixelBlock& source,
                 const VxRect& part, const PixelBlock* mask) {
    // The centre of pixel 0 of 4 lies at 1/8 of the length, which is in pixel 1 of 10; pixel 3
    // lies at 7/8 and gives 8. For places below `length` the result stays below `sourceLength`.
    // The product is formed in 64 bits so that it can't overflow.
    const auto under = [](int32_t place, int32_t length, int32_t sourceLength) {
        return static_cast<int32_t>((2 * int64_t{place} + 1) * sourceLength / (2 * int64_t{length}));
    };
    const int32_t width = visible.right - visible.left;
    std::vector<int32_t> columns(width);
    for (int32_t x = 0; x < width; ++x)
        columns[x] = part.left +
                     under(visible.left + x - image.left, image.right - image.left, part.right - part.left);
    // Colours missing from a short palette stay 0, so an index of 8 bits can be looked up without
    // a check.
    std::array<uint16_t, 256> palette{};
    if (source.bitCount == 8) {
        for (size_t i = 0; i < std::min(palette.size(), source.palette.size()); ++i)
            palette[i] =
                NearestRgb565(source.palette[i].red, source.palette[i].green, source.palette[i].blue);
    }
    int32_t drawn = -1;
    for (int32_t y = visible.top; y < visible.bottom; ++y) {
        const int32_t row = part.top + under(y - image.top, image.bottom - image.top, part.bottom - part.top);
        uint16_t* out = target.row16(y) + visible.left;
        const uint8_t* opacities = mask ? mask->row(row) : nullptr;
        const auto drawRow = [&](auto colorAt) {
            if (opacities) {
                for (int32_t x = 0; x < width; ++x)
                    out[x] = BlendPixel565(out[x], 255u - opacities[columns[x]], colorAt(columns[x]));
            } else {
                for (int32_t x = 0; x < width; ++x) out[x] = colorAt(columns[x]);
            }
        };
        // Without a mask, a row from the same source row equals the one just drawn above it. With
        // a mask the result also depends on what lay in the target, so each row is blended anew.
        if (!mask && std::exchange(drawn, row) == row)
            std::copy_n(target.row16(y - 1) + visible.left, width, out);
        else if (source.bitCount == 16)
            drawRow([pixels = source.row16(row)](int32_t x) { return pixels[x]; });
        else
            drawRow([&, indexes = source.row(row)](int32_t x) { return palette[indexes[x]]; });
    }
}

}  // namespace

void DibStretchDraw(PixelBlock& target, const VxRect& image, const VxRect& clip, const PixelBlock& source,
                    const VxRect& part, const PixelBlock* mask) {
    const PixelSize size{image.right - image.left, image.bottom - image.top};
    VxRect visible = Overlap(Overlap(image, clip), target.bounds());
    if (target.bitCount != 16 || source.isMask || !HasInside(visible) || !HasInside(part)) return;
    if (mask && (mask->width < source.width || mask->height < source.height)) return;

    // The same size needs no filter. With image.left 100 and part.left 20, x is 80, and target
    // column 105 shows source column 25.
    if (size == PixelSize{part.right - part.left, part.bottom - part.top}) {
        const int32_t x = image.left - part.left, y = image.top - part.top;
        VxRect placed = source.bounds();
        // Cuts off what `part` asks for outside the source.
        visible = Overlap(visible, placed.offsetBy(x, y));
        if (!HasInside(visible)) return;
        const int32_t width = visible.right - visible.left, height = visible.bottom - visible.top;
        if (mask) {
            DibMaskedCopy(target, visible.left, visible.top, source, visible.left - x, visible.top - y, width,
                          height, *mask);
        } else {
            DibCopyRect(target, visible.left, visible.top, source, visible.left - x, visible.top - y, width,
                        height);
        }
        return;
    }

    const VxRect present = Overlap(part, source.bounds());
    if (!HasInside(present)) return;
    // Rows written to the target would change source rows still to be read. The copy has pixels of
    // its own, so the second call does not come here again. If it can't be made, nothing is drawn.
    if (source.pixels == target.pixels) {
        PixelBlockPtr copy = DibDuplicate(source);
        if (copy) DibStretchDraw(target, image, clip, *copy, part, mask);
        return;
    }
    // DrawNearest has a way to read 8 and 16 bits; other depths go on to the Resampler.
    if (RoughScaling::isOn() && (source.bitCount == 16 || source.bitCount == 8))
        return DrawNearest(target, visible, image, source, present, mask);
    const PixelSize from{present.right - present.left, present.bottom - present.top};
    // If the image starts at -30 and the target at 0, left is 30, and the weights begin with those
    // of image column 30. Rows are asked for in the same way, from `top` on.
    const int32_t left = visible.left - image.left, top = visible.top - image.top;
    const int32_t width = visible.right - visible.left, height = visible.bottom - visible.top;
    Resampler rows(source, mask, MaskUse::multiplied, present,
                   WindowAxis(from.width, size.width, left, left + width),
                   WindowAxis(from.height, size.height, top, top + height), left, left + width);
    for (int32_t y = 0; y < height; ++y) {
        DrawRow(rows.row(top + y), rows.hasOpacity(), width, target.row16(visible.top + y) + visible.left);
    }
}

void DibDrawScaled(PixelBlock& target, const VxRect& image, const VxRect& clip, const PixelBlock& source,
                   const PixelBlock* mask) {
    DibStretchDraw(target, image, clip, source, source.bounds(), mask);
}

void DibDrawScaledClip2(PixelBlock& target, const VxRect& image, const VxRect* clip1, const VxRect* clip2,
                        const PixelBlock& source, const PixelBlock* mask) {
    ForEachClip(clip1, clip2, [&](const VxRect& clip) { DibDrawScaled(target, image, clip, source, mask); });
}

}  // namespace kx

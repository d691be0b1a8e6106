// Reads pictures for the painter: a part of a pixel block, pixel by pixel, and the span generators that
// sample it for ScanlineRasterizer::renderSpans.
#pragma once

#include <agg_trans_affine.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/bitmap/scale_image.h"
#include "engine/paint/figure.h"
#include "engine/paint/raster/pixels565.h"

namespace kx {

class PictureReader {
public:
    // `alpha` is the opacity of the whole picture. All blocks belong to the caller.
    PictureReader(const PixelBlock& pixels, uint8_t alpha);

    // Restricts reading to this part: columns and rows are numbered from its corner, or from the opposite
    // side if mirrored. It must be within the picture.
    void setPart(int32_t x, int32_t y, int32_t width, int32_t height, bool mirrorX, bool mirrorY);
    // Only one of these may be set: the opacity of each pixel (8 bits), a colour that scales each pixel (16
    // bits), or a transparent colour as in RasterPainter. Masks must have the size of the picture.
    void setOpacity(const PixelBlock* mask) { m_opacity = mask; }
    void setColorMask(const PixelBlock* mask) { m_colorMask = mask; }
    void setTransparentColor(int32_t color);

    int32_t width() const { return m_width; }
    int32_t height() const { return m_height; }
    int32_t bitCount() const { return m_pixels.bitCount; }
    uint8_t alpha() const { return m_alpha; }
    bool hasOpacity() const { return m_opacity != nullptr; }
    bool hasColorMask() const { return m_colorMask != nullptr; }

    // Whether the depth is supported: 1, 4, 8 or 16 bits.
    bool isReadable() const;
    // Reads adjacent pixels, which must all be inside.
    void readRow(int32_t row, int32_t column, int32_t count, Rgba* colors) const;
    // Points outside are transparent.
    void read(std::span<const VxPoint> places, Rgba* colors) const;
    // Interpolates between pixels. The places are in units of 1/kSubpixels from the middle of the first pixel
    // to that of the last one, and must be inside.
    static constexpr int32_t kSubpixels = 256;
    void mix(std::span<const VxPoint> places, Rgba* colors) const;

private:
    bool isOpaque() const { return !m_opacity && !m_colorMask && m_transparentPixel < 0 && m_alpha == 255; }
    template <int kBits>
    struct Row;
    template <int kBits>
    Row<kBits> rowAt(int32_t row) const;
    template <int kBits, typename Read>
    void mixPixels(std::span<const VxPoint> places, Rgba* colors, Read read) const;
    template <typename Read>
    void inItsDepth(Read read) const;

    const PixelBlock& m_pixels;
    const PixelBlock* m_opacity = nullptr;
    const PixelBlock* m_colorMask = nullptr;
    int32_t m_transparentPixel = -1;
    uint8_t m_alpha;
    int32_t m_left = 0;
    int32_t m_top = 0;
    int32_t m_width;
    int32_t m_height;
    bool m_mirrorX = false;
    bool m_mirrorY = false;
};

// Tiles the picture at its own size.
class TiledImageSpanGen {
public:
    // A corner of the tiles is at (x, y).
    TiledImageSpanGen(const PictureReader& picture, int32_t x, int32_t y)
        : m_picture(picture), m_x(x), m_y(y) {}
    bool generate(Rgba* colors, int32_t x, int32_t y, int32_t length);

private:
    const PictureReader& m_picture;
    int32_t m_x, m_y;
};

// Stretches the picture over an unrotated rectangle. When it is reduced, a pixel is the average of the
// covered area.
class AffineImageSpanGen {
public:
    // No pixels outside of `clip` may be requested.
    AffineImageSpanGen(const PictureReader& picture, const VxRect& target, const VxRect& clip);
    bool generate(Rgba* colors, int32_t x, int32_t y, int32_t length);

private:
    // The weights of the picture's pixels along one axis for each pixel of the target.
    class Axis {
    public:
        struct Share {
            int32_t pixel;
            uint32_t weight;  // of 4096
        };

        Axis(int32_t from, int32_t to, bool averages);
        bool shrinks() const { return !m_starts.empty(); }
        bool isPlain() const { return m_from == m_to; }
        // Fractional edges may extend one pixel beyond the target, which is drawn like the last one.
        bool reaches(int32_t target) const { return -1 <= target && target <= m_to; }
        int32_t nearest(int32_t target) const;
        std::span<const Share> sharesOf(int32_t target) const {
            size_t inside = static_cast<size_t>(std::clamp(target, 0, m_to - 1));
            return {&m_shares[m_starts[inside]], &m_shares[m_starts[inside + 1] - 1] + 1};
        }

    private:
        int32_t m_from, m_to;
        std::vector<Share> m_shares;
        std::vector<size_t> m_starts;  // the start of the weights of each target pixel
    };
    using Sum = std::array<uint32_t, 4>;  // red, green, blue, opacity

    void sumRow(int32_t row);
    void averageRow(int32_t row);

    const PictureReader& m_picture;
    int32_t m_x, m_y;
    Axis m_columns, m_rows;
    // The colours for the current target row: one for each target column if the picture is reduced, else one
    // for each source column.
    std::vector<Rgba> m_row;
    int32_t m_rowNumber = -2;
    int32_t m_firstColumn, m_endColumn;
    std::vector<int32_t> m_nearest;  // for each visible target column, if the picture is enlarged
    int32_t m_firstSeen;

    std::vector<Rgba> m_colors;
    std::vector<Sum> m_rowSums;  // of one row of the picture
    int32_t m_summedRow = -1;
    std::vector<Sum> m_sums;
};

// Maps between two planes with rotation and perspective.
class PlaneMap {
public:
    explicit PlaneMap(const agg::trans_affine& map);
    // Maps a rectangle to four corners, clockwise from the top left one.
    PlaneMap(const PaintBox& from, const std::array<PointD, 4>& to);

    PlaneMap then(const PlaneMap& next) const;
    PlaneMap inverse() const;
    // If the mapping is not finite, nothing is visible.
    bool isFinite() const;
    void transform(double* x, double* y) const;
    // Whether equal distances stay equal.
    bool isAffine() const { return m_rows[2][0] == 0 && m_rows[2][1] == 0; }

private:
    using Rows = std::array<std::array<double, 3>, 3>;
    explicit PlaneMap(const Rows& rows) : m_rows(rows) {}

    Rows m_rows;
};

// A turned picture is drawn from the pixels next to each point, which would miss most of a much larger one:
// returns that at the size at which it is shown, and nothing for any other.
ScaledImage ReducedToTurn(const PixelBlock& pixels, const PixelBlock* opacity, double scaleX, double scaleY);

class PerspectiveImageSpanGen {
public:
    enum class Sampling : uint8_t {
        // Interpolates between pixels, but takes the nearest ones while fingers move (RoughScaling). Beyond
        // the
        // edges the edge pixels are repeated.
        smooth,
        nearest,   // transparent outside the picture
        repeated,  // the nearest pixel; the picture is tiled
    };
    PerspectiveImageSpanGen(const PictureReader& picture, const PlaneMap& map, Sampling sampling)
        : m_picture(picture), m_map(map), m_sampling(sampling) {}
    bool generate(Rgba* colors, int32_t x, int32_t y, int32_t length);

private:
    void placeRoughly(int32_t x, int32_t y, int32_t length);

    const PictureReader& m_picture;
    PlaneMap m_map;
    Sampling m_sampling;
    std::vector<VxPoint> m_places;
};

}  // namespace kx

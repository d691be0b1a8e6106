// Reads pictures for the painter: a part of a pixel block, pixel by pixel, and the span generators that sample
// it for ScanlineRasterizer::renderSpans.
#pragma once

#include <agg_trans_affine.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/paint/figure.h"
#include "engine/paint/raster/pixels565.h"

namespace kx {

class PictureReader {
public:
    // Opaque pixels get the alpha. All blocks stay the caller's.
    PictureReader(const PixelBlock& pixels, uint8_t alpha);

    // Only this part counts from now on: columns and rows are numbered from its corner, or from the opposite
    // side when mirrored. It lies within the picture.
    void setPart(int32_t x, int32_t y, int32_t width, int32_t height, bool mirrorX, bool mirrorY);
    // One of these: each pixel's opacity (8 bits), a colour for each pixel that scales the picture's (16
    // bits), or a transparent colour as RasterPainter takes it. The masks are as large as the picture.
    void setOpacity(const PixelBlock* mask) { m_opacity = mask; }
    void setColorMask(const PixelBlock* mask) { m_colorMask = mask; }
    void setTransparentColor(int32_t color);

    int32_t width() const { return m_width; }
    int32_t height() const { return m_height; }
    int32_t bitCount() const { return m_pixels.bitCount; }
    uint8_t alpha() const { return m_alpha; }
    bool hasOpacity() const { return m_opacity != nullptr; }
    bool hasColorMask() const { return m_colorMask != nullptr; }

    // 1, 4, 8 and 16 bits can be.
    bool isReadable() const;
    // Pixels side by side, all of them inside.
    void readRow(int32_t row, int32_t column, int32_t count, Rgba* colors) const;
    // Places outside are transparent.
    void read(std::span<const VxPoint> places, Rgba* colors) const;

private:
    template <int kBits>
    struct Row;
    template <int kBits>
    Row<kBits> rowAt(int32_t row) const;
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

// The picture at its own size, over and over.
class TiledImageSpanGen {
public:
    // One of the tiles has its corner at (x, y).
    TiledImageSpanGen(const PictureReader& picture, int32_t x, int32_t y)
        : m_picture(picture), m_x(x), m_y(y) {}
    bool generate(Rgba* colors, int32_t x, int32_t y, int32_t length);

private:
    const PictureReader& m_picture;
    int32_t m_x, m_y;
};

// The picture stretched over an upright rectangle. Where it shrinks, a pixel is the average of all that it
// covers.
class AffineImageSpanGen {
public:
    // What lies outside of the clip is never asked for.
    AffineImageSpanGen(const PictureReader& picture, const VxRect& target, const VxRect& clip);
    bool generate(Rgba* colors, int32_t x, int32_t y, int32_t length);

private:
    // How much of the picture's pixels along one axis falls into each pixel of the target.
    class Axis {
    public:
        struct Share {
            int32_t pixel;
            uint32_t weight;  // of 4096
        };

        Axis(int32_t from, int32_t to, bool averages);
        bool shrinks() const { return !m_starts.empty(); }
        bool isPlain() const { return m_from == m_to; }
        // Edges that lie between pixels reach one pixel further than the target. It looks like the last one.
        bool reaches(int32_t target) const { return -1 <= target && target <= m_to; }
        int32_t nearest(int32_t target) const;
        std::span<const Share> sharesOf(int32_t target) const {
            size_t inside = static_cast<size_t>(std::clamp(target, 0, m_to - 1));
            return {&m_shares[m_starts[inside]], &m_shares[m_starts[inside + 1] - 1] + 1};
        }

    private:
        int32_t m_from, m_to;
        std::vector<Share> m_shares;
        std::vector<size_t> m_starts;  // where the shares of each target pixel begin
    };
    using Sum = std::array<uint32_t, 4>;  // red, green, blue, opacity

    void sumRow(int32_t row);
    void averageRow(int32_t row);

    const PictureReader& m_picture;
    int32_t m_x, m_y;
    Axis m_columns, m_rows;
    // The colours that a row of the target is made of: those of its columns where the picture shrinks, else
    // those of the picture's.
    std::vector<Rgba> m_row;
    int32_t m_rowNumber = -2;
    int32_t m_firstColumn, m_endColumn;
    std::vector<int32_t> m_nearest;  // for each column of the target that can be seen, where it grows
    int32_t m_firstSeen;

    std::vector<Rgba> m_colors;
    std::vector<Sum> m_rowSums;  // of one row of the picture
    int32_t m_summedRow = -1;
    std::vector<Sum> m_sums;
};

// Leads from one plane to another that is turned, or seen from the side.
class PlaneMap {
public:
    explicit PlaneMap(const agg::trans_affine& map);
    // From a rectangle to four corners, clockwise from the top left one.
    PlaneMap(const PaintBox& from, const std::array<PointD, 4>& to);

    PlaneMap then(const PlaneMap& next) const;
    PlaneMap inverse() const;
    // Where it isn't finite, nothing can be seen.
    bool isFinite() const;
    void transform(double* x, double* y) const;

private:
    using Rows = std::array<std::array<double, 3>, 3>;
    explicit PlaneMap(const Rows& rows) : m_rows(rows) {}

    Rows m_rows;
};

class PerspectiveImageSpanGen {
public:
    enum class Sampling : uint8_t {
        smooth,    // mixes the pixels around each place; beyond its edges the picture looks as there
        nearest,   // there is nothing outside the picture
        repeated,  // the nearest pixel; outside there is the picture again
    };
    PerspectiveImageSpanGen(const PictureReader& picture, const PlaneMap& map, Sampling sampling)
        : m_picture(picture), m_map(map), m_sampling(sampling) {}
    bool generate(Rgba* colors, int32_t x, int32_t y, int32_t length);

private:
    void mixPixels(Rgba* colors, int32_t x, int32_t y, int32_t length);

    const PictureReader& m_picture;
    PlaneMap m_map;
    Sampling m_sampling;
    std::vector<VxPoint> m_places;
    std::vector<VxPoint> m_shares;  // of the pixels to the right and below, of 256
    std::vector<Rgba> m_neighbours;
};

}  // namespace kx

/*
 * Produces the pixels of tiled, stretched and turned pictures, one horizontal run at a time.
 * PictureReader converts pixels of 1, 4, 8 or 16 bits to colours with opacity, and the three
 * generators ask it for rows or for single places. The tiled one repeats a row; the stretched one
 * averages or picks pixels and keeps its last row for the next call; the perspective one maps each
 * target pixel into the picture through a PlaneMap. ReducedToTurn shrinks a picture beforehand,
 * since the perspective generator looks at no more than four pixels for each one it makes.
 */
#include "engine/paint/raster/image_spans.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <type_traits>
#include <utility>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/stretch_draw.h"

namespace kx {

namespace {

template <int kBits>
uint16_t PixelAt(const uint8_t* row, int32_t x) {
    if constexpr (kBits == 16) return reinterpret_cast<const uint16_t*>(row)[x];
    if constexpr (kBits == 8) return row[x];
    // The leftmost pixel is in the highest bits: with 4 bits, column 3 is the lower half of byte
    // 1; with 1 bit, column 10 is bit 5 of byte 1.
    if constexpr (kBits == 4) return row[x / 2] >> (x % 2 == 0 ? 4 : 0) & 0xF;
    if constexpr (kBits == 1) return row[x / 8] >> (7 - x % 8) & 1;
}

Rgba Unpack(uint16_t pixel) {
    return {static_cast<uint8_t>(pixel >> 8 & 0xF8), static_cast<uint8_t>(pixel >> 3 & 0xFC),
            static_cast<uint8_t>(pixel << 3 & 0xF8), 255};
}

Rgba Scaled(Rgba color, uint16_t mask) {
    if (mask == 0xFFFF) return color;
    Rgba share = Unpack(mask);
    // Full channels unpack to 248 and 252 rather than 255, so dividing by these leaves a colour
    // with a full share unchanged.
    return {static_cast<uint8_t>(color.red * share.red / 248),
            static_cast<uint8_t>(color.green * share.green / 252),
            static_cast<uint8_t>(color.blue * share.blue / 248), color.alpha};
}

// The pixels around a place between them: two above two.
template <typename Pixel>
using Neighbours = std::array<Pixel, 4>;

// The shares of neighbours for a place given in units of 1/kWhole from the first one.
constexpr uint32_t kWhole = PictureReader::kSubpixels;
// The shares add up to kWhole * kWhole. If `across` is a quarter of kWhole and `down` is 0, the
// upper left pixel gets three quarters and the upper right one a quarter.
Neighbours<uint32_t> SharesOf(uint32_t across, uint32_t down) {
    return {(kWhole - across) * (kWhole - down), across * (kWhole - down), (kWhole - across) * down,
            across * down};
}

// Transparent pixels don't bleed into the others.
Rgba Mixed(const Neighbours<Rgba>& pixels, const Neighbours<uint32_t>& shares) {
    constexpr uint32_t kOpaque = 255 * kWhole * kWhole;  // is faster to divide by
    uint32_t red = 0, green = 0, blue = 0, alpha = 0;
    for (size_t i = 0; i < pixels.size(); ++i) {
        // A colour counts by its share times its opacity. Halfway between an opaque pixel with red
        // 200 and a transparent one, red stays 200 and the opacity becomes 127.
        const uint32_t weight = shares[i] * pixels[i].alpha;
        red += weight * pixels[i].red;
        green += weight * pixels[i].green;
        blue += weight * pixels[i].blue;
        alpha += weight;
    }
    // Where all four pixels are transparent there is no weight to divide by, and the colour is
    // black.
    const auto mean = [alpha](uint32_t sum) {
        return static_cast<uint8_t>(alpha == kOpaque ? sum / kOpaque : alpha == 0 ? 0 : sum / alpha);
    };
    return {mean(red), mean(green), mean(blue), static_cast<uint8_t>(alpha / (kWhole * kWhole))};
}

// The same for opaque pixels of 16 bits, several times as fast: with room between the channels, all of them
// are multiplied and added at once.
Rgba Mixed(const Neighbours<uint16_t>& pixels, const Neighbours<uint32_t>& shares) {
    uint64_t sum = 0;
    for (size_t i = 0; i < pixels.size(); ++i) {
        const uint64_t pixel = pixels[i];
        // Green moves up by 16 bits and red by 32. The shares have to add up to 65536, so each
        // channel grows by 16 bits and just stays clear of the next: the sum of blue ends at bit
        // 20, and green begins at 21.
        sum += shares[i] * ((pixel & 0xF800) << 32 | (pixel & 0x07E0) << 16 | (pixel & 0x001F));
    }
    // Each shift brings the highest bit of a channel to bit 7, with the first bits of its fraction
    // below. The casts cut off the channels above.
    return {static_cast<uint8_t>(sum >> 56), static_cast<uint8_t>(sum >> 35), static_cast<uint8_t>(sum >> 13),
            255};
}

int32_t Wrapped(int64_t value, int32_t size) {
    // The remainder has the sign of the value: for a size of 10, -1 stays -1 and is then moved to
    // 9.
    int64_t rest = value % size;
    return static_cast<int32_t>(rest < 0 ? rest + size : rest);
}

}  // namespace

// ---- Reading

PictureReader::PictureReader(const PixelBlock& pixels, uint8_t alpha)
    : m_pixels(pixels), m_alpha(alpha), m_width(pixels.width), m_height(pixels.height) {}

// Afterwards rows and columns count from the corner of the part, and width and height are its own.
// Mirroring happens within the part, so column 0 is then its right edge.
void PictureReader::setPart(int32_t x, int32_t y, int32_t width, int32_t height, bool mirrorX, bool mirrorY) {
    m_left = x;
    m_top = y;
    m_width = width;
    m_height = height;
    m_mirrorX = mirrorX;
    m_mirrorY = mirrorY;
}

void PictureReader::setTransparentColor(int32_t color) {
    if (color == -1) return;
    // With a palette, a negative number carries the index in its low bits: at 4 bits, -2 gives 14.
    // A number of the kind that doesn't suit the depth changes nothing.
    if (m_pixels.bitCount <= 8 && color < 0) m_transparentPixel = color & (255 >> (8 - m_pixels.bitCount));
    // Pixels are compared as RGB 565, so all colours that convert to the same value become
    // transparent.
    if (m_pixels.bitCount > 8 && color >= 0) m_transparentPixel = ColorToRgb565(static_cast<uint32_t>(color));
}

bool PictureReader::isReadable() const {
    int32_t bits = m_pixels.bitCount;
    // Row::at uses a pixel directly as the index into the palette, so there must be a colour for
    // each possible value: 16 for 4 bits.
    bool hasColors = bits == 16 || m_pixels.palette.size() >= size_t{1} << bits;
    return (bits == 1 || bits == 4 || bits == 8 || bits == 16) && hasColors;
}

// One row of the picture, ready to be read.
template <int kBits>
struct PictureReader::Row {
    const uint8_t* pixels;
    const PaletteColor* palette;
    const uint8_t* opacity;
    const uint16_t* colorMask;
    int32_t transparentPixel;
    uint8_t alpha;
    int32_t start;
    int32_t step;

    uint16_t pixelAt(int32_t column) const { return PixelAt<kBits>(pixels, start + step * column); }
    Rgba at(int32_t column) const {
        // Counts in the whole bitmap, not in the part. The opacity and the colour mask are read at
        // the same place, so they need the layout of the whole bitmap too.
        int32_t x = start + step * column;
        uint16_t pixel = PixelAt<kBits>(pixels, x);
        Rgba color;
        if constexpr (kBits == 16) {
            color = Unpack(pixel);
        } else {
            color = {palette[pixel].red, palette[pixel].green, palette[pixel].blue};
        }
        color.alpha = alpha;
        // Only one of these applies: the opacity comes before the colour mask, and that before the
        // transparent pixel.
        if (opacity) {
            color.alpha = static_cast<uint8_t>(opacity[x] * alpha / 255);
        } else if (colorMask) {
            color = Scaled(color, colorMask[x]);
            if (colorMask[x] == 0) color.alpha = 0;
        } else if (pixel == transparentPixel) {
            color.alpha = 0;
        }
        return color;
    }
};

template <int kBits>
PictureReader::Row<kBits> PictureReader::rowAt(int32_t row) const {
    // In a mirrored part with top 10 and height 5, row 0 is row 14 of the bitmap.
    int32_t y = m_top + (m_mirrorY ? m_height - 1 - row : row);
    return {m_pixels.row(y),
            m_pixels.palette.data(),
            m_opacity ? m_opacity->row(y) : nullptr,
            m_colorMask ? m_colorMask->row16(y) : nullptr,
            m_transparentPixel,
            m_alpha,
            m_mirrorX ? m_left + m_width - 1 : m_left,
            m_mirrorX ? -1 : 1};
}

// Calls `read` with the number of bits as a type.
template <typename Read>
void PictureReader::inItsDepth(Read read) const {
    // With any other depth `read` isn't called and the output keeps its old content, so isReadable
    // should be asked first.
    switch (m_pixels.bitCount) {
        case 1:
            return read(std::integral_constant<int, 1>());
        case 4:
            return read(std::integral_constant<int, 4>());
        case 8:
            return read(std::integral_constant<int, 8>());
        case 16:
            return read(std::integral_constant<int, 16>());
    }
}

// The row and all columns must lie in the part; the generators see to that by wrapping or
// clamping.
void PictureReader::readRow(int32_t row, int32_t column, int32_t count, Rgba* colors) const {
    inItsDepth([=, this](auto bits) {
        const Row<bits> pixels = rowAt<bits>(row);
        for (int32_t i = 0; i < count; ++i) colors[i] = pixels.at(column + i);
    });
}

void PictureReader::read(std::span<const VxPoint> places, Rgba* colors) const {
    inItsDepth([=, this](auto bits) {
        const auto readAll = [&](auto read) {
            Rgba* color = colors;
            Row<bits> row{};
            // No place inside has this row, so the first one loads its row; after that a row is
            // fetched only when y changes.
            int32_t y = -1;
            for (const VxPoint place : places) {
                const bool isInside = place.x >= 0 && place.y >= 0 && place.x < m_width && place.y < m_height;
                if (isInside && place.y != y) row = rowAt<bits>(y = place.y);
                *color++ = isInside ? read(row, place.x) : Rgba{0, 0, 0, 0};
            }
        };
        // Unpack already sets the full opacity, so opaque pictures can do without the tests in
        // Row::at.
        if constexpr (bits == 16)
            if (isOpaque()) return readAll([](const auto& row, int32_t x) { return Unpack(row.pixelAt(x)); });
        readAll([](const auto& row, int32_t x) { return row.at(x); });
    });
}

template <int kBits, typename Read>
void PictureReader::mixPixels(std::span<const VxPoint> places, Rgba* colors, Read read) const {
    const uint32_t lastColumn = m_width - 1, lastRow = m_height - 1;
    Row<kBits> upper{}, lower{};
    uint32_t top = UINT32_MAX;
    for (const VxPoint place : places) {
        // Places are in units of 1/kWhole and must not be negative or beyond the last pixel. Only
        // the right and lower neighbours are limited here: at the last column or row, a pixel is
        // mixed with itself.
        const uint32_t x = place.x, y = place.y;
        if (top != y / kWhole) {
            top = y / kWhole;
            upper = rowAt<kBits>(top);
            lower = rowAt<kBits>(std::min(top + 1, lastRow));
        }
        const uint32_t left = x / kWhole, right = std::min(left + 1, lastColumn);
        *colors++ =
            Mixed(std::array{read(upper, left), read(upper, right), read(lower, left), read(lower, right)},
                  SharesOf(x % kWhole, y % kWhole));
    }
}

void PictureReader::mix(std::span<const VxPoint> places, Rgba* colors) const {
    // Here `read` returns the bare pixel instead of a colour, which selects the fast Mixed for 16
    // bits.
    if (isOpaque() && m_pixels.bitCount == 16)
        return mixPixels<16>(places, colors, [](const auto& row, int32_t x) { return row.pixelAt(x); });
    inItsDepth([=, this](auto bits) {
        mixPixels<bits>(places, colors, [](const auto& row, int32_t x) { return row.at(x); });
    });
}

// ---- Tiles

bool TiledImageSpanGen::generate(Rgba* colors, int32_t x, int32_t y, int32_t length) {
    // A tile's width of pixels is read; the rest repeats it.
    int32_t read = std::min(length, m_picture.width());
    // Subtracts in 64 bits, because the difference of two coordinates may not fit in 32.
    int32_t row = Wrapped(int64_t{y} - m_y, m_picture.height());
    int32_t column = Wrapped(int64_t{x} - m_x, m_picture.width());
    // For a tile 10 wide, column 7 and length 25, this reads 3 pixels up to the edge, then 7 from
    // column 0; the loop copies the other 15 from 10 pixels before.
    int32_t toEdge = std::min(read, m_picture.width() - column);
    m_picture.readRow(row, column, toEdge, colors);
    m_picture.readRow(row, 0, read - toEdge, colors + toEdge);
    for (int32_t i = read; i < length; ++i) colors[i] = colors[i - read];
    return true;
}

// ---- Stretched pictures

AffineImageSpanGen::Axis::Axis(int32_t from, int32_t to, bool averages) : m_from(from), m_to(to) {
    // Without shares the axis picks the nearest pixel for each target pixel.
    if (!averages || to >= from) return;
    // In units of 1/from of a target pixel, each pixel of the picture is `to` long.
    m_starts.push_back(0);
    int64_t filled = 0;
    for (int32_t pixel = 0; pixel < from; ++pixel) {
        // For 5 pixels on 2, each is 2 units long and a target pixel holds 5. Pixels 0 and 1 give
        // it 2 units each (1638 of 4096) and pixel 2 gives 1 (819); the other unit of pixel 2
        // opens the second target pixel.
        int64_t fits = std::min<int64_t>(to, from - filled);
        m_shares.push_back({pixel, static_cast<uint32_t>(fits * 4096 / from)});
        filled += to;
        if (filled < from) continue;
        filled -= from;
        m_starts.push_back(m_shares.size());
        if (filled > 0) {
            // At least 1, so that a tiny remainder still counts. As the other shares are rounded
            // down, those of a target pixel never exceed 4096 together.
            m_shares.push_back({pixel, static_cast<uint32_t>(std::max<int64_t>(1, filled * 4096 / from))});
        }
    }
}

int32_t AffineImageSpanGen::Axis::nearest(int32_t target) const {
    int64_t inside = std::clamp(target, 0, m_to - 1);
    // Takes the picture pixel under the centre of the target pixel: for 3 pixels on 6, the targets
    // 0 to 5 give 0, 0, 1, 1, 2, 2.
    return static_cast<int32_t>((2 * inside + 1) * m_from / (2 * int64_t{m_to}));
}

// With a colour mask neither axis averages, so the nearest pixels are picked even when the picture
// shrinks.
AffineImageSpanGen::AffineImageSpanGen(const PictureReader& picture, const VxRect& target, const VxRect& clip)
    : m_picture(picture),
      m_x(target.left),
      m_y(target.top),
      m_columns(picture.width(), target.right - target.left, !picture.hasColorMask()),
      m_rows(picture.height(), target.bottom - target.top, !picture.hasColorMask()) {
    int32_t width = target.right - target.left;
    // The target must be at least 1 wide. At least one column is kept, even if the clip lies
    // beside the target.
    m_firstSeen = std::clamp(clip.left - m_x, 0, width - 1);
    m_firstColumn = m_firstSeen;
    m_endColumn = std::clamp(clip.right - m_x, m_firstColumn + 1, width);
    // In these cases the column range stays in target columns. Otherwise it becomes the range of
    // picture columns to read, and m_nearest leads from each seen column to its picture column.
    if (m_columns.shrinks() || m_columns.isPlain()) return;
    for (int32_t column = m_firstSeen; column < m_endColumn; ++column) {
        m_nearest.push_back(m_columns.nearest(column));
    }
    // The nearest columns never decrease, so the first and last bound them all.
    m_firstColumn = m_nearest.front();
    m_endColumn = m_nearest.back() + 1;
}

bool AffineImageSpanGen::generate(Rgba* colors, int32_t x, int32_t y, int32_t length) {
    int32_t row = y - m_y;
    if (!m_rows.reaches(row)) return false;
    // Identifies what m_row contains. When the height doesn't shrink, this is the picture row, so
    // target rows that show the same one share the work.
    int32_t number = m_rows.shrinks() ? row : m_rows.nearest(row);
    if (m_rowNumber != number) {
        if (m_rows.shrinks() || m_columns.shrinks()) {
            averageRow(row);
        } else {
            m_row.resize(static_cast<size_t>(m_endColumn - m_firstColumn));
            m_picture.readRow(number, m_firstColumn, m_endColumn - m_firstColumn, m_row.data());
        }
        m_rowNumber = number;
    }

    int32_t seen = static_cast<int32_t>(m_nearest.empty() ? m_row.size() : m_nearest.size());
    for (int32_t column = x - m_x; column < x - m_x + length; ++column) {
        // Columns of the target outside the clip get the colour of the nearest seen column; those
        // outside the target become transparent below.
        int32_t index = std::clamp(column - m_firstSeen, 0, seen - 1);
        if (!m_nearest.empty()) index = m_nearest[static_cast<size_t>(index)] - m_firstColumn;
        *colors++ = m_columns.reaches(column) ? m_row[static_cast<size_t>(index)] : Rgba{0, 0, 0, 0};
    }
    return true;
}

void AffineImageSpanGen::averageRow(int32_t row) {
    // Stands in for the shares when only the width shrinks: one row with full weight. The span
    // below points to it, so it must live as long as the loop.
    const Axis::Share whole{m_rows.nearest(row), 4096};
    std::span<const Axis::Share> shares = m_rows.shrinks() ? m_rows.sharesOf(row) : std::span(&whole, 1);
    m_sums.assign(static_cast<size_t>(m_endColumn - m_firstColumn), {});
    for (const Axis::Share& share : shares) {
        // A picture row on the border of two target rows counts for both, as pixel 2 does with 5
        // rows on 2. Keeping its sums saves reading it again.
        if (m_summedRow != share.pixel) sumRow(share.pixel);
        for (size_t i = 0; i < m_sums.size(); ++i) {
            for (size_t c = 0; c < 4; ++c) m_sums[i][c] += m_rowSums[i][c] * share.weight;
        }
    }

    m_row.resize(m_sums.size());
    Rgba* color = m_row.data();
    for (const Sum& sum : m_sums) {
        // The weights of both axes multiply to at most 4096 * 4096, which is 1 << 24, so the
        // channel is in the top byte.
        auto channel = [&sum](size_t c) { return static_cast<uint8_t>(sum[c] >> 24); };
        // Without an opacity bitmap this is the visible share of the area, 255 for all of it: a
        // tenth gives about 25 and is hidden, a fifth gives about 51 and shows.
        uint8_t opacity = channel(3);
        // With a transparent colour, a pixel shows while enough of it does.
        if (!m_picture.hasOpacity()) opacity = opacity > 31 ? m_picture.alpha() : 0;
        *color++ = {channel(0), channel(1), channel(2), opacity};
    }
}

// What one row of the picture gives to each column of the target.
void AffineImageSpanGen::sumRow(int32_t row) {
    int32_t first = m_firstColumn, last = m_endColumn - 1;
    if (m_columns.shrinks()) {
        // The range is in target columns here, so the shares of the outer two tell which picture
        // columns are needed.
        first = m_columns.sharesOf(first).front().pixel;
        last = m_columns.sharesOf(last).back().pixel;
    }
    m_colors.resize(static_cast<size_t>(last - first + 1));
    m_picture.readRow(row, first, last - first + 1, m_colors.data());

    const bool isDeep = m_picture.bitCount() == 16;
    const bool hasOpacity = m_picture.hasOpacity();
    auto add = [=, colors = m_colors.data()](Sum& sum, int32_t column, uint32_t weight) {
        Rgba color = colors[column - first];
        if (isDeep) {  // so that white stays white
            // Unpacked channels end at 248 or 252; filling the low bits makes 255 of them.
            color.red |= 7;
            color.green |= 3;
            color.blue |= 7;
        }
        sum[0] += color.red * weight;
        sum[1] += color.green * weight;
        sum[2] += color.blue * weight;
        // Without an opacity bitmap a pixel counts as fully visible or not at all, because
        // averageRow puts in the alpha of the picture afterwards.
        sum[3] += (hasOpacity ? color.alpha : color.alpha ? 255u : 0u) * weight;
    };
    m_rowSums.resize(static_cast<size_t>(m_endColumn - m_firstColumn));
    for (int32_t column = m_firstColumn; column < m_endColumn; ++column) {
        Sum sum{};
        if (!m_columns.shrinks()) {
            // The same weight as a complete set of shares, so averageRow can treat both cases
            // alike.
            add(sum, column, 4096);
        } else {
            for (const Axis::Share& share : m_columns.sharesOf(column)) add(sum, share.pixel, share.weight);
        }
        m_rowSums[static_cast<size_t>(column - m_firstColumn)] = sum;
    }
    m_summedRow = row;
}

// ---- Turned pictures

PlaneMap::PlaneMap(const agg::trans_affine& map)
    : m_rows{{{map.sx, map.shx, map.tx}, {map.shy, map.sy, map.ty}, {0, 0, 1}}} {}

PlaneMap::PlaneMap(const PaintBox& from, const std::array<PointD, 4>& to) {
    // Through the unit square: what the fourth corner lacks of a parallelogram is the perspective.
    auto [a, b, c, d] = to;
    // The corners a, b, c, d belong to (0, 0), (1, 0), (1, 1) and (0, 1) of the square. For a
    // parallelogram `rest` is 0, so u and v are 0 and the map is affine. If b, c and d lie on one
    // line, the area is 0 and the result isn't finite, which isFinite reports.
    PointD bc(b.x - c.x, b.y - c.y), dc(d.x - c.x, d.y - c.y);
    PointD rest(a.x - b.x + c.x - d.x, a.y - b.y + c.y - d.y);
    double area = bc.x * dc.y - dc.x * bc.y;
    double u = (rest.x * dc.y - rest.y * dc.x) / area;
    double v = (rest.y * bc.x - rest.x * bc.y) / area;
    PlaneMap square(Rows{{{b.x - a.x + u * b.x, d.x - a.x + v * d.x, a.x},
                          {b.y - a.y + u * b.y, d.y - a.y + v * d.y, a.y},
                          {u, v, 1}}});
    agg::trans_affine toSquare;
    // The order matters: the box moves to the origin first and is then scaled to a side of 1.
    toSquare.translate(-from.left, -from.top);
    toSquare.scale(1 / (from.right - from.left), 1 / (from.bottom - from.top));
    *this = PlaneMap(toSquare).then(square);
}

PlaneMap PlaneMap::then(const PlaneMap& next) const {
    Rows both{};
    for (size_t i = 0; i < 3; ++i) {
        for (size_t j = 0; j < 3; ++j) {
            // `next` stands on the left of the product, so this map is applied first and `next`
            // after it.
            for (size_t k = 0; k < 3; ++k) both[i][j] += next.m_rows[i][k] * m_rows[k][j];
        }
    }
    return PlaneMap(both);
}

PlaneMap PlaneMap::inverse() const {
    Rows inverse;
    for (size_t i = 0; i < 3; ++i) {
        for (size_t j = 0; j < 3; ++j) {
            // Counting the rows and columns in a circle gives the cofactors their signs without a
            // separate factor. Exchanging i and j transposes them, as the inverse needs.
            auto at = [&](size_t row, size_t column) { return m_rows[(j + row) % 3][(i + column) % 3]; };
            inverse[i][j] = at(1, 1) * at(2, 2) - at(1, 2) * at(2, 1);
        }
    }
    double determinant = 0;
    for (size_t i = 0; i < 3; ++i) determinant += m_rows[0][i] * inverse[i][0];
    for (auto& row : inverse) {
        // A map that can't be inverted has determinant 0, and the division leaves infinite or
        // undefined values for isFinite to find.
        for (double& value : row) value /= determinant;
    }
    return PlaneMap(inverse);
}

bool PlaneMap::isFinite() const {
    return std::ranges::all_of(m_rows, [](const auto& row) {
        return std::ranges::all_of(row, [](double value) { return std::isfinite(value); });
    });
}

void PlaneMap::transform(double* x, double* y) const {
    // Copies the coordinates, because *x is overwritten before the row for y is computed. Dividing
    // by the third row makes the perspective; in an affine map that row gives 1.
    auto row = [this, px = *x, py = *y](size_t i) {
        return m_rows[i][0] * px + m_rows[i][1] * py + m_rows[i][2];
    };
    *x = row(0) / row(2);
    *y = row(1) / row(2);
}

void PerspectiveImageSpanGen::placeRoughly(int32_t x, int32_t y, int32_t length) {
    constexpr double kUnits = 1 << 16;
    // Only two pixel centres are transformed; the others follow by adding their difference in
    // units of 1/65536. That is right only for affine maps, where each step is equal.
    PointD first(x + 0.5, y + 0.5), next(x + 1.5, y + 0.5);
    m_map.transform(&first.x, &first.y);
    m_map.transform(&next.x, &next.y);
    const auto unitsOf = [](double pixels) {
        return static_cast<int64_t>(std::clamp(pixels, -1e9, 1e9) * kUnits);
    };
    int64_t atX = unitsOf(first.x), atY = unitsOf(first.y);
    const int64_t stepX = unitsOf(next.x - first.x), stepY = unitsOf(next.y - first.y);
    const int64_t lastX = m_picture.width() - 1, lastY = m_picture.height() - 1;
    m_places.resize(length);
    for (VxPoint& place : m_places) {
        // Places beyond the picture move to its edge, so `read` finds a pixel for each and leaves
        // none transparent.
        place.x = static_cast<int32_t>(std::clamp<int64_t>(atX >> 16, 0, lastX));
        place.y = static_cast<int32_t>(std::clamp<int64_t>(atY >> 16, 0, lastY));
        atX += stepX;
        atY += stepY;
    }
}

bool PerspectiveImageSpanGen::generate(Rgba* colors, int32_t x, int32_t y, int32_t length) {
    if (m_sampling == Sampling::smooth && RoughScaling::isOn() && m_map.isAffine()) {
        placeRoughly(x, y, length);
        m_picture.read(m_places, colors);
        return true;
    }
    constexpr int32_t kSubpixels = PictureReader::kSubpixels;
    const int32_t width = m_picture.width(), height = m_picture.height();
    const auto between = [](double position, int32_t size) {
        // Pixel centres lie at halves, so 0.5 is subtracted: position 3.25 becomes 2.75, a mixture
        // of pixel 2 with one quarter and pixel 3 with three. The limits keep the places in the
        // range that `mix` requires.
        return ToInt(std::clamp(position - 0.5, 0.0, size - 1.0) * kSubpixels + 0.5);
    };
    const auto nearest = [](double position) {
        // Rounding to subpixels first lets a position that arithmetic left just below a whole
        // number, such as 2.99999, count as pixel 3 instead of 2.
        return ToInt(std::floor(std::round(position * kSubpixels) / kSubpixels));
    };
    m_places.clear();
    for (int32_t i = 0; i < length; ++i) {
        double px = x + i + 0.5, py = y + 0.5;
        // Transforms each pixel by itself, because in perspective the steps between them differ.
        m_map.transform(&px, &py);
        if (m_sampling == Sampling::smooth)
            m_places.emplace_back(between(px, width), between(py, height));
        else if (m_sampling == Sampling::repeated)
            m_places.emplace_back(Wrapped(nearest(px), width), Wrapped(nearest(py), height));
        else
            m_places.emplace_back(nearest(px), nearest(py));
    }
    // The places are in subpixels for `mix` and in whole pixels for `read`, so this choice must
    // match the one in the loop. Without repetition, `read` makes places outside transparent.
    if (m_sampling == Sampling::smooth)
        m_picture.mix(m_places, colors);
    else
        m_picture.read(m_places, colors);
    return true;
}

ScaledImage ReducedToTurn(const PixelBlock& pixels, const PixelBlock* opacity, double scaleX, double scaleY) {
    constexpr double kLeastScale = 0.5;
    // Down to half the size nothing is scaled and the result is empty.
    if (scaleX >= kLeastScale && scaleY >= kLeastScale) return {};
    const auto reduced = [](int32_t length, double scale) {
        // Never enlarges and keeps at least one pixel. A picture of 1000 by 500 with scales 0.25
        // and 2 becomes 250 by 500.
        return std::max(1, ToInt(std::ceil(length * std::min(scale, 1.0))));
    };
    return ScaleToNew(pixels, {reduced(pixels.width, scaleX), reduced(pixels.height, scaleY)}, opacity);
}

}  // namespace kx

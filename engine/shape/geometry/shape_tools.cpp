/*
 * Turns the line, fill and shadow settings of a shape into a pen and a brush, and holds the
 * painter ready while the shape is drawn. The constructor of ShapeTools saves the painter's state,
 * selects both tools and then fills them in for one pass, the shape or its shadow; the destructor
 * puts the state back. Pictures are first prepared at the size in which they appear. Textures also
 * become a repeating tile, mirrored and shifted so that it starts at the right place. The
 * arrowheads are decided last, for each path as it is stroked.
 */
#include "engine/shape/geometry/shape_tools.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/preset/preset_types.h"

namespace kx {

namespace {

// Stands in for a picture that gives no resolution of its own, so that lengthOf() never divides by
// zero.
constexpr int32_t kDefaultDpi = 96;

// ---- Pen

// Arcs, brackets and freeforms without a fill are lines.
bool IsOpenFigure(const ShapeItem& shape) {
    const int32_t type = shape.geometry.type();
    if (IsLineType(type)) return true;
    // The same arc with a fill counts as an area, and then applyLineCapJoin() may round its ends.
    return shape.fill.type == ShapeFill::Type::none &&
           (type == msosptArc || IsBracketType(type) || type == kFreeformType || type == kScribbleType);
}

// The solid outline of an area has round ends unless the document says otherwise.
void applyLineCapJoin(RasterPen& pen, const ShapeItem& shape) {
    pen.cap = shape.line.cap;
    pen.join = shape.line.join;
    // Reads the style, so the pen must have it before this call. Pens that aren't solid keep their
    // butt ends: round ones would lengthen the dashes and narrow the gaps.
    if (IsOpenFigure(shape) || pen.style != kPenSolid) return;
    if (pen.cap == LineCap::butt) pen.cap = LineCap::round;
}

// ---- Brush

PixelSize PixelSizeOf(const VxRect& box) {
    // The corners may come in either order: a box from 200 to 50 is 150 wide.
    return {std::abs(box.right - box.left), std::abs(box.bottom - box.top)};
}

// The tile, rotated so that the pattern begins at `start` when it is drawn from the corner of its box.
PixelBlockPtr ShiftedTile(PixelBlockPtr tile, VxPoint start) {
    // Below 8 bits several pixels share a byte, and the rotation below moves whole bytes.
    if (!tile || start == VxPoint() || tile->bitCount < 8) return tile;
    // In C++ the remainder of a negative number is negative, so the length is added: -3 within 10
    // gives 7.
    const auto within = [](int32_t place, int32_t length) { return (place % length + length) % length; };
    PixelBlockPtr shifted = DibDuplicate(*tile);
    const int32_t bytes = tile->bitCount / 8, length = tile->width * bytes;
    // Column 0 must land at start.x. With a start of 3 and a width of 10 the split is at column 7:
    // columns 7 to 9 come first, then column 0 at place 3.
    const int32_t split = within(-start.x, tile->width) * bytes;
    for (int32_t y = 0; shifted && y < tile->height; ++y) {
        const uint8_t* row = tile->row(within(y - start.y, tile->height));
        std::rotate_copy(row, row + split, row + length, shifted->row(y));
    }
    return shifted;
}

// The tile with its mirrored neighbours, which repeat together.
PixelBlockPtr WithNeighbours(PixelBlockPtr tile, const PictureTiles& tiles) {
    if (!tile || (!tiles.mirrorsColumns && !tiles.mirrorsRows) || tile->bitCount < 8) return tile;
    // The flags count as 0 or 1: a tile of 40 by 30 that mirrors its columns becomes 80 by 30.
    PixelBlockPtr all = DibCreateLike(*tile, tile->width * (1 + tiles.mirrorsColumns),
                                      tile->height * (1 + tiles.mirrorsRows));
    const int32_t bytes = tile->bitCount / 8;
    for (int32_t y = 0; all && y < all->height; ++y) {
        // Past the original, rows are read backwards: with 30 rows doubled to 60, row 30 repeats
        // row 29 and row 59 repeats row 0, so the edges meet without a seam.
        const uint8_t* row = tile->row(y < tile->height ? y : all->height - 1 - y);
        for (int32_t x = 0; x < all->width; ++x)
            std::copy_n(row + (x < tile->width ? x : all->width - 1 - x) * bytes, bytes,
                        all->row(y) + x * bytes);
    }
    // Without memory for the larger tile the plain one repeats, unmirrored.
    return all ? all : tile;
}

// Leaves the brush as it was if there is no picture or it can't be prepared; setupFillBrush() has
// cleared it by then.
void SetPictureBrush(RasterBrush& brush, const ShapePicture& picture, EngineBitmap* source, PixelSize size) {
    EngineBitmap shown;
    if (source && preparePictureBitmap(*source, size, picture.attributes, shown))
        brush.setImageBrush(shown.pixels(), shown.mask());
}

// A picture without a fill behind it casts the shadow of what is seen of it.
void SetPictureShadowBrush(RasterBrush& brush, const ShapeItem& shape, EngineBitmap* source, PixelSize size) {
    EngineBitmap shown;
    if (!source || !preparePictureBitmap(*source, size, shape.framePicture.attributes, shown)) return;
    // Enough for a picture without a mask, and what remains if the bitmap below can't be created.
    brush.setColor(shape.shadow.color);
    if (!shown.mask()) return;
    EngineBitmap shade;
    if (!shade.create(shown.width(), shown.height())) return;
    shade.fill(shape.shadow.color);
    shade.copyMaskFrom(shown);
    brush.setImageBrush(shade.pixels(), shade.mask());
    // Set here because setupFillBrush() returns from the shadow pass before it reaches its own
    // flag.
    brush.setRotationFlag(true);
}

}  // namespace

void setupPen(RasterPen& pen, const ShapeItem& shape, const ShapePlace& place, ShapePass pass) {
    const ShapeLineFormat& line = shape.line;
    const bool isShadow = pass == ShapePass::shadow;
    const bool isFilled = shape.geometry.type() == kPictureFrameType ||
                          (shape.fill.type != ShapeFill::Type::none && !IsLineType(shape.geometry.type()));
    // A filled shape casts its shadow with the brush alone. Only a line or a hollow shape needs
    // the pen for it.
    if (!line.isVisible() || (isShadow && isFilled)) return pen.setAll(kPenNone, 0, 0);

    pen.setAll(line.style, TwipsToPixels(line.width, place.dpi, place.zoom),
               isShadow ? shape.shadow.color : line.color);
    // Both opacities count, with 255 as full: 128 and 128 give 64.
    pen.opacity = isShadow ? static_cast<uint8_t>(line.opacity * shape.shadow.opacity / 255) : line.opacity;
    pen.setLineKind(LineKind{line.kind});
    pen.start = line.start;
    pen.end = line.end;
    pen.setZoomPercent(place.zoom, place.dpi);
    applyLineCapJoin(pen, shape);
}

void setupFillBrush(RasterBrush& brush, const ShapeItem& shape, const ShapePlace& place,
                    const ShapePictures& pictures, ShapePass pass) {
    const ShapeFill& fill = shape.fill;
    brush.setNone();
    if (IsLineType(shape.geometry.type())) return;
    if (pass == ShapePass::shadow) {
        if (fill.type != ShapeFill::Type::none)
            brush.setColor(shape.shadow.color);
        else if (shape.geometry.type() == kPictureFrameType)
            SetPictureShadowBrush(brush, shape, pictures.frame, PixelSizeOf(place.box));
        return;
    }
    switch (fill.type) {
        case ShapeFill::Type::texture:
            // A texture without tiles is drawn like a picture, once over the whole box.
            if (fill.picture.tiles) {
                setTextureBrush(brush, fill.picture, pictures.fill, place);
                break;
            }
            [[fallthrough]];
        case ShapeFill::Type::picture:
            SetPictureBrush(brush, fill.picture, pictures.fill, PixelSizeOf(place.box));
            break;
        default:
            brush = fill.plainBrush();
            break;
    }
    // Must follow the switch, as plainBrush() replaces the whole brush.
    brush.setRotationFlag(fill.turns);
}

void setTextureBrush(RasterBrush& brush, const ShapePicture& look, EngineBitmap* picture,
                     const ShapePlace& place) {
    constexpr double kLongestSide = 1000;  // beyond that the painter enlarges them
    if (!picture) return;
    picture->getSourceData();  // its size is only known with its bytes
    ImageInfo info;
    if (!picture->getSourceInfo(info)) {
        info.width = picture->width();
        info.height = picture->height();
    }
    const PictureTiles tiles = look.tiles.value_or(PictureTiles());
    const ImageCrop& crop = look.attributes.crop;
    const auto lengthOf = [&](int32_t pixels, int32_t dpi, double scale, double cropped) {
        // A crop of 0.25 on both sides leaves half. One that would leave nothing is ignored.
        const double seen = cropped < 1 ? 1 - cropped : 1;
        // 192 pixels at 96 dpi, shown at 96 dpi and 200 percent, are 384 long. The minimum of 1
        // keeps a tile from vanishing.
        return std::max(1.0,
                        pixels * seen * scale * place.dpi * place.zoom / 100 / (dpi > 0 ? dpi : kDefaultDpi));
    };
    const double width = lengthOf(info.width, info.xDpi, tiles.scaleX, crop.left + crop.right);
    const double height = lengthOf(info.height, info.yDpi, tiles.scaleY, crop.top + crop.bottom);

    // One factor serves both directions, to keep the proportions. A tile 800 wide with a mirrored
    // neighbour needs 1600, so the factor is 1.6: it is made 500 wide and painted at 160 percent.
    const double enlargement = std::max({1.0, width * (1 + tiles.mirrorsColumns) / kLongestSide,
                                         height * (1 + tiles.mirrorsRows) / kLongestSide});
    const auto pixels = [&](double length) { return std::max(1, ToInt(length / enlargement + 0.5)); };
    const PixelSize size{pixels(width), pixels(height)};
    EngineBitmap shown;
    if (!preparePictureBitmap(*picture, size, look.attributes, shown)) return;
    // The prepared bitmap may have another size, but the start and the scale below count on
    // exactly this one.
    if (shown.width() != size.width || shown.height() != size.height) {
        EngineBitmap fitted;
        if (!shown.scaledCopyTo(size.width, size.height, fitted)) return;
        shown.assign(fitted);
    }
    // Only for a picture with default attributes, since others would be applied again to pixels
    // that already show them.
    if (picture->hasSource() && look.attributes == ImageAttributes()) {
        // The next painting finds the tile as it is shown.
        picture->setPixels(shown.pixels());
        picture->setMask(shown.mask());
    }
    const auto start = [&](int32_t room, double length, double align, int32_t offset) {
        // An align of 0.5 centres: a tile of 100 in a box of 300 starts at 100. The division
        // brings this to the pixels of the reduced tile. A negative result is fine, as
        // ShiftedTile() wraps it.
        return ToInt(((room - length) * align + TwipsToPixels(offset, place.dpi, place.zoom)) / enlargement);
    };
    const PixelSize box = PixelSizeOf(place.box);
    const VxPoint first(start(box.width, width, tiles.alignX, tiles.offset.x),
                        start(box.height, height, tiles.alignY, tiles.offset.y));
    // Mirroring comes first, because the shift must wrap around the whole pattern: at 80 for a
    // mirrored tile of 40.
    const auto pattern = [&](PixelBlockPtr tile) { return ShiftedTile(WithNeighbours(tile, tiles), first); };
    brush.setPatternBitmap(pattern(shown.pixels()), -1, ToInt(100 * enlargement + 0.5),
                           pattern(shown.mask()));
}

// The tools are selected while still empty and filled in afterwards; strokePath() changes the pen
// later still. The shape is kept by reference and must outlive this object.
ShapeTools::ShapeTools(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                       const ShapePictures& pictures, ShapePass pass)
    : m_painter(painter),
      m_shape(shape),
      m_stateBefore(painter.state),
      m_boundsBefore(painter.fillBounds()),
      m_penSelection(painter, pen),
      m_brushSelection(painter, brush) {
    setupFillBrush(brush, shape, place, pictures, pass);
    setupPen(pen, shape, place, pass);
    painter.setFillBoundsRect(place.box);
    painter.state.rotation = shape.rotation;
    painter.state.flip = shape.flip();
    painter.state.fillRule = FillRule::evenOdd;
    painter.state.opacity = pass == ShapePass::shadow ? shape.shadow.opacity : shape.fill.opacity;
}

void ShapeTools::strokePath(const OutlinePath& path) {
    if (!path.stroked) return;
    // Only the last line of a callout points at something.
    const ShapeGeometry& geometry = m_shape.geometry;
    // Compares addresses, so the caller must pass the path from the outline itself; a copy would
    // lose its arrowheads. Freeforms have them on each path.
    const bool hasArrowheads =
        !geometry.isPreset() || (IsOpenType(geometry.type()) && &path == &geometry.outline().paths.back());
    // All paths share the pen, so both ends are set anew each time, or one path would inherit the
    // ends of another.
    pen.start = hasArrowheads ? m_shape.line.start : Arrowhead{};
    pen.end = hasArrowheads ? m_shape.line.end : Arrowhead{};
    m_painter.strokePath();
}

ShapeTools::~ShapeTools() {
    m_painter.state = m_stateBefore;
    // No bounds before is a state of its own, which an empty rectangle would not bring back.
    if (m_boundsBefore)
        m_painter.setFillBoundsRect(*m_boundsBefore);
    else
        m_painter.clearFillBounds();
}

}  // namespace kx

// What the brush puts into an outline.
#include <algorithm>
#include <cmath>

#include "engine/common/maths.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/paint/figure.h"
#include "engine/paint/gradient_rings.h"
#include "engine/paint/raster/gradients.h"
#include "engine/paint/raster/image_spans.h"
#include "engine/paint/raster/scan_converter.h"
#include "engine/paint/raster_painter.h"

namespace kx {

namespace {

// The box around a box that is turned about its centre, in whole pixels.
PaintBox RotatedBoxBounds(const PaintBox& box, int32_t angle) {
    // Absolute values make one formula serve every quadrant. A box of 100 x 50 at the origin,
    // turned by 90 degrees, has x = 25 and y = 50 around the centre (50, 25), which gives left 25,
    // top -25, right 75 and bottom 75.
    double sine = std::abs(std::sin(DegToRad(angle))), cosine = std::abs(std::cos(DegToRad(angle)));
    double halfWidth = (box.right - box.left) / 2, halfHeight = (box.bottom - box.top) / 2;
    double x = halfWidth * cosine + halfHeight * sine, y = halfHeight * cosine + halfWidth * sine;
    double centreX = box.left + halfWidth, centreY = box.top + halfHeight;
    // Sine and cosine are inexact, so an edge meant for 75 may come out as 74.9999999. Rounding to
    // 1/256 first keeps floor from moving it a whole pixel.
    auto pixel = [](double position) { return std::floor(std::round(position * 256) / 256); };
    return {pixel(centreX - x), pixel(centreY - y), pixel(centreX + x), pixel(centreY + y)};
}

// An opacity mask that isn't 8 bits deep, or differs from the picture in size, is passed over, and
// the transparent colour counts instead.
void SetOpacity(PictureReader& reader, const PixelBlock& pixels, const PixelBlock* opacity,
                int32_t transparentColor) {
    if (opacity && opacity->bitCount == 8 && opacity->size() == pixels.size())
        reader.setOpacity(opacity);
    else
        reader.setTransparentColor(transparentColor);
}

// Pictures smaller than this are resized before they are drawn as tiles, though not beyond that scale.
constexpr int32_t kSmallPicture = 17;
// The limit keeps the resized copy small; what remains of the scale is left to the transformation
// in tiles().
constexpr double kSmoothScale = 16;

// How a fill lies in its box: mirrored first, then turned.
struct FillPose {
    // In degrees between -359 and 359, as the remainder keeps its sign.
    int32_t angle = 0;
    bool mirrorsX = false;
    bool mirrorsY = false;

    // The painter mirrors last, and so turns a mirror image the other way.
    static FillPose of(const DrawingState& state) {
        FillPose pose{state.rotation % 360,
                      state.flip == FlipMode::horizontal || state.flip == FlipMode::both,
                      state.flip == FlipMode::vertical || state.flip == FlipMode::both};
        // Only a single mirror reverses the turn: 30 degrees with a horizontal flip become -30.
        // Both mirrors together equal half a turn, which doesn't change the direction, so 30 stays
        // 30.
        if (pose.mirrorsX != pose.mirrorsY) pose.angle = -pose.angle;
        return pose;
    }
    bool isPlain() const { return angle == 0 && !mirrorsX && !mirrorsY; }
};

// One fill with a brush that isn't solid.
class BrushFill {
public:
    // The outline and the renderer are held by reference and must outlive this object. The box
    // must not be empty, since its sides are used as divisors.
    BrushFill(ScanlineRasterizer& outline, SurfaceRenderer& renderer, const PaintBox& box, FillPose pose,
              uint8_t alpha)
        : m_outline(outline), m_renderer(renderer), m_box(box), m_pose(pose), m_alpha(alpha) {}

    // False for a gradient that doesn't exist.
    bool gradient(Gradient& gradient, bool isRound);
    void bitPattern(const PixelBlock& pixels);
    void tiles(const BrushPicture& picture);
    void image(const BrushPicture& picture);

private:
    double width() const { return m_box.right - m_box.left; }
    double height() const { return m_box.bottom - m_box.top; }
    // Turns what is drawn in the upright box.
    void buildCentreRotation(agg::trans_affine& place, bool mirrors) const {
        // The steps are appended to what `place` already does: the centre of the box goes to the
        // origin, is mirrored and turned there, and goes back. The order matters, because scaling
        // and rotating work about the origin.
        if (m_pose.isPlain()) return;
        place.translate(-(m_box.left + width() / 2), -(m_box.top + height() / 2));
        // Gradients are mirrored here. For tiles and images readerOf() already mirrors the pixels,
        // so they pass false; a second mirror would undo the first.
        if (mirrors) place.scale(m_pose.mirrorsX ? -1 : 1, m_pose.mirrorsY ? -1 : 1);
        place.rotate(DegToRad(m_pose.angle));
        place.translate(m_box.left + width() / 2, m_box.top + height() / 2);
    }
    // `map` leads from bitmap pixels into the space of the function, and `length` is the distance
    // there over which the colours run. m_table has to be built before.
    template <typename Function>
    void gradient(const Function& function, const agg::trans_affine& map, double length) {
        GradientSpanGen spans(function, map, m_table, length);
        m_outline.renderSpans(m_renderer, spans);
    }
    void gradientFromCentre(const Gradient& gradient, bool isRound);
    void gradientInRings(Gradient& gradient, RingCentre centre);
    PictureReader readerOf(const PixelBlock& pixels) const {
        PictureReader reader(pixels, m_alpha);
        reader.setPart(0, 0, pixels.width, pixels.height, m_pose.mirrorsX, m_pose.mirrorsY);
        return reader;
    }

    ScanlineRasterizer& m_outline;
    SurfaceRenderer& m_renderer;
    PaintBox m_box;
    FillPose m_pose;
    uint8_t m_alpha;
    std::vector<Rgba> m_table;
};

// The rings are ellipses in the proportions of the box.
void BrushFill::gradientInRings(Gradient& brush, RingCentre centre) {
    // The box is treated as a square with the longer side, and the reach is the distance from the
    // centre of the rings to the farthest corner of it. For 200 x 100 and a centre at (0.25, 0.5)
    // that is 200 * hypot(0.75, 0.5), about 180.
    const double longer = std::max(width(), height());
    const double reach =
        longer * std::hypot(std::max(centre.x, 1 - centre.x), std::max(centre.y, 1 - centre.y));
    const int32_t steps = std::max(ToInt(reach), 1);
    m_table = buildGradientTable(brush, m_alpha, {0, 0, steps, steps});
    agg::trans_affine map;
    buildCentreRotation(map, true);
    // Up to here the map turns the upright box into the drawn one. Inverted, it takes pixels back
    // to the upright box, so the steps after it work in upright coordinates.
    map.invert();
    map.translate(-(m_box.left + width() * centre.x), -(m_box.top + height() * centre.y));
    // In a box of 200 x 100 this stretches y by 2 and leaves x alone, so circles in the square
    // become ellipses in the box.
    map.scale(longer / width(), longer / height());
    gradient(agg::gradient_radial_d(), map, reach);
}

// A focus gradient whose variant yields a centre is drawn in rings and needs nothing below. The
// others share the table and the map that are made here, except that gradientFromCentre() makes a
// map of its own.
bool BrushFill::gradient(Gradient& brush, bool isRound) {
    const auto centre = brush.type == GradientType::focus ? RingCentreOf(brush.variant) : std::nullopt;
    if (centre) return gradientInRings(brush, *centre), true;
    const auto& [left, top, right, bottom] = m_box;
    m_table = buildGradientTable(brush, m_alpha, {ToInt(left), ToInt(top), ToInt(right), ToInt(bottom)});
    // The caller then fills with the plain colour of the brush instead.
    if (m_table.empty()) return false;
    // The box lies anywhere, also left of the bitmap or above it, so distances count from its corner.
    agg::trans_affine map;
    // The turn is inverted before the corner is subtracted, because the corner is that of the
    // upright box.
    buildCentreRotation(map, true);
    map.invert();
    map.translate(-left, -top);
    const double diagonal = std::hypot(width(), height());
    switch (brush.type) {
        case GradientType::down:
            gradient(agg::gradient_y(), map, height());
            break;
        case GradientType::across:
            gradient(agg::gradient_x(), map, width());
            break;
        case GradientType::diagonalDown:
            gradient(LineGradient(0, 0, width(), height()), map, diagonal);
            break;
        case GradientType::diagonalUp:
            gradient(LineGradient(width(), 0, 0, height()), map, diagonal);
            break;
        case GradientType::corner: {
            // Variants 2 and 4 start at the right, 3 and 4 at the bottom. Variant 4 therefore runs
            // from (width, height) to (0, 0).
            bool fromRight = brush.variant == 2 || brush.variant == 4, fromBottom = brush.variant > 2;
            gradient(OctantGradient(fromRight ? width() : 0, fromBottom ? height() : 0,
                                    fromRight ? 0 : width(), fromBottom ? 0 : height()),
                     map, std::min(width(), height()));
            break;
        }
        default:
            gradientFromCentre(brush, isRound);
            break;
    }
    return true;
}

// Uses the table that gradient() has built. The longer half side is the radius, and the shorter
// one is stretched to it: 200 x 100 gives a radius of 100 and scales of 1 and 2, so the shape
// reaches all four sides.
void BrushFill::gradientFromCentre(const Gradient& brush, bool isRound) {
    double halfWidth = width() / 2, halfHeight = height() / 2, radius = std::max(halfWidth, halfHeight);
    agg::trans_affine map;
    map.translate(-(m_box.left + halfWidth), -(m_box.top + halfHeight));
    // The map goes from pixels to the gradient, hence the negative angle, and it turns before it
    // scales because the proportions are those of the upright box.
    if (!isRound || halfWidth != halfHeight) map.rotate(-DegToRad(m_pose.angle));
    map.scale(radius / halfWidth, radius / halfHeight);
    if (brush.type == GradientType::focus) {
        gradient(agg::gradient_radial_focus(radius, -halfWidth / 3, -halfHeight / 3), map, radius);
    } else if (isRound) {
        gradient(agg::gradient_radial_d(), map, radius);
    } else {
        gradient(agg::gradient_diamond(), map, radius);
    }
}

// The pattern begins at the corner of the box and is neither turned, mirrored nor scaled, which is
// why the reader isn't made by readerOf().
void BrushFill::bitPattern(const PixelBlock& pixels) {
    PictureReader reader(pixels, m_alpha);
    TiledImageSpanGen spans(reader, ToInt(m_box.left), ToInt(m_box.top));
    m_outline.renderSpans(m_renderer, spans);
}

void BrushFill::tiles(const BrushPicture& picture) {
    // These are local pointers, so that a resized copy can replace them without a change to the
    // brush.
    PixelBlockPtr pixels = picture.pixels, opacity = picture.opacity;
    double scale = picture.scalePercent / 100.0;
    if (scale <= 0) return;
    // Blown up pixel by pixel, a small picture would show steps.
    EngineBitmap resized;
    // Tiles of 8 x 8 at 300 percent become 24 x 24 with a remaining scale of 1. At 4000 percent
    // they become 128 x 128, and 2.5 remains. If resizing fails, the original pixels and the full
    // scale stay in use.
    if (scale != 1 && (pixels->width < kSmallPicture || pixels->height < kSmallPicture)) {
        double smoothScale = std::min(scale, kSmoothScale);
        // Duplicates are resized, since the brush keeps its pixels for the next fill.
        resized.setPixels(DibDuplicate(*pixels));
        if (opacity) resized.setMask(DibDuplicate(*opacity));
        if (resized.resize(std::max(1, ToInt(pixels->width * smoothScale)),
                           std::max(1, ToInt(pixels->height * smoothScale)))) {
            pixels = resized.pixels();
            opacity = resized.mask();
            scale /= smoothScale;
        }
    }

    PictureReader reader = readerOf(*pixels);
    SetOpacity(reader, *pixels, opacity.get(), picture.transparentColor);
    if (!reader.isReadable()) return;
    // A mirrored fill starts its grid at the opposite edge, so that the cut tiles also change
    // sides.
    const PointD start(m_pose.mirrorsX ? m_box.right : m_box.left,
                       m_pose.mirrorsY ? m_box.bottom : m_box.top);
    // Without a scale or turn the tiles are laid at whole pixels, and no transformation is needed.
    if (scale == 1 && m_pose.angle == 0) {
        TiledImageSpanGen spans(reader, ToInt(start.x), ToInt(start.y));
        m_outline.renderSpans(m_renderer, spans);
        return;
    }
    agg::trans_affine place;
    place.scale(scale);
    place.translate(start.x, start.y);
    buildCentreRotation(place, false);
    // The generator starts from pixels of the bitmap and looks up the picture, so it needs the
    // inverse of the placement.
    PerspectiveImageSpanGen spans(reader, PlaneMap(place).inverse(),
                                  PerspectiveImageSpanGen::Sampling::repeated);
    m_outline.renderSpans(m_renderer, spans);
}

void BrushFill::image(const BrushPicture& picture) {
    double scaleX = width() / picture.pixels->width, scaleY = height() / picture.pixels->height;
    // The larger scale fills both directions. A picture of 100 x 100 in a box of 200 x 100 has
    // scales 2 and 1, is drawn at 200 x 200, and reaches beyond the bottom of the box.
    if (picture.cover) scaleX = scaleY = std::max(scaleX, scaleY);
    const bool hasOpacity = picture.opacity && picture.opacity->size() == picture.pixels->size();
    // Only a plain copy without a transparent colour in use is reduced before it is turned.
    if (m_pose.angle != 0 && picture.rasterOperation == kSourceCopy &&
        (hasOpacity || picture.transparentColor == -1)) {
        const PixelBlock* opacity = hasOpacity ? picture.opacity.get() : nullptr;
        if (const ScaledImage reduced = ReducedToTurn(*picture.pixels, opacity, scaleX, scaleY))
            return image({.pixels = reduced.pixels, .opacity = reduced.mask, .cover = picture.cover});
    }
    PictureReader reader = readerOf(*picture.pixels);
    SetOpacity(reader, *picture.pixels, picture.opacity.get(), picture.transparentColor);
    if (!reader.isReadable()) return;

    // Reduced pictures are averaged, enlarged ones interpolated. While fingers move, the nearest pixels do.
    const bool isEnlarged = scaleX >= 1 && scaleY >= 1 && scaleX * scaleY > 1;
    if (m_pose.angle == 0 && (!isEnlarged || RoughScaling::isOn())) {
        int32_t left = ToInt(m_box.left), top = ToInt(m_box.top);
        // At least one pixel is kept each way, so a strongly reduced picture doesn't vanish.
        VxRect target(left, top, left + std::max(1, ToInt(reader.width() * scaleX)),
                      top + std::max(1, ToInt(reader.height() * scaleY)));
        AffineImageSpanGen spans(reader, target, {0, 0, m_renderer.width(), m_renderer.height()});
        m_outline.renderSpans(m_renderer, spans);
        return;
    }
    agg::trans_affine place;
    place.scale(scaleX, scaleY);
    place.translate(m_box.left, m_box.top);
    buildCentreRotation(place, false);
    PerspectiveImageSpanGen spans(reader, PlaneMap(place).inverse(),
                                  PerspectiveImageSpanGen::Sampling::smooth);
    m_outline.renderSpans(m_renderer, spans);
}

}  // namespace

void RasterPainter::fillWithBrush(PaintBox box, bool isRound) {
    m_rasterizer->fillRule = state.fillRule;
    BrushKind kind = m_brush->kind();
    // Relies on the order of BrushKind: all that comes after solid is simplified. A gradient
    // becomes its middle colour, and patterns and pictures are left out.
    if (state.solidOnly && kind > BrushKind::solid) {
        if (kind != BrushKind::gradient) return;
        return m_rasterizer->renderSolid(*m_renderer, Rgba::of(m_brush->getMidColor(), state.opacity));
    }

    // The gradients count in 1/16 pixels, as integers.
    for (double* edge : {&box.left, &box.top, &box.right, &box.bottom}) *edge = std::clamp(*edge, -1e7, 1e7);
    // Lines have no extent in one direction.
    box.right = std::max(box.right, box.left + 1);
    // The sides also serve as divisors in the gradient maps, where an extent of 0 would divide by
    // zero.
    box.bottom = std::max(box.bottom, box.top + 1);
    FillPose pose = FillPose::of(state);
    // A brush that stays upright covers the box around the turned shape, and its mirroring is
    // dropped too. This test again needs the order of BrushKind, where bit patterns come before
    // gradients.
    if (kind >= BrushKind::gradient && !m_brush->followsRotation()) {
        if (pose.angle != 0) box = RotatedBoxBounds(box, pose.angle);
        pose = {};
    }
    BrushFill fill(*m_rasterizer, *m_renderer, box, pose, state.opacity);
    switch (kind) {
        case BrushKind::gradient:
            if (fill.gradient(m_brush->gradient(), isRound)) return;
            break;
        case BrushKind::bitPattern:
            return fill.bitPattern(*m_brush->picture().pixels);
        case BrushKind::picture:
            return fill.tiles(m_brush->picture());
        case BrushKind::image:
            // Has to be set before the image is drawn, as the spans go through the same renderer.
            useRasterOperation(m_brush->picture().rasterOperation);
            return fill.image(m_brush->picture());
        default:
            break;
    }
    // Besides solid brushes, a gradient with an empty table ends up here. It gets the last plain
    // colour, which setting a gradient leaves in place.
    m_rasterizer->renderSolid(*m_renderer, Rgba::of(m_brush->color(), state.opacity));
}

}  // namespace kx

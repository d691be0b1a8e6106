/*
 * Draws the shadow of a shape, by one of two ways that both end in DrawSilhouette. DrawShapeShadow
 * scales and moves the box of the shape and draws the silhouette there, directly or by way of a
 * blurred mask. drawShadowStyle sends the points of the unmoved shape through a chain of
 * transforms, which gives single, double, embossed and distorted shadows. It hands an offset
 * shadow over to the first way if that is blurred or scaled. Both ways change the state of the
 * painter, such as its fill rule, while they draw.
 */
#include "engine/shape/geometry/shape_shadow.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/common/transform_2d.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/bitmap/stack_blur.h"
#include "engine/paint/line_end.h"
#include "engine/shape/geometry/arc_math.h"
#include "engine/shape/geometry/shade.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/geometry/shape_path.h"
#include "engine/shape/geometry/shape_tools.h"
#include "engine/shape/geometry/text_effect.h"

namespace kx {

namespace {

// The whole shape in one colour, without inner edges. Its points go where `place` puts those of each path.
void DrawSilhouette(RasterPainter& painter, ShapeTools& tools, const ShapeItem& shape,
                    const std::function<std::vector<ShapePoint>(const OutlinePath&)>& place) {
    const std::vector<OutlinePath>& paths = shape.geometry.outline().paths;
    size_t filled = 0;
    // Drops whatever path was recorded before, since the faces below are collected into one path.
    painter.abortPath();
    for (const OutlinePath& path : paths) {
        if (path.fill == PathFill::none) continue;
        buildShapePath(painter, path, place(path));
        ++filled;
    }
    // Faces may overlap; a single one may have holes.
    painter.state.fillRule = filled > 1 ? FillRule::winding : FillRule::evenOdd;
    // All faces are filled in one go, so that a translucent colour is not laid twice where they
    // overlap. Winding keeps such overlaps filled; with even-odd they would become gaps.
    painter.fillPath();
    for (const OutlinePath& path : paths) {
        // Each path is stroked by itself, including those without a fill, so the path before it
        // has to be dropped or it would be stroked again.
        painter.abortPath();
        buildShapePath(painter, path, place(path));
        tools.strokePath(path);
    }
    painter.abortPath();
}

// The line reaches beyond the outline. It is not drawn as well, since translucent colours would add up.
int32_t OuterHalfOfLine(const ShapeTools& tools, const ShapeItem& shape, const ShapePlace& place) {
    // Without a brush, the line is all there is to the shadow and is drawn itself, so the shape
    // must not grow.
    if (tools.brush.kind() == BrushKind::none || !shape.line.isVisible()) return 0;
    return TwipsToPixels(shape.line.width, place.dpi, place.zoom) / 2;
}

float FactorOf(int32_t stored) { return static_cast<float>(FixedToDouble(stored) / kShadowFactorScale); }

// The point that the shadow has in common with the shape in this box.
ShapePoint SharedPoint(const VxRect& box, const ShadowScale& scale) {
    // The origin counts from the centre: in a box from 0 to 100, 0 gives 50, 0.5 gives the right
    // edge and -0.5 the left one. The factor 1.0 makes the sums doubles, so that large coordinates
    // do not overflow.
    return {(1.0 * box.left + box.right) / 2 + (1.0 * box.right - box.left) * scale.originX,
            (1.0 * box.top + box.bottom) / 2 + (1.0 * box.bottom - box.top) * scale.originY};
}

// Without the slant, and without mirroring.
VxRect Scaled(const VxRect& box, const ShadowScale& scale) {
    const ShapePoint shared = SharedPoint(box, scale);
    const auto scaled = [](int32_t side, double still, double factor) {
        // The absolute factor keeps left before right. A box from 0 to 100 with factor -0.5 and
        // origin 0.5 becomes 50 to 100. Its shared point, calculated again from the new box, is
        // still 100, on which PointsOfShadow relies.
        return ToInt(std::round(still + (side - still) * std::abs(factor)));
    };
    return {scaled(box.left, shared.x, scale.x), scaled(box.top, shared.y, scale.y),
            scaled(box.right, shared.x, scale.x), scaled(box.bottom, shared.y, scale.y)};
}

// The points of the shape in the scaled box, where the shadow has them.
std::vector<ShapePoint> PointsOfShadow(const ShapeItem& shape, const OutlinePath& path, const VxRect& box) {
    std::vector<ShapePoint> points = toDevicePoints(shape, path, box);
    const ShadowScale scale = ScaleOf(shape.shadow);
    // Here the box already says everything: only mirroring and slant need the points themselves.
    if (scale.x > 0 && scale.y > 0 && scale.slantX == 0 && scale.slantY == 0) return points;
    const ShapePoint shared = SharedPoint(box, scale);
    for (ShapePoint& point : points) {
        // The box contains the size of the factors but not their signs, so the size is divided out
        // before the whole matrix is applied. With factor -0.5 and the shared point at 100, a
        // point at 60 is first 80 to the left and ends at 140. ScaleOf never returns a factor from
        // a stored 0, so there is no division by 0.
        const double x = (point.x - shared.x) / std::abs(scale.x),
                     y = (point.y - shared.y) / std::abs(scale.y);
        point = {shared.x + scale.x * x + scale.slantX * y, shared.y + scale.slantY * x + scale.y * y};
    }
    return points;
}

// ---- Soft shadows

int32_t BlurRadius(const RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place) {
    if (painter.state.solidOnly || shape.shadow.type != ShapeShadowFormat::Type::offset) return 0;
    // Half the width of the soft edge, as the blur spreads to both sides of the outline.
    return TwipsToPixels(shape.shadow.blur, place.dpi, place.zoom) / 2;
}

// The box of all that the shape can cover, however it is turned.
VxRect ReachOf(const ShapeItem& shape, const VxRect& box) {
    const double x = (double(box.left) + box.right) / 2, y = (double(box.top) + box.bottom) / 2;
    double left = 0, top = 0, right = 0, bottom = 0, farthest = 0;
    for (const OutlinePath& path : shape.geometry.outline().paths) {
        for (const ShapePoint& point : PointsOfShadow(shape, path, box)) {
            left = std::min(left, point.x - x);
            right = std::max(right, point.x - x);
            top = std::min(top, point.y - y);
            bottom = std::max(bottom, point.y - y);
            farthest = std::max(farthest, std::hypot(point.x - x, point.y - y));
        }
    }
    // A turned or mirrored shape stays within a circle around the centre through its farthest
    // point, so the square around that circle is enough for any angle.
    if (shape.rotation % 360 != 0 || shape.flip() != FlipMode::none) {
        left = top = -farthest;
        right = bottom = farthest;
    }
    return {ToInt(std::floor(x + left)), ToInt(std::floor(y + top)), ToInt(std::ceil(x + right)),
            ToInt(std::ceil(y + bottom))};
}

// How far a line is seen from its points: the widest arrowheads are the farthest.
int32_t ReachOfLine(const ShapeItem& shape, const ShapePlace& place) {
    constexpr Arrowhead kWidest{ArrowheadType::triangle, 9};
    RasterPen pen;
    setupPen(pen, shape, place, ShapePass::shape);
    // The arrowhead is assumed even if the line has none. That makes the bitmap for the blur
    // somewhat larger, but never cuts off a line end.
    return ToInt(std::ceil(LineEnd::metrics(pen, kWidest).halfWidth));
}

VxRect Grown(const VxRect& box, int32_t by) {
    return {WrapSub(box.left, by), WrapSub(box.top, by), WrapAdd(box.right, by), WrapAdd(box.bottom, by)};
}

PixelBlockPtr OpacityOfWhite(const PixelBlock& drawing) {
    PixelBlockPtr opacity = DibCreateMask(drawing.width, drawing.height, MaskFill::transparent);
    // The green channel of the 16-bit pixel is used because it has 6 bits, the others 5. Its 0 to
    // 63 is stretched to 0 to 255: 32 gives 129. Without memory for the mask the loop is skipped,
    // and the caller gets null.
    for (int32_t y = 0; opacity && y < drawing.height; ++y)
        std::transform(drawing.row16(y), drawing.row16(y) + drawing.width, opacity->row(y),
                       [](uint16_t pixel) { return static_cast<uint8_t>((pixel >> 5 & 0x3F) * 255 / 0x3F); });
    return opacity;
}

// In the box that the scaled shape has there.
void DrawHardShadow(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                    const ShapePictures& pictures) {
    ShapeTools tools(painter, shape, place, pictures, ShapePass::shadow);
    // The tools have to exist first, because whether the box grows depends on their brush.
    const VxRect box = Grown(place.box, OuterHalfOfLine(tools, shape, place));
    painter.setFillBoundsRect(box);
    DrawSilhouette(painter, tools, shape,
                   [&](const OutlinePath& path) { return PointsOfShadow(shape, path, box); });
}

// The hard shadow at `place`, blurred: drawn in white on a bitmap of its own, which then says how opaque its
// colour is. Returns false if there is no memory for that.
bool DrawBlurred(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                 const ShapePictures& pictures, int32_t radius) {
    VxRect seen(0, 0, painter.width(), painter.height());
    if (HasInside(painter.getClipRect())) seen = painter.getClipRect();
    const int32_t margin = radius + ReachOfLine(shape, place) + 1;
    // What lies outside the visible part by up to the radius still blurs into it, so that much
    // more is drawn. If 0 to 200 is visible, the radius is 5 and the grown shape covers 182 to
    // 308, the bitmap covers only 182 to 205.
    const VxRect area = Overlap(Grown(seen, radius), Grown(ReachOf(shape, place.box), margin));
    // Nothing of the shadow can be seen. This counts as drawn, or the caller would go on to the
    // hard shadow.
    if (!HasInside(area)) return true;

    EngineBitmap shade;
    if (!shade.create(area.right - area.left, area.bottom - area.top)) return false;
    // A copy in opaque white, so that the brightness of a pixel is its coverage alone. The colour
    // and opacity of the shadow come in once, when the bitmap is put on the page.
    ShapeItem white = shape;
    white.shadow.color = kWhite;
    white.shadow.opacity = 255;
    ShapePlace onShade = place;
    // The page point at the top left corner of `area` becomes 0, 0 of the bitmap.
    onShade.box.offset(-area.left, -area.top);
    RasterPainter canvas;
    canvas.attachBitmap(&shade);
    DrawHardShadow(canvas, white, onShade, pictures);
    canvas.detachSurface();

    const PixelBlockPtr opacity = OpacityOfWhite(*shade.pixels());
    if (!opacity) return false;
    StackBlurMask(*opacity, radius);
    // The same bitmap now serves as the plain colour. This must come after the mask has been taken
    // from it.
    shade.fill(shape.shadow.color);
    const DrawingState before = painter.state;
    // The shape was turned when it was drawn on the bitmap, which itself goes onto the page
    // upright.
    painter.state.rotation = 0;
    painter.state.opacity = shape.shadow.opacity;
    painter.bitBltDIB(area.left, area.top, *shade.pixels(), 0, 0, shade.width(), shade.height(), -1,
                      kSourceCopy, opacity.get());
    painter.state = before;
    return true;
}

// ---- Distorted shadows

enum class Distortion : uint8_t { none, scale, skew, perspective };
Distortion DistortionOf(uint8_t style) {
    switch (style) {
        case 9:
        case 10:
            return Distortion::scale;
        case 3:
        case 4:
        case 7:
        case 8:
        case 20:
            return Distortion::skew;
        case 11:
        case 12:
        case 15:
        case 16:
        case 19:
            return Distortion::perspective;
        default:
            // Nothing is drawn for these styles, see drawDistorted.
            return Distortion::none;
    }
}

// How high a shadow in perspective is, and to which side of the shape's foot it falls.
float HeightInPerspective(uint8_t style) {
    constexpr float kHalf = 0.50086669921875f;
    if (style == 19) return kHalf;
    // A negative height turns the shadow over about its origin; drawDistorted then reverses the
    // depth too.
    return style == 15 || style == 16 ? -1.0f : 1.0f;
}

class ShadowPainter {
public:
    ShadowPainter(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place)
        : m_painter(painter),
          m_shape(shape),
          m_place(place),
          m_tools(painter, shape, place, {}, ShapePass::shadow) {
        // The chain of transforms turns and mirrors the points itself. If the painter did so as
        // well, it would happen twice. The tools are set up before this, so the values set here
        // are the ones that stay.
        painter.state.rotation = 0;
        painter.state.flip = FlipMode::none;
    }

    void draw() {
        const ShapeShadowFormat& shadow = m_shape.shadow;
        switch (shadow.type) {
            case ShapeShadowFormat::Type::offset:
                return drawCopy(offsetOf(shadow.offsetInTwips()), shadow.color);
            case ShapeShadowFormat::Type::twice:
                // The light copy goes first, so that the second one lies over it where they meet.
                drawCopy(offsetOf(shadow.offset2), 0xF2F2F2);
                return drawCopy(offsetOf(shadow.offset), shadow.color);
            case ShapeShadowFormat::Type::distorted:
                return drawDistorted();
            case ShapeShadowFormat::Type::embossed: {
                const uint32_t dark = darkFill();
                const VxPoint offset = offsetOf(shadow.offset);
                // The highlight lies as far to one side as the dark copy does to the other, and is
                // drawn first so that the dark one covers it.
                drawCopy({-offset.x, -offset.y}, ShadowHighlight(dark));
                return drawCopy(offset, dark);
            }
            default:
                return;
        }
    }

private:
    VxPoint offsetOf(VxPoint twips) const {
        return {TwipsToPixels(twips.x, m_place.dpi, m_place.zoom),
                TwipsToPixels(twips.y, m_place.dpi, m_place.zoom)};
    }
    VxPoint centre() const {
        const VxRect& box = m_place.box;
        return {(box.left + box.right) / 2, (box.top + box.bottom) / 2};
    }

    uint32_t darkFill() const { return ScaleChannels(m_shape.fill.color, 60); }

    // About the centre of the shape: turned, then mirrored. The steps after these are for the distortion, the
    // last one leads back to the page.
    enum Step : size_t { toCentre, turn, mirror, toOrigin, distort, recede, toPage = 7 };
    TransformChain2D makeChain(VxPoint offset) const;
    void drawTransformed(const TransformChain2D& chain, uint32_t color);
    void drawCopy(VxPoint offset, uint32_t color);
    void drawDistorted();

    RasterPainter& m_painter;
    const ShapeItem& m_shape;
    const ShapePlace& m_place;
    ShapeTools m_tools;
};

TransformChain2D ShadowPainter::makeChain(VxPoint offset) const {
    auto moveBy = [](Transform2D& step, int32_t x, int32_t y) {
        step.setAffine(1, 0, static_cast<float>(x), 0, 1, static_cast<float>(y));
    };
    // Steps that are not set here are left as the chain has them; drawDistorted fills in those
    // between `mirror` and `toPage`. The offset is added in the last step, after turning and
    // mirroring, so the shadow falls in the same direction on the page however the shape is
    // turned.
    TransformChain2D chain;
    const VxPoint middle = centre();
    moveBy(chain.steps[toCentre], -middle.x, -middle.y);
    if (m_shape.rotation % 360 != 0) {
        const auto sine = static_cast<float>(std::sin(DegToRad(m_shape.rotation)));
        const auto cosine = static_cast<float>(std::cos(DegToRad(m_shape.rotation)));
        chain.steps[turn].setAffine(cosine, -sine, 0, sine, cosine, 0);
    }
    if (m_shape.flip() != FlipMode::none) {
        const float x = m_shape.flipHorizontal ? -1 : 1, y = m_shape.flipVertical ? -1 : 1;
        chain.steps[mirror].setAffine(x, 0, 0, 0, y, 0);
    }
    moveBy(chain.steps[toPage], middle.x + offset.x, middle.y + offset.y);
    return chain;
}

void ShadowPainter::drawCopy(VxPoint offset, uint32_t color) {
    const VxPoint middle = centre();
    const VxRect& box = m_place.box;
    const auto growth = static_cast<float>(OuterHalfOfLine(m_tools, m_shape, m_place));
    // Grows the shape about its centre by the outer half of the line: with a width of 100 and a
    // growth of 2 the factor is 1.04, and an edge 50 from the centre moves to 52. A box without
    // width or height counts as 1 to avoid dividing by 0.
    const float x = 1 + 2 * growth / static_cast<float>(std::max(box.right - box.left, 1));
    const float y = 1 + 2 * growth / static_cast<float>(std::max(box.bottom - box.top, 1));
    TransformChain2D chain = makeChain(offset);
    // Replaces the first step of the chain by one that moves to the centre and grows at once,
    // before the shape is turned.
    chain.steps[toCentre].setAffine(x, 0, -x * static_cast<float>(middle.x), 0, y,
                                    -y * static_cast<float>(middle.y));
    drawTransformed(chain, color);
}

void ShadowPainter::drawTransformed(const TransformChain2D& chain, uint32_t color) {
    if (m_tools.brush.kind() != BrushKind::none) m_tools.brush.setColor(color);
    m_tools.pen.setColor(color);
    DrawSilhouette(m_painter, m_tools, m_shape, [&](const OutlinePath& path) {
        std::vector<ShapePoint> points = toDevicePoints(m_shape, path, m_place.box);
        for (ShapePoint& point : points) {
            // Points are rounded before the chain and come out of it as whole pixels.
            const VxPoint moved = chain.apply({ToInt(std::round(point.x)), ToInt(std::round(point.y))});
            point = {double(moved.x), double(moved.y)};
        }
        return points;
    });
}

void ShadowPainter::drawDistorted() {
    const ShapeShadowFormat& shadow = m_shape.shadow;
    const Distortion distortion = DistortionOf(shadow.style);
    if (distortion == Distortion::none) return;

    const VxRect& box = m_place.box;
    VxPoint extent(box.right - box.left, box.bottom - box.top);
    // The origin is relative to the shape as it appears on the page, so a turned shape needs its
    // turned extent.
    if (m_shape.rotation % 360 != 0)
        extent = rotatedExtents(box.topLeft(), {box.right, box.bottom},
                                static_cast<float>(std::cos(DegToRad(m_shape.rotation))),
                                static_cast<float>(std::sin(DegToRad(m_shape.rotation))));
    const VxPoint origin(DivRoundD(double(extent.x) * FactorOf(shadow.origin.x), 1),
                         DivRoundD(double(extent.y) * FactorOf(shadow.origin.y), 1));
    const float scaleX = FactorOf(shadow.scale[0]), skew = FactorOf(shadow.scale[2]),
                scaleY = FactorOf(shadow.scale[3]);

    // `toOrigin` subtracts the origin and the last step adds it again, so that the distortion
    // leaves that point in place but for the one pixel in the matrices below. With a height of
    // 100, an origin of 50 and a vertical factor of 0.5, the foot at 50 goes to 0, 1 and 51, and
    // the top at -50 to -100, -49 and 1. Only scaled shadows are moved by their offset as well.
    VxPoint offset = origin;
    if (distortion == Distortion::scale) offset += offsetOf(shadow.offset);
    TransformChain2D chain = makeChain(offset);
    chain.steps[toOrigin].setAffine(1, 0, static_cast<float>(-origin.x), 0, 1, static_cast<float>(-origin.y));
    if (distortion == Distortion::scale) {
        chain.steps[distort].setAffine(scaleX, 0, 1, 0, scaleY, 1);
    } else if (distortion == Distortion::skew) {
        chain.steps[distort].setAffine(1, skew, 1, 0, scaleY, 1);
    } else {
        const float height = HeightInPerspective(shadow.style);
        auto depth = static_cast<float>(shadow.perspective.y);
        if (height < 0) depth = -depth;
        if (shadow.style == 19) depth *= 2;
        chain.steps[distort].setAffine(1, skew, 1, 0, height, 1);
        chain.steps[recede].setPerspective2D(0, depth, m_place.dpi, m_place.zoom);
    }
    drawTransformed(chain, shadow.color);
}

}  // namespace

ShadowScale ScaleOf(const ShapeShadowFormat& shadow) {
    using Type = ShapeShadowFormat::Type;
    const bool isFlat = shadow.type == Type::offset || shadow.type == Type::distorted;
    const auto [xToX, xToY, yToX, yToY] = shadow.scale;
    // A factor of 0 is treated as no scaling at all, as PointsOfShadow divides by it.
    if (!isFlat || shadow.perspective != VxPoint() || xToX == 0 || yToY == 0) return {};
    // The stored order is x to x, x to y, y to x, y to y, so the horizontal slant is the third
    // value.
    const ShadowScale scale{
        .x = FactorOf(xToX), .y = FactorOf(yToY), .slantX = FactorOf(yToX), .slantY = FactorOf(xToY)};
    // The origin has no effect without scaling or slant and is left out, so that callers can
    // compare the result with ShadowScale() to see whether there is any.
    if (scale == ShadowScale()) return scale;
    return {
        scale.x, scale.y, scale.slantX, scale.slantY, FactorOf(shadow.origin.x), FactorOf(shadow.origin.y)};
}

void DrawShapeShadow(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                     const ShapePictures& pictures) {
    if (!painter.bitmap() || !shape.hasShadow()) return;
    // A text effect places its own shadow.
    if (IsTextEffectShapeType(shape.geometry.type())) {
        renderTextEffect(painter, shape, place, pictures, ShapePass::shadow);
        return;
    }
    ShapePlace behind = place;
    // Scaled first and moved afterwards, so the offset is not scaled.
    behind.box = Scaled(place.box, ScaleOf(shape.shadow));
    const VxPoint offset = shape.shadow.offsetInTwips();
    behind.box.offset(TwipsToPixels(offset.x, place.dpi, place.zoom),
                      TwipsToPixels(offset.y, place.dpi, place.zoom));
    const int32_t blur = BlurRadius(painter, shape, place);
    // Without memory for the blur, the shadow is drawn with a hard edge instead.
    if (blur > 0 && DrawBlurred(painter, shape, behind, pictures, blur)) return;

    DrawHardShadow(painter, shape, behind, pictures);
}

void drawShadowStyle(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place) {
    if (!painter.bitmap() || !shape.hasShadow() || painter.state.solidOnly) return;
    // The transforms of ShadowPainter neither blur nor use the scale of an offset shadow, so such
    // shadows take the other way.
    const bool isCopy = shape.shadow.type == ShapeShadowFormat::Type::offset;
    if (isCopy && (BlurRadius(painter, shape, place) > 0 || ScaleOf(shape.shadow) != ShadowScale()))
        return DrawShapeShadow(painter, shape, place);
    ShadowPainter(painter, shape, place).draw();
}

}  // namespace kx

#include "engine/shape/geometry/shape_shadow.h"

#include <cmath>
#include <functional>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/common/transform_2d.h"
#include "engine/image/bitmap/pixel_color.h"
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
    painter.abortPath();
    for (const OutlinePath& path : paths) {
        if (path.fill == PathFill::none) continue;
        buildShapePath(painter, path, place(path));
        ++filled;
    }
    // Faces may overlap; a single one may have holes.
    painter.state.fillRule = filled > 1 ? FillRule::winding : FillRule::evenOdd;
    painter.fillPath();
    for (const OutlinePath& path : paths) {
        painter.abortPath();
        buildShapePath(painter, path, place(path));
        tools.strokePath(path);
    }
    painter.abortPath();
}

// The line reaches beyond the outline. It is not drawn as well, since translucent colours would add up.
int32_t OuterHalfOfLine(const ShapeTools& tools, const ShapeItem& shape, const ShapePlace& place) {
    if (tools.brush.kind() == BrushKind::none || !shape.line.isVisible()) return 0;
    return TwipsToPixels(shape.line.width, place.dpi, place.zoom) / 2;
}

// A soft shadow is some faint copies over each other, each a little smaller than the one before: together
// they are as dark as a hard one. `drawCopy` is given the pixels by which its copy is larger on each side.
void DrawSoftly(RasterPainter& painter, const ShapeTools& tools, const ShapeItem& shape,
                const ShapePlace& place, const std::function<void(int32_t growth)>& drawCopy) {
    constexpr int32_t kMostCopies = 12;
    const int32_t blur = TwipsToPixels(shape.shadow.blur, place.dpi, place.zoom);
    const int32_t line = OuterHalfOfLine(tools, shape, place);
    if (blur < 2 || tools.brush.kind() == BrushKind::none || painter.state.solidOnly) return drawCopy(line);

    const int32_t copies = std::clamp(blur / 2 + 1, 2, kMostCopies);
    const double opacity = painter.state.opacity / 255.0;
    for (int32_t i = 0; i < copies; ++i) {
        const double before = 1 - opacity * i / copies, after = 1 - opacity * (i + 1) / copies;
        painter.state.opacity = static_cast<uint8_t>(std::lround((1 - after / before) * 255));
        drawCopy(line + blur / 2 - blur * i / (copies - 1));
    }
    painter.state.opacity = static_cast<uint8_t>(std::lround(opacity * 255));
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
            return Distortion::none;
    }
}

// How high a shadow in perspective is, and to which side of the shape's foot it falls.
float HeightInPerspective(uint8_t style) {
    constexpr float kHalf = 0.50086669921875f;
    if (style == 19) return kHalf;
    return style == 15 || style == 16 ? -1.0f : 1.0f;
}

float FactorOf(int32_t stored) { return static_cast<float>(FixedToDouble(stored) / kShadowFactorScale); }

class ShadowPainter {
public:
    ShadowPainter(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place)
        : m_painter(painter),
          m_shape(shape),
          m_place(place),
          m_tools(painter, shape, place, {}, ShapePass::shadow) {
        painter.state.rotation = 0;
        painter.state.flip = FlipMode::none;
    }

    void draw() {
        const ShapeShadowFormat& shadow = m_shape.shadow;
        switch (shadow.type) {
            case ShapeShadowFormat::Type::offset:
                return drawCopy(offsetOf(shadow.offsetInTwips()), shadow.color);
            case ShapeShadowFormat::Type::twice:
                drawCopy(offsetOf(shadow.offset2), 0xF2F2F2);
                return drawCopy(offsetOf(shadow.offset), shadow.color);
            case ShapeShadowFormat::Type::distorted:
                return drawDistorted();
            case ShapeShadowFormat::Type::embossed: {
                const uint32_t dark = darkFill();
                const VxPoint offset = offsetOf(shadow.offset);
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
    DrawSoftly(m_painter, m_tools, m_shape, m_place, [&](int32_t growth) {
        const auto factor = [growth](int32_t extent) {
            return std::max(0.0f,
                            1 + 2.0f * static_cast<float>(growth) / static_cast<float>(std::max(extent, 1)));
        };
        const float x = factor(box.right - box.left), y = factor(box.bottom - box.top);
        TransformChain2D chain = makeChain(offset);
        chain.steps[toCentre].setAffine(x, 0, -x * static_cast<float>(middle.x), 0, y,
                                        -y * static_cast<float>(middle.y));
        drawTransformed(chain, color);
    });
}

void ShadowPainter::drawTransformed(const TransformChain2D& chain, uint32_t color) {
    if (m_tools.brush.kind() != BrushKind::none) m_tools.brush.setColor(color);
    m_tools.pen.setColor(color);
    DrawSilhouette(m_painter, m_tools, m_shape, [&](const OutlinePath& path) {
        std::vector<ShapePoint> points = toDevicePoints(m_shape, path, m_place.box);
        for (ShapePoint& point : points) {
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
    if (m_shape.rotation % 360 != 0)
        extent = rotatedExtents(box.topLeft(), {box.right, box.bottom},
                                static_cast<float>(std::cos(DegToRad(m_shape.rotation))),
                                static_cast<float>(std::sin(DegToRad(m_shape.rotation))));
    const VxPoint origin(DivRoundD(double(extent.x) * FactorOf(shadow.origin.x), 1),
                         DivRoundD(double(extent.y) * FactorOf(shadow.origin.y), 1));
    const float scaleX = FactorOf(shadow.scale[0]), skew = FactorOf(shadow.scale[2]),
                scaleY = FactorOf(shadow.scale[3]);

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

void DrawShapeShadow(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                     const ShapePictures& pictures) {
    if (!painter.bitmap() || !shape.hasShadow()) return;
    // A text effect places its own shadow.
    if (IsTextEffectShapeType(shape.geometry.type())) {
        renderTextEffect(painter, shape, place, pictures, ShapePass::shadow);
        return;
    }
    ShapePlace behind = place;
    const VxPoint offset = shape.shadow.offsetInTwips();
    behind.box.offset(TwipsToPixels(offset.x, place.dpi, place.zoom),
                      TwipsToPixels(offset.y, place.dpi, place.zoom));
    ShapeTools tools(painter, shape, behind, pictures, ShapePass::shadow);
    DrawSoftly(painter, tools, shape, place, [&](int32_t growth) {
        const VxRect& hard = behind.box;
        const VxRect box(hard.left - growth, hard.top - growth, hard.right + growth, hard.bottom + growth);
        painter.setFillBoundsRect(box);
        DrawSilhouette(painter, tools, shape,
                       [&](const OutlinePath& path) { return toDevicePoints(shape, path, box); });
    });
}

void drawShadowStyle(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place) {
    if (!painter.bitmap() || !shape.hasShadow() || painter.state.solidOnly) return;
    ShadowPainter(painter, shape, place).draw();
}

}  // namespace kx

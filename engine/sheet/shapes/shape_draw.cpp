/*
 * Turns a sheet object's fill, line and shadow into a ShapeItem and paints that together with the
 * object's text. Constructing a ShapeDrawing does the conversion: its item is measured in twips
 * from the frame's own corner, while the frame itself stays in the painter's pixels, and place()
 * ties the two together. Drawing then goes from the shadow to the shape to the text, so that each
 * lies on top of the one before.
 */
#include "engine/sheet/shapes/shape_draw.h"

#include "engine/shape/geometry/shape_shadow.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/brushes.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/paint/rich_text.h"
#include "engine/sheet/shapes/blip_list.h"

namespace kx::sheet {

namespace {

// An outline that extends farther than this many pixels comes from a damaged file, and would take long to
// rasterize.
constexpr double kFarthestPixel = 1 << 22;
// In twips: what both file formats allow.
constexpr int32_t kWidestLine = 31680;

uint32_t RgbOf(const xlsPalette& palette, ColorValue color) { return SwapRedBlue(palette.rgbOf(color)); }

ShapeShadowFormat ShadowOf(const xlsShadow& own, const xlsPalette& palette) {
    using Kind = xlsShadow::Kind;
    using Type = ShapeShadowFormat::Type;
    const auto factor = [](int32_t fixed) { return ToInt(fixed * kShadowFactorScale); };
    const auto [xToX, yToX, xToY, yToY] = own.scale;
    // Scaling along the axes alone does not count as distortion. A rich shadow without shear or
    // perspective therefore becomes an offset one, as do the kinds that are not named below.
    const bool isDistorted = yToX != 0 || xToY != 0 || own.perspective != VxPoint();
    return {.type = own.kind == Kind::twice                 ? Type::twice
                    : own.kind == Kind::rich && isDistorted ? Type::distorted
                    : own.kind == Kind::emboss              ? Type::embossed
                                                            : Type::offset,
            .color = RgbOf(palette, own.color),
            .opacity = own.opacity,
            .blur = own.blur,
            .offset = own.offset,
            .offset2 = own.secondOffset,
            .scale = {factor(xToX), factor(xToY), factor(yToX), factor(yToY)},
            .perspective = own.perspective,
            .origin = {factor(own.origin.x), factor(own.origin.y)}};
}

bool IsWithinReach(const ShapeOutline& outline, double pixelsPerTwip) {
    return std::ranges::all_of(outline.paths, [&](const OutlinePath& path) {
        return std::ranges::all_of(path.points, [&](ShapePoint point) {
            // A coordinate that is not a number fails this comparison, so such an outline is
            // refused as well.
            return (std::abs(point.x) + std::abs(point.y)) * pixelsPerTwip < kFarthestPixel;
        });
    });
}

}  // namespace

ShapeFill toShapeFill(const xlsFillAttr& own, uint8_t opacity, const xlsPalette& palette) {
    using Type = ShapeFill::Type;
    if (!own.isVisible()) return {};
    ShapeFill fill{
        .type = Type::solid, .color = RgbOf(palette, own.foreColor), .opacity = opacity, .turns = own.turns};
    if (own.isPattern()) {
        fill.type = Type::pattern;
        // The item's patterns count from 1, so kFirstPattern itself becomes 1.
        fill.pattern = own.kind - xlsFillAttr::kFirstPattern + 1;
        // The two colours change places: the item's colour becomes the sheet's background, and its
        // backColor the foreground that was set above.
        fill.backColor = std::exchange(fill.color, RgbOf(palette, own.backColor));
    } else if (own.isPicture()) {
        fill.type = own.kind == xlsFillAttr::kTiledPicture ? Type::texture : Type::picture;
        if (fill.type == Type::texture) fill.picture.tiles = own.tiles;
    } else if (RasterBrush brush = FillBrush(own, palette); brush.kind() == BrushKind::gradient) {
        fill.type = Type::gradient;
        // The first colour remains the foreground from above, and the brush supplies the second. A
        // brush of any other kind leaves the fill solid.
        fill.gradientType = static_cast<uint8_t>(brush.gradient().type);
        fill.gradientVariant = brush.gradient().variant;
        fill.backColor = brush.gradient().color2;
    }
    return fill;
}

// Only the lines of charts in XLS files have a pattern of their colour and white. This is what it looks like.
static uint32_t ColorOfPattern(uint32_t color, int32_t style) {
    constexpr uint32_t kQuarters[] = {3, 2, 1};  // from kDarkGrey on
    // Styles below kDarkGrey wrap round to huge unsigned numbers, so the one comparison that
    // follows sorts out those on both sides of the range.
    const auto pattern = static_cast<size_t>(style) - xlsLineAttr::kDarkGrey;
    if (pattern >= std::size(kQuarters)) return color;
    uint32_t mixed = 0;
    for (const int shift : {0, 8, 16}) {
        const uint32_t part = color >> shift & 0xFF;
        // Keeps that many quarters of the colour and fills up with white: at three quarters, a
        // channel of 0 becomes 255 - 191 = 64, while one of 255 stays.
        mixed |= (0xFF - (0xFF - part) * kQuarters[pattern] / 4) << shift;
    }
    return mixed;
}

ShapeLineFormat toShapeLine(const xlsLineAttr& own, LineKind kind, const xlsPalette& palette) {
    if (!own.isVisible()) return {};
    // Styles from kDarkGrey on are drawn solid, since ColorOfPattern puts their pattern into the
    // colour.
    return {.style = static_cast<uint8_t>(own.style < xlsLineAttr::kDarkGrey ? own.style : kPenSolid),
            .kind = static_cast<uint8_t>(kind),
            .color = ColorOfPattern(RgbOf(palette, own.color), own.style),
            .width = std::min(own.width, kWidestLine),
            .join = own.strokeStyle,
            .start = own.startArrow,
            .end = own.endArrow};
}

ShapeItem toShapeItem(const xlsShapeBase& shape, const SheetRect& frame) {
    const xlsPalette& palette = shape.sheet().workbook().palette;
    ShapeItem item(shape.kind);
    item.box = frame.corners();
    item.geometry = shape.buildOutline(frame.width, frame.height);
    // The item is turned before it is mirrored, so an object at 30 degrees with one flip is passed
    // as 330.
    item.rotation = shape.rotationBeforeFlips();
    item.flipHorizontal = shape.flipHorizontal;
    item.flipVertical = shape.flipVertical;
    item.fill = toShapeFill(shape.fill, shape.opacity, palette);
    item.line = toShapeLine(shape.line, shape.lineKind, palette);
    if (shape.shadow) item.shadow = ShadowOf(*shape.shadow, palette);
    return item;
}

ShapeDrawing::ShapeDrawing(const xlsShapeBase& shape, Painter& painter, const SheetRect& frame)
    : item(toShapeItem(shape, {0, 0, painter.pixelToTwip(frame.width), painter.pixelToTwip(frame.height)})),
      m_shape(shape),
      m_painter(painter),
      m_frame(frame) {
    // The fill in the item holds no bitmap, so it is fetched here and handed over separately when
    // drawing.
    if (shape.fill.isPicture()) pictures.fill = bitmapOfBlip(painter.workbook, shape.fill.pictureIndex);
}

ShapePlace ShapeDrawing::place() const {
    return {m_painter.toCanvas(m_frame), m_painter.resolution(), m_painter.zoom()};
}

void ShapeDrawing::draw() const {
    constexpr int32_t kInch = 1440;
    // Measuring a whole inch and dividing keeps the rounding to pixels from spoiling the scale. An
    // outline that is too far out also skips the shadow and the text.
    if (!IsWithinReach(item.geometry.outline(), 1.0 * m_painter.twipToPixel(kInch) / kInch)) return;
    DrawShapeShadow(m_painter.canvas, item, place(), pictures);
    DrawShape(m_painter.canvas, item, place(), pictures);
    if (m_shape.hasText() && m_frame.width > 1 && m_frame.height > 1) drawText();
}

void ShapeDrawing::drawDashedFrame() const {
    ShapeItem frame(kRectangleShape);
    frame.setBox(item.box);
    // This item has no flips, so it takes the plain rotation; mirroring a rectangle about its
    // centre would change nothing.
    frame.rotation = m_shape.rotation;
    frame.line = item.line;
    frame.line.style = kPenDash;
    DrawShape(m_painter.canvas, frame, place(), {});
}

// Text is never mirrored: it turns upside down with a vertical flip.
void ShapeDrawing::drawText() const {
    const ShapeText& text = m_shape.text;
    const ShapeRect& room = item.geometry.outline().text;
    const auto pixels = [&](double twips) {
        return m_painter.twipToPixel(ToInt(std::clamp(twips, -kFarthestPixel, kFarthestPixel)));
    };
    const auto& [left, top, right, bottom] = text.insets;
    SheetRect box = SheetRect::fromCorners({pixels(room.left + left), pixels(room.top + top),
                                            pixels(room.right - right), pixels(room.bottom - bottom)});
    // The insets can use up the room: with 144 on both sides, a rectangle 200 wide would run from
    // 144 to 56. The text then gets the whole frame.
    if (!box.hasArea()) box = {0, 0, m_frame.width, m_frame.height};

    // Just the centre is mirrored and turned. The box moves there with its sides still upright,
    // and the angle is passed on separately.
    const VxPoint centre = m_shape.fromLocal(m_frame, {m_frame.x + box.centerX(), m_frame.y + box.centerY()});
    box.offset(centre.x - box.centerX(), centre.y - box.centerY());
    // A horizontal flip adds nothing. A rotation of 270 with a vertical flip and text turned by 90
    // sums up to 540, which gives 180.
    const int32_t degrees = (m_shape.rotation + (m_shape.flipVertical ? 180 : 0) + text.rotation) % 360;
    // For text turned by a quarter, the box is swapped so that it covers the intended room once it
    // is turned. The shape's own rotation plays no part in this, as the box is measured along the
    // shape's axes.
    drawShapeText(m_painter, {text.text.view(), text.textRuns}, swapIfQuarterTurn(box, text.rotation),
                  {text.horizontal, text.vertical, text.wrap}, degrees);
}

}  // namespace kx::sheet

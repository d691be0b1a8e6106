/*
 * Converts a finished VML shape record into the attributes and geometry of a drawing object. The
 * fill is converted first, because colours of the stroke and the shadow may be defined relative to
 * its colour. For a preset shape, the kind is chosen first, then come the adjust values and any
 * custom geometry, then paint, flips and effects, and the geometry is rebuilt last from all of
 * this. Pictures take a shorter way with separate functions for their paint and image settings.
 * Defaults that the record leaves open, such as a missing colour or weight, are filled in here.
 */
#include "engine/ooxml/vml/shape_style.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/office/common/gradient_direction.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/vml/color.h"
#include "engine/ooxml/vml/geometry.h"
#include "engine/ooxml/vml/shape.h"
#include "engine/shape/preset/preset_adjust.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/shape/text_effect/text_outline.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/picture_export.h"

namespace kx::vml {

namespace {

// Applies only if neither the type, the shape nor its stroke element gave a weight.
constexpr int32_t kDefaultWeight = 15;  // three quarters of a point
constexpr uint32_t kDefaultShadowColor = 0x808080;
// One in fixed-point numbers with 16 fractional bits, so 0.5 is stored as 32768.
constexpr double kFixedOne = 65536;

// `fillColor` is the base for texts that describe a change of the fill colour; `otherwise` is used
// only for an empty text.
uint32_t ColorOr(const std::string& text, uint32_t otherwise, uint32_t fillColor) {
    return text.empty() ? otherwise : ParseVmlFillModifier(text, fillColor);
}

// In the model's numbers (CFillAttr::gradientStyle).
int32_t GradientStyleOf(const Fill& fill) {
    // Radial gradients are told apart by their focus position, and linear ones below by angle and
    // focus.
    if (fill.type == Fill::Type::gradientRadial) {
        constexpr int32_t kFromCorner = 16, kToCentre = 24, kFromCentre = 25;
        const bool isInCorner =
            (fill.focusX == 0 || fill.focusX == 1) && (fill.focusY == 0 || fill.focusY == 1);
        // Adds 1 for the right and 2 for the bottom, so the corners are 16 at the top left, 17 at
        // the top right, 18 at the bottom left and 19 at the bottom right.
        if (fill.extendedType == "gradientCenter" && isInCorner)
            return kFromCorner + ToInt(fill.focusX + 2 * fill.focusY);
        return fill.focus == 100 ? kFromCentre : kToCentre;
    }
    struct Styles {
        int32_t angle, noFocus, fullFocus, halfFocus, otherFocus;
    };
    // One row for each direction that GradientDirection::nearest may return. The search result is
    // used without a test, so a further angle there needs a row here.
    constexpr Styles kLinear[] = {
        {0, 3, 2, 6, 7}, {-90, 1, 0, 5, 4}, {-135, 9, 8, 13, 12}, {-45, 11, 10, 15, 14}};
    const GradientDirection direction = GradientDirection::nearest(fill.angle);
    const Styles& styles = *std::ranges::find(kLinear, direction.angle, &Styles::angle);
    // Reversing a gradient swaps the meanings of focus 0 and 100, while 50 is symmetrical. For the
    // angle -90, focus 0 gives style 1, or 0 if reversed; 50 gives 5 either way, and 30 gives 4.
    if (fill.focus == (direction.isReversed ? 100 : 0)) return styles.noFocus;
    if (fill.focus == (direction.isReversed ? 0 : 100)) return styles.fullFocus;
    return fill.focus == 50 ? styles.halfFocus : styles.otherFocus;
}

ColorStops ReadStops(std::string_view list, uint32_t fillColor) {
    ColorStops stops;
    while (!list.empty()) {
        std::string_view color = TakeField(list, ";");
        // Cuts the position off the entry, so `color` holds only the rest: ".5 #ff0" gives 0.5 and
        // "#ff0". Entries that lack either part are dropped.
        const std::optional<double> position = ParseVmlFraction(TakeField(color, " "));
        if (position && !color.empty()) stops.push_back({*position, ParseVmlFillModifier(color, fillColor)});
    }
    return stops;
}

// A pattern is stored as a small picture, which is compared with those of the known patterns.
std::optional<int32_t> FindPattern(const Shape& shape, OpcPackage& package) {
    constexpr size_t kLargestPattern = 1024;
    const std::string item = package.getImageTarget(shape.part, shape.fill.relationId);
    if (!package.hasItem(item)) return std::nullopt;
    try {
        const std::unique_ptr<CStream> picture = package.openItem(item);
        // Only the start of a larger picture is read, which bounds the work for a file that is no
        // pattern.
        const HeapBlock bytes = picture->readBlock(std::min(picture->getSize(), kLargestPattern));
        const int32_t index = CFillAttr::findPatternInPicture(bytes.span(), CFillAttr::PatternRows::padded);
        // The search counts from 0 and the stored pattern numbers from 1, so index 4 becomes
        // pattern 5. Pictures it does not know are looked up among the exported patterns.
        return index < 0 ? FindExportedPattern(bytes.span()) : std::optional(index + 1);
    } catch (const DamagedData&) {
        NoteCaughtError("VML fill pattern");
        return std::nullopt;
    }
}

CFillAttr ConvertVmlFill(const Shape& shape, OpcPackage& package) {
    const Fill& fill = shape.fill;
    CFillAttr attr;
    // Set even if the fill is off, since the stroke and shadow still use it as their base.
    attr.color = ColorOr(fill.color, 0xFFFFFF, 0xFFFFFF);
    if (!fill.on) return attr;
    attr.kind = fill.isPicture() ? FillKind::picture : FillKind::solid;
    // The second colour may be relative to the first, which must be known by now.
    attr.backColor = ColorOr(fill.color2, 0xFFFFFF, attr.color);
    attr.opacity = ChannelOf(fill.opacity);
    if (attr.kind == FillKind::picture) attr.turns = fill.rotate;
    if (fill.type == Fill::Type::gradient || fill.type == Fill::Type::gradientRadial) {
        attr.kind = FillKind::gradient;
        attr.gradientStyle = GradientStyleOf(fill);
        attr.stops = ReadStops(fill.colors, attr.color);
        attr.turns = fill.rotate;
    } else if (auto pattern = fill.type == Fill::Type::pattern ? FindPattern(shape, package) : std::nullopt) {
        attr.kind = FillKind::pattern;
        attr.pattern = *pattern;
    }
    return attr;
}

// A stroke that is off gets no colour, kind 0 and width 0, whatever weight it states, while its
// dash style, ends and joins are still copied.
CStrokeAttr ConvertVmlStroke(const Stroke& stroke, uint32_t fillColor) {
    CStrokeAttr attr;
    attr.color = stroke.on ? ColorOr(stroke.color, 0, fillColor) : kNoColor;
    attr.kind = stroke.on ? stroke.lineStyle : 0;
    attr.style = stroke.dashStyle;
    attr.width = stroke.on ? stroke.weight.value_or(kDefaultWeight) : 0;
    attr.opacity = ChannelOf(stroke.opacity);
    attr.cap = stroke.cap;
    attr.join = stroke.join;
    attr.start = stroke.startArrow;
    attr.end = stroke.endArrow;
    return attr;
}

CShapeAttr ConvertVmlShadow(const Shadow& shadow, uint32_t fillColor) {
    auto fixed = [](double value) { return ToInt(value * kFixedOne); };
    CShapeAttr attr;
    // The cast relies on Shadow::Type keeping the order of the model's numbers.
    attr.shadowType = static_cast<int32_t>(shadow.type);
    attr.color = ColorOr(shadow.color, kDefaultShadowColor, fillColor);
    attr.opacity = ChannelOf(shadow.opacity);
    attr.shadowOffset = shadow.offset;
    attr.shadowSecondOffset = shadow.offset2;
    attr.shadowOrigin = {fixed(shadow.origin[0]), fixed(shadow.origin[1])};
    attr.shadowScaleXToX = fixed(shadow.matrix[0]);
    attr.shadowScaleYToX = fixed(shadow.matrix[1]);
    attr.shadowScaleXToY = fixed(shadow.matrix[2]);
    attr.shadowScaleYToY = fixed(shadow.matrix[3]);
    // The perspective terms carry a further factor of 256 on top of the fixed-point scale.
    attr.shadowPerspective = {fixed(shadow.matrix[4] * 256), fixed(shadow.matrix[5] * 256)};
    // Comes after the offset, origin and matrix have been set, because it works from the
    // properties stored so far.
    attr.offsetFromProperties();
    return attr;
}

// The text comes from the textpath element, and the font from the style, into which that element's
// own style was parsed. The font size stays at its default if none was given.
TextPathProperties ConvertVmlTextPath(const Shape& shape, uint32_t color) {
    TextPathProperties path;
    path.text = RefString(shape.textPath);
    path.fontName = RefString(shape.style.fontFamily);
    path.alignment = static_cast<int32_t>(EffectAlignment::centre);
    SetIfGiven(path.fontSize, shape.style.fontSize);
    path.isBold = shape.style.isBold;
    path.isItalic = shape.style.isItalic;
    path.color = color;
    return path;
}

int32_t KindOf(const Shape& shape) {
    // These kinds are decided by the element alone, before any type number is looked at.
    if (shape.kind == Shape::Kind::roundRect) return CPresetShape::kRoundRectangle;
    if (shape.kind == Shape::Kind::oval) return CPresetShape::kEllipse;
    if (shape.kind == Shape::Kind::line) return CPresetShape::kLine;
    if (shape.kind == Shape::Kind::polyline) return CPresetShape::kFreeform;
    const int32_t type = shape.shapeType;
    // Tested before the path, so that a text effect with a path of its own stays a text effect.
    if (IsTextEffectShapeType(type)) return type;
    // The frame of an arc lies around what is seen of its ellipse, as the path has it.
    if (shape.hasOwnPath || (type == msosptArc && !shape.path.empty())) return CPresetShape::kFreeform;
    if (type == CPresetShape::kTextBox || type == CPresetShape::kPictureFrame)
        return CPresetShape::kRectangle;
    // A preset outline is preferred to an inherited path, which serves only for types without one.
    if (hasPresetGeometry(type)) return type;
    // Plain rect elements without a type or path can end here and become rectangles.
    return shape.path.empty() ? CPresetShape::kRectangle : CPresetShape::kFreeform;
}

}  // namespace

void ConvertVmlShapeAttrs(const Shape& shape, CDrawObject& object, OpcPackage& package) {
    object.m_Fill = ConvertVmlFill(shape, package);
    object.m_Stroke = ConvertVmlStroke(shape.stroke, object.m_Fill.color);
    // Without a shadow the object's m_Shadow is left as it is.
    if (shape.shadow.on) object.m_Shadow = ConvertVmlShadow(shape.shadow, object.m_Fill.color);
}

void ConvertVmlPictureAttrs(const Shape& shape, CDrawObject& object) {
    if (shape.imageData) object.m_Fill.opacity = ChannelOf(shape.imageData->opacity);
    // Only picture frames get an outline here. There is no fill colour to refer to, so relative
    // colours start from 0.
    if (shape.stroke.on && shape.shapeType == CPresetShape::kPictureFrame)
        object.m_Stroke = ConvertVmlStroke(shape.stroke, 0);
    if (shape.shadow.on) object.m_Shadow = ConvertVmlShadow(shape.shadow, 0);
}

void ConvertVmlTurn(const Shape& shape, CDrawObject& object) {
    // A line runs from the top left corner of its box unless it is mirrored.
    const bool isLine = shape.kind == Shape::Kind::line;
    // Unequal booleans act as an exclusive or, so a flip in the style cancels one that follows
    // from the points. A line from 100,0 to 0,50 is flipped horizontally but not vertically, and
    // with flipX set as well it is not flipped at all. The points are read only for lines, which
    // have at least two.
    object.m_bFlipH = shape.style.flipX != (isLine && shape.points.front().x > shape.points.back().x);
    object.m_bFlipV = shape.style.flipY != (isLine && shape.points.front().y > shape.points.back().y);
    object.m_nRotation = shape.style.rotation;
    object.m_bUprightBox = true;
    // A flip in one direction with a rotation by 180 degrees equals the flip in the other direction, with
    // which the text is not upside down.
    if (shape.text && object.m_nRotation == 180 && object.m_bFlipH != object.m_bFlipV) {
        object.m_nRotation = 0;
        std::swap(object.m_bFlipH, object.m_bFlipV);
    }
}

std::unique_ptr<CPresetShape> CreatePresetShape(const Shape& shape, const VxRect& box, OpcPackage& package) {
    auto preset = std::make_unique<CPresetShape>(CPresetShape::Kind{KindOf(shape)});
    // Relies on m_AdjustValues having room for as many values as shape.cpp lets a shape have.
    std::ranges::copy(shape.adjust, preset->m_AdjustValues.begin());
    // The element's arc size replaces any first adjust value. It is limited to half of the shorter
    // side, where neighbouring corners meet.
    if (shape.kind == Shape::Kind::roundRect)
        preset->m_AdjustValues[0] = ToInt(std::clamp(shape.arcSize, 0.0, 0.5) * kBinarySquare);
    // A polyline is drawn from its points and the size in its style, and other freeforms from
    // path, formulas and coordinate system.
    if (shape.kind == Shape::Kind::polyline)
        preset->m_Geometry = std::shared_ptr<const CustomGeometry>(
            ConvertVmlPolyline(shape.points, VxPoint::fromDoubles(shape.style.width, shape.style.height)));
    else if (preset->m_nKind == CPresetShape::kFreeform)
        preset->m_Geometry = std::shared_ptr<const CustomGeometry>(
            ConvertVmlGeometry(shape.path, shape.formulas, shape.coordOrigin, shape.coordSize));

    ConvertVmlShapeAttrs(shape, *preset, package);
    ConvertVmlTurn(shape, *preset);
    // Has to follow ConvertVmlShapeAttrs, which sets the whole fill. Its colour remains, and the
    // stroke has already been derived from it.
    if (preset->isLine()) preset->m_Fill.kind = FillKind::none;
    if (preset->isTextEffect()) preset->m_TextPath = ConvertVmlTextPath(shape, preset->m_Fill.color);
    if (shape.extrusion) {
        preset->m_Object3D = shape.extrusion->object;
        preset->m_Scene3D = shape.extrusion->scene;
    }
    // Comes last, when the kind, adjust values, custom geometry and flips are in place.
    preset->rebuildGeometry(box);
    return preset;
}

// Black and white takes precedence over greyscale, so the two are not set together.
ImageAttributes ConvertVmlImage(const ImageData& image) {
    auto percent = [](double fraction) {
        return std::clamp(ToInt(RoundHalfAwayD(fraction * 100)), -100, 100);
    };
    ImageAttributes attributes;
    attributes.crop = image.crop;
    attributes.blackAndWhite = image.isBilevel;
    attributes.greyscale = image.isGrayscale && !image.isBilevel;
    // The black level runs from -0.5 to 0.5 and is doubled to fill the range from -100 to 100:
    // 0.25 becomes 50.
    attributes.brightness = percent(image.blackLevel * 2);
    // Maps a gain from 0 to 1 to -100 to 0, and larger gains to 0 to 100: 0.5 gives -50, 1 gives 0
    // and 2 gives 50. The division is reached only with a gain above 1, so never with 0.
    attributes.contrast = percent(image.gain <= 1 ? image.gain - 1 : 1 - 1 / image.gain);
    return attributes;
}

}  // namespace kx::vml

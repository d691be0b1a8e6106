// What the types of shapes are, and how the shapes of the page-object model describe theirs.
#include "engine/shape/geometry/shape_item.h"

#include <algorithm>
#include <utility>

#include "engine/paint/brush_pen.h"
#include "engine/shape/geometry/custom_geometry.h"
#include "engine/shape/geometry/fill_patterns.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/viewer/memo/memo_shape.h"

namespace kx {

namespace {

struct TypeRange {
    int32_t first;
    int32_t last;
};
template <size_t count>
constexpr bool IsWithin(const TypeRange (&ranges)[count], int32_t type) {
    return std::ranges::any_of(ranges, [=](TypeRange r) { return r.first <= type && type <= r.last; });
}

constexpr int32_t kStretchUnset = INT32_MIN;  // as documents store it

PathFill FillOfShade(int32_t code) {
    constexpr PathFill kFills[] = {PathFill::plain,      PathFill::lightenLess, PathFill::lighten,
                                   PathFill::darkenLess, PathFill::darken,      PathFill::none};
    // A code outside the table, negative or above 5, gives a plain face.
    return code >= 0 && code < std::ssize(kFills) ? kFills[code] : PathFill::plain;
}

ShapeCoordinate ToCoordinate(const MemoCustomGeometry::Coordinate& stored) {
    using Kind = ShapeCoordinate::Kind;
    using Stored = MemoCustomGeometry::Coordinate;
    switch (stored.kind) {
        case Stored::kFormulaPosition:
            return {Kind::formulaPosition, stored.value};
        case Stored::kLength:
            return {Kind::length, stored.value};
        case Stored::kFormulaLength:
            return {Kind::formulaLength, stored.value};
        case Stored::kRaw:
            return {Kind::raw, stored.value};
        case Stored::kFormulaRaw:
            return {Kind::formulaRaw, stored.value};
        default:
            // Kinds that are not listed above are also read as positions.
            return {Kind::position, stored.value};
    }
}

std::shared_ptr<const CustomGeometry> ToCustomGeometry(const MemoCustomGeometry& stored) {
    auto shape = std::make_shared<CustomGeometry>();
    if (const auto& frame = stored.bounds)
        shape->frame = {double(frame->left), double(frame->top), double(frame->right), double(frame->bottom)};
    for (const auto& [operation, operands] : stored.formulas)
        shape->formulas.push_back(ShapeFormula::fromRecord(operation, operands[0], operands[1], operands[2]));
    for (const auto& vertex : stored.vertices)
        shape->vertices.push_back({ToCoordinate(vertex.x), ToCoordinate(vertex.y)});
    for (const auto& [command, count] : stored.segments)
        shape->segments.push_back({static_cast<int16_t>(command), static_cast<int16_t>(count)});
    // The first path has no code of its own.
    if (!stored.shades.empty()) shape->fills.push_back(PathFill::plain);
    // The codes therefore belong to the paths after the first: {1, 5} gives plain, lightenLess,
    // none. Without any codes the list stays empty.
    for (const int32_t shade : stored.shades) shape->fills.push_back(FillOfShade(shade));
    // Only whether a value was stored matters, not the value itself; a missing one and the marker
    // for unset are treated alike.
    shape->stretchesX = stored.stretchX.value_or(kStretchUnset) != kStretchUnset;
    shape->stretchesY = stored.stretchY.value_or(kStretchUnset) != kStretchUnset;
    return shape;
}

ShapePicture ToPicture(const MemoShapePicture& stored) {
    constexpr double kCropUnit = 1000;
    // The stored words hold signed numbers in unsigned form: 65516 becomes -20.
    const auto percent = [](uint16_t value) { return static_cast<int16_t>(value); };

    ShapePicture picture;
    // Any layout other than 0 means tiles; their presence makes a frame picture a texture that
    // fills the path, instead of being drawn once in the box.
    if (stored.layout != 0) picture.tiles.emplace();
    picture.attributes.crop = {stored.cropLeft / kCropUnit, stored.cropTop / kCropUnit,
                               stored.cropRight / kCropUnit, stored.cropBottom / kCropUnit};
    picture.attributes.transparentColor = static_cast<int32_t>(stored.transparentColor);
    picture.attributes.contrast = percent(stored.contrast);
    picture.attributes.brightness = percent(stored.brightness);
    picture.attributes.extraAdjust = percent(stored.adjust3);
    picture.attributes.greyscale = stored.isGreyscale;
    picture.attributes.blackAndWhite = stored.isBlackAndWhite;
    return picture;
}

// Applies one attribute to a shape.
class AttributeReader {
public:
    // Both references are kept, so the reader must not outlive the shape or the place. std::visit
    // calls one overload for each attribute in stored order, and where two set the same member the
    // later one wins.
    AttributeReader(ShapeItem& shape, const MemoRect& storedPlace) : m_shape(shape), m_place(storedPlace) {}

    void operator()(const MemoRotation& stored) { m_shape.rotation = stored.value; }
    void operator()(const MemoFlip& stored) {
        m_shape.flipHorizontal = stored.horizontal;
        m_shape.flipVertical = stored.vertical;
    }
    void operator()(const MemoFill& stored) {
        constexpr uint16_t kShadesByOpacity = 1;
        // The check comes before the conversion, so a number beyond the last known type is never
        // turned into a Type; it becomes none.
        m_shape.fill.type =
            stored.type <= MemoFill::kTexture ? ShapeFill::Type{stored.type} : ShapeFill::Type::none;
        m_shape.fill.shadesByOpacity = stored.flags & kShadesByOpacity;
    }
    void operator()(const MemoFillColor& stored) { m_shape.fill.color = stored.value; }
    void operator()(const MemoFillBackColor& stored) { m_shape.fill.backColor = stored.value; }
    void operator()(const MemoShapePicture& stored) {
        // One kind of attribute serves two pictures: a flag tells that of a picture frame from
        // that of the fill, and only the latter has a turn setting.
        if (!stored.isFill) {
            m_shape.framePicture = ToPicture(stored);
            return;
        }
        m_shape.fill.picture = ToPicture(stored);
        m_shape.fill.turns = stored.brushOption != 0;
    }
    void operator()(const MemoGradient& stored) {
        m_shape.fill.gradientType = stored.style;
        m_shape.fill.gradientVariant = stored.variant;
    }
    void operator()(const MemoShadow& stored) {
        ShapeShadowFormat& shadow = m_shape.shadow;
        shadow.type = ShapeShadowFormat::Type{stored.type};
        shadow.style = stored.style;
        shadow.color = stored.color;
        shadow.opacity = stored.opacity;
        shadow.offset = stored.offset;
        shadow.offset2 = stored.offset2;
        shadow.scale = stored.scale;
        shadow.perspective = stored.perspective;
        shadow.origin = stored.origin;
    }
    void operator()(const MemoAdjust& stored) { m_shape.geometry.setAdjust(stored.index, stored.value); }
    void operator()(const MemoFillPattern& stored) { m_shape.fill.pattern = stored.value; }
    void operator()(const MemoFillOpacity& stored) { m_shape.fill.opacity = stored.value; }
    void operator()(const MemoLineDash& stored) { m_shape.line.style = stored.value; }
    void operator()(const MemoLineCompound& stored) { m_shape.line.kind = stored.value; }
    void operator()(const MemoLineColor& stored) {
        m_shape.line.color = stored.color;
        // Limited before it is narrowed: 300 becomes 255, where the cast alone would give 44.
        m_shape.line.opacity = static_cast<uint8_t>(std::min<uint16_t>(stored.opacity, 255));
    }
    void operator()(const MemoLineWidth& stored) { m_shape.line.width = static_cast<uint16_t>(stored.value); }
    void operator()(const MemoStartArrow& stored) {
        m_shape.line.start = {ArrowheadType{stored.type}, stored.size};
    }
    void operator()(const MemoEndArrow& stored) {
        m_shape.line.end = {ArrowheadType{stored.type}, stored.size};
    }
    void operator()(const MemoPoints& stored) {
        auto polygon = std::make_shared<CustomGeometry>();
        // The points come in the same coordinates as the place and are made relative to its
        // corner: with the corner at (100, 200), the point (150, 260) becomes (50, 60). The frame
        // has the stored size, so the polygon doesn't depend on the box that getGeometry sets
        // afterwards.
        polygon->frame = {0, 0, double(m_place.width), double(m_place.height)};
        for (VxPoint point : stored.points) {
            point -= VxPoint(m_place.x, m_place.y);
            polygon->vertices.push_back({{.value = point.x}, {.value = point.y}});
        }
        m_shape.geometry.setCustom(std::shared_ptr<const CustomGeometry>(std::move(polygon)));
    }
    void operator()(const TextEffectAttribute& stored) {
        m_shape.textEffect = {.text = stored.text,
                              .faceName = stored.faceName,
                              .fontSize = stored.fontSize,
                              .alignment = stored.value,
                              .styles = stored.styles,
                              .color = stored.color,
                              .mode = stored.mode};
    }
    // Some bullets are filled, some are drawn with a thin line, one is both.
    void operator()(const MemoSymbol& stored) {
        constexpr uint8_t kCircle = 2, kSquare = 6, kArrow = 7;
        m_shape.geometry.setBulletKind(stored.symbol);
        const bool isHollow = stored.symbol == kCircle || stored.symbol == kSquare;
        // Symbols 2 and 6 get only a line, 7 gets a line and a fill, and the others only a fill,
        // which replaces the type and colour set by earlier attributes.
        if (!isHollow) {
            m_shape.fill.type = ShapeFill::Type::solid;
            m_shape.fill.color = stored.color;
        }
        // The whole line format is replaced, so members not named here, among them the join set in
        // getGeometry, go back to their defaults.
        if (isHollow || stored.symbol == kArrow)
            m_shape.line = {.style = kPenSolid, .kind = 1, .color = stored.color, .width = 1};
    }
    void operator()(const MemoCustomGeometry& stored) {
        // Without vertices there is nothing to draw, so the preset stays in place.
        if (!stored.vertices.empty()) m_shape.geometry.setCustom(ToCustomGeometry(stored));
    }
    // These are only kept for the document, and have no effect on the drawing.
    void operator()(const MemoLineBackColor&) {}
    // std::visit needs an overload for each alternative of the attribute, so the empty ones can't
    // be left out.
    void operator()(const MemoLinePattern&) {}
    void operator()(const MemoNumbers&) {}

private:
    ShapeItem& m_shape;
    const MemoRect& m_place;
};

}  // namespace

RasterBrush ShapeFill::plainBrush() const {
    RasterBrush brush;
    // A solid fill without a colour, and any type not handled below, leave the brush empty as it
    // is set here.
    brush.setNone();
    if (type == Type::solid && color != kNoColor) {
        brush.setColor(color);
    } else if (type == Type::pattern) {
        brush.setBitPattern(FillPattern(pattern), backColor, color);
    } else if (type == Type::gradient && stops.empty()) {
        brush.setGradient(GradientType{gradientType}, gradientVariant, color, backColor);
    } else if (type == Type::gradient) {
        brush.setGradient(GradientType{gradientType}, gradientVariant, stops);
    }
    return brush;
}

void ShapeItem::setBox(const VxRect& twips) {
    box = twips;
    // The differences wrap around instead of overflowing, which would be undefined behaviour for
    // extreme corners. setSize also drops the cached outline, even if the size is the same.
    geometry.setSize(WrapSub(twips.right, twips.left), WrapSub(twips.bottom, twips.top));
}

FlipMode ShapeItem::flip() const {
    if (flipHorizontal) return flipVertical ? FlipMode::both : FlipMode::horizontal;
    return flipVertical ? FlipMode::vertical : FlipMode::none;
}

// ---- Types

bool IsShapeType(int32_t type) {
    static constexpr TypeRange kTypes[] = {
        {msosptNotPrimitive, msosptTextBox},
        {kScribbleType, kScribbleType},
        {kBulletType, kConnectionType},
        {300, 328},  // these and the next are DrawingML's: see preset_names.cpp
        {331, 344},
        {kBackgroundType, kBackgroundType},
    };
    return IsWithin(kTypes, type);
}

bool hasPresetGeometry(int32_t type) {
    constexpr int32_t kWithOwnPoints[] = {msosptNotPrimitive, kFreeformType, kScribbleType, kConnectionType};
    // An unknown number fails the first test, so being absent from the list is not enough.
    return IsShapeType(type) && !IsTextEffectShapeType(type) &&
           std::ranges::find(kWithOwnPoints, type) == std::end(kWithOwnPoints);
}

// The range tests here and below rely on the numeric order of the msospt constants, so an end
// point can't be exchanged for another by its name alone.
bool IsTextEffectShapeType(int32_t type) { return msosptTextPlainText <= type && type <= msosptTextCanDown; }

bool IsLineType(int32_t type) {
    return type == msosptLine || (msosptStraightConnector1 <= type && type <= msosptCurvedConnector5);
}

bool IsBracketType(int32_t type) {
    return (msosptLeftBracket <= type && type <= msosptRightBrace) || type == msosptBracketPair ||
           type == msosptBracePair;
}

bool IsOpenType(int32_t type) {
    // Open types are not the same as lines: the range from the straight connector runs on through
    // the callouts, and the brackets are added by their own test.
    static constexpr TypeRange kOpen[] = {{msosptArc, msosptLine},
                                          {msosptStraightConnector1, msosptAccentBorderCallout3},
                                          {msosptCallout90, msosptAccentBorderCallout90}};
    return IsWithin(kOpen, type) || IsBracketType(type);
}

bool usesOutlinePolygon(int32_t type) {
    // The result is also true for types that are not known, since only the exceptions are named:
    // the buttons and two of the connectors.
    const bool isButton = msosptActionButtonBlank <= type && type <= msosptActionButtonMovie;
    return !isButton && type != msosptBentConnector3 && type != msosptCurvedConnector3;
}

bool drawsShadowStyles(int32_t type) {
    return type != msosptDonut && type != msosptNoSmoking && !IsTextEffectShapeType(type);
}

// ---- Shapes of the page-object model

ShapeItem* MemoShape::getGeometry(bool useOverride) {
    // A ready-made look goes before the attributes. It is copied, so that setBox below doesn't
    // change the look itself.
    if (!m_pGeometry && m_pLook) m_pGeometry = std::make_shared<ShapeItem>(*m_pLook);
    if (!m_pGeometry) {
        if (!IsShapeType(m_nShapeType)) return nullptr;
        m_pGeometry = std::make_shared<ShapeItem>(m_nShapeType);
        m_pGeometry->geometry.setDrawingUnits(m_bOoxmlAdjust);
        m_pGeometry->line.join = LineJoin::round;
        // The attributes are read only when the item is created, with the stored place; a later
        // call finds m_pGeometry and only updates its box.
        AttributeReader reader(*m_pGeometry, m_Rect);
        for (const MemoAttribute& attribute : m_Attributes) std::visit(reader, attribute);
    }
    const MemoRect& place = getRect(useOverride);
    const VxRect box(place.x, place.y, WrapAdd(place.x, place.width), WrapAdd(place.y, place.height));
    // setBox clears the cached outline, so an unchanged box must not be set again: it would cost a
    // new computation and lose an outline given by setOutline.
    if (m_pGeometry->box != box) m_pGeometry->setBox(box);
    // The pointer stays owned by the shape, and a call with the other useOverride may move the
    // same item, so callers can't hold both boxes at once.
    return m_pGeometry.get();
}

}  // namespace kx

/*
 * Converts a shadow between three descriptions: the plain offset in twips with which it is placed,
 * Office's record with its type, offsets in EMU, matrix and origin, and the ShapeShadowFormat of
 * the shape code. The offset can be chosen by a direction or derived from the signs in Office's
 * record. The way to the shape code takes the plain offset only when the record has no type;
 * otherwise the record's offset counts, so a change to one of the two does not show in the other
 * by itself.
 */
#include "engine/xwp/drawing/shadow.h"

#include <algorithm>
#include <array>

#include "engine/common/numbers.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/xwp/frame/frame_drawing.h"

namespace kx {

namespace {
// [MS-ODRAW] 2.4.17 MSOSHADOWTYPE
enum ShadowType : int32_t { kOffset = 0, kDouble = 1, kPerspective = 2, kEmbossed = 5 };
}  // namespace

// ---- Directions

// By ShadowDirection.
static constexpr std::array<VxPoint, 9> kDirections{
    {{0, 0}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}, {1, 0}, {-1, 0}, {0, -1}, {0, 1}}};

static constexpr int32_t SignOf(int32_t value) { return (value > 0) - (value < 0); }

// Only the signs count: {30, -5} becomes {1, -1}, which is entry 3. The table holds all nine pairs
// of signs, so the search always finds one. Its order must be that of the enum, as the index
// becomes the value.
ShadowDirection DirectionOfVector(VxPoint vector) {
    const VxPoint signs(SignOf(vector.x), SignOf(vector.y));
    auto found = std::find(kDirections.begin(), kDirections.end(), signs);
    return static_cast<ShadowDirection>(found - kDirections.begin());
}

static VxPoint Along(ShadowDirection direction, int32_t distance) {
    const VxPoint signs = kDirections[static_cast<size_t>(direction)];
    return {signs.x * distance, signs.y * distance};
}

VxPoint DirectionPoint(ShadowDirection direction) {
    // Relies on the four slanting directions standing together in the enum. The straight ones and
    // none give a zero point.
    const bool slants = direction >= ShadowDirection::rightDown && direction <= ShadowDirection::leftUp;
    return slants ? Along(direction, 100) : VxPoint();
}

void CShapeAttr::setOffsetByDirection(ShadowDirection direction) {
    // 1440 twips are 25.4 millimetres, so this is 113. With none the offset stays as it was.
    constexpr int32_t kTwoMillimetres = MulDivRound(2, 14400, 254);
    if (direction != ShadowDirection::none) offset = Along(direction, kTwoMillimetres);
}

// ---- Office's description

void CShapeAttr::offsetFromProperties() {
    // The direction of a perspective shadow, by the signs of its slant, its height and the perspective.
    struct Fall {
        int32_t slant, height, perspective;
        VxPoint direction;
    };
    // No two rows have the same three signs, so at most one of them matches in the loop below.
    // Without a match the offset stays.
    static constexpr Fall kFalls[] = {{1, 1, 0, {-1, 1}},  {-1, 1, 0, {1, -1}},  {1, -1, 0, {-1, 1}},
                                      {-1, -1, 0, {1, 1}}, {0, -1, 0, {1, 1}},   {1, 0, -1, {-1, 1}},
                                      {-1, 0, -1, {1, 1}}, {1, -1, -1, {-1, 1}}, {-1, -1, -1, {1, 1}},
                                      {0, 1, -1, {0, 0}}};
    constexpr int32_t kLength = 120;
    auto fall = [this](VxPoint direction) { offset = {direction.x * kLength, direction.y * kLength}; };

    const VxPoint signs(SignOf(shadowOffset.x), SignOf(shadowOffset.y));
    const int32_t slant = SignOf(shadowScaleYToX), height = SignOf(shadowScaleYToY);
    switch (shadowType) {
        case kOffset:
            // This also fills in the record itself when it has no offset at all. The signs were
            // taken before, so they are still 0 and the shadow falls to the lower right, to {120,
            // 120}. The same happens to an offset along one axis only.
            if (shadowOffset == VxPoint() && shadowSecondOffset == VxPoint()) shadowOffset = {44, 44};
            fall(signs.x != 0 && signs.y != 0 ? signs : VxPoint(1, 1));
            break;
        case kDouble:
            fall({-1, -1});
            break;
        case kPerspective:
            // An offset with a horizontal part is kept, except that a negative slant with a
            // negative height throws the shadow to the upper left.
            if (offset.x != 0) {
                if (slant < 0 && height < 0) fall({-1, -1});
                break;
            }
            for (const Fall& known : kFalls) {
                if (known.slant == slant && known.height == height &&
                    known.perspective == SignOf(shadowPerspective.y))
                    fall(known.direction);
            }
            break;
        case kEmbossed:
            // Only the two directions in which both signs agree are taken; any other offset leaves
            // the shadow where it is.
            if (signs.x != 0 && signs.x == signs.y) fall(signs);
            break;
    }
}

CFillAttr CShapeAttr::getFill() const {
    CFillAttr fill = *this;
    fill.setColor(color);
    return fill;
}

// Returns which of Office's twenty shadows a perspective shadow is; 0 for those that do not distort the
// shape.
static uint8_t DistortionStyle(const CShapeAttr& shadow) {
    // With both scales set the origin alone decides, and the table below is not consulted. An
    // origin with mixed signs or a 0 in it gives 0.
    if (shadow.shadowScaleXToX != 0 && shadow.shadowScaleYToY != 0) {
        const VxPoint origin = shadow.shadowOrigin;
        return origin.x < 0 && origin.y < 0 ? 9 : origin.x > 0 && origin.y > 0 ? 10 : 0;
    }
    struct Style {
        int32_t slant, height, perspective;  // their signs
        uint8_t number;
    };
    // The order of the signs is that of the fields above. A slant and height of 1 give style 3
    // with or without perspective, hence the two rows.
    static constexpr Style kStyles[] = {{1, 1, 0, 3},   {-1, 1, 0, 4},   {1, -1, 0, 7},   {-1, -1, 0, 8},
                                        {1, 0, -1, 11}, {-1, 0, -1, 12}, {1, -1, -1, 15}, {-1, -1, -1, 16},
                                        {0, 1, -1, 19}, {0, -1, 0, 20},  {1, 1, -1, 3}};
    for (const Style& style : kStyles) {
        if (style.slant == SignOf(shadow.shadowScaleYToX) && style.height == SignOf(shadow.shadowScaleYToY) &&
            style.perspective == SignOf(shadow.shadowPerspective.y))
            return style.number;
    }
    return 0;
}

namespace {

constexpr int32_t kEmuPerTwip = 635;
constexpr double kFactorScale = 2.5;  // see ShapeShadowFormat::scale

VxPoint ToEmu(VxPoint twips) {
    return {MulDivRound(twips.x, kEmuPerTwip, 1), MulDivRound(twips.y, kEmuPerTwip, 1)};
}
VxPoint ToTwips(VxPoint emu) {
    // Rounds to whole twips, so an offset that is not a multiple of 635 EMU does not come back
    // unchanged from ToEmu. 71755 EMU are 113 twips.
    return {MulDivRound(emu.x, 1, kEmuPerTwip), MulDivRound(emu.y, 1, kEmuPerTwip)};
}
// A fixed value of 40000 becomes a factor of 100000; ToFixed goes the other way.
int32_t ToFactor(int32_t fixed) { return ToInt(fixed * kFactorScale); }
int32_t ToFixed(int32_t factor) { return ToInt(factor / kFactorScale); }

}  // namespace

// The types of the shape code start one higher, so its first real type becomes 0 and its 0 becomes
// -1, which toShapeShadow takes as no record. The record's offset is made from the member offset,
// which must therefore be declared before it. In the scale the second and third entries are X to Y
// and Y to X; toShapeShadow must keep that order.
CShapeAttr::CShapeAttr(const ShapeShadowFormat& shadow)
    : offset(shadow.offsetInTwips()),
      blur(shadow.blur),
      shadowType(static_cast<int32_t>(shadow.type) - 1),
      shadowOffset(ToEmu(offset)),
      shadowSecondOffset(ToEmu(shadow.offset2)),
      shadowScaleXToX(ToFixed(shadow.scale[0])),
      shadowScaleYToX(ToFixed(shadow.scale[2])),
      shadowScaleXToY(ToFixed(shadow.scale[1])),
      shadowScaleYToY(ToFixed(shadow.scale[3])),
      shadowPerspective(shadow.perspective),
      shadowOrigin(ToFixed(shadow.origin.x), ToFixed(shadow.origin.y)) {
    setColor(shadow.color);
    opacity = shadow.opacity;
}

ShapeShadowFormat CShapeAttr::toShapeShadow() const {
    ShapeShadowFormat shadow{.type = ShapeShadowFormat::Type::offset,
                             .color = color,
                             .opacity = opacity,
                             .blur = blur,
                             .offset = offset};
    // Without a record the offset in twips is all there is. Below, it is replaced by the one of
    // the record.
    if (shadowType == -1) return shadow;

    shadow.offset = ToTwips(shadowOffset);
    shadow.scale = {ToFactor(shadowScaleXToX), ToFactor(shadowScaleXToY), ToFactor(shadowScaleYToX),
                    ToFactor(shadowScaleYToY)};
    shadow.origin = {ToFactor(shadowOrigin.x), ToFactor(shadowOrigin.y)};
    if (shadowType == kDouble) {
        shadow.type = ShapeShadowFormat::Type::twice;
        shadow.offset2 = ToTwips(shadowSecondOffset);
    } else if (shadowType == kEmbossed) {
        shadow.type = ShapeShadowFormat::Type::embossed;
    } else if (shadowType == kPerspective && (shadow.style = DistortionStyle(*this)) != 0) {
        shadow.type = ShapeShadowFormat::Type::distorted;
        shadow.perspective = shadowPerspective;
    }
    return shadow;
}

VxRect CShapeAttr::getPlace(const VxRect& figure, const CDrawParams& view) const {
    VxRect moved = figure;
    // The offset is added in the units of the document, before the view converts, so that it is
    // scaled together with the figure.
    return view.toView(moved.offsetByPoint(offset));
}

std::vector<VxPoint> CShapeAttr::getPlace(std::span<const VxPoint> figure, const CDrawParams& view) const {
    std::vector<VxPoint> moved(figure.begin(), figure.end());
    // Moves the copy first and then converts it, in the same order as for a rectangle; the
    // caller's points stay unchanged.
    for (VxPoint& point : moved) point = view.toView(point += offset);
    return moved;
}

}  // namespace kx

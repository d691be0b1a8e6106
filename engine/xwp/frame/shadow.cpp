/*
 * Turns the direction of a shadow into an offset and back, and moves figures by that offset to
 * draw their shadow. kDirections links both ways: its index is the ShadowDirection, its entry the
 * signs of x and y. offsetFromProperties derives the offset from the shadow properties of a shape,
 * and getPlace then applies it to a rectangle or to points.
 */
#include "engine/xwp/frame/shadow.h"

#include <algorithm>
#include <array>

#include "engine/common/numbers.h"
#include "engine/xwp/frame/frame_drawing.h"

namespace kx {

// ---- Directions

// By ShadowDirection.
static constexpr std::array<VxPoint, 9> kDirections{
    {{0, 0}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}, {1, 0}, {-1, 0}, {0, -1}, {0, 1}}};

static constexpr int32_t SignOf(int32_t value) { return (value > 0) - (value < 0); }

ShadowDirection DirectionOfVector(VxPoint vector) {
    const VxPoint signs(SignOf(vector.x), SignOf(vector.y));
    // The table has all nine pairs of signs, so the search always succeeds. Its order must match
    // the enum, as the index found is the result.
    auto found = std::find(kDirections.begin(), kDirections.end(), signs);
    return static_cast<ShadowDirection>(found - kDirections.begin());
}

static VxPoint Along(ShadowDirection direction, int32_t distance) {
    const VxPoint signs = kDirections[static_cast<size_t>(direction)];
    return {signs.x * distance, signs.y * distance};
}

VxPoint DirectionPoint(ShadowDirection direction) {
    // Relies on the four slanting directions being consecutive in the enum. The others give 0, 0.
    const bool slants = direction >= ShadowDirection::rightDown && direction <= ShadowDirection::leftUp;
    return slants ? Along(direction, 100) : VxPoint();
}

void CShapeAttr::setOffsetByDirection(ShadowDirection direction) {
    // 2 * 14400 / 254 rounds to 113 twips. With ShadowDirection::none the offset stays unchanged.
    constexpr int32_t kTwoMillimetres = MulDivRound(2, 14400, 254);
    if (direction != ShadowDirection::none) offset = Along(direction, kTwoMillimetres);
}

// ---- Office's description

void CShapeAttr::offsetFromProperties() {
    enum Type : int32_t { kOffset = 0, kDouble = 1, kPerspective = 2, kEmbossed = 5 };
    // The way a shadow in perspective falls, by the signs of its slant, its height and the perspective.
    struct Fall {
        int32_t slant, height, perspective;
        VxPoint direction;
    };
    // No two rows have the same three signs, so at most one matches. Signs of 1, 1 and 0 lead to
    // -1, 1, an offset of -120, 120: left and down.
    static constexpr Fall kFalls[] = {{1, 1, 0, {-1, 1}},  {-1, 1, 0, {1, -1}},  {1, -1, 0, {-1, 1}},
                                      {-1, -1, 0, {1, 1}}, {0, -1, 0, {1, 1}},   {1, 0, -1, {-1, 1}},
                                      {-1, 0, -1, {1, 1}}, {1, -1, -1, {-1, 1}}, {-1, -1, -1, {1, 1}},
                                      {0, 1, -1, {0, 0}}};
    constexpr int32_t kLength = 120;
    auto fall = [this](VxPoint direction) { offset = {direction.x * kLength, direction.y * kLength}; };

    // These signs are taken before the case below may fill in shadowOffset. For an empty one they
    // stay 0, 0, and the shadow falls to the right and down by 120.
    const VxPoint signs(SignOf(shadowOffset.x), SignOf(shadowOffset.y));
    const int32_t slant = SignOf(shadowScaleYToX), height = SignOf(shadowScaleYToY);
    switch (shadowType) {
        case kOffset:
            if (shadowOffset == VxPoint() && shadowSecondOffset == VxPoint()) shadowOffset = {44, 44};
            fall(signs.x != 0 && signs.y != 0 ? signs : VxPoint(1, 1));
            break;
        case kDouble:
            fall({-1, -1});
            break;
        case kPerspective:
            // An offset that already has an x is kept, unless slant and height are both negative.
            // The table is for the rest, and without a match the offset stays too.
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
            // Only the two diagonals with equal signs change the offset.
            if (signs.x != 0 && signs.x == signs.y) fall(signs);
            break;
    }
}

VxRect CShapeAttr::getPlace(const VxRect& figure, const CDrawParams& view) const {
    // The offset is added before toView, so it is in the units of the figure and scales with the
    // view.
    VxRect moved = figure;
    return view.toView(moved.offsetByPoint(offset));
}

std::vector<VxPoint> CShapeAttr::getPlace(std::span<const VxPoint> figure, const CDrawParams& view) const {
    std::vector<VxPoint> moved(figure.begin(), figure.end());
    for (VxPoint& point : moved) point = view.toView(point += offset);
    return moved;
}

}  // namespace kx

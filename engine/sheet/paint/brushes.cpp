/*
 * Turns the fills of shapes and cells into brushes: the kind selects nothing, a solid colour, a
 * bit pattern or a gradient, in colours looked up in the palette. FillBrush and CellBrush share
 * the helpers for patterns and gradients. The pattern helper works with the shapes' numbering, so
 * cell patterns pass through ShapePatternOf. One table serves both directions: its index is the
 * cell's number and its value the shape's.
 */
#include "engine/sheet/paint/brushes.h"

#include <algorithm>

#include "engine/image/bitmap/rgb.h"
#include "engine/shape/geometry/fill_patterns.h"
#include "engine/sheet/paint/attributes.h"
#include "engine/sheet/style/fill.h"
#include "engine/sheet/style/palette.h"

namespace kx::sheet {

namespace {

// By the number that cells give them.
constexpr int32_t kShapePatterns[] = {
    xlsFillAttr::kNone, xlsFillAttr::kSolid, 8, 9, 5, 11, 12, 40, 41, 15, 16, 17, 18, 19, 20, 21, 6, 4, 3};

RasterBrush NoBrush() {
    RasterBrush brush;
    brush.setNone();
    return brush;
}

// `entry` counts from 0. Set bits cover most of a light pattern.
RasterBrush PatternBrush(int32_t entry, uint32_t cover, uint32_t marks) {
    RasterBrush brush;
    // FillPattern is given a number from 1: shape kind 8 arrives here as entry 6 and asks for
    // pattern 7.
    brush.setBitPattern(FillPattern(entry + 1), cover, marks);
    return brush;
}

}  // namespace

RasterBrush GradientKindBrush(int32_t kind, uint32_t fore, uint32_t back) {
    using enum GradientType;
    enum Variant : uint8_t { kForth = 1, kBack, kForthAndBack, kBackAndForth };
    constexpr std::pair<GradientType, Variant> kKinds[] = {
        {down, kForth},
        {across, kForth},
        {diagonalDown, kForth},
        {diagonalUp, kBack},
        {down, kForthAndBack},
        {across, kBackAndForth},
        {diagonalDown, kBackAndForth},
        {diagonalUp, kBackAndForth},
        {diagonalDown, kForth},
        {diagonalDown, kForth},
        {diagonalUp, kForth},
        {diagonalUp, kBack},
        {down, kForthAndBack},
        {down, kForthAndBack},
    };
    RasterBrush brush(fore);
    // Unsigned, so a kind below 62 wraps to a huge index and fails the test, which leaves the
    // solid fore colour. Kind 64 gives index 2, diagonalDown.
    const auto index = static_cast<size_t>(kind) - xlsFillAttr::kFirstGradient;
    if (index < std::size(kKinds)) brush.setGradient(kKinds[index].first, kKinds[index].second, fore, back);
    return brush;
}

RasterBrush FillBrush(const xlsFillAttr& fill, const xlsPalette& palette, int32_t shade) {
    const auto shaded = [&](ColorValue color, int32_t percent) {
        const uint32_t rgb = RgbOf(palette.colorRef(color));
        return percent == 100 ? rgb : darkenColor(rgb, percent);
    };
    if (!fill.isVisible()) return NoBrush();
    // The caller's shade affects only the fore colour. A pattern's back colour stays as it is, and
    // a gradient's uses the fill's own percentage.
    const uint32_t fore = shaded(fill.foreColor, shade);
    if (fill.isPattern())
        return PatternBrush(fill.kind - xlsFillAttr::kFirstPattern, fore, shaded(fill.backColor, 100));
    if (!fill.isGradient()) return RasterBrush(fore);

    const uint32_t back = shaded(fill.backColor, fill.shade);
    const auto type = static_cast<GradientType>(fill.gradientStyle);
    // Without a valid style, as with the default 0, the fill's variant is not used either: the
    // kind's table entry gives both.
    if (type < GradientType::down || type > GradientType::focus)
        return GradientKindBrush(fill.kind, fore, back);
    RasterBrush brush;
    brush.setGradient(type, static_cast<uint8_t>(fill.gradientVariant), fore, back);
    return brush;
}

int32_t ShapePatternOf(int32_t cellPattern) {
    // A negative number wraps to a large one and so becomes solid too.
    const auto pattern = static_cast<size_t>(cellPattern);
    return pattern < std::size(kShapePatterns) ? kShapePatterns[pattern] : int32_t{xlsFillAttr::kSolid};
}

int32_t CellPatternOf(int32_t shapePattern) {
    // The position found is the cell's number: shape kind 8 is at index 2.
    const auto found = std::ranges::find(kShapePatterns, shapePattern);
    return found == std::end(kShapePatterns) ? int32_t{xlsFill::kSolid}
                                             : static_cast<int32_t>(found - std::begin(kShapePatterns));
}

RasterBrush CellBrush(const xlsFill& fill, const xlsPalette& palette) {
    if (fill.kind == xlsFill::kNone) return NoBrush();
    const uint32_t first = RgbOf(palette.colorRef(fill.firstColor));
    const uint32_t second = RgbOf(palette.colorRef(fill.secondColor));
    if (fill.kind >= xlsFill::kFirstPattern && fill.kind < std::size(kShapePatterns))
        return PatternBrush(ShapePatternOf(fill.kind) - xlsFillAttr::kFirstPattern, first, second);
    // The gradient kinds of shapes are perpendicular to those of cells, and run from the edges to the middle.
    if (fill.kind == xlsFill::kHorizontalGradient)
        return GradientKindBrush(xlsFill::kVerticalGradient, first, second);
    if (fill.kind == xlsFill::kVerticalGradient)
        return GradientKindBrush(xlsFill::kHorizontalGradient, first, second);
    if (fill.kind == xlsFill::kPathGradient) {
        RasterBrush brush;
        brush.setGradient(GradientType::centre, 1, first, second);
        return brush;
    }
    // Kinds outside the gradient range, such as solid, come back as a plain brush of the first
    // colour.
    return GradientKindBrush(fill.kind, first, second);
}

}  // namespace kx::sheet

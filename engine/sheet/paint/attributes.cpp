/*
 * Changes line and fill attributes as groups of fields, reporting whether anything differed, and
 * scales colours by a percentage for the pens and brushes made from them.
 */
#include "engine/sheet/paint/attributes.h"

#include <tuple>

#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/shape/geometry/shade.h"

namespace kx::sheet {

bool xlsLineAttr::set(int32_t newStyle, ColorValue newColor, int32_t newWidth, bool isAutomatic) {
    // The tuple holds references, so assigning to it writes the members; the comparison has to
    // come before that.
    auto fields = std::tie(style, color, width, automatic);
    const std::tuple wanted(newStyle, newColor, newWidth, isAutomatic);
    const bool changes = fields != wanted;
    fields = wanted;
    return changes;
}

void xlsLineAttr::setAuto(bool isAutomatic) {
    automatic = isAutomatic;
    // Turning the flag off leaves style, colour and width as they were.
    if (automatic) set(kPenSolid, kAutomaticForeground, PixelsToTwips(1, GetScreenDpi(), 100), true);
}

bool xlsFillAttr::set(int32_t newKind, ColorValue fore, ColorValue back, bool isAutomatic) {
    auto fields = std::tie(kind, foreColor, backColor, automatic);
    const std::tuple wanted(newKind, fore, back, isAutomatic);
    const bool changes = fields != wanted;
    fields = wanted;
    return changes;
}

void xlsFillAttr::setGradient(GradientType type, int32_t variant) {
    // Types 1 to 4 become kinds 62 to 65, and higher ones share 65; the exact type survives in
    // gradientStyle.
    setFillKind(kFirstGradient + std::min(static_cast<int32_t>(type) - 1, 3));
    gradientStyle = static_cast<int8_t>(type);
    gradientVariant = static_cast<int8_t>(variant);
}

void xlsFillAttr::setAuto(bool isAutomatic) {
    automatic = isAutomatic;
    if (automatic) set(kSolid, kAutomaticBackground, kAutomaticForeground, true);
}

void xlsFillAttr::swapPatternColors() {
    if (isPattern()) std::swap(foreColor, backColor);
}

uint32_t darkenColor(uint32_t color, int32_t percent) {
    if (percent < 1) return 0;
    // Below 100 the reciprocal is used: 50 percent scales up by 200. The check above also keeps
    // the divisor from being zero.
    return percent < 100 ? scaleValueUp(color, 10000 / percent) : scaleValueDown(color, percent);
}

uint32_t lightenColor(uint32_t color, int32_t percent) {
    if (percent < 1) return 0;
    return percent < 100 ? scaleValueDown(color, 10000 / percent) : scaleValueUp(color, percent);
}

}  // namespace kx::sheet

/*
 * Looks up line heights in two steps, from the exact name of a typeface to a class number, and
 * from that to a percentage of the font size. Neither step fails: unknown names give the caller's
 * fallback, unknown numbers the usual height.
 */
#include "engine/image/font/font_heights.h"

#include <algorithm>

namespace kx {

namespace {

struct FontClass {
    std::u16string_view faceName;
    int32_t number;
};

constexpr FontClass kFontClasses[] = {
#include "engine/image/font/font_heights.inc"
};
// The binary search by name relies on this order, so a new entry has to go in its sorted place.
static_assert(std::ranges::is_sorted(kFontClasses, {}, &FontClass::faceName));

// clang-format off
constexpr double kLineHeights[] = {
    175.5, 175.0, 162.3, 158.5, 155.0, 152.0, 147.3, 141.0, 141.5, 139.45, 137.9, 138.7, 135.7, 136.7, 136.0,
    136.9, 133.5, 132.5, 130.4, 131.5, 132.0, 128.5, 128.7, 124.75, 125.7, 126.23, 126.6, 122.75, 123.0,
    123.5, 124.0, 124.5, 120.25, 120.5, 121.0, 121.3, 121.7, 122.1, 118.25, 118.73, 119.0, 119.5, 120.0,
    116.25, 116.7, 117.2, 117.5, 118.0, 114.3, 115.0, 115.0, 115.2, 115.7, 112.25, 112.35, 112.4, 113.3,
    112.8, 113.2, 113.7, 114.0, 110.25, 110.7, 111.0, 111.2, 111.7, 112.0, 108.25, 108.7, 109.2, 109.7,
    106.75, 107.0, 107.3, 107.7, 115.0, 105.3, 105.6, 105.8, 106.0, 106.25, 106.5, 103.7, 104.0, 102.7,
    103.1, 100.3, 101.2, 99.0, 91.5, 131.0, 213.3, 167.8, 145.5,
};
// clang-format on
constexpr double kUsualLineHeight = 115;

}  // namespace

int32_t FontNameToNumber(std::u16string_view faceName, int32_t otherwise) {
    const FontClass* found = std::ranges::lower_bound(kFontClasses, faceName, {}, &FontClass::faceName);
    return found != std::end(kFontClasses) && found->faceName == faceName ? found->number : otherwise;
}

double FontLineHeightPercent(int32_t number) {
    // Class 49 gives 115.0 and class 90 gives 131.0; -1 or a number past the end gives 115.
    return number >= 0 && number < std::ssize(kLineHeights) ? kLineHeights[number] : kUsualLineHeight;
}

}  // namespace kx

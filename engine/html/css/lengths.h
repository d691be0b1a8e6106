// The lengths of CSS. A pixel is a 96th of an inch.
#pragma once

#include <optional>
#include <string_view>

#include "engine/html/parse/attributes.h"

namespace kx::html {

struct CssLength {
    // A number without a unit mostly means pixels. `automatic` is for margins.
    enum class Kind : uint8_t { number, twips, percent, fontSizes, rootFontSizes, automatic };

    Kind kind = Kind::number;
    double value = 0;

    // Percentages are relative to `whole`.
    int32_t cssLengthToTwips(int32_t fontSize, int32_t whole) const;
    // Automatic unless it is above 0.
    Extent toExtent(int32_t fontSize) const;
};

// Nothing for a keyword, and for a unit that is neither in CSS 2 nor "rem".
std::optional<CssLength> makeCssLength(std::string_view text);
// 0 for an invalid length; an em is 12 points.
int32_t lengthTextToTwips(std::string_view text);

}  // namespace kx::html

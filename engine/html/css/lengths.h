// The lengths of CSS. A pixel is a 96th of an inch.
#pragma once

#include <optional>
#include <string_view>

#include "engine/html/parse/attributes.h"

namespace kx::html {

struct CssLength {
    // A bare number mostly means pixels. An automatic margin has no length of its own.
    enum class Kind : uint8_t { number, twips, percent, fontSizes, automatic };

    Kind kind = Kind::number;
    double value = 0;

    // Percent are of `whole`.
    int32_t cssLengthToTwips(int32_t fontSize, int32_t whole) const;
    // Automatic unless it is above 0.
    Extent toExtent(int32_t fontSize) const;
};

// Nothing for a keyword and for a unit that CSS 2 does not have.
std::optional<CssLength> makeCssLength(std::string_view text);
// 0 for what is no length; an em counts 12 points.
int32_t lengthTextToTwips(std::string_view text);

}  // namespace kx::html

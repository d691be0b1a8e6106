// The colours of HTML and CSS (Color Module Level 4 and 5).
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace kx::html {

// One that may let what is behind it shine through.
struct TranslucentColor {
    uint32_t color = 0;  // 0x00BBGGRR
    double opacity = 1;

    uint32_t on(uint32_t behind) const;
};
// "#f00", "#ff0000", a name, or a function such as "rgb(255,0,0)" and "oklch(0.7 0.1 200)". Nothing for a
// transparent colour.
std::optional<TranslucentColor> ParseTranslucentColor(std::string_view text);
// Also for one of a transparent colour.
bool IsColorFunction(std::string_view text);
// The first colour of a gradient. One that is clear somewhere leaves the text on what is behind it: kNoColor.
std::optional<TranslucentColor> ParseGradient(std::string_view function);
// As it looks on white.
std::optional<uint32_t> parseHtmlColor(std::string_view text);

}  // namespace kx::html

/*
 * Reads a CSS length into a kind and a factor, then turns these into twips, of which an inch has
 * 1440. Absolute units become twips on reading, so "12pt" is stored as 240; the relative ones wait
 * for cssLengthToTwips, whose caller knows the font size and the whole.
 */
#include "engine/html/css/lengths.h"

#include "engine/common/numbers.h"
#include "engine/html/text/ascii.h"

namespace kx::html {

constexpr int32_t kUsualFontSize = 240;

int32_t CssLength::cssLengthToTwips(int32_t fontSize, int32_t whole) const {
    switch (kind) {
        case Kind::number:
            return pixelsToTwips(value);
        case Kind::percent:
            return ClampTwips(whole * value / 100);
        case Kind::fontSizes:
            return ClampTwips(fontSize * value);
        case Kind::rootFontSizes:
            return ClampTwips(kUsualFontSize * value);
        case Kind::twips:
        case Kind::automatic:
            break;
    }
    return ClampTwips(value);
}

Extent CssLength::toExtent(int32_t fontSize) const {
    // A whole of 100 makes a percentage come out as its own number: "50%" gives 100 * 50 / 100 =
    // 50.
    const int32_t amount = cssLengthToTwips(fontSize, 100);
    if (amount <= 0) return {};
    return {kind == Kind::percent ? Extent::Kind::percent : Extent::Kind::fixed, amount};
}

std::optional<CssLength> makeCssLength(std::string_view text) {
    using enum CssLength::Kind;
    constexpr double kInch = 1440;
    constexpr Keyword<CssLength> kUnits[] = {
        {"", {number, 1}},      {"px", {twips, kTwipsPerPixel}}, {"pt", {twips, 20}},
        {"pc", {twips, 240}},   {"mm", {twips, kInch / 25.4}},   {"cm", {twips, kInch / 2.54}},
        {"in", {twips, kInch}}, {"em", {fontSizes, 1}},          {"ex", {fontSizes, 0.5}},
        {"%", {percent, 1}},    {"rem", {rootFontSizes, 1}}};
    size_t end = 0;
    const double amount = StrToDouble(text, &end);
    const std::optional<CssLength> unit = FindKeyword(kUnits, Trimmed(text.substr(end)));
    // A blank unit is valid, so without the test of `end` a text without a number, even an empty
    // one, would pass as 0.
    if (end == 0 || !unit) return std::nullopt;
    return CssLength{unit->kind, amount * unit->value};
}

int32_t lengthTextToTwips(std::string_view text) {
    return makeCssLength(text).value_or(CssLength()).cssLengthToTwips(kUsualFontSize, 0);
}

}  // namespace kx::html

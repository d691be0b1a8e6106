/*
 * Sets and converts the common format of several cells. A setter stores the value, ends the
 * attribute's mixed state and marks the font, number format or cell format as changed; the fill
 * counts as cell format. The getters ignore the mixed state, so their results speak for all cells
 * only where isMixed is false.
 */
#include "engine/sheet/style/format_values.h"

#include "engine/common/numbers.h"
#include "engine/sheet/style/palette.h"

namespace kx::sheet {

// Makes every attribute mixed again, but leaves the values themselves in place.
void xlsFormatValues::clearFlags() {
    setAllFlags(false);
    fontChanged = numberFormatChanged = cellFormatChanged = false;
}

void xlsFormatValues::setHeight(int32_t twips) {
    if (twips >= 0) setFont(FormatAttribute::height, font.height, twips);
}

// Rounds to the nearest twip: 11.03 points are 220.6 twips, stored as 221.
void xlsFormatValues::setHeightPoints(double points) { setHeight(ToInt(std::floor(points * 20 + 0.5))); }

void xlsFormatValues::setFillPattern(uint8_t pattern) {
    if (pattern > xlsFill::kLastPattern) return;
    fill.kind = pattern;
    setMixed(FormatAttribute::fillPattern, false);
    cellFormatChanged = true;
}

void xlsFormatValues::setFillColour(ColorValue colour) {
    fill.firstColor = colour;
    setMixed(FormatAttribute::fillColour, false);
    cellFormatChanged = true;
}

bool xlsFormatValues::setNumberFormat(std::u16string_view code, CodeTextMode mode) {
    std::optional<xlsNumberFormat> parsed = xlsNumberFormat::parse(code, mode);
    if (!parsed) return false;
    numberFormat = std::move(parsed);
    setMixed(FormatAttribute::numberFormat, false);
    numberFormatChanged = true;
    return true;
}

xlsStringBuffer xlsFormatValues::getNumberFormatCode(CodeTextMode mode) const {
    return numberFormat ? numberFormat->writeCode(mode) : xlsStringBuffer();
}

FormatCategory xlsFormatValues::getNumberFormatCategory() const {
    return numberFormat ? numberFormat->getCategory() : FormatCategory::general;
}

void xlsFormatValues::resolveColours(const xlsPalette& palette) {
    for (ColorValue* colour : {&font.color, &fill.firstColor, &fill.secondColor})
        *colour = ExplicitColor(palette.rgbOf(*colour));
}

void xlsFormatValues::colourIndexes(const xlsPalette& palette) {
    for (ColorValue* colour : {&font.color, &fill.firstColor, &fill.secondColor}) {
        // Indexes stay as they are. Explicit red, 0x020000FF, becomes entry 10 of a default
        // palette. After resolveColours, automatic black comes back as 8 instead of 0, since the
        // search starts at 8.
        if (IsExplicitColor(*colour))
            *colour = palette.findNearestIndex(palette.rgbOf(*colour), kFirstStandardColor, false);
    }
}

}  // namespace kx::sheet

/*
 * Converts sizes between twips, pixels and digit units, and chooses the digit width on which the
 * digit units depend. Zoom and doubling enter only the pixel sizes, not the conversions between
 * twips and digit units.
 */
#include "engine/sheet/layout/char_metrics.h"

#include "engine/common/numbers.h"
#include "engine/image/font/text_measure.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

constexpr double kTwipsPerInch = 1440;
constexpr double kUnitsPerDigit = 256;

}  // namespace

xlsCharMetrics xlsCharMetrics::measured(const xlsWorkbook& workbook) {
    const xlsFont& font = workbook.fonts[0];
    CTextMeasure measure;
    measure.setDeviceMetrics(MappingMode::twips, 100, kStandardDpi, kStandardDpi);
    measure.setFaceName(font.name.view());
    measure.setFont(font.height, font.bold, false, false, font.italic);
    xlsCharMetrics metrics;
    // The new metrics have the same 96 dpi and zoom 100 as the measurement. Without a usable
    // width, the default digit width stays.
    if (int32_t width = metrics.widthInPixels(measure.getCharWidth('0')); width > 0)
        metrics.digitWidth = width;
    return metrics;
}

xlsCharMetrics xlsCharMetrics::ofFile(const xlsWorkbook& workbook) {
    if (workbook.digitWidth) return {.digitWidth = *workbook.digitWidth};
    return workbook.origin() == xlsWorkbook::Origin::xlsx ? xlsCharMetrics{.digitWidth = kXlsxDigitWidth}
                                                          : measured(workbook);
}

// 2560 units are 10 digits; at 8 pixels each and 96 dpi that is 80 pixels, or 1200 twips.
// toCharUnits reverses this except for rounding.
int32_t xlsCharMetrics::toTwips(int32_t widthUnits) const {
    return ToInt(MulDivRoundD(widthUnits, digitWidth * kTwipsPerInch, kUnitsPerDigit * horizontalDpi));
}

int32_t xlsCharMetrics::toCharUnits(int32_t twips) const {
    return ToInt(MulDivRoundD(twips, horizontalDpi * kUnitsPerDigit, kTwipsPerInch * digitWidth));
}

int32_t xlsCharMetrics::defaultWidthFor(int32_t digits) const {
    constexpr int32_t kUsualDigits = 8, kMostDigits = 254, kAroundDigits = 5, kPixelStep = 8;
    const int32_t pixels =
        (digits < 1 ? kUsualDigits : std::min(digits, kMostDigits)) * digitWidth + kAroundDigits;
    // Rounds up to the step: 8 digits of 8 pixels plus 5 are 69, which becomes 72 pixels, or 1080
    // twips at 96 dpi.
    return PixelsToTwips((pixels + kPixelStep - 1) / kPixelStep * kPixelStep, horizontalDpi, 100);
}

int32_t xlsCharMetrics::columnPixelWidth(const xlsSheet& sheet, int32_t col) const {
    return widthInPixels(sheet.getColumnWidth(col));
}

int32_t xlsCharMetrics::inPixels(int32_t twips, int32_t dpi) const {
    // Doubling after the rounding makes the result exactly twice the normal size.
    return TwipsToPixels(twips, dpi, zoom) * (doubleSize ? 2 : 1);
}

}  // namespace kx::sheet

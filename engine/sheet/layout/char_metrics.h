// Converts the units of rows and columns: twips in the model, pixels on the screen, and 1/256 of the width of
// a digit in the standard font for the column widths in files.
#pragma once

#include <cstdint>

namespace kx::sheet {

class xlsSheet;
class xlsWorkbook;

struct xlsCharMetrics {
    static constexpr int32_t kStandardDpi = 96;
    static constexpr int32_t kXlsxDigitWidth = 8;  // whatever the font

    int32_t horizontalDpi = kStandardDpi;
    int32_t verticalDpi = kStandardDpi;
    int32_t digitWidth = 9;  // pixels
    int32_t zoom = 100;
    bool doubleSize = false;

    // With the width of "0" in font 0, where there is a font to measure it.
    static xlsCharMetrics measured(const xlsWorkbook& workbook);
    // The metrics with which the column widths were read from the file. With them, columns have as many
    // digits in any format as they had there.
    static xlsCharMetrics ofFile(const xlsWorkbook& workbook);

    int32_t toTwips(int32_t widthUnits) const;
    int32_t toCharUnits(int32_t twips) const;
    // The width in twips of a column for this number of digits, the unit of default widths in files. Such a
    // column has some room beside them, and is a multiple of 8 pixels wide.
    int32_t defaultWidthFor(int32_t digits) const;

    int32_t widthInPixels(int32_t twips) const { return inPixels(twips, horizontalDpi); }
    int32_t heightInPixels(int32_t twips) const { return inPixels(twips, verticalDpi); }
    int32_t columnPixelWidth(const xlsSheet& sheet, int32_t col) const;

private:
    int32_t inPixels(int32_t twips, int32_t dpi) const;
};

}  // namespace kx::sheet

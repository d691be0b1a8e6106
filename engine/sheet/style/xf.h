// The format of a cell, a row or a column: alignment, protection, and indexes into the workbook's other
// pools.
#pragma once

#include <cstdint>

#include "engine/sheet/style/style_pool.h"

namespace kx::sheet {

using XFIndex = uint16_t;
// The default format of cells. Those before it are styles.
constexpr XFIndex kDefaultXF = 15;
constexpr int32_t kBuiltInXFCount = 21;

// [MS-XLS] 2.5.159 and 2.5.273
enum class HorizontalAlign : uint8_t {
    general,
    left,
    center,
    right,
    fill,
    justify,
    centerAcross,
    distributed
};
enum class VerticalAlign : uint8_t { top, center, bottom, justify, distributed };
enum class ReadingOrder : uint8_t { byContext, leftToRight, rightToLeft };

struct xlsXF {
    static constexpr uint16_t kNoParent = 4095;
    static constexpr uint8_t kStacked = 255;

    uint16_t font = 0;
    uint16_t numberFormat = 0;
    uint16_t validationRule = 0;  // 0 is none
    uint16_t fill = 0;
    uint16_t border = 0;
    uint16_t parentStyle = 0;  // not compared

    HorizontalAlign horizontalAlign = HorizontalAlign::general;
    VerticalAlign verticalAlign = VerticalAlign::top;
    ReadingOrder readingOrder = ReadingOrder::byContext;
    // Degrees: 1 to 90 counterclockwise, 91 to 180 clockwise by 90 less; or kStacked.
    uint8_t rotation = 0;
    uint8_t indent = 0;  // steps from the side that the text is aligned to
    bool wrapText = false;
    bool shrinkToFit = false;

    bool locked = false;
    bool hidden = false;  // the formula, while the sheet is protected
    bool isStyle = false;
    bool quotePrefix = false;  // the text was typed with an apostrophe before it

    // Which groups of attributes this record defines. Only these are applied when records are merged.
    bool usedNumberFormat = false;
    bool usedFont = false;
    bool usedAlignment = false;
    bool usedBorder = false;
    bool usedFill = false;
    bool usedProtection = false;

    // For the crossing of a formatted row and column: this is the format of the column, `other` that of the
    // row.
    void mergeFrom(const xlsXF& other);

    size_t hash() const {
        return HashOf(font, numberFormat, fill, border, horizontalAlign, verticalAlign, rotation, wrapText);
    }
    friend bool operator==(const xlsXF& a, const xlsXF& b);
};

}  // namespace kx::sheet

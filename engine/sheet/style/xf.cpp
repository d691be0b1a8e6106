/*
 * Compares cell formats, and lays the format of a row over that of a column where both cross.
 */
#include "engine/sheet/style/xf.h"

#include <tuple>

namespace kx::sheet {

namespace {

// Fields that hash() reads must all be listed here. Otherwise two equal records could have
// different hashes, and the pool would not find one by the other.
auto Compared(const xlsXF& xf) {
    return std::tie(xf.font, xf.numberFormat, xf.validationRule, xf.fill, xf.border, xf.horizontalAlign,
                    xf.verticalAlign, xf.readingOrder, xf.rotation, xf.indent, xf.wrapText, xf.shrinkToFit,
                    xf.locked, xf.hidden, xf.isStyle, xf.quotePrefix, xf.usedNumberFormat, xf.usedFont,
                    xf.usedAlignment, xf.usedBorder, xf.usedFill, xf.usedProtection);
}

}  // namespace

void xlsXF::mergeFrom(const xlsXF& other) {
    // The validation rule has no flag of its own and goes with the number format. A row that sets
    // a number format but no rule therefore removes the column's rule.
    if (other.usedNumberFormat) {
        numberFormat = other.numberFormat;
        validationRule = other.validationRule;
    }
    if (other.usedFont) font = other.font;
    if (other.usedAlignment) {
        wrapText = other.wrapText;
        indent = other.indent;
        horizontalAlign = other.horizontalAlign;
        verticalAlign = other.verticalAlign;
    }
    if (other.usedProtection) {
        locked = other.locked;
        hidden = other.hidden;
    }
    shrinkToFit = other.shrinkToFit;
    rotation = other.rotation;
    readingOrder = other.readingOrder;
    fill = other.fill;
    border = other.border;

    // Flags are only added, so a group that either record defines counts as defined in the result.
    usedNumberFormat |= other.usedNumberFormat;
    usedFont |= other.usedFont;
    usedAlignment |= other.usedAlignment;
    usedBorder |= other.usedBorder;
    usedFill |= other.usedFill;
    usedProtection |= other.usedProtection;
}

bool operator==(const xlsXF& a, const xlsXF& b) { return Compared(a) == Compared(b); }

}  // namespace kx::sheet

// Conversions between values and texts without a number format.
#pragma once

#include <optional>
#include <string_view>

#include "engine/sheet/formula/operand.h"
#include "engine/sheet/text/date_order.h"

namespace kx::sheet {

class xlsWorkbook;

struct TypedValue {
    xlsOperand value;
    // The built-in number format for the form of the text: a percentage, an amount, a date.
    std::optional<int32_t> suggestedFormat;
};

// A number (with currency symbol, thousands separators, parentheses, exponent or percent sign), TRUE or
// FALSE, an error, a fraction such as "1 1/2", a date or a time, all in the notation of the locale. Nothing
// for any other text. The workbook defines the date system.
std::optional<TypedValue> parseText(std::u16string_view text, const xlsWorkbook& workbook,
                                    DateOrder order = DateOrder::ofLocale);
// The same for a text that a formula converts.
inline std::optional<TypedValue> parseTextInFormula(std::u16string_view text, const xlsWorkbook& workbook) {
    return parseText(text, workbook, DateOrder::monthFirst);
}

// Converts a value for arithmetic to a number or an error: booleans are 1 and 0, an empty value is 0, and a
// text is parsed.
xlsOperand toNumber(const xlsOperand& value, const xlsWorkbook& workbook);

// A number with up to 15 digits and the locale's decimal separator, "TRUE", "#N/A"; nothing for an empty
// value.
RefString toText(const xlsOperand& value);

}  // namespace kx::sheet

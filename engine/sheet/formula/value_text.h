// Between values and texts, without a number format: what a typed text denotes, and a value written out.
#pragma once

#include <optional>
#include <string_view>

#include "engine/sheet/formula/operand.h"

namespace kx::sheet {

class xlsWorkbook;

struct TypedValue {
    xlsOperand value;
    // The built-in number format that the way of typing suggests: a percentage, an amount, a date.
    std::optional<int32_t> builtInFormat;
};

// A number (with currency symbol, thousands separators, parentheses, exponent or percent sign), TRUE or
// FALSE, an error, a fraction such as "1 1/2", a date or a time, all as the locale writes them. Nothing when
// the text is just a text. The workbook says from when dates count.
std::optional<TypedValue> parseText(std::u16string_view text, const xlsWorkbook& workbook);

// A number, or the error that arithmetic on the value gives: booleans count 1 and 0, an empty value 0, a text
// the number or error that it denotes.
xlsOperand toNumber(const xlsOperand& value, const xlsWorkbook& workbook);

// A number with up to 15 digits and the locale's decimal separator, "TRUE", "#N/A"; nothing for an empty
// value.
RefString toText(const xlsOperand& value);

}  // namespace kx::sheet

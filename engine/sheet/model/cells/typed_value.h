// What is typed into cells, in both directions. In every number format, the text that `toTypedText` gives for
// a value is read as that value again: numbers to 15 digits, times to the millisecond. Only in cells for texts
// all that is typed is a text.
#pragma once

#include <optional>
#include <string_view>

#include "engine/sheet/formula/value_text.h"

namespace kx::sheet {

class xlsNumberFormat;
class xlsWorkbook;
struct xlsXF;

// The value of a text in a cell whose format is `own`. It is read by the locale, and as an amount in one of
// the app's other currencies, "€7.50" or "8 £". A date is taken in the order in which the cell shows it, if
// that gives one, and a number without a sign as a percentage where the cell shows these. Nothing for words.
std::optional<TypedValue> parseTyped(const xlsWorkbook& workbook, const xlsNumberFormat& own,
                                     std::u16string_view text);

// "12.5%", a date, "36:30:00"; "'007" for a text that would be read as something else.
RefString toTypedText(const xlsWorkbook& workbook, const xlsXF& xf, const xlsOperand& value);

}  // namespace kx::sheet

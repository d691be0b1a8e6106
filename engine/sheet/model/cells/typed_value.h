// What is typed into cells, in both directions. In every number format, the text that `toTypedText` gives for
// a value is read as that value again: numbers to 15 digits, times to the millisecond. Only in cells for
// texts all that is typed is a text.
#pragma once

#include <optional>
#include <string_view>

#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsNumberFormat;
class xlsWorkbook;
struct xlsXF;

// The digits and signs of all keyboards as those of the locale: "１００", "١٠٠" and "￥500" are numbers.
// Letters stay as they are.
xlsStringBuffer withUsualSigns(std::u16string_view text);
// Whether it begins with "=", or the wide one of Japanese keyboards.
bool isTypedFormula(std::u16string_view text);
// What to parse if a typed formula cannot be read as it is: with the usual signs and letters, "*" for the "×"
// of phones, but for its texts and the names of sheets.
xlsStringBuffer formulaWithUsualSigns(std::u16string_view formula);

// The value of a text in a cell whose format is `own`. It is read by the locale, and as an amount in one of
// the app's other currencies, "€7.50" or "8 £". A date is taken in the order in which the cell shows it, if
// that gives one, and a number without a sign as a percentage where the cell shows these. Nothing for words.
std::optional<TypedValue> parseTyped(const xlsWorkbook& workbook, const xlsNumberFormat& own,
                                     std::u16string_view text);

// "12.5%", a date, "36:30:00"; "'007" for a text that would be read as something else.
RefString toTypedText(const xlsWorkbook& workbook, const xlsXF& xf, const xlsOperand& value);

}  // namespace kx::sheet

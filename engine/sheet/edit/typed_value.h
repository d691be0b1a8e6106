// The values of texts that are typed into cells.
#pragma once

#include <optional>
#include <string_view>

#include "engine/sheet/formula/value_text.h"

namespace kx::sheet {

class xlsNumberFormat;
class xlsWorkbook;

// As `parseText` reads it by the locale, and also an amount in one of the app's other currencies, "€7.50" or
// "8 £". A date is taken in the order in which `own`, the format of its cell, shows it. Nothing for words.
std::optional<TypedValue> parseTyped(xlsWorkbook& workbook, const xlsNumberFormat& own,
                                     std::u16string_view text);

}  // namespace kx::sheet

// Converts between the choices of the app's dialog for number formats and the codes of those formats.
#pragma once

#include <optional>
#include <string_view>

#include "engine/api/protocol/events_sheet.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsNumberFormat;

// For a date or a time that the dialog does not offer.
constexpr uint16_t kNoFormatChoice = 0xFFFF;

// Empty for choices that the dialog does not have.
xlsStringBuffer buildFormatCode(const SheetFormatEvent& choices);
// Changes the currency, decimals or negative numbers of an accounting format, whose currency sign is aligned
// apart from the digits, and keeps that layout. Nothing for any other format or choice.
std::optional<xlsStringBuffer> rebuildCurrencyFormat(const xlsNumberFormat& current,
                                                     const SheetFormatEvent& choices);
// The format for an amount as it was typed, "€7.50" or "8 £", with the dialog's currencies. Nothing for other
// texts.
std::optional<xlsStringBuffer> codeOfAmount(std::u16string_view text);
SheetFormatEvent describeFormat(const xlsNumberFormat& format);

}  // namespace kx::sheet

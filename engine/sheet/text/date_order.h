// Dates such as "3/4/08" begin with the year, as in the locale, or with the month. So do most texts that
// files have for their formulas.
#pragma once

#include "engine/sheet/text/date_time.h"

namespace kx::sheet {

enum class DateOrder : uint8_t { ofLocale, monthFirst };
std::optional<TypedDateTime> parseDateTime(xlsString& text, DateOrder order);

}  // namespace kx::sheet

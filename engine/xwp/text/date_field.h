// The text of date and time fields. A field keeps its language and the number of its pattern, never the text.
#pragma once

#include "engine/common/platform.h"
#include "engine/common/text/ref_string.h"

namespace kx {

enum class DateLanguage : uint8_t { korean, english, koreanWithHanja };

// A number beyond the language's patterns means the last one.
RefString FormatDate(const DateTime& date, int pattern, DateLanguage language);
// By a pattern such as "d MMMM yyyy". "h" is the hour of twelve, "hh" that of twenty-four.
RefString FormatDate(const DateTime& date, std::u16string_view pattern, DateLanguage language);
inline RefString FormatCurrentDate(int pattern, DateLanguage language) {
    return FormatDate(LocalDateTime(), pattern, language);
}

}  // namespace kx

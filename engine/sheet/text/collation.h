// The order of texts in lists, as in a dictionary: Ä stands beside A and not behind Z. It decides how texts
// are sorted, and which is less for comparisons and lookups.
#pragma once

#include <string_view>

namespace kx::sheet {

enum class LetterCase : bool { matters, isIgnored };

// The result is below, at or above 0; at 0 only for texts of the same letters, accents included. The order is
// that of the Unicode collation algorithm (UTS #10) for Latin, Greek, Cyrillic, Arabic, Thai and Japanese
// letters, and of the code units for the other scripts, which come behind them.
int collate(std::u16string_view a, std::u16string_view b, LetterCase letterCase);

}  // namespace kx::sheet

// Which code page a text is in that does not say so.
#pragma once

#include <string_view>

namespace kx {

// By its escape sequences, or by the letters that it would have: each language uses some far more than
// others. That of the user's locale, 0, is preferred, and is the answer where nothing speaks for another.
int GuessCodePage(std::string_view text);

}  // namespace kx

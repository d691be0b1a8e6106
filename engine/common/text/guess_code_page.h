// Which code page a text is in that does not say so.
#pragma once

#include <string_view>

namespace kx {

// Japanese and Korean mails are in ASCII with escape sequences (ISO 2022). 0 for any other text.
int FindMailCodePage(std::string_view text);

// By the letters that the text would have: each language uses some far more than others. That of the user's
// locale, 0, is preferred, and is the answer where nothing speaks for another.
int GuessCodePage(std::string_view text);

}  // namespace kx

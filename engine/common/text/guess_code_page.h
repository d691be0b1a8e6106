// Guesses the code page of a text that does not declare one.
#pragma once

#include <string_view>

namespace kx {

// Japanese and Korean mails are in ASCII with escape sequences (ISO 2022). 0 for any other text.
int FindMailCodePage(std::string_view text);

// By letter frequencies: the text is decoded with each code page and compared with the most frequent letters
// of its language. The user's locale is preferred. 0, which stands for it, when no other fits better
// and it has all the characters.
int GuessCodePage(std::string_view text);

// The code page that a mail states in its header, else UTF-8 if the bytes are valid UTF-8, else the guessed
// one.
int FindCodePage(std::string_view text);

}  // namespace kx

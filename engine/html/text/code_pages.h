// Reading and writing HTML, CSS and MIME text in the code page that it names. Inside the HTML code all 8-bit
// text is UTF-8, and that is what code page 0 means here; the rest is the work of common/text/code_page.h.
#pragma once

#include <string>
#include <string_view>

#include "engine/common/text/utf8_text.h"
#include "engine/html/text/ansi_string.h"

namespace kx {

std::string WideToMultiByteCp(int codePage, std::u16string_view text);
std::u16string MultiByteToWideCp(int codePage, std::string_view text);

// A character that the code page lacks is written as a character reference, such as "&#44032;".
std::string WideToMultiByteWithCharRefs(int codePage, std::u16string_view text);

// A whole text file, by its byte-order mark; without one it is UTF-8 or else in the locale's code page. Empty
// when the file cannot be read.
CAnsiString ReadTextFileDecoded(const Utf8Text& path);

}  // namespace kx

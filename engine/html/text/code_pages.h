// Converts HTML, CSS and MIME text from and to the code page that it declares. Inside the HTML code all 8-bit
// text is UTF-8, which is code page 0 here; other code pages are handled by common/text/code_page.h.
#pragma once

#include <string>
#include <string_view>

#include "engine/common/text/utf8_text.h"
#include "engine/html/text/ansi_string.h"

namespace kx {

std::string WideToMultiByteCp(int codePage, std::u16string_view text);
std::u16string MultiByteToWideCp(int codePage, std::string_view text);

// Characters that are not in the code page are written as character references, such as "&#44032;".
std::string WideToMultiByteWithCharRefs(int codePage, std::u16string_view text);

// Reads a text file, decoded by its byte-order mark, or else as UTF-8 if it is valid, or else with the
// locale's code page. Empty when the file cannot be read.
CAnsiString ReadTextFileDecoded(const Utf8Text& path);

}  // namespace kx

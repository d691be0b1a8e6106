// The names of character sets in pages and mails. For the test whether a text is UTF-8 see IsUtf8Text in
// common/text/utf8.h.
#pragma once

#include <string_view>

#include "engine/html/text/ansi_string.h"

namespace kx {

// The Windows code page of a charset name, ignoring case; 0 for an unknown one.
int CodePageFromCharsetName(std::string_view name);

// UTF-16 with the high byte first, as it follows the byte-order mark.
CAnsiString DecodeUtf16BE(std::string_view bytes);

}  // namespace kx

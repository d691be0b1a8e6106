// The names of character sets in pages and mails. For the test whether a text is UTF-8 see IsUtf8Text in
// common/text/utf8.h.
#pragma once

#include <string_view>

namespace kx {

// The Windows code page of a charset name, ignoring case; 0 for an unknown one.
int CodePageFromCharsetName(std::string_view name);

}  // namespace kx

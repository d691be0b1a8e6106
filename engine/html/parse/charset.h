// Detects the character set of a page.
#pragma once

#include <string>
#include <string_view>

namespace kx::html {

// As UTF-8, where lines end with "\n" or "\r\n". The first of these that says anything decides: the byte-order
// mark, several letters in valid UTF-8, the charset that the page's message gives it, a META tag, an XML
// declaration, the bytes themselves, as those of a plain text do.
std::string decodeHtmlBytes(std::string_view bytes, std::string_view charsetOfMessage = {});

// The code page that a META tag names; 0 for none and for an unknown one.
int getCharsetFromMeta(std::string_view bytes);
// The charset in a value like "text/html; charset=utf-8". Empty without one.
std::string getCharsetFromContentType(std::string_view value);

}  // namespace kx::html

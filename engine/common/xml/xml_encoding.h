// The encodings of XML parts that expat does not know by itself, and characters that it does not accept.
#pragma once

#include <span>
#include <string_view>

namespace kx {

// Of one that has a byte for each character, by its name: "windows-1252", "ISO-8859-2". 0 for any other.
int SingleByteCodePage(std::string_view encoding);

// Some programs write control characters, which XML does not allow. They become blanks. Not for UTF-16.
void BlankControlCharacters(std::span<char> xml);

}  // namespace kx

// The encodings of XML parts that expat does not know by itself.
#pragma once

#include <string_view>

namespace kx {

// Returns the code page for the name of an encoding with one byte for each character, such as "windows-1252"
// or "ISO-8859-2"; 0 for any other encoding.
int SingleByteCodePage(std::string_view encoding);

}  // namespace kx

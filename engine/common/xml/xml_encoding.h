// The encodings of XML parts that expat does not know by itself.
#pragma once

#include <string_view>

namespace kx {

// Of one that has a byte for each character, by its name: "windows-1252", "ISO-8859-2". 0 for any other.
int SingleByteCodePage(std::string_view encoding);

}  // namespace kx

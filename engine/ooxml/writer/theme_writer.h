// The theme part of the packages that we write. It is the same for every document: writers give their colours
// and fonts in full, and a theme is there only because other programs expect one.
#pragma once

#include <string>
#include <string_view>

namespace kx {

class OpcWriter;

// As the part of that name, related from `source`.
void WriteTheme(OpcWriter& package, const std::string& source, const std::string& part,
                std::string_view themeName = "Office 테마");

}  // namespace kx

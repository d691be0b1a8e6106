// Character references: "&amp;", "&#65;", "&#x41;". All text is UTF-8. What is no reference stays as written.
#pragma once

#include <string>
#include <string_view>

namespace kx::html {

// The names of Latin-1 count without their semicolon too. "&nbsp;" is a space that does not collapse.
std::string decodeCharacterReferences(std::string_view text);
// The same, but "?a=1&copy=2" is an address with two parameters.
std::string resolveAttributeReference(std::string_view value);

// Empty for a character that has no name in HTML 4.
std::string_view entityNameForCode(char32_t code);

}  // namespace kx::html

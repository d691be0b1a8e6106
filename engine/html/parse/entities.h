// Character references: "&amp;", "&#65;", "&#x41;". All text is UTF-8. Invalid references are kept as
// text.
#pragma once

#include <string>
#include <string_view>

namespace kx::html {

// The names of Latin-1 characters are also valid without a semicolon. "&nbsp;" is a space that does not
// collapse.
std::string decodeCharacterReferences(std::string_view text);
// The same for attributes, where "&copy=" is not a reference but a parameter of an address.
std::string resolveAttributeReference(std::string_view value);

// Empty for a character without a name in HTML 4.
std::string_view entityNameForCode(char32_t code);

}  // namespace kx::html

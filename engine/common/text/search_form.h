// What a search takes for the same character: one typed on a keyboard finds the one that office programs have
// put in its place. All kinds of documents search by this.
#pragma once

#include <string>
#include <string_view>

namespace kx {

// The common form of characters that match each other: straight for curly quotation marks, a plain space or
// hyphen for one that does not break, narrow for wide letters, and unless the case matters, capitals.
// Greek ones have no accents.
char16_t ToSearchForm(char16_t unit, bool matchCase);
// Has the same length.
std::u16string ToSearchForm(std::u16string_view text, bool matchCase);

}  // namespace kx
